#include "printerdata/OldMainSettings.h"
#include <algorithm>
#include <array>
#include <cstring>
#include <initializer_list>
#include <type_traits>
#include "api/ModelIds.h"

namespace {

// ---- where the settings were ------------------------------------------------------------------------------------------------
struct MovedRange {   // of members that stayed together
    DWORD dwFirst, dwEnd;
    DWORD dwBackA, dwBackB;   // how many bytes further ahead they lay
};
constexpr DWORD NOT_THERE = ~DWORD{0};

constexpr MovedRange MOVED_RANGES[] = {
    {offsetof(PD_MAIN, dwPrintFlags), offsetof(PD_MAIN, bReserved551), 0, 0},
    {offsetof(PD_MAIN, dwColorAdjustID), offsetof(PD_MAIN, abReserved880), 200, 196},
    {offsetof(PD_MAIN, dGutter), offsetof(PD_MAIN, abReserved1040), 200, 192},
    {offsetof(PD_MAIN, wBindingEdge), offsetof(PD_MAIN, abReserved5816), 1192, 192},
    {offsetof(PD_MAIN, bCustomPaperPerUser), offsetof(PD_MAIN, dwBiFoldFlags), 1192, 194},
    {offsetof(PD_MAIN, dwBiFoldFlags), offsetof(PD_MAIN, bPrintSizeLocked), 1192, 192},
    {offsetof(PD_MAIN, bPrintSizeLocked), offsetof(PD_MAIN, nColorBalance2), NOT_THERE, 192},
};
constexpr DWORD LAYOUT_B_SIZE = std::end(MOVED_RANGES)[-1].dwEnd - std::end(MOVED_RANGES)[-1].dwBackB;

struct OldSettings {
    PD_MAIN values;   // at today's places
    DWORD dwEnd;      // today's place of the first one that the old block doesn't reach
    OldMainLayout layout;
};

OldSettings ReadOldSettings(const PD_HEADER& old, OldMainLayout layout) {
    OldSettings settings = {{}, 0, layout};
    for (const MovedRange& range : MOVED_RANGES) {
        const DWORD dwBack = layout == OldMainLayout::A ? range.dwBackA : range.dwBackB;
        if (dwBack == NOT_THERE || range.dwFirst - dwBack >= old.dwSize) break;
        const DWORD dwOldFirst = range.dwFirst - dwBack;
        const DWORD cbRange = std::min(range.dwEnd - range.dwFirst, old.dwSize - dwOldFirst);
        std::memcpy(reinterpret_cast<BYTE*>(&settings.values) + range.dwFirst, reinterpret_cast<const BYTE*>(&old) + dwOldFirst, cbRange);
        settings.dwEnd = range.dwFirst + cbRange;
    }
    return settings;
}

// ---- what is carried ----------------------------------------------------------------------------------------------------------
struct Member {
    bool (*pfnDiffers)(const PD_MAIN& left, const PD_MAIN& right);
    void (*pfnCopy)(const PD_MAIN& source, PD_MAIN& target);
};
#define MEMBER(name)                                                                               \
    Member {                                                                                       \
        [](const PD_MAIN& left, const PD_MAIN& right) -> bool { return left.name != right.name; }, \
            [](const PD_MAIN& source, PD_MAIN& target) { target.name = source.name; }              \
    }
#define END_OF(name) offsetof(PD_MAIN, name) + sizeof(PD_MAIN::name)

enum class When {
    ALWAYS,
    DIFFERENT,        // a deciding member differs
    DIFFERENT_IN_A,   // the same; always in layout B
    ON,               // the first member is set in the old block
};

struct Group {
    DWORD dwEnd;   // of the group's last member in the block
    When when;
    std::initializer_list<Member> members;
    void (*pfnCarryRest)(const PD_MAIN& old, PD_MAIN& current, OldMainLayout layout) = nullptr;
    SIZE_T nDeciding = 1;   // members, from the first one
    bool bFeedingEdgeModels = false;
};

// Of a media type and a paper source, the one that is selected decides; the other keeps its id.
template<class MediaType, class Source>
void CarrySelection(const PD_MAIN& old, PD_MAIN& current, MediaType PD_MAIN::*pMediaType, Source PD_MAIN::*pSource) {
    if ((old.*pSource).bSelected) {
        current.*pSource = old.*pSource;
        (current.*pMediaType).bSelected = 0;
    }
    if ((old.*pMediaType).bSelected) {
        (current.*pMediaType).wId = (old.*pMediaType).wId;
        (current.*pMediaType).bSelected = 1;
        (current.*pSource).bSelected = 0;
    }
}

// A list ends at its first 0; what the old block holds behind that is no page.
template<SIZE_T nPages>
void CarryPages(const void* pOldPages, void* pPages) {
    std::array<WORD, nPages> pages;
    std::memcpy(pages.data(), pOldPages, sizeof pages);
    std::fill(std::ranges::find(pages, 0), pages.end(), 0);
    std::memcpy(pPages, pages.data(), sizeof pages);
}

void CarryColorMode(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) {
    constexpr WORD KNOWN_MODES[] = {0, 2, 4, 5};
    if (std::ranges::find(KNOWN_MODES, old.Color.nColorMode) != std::end(KNOWN_MODES)) current.Color.nColorMode = old.Color.nColorMode;
}

void CarryCover(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) {
    CarrySelection(old, current, &PD_MAIN::CoverMediaType, &PD_MAIN::CoverSource);
}

void CarryBackCover(const PD_MAIN& old, PD_MAIN& current, OldMainLayout layout) {
    if (layout == OldMainLayout::A && !current.Cover.bCover) return;
    if (old.BackCoverSource.bSelected != current.BackCoverSource.bSelected)
        current.BackCoverSource.bSelected = old.BackCoverSource.bSelected;
    else
        current.BackCoverMediaType.wId = old.BackCoverMediaType.wId;
}

void CarryStoredPaper(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) {
    std::ranges::copy(old.szCustomName, current.szCustomName);
    std::ranges::copy(old.szPrintCustomName, current.szPrintCustomName);
}

// Older drivers didn't mark a print size of its own: it is one that differs from the document's paper.
void CarryPrintSize(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) {
    current.PrintSize.bPrintSizeIsPaperSize = old.wPrintSizeIndex == old.wPaperSizeIndex;
    current.bPrintSizeLocked = !current.PrintSize.bPrintSizeIsPaperSize;
    current.Chosen.wReplacedPrintSize = 0;
    if (current.PrintSize.bPrintSizeIsPaperSize || !old.wFitScale) return;
    current.PrintSize.wFitX = old.PrintSize.wFitX;
    current.PrintSize.wFitY = old.PrintSize.wFitY;
    current.wFitScale = old.wFitScale;
}

void CarryPageInsert(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) {
    CarryPages<std::extent_v<decltype(PD_MAIN::wPageInsertPages)>>(old.wPageInsertPages, current.wPageInsertPages);
    CarrySelection(old, current, &PD_MAIN::PageInsertMediaType, &PD_MAIN::PageInsertSource);
}

void CarryInterleaving(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) {
    CarrySelection(old, current, &PD_MAIN::InterleavingMediaType, &PD_MAIN::InterleavingSource);
}

void CarryChapterPages(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) {
    CarryPages<std::extent_v<decltype(PD_MAIN::wChapterPages)>>(old.wChapterPages, current.wChapterPages);
}

void CarryTabSettings(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) {
    TabSettings tab = old.Tab;
    const TabSettings& kept = current.Tab;
    if (!tab.szFaceName[0]) std::memcpy(tab.szFaceName, kept.szFaceName, sizeof tab.szFaceName);
    tab.szFaceName[sizeof tab.szFaceName - 1] = 0;
    std::memcpy(tab.abReserved153, kept.abReserved153, sizeof tab.abReserved153);
    if (!tab.dwTabKind) tab.dwTabKind = kept.dwTabKind;
    tab.bCarbonCopies = kept.bCarbonCopies;   // a group of its own
    std::memcpy(tab.abReserved165, kept.abReserved165, sizeof tab.abReserved165);
    current.Tab = tab;
}

void CarryCarbonCopies(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) { std::ranges::copy(old.CarbonCopies, current.CarbonCopies); }

template<class Text>
constexpr SIZE_T LAST_UNIT = std::extent_v<Text> - 1;

void CarrySecondCopies(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) {
    if (!old.bSecondCarbonCopy || current.bSecondCarbonCopy == old.bSecondCarbonCopy) return;
    current.bSecondCarbonCopy = old.bSecondCarbonCopy;
    current.bSecondCarbonCopyFlag = old.bSecondCarbonCopyFlag;
    current.dwSecondCopyCount = std::min<DWORD>(old.dwSecondCopyCount, std::size(current.SecondCopies));
    std::memcpy(current.wszSecondCopyText, old.wszSecondCopyText, sizeof current.wszSecondCopyText);
    current.wszSecondCopyText[LAST_UNIT<decltype(current.wszSecondCopyText)>] = 0;
    for (DWORD i = 0; i < current.dwSecondCopyCount; ++i) {
        current.SecondCopies[i] = old.SecondCopies[i];
        current.SecondCopies[i].wszName[LAST_UNIT<decltype(SECOND_COPY_ENTRY::wszName)>] = 0;
    }
}

void CarryFullBleed(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) {
    constexpr WORD LAST_MODE = 2;
    if (!old.FullBleed.bFullBleed || current.FullBleed.bFullBleed) return;
    current.FullBleed.bFullBleed = 1;
    current.FullBleed.nCarried = old.FullBleed.nCarried;
    if (old.FullBleed.nMode <= LAST_MODE) current.FullBleed.nMode = old.FullBleed.nMode;
}

void CarryMailbox(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) {
    if (!old.Mailbox.bMailboxBin) return;
    current.Mailbox.bMailboxOn = old.Mailbox.bMailboxOn;
    current.Mailbox.wNumber = old.Mailbox.wNumber;
}

void CarryStaple(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) {
    if (!old.Staple.bAllowed) return;
    current.Staple.bOn = old.Staple.bOn;
    if (old.Staple.nPosition >= STAPLE_SADDLE && old.Staple.nPosition <= STAPLE_BOTTOM_RIGHT)
        current.Staple.nPosition = old.Staple.nPosition;
    current.StapleCount.nCount = old.StapleCount.nCount;
}

void CarryBindingEdge(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) {
    if (old.Binding.nEdge > EDGE_MIXED) return;
    current.Binding.nEdge = old.Binding.nEdge;
    if (old.Binding.nEdge != EDGE_MIXED) return;
    current.Binding.nShortLandscape = old.Binding.nShortLandscape;
    current.BindingLong.nLongPortrait = old.BindingLong.nLongPortrait;
    current.BindingLong.nLongLandscape = old.BindingLong.nLongLandscape;
}

void CarryZoom(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) {
    constexpr WORD LEAST_ZOOM = 20, MOST_ZOOM = 500;
    if (old.wPrintSizeScale >= LEAST_ZOOM && old.wPrintSizeScale <= MOST_ZOOM) current.wPrintSizeScale = old.wPrintSizeScale;
}

void CarryJobName(const PD_MAIN& old, PD_MAIN& current, OldMainLayout) {
    if (!old.JobName.bCustomJobName) return;
    current.JobName.bCustomJobName = 1;
    std::ranges::copy(old.szCustomJobName, current.szCustomJobName);
    current.szCustomJobName[LAST_UNIT<decltype(current.szCustomJobName)>] = 0;
}

constexpr Group GROUPS[] = {
    // The other bits of these words follow from the rest of the settings.
    {END_OF(dwPrintFlags),
     When::ALWAYS,
     {MEMBER(PrintFlags.bCollate), MEMBER(PrintFlags.bReversePageOrder), MEMBER(PrintFlags.bEdgeSmoothing), MEMBER(PrintFlags.nTonerlite)}},
    {END_OF(wColorModeFlags), When::ALWAYS, {MEMBER(ColorOptions.bGloss)}},
    {END_OF(szCustomJobName), When::ALWAYS, {}, CarryJobName},
    {END_OF(wPrintSizeScale), When::ALWAYS, {}, CarryZoom},
    {END_OF(wColorMode), When::ALWAYS, {}, CarryColorMode},
    {END_OF(dwCoverPrintFlags),
     When::DIFFERENT,
     {MEMBER(Cover.bCover), MEMBER(Cover.bFrontCoverOnly), MEMBER(Cover.bFrontAndBackCover), MEMBER(CoverPrint.bFrontOutside),
      MEMBER(CoverPrint.bFrontInside), MEMBER(CoverPrint.bBackOutside), MEMBER(CoverPrint.bBackInside)},
     CarryCover},
    {END_OF(wBackCoverSource), When::ALWAYS, {}, CarryBackCover},
    {END_OF(wColorCorrectStyle), When::ALWAYS, {MEMBER(wColorCorrectStyle)}},
    {END_OF(dwColorAdjustID), When::ALWAYS, {MEMBER(dwColorAdjustID)}},
    {END_OF(dwBiFoldFlags), When::DIFFERENT, {MEMBER(Fold2.bZFold), MEMBER(Fold.bLeftUp), MEMBER(Fold.nFoldSheets)}},
    {END_OF(dwFoldFlags),
     When::DIFFERENT,
     {MEMBER(Fold.bTriFold), MEMBER(Fold.bLeftUp), MEMBER(Fold.nFoldSheets), MEMBER(Fold.bTriFoldInside)}},
    {END_OF(dwFoldFlags), When::DIFFERENT, {MEMBER(Fold.bBiFold), MEMBER(Fold.bTriFoldInside), MEMBER(Fold.nBiFoldSheets)}},
    {END_OF(dwBiFoldFlags), When::ALWAYS, {MEMBER(Fold2.bEngineeringFold)}},
    {END_OF(dGutterY),
     When::DIFFERENT,
     {MEMBER(dGutter), MEMBER(dGutterY), MEMBER(PrintFlags.bNoScaleToFit), MEMBER(GutterOptions.nOption)},
     nullptr,
     2,
     true},
    {END_OF(wImageFlags),
     When::ALWAYS,
     {MEMBER(Image.nPatternScaling), MEMBER(Image.bNegative), MEMBER(Image.bMirror), MEMBER(Image.bBlackText), MEMBER(Image.nOptimization),
      MEMBER(Image.nCarried), MEMBER(Image.bBlackGraphics)}},
    {END_OF(bCustomQualitySmoothing),
     When::DIFFERENT,
     {MEMBER(nQualityMode), MEMBER(dwCustomQualityResolution), MEMBER(bCustomQualityFine), MEMBER(dwResolution),
      MEMBER(bCustomQualitySmoothing)}},
    {END_OF(bTonerliteLevel), When::ALWAYS, {MEMBER(bTonerliteLevel)}},
    {END_OF(dwFineFlags), When::ALWAYS, {MEMBER(Fine.bFineMode), MEMBER(wResolutionClass)}},
    {END_OF(bPrintPreview), When::ALWAYS, {MEMBER(bPrintPreview)}},
    {END_OF(wNotifyFlags),
     When::DIFFERENT,
     {MEMBER(JobStorage.bJobRetention), MEMBER(JobStorage.wJobRetentionMode), MEMBER(PrivatePrint.bAskCode),
      MEMBER(Notify.bAskJobStorageId)}},
    {END_OF(dwWatermarkHeight), When::ALWAYS, {MEMBER(dwWatermarkWidth), MEMBER(dwWatermarkHeight)}},
    {END_OF(wThinLine), When::ALWAYS, {MEMBER(ThinLine.nValue)}},
    // Which paper it is, the public fields say; this tells it from others that are stored under its number.
    {END_OF(wPaperSizeIndex),
     When::ALWAYS,
     {MEMBER(wPaperSizeIndex), MEMBER(wCustomPaperIndex), MEMBER(dwCustomWidth), MEMBER(dwCustomLength), MEMBER(dwCustomUnit)},
     CarryStoredPaper},
    {END_OF(wFitScale),
     When::ALWAYS,
     {MEMBER(wPrintSizeIndex), MEMBER(dwPrintCustomWidth), MEMBER(dwPrintCustomLength), MEMBER(dwPrintCustomUnit)},
     CarryPrintSize},
    {END_OF(wNupPageOrder),
     When::ALWAYS,
     {MEMBER(wPagesPerSheet), MEMBER(wNupWord), MEMBER(Nup.bBorder), MEMBER(Nup.bTurned), MEMBER(wNupPageOrder)}},
    {END_OF(sMonoContrast), When::ALWAYS, {MEMBER(sMonoBrightness), MEMBER(sMonoContrast)}},
    {END_OF(wOverPrint), When::ALWAYS, {MEMBER(wOverPrint)}},
    {END_OF(wCarried5834), When::ALWAYS, {MEMBER(wCarried5834)}},
    {END_OF(wNoPoster), When::ALWAYS, {MEMBER(wNoPoster)}},
    {END_OF(bCarried3856), When::ALWAYS, {MEMBER(bCarried3856)}},
    {END_OF(wPageInsertPages),
     When::DIFFERENT_IN_A,
     {MEMBER(PageInsert.bPageInsert), MEMBER(PageInsert.bPrintFront), MEMBER(PageInsert.bPrintBack)},
     CarryPageInsert},
    {END_OF(Tab), When::ALWAYS, {}, CarryTabSettings},
    {END_OF(wCarbonCopyWord), When::DIFFERENT_IN_A, {MEMBER(Tab.bCarbonCopies), MEMBER(wCarbonCopyWord)}, CarryCarbonCopies},
    {END_OF(wPunch), When::ON, {MEMBER(Punch.bOn), MEMBER(Punch.bAllowed), MEMBER(Punch.nCode)}},
    {END_OF(wBookletFlags), When::ON, {MEMBER(Booklet.bBooklet), MEMBER(Booklet.bBookletAllowed), MEMBER(Booklet.nBookletEdge)}},
    {END_OF(dwPrintFlags), When::DIFFERENT_IN_A, {MEMBER(PrintFlags.bRotate180), MEMBER(PrintFlags.bCarried1)}},
    {END_OF(wInterleavingSource),
     When::DIFFERENT_IN_A,
     {MEMBER(Interleaving.bInterleaving), MEMBER(Interleaving.bPrintBacking)},
     CarryInterleaving},
    {END_OF(wChapterPages), When::DIFFERENT, {MEMBER(ChapterInsert.bChapterInsert)}, CarryChapterPages},
    {END_OF(SecondCopies), When::ALWAYS, {}, CarrySecondCopies},
    {END_OF(nTwoColorFlags), When::ALWAYS, {MEMBER(nTwoColorFlags)}},
    {END_OF(bCustomPaperPerUser), When::ALWAYS, {MEMBER(bCustomPaperPerUser)}},
    {END_OF(bProfilesPerUser), When::ALWAYS, {MEMBER(bProfilesPerUser)}},
    {END_OF(bUsePaperPreference), When::ALWAYS, {MEMBER(bUsePaperPreference)}},
    {END_OF(wFullBleed), When::ALWAYS, {}, CarryFullBleed},
    {END_OF(wOutputBinIndex), When::ALWAYS, {MEMBER(wOutputBinIndex)}},
    {END_OF(wMailboxNumber), When::DIFFERENT, {MEMBER(Mailbox.bMailboxBin)}, CarryMailbox},
    {END_OF(wStapleCount), When::DIFFERENT, {MEMBER(Staple.bAllowed)}, CarryStaple},
    {END_OF(wBindingEdgeLong),
     When::DIFFERENT,
     {MEMBER(Binding.bOn), MEMBER(Binding.bAllowed), MEMBER(Binding.nBaseOrientation)},
     CarryBindingEdge},
    {END_OF(bPrintSizeLocked), When::ALWAYS, {MEMBER(bPrintSizeLocked)}},
};

bool IsCarried(const Group& group, const OldSettings& old, const PD_MAIN& current) {
    static constexpr PD_MAIN NOTHING_SET = {};
    const auto differs = [&](const PD_MAIN& other) {
        return std::any_of(group.members.begin(), group.members.begin() + group.nDeciding,
                           [&](const Member& member) { return member.pfnDiffers(old.values, other); });
    };
    switch (group.when) {
        case When::ALWAYS:
            return true;
        case When::DIFFERENT_IN_A:
            if (old.layout == OldMainLayout::B) return true;
            [[fallthrough]];
        case When::DIFFERENT:
            return differs(current);
        case When::ON:
            return differs(NOTHING_SET);
    }
    return false;
}

}

OldMainLayout GetOldMainLayout(const PD_HEADER& old) { return old.dwSize >= LAYOUT_B_SIZE ? OldMainLayout::B : OldMainLayout::A; }

void CarryOldMainSettings(const PD_HEADER& oldBlock, OldMainLayout layout, bool bFeedingEdgeModel, PD_MAIN& current) {
    const OldSettings old = ReadOldSettings(oldBlock, layout);
    for (const Group& group : GROUPS) {
        if (group.dwEnd > old.dwEnd || (group.bFeedingEdgeModels && !bFeedingEdgeModel) || !IsCarried(group, old, current)) continue;
        for (const Member& member : group.members) member.pfnCopy(old.values, current);
        if (group.pfnCarryRest) group.pfnCarryRest(old.values, current, layout);
    }
}
