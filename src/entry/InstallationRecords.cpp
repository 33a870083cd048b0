/*
 * Sets up the driver's stored data for a printer and removes them again. EnsureDriverInstalled
 * brings the data up to date once and leaves a marker value that lets later calls finish early.
 * The removing functions go on after a failure, so that as much as possible disappears, and report
 * whether something is left. Setup and the removal of registry data take the same lock,
 * g_csRegistryCleanup.
 */
#include "entry/InstallationRecords.h"
#include <mutex>
#include "common/DebugLog.h"
#include "common/ModuleState.h"
#include "common/UserRoot.h"
#include "modeldata/ModelCache.h"
#include "printerdata/PaperPreferences.h"
#include "printerdata/PrinterUpdate.h"
#include "printerdata/SpoolerInfo.h"

namespace {

// All names first: removing a value moves those behind it.
std::optional<std::vector<std::u16string>> ListPrinterData(HANDLE hPrinter) {
    DWORD cbLongest = 0;
    // Without buffers the call reports the size of the longest name, in bytes. 36 bytes, for
    // instance, give a buffer of 36 / 2 + 1 = 19 characters.
    DWORD dwResult = EnumPrinterDataW(hPrinter, 0, nullptr, 0, &cbLongest, nullptr, nullptr, 0, nullptr);
    std::vector<std::u16string> names;
    std::u16string name(cbLongest / sizeof(WCHAR) + 1, u'\0');
    while (dwResult == ERROR_SUCCESS) {
        DWORD cbName = 0;
        // The number of names collected so far is the index of the next one.
        dwResult = EnumPrinterDataW(hPrinter, static_cast<DWORD>(names.size()), name.data(),
                                    static_cast<DWORD>(name.size() * sizeof(WCHAR)), &cbName, nullptr, nullptr, 0, nullptr);
        // Copied up to the terminating null, because the shared buffer may still hold the tail of
        // a longer name.
        if (dwResult == ERROR_SUCCESS) names.emplace_back(name.c_str());
    }
    // Only this code means that the list is complete. A printer without data gives an empty list,
    // which isn't a failure.
    if (dwResult == ERROR_NO_MORE_ITEMS) return names;
    DebugLogPrint("dwResult != ERROR_SUCCESS2!  dwError = %d\n", dwResult);
    return {};
}

BOOL RemovePrinterData(HANDLE hPrinter) {
    auto names = ListPrinterData(hPrinter);
    if (!names) return FALSE;
    BOOL bRemoved = TRUE;
    for (std::u16string& name : *names) {
        DebugLogPrint("pszPos = %s\n", name.c_str());
        const DWORD dwResult = DeletePrinterDataW(hPrinter, name.data());
        // A value that has vanished since it was listed counts as removed.
        if (dwResult == ERROR_SUCCESS || dwResult == ERROR_FILE_NOT_FOUND) continue;
        DebugLogPrint("RemoveAllRegistryData(): Error# %d - Could not delete the printer entry\n", dwResult);
        bRemoved = FALSE;
    }
    return bRemoved;
}

BOOL RemoveUserKey(CPrinterData& printerData, const std::u16string& path) {
    const UserRoot user("RemoveAllRegistryData()");
    const auto remove = [&](HKEY hRoot) {
        // A failed deletion is forgiven when the key can't be opened afterwards, as with a key
        // that was never there.
        return printerData.DeleteKeyW(hRoot, path.c_str()) || !OpenRegKey(hRoot, path.c_str(), KEY_READ);
    };
    const bool bRemoved = remove(user);
    // The call stands before the && so that it runs even when the first root failed.
    return remove(HKEY_CURRENT_USER) && bRemoved;   // where other programs leave their answers
}

}   // namespace

BOOL EnsureDriverInstalled(CPrinterData& printerData) {
    constexpr char INSTALLED_VALUE[] = "UMDriverInstalled";
    constexpr DWORD INSTALLED = TRUE;
    // The usual case is settled here without taking the lock.
    if (IsUpToDate(printerData) && printerData.ReadPrinterValue(INSTALLED_VALUE).IsPresent()) {
        printerData.UseAsStored();   // else loading its settings would find out again
        return TRUE;
    }
    if (printerData.IsThisClient()) return TRUE;
    const std::lock_guard lock(g_csRegistryCleanup);
    if (!BringUpToDate(printerData)) return FALSE;
    // Read again under the lock, since another thread may have finished the setup in the meantime.
    const StoredValue installed = printerData.ReadPrinterValue(INSTALLED_VALUE);
    // Neither absent nor present means that reading failed. That gives FALSE and spares the user's
    // preferences, which only a value known to be absent lets through to the reset.
    if (!installed.IsAbsent()) return installed.IsPresent();
    ResetPrintAndPageSizeRegistryData(&printerData);   // so late that no attempt in vain takes the user's preferences
    // The marker comes last, so a setup that stopped earlier is repeated by the next call.
    return printerData.SetPrinterRegData(INSTALLED_VALUE, REG_DWORD, &INSTALLED, sizeof INSTALLED);
}

BOOL RemoveAllRegistryData(CPrinterData& printerData) {
    const CTraceScope trace("RemoveAllRegistryData()");
    const std::lock_guard lock(g_csRegistryCleanup);
    const HANDLE hPrinter = printerData.GetPrinterHandle();
    if (!hPrinter) {
        DebugLogPrint("hPrinter == NULL\n");
        return FALSE;
    }
    // For a connection the first operand is enough, and the data on the server stay untouched.
    const BOOL bRemoved = printerData.IsPrinterConnection() || RemovePrinterData(hPrinter);
    return RemoveUserRegistryData(printerData) && bRemoved;
}

BOOL RemoveUserRegistryData(CPrinterData& printerData) {
    const std::u16string userKeys = u"SOFTWARE\\Velmora Drun\\";
    const std::lock_guard lock(g_csRegistryCleanup);
    BOOL bRemoved = TRUE;
    for (const std::u16string& name : printerData.GetUserKeyNames()) {
        // &= evaluates its right side whatever came before, so one failure doesn't keep the other
        // keys from being removed.
        bRemoved &= RemoveUserKey(printerData, userKeys + name);
        if (name == printerData.GetDriverName()) bRemoved &= RemoveUserKey(printerData, userKeys + u"BIDI Support\\" + name);
    }
    return bRemoved;
}

void RemoveParsedDataFile(CPrinterData& printerData) {
    const CTraceScope trace("NtUI.cpp::RemoveParsedDataFile()");
    const auto* pDriver = GetSpoolerInfo<DRIVER_INFO_3W>(printerData);
    if (!pDriver || !pDriver->pDataFile) {
        DebugLogPrint(" *** NtUI.cpp::RemoveParsedDataFile(): Error! failed, error# %d\n", GetLastError());
        return;
    }
    DebugLogPrint("NtUI.cpp::RemoveParsedDataFile - %s \n", pDriver->pDataFile);
    DeleteModelCache(pDriver->pDataFile);
}
