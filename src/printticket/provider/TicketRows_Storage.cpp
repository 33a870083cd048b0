/*
 * Tables describe how job storage, barcodes, user boxes and job names pass between a print ticket
 * and the settings. Keywords map names to stored values and may carry a condition on the model and
 * a list of parameters that belong to the option. Such a list refers to rows of PARAMETERS by
 * name, and rows refer to the Feature around them by name too, so both ends of a name must change
 * together. Small condition functions look at the settings to tell what a model offers and which
 * parameters apply to the current choice. STORAGE_ROWS hands the features and parameters out as
 * one set.
 */
#include "constraint/CDMConstraint.h"
#include "modeldata/ModelTests.h"
#include "printticket/provider/TicketRows.h"
#include "settings/JobFields.h"
#include "settings/JobTexts.h"

namespace {

using namespace setting;

// Makes a plain function out of a list of modes, so that a row can name it as its condition
// without a separate function for each combination.
template<JobStorageMode... MODES>
bool IsStoredAsAny(const Settings& settings) {
    // With STORAGE_JOB_STORAGE and STORAGE_PRIVATE_PRINT this becomes two calls joined by ||, the
    // second made only when the first says no. An empty list would give false.
    return (IsStoredAs(settings, MODES) || ...);
}

// ---- what a model can do ------------------------------------------------------------------------------------------------------
bool StoresJobs(const Settings& settings) { return CDMConstraint(settings.pPrinterData).IsJobRetentionSupported(); }
// The answer comes from a CDMConstraint built for this one call out of the printer data, while the
// flags below are read straight from the model.
bool HasJobNames(const Settings& settings) { return CDMConstraint(settings.pPrinterData).IsJobNameSupported(); }
// This and the two flag tests after it follow pModel without a check, so they must be asked only
// with settings that have a model.
bool HasJobRetention(const Settings& settings) { return settings.pModel->Flags1.JobRetention; }
bool HasCodeJobs(const Settings& settings) { return settings.pModel->Flags1.CodeJobs; }
// The SharedDataBox keyword stores STORAGE_PROOF_HOLD, the same value as ProofHold. The two
// entries differ in their condition: one depends on this flag, the other on JobRetention.
bool HasSharedBox(const Settings& settings) { return settings.pModel->Flags1.SharedDataBox; }
// Three storage keywords carry this condition or share its mode. STORAGE_PRINT_BOX has two names:
// the first has this condition and a parameter, the second is marked as only read and has neither.
bool HasPrintBox(const Settings& settings) { return IsPrintBoxModel(settings.pModel); }

// ---- parameters of Options -------------------------------------------------------------------------------------------------------------
constexpr OptionParameter GUARDED[] = {{Priv(u"AccessCode"), u"JobStorageAccessCode"},
                                       {Priv(u"UseAccessCode"), u"JobStorageUseAccessCode"}};
// Private printing lists the code alone. The switch JobStorageUseAccessCode goes with
// STORAGE_JOB_STORAGE only, which agrees with the conditions on its row in PARAMETERS.
constexpr OptionParameter PRIVATE[] = {{Priv(u"AccessCode"), u"JobStorageAccessCode"}};
constexpr OptionParameter IN_PRINT_BOX[] = {{Priv(u"QPBSelection"), u"JobStorageQPBSelection"}};
constexpr OptionParameter IN_USER_BOX[] = {{Priv(u"BoxNumber"), u"JobUserBoxNumber"}, {Priv(u"Password"), u"JobUserBoxPassword"}};
// JobNameOverwriteMode stands in this list and in OWN_NAME, as it applies to both kinds of name.
// That is why its row in PARAMETERS sets no isWritten or isRead, unlike the other two rows for job
// names.
constexpr OptionParameter NAME_OF_APPLICATION[] = {{Priv(u"NoApplicationName"), u"JobNameNoApplicationName"},
                                                   {Priv(u"OverwriteMode"), u"JobNameOverwriteMode"}};
constexpr OptionParameter OWN_NAME[] = {{Priv(u"CustomName"), u"JobNameCustomName"}, {Priv(u"OverwriteMode"), u"JobNameOverwriteMode"}};

// ---- words ------------------------------------------------------------------------------------------------------------------
constexpr TicketKeyword STORAGE_MODES[] = {
    {NOT_STORED, Psk(u"None"), {1891}},
    {STORAGE_QUICK_COPY, Priv(u"QuickCopy"), {464}, HasJobRetention},
    {STORAGE_PROOF_HOLD, Priv(u"ProofHold"), {465}, HasJobRetention},
    {STORAGE_JOB_STORAGE, Priv(u"JobStorage"), {467}, HasJobRetention, GUARDED},
    {STORAGE_PRIVATE_PRINT, Priv(u"PrivatePrint"), {466}, HasJobRetention, PRIVATE},
    {STORAGE_TEMPORARY, Priv(u"Temporary"), {470}, HasCodeJobs},
    {STORAGE_PERMANENT, Priv(u"Permanent"), {471}, HasCodeJobs},
    {STORAGE_VIRTUAL_MAILBOX, Priv(u"VirtualMailBox"), {1104}, HasVirtualMailBoxes},
    {STORAGE_PRINT_BOX, Priv(u"QuillonPrintBox"), {499}, HasPrintBox, IN_PRINT_BOX},
    {.lValue = STORAGE_PRINT_BOX, .name = Priv(u"MarvoyPrintBox"), .bOnlyRead = true},
    {STORAGE_VIDE_ZEDIZOZ, Priv(u"VideZedizoz"), {477}, HasPrintBox},
    {STORAGE_PROOF_HOLD, Priv(u"SharedDataBox"), {475}, HasSharedBox},
    {STORAGE_USER_BOX, Priv(u"UserBox"), {7023}, HasUserBoxes},
};

// Codes that guard a job stay in the settings: tickets tell only that there may be one.
constexpr SettingText ACCESS_CODE = {[](const Settings&) { return std::u16string(); }, PRINT_BOX.set};

constexpr TicketKeyword BARCODES[] = {{BARCODE_OFF, Psk(u"None"), {1891}},
                                      {BARCODE_ON_FIRST_PAGE, Priv(u"FirstPageOnly"), {251}},
                                      {BARCODE_ON_ALL_PAGES, Priv(u"AllPages"), {252}}};
// The value is twice the row plus the column: LowerLeft is 2 * 1 + 0 = 2 and LowerRight is 2 * 1 +
// 1 = 3. The numbers are what Barcode.nPosition holds, so they can't be renumbered freely.
constexpr TicketKeyword BARCODE_POSITIONS[] = {
    {0, Priv(u"UpperLeft")}, {1, Priv(u"UpperRight")}, {2, Priv(u"LowerLeft")}, {3, Priv(u"LowerRight")}};
// The values go into the flag Barcode.bVertical, so Vertical has to be 1.
constexpr TicketKeyword BARCODE_DIRECTIONS[] = {{0, Priv(u"Horizontal"), {444}}, {1, Priv(u"Vertical"), {445}}};

// The value is negative so that it can't coincide with a mode held in a WORD. It exists only
// between the keyword and the setter of USER_BOX_MODE and is not stored.
constexpr LONG NO_BOX = -1;   // who chooses it is asked
// All modes but Off carry the number and password of the box. Those parameters are written under
// UsesUserBox but read under the narrower UsesSpecificBox, so for the other modes a ticket can
// tell them without their being taken over.
constexpr TicketKeyword USER_BOX_MODES[] = {
    {NO_BOX, Psk(u"Off"), {1891}},
    {BOX_SPECIFIC, Priv(u"UseSpecificBox"), {7012}, nullptr, IN_USER_BOX},
    {BOX_PROMPT, Priv(u"PromptOnly"), {7013}, nullptr, IN_USER_BOX},
    {BOX_LIST, Priv(u"DisplayList"), {7014}, nullptr, IN_USER_BOX},
    {BOX_OF_USER, Priv(u"VerifyUsername"), {7015}, nullptr, IN_USER_BOX},
};
// Values pass through as double in both directions. The getter returns the stored mode as it is;
// only the setter treats NO_BOX specially.
constexpr SettingField USER_BOX_MODE = {
    HasMain,
    [](const Settings& settings) -> double { return settings.pMain->wUserBoxMode; },
    [](const Settings& settings, double value) {
        // Off has no stored mode of its own and becomes BOX_PROMPT. A ticket with Off therefore
        // comes back as PromptOnly when the settings are written again; other values are converted
        // to WORD by ToMember.
        settings.pMain->wUserBoxMode = value == NO_BOX ? WORD{BOX_PROMPT} : ToMember<WORD>(value);
    },
};
constexpr TicketKeyword JOB_NAMES[] = {{0, Priv(u"ApplicationDefined"), {248}, nullptr, NAME_OF_APPLICATION},
                                       {1, Priv(u"CustomJobName"), {242}, nullptr, OWN_NAME}};
// Needs pMain, which is followed without a check. This test and its opposite below split the
// parameters of the job name: JobNameCustomName applies with a name of one's own,
// JobNameNoApplicationName with that of the application, and never both.
bool HasCustomName(const Settings& settings) { return settings.pMain->JobName.bCustomJobName; }
bool HasNameOfApplication(const Settings& settings) { return !HasCustomName(settings); }

constexpr TicketKeyword ON_UNLESS_OFF[] = {{1, Psk(u"On")}, {0, Psk(u"Off")}};
constexpr TicketKeyword OVERWRITE_MODES[] = {{0, Priv(u"AppendDateTime")}, {1, Priv(u"AllowOverwrite")}};

// ---- rows -------------------------------------------------------------------------------------------------------------------
constexpr XmlName STORED = Priv(u"JobStorage"), NAMED = Priv(u"JobJobName"), IN_BOX = Priv(u"JobUserBox");

// What stands inside of another Feature is read with that one, and locked with it.
constexpr TicketRow Inner(const WCHAR* szName, std::span<const TicketKeyword> words, SettingField field, WORD wStringID, XmlName feature,
                          SettingCondition isOffered = Always) {
    // The last argument but one names the surrounding Feature, and nesting may go deeper than one
    // level: BarcodePosition belongs to JobBarcode, which itself belongs to STORED. No isLocked is
    // set here, because the lock sits on the outermost row.
    return {.name = Priv(szName),
            .words = words,
            .field = field,
            .bResets = true,
            .bReadByItsFeature = true,
            .isOffered = isOffered,
            .wStringID = wStringID,
            .feature = feature};
}

// A Feature stands ahead of those inside it. The row for the user box is written out rather than
// made by Inner, since it needs an isWritten condition, which Inner doesn't take. The job name has
// no surrounding Feature and so brings its own lock.
constexpr TicketRow FEATURES[] = {
    {.name = STORED,
     .words = STORAGE_MODES,
     .field = STORAGE,
     .bResets = true,
     .isLocked = IsJobTabLocked,
     .isOffered = StoresJobs,
     .wStringID = 463},
    Inner(u"JobBarcode", BARCODES, BARCODE, 250, STORED, HasBarcode),
    Inner(u"PrintBarcodeID", ON_OFF_WORDS, MAIN_FIELD(Barcode.bPrintId), 253, Priv(u"JobBarcode")),
    Inner(u"BarcodePosition", BARCODE_POSITIONS, MAIN_FIELD(Barcode.nPosition), 256, Priv(u"JobBarcode")),
    Inner(u"BarcodeOrientation", BARCODE_DIRECTIONS, MAIN_FIELD(Barcode.bVertical), 255, Priv(u"JobBarcode")),
    Inner(u"JobStorageVMBPrompt", ON_OFF_WORDS, MAIN_FIELD(PrintFlags.bAskVirtualMailBox), 78, STORED, HasVirtualMailBoxes),
    {.name = IN_BOX,
     .words = USER_BOX_MODES,
     .field = USER_BOX_MODE,
     .isWritten = UsesUserBox,
     .bResets = true,
     .bReadByItsFeature = true,
     .isOffered = HasUserBoxes,
     .wStringID = 7023,
     .feature = STORED},
    {.name = NAMED,
     .words = JOB_NAMES,
     .field = MAIN_FIELD(JobName.bCustomJobName),
     .isLocked = IsJobTabLocked,
     .isOffered = HasJobNames,
     .wStringID = 247},
};

// The access code is written as empty text, which bMayBeEmpty permits, for stored and private
// jobs. It is read only when the mode is a print box, and then the setter of PRINT_BOX takes it,
// so it lands in the same place as JobStorageQPBSelection. Rows that have words leave text out and
// the other way round. In the ranges of worded rows the numbers fit the length of the words: 2 to
// 3 for On and Off.
constexpr TicketRow PARAMETERS[] = {
    {.name = Priv(u"JobStorageAccessCode"),
     .type = XSD_STRING,
     .field = {HasMain},
     .text = ACCESS_CODE,
     .bMayBeEmpty = true,
     .isWritten = IsStoredAsAny<STORAGE_JOB_STORAGE, STORAGE_PRIVATE_PRINT>,
     .isRead = IsStoredAsAny<STORAGE_PRINT_BOX>,
     .isLocked = IsJobTabLocked,
     .isOffered = HasJobRetention,
     .feature = STORED,
     .range = {u"7361", u"4", u"4", u"number"}},
    {.name = Priv(u"JobStorageUseAccessCode"),
     .type = XSD_STRING,
     .words = ON_OFF_WORDS,
     .field = MAIN_FIELD(JobStorage.bUseAccessCode),
     .isWritten = IsStoredAsAny<STORAGE_JOB_STORAGE>,
     .isRead = IsStoredAsAny<STORAGE_JOB_STORAGE>,
     .bResets = true,
     .isLocked = IsJobTabLocked,
     .isOffered = HasJobRetention,
     .feature = STORED,
     .range = {u"Off", u"2", u"3"}},
    {.name = Priv(u"JobStorageQPBSelection"),
     .type = XSD_STRING,
     .field = {HasMain},
     .text = PRINT_BOX,
     .isWritten = IsStoredAsAny<STORAGE_PRINT_BOX>,
     .isRead = IsStoredAsAny<STORAGE_PRINT_BOX>,
     .isLocked = IsJobTabLocked,
     .isOffered = HasPrintBox,
     .feature = STORED,
     .range = {u"001", u"3", u"3", u"number"}},
    {.name = Priv(u"JobUserBoxNumber"),
     .type = XSD_INTEGER,
     .field = USER_BOX_NUMBER,
     .isWritten = UsesUserBox,
     .isRead = UsesSpecificBox,
     .isLocked = IsJobTabLocked,
     .lMin = 0,
     .lMax = LARGEST_BOX_NUMBER,
     .isOffered = Always,
     .feature = IN_BOX,
     .range = {u"1", u"0", u"1000", u"number", u"1"}},
    {.name = Priv(u"JobUserBoxPassword"),
     .type = XSD_STRING,
     .field = {HasMainAndModel},
     .text = USER_BOX_PASSWORD,
     .bMayBeEmpty = true,
     .isWritten = UsesUserBox,
     .isRead = UsesSpecificBox,
     .isLocked = IsJobTabLocked,
     .isOffered = Always,
     .feature = IN_BOX,
     .range = {u"Undefined", u"0", u"16"}},
    {.name = Priv(u"JobNameNoApplicationName"),
     .type = XSD_STRING,
     .words = ON_UNLESS_OFF,
     .field = MAIN_FIELD(JobNameOptions.bNoApplicationName),
     .isWritten = HasNameOfApplication,
     .isRead = HasNameOfApplication,
     .bResets = true,
     .isLocked = IsJobTabLocked,
     .isOffered = Always,
     .feature = NAMED,
     .range = {u"On", u"2", u"3"}},
    {.name = Priv(u"JobNameCustomName"),
     .type = XSD_STRING,
     .field = {HasMain},
     .text = CUSTOM_NAME,
     .bMayBeEmpty = true,
     .isWritten = HasCustomName,
     .isRead = HasCustomName,
     .isLocked = IsJobTabLocked,
     .isOffered = Always,
     .feature = NAMED,
     .range = {u"_Undefined_", u"1", u"80"}},
    {.name = Priv(u"JobNameOverwriteMode"),
     .type = XSD_STRING,
     .words = OVERWRITE_MODES,
     .field = FLAG_OF(HasMain, pMain, bJobNameOverwrite),
     .bResets = true,
     .isLocked = IsJobTabLocked,
     .isOffered = Always,
     .feature = NAMED,
     .range = {u"AppendDateTime", u"1", u"32"}},
};

}   // namespace

// Because of constinit the set is complete before any code runs at start-up, so initialisers in
// other sources can use it without depending on their order.
constinit const TicketRowSet STORAGE_ROWS = {FEATURES, PARAMETERS};
