// The printer's setup as it was, to be put back: what others write into it meanwhile neither stays nor is stored.
#pragma once
#include <optional>
#include "common/SecretCopy.h"
#include "printerdata/CPrinterData.h"

class SavedSetup {
public:
    explicit SavedSetup(CPrinterData& printer) {
        if (const PRINTER_SETUP* pSetup = printer.ViewPrinterSetup()) m_inUse = *pSetup;
        if (const PRINTER_SETUP* pAsRead = printer.GetSavedPrinterSetup()) m_asRead = *pAsRead;
    }

    void Restore(CPrinterData& printer) const {
        if (PRINTER_SETUP* pSetup = m_inUse ? printer.GetSetupToChange() : nullptr) *pSetup = *m_inUse;
        if (PRINTER_SETUP* pAsRead = m_asRead ? printer.GetSavedPrinterSetup() : nullptr) *pAsRead = *m_asRead;
    }

private:
    std::optional<SecretCopy<PRINTER_SETUP>> m_inUse, m_asRead;
};
