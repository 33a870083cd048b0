#include "docevent/JobPrograms.h"
#include <string>
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "common/Programs.h"
#include "common/SharedSettings.h"
#include "common/TextConvert.h"
#include "docevent/LowIntegrityProcess.h"
#include "modeldata/ModelTests.h"
#include "printerdata/CWSDDiscovery.h"
#include "printerdata/HostChecks.h"
#include "printerdata/PortAddress.h"
#include "printerdata/SpoolerInfo.h"
#include "settings/Finishing.h"
#include "universal/setup/CVSACT.h"

namespace {

constexpr DWORD FLAGS = CREATE_NO_WINDOW | NORMAL_PRIORITY_CLASS;
constexpr DWORD SWITCHED_ON = 1;

bool StartBeside(const std::u16string& commandLine) { return StartProgram(nullptr, commandLine, FLAGS) != nullptr; }

// ---- status monitor ------------------------------------------------------------------------------------------------------------------

bool IsSwitchedOn(CPrinterData& printer, DWORD dwMode, const char* szValueName) {
    constexpr DWORD AS_STORED = 2;
    if (dwMode != AS_STORED) return dwMode == SWITCHED_ON;
    return printer.ReadPrinterValue(szValueName).Get<DWORD>() == SWITCHED_ON;
}

// The name stands in quotes, so its own ones are written as the monitor reads them.
std::u16string QuoteName(std::u16string_view name) {
    std::u16string quoted = u"\"";
    for (const WCHAR ch : name) ch == u'"' ? quoted += u"%22" : quoted += ch;
    return quoted + u'"';
}

std::u16string DescribePrinter(CPrinterData& printer, const PD_MAIN& main, const MD_BASE& model) {
    constexpr WORD USUAL_TIME_OUT = 300;   // seconds
    const bool bNotify = IsSwitchedOn(printer, main.Notify.nMode, "PrintNotify") && model.Flags7.Print_Completed_STM;
    std::string text = "/O:" + (model.Flags1.OEM_ID ? std::to_string(model.Flags2.OEM_Res_ID) : "-1");
    if (model.Flags5.HBPSModel) text += " /GDI";
    text += " /T:" + std::to_string(bNotify ? WORD{model.Time_Out_STM} : USUAL_TIME_OUT);
    if (bNotify) text += " /J:";
    text += " /M:";
    for (const DWORD dwPart : {DWORD{model.Flags2.ThreeDDataType}, GetModelCode(&model), DWORD{model.Select_ThreeD_Color}})
        text += std::to_string(dwPart);
    return WidenName(text.c_str());
}

std::u16string FindNetworkAddress(CPrinterData& printer) {
    const auto* const pPrinter = GetSpoolerInfo<PRINTER_INFO_5W>(printer);
    const std::u16string portName = pPrinter && pPrinter->pPortName ? pPrinter->pPortName : u"";
    if (!IsWsdPort(portName) || !CVSACT(printer).Init()) return {};
    return GetIPAddressFromWSDPort(portName).value_or(u"");
}

// ---- pop-up manager ------------------------------------------------------------------------------------------------------------------

// Some versions of a word processor lose these settings on the way from making the device context to starting the job.
bool LosesSettings() {
    WCHAR szProgram[MAX_PATH] = {};
    GetModuleFileNameW(nullptr, szProgram, MAX_PATH);
    return IsOneOf(GetFileMajorVersion(szProgram), 14, 15);
}

bool NeedsHandling(PrintJob& job) {
    const PD_MAIN* const pMain = job.printer.GetMainPrivateData();
    const auto& settings = job.settings;
    const bool bNow = pMain && (pMain->DuplexFlags.bManualDuplex || IsBookletMade(*pMain));
    const bool bAtFirst = settings && (settings->bManualDuplex || settings->bBooklet);
    return bNow != bAtFirst && LosesSettings() ? bAtFirst : bNow;
}

}   // namespace

void StartStatusMonitor(CPrinterData& printer) {
    const std::u16string name = printer.GetFullPrinterName();
    const MD_BASE* const pModel = printer.GetModelHeader();
    const PD_MAIN* const pMain = printer.GetMainPrivateData();
    if (name.empty() || !pModel || !pMain || !IsSwitchedOn(printer, pMain->StatusMonitor.nMode, "StatusMonitor")) return;
    std::u16string commandLine = printer.GetDriverDirectory() + (u"ROVORAZ.exe " + DescribePrinter(printer, *pMain, *pModel));
    if (const std::u16string address = FindNetworkAddress(printer); !address.empty()) commandLine += u" /A:" + address;
    if (!StartBeside(commandLine + u" /P:" + QuoteName(name))) DebugLogPrint("Failed to launch Status Monitor: (%d)\n", GetLastError());
}

void StartPopUpManager(PrintJob& job) {
    CPrinterData& printer = job.printer;
    const PRINTER_SETUP* const pSetup = printer.ViewPrinterSetup();
    const std::u16string name = printer.GetFullPrinterName();
    const std::u16string program = printer.GetDriverDirectory() + std::u16string(u"ZUVAZOVIVU.exe ");
    if (name.empty()) return;
    if (NeedsHandling(job) && (IsWindowsVistaOrLater() || IsWindows2003OrLater())) StartBeside(program + u"/T:600 /P:" + name);
    if (pSetup && pSetup->bShowUserAccountInfo) StartBeside(program + u"/P:" + name + u"Modeless");
}

DWORD LaunchPrintPreview() {
    constexpr DWORD OFF = 1, ALSO_OFF = 2;
    if (IsOneOf(ReadSharedSetting(u"PrintPreview").value_or(0), OFF, ALSO_OFF)) return ERROR_SUCCESS;
    std::u16string commandLine = GetSharedDriverFolder() + u"ZOZEZIV.exe";
    STARTUPINFOW startup{};
    startup.cb = sizeof startup;
    PROCESS_INFORMATION process{};
    const BOOL bStarted =
        CreateLowIntegrityProcess(nullptr, commandLine.data(), nullptr, nullptr, FALSE, FLAGS, nullptr, nullptr, &startup, &process);
    return bStarted ? ERROR_SUCCESS : GetLastError();
}
