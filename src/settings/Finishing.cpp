/*
 * Translates between the codes for staples, holes and feeding edges in the main settings and the
 * sides and corners that they mean. What a staple code means depends on the bound edge and the
 * installed finisher, so reading and setting staples both rely on GetCorners. Abilities such as
 * stapling are found by way of the output bins, each of which refers to its finisher by index.
 */
#include "settings/Finishing.h"
#include <algorithm>
#include "api/CApiPrinterData.h"
#include "modeldata/CPrinterCommonData.h"
#include "modeldata/DevicePicture.h"
#include "modeldata/ModelLookup.h"
#include "settings/PagesPerSheet.h"
#include "settings/SettingPapers.h"

namespace {

// ---- edges -------------------------------------------------------------------------------------------------------------------
constexpr Side PORTRAIT_SIDES[] = {Side::Left, Side::Right, Side::Top, Side::Bottom};
// Edges are indexes into these tables: edge 0 is the left side in portrait and the top in
// landscape. GetSide and GetEdge share them, so the order must fit the edge codes.
constexpr Side LANDSCAPE_SIDES[] = {Side::Top, Side::Bottom, Side::Left, Side::Right};
std::span<const Side, 4> GetSides(bool bPortrait) { return bPortrait ? PORTRAIT_SIDES : LANDSCAPE_SIDES; }

// ---- finishers ---------------------------------------------------------------------------------------------------------------
const MD_FINISHING* GetFinisher(const Settings& settings, WORD wIndex) { return GetRecord<MD_FINISHING>(*settings.pPrinterData, wIndex); }
const MD_FINISHING* GetFinisherOfBin(const Settings& settings) {
    const auto* pBin = GetRecord<MD_OUTPUTBIN>(*settings.pPrinterData, settings.pMain->wOutputBinIndex);
    return pBin ? GetFinisher(settings, pBin->Finisher) : nullptr;
}

// Goes through the bins up to the first missing record; without a model there are none. A bin with
// finisher index 0 hands null to the test, which has to cope with it.
template<class Test>
bool HasBin(const Settings& settings, Test test) {
    for (WORD n = 0; const auto* pBin = settings.pModel ? GetRecord<MD_OUTPUTBIN>(*settings.pPrinterData, n) : nullptr; ++n)
        if (test(*pBin, pBin->Finisher ? GetFinisher(settings, pBin->Finisher) : nullptr)) return true;
    return false;
}

struct InstalledFinisher {
    DWORD dwLevel = 0;       // 0 to 3
    bool bSpecial = false;   // with capacities of its own
};
InstalledFinisher GetInstalledFinisher(const Settings& settings) {
    CPrinterCommonData commonData(settings.pPrinterData);
    const std::span<const MODEL_OPTION_ENTRY> options = commonData.GetDeviceOptionList();
    // Without a list of options the level is 0, and staples keep their plain corners.
    if (options.empty()) return {};
    const bool bSpecial = std::ranges::any_of(options, [](const MODEL_OPTION_ENTRY& option) {
        return option.bInstalled && IsOneOf(option.pRecord->StringID, OPTNAME_FINISHER_6822, OPTNAME_FINISHER_6823, OPTNAME_FINISHER_9190);
    });
    return {GetFinisherLevel(options, IsFullInnerFinisherModel(settings.pModel)), bSpecial};
}

// ---- staples -----------------------------------------------------------------------------------------------------------------
// What the two codes of one staple stand for.
struct Corners {
    BYTE bFirst = STAPLE_TOP_LEFT, bSecond = STAPLE_TOP_RIGHT;
};
Corners GetCorners(const Settings& settings) {
    // The options are only read if there is a bound edge, since the corners don't depend on the
    // finisher otherwise.
    const DWORD dwLevel = HasBoundEdge(settings) ? GetInstalledFinisher(settings).dwLevel : 0;
    if (!dwLevel) return {};
    // The highest level turns on all models, lower ones only on some.
    const bool bLarge = dwLevel == 3, bTurns = bLarge || CheckPunchStapleModel(settings.pModel);
    switch (GetBoundSide(settings.pMain->Binding)) {
        case Side::Left:
            return bTurns && dwLevel >= 2 ? Corners{STAPLE_TOP_LEFT, STAPLE_BOTTOM_LEFT} : Corners{};
        case Side::Right:
            // With a finisher of level 1 on a model that doesn't turn, the first code means bottom
            // right and the second top right.
            return bTurns ? Corners{STAPLE_TOP_RIGHT, STAPLE_BOTTOM_RIGHT} : Corners{STAPLE_BOTTOM_RIGHT, STAPLE_TOP_RIGHT};
        case Side::Top:
            return bTurns ? Corners{} : Corners{STAPLE_TOP_RIGHT, STAPLE_TOP_RIGHT};
        case Side::Bottom:
            return {STAPLE_BOTTOM_LEFT, STAPLE_BOTTOM_RIGHT};
        default:
            return {};
    }
}

// The way back from a corner to its code. If neither code reaches the corner, a left one gets the
// first code and a right one the second. If both reach it, the same holds, so {top right, top
// right} gives the second.
BYTE GetCornerCode(const Settings& settings, LONG lCorner) {
    const Corners corners = GetCorners(settings);
    const bool bLeft = IsOneOf(lCorner, STAPLE_TOP_LEFT, STAPLE_BOTTOM_LEFT);
    const bool bFirst = corners.bFirst == lCorner, bSecond = corners.bSecond == lCorner;
    return (bLeft ? bFirst || !bSecond : bFirst && !bSecond) ? STAPLE_TOP_LEFT : STAPLE_TOP_RIGHT;
}

// The bin may not be chosen yet: the one for stapled jobs then follows from the staples.
bool NamesDualSides(const Settings& settings) {
    if (!IsEdgePunchModel(settings.pModel) || !settings.pModel->Flags4.Staple_Count) return false;
    const MD_FINISHING* pFinisher = GetFinisherOfBin(settings);
    // If the finisher of the chosen bin doesn't staple, the first one that does is taken. If the
    // bin leads to no finisher, the answer is no.
    for (WORD n = 0; pFinisher && !pFinisher->Staple; ++n) pFinisher = GetFinisher(settings, n);
    return pFinisher && pFinisher->StapleCount;
}

// ---- holes -------------------------------------------------------------------------------------------------------------------
constexpr struct {
    WORD wCode;
    Holes holes;
} PUNCHES[] = {
    {PUNCH_TWO, {Side::None, 2}},        {PUNCH_THREE, {Side::None, 3}},        {PUNCH_FOUR, {Side::None, 4}},
    {PUNCH_TWO_LEFT, {Side::Left, 2}},   {PUNCH_TWO_RIGHT, {Side::Right, 2}},   {PUNCH_TWO_TOP, {Side::Top, 2}},
    {PUNCH_THREE_LEFT, {Side::Left, 3}}, {PUNCH_THREE_RIGHT, {Side::Right, 3}}, {PUNCH_THREE_TOP, {Side::Top, 3}},
    {PUNCH_FOUR_LEFT, {Side::Left, 4}},  {PUNCH_FOUR_RIGHT, {Side::Right, 4}},  {PUNCH_FOUR_TOP, {Side::Top, 4}},
};

}   // namespace

