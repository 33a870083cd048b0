// Looking at a ticket or a device mode needs it as the printer's current settings, and may change the printer's setup. When that is
// done the printer data go on with their own.
#pragma once
#include <cstring>
#include <vector>
#include "printerdata/CPrinterData.h"
#include "printerdata/SavedSetup.h"

class KeptSettings {
public:
    explicit KeptSettings(CPrinterData& printerData)
        : m_PrinterData(printerData), m_DevMode(CopyDevMode(printerData.GetDevModeW())), m_Setup(printerData) {}
    ~KeptSettings() {
        if (m_PrinterData.GetDevModeSizeW() != m_DevMode.size())
            m_PrinterData.SetCurrentDevMode(reinterpret_cast<DEVMODEW*>(m_DevMode.data()));
        if (DEVMODEW* pDevMode = m_PrinterData.GetDevModeW(); GetDevModeSize(pDevMode) == m_DevMode.size())
            std::memcpy(pDevMode, m_DevMode.data(), m_DevMode.size());   // becoming the current one had completed it
        m_Setup.Restore(m_PrinterData);
    }
    KeptSettings(const KeptSettings&) = delete;
    KeptSettings& operator=(const KeptSettings&) = delete;

private:
    CPrinterData& m_PrinterData;
    std::vector<BYTE> m_DevMode;
    const SavedSetup m_Setup;
};
