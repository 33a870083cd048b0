#include "printticket/provider/TicketRows.h"
#include "settings/JobFields.h"
#include "settings/JobTexts.h"

namespace {

using namespace setting;

template<JobStorageMode... MODES>
bool IsStoredAsAny(const Settings& settings) {
    return (IsStoredAs(settings, MODES) || ...);
}

constexpr TicketKeyword STORAGE_MODES[] = {
    {NOT_STORED, Psk(u"None")},
    {STORAGE_QUICK_COPY, Priv(u"QuickCopy")},
    {STORAGE_PROOF_HOLD, Priv(u"ProofHold")},
    {STORAGE_JOB_STORAGE, Priv(u"JobStorage")},
    {STORAGE_PRIVATE_PRINT, Priv(u"PrivatePrint")},
    {STORAGE_TEMPORARY, Priv(u"Temporary")},
    {STORAGE_PERMANENT, Priv(u"Permanent")},
    {STORAGE_VIRTUAL_MAILBOX, Priv(u"VirtualMailBox")},
    {STORAGE_PRINT_BOX, Priv(u"QuillonPrintBox")},
    {STORAGE_PRINT_BOX, Priv(u"MarvoyPrintBox")},
    {STORAGE_VIDE_ZEDIZOZ, Priv(u"VideZedizoz")},
    {STORAGE_PROOF_HOLD, Priv(u"SharedDataBox")},
    {STORAGE_USER_BOX, Priv(u"UserBox")},
};

// Codes that guard a job stay in the settings: tickets tell only that there may be one.
constexpr SettingText ACCESS_CODE = {[](const Settings&) { return std::u16string(); }, PRINT_BOX.set};

constexpr TicketKeyword BARCODES[] = {
    {BARCODE_OFF, Psk(u"None")}, {BARCODE_ON_FIRST_PAGE, Priv(u"FirstPageOnly")}, {BARCODE_ON_ALL_PAGES, Priv(u"AllPages")}};
constexpr TicketKeyword BARCODE_POSITIONS[] = {
    {0, Priv(u"UpperLeft")}, {1, Priv(u"UpperRight")}, {2, Priv(u"LowerLeft")}, {3, Priv(u"LowerRight")}};
constexpr TicketKeyword BARCODE_DIRECTIONS[] = {{0, Priv(u"Horizontal")}, {1, Priv(u"Vertical")}};

constexpr TicketKeyword USER_BOX_MODES[] = {{BOX_PROMPT, Priv(u"PromptOnly")},
                                            {BOX_SPECIFIC, Priv(u"UseSpecificBox")},
                                            {BOX_LIST, Priv(u"DisplayList")},
                                            {BOX_OF_USER, Priv(u"VerifyUsername")}};
constexpr TicketKeyword JOB_NAMES[] = {{0, Priv(u"ApplicationDefined")}, {1, Priv(u"CustomJobName")}};
bool HasCustomName(const Settings& settings) { return settings.pMain->JobName.bCustomJobName; }
bool HasNameOfApplication(const Settings& settings) { return !HasCustomName(settings); }

constexpr TicketKeyword ON_UNLESS_OFF[] = {{1, Psk(u"On")}, {0, Psk(u"Off")}};
constexpr TicketKeyword OVERWRITE_MODES[] = {{0, Priv(u"AppendDateTime")}, {1, Priv(u"AllowOverwrite")}};

// ---- rows -------------------------------------------------------------------------------------------------------------------
// What stands inside of another Feature is read with that one, and locked with it.
constexpr TicketRow FEATURES[] = {
    {.name = Priv(u"JobStorage"), .words = STORAGE_MODES, .field = STORAGE, .bResets = true, .isLocked = IsJobTabLocked},
    {.name = Priv(u"JobStorageVMBPrompt"),
     .words = ON_OFF_WORDS,
     .field = MAIN_FIELD(PrintFlags.bAskVirtualMailBox),
     .bResets = true,
     .bReadByItsFeature = true},
    {.name = Priv(u"JobBarcode"), .words = BARCODES, .field = BARCODE, .bResets = true, .bReadByItsFeature = true},
    {.name = Priv(u"PrintBarcodeID"),
     .words = ON_OFF_WORDS,
     .field = MAIN_FIELD(Barcode.bPrintId),
     .bResets = true,
     .bReadByItsFeature = true},
    {.name = Priv(u"BarcodePosition"),
     .words = BARCODE_POSITIONS,
     .field = MAIN_FIELD(Barcode.nPosition),
     .bResets = true,
     .bReadByItsFeature = true},
    {.name = Priv(u"BarcodeOrientation"),
     .words = BARCODE_DIRECTIONS,
     .field = MAIN_FIELD(Barcode.bVertical),
     .bResets = true,
     .bReadByItsFeature = true},
    {.name = Priv(u"JobUserBox"),
     .words = USER_BOX_MODES,
     .field = MAIN_FIELD(wUserBoxMode),
     .isWritten = UsesUserBox,
     .bResets = true,
     .bReadByItsFeature = true},
    {.name = Priv(u"JobJobName"), .words = JOB_NAMES, .field = MAIN_FIELD(JobName.bCustomJobName), .isLocked = IsJobTabLocked},
};

constexpr TicketRow PARAMETERS[] = {
    {.name = Priv(u"JobStorageAccessCode"),
     .type = XSD_STRING,
     .field = {HasMain},
     .text = ACCESS_CODE,
     .bMayBeEmpty = true,
     .isWritten = IsStoredAsAny<STORAGE_JOB_STORAGE, STORAGE_PRIVATE_PRINT>,
     .isRead = IsStoredAsAny<STORAGE_PRINT_BOX>,
     .isLocked = IsJobTabLocked},
    {.name = Priv(u"JobStorageUseAccessCode"),
     .type = XSD_STRING,
     .words = ON_OFF_WORDS,
     .field = MAIN_FIELD(JobStorage.bUseAccessCode),
     .isWritten = IsStoredAsAny<STORAGE_JOB_STORAGE>,
     .isRead = IsStoredAsAny<STORAGE_JOB_STORAGE>,
     .bResets = true,
     .isLocked = IsJobTabLocked},
    {.name = Priv(u"JobStorageQPBSelection"),
     .type = XSD_STRING,
     .field = {HasMain},
     .text = PRINT_BOX,
     .isWritten = IsStoredAsAny<STORAGE_PRINT_BOX>,
     .isRead = IsStoredAsAny<STORAGE_PRINT_BOX>,
     .isLocked = IsJobTabLocked},
    {.name = Priv(u"JobUserBoxNumber"),
     .type = XSD_INTEGER,
     .field = USER_BOX_NUMBER,
     .isWritten = UsesUserBox,
     .isRead = UsesSpecificBox,
     .isLocked = IsJobTabLocked,
     .lMin = 0,
     .lMax = 9999},
    {.name = Priv(u"JobUserBoxPassword"),
     .type = XSD_STRING,
     .field = {HasMainAndModel},
     .text = USER_BOX_PASSWORD,
     .bMayBeEmpty = true,
     .isWritten = UsesUserBox,
     .isRead = UsesSpecificBox,
     .isLocked = IsJobTabLocked},
    {.name = Priv(u"JobNameNoApplicationName"),
     .type = XSD_STRING,
     .words = ON_UNLESS_OFF,
     .field = MAIN_FIELD(JobNameOptions.bNoApplicationName),
     .isWritten = HasNameOfApplication,
     .isRead = HasNameOfApplication,
     .bResets = true,
     .isLocked = IsJobTabLocked},
    {.name = Priv(u"JobNameCustomName"),
     .type = XSD_STRING,
     .field = {HasMain},
     .text = CUSTOM_NAME,
     .bMayBeEmpty = true,
     .isWritten = HasCustomName,
     .isRead = HasCustomName,
     .isLocked = IsJobTabLocked},
    {.name = Priv(u"JobNameOverwriteMode"),
     .type = XSD_STRING,
     .words = OVERWRITE_MODES,
     .field = FLAG_OF(HasMain, pMain, bJobNameOverwrite),
     .bResets = true,
     .isLocked = IsJobTabLocked},
};

}   // namespace

constinit const TicketRowSet STORAGE_ROWS = {FEATURES, PARAMETERS};
