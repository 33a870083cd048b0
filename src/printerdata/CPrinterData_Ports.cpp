#include <algorithm>
#include <memory>
#include "api/PrivateBlocks.h"
#include "api/StoredRecords.h"
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "common/Reachability.h"
#include "common/TextConvert.h"
#include "common/UserRoot.h"
#include "modeldata/ModelTests.h"
#include "platform/windows.h"
#include "plugin/DeviceObjects.h"
#include "plugin/DiscoveryDll.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/PortAddress.h"
#include "printerdata/ServerPort.h"
#include "printerdata/SnmpCredentials.h"
#include "printerdata/SpoolerInfo.h"
#include "settings/JobRules.h"

namespace {

// Answers of IsTPHServerPort.
constexpr DWORD DEVICE_PORT = 0, SERVER_PORT = 1, NO_TCP_PORT = 2, NOT_APPLICABLE = 0xFFFFFFFF;

constexpr SIZE_T CCH_STORED_PORT = 130;

constexpr char PORT_WAS_OFF[] = "PortWasOff";   // when this user last found it silent; nothing: nobody has looked

// For this user, whose print-management client reads it. Without a host nobody has asked there: another setup may tell otherwise.
void NotePort(CPrinterData& printer, const std::u16string& portName, const std::u16string& host, DWORD dwAnswer) {
    WCHAR szPort[CCH_STORED_PORT] = {};
    StringCchCopyW(szPort, CCH_STORED_PORT, portName.c_str());
    printer.SetUserReg("PortName", szPort, REG_SZ, sizeof szPort);
    printer.SetUserReg("PortHost", host.c_str(), REG_SZ, static_cast<DWORD>((host.size() + 1) * sizeof(WCHAR)));
    printer.SetUserReg("IsTPHServerPort", &dwAnswer, REG_DWORD, sizeof dwAnswer);
}

// A print-management server has no model, and is silent. Nothing: nobody can ask.
std::optional<DWORD> AskPort(CPrinterData& printer, const std::u16string& host, int nMostQuestions) {
    const DiscoveryDll discovery(printer.GetDriverDirectory());
    if (!discovery) return {};
    const SnmpCredentials credentials = SnmpCredentials::Read(printer);
    std::optional<std::string> model;
    for (int nQuestion = 0; nQuestion < nMostQuestions && !model; ++nQuestion)
        model = credentials.Ask(discovery, host, OID_MAKER_MODEL, SNMP_PORT_TEST);
    return model.value_or("").empty() ? SERVER_PORT : DEVICE_PORT;
}

// The monitor's description of ports that lead to the print-management product.
const WCHAR* GetTPHPortDescription(const MD_BASE* pBase) {
    return pBase && pBase->Flags1.OEM_ID ? u"Cintra Port" : u"VELMORA Tern Print Hub Port";
}

bool IsHubPort(CPrinterData& printer, const std::u16string& portName) {
    const std::optional<SpoolerPort> port = FindPort(portName);
    return port && port->description == GetTPHPortDescription(printer.GetModelHeader());
}

bool IsPrintManagementUsed(const PRINTER_SETUP* pSetup) { return pSetup && IsPolicyManagerUsed(*pSetup); }

// Nothing: the setup names none that can be found.
std::optional<bool> IsNamedServer(const PRINTER_SETUP& setup, const std::u16string& host) {
    const std::u16string server = STORED_TEXT(setup.wszPolicyManagerServer);
    return server.empty() ? std::nullopt : IsSameHost(host, server);
}

DWORD TestServerPort(CPrinterData& printer, const std::u16string& portName) {
    if (!IsPrintManagementUsed(printer.ViewPrinterSetup())) return NOT_APPLICABLE;
    const std::optional<SpoolerPort> port = FindPort(portName);
    if (!port || port->description.empty()) return NOT_APPLICABLE;
    if (port->description.find(u"TCP/IP") == std::u16string::npos) return NO_TCP_PORT;

    const std::u16string host = FindDeviceHost(printer, portName);
    const std::optional<bool> named = IsNamedServer(*printer.ViewPrinterSetup(), host);
    const bool bDevice = named ? !*named : printer.ReadPrinterValue(CHOSEN_HOST).GetText() == host;
    const bool bNoted = printer.ReadUserValue("PortName").GetText() == portName.substr(0, CCH_STORED_PORT - 1);
    const std::optional<DWORD> noted = bNoted ? printer.ReadUserValue("IsTPHServerPort").Get<DWORD>(NOT_APPLICABLE) : std::nullopt;
    if (bDevice) {
        if (noted != DEVICE_PORT) NotePort(printer, portName, u"", DEVICE_PORT);
        return DEVICE_PORT;
    }
    // Neither a server nor some devices ever answer: once known, they aren't waited for again.
    const bool bAsked = printer.ReadUserValue("PortHost").GetText() == host;
    if (noted == SERVER_PORT && (bAsked || named.has_value())) return SERVER_PORT;
    if (noted == DEVICE_PORT && bAsked && !named.has_value()) return DEVICE_PORT;

    constexpr DWORD TIMEOUT = 1000;                            // milliseconds
    const int nMostQuestions = noted == SERVER_PORT ? 1 : 2;   // an answer may get lost
    const std::optional<DWORD> answer = AskPort(printer, host, nMostQuestions);
    if (!answer) return noted.value_or(NOT_APPLICABLE);
    NotePort(printer, portName, host, *answer);
    const DWORD dwOff = answer == SERVER_PORT && !PingDevice(host, TIMEOUT);
    printer.SetUserReg(PORT_WAS_OFF, &dwOff, REG_DWORD, sizeof dwOff);
    return *answer;
}

// For a browser the public colour setting decides; the private mode stays when it is one of the colour modes offered.
WORD GetBrowserColorMode(const PD_MAIN* pMain, const MD_BASE* pModel, const PRINTER_SETUP* pSetup) {
    const bool bRestricted = pModel->Flags1.ColorDevice && pSetup->JobFlags.bColorRestricted && !pMain->bColorAllowed;
    if (IsSetToMonochrome(pModel, pSetup) || pMain->Qvpm.Force.bForceMono || bRestricted) return COLORMODE_MONOCHROME;
    const WORD nMode = pMain->Color.nColorMode;
    const bool bKept = (nMode == COLORMODE_TWO_COLOR && pModel->Flags7.TwoColorDevice) ||
                       (nMode == COLORMODE_FULL_BLACK_GRAYS && pMain->PrintFlags.bGraysWithBlackToner);
    return bKept ? nMode : WORD{COLORMODE_FULL};
}

}   // namespace

