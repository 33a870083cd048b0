#include <algorithm>
#include "common/DebugLog.h"
#include "common/PrinterKeys.h"
#include "common/Programs.h"
#include "common/TextConvert.h"
#include "printerdata/AutoConfigTool.h"
#include "printerdata/PrinterTexts.h"
#include "printerdata/SpoolerInfo.h"
#include "universal/setup/CVSACT.h"
#include "universal/setup/ToolCommand.h"
#include "universal/setup/ToolResults.h"
#include "universal/setup/WaitingBox.h"

namespace {

constexpr const WCHAR* LOCAL_PORTS[] = {u"LPT1:", u"LPT2:", u"LPT3:", u"COM1:", u"COM2:", u"COM3:", u"COM4:", u"FILE:"};

std::u16string TextOrEmpty(const WCHAR* szText) { return szText ? szText : u""; }

std::u16string GetPrinterPort(CPrinterData& printer) {
    const auto* const pPrinter = GetSpoolerInfo<PRINTER_INFO_5W>(printer);
    return TextOrEmpty(pPrinter ? pPrinter->pPortName : nullptr);
}

std::u16string ReadOlderToolFolder() {
    const RegKey hKey = OpenRegKey(HKEY_LOCAL_MACHINE, WidenName(AUTOCONFIG_TOOL_KEY).c_str(), KEY_READ);
    char szFolder[MAX_PATH + 1] = {};   // stored with its end or without
    DWORD cbFolder = MAX_PATH;
    if (!hKey || RegQueryValueExA(hKey.get(), AUTOCONFIG_TOOL_FOLDER, nullptr, nullptr, reinterpret_cast<BYTE*>(szFolder), &cbFolder))
        return {};
    WCHAR szWide[MAX_PATH + 1] = {};
    ConvertText(szWide, std::size(szWide), szFolder, CP_ACP, Conversion::Forced);
    const std::u16string folder = szWide;
    return folder.empty() || folder.ends_with(u'\\') ? folder : folder + u'\\';
}

// ---- starting it ------------------------------------------------------------------------------------------------------------------

SystemHandle StartTool(const ToolCommand& command) {
    return StartProgram(command.program.c_str(), u'"' + command.program + u"\" " + command.parameters,
                        CREATE_NO_WINDOW | NORMAL_PRIORITY_CLASS);
}

// What it found out later would pass for the answers of the next device.
void EndTool(const SystemHandle& hProcess) {
    constexpr DWORD PATIENCE = 2000;   // milliseconds
    if (TerminateProcess(hProcess.get(), 1)) WaitForSingleObject(hProcess.get(), PATIENCE);
}

// ---- telling the user ------------------------------------------------------------------------------------------------------------------

enum TextNumber : WORD { TEXT_CANCEL = 169, TEXT_CONFIGURATION = 1950, TEXT_PLEASE_WAIT = 1951 };

}   // namespace

// ---- whether there is one ----------------------------------------------------------------------------------------------------------

bool CVSACT::IsToolPresent(const MD_BASE& model) {
    if (model.Flags6.SupportVACT2) return m_printer.FileExists(u"vact2.exe", m_printer.GetDriverDirectory());
    return !ReadOlderToolFolder().empty();
}

bool CVSACT::IsNetworkPort() {
    const auto* const pConnection = GetSpoolerInfo<PRINTER_INFO_4W>(m_printer);
    const std::u16string portName = GetPrinterPort(m_printer);
    if (std::ranges::find(LOCAL_PORTS, portName) != std::end(LOCAL_PORTS)) return false;
    const auto port = FindPort(portName, nullptr, TextOrEmpty(pConnection ? pConnection->pServerName : nullptr));
    const auto isDescribedAs = [&](const WCHAR* szKind) { return port && port->description.find(szKind) != std::u16string::npos; };
    return !isDescribedAs(u"USB") && (isDescribedAs(u"TCP/IP") || isDescribedAs(u"WSD"));
}

// ---- running it ---------------------------------------------------------------------------------------------------------------------

bool CVSACT::RunVACT(const MD_BASE& model, const std::u16string& printerKey, ToolResults& results) {
    DebugLogPrint("CVSACT::RunVACT() - START\n");
    m_bToolBegan = false;
    const std::u16string portName = GetPrinterPort(m_printer);
    const std::optional<PortAddress> address = FindPortAddress(m_printer, portName);
    if (!address || !results.Clear()) return false;

    const bool bNewer = model.Flags6.SupportVACT2;
    const std::u16string folder = bNewer ? m_printer.GetDriverDirectory() : ReadOlderToolFolder();
    const ToolCommand command = MakeToolCommand(model, folder, *address, printerKey);
    DebugLogPrint("RUN VACT [%s %s]\n", command.program.c_str(), command.parameters.c_str());
    const SystemHandle hTool = StartTool(command);
    if (!hTool) {
        DebugLogPrint("Failed to launch vact.exe\n");
        return false;
    }
    const bool bMayHaveTold = WaitForTool(results, hTool.get(), bNewer ? 240 : 480);
    if (results.GetProgress() != ToolResults::Progress::Finished) EndTool(hTool);
    return bMayHaveTold;
}

// A tool that takes too long may have told enough.
bool CVSACT::WaitForTool(const ToolResults& results, HANDLE hTool, DWORD dwSeconds) {
    constexpr DWORD INTERVAL = 200, QUIET_TIME = 1000;   // milliseconds
    std::optional<WaitingBox> box;
    for (DWORD dwPassed = 0; dwPassed < dwSeconds * 1000; dwPassed += INTERVAL) {
        const bool bEnded = WaitForSingleObject(hTool, 0) == WAIT_OBJECT_0;   // asked first: its last words count
        const ToolResults::Progress progress = results.GetProgress();
        m_bToolBegan = !bEnded || progress != ToolResults::Progress::NotStarted;
        if (progress == ToolResults::Progress::Finished) return true;
        if (bEnded) DebugLogPrint("CVSACT::RunVACT() - FAILED - %s - %s\n", m_printer.GetFriendlyPrinterName(), "Status");
        if (bEnded || (box && box->WasClosed())) return false;
        if (dwPassed == QUIET_TIME)
            box.emplace(GetPrinterText(m_printer, TEXT_PLEASE_WAIT), GetPrinterText(m_printer, TEXT_CONFIGURATION),
                        GetPrinterText(m_printer, TEXT_CANCEL));
        Sleep(INTERVAL);
    }
    return true;
}
