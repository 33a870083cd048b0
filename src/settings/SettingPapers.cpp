/*
 * Finds the papers behind the positions and sizes in the settings. GetDocumentPaper and
 * GetPrintedPaper try a free size first, then the model's list, and at last the name and size of a
 * stored paper in the main block. GetJudgedPaper picks the model's paper that rules go by, and
 * IsDuplexPaper falls back to measures where there is none. These four need settings with a
 * printer, a device mode and a main block, as they don't check them for null.
 */
#include "settings/SettingPapers.h"
#include <algorithm>
#include <climits>
#include <cstdlib>
#include <cstring>
#include "api/CApiPrinterData.h"
#include "api/ModelIds.h"
#include "common/TextConvert.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/ModelTests.h"

namespace {

SettingPaper FromModel(const MD_PAPERSIZE& paper) { return {&paper, {}, {paper.PageSizeWidth, paper.PageSizeLength}}; }
SettingPaper FromStored(const CUSTOM_PAPER_ENTRY& paper) { return {nullptr, FromAnsi(STORED_TEXT(paper.szName)), GetStoredSize(paper)}; }

CUSTOM_PAPER_ENTRY MakeEntry(const char (&szName)[32], DWORD dwWidth, DWORD dwLength, DWORD dwUnit) {
    CUSTOM_PAPER_ENTRY paper = {{}, dwWidth, dwLength, dwUnit, 0};
    std::ranges::copy(szName, paper.szName);
    return paper;
}

}   // namespace

SIZE GetUsualPaperSize(CApiPrinterData& printer) {
    // Letter is 8.5 by 11 inches, which makes 215.9 by 279.4 mm.
    constexpr SIZE A4 = {2100, 2970}, LETTER = {2159, 2794};
    return IsLetterLanguage(printer.GetUILanguage()) ? LETTER : A4;
}

SIZE CompleteFreeSize(CApiPrinterData& printer, DEVMODEW& devMode, const PD_MAIN& main) {
    SIZE last = GetStoredSize({{}, main.dwCustomWidth, main.dwCustomLength, main.CustomUnit.nUnit, 0});
    // One missing measure discards both, so that the two fallbacks belong to the same paper.
    if (last.cx == 0 || last.cy == 0) last = GetUsualPaperSize(printer);
    // Only missing measures are filled: 1000 by 0 with a last paper of 2000 by 3000 becomes 1000
    // by 3000. The cap keeps the value within the signed 16-bit field.
    if (devMode.dmPaperWidth <= 0) devMode.dmPaperWidth = static_cast<SHORT>(std::min<LONG>(last.cx, SHRT_MAX));
    if (devMode.dmPaperLength <= 0) devMode.dmPaperLength = static_cast<SHORT>(std::min<LONG>(last.cy, SHRT_MAX));
    return {devMode.dmPaperWidth, devMode.dmPaperLength};
}

bool IsSameSize(SIZE left, SIZE right) {
    // This is 1 mm each way: 2159 by 2794 and 2160 by 2790 are the same, but a paper with its
    // sides swapped is not.
    constexpr LONG TOLERANCE = 10;
    return std::abs(left.cx - right.cx) <= TOLERANCE && std::abs(left.cy - right.cy) <= TOLERANCE;
}

CUSTOM_PAPER_ENTRY GetStoredPaper(const PD_MAIN& main) {
    return MakeEntry(main.szCustomName, main.dwCustomWidth, main.dwCustomLength, main.CustomUnit.nUnit);
}

CUSTOM_PAPER_ENTRY GetStoredPrintSize(const PD_MAIN& main) {
    return MakeEntry(main.szPrintCustomName, main.dwPrintCustomWidth, main.dwPrintCustomLength, main.PrintCustomUnit.nUnit);
}

