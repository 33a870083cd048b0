// While one lives, the printer's setup is as it is stored, without what the current user laid over it: whatever is made from it
// holds for everybody.
#pragma once
#include "printerdata/SavedSetup.h"

class CPrinterData::CStoredSetupUse {
public:
    explicit CStoredSetupUse(CPrinterData& printerData) : m_printerData(printerData) {
        const bool bLoaded = printerData.ViewPrinterSetup() && printerData.m_pSavedPrinterSetup;
        const std::optional<PRINTER_SETUP> stored = bLoaded ? printerData.ReadSetupNow() : std::nullopt;
        m_bUnread = bLoaded ? !stored : printerData.m_bSetupUnread;
        if (!stored) return;
        m_own.emplace(printerData);
        *printerData.m_pPrinterSetup = *printerData.m_pSavedPrinterSetup = *stored;
    }
    ~CStoredSetupUse() {
        if (m_own && m_printerData.m_pPrinterSetup) m_own->Restore(m_printerData);
    }
    bool IsUnread() const { return m_bUnread; }   // then the user's is still in use

    CStoredSetupUse(const CStoredSetupUse&) = delete;
    CStoredSetupUse& operator=(const CStoredSetupUse&) = delete;

private:
    CPrinterData& m_printerData;
    bool m_bUnread;
    std::optional<SavedSetup> m_own;
};
