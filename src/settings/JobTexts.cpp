#include "settings/JobTexts.h"
#include <cstring>
#include <memory>
#include "api/CApiPrinterData.h"
#include "api/CCursorList.h"
#include "api/ModelIds.h"
#include "api/StoredRecords.h"
#include "common/PrinterKeys.h"
#include "common/Secrets.h"
#include "common/TextConvert.h"
#include "modeldata/ModelTests.h"
#include "platform/surrogates.h"
#include "settings/CPTPCSupport.h"
#include "settings/JobAnswers.h"
#include "settings/JobFields.h"

namespace setting {

// What the job's own prompts were answered; for a job that isn't known, what the next one to be rendered was. read(list) finds it there.
template<class Node, class Read>
static bool ReadAnswer(const Settings& settings, BOOL (CApiPrinterData::*pfnLoad)(CCursorList<Node>*), Read read) {
    if (settings.pAnswers) return settings.pAnswers->Look<Node>(read);
    CCursorList<Node> list;
    return (settings.pPrinterData->*pfnLoad)(&list) && read(list);
}

std::u16string GetPrintBox(const Settings& settings) { return WidenByValue(FieldText(settings.pMain->szAccessCode)); }
bool SetPrintBox(const Settings& settings, const std::u16string& text) {
    constexpr SIZE_T DIGITS = 3;
    if (text.size() != DIGITS || text.find_first_not_of(u"0123456789") != text.npos) return false;
    return ConvertText(settings.pMain->szAccessCode, sizeof settings.pMain->szAccessCode, text.c_str(), 0) != FALSE;
}

// ---- user boxes ---------------------------------------------------------------------------------------------------------------------
constexpr char BOX_NUMBER[] = "CustomBoxNumber", BOX_PASSWORD[] = "CustomBoxPassword";
constexpr SIZE_T PASSWORD_SIZE = sizeof(PD_MAIN::szUserBoxPassword);
using BoxPassword = SecretText<char, PASSWORD_SIZE + 1>;

static bool HasBoxOfDocument(const Settings& settings) { return settings.pMain->wUserBoxNumber; }

// Who names a box isn't asked; a job without one has its own answer, and those of others don't count.
static bool GetBoxOfPrompt(const Settings& settings, WORD* pwNumber, BoxPassword& password) {
    BYTE bMarker = 0;
    const bool bMayBeAsked = !UsesSpecificBox(settings) || (settings.pAnswers && !HasBoxOfDocument(settings));
    return bMayBeAsked && ReadAnswer<UserBoxNode>(settings, &CApiPrinterData::LoadUserBoxListFromReg, [&](const auto& boxes) {
               return boxes.GetHead(pwNumber, std::span<char>(password), &bMarker);
           });
}

double GetUserBoxNumber(const Settings& settings) {
    WORD wNumber = 0;
    BoxPassword password;
    if (GetBoxOfPrompt(settings, &wNumber, password)) return wNumber;
    if (HasBoxOfDocument(settings)) return settings.pMain->wUserBoxNumber;
    DWORD dwNumber = 0;
    return settings.pPrinterData->GetCustomBoxInfo(BOX_NUMBER, &dwNumber, nullptr, TRUE) ? dwNumber : 0;
}
void SetUserBoxNumber(const Settings& settings, double value) { settings.pMain->wUserBoxNumber = ToMember<WORD>(value); }
std::u16string GetUserBoxPassword(const Settings& settings) {
    WORD wNumber = 0;
    BoxPassword password;
    std::string_view text;
    if (GetBoxOfPrompt(settings, &wNumber, password) ||
        (!HasBoxOfDocument(settings) && settings.pPrinterData->GetCustomBoxInfo(BOX_PASSWORD, nullptr, password, TRUE)))
        text = static_cast<const char*>(password);
    else if (HasBoxOfDocument(settings))
        text = FieldText(settings.pMain->szUserBoxPassword);
    return CPTPCSupport::WidenUserText(text);
}
bool SetUserBoxPassword(const Settings& settings, const std::u16string& text) {
    BoxPassword password;
    const UINT uCodePage = GetLanguageCodePage(CPTPCSupport::GetUILanguage());
    if (text.size() >= PASSWORD_SIZE) return false;   // cut it would open no box
    if (!text.empty() && !ConvertWhole(password, PASSWORD_SIZE, text.c_str(), uCodePage)) return false;
    if (!CPTPCSupport::IsPJLSafeText(static_cast<const char*>(password))) return false;
    std::memcpy(settings.pMain->szUserBoxPassword, password, PASSWORD_SIZE);
    return true;
}

std::u16string GetCustomJobName(const Settings& settings) {
    const std::string_view name = FieldText(settings.pMain->szCustomJobName);
    return CPTPCSupport::Widen(name.empty() ? FieldText(settings.pMain->szCustomJobNameLong) : name, CP_UTF8);
}
bool SetCustomJobName(const Settings& settings, const std::u16string& text) {
    char szName[sizeof settings.pMain->szCustomJobNameLong] = {};
    std::u16string name = text.substr(0, sizeof szName - 1);
    while (!name.empty() && (IsFirstHalf(name.back()) || !ConvertText(szName, sizeof szName, name.c_str(), CP_UTF8))) name.pop_back();
    if (!CPTPCSupport::IsPJLSafeText(szName)) return false;
    const SIZE_T cbName = strlen(szName) + 1;
    const bool bShort = cbName <= sizeof settings.pMain->szCustomJobName;
    std::memset(settings.pMain->szCustomJobName, 0, sizeof settings.pMain->szCustomJobName);
    std::memcpy(bShort ? settings.pMain->szCustomJobName : settings.pMain->szCustomJobNameLong, szName, cbName);
    return true;
}

// ---- accounts, logins, addresses -----------------------------------------------------------------------------------------------------
std::u16string GetAccountID(const Settings& settings) {
    WCHAR szID[std::size(JobAccountingIDNode{}.wszAccountID)];
    if (!settings.pSetup->bFixedAccountCode &&
        ReadAnswer<JobAccountingIDNode>(settings, &CApiPrinterData::LoadJobAccountingIDListFromReg,
                                        [&](const auto& accounts) { return accounts.GetHead(szID); }))
        return szID;
    return CPTPCSupport::Widen(FieldText(settings.pSetup->szAccountCode), CP_UTF8);
}

namespace {
struct UserLogin {
    SecretText<WCHAR, std::size(UserLoginNode{}.wszUserID)> id;
    SecretText<WCHAR, std::size(UserLoginNode{}.wszPassword)> password;
};
}
static bool GetLoginOfPrompt(const Settings& settings, UserLogin& login) {
    return (settings.pSetup->bLoginList || settings.pSetup->bAskLogin) &&
           ReadAnswer<UserLoginNode>(settings, &CApiPrinterData::LoadUserLoginListFromReg, [&](const auto& logins) {
               return logins.GetHead(std::span<WCHAR>(login.id), std::span<WCHAR>(login.password));
           });
}

std::u16string GetLoginID(const Settings& settings) {
    const auto pLogin = std::make_unique<UserLogin>();
    const PRINTER_SETUP& setup = *settings.pSetup;
    if (GetLoginOfPrompt(settings, *pLogin)) return static_cast<const WCHAR*>(pLogin->id);
    if (settings.pModel->UserLoginDomains) return CPTPCSupport::Widen(FieldText(setup.szDomainLoginID), CP_UTF8);
    if (settings.pModel->ExtUserLogin == LOGIN_DIGITS) return CPTPCSupport::Widen(FieldText(setup.szLoginID), CP_UTF8);
    if (settings.pModel->ExtUserLogin == LOGIN_TEXT) return CPTPCSupport::Widen(FieldText(setup.szLongLoginID), CP_UTF8);
    return {};
}
std::u16string GetLoginPassword(const Settings& settings) {
    const auto pLogin = std::make_unique<UserLogin>();
    const PRINTER_SETUP& setup = *settings.pSetup;
    if (GetLoginOfPrompt(settings, *pLogin)) return static_cast<const WCHAR*>(pLogin->password);
    if (settings.pModel->ExtUserLogin == LOGIN_DIGITS) return CPTPCSupport::Widen(FieldText(setup.szLoginPassword), CP_UTF8);
    if (settings.pModel->ExtUserLogin == LOGIN_TEXT) return CPTPCSupport::Widen(FieldText(setup.szLongLoginPassword), CP_UTF8);
    return {};
}

std::u16string GetEmailAddress(const Settings& settings) {
    const bool bLong = IsLongEmailModel(settings.pModel);
    const PRINTER_SETUP& setup = *settings.pSetup;
    WCHAR szAddress[std::size(JobEmailNode{}.wszLongAddress)];
    if (setup.bEmailAskAddress && ReadAnswer<JobEmailNode>(settings, &CApiPrinterData::LoadJobEmailListFromReg, [&](const auto& addresses) {
            return bLong ? addresses.GetHeadSecond(szAddress) : addresses.GetHead(szAddress);
        }))
        return szAddress;
    if (bLong) return STORED_TEXT(setup.wszLongEmailAddress);
    return STORED_TEXT(setup.wszEmailAddress);
}

static std::u16string GetSavedFile(CApiPrinterData& printerData) {   // the last one that the user chose
    const WCHAR* szPrinter = printerData.GetFriendlyPrinterName();
    const RegKey hKey = OpenUserKey(szPrinter ? szPrinter : u"", KEY_READ, "GetSavedFile()");
    WCHAR szPath[MAX_PATH + 1] = {};
    DWORD cbPath = MAX_PATH * sizeof(WCHAR);
    const bool bRead =
        hKey && RegQueryValueExW(hKey.get(), u"QzXPSFile", nullptr, nullptr, reinterpret_cast<BYTE*>(szPath), &cbPath) == ERROR_SUCCESS;
    return bRead ? szPath : u"";
}

std::u16string GetSavePath(const Settings& settings) {
    if (!IsSavedToFolder(settings)) return settings.pAnswers ? settings.pAnswers->GetFile() : GetSavedFile(*settings.pPrinterData);
    return STORED_TEXT(settings.pSetup->wszSaveFolder);
}
bool SetSavePath(const Settings& settings, const std::u16string& text) {
    PRINTER_SETUP& setup = *settings.pSetupToChange;
    if (text.size() >= std::size(setup.wszSaveFolder)) return false;   // cut it would be another folder
    std::memset(&setup.wszSaveFolder, 0, sizeof setup.wszSaveFolder);
    std::memcpy(&setup.wszSaveFolder, text.data(), text.size() * sizeof(WCHAR));
    return true;
}

}   // namespace setting
