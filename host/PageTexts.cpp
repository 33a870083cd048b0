/*
 * Puts the text of a watermark and of a tab into a printer's settings, and draws both as they come
 * out on a job's first page. SetPageTexts writes the watermark straight into the settings; the tab
 * goes through the driver's own objects, whose result is copied back. DrawPage loads the settings
 * of a printed job into such an object again. It takes the watermark's shape from the outline that
 * was kept while printing, and the tab's from what CTabPrint renders on a RenderedPage.
 */
#include "host/PageTexts.h"
#include <algorithm>
#include <cstring>
#include <iterator>
#include <sstream>
#include "api/ModelIds.h"
#include "api/StoredRecords.h"
#include "host/Command.h"
#include "host/PagePicture.h"
#include "host/PlatformText.h"
#include "host/RenderedPage.h"
#include "printerdata/CPrinterData.h"
#include "settings/ExtraSheetFields.h"
#include "settings/WatermarkFields.h"
#include "tabprint/CTabPrint.h"
#include "tabprint/TextOutline.h"

namespace {

constexpr struct {
    const char* name;
    WORD value;
} DIRECTIONS[] = {{"along", 1}, {"stacked", 2}, {"upright", 3}, {"reversed", 4}};

WORD FindDirection(const std::string& name) {
    if (name.empty()) return DIRECTIONS[0].value;
    for (const auto& direction : DIRECTIONS)
        if (IsSameWord(name, direction.name)) return direction.value;
    throw UsageError("A tab's text can't run '" + name + "'; there are along, stacked, upright, reversed");
}

// Makes the driver's own object of the printer, with these settings in force.
void OpenWithSettings(CPrinterData& printer, PrinterDriver& driver, std::vector<BYTE> settings) {
    // ProcessDevMode runs only after a Setup that worked. The settings are taken by value, so the
    // caller's bytes stay as they are whatever the driver does with these.
    const bool isReady = printer.Setup(nullptr, GetPrinterName(driver.GetHandle()).c_str(), DRIVER_PLATFORM, FALSE, FALSE, nullptr) &&
                         printer.ProcessDevMode(reinterpret_cast<DEVMODEW*>(settings.data()), nullptr, 0, DM_IN_BUFFER, FALSE);
    // SetTab follows the pointer to the main private data without asking again, and relies on this
    // check.
    if (!isReady || !printer.GetMainPrivateData()) throw std::runtime_error("The driver can't read the printer's settings.");
}

void SetWatermark(DEVMODEW& settings, const std::string& text) {   // on every page, whatever is stored
    PD_WATERMARK* const watermark = FindBlock<PD_WATERMARK>(&settings);
    if (!watermark) throw std::runtime_error("This printer has no watermarks.");
    // A longer text is cut, with one unit left for the closing zero.
    const std::u16string wide = ToPlatform(text).substr(0, std::size(PD_WATERMARK{}.wszText) - 1);
    watermark->bWatermarkOn = TRUE;
    watermark->bBitmapWatermark = FALSE;
    watermark->dwPageSelection = setting::ON_ALL_PAGES;
    watermark->bPrintOnCover = TRUE;
    // Removes what a longer former text would leave behind the new one, and provides the closing
    // zero, which the copy doesn't bring.
    std::memset(&watermark->wszText, 0, sizeof watermark->wszText);
    std::memcpy(&watermark->wszText, wide.data(), wide.size() * sizeof(WCHAR));
}

// Splits the text at "|". Of "First|Second", the first round takes "First" and leaves "Second",
// the next leaves nothing, and the third line stays empty. What is left after three rounds is a
// fourth line, which throws.
TabRecord MakeTab(const std::string& text) {
    constexpr std::size_t LINES[] = {offsetof(TabRecord, wszLine1), offsetof(TabRecord, wszLine2), offsetof(TabRecord, wszLine3)};
    TabRecord tab = {};
    tab.nTabPosition = tab.wPage = 1;
    tab.bEnabled = TRUE;
    std::u16string rest = ToPlatform(text);
    for (const std::size_t offset : LINES) {
        // Without a "|", find gives npos and the rest is the line. Then end + 1 lies beyond the
        // text, which erase allows, as it removes no more than there is.
        const std::size_t end = std::min(rest.find(u'|'), rest.size());
        // The size of the first line stands for all three, so their fields must be equally long.
        // Longer lines are cut, and the last unit stays zero.
        const std::size_t length = std::min(end, std::size(TabRecord{}.wszLine1) - 1);
        std::memcpy(reinterpret_cast<BYTE*>(&tab) + offset, rest.data(), length * sizeof(WCHAR));
        rest.erase(0, end + 1);
    }
    if (!rest.empty()) throw UsageError("A tab has room for three lines, not for '" + ToUtf8(rest) + "' too");
    return tab;
}

void SetTab(PrinterDriver& driver, DeviceMode& settings, const PageTexts& texts) {
    constexpr DWORD LETTER_TABS = 2, A4_TABS = 6;
    const BYTE* const bytes = reinterpret_cast<const BYTE*>(settings.Get());
    CPrinterData printer;
    OpenWithSettings(printer, driver, {bytes, bytes + settings.Size()});
    TabSettings& tab = printer.GetMainPrivateData()->Tab;
    constexpr char FACE[] = "Arial";
    // sizeof counts the closing zero, so it is copied, too.
    std::copy_n(FACE, sizeof FACE, tab.szFaceName);
    tab.nPointSize = 10;
    tab.wAlignment = 2;
    tab.fLineSpacing = 0.4f;
    tab.wDirection = FindDirection(texts.tabDirection);
    // Every paper but Letter gets the A4 kind, whatever its size.
    tab.dwTabKind = settings->dmPaperSize == DMPAPER_LETTER ? LETTER_TABS : A4_TABS;
    tab.bTabInsertOn = TRUE;
    CTabPrint tabs;
    const TabRecord record = MakeTab(texts.tab);
    tabs.AddTab(&record);
    tabs.SaveTabsToDevMode(&printer);
    const DEVMODEW* const changed = printer.GetDevModeW();
    // The buffer of the settings keeps its size, and the copy below relies on both being equally
    // long. Until then nothing has been written to the caller's settings, so a throw leaves them
    // unchanged.
    if (GetDevModeSize(changed) != settings.Size()) throw std::runtime_error("The settings have no room for the tab.");
    std::memcpy(settings.Get(), changed, settings.Size());
}

// ---- the renderer's part ------------------------------------------------------------------------------------------------------------

PagePicture::Figures SplitFigures(const TextOutline& outline) {
    PagePicture::Figures figures;
    for (std::size_t n = 0; n < outline.points.size(); ++n) {
        // Only PT_MOVETO begins a figure; points of other types join the current one, and those
        // before the first PT_MOVETO are dropped.
        if (outline.types[n] == PT_MOVETO) figures.emplace_back();
        if (!figures.empty()) figures.back().push_back(outline.points[n]);
    }
    return figures;
}

// Outlines of watermarks come in one size, that of a line 500 dots high.
double GetWatermarkScale(const PD_WATERMARK& watermark, LONG dotsPerInch) {
    constexpr LONG HEIGHT = 500;
    const OutlinePen pen({.face = StoredText<char>(watermark.szFontName, std::size(watermark.szFontName)),
                          .lHeight = -HEIGHT,
                          .lStyle = watermark.nFontStyle});
    TEXTMETRICW metrics = {};
    GetTextMetricsW(pen.GetContext(), &metrics);
    // A negative lHeight sets the height of the letters without the line's extra space, so
    // tmHeight can be more than 500: 550 gives 1.1.
    const double line = metrics.tmHeight / double{HEIGHT};   // in the font's own size
    // A size of 72 points at 600 dots per inch is 600 dots; with a line of 1.1 that makes 660, and
    // the scale is 660 / 500 = 1.32.
    return watermark.nFontSize * dotsPerInch / 72.0 * line / HEIGHT;
}

bool HoldsFirstPage(std::string ranges) {   // it can only be an end of one
    const auto isBetweenNumbers = [](char sign) { return sign < '0' || sign > '9'; };
    std::ranges::replace_if(ranges, isBetweenNumbers, ' ');
    std::istringstream numbers(ranges);
    // "2-5, 11" has become the numbers 2, 5 and 11, none of which is 1, though 11 has that digit.
    // Read as double, a number too big for an int doesn't end the search before a later 1.
    return std::find(std::istream_iterator<double>(numbers), {}, 1) != std::istream_iterator<double>();
}

// A cover that is printed on takes the job's first page.
bool IsFirstPageOnCover(const Settings& settings) {
    const auto sheet = static_cast<LONG>(setting::FRONT_COVER.get(settings));
    // One printed side of the cover is enough, front or back.
    return sheet & (setting::PRINT_FRONT | setting::PRINT_BACK);
}

// Needs settings with a watermark block; DrawWatermark checks that before it calls.
bool IsWatermarkOnFirstPage(const Settings& settings) {
    const PD_WATERMARK& watermark = *settings.pWatermark;
    // Goes before the choice of pages: even a watermark for all pages stays off a first page that
    // lies on the cover.
    if (!watermark.bPrintOnCover && IsFirstPageOnCover(settings)) return false;
    switch (watermark.dwPageSelection) {
        case setting::ON_ALL_PAGES:
        case setting::ON_FIRST_PAGE:
            return true;
        case setting::ON_GIVEN_PAGES:
            return HoldsFirstPage(STORED_TEXT(watermark.szPageRange));
        default:
            return false;
    }
}

void DrawWatermark(PagePicture& picture, CPrinterData& printer, const std::vector<BYTE>& outline, LONG dotsPerInch) {
    const Settings settings(&printer, printer.GetDevModeW());
    const PD_WATERMARK* const watermark = settings.pWatermark;
    // The outline is that of the last text, which stays when a plug-in switches to a picture or to nothing.
    if (!watermark || !watermark->bWatermarkOn || watermark->bBitmapWatermark || outline.empty()) return;
    if (!IsWatermarkOnFirstPage(settings)) return;
    POINT corner;
    SIZE area;
    if (!printer.GetImageableOrigin(&corner, 0) || !printer.GetImageableSize(&area, 0, nullptr)) return;
    // The origin is a percentage of the printable area, counted from its middle: with an area 4800
    // dots wide, nOriginX = 25 gives 4800 * 0.75 = 3600 dots from the corner. The angle changes
    // its sign because Fill turns clockwise.
    picture.Fill(SplitFigures(TextOutline::Read(outline)), watermark->crTextColor,
                 {.x = corner.x + area.cx * (0.5 + watermark->nOriginX / 100.0),
                  .y = corner.y + area.cy * (0.5 + watermark->nOriginY / 100.0),
                  .scale = GetWatermarkScale(*watermark, dotsPerInch),
                  .angle = -1.0 * watermark->nAngle});
}

void DrawTab(PagePicture& picture, CPrinterData& printer) {
    constexpr TAB_PAGE_WORD FIRST_PAGE = {.dwPageNumber = 1, .dwFlags = TAB_SHEET};
    // Other pages stand on plain sheets, for which the driver isn't asked.
    const std::vector<TabRecord> all = CTabPrint::LoadTabsFromDevMode(printer);
    if (std::ranges::none_of(all, [](const TabRecord& tab) { return tab.wPage == FIRST_PAGE.dwPageNumber; })) return;
    CTabPrint tabs(printer.GetMainPrivateData(), &printer);
    RenderedPage page(printer);
    // Both calls get the same page, whose paths are read only after the second one.
    tabs.RenderTabs(0, nullptr, &page, 1, {}, 0, &FIRST_PAGE, 0);
    tabs.RenderTabs(0, page.GetDevice(), &page, 2, {}, 0, nullptr, 0);
    POINT corner;
    printer.GetImageableOrigin(&corner, 0);
    // Paths and their clips count from the corner of the printable area, so both are moved by it.
    for (const FilledPath& path : page.GetPaths())
        picture.FillWithin(path.figures, path.color, {.x = double(corner.x), .y = double(corner.y)}, path.clip);
}

}   // namespace

