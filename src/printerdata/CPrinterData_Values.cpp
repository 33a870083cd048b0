#include <algorithm>
#include <cstring>
#include <optional>
#include <span>
#include "api/PrinterSetup.h"
#include "api/PrivateBlocks.h"
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "common/PrinterKeys.h"
#include "common/Secrets.h"
#include "common/TextConvert.h"
#include "common/UserRoot.h"
#include "printerdata/CPrinterData.h"

namespace {

constexpr DWORD NAME_LENGTH = 260;   // of value names, with the terminator

template<class Number>
std::optional<DWORD> ReadNumber(std::span<const BYTE> record, SIZE_T nOffset) {
    Number number;
    if (nOffset > record.size() || record.size() - nOffset < sizeof number) return {};
    std::memcpy(&number, record.data() + nOffset, sizeof number);
    return number;
}

// The version of a printer setup, or of a device mode's first private block; none for other values.
std::optional<DWORD> GetRecordVersion(const char* szValueName, std::span<const BYTE> record) {
    if (_stricmp(szValueName, "Setup") == 0) return ReadNumber<DWORD>(record, offsetof(PRINTER_SETUP, dwVersion));
    if (!std::strstr(szValueName, "Default DevMode")) return {};
    const std::optional<DWORD> cbPublicPart = ReadNumber<WORD>(record, offsetof(DEVMODEW, dmSize));
    return cbPublicPart ? ReadNumber<WORD>(record, *cbPublicPart + offsetof(PD_HEADER, wVersion)) : cbPublicPart;
}

// Settings of a newer driver on the same printer are not overwritten. No answer while the stored ones can't be read.
std::optional<bool> IsStoredRecordNewer(HANDLE hPrinter, const char* szValueName, WCHAR* szWideName, std::span<const BYTE> record) {
    const std::optional<DWORD> dwVersion = GetRecordVersion(szValueName, record);
    if (!dwVersion) return false;
    DWORD cbStored = 0;
    const DWORD dwResult = GetPrinterDataW(hPrinter, szWideName, nullptr, nullptr, 0, &cbStored);
    if (dwResult == ERROR_FILE_NOT_FOUND) return false;
    std::vector<BYTE> stored(cbStored);
    if (dwResult != ERROR_SUCCESS && dwResult != ERROR_MORE_DATA) return {};
    if (GetPrinterDataW(hPrinter, szWideName, nullptr, stored.data(), cbStored, &cbStored) != ERROR_SUCCESS) return {};
    return GetRecordVersion(szValueName, stored) > dwVersion;   // a stored record without a version is older than any
}

// Without its last component a path names the key above: for a printer without a name, that of all printers.
bool EndsInName(std::u16string_view path) { return !path.empty() && path.back() != u'\\'; }

}   // namespace

// ---- printer data ---------------------------------------------------------------------------------------------------------

BOOL CPrinterData::GetPrinterRegData(const char* szValueName, void* pData, DWORD* pcbData) {
    const CTraceScope trace("CPrinterData::GetPrinterRegData()", " - %s", szValueName);
    const DWORD cbData = pcbData ? *pcbData : 0;
    if (pcbData) *pcbData = 0;
    WCHAR szName[NAME_LENGTH];
    if (!ConvertText(szName, NAME_LENGTH, szValueName, m_dwCodePage) || !EnsurePrinterHandle()) return FALSE;
    DWORD cbNeeded = 0;
    const DWORD dwResult = GetPrinterDataW(m_hPrinter, szName, nullptr, static_cast<BYTE*>(pData), cbData, &cbNeeded);
    if (pcbData) *pcbData = cbNeeded;
    if (dwResult != ERROR_SUCCESS) SetLastError(dwResult);   // tells a missing value from one that can't be read
    return dwResult == ERROR_SUCCESS;
}

