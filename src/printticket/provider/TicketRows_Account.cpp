#include "printticket/provider/TicketRows.h"
#include "settings/JobFields.h"
#include "settings/JobTexts.h"

namespace {

using namespace setting;

bool CountsColorPages(const Settings& settings) { return settings.pSetup && settings.pSetup->JobFlags.bColorPageCount; }
DWORD GetLongestAccount(const Settings& settings) { return settings.pModel->Flags3.JobAccountCodeSupport ? 8 : 7; }
DWORD GetLongestPassword(const Settings& settings) { return settings.pModel->ExtUserLogin ? 64 : 16; }
DWORD GetLongestLogin(const Settings& settings) {
    return settings.pModel->UserLoginDomains ? DWORD{settings.pModel->UserLoginDomains} : GetLongestPassword(settings);
}

// ---- parameters of Options -------------------------------------------------------------------------------------------------------------
constexpr OptionParameter ACCOUNT[] = {{Priv(u"AccountID"), u"JobAccountID"}};
constexpr OptionParameter WITH_LOGIN[] = {{Priv(u"UserID"), u"JobUserLoginID"}, {Priv(u"Password"), u"JobUserLoginPassword"}};
constexpr OptionParameter ADDRESS[] = {{Priv(u"EmailAddress"), u"JobEmailNotificationAddress"}};
constexpr OptionParameter SAVED[] = {
    {Priv(u"SavePathType"), u"JobSavePathType"}, {Priv(u"SavePath"), u"JobSavePath"}, {Priv(u"NamingMode"), u"JobSaveNamingMode"}};

// ---- words ------------------------------------------------------------------------------------------------------------------
constexpr LONG ACCOUNT_OF_USER = -1;   // offered, but no setting stands for it
constexpr TicketKeyword ACCOUNT_MODES[] = {{ACCOUNT_OFF, Psk(u"Off"), {294}},
                                           {ACCOUNT_FIXED, Priv(u"UseSpecificID"), {930}, nullptr, ACCOUNT},
                                           {ACCOUNT_PROMPT, Priv(u"PromptOnly"), {938}, nullptr, ACCOUNT},
                                           {ACCOUNT_CHECKED, Priv(u"PromptAndValidate"), {939}, nullptr, ACCOUNT},
                                           {ACCOUNT_LIST, Priv(u"DisplayList"), {940}, nullptr, ACCOUNT},
                                           {ACCOUNT_OF_USER, Priv(u"VerifyUsername"), {1785}, nullptr, ACCOUNT}};

constexpr TicketKeyword LOGIN_MODES[] = {{LOGIN_OFF, Psk(u"Off"), {294}},
                                         {LOGIN_FIXED, Priv(u"UseSpecificUserID"), {3413}, nullptr, WITH_LOGIN},
                                         {LOGIN_PROMPT, Priv(u"PromptOnly"), {3415}, nullptr, WITH_LOGIN},
                                         {LOGIN_CHECKED, Priv(u"PromptAndValidate"), {3416}, nullptr, WITH_LOGIN},
                                         {LOGIN_OF_USER, Priv(u"VerifyUsername"), {3417}, nullptr, WITH_LOGIN}};

constexpr TicketKeyword EMAIL_MODES[] = {{EMAIL_OFF, Psk(u"Off"), {2702}},
                                         {EMAIL_FIXED, Priv(u"UseSpecificEmailAddress"), {8592}, nullptr, ADDRESS},
                                         {EMAIL_PROMPT, Priv(u"PromptOnly"), {8593}, nullptr, ADDRESS}};

constexpr TicketKeyword SAVE_MODES[] = {{PRINT_ONLY, Priv(u"Print")},
                                        {SAVE_ONLY, Priv(u"Save"), {}, nullptr, SAVED},
                                        {SAVE_AND_PRINT, Priv(u"SaveAndPrint"), {}, nullptr, SAVED}};
constexpr TicketKeyword PATH_TYPES[] = {{0, Priv(u"File")}, {1, Priv(u"Folder")}};
constexpr TicketKeyword NAMING_MODES[] = {{0, Priv(u"None")}, {1, Priv(u"AppendDateTime")}};

// ---- rows -------------------------------------------------------------------------------------------------------------------
constexpr TicketRow FEATURES[] = {
    {.name = Priv(u"JobAccounting"), .words = ACCOUNT_MODES, .field = ACCOUNTING, .isOffered = HasAccounting, .wStringID = 969},
    {.name = Priv(u"JobUserLogin"), .words = LOGIN_MODES, .field = LOGIN, .isOffered = HasUserLogin, .wStringID = 3412},
    {.name = Priv(u"JobColorPageCount"),
     .words = ON_OFF_WORDS,
     .field = COLOR_PAGE_COUNT,
     .isOffered = CountsColorPages,
     .wStringID = 3451},
    {.name = Priv(u"JobEmailNotification"),
     .words = EMAIL_MODES,
     .field = EMAIL,
     .isWritten = HasEmailNotification,
     .isOffered = HasEmailNotification,
     .wStringID = 8599},
    {.name = Priv(u"JobSuspendMode"),
     .words = ON_OFF_WORDS,
     .field = SUSPEND,
     .isWritten = HasSuspendMode,
     .isOffered = HasSuspendMode,
     .wStringID = 9051},
    {.name = Priv(u"JobSaveAndPrint"), .words = SAVE_MODES, .field = SAVE, .isOffered = Always},
};

constexpr TicketRow PARAMETERS[] = {
    {.name = Priv(u"JobAccountID"),
     .type = XSD_STRING,
     .field = {HasSetupAndModel},
     .text = ACCOUNT_ID,
     .bMayBeEmpty = true,
     .isWritten = UsesAccount,
     .isOffered = Always,
     .feature = Priv(u"JobAccounting"),
     .range = {.szDefault = u"0", .szMin = u"0", .getMax = GetLongestAccount}},
    {.name = Priv(u"JobUserLoginID"),
     .type = XSD_STRING,
     .field = {HasSetupAndModel},
     .text = LOGIN_ID,
     .bMayBeEmpty = true,
     .isWritten = UsesLogin,
     .isOffered = Always,
     .feature = Priv(u"JobUserLogin"),
     .range = {.szDefault = u"0", .szMin = u"0", .getMax = GetLongestLogin}},
    {.name = Priv(u"JobUserLoginPassword"),
     .type = XSD_STRING,
     .field = {HasSetupAndModel},
     .text = LOGIN_PASSWORD,
     .bMayBeEmpty = true,
     .isWritten = UsesLogin,
     .isOffered = Always,
     .feature = Priv(u"JobUserLogin"),
     .range = {.szDefault = u"0", .szMin = u"0", .getMax = GetLongestPassword}},
    {.name = Priv(u"JobEmailNotificationAddress"),
     .type = XSD_STRING,
     .field = {HasSetupAndModel},
     .text = EMAIL_ADDRESS,
     .bMayBeEmpty = true,
     .isWritten = UsesEmail,
     .isOffered = Always,
     .feature = Priv(u"JobEmailNotification"),
     .range = {u"0", u"1", u"321"}},
    {.name = Priv(u"JobSavePathType"),
     .type = XSD_STRING,
     .words = PATH_TYPES,
     .field = SETUP_FIELD(SaveFlags.bSaveToFolder),
     .isWritten = IsSaved,
     .bResets = true,
     .isOffered = Always,
     .feature = Priv(u"JobSaveAndPrint"),
     .range = {u"File", u"1", u"32"}},
    {.name = Priv(u"JobSavePath"),
     .type = XSD_STRING,
     .field = {HasSetup},
     .text = SAVE_PATH,
     .isWritten = IsSaved,
     .isRead = IsSavedToFolder,
     .isOffered = Always,
     .feature = Priv(u"JobSaveAndPrint"),
     .range = {u"0", u"1", u"260"}},
    {.name = Priv(u"JobSaveNamingMode"),
     .type = XSD_STRING,
     .words = NAMING_MODES,
     .field = {HasSetup, [](const Settings& settings) -> double { return settings.pSetup->bSaveAppendDateTime != 0; },
               [](const Settings& settings, double value) { settings.pSetupToChange->bSaveAppendDateTime = value != 0; }},
     .isWritten = IsSaved,
     .bResets = true,
     .isOffered = Always,
     .feature = Priv(u"JobSaveAndPrint"),
     .range = {u"None", u"1", u"32"}},
};

}   // namespace

constinit const TicketRowSet ACCOUNT_ROWS = {FEATURES, PARAMETERS};
