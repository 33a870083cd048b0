#include "printticket/provider/TicketRows.h"
#include "settings/Finishing.h"

namespace {

// ---- staples and holes -------------------------------------------------------------------------------------------------------
constexpr SettingField STAPLES = {HasMain, [](const Settings& settings) -> double { return GetStaples(settings); },
                                  [](const Settings& settings, double value) { SetStaples(settings, ToMember<LONG>(value)); }};
constexpr TicketKeyword STAPLE_WORDS[] = {
    {0, Psk(u"None")},
    {STAPLE_SADDLE, Psk(u"SaddleStitch")},
    {STAPLE_TOP_LEFT, Psk(u"StapleTopLeft")},
    {STAPLE_TOP_RIGHT, Psk(u"StapleTopRight")},
    {STAPLE_BOTTOM_LEFT, Psk(u"StapleBottomLeft")},
    {STAPLE_BOTTOM_RIGHT, Psk(u"StapleBottomRight")},
    {STAPLE_DUAL, Priv(u"StapleDual")},
    {STAPLE_DUAL_LEFT, Psk(u"StapleDualLeft")},
    {STAPLE_DUAL_RIGHT, Psk(u"StapleDualRight")},
    {STAPLE_DUAL_TOP, Psk(u"StapleDualTop")},
    {STAPLE_DUAL_BOTTOM, Psk(u"StapleDualBottom")},
};

bool HasLargeStapleCount(const Settings& settings) { return settings.pModel && settings.pModel->Max_Staple_Count; }
constexpr SettingField STAPLE_COUNT = {
    HasMain,
    [](const Settings& settings) -> double {
        return HasLargeStapleCount(settings) ? settings.pMain->StapleCount.nCount : settings.pMain->Staple.nCount;
    },
    [](const Settings& settings, double value) {
        constexpr double LARGEST = 255, LARGEST_OF_OTHERS = 63;
        if (HasLargeStapleCount(settings))
            settings.pMain->StapleCount.nCount = ToMember<BYTE>(std::min(value, LARGEST));
        else
            settings.pMain->Staple.nCount = ToMember<BYTE>(std::min(value, LARGEST_OF_OTHERS));
    },
};
bool CountsStapledSheets(const Settings& settings) {
    const PD_MAIN_Staple staple = settings.pMain->Staple;
    return staple.bOn && staple.bAllowed && staple.nPosition != STAPLE_SADDLE && settings.pModel && settings.pModel->Flags4.Staple_Count;
}

enum PunchEdge : LONG { PUNCH_OFF, PUNCH_LEFT, PUNCH_RIGHT, PUNCH_TOP, PUNCH_BOTTOM, PUNCH_BOUND };   // as Side, but for the last
constexpr TicketKeyword PUNCH_EDGES[] = {
    {PUNCH_OFF, Psk(u"None")},    {PUNCH_LEFT, Psk(u"LeftEdge")},     {PUNCH_RIGHT, Psk(u"RightEdge")},
    {PUNCH_TOP, Psk(u"TopEdge")}, {PUNCH_BOTTOM, Psk(u"BottomEdge")}, {PUNCH_BOUND, Priv(u"On")},
};
Holes GetPunchedHoles(const Settings& settings) {
    const PD_MAIN_Punch punch = settings.pMain->Punch;
    return punch.bOn && punch.bAllowed ? GetHoles(punch) : Holes{};
}
constexpr SettingField PUNCH = {
    HasMain,
    [](const Settings& settings) -> double {
        const Holes holes = GetPunchedHoles(settings);
        if (!holes.wCount) return PUNCH_OFF;
        if (holes.eSide != Side::None) return static_cast<LONG>(holes.eSide);
        if (!HasBoundEdge(settings)) return PUNCH_BOUND;
        const Side eSide = GetFedSide(settings.pMain->Binding);
        return eSide == Side::None || eSide == Side::Mixed ? PUNCH_LEFT : static_cast<LONG>(eSide);
    },
    [](const Settings& settings, double value) {
        const LONG lEdge = ToMember<LONG>(value);
        PD_MAIN_Punch& punch = settings.pMain->Punch;
        punch.bOn = punch.bAllowed = lEdge != PUNCH_OFF;
        if (lEdge != PUNCH_OFF) punch.nCode = GetPunchCode(settings, {lEdge == PUNCH_BOUND ? Side::Left : static_cast<Side>(lEdge), 2});
    },
};
constexpr TicketKeyword HOLE_COUNTS[] = {{0, Psk(u"None")}, {2, Priv(u"TwoHole")}, {3, Priv(u"ThreeHole")}, {4, Priv(u"FourHole")}};
constexpr SettingField HOLE_COUNT = {
    HasMain, [](const Settings& settings) -> double { return GetPunchedHoles(settings).wCount; },
    [](const Settings& settings, double value) {
        const WORD wCount = ToMember<WORD>(value);
        if (wCount) settings.pMain->Punch.nCode = GetPunchCode(settings, {GetHoles(settings.pMain->Punch).eSide, wCount});
    }};

// ---- binding -----------------------------------------------------------------------------------------------------------------
bool IsBooklet(const Settings& settings) { return settings.pMain->Booklet.bBooklet && settings.pMain->Booklet.bBookletAllowed; }
bool HasBindingGutter(const Settings& settings) {   // without an edge that the printer binds
    if (!settings.pModel || (settings.pMain->dGutter == 0 && settings.pMain->dGutterY == 0)) return false;
    return settings.pModel->Flags6.Feeding_Edge ? !settings.pMain->Binding.bOn : !settings.pModel->Flags3.NoGutter_Settings;
}
bool IsBound(const Settings& settings) { return settings.pMain->Binding.bOn; }
bool IsBoundOrHasGutter(const Settings& settings) { return IsBound(settings) || HasBindingGutter(settings); }
bool HasAnyGutter(const Settings& settings) { return IsBooklet(settings) || IsBoundOrHasGutter(settings); }
bool MayBeScaledToFit(const Settings& settings) { return HasBindingGutter(settings) || HasBoundEdge(settings); }

constexpr LONG BINDING_NONE = 0, BINDING_GUTTER = 1, BINDING_BOOKLET = 2;
constexpr TicketKeyword BINDINGS[] = {{BINDING_NONE, Psk(u"None")}, {BINDING_GUTTER, Psk(u"BindLeft")}, {BINDING_BOOKLET, Psk(u"Booklet")}};
constexpr SettingField BINDING = {
    HasMain,
    [](const Settings& settings) -> double {
        if (IsBooklet(settings)) return BINDING_BOOKLET;
        return HasBindingGutter(settings) ? BINDING_GUTTER : BINDING_NONE;
    },
    // A parameter tells the gutter. Most tickets say "None" without meaning the user's booklet.
    [](const Settings& settings, double value) {
        if (value == BINDING_BOOKLET && MayMakeBooklets(settings))
            settings.pMain->Booklet.bBooklet = settings.pMain->Booklet.bBookletAllowed = 1;
    },
};

constexpr TicketKeyword FEEDING_EDGES[] = {
    {static_cast<LONG>(Side::None), Psk(u"None")},         {static_cast<LONG>(Side::Left), Psk(u"BindLeft")},
    {static_cast<LONG>(Side::Right), Psk(u"BindRight")},   {static_cast<LONG>(Side::Top), Psk(u"BindTop")},
    {static_cast<LONG>(Side::Bottom), Psk(u"BindBottom")}, {static_cast<LONG>(Side::Mixed), Priv(u"MixedFeeding")},
};
constexpr SettingField FEEDING_EDGE = {
    HasMain,
    [](const Settings& settings) -> double { return static_cast<LONG>(GetFedSide(settings.pMain->Binding)); },
    [](const Settings& settings, double value) {
        PD_MAIN_Binding& binding = settings.pMain->Binding;
        const Side eSide = static_cast<Side>(ToMember<LONG>(value));
        binding.bOn = eSide != Side::None;
        if (!binding.bOn) return;
        binding.bAllowed = 1;
        binding.nEdge = GetEdge(eSide, binding.nBaseOrientation == BASE_PORTRAIT);
    },
};
constexpr TicketKeyword BASE_ORIENTATIONS[] = {{BASE_PORTRAIT, Psk(u"Portrait")}, {BASE_LANDSCAPE, Psk(u"Landscape")}};
constexpr SettingField BASE_ORIENTATION = {
    HasMain,
    [](const Settings& settings) -> double {
        return settings.pMain->Binding.nBaseOrientation == BASE_PORTRAIT ? BASE_PORTRAIT : BASE_LANDSCAPE;
    },
    [](const Settings& settings, double value) { settings.pMain->Binding.nBaseOrientation = ToMember<WORD>(value); },
};

// With mixed feeding each edge of the paper, in each orientation of the page, is bound on a side of its own.
constexpr TicketKeyword PORTRAIT_EDGES[] = {
    {EDGE_PORTRAIT_LEFT, Psk(u"BindLeft")},
    {EDGE_PORTRAIT_RIGHT, Psk(u"BindRight")},
    {EDGE_PORTRAIT_TOP, Psk(u"BindTop")},
    {EDGE_PORTRAIT_BOTTOM, Psk(u"BindBottom")},
};
constexpr TicketKeyword LANDSCAPE_EDGES[] = {
    {EDGE_LANDSCAPE_TOP, Psk(u"BindTop")},
    {EDGE_LANDSCAPE_BOTTOM, Psk(u"BindBottom")},
    {EDGE_LANDSCAPE_LEFT, Psk(u"BindLeft")},
    {EDGE_LANDSCAPE_RIGHT, Psk(u"BindRight")},
};
bool HasMixedEdges(const Settings& settings) { return IsBound(settings) && settings.pMain->Binding.nEdge == EDGE_MIXED; }
bool HasLongLandscapeEdge(const Settings& settings) {
    return HasMixedEdges(settings) && settings.pMain->BindingLong.nLongLandscape >= EDGE_LANDSCAPE_LEFT;
}

constexpr TicketKeyword BOOKLET_EDGES[] = {{1, Psk(u"BindRight")}, {0, Psk(u"BindLeft")}};
bool HasBookletEdge(const Settings& settings) { return IsBooklet(settings) && settings.pMain->Booklet.nBookletEdge <= 1; }

// Tickets count from the paper's edge in micrometres, the settings in inches from where the printer starts to print.
constexpr double MICROMETRES_PER_INCH = 25400, UNPRINTED_INCHES = 0.2;
double ToMicrometres(double gutter) { return std::round((gutter + UNPRINTED_INCHES) * MICROMETRES_PER_INCH); }
double ToGutter(double micrometres) {
    return std::max((micrometres - UNPRINTED_INCHES * MICROMETRES_PER_INCH) / MICROMETRES_PER_INCH, 0.0);
}
#define GUTTER_FIELD(member)                                                                         \
    SettingField {                                                                                   \
        HasMain, [](const Settings& settings) { return ToMicrometres(settings.pMain->member); },     \
            [](const Settings& settings, double value) { settings.pMain->member = ToGutter(value); } \
    }
constexpr TicketKeyword FITS[] = {{1, Psk(u"False")}, {0, Psk(u"True")}};

// ---- separation and folds ----------------------------------------------------------------------------------------------------
constexpr LONG SEPARATION_OFF = 0, SEPARATION_OFFSET = 1, SEPARATION_ROTATE = 2;
constexpr TicketKeyword SEPARATIONS[] = {
    {SEPARATION_OFF, Psk(u"Off")}, {SEPARATION_OFFSET, Priv(u"Offset")}, {SEPARATION_ROTATE, Priv(u"Rotate")}};
constexpr SettingField SEPARATION = {
    HasMain,
    [](const Settings& settings) -> double {
        const PD_MAIN_PrintFlags flags = settings.pMain->PrintFlags;
        return flags.bOffsetSort ? SEPARATION_OFFSET : flags.bRotateSort ? SEPARATION_ROTATE : SEPARATION_OFF;
    },
    [](const Settings& settings, double value) {
        settings.pMain->PrintFlags.bOffsetSort = value == SEPARATION_OFFSET;
        settings.pMain->PrintFlags.bRotateSort = value == SEPARATION_ROTATE;
    },
};

constexpr LONG FOLD_OFF = 0, FOLD_BI = 1, FOLD_TRI = 2;
constexpr TicketKeyword FOLDS[] = {{FOLD_OFF, Psk(u"Off")}, {FOLD_BI, Priv(u"BiFold")}, {FOLD_TRI, Priv(u"TriFold")}};
bool HasFolder(const Settings& settings) { return settings.pModel && (settings.pModel->Flags7.Fold2 || settings.pModel->Flags7.Fold3); }
LONG GetFold(const Settings& settings) {
    if (settings.pModel && settings.pModel->Flags7.Fold2 && settings.pMain->Fold.bBiFold) return FOLD_BI;
    return settings.pModel && settings.pModel->Flags7.Fold3 && settings.pMain->Fold.bTriFold ? FOLD_TRI : FOLD_OFF;
}
// Tickets have no words for the other folds.
bool HasWordForFold(const Settings& settings) {
    if (!HasFolder(settings)) return false;
    const auto& units = settings.pModel->Flags8;
    const PD_MAIN_Fold2 other = settings.pMain->Fold2;
    return GetFold(settings) != FOLD_OFF || !((units.FoldZ && other.bZFold) || (units.FoldHalfZ && other.bEngineeringFold));
}
constexpr SettingField FOLD = {HasMain, [](const Settings& settings) -> double { return GetFold(settings); },
                               [](const Settings& settings, double value) {
                                   settings.pMain->Fold.bBiFold = value == FOLD_BI;
                                   settings.pMain->Fold.bTriFold = value == FOLD_TRI;
                                   if (value != FOLD_OFF) settings.pMain->Fold2.bZFold = settings.pMain->Fold2.bEngineeringFold = 0;
                               }};

bool IsFolded(const Settings& settings) { return HasFolder(settings) && (settings.pMain->Fold.bBiFold || settings.pMain->Fold.bTriFold); }
constexpr LONG FACE_OFF = 0, FACE_OUTSIDE = 1, FACE_INSIDE = 2;
constexpr TicketKeyword FOLD_FACES[] = {{FACE_OFF, Psk(u"Off")}, {FACE_OUTSIDE, Priv(u"FaceOutside")}, {FACE_INSIDE, Priv(u"FaceInside")}};
constexpr SettingField FOLD_FACE = {
    HasMain,
    [](const Settings& settings) -> double {
        if (!IsFolded(settings)) return FACE_OFF;
        const PD_MAIN_Fold fold = settings.pMain->Fold;
        return (fold.bTriFold ? fold.bTriFoldInside : settings.pMain->Fold2.bBiFoldInside) ? FACE_INSIDE : FACE_OUTSIDE;
    },
    [](const Settings& settings, double value) {
        if (value == FACE_OFF) return;
        settings.pMain->Fold2.bBiFoldInside = value == FACE_INSIDE && settings.pMain->Fold.bBiFold;
        settings.pMain->Fold.bTriFoldInside = value == FACE_INSIDE && settings.pMain->Fold.bTriFold;
    },
};
constexpr LONG ORDER_OFF = 0, ORDER_RIGHT_UP = 1, ORDER_LEFT_UP = 2;
constexpr TicketKeyword FOLD_ORDERS[] = {{ORDER_OFF, Psk(u"Off")}, {ORDER_RIGHT_UP, Priv(u"RightUp")}, {ORDER_LEFT_UP, Priv(u"LeftUp")}};
constexpr SettingField FOLD_ORDER = {
    HasMain,
    [](const Settings& settings) -> double {
        if (!settings.pMain->Fold.bTriFold) return ORDER_OFF;
        return settings.pMain->Fold.bLeftUp ? ORDER_LEFT_UP : ORDER_RIGHT_UP;
    },
    [](const Settings& settings, double value) {
        if (value != ORDER_OFF) settings.pMain->Fold.bLeftUp = value == ORDER_LEFT_UP;
    },
};

constexpr LONG ANY_SHEETS = -1, ANY_SHEETS_STORED = 63;   // all bits of the member
constexpr SettingField FOLDED_SHEETS = {
    HasMain,
    [](const Settings& settings) -> double {
        const PD_MAIN_Fold fold = settings.pMain->Fold;
        const LONG lSheets = fold.bTriFold ? fold.nFoldSheets : fold.nBiFoldSheets;
        return lSheets == ANY_SHEETS_STORED ? ANY_SHEETS : lSheets;
    },
    [](const Settings& settings, double value) {
        const DWORD dwSheets = value == ANY_SHEETS ? ANY_SHEETS_STORED : ToMember<DWORD>(value);
        PD_MAIN_Fold& fold = settings.pMain->Fold;
        if (fold.bTriFold)
            fold.nFoldSheets = dwSheets;
        else
            fold.nBiFoldSheets = dwSheets;
    },
};

// ---- rows --------------------------------------------------------------------------------------------------------------------
constexpr TicketRow FEATURES[] = {
    {.name = Psk(u"JobStapleAllDocuments"), .words = STAPLE_WORDS, .field = STAPLES, .bResets = true},
    {.name = Psk(u"JobHolePunch"), .words = PUNCH_EDGES, .field = PUNCH, .bResets = true},
    {.name = Priv(u"HoleCount"), .words = HOLE_COUNTS, .field = HOLE_COUNT, .bReadByItsFeature = true},
    {.name = Psk(u"JobBindAllDocuments"), .words = BINDINGS, .field = BINDING},
    {.name = Priv(u"JobBindAllDocumentsFeedingEdge"), .words = FEEDING_EDGES, .field = FEEDING_EDGE, .bReadByItsFeature = true},
    {.name = Priv(u"JobSeparation"), .words = SEPARATIONS, .field = SEPARATION, .bResets = true},
    {.name = Priv(u"JobFold"), .words = FOLDS, .field = FOLD, .isWritten = HasWordForFold, .isRead = HasFolder, .bResets = true},
    {.name = Priv(u"JobFoldFace"), .words = FOLD_FACES, .field = FOLD_FACE, .isWritten = HasFolder, .bReadByItsFeature = true},
    {.name = Priv(u"JobFoldOrder"), .words = FOLD_ORDERS, .field = FOLD_ORDER, .isWritten = HasFolder, .bReadByItsFeature = true},
};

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
    {.name = Psk(u"JobBindAllDocumentsGutter"), .type = XSD_INTEGER, .field = GUTTER_FIELD(dGutter), .isWritten = HasAnyGutter},
    {.name = Priv(u"JobBindAllDocumentsGutterY"), .type = XSD_INTEGER, .field = GUTTER_FIELD(dGutterY), .isWritten = IsBoundOrHasGutter},
    {.name = Priv(u"JobScaleToFit"),
     .type = XSD_STRING,
     .words = FITS,
     .field = MAIN_FIELD(PrintFlags.bNoScaleToFit),
     .isWritten = MayBeScaledToFit,
     .bResets = true},
    {.name = Priv(u"JobFoldSheetCount"),
     .type = XSD_INTEGER,
     .field = FOLDED_SHEETS,
     .isWritten = IsFolded,
     .bReadByItsFeature = true,
     .lMin = ANY_SHEETS,
     .lMax = ANY_SHEETS_STORED},
};

}   // namespace

constinit const TicketRowSet FINISHING_ROWS = {FEATURES, PARAMETERS};
