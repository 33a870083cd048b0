/*
 * Maps covers, page inserts, chapter inserts and transparency interleaving to ticket words, and
 * the pages and sheet origins that go with them to ticket texts. The features are plain keyword
 * tables, but the parameters need code in both directions, so two macros build pairs of a getter
 * and a setter around members of PD_MAIN. A page list is formatted and parsed within the range the
 * front cover leaves free. An origin is one name that may mean a paper source or a media type, and
 * the setter keeps exactly one of the two selected.
 */
#include <cstring>
#include "modeldata/ModelTests.h"
#include "printticket/provider/PageList.h"
#include "printticket/provider/PaperSources.h"
#include "printticket/provider/TicketRows.h"
#include "settings/ExtraSheetFields.h"

namespace {

using namespace setting;

// The values are sets of flags. A printed cover always includes BLANK_SHEET, so a print flag
// without the sheet has no word here.
constexpr TicketKeyword COVERS[] = {
    {NO_SHEET, Psk(u"NoCover")},
    {BLANK_SHEET, Psk(u"BlankCover")},
    {BLANK_SHEET | PRINT_FRONT, Psk(u"PrintFront")},
    {BLANK_SHEET | PRINT_BACK, Psk(u"PrintBack")},
    {BLANK_SHEET | PRINT_FRONT | PRINT_BACK, Psk(u"PrintBoth")},
};
// The second strings must match the names of rows in PARAMETERS. The blank and the printed inserts
// share this list, as each of them needs pages and a medium.
constexpr OptionParameter INSERTED[] = {{Priv(u"SpecificPages"), u"JobPageInsertPageDescription"},
                                        {Priv(u"PageInsertMedia"), u"JobPageInsertMedia"}};
// Uses the same flags as COVERS, but the words are private ones with strings of their own.
// NoPageInsert names no parameters, since without a sheet there is neither a page nor a medium to
// tell.
constexpr TicketKeyword PAGE_INSERTS[] = {
    {NO_SHEET, Priv(u"NoPageInsert"), {562}},
    {BLANK_SHEET, Priv(u"BlankPageInsert"), {505}, nullptr, INSERTED},
    {BLANK_SHEET | PRINT_FRONT, Priv(u"PrintFront"), {518}, nullptr, INSERTED},
    {BLANK_SHEET | PRINT_BACK, Priv(u"PrintBack"), {517}, nullptr, INSERTED},
    {BLANK_SHEET | PRINT_FRONT | PRINT_BACK, Priv(u"PrintBoth"), {502}, nullptr, INSERTED},
};
constexpr OptionParameter AT_CHAPTERS[] = {{Priv(u"SpecificPages"), u"JobChapterPageInsertPageDescription"}};
// A chapter insert is a mere switch, 0 or 1, unlike the flags above. Its only parameter is the
// list of pages; no medium goes with it.
constexpr TicketKeyword CHAPTERS[] = {{0, Priv(u"NoChapterPageInsert"), {562}}, {1, Priv(u"PrintFront"), {561}, nullptr, AT_CHAPTERS}};
constexpr OptionParameter INTERLEAVED[] = {{Priv(u"TransparencyInterleavingMedia"), u"JobTransparencyInterleavingMedia"}};
// Backing sheets can be blank or printed on the front. A value with PRINT_BACK matches no entry.
constexpr TicketKeyword INTERLEAVINGS[] = {{NO_SHEET, Priv(u"NoInterleaving"), {562}},
                                           {BLANK_SHEET, Priv(u"BlankInterleaving"), {509}, nullptr, INTERLEAVED},
                                           {BLANK_SHEET | PRINT_FRONT, Priv(u"PrintBacking"), {510}, nullptr, INTERLEAVED}};

// ---- which pages -------------------------------------------------------------------------------------------------------------
// The first page has nothing before it, and what is printed on both sides of the front cover are pages, too.
PageRange GetAllowedPages(const Settings& settings, WORD wLast) {
    const PD_MAIN_CoverPrint print = settings.pMain->CoverPrint;
    // With both sides of the front cover printed, pages 1 and 2 lie on the cover and the first
    // page allowed is 3. With one side or none it is 2. The cast is needed because braces do not
    // allow narrowing the int of the conditional to WORD.
    return {static_cast<WORD>(print.bFrontOutside && print.bFrontInside ? 3 : 2), wLast};
}
// A macro, because the member's name and array size must be pasted into both lambdas. Both work on
// a local copy of the array. The setter starts from zeros, so a shorter list ends in zeros, and a
// text that can't be parsed clears the stored list and returns false. The array size goes to
// ParsePageList as the limit; the copy relies on the result being no longer than that.
#define PAGE_LIST(member, lastPage)                                                                             \
    SettingText {                                                                                               \
        [](const Settings& settings) {                                                                          \
            WORD pages[std::size(PD_MAIN{}.member)];                                                            \
            std::memcpy(pages, settings.pMain->member, sizeof pages);                                           \
            return FormatPageList(pages, GetAllowedPages(settings, lastPage));                                  \
        },                                                                                                      \
            [](const Settings& settings, const std::u16string& text) {                                          \
                WORD pages[std::size(PD_MAIN{}.member)] = {};                                                   \
                const auto parsed = ParsePageList(text, GetAllowedPages(settings, lastPage), std::size(pages)); \
                if (parsed) std::ranges::copy(*parsed, pages);                                                  \
                std::memcpy(settings.pMain->member, pages, sizeof pages);                                       \
                return parsed.has_value();                                                                      \
            }                                                                                                   \
    }

// ---- where the sheets come from: one of two words counts, that of the source or that of the media type ------------------------
struct SheetOrigin {
    // Tells how to read wId: as the ID of a paper source if true, as that of a media type if
    // false. The two kinds of ID must not be mixed.
    bool bSource;
    WORD wId;
};
std::u16string GetOriginText(const Settings& settings, SheetOrigin origin) {
    if (origin.bSource) {   // a source that nobody knows may not become "AutoSelect", which means nothing here
        // The first cassette stands in for an unknown source, the same choice that FindOrigin
        // makes for a model without media types.
        const WORD wSource = FindByValue(INPUT_BIN_KEYWORDS, origin.wId) ? origin.wId : WORD{SOURCE_CASSETTE1};
        return GetInputBinKeyword(wSource, settings.pModel).szLocal;
    }
    return GetMediaTypeKeyword(origin.wId, settings.pModel, settings.pSetup).szLocal;
}

// Tickets give the keyword alone. Extra sheets can't come from just anywhere.
SheetOrigin FindOrigin(const Settings& settings, const std::u16string& text, WORD wFormerSource) {
    // Compares local names only, as no namespace comes with the text. The result points into the
    // keyword table, not to a copy, and is null if nothing fits.
    const auto find = [&](std::span<const TicketKeyword> keywords) -> const TicketKeyword* {
        const auto it = std::ranges::find_if(keywords, [&](const TicketKeyword& keyword) { return text == keyword.name.szLocal; });
        // Rejects these two words even if the table contains them, so that the search goes on to
        // the fallbacks below.
        const bool bDefinite = text != u"AutoSelect" && text != u"Unknown";
        return it != keywords.end() && bDefinite ? &*it : nullptr;
    };
    // Sources are searched before media types, so a name that stood in both tables would mean the
    // source.
    if (const TicketKeyword* pSource = find(INPUT_BIN_KEYWORDS))
        return {true, static_cast<WORD>(GetPaperSourceID(settings, pSource->name, wFormerSource))};
    if (const TicketKeyword* pMediaType = find(MEDIA_TYPE_KEYWORDS)) return {false, static_cast<WORD>(pMediaType->lValue)};
    // Without media types a fallback to one would mean nothing, so the first cassette is taken. A
    // null model skips this step and goes on to the media type.
    if (settings.pModel && !settings.pModel->Flags1.MediaTypesPresent) return {true, SOURCE_CASSETTE1};
    const WORD wFallback = GetFallbackMediaType(settings.pModel, settings.pSetup);
    // Only two results are possible: an unspecified fallback is kept, while every other one,
    // whatever the medium, becomes plain paper.
    return {false, wFallback == MEDIA_UNSPECIFIED ? wFallback : WORD{MEDIA_PLAIN}};
}
// The getter prefers a selected source, then a selected media type, then plain paper. The setter
// selects one and deselects the other, whose old ID stays stored but no longer counts. It always
// returns true, as FindOrigin finds an answer for every text. The arguments replace the words
// source and mediaType wherever they stand alone in the body, so no local variable may be given
// these names.
#define SHEET_ORIGIN(source, mediaType)                                                                                               \
    SettingText {                                                                                                                     \
        [](const Settings& settings) {                                                                                                \
            const PD_MAIN& main = *settings.pMain;                                                                                    \
            const WORD wMediaType = main.mediaType.bSelected ? WORD{main.mediaType.wId} : WORD{MEDIA_PLAIN};                          \
            return GetOriginText(settings, {main.source.bSelected != 0, main.source.bSelected ? WORD{main.source.wId} : wMediaType}); \
        },                                                                                                                            \
            [](const Settings& settings, const std::u16string& text) {                                                                \
                PD_MAIN& main = *settings.pMain;                                                                                      \
                const WORD wFormerSource = main.source.bSelected ? WORD{main.source.wId} : WORD{SOURCE_AUTO};                         \
                const SheetOrigin origin = FindOrigin(settings, text, wFormerSource);                                                 \
                main.source.bSelected = origin.bSource;                                                                               \
                main.mediaType.bSelected = !origin.bSource;                                                                           \
                if (origin.bSource)                                                                                                   \
                    main.source.wId = origin.wId;                                                                                     \
                else                                                                                                                  \
                    main.mediaType.wId = origin.wId;                                                                                  \
                return true;                                                                                                          \
            }                                                                                                                         \
    }
constexpr SettingText FRONT_COVER_ORIGIN = SHEET_ORIGIN(CoverSource, CoverMediaType);
constexpr SettingText OWN_BACK_COVER_ORIGIN = SHEET_ORIGIN(BackCoverSource, BackCoverMediaType);
// Only late models have separate fields for the back cover. On the others both covers share the
// front cover's fields, so setting the origin of the back cover changes that of the front cover,
// too.
const SettingText& GetBackCoverOrigin(const Settings& settings) {
    return IsLateModel(settings.pModel) ? OWN_BACK_COVER_ORIGIN : FRONT_COVER_ORIGIN;
}
// The tables are constant but the model is known only at run time, so the choice between the two
// pairs is made anew at each call.
constexpr SettingText BACK_COVER_ORIGIN = {
    [](const Settings& settings) { return GetBackCoverOrigin(settings).get(settings); },
    [](const Settings& settings, const std::u16string& text) { return GetBackCoverOrigin(settings).set(settings, text); }};

// ---- rows --------------------------------------------------------------------------------------------------------------------
constexpr TicketRow Cover(const WCHAR* szName, SettingField field) {
    return {.name = Psk(szName), .words = COVERS, .field = field, .bResets = true};
}
// The field holds nothing but the condition HasMain, as the text functions do the whole transfer.
// They follow pMain without a test of their own, so the condition must stay.
constexpr TicketRow SheetText(XmlName name, SettingText text, SettingCondition isWritten) {
    return {.name = name, .type = XSD_STRING, .field = {HasMain}, .text = text, .isWritten = isWritten};
}

// The texts are as long as the lists of the settings can get.
constexpr TicketRow TextOf(const WCHAR* szFeature, const WCHAR* szName, SettingText text, SettingCondition isWritten,
                           const WCHAR* szDefault, const WCHAR* szLongest) {
    TicketRow row = SheetText(Priv(szName), text, isWritten);
    row.isOffered = Always;
    row.feature = Priv(szFeature);
    row.range = {szDefault, u"1", szLongest};
    return row;
}

// Each cover setting appears under a job name and a document name. Both rows use the same field,
// so they are two ways to say one thing, not two settings.
constexpr TicketRow FEATURES[] = {
    Cover(u"JobPrimaryCoverFront", FRONT_COVER),
    Cover(u"JobPrimaryCoverBack", BACK_COVER),
    Cover(u"DocumentCoverFront", FRONT_COVER),
    Cover(u"DocumentCoverBack", BACK_COVER),
    {.name = Priv(u"JobPageInsert"), .words = PAGE_INSERTS, .field = PAGE_INSERT, .bResets = true, .isOffered = Always, .wStringID = 505},
    {.name = Priv(u"JobChapterPageInsert"),
     .words = CHAPTERS,
     .field = MAIN_FIELD(ChapterInsert.bChapterInsert),
     .bResets = true,
     .isOffered = Always,
     .wStringID = 61334},
    {.name = Priv(u"JobTransparencyInterleaving"),
     .words = INTERLEAVINGS,
     .field = INTERLEAVING,
     .bResets = true,
     .bMarkedByRules = true,
     .isOffered = [](const Settings& settings) { return settings.pModel->Flags1.MediaTypesPresent != 0; },
     .wStringID = 509},
};

// Page inserts may use the full range of a WORD, chapter inserts only pages up to 999. The longest
// texts follow from this: 299 characters hold 50 numbers of five digits with 49 separators, 250 +
// 49, and 399 hold 100 numbers of three digits with 99 separators, 300 + 99. A new last page with
// more digits needs a new length.
constexpr TicketRow PARAMETERS[] = {
    SheetText(Psk(u"JobPrimaryCoverFrontSource"), FRONT_COVER_ORIGIN, HasFrontCover),
    SheetText(Psk(u"JobPrimaryCoverBackSource"), BACK_COVER_ORIGIN, HasBackCover),
    SheetText(Psk(u"DocumentCoverFrontSource"), FRONT_COVER_ORIGIN, HasFrontCover),
    SheetText(Psk(u"DocumentCoverBackSource"), BACK_COVER_ORIGIN, HasBackCover),
    TextOf(u"JobPageInsert", u"JobPageInsertPageDescription", PAGE_LIST(wPageInsertPages, 65535), InsertsPages, u"0", u"299"),
    TextOf(u"JobPageInsert", u"JobPageInsertMedia", SHEET_ORIGIN(PageInsertSource, PageInsertMediaType), InsertsPages, u"Plain", u"40"),
    TextOf(u"JobChapterPageInsert", u"JobChapterPageInsertPageDescription", PAGE_LIST(wChapterPages, 999), InsertsChapters, u"0", u"399"),
    TextOf(u"JobTransparencyInterleaving", u"JobTransparencyInterleavingMedia", SHEET_ORIGIN(InterleavingSource, InterleavingMediaType),
           InsertsBacking, u"Plain", u"40"),
};

}   // namespace

// FEATURES and PARAMETERS are names that the other row sets use as well. The unnamed namespace
// keeps them apart, and only this set is visible outside.
constinit const TicketRowSet COVER_ROWS = {FEATURES, PARAMETERS};
