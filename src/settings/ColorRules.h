// Who prints in colour, as the converters of tickets and the writer of the capabilities see it.
#pragma once
#include "modeldata/ModelTests.h"
#include "settings/Settings.h"

inline bool IsColorModel(const Settings& settings) { return settings.pModel && settings.pModel->Flags1.ColorDevice; }
inline bool IsColorRestricted(const Settings& settings) {
    return settings.pSetup && settings.pSetup->JobFlags.bColorRestricted && !(settings.pMain && settings.pMain->bColorAllowed);
}
inline bool IsColorOffered(const Settings& settings) {   // whoever may print it
    return IsColorModel(settings) && !IsSetToMonochrome(settings.pModel, settings.pSetup);
}
inline bool MayPrintColor(const Settings& settings) { return IsColorOffered(settings) && !IsColorRestricted(settings); }
bool PrintsInColor(const Settings& settings);   // and the mode is one of colour
inline bool HasScreenModes(const Settings& settings) {
    return IsColorModel(settings) && settings.pModel->Flags7.Screen_Settings_New_Halftone;
}
bool HasEdgeSmoothing(const Settings& settings);

void ResetColorCorrection(PD_MAIN& main, const MD_BASE& model);   // the printer corrects again, in its usual way
