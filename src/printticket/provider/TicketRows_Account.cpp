#include "api/CApiPrinterData.h"
#include "api/CCursorList.h"
#include "api/StoredRecords.h"
#include "common/Handles.h"
#include "modeldata/ModelTests.h"
#include "platform/format.h"
#include "printticket/provider/TicketRows.h"
#include "settings/JobFields.h"
#include "settings/JobRules.h"

namespace {

using namespace setting;

constexpr TicketKeyword ACCOUNT_MODES[] = {{ACCOUNT_OFF, Psk(u"Off")},
                                           {ACCOUNT_FIXED, Priv(u"UseSpecificID")},
                                           {ACCOUNT_PROMPT, Priv(u"PromptOnly")},
                                           {ACCOUNT_CHECKED, Priv(u"PromptAndValidate")},
                                           {ACCOUNT_LIST, Priv(u"DisplayList")}};

constexpr TicketKeyword LOGIN_MODES[] = {{LOGIN_OFF, Psk(u"Off")},
                                         {LOGIN_FIXED, Priv(u"UseSpecificUserID")},
                                         {LOGIN_PROMPT, Priv(u"PromptOnly")},
                                         {LOGIN_CHECKED, Priv(u"PromptAndValidate")},
                                         {LOGIN_OF_USER, Priv(u"VerifyUsername")}};

// What a prompt asked for last counts more than what the setup has, unless the setup never asks.
std::u16string GetAccountID(const Settings& settings) {
    CCursorList<JobAccountingIDNode> list;
    WCHAR szID[std::size(JobAccountingIDNode{}.wszAccountID)];
    if (!settings.pSetup->bFixedAccountCode && settings.pPrinterData->LoadJobAccountingIDListFromReg(&list) && list.GetHead(szID))
        return szID;
    return CPTPCSupport::Widen(FieldText(settings.pSetup->szAccountCode), CP_UTF8);
}

struct UserLogin {
    SecretText<WCHAR, std::size(UserLoginNode{}.wszUserID)> id;
    SecretText<WCHAR, std::size(UserLoginNode{}.wszPassword)> password;
};
bool GetLoginOfPrompt(const Settings& settings, UserLogin& login) {
    CCursorList<UserLoginNode> list;
    return (settings.pSetup->bLoginList || settings.pSetup->bAskLogin) && settings.pPrinterData->LoadUserLoginListFromReg(&list) &&
           list.GetHead(std::span<WCHAR>(login.id), std::span<WCHAR>(login.password));
}

enum LoginKind : WORD { LOGIN_DIGITS, LOGIN_TEXT };   // ExtUserLogin of the model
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

constexpr TicketKeyword EMAIL_MODES[] = {
    {EMAIL_OFF, Psk(u"Off")}, {EMAIL_FIXED, Priv(u"UseSpecificEmailAddress")}, {EMAIL_PROMPT, Priv(u"PromptOnly")}};

std::u16string GetEmailAddress(const Settings& settings) {
    const bool bLong = IsLongEmailModel(settings.pModel);
    const PRINTER_SETUP& setup = *settings.pSetup;
    CCursorList<JobEmailNode> list;
    WCHAR szAddress[std::size(JobEmailNode{}.wszLongAddress)];
    if (setup.bEmailAskAddress && settings.pPrinterData->LoadJobEmailListFromReg(&list) &&
        (bLong ? list.GetHeadSecond(szAddress) : list.GetHead(szAddress)))
        return szAddress;
    if (bLong) return StoredText<WCHAR>(&setup.wszLongEmailAddress, std::size(setup.wszLongEmailAddress));
    return StoredText<WCHAR>(&setup.wszEmailAddress, std::size(setup.wszEmailAddress));
}

constexpr TicketKeyword SAVE_MODES[] = {{PRINT_ONLY, Priv(u"Print")}, {SAVE_ONLY, Priv(u"Save")}, {SAVE_AND_PRINT, Priv(u"SaveAndPrint")}};
constexpr TicketKeyword PATH_TYPES[] = {{0, Priv(u"File")}, {1, Priv(u"Folder")}};
constexpr TicketKeyword NAMING_MODES[] = {{0, Priv(u"None")}, {1, Priv(u"AppendDateTime")}};

std::u16string GetSavedFile(CApiPrinterData& printerData) {   // the last one that the user chose
    const WCHAR* szPrinter = printerData.GetFriendlyPrinterName();
    const RegKey hKey =
        OpenRegKey(HKEY_CURRENT_USER, (std::u16string(u"Software\\Velmora Drun\\") + (szPrinter ? szPrinter : u"")).c_str(), KEY_READ);
    WCHAR szPath[MAX_PATH + 1] = {};
    DWORD cbPath = MAX_PATH * sizeof(WCHAR);
    const bool bRead =
        hKey && RegQueryValueExW(hKey.get(), u"QzXPSFile", nullptr, nullptr, reinterpret_cast<BYTE*>(szPath), &cbPath) == ERROR_SUCCESS;
    return bRead ? szPath : u"";
}

constexpr TicketText SAVE_PATH = {
    [](const Settings& settings) {
        if (!IsSavedToFolder(settings)) return GetSavedFile(*settings.pPrinterData);
        return StoredText<WCHAR>(&settings.pSetup->wszSaveFolder, std::size(settings.pSetup->wszSaveFolder));
    },
    [](const Settings& settings, const std::u16string& text) {
        PRINTER_SETUP& setup = *settings.pSetup;
        if (text.size() >= std::size(setup.wszSaveFolder)) return false;   // cut it would be another folder
        std::memset(&setup.wszSaveFolder, 0, sizeof setup.wszSaveFolder);
        std::memcpy(&setup.wszSaveFolder, text.data(), text.size() * sizeof(WCHAR));
        return true;
    },
};

// ---- rows -------------------------------------------------------------------------------------------------------------------
constexpr TicketRow FEATURES[] = {
    {.name = Priv(u"JobAccounting"), .words = ACCOUNT_MODES, .field = ACCOUNTING},
    {.name = Priv(u"JobUserLogin"), .words = LOGIN_MODES, .field = LOGIN},
    {.name = Priv(u"JobColorPageCount"), .words = ON_OFF_WORDS, .field = COLOR_PAGE_COUNT},
    {.name = Priv(u"JobEmailNotification"), .words = EMAIL_MODES, .field = EMAIL, .isWritten = HasEmailNotification},
    {.name = Priv(u"JobSuspendMode"), .words = ON_OFF_WORDS, .field = SUSPEND, .isWritten = HasSuspendMode},
    {.name = Priv(u"JobSaveAndPrint"), .words = SAVE_MODES, .field = SAVE},
};

constexpr TicketRow PARAMETERS[] = {
    {.name = Priv(u"JobAccountID"),
     .type = XSD_STRING,
     .field = {HasSetupAndModel},
     .text = {GetAccountID, nullptr, true},
     .isWritten = UsesAccount},
    {.name = Priv(u"JobUserLoginID"),
     .type = XSD_STRING,
     .field = {HasSetupAndModel},
     .text = {GetLoginID, nullptr, true},
     .isWritten = UsesLogin},
    {.name = Priv(u"JobUserLoginPassword"),
     .type = XSD_STRING,
     .field = {HasSetupAndModel},
     .text = {GetLoginPassword, nullptr, true},
     .isWritten = UsesLogin},
    {.name = Priv(u"JobEmailNotificationAddress"),
     .type = XSD_STRING,
     .field = {HasSetupAndModel},
     .text = {GetEmailAddress, nullptr, true},
     .isWritten = UsesEmail},
    {.name = Priv(u"JobSavePathType"),
     .type = XSD_STRING,
     .words = PATH_TYPES,
     .field = SETUP_FIELD(SaveFlags.bSaveToFolder),
     .isWritten = IsSaved,
     .bResets = true},
    {.name = Priv(u"JobSavePath"),
     .type = XSD_STRING,
     .field = {HasSetup},
     .text = SAVE_PATH,
     .isWritten = IsSaved,
     .isRead = IsSavedToFolder},
    {.name = Priv(u"JobSaveNamingMode"),
     .type = XSD_STRING,
     .words = NAMING_MODES,
     .field = FLAG_OF(HasSetup, pSetup, bSaveAppendDateTime),
     .isWritten = IsSaved,
     .bResets = true},
};

}   // namespace

constinit const TicketRowSet ACCOUNT_ROWS = {FEATURES, PARAMETERS};