// ---- port and server ----------------------------------------------------------------------------------------------------------

BOOL CPrinterData::IsSpoolerPort() {
    const std::optional<SpoolerPort> port = FindOwnPort();
    return port && port->description == u"Spooler Port";
}

BOOL CPrinterData::IsTPHPort() {
    DebugLogPrint("CPrinterData::IsTPHPort()");
    if (!IsPrintManagementUsed(ViewPrinterSetup())) {
        DebugLogPrint("CPrinterData::IsTPHPort() is FALSE");
        return FALSE;
    }
    return EnsurePrinterHandle() && IsHubPort(*this, GetPortName(m_hPrinter));
}

BOOL CPrinterData::IsTPHCustomPort(WCHAR* szPortName) {
    const CTraceScope trace("CPrinterData::IsTPHCustomPort()");
    if (!EnsurePrinterHandle()) return FALSE;
    const std::u16string portName = GetPortName(m_hPrinter);
    if (portName.empty()) return FALSE;
    StringCchCopyW(szPortName, MAX_PATH, portName.c_str());
    DebugLogPrint("CPrinterData::IsTPHCustomPort(): wszPortName = %s\n", szPortName);
    return IsHubPort(*this, portName);
}

DWORD CPrinterData::IsTPHServerPort() { return EnsurePrinterHandle() ? TestServerPort(*this, GetPortName(m_hPrinter)) : NOT_APPLICABLE; }

bool LeadsToServer(CPrinterData& printer, const std::u16string& portName) {
    return IsPrintManagementUsed(printer.ViewPrinterSetup()) &&
           (IsHubPort(printer, portName) || TestServerPort(printer, portName) == SERVER_PORT);
}

void NoteDevicePort(CPrinterData& printer, bool bHasAnswered) {
    if (!bHasAnswered && !IsPrintManagementUsed(printer.ViewPrinterSetup())) return;   // nobody knows yet whether it leads to a server
    const std::u16string portName = GetPortName(printer.GetPrinterHandle());
    if (!portName.empty()) printer.WritePrinterText(CHOSEN_HOST, FindDeviceHost(printer, portName));
}

