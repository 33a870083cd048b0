#include "printerdata/LoginCache.h"
#include <cstring>
#include "common/CPasswordScrambler.h"
#include "common/Clock.h"
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "common/TextConvert.h"
#include "modeldata/ModelTests.h"
#include "platform/windows.h"
#include "printerdata/PrinterTexts.h"

namespace {
constexpr char CACHE_VALUE[] = "TernPrintHubCachedInfo";
constexpr WCHAR TYPED_ID[] = u"QzQvpmIDInput_Temp", TYPED_PASSWORD[] = u"QzQvpmPassInput_Temp";   // left by the client's dialog, as typed

enum ClientValue : DWORD { VALUE_USER_NAME = 11, VALUE_CREDENTIAL = 12, VALUE_CREDENTIAL_WITHOUT_LOGIN = 16, VALUE_PASSWORD = 19 };
enum ClientPolicy : DWORD {
    POLICY_RESTRICT = 1,
    POLICY_MONO = 2,
    POLICY_TONERLITE = 3,
    POLICY_DUPLEX = 4,
    POLICY_PRINT_SIZE = 5,
    POLICY_OUTLOOK = 6,
    POLICY_QUICK_PRINT = 7,
    POLICY_NUP = 8,
    POLICY_CARBON_COPY = 20,
    POLICY_HOURS_VALID = 32,
};
constexpr DWORD KEPT_FORCE_FLAGS = 0x1FF, KEPT_ACCOUNT_FLAGS = 3;   // those that a sign-in decides
constexpr ULONGLONG TICKS_PER_HOUR = 36'000'000'000;

constexpr WORD STRING_CAPTION = 8700, STRING_PARTNER_CAPTION = 9040;
constexpr WORD STRING_NO_CACHED_LOGIN = 9052, STRING_WRONG_LOGIN = 9053;

constexpr SIZE_T CREDENTIAL_SIZE = sizeof TPH_CACHED_INFO::abLoginPassword;
constexpr DWORD USER_NAME_SIZE = 322;   // as the client counts it
using Credential = SecretText<char, CREDENTIAL_SIZE>;
using WideCredential = SecretText<WCHAR, CREDENTIAL_SIZE / sizeof(WCHAR) + 1>;   // one that fills its field has no end there

struct CachedLogin : TPH_CACHED_INFO {
    CachedLogin() : TPH_CACHED_INFO{} {}
    ~CachedLogin() { WipeMemory(this, sizeof *this); }
};

FILETIME ToFileTime(ULONGLONG ullTicks) { return {static_cast<DWORD>(ullTicks), static_cast<DWORD>(ullTicks >> 32)}; }
void LogTime(const char* szFormat, FILETIME time) {
    SYSTEMTIME t{};
    FileTimeToSystemTime(&time, &t);
    DebugLogPrint(szFormat, t.wYear, t.wMonth, t.wDay, t.wHour, t.wMinute, t.wSecond);
}

// ---- saving -------------------------------------------------------------------------------------------------------------------------

// False when it can't be protected: then the login can't be cached.
bool StoreCredential(QvpmClient* pClient, ClientValue code, UINT uCodePage, std::span<BYTE> field) {
    WideCredential value;
    Credential text;
    DWORD cbValue = CREDENTIAL_SIZE;
    pClient->GetValue(code, value, &cbValue);
    if (!ConvertWhole(text, CREDENTIAL_SIZE, value, uCodePage, Conversion::Forced)) return false;
    return CPasswordScrambler().ScramblePassword(field, text) > 0;
}

ClientValue GetCredentialCode(const MD_BASE* pModel, BYTE bLoginMode) {
    if (IsQvpmCredentialModel(pModel)) return VALUE_PASSWORD;
    return bLoginMode ? VALUE_CREDENTIAL_WITHOUT_LOGIN : VALUE_CREDENTIAL;
}

DWORD AskPolicy(QvpmClient* pClient, ClientPolicy code) {
    DWORD dwAnswer = 0;
    pClient->GetPolicy(code, &dwAnswer, 0);
    return dwAnswer;
}

void StorePolicies(QvpmClient* pClient, TPH_CACHED_INFO* pInfo) {
    QVPM_AREA_Force force{};
    force.bRestrictPrint = AskPolicy(pClient, POLICY_RESTRICT) == 1;
    force.bForceMono = AskPolicy(pClient, POLICY_MONO) == 1;
    const DWORD dwPrintSize = AskPolicy(pClient, POLICY_PRINT_SIZE), dwNup = AskPolicy(pClient, POLICY_NUP);
    force.bForcePrintSize = dwPrintSize != 0;
    pInfo->wPrintSize = static_cast<WORD>(dwPrintSize);
    force.bForceNup = dwNup > 1;
    pInfo->bPagesPerSheet = dwNup ? static_cast<BYTE>(dwNup) : 1;
    force.bForceQuickPrint = AskPolicy(pClient, POLICY_QUICK_PRINT) == 1;
    force.bForceTonerlite = AskPolicy(pClient, POLICY_TONERLITE) == 1;
    force.bForceDuplex = AskPolicy(pClient, POLICY_DUPLEX) == 1;
    if (IsHostMailProgram()) {
        const DWORD dwOutlook = AskPolicy(pClient, POLICY_OUTLOOK);
        force.bOutlook = dwOutlook != 0;
        pInfo->wOutlookCount = static_cast<WORD>(dwOutlook);
    }
    force.bRestrictCarbonCopy = AskPolicy(pClient, POLICY_CARBON_COPY) == 1;
    std::memcpy(&pInfo->dwPolicyFlags, &force, sizeof force);
}

// ---- loading ------------------------------------------------------------------------------------------------------------------------

BOOL Refuse(CPrinterData* pPrinterData, WORD wStringID) {
    const MD_BASE* pModel = pPrinterData->GetModelHeader();
    const bool bPartner = pModel && pModel->Flags1.OEM_ID && !pModel->Flags2.OEM_Res_ID;
    MessageBoxW(nullptr, GetPrinterText(*pPrinterData, wStringID).c_str(),
                GetPrinterText(*pPrinterData, bPartner ? STRING_PARTNER_CAPTION : STRING_CAPTION).c_str(),
                MB_ICONEXCLAMATION | MB_TASKMODAL | MB_SETFOREGROUND | GetMessageReading(pPrinterData->GetUILanguage()));
    return FALSE;
}

struct TypedLogin {
    explicit TypedLogin(CPrinterData* pPrinterData) {
        DWORD cbID = USER_NAME_SIZE, cbPassword = CREDENTIAL_SIZE;
        pPrinterData->GetDeleteRegistryData(TYPED_ID, id, &cbID, FALSE);
        pPrinterData->GetDeleteRegistryData(TYPED_PASSWORD, password, &cbPassword, FALSE);
        ForgetTypedLogin(pPrinterData);
    }
    SecretText<WCHAR, USER_NAME_SIZE / sizeof(WCHAR) + 1> id;
    WideCredential password;
};

bool WasLoginCanceled(CPrinterData* pPrinterData) {
    DWORD dwCanceled = 0, cbCanceled = sizeof dwCanceled;
    return pPrinterData->GetDeleteRegistryData(u"IsLoginCanceled", &dwCanceled, &cbCanceled, TRUE) && dwCanceled == 1;
}

bool IsSameLogin(TypedLogin& typed, const TPH_CACHED_INFO& info, const char* szPassword) {
    WCHAR szUserName[322] = {};
    std::memcpy(szUserName, &info.wszUserName, sizeof szUserName - sizeof(WCHAR));
    if (wcscmp(typed.id, szUserName) != 0) return false;
    Credential typedPassword;
    return info.bLoginMode ||
           (ConvertWhole(typedPassword, CREDENTIAL_SIZE, typed.password, CP_ACP, Conversion::Forced) && !strcmp(typedPassword, szPassword));
}

void Apply(const TPH_CACHED_INFO& info, const char* szJobCredential, PD_MAIN* pMain) {
    WideCredential credential;
    ConvertText(credential, CREDENTIAL_SIZE / sizeof(WCHAR), szJobCredential, CP_UTF8);
    std::memcpy(&pMain->Qvpm.wszUsernameQvpm, &info.wszUserName, sizeof info.wszUserName);
    std::memcpy(&pMain->Qvpm.abData, static_cast<WCHAR*>(credential), CREDENTIAL_SIZE);
    pMain->Qvpm.dwForceFlags = (pMain->Qvpm.dwForceFlags & ~KEPT_FORCE_FLAGS) | (info.dwPolicyFlags & KEPT_FORCE_FLAGS);
    pMain->Qvpm.wPrintSize = info.wPrintSize;
    pMain->Qvpm.bForcedPagesPerSheet = info.bPagesPerSheet;
    pMain->Qvpm.wOutlookCount = info.wOutlookCount;
    pMain->dwAccountFlags = (pMain->dwAccountFlags & ~KEPT_ACCOUNT_FLAGS) | (info.dwAccountFlags & KEPT_ACCOUNT_FLAGS);
    pMain->dAccountUsed = info.dAccount1;
    pMain->dAccountLimit = info.dAccount2;
    std::memcpy(&pMain->abAccountRule, &info.abAccountRules, sizeof info.abAccountRules);
}
}

