// While one lives, neither colour nor quality is locked: settings that are stored keep their own for the day when they no longer are.
#pragma once
#include <array>
#include "printerdata/CPrinterData.h"

class UnlockedSetup {
public:
    explicit UnlockedSetup(CPrinterData& printer) : m_printer(printer) {
        const auto setups = GetSetups();
        for (SIZE_T n = 0; n < setups.size(); ++n)
            if (setups[n]) m_locks[n] = Exchange(*setups[n], {});
    }
    ~UnlockedSetup() {
        const auto setups = GetSetups();
        for (SIZE_T n = 0; n < setups.size(); ++n)
            if (setups[n]) Exchange(*setups[n], m_locks[n]);
    }
    UnlockedSetup(const UnlockedSetup&) = delete;
    UnlockedSetup& operator=(const UnlockedSetup&) = delete;

private:
    struct Locks {
        bool bColor = false, bSecurity = false;
    };
    static Locks Exchange(PRINTER_SETUP& setup, Locks locks) {
        const Locks former = {setup.JobFlags.bColorRestricted != 0, setup.JobFlags.bLockSecurity != 0};
        setup.JobFlags.bColorRestricted = locks.bColor;
        setup.JobFlags.bLockSecurity = locks.bSecurity;
        return former;
    }
    std::array<PRINTER_SETUP*, 2> GetSetups() const { return {m_printer.GetSetupToChange(), m_printer.GetSavedPrinterSetup()}; }

    CPrinterData& m_printer;
    std::array<Locks, 2> m_locks;   // of the one in use, and as it was read
};
