// What a model is and can do: the rules about single models, partner brands and numbered attributes that more than one place needs.
// The header may be null: yes-or-no tests then answer false, the others as for a header of zeros.
#pragma once
#include <initializer_list>
#include <optional>
#include <span>
#include <string_view>
#include "api/ModelIds.h"
#include "api/ModelRecords.h"
#include "api/PrinterSetup.h"

// ---- which model ------------------------------------------------------------------------------------------------------
struct MODEL_ID {
    DWORD dwFamily, dwNumber;
    friend bool operator==(const MODEL_ID&, const MODEL_ID&) = default;
};
MODEL_ID GetModelId(const MD_BASE* pBase);          // for every rule on family and number but these:
MODEL_ID GetPictureModelId(const MD_BASE* pBase);   // device picture; no model for customer code 16
DWORD GetModelCode(const MD_BASE* pBase);           // the long number, whether or not it is the one in force
DWORD GetPartnerBrand(const MD_BASE* pBase);        // 0: the maker's own
// Files of one model bear its id: behind the first digit one of the family, then two of the number.
std::optional<MODEL_ID> GetModelIdFromFileName(std::u16string_view name);

struct MODEL_RANGE {   // numbers first to last of one family
    DWORD dwFamily, dwFirst, dwLast;
    constexpr MODEL_RANGE(DWORD family, DWORD first, DWORD last) : dwFamily(family), dwFirst(first), dwLast(last) {}
    constexpr MODEL_RANGE(DWORD family, DWORD number) : MODEL_RANGE(family, number, number) {}
};
inline constexpr DWORD ANY_NUMBER = 0xFFFF;
bool IsModelIn(MODEL_ID id, std::span<const MODEL_RANGE> ranges);
inline bool IsModelIn(MODEL_ID id, std::initializer_list<MODEL_RANGE> ranges) {
    return IsModelIn(id, std::span(ranges.begin(), ranges.size()));
}

bool IsColorTrueTypeModel(const MD_BASE* pBase);
bool IsBitmapTrueTypeModel(const MD_BASE* pBase);     // TrueType texts are printed as bitmaps
bool IsBorderlessCustomModel(const MD_BASE* pBase);   // prints custom papers to the edge
bool IsVectorVpdl(const PRINTER_SETUP* pSetup);       // with the colour models: texts are printed with device fonts
bool IsLateModel(const MD_BASE* pBase);
bool IsEmptyCodeModel(const MD_BASE* pBase);        // private print and job storage take an empty code
bool IsLongEmailModel(const MD_BASE* pBase);        // wszLongEmailAddress of the setup, else wszEmailAddress
bool IsJobPasswordModel(const MD_BASE* pBase);      // job passwords are encrypted for the printer
bool IsQvpmCredentialModel(const MD_BASE* pBase);   // print management by credentials
bool IsFullInnerFinisherModel(const MD_BASE* pBase);
bool IsPunchLimitedModel(const MD_BASE* pBase);
bool IsSideDeckCassette5Model(const MD_BASE* pBase);   // source 261 is called "Cassette5"
bool IsCassette5SwapModel(const MD_BASE* pBase);
bool IsSideDeckOptionModel(const MD_BASE* pBase);
bool IsPairedFeederModel(const MD_BASE* pBase);   // option 0 depends on the duplex unit
bool NeedsOption3ForFinisher(const MD_BASE* pBase);
bool IsStackedFeederModel(const MD_BASE* pBase);       // each paper feeder stands on another
bool IsRightTrayModel(const MD_BASE* pBase);           // has its right tray from the factory
bool IsSideFeederModel(const MD_BASE* pBase);          // feeders stand beside it
bool IsFinisherAddOnFreeModel(const MD_BASE* pBase);   // takes add-ons of finishers without one
bool IsOptionsByLanguageModel(const MD_BASE* pBase);   // has its own default options but for simplified Chinese
bool IsModel3_88(const MD_BASE* pBase);
bool IsVellumLimitedModel(const MD_BASE* pBase);   // finishes vellum with special finishers only

