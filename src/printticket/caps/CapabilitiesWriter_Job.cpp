#include "constraint/CDMConstraint.h"
#include "modeldata/ModelTests.h"
#include "printticket/caps/CapabilitiesWriter.h"
#include "settings/JobRules.h"

namespace {

// ---- what a model can do ------------------------------------------------------------------------------------------------------
bool StoresJobs(const Settings& settings) { return CDMConstraint(settings.pPrinterData).IsJobRetentionSupported(); }
bool HasJobNames(const Settings& settings) { return CDMConstraint(settings.pPrinterData).IsJobNameSupported(); }
bool HasJobRetention(const Settings& settings) { return settings.pModel->Flags1.JobRetention; }
bool HasCodeJobs(const Settings& settings) { return settings.pModel->Flags1.CodeJobs; }
bool HasSharedBox(const Settings& settings) { return settings.pModel->Flags1.SharedDataBox; }
bool HasPrintBox(const Settings& settings) { return IsPrintBoxModel(settings.pModel); }
bool HasLongCodes(const Settings& settings) { return settings.pModel->Flags3.JobAccountCodeSupport; }
bool HasShortCodes(const Settings& settings) { return !HasLongCodes(settings); }
bool CountsColorPages(const Settings& settings) { return settings.pSetup && settings.pSetup->JobFlags.bColorPageCount; }

// ---- parameters -----------------------------------------------------------------------------------------------------------------
constexpr OfferedParameter STORAGE_PARAMETERS[] = {
    {DefineText(u"JobStorageAccessCode", u"7361", u"4", u"4", u"number"), HasJobRetention},
    {DefineText(u"JobStorageUseAccessCode", u"Off", u"2", u"3"), HasJobRetention},
    {DefineText(u"JobStorageQPBSelection", u"001", u"3", u"3", u"number"), HasPrintBox},
};
constexpr OfferedParameter USER_BOX_PARAMETERS[] = {
    {{.name = Priv(u"JobUserBoxNumber"),
      .type = XSD_INTEGER,
      .szDefault = u"1",
      .szMax = u"1000",
      .szMin = u"0",
      .szMultiple = u"1",
      .szUnitType = u"number"}},
    {DefineText(u"JobUserBoxPassword", u"Undefined", u"0", u"16")},
};
constexpr OfferedParameter JOB_NAME_PARAMETERS[] = {
    {DefineText(u"JobNameNoApplicationName", u"On", u"2", u"3")},
    {DefineText(u"JobNameCustomName", u"_Undefined_", u"1", u"80")},
    {DefineText(u"JobNameOverwriteMode", u"AppendDateTime", u"1", u"32")},
};
constexpr OfferedParameter ACCOUNT_PARAMETERS[] = {
    {DefineText(u"JobAccountID", u"0", u"0", u"8"), HasLongCodes},
    {DefineText(u"JobAccountID", u"0", u"0", u"7"), HasShortCodes},
};
constexpr OfferedParameter EMAIL_PARAMETERS[] = {{DefineText(u"JobEmailNotificationAddress", u"0", u"1", u"321")}};
constexpr OfferedParameter SAVE_PARAMETERS[] = {
    // the kind of path first: it decides whether a path is read
    {DefineText(u"JobSavePathType", u"File", u"1", u"32")},
    {DefineText(u"JobSavePath", u"0", u"1", u"260")},
    {DefineText(u"JobSaveNamingMode", u"None", u"1", u"32")},
};

// ---- parameters of Options -------------------------------------------------------------------------------------------------------------
constexpr OptionParameter GUARDED[] = {{Priv(u"AccessCode"), u"JobStorageAccessCode"},
                                       {Priv(u"UseAccessCode"), u"JobStorageUseAccessCode"}};
constexpr OptionParameter PRIVATE[] = {{Priv(u"AccessCode"), u"JobStorageAccessCode"}};
constexpr OptionParameter PRINT_BOX[] = {{Priv(u"QPBSelection"), u"JobStorageQPBSelection"}};
constexpr OptionParameter USER_BOX[] = {{Priv(u"BoxNumber"), u"JobUserBoxNumber"}, {Priv(u"Password"), u"JobUserBoxPassword"}};
constexpr OptionParameter NAME_OF_APPLICATION[] = {{Priv(u"NoApplicationName"), u"JobNameNoApplicationName"},
                                                   {Priv(u"OverwriteMode"), u"JobNameOverwriteMode"}};
constexpr OptionParameter CUSTOM_NAME[] = {{Priv(u"CustomName"), u"JobNameCustomName"}, {Priv(u"OverwriteMode"), u"JobNameOverwriteMode"}};
constexpr OptionParameter ACCOUNT[] = {{Priv(u"AccountID"), u"JobAccountID"}};
constexpr OptionParameter LOGIN[] = {{Priv(u"UserID"), u"JobUserLoginID"}, {Priv(u"Password"), u"JobUserLoginPassword"}};
constexpr OptionParameter EMAIL[] = {{Priv(u"EmailAddress"), u"JobEmailNotificationAddress"}};
constexpr OptionParameter SAVED[] = {
    {Priv(u"SavePathType"), u"JobSavePathType"}, {Priv(u"SavePath"), u"JobSavePath"}, {Priv(u"NamingMode"), u"JobSaveNamingMode"}};

// ---- Options ----------------------------------------------------------------------------------------------------------------
constexpr OfferedOption STORAGE_MODES[] = {
    {Psk(u"None"), {1891}},
    {Priv(u"QuickCopy"), {464}, HasJobRetention},
    {Priv(u"ProofHold"), {465}, HasJobRetention},
    {Priv(u"JobStorage"), {467}, HasJobRetention, GUARDED},
    {Priv(u"PrivatePrint"), {466}, HasJobRetention, PRIVATE},
    {Priv(u"Temporary"), {470}, HasCodeJobs},
    {Priv(u"Permanent"), {471}, HasCodeJobs},
    {Priv(u"VirtualMailBox"), {1104}, HasVirtualMailBoxes},
    {Priv(u"QuillonPrintBox"), {499}, HasPrintBox, PRINT_BOX},
    {Priv(u"VideZedizoz"), {477}, HasPrintBox},
    {Priv(u"SharedDataBox"), {475}, HasSharedBox},
    {Priv(u"UserBox"), {7023}, HasUserBoxes},
};
constexpr OfferedOption BARCODES[] = {{Psk(u"None"), {1891}}, {Priv(u"FirstPageOnly"), {251}}, {Priv(u"AllPages"), {252}}};
constexpr OfferedOption BARCODE_POSITIONS[] = {{Priv(u"UpperLeft")}, {Priv(u"UpperRight")}, {Priv(u"LowerLeft")}, {Priv(u"LowerRight")}};
constexpr OfferedOption BARCODE_DIRECTIONS[] = {{Priv(u"Horizontal"), {444}}, {Priv(u"Vertical"), {445}}};
constexpr OfferedOption USER_BOX_MODES[] = {
    {Psk(u"Off"), {1891}},
    {Priv(u"UseSpecificBox"), {7012}, nullptr, USER_BOX},
    {Priv(u"PromptOnly"), {7013}, nullptr, USER_BOX},
    {Priv(u"DisplayList"), {7014}, nullptr, USER_BOX},
    {Priv(u"VerifyUsername"), {7015}, nullptr, USER_BOX},
};
constexpr OfferedOption JOB_NAMES[] = {{Priv(u"ApplicationDefined"), {248}, nullptr, NAME_OF_APPLICATION},
                                       {Priv(u"CustomJobName"), {242}, nullptr, CUSTOM_NAME}};
constexpr OfferedOption ACCOUNT_MODES[] = {
    {Psk(u"Off"), {294}},
    {Priv(u"UseSpecificID"), {930}, nullptr, ACCOUNT},
    {Priv(u"PromptOnly"), {938}, nullptr, ACCOUNT},
    {Priv(u"PromptAndValidate"), {939}, nullptr, ACCOUNT},
    {Priv(u"DisplayList"), {940}, nullptr, ACCOUNT},
    {Priv(u"VerifyUsername"), {1785}, nullptr, ACCOUNT},
};
constexpr OfferedOption LOGIN_MODES[] = {
    {Psk(u"Off"), {294}},
    {Priv(u"UseSpecificUserID"), {3413}, nullptr, LOGIN},
    {Priv(u"PromptOnly"), {3415}, nullptr, LOGIN},
    {Priv(u"PromptAndValidate"), {3416}, nullptr, LOGIN},
    {Priv(u"VerifyUsername"), {3417}, nullptr, LOGIN},
};
constexpr OfferedOption EMAIL_MODES[] = {
    {Psk(u"Off"), {2702}}, {Priv(u"UseSpecificEmailAddress"), {8592}, nullptr, EMAIL}, {Priv(u"PromptOnly"), {8593}, nullptr, EMAIL}};
constexpr OfferedOption SAVE_MODES[] = {{Priv(u"Print")}, {Priv(u"Save"), {}, nullptr, SAVED}, {Priv(u"SaveAndPrint"), {}, nullptr, SAVED}};

// ---- Features ---------------------------------------------------------------------------------------------------------------
constexpr OfferedFeature BARCODE_FEATURES[] = {
    {Priv(u"PrintBarcodeID"), 253, ON_OFF_OPTIONS},
    {Priv(u"BarcodePosition"), 256, BARCODE_POSITIONS},
    {Priv(u"BarcodeOrientation"), 255, BARCODE_DIRECTIONS},
};
constexpr OfferedFeature STORAGE_FEATURES[] = {
    {Priv(u"JobBarcode"), 250, BARCODES, HasBarcode, {}, BARCODE_FEATURES},
    {Priv(u"JobStorageVMBPrompt"), 78, ON_OFF_OPTIONS, HasVirtualMailBoxes},
    {Priv(u"JobUserBox"), 7023, USER_BOX_MODES, HasUserBoxes, USER_BOX_PARAMETERS},
};
constexpr OfferedFeature FEATURES[] = {
    {Priv(u"JobStorage"), 463, STORAGE_MODES, StoresJobs, STORAGE_PARAMETERS, STORAGE_FEATURES},
    {Priv(u"JobJobName"), 247, JOB_NAMES, HasJobNames, JOB_NAME_PARAMETERS},
    {Priv(u"JobAccounting"), 969, ACCOUNT_MODES, HasAccounting, ACCOUNT_PARAMETERS},
    {Priv(u"JobUserLogin"), 3412, LOGIN_MODES, HasUserLogin},
    {Priv(u"JobColorPageCount"), 3451, ON_OFF_OPTIONS, CountsColorPages},
    {Priv(u"JobEmailNotification"), 8599, EMAIL_MODES, HasEmailNotification, EMAIL_PARAMETERS},
    {Priv(u"JobSuspendMode"), 9051, ON_OFF_OPTIONS, HasSuspendMode},
    {Priv(u"JobSaveAndPrint"), 0, SAVE_MODES, nullptr, SAVE_PARAMETERS},
};

}   // namespace

HRESULT CapabilitiesWriter::WriteJobFeatures() {
    HRESULT hrFirst = S_OK;
    const auto keepFirst = [&](HRESULT hr) { KeepFirstFailure(hrFirst, hr); };
    for (const OfferedFeature& feature : FEATURES) keepFirst(WriteOfferedFeature(feature));

    if (HasUserLogin(m_Settings)) {
        WCHAR szLongestID[12];
        const WORD wLongest = m_pModel->ExtUserLogin ? 64 : 16;
        FormatW(szLongestID, std::size(szLongestID), u"%d", m_pModel->UserLoginDomains ? m_pModel->UserLoginDomains : wLongest);
        keepFirst(m_Capabilities.CreateParameterDef(DefineText(u"JobUserLoginID", u"0", u"0", szLongestID)));
        keepFirst(
            m_Capabilities.CreateParameterDef(DefineText(u"JobUserLoginPassword", u"0", u"0", m_pModel->ExtUserLogin ? u"64" : u"16")));
    }
    return hrFirst;
}