void SaveTPHCachedInfoToRegistry(CPrinterData* pPrinterData, QvpmClient* pClient, BYTE bLoginMode) {
    const MD_BASE* pModel = pPrinterData->GetModelHeader();
    if (!pClient || !pModel || !pPrinterData->GetMainPrivateData()) return;
    CachedLogin info;
    WCHAR szUserName[322] = {};
    DWORD cbUserName = USER_NAME_SIZE;
    pClient->GetValue(VALUE_USER_NAME, szUserName, &cbUserName);
    std::memcpy(&info.wszUserName, szUserName, sizeof szUserName - sizeof(WCHAR));
    info.bLoginMode = bLoginMode;
    const bool bProtected = StoreCredential(pClient, VALUE_PASSWORD, CP_ACP, info.abLoginPassword) &&
                            StoreCredential(pClient, GetCredentialCode(pModel, bLoginMode), CP_UTF8, info.abJobCredential);
    StorePolicies(pClient, &info);

    const ULONGLONG ullNow = GetSystemTicks();
    info.ftExpiry = ToFileTime(ullNow + AskPolicy(pClient, POLICY_HOURS_VALID) * TICKS_PER_HOUR);
    LogTime("SaveTPHCachedInfoToRegistry :: Current Time = %d-%d-%d %d:%d:%d\n", ToFileTime(ullNow));
    LogTime("SaveTPHCachedInfoToRegistry :: Cached Time = %d-%d-%d %d:%d:%d\n", info.ftExpiry);
    if (bProtected) pPrinterData->SetUserReg(CACHE_VALUE, &info, REG_BINARY, sizeof(TPH_CACHED_INFO));
}

