/*
 * Keeps the mask of installed devices in step with the model's records, where bit n stands for
 * record n. InstallOption asks for requirements and conflicts first; Set then writes the mask, the
 * device flags and the punch unit together. Taking a device away is followed by a search for
 * others that can't stay without it. Checks read pSetup while changes go to pSetupToChange, so
 * both must point to the same setup.
 */
#include "InstalledOptions.h"
#include "api/ModelIds.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/PunchUnits.h"

namespace {

// The limit keeps later shifts of a 32-bit mask in range. Null also ends the loops that count
// upwards.
const MD_DEVICEOPTION* GetOption(const Settings& settings, DWORD dwOption) {
    return dwOption < MOST_DEVICE_OPTIONS ? GetRecord<MD_DEVICEOPTION>(*settings.pPrinterData, dwOption) : nullptr;
}

// Needs all the bits at once: requirement 0110 with 0010 installed leaves 0010, which is not
// enough. A requirement of zero is met in any case.
bool MeetsRequirement(const Settings& settings, const MD_DEVICEOPTION& option) {
    return (settings.pSetup->dwInstalledOptions & option.Requirement) == option.Requirement;
}

// Looks from both sides, because a conflict may be named in just one of the two records. The
// option must have a record.
bool HasRoom(const Settings& settings, DWORD dwOption) {
    const DWORD dwInstalled = settings.pSetup->dwInstalledOptions;
    if (dwInstalled & GetOption(settings, dwOption)->Confliction) return false;
    for (DWORD n = 0; const MD_DEVICEOPTION* pOther = GetOption(settings, n); ++n)
        if (dwInstalled >> n & 1 && pOther->Confliction >> dwOption & 1) return false;
    return true;
}

// The setup tells some devices twice.
void TellDevice(PRINTER_SETUP_DeviceFlags& flags, WORD wType, bool bInstalled) {
    switch (wType) {
        case OPT_HARD_DISK:
        case OPT_STORAGE:
            flags.bHardDisk = bInstalled;
            break;
        case OPT_RAM_DISK:
            flags.bRamDisk = bInstalled;
            break;
        case OPT_DUPLEX_UNIT:
            flags.bDuplexUnit = bInstalled;
            break;
        case OPT_TANDEM_UNIT:
            flags.bTandemUnit = bInstalled;
            break;
        case OPT_SSD:
            flags.bSSD = bInstalled;
            break;
    }
}

void Set(const Settings& settings, DWORD dwOption, bool bInstalled) {
    const DWORD dwBit = 1u << dwOption;
    PRINTER_SETUP& setup = *settings.pSetupToChange;
    setup.dwInstalledOptions = (setup.dwInstalledOptions & ~dwBit) | (bInstalled ? dwBit : 0);
    const MD_DEVICEOPTION& option = *GetOption(settings, dwOption);
    TellDevice(setup.DeviceFlags, option.Description, bInstalled);
    if (bInstalled) NotePunchUnit(setup, option.StringID);
}

// Begins again at the first record after a removal, since that may have taken the ground from an
// earlier one. It ends because each round clears a bit.
void RemoveWhatNeedsMore(const Settings& settings) {
    for (DWORD n = 0; const MD_DEVICEOPTION* pOption = GetOption(settings, n); ++n) {
        if (!IsOptionInstalled(settings, n) || MeetsRequirement(settings, *pOption)) continue;
        Set(settings, n, false);
        return RemoveWhatNeedsMore(settings);
    }
}

}   // namespace

bool IsOptionInstalled(const Settings& settings, DWORD dwOption) { return settings.pSetup->dwInstalledOptions >> dwOption & 1; }

void InstallOption(const Settings& settings, DWORD dwOption, bool bInstalled) {
    const MD_DEVICEOPTION* pOption = GetOption(settings, dwOption);
    if (!pOption || (bInstalled && !(MeetsRequirement(settings, *pOption) && HasRoom(settings, dwOption)))) return;
    Set(settings, dwOption, bInstalled);
    if (!bInstalled) RemoveWhatNeedsMore(settings);
}
