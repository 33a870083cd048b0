// Colours.
#include <algorithm>
#include "api/ModelIds.h"
#include "options/OptionTable.h"
#include "settings/ColorFields.h"

namespace {

// ---- colour modes ----------------------------------------------------------------------------------------------------------------
constexpr DWORD DEVICE_4BPP = 1, GLOSS = 2, MONO_MARKER = 4;

// Settles the fields that go with a new mode, before SetColorMode stores the mode itself. It isn't
// called for monochrome or custom.
void SetBlacks(const OptionCall& call, DWORD dwMode, DWORD dwFlags) {
    PD_MAIN& main = call.main;
    if (dwMode == COLORMODE_TWO_COLOR && !call.model.Flags7.TwoColorDevice) return;
    // One mode turns this on and the other modes that get here turn it off. SetBlackText relies on
    // it to know which grey setting to go back to.
    main.PrintFlags.bGraysWithBlackToner = dwMode == COLORMODE_FULL_BLACK_GRAYS;
    // Black text outlives a change to full colour but no other change that comes through here.
    if (dwMode != COLORMODE_FULL) main.Image.bBlackText = 0;
    // Zero flags are stored as MONO_MARKER, so a caller who sets 0 reads back 4 from GetColorMode.
    if (dwMode == COLORMODE_TWO_COLOR) main.nTwoColorFlags = static_cast<LONG>(dwFlags ? dwFlags : MONO_MARKER);
}

OptionResult SetColorMode(const OptionCall& call, const COLOR_MODE_OPTION& value) {
    const DWORD dwMode = static_cast<DWORD>(value.lMode), dwFlags = value.dwFlags;
    PD_MAIN& main = call.main;
    if (!IsOneOf(dwMode, COLORMODE_FULL, COLORMODE_MONOCHROME, COLORMODE_CUSTOM, COLORMODE_FULL_BLACK_GRAYS, COLORMODE_TWO_COLOR))
        return OPTERR_ARGUMENT;
    if (!call.model.Flags1.ColorDevice) return OPTERR_MODEL;
    // Both bits together, as in 5 or 7, are refused on these UI types whatever the mode is. This
    // stands before the first write, so a refusal changes nothing.
    if (dwFlags & DEVICE_4BPP && dwFlags & MONO_MARKER && IsOneOf(call.model.Flags2.Color_UI_Type, 2, 4, 6)) return REFUSED_SILENTLY;
    if (dwMode == COLORMODE_CUSTOM) {
        // The three bits are stored one by one: flags of 5 turn on bDevice4Bpp and bMonoMarker and
        // turn both gloss fields off.
        main.ColorOptions.bDevice4Bpp = (dwFlags & DEVICE_4BPP) != 0;
        main.ColorOptions.bGloss = main.ColorOptions.bGloss2 = (dwFlags & GLOSS) != 0;
        main.ColorOptions.bMonoMarker = (dwFlags & MONO_MARKER) != 0;
        return DONE;
    }
    // Monochrome skips this, so the black text setting survives a change to monochrome and from
    // there to full colour.
    if (dwMode != COLORMODE_MONOCHROME) SetBlacks(call, dwMode, dwFlags);
    main.Color.nColorMode = static_cast<WORD>(dwMode);
    return DONE;
}

OptionResult GetColorMode(const OptionCall& call, COLOR_MODE_OPTION& value) {
    if (!call.model.Flags1.ColorDevice) return OPTERR_MODEL;
    const PD_MAIN& main = call.main;
    const PD_MAIN_ColorOptions options = main.ColorOptions;
    value.lMode = main.Color.nColorMode;
    // The flags have two homes: two-colour mode answers with the number that SetBlacks stored, the
    // other modes with the bits of ColorOptions.
    value.dwFlags = value.lMode == COLORMODE_TWO_COLOR
                        ? static_cast<DWORD>(main.nTwoColorFlags)
                        : (options.bDevice4Bpp ? DEVICE_4BPP : 0) | (options.bGloss ? GLOSS : 0) | (options.bMonoMarker ? MONO_MARKER : 0);
    return DONE;
}

// ---- correction --------------------------------------------------------------------------------------------------------------------
bool MayCorrectColors(const Settings& settings) {
    const DWORD dwMode = settings.pMain->Color.nColorMode;
    // Monochrome leaves no colours to correct, and neither does custom mode with the mono marker.
    // The setters of correction and adjustment ask this; their getters ask just for a colour
    // model, so the values can still be read in monochrome.
    return IsColorModel(settings) && dwMode != COLORMODE_MONOCHROME &&
           !(dwMode == COLORMODE_CUSTOM && settings.pMain->ColorOptions.bMonoMarker);
}

// The order is part of the interface: callers pass these as 0, 1 and 2.
enum CorrectionOption : LONG { CORRECTION_NONE, CORRECTION_DRIVER, CORRECTION_HOST };

OptionResult SetColorCorrect(const OptionCall& call, const COLOR_CORRECT_OPTION& value) {
    PD_MAIN& main = call.main;
    const auto isKind = [](LONG lKind) { return lKind >= 0 && lKind <= 2; };
    // One range test serves both numbers, as both run from 0 to 2. The intent is checked even
    // where it won't be used, so a bad one refuses the whole request.
    if (!MayCorrectColors(call.settings) || !isKind(value.lCorrection) || !isKind(value.lIntent)) return REFUSED_SILENTLY;
    // The range was checked above, so exactly one of these three bits ends up set.
    main.ColorCorrect.bNone = value.lCorrection == CORRECTION_NONE;
    main.ColorCorrect.bStyle = value.lCorrection == CORRECTION_DRIVER;
    main.ColorCorrect.bHostMatching = value.lCorrection == CORRECTION_HOST;
    // Keeps the public device mode in step with the private bits: with host matching the system
    // does the colour management, otherwise it is switched off there.
    call.devMode.dmICMMethod = value.lCorrection == CORRECTION_HOST ? DMICMMETHOD_SYSTEM : DMICMMETHOD_NONE;
    if (value.lCorrection == CORRECTION_NONE) main.wColorCorrectStyle = setting::STYLE_OF_NOTHING;
    // After host matching or no correction the style word holds a marker and not a style, so the
    // driver's correction starts with the printer's settings. A real style chosen earlier is kept.
    if (value.lCorrection == CORRECTION_DRIVER && IsOneOf(main.wColorCorrectStyle, setting::STYLE_OF_HOST, setting::STYLE_OF_NOTHING))
        main.wColorCorrectStyle = setting::STYLE_PRINTER_SETTINGS;
    if (value.lCorrection != CORRECTION_HOST) return DONE;
    main.wColorCorrectStyle = setting::STYLE_OF_HOST;
    // DEVMODE counts intents from 1, callers from 0: 2 is stored as 3, and GetColorCorrect takes
    // the 1 off again. Without host matching the stored intent stays as it was.
    call.devMode.dmICMIntent = static_cast<DWORD>(value.lIntent) + 1;
    return DONE;
}

OptionResult GetColorCorrect(const OptionCall& call, COLOR_CORRECT_OPTION& value) {
    const DWORD dwIntent = call.devMode.dmICMIntent;
    // Just 1 to 3 have a counterpart among the caller's 0 to 2. An intent of 0 would come out as
    // -1, and DEVMODE also allows larger numbers.
    if (!IsColorModel(call.settings) || dwIntent < 1 || dwIntent > 3) return REFUSED_SILENTLY;
    const PD_MAIN_ColorCorrect correct = call.main.ColorCorrect;
    value.lIntent = static_cast<LONG>(dwIntent) - 1;
    if (correct.bStyle)
        value.lCorrection = CORRECTION_DRIVER;
    else if (correct.bHostMatching)
        value.lCorrection = CORRECTION_HOST;
    else if (correct.bNone)
        value.lCorrection = CORRECTION_NONE;
    return DONE;
}

OptionResult SetColorAdjustment(const OptionCall& call, DWORD dwID) {
    if (!MayCorrectColors(call.settings) || dwID > 3) return REFUSED_SILENTLY;
    call.main.dwColorAdjustID = dwID;
    return DONE;
}
OptionResult GetColorAdjustment(const OptionCall& call, DWORD& dwID) {
    if (!IsColorModel(call.settings)) return REFUSED_SILENTLY;
    dwID = call.main.dwColorAdjustID;
    return DONE;
}

OptionResult SetColorStyle(const OptionCall& call, DWORD dwStyle) {
    if (!IsColorModel(call.settings) || !IsOneOf(dwStyle, 0, 1, 2, 3, 10, 11, 12)) return REFUSED_SILENTLY;
    // The word doubles as the marker for host matching and for no correction, so it is written
    // just while the driver's correction is on. Otherwise a valid style is accepted with DONE and
    // not stored.
    if (call.main.ColorCorrect.bStyle) call.main.wColorCorrectStyle = static_cast<WORD>(dwStyle);
    return DONE;
}
OptionResult GetColorStyle(const OptionCall& call, DWORD& dwStyle) {
    if (!IsColorModel(call.settings)) return REFUSED_SILENTLY;
    dwStyle = call.main.wColorCorrectStyle;
    return DONE;
}

// ---- black texts, two colours -------------------------------------------------------------------------------------------------------
OptionResult SetBlackText(const OptionCall& call, DWORD dwOn) {
    PD_MAIN& main = call.main;
    // Turning black text off is allowed in two-colour mode too; just turning it on is refused.
    if (dwOn && main.Color.nColorMode == COLORMODE_TWO_COLOR) return OPTERR_BLACK_TEXT;
    // While bGraysWithBlackToner is set, the mode swaps with the switch: on turns full colour with
    // black greys into plain full colour, off turns it back. The flag itself stays, which is what
    // makes the way back possible. Other modes are left alone.
    const WORD wFrom = dwOn ? COLORMODE_FULL_BLACK_GRAYS : COLORMODE_FULL, wTo = dwOn ? COLORMODE_FULL : COLORMODE_FULL_BLACK_GRAYS;
    if (main.PrintFlags.bGraysWithBlackToner && main.Color.nColorMode == wFrom) main.Color.nColorMode = wTo;
    main.Image.bBlackText = dwOn != 0;
    return DONE;
}
OptionResult GetBlackText(const OptionCall& call, BYTE& bOn) {   // callers have room for no more
    bOn = call.main.Image.bBlackText;
    return DONE;
}

OptionResult SetTwoColors(const OptionCall& call, const TWO_COLOR_OPTION& value) {
    if (!call.model.Flags7.TwoColorDevice) return OPTERR_MODEL;
    PD_MAIN& main = call.main;
    bool bAnySet = false;
    // Starts at 1: entry 0 is stored below but doesn't count as a choice.
    for (SIZE_T i = 1; i < std::size(value.lOn); ++i) bAnySet |= value.lOn[i] != 0;
    // With nothing on from entry 1 onwards, just entry 0 is written and the others keep their old
    // values. For 1, 0, 0 and so on the first is stored as on, the rest stay and wTwoColorSet
    // becomes 0.
    for (SIZE_T i = 0; i < (bAnySet ? std::size(value.lOn) : 1); ++i) main.abTwoColorOn[i] = value.lOn[i] != 0;
    main.wTwoColorSet = bAnySet;
    main.wTwoColorValue1 = value.wValue1;
    main.wTwoColorValue2 = value.wValue2;
    main.Color.nColorMode = COLORMODE_TWO_COLOR;
    return DONE;
}
OptionResult GetTwoColors(const OptionCall& call, TWO_COLOR_OPTION& value) {
    if (!call.model.Flags7.TwoColorDevice) return OPTERR_MODEL;
    // Values from an earlier SetTwoColors stay stored when the mode changes, but they are not
    // reported until two-colour mode is back.
    if (call.main.Color.nColorMode != COLORMODE_TWO_COLOR) return OPTERR_NO_TABLE;
    for (SIZE_T i = 0; i < std::size(value.lOn); ++i) value.lOn[i] = call.main.abTwoColorOn[i];
    value.wValue1 = call.main.wTwoColorValue1;
    value.wValue2 = call.main.wTwoColorValue2;
    return DONE;
}

// ---- balance: four values for each channel ---------------------------------------------------------------------------------------------
constexpr DWORD CHANNELS = 4;
// What is out of range becomes neutral and isn't cut to the nearest end: 7 gives 0 and not 5,
// while -5 stays. Reading uses it as well, so a stored number outside the range comes out as 0.
constexpr LONG LimitBalance(LONG lValue) { return lValue < -5 || lValue > 5 ? 0 : lValue; }

// Has to pass before the channel is used as an index, as channel 4 would lie behind the last one.
OptionError CheckChannel(const OptionCall& call, DWORD dwChannel) {
    if (!call.model.Flags8.Color_Balance) return OPTERR_UNSUPPORTED;
    return dwChannel < CHANNELS ? OPTERR_NONE : OPTERR_ARGUMENT;
}
OptionResult SetColorBalance(const OptionCall& call, COLOR_BALANCE_OPTION& value) {   // the caller sees what became of his values
    const DWORD dwChannel = value.dwChannel;
    if (const OptionError eError = CheckChannel(call, dwChannel)) return eError;
    for (SIZE_T i = 0; i < std::size(value.lValues); ++i) value.lValues[i] = LimitBalance(value.lValues[i]);
    PD_MAIN& main = call.main;
    main.dwColorBalanceChannel = dwChannel;
    // The value picks the array and the channel picks the element: lValues[1] of channel 2 goes to
    // nColorBalance2[2]. GetColorBalance reads by the same scheme.
    main.nColorBalance1[dwChannel] = value.lValues[0];
    main.nColorBalance2[dwChannel] = value.lValues[1];
    main.nColorBalance3[dwChannel] = value.lValues[2];
    main.nColorBalance4[dwChannel] = value.lValues[3];
    return DONE;
}
OptionResult GetColorBalance(const OptionCall& call, COLOR_BALANCE_OPTION& value) {
    const DWORD dwChannel = value.dwChannel;
    if (const OptionError eError = CheckChannel(call, dwChannel)) return eError;
    const PD_MAIN& main = call.main;
    value.lValues[0] = LimitBalance(main.nColorBalance1[dwChannel]);
    value.lValues[1] = LimitBalance(main.nColorBalance2[dwChannel]);
    value.lValues[2] = LimitBalance(main.nColorBalance3[dwChannel]);
    value.lValues[3] = LimitBalance(main.nColorBalance4[dwChannel]);
    return DONE;
}

constexpr OptionRow OPTIONS[] = {
    OwnOption<SetColorMode, GetColorMode>(50, "ColorMode").LockedBy(LOCK_MONO).WithoutValue(REFUSED_SILENTLY),
    OwnOption<SetColorCorrect, GetColorCorrect>(51, "ColorCorrect").WithoutValue(REFUSED_SILENTLY),
    OwnOption<SetColorAdjustment, GetColorAdjustment>(52, "ColorAdj", OptionForm::Number),
    OwnOption<SetColorStyle, GetColorStyle>(53, "ColorReprod", OptionForm::Number),
    OwnOption<SetBlackText, GetBlackText>(58, "PrintTextAsBlack", OptionForm::Flag),
    OwnOption<SetTwoColors, GetTwoColors>(59, "2Colorsettings"),
    OwnOption<SetColorBalance, GetColorBalance>(10030, "ColorBalance"),
};

}   // namespace

// The rows are constants with static storage, so the span stays valid as long as the module is
// loaded.
std::span<const OptionRow> GetColorOptions() { return OPTIONS; }
