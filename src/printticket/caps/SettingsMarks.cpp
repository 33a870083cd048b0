/*
 * Marks in a capabilities document what the printer can't do with its present model, setup and
 * locks. MarkBySettings runs the rule table first and then the steps that a table can't tell:
 * accounts and logins, locked features, and the basic settings that a security lock leaves. These
 * read the current choice from a set of settings and mark the others. All marks are made at
 * DeviceSettings, the highest level, so they only add up and a later ticket can't weaken them.
 */
#include "api/CApiPrinterData.h"
#include "api/ModelIds.h"
#include "constraint/LockedFeatures.h"
#include "constraint/SettingsGate.h"
#include "printticket/caps/MarkRules.h"
#include "settings/ColorFields.h"
#include "settings/ColorRules.h"
#include "settings/FinishingFields.h"

using namespace option_groups;

namespace {

// ---- as the printer is set up ---------------------------------------------------------------------------------------------

constexpr OptionGroup StorageMode(const WCHAR* szOption) { return With(JOB_STORAGE, OptionGroup::Only, Priv(szOption)); }

constexpr OptionGroup IMAGES[] = {MIRROR_IMAGE, NEGATIVE_IMAGE};
constexpr OptionGroup CODE_JOBS[] = {StorageMode(u"Temporary"), StorageMode(u"Permanent")};
// One() keeps just the address of a group, so every storage mode needs a constant of its own; a
// temporary inside the table wouldn't last.
constexpr OptionGroup VIRTUAL_MAILBOX = StorageMode(u"VirtualMailBox"), USER_BOX = StorageMode(u"UserBox");
constexpr OptionGroup QUICK_COPY = StorageMode(u"QuickCopy"), STORED_JOB = StorageMode(u"JobStorage");
constexpr OptionGroup PROOF_HOLD = StorageMode(u"ProofHold"), PRIVATE_PRINT = StorageMode(u"PrivatePrint");

// Marked together when the setup's language is PDF, whatever finishing units the printer has.
constexpr OptionGroup NOT_WITH_PDF[] = {STAPLE, HOLE_PUNCH, OFFSET, ROTATE, COVER_FRONT, COVER_BACK, PAGE_INSERT, INTERLEAVING};

// Each condition that holds marks its groups, so rules may overlap: without job retention all
// storage modes but None are marked, and the rules for single modes add nothing more. The
// conditions read pSetup without a check; MarkBySettings returns before the table when it is null.
constexpr MarkRule SETTINGS_RULES[] = {
    {WHEN(settings.pSetup->bPdlID == PDL_PDF), NOT_WITH_PDF},
    {WHEN(!constraint.IsStapleAvailable()), One(STAPLE)},
    {WHEN(!constraint.IsPunchUnitAvailable()), One(HOLE_PUNCH)},
    {WHEN(!constraint.IsFoldAvailable()), One(FOLD)},
    {WHEN(!constraint.IsDuplexAvailable()), One(DUPLEX)},
    {WHEN(!constraint.IsBookletAvailable()), One(BOOKLET)},
    {WHEN(!IsOneOf(settings.pSetup->bPdlID, PDL_VPDL, PDL_XPS)), IMAGES},
    {WHEN(settings.pSetup->bPdlID == PDL_PDF), One(REVERSE_ORIENTATION)},
    {WHEN(!MayPrintColor(settings) || IsOneOf(settings.pSetup->bPdlID, PDL_GLYPHCODE, PDL_PDF)), One(COLOR_CORRECTION)},
    {WHEN(!MayPrintColor(settings)), One(COLOR_OUTPUT)},
    {WHEN(!constraint.IsJobRetentionAvailable()), One(JOB_STORAGE)},
    {WHEN(!constraint.IsVirtualMailBoxAvailable()), One(VIRTUAL_MAILBOX)},
    {WHEN(!constraint.IsUserBoxAvailable()), One(USER_BOX)},
    {WHEN(!constraint.IsCodeJobAvailable()), CODE_JOBS},
    {WHEN(!constraint.IsQuickCopyAvailable()), One(QUICK_COPY)},
    {WHEN(!constraint.IsJobStorageModeAvailable()), One(STORED_JOB)},
    {WHEN(!constraint.IsProofHoldAvailable()), One(PROOF_HOLD)},
    {WHEN(!constraint.IsPrivatePrintAvailable()), One(PRIVATE_PRINT)},
    {WHEN(!constraint.IsOffsetAvailable()), One(OFFSET)},
    {WHEN(!constraint.IsRotateAvailable()), One(ROTATE)},
    {WHEN(settings.pSetup->JobFlags.bJobAccounting), One(USER_LOGIN)},
    {WHEN(settings.pSetup->bUserLogin), One(JOB_ACCOUNTING)},
    {WHEN(settings.pSetup->JobFlags.bColorPageCount && settings.pSetup->JobFlags.bColorPageCountOn), One(COLOR_PAGE_COUNT_OFF)},
    {WHEN(settings.pSetup->JobFlags.bColorPageCount && !settings.pSetup->JobFlags.bColorPageCountOn), One(COLOR_PAGE_COUNT_ON)},
};

// Leaves free only the Option that the given settings choose. If they give no Option, nothing is
// marked, since otherwise the whole Feature would be closed.
void MarkOthersThanChosen(const OptionGroup& group, const Settings& settings, OptionMarks& marks) {
    XmlName chosen;
    // The row is looked up by the second name where a group has two, as DUPLEX does. It is used at
    // once, so groups passed here need a row in the ticket table.
    const TicketRow* const pRow = FindFeatureRow(group.otherFeature ? group.otherFeature : group.feature);
    if (GetOptionOf(*pRow, settings, &chosen) == S_OK && chosen)
        marks.Constrain(With(group, OptionGroup::AllBut, chosen), ConstraintLevel::DeviceSettings);
}

// Accounts and logins are chosen for the printer as a whole.
void MarkOtherAccounts(const Settings& settings, OptionMarks& marks) {
    // The rule table has already marked the opposite Feature: with job accounting on, USER_LOGIN
    // keeps only Off, and here JOB_ACCOUNTING keeps only the account mode in use.
    if (settings.pSetup->JobFlags.bJobAccounting) MarkOthersThanChosen(JOB_ACCOUNTING, settings, marks);
    if (settings.pSetup->bUserLogin) MarkOthersThanChosen(USER_LOGIN, settings, marks);
}

// What is locked stays as the printer's default has it.
void MarkOthersThanLocked(const Settings& settings, OptionMarks& marks) {
    constexpr ConstraintLevel LEVEL = ConstraintLevel::DeviceSettings;
    const PRINTER_SETUP_JobFlags locks = settings.pSetup->JobFlags;
    // Must outlive the settings made from it below: they point into its buffer and don't own a
    // copy.
    LockedFeatures locked(*settings.pPrinterData, settings.pSetup);
    if (locked.GetDefault().empty()) return;
    const Settings usual(settings.pPrinterData, reinterpret_cast<DEVMODEW*>(locked.GetDefault().data()));
    // The default has to be valid before its choices are read as the ones to keep.
    if (!MakeValid(*settings.pPrinterData, *usual.pDevMode)) return;
    const std::pair<bool, OptionGroup> LOCKED[] = {{locks.bLockDuplex, DUPLEX},
                                                   {locks.bLockTonerlite, TONER_SAVING},
                                                   {locks.bLockWatermark, WATERMARK},
                                                   {locks.bLockJobTab, JOB_STORAGE},
                                                   {locks.bLockJobTab, JOB_NAME}};
    // One lock may close several Features: bLockJobTab keeps both the storage mode and the job
    // name of the default.
    for (const auto& [bLocked, group] : LOCKED)
        if (bLocked) MarkOthersThanChosen(group, usual, marks);
    // If the default has 2 pages per sheet, every Option with another number is marked, 1
    // included.
    if (locks.bLockNup) marks.ConstrainNUpOptions(usual.pMain->wPagesPerSheet, LEVEL);
    // A default that is a booklet itself keeps Booklet free, even where booklets may not be made.
    if (!MayMakeBooklets(settings) && !setting::IsBooklet(usual)) marks.Constrain(BOOKLET, LEVEL);
}

// The security watermarks print with basic settings only. Some words are told with colours, others without.
void MarkOthersThanBasic(const Settings& settings, OptionMarks& marks) {
    constexpr XmlName FEATURES[] = {Psk(u"PageWatermark"),       Priv(u"JobTonerlite"),       Priv(u"JobEdgeSmoothing"),
                                    Psk(u"PageColorManagement"), Priv(u"JobColorAdjustment"), Priv(u"JobColorCorrection")};
    // Needs the main block, the lock and a security block in the settings; if one is missing, no
    // Option is ruled out here.
    if (!settings.pMain || !settings.pSetup->JobFlags.bLockSecurity || !FindBlock<PD_SECURITYPACKAGE>(settings.pDevMode)) return;
    // Two separate copies, so that choosing a colour mode in one changes neither the other nor the
    // printer's current settings.
    std::vector<BYTE> inColor = CopyDevMode(settings.pDevMode), inBlack = inColor;
    const auto choose = [&](std::vector<BYTE>& copy, LONG lColorMode) {
        // Only points into the copy, so the vectors must stay alive and keep their size while the
        // words are tried.
        const Settings chosen(settings.pPrinterData, reinterpret_cast<DEVMODEW*>(copy.data()));
        setting::OUTPUT_COLOR.set(chosen, lColorMode);
        return chosen;
    };
    const std::initializer_list<Settings> both = {choose(inColor, COLORMODE_FULL), choose(inBlack, COLORMODE_MONOCHROME)};
    // A word is marked only if it is refused both in colour and in black; one that works in either
    // stays free.
    for (const XmlName& name : FEATURES) MarkRefusedWords(*FindFeatureRow(name), both, marks, ConstraintLevel::DeviceSettings);
}

// Programs needn't send copies one by one when the printer can sort them.
void WriteCollateDeviceSupport(QzPTXMLHandler& capabilities) {
    // Writes to each of the two Features that the document has, while marks go to the first one
    // found.
    for (const XmlName& name : {COLLATE.feature, COLLATE.otherFeature})
        if (const ElementPtr pFeature = capabilities.FindFeature(nullptr, name))
            capabilities.WriteProperty(pFeature.Get(), Priv(u"DeviceSupport"), XSD_STRING, u"True");
}

}   // namespace