BOOL CPrinterData::SetPrinterRegData(const char* szValueName, DWORD dwType, const void* pData, DWORD cbData) {
    const CTraceScope trace("CPrinterData::SetPrinterRegData()", " - %s", szValueName);
    WCHAR szName[NAME_LENGTH];
    if (!ConvertText(szName, NAME_LENGTH, szValueName, m_dwCodePage) || !EnsurePrinterHandle()) return FALSE;
    BYTE* pBytes = static_cast<BYTE*>(const_cast<void*>(pData));

    LONG lResult = ERROR_INVALID_HANDLE;
    if (const HANDLE hPrinter = GetWritableHandle()) {
        const std::optional<bool> newer = pData ? IsStoredRecordNewer(hPrinter, szValueName, szName, {pBytes, cbData}) : false;
        if (!newer) return FALSE;
        if (*newer) return FALSE;
        lResult = static_cast<LONG>(SetPrinterDataW(hPrinter, szName, dwType, pBytes, cbData));
    }
    if (lResult == ERROR_ACCESS_DENIED) {
        DebugLogPrint("CPrinterData::SetPrinterRegData() - dwResult == ERROR_ACCESS_DENIED\n");
        if (const RegKey hKey = OpenPrinterDataKey(KEY_ALL_ACCESS)) lResult = RegSetValueExW(hKey.get(), szName, 0, dwType, pBytes, cbData);
    }
    DebugLogPrint("CPrinterData::SetPrinterRegData() - dwResult - %d\n", lResult);
    if (lResult != ERROR_SUCCESS)
        DebugLogPrint("CPrinterData::SetPrinterRegData(): Error# %d - Could not set the registery data!\n", lResult);
    return lResult == ERROR_SUCCESS;
}

// Null for a user who may only print.
HANDLE CPrinterData::GetWritableHandle() {
    if (!::IsWindowsVistaOrLater()) return m_hPrinter;
    return IsThisClient() ? nullptr : GetOwnHandle();
}

RegKey CPrinterData::OpenPrinterDataKey(REGSAM samDesired) const {
    return OpenRegKey(HKEY_LOCAL_MACHINE, GetPrinterDataPath(GetPrinterKeyName(m_szFullPrinterName)).c_str(), samDesired);
}

BOOL CPrinterData::SetPrinterReg(const char* szValueName, DWORD dwType, const void* pData, DWORD cbData, HANDLE hPrinter) {
    const CTraceScope trace("CPrinterData::SetPrinterReg()");
    DebugLogPrint("szValueName = %s\n", szValueName);
    WCHAR szName[NAME_LENGTH];
    return hPrinter && ConvertText(szName, NAME_LENGTH, szValueName, m_dwCodePage) &&
           SetPrinterDataW(hPrinter, szName, dwType, static_cast<BYTE*>(const_cast<void*>(pData)), cbData) == ERROR_SUCCESS;
}

BOOL CPrinterData::DeletePrinterRegData(const char* szValueName) {
    const CTraceScope trace("CPrinterData::DeletePrinterRegData");
    WCHAR szName[NAME_LENGTH];
    if (!ConvertText(szName, NAME_LENGTH, szValueName, m_dwCodePage)) return FALSE;
    const auto isGone = [](LONG lResult) { return lResult == ERROR_SUCCESS || lResult == ERROR_FILE_NOT_FOUND; };

    if (const RegKey hKey = OpenPrinterDataKey(KEY_SET_VALUE)) {
        const LONG lResult = RegDeleteValueW(hKey.get(), szName);
        DebugLogPrint("CPrinterData::DeletePrinterRegData RegDeleteValue - dwRet = %d\n", lResult);
        if (lResult == ERROR_SUCCESS) return TRUE;
    }
    // The values of a connection may lie with its server only.
    LONG lResult = ERROR_ACCESS_DENIED;
    if (EnsurePrinterHandle()) lResult = static_cast<LONG>(DeletePrinterDataW(m_hPrinter, szName));
    if (lResult == ERROR_ACCESS_DENIED)
        if (const PrinterHandle hPrinter = OpenPrinterByName(m_szFullPrinterName, PRINTER_ACCESS_ADMINISTER))
            lResult = static_cast<LONG>(DeletePrinterDataW(hPrinter.get(), szName));
    DebugLogPrint("CPrinterData::DeletePrinterRegData DeletePrinterData - dwRet = %d\n", lResult);
    return isGone(lResult);
}

std::optional<bool> CPrinterData::HasGUILockPassword() {
    const std::optional<Bytes> password = ReadPrinterValue("ZUDPassword").Take();
    if (!password) return {};
    return !password->empty() && password->front();
}