Side GetSide(WORD nEdge, bool bPortrait) {
    if (nEdge == EDGE_MIXED) return Side::Mixed;
    // Codes behind EDGE_MIXED have no side and must not reach the table.
    return nEdge < EDGE_MIXED ? GetSides(bPortrait)[nEdge] : Side::None;
}

WORD GetEdge(Side eSide, bool bPortrait) {
    const auto sides = GetSides(bPortrait);
    // A side that isn't in the table gives 4, the index behind the last one.
    return static_cast<WORD>(std::ranges::find(sides, eSide) - sides.begin());   // mixed feeding comes behind them
}

Side GetFedSide(const PD_MAIN_Binding& binding) {
    return binding.bOn ? GetSide(binding.nEdge, binding.nBaseOrientation == BASE_PORTRAIT) : Side::None;
}

// Unlike GetFedSide this doesn't look at bOn, so callers check HasBoundEdge first. With mixed
// feeding the short edge for the orientation decides.
Side GetBoundSide(const PD_MAIN_Binding& binding) {
    const bool bPortrait = binding.nBaseOrientation == BASE_PORTRAIT;
    if (!bPortrait && binding.nBaseOrientation != BASE_LANDSCAPE) return Side::None;
    const WORD nMixedEdge = bPortrait ? binding.nShortPortrait : binding.nShortLandscape;
    return GetSide(binding.nEdge == EDGE_MIXED ? nMixedEdge : WORD{binding.nEdge}, bPortrait);
}

