// Covers, inserted sheets, carbon copies and chapters.
#include "options/ExtraSheetOptions.h"
#include <algorithm>
#include "api/ModelIds.h"
#include "modeldata/ModelTests.h"
#include "options/CDriverControl.h"
#include "settings/ExtraSheetFields.h"
#include "settings/Finishing.h"

namespace {

// Stores and reports which extra sheets a job gets, in the private settings that call.main refers
// to. For covers, page inserts and sheets between transparencies a request without SHEET_ON just
// switches the feature off and leaves its details; otherwise the request is checked, its sheet
// goes through SelectSheet and job buffering is worked out again. The same bit means different
// things by option: 2 is both covers, printing on the front or printed backing. Sheets between
// transparencies exclude covers and page inserts, and ClearInsertions switches them off for other
// options.
constexpr DWORD SHEET_ON = 1, COVER_BOTH = 2, SHEET_FRONT = 2, SHEET_BACK = 4, PRINT_BACKING = 2;
constexpr DWORD BY_MEDIA_TYPE = 0, BY_SOURCE = 1;

// ---- where a sheet comes from: a pair of words, one of them selected ----------------------------------------------------------------
template<class Media, class Source>
void SelectSheet(Media& media, Source& source, DWORD dwKind, DWORD dwID) {
    // Callers let just 0 and 1 through, so exactly one of the pair is selected. A larger kind
    // would deselect both and still write the source. The word that isn't selected keeps its old
    // number, and the ID is cut to 16 bits.
    media.bSelected = dwKind == BY_MEDIA_TYPE;
    source.bSelected = dwKind == BY_SOURCE;
    (dwKind == BY_MEDIA_TYPE ? void(media.wId = static_cast<WORD>(dwID)) : void(source.wId = static_cast<WORD>(dwID)));
}
template<class Media, class Source, class Value>
void AnswerSheet(const Media& media, const Source& source, Value& value) {
    // When neither word is selected, the answer is the source.
    value.dwKind = media.bSelected ? BY_MEDIA_TYPE : BY_SOURCE;
    value.dwID = media.bSelected ? media.wId : source.wId;
}

// ---- covers ------------------------------------------------------------------------------------------------------------------------
constexpr DWORD FRONT_OUTSIDE = 4, FRONT_INSIDE = 8, BACK_OUTSIDE = 16, BACK_INSIDE = 32;

OptionResult SetCoverMode(const OptionCall& call, const EXTRA_SHEET_OPTION& value) {
    PD_MAIN& main = call.main;
    if (!(value.dwFlags & SHEET_ON)) {
        main.Cover.bCover = 0;
        return DONE;
    }
    // A booklet counts as having both covers even if the caller didn't ask for them.
    const bool bBooklet = IsBookletMade(main), bBoth = value.dwFlags & COVER_BOTH || bBooklet;
    // Printing on a back cover needs one: flags of 17 (on, back outside) are refused outside a
    // booklet, while 19 (with both covers) pass. Nothing has been written up to here.
    if (value.dwKind > BY_SOURCE || (!bBoth && value.dwFlags & (BACK_OUTSIDE | BACK_INSIDE))) return REFUSED_SILENTLY;
    SelectSheet(main.CoverMediaType, main.CoverSource, value.dwKind, value.dwID);
    // These models keep the back cover's sheet apart. The option has room for one sheet, so both
    // covers get the same.
    if (IsLateModel(&call.model)) SelectSheet(main.BackCoverMediaType, main.BackCoverSource, value.dwKind, value.dwID);
    setting::SetCovers(main, {true, bBoth});
    main.CoverPrint.bFrontOutside = (value.dwFlags & FRONT_OUTSIDE) != 0;
    main.CoverPrint.bFrontInside = (value.dwFlags & FRONT_INSIDE) != 0;
    main.CoverPrint.bBackOutside = (value.dwFlags & BACK_OUTSIDE) != 0;
    main.CoverPrint.bBackInside = (value.dwFlags & BACK_INSIDE) != 0;
    // Tells whether the second side of a cover sheet is printed. For separate sheets that is the
    // inside of the front cover or the outside of the back cover. A booklet's cover is one folded
    // sheet, where both insides share a side. So flags of 19 set it for separate covers but not
    // for a booklet.
    main.CoverPrint.bBackSidePrinted = (value.dwFlags & (FRONT_INSIDE | (bBooklet ? BACK_INSIDE : BACK_OUTSIDE))) != 0;
    RecalcJobBuffered(call.main);
    return DONE;
}

OptionResult GetCoverMode(const OptionCall& call, EXTRA_SHEET_OPTION& value) {
    const PD_MAIN& main = call.main;
    // Cleared first, so that kind and ID are 0 when there is no cover.
    value = {};
    const PD_MAIN_CoverPrint print = main.CoverPrint;
    value.dwFlags = (main.Cover.bCover ? SHEET_ON : 0) | (main.Cover.bFrontAndBackCover ? COVER_BOTH : 0) |
                    (print.bFrontOutside ? FRONT_OUTSIDE : 0) | (print.bFrontInside ? FRONT_INSIDE : 0) |
                    (print.bBackOutside ? BACK_OUTSIDE : 0) | (print.bBackInside ? BACK_INSIDE : 0);
    if (main.Cover.bCover) AnswerSheet(main.CoverMediaType, main.CoverSource, value);
    return DONE;
}

// ---- inserted sheets and chapters: before which pages -------------------------------------------------------------------------------
constexpr SIZE_T CHECKED_PAGES = 10;

// The pages stand at the beginning, each once; there is nothing to insert before the first one.
template<SIZE_T COUNT>
bool IsPageList(const WORD (&pages)[COUNT], WORD wLargest = 0xFFFF) {
    WORD list[COUNT];
    // Works on a copy, since sorting must not change the order in the caller's list.
    std::memcpy(list, &pages, sizeof list);
    // COUNT has to be at least CHECKED_PAGES, or the span would reach past the copy.
    const std::span<WORD> checked(list, CHECKED_PAGES);
    const auto pEnd = std::ranges::find(checked, 0);
    // The first zero ends the list. An empty list fails, and so does one with a gap, such as 3, 5,
    // 0, 7.
    if (pEnd == checked.begin() || std::any_of(pEnd, checked.end(), [](WORD wPage) { return wPage != 0; })) return false;
    std::sort(checked.begin(), pEnd);
    // After sorting, the first is the smallest, the last is the largest and equal pages are
    // neighbours. So 5, 3 passes, 5, 5 fails as a duplicate and 1, 4 fails because of page 1.
    return checked.front() >= 2 && *(pEnd - 1) <= wLargest && std::adjacent_find(checked.begin(), pEnd) == pEnd;
}

OptionResult SetPageInsert(const OptionCall& call, const PAGE_INSERT_OPTION& value) {
    PD_MAIN& main = call.main;
    if (!(value.dwFlags & SHEET_ON)) {
        main.PageInsert.bPageInsert = 0;
        return DONE;
    }
    if (!IsPageList(value.wPages) || value.dwKind > BY_SOURCE) return REFUSED_SILENTLY;
    SelectSheet(main.PageInsertMediaType, main.PageInsertSource, value.dwKind, value.dwID);
    main.PageInsert.bPageInsert = 1;
    main.PageInsert.bPrintFront = (value.dwFlags & SHEET_FRONT) != 0;
    // Printing on the back is marked in two places, which have to agree.
    main.PageInsert.bPrintBack = main.PageInsertMediaType.bPrintBack = (value.dwFlags & SHEET_BACK) != 0;
    // Stored in the caller's order; the sorting was done on the copy in IsPageList.
    std::memcpy(&main.wPageInsertPages, &value.wPages, sizeof value.wPages);
    RecalcJobBuffered(call.main);
    return DONE;
}

OptionResult GetPageInsert(const OptionCall& call, PAGE_INSERT_OPTION& value) {
    const PD_MAIN& main = call.main;
    const PD_MAIN_PageInsert insert = main.PageInsert;
    value = {};
    value.dwFlags = (insert.bPageInsert ? SHEET_ON : 0) | (insert.bPrintFront ? SHEET_FRONT : 0) | (insert.bPrintBack ? SHEET_BACK : 0);
    // The flags are reported even when inserting is off, but the stored sheet and pages are not.
    if (!insert.bPageInsert) return DONE;
    AnswerSheet(main.PageInsertMediaType, main.PageInsertSource, value);
    std::memcpy(&value.wPages, &main.wPageInsertPages, sizeof value.wPages);
    return DONE;
}

OptionResult SetChapterPageInsert(const OptionCall& call, const CHAPTER_OPTION& value) {
    constexpr WORD LARGEST_PAGE = 999;
    // Anything but 0 and 1 is accepted without effect.
    if (value.dwOn > 1) return DONE;
    // Chapters stop at page 999, while inserted sheets may stand before any page that fits a WORD.
    // Switching off needs no valid list and leaves the stored pages.
    if (value.dwOn && !IsPageList(value.wPages, LARGEST_PAGE)) return OPTERR_ARGUMENT;
    call.main.ChapterInsert.bChapterInsert = value.dwOn;
    if (value.dwOn) std::memcpy(&call.main.wChapterPages, &value.wPages, sizeof value.wPages);
    return DONE;
}

OptionResult GetChapterPageInsert(const OptionCall& call, CHAPTER_OPTION& value) {
    value.dwOn = call.main.ChapterInsert.bChapterInsert;
    // When chapters are off the caller's pages are left as they came; GetPageInsert clears them
    // instead.
    if (value.dwOn) std::memcpy(&value.wPages, &call.main.wChapterPages, sizeof value.wPages);
    return DONE;
}

// ---- sheets between transparencies ----------------------------------------------------------------------------------------------------
OptionResult SetOhpInsert(const OptionCall& call, const EXTRA_SHEET_OPTION& value) {
    PD_MAIN& main = call.main;
    // Counts for switching off as well: with other media the request is refused and nothing
    // changes.
    if (call.devMode.dmMediaType != MEDIA_TRANSPARENCY) return REFUSED_SILENTLY;
    if (!(value.dwFlags & SHEET_ON)) {
        main.Interleaving.bInterleaving = 0;
        return DONE;
    }
    // The sheets between can't be transparencies themselves. This can be told just by media type;
    // with a source, the ID is a source's number and isn't compared.
    if (value.dwKind > BY_SOURCE || (value.dwKind == BY_MEDIA_TYPE && value.dwID == MEDIA_TRANSPARENCY)) return REFUSED_SILENTLY;
    SelectSheet(main.InterleavingMediaType, main.InterleavingSource, value.dwKind, value.dwID);
    main.Interleaving.bInterleaving = 1;
    main.Interleaving.bPrintBacking = (value.dwFlags & PRINT_BACKING) != 0;
    main.Cover.bCover = main.PageInsert.bPageInsert = 0;
    RecalcJobBuffered(call.main);
    return DONE;
}

OptionResult GetOhpInsert(const OptionCall& call, EXTRA_SHEET_OPTION& value) {
    const PD_MAIN& main = call.main;
    value = {};
    value.dwFlags = (main.Interleaving.bInterleaving ? SHEET_ON : 0) | (main.Interleaving.bPrintBacking ? PRINT_BACKING : 0);
    // Unlike GetCoverMode this reports the sheet even while the feature is off.
    AnswerSheet(main.InterleavingMediaType, main.InterleavingSource, value);
    return DONE;
}

// ---- carbon copies: an entry for each paper source ----
constexpr DWORD MOST_COPIES = 16;

// The caller's record may end with its last entry.
OptionResult SetCarbonCopies(const OptionCall& call, const CARBON_COPY_OPTION* pValue) {
    PD_MAIN& main = call.main;
    // Bounds the copy below: a count of 20 copies 16 entries, which is what the settings are taken
    // to hold.
    const DWORD dwEntries = std::min<DWORD>(pValue->dwCount, MOST_COPIES);
    const bool bOn = pValue->dwOn & 1;
    std::memcpy(&main.CarbonCopies, &pValue->Entries, dwEntries * sizeof(CARBON_COPY_ENTRY));
    main.Tab.bCarbonCopies = bOn;
    const DWORD dwSources = std::min(call.printer.GetModelRecordCount(MD_KIND_PAPERSOURCE), MOST_COPIES);
    const std::span<CARBON_COPY_ENTRY> copies(main.CarbonCopies, dwSources);
    // Switched on without entries, the earlier ones stay in force. If none of those that belong to
    // the model's sources is in use, the first is marked, so that being on yields at least one
    // copy.
    if (bOn && !dwEntries && std::ranges::none_of(copies, [](const CARBON_COPY_ENTRY& copy) { return copy.dwUsed != 0; }))
        main.CarbonCopies[0].dwUsed = 1;
    return DONE;
}

OptionResult GetCarbonCopies(const OptionCall& call, CARBON_COPY_OPTION* pValue) {
    pValue->dwOn = call.main.Tab.bCarbonCopies != 0;
    // A count of 0 asks how many sources there are and copies no entries. A caller can so learn
    // the number first and come back with room for that many.
    if (!pValue->dwCount)
        pValue->dwCount = call.printer.GetModelRecordCount(MD_KIND_PAPERSOURCE);
    else
        std::memcpy(&pValue->Entries, &call.main.CarbonCopies, std::min<DWORD>(pValue->dwCount, MOST_COPIES) * sizeof(CARBON_COPY_ENTRY));
    return DONE;
}

constexpr OptionRow OPTIONS[] = {
    OwnOption<SetCoverMode, GetCoverMode>(8, "CoverMode"),
    OwnOption<SetPageInsert, GetPageInsert>(9, "PageInsert"),
    OwnOption<SetOhpInsert, GetOhpInsert>(10, "OhpInsert"),
    OwnOption<SetCarbonCopies, GetCarbonCopies>(11, "CarbonCopies"),
    OwnOption<SetChapterPageInsert, GetChapterPageInsert>(15, "ChapterPageInsert"),
};

}   // namespace

void ClearInsertions(const OptionCall& call) {
    call.main.Cover.bCover = call.main.PageInsert.bPageInsert = 0;
    // With other media the mark for sheets between transparencies is left as it is.
    if (call.devMode.dmMediaType == MEDIA_TRANSPARENCY) call.main.Interleaving.bInterleaving = 0;
}

std::span<const OptionRow> GetExtraSheetOptions() { return OPTIONS; }
