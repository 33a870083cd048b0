#include <algorithm>
#include <cstdlib>
#include <cstring>
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "common/TextConvert.h"
#include "platform/network.h"
#include "plugin/DeviceObjects.h"
#include "plugin/DiscoveryDll.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/SpoolerInfo.h"

// ---- values of the printer ------------------------------------------------------------------------------------------------

bool CPrinterData::IsPrinterFlagSet(const char* szValueName, bool bUnreadable) {
    const std::optional<DWORD> flag = ReadPrinterValue(szValueName).Get<DWORD>();
    return flag ? *flag != 0 : bUnreadable;
}

BOOL CPrinterData::WritePrinterNumber(const char* szValueName, DWORD dwValue) {
    if (SetPrinterRegData(szValueName, REG_DWORD, &dwValue, sizeof dwValue)) return TRUE;
    DebugLogPrint(" *** LOG Error writing %s to registry\n", szValueName);
    return FALSE;
}

char* CPrinterData::ReadPrinterText(const char* szValueName, char* szText) {
    std::u16string text = ReadPrinterValue(szValueName).GetText().value_or(u"").substr(0, MAX_PATH - 1);
    while (!ConvertText(szText, MAX_PATH, text.c_str(), m_dwCodePage) && !text.empty()) text.pop_back();
    return szText;
}

BOOL CPrinterData::WritePrinterText(const char* szValueName, const std::u16string& text) {
    if (SetPrinterRegData(szValueName, REG_SZ, text.c_str(), static_cast<DWORD>((text.size() + 1) * sizeof(WCHAR)))) return TRUE;
    DebugLogPrint(" *** LOG Error writing %s to registry\n", szValueName);
    return FALSE;
}

BOOL CPrinterData::ReadFlagOnce(const char* szValueName, std::optional<BOOL>& flag, bool bUnreadable) {
    if (flag) return *flag;
    const std::optional<DWORD> stored = ReadPrinterValue(szValueName).Get<DWORD>();
    if (stored) flag = *stored != 0;
    return flag.value_or(bUnreadable);
}

BOOL CPrinterData::GetUniversalDriverInstalled() { return ReadFlagOnce("UniversalDriverInstalled", m_UniversalDriverInstalled, false); }

BOOL CPrinterData::SetUniversalDriverInstalled(BOOL bOn) {
    m_UniversalDriverInstalled = bOn != 0;
    return WritePrinterNumber("UniversalDriverInstalled", bOn != 0);
}

BOOL CPrinterData::GetUniversalDriverOFF() {
    return ReadFlagOnce("UniversalDriverOFF", m_UniversalDriverOFF, true);   // a printer that may be fixed to its model keeps it
}

static std::u16string Widen(const char* szText, UINT uCodePage) {
    WCHAR szWide[MAX_PATH];
    ConvertText(szWide, MAX_PATH, szText, uCodePage);
    return szWide;
}

void CPrinterData::SetUniversalLastKnownPrinterName(const char* szName) {
    WritePrinterText("UniversalLastKnownPrinterName", Widen(szName, m_dwCodePage));
}
void CPrinterData::SetUniversalLastKnownPrinterPort(const char* szPort) {
    WritePrinterText("UniversalLastKnownPrinterPort", Widen(szPort, m_dwCodePage));
}
char* CPrinterData::GetUniversalLastKnownPrinterName(char* szName) { return ReadPrinterText("UniversalLastKnownPrinterName", szName); }
char* CPrinterData::GetUniversalLastKnownPrinterPort(char* szPort) { return ReadPrinterText("UniversalLastKnownPrinterPort", szPort); }

BOOL CPrinterData::GetUniversalCalledOnceByApp() { return IsPrinterFlagSet("UniversalCalledOnceByApp"); }
void CPrinterData::SetUniversalCalledOnceByApp(BOOL bOn) { WritePrinterNumber("UniversalCalledOnceByApp", bOn != 0); }
BOOL CPrinterData::GetUniversalCalledOnceByPrintProp() { return IsPrinterFlagSet("UniversalCalledOnceByPrintProp"); }
void CPrinterData::SetUniversalCalledOnceByPrintProp(BOOL bOn) { WritePrinterNumber("UniversalCalledOnceByPrintProp", bOn != 0); }
BOOL CPrinterData::GetUniversalDeviceConfigOnce() { return IsPrinterFlagSet("UniversalDeviceConfigOnce", true); }
void CPrinterData::SetUniversalDeviceConfigOnce(BOOL bOn) { WritePrinterNumber("UniversalDeviceConfigOnce", bOn != 0); }
BOOL CPrinterData::GetUniversalDriverColorMode() { return IsPrinterFlagSet("UniversalDriverColorMode"); }
BOOL CPrinterData::SetUniversalDriverColorMode(DWORD dwValue) { return WritePrinterNumber("UniversalDriverColorMode", dwValue); }
BOOL CPrinterData::GetUniversalVelmoraDevice() { return IsPrinterFlagSet("UniversalVelmoraDevice", true); }
BOOL CPrinterData::SetUniversalVelmoraDevice(DWORD dwValue) { return WritePrinterNumber("UniversalVelmoraDevice", dwValue); }
BOOL CPrinterData::GetUniversalDuplexerDetected() { return IsPrinterFlagSet("UniversalDuplexerDetected"); }
BOOL CPrinterData::SetUniversalDuplexerDetected(DWORD dwValue) { return WritePrinterNumber("UniversalDuplexerDetected", dwValue); }
BOOL CPrinterData::GetUniversalHardDiskDetected() { return IsPrinterFlagSet("UniversalHardDiskDetected"); }
BOOL CPrinterData::SetUniversalHardDiskDetected(DWORD dwValue) { return WritePrinterNumber("UniversalHardDiskDetected", dwValue); }
BOOL CPrinterData::GetUniversalRAMDiskDetected() { return IsPrinterFlagSet("UniversalRAMDiskDetected"); }
BOOL CPrinterData::SetUniversalRAMDiskDetected(DWORD dwValue) { return WritePrinterNumber("UniversalRAMDiskDetected", dwValue); }
BOOL CPrinterData::IsUpdOptionsPromptEnabled() { return !IsPrinterFlagSet("QzUpdOptionsPrompt"); }

