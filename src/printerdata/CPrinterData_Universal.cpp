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
#include "printerdata/SnmpSettings.h"
#include "printerdata/SpoolerInfo.h"

// ---- values of the printer ------------------------------------------------------------------------------------------------

DWORD CPrinterData::ReadPrinterNumber(const char* szValueName) {
    DWORD dwValue = 0, cbValue = sizeof dwValue;
    return GetPrinterRegData(szValueName, &dwValue, &cbValue) && cbValue == sizeof dwValue ? dwValue : 0;
}

BOOL CPrinterData::WritePrinterNumber(const char* szValueName, DWORD dwValue) {
    if (SetPrinterRegData(szValueName, REG_DWORD, &dwValue, sizeof dwValue)) return TRUE;
    DebugLogPrint(" *** LOG Error writing %s to registry\n", szValueName);
    return FALSE;
}

std::u16string CPrinterData::ReadPrinterText(const char* szValueName) {
    const std::vector<BYTE> data = ReadPrinterRegData(szValueName);
    std::u16string text(data.size() / sizeof(WCHAR), 0);
    if (!text.empty()) std::memcpy(text.data(), data.data(), text.size() * sizeof(WCHAR));
    return text.substr(0, text.find(u'\0'));   // written with its terminator, or without
}

char* CPrinterData::ReadPrinterText(const char* szValueName, char* szText) {
    std::u16string text = ReadPrinterText(szValueName).substr(0, MAX_PATH - 1);
    while (!ConvertText(szText, MAX_PATH, text.c_str(), m_dwCodePage) && !text.empty()) text.pop_back();
    return szText;
}

BOOL CPrinterData::WritePrinterText(const char* szValueName, const std::u16string& text) {
    if (SetPrinterRegData(szValueName, REG_SZ, text.c_str(), static_cast<DWORD>((text.size() + 1) * sizeof(WCHAR)))) return TRUE;
    DebugLogPrint(" *** LOG Error writing %s to registry\n", szValueName);
    return FALSE;
}

BOOL CPrinterData::GetUniversalDriverInstalled() {
    if (!m_UniversalDriverInstalled) m_UniversalDriverInstalled = ReadPrinterNumber("UniversalDriverInstalled") != 0;
    return *m_UniversalDriverInstalled;
}

BOOL CPrinterData::SetUniversalDriverInstalled(BOOL bOn) {
    m_UniversalDriverInstalled = bOn != 0;
    return WritePrinterNumber("UniversalDriverInstalled", bOn != 0);
}

