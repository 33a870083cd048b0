#include <optional>
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "common/TextConvert.h"
#include "entry/DeviceCaps.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/ModelTables.h"
#include "printerdata/PaperPreferences.h"
#include "settings/PaperSourceField.h"

namespace {

constexpr LANGID ENGLISH_US = 0x0409;
constexpr SIZE LETTER = {2159, 2794}, A4 = {2100, 2970};

struct Paper {
    WORD wPaperID = 0;   // 0: an entry that stays empty
    SIZE size = {};
    WORD wStringID = 0;   // of the name, unless it is stored
    std::u16string name;
};

Paper FromModel(const MD_PAPERSIZE* pPaper) {
    return pPaper ? Paper{pPaper->ValueID, {pPaper->PageSizeWidth, pPaper->PageSizeLength}, pPaper->StringID, {}} : Paper{};
}

// Those that the user stored. This printer language takes none.
std::vector<CUSTOM_PAPER_ENTRY> GetCustomPapers(CPrinterData& printerData) {
    const PRINTER_SETUP* pSetup = printerData.ViewPrinterSetup();
    return pSetup && pSetup->bPdlID != PDL_PDF ? printerData.ReadCustomPapers() : std::vector<CUSTOM_PAPER_ENTRY>();
}

void AddCustomPapers(std::vector<Paper>& papers, CPrinterData& printerData) {
    WORD wPaperID = PAPER_STORED_CUSTOM;
    for (const CUSTOM_PAPER_ENTRY& customPaper : GetCustomPapers(printerData)) {
        const std::string name(customPaper.szName, strnlen(customPaper.szName, std::size(customPaper.szName)));
        WCHAR szName[MAX_PATH];
        if (!ConvertText(szName, std::size(szName), name.c_str(), CP_ACP, Conversion::Forced)) printerData.NoteFailedRead();
        papers.push_back({wPaperID++, GetStoredSize(customPaper), 0, szName});
    }
}

// Nothing when a paper of the model can't be read.
std::optional<ModelPapers> GetModelPapers(CPrinterData& printerData) {
    ModelPapers papers(printerData.GetModelRecordCount(MD_KIND_PAPERSIZE));
    for (SIZE_T i = 0; i < papers.size(); ++i) {
        papers[i] = GetRecord<MD_PAPERSIZE>(printerData, i);
        if (!papers[i]) return {};
    }
    return papers;
}

// The model's papers, the one of any size, and the stored ones.
std::optional<std::vector<Paper>> ListPapers(CPrinterData& printerData) {
    std::vector<Paper> papers;
    std::optional<ModelPapers> modelPapers = GetModelPapers(printerData);
    if (!modelPapers) return {};
    OrderPapersByPreference(printerData, *modelPapers);
    papers.reserve(modelPapers->size() + 1);
    for (const MD_PAPERSIZE* pPaper : *modelPapers) papers.push_back(FromModel(pPaper));
    papers.push_back({PAPER_CUSTOM, printerData.GetUILanguage() == ENGLISH_US ? LETTER : A4, 0, u"Custom"});
    AddCustomPapers(papers, printerData);
    return papers;
}

void WritePaperName(CPrinterData& printerData, const Paper& paper, PAPER_NAME& name) {
    WCHAR szText[400] = {};
    if (paper.wPaperID && paper.name.empty()) printerData.GetString(paper.wStringID, szText, std::size(szText), nullptr, FALSE, 0);
    WriteName(name, paper.name.empty() ? szText : paper.name.c_str());
}

// What the settings print from. Media types that are offered as sources lie in the automatic one.
MEDIASOURCE_TABLE_ENTRY FindCurrentSource(CPrinterData& printerData) {
    const DEVMODEW* pDevMode = printerData.GetDevModeW();
    WORD wSource = pDevMode ? setting::GetPaperSource(printerData, *pDevMode) : WORD{SOURCE_AUTO};
    if (wSource >= FIRST_MEDIA_SOURCE) wSource = SOURCE_AUTO;
    const auto wFound = FindRecordById<MD_PAPERSOURCE>(printerData, wSource);
    if (!wFound) DebugLogPrint("ZqNtUI.dll: DCMediaReady(): dmDefaultSource not found !!: %d\n", wSource);
    const WORD wIndex = wFound.value_or(0);
    return DecodePaperSource(printerData.GetModelRecord(MD_KIND_PAPERSOURCE, wIndex), wIndex);
}

}   // namespace

DWORD DCPapers(CPrinterData& printerData, WORD* pwPaperIDs) {
    const std::optional<std::vector<Paper>> papers = ListPapers(printerData);
    if (!papers) return DC_ERROR;
    if (pwPaperIDs)
        for (const Paper& paper : *papers) *pwPaperIDs++ = paper.wPaperID;
    return static_cast<DWORD>(papers->size());
}

DWORD DCPaperSize(CPrinterData& printerData, POINT* pSizes) {
    const CTraceScope trace("ZqNtUI.dll: DrvDeviceCapabilities()DCPaperSize()");
    const std::optional<std::vector<Paper>> papers = ListPapers(printerData);
    if (!papers) return 0;
    if (pSizes)
        for (const Paper& paper : *papers) *pSizes++ = {paper.size.cx, paper.size.cy};
    return static_cast<DWORD>(papers->size());
}

DWORD DCPaperNames(CPrinterData& printerData, PAPER_NAME* pNames) {
    const CTraceScope trace("ZqNtUI.dll: DrvDeviceCapabilities()DCPaperNames()");
    const std::optional<std::vector<Paper>> papers = ListPapers(printerData);
    if (!papers) return 0;
    if (pNames)
        for (const Paper& paper : *papers) WritePaperName(printerData, paper, *pNames++);
    return static_cast<DWORD>(papers->size());
}

DWORD DCMediaReady(CPrinterData& printerData, PAPER_NAME* pNames) {
    const CTraceScope trace("ZqNtUI.dll: DrvDeviceCapabilities()DCMediaReady()");
    const std::optional<ModelPapers> modelPapers = GetModelPapers(printerData);
    if (!modelPapers) return 0;
    const MEDIASOURCE_TABLE_ENTRY source = FindCurrentSource(printerData);
    std::vector<Paper> papers;
    papers.reserve(modelPapers->size());
    for (SIZE_T i = 0; i < modelPapers->size(); ++i)
        if (i < 64 && source.ullMediaSize >> i & 1) papers.push_back(FromModel((*modelPapers)[i]));
    const SIZE_T nLeftOut = modelPapers->size() - papers.size();
    if (source.bCustomPaper) AddCustomPapers(papers, printerData);
    papers.resize(papers.size() + nLeftOut);
    if (pNames)
        for (const Paper& paper : papers) WritePaperName(printerData, paper, *pNames++);
    return static_cast<DWORD>(papers.size());
}