// ---- port -------------------------------------------------------------------------------------------------------------------

BOOL CPrinterData::IsPrinterConnection() { return HasServerName(); }
BOOL CPrinterData::IsPrinterOnNetwork() { return !IsPrinterLocal(); }

BOOL CPrinterData::IsPrinterLocal() {
    static constexpr std::u16string_view LOCAL_PORTS[] = {u"LPT1:", u"LPT2:", u"LPT3:", u"COM1:", u"COM2:", u"COM3:", u"COM4:", u"FILE:"};
    const CTraceScope trace("CPrinterData::IsPrinterLocal()");
    const auto* pPrinter = GetSpoolerInfo<PRINTER_INFO_5W>(*this);
    if (!pPrinter || !pPrinter->pPortName) return FALSE;
    const std::u16string portName = pPrinter->pPortName;
    if (std::ranges::find(LOCAL_PORTS, portName) != std::end(LOCAL_PORTS)) return TRUE;
    const std::optional<SpoolerPort> port = FindPort(portName);
    return port && (port->description.find(u"USB") != std::u16string::npos || port->description == u"Local Port");
}

BOOL CPrinterData::IsIPv4Address(const char* szText) {
    const DWORD dwAddress = szText ? winsock::inet_addr(szText) : winsock::INADDR_NONE;
    return dwAddress != winsock::INADDR_NONE && dwAddress != winsock::INADDR_ANY;
}

// ---- what the device has ------------------------------------------------------------------------------------------------------

// Windows before Vista names the port of an address "IP_" and the address.
static void ReducePortNameToAddress(char* szPort) {
    constexpr char SEPARATORS[] = "IP_";
    const char* szAddress = szPort + std::strspn(szPort, SEPARATORS);
    const SIZE_T cchAddress = std::strcspn(szAddress, SEPARATORS);
    std::memmove(szPort, szAddress, cchAddress);
    szPort[cchAddress] = 0;
}

// A number comes as text or as one byte; what the device hasn't got is 0.
static DWORD ToNumber(const std::string& answer) {
    if (answer.empty()) return 0;
    const bool bText = '0' <= answer[0] && answer[0] <= '9';
    return bText ? std::strtoul(answer.c_str(), nullptr, 10) : static_cast<BYTE>(answer[0]);
}

// None when the device is silent: then what is known of it stays.
std::vector<DWORD> CPrinterData::AskInstalledOption(char* szAddress, std::initializer_list<const char*> oids) {
    if (!::IsWindowsVistaOrLater()) ReducePortNameToAddress(szAddress);
    const DiscoveryDll discovery(m_szDriverDirectory);
    std::vector<DWORD> answers;
    for (const char* szOID : oids) {
        const auto answer = AskTwice(szAddress, [&] { return discovery.Ask(szAddress, szOID, SNMP_INSTALLED_OPTION, "public", "public"); });
        if (!answer) return {};
        answers.push_back(ToNumber(*answer));
    }
    return answers;
}

BOOL CPrinterData::DetectDuplexer(char* szAddress) {
    const auto paths = AskInstalledOption(szAddress, {OID_MEDIA_PATH2, OID_MEDIA_PATH3});
    if (!paths.empty()) SetUniversalDuplexerDetected(paths[0] == PATH_LONG_EDGE_DUPLEX && paths[1] == PATH_SHORT_EDGE_DUPLEX);
    return TRUE;
}

static constexpr std::initializer_list<const char*> STORAGE_OIDS = {OID_STORAGE1, OID_STORAGE2, OID_STORAGE3};

BOOL CPrinterData::DetectHardDisk(char* szAddress) {
    const auto storage = AskInstalledOption(szAddress, STORAGE_OIDS);
    if (!storage.empty())
        SetUniversalHardDiskDetected((storage[0] == 7 || storage[0] == 5) && storage[1] == STORAGE2_HARD_DISK && storage[2] <= 1);
    return TRUE;
}

BOOL CPrinterData::DetectRAMDisk(char* szAddress) {
    const auto storage = AskInstalledOption(szAddress, STORAGE_OIDS);
    if (!storage.empty()) SetUniversalRAMDiskDetected(storage[0] == 7 && storage[1] == STORAGE2_RAM_DISK && storage[2] == 0);
    return TRUE;
}