void ForgetTypedLogin(CPrinterData* pPrinterData) {
    for (const WCHAR* szValueName : {TYPED_ID, TYPED_PASSWORD}) {
        DWORD cbData = 0;
        pPrinterData->GetDeleteRegistryData(szValueName, nullptr, &cbData, TRUE);
    }
}

BOOL LoadTPHCachedInfoFromRegistry(CPrinterData* pPrinterData, PD_MAIN* pMain, BYTE bLoginMode) {
    TypedLogin typed(pPrinterData);
    if (!pMain || !pPrinterData->GetModelHeader()) return FALSE;
    std::optional<std::vector<BYTE>> stored = pPrinterData->ReadUserValue(CACHE_VALUE).Take();
    if (stored && stored->empty()) return Refuse(pPrinterData, STRING_NO_CACHED_LOGIN);
    if (!stored || stored->size() != sizeof(TPH_CACHED_INFO)) return FALSE;
    CachedLogin info;
    std::memcpy(static_cast<TPH_CACHED_INFO*>(&info), TakeSecret(std::move(*stored)).data(), sizeof(TPH_CACHED_INFO));

    const FILETIME now = ToFileTime(GetSystemTicks()), expiry = info.ftExpiry;
    LogTime("LoadTPHCachedInfoFromRegistry :: Cached Time = %d-%d-%d %d:%d:%d\n", expiry);
    LogTime("LoadTPHCachedInfoFromRegistry :: Current Time = %d-%d-%d %d:%d:%d\n", now);
    if (CompareFileTime(&now, &expiry) > 0) return Refuse(pPrinterData, STRING_NO_CACHED_LOGIN);
    if (info.bLoginMode != bLoginMode) return !WasLoginCanceled(pPrinterData) && Refuse(pPrinterData, STRING_NO_CACHED_LOGIN);

    // Credentials of another installation can't be read; they must not pass for empty ones.
    Credential password, jobCredential;
    CPasswordScrambler scrambler;
    if (scrambler.UnscramblePassword(password, info.abLoginPassword) < 0 ||
        scrambler.UnscramblePassword(jobCredential, info.abJobCredential) < 0)
        return Refuse(pPrinterData, STRING_NO_CACHED_LOGIN);
    if (!IsSameLogin(typed, info, password)) return Refuse(pPrinterData, STRING_WRONG_LOGIN);
    Apply(info, jobCredential, pMain);
    return TRUE;
}
