/*
 * Settles from the model, the setup and the main settings whether a job prints in colour and
 * whether edges can be smoothed, and puts colour correction back to its usual style.
 */
#include "settings/ColorRules.h"
#include "api/ModelIds.h"

void ResetColorCorrection(PD_MAIN& main, const MD_BASE& model) {
    constexpr WORD HOST_MATCHING = 21, NO_CORRECTION = 100;   // wColorCorrectStyle of some models
    main.ColorCorrect.bStyle = 1;
    main.ColorCorrect.bNone = main.ColorCorrect.bInkSimulation = main.ColorCorrect.bHostMatching = 0;
    main.MonitorSim.bOn = 0;
    // Other styles, and the styles of other models, stay as they are.
    if (IsOneOf(model.Flags2.Color_UI_Type, 4, 5, 6) && IsOneOf(main.wColorCorrectStyle, HOST_MATCHING, NO_CORRECTION))
        main.wColorCorrectStyle = 0;
}

bool PrintsInColor(const Settings& settings) {
    if (!MayPrintColor(settings)) return false;
    // Without main settings there is no mode that could rule colour out.
    if (!settings.pMain) return true;
    const WORD nMode = settings.pMain->Color.nColorMode;
    // A custom mode counts as colour unless bMonoMarker is set.
    return nMode != COLORMODE_MONOCHROME && !(nMode == COLORMODE_CUSTOM && settings.pMain->ColorOptions.bMonoMarker);
}

bool HasEdgeSmoothing(const Settings& settings) {
    if (!settings.pModel || !settings.pSetup || settings.pSetup->bPdlID == PDL_XPS || settings.pModel->Flags2.NoVIR) return false;
    return !IsColorModel(settings) || (!settings.pModel->Flags4.New_Tonerlite && settings.pModel->Flags2.Color_UI_Type != 4);
}