void DoubtServerPort(CPrinterData& printer) {
    const bool bMayBeDevice = printer.ReadUserValue(PORT_WAS_OFF).Get<DWORD>() != FALSE;
    if (bMayBeDevice && printer.ReadUserValue("IsTPHServerPort").Get<DWORD>() == SERVER_PORT) printer.DeleteUserReg("PortHost");
}

BOOL CPrinterData::HasServerName() {
    const auto* pInfo = GetSpoolerInfo<PRINTER_INFO_4W>(*this);
    return pInfo && pInfo->pServerName && *pInfo->pServerName;
}

BOOL CPrinterData::IsPrintServer() { return !HasServerName(); }

// ---- computer and program -------------------------------------------------------------------------------------------------------

BOOL CPrinterData::DoesComputerBelongToDomain() {
    struct PolicyCloser {
        void operator()(LSA_HANDLE hPolicy) const { LsaClose(hPolicy); }
    };
    struct LsaFreer {
        void operator()(void* pInformation) const { LsaFreeMemory(pInformation); }
    };
    LSA_OBJECT_ATTRIBUTES attributes{};
    LSA_HANDLE hPolicy = nullptr;
    NTSTATUS status = LsaOpenPolicy(nullptr, &attributes, POLICY_VIEW_LOCAL_INFORMATION, &hPolicy);
    if (status != STATUS_SUCCESS) {
        DebugLogPrint("CPrinterData::DoesComputerBelongToDomain() LsaOpenPolicy FAILED = %d\n", LsaNtStatusToWinError(status));
        return FALSE;
    }
    const std::unique_ptr<void, PolicyCloser> policy(hPolicy);
    void* pInformation = nullptr;
    status = LsaQueryInformationPolicy(hPolicy, PolicyPrimaryDomainInformation, &pInformation);
    if (status != STATUS_SUCCESS) {
        DebugLogPrint("CPrinterData::DoesComputerBelongToDomain() LsaQueryInformationPolicy FAILED = %d\n", LsaNtStatusToWinError(status));
        return FALSE;
    }
    const std::unique_ptr<void, LsaFreer> information(pInformation);
    return static_cast<const POLICY_PRIMARY_DOMAIN_INFO*>(pInformation)->Sid != nullptr;
}

// Of the program in the foreground. Threads without windows leave the buffer alone: nobody sits in front of them.
BOOL CPrinterData::GetActiveWindowProcessPath(WCHAR* szPath, DWORD cchPath) {
    if (!szPath || cchPath == 0 || !IsGUIThread(FALSE)) return FALSE;
    GUITHREADINFO info{};
    info.cbSize = sizeof info;
    DWORD dwProcessId = 0;
    if (!GetGUIThreadInfo(0, &info) || !GetWindowThreadProcessId(info.hwndActive, &dwProcessId)) return FALSE;
    const HANDLE hProcess = OpenProcess(PROCESS_QUERY_INFORMATION | PROCESS_VM_READ, FALSE, dwProcessId);
    if (!hProcess) return FALSE;
    szPath[0] = 0;
    GetModuleFileNameExW(hProcess, nullptr, szPath, cchPath);
    CloseHandle(hProcess);
    return TRUE;
}

void CPrinterData::AdjustBrowserColorMode(DEVMODEW* pDevMode, PD_MAIN* pMain, MD_BASE* pModel, const PRINTER_SETUP* pSetup) {
    if (!pDevMode || !pMain || !pModel || !pSetup || !IsHostBrowser()) return;
    if (pDevMode->dmColor == DMCOLOR_MONOCHROME) pMain->Color.nColorMode = COLORMODE_MONOCHROME;
    if (pDevMode->dmColor == DMCOLOR_COLOR) pMain->Color.nColorMode = GetBrowserColorMode(pMain, pModel, pSetup);
}

BOOL CPrinterData::DeletePhotoPrintingWizardCache() {
    for (const std::u16string& name : GetUserKeyNames()) {
        const std::u16string path = u"Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\PhotoPrintingWizard\\" + name;
        const RegKey hKey = OpenRegKey(UserRoot("CPrinterData::DeletePhotoPrintingWizardCache()"), path.c_str(), KEY_ALL_ACCESS);
        if (!hKey) continue;
        for (const WCHAR* szValueName : {u"PrintCapabilites", u"PrintTicket"}) RegDeleteValueW(hKey.get(), szValueName);
        return TRUE;
    }
    return FALSE;
}
