/*
 * Picks the size of a sheet's tabs from a table, by dialog language and screen density. GetTabSize
 * finds the language's row, or takes a common row when there is none, and then one of the row's
 * four sizes. GetHighSize stretches the largest one further on very dense screens.
 */
#include "sheet/TabSize.h"
#include <algorithm>
#include <iterator>
#include "common/Languages.h"

namespace {

struct Row {
    Language language;
    SIZE normalReadOnly, normal, medium, high;
};
constexpr Row OTHER_LANGUAGES = {Language{}, {40, 122}, {40, 122}, {45, 135}, {60, 155}};

constexpr Row ROWS[] = {
    {LANG_CATALAN, {40, 145}, {40, 145}, {50, 160}, {65, 200}},   {LANG_CZECH, {40, 122}, {40, 122}, {50, 135}, {60, 155}},
    {LANG_DANISH, {40, 153}, {40, 153}, {50, 160}, {50, 200}},    {LANG_GERMAN, {43, 140}, {45, 145}, {45, 165}, {50, 205}},
    {LANG_GREEK, {43, 170}, {45, 170}, {45, 180}, {50, 240}},     {LANG_SPANISH, {40, 122}, {40, 122}, {50, 135}, {65, 155}},
    {LANG_FINNISH, {43, 140}, {45, 140}, {45, 160}, {50, 200}},   {LANG_FRENCH, {40, 132}, {40, 132}, {50, 145}, {65, 165}},
    {LANG_HUNGARIAN, {40, 122}, {40, 122}, {50, 135}, {65, 155}}, {LANG_ITALIAN, {43, 140}, {45, 140}, {45, 160}, {50, 200}},
    {LANG_DUTCH, {43, 140}, {45, 140}, {45, 160}, {50, 200}},     {LANG_NORWEGIAN, {43, 140}, {45, 140}, {45, 167}, {50, 200}},
    {LANG_POLISH, {43, 140}, {45, 140}, {45, 160}, {50, 200}},    {LANG_PORTUGUESE, {40, 122}, {40, 122}, {50, 135}, {65, 155}},
    {LANG_ROMANIAN, {40, 122}, {40, 122}, {50, 135}, {65, 155}},  {LANG_RUSSIAN, {43, 150}, {45, 150}, {45, 160}, {50, 200}},
    {LANG_SWEDISH, {43, 140}, {45, 140}, {45, 160}, {50, 200}},   {LANG_TURKISH, {40, 132}, {40, 132}, {50, 145}, {65, 165}},
};

// Beyond the densities that the rows are for, tabs grow with their titles.
SIZE GetHighSize(const Row& row) {
    constexpr int HIGHEST_DPI = 192;
    // The larger of the two keeps the factor from falling below 1. At 192 dpi or less {60, 155}
    // stays as it is; at 288 dpi it becomes {90, 233}, as MulDiv rounds 232.5 up.
    const int nDpi = std::max(GetScreenDpi(), HIGHEST_DPI);
    return {MulDiv(row.high.cx, nDpi, HIGHEST_DPI), MulDiv(row.high.cy, nDpi, HIGHEST_DPI)};
}

}   // namespace

SIZE GetTabSize(CPrinterData& printerData) {
    const Language language = GetLanguage(printerData.GetDialogLanguage());
    const auto* pFound = std::ranges::find(ROWS, language, &Row::language);
    const Row& row = pFound == std::end(ROWS) ? OTHER_LANGUAGES : *pFound;
    if (printerData.IsHighDPI()) return GetHighSize(row);
    if (printerData.IsMediumDPI()) return row.medium;
    // Only here does it matter whether the sheet can be saved: German tabs are {45, 145}, or {43,
    // 140} when it can't.
    return printerData.IsSaveAllowed() ? row.normal : row.normalReadOnly;
}