void MarkBySettings(QzPTXMLHandler& capabilities, CApiPrinterData* pPrinterData) {
    constexpr ConstraintLevel LEVEL = ConstraintLevel::DeviceSettings;
    OptionMarks marks(capabilities);
    // Comes before the check below, because it copes with a missing model or setup by itself.
    marks.ConstrainResolutionOptions(pPrinterData, LEVEL);
    const Settings settings(pPrinterData, pPrinterData->GetDevModeW());
    if (!settings.pModel || !settings.pSetup) return;
    CDMConstraint constraint(pPrinterData);
    for (const MarkRule& rule : SETTINGS_RULES) ApplyRule(rule, settings, constraint, marks, LEVEL);
    MarkOtherAccounts(settings, marks);
    MarkOthersThanLocked(settings, marks);
    MarkOthersThanBasic(settings, marks);
    // Any of the three storage devices will do, or a model with the Rotate_Collate_f_or_w flag.
    // Otherwise the property isn't written at all, rather than set to False.
    const PRINTER_SETUP_DeviceFlags devices = settings.pSetup->DeviceFlags;
    if (devices.bHardDisk || devices.bRamDisk || devices.bSSD || settings.pModel->Flags3.Rotate_Collate_f_or_w)
        WriteCollateDeviceSupport(capabilities);
}