StoredValue CPrinterData::ReadPrinterValue(const char* szValueName) {
    const CTraceScope trace("CPrinterData::ReadPrinterValue()", " - %s", szValueName);
    WCHAR szName[NAME_LENGTH];
    StoredValue value = StoredValue::Unreadable();
    if (ConvertText(szName, NAME_LENGTH, szValueName, m_dwCodePage) && EnsurePrinterHandle())
        value = ReadWholeValue([&](DWORD* pdwType, BYTE* pData, DWORD* pcbData) {
            return static_cast<LONG>(GetPrinterDataW(m_hPrinter, szName, pdwType, pData, *pcbData, pcbData));
        });
    if (value.IsUnreadable()) NoteFailedRead();
    return value;
}

// ---- the user's copy of the printer's key -----------------------------------------------------------------------------------

std::u16string CPrinterData::GetLocalKeyName() {
    WCHAR szName[MAX_PATH];
    StringCchCopyW(szName, MAX_PATH, m_szFullPrinterName);
    return ConvertPrinterNameToRegPrinterNameW(szName);
}

BOOL CPrinterData::GetLocalPrinterRegData(const char* szValueName, void* pData, DWORD* pcbData) {
    const CTraceScope trace("CPrinterData::GetLocalPrinterRegData()", " - %s", szValueName);
    WCHAR szName[NAME_LENGTH];
    if (!ConvertText(szName, NAME_LENGTH, szValueName ? szValueName : "", m_dwCodePage)) return FALSE;
    return QueryRegValue(UserRoot("CPrinterData::GetLocalPrinterRegData()"), GetPrinterDataPath(GetLocalKeyName()).c_str(), szName, pData,
                         pcbData);
}

BOOL CPrinterData::SetLocalPrinterRegData(const char* szValueName, DWORD dwType, const void* pData, DWORD cbData, BYTE bCreate) {
    const CTraceScope trace("CPrinterData::SetLocalPrinterRegData()", "- %s", szValueName);
    WCHAR szName[NAME_LENGTH];
    if (!ConvertText(szName, NAME_LENGTH, szValueName ? szValueName : "", m_dwCodePage)) return FALSE;
    const std::u16string path = GetPrinterDataPath(GetLocalKeyName());
    const UserRoot root("CPrinterData::SetLocalPrinterRegData()");
    const RegKey hKey = bCreate ? CreateRegKey(root, path.c_str()) : OpenRegKey(root, path.c_str(), KEY_SET_VALUE);
    return hKey && RegSetValueExW(hKey.get(), szName, 0, dwType, static_cast<const BYTE*>(pData), cbData) == ERROR_SUCCESS;
}

BOOL CPrinterData::DeleteUserPrinterKey() {
    return DeleteKeyW(UserRoot("CPrinterData::DeleteUserPrinterKey()"), GetPrinterKeyPath(GetLocalKeyName()).c_str());
}

// ---- whole keys, and values of other keys -------------------------------------------------------------------------------------

BOOL CPrinterData::DeleteKey(HKEY hRoot, const char* szSubKey) {
    const CTraceScope trace("CPrinterData::DeleteKey()");
    DebugLogPrint("szKey = %s\n", szSubKey);
    WCHAR szPath[512];
    return ConvertText(szPath, std::size(szPath), szSubKey, m_dwCodePage) && DeleteKeyW(hRoot, szPath);
}

BOOL CPrinterData::DeleteKeyW(HKEY hRoot, const WCHAR* szSubKey) {
    const CTraceScope trace("CPrinterData::DeleteKeyW()");
    DebugLogPrintW(u"wszKey = %s\n", szSubKey);
    if (!szSubKey || !EndsInName(szSubKey)) return FALSE;
    const RegKey hKey = OpenRegKey(hRoot, szSubKey, KEY_ALL_ACCESS);
    if (!hKey) return FALSE;
    for (;;) {
        WCHAR szName[256];
        DWORD cchName = std::size(szName);
        if (RegEnumKeyExW(hKey.get(), 0, szName, &cchName, nullptr, nullptr, nullptr, nullptr) != ERROR_SUCCESS) break;
        if (DeleteKeyW(hKey.get(), szName)) continue;
        DebugLogPrintW(u" *** DeleteKey() failed! key = %s\n", szName);
        return FALSE;
    }
    return RegDeleteKeyW(hRoot, szSubKey) == ERROR_SUCCESS;
}