SIZE_T FindStoredPaper(const StoredPapers& stored, SIZE_T nFormer, const CUSTOM_PAPER_ENTRY& chosen, bool bOfThisList) {
    const std::vector<CUSTOM_PAPER_ENTRY>& papers = stored.papers;
    const auto hasName = [&](const CUSTOM_PAPER_ENTRY& paper) {   // settings end it with the field
        return std::strncmp(paper.szName, chosen.szName, std::size(chosen.szName) - 1) == 0;
    };
    const auto hasSize = [&](const CUSTOM_PAPER_ENTRY& paper) { return IsSameSize(GetStoredSize(paper), GetStoredSize(chosen)); };
    const auto isChosen = [&](const CUSTOM_PAPER_ENTRY& paper) { return hasName(paper) && hasSize(paper); };
    const bool bFormer = nFormer < papers.size();
    // The former number comes first, as an equal paper may stand before it in the list.
    if (bFormer && isChosen(papers[nFormer])) return nFormer;
    // Without a match this equals the size of the list, which is also the result for a paper that
    // is gone.
    const SIZE_T nFound = std::ranges::find_if(papers, isChosen) - papers.begin();
    if (nFound < papers.size() || !bOfThisList || stored.bOfUser || !bFormer) return nFound;   // nobody corrects those of a user
    return hasName(papers[nFormer]) || hasSize(papers[nFormer]) ? nFormer : nFound;
}

SettingPaper GetDocumentPaper(const Settings& settings) {
    const DEVMODEW& devMode = *settings.pDevMode;
    const PD_MAIN& main = *settings.pMain;
    if (devMode.dmPaperSize == PAPER_CUSTOM) return {nullptr, {}, {devMode.dmPaperWidth, devMode.dmPaperLength}};
    if (const auto* pPaper = GetRecord<MD_PAPERSIZE>(*settings.pPrinterData, main.wPaperSizeIndex)) return FromModel(*pPaper);
    return FromStored(GetStoredPaper(main));
}

SettingPaper GetPrintedPaper(const Settings& settings) {
    const PD_MAIN& main = *settings.pMain;
    // A locked print size is a choice of its own, so the document's free size doesn't count then.
    if (settings.pDevMode->dmPaperSize == PAPER_CUSTOM && !main.bPrintSizeLocked) return GetDocumentPaper(settings);
    if (const auto* pPaper = GetRecord<MD_PAPERSIZE>(*settings.pPrinterData, main.wPrintSizeIndex)) return FromModel(*pPaper);
    return FromStored(GetStoredPrintSize(main));
}

const MD_PAPERSIZE* GetJudgedPaper(const Settings& settings) {
    CApiPrinterData& printer = *settings.pPrinterData;
    return GetRecord<MD_PAPERSIZE>(printer, GetJudgedPaperIndex(printer, *settings.pDevMode, *settings.pMain));
}

WORD GetJudgedPaperIndex(CApiPrinterData& printer, const DEVMODEW& devMode, const PD_MAIN& main) {
    constexpr WORD BEHIND_ALL = 0xFFFF;
    // The positions don't describe a free size, so its measures are compared with the model's
    // papers instead.
    if (devMode.dmPaperSize != PAPER_CUSTOM || main.bPrintSizeLocked) return main.wPrintSizeIndex;
    const SIZE size = {devMode.dmPaperWidth, devMode.dmPaperLength};
    const auto isSame = [=](const MD_PAPERSIZE& paper) { return IsSameSize(size, {paper.PageSizeWidth, paper.PageSizeLength}); };
    return FindRecord<MD_PAPERSIZE>(printer, isSame).value_or(BEHIND_ALL);
}

bool IsDuplexPaper(const Settings& settings) {
    if (const MD_PAPERSIZE* pPaper = GetJudgedPaper(settings)) return pPaper->Duplex;
    constexpr LONG JUST_TOO_NARROW = 889, NARROWEST = 890;   // 3.5 inches pass for 89 mm
    constexpr ULONGLONG HUNDREDTHS = 10;
    SIZE size = GetPrintedPaper(settings).size;
    // Only a width of exactly 889 is raised, and only on these models; the length stays as it is.
    if (size.cx == JUST_TOO_NARROW && IsModel3_88(settings.pModel)) size.cx = NARROWEST;
    // The factor widens the product to 64 bits and turns tenths of a millimetre into hundredths:
    // 2100 becomes 21000.
    return FitsDuplexUnit(settings.pModel, size.cx * HUNDREDTHS, size.cy * HUNDREDTHS);
}
