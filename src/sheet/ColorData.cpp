#include "sheet/ColorData.h"
#include <algorithm>
#include <iterator>
#include "api/StoredRecords.h"

namespace {

constexpr char COLOR_DATA[] = "QZColorData2";
constexpr char BACKUP[] = "QZColorData2_Backup";

// Clients keep their own. A record that isn't whole counts as none.
bool Read(CPrinterData& printerData, const char* szValueName, COLOR_DATA2& data) {
    DWORD cbData = sizeof data;
    const BOOL bRead = printerData.IsThisClient() ? printerData.GetUserReg(szValueName, &data, &cbData)
                                                  : printerData.GetPrinterRegData(szValueName, &data, &cbData);
    return bRead && cbData == sizeof data;
}

void Write(CPrinterData& printerData, const char* szValueName, const COLOR_DATA2& data) {
    if (printerData.IsThisClient())
        printerData.SetUserReg(szValueName, &data, REG_BINARY, sizeof data);
    else
        printerData.SetPrinterRegData(szValueName, REG_BINARY, &data, sizeof data);
}

void Copy(CPrinterData& printerData, const char* szFrom, const char* szTo) {
    COLOR_DATA2 data{};
    if (Read(printerData, szFrom, data)) Write(printerData, szTo, data);
}

DWORD GetColorModeCode(WORD wStyle) {
    constexpr WORD STYLES[] = {0, 1, 2, 3, 10, 11, 12};
    const auto* pStyle = std::ranges::find(STYLES, wStyle);
    return pStyle == std::end(STYLES) ? 0 : static_cast<DWORD>(pStyle - STYLES);
}

bool IsSelectionInForce(const COLOR_DATA2& data, const PD_MAIN& main, const PD_SECURITYPACKAGE* pSecurity) {
    if ((pSecurity && pSecurity->bOn) || main.dwColorAdjustID || !main.ColorCorrect.bStyle) return false;
    return data.dwSelected < std::size(data.adwColorMode) &&
           data.adwColorMode[data.dwSelected] == GetColorModeCode(main.wColorCorrectStyle);
}

}   // namespace

void BackupColorData(CPrinterData& printerData) {
    COLOR_DATA2 existing{};
    if (!Read(printerData, BACKUP, existing)) Copy(printerData, COLOR_DATA, BACKUP);
}

void RestoreColorData(CPrinterData& printerData) {
    Copy(printerData, BACKUP, COLOR_DATA);
    ForgetColorData(printerData);
}

void ForgetColorData(CPrinterData& printerData) {
    printerData.DeletePrinterRegData(BACKUP);
    printerData.DeleteUserReg(BACKUP);
}

void UpdateColorDataSelection(CPrinterData& printerData, DEVMODEW* pDevMode) {
    COLOR_DATA2 data{};
    if (!pDevMode || !Read(printerData, COLOR_DATA, data)) return;
    data.dwSelected = data.dwSelected2;
    const PD_MAIN* pMain = FindBlock<PD_MAIN>(pDevMode);
    if (pMain && !IsSelectionInForce(data, *pMain, FindBlock<PD_SECURITYPACKAGE>(pDevMode))) data.dwSelected = data.dwSelected2 = 0;
    Write(printerData, COLOR_DATA, data);
}
