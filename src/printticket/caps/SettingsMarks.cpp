#include "api/CApiPrinterData.h"
#include "api/ModelIds.h"
#include "printticket/caps/MarkRules.h"
#include "settings/ColorRules.h"

using namespace option_groups;

namespace {

// ---- as the printer is set up ---------------------------------------------------------------------------------------------
bool IsColorForbidden(const Settings& settings) {
    return IsSetToMonochrome(settings.pModel, settings.pSetup) || IsColorRestricted(settings);
}

constexpr OptionGroup StorageMode(const WCHAR* szOption) { return With(JOB_STORAGE, OptionGroup::Only, Priv(szOption)); }

constexpr OptionGroup IMAGES[] = {MIRROR_IMAGE, NEGATIVE_IMAGE};
constexpr OptionGroup CODE_JOBS[] = {StorageMode(u"Temporary"), StorageMode(u"Permanent")};
constexpr OptionGroup VIRTUAL_MAILBOX = StorageMode(u"VirtualMailBox"), USER_BOX = StorageMode(u"UserBox");
constexpr OptionGroup QUICK_COPY = StorageMode(u"QuickCopy"), STORED_JOB = StorageMode(u"JobStorage");
constexpr OptionGroup PROOF_HOLD = StorageMode(u"ProofHold"), PRIVATE_PRINT = StorageMode(u"PrivatePrint");

constexpr OptionGroup NOT_WITH_PDF[] = {STAPLE, HOLE_PUNCH, OFFSET, ROTATE, COVER_FRONT, COVER_BACK, PAGE_INSERT, INTERLEAVING};

constexpr MarkRule SETTINGS_RULES[] = {
    {WHEN(settings.pSetup->bPdlID == PDL_PDF), NOT_WITH_PDF},
    {WHEN(!constraint.IsStapleAvailable()), One(STAPLE)},
    {WHEN(!constraint.IsPunchUnitAvailable()), One(HOLE_PUNCH)},
    {WHEN(!constraint.IsFoldAvailable()), One(FOLD)},
    {WHEN(!constraint.IsDuplexAvailable(static_cast<DEVMODEW*>(nullptr), TRUE)), One(DUPLEX)},
    {WHEN(!constraint.IsBookletAvailable(static_cast<DEVMODEW*>(nullptr), TRUE)), One(BOOKLET)},
    {WHEN(!IsOneOf(settings.pSetup->bPdlID, PDL_VPDL, PDL_XPS)), IMAGES},
    {WHEN(settings.pSetup->bPdlID == PDL_PDF), One(REVERSE_ORIENTATION)},
    {WHEN(IsColorForbidden(settings) || IsOneOf(settings.pSetup->bPdlID, PDL_GLYPHCODE, PDL_PDF)), One(COLOR_CORRECTION)},
    {WHEN(IsColorForbidden(settings)), One(COLOR_OUTPUT)},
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

// Accounts and logins are chosen for the printer as a whole.
void MarkOthersThanChosen(const OptionGroup& group, const Settings& settings, OptionMarks& marks) {
    XmlName chosen;
    if (GetOptionOf(*FindFeatureRow(group.feature), settings, &chosen) == S_OK)
        marks.Constrain(With(group, OptionGroup::AllBut, chosen), ConstraintLevel::DeviceSettings);
}

// Programs needn't send copies one by one when the printer can sort them.
void WriteCollateDeviceSupport(QzPTXMLHandler& capabilities) {
    for (const XmlName& name : {COLLATE.feature, COLLATE.otherFeature})
        if (const ElementPtr pFeature = capabilities.FindFeature(nullptr, name))
            capabilities.WriteProperty(pFeature.Get(), Priv(u"DeviceSupport"), XSD_STRING, u"True");
}

}   // namespace

void MarkBySettings(QzPTXMLHandler& capabilities, CApiPrinterData* pPrinterData) {
    constexpr ConstraintLevel LEVEL = ConstraintLevel::DeviceSettings;
    OptionMarks marks(capabilities);
    marks.ConstrainResolutionOptions(pPrinterData, LEVEL);
    const Settings settings(pPrinterData, pPrinterData->GetDevModeW());
    if (!settings.pModel || !settings.pSetup) return;
    CDMConstraint constraint(pPrinterData);
    for (const MarkRule& rule : SETTINGS_RULES) ApplyRule(rule, settings, constraint, marks, LEVEL);
    if (settings.pSetup->JobFlags.bJobAccounting) MarkOthersThanChosen(JOB_ACCOUNTING, settings, marks);
    if (settings.pSetup->bUserLogin) MarkOthersThanChosen(USER_LOGIN, settings, marks);
    const PRINTER_SETUP_DeviceFlags devices = settings.pSetup->DeviceFlags;
    if (devices.bHardDisk || devices.bRamDisk || devices.bSSD || settings.pModel->Flags3.Rotate_Collate_f_or_w)
        WriteCollateDeviceSupport(capabilities);
}
