/*
 * Turns the number of a policy into a flag of the Force area and, for some policies, into values
 * of the private block or the printer setup. The object holds references to the caller's data,
 * which must outlive it. The order of calls matters for mail: Monochrome looks at the flag that
 * MailProgram sets.
 */
#include "policies/ForcedSettings.h"
#include "modeldata/ModelTests.h"

namespace policies {

constexpr DWORD ON = 1;

ForcedSettings::ForcedSettings(CPrinterData& printerData, const PRINTER_SETUP& setup, DEVMODEW& devMode, PD_MAIN& main, Occasion occasion,
                               Source source)
    : m_printerData(printerData),
      m_setup(setup),
      m_devMode(devMode),
      m_main(main),
      m_force(main.Qvpm.Force),
      m_pModel(printerData.GetModelHeader()),
      m_occasion(occasion),
      m_source(source) {}

void ForcedSettings::RestrictPrint(DWORD dwValue) {
    m_force.bRestrictPrint = dwValue == ON;
    m_printerData.LayOverPrinterSetup([=](PRINTER_SETUP& setup) { setup.bPrintRestricted = dwValue == ON; });
}

// Without a known colour model, or with the mail flag set, black and white is forced whatever the
// number is: even 2 on a monochrome device gives bForceMono = 1.
void ForcedSettings::Monochrome(DWORD dwValue) {
    const bool bColour = m_pModel && m_pModel->Flags1.ColorDevice && !m_force.bOutlook;
    m_force.bForceMono = !bColour || dwValue == ON;
    m_printerData.SetMonoPolicy(&m_devMode);
}

void ForcedSettings::Tonerlite(DWORD dwValue) {
    const bool bUnusable =
        m_printerData.IsGenericDriver() && m_pModel && m_pModel->Flags1.ColorDevice && !m_printerData.IsTonerliteAvailable(&m_devMode);
    m_force.bForceTonerlite = dwValue == ON && IsTonerForceAllowed(m_pModel, m_setup.bPdlID) && !bUnusable;
    // A server policy at the start of a document leaves the security lock as it is; the other
    // three combinations clear it once toner saving is forced.
    const bool bOpensLock = m_occasion == Occasion::Preferences || m_source == Source::GroupPolicies;
    if (m_force.bForceTonerlite && bOpensLock)
        m_printerData.LayOverPrinterSetup([](PRINTER_SETUP& setup) { setup.JobFlags.bLockSecurity = setup.LockFlags.bSecurity = 0; });
}

void ForcedSettings::Duplex(DWORD dwValue) {
    m_force.bForceDuplex = dwValue == ON && IsDuplexForceAllowed(m_pModel, &m_setup);
    m_printerData.SetDuplexPolicy(&m_devMode);
}

void ForcedSettings::PrintSize(DWORD dwValue) {
    m_force.bForcePrintSize = dwValue != 0;
    // Zero leaves the stored size alone; other numbers are cut to 16 bits.
    if (dwValue) m_main.Qvpm.wPrintSize = static_cast<WORD>(dwValue);
}

void ForcedSettings::QuickPrint(DWORD dwValue) {
    constexpr DWORD ONLY_QUICK_PRINT = 2;
    if (m_occasion != Occasion::Preferences) return;   // it decides which pages the sheet has
    m_force.bForceQuickPrint = dwValue == ON;
    // Any number but 1 clears the flag, yet leaves the tab setting as it was.
    if (m_force.bForceQuickPrint)
        m_printerData.LayOverPrinterSetup([](PRINTER_SETUP& setup) { setup.JobFlags.nQuickPrintTab = ONLY_QUICK_PRINT; });
}

void ForcedSettings::PagesPerSheet(DWORD dwValue) {
    constexpr DWORD NO_POLICY = 0, SINGLE = 1;
    // Neither 0 nor 1 forces anything, but 0 also resets the stored number to 1. A 4 sets the flag
    // and stores 4.
    m_force.bForceNup = dwValue != NO_POLICY && dwValue != SINGLE;
    if (dwValue == NO_POLICY) m_main.Qvpm.bForcedPagesPerSheet = SINGLE;
    if (m_force.bForceNup) m_main.Qvpm.bForcedPagesPerSheet = static_cast<BYTE>(dwValue);
    m_printerData.SetNupPolicy(&m_devMode);
}

void ForcedSettings::RestrictCopies(DWORD dwValue) {
    m_force.bRestrictCarbonCopy = dwValue == ON;
    m_printerData.SetJobStoragePolicy(&m_devMode);
}

void ForcedSettings::MailProgram(DWORD dwValue) {
    m_force.bOutlook = dwValue != 0;
    if (dwValue) m_main.Qvpm.wOutlookCount = static_cast<WORD>(dwValue);
}

}   // namespace policies
