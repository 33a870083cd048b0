// The printer's setup as it was, to be put back: what others write into it meanwhile neither stays nor is stored.
#pragma once
#include <optional>
#include "api/CApiPrinterData.h"
#include "common/Secrets.h"

class SavedSetup {
public:
    explicit SavedSetup(CApiPrinterData& printer) {
        if (const PRINTER_SETUP* pSetup = printer.GetPrinterSetup()) m_inUse = *pSetup;
        if (const PRINTER_SETUP* pAsRead = printer.GetSavedPrinterSetup()) m_asRead = *pAsRead;
    }
    ~SavedSetup() {   // logins are among them
        for (auto* pSetup : {&m_inUse, &m_asRead})
            if (*pSetup) WipeMemory(&**pSetup, sizeof **pSetup);
    }
    SavedSetup(const SavedSetup&) = delete;
    SavedSetup& operator=(const SavedSetup&) = delete;

    void Restore(CApiPrinterData& printer) const {
        if (PRINTER_SETUP* pSetup = m_inUse ? printer.GetPrinterSetup() : nullptr) *pSetup = *m_inUse;
        if (PRINTER_SETUP* pAsRead = m_asRead ? printer.GetSavedPrinterSetup() : nullptr) *pAsRead = *m_asRead;
    }

private:
    std::optional<PRINTER_SETUP> m_inUse, m_asRead;
};
