// A printer's settings by option numbers: what plug-ins and tools read and change without knowing how they are stored.
#pragma once
#include <memory>
#include <string>
#include <vector>
#include "common/Handles.h"
#include "modeldata/CMDXData.h"
#include "options/OptionErrors.h"
#include "options/OptionTable.h"
#include "options/StagedSettings.h"

struct LockedParts;

class CDriverControl {
public:
    // Null when the printer has no settings to work on. The handle stays the caller's. With an owner the options change its current
    // settings; without one the object has settings of its own, at first the printer's default.
    static std::unique_ptr<CDriverControl> CreateDriverControl(HANDLE hPrinter, CApiPrinterData* pOwner = nullptr);
    static std::unique_ptr<CDriverControl> Open(const WCHAR* szPrinterName);
    ~CDriverControl();
    CDriverControl(const CDriverControl&) = delete;
    CDriverControl& operator=(const CDriverControl&) = delete;

    // ---- options: 1 done, 0 not done, or what the option answers ----
    DWORD SetOption(DWORD dwID, void* pValue);
    DWORD GetOption(DWORD dwID, void* pValue);
    DWORD GetLastError(char* szFunction /*256 or null*/ = nullptr) const;   // an OptionError, and which function left it

    // ---- the settings as a whole ----
    DWORD SaveSettingsAsDefault();
    DWORD LoadPrinterDefaultsDevmode();
    DWORD LoadFactoryDefaultDevmode();
    DWORD SaveToPrinterDefaultsDevmode();
    DWORD SaveToFactoryDefaultDevmode();

    // ---- for the options ----
    CApiPrinterData* GetOwner() const { return m_pOwner; }
    StagedSettings& GetStaged() { return *m_pStaged; }
    CMDXData& GetModel();              // the model's tables, with what is installed
    bool IsPrinterDataWriteDenied();   // tried anew each time: rights may change
    bool IsAdminSettingsLocked();
    bool IsSettingGUILocked(DWORD dwFeatures) const;   // false when it names none
    void UnlockAdminSettings() { m_bAdminUnlocked = true; }
    bool AreAdminSettingsUnlocked() const { return m_bAdminUnlocked; }

private:
    CDriverControl() = default;
    bool Initialize(HANDLE hPrinter, CApiPrinterData* pOwner);
    std::unique_ptr<CMDXData> ReadModel(DWORD dwInstalledOptions);
    DWORD RunOption(const OptionRow& option, bool bSet, void* pValue);
    OptionResult CallOption(const OptionRow& option, bool bSet, void* pValue);
    OptionResult CheckGuards(const OptionRow& option);
    void NoteChange(const OptionRow& option);
    void CorrectSettings();   // behind everything that may change them
    DWORD Record(const std::string& function, const OptionResult& result);
    void BringBack(LockedParts parts);           // that the printer's default has kept while they were locked
    void HoldAsPrinterDefault();                 // what is locked is from now on as these settings have it
    std::vector<BYTE> MakePrinterDefault();      // of the current settings
    bool SaveDevMode();                          // as the printer's default
    void UseDevMode(std::vector<BYTE> stored);   // unless it has no settings of today's layout

    PrinterHandle m_hOpened;   // by name; before whatever uses it
    std::unique_ptr<CPrinterData> m_pOwnPrinterData;
    CPrinterData* m_pPrinterData = nullptr;
    CApiPrinterData* m_pOwner = nullptr;
    std::unique_ptr<StagedSettings> m_pStaged;
    std::vector<BYTE> m_devModeAsRead;   // what differs from it was changed here
    std::unique_ptr<CMDXData> m_pModel;
    DWORD m_dwModelOptions = 0;   // that were installed when it was read
    bool m_bAdminUnlocked = false;
    bool m_bUsersOwnStored = false, m_bPrinterChanged = false;   // by options
    std::string m_lastFunction = "CDriverControl";
    DWORD m_dwLastError = OPTERR_NONE;
};
