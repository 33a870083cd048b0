/*
 * Guards the stored colour record with a backup, so that a reset of the sheet can undo changes to
 * it. The backup is made once and stays until RestoreColorData has written it back or
 * ForgetColorData drops it. Apart from that, UpdateColorDataSelection brings the stored selection
 * in line with the settings of a DEVMODE.
 */
#include "sheet/ColorData.h"
#include <algorithm>
#include <iterator>
#include <optional>
#include "api/StoredRecords.h"
#include "printerdata/ValueStore.h"

namespace {

constexpr char COLOR_DATA[] = "QZColorData2";
constexpr char BACKUP[] = "QZColorData2_Backup";

// Of a connection, administrators have their own ones, too.
StoredValue Read(CPrinterData& printerData, const char* szValueName) { return ValueStore::ForWriting(printerData).Read(szValueName); }

// A record that isn't whole counts as none.
std::optional<COLOR_DATA2> ToRecord(StoredValue value) {
    const std::optional<std::vector<BYTE>> stored = std::move(value).Take();
    if (!stored || stored->size() != sizeof(COLOR_DATA2)) return {};
    return *reinterpret_cast<const COLOR_DATA2*>(stored->data());
}

BOOL Write(CPrinterData& printerData, const char* szValueName, const COLOR_DATA2& data) {
    return ValueStore::ForWriting(printerData).Set(szValueName, REG_BINARY, &data, sizeof data);
}

DWORD GetColorModeCode(WORD wStyle) {
    // The code is the position in this list: style 10 gives 4. A style that isn't listed gives 0,
    // as style 0 does.
    constexpr WORD STYLES[] = {0, 1, 2, 3, 10, 11, 12};
    const auto* pStyle = std::ranges::find(STYLES, wStyle);
    return pStyle == std::end(STYLES) ? 0 : static_cast<DWORD>(pStyle - STYLES);
}

bool IsSelectionInForce(const COLOR_DATA2& data, const PD_MAIN& main, const PD_SECURITYPACKAGE* pSecurity) {
    if ((pSecurity && pSecurity->bOn) || main.dwColorAdjustID || !main.ColorCorrect.bStyle) return false;
    // The index comes from stored data, so it is checked before it is used on the array.
    return data.dwSelected < std::size(data.adwColorMode) &&
           data.adwColorMode[data.dwSelected] == GetColorModeCode(main.wColorCorrectStyle);
}

}   // namespace

void BackupColorData(CPrinterData& printerData) {
    StoredValue existing = Read(printerData, BACKUP);
    // A backup that can't be read may still hold the earlier state and isn't overwritten. One that
    // is missing or not whole is made anew.
    if (existing.IsUnreadable() || ToRecord(std::move(existing))) return;
    if (const auto data = ToRecord(Read(printerData, COLOR_DATA))) Write(printerData, BACKUP, *data);
}

void RestoreColorData(CPrinterData& printerData) {
    StoredValue backup = Read(printerData, BACKUP);
    if (backup.IsUnreadable()) return;   // it stays for the next time
    const auto data = ToRecord(std::move(backup));
    // The backup goes only after it was written back; if writing fails, it stays. When a second
    // page is reset there is no backup left, and the colour data remains as restored.
    if (!data || Write(printerData, COLOR_DATA, *data)) ForgetColorData(printerData);
}

void ForgetColorData(CPrinterData& printerData) {
    // Deleted in both places, for the printer and for the user, as it may lie in either.
    printerData.DeletePrinterRegData(BACKUP);
    printerData.DeleteUserReg(BACKUP);
}

void UpdateColorDataSelection(CPrinterData& printerData, DEVMODEW* pDevMode) {
    const auto stored = ToRecord(Read(printerData, COLOR_DATA));
    if (!pDevMode || !stored) return;
    COLOR_DATA2 data = *stored;
    // dwSelected2 leads: 1 and 3 become 3 and 3. If the main block shows that this selection isn't
    // in force, both become 0; without that block it isn't judged.
    data.dwSelected = data.dwSelected2;
    const PD_MAIN* pMain = FindBlock<PD_MAIN>(pDevMode);
    if (pMain && !IsSelectionInForce(data, *pMain, FindBlock<PD_SECURITYPACKAGE>(pDevMode))) data.dwSelected = data.dwSelected2 = 0;
    // Compared with the stored record, so that nothing is written when the selection already fits.
    const bool bChanged = data.dwSelected != stored->dwSelected || data.dwSelected2 != stored->dwSelected2;
    if (bChanged) Write(printerData, COLOR_DATA, data);
}
