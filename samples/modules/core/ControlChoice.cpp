/*
 * Makes several choices in a row in one control count as one, each starting from the settings
 * before the first. m_before holds those settings and m_last the ones after the latest choice;
 * IsGoingOn compares the present ones with m_last, so a change from elsewhere starts anew. When 1
 * and then 12 are typed, 12 is applied as if 1 had never been set.
 */
#include "ControlChoice.h"
#include <cstring>
#include "SettingChoice.h"

ControlChoice::SavedSettings::SavedSettings(CApiPrinterData& printer)
    : devMode(CopyDevMode(printer.GetDevModeW())),
      dwInstalledOptions(printer.ViewPrinterSetup()->dwInstalledOptions),
      dwDeviceFlags(printer.ViewPrinterSetup()->dwDeviceFlags),
      wPunchUnit(printer.ViewPrinterSetup()->wPunchUnit) {}

void ControlChoice::SavedSettings::Restore(CApiPrinterData& printer) const {
    DEVMODEW* const pDevMode = printer.GetDevModeW();
    // A device mode of another size is left alone, since the copy could run past its end.
    if (GetDevModeSize(pDevMode) == devMode.size()) std::memcpy(static_cast<void*>(pDevMode), devMode.data(), devMode.size());
    RestoreDevices(printer);
}

void ControlChoice::SavedSettings::RestoreDevices(CApiPrinterData& printer) const {
    printer.GetPrinterSetup()->dwInstalledOptions = dwInstalledOptions;
    printer.GetPrinterSetup()->dwDeviceFlags = dwDeviceFlags;
    printer.GetPrinterSetup()->wPunchUnit = wPunchUnit;
}

bool ControlChoice::IsGoingOn(CApiPrinterData& printer, HWND hwndControl) const {
    return hwndControl == m_hwndControl && m_last == SavedSettings(printer);
}

bool ControlChoice::Set(CApiPrinterData& printer, HWND hwndControl, const SettingField& field, std::optional<LONG> value) {
    const auto isSet = [&] { return !value || static_cast<LONG>(field.get({&printer, printer.GetDevModeW()})) == *value; };
    if (!IsGoingOn(printer, hwndControl)) {
        if (isSet()) return false;
        m_hwndControl = hwndControl;
        m_before.emplace(printer);
    }
    // Has to be taken before Restore overwrites what was shown.
    std::vector<BYTE> shown = CopyDevMode(printer.GetDevModeW());
    m_before->Restore(printer);
    // No value, or the one from before the first choice, needs nothing beyond the restoring.
    if (!isSet()) Choose(printer, *printer.GetDevModeW(), field, *value, reinterpret_cast<DEVMODEW*>(shown.data()));
    m_last.emplace(printer);
    return true;
}

bool ControlChoice::IsPossible(CApiPrinterData& printer, HWND hwndControl, const SettingField& field, LONG lValue) const {
    if (!IsGoingOn(printer, hwndControl)) return ::IsPossible(printer, *printer.GetDevModeW(), field, lValue);
    // The check reads the device mode from the copy but the devices from the printer, so these are
    // exchanged for the question and put back afterwards.
    m_before->RestoreDevices(printer);
    const bool bPossible = ::IsPossible(printer, *reinterpret_cast<const DEVMODEW*>(m_before->devMode.data()), field, lValue);
    m_last->RestoreDevices(printer);
    return bPossible;
}