BOOL CPrinterData::WriteLocalMachineValue(const char* szKeyPath, const char* szValueName, DWORD dwType, const void* pData, DWORD cbData) {
    WCHAR szPath[512];
    if (!ConvertText(szPath, std::size(szPath), szKeyPath, m_dwCodePage)) return FALSE;
    const RegKey hKey = CreateRegKey(HKEY_LOCAL_MACHINE, szPath);   // a text's data is in 8 bits, too
    return hKey && RegSetValueExA(hKey.get(), szValueName, 0, dwType, static_cast<const BYTE*>(pData), cbData) == ERROR_SUCCESS;
}

BOOL CPrinterData::QueryRegValue(HKEY hRoot, const WCHAR* szSubKey, const WCHAR* szValueName, void* pData, DWORD* pcbData) {
    const RegKey hKey = OpenRegKey(hRoot, szSubKey, KEY_READ);
    return hKey && RegQueryValueExW(hKey.get(), szValueName, nullptr, nullptr, static_cast<BYTE*>(pData), pcbData) == ERROR_SUCCESS;
}

// ---- values of the printer for the current user ---------------------------------------------------------------------------------

namespace {

using KeyNames = std::vector<std::u16string>;

// Goes on to the next key only when the value isn't in this one; a key that can't be opened may have it.
StoredValue ReadFirst(decltype(ReadUserKeyValue) read, const KeyNames& names, const WCHAR* szSubKey, const WCHAR* szValueName,
                      const char* szCaller) {
    for (const std::u16string& name : names) {
        StoredValue value = read(name + szSubKey, szValueName, szCaller);
        if (!value.IsAbsent()) return value;
    }
    return StoredValue::Absent();
}

// A reader would find what is left in the next one.
BOOL DeleteAll(decltype(OpenUserKey) open, const KeyNames& names, const WCHAR* szSubKey, const WCHAR* szValueName, const char* szCaller) {
    BOOL bDeleted = FALSE;
    for (const std::u16string& name : names) {
        const RegKey hKey = open(name + szSubKey, KEY_ALL_ACCESS, szCaller);
        if (hKey && RegDeleteValueW(hKey.get(), szValueName) == ERROR_SUCCESS) bDeleted = TRUE;
    }
    return bDeleted;
}

LONG Give(StoredValue value, void* pData, DWORD* pcbData) {   // answers as the registry does
    if (value.IsAbsent()) return ERROR_FILE_NOT_FOUND;
    if (value.IsUnreadable()) return ERROR_ACCESS_DENIED;
    const SecretData data = TakeSecret(*std::move(value).Take());   // passwords are read here, too
    const DWORD cbRoom = pcbData ? *pcbData : 0, cbStored = static_cast<DWORD>(data.size());
    if (pcbData) *pcbData = cbStored;
    if (pData && cbRoom < cbStored) return ERROR_MORE_DATA;
    if (pData) std::ranges::copy(data, static_cast<BYTE*>(pData));
    return ERROR_SUCCESS;
}

}   // namespace

// The key by the printer's name here, then the one by its name on the server.
std::vector<std::u16string> CPrinterData::GetUserKeyNames() const {
    std::vector<std::u16string> names;
    for (const WCHAR* szPrinterName : {m_szFriendlyPrinterName, m_szServerPrinterName}) {
        const std::u16string name = GetPrinterKeyName(szPrinterName);
        if (!name.empty() && (names.empty() || names[0] != name)) names.push_back(name);   // without a name it would be everybody's key
    }
    return names;
}

BOOL CPrinterData::SetUserReg(const char* szValueName, const void* pData, DWORD dwType, DWORD cbData) {
    const CTraceScope trace("CPrinterData::SetUserReg()");
    DebugLogPrint("CPrinterData::SetUserReg() - %s\n", szValueName);
    WCHAR szName[NAME_LENGTH];
    if (!ConvertText(szName, NAME_LENGTH, szValueName, m_dwCodePage)) return FALSE;
    const RegKey hKey = OpenUserKeyToWrite(GetUserKeyNames(), szName, "CPrinterData::SetUserReg()");
    return hKey && RegSetValueExW(hKey.get(), szName, 0, dwType, static_cast<const BYTE*>(pData), cbData) == ERROR_SUCCESS;
}