bool HasBoundEdge(const Settings& settings) {
    return settings.pModel && settings.pModel->Flags6.Feeding_Edge && settings.pMain->Binding.bOn;
}

// Booklets need both duplex and several pages a side, so a lock on either rules them out. Without
// a setup nothing is locked.
bool MayMakeBooklets(const Settings& settings) {
    return !settings.pSetup || !(settings.pSetup->JobFlags.bLockDuplex || settings.pSetup->JobFlags.bLockNup);
}

void ForceDuplex(PD_MAIN& main) {
    main.DuplexFlags.bDuplex = main.DuplexFlags.bDuplexAllowed = 1;
    // Turning on the short edge is kept; anything else, one-sided printing included, becomes
    // turning on the long edge.
    if (main.Duplex.wDuplex != DMDUP_HORIZONTAL) main.Duplex.wDuplex = DMDUP_VERTICAL;
}

bool HasStapler(const Settings& settings) {
    return HasBin(settings, [](const MD_OUTPUTBIN&, const MD_FINISHING* pFinisher) { return pFinisher && pFinisher->Staple; });
}

bool HasOffsetBin(const Settings& settings) {
    return HasBin(settings, [](const MD_OUTPUTBIN&, const MD_FINISHING* pFinisher) { return pFinisher && pFinisher->Offset; });
}

bool HasRotateBin(const Settings& settings) {
    const auto rotates = [](const MD_OUTPUTBIN& bin, const MD_FINISHING*) { return IsRotatePairBin(bin.ValueID, bin.Direction); };
    return settings.pModel && settings.pModel->Flags3.RotateCollate_Paper_Size && HasBin(settings, rotates);
}

LONG GetStaples(const Settings& settings) {
    const PD_MAIN_Staple staple = settings.pMain->Staple;
    if (!staple.bOn || !staple.bAllowed) return 0;
    // The two corner codes aren't corners yet: where they end up depends on the bound edge.
    if (staple.nPosition == STAPLE_TOP_LEFT) return GetCorners(settings).bFirst;
    if (staple.nPosition == STAPLE_TOP_RIGHT) return GetCorners(settings).bSecond;
    // Without a bound edge a dual staple is returned without a side.
    if (staple.nPosition != STAPLE_DUAL || !HasBoundEdge(settings)) return staple.nPosition;
    switch (GetBoundSide(settings.pMain->Binding)) {
        case Side::Right:
            return STAPLE_DUAL_RIGHT;
        case Side::Top:
            return STAPLE_DUAL_TOP;
        case Side::Bottom:
            return STAPLE_DUAL_BOTTOM;
        default:
            return STAPLE_DUAL_LEFT;
    }
}

// Staples in the fold come and go with their tray, which stitches all booklets. Other ones hold none.
void SwitchStaples(PD_MAIN& main, BYTE nPosition) {
    // Both must be known before the position changes, as IsStapledInFold judges the present
    // settings.
    const bool bWereInFold = IsStapledInFold(main), bAreInFold = nPosition == STAPLE_SADDLE;
    // A bin chosen for one kind of staples doesn't serve the other, so the choice is dropped.
    if (bWereInFold != bAreInFold) main.wOutputBinIndex = 0;
    main.Staple.bOn = main.Staple.bAllowed = nPosition != 0;
    // Turning staples off keeps the last position.
    if (nPosition) main.Staple.nPosition = nPosition;
    // Going from the fold to other staples ends the booklet; just turning the staples off doesn't.
    if (bWereInFold && nPosition && !bAreInFold) EndBooklet(main);
}