BOOL CPrinterData::GetUniversalDriverOFF() {
    if (!m_UniversalDriverOFF) m_UniversalDriverOFF = ReadPrinterNumber("UniversalDriverOFF") != 0;
    return *m_UniversalDriverOFF;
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

BOOL CPrinterData::GetUniversalCalledOnceByApp() { return ReadPrinterNumber("UniversalCalledOnceByApp") != 0; }
void CPrinterData::SetUniversalCalledOnceByApp(BOOL bOn) { WritePrinterNumber("UniversalCalledOnceByApp", bOn != 0); }
BOOL CPrinterData::GetUniversalCalledOnceByPrintProp() { return ReadPrinterNumber("UniversalCalledOnceByPrintProp") != 0; }
void CPrinterData::SetUniversalCalledOnceByPrintProp(BOOL bOn) { WritePrinterNumber("UniversalCalledOnceByPrintProp", bOn != 0); }
BOOL CPrinterData::GetUniversalDeviceConfigOnce() { return ReadPrinterNumber("UniversalDeviceConfigOnce") != 0; }
void CPrinterData::SetUniversalDeviceConfigOnce(BOOL bOn) { WritePrinterNumber("UniversalDeviceConfigOnce", bOn != 0); }
BOOL CPrinterData::GetUniversalDriverColorMode() { return ReadPrinterNumber("UniversalDriverColorMode") != 0; }
BOOL CPrinterData::SetUniversalDriverColorMode(DWORD dwValue) { return WritePrinterNumber("UniversalDriverColorMode", dwValue); }
BOOL CPrinterData::GetUniversalVelmoraDevice() { return ReadPrinterNumber("UniversalVelmoraDevice") != 0; }
BOOL CPrinterData::SetUniversalVelmoraDevice(DWORD dwValue) { return WritePrinterNumber("UniversalVelmoraDevice", dwValue); }
BOOL CPrinterData::GetUniversalDuplexerDetected() { return ReadPrinterNumber("UniversalDuplexerDetected") != 0; }
BOOL CPrinterData::SetUniversalDuplexerDetected(DWORD dwValue) { return WritePrinterNumber("UniversalDuplexerDetected", dwValue); }
BOOL CPrinterData::GetUniversalHardDiskDetected() { return ReadPrinterNumber("UniversalHardDiskDetected") != 0; }
BOOL CPrinterData::SetUniversalHardDiskDetected(DWORD dwValue) { return WritePrinterNumber("UniversalHardDiskDetected", dwValue); }
BOOL CPrinterData::GetUniversalRAMDiskDetected() { return ReadPrinterNumber("UniversalRAMDiskDetected") != 0; }
BOOL CPrinterData::SetUniversalRAMDiskDetected(DWORD dwValue) { return WritePrinterNumber("UniversalRAMDiskDetected", dwValue); }
BOOL CPrinterData::IsUpdOptionsPromptEnabled() { return ReadPrinterNumber("QzUpdOptionsPrompt") == 0; }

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

// A number comes as text or as one byte; no answer is 0.
static DWORD ToNumber(const std::string& answer) {
    if (answer.empty()) return 0;
    const bool bText = '0' <= answer[0] && answer[0] <= '9';
    return bText ? std::strtoul(answer.c_str(), nullptr, 10) : static_cast<BYTE>(answer[0]);
}

std::vector<DWORD> CPrinterData::AskInstalledOption(char* szAddress, std::initializer_list<const char*> oids) {
    if (!::IsWindowsVistaOrLater()) ReducePortNameToAddress(szAddress);
    const DiscoveryDll discovery(m_szDriverDirectory);
    std::vector<DWORD> answers;
    for (const char* szOID : oids) answers.push_back(ToNumber(discovery.Ask(szAddress, szOID, SNMP_INSTALLED_OPTION, "public", "public")));
    return answers;
}

BOOL CPrinterData::DetectDuplexer(char* szAddress) {
    const auto paths = AskInstalledOption(szAddress, {OID_MEDIA_PATH2, OID_MEDIA_PATH3});
    SetUniversalDuplexerDetected(paths[0] == PATH_LONG_EDGE_DUPLEX && paths[1] == PATH_SHORT_EDGE_DUPLEX);
    return TRUE;
}

static constexpr std::initializer_list<const char*> STORAGE_OIDS = {OID_STORAGE1, OID_STORAGE2, OID_STORAGE3};

BOOL CPrinterData::DetectHardDisk(char* szAddress) {
    const auto storage = AskInstalledOption(szAddress, STORAGE_OIDS);
    SetUniversalHardDiskDetected((storage[0] == 7 || storage[0] == 5) && storage[1] == STORAGE2_HARD_DISK && storage[2] <= 1);
    return TRUE;
}

BOOL CPrinterData::DetectRAMDisk(char* szAddress) {
    const auto storage = AskInstalledOption(szAddress, STORAGE_OIDS);
    SetUniversalRAMDiskDetected(storage[0] == 7 && storage[1] == STORAGE2_RAM_DISK && storage[2] == 0);
    return TRUE;
}

void CPrinterData::LoadSnmpCommunities() {
    const std::u16string settings = ReadPrinterText("SNMPSetting");
    const auto load = [&](const WCHAR* szElement, auto& szCommunity) {
        const std::u16string text = GetSNMPElementText(settings, szElement);
        if (text.empty() || !ConvertText(szCommunity, std::size(szCommunity), text.c_str(), m_dwCodePage))
            StringCchCopyA(szCommunity, std::size(szCommunity), "public");
    };
    load(u"ReadCommunity", m_szSnmpReadCommunity);
    load(u"WriteCommunity", m_szSnmpWriteCommunity);
}
