// Tickets may tell settings of the printer as a whole. While one is only looked at, the printer data keep theirs.
#pragma once
#include <optional>
#include "api/CApiPrinterData.h"
#include "api/PrinterSetup.h"

class KeptSetup {
public:
    explicit KeptSetup(CApiPrinterData* pPrinterData) : m_pPrinterData(pPrinterData) {
        if (const PRINTER_SETUP* pSetup = pPrinterData->GetPrinterSetup()) m_Setup = *pSetup;
    }
    ~KeptSetup() {
        if (PRINTER_SETUP* pSetup = m_Setup ? m_pPrinterData->GetPrinterSetup() : nullptr) *pSetup = *m_Setup;
    }
    KeptSetup(const KeptSetup&) = delete;
    KeptSetup& operator=(const KeptSetup&) = delete;

private:
    CApiPrinterData* const m_pPrinterData;
    std::optional<PRINTER_SETUP> m_Setup;
};
