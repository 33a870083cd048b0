// Loads the control sets of the registered modules into a settings object. Registrations that are missing, or older than the
// driver's files, are brought up to date first.
#pragma once
#include <string>
#include "printerdata/CPrinterData.h"

class CPrinterData::CControlSetLoader {
public:
    explicit CControlSetLoader(CPrinterData& printerData);
    bool Load();   // false when the settings can't be used with the modules there are

private:
    enum class Verdict { Load, ReadAgain, GiveUp };

    bool LoadFeatureSets();
    void LoadModule(const MODULE_REG_ENTRY& entry, DWORD dwNumber);
    HMODULE LoadDll(const std::u16string& fileName);
    bool MoveToClusterFolder();

    void RepairRegistrations();
    Verdict CheckCoreModule(const MODULE_REG_ENTRY& entry);
    bool AcceptOtherVersion(const MODULE_REG_ENTRY& entry, ULONGLONG ullInstalled);
    Verdict UpgradePrinter();
    WORD GetSettingsVersion() const;

    CPrinterData& m_printerData;
    std::u16string m_folder;   // with a separator at its end
    int m_nAttempts = 0;       // to bring registrations and settings up to date
};
