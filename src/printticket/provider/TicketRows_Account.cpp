#include "printticket/provider/TicketRows.h"
#include "settings/JobFields.h"
#include "settings/JobTexts.h"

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

constexpr TicketKeyword EMAIL_MODES[] = {
    {EMAIL_OFF, Psk(u"Off")}, {EMAIL_FIXED, Priv(u"UseSpecificEmailAddress")}, {EMAIL_PROMPT, Priv(u"PromptOnly")}};

constexpr TicketKeyword SAVE_MODES[] = {{PRINT_ONLY, Priv(u"Print")}, {SAVE_ONLY, Priv(u"Save")}, {SAVE_AND_PRINT, Priv(u"SaveAndPrint")}};
constexpr TicketKeyword PATH_TYPES[] = {{0, Priv(u"File")}, {1, Priv(u"Folder")}};
constexpr TicketKeyword NAMING_MODES[] = {{0, Priv(u"None")}, {1, Priv(u"AppendDateTime")}};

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
     .text = ACCOUNT_ID,
     .bMayBeEmpty = true,
     .isWritten = UsesAccount},
    {.name = Priv(u"JobUserLoginID"),
     .type = XSD_STRING,
     .field = {HasSetupAndModel},
     .text = LOGIN_ID,
     .bMayBeEmpty = true,
     .isWritten = UsesLogin},
    {.name = Priv(u"JobUserLoginPassword"),
     .type = XSD_STRING,
     .field = {HasSetupAndModel},
     .text = LOGIN_PASSWORD,
     .bMayBeEmpty = true,
     .isWritten = UsesLogin},
    {.name = Priv(u"JobEmailNotificationAddress"),
     .type = XSD_STRING,
     .field = {HasSetupAndModel},
     .text = EMAIL_ADDRESS,
     .bMayBeEmpty = true,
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
