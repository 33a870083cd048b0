#include <algorithm>
#include <memory>
#include "api/PrivateBlocks.h"
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "common/TextConvert.h"
#include "common/UserRoot.h"
#include "modeldata/ModelTests.h"
#include "platform/windows.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/SpoolerInfo.h"

namespace {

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
