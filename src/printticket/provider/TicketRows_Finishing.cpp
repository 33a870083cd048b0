/*
 * Maps duplex, stapling, punching, binding, separation and folding to ticket words and back.
 * Keyword tables hold the words, while predicates on the model and the settings decide what is
 * offered, written or read. Several features are spread over more than one row: a fold has its
 * face, order and sheet count beside it, and a binding has its edges, gutters and booklet side.
 * Such rows must agree about when they apply, so they share predicates where they can. Gutters
 * alone need a text function, as their numbers are checked before they are stored.
 */
#include "modeldata/ModelLookup.h"
#include "printticket/provider/TicketRows.h"
#include "settings/Finishing.h"
#include "settings/FinishingFields.h"

namespace {

using namespace setting;

// ---- what a model can do ------------------------------------------------------------------------------------------------------
template<WORD... PUNCH_UNITS>
bool HasPunchUnit(const Settings& settings) {
    // The units are template arguments, so each list gives a plain function without captured
    // state, which fits the condition slot of a constant table. It holds if the model has at least
    // one of them.
    return HasAnyPunchUnit(settings, {PUNCH_UNITS...});
}
bool HasBiFold(const Settings& settings) { return settings.pModel->Flags7.Fold2; }
bool HasTriFold(const Settings& settings) { return settings.pModel->Flags7.Fold3; }

// Booklets are turned at their short edge, whatever the user wishes beside them.
constexpr SettingField SIDES = {HasMain, [](const Settings& settings) -> double {
                                    // A booklet reports DMDUP_HORIZONTAL even if dmDuplex says
                                    // simplex. The field has no setter, so it never writes to
                                    // dmDuplex. SHORT gives both branches one type before the
                                    // result becomes a double.
                                    return IsBooklet(settings) ? SHORT{DMDUP_HORIZONTAL} : settings.pDevMode->dmDuplex;
                                }};

// ---- words ------------------------------------------------------------------------------------------------------------------
constexpr TicketKeyword SIDE_WORDS[] = {
    {DMDUP_SIMPLEX, Psk(u"OneSided")}, {DMDUP_VERTICAL, Psk(u"TwoSidedLongEdge")}, {DMDUP_HORIZONTAL, Psk(u"TwoSidedShortEdge")}};
constexpr OptionParameter STAPLED_SHEETS[] = {{Priv(u"Count"), u"JobStapleCount"}};
// Only the words with a string ID carry the count of stapled sheets; the others are bare pairs of
// value and word.
constexpr TicketKeyword STAPLE_WORDS[] = {
    {0, Psk(u"None")},
    {STAPLE_SADDLE, Psk(u"SaddleStitch")},
    {STAPLE_TOP_LEFT, Psk(u"StapleTopLeft")},
    {STAPLE_TOP_RIGHT, Psk(u"StapleTopRight")},
    {STAPLE_BOTTOM_LEFT, Psk(u"StapleBottomLeft"), {442}, nullptr, STAPLED_SHEETS},
    {STAPLE_BOTTOM_RIGHT, Psk(u"StapleBottomRight"), {443}, nullptr, STAPLED_SHEETS},
    {STAPLE_DUAL, Priv(u"StapleDual"), {6308}, nullptr, STAPLED_SHEETS},
    {STAPLE_DUAL_LEFT, Psk(u"StapleDualLeft")},
    {STAPLE_DUAL_RIGHT, Psk(u"StapleDualRight")},
    {STAPLE_DUAL_TOP, Psk(u"StapleDualTop"), {6311}, nullptr, STAPLED_SHEETS},
    {STAPLE_DUAL_BOTTOM, Psk(u"StapleDualBottom"), {6308}, nullptr, STAPLED_SHEETS},
};

// PUNCH_BOUND names no edge of its own, so it has a private word beside the public ones for the
// four edges.
constexpr TicketKeyword PUNCH_EDGES[] = {
    {PUNCH_OFF, Psk(u"None")},    {PUNCH_LEFT, Psk(u"LeftEdge")},     {PUNCH_RIGHT, Psk(u"RightEdge")},
    {PUNCH_TOP, Psk(u"TopEdge")}, {PUNCH_BOTTOM, Psk(u"BottomEdge")}, {PUNCH_BOUND, Priv(u"On")},
};
// 0 is only read, never written. One unit may serve two counts: with PUNCHUNIT_TWO_THREE both
// TwoHole and ThreeHole are offered, with PUNCHUNIT_FOUR only FourHole.
constexpr TicketKeyword HOLE_COUNTS[] = {
    {.lValue = 0, .name = Psk(u"None"), .bOnlyRead = true},
    {2, Priv(u"TwoHole"), {}, HasPunchUnit<PUNCHUNIT_TWO, PUNCHUNIT_TWO_THREE, PUNCHUNIT_TWO_FOUR>},
    {3, Priv(u"ThreeHole"), {}, HasPunchUnit<PUNCHUNIT_TWO_THREE>},
    {4, Priv(u"FourHole"), {}, HasPunchUnit<PUNCHUNIT_TWO_FOUR, PUNCHUNIT_FOUR>},
};

bool IsBoundOrHasGutter(const Settings& settings) { return IsBound(settings) || HasBindingGutter(settings); }
// Booklets count here but not in IsBoundOrHasGutter, so a booklet as such brings
// JobBindAllDocumentsGutter into the ticket but not JobBindAllDocumentsGutterY.
bool HasAnyGutter(const Settings& settings) { return IsBooklet(settings) || IsBoundOrHasGutter(settings); }
bool MayBeScaledToFit(const Settings& settings) { return HasBindingGutter(settings) || HasBoundEdge(settings); }

// What is no number means no gutter, as a negative one does; 0 is the edge of the paper.
template<const SettingField& GUTTER_FIELD>
constexpr SettingText READ_GUTTER = {.set = [](const Settings& settings, const std::u16string& text) {
    // The largest signed 32-bit number. The comparison is made in double, before anything is
    // stored, so numbers beyond it are still seen as too large.
    constexpr double WIDEST = 0x7FFFFFFF;
    WCHAR* pEnd = nullptr;
    const double gutter = wcstod(text.c_str(), &pEnd);
    // Returns before the setter is called, so a gutter that is too wide leaves the former value as
    // it was.
    if (gutter > WIDEST) return false;
    // wcstod leaves pEnd at the start if it found no number, which tells an empty text from a real
    // 0: an empty text stores -1, "0" stores 0. A number followed by other characters counts, so
    // "12mm" stores 12.
    GUTTER_FIELD.set(settings, pEnd != text.c_str() ? gutter : -1);
    return true;
}};

// BindLeft stands for binding with a gutter in general; the edge itself is told by
// JobBindAllDocumentsFeedingEdge.
constexpr TicketKeyword BINDINGS[] = {{BINDING_NONE, Psk(u"None")}, {BINDING_GUTTER, Psk(u"BindLeft")}, {BINDING_BOOKLET, Psk(u"Booklet")}};

// Side is a scoped enumeration, so its values need a cast to fit the keyword. Mixed has no single
// edge; four parameters, JobBindAllDocumentsSP to LL, tell the edges then.
constexpr TicketKeyword FEEDING_EDGES[] = {
    {static_cast<LONG>(Side::None), Psk(u"None")},         {static_cast<LONG>(Side::Left), Psk(u"BindLeft")},
    {static_cast<LONG>(Side::Right), Psk(u"BindRight")},   {static_cast<LONG>(Side::Top), Psk(u"BindTop")},
    {static_cast<LONG>(Side::Bottom), Psk(u"BindBottom")}, {static_cast<LONG>(Side::Mixed), Priv(u"MixedFeeding")},
};
constexpr TicketKeyword BASE_ORIENTATIONS[] = {{BASE_PORTRAIT, Psk(u"Portrait")}, {BASE_LANDSCAPE, Psk(u"Landscape")}};

// With mixed feeding each edge of the paper, in each orientation of the page, is bound on a side of its own.
constexpr TicketKeyword PORTRAIT_EDGES[] = {
    {EDGE_PORTRAIT_LEFT, Psk(u"BindLeft")},
    {EDGE_PORTRAIT_RIGHT, Psk(u"BindRight")},
    {EDGE_PORTRAIT_TOP, Psk(u"BindTop")},
    {EDGE_PORTRAIT_BOTTOM, Psk(u"BindBottom")},
};
// Same words as for portrait, but other values, so the two tables can't be exchanged.
constexpr TicketKeyword LANDSCAPE_EDGES[] = {
    {EDGE_LANDSCAPE_TOP, Psk(u"BindTop")},
    {EDGE_LANDSCAPE_BOTTOM, Psk(u"BindBottom")},
    {EDGE_LANDSCAPE_LEFT, Psk(u"BindLeft")},
    {EDGE_LANDSCAPE_RIGHT, Psk(u"BindRight")},
};
// Relies on the numeric order of the edge constants: an edge numbered below EDGE_LANDSCAPE_LEFT is
// not written. The other three mixed edges are written whenever HasMixedEdges holds.
bool HasLongLandscapeEdge(const Settings& settings) {
    return HasMixedEdges(settings) && settings.pMain->BindingLong.nLongLandscape >= EDGE_LANDSCAPE_LEFT;
}

constexpr TicketKeyword BOOKLET_EDGES[] = {{1, Psk(u"BindRight")}, {0, Psk(u"BindLeft")}};
// Only 0 and 1 have words in BOOKLET_EDGES, so a higher value is left out of the ticket.
bool HasBookletEdge(const Settings& settings) { return IsBooklet(settings) && settings.pMain->Booklet.nBookletEdge <= 1; }

// Reversed on purpose, as the field bNoScaleToFit is a negative: 1 means no scaling and so
// "False", 0 means "True".
constexpr TicketKeyword FITS[] = {{1, Psk(u"False")}, {0, Psk(u"True")}};

constexpr TicketKeyword SEPARATIONS[] = {
    {SEPARATION_OFF, Psk(u"Off"), {562}},
    {SEPARATION_OFFSET, Priv(u"Offset"), {6332}, HasOffsetBin},
    {SEPARATION_ROTATE, Priv(u"Rotate"), {6333}, HasRotateBin},
};

constexpr OptionParameter SHEETS_FOLDED[] = {{Priv(u"FoldSheetCount"), u"JobFoldSheetCount"}};
constexpr TicketKeyword FOLDS[] = {{FOLD_OFF, Psk(u"Off"), {6131}},
                                   {FOLD_BI, Priv(u"BiFold"), {6359}, HasBiFold, SHEETS_FOLDED},
                                   {FOLD_TRI, Priv(u"TriFold"), {6360}, HasTriFold, SHEETS_FOLDED}};
// Tickets have no words for the other folds.
bool HasWordForFold(const Settings& settings) {
    // Decides whether "Off" would be a lie. If a Z or half Z fold is set and the model has the
    // unit for it, while GetFold says FOLD_OFF, nothing is written. The same flag without the unit
    // does not count, and "Off" is written. A bi-fold or tri-fold is always written, whatever the
    // other flags say. Reading asks only for a folder.
    if (!HasFolder(settings)) return false;
    const auto& units = settings.pModel->Flags8;
    const PD_MAIN_Fold2 other = settings.pMain->Fold2;
    const bool bOtherFold = (units.FoldZ && other.bZFold) || (units.FoldHalfZ && other.bEngineeringFold);
    return GetFold(settings) != FOLD_OFF || !bOtherFold;
}

constexpr TicketKeyword FOLD_FACES[] = {
    {FACE_OFF, Psk(u"Off"), {1891}}, {FACE_OUTSIDE, Priv(u"FaceOutside"), {6364}}, {FACE_INSIDE, Priv(u"FaceInside"), {6363}}};
constexpr TicketKeyword FOLD_ORDERS[] = {
    {ORDER_OFF, Psk(u"Off"), {1891}}, {ORDER_RIGHT_UP, Priv(u"RightUp"), {6366}}, {ORDER_LEFT_UP, Priv(u"LeftUp"), {6367}}};

// ---- rows --------------------------------------------------------------------------------------------------------------------
constexpr TicketRow FEATURES[] = {
    {.name = Psk(u"JobDuplexAllDocumentsContiguously"), .words = SIDE_WORDS, .field = SIDES},
    {.name = Psk(u"JobStapleAllDocuments"), .words = STAPLE_WORDS, .field = STAPLES, .bResets = true},
    {.name = Psk(u"JobHolePunch"), .words = PUNCH_EDGES, .field = PUNCH, .bResets = true},
    {.name = Priv(u"HoleCount"),
     .words = HOLE_COUNTS,
     .field = HOLE_COUNT,
     .bReadByItsFeature = true,
     .isOffered = HasPunchUnit<PUNCHUNIT_TWO, PUNCHUNIT_TWO_THREE, PUNCHUNIT_TWO_FOUR, PUNCHUNIT_FOUR>,
     .feature = Psk(u"JobHolePunch")},
    {.name = Psk(u"JobBindAllDocuments"), .words = BINDINGS, .field = BINDING},
    {.name = Priv(u"JobBindAllDocumentsFeedingEdge"), .words = FEEDING_EDGES, .field = FEEDING_EDGE, .bReadByItsFeature = true},
    {.name = Priv(u"JobSeparation"),
     .words = SEPARATIONS,
     .field = SEPARATION,
     .bResets = true,
     .isOffered = [](const Settings& settings) { return HasOffsetBin(settings) || HasRotateBin(settings); }},
    {.name = Priv(u"JobFold"),
     .words = FOLDS,
     .field = FOLD,
     .isWritten = HasWordForFold,
     .isRead = HasFolder,
     .bResets = true,
     .isOffered = HasFolder},
    {.name = Priv(u"JobFoldFace"),
     .words = FOLD_FACES,
     .field = FOLD_FACE,
     .isWritten = HasFolder,
     .bReadByItsFeature = true,
     .isOffered = Always,
     .wStringID = 8589,
     .feature = Priv(u"JobFold")},
    {.name = Priv(u"JobFoldOrder"),
     .words = FOLD_ORDERS,
     .field = FOLD_ORDER,
     .isWritten = HasFolder,
     .bReadByItsFeature = true,
     .isOffered = Always,
     .wStringID = 6365,
     .feature = Priv(u"JobFold")},
};

// The gutters are written from their numeric fields, but read through READ_GUTTER, which has only
// a setter. It takes the field as a template argument by reference, so GUTTER and GUTTER_Y must
// stay objects with static storage. In the range of JobScaleToFit 4 and 5 are the lengths of
// "True" and "False". JobFoldSheetCount is offered from -1 to 50 with 0 as its default.
constexpr TicketRow PARAMETERS[] = {
    {.name = Priv(u"JobStapleCount"), .type = XSD_INTEGER, .field = STAPLE_COUNT, .isWritten = CountsStapledSheets, .lMin = 0},
    {.name = Priv(u"JobBindAllDocumentsSP"),
     .type = XSD_STRING,
     .words = PORTRAIT_EDGES,
     .field = MAIN_FIELD(Binding.nShortPortrait),
     .isWritten = HasMixedEdges},
    {.name = Priv(u"JobBindAllDocumentsSL"),
     .type = XSD_STRING,
     .words = LANDSCAPE_EDGES,
     .field = MAIN_FIELD(Binding.nShortLandscape),
     .isWritten = HasMixedEdges},
    {.name = Priv(u"JobBindAllDocumentsLP"),
     .type = XSD_STRING,
     .words = PORTRAIT_EDGES,
     .field = MAIN_FIELD(BindingLong.nLongPortrait),
     .isWritten = HasMixedEdges},
    {.name = Priv(u"JobBindAllDocumentsLL"),
     .type = XSD_STRING,
     .words = LANDSCAPE_EDGES,
     .field = MAIN_FIELD(BindingLong.nLongLandscape),
     .isWritten = HasLongLandscapeEdge},
    {.name = Priv(u"JobBindAllDocumentsBookletBinding"),
     .type = XSD_STRING,
     .words = BOOKLET_EDGES,
     .field = MAIN_FIELD(Booklet.nBookletEdge),
     .isWritten = HasBookletEdge,
     .bResets = true},
    {.name = Priv(u"JobBindAllDocumentsBaseOrientation"),
     .type = XSD_STRING,
     .words = BASE_ORIENTATIONS,
     .field = BASE_ORIENTATION,
     .isWritten = IsBound,
     .bResets = true,
     .bReadByItsFeature = true},
    {.name = Psk(u"JobBindAllDocumentsGutter"),
     .type = XSD_INTEGER,
     .field = GUTTER,
     .text = READ_GUTTER<GUTTER>,
     .isWritten = HasAnyGutter},
    {.name = Priv(u"JobBindAllDocumentsGutterY"),
     .type = XSD_INTEGER,
     .field = GUTTER_Y,
     .text = READ_GUTTER<GUTTER_Y>,
     .isWritten = IsBoundOrHasGutter},
    {.name = Priv(u"JobScaleToFit"),
     .type = XSD_STRING,
     .words = FITS,
     .field = MAIN_FIELD(PrintFlags.bNoScaleToFit),
     .isWritten = MayBeScaledToFit,
     .bResets = true,
     .isOffered = Always,
     .feature = Psk(u"JobBindAllDocuments"),
     .range = {u"True", u"4", u"5"}},
    {.name = Priv(u"JobFoldSheetCount"),
     .type = XSD_INTEGER,
     .field = FOLDED_SHEETS,
     .isWritten = IsFolded,
     .bReadByItsFeature = true,
     .lMin = ANY_SHEETS,
     .lMax = ANY_SHEETS_STORED,
     .isOffered = Always,
     .feature = Priv(u"JobFold"),
     .range = {u"0", u"-1", u"50", u"number"}},
};

}   // namespace

constinit const TicketRowSet FINISHING_ROWS = {FEATURES, PARAMETERS};