// ---- what it has ---------------------------------------------------------------------------------------------------------
bool HasInternalStorage(const MD_BASE* pBase);
bool HasRotationStorage(const MD_BASE* pBase, const PRINTER_SETUP* pSetup);
bool IsPrintBoxModel(const MD_BASE* pBase);
bool IsEdgePunchModel(const MD_BASE* pBase);   // staple and punch codes name the edge
bool IsLimitedFolderModel(const MD_BASE* pBase);
bool CheckPunchStapleModel(const MD_BASE* pBase);   // A4 machine that staples or punches
bool IsSetToMonochrome(const MD_BASE* pBase, const PRINTER_SETUP* pSetup);
bool IsEnvelopePromptModel(const MD_BASE* pBase);
bool HasDuplexUnit(const MD_BASE* pBase, const PRINTER_SETUP* pSetup);
bool IsDuplexForceAllowed(const MD_BASE* pBase, const PRINTER_SETUP* pSetup);
bool IsTonerForceAllowed(const MD_BASE* pBase, DWORD dwPDL);
bool IsQualitySelectorUsable(const MD_BASE* pBase, DWORD dwPDL, const MD_PDLRESOLUTION* pResolution);

// ---- papers, media and bins ------------------------------------------------------------------------------------------------
bool IsPaperAvailable(const MD_BASE* pBase, DWORD dwPaperID, bool bForcePrintSize);
inline bool FitsDuplexUnit(const MD_BASE* pBase, ULONGLONG ullWidth, ULONGLONG ullLength) {   // of a custom paper, 0.01 mm
    if (!pBase || !pBase->Flags3.Booklet2) return false;
    const DWORD dwMinWidth = pBase->DuplexMPTray1, dwMinLength = pBase->DuplexMPTray2;
    const DWORD dwMaxWidth = pBase->DuplexMPTray3, dwMaxLength = pBase->DuplexMPTray4;
    if (!dwMinWidth || !dwMinLength || !dwMaxWidth || !dwMaxLength) return false;
    return ullWidth >= dwMinWidth && ullWidth <= dwMaxWidth && ullLength >= dwMinLength && ullLength <= dwMaxLength;
}
bool IsRotateCollatePaper(const MD_BASE* pBase, const MD_PAPERSIZE* pPaper, DWORD dwIndex);   // no record: not a listed paper
bool IsRotatePairBin(DWORD dwValueID, DWORD dwDirection);
bool SourceTakesPaper(const MD_PAPERSOURCE* pSource, DWORD dwPaperIndex);
WORD GetFallbackMediaType(const MD_BASE* pBase, const PRINTER_SETUP* pSetup);
constexpr bool IsLetterLanguage(LANGID language) { return language == 0x0409 || language == 0x1009 || language == 0x0C0C; }
bool IsBitmapFontLanguage(LANGID language);   // its fonts are too large to be downloaded with every job

// ---- login -----------------------------------------------------------------------------------------------------------------------
bool HasTextLogins(const MD_BASE* pBase);   // names, not numbers

// Which fields of the setup hold ID and password.
struct LOGIN_FIELD {
    DWORD dwOffset = 0, cbText = 0;   // no bytes: the model has no such field
    char* In(PRINTER_SETUP* pSetup) const { return cbText ? reinterpret_cast<char*>(pSetup) + dwOffset : nullptr; }
    const char* In(const PRINTER_SETUP* pSetup) const { return cbText ? reinterpret_cast<const char*>(pSetup) + dwOffset : nullptr; }
};
struct LOGIN_FIELDS {
    LOGIN_FIELD ID, Password;
};
LOGIN_FIELDS GetLoginFields(const MD_BASE* pBase);

// ---- universal driver --------------------------------------------------------------------------------------------------------------
bool IsUniversalDriverName(const WCHAR* szDriverName);   // the maker's, or one of a partner brand
inline constexpr DWORD UNKNOWN_BRAND = 9999;
const char* GetUniversalModelFileName(DWORD dwBrand, bool bColour);
DWORD GetUniversalFileBrand(std::u16string_view path);   // which of these files it is: UNKNOWN_BRAND for any other
