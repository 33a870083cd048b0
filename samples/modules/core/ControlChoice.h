// What a person does in one control until anything else changes the settings. Each value is laid over the settings as they were before
// the first of them, so that nothing stays of those that were only passed on the way.
#pragma once
#include <optional>
#include <vector>
#include "api/CApiPrinterData.h"
#include "platform/windows.h"
#include "settings/Settings.h"

class ControlChoice {
public:
    // Without a value the settings are as before the first one. False: they were already what they shall be.
    bool Set(CApiPrinterData& printer, HWND hwndControl, const SettingField& field, std::optional<LONG> value);
    void NoteFollowers(CApiPrinterData& printer) { m_last.emplace(printer); }   // others may have changed settings in turn
    bool IsPossible(CApiPrinterData& printer, HWND hwndControl, const SettingField& field, LONG lValue) const;

private:
    struct SavedSettings {
        explicit SavedSettings(CApiPrinterData& printer);
        bool operator==(const SavedSettings&) const = default;
        void Restore(CApiPrinterData& printer) const;
        void RestoreDevices(CApiPrinterData& printer) const;

        std::vector<BYTE> devMode;
        DWORD dwInstalledOptions, dwDeviceFlags;
        WORD wPunchUnit;
    };
    bool IsGoingOn(CApiPrinterData& printer, HWND hwndControl) const;

    HWND m_hwndControl = nullptr;
    std::optional<SavedSettings> m_before, m_last;
};
