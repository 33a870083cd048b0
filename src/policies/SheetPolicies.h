// Policies hold for what a property sheet shows and offers, and for what is printed. What the sheet hands back is what somebody chose:
// it comes to light again when a policy is lifted.
#pragma once
#include <vector>
#include "printerdata/CPrinterData.h"

namespace policies {

class SheetPolicies {
public:
    // Over the printer's current settings. False: the user couldn't sign in at the print-management server.
    bool LayOver(CPrinterData& printer);
    // From the current settings, which keep what has changed since.
    void TakeOff(CPrinterData& printer) const;

private:
    void KeepConfirmed(CPrinterData& printer, const PD_MAIN& forced);

    std::vector<BYTE> m_chosen, m_forced;   // the settings before and after
};

}   // namespace policies
