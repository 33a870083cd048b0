#include "tabprint/settings/TextDefaults.h"
#include <algorithm>
#include <cmath>
#include <numbers>
#include "common/HostInfo.h"
#include "common/TextConvert.h"
#include "modeldata/ModelLookup.h"
#include "printerdata/PrinterTexts.h"

namespace {

constexpr struct FaceRow {
    Language language;
    const char* szFace;
    WORD wOldNameID;   // 0: always the same name
} FACES[] = {{LANG_JAPANESE, "MS PGothic", 1885},
             {LANG_KOREAN, "Gulim", 1888},
             {LANG_CHINESE_SIMPLIFIED, "SimSun", 1886},
             {LANG_CHINESE_TRADITIONAL, "MingLiU", 1887},
             {LANG_THAI, "Microsoft Sans Serif", 0}};

}   // namespace

std::optional<LONG> GetDiagonalAngle(CApiPrinterData& printer) {
    DEVMODEW* const pDevMode = printer.GetDevModeW();
    if (!pDevMode) return {};
    const std::vector<BYTE> before = CopyDevMode(pDevMode);
    const auto* const pPaper = AsRecord<MD_PAPERSIZE>(printer.GetSourceMediaSize());   // notes the paper's measures in the settings
    std::ranges::copy(before, reinterpret_cast<BYTE*>(pDevMode));
    if (!pPaper) return {};
    const double fWidth = pPaper->PageSizeWidth, fLength = pPaper->PageSizeLength;
    double fAngle = 0;
    if (pDevMode->dmOrientation == DMORIENT_PORTRAIT && fWidth != 0)
        fAngle = std::atan(fLength / fWidth);
    else if (fLength != 0)
        fAngle = std::atan(fWidth / fLength);
    return static_cast<LONG>(std::lround(fAngle * 180 / std::numbers::pi));
}

Language GetTextLanguage(CApiPrinterData& printer) {
    const PRINTER_SETUP* const pSetup = printer.ViewPrinterSetup();
    return GetLanguage(pSetup && pSetup->bLanguageOverride ? static_cast<LANGID>(pSetup->dwLanguageID) : printer.GetUILanguage());
}

std::string GetDefaultFace(Language language, const std::function<std::string(WORD)>& loadText, const char* szUsual) {
    constexpr DWORD FIRST_WITH_ENGLISH_NAMES = 5;
    const FaceRow* const pRow = std::ranges::find(FACES, language, &FaceRow::language);
    if (pRow == std::end(FACES)) return szUsual;
    if (pRow->wOldNameID && GetOSVersionInfoEx().dwMajorVersion < FIRST_WITH_ENGLISH_NAMES) return loadText(pRow->wOldNameID);
    return pRow->szFace;
}

std::string GetDefaultFace(CApiPrinterData& printer) {
    return GetDefaultFace(GetTextLanguage(printer), [&](WORD wStringID) { return ToAnsi(GetPrinterText(printer, wStringID)); });
}
