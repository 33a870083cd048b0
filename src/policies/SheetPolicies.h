// Policies hold for what a property sheet shows and offers, and for what is printed. What the sheet hands back is what somebody chose:
// it comes to light again when a policy is lifted.
#pragma once
#include "common/Secrets.h"
#include "printerdata/CPrinterData.h"

namespace policies {

class SheetPolicies {
public:
    // Over the printer's current settings. False: the user couldn't sign in at the print-management server.
    bool LayOver(CPrinterData& printer);
    // From the current settings, which keep what has been chosen since.
    void TakeOff(CPrinterData& printer) const;

private:
    void LayOverProfile(CPrinterData& printer);
    void KeepConfirmed(CPrinterData& printer, QVPM_AREA forced);
    void NoteForced(CPrinterData& printer);

    SecretData m_chosen, m_forced;   // the settings before and after
    bool m_bConfirmed = false;       // the user is told of what is forced, and keeps it
};

}   // namespace policies
