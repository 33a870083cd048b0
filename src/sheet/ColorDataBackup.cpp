#include "sheet/ColorDataBackup.h"
#include <array>

namespace {

constexpr char COLOR_DATA[] = "QZColorData2";
constexpr char BACKUP[] = "QZColorData2_Backup";
using ColorData = std::array<BYTE, 1728>;

// Clients keep their own.
bool Read(CPrinterData& printerData, const char* szValueName, ColorData& data) {
    DWORD cbData = sizeof data;
    return printerData.IsThisClient() ? printerData.GetUserReg(szValueName, data.data(), &cbData)
                                      : printerData.GetPrinterRegData(szValueName, data.data(), &cbData);
}

void Copy(CPrinterData& printerData, const char* szFrom, const char* szTo) {
    ColorData data{};
    if (!Read(printerData, szFrom, data)) return;
    if (printerData.IsThisClient())
        printerData.SetUserReg(szTo, data.data(), REG_BINARY, sizeof data);
    else
        printerData.SetPrinterRegData(szTo, REG_BINARY, data.data(), sizeof data);
}

}   // namespace

void BackupColorData(CPrinterData& printerData) {
    ColorData existing;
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
