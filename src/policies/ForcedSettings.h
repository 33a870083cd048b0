// What an administrator allows his users: forced settings go into the private block, and the settings follow them. Group policies and
// the print-management server ask for the same things; only the words differ.
#pragma once
#include "printerdata/CPrinterData.h"

namespace policies {

enum class Occasion { Preferences, Job };   // settings are shown to a person; a document starts
enum class Source { GroupPolicies, Server };

class ForcedSettings {
public:
    // The device mode must have a whole main block.
    ForcedSettings(CPrinterData& printerData, const PRINTER_SETUP& setup, DEVMODEW& devMode, PD_MAIN& main, Occasion occasion,
                   Source source);

    // Each takes the number that a policy has. Where it only forces a setting, the gate does the rest: settings pass it afterwards.
    void RestrictPrint(DWORD dwValue);
    void Monochrome(DWORD dwValue);
    void Tonerlite(DWORD dwValue);
    void Duplex(DWORD dwValue);
    void PrintSize(DWORD dwValue);
    void QuickPrint(DWORD dwValue);
    void PagesPerSheet(DWORD dwValue);
    void RestrictCopies(DWORD dwValue);
    void MailProgram(DWORD dwValue);   // how many pages of a mail are printed

    PD_MAIN& GetMain() const { return m_main; }

private:
    CPrinterData& m_printerData;
    const PRINTER_SETUP& m_setup;
    DEVMODEW& m_devMode;
    PD_MAIN& m_main;
    QVPM_AREA_Force& m_force;
    const MD_BASE* const m_pModel;
    const Occasion m_occasion;
    const Source m_source;
};

}   // namespace policies
