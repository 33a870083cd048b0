/*
 * Describes the pages of the document and device sheets as data: each page has a function that
 * turns the current settings into rows, and a row joins a label with a field and, where needed, a
 * list of choices or a range. GetSheetPages hands out the fixed table. Rows are picked when a
 * page's function runs, texts and model records are read when a row's choices are asked for, and
 * values pass through the field's get and set. Some fields wrap others so that one choice on the
 * sheet can stand for several stored settings.
 */
#include "SheetRows.h"
#include <algorithm>
#include <utility>
#include "SheetTexts.h"
#include "api/ModelIds.h"
#include "modeldata/ModelLookup.h"
#include "settings/ColorFields.h"
#include "settings/ColorRules.h"
#include "settings/Copies.h"
#include "settings/DeviceOptions.h"
#include "settings/FinishingFields.h"
#include "settings/LayoutFields.h"
#include "settings/PagesPerSheet.h"
#include "settings/PaperSourceField.h"

namespace {

using Choices = std::vector<Choice>;

// ---- choices that every printer has ------------------------------------------------------------------------------------------
struct NumberedText {
    LONG lValue;
    WORD wText;
};
// The table is a template argument, so each one gets its own function with the plain signature
// that getChoices takes. Tables must therefore be constants with static storage.
template<const auto& TEXTS>
Choices GetTexts(const Settings& settings) {
    Choices choices;
    for (const auto& [lValue, wText] : TEXTS) choices.push_back({lValue, GetPlainText(*settings.pPrinterData, wText)});
    return choices;
}
constexpr NumberedText ORIENTATIONS[] = {{DMORIENT_PORTRAIT, TEXT_PORTRAIT}, {DMORIENT_LANDSCAPE, TEXT_LANDSCAPE}};
constexpr NumberedText BOTH_SIDES[] = {{DMDUP_SIMPLEX, TEXT_OFF}, {DMDUP_VERTICAL, TEXT_LONG_EDGE}, {DMDUP_HORIZONTAL, TEXT_SHORT_EDGE}};
constexpr NumberedText COLORS[] = {{DMCOLOR_COLOR, TEXT_COLOR}, {DMCOLOR_MONOCHROME, TEXT_BLACK_AND_WHITE}};
// STAPLE_DUAL stands for two staples at whichever edge; STAPLES_IN_SHEET reads all dual values
// back as this one.
constexpr NumberedText STAPLES[] = {
    {0, TEXT_OFF}, {STAPLE_TOP_LEFT, TEXT_STAPLE_TOP_LEFT}, {STAPLE_TOP_RIGHT, TEXT_STAPLE_TOP_RIGHT}, {STAPLE_DUAL, TEXT_TWO_STAPLES}};
constexpr NumberedText STAPLES_BELOW[] = {{STAPLE_BOTTOM_LEFT, TEXT_STAPLE_BOTTOM_LEFT}, {STAPLE_BOTTOM_RIGHT, TEXT_STAPLE_BOTTOM_RIGHT}};
constexpr NumberedText STITCHES[] = {{STAPLE_SADDLE, TEXT_STAPLES_IN_FOLD}};
// The values are the numbers of holes themselves, and zero is also what turns punching off in
// HOLES_IN_SHEET.
constexpr NumberedText HOLES[] = {{0, TEXT_OFF}, {2, TEXT_TWO_HOLES}, {3, TEXT_THREE_HOLES}, {4, TEXT_FOUR_HOLES}};
constexpr NumberedText SEPARATIONS[] = {{setting::SEPARATION_OFF, TEXT_OFF},
                                        {setting::SEPARATION_OFFSET, TEXT_SEPARATION_OFFSET},
                                        {setting::SEPARATION_ROTATE, TEXT_SEPARATION_ROTATED}};

// Only sheets that are bound at an edge have staples below. Booklets can't be chosen here, but may be in force.
Choices GetStapleChoices(const Settings& settings) {
    Choices choices = GetTexts<STAPLES>(settings);
    const auto add = [&](Choices others) { std::ranges::move(others, std::back_inserter(choices)); };
    if (HasBoundEdge(settings)) add(GetTexts<STAPLES_BELOW>(settings));
    if (GetStaples(settings) == STAPLE_SADDLE) add(GetTexts<STITCHES>(settings));
    return choices;
}

// ---- choices that the model names ----------------------------------------------------------------------------------------------
template<class Record>
Choices GetRecords(const Settings& settings) {
    // One choice for each record that can be read, in the model's order, with the record's id as
    // its value. GetMediaTypes and GetOutputBins count on this order when they treat a place in
    // the list as a record's position.
    Choices choices;
    const DWORD dwCount = settings.pPrinterData->GetModelRecordCount(KIND_OF<Record>);
    for (DWORD n = 0; n < dwCount; ++n)
        if (const Record* pRecord = GetRecord<Record>(*settings.pPrinterData, n))
            choices.push_back({pRecord->ValueID, GetPlainText(*settings.pPrinterData, pRecord->StringID)});
    return choices;
}

bool TakesCustomPaper(const Settings& settings) { return settings.pModel->Flags1.Custom_Paper_Size_Support; }

// A size that is stored under a name can't be chosen here, but may be the one in force.
Choices GetPapers(const Settings& settings) {
    Choices choices = GetRecords<MD_PAPERSIZE>(settings);
    if (TakesCustomPaper(settings)) choices.push_back({PAPER_CUSTOM, GetPlainText(*settings.pPrinterData, TEXT_CUSTOM_PAPER)});
    // Compared by id with all that is listed so far, custom paper included, so the paper in force
    // is never added twice.
    const LONG lPaper = settings.pDevMode->dmPaperSize;
    if (std::ranges::find(choices, lPaper, &Choice::lValue) == choices.end())
        choices.push_back({lPaper, GetPaperName(*settings.pPrinterData, GetDocumentPaper(settings))});
    return choices;
}

// Begins with the model's names and replaces those for which the printer data has a text of its
// own. A failed call or an empty text leaves the model's name.
Choices GetMediaTypes(const Settings& settings) {
    Choices choices = GetRecords<MD_MEDIATYPE>(settings);
    for (DWORD n = 0; n < choices.size(); ++n) {   // persons may have named some
        WCHAR szText[64] = {};
        const auto* pRecord = GetRecord<MD_MEDIATYPE>(*settings.pPrinterData, n);
        if (pRecord && settings.pPrinterData->GetMediaTypeString(pRecord->StringID, szText, std::size(szText)) && szText[0])
            choices[n].text = szText;
    }
    return choices;
}

// The setting behind this row, wOutputBinIndex, holds a position and not an id, so the values are
// replaced: the third bin gets 2.
Choices GetOutputBins(const Settings& settings) {
    Choices choices = GetRecords<MD_OUTPUTBIN>(settings);
    for (DWORD n = 0; n < choices.size(); ++n) choices[n].lValue = static_cast<LONG>(n);
    return choices;
}

// Records may share their horizontal resolution and differ in something else. Only the first of
// them becomes a choice, since the value alone must tell choices apart.
Choices GetResolutions(const Settings& settings) {
    Choices choices;
    const DWORD dwCount = settings.pPrinterData->GetModelRecordCount(MD_KIND_RESOLUTION);
    for (DWORD n = 0; n < dwCount; ++n) {
        const auto* pRecord = GetRecord<MD_RESOLUTION>(*settings.pPrinterData, n);
        if (!pRecord || std::ranges::find(choices, LONG{pRecord->ResolutionX}, &Choice::lValue) != choices.end()) continue;
        // Ten digits, the unit with its space and the closing null take 15 characters at most.
        WCHAR szText[16];
        FormatW(szText, std::size(szText), u"%u dpi", DWORD{pRecord->ResolutionX});
        choices.push_back({pRecord->ResolutionX, szText});
    }
    return choices;
}

// Tries each number up to 25 and keeps those that IsPagesPerSheet accepts, so the rule for valid
// numbers stays in one place. The settings play no part; the parameter is there for the signature.
Choices GetPagesPerSheet(const Settings&) {
    constexpr DWORD MOST = 25;
    Choices choices;
    for (DWORD dwPages = 1; dwPages <= MOST; ++dwPages) {
        WCHAR szText[8];
        FormatW(szText, std::size(szText), u"%u", dwPages);
        if (IsPagesPerSheet(dwPages)) choices.push_back({static_cast<LONG>(dwPages), szText});
    }
    return choices;
}

// ---- what is offered -----------------------------------------------------------------------------------------------------------
bool HasMediaTypes(const Settings& settings) { return settings.pModel->Flags1.MediaTypesPresent; }
// A single bin leaves nothing to choose.
bool HasOutputBins(const Settings& settings) { return settings.pPrinterData->GetModelRecordCount(MD_KIND_OUTPUTBIN) > 1; }
bool HasPunchUnit(const Settings& settings) { return settings.pModel->Flags1.Punch; }
bool HasSeparation(const Settings& settings) { return HasOffsetBin(settings) || HasRotateBin(settings); }

// ---- numbers --------------------------------------------------------------------------------------------------------------------
NumberRange GetCopiesRange(const Settings& settings) { return {1, GetMostCopies(*settings.pModel)}; }

// Of papers, in millimetres; the first source is the automatic one, which takes what any of the others does.
constexpr LONG TENTHS = 10;
// The range is rounded inwards, so that every whole millimetre in it fits: a least width of 905
// tenths becomes 91, and a greatest of 4318 becomes 431. Width and length differ only in the two
// members given.
template<WORD MD_PAPERSOURCE::*LEAST, WORD MD_PAPERSOURCE::*MOST>
NumberRange GetPaperRange(const Settings& settings) {
    const auto* pSource = GetRecord<MD_PAPERSOURCE>(*settings.pPrinterData, 0);
    // Without a source the range shrinks to the single value 1.
    if (!pSource) return {1, 1};
    return {static_cast<WORD>((pSource->*LEAST + TENTHS - 1) / TENTHS), static_cast<WORD>(pSource->*MOST / TENTHS)};
}

// ---- fields --------------------------------------------------------------------------------------------------------------------
// A custom paper starts with the size of the one before.
void TakeShownSize(const Settings& settings) {
    // Prefers the device mode that is on display, when there is one, over the one being changed.
    const SIZE shown = GetDocumentPaper({settings.pPrinterData, settings.pShown ? settings.pShown : settings.pDevMode}).size;
    settings.pDevMode->dmPaperWidth = static_cast<SHORT>(shown.cx);
    settings.pDevMode->dmPaperLength = static_cast<SHORT>(shown.cy);
}
constexpr SettingField PAPER_SIZE = {HasDevMode, [](const Settings& settings) -> double { return settings.pDevMode->dmPaperSize; },
                                     [](const Settings& settings, double value) {
                                         // The size must be taken before the paper changes. When
                                         // pShown isn't set it is read from this same device mode,
                                         // which would otherwise already say custom.
                                         if (ToMember<SHORT>(value) == PAPER_CUSTOM) TakeShownSize(settings);
                                         settings.pDevMode->dmPaperSize = ToMember<SHORT>(value);
                                     }};

// Width and length can be set only while a custom paper is in force; for other papers Choose turns
// them down.
bool HasCustomPaper(const Settings& settings) { return HasMain(settings) && settings.pDevMode->dmPaperSize == PAPER_CUSTOM; }

// Converts between the tenths of a millimetre in the device mode and the whole ones on the sheet.
// Reading rounds to the nearest: 2159 shows as 216, and setting 216 stores 2160.
template<LONG SIZE::*SIDE, SHORT DEVMODEW::*MEMBER>
constexpr SettingField PAPER_SIDE = {
    HasCustomPaper, [](const Settings& settings) -> double { return (GetDocumentPaper(settings).size.*SIDE + TENTHS / 2) / TENTHS; },
    [](const Settings& settings, double value) { settings.pDevMode->*MEMBER = ToMember<SHORT>(value * TENTHS); }};

// One page on each side makes no booklet.
constexpr SettingField PAGES_PER_SHEET = {HasMain, [](const Settings& settings) -> double { return settings.pMain->wPagesPerSheet; },
                                          [](const Settings& settings, double value) {
                                              SetPagesPerSheet(*settings.pMain, ToMember<WORD>(value));
                                              if (value == 1) EndBooklet(*settings.pMain);
                                          }};

// Named on its own so that PAGE_FRAME can borrow its get and set under a stricter condition.
constexpr SettingField FRAME = MAIN_FIELD(Nup.bBorder);
// A frame needs at least two pages on the sheet, so with one page the field doesn't exist.
constexpr SettingField PAGE_FRAME = {[](const Settings& settings) { return HasMain(settings) && settings.pMain->wPagesPerSheet > 1; },
                                     FRAME.get, FRAME.set};

// Two staples follow the bound edge, whichever it is.
constexpr SettingField STAPLES_IN_SHEET = {setting::STAPLES.exists,
                                           [](const Settings& settings) -> double {
                                               // Folding the dual values into one also matters
                                               // after a change. When the rules turn STAPLE_DUAL
                                               // into a value for a certain edge, reading still
                                               // gives STAPLE_DUAL, and Choose finds that its value
                                               // was kept.
                                               const LONG lStaples = GetStaples(settings);
                                               return IsDualStaple(lStaples) ? LONG{STAPLE_DUAL} : lStaples;
                                           },
                                           setting::STAPLES.set};

constexpr SettingField HOLES_IN_SHEET = {setting::HOLE_COUNT.exists, setting::HOLE_COUNT.get, [](const Settings& settings, double value) {
                                             // One choice drives two settings, the kind of
                                             // punching and the count. Three sets PUNCH_BOUND and
                                             // then 3; zero sets PUNCH_OFF and then 0.
                                             setting::PUNCH.set(settings, value ? setting::PUNCH_BOUND : setting::PUNCH_OFF);
                                             setting::HOLE_COUNT.set(settings, value);
                                         }};

constexpr SettingField RESOLUTION = {HasDevMode, [](const Settings& settings) -> double { return settings.pDevMode->dmPrintQuality; },
                                     [](const Settings& settings, double value) {
                                         // The choices name just one number, so it goes to both
                                         // directions. Reading looks at dmPrintQuality alone.
                                         settings.pDevMode->dmPrintQuality = settings.pDevMode->dmYResolution = ToMember<SHORT>(value);
                                     }};

// On or off: the level stays the printer's.
constexpr SettingField TONER_SAVING = {setting::TONER_SAVING.exists,
                                       [](const Settings& settings) -> double { return setting::IsTonerSaved(settings); },
                                       setting::TONER_SAVING.set};

// ---- rows: label, setting, choices --------------------------------------------------------------------------------------------------
constexpr SettingRow PAPER_SIZE_ROW = {.wLabel = TEXT_PAPER_SIZE, .field = PAPER_SIZE, .getChoices = GetPapers};
// Rows with a name of their own appear on more than one page, so a change to one shows on all of
// them.
constexpr SettingRow ORIENTATION_ROW = {
    .wLabel = TEXT_ORIENTATION, .field = DEVMODE_FIELD(dmOrientation), .getChoices = GetTexts<ORIENTATIONS>};
// A number to type in has a range in place of choices; its upper end comes from the model.
constexpr SettingRow COPIES_ROW = {.wLabel = TEXT_COPIES, .field = DEVMODE_FIELD(dmCopies), .getRange = GetCopiesRange};
// Neither choices nor a range: such a row is simply on or off.
constexpr SettingRow COLLATE_ROW = {.wLabel = TEXT_COLLATE, .field = setting::COLLATE};
constexpr SettingRow BOTH_SIDES_ROW = {.wLabel = TEXT_BOTH_SIDES, .field = DEVMODE_FIELD(dmDuplex), .getChoices = GetTexts<BOTH_SIDES>};
constexpr SettingRow COLOR_ROW = {
    .wLabel = TEXT_COLOR_MODE, .field = DEVMODE_FIELD(dmColor), .getChoices = GetTexts<COLORS>, .isOffered = IsColorModel};

constexpr SettingRow GENERAL_ROWS[] = {PAPER_SIZE_ROW, ORIENTATION_ROW, BOTH_SIDES_ROW, COLOR_ROW, COPIES_ROW};

// Two conditions work together for width and length. isOffered decides from the model whether the
// rows are there at all, while the field's exists decides from the current paper whether they can
// be set.
constexpr SettingRow PAPER_ROWS[] = {
    PAPER_SIZE_ROW,
    {.wLabel = TEXT_PAPER_WIDTH,
     .field = PAPER_SIDE<&SIZE::cx, &DEVMODEW::dmPaperWidth>,
     .getRange = GetPaperRange<&MD_PAPERSOURCE::MinPageSizeWidth, &MD_PAPERSOURCE::MaxPageSizeWidth>,
     .isOffered = TakesCustomPaper},
    {.wLabel = TEXT_PAPER_LENGTH,
     .field = PAPER_SIDE<&SIZE::cy, &DEVMODEW::dmPaperLength>,
     .getRange = GetPaperRange<&MD_PAPERSOURCE::MinPageSizeLength, &MD_PAPERSOURCE::MaxPageSizeLength>,
     .isOffered = TakesCustomPaper},
    {.wLabel = TEXT_PAPER_SOURCE, .field = setting::PAPER_SOURCE, .getChoices = GetRecords<MD_PAPERSOURCE>},
    {.wLabel = TEXT_MEDIA_TYPE, .field = DEVMODE_FIELD(dmMediaType), .getChoices = GetMediaTypes, .isOffered = HasMediaTypes},
    ORIENTATION_ROW,
    COPIES_ROW,
    COLLATE_ROW,
};

// None of these rows has a condition of its own, so the page looks the same for each model. The
// frame is still bound to the number of pages through its field.
constexpr SettingRow LAYOUT_ROWS[] = {
    ORIENTATION_ROW,
    BOTH_SIDES_ROW,
    {.wLabel = TEXT_PAGES_PER_SHEET, .field = PAGES_PER_SHEET, .getChoices = GetPagesPerSheet},
    {.wLabel = TEXT_PAGE_FRAMES, .field = PAGE_FRAME},
};

// The rows for bins, staples, holes and separation depend on what the printer has; copies and
// collating remain in any case.
constexpr SettingRow OUTPUT_ROWS[] = {
    {.wLabel = TEXT_OUTPUT_BIN, .field = MAIN_FIELD(wOutputBinIndex), .getChoices = GetOutputBins, .isOffered = HasOutputBins},
    {.wLabel = TEXT_STAPLES, .field = STAPLES_IN_SHEET, .getChoices = GetStapleChoices, .isOffered = HasStapler},
    {.wLabel = TEXT_HOLES, .field = HOLES_IN_SHEET, .getChoices = GetTexts<HOLES>, .isOffered = HasPunchUnit},
    {.wLabel = TEXT_SEPARATION, .field = setting::SEPARATION, .getChoices = GetTexts<SEPARATIONS>, .isOffered = HasSeparation},
    COPIES_ROW,
    COLLATE_ROW,
};

// The resolution choices come from the model's records, while toner saving has no isOffered and so
// keeps its row in any case.
constexpr SettingRow QUALITY_ROWS[] = {
    COLOR_ROW,
    {.wLabel = TEXT_RESOLUTION, .field = RESOLUTION, .getChoices = GetResolutions},
    {.wLabel = TEXT_TONER_SAVING, .field = TONER_SAVING},
    {.wLabel = TEXT_EDGE_SMOOTHING, .field = MAIN_FIELD(PrintFlags.bEdgeSmoothing), .isOffered = HasEdgeSmoothing},
};

// A row without isOffered is always kept, and the order of the table stays. As with GetTexts, the
// table is a template argument, which gives each page a function of its own.
template<const auto& ROWS>
std::vector<SettingRow> GetOfferedRows(const Settings& settings) {
    std::vector<SettingRow> rows;
    std::ranges::copy_if(ROWS, std::back_inserter(rows), [&](const SettingRow& row) { return !row.isOffered || row.isOffered(settings); });
    return rows;
}

// ---- devices: as many rows as the model has ------------------------------------------------------------------------------------------
void InstallOption(const Settings& settings, DWORD dwOption, bool bInstalled) {
    PRINTER_SETUP& setup = *settings.pSetupToChange;
    // Built anew from the setup at each change, so it starts from what is installed at that
    // moment.
    DeviceOptions options(ReadDeviceOptions(*settings.pPrinterData), *settings.pModel, setup, DeviceOptionRules::AutoConfiguration);
    // Toggle turns a device over and knows no target state. Comparing first keeps a repeated value
    // from undoing itself.
    if (options.IsInstalled(dwOption) != bInstalled) options.Toggle(dwOption);
    // The whole mask is taken back and not just one bit, so that other devices moved by the toggle
    // come along.
    setup.dwInstalledOptions = options.GetInstalledMask();
}
// The number is a template argument because the lambdas capture nothing and couldn't learn it
// otherwise. Any value but zero installs the device.
template<DWORD OPTION>
constexpr SettingField INSTALLED = {HasSetup,
                                    [](const Settings& settings) -> double { return settings.pSetup->dwInstalledOptions >> OPTION & 1; },
                                    [](const Settings& settings, double value) { InstallOption(settings, OPTION, value != 0); }};

std::vector<SettingRow> GetDeviceRows(const Settings& settings) {
    // Makes the fields for options 0 to 31 at compile time, since a template can't be picked with
    // a number known only at run time.
    static constexpr auto FIELDS = []<DWORD... OPTIONS>(std::integer_sequence<DWORD, OPTIONS...>) {
        return std::array{INSTALLED<OPTIONS>...};
    }
    (std::make_integer_sequence<DWORD, MOST_DEVICE_OPTIONS>());
    std::vector<SettingRow> rows;
    // The index picks both the record and its field, so a row keeps its own bit even when a record
    // before it is absent and gets no row.
    for (DWORD n = 0; n < FIELDS.size(); ++n)
        if (const auto* pOption = GetRecord<MD_DEVICEOPTION>(*settings.pPrinterData, n)) rows.push_back({pOption->StringID, FIELDS[n]});
    return rows;
}

// The order here is the order in which callers of GetSheetPages see the pages. The device page
// builds its rows from records, so it has no fixed table behind it.
constexpr SheetPage PAGES[] = {
    {DOCUMENT_SHEET, TEXT_PAGE_GENERAL, GetOfferedRows<GENERAL_ROWS>, true},
    {DOCUMENT_SHEET, TEXT_PAGE_PAPER, GetOfferedRows<PAPER_ROWS>, true},
    {DOCUMENT_SHEET, TEXT_PAGE_LAYOUT, GetOfferedRows<LAYOUT_ROWS>, true},
    {DOCUMENT_SHEET, TEXT_PAGE_OUTPUT, GetOfferedRows<OUTPUT_ROWS>, true},
    {DOCUMENT_SHEET, TEXT_PAGE_QUALITY, GetOfferedRows<QUALITY_ROWS>, true},
    {DEVICE_SHEET, TEXT_PAGE_DEVICES, GetDeviceRows},
};

}   // namespace

// The table is a constant with static storage, so the span stays valid as long as the module is
// loaded.
std::span<const SheetPage> GetSheetPages() { return PAGES; }

// The buffer starts out zeroed, so a text that can't be found comes back empty. At most 400
// characters fit, with the closing null.
std::u16string GetText(CApiPrinterData& printer, WORD wText) {
    WCHAR szText[400] = {};
    printer.GetString(wText, szText, std::size(szText), nullptr, FALSE, 0);
    return szText;
}

// In labels the ampersand marks the key letter, which would be out of place in lists and names:
// "&Paper" becomes "Paper".
std::u16string GetPlainText(CApiPrinterData& printer, WORD wText) {
    std::u16string text = GetText(printer, wText);
    std::erase(text, u'&');
    return text;
}

// A paper known to the model goes by the model's text, even if it has a name as well. Next comes
// its own name, and the general text for custom paper is used only when that is empty.
std::u16string GetPaperName(CApiPrinterData& printer, const SettingPaper& paper) {
    if (paper.pOfModel) return GetPlainText(printer, paper.pOfModel->StringID);
    return paper.name.empty() ? GetPlainText(printer, TEXT_CUSTOM_PAPER) : paper.name;
}
