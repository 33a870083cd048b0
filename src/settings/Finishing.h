// Staples, holes and bound edges. Tickets name them by the sides and corners of the page; the settings count edges from the
// orientation that the binding is meant for, and know two corners only: which ones depends on the finisher and the bound edge.
#pragma once
#include <initializer_list>
#include "api/ModelIds.h"
#include "settings/Settings.h"

enum class Side { None, Left, Right, Top, Bottom, Mixed };
Side GetSide(WORD nEdge, bool bPortrait);
WORD GetEdge(Side eSide, bool bPortrait);
Side GetFedSide(const PD_MAIN_Binding& binding);     // as the binding is meant; None when there is none
Side GetBoundSide(const PD_MAIN_Binding& binding);   // of this page, with mixed feeding, too; None also for unknown edges
bool HasBoundEdge(const Settings& settings);

// Booklets, stitched ones too, are printed on both sides with several pages on each.
bool MayMakeBooklets(const Settings& settings);
// Behind the gate: one that the printer can't make now only stays chosen for later.
inline bool IsBookletMade(const PD_MAIN& main) { return main.Booklet.bBooklet && main.Booklet.bBookletAllowed; }
inline bool IsStapledInFold(const PD_MAIN& main) { return main.Staple.bOn && main.Staple.nPosition == STAPLE_SADDLE; }

// Print management may demand both sides of everyone who prints on one. The edge stays that was chosen last.
void ForceDuplex(PD_MAIN& main);

// Where the staples are, by the codes of the settings and one more. 0: none.
constexpr LONG STAPLE_DUAL_BOTTOM = 10;
constexpr bool IsDualStaple(LONG lStaples) {
    return IsOneOf(lStaples, STAPLE_DUAL, STAPLE_DUAL_LEFT, STAPLE_DUAL_RIGHT, STAPLE_DUAL_TOP, STAPLE_DUAL_BOTTOM);
}
LONG GetStaples(const Settings& settings);
void SetStaples(const Settings& settings, LONG lStaples);   // the nearest that the finisher can do
void SwitchStaples(PD_MAIN& main, BYTE nPosition);          // as the settings tell it; 0: off
bool HasStapler(const Settings& settings);                  // the model, whatever is installed
DWORD GetStapleCapacity(const Settings& settings);          // sheets of the chosen paper; 0 when the finisher doesn't tell

// Copies are told apart by an offset, or turned. The model can, whatever is installed.
bool HasOffsetBin(const Settings& settings);
bool HasRotateBin(const Settings& settings);

// Codes of the settings stand for an edge and a number of holes. None: the bound edge.
struct Holes {
    Side eSide = Side::None;
    WORD wCount = 0;
};
Holes GetHoles(const PD_MAIN_Punch& punch);   // no holes for unknown codes
WORD GetPunchCode(const Settings& settings, Holes holes);
bool HasAnyPunchUnit(const Settings& settings, std::initializer_list<WORD> units);   // behind any of its bins, one of these
WORD GetUsualHoleCount(const Settings& settings);                                    // where nobody says how many
