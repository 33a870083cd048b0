// What an administrator has locked is as the printer's default has it, whoever chose something else, and however long ago.
#pragma once
#include <vector>
#include "settings/Settings.h"

class LockedFeatures {
public:
    LockedFeatures(CApiPrinterData& printer, const PRINTER_SETUP* pSetup);

    void Hold(const Settings& settings);                    // with their main block
    std::vector<BYTE>& GetDefault() { return m_default; }   // empty: nothing is locked

private:
    std::vector<BYTE> m_default;
};
