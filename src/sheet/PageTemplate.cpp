#include "sheet/PageTemplate.h"
#include <algorithm>
#include <iterator>
#include "common/GdiHandles.h"
#include "common/Languages.h"
#include "platform/text.h"

namespace {

constexpr WORD NARROW_DEVICE_PAGE_TEMPLATE = 1167;
constexpr LANGID JAPANESE_SYSTEM = 0x0411;
constexpr LONG LOW_DESKTOP = 700;   // at 96 dots per inch

struct PageTemplates {
    WORD wNormal, wHighDensity, wMediumDensity;
};
constexpr PageTemplates OTHER_LANGUAGES = {1153, 1164, 1161};

constexpr struct {
    Language language;
    PageTemplates templates;
} DOCUMENT_PAGES[] = {
    {LANG_ARABIC, {1153, 1164, 1160}},
    {LANG_CATALAN, {1171, 1168, 1161}},
    {LANG_CZECH, {1153, 1164, 1159}},
    {LANG_DANISH, {1169, 1168, 1170}},
    {LANG_GERMAN, {1171, 1168, 1161}},
    {LANG_GREEK, {1171, 1168, 1161}},
    {LANG_ENGLISH, {1153, 1164, 1159}},
    {LANG_SPANISH, {1153, 1164, 1159}},
    {LANG_FINNISH, {1171, 1168, 1161}},
    {LANG_FRENCH, {1153, 1164, 1159}},
    {LANG_HEBREW, {1153, 1164, 1160}},
    {LANG_HUNGARIAN, {1153, 1164, 1159}},
    {LANG_ITALIAN, {1150, 1162, 1159}},
    {LANG_JAPANESE, {1151, 1163, 1158}},
    {LANG_KOREAN, {1153, 1164, 1160}},
    {LANG_DUTCH, {1171, 1168, 1161}},
    {LANG_NORWEGIAN, {1150, 1168, 1161}},
    {LANG_POLISH, {1150, 1168, 1161}},
    {LANG_PORTUGUESE, {1153, 1164, 1159}},
    {LANG_ROMANIAN, {1153, 1164, 1159}},
    {LANG_RUSSIAN, {1150, 1168, 1161}},
    {LANG_SWEDISH, {1150, 1168, 1161}},
    {LANG_THAI, {1153, 1164, 1159}},
    {LANG_TURKISH, {1153, 1164, 1159}},
    {LANG_VIETNAMESE, {1153, 1164, 1159}},
    {LANG_CHINESE_SIMPLIFIED, {1153, 1164, 1160}},
    {LANG_CHINESE_TRADITIONAL, {1153, 1164, 1160}},
};

bool IsDesktopSmall(CPrinterData& printerData) { return printerData.GetScreenWidth() <= 1280 && printerData.GetScreenHeight() <= 1024; }

PageTemplates GetDocumentPages(CPrinterData& printerData, Language language) {
    if (language == LANG_ITALIAN && IsDesktopSmall(printerData)) return {1150, 1164, 1159};
    if (language == LANG_JAPANESE && GetSystemDefaultLangID() == JAPANESE_SYSTEM) return {1153, 1164, 1158};
    if (language == LANG_KOREAN && !printerData.IsWindows10OrLater()) return {1153, 1165, 1166};
    const auto* pRow = std::ranges::find(DOCUMENT_PAGES, language, [](const auto& row) { return row.language; });
    return pRow == std::end(DOCUMENT_PAGES) ? OTHER_LANGUAGES : pRow->templates;
}

WORD GetLowTemplate(WORD wTemplateID) {
    switch (wTemplateID) {
        case 1150:
            return 1154;
        case 1151:
            return 1155;
        case 1153:
            return 1156;
        default:
            return wTemplateID;
    }
}

bool HasWideDevicePage(CPrinterData& printerData, Language language) {
    switch (language) {
        case LANG_ARABIC:
        case LANG_HEBREW:
        case LANG_JAPANESE:
        case LANG_CHINESE_SIMPLIFIED:
            return true;
        case LANG_CHINESE_TRADITIONAL:
            return !printerData.IsWindows10OrLater();
        default:
            return false;
    }
}

}   // namespace

WORD ChoosePageTemplateID(CPrinterData& printerData, bool bDocumentSheet) {
    const Language language = GetLanguage(printerData.GetDialogLanguage());
    if (!bDocumentSheet)
        return printerData.IsMediumDPI() && !HasWideDevicePage(printerData, language) ? NARROW_DEVICE_PAGE_TEMPLATE : DEVICE_PAGE_TEMPLATE;
    const PageTemplates templates = GetDocumentPages(printerData, language);
    if (printerData.IsHighDPI()) return templates.wHighDensity;
    if (printerData.IsMediumDPI()) return templates.wMediumDensity;
    const bool bLowDesktop = MulDiv(static_cast<int>(printerData.GetScreenHeight()), 96, GetScreenDpi()) < LOW_DESKTOP;
    return bLowDesktop ? GetLowTemplate(templates.wNormal) : templates.wNormal;
}
