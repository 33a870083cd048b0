// Loads the control sets of the registered modules into a settings object.
#pragma once
#include <string>
#include "printerdata/CPrinterData.h"

class CPrinterData::CControlSetLoader {
public:
    explicit CControlSetLoader(CPrinterData& printerData);
    bool Load();   // false when the settings can't be used with the modules there are

private:
    bool LoadFeatureSets();
    void LoadModule(const MODULE_REG_ENTRY& entry, DWORD dwNumber);
    HMODULE LoadDll(const char* szFileName);
    bool MoveToClusterFolder();

    bool MayBeUpgradedJustNow(const MODULE_REG_ENTRY& core) const;

    CPrinterData& m_printerData;
    std::string m_folder;   // with a separator at its end
};
