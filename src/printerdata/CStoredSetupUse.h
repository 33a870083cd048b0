// While one lives, the printer's setup is as it is stored, without what the current user laid over it: whatever is made from it
// holds for everybody.
#pragma once
#include "printerdata/CPrinterData.h"

class CPrinterData::CStoredSetupUse {
public:
    explicit CStoredSetupUse(CPrinterData& printerData) : m_printerData(printerData) {
        if (!printerData.ViewPrinterSetup() || !printerData.m_pSavedPrinterSetup) return;
        const std::optional<PRINTER_SETUP> stored = printerData.ReadSetupNow();
        if (std::exchange(printerData.m_bSetupUnread, false) || !stored) return;
        m_own = {*printerData.m_pPrinterSetup, *printerData.m_pSavedPrinterSetup};
        *printerData.m_pPrinterSetup = *printerData.m_pSavedPrinterSetup = *stored;
    }
    ~CStoredSetupUse() {
        if (!m_own || !m_printerData.m_pPrinterSetup) return;
        std::tie(*m_printerData.m_pPrinterSetup, *m_printerData.m_pSavedPrinterSetup) = *m_own;
    }
    CStoredSetupUse(const CStoredSetupUse&) = delete;
    CStoredSetupUse& operator=(const CStoredSetupUse&) = delete;

private:
    CPrinterData& m_printerData;
    std::optional<std::pair<PRINTER_SETUP, PRINTER_SETUP>> m_own;   // in use, and as it was read
};
