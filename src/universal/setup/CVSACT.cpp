#include "universal/setup/CVSACT.h"
#include <algorithm>
#include "common/ComPtr.h"
#include "common/DebugLog.h"
#include "common/TextConvert.h"
#include "printerdata/AutoConfigTool.h"
#include "universal/setup/CWSDDiscovery.h"

namespace {

constexpr const WCHAR* LOCAL_PORTS[] = {u"LPT1:", u"LPT2:", u"LPT3:", u"COM1:", u"COM2:", u"COM3:", u"COM4:", u"FILE:"};

std::u16string TextOrEmpty(const WCHAR* szText) { return szText ? szText : u""; }

}   // namespace

BOOL CVSACT::Init() {
    const MD_BASE* const pModel = m_printer.GetModelHeader();
    if (!pModel || !m_printer.GetPrinterSetup() || !m_printer.GetMainPrivateData()) return FALSE;
    if (IsToolSupported(*pModel) && IsToolPresent(*pModel) && IsNetworkPort()) return TRUE;
    DebugLogPrint("CVSACT::Init() - FAILED - %s\n", m_printer.GetFriendlyPrinterName());
    return FALSE;
}

bool CVSACT::IsToolSupported(const MD_BASE& model) {
    return model.Flags3.SupportVACT || (model.Flags6.SupportVACT2 && m_printer.IsUniversalDriver());
}

bool CVSACT::IsToolPresent(const MD_BASE& model) {
    if (model.Flags6.SupportVACT2) return m_printer.FileExists(u"vact2.exe", m_printer.GetDriverDirectory());
    const RegKey hKey = OpenRegKey(HKEY_LOCAL_MACHINE, WidenName(AUTOCONFIG_TOOL_KEY).c_str(), KEY_READ);
    return hKey && RegQueryValueExA(hKey.get(), AUTOCONFIG_TOOL_FOLDER, nullptr, nullptr, nullptr, nullptr) == ERROR_SUCCESS;
}

bool CVSACT::IsNetworkPort() {
    const auto* const pConnection = static_cast<const PRINTER_INFO_4W*>(m_printer.GetPrinterInfoW(4));
    const auto* const pPrinter = static_cast<const PRINTER_INFO_5W*>(m_printer.GetPrinterInfoW(5));
    if (!pPrinter) return false;
    const std::u16string portName = TextOrEmpty(pPrinter->pPortName);
    if (std::ranges::find(LOCAL_PORTS, portName) != std::end(LOCAL_PORTS)) return false;
    const auto port = FindPort(portName, nullptr, TextOrEmpty(pConnection ? pConnection->pServerName : nullptr));
    const auto isDescribedAs = [&](const WCHAR* szKind) { return port && port->description.find(szKind) != std::u16string::npos; };
    return !isDescribedAs(u"USB") && (isDescribedAs(u"TCP/IP") || isDescribedAs(u"WSD"));
}

std::optional<std::u16string> CVSACT::GetIPAddressFromWSDPort(const std::u16string& portName) {
    DebugLogPrint("GetIPAddressFromWSDPort start\n");
    // A thread has one model or the other; entering by the wrong one fails without harm.
    const ComScope multithreaded(COINIT_MULTITHREADED), apartment(COINIT_APARTMENTTHREADED);
    if (!multithreaded && !apartment) return {};
    std::u16string address;
    const ComPtr<CWSDDiscovery> pDiscovery(new CWSDDiscovery);
    if (SUCCEEDED(pDiscovery->Initialize())) pDiscovery->FindIPAddress(u"Provider\\Microsoft.Base.PnP", &address, portName);
    return address;
}