void SetStaples(const Settings& settings, LONG lStaples) {
    if (lStaples == STAPLE_SADDLE && !MayMakeBooklets(settings)) return;
    // Corners and sides start as STAPLE_DUAL and are refined below. A side that the finisher can't
    // name stays that way, and GetStaples then derives it from the bound edge.
    SwitchStaples(*settings.pMain, IsOneOf(lStaples, 0, STAPLE_SADDLE) ? static_cast<BYTE>(lStaples) : BYTE{STAPLE_DUAL});
    PD_MAIN_Staple& staple = settings.pMain->Staple;
    if (IsOneOf(lStaples, STAPLE_TOP_LEFT, STAPLE_TOP_RIGHT, STAPLE_BOTTOM_LEFT, STAPLE_BOTTOM_RIGHT))
        staple.nPosition = GetCornerCode(settings, lStaples);
    else if (IsOneOf(lStaples, STAPLE_DUAL_LEFT, STAPLE_DUAL_RIGHT, STAPLE_DUAL_TOP) && NamesDualSides(settings))
        staple.nPosition = static_cast<BYTE>(lStaples);
}

DWORD GetStapleCapacity(const Settings& settings) {
    // Zero means that no capacity is known.
    if (!settings.pPrinterData || !settings.pModel || !settings.pModel->Flags4.Staple_Count) return 0;
    const MD_FINISHING* pFinisher = GetFinisherOfBin(settings);
    if (!pFinisher || !pFinisher->StapleCount) return 0;
    constexpr DWORD SPECIAL_SMALL = 100, SPECIAL_LARGE = 38;
    const bool bSpecial = GetInstalledFinisher(settings).bSpecial;
    const auto* pPaper = GetJudgedPaper(settings);
    // These papers have a capacity of their own; other ones, and a paper that isn't found, get the
    // second. On a special finisher that makes 100 sheets for A4 and 38 for the rest.
    if (pPaper && IsOneOf(pPaper->ValueID, PAPER_LETTER, PAPER_A4, PAPER_B5)) return bSpecial ? SPECIAL_SMALL : pFinisher->MAXStapleA;
    return bSpecial ? SPECIAL_LARGE : pFinisher->MAXStapleB;
}

Holes GetHoles(const PD_MAIN_Punch& punch) {
    const auto* pKnown = std::ranges::find(PUNCHES, punch.nCode, [](const auto& known) { return known.wCode; });
    return pKnown != std::end(PUNCHES) ? pKnown->holes : Holes{};
}

WORD GetPunchCode(const Settings& settings, Holes holes) {
    // The side is dropped where no code can carry it: three holes on the left become PUNCH_THREE
    // on a model without edge punching.
    if (!IsEdgePunchModel(settings.pModel) || holes.eSide == Side::Bottom) holes.eSide = Side::None;
    const auto* pKnown = std::ranges::find_if(
        PUNCHES, [&](const auto& known) { return known.holes.eSide == holes.eSide && known.holes.wCount == holes.wCount; });
    // A count that has no code falls back to two holes.
    return pKnown != std::end(PUNCHES) ? pKnown->wCode : WORD{PUNCH_TWO};
}

bool HasAnyPunchUnit(const Settings& settings, std::initializer_list<WORD> units) {
    CPrinterCommonData commonData(settings.pPrinterData);
    const std::span<const MD_FINISHING> finishers = commonData.GetFinishingList();
    return std::ranges::any_of(commonData.GetOutputBinList(), [&](const MODEL_FLAG_ENTRY& bin) {
        const WORD wFinisher = AsRecord<MD_OUTPUTBIN>(bin.pRecord)->Finisher;
        // Only finishers that a bin leads to count, and an index behind the end of the list is
        // passed over.
        return wFinisher < finishers.size() && std::ranges::find(units, finishers[wFinisher].Punch) != units.end();
    });
}

// Four is usual only if there is a unit for four holes and none that makes two. A unit for two or
// four gives 2, and so does a printer without punch units.
WORD GetUsualHoleCount(const Settings& settings) {
    const bool bMakesTwo = HasAnyPunchUnit(settings, {PUNCHUNIT_TWO, PUNCHUNIT_TWO_THREE, PUNCHUNIT_TWO_FOUR});
    return !bMakesTwo && HasAnyPunchUnit(settings, {PUNCHUNIT_FOUR}) ? 4 : 2;
}
