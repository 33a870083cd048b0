// Units, language, printer languages and their options, and how the driver gets along with applications.
#include <algorithm>
#include "api/ModelIds.h"
#include "common/Bytes.h"
#include "common/Languages.h"
#include "modeldata/ModelBlock.h"
#include "options/CDriverControl.h"
#include "options/OptionLists.h"
#include "options/OptionTexts.h"
#include "printerdata/PrinterLanguages.h"
#include "settings/ListPositions.h"

namespace {

// ---- units and language: both the user's until somebody chooses them -------------------------------------------------------------------
constexpr WORD UNITS_INCH = 0, UNITS_METRIC = 2;
constexpr char UNITS_CHOSEN[] = "IsUserSetChange";

OptionResult SetUnits(const OptionCall& call, DWORD dwUnits) {
    if (!IsOneOf(dwUnits, UNITS_INCH, UNITS_METRIC)) return OPTERR_VALUE;
    if (call.control.IsPrinterDataWriteDenied()) return OPTERR_NO_RIGHT;
    constexpr DWORD CHOSEN = 1;
    call.control.GetStaged().WriteRegData(UNITS_CHOSEN, REG_DWORD, AsBytes(CHOSEN));
    call.setup.wUnits = static_cast<WORD>(dwUnits);
    return DONE;
}
OptionResult GetUnits(const OptionCall& call, DWORD& dwUnits) {
    constexpr LANGID US_ENGLISH = 1033;
    const std::optional<DWORD> dwChosen = call.control.GetStaged().ReadRegData(UNITS_CHOSEN).Get<DWORD>();
    if (!dwChosen) return OPTERR_READ;
    dwUnits = *dwChosen ? call.setup.wUnits : call.printer.GetUILanguage() == US_ENGLISH ? UNITS_INCH : UNITS_METRIC;
    return DONE;
}

constexpr SettingField LANGUAGE = {HasSetup, [](const Settings& settings) -> double { return settings.pSetup->dwLanguageID; },
                                   [](const Settings& settings, double value) {
                                       const DWORD dwLanguageID = ToMember<DWORD>(value);
                                       if (dwLanguageID == settings.pSetup->dwLanguageID) return;
                                       settings.pSetupToChange->dwLanguageID = dwLanguageID;
                                       settings.pSetupToChange->bLanguageOverride = 1;
                                   }};

// ---- the printer language ----
OptionError CheckPdl(const OptionCall& call, DWORD dwPdl) {
    if (dwPdl > PDL_XPS) return OPTERR_ARGUMENT;
    const auto pdls = GetPDLList(&call.model);
    return std::ranges::any_of(pdls, [=](const MD_WORD& pdl) { return pdl.Value == dwPdl; }) ? OPTERR_NONE : OPTERR_PDL;
}
void UsePdl(const OptionCall& call, const PrinterLanguages& languages, DWORD dwPdl) {
    call.setup.bPdlID = static_cast<BYTE>(dwPdl);
    if (const BYTE bEntry = languages.Find(static_cast<WORD>(dwPdl))) call.setup.bPdlEntry = bEntry;
}
OptionResult SetPdl(const OptionCall& call, DWORD dwPdl) {
    if (const OptionError eError = CheckPdl(call, dwPdl)) return eError;
    const auto languages = PrinterLanguages::Read(call.printer.GetModuleMgr());
    if (!languages) return OPTERR_READ;
    UsePdl(call, *languages, dwPdl);
    return DONE;
}
OptionResult GetPdl(const OptionCall& call, DWORD& dwPdl) {
    dwPdl = call.setup.bPdlID;
    return DONE;
}

OptionResult SetGDIMode(const OptionCall& call, DWORD dwOn) {
    if (call.setup.bPdlID > PDL_VPDL) return OPTERR_PDL;
    call.setup.RasterFlags.bRasterMode = dwOn != 0;
    return DONE;
}
OptionResult GetRasterMode(const OptionCall& call, DWORD& dwOn) {
    dwOn = call.setup.RasterFlags.bRasterMode;
    return DONE;
}

// ---- options of PCL XL and VPDL ----
OptionResult SetPclxlSwitches(const OptionCall& call, const PDL_SWITCHES& value) {
    PRINTER_SETUP& setup = call.setup;
    setup.DeviceFlags.bPclxlOptionA = value.dwOptionA;
    setup.PclxlFlags.bPclxlOptionB = value.dwOptionB;
    setup.DeviceFlags.bPclxlOptionC = value.dwOptionC;
    if (setup.DeviceFlags.bPclxlOptionA) setup.RasterFlags.bRasterMode = 0;
    return DONE;
}
OptionResult SetVpdlSwitches(const OptionCall& call, const PDL_SWITCHES& value) {
    PRINTER_SETUP& setup = call.setup;
    setup.VpdlOptions.bVpdlOptionA = static_cast<WORD>(value.dwOptionA);
    setup.DeviceFlags.bVpdlOptionB = value.dwOptionB;
    setup.DeviceFlags.bVpdlOptionC = value.dwOptionC;
    if (setup.DeviceFlags.bVpdlOptionC) setup.VpdlOptions.bVpdlOptionA = setup.RasterFlags.bRasterMode = 0;
    return DONE;
}

// ---- options of PDF ----
enum PdfSave : DWORD { PDF_NOT_SAVED, PDF_SAVE_ONLY, PDF_SAVE_AND_PRINT };
enum PdfFolder : DWORD { PDF_ASK, PDF_FIXED_FOLDER, PDF_FOLDER_WITH_DATE };
constexpr BYTE SAVE_MODE_PRINTS = 2;

OptionError CheckPdfOptions(const OptionCall& call, const PDF_OPTIONS& value) {
    if (!IsOneOf(value.dwMode, 0, 1, 2, 3, 5)) return OPTERR_VALUE;
    if (IsOneOf(value.dwMode, 3, 5) && !call.model.OutputToPDF) return OPTERR_MODEL;
    const bool bFolderFits = STORED_TEXT(value.wszFolder).size() < std::size(PRINTER_SETUP{}.wszPdfFolder);
    const bool bTextsFit = !value.dwMode || (strnlen(value.szText1, sizeof value.szText1) < sizeof value.szText1 &&
                                             strnlen(value.szText2, sizeof value.szText2) < sizeof value.szText2);
    const bool bSavesToFolder = value.dwSave != PDF_NOT_SAVED && value.dwFolder != PDF_ASK;
    return bTextsFit && (!bSavesToFolder || bFolderFits) ? OPTERR_NONE : OPTERR_ARGUMENT;
}

OptionResult SetPdfOptions(const OptionCall& call, const PDF_OPTIONS& value) {
    if (const OptionError eError = CheckPdfOptions(call, value)) return eError;
    PRINTER_SETUP& setup = call.setup;
    setup.PdfFlags.bPdfFlagA = value.bFlagA != 0;
    setup.PdfFlags.bPdfFlagB = value.bFlagB != 0;
    setup.wPdfFlagBValue = value.bFlagB ? 2 : 1;
    setup.PdfFlags.bPdfModeSet = value.dwMode != 0;
    if (value.dwMode) {
        setup.wPdfMode = static_cast<WORD>(value.dwMode);
        setup.PdfTextFlags.bPdfText1 = *value.szText1 != 0;
        setup.PdfTextFlags.bPdfText2 = *value.szText2 != 0;
        StringCchCopyA(setup.szPdfText1, sizeof setup.szPdfText1, value.szText1);
        StringCchCopyA(setup.szPdfText2, sizeof setup.szPdfText2, value.szText2);
    }
    setup.PdfSaveFlags.bPdfSaveToFile = value.dwSave != PDF_NOT_SAVED;
    if (value.dwSave == PDF_NOT_SAVED) return DONE;
    setup.bPdfSaveMode = value.dwSave == PDF_SAVE_ONLY ? 0 : SAVE_MODE_PRINTS;
    setup.PdfFolderFlags.bPdfFixedFolder = value.dwFolder != PDF_ASK;
    if (value.dwFolder == PDF_ASK) return DONE;
    setup.bPdfAppendDateTime = value.dwFolder != PDF_FIXED_FOLDER;
    std::memcpy(&setup.wszPdfFolder, &value.wszFolder, sizeof value.wszFolder);
    return DONE;
}

void GetPdfOptions(const OptionCall& call, PDF_OPTIONS& value) {
    const PRINTER_SETUP& setup = call.setup;
    value = {};
    value.bFlagA = setup.PdfFlags.bPdfFlagA;
    value.bFlagB = setup.PdfFlags.bPdfFlagB;
    if (setup.PdfFlags.bPdfModeSet) {
        value.dwMode = setup.wPdfMode;
        if (setup.PdfTextFlags.bPdfText1) std::memcpy(&value.szText1, &setup.szPdfText1, sizeof value.szText1);
        if (setup.PdfTextFlags.bPdfText2) std::memcpy(&value.szText2, &setup.szPdfText2, sizeof value.szText2);
    }
    if (!setup.PdfSaveFlags.bPdfSaveToFile) return;
    value.dwSave = setup.bPdfSaveMode ? PDF_SAVE_AND_PRINT : PDF_SAVE_ONLY;
    if (setup.PdfFolderFlags.bPdfFixedFolder) value.dwFolder = setup.bPdfAppendDateTime ? PDF_FOLDER_WITH_DATE : PDF_FIXED_FOLDER;
    std::memcpy(&value.wszFolder, &setup.wszPdfFolder, sizeof value.wszFolder);
}

// ---- options of whichever printer language: their record tells ----
OptionResult SetPdlOptions(const OptionCall& call, const PDL_OPTIONS* pValue) {
    const DWORD dwPdl = pValue->dwPdlID, cbBody = pValue->cbBody;
    if (const OptionError eError = CheckPdl(call, dwPdl)) return eError;
    const auto languages = PrinterLanguages::Read(call.printer.GetModuleMgr());
    if (!languages) return OPTERR_READ;
    const void* const pBody = pValue + 1;
    OptionResult result = DONE;
    if (IsOneOf(dwPdl, PDL_PCLXL, PDL_VPDL)) {
        if (cbBody != sizeof(PDL_SWITCHES)) return OPTERR_ARGUMENT;
        const auto& switches = *static_cast<const PDL_SWITCHES*>(pBody);
        result = dwPdl == PDL_PCLXL ? SetPclxlSwitches(call, switches) : SetVpdlSwitches(call, switches);
    } else if (dwPdl == PDL_PDF) {
        if (cbBody != sizeof(PDF_OPTIONS)) return OPTERR_ARGUMENT;
        result = SetPdfOptions(call, *static_cast<const PDF_OPTIONS*>(pBody));
    }
    if (result.dwAnswer) UsePdl(call, *languages, dwPdl);
    return result;
}

OptionResult GetPdlOptions(const OptionCall& call, PDL_OPTIONS* pValue) {
    const PRINTER_SETUP& setup = call.setup;
    const DWORD dwPdl = pValue->dwPdlID;
    if (dwPdl > PDL_XPS) return OPTERR_VALUE;
    if (!IsOneOf(dwPdl, PDL_PCLXL, PDL_VPDL, PDL_PDF)) return OPTERR_NO_PDL_OPTIONS;
    if (pValue->cbBody < (dwPdl == PDL_PDF ? sizeof(PDF_OPTIONS) : sizeof(PDL_SWITCHES))) return OPTERR_PDL_RECORD;
    void* const pBody = pValue + 1;
    if (dwPdl == PDL_PDF)
        GetPdfOptions(call, *static_cast<PDF_OPTIONS*>(pBody));
    else if (dwPdl == PDL_PCLXL)
        *static_cast<PDL_SWITCHES*>(pBody) = {setup.DeviceFlags.bPclxlOptionA, setup.PclxlFlags.bPclxlOptionB,
                                              setup.DeviceFlags.bPclxlOptionC};
    else
        *static_cast<PDL_SWITCHES*>(pBody) = {setup.VpdlOptions.bVpdlOptionA, setup.DeviceFlags.bVpdlOptionB,
                                              setup.DeviceFlags.bVpdlOptionC};
    return DONE;
}

// ---- blank pages: skipping them takes the place of other modes, which the caller keeps for later ----
void KeepFlag(DWORD& dwSaved, DWORD bFlag) { dwSaved = (dwSaved & ~DWORD{0xFF}) | bFlag; }   // callers use the other bytes
bool TakeFlag(DWORD dwSaved) { return dwSaved & 0xFF; }

OptionResult SetPdlOption_SkipBlankPage(const OptionCall& call, SKIP_BLANK_OPTION& value) {
    PRINTER_SETUP& setup = call.setup;
    const bool bOn = IsOneOf(static_cast<DWORD>(value.lMode), 1, 2), bFirst = value.lMode == 1;
    const bool bVpdl = setup.bPdlID == PDL_VPDL;
    if (bOn && !bVpdl && setup.bPdlID != PDL_PCLXL) return REFUSED_SILENTLY;
    DWORD dwRaster = bVpdl ? value.dwSavedVpdlRaster : value.dwSavedPclxlRaster, dwOptionA = value.dwSavedVpdlOptionA;
    if (bOn) {
        KeepFlag(dwOptionA, setup.VpdlOptions.bVpdlOptionA);
        KeepFlag(dwRaster, setup.RasterFlags.bRasterMode);
        value.dwSavedVpdlOptionA = dwOptionA;
        (bVpdl ? void(value.dwSavedVpdlRaster = dwRaster) : void(value.dwSavedPclxlRaster = dwRaster));
    }
    setup.DeviceFlags.nSkipBlankPageMode = static_cast<DWORD>(bOn ? value.lMode : 0);
    setup.VpdlOptions.bVpdlOptionA = !bOn && TakeFlag(dwOptionA);
    if (bOn || bVpdl || setup.bPdlID == PDL_PCLXL) setup.RasterFlags.bRasterMode = !bOn && TakeFlag(dwRaster);
    setup.DeviceFlags.bBlankPageVpdl = setup.DeviceFlags.bBlankPagePclxl = bOn && bFirst;
    setup.DeviceFlags.bVpdlOptionC = setup.DeviceFlags.bPclxlOptionA = bOn && !bFirst;
    return DONE;
}
OptionResult GetPdlOption_SkipBlankPage(const OptionCall& call, DWORD* pdwMode) {
    const DWORD dwMode = call.setup.DeviceFlags.nSkipBlankPageMode;
    std::memcpy(pdwMode, &dwMode, sizeof dwMode);
    return DONE;
}

// ---- compatibility ----
OptionResult SetResetCompatibility(const OptionCall& call) {
    PRINTER_SETUP_DeviceFlags& flags = call.setup.DeviceFlags;
    flags.bBinReassign = flags.bDisableFaceUpReverse = flags.bManualDuplexNetwork = flags.bCombineSourceMedia = 0;
    flags.bDisableFaceDownReverse = flags.bIgnoreAppCollate = 1;
    return DONE;
}

OptionResult SetBinReassignList(const OptionCall& call, const COUNTED_LIST* pList) {
    constexpr DWORD MOST_SOURCES = 0xFFFF;
    if (pList->dwCount > MOST_SOURCES) return OPTERR_ARGUMENT;
    std::vector<BIN_REASSIGN_ENTRY> bins = TakeList<BIN_REASSIGN_ENTRY>(*pList);
    std::vector<WORD> ids;
    for (const BIN_REASSIGN_ENTRY& bin : bins) ids.push_back(bin.wBinID);
    std::ranges::sort(ids);
    if (std::ranges::adjacent_find(ids) != ids.end()) return OPTERR_DUPLICATE;
    if (bins.empty())
        call.control.GetStaged().DeleteRegData(REASSIGNED_SOURCES);
    else
        call.control.GetStaged().WriteRegData(REASSIGNED_SOURCES, REG_BINARY, AsBytes(bins));
    call.setup.DeviceFlags.bBinReassign = !bins.empty();
    NoteReassignedSources(call.printer, call.setup);
    return DONE;
}
OptionResult GetBinReassignList(const OptionCall& call, COUNTED_LIST* pList) {
    if (call.setup.DeviceFlags.bBinReassign) {
        const std::optional<StoredValue::Bytes> stored = call.control.GetStaged().ReadRegData(REASSIGNED_SOURCES).Take();
        if (!stored) return OPTERR_READ;
        return AnswerList(*pList, ResolveReassignedSources(call.printer, *stored));
    }
    std::vector<BIN_REASSIGN_ENTRY> sources;
    for (const MD_RECORD* pSource : call.control.GetModel().GetRecords(MD_KIND_PAPERSOURCE)) {
        const WORD wPosition = static_cast<WORD>(sources.size());
        sources.push_back({wPosition, static_cast<WORD>(DecodePaperSource(pSource, wPosition).dwValueID)});
    }
    return AnswerList(*pList, sources);
}

constexpr OptionRow OPTIONS[] = {
    OwnOption<SetUnits, GetUnits>(3202, "Units", OptionForm::Number),
    NumberOption(3203, "Language", LANGUAGE).Guarded(GUARD_WRITE),
    OwnOption<SetPdl, GetPdl>(3300, "Pdl", OptionForm::Number).Guarded(GUARD_WRITE),
    OwnOption<SetGDIMode, GetRasterMode>(3301, "GDIMode", OptionForm::Flag).Guarded(GUARD_WRITE),
    OwnOption<SetPdlOptions, GetPdlOptions>(3302, "PdlOptions").Guarded(GUARD_WRITE),
    FlagOption(3303, "PdlOption_PCLXL_PrintArea", SETUP_FIELD(PclxlOptions.bPclxlPrintArea)),
    OwnOption<SetPdlOption_SkipBlankPage, GetPdlOption_SkipBlankPage>(3304, "PdlOption_SkipBlankPage")
        .Guarded(GUARD_WRITE)
        .WithoutValue(REFUSED_SILENTLY, OPTERR_ARGUMENT),
    FlagOption(3400, "DisableFaceUpReverse", SETUP_FIELD(DeviceFlags.bDisableFaceUpReverse)).Guarded(GUARD_WRITE),
    FlagOption(3401, "IgnoreAppCollate", SETUP_FIELD(DeviceFlags.bIgnoreAppCollate)).Guarded(GUARD_WRITE),
    FlagOption(3402, "CombineSourceMedia", SETUP_FIELD(DeviceFlags.bCombineSourceMedia)).Guarded(GUARD_WRITE),
    OwnOption<SetResetCompatibility, NotOffered>(3403, "ResetCompatibility").Guarded(GUARD_WRITE),
    OwnOption<SetBinReassignList, GetBinReassignList>(3404, "BinReassignList").Guarded(GUARD_WRITE),
    FlagOption(10020, "SilentAutoConfig", SETUP_FIELD(DeviceFlags.bSilentAutoConfig)),
};

}   // namespace

std::span<const OptionRow> GetPrinterLanguageOptions() { return OPTIONS; }