// The tab goes first, because SetTab overwrites the settings with the driver's result. The
// watermark is then written last and stands as given.
void SetPageTexts(PrinterDriver& driver, DeviceMode& settings, const PageTexts& texts) {
    if (!texts.tab.empty()) SetTab(driver, settings, texts);
    if (!texts.watermark.empty()) SetWatermark(*settings, texts.watermark);
}

void DrawPage(PrinterDriver& driver, const PrintedJob& job, const std::string& pngFile) {
    CPrinterData printer;
    OpenWithSettings(printer, driver, job.settings);
    SIZE paper;
    if (!printer.GetPhysicalPageSize(&paper, 0)) throw std::runtime_error("The driver doesn't know the size of the paper.");
    // Read from the driver's object, not from the job, so that the picture follows the settings
    // that the driver has in force.
    const DEVMODEW& settings = *printer.GetDevModeW();
    const LONG dotsPerInch = settings.dmPrintQuality;
    PagePicture picture(paper, dotsPerInch, settings.dmColor == DMCOLOR_MONOCHROME ? PagePicture::Inks::BLACK : PagePicture::Inks::COLOUR);
    // What is drawn later covers what is there, so the tab lies over the watermark.
    DrawWatermark(picture, printer, job.watermark, dotsPerInch);
    DrawTab(picture, printer);
    picture.Save(pngFile);
}