StoredValue CPrinterData::ReadUserValue(const char* szValueName, const WCHAR* szSubKey) {
    const CTraceScope trace("CPrinterData::ReadUserValue()", " - %s", szValueName);
    WCHAR szName[NAME_LENGTH];
    StoredValue value = StoredValue::Unreadable();
    if (ConvertText(szName, NAME_LENGTH, szValueName, m_dwCodePage))
        value = ReadFirst(ReadUserKeyValue, GetUserKeyNames(), szSubKey, szName, "CPrinterData::ReadUserValue()");
    if (value.IsUnreadable()) NoteFailedRead();
    return value;
}

BOOL CPrinterData::GetUserReg(const char* szValueName, void* pData, DWORD* pcbData) {
    const CTraceScope trace("CPrinterData::GetUserReg");
    DebugLogPrint("szSubKey = %s\n", szValueName);
    WCHAR szName[NAME_LENGTH];
    if (!ConvertText(szName, NAME_LENGTH, szValueName, m_dwCodePage)) return FALSE;
    const LONG lResult = Give(ReadFirst(ReadUserKeyValue, GetUserKeyNames(), u"", szName, "CPrinterData::GetUserReg()"), pData, pcbData);
    if (lResult != ERROR_SUCCESS) SetLastError(static_cast<DWORD>(lResult));   // tells a missing value from one that can't be read
    return lResult == ERROR_SUCCESS;
}

BOOL CPrinterData::DeleteUserReg(const char* szValueName) {
    DebugLogPrint("Enter CPrinterData::DeleteUserReg\n");
    WCHAR szName[NAME_LENGTH];
    if (!ConvertText(szName, NAME_LENGTH, szValueName, m_dwCodePage)) return FALSE;
    const BOOL bDeleted = DeleteAll(OpenUserKey, GetUserKeyNames(), u"", szName, "CPrinterData::DeleteUserReg()");
    DebugLogPrint("Out CPrinterData::DeleteUserReg\n");
    return bDeleted;
}

BOOL CPrinterData::HasUserReg(const void* pNotNull) {
    const std::u16string name = GetPrinterKeyName(m_szFriendlyPrinterName);
    return pNotNull && !name.empty() && OpenUserKey(name, KEY_READ, "CPrinterData::HasUserReg()");
}

BOOL CPrinterData::SetPrinterNameToUserReg(const char* szKeyPath, const char* szValueName) {
    WCHAR szPath[512], szName[NAME_LENGTH];
    if (!ConvertText(szPath, std::size(szPath), szKeyPath, m_dwCodePage)) return FALSE;
    if (!ConvertText(szName, NAME_LENGTH, szValueName, m_dwCodePage)) return FALSE;
    const std::u16string keyName = GetPrinterKeyName(m_szFriendlyPrinterName);
    const DWORD cbKeyName = static_cast<DWORD>((keyName.size() + 1) * sizeof(WCHAR));
    const RegKey hKey = CreateRegKey(UserRoot("CPrinterData::SetPrinterNameToUserReg()"), szPath);
    return hKey &&
           RegSetValueExW(hKey.get(), szName, 0, REG_SZ, reinterpret_cast<const BYTE*>(keyName.c_str()), cbKeyName) == ERROR_SUCCESS;
}

BOOL CPrinterData::GetDeleteRegistryData(const WCHAR* szValueName, void* pData, DWORD* pcbData, BYTE bDelete) {
    const CTraceScope trace("CPrinterData::GetDeleteRegistryData");
    constexpr char CALLER[] = "CPrinterData::GetDeleteRegistryData()";
    const std::vector<std::u16string> names = GetUserKeyNames();
    StoredValue value = ReadFirst(ReadUserKeyValue, names, POLICY_MANAGER_KEY, szValueName, CALLER);
    if (value.IsAbsent()) value = ReadFirst(ReadProgramKeyValue, names, POLICY_MANAGER_KEY, szValueName, CALLER);
    const LONG lResult = Give(std::move(value), pData, pcbData);
    if (lResult != ERROR_SUCCESS) SetLastError(static_cast<DWORD>(lResult));   // as GetUserReg
    if (lResult != ERROR_SUCCESS || !bDelete) return lResult == ERROR_SUCCESS;
    const BOOL bDeleted = DeleteAll(OpenUserKey, names, POLICY_MANAGER_KEY, szValueName, CALLER);
    return DeleteAll(OpenProgramOrUserKey, names, POLICY_MANAGER_KEY, szValueName, CALLER) || bDeleted;
}
