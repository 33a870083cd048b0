// Named snapshots of a printer's settings. They lie with the printer data, in a key of their own or, "prefixed", as values
// whose names begin with that of the profile.
#include <algorithm>
#include <cstring>
#include "common/DebugLog.h"
#include "common/Files.h"
#include "common/PrinterKeys.h"
#include "common/TextConvert.h"
#include "platform/windows.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/JointValues.h"
#include "printerdata/LentDevMode.h"
#include "settings/DriverNotes.h"

namespace {

constexpr char DEVMODE_VALUE[] = "Default DevMode";
constexpr std::u16string_view OWN_VALUES = u"Zq";   // the driver's own values begin with this
constexpr SIZE_T LONGEST_VALUE_NAME = 259;

struct NamedValue {
    std::u16string name;
    DWORD dwType;
    std::vector<BYTE> data;
};

// None when one of them can't be read: what goes without it isn't whole.
std::optional<std::vector<NamedValue>> ReadValues(HKEY hKey) {
    std::vector<NamedValue> values;
    for (DWORD dwIndex = 0;; ++dwIndex) {
        WCHAR szName[LONGEST_VALUE_NAME + 1];
        DWORD cchName = std::size(szName);
        const LONG lResult = RegEnumValueW(hKey, dwIndex, szName, &cchName, nullptr, nullptr, nullptr, nullptr);
        if (lResult == ERROR_MORE_DATA) continue;   // a longer name than any of the driver's
        if (lResult == ERROR_NO_MORE_ITEMS) return values;
        StoredValue value = lResult == ERROR_SUCCESS ? ReadRegValue(hKey, szName) : StoredValue::Unreadable();
        const DWORD dwType = value.GetType();
        std::optional<std::vector<BYTE>> data = std::move(value).Take();
        if (!data) return {};
        values.push_back({szName, dwType, std::move(*data)});
    }
}

bool WriteValue(HKEY hKey, const std::u16string& name, const NamedValue& value) {
    return name.size() <= LONGEST_VALUE_NAME &&
           RegSetValueExW(hKey, name.c_str(), 0, value.dwType, value.data.data(), static_cast<DWORD>(value.data.size())) == ERROR_SUCCESS;
}

std::u16string GetPrefix(const std::u16string& profile) { return u"_" + profile + u"_"; }

// The names of profiles may have "_" in them: what goes on like the value of a longer name is not this one's.
bool IsValueOfProfile(std::u16string_view name, std::u16string_view prefix) {
    if (!name.starts_with(prefix)) return false;
    name.remove_prefix(prefix.size());
    return name.starts_with(OWN_VALUES) || (name.find(u"_Zq") == name.npos && !name.ends_with(u"_Default DevMode"));
}

std::string FormatForExport(const NamedValue& value, const std::string& name) {
    constexpr struct {
        DWORD dwType;
        const char* szName;
    } TYPES[] = {{REG_SZ, "REG_SZ"}, {REG_BINARY, "REG_BINARY"}, {REG_DWORD, "REG_DWORD"}, {REG_MULTI_SZ, "REG_MULTI_SZ"}};
    constexpr char DIGITS[] = "0123456789ABCDEF";
    std::string lines = name + "\r\n";
    for (const auto& type : TYPES)
        if (type.dwType == value.dwType) lines += std::string(type.szName) + "\r\n";
    for (const BYTE b : value.data) (lines += DIGITS[b >> 4]) += DIGITS[b & 15];
    return lines + "\r\n";
}

}   // namespace

// ---- single values ------------------------------------------------------------------------------------------------------

std::u16string CPrinterData::WidenText(const char* szText) const {
    WCHAR szWide[512];
    return ConvertText(szWide, std::size(szWide), szText, m_dwCodePage) ? szWide : u"";
}

// The user's copy of a connection's key may have another name.
std::u16string CPrinterData::GetKeyNameUnder(HKEY hRoot) {
    return hRoot == HKEY_LOCAL_MACHINE ? GetPrinterKeyName(m_szFriendlyPrinterName) : GetLocalKeyName();
}

std::u16string CPrinterData::GetSubKeyPath(HKEY hRoot, const char* szSubKey) {
    std::u16string path = GetPrinterDataPath(GetKeyNameUnder(hRoot));
    if (szSubKey && *szSubKey) path += u'\\' + WidenText(szSubKey);
    if (path.ends_with(u'\\')) path.pop_back();
    return path;
}

BOOL CPrinterData::SetPrinterSubKeyData(HKEY hRoot, const char* szSubKey, const char* szValueName, DWORD dwType, const void* pData,
                                        DWORD cbData, BYTE bCreate) {
    const std::u16string path = GetSubKeyPath(hRoot, szSubKey);
    const RegKey hKey = bCreate ? CreateRegKey(hRoot, path.c_str()) : OpenRegKey(hRoot, path.c_str(), KEY_SET_VALUE);
    const std::u16string name = WidenText(szValueName ? szValueName : "");
    return hKey && RegSetValueExW(hKey.get(), name.c_str(), 0, dwType, static_cast<const BYTE*>(pData), cbData) == ERROR_SUCCESS;
}

BOOL CPrinterData::GetPrinterSubKeyData(HKEY hRoot, const char* szSubKey, const char* szValueName, DWORD, void* pData, DWORD* pcbData,
                                        BYTE) {
    return QueryRegValue(hRoot, GetSubKeyPath(hRoot, szSubKey).c_str(), WidenText(szValueName ? szValueName : "").c_str(), pData, pcbData);
}

// The empty name and paths lead to the keys of other settings. As 8-bit text some Japanese characters hold a backslash, too.
bool CPrinterData::IsProfileName(const char* szName) const {
    const std::u16string name = WidenText(szName);
    return !name.empty() && name.find(u'\\') == name.npos;
}

// ---- whole profiles -----------------------------------------------------------------------------------------------------

BOOL CPrinterData::DeleteProfileData(HKEY hRoot, const char* szProfile, BYTE bPrefixed) {
    if (!IsProfileName(szProfile)) return FALSE;
    if (!bPrefixed) return DeleteKeyW(hRoot, GetSubKeyPath(hRoot, szProfile).c_str());
    const RegKey hKey = OpenRegKey(hRoot, GetSubKeyPath(hRoot, "").c_str(), KEY_ALL_ACCESS);
    if (!hKey) return FALSE;
    const auto values = ReadValues(hKey.get());
    bool bDeleted = values.has_value();
    for (const NamedValue& value : values.value_or(std::vector<NamedValue>()))
        if (IsValueOfProfile(value.name, GetPrefix(WidenText(szProfile))))
            bDeleted &= RegDeleteValueW(hKey.get(), value.name.c_str()) == ERROR_SUCCESS;
    return bDeleted;
}

BOOL CPrinterData::CopyPrinterDataToSubKey(HKEY hRoot, const char* szTarget, BYTE bPrefixed) {
    const PrinterLock lock(m_szFullPrinterName);
    if (!IsProfileName(szTarget) || !SettleJointValues(ValueStore(*this, false))) return FALSE;   // no list that is half written
    const RegKey hSource = OpenRegKey(hRoot, GetSubKeyPath(hRoot, "").c_str(), KEY_ALL_ACCESS);
    const RegKey hTarget = hSource ? CreateRegKey(hRoot, GetSubKeyPath(hRoot, bPrefixed ? "" : szTarget).c_str()) : nullptr;
    if (!hTarget) return FALSE;
    const std::u16string prefix = bPrefixed ? WidenText(szTarget) : u"";
    const auto values = ReadValues(hSource.get());
    bool bCopied = values.has_value();
    for (const NamedValue& value : values.value_or(std::vector<NamedValue>()))
        if (value.name.starts_with(OWN_VALUES)) bCopied &= WriteValue(hTarget.get(), prefix + value.name, value);
    return bCopied;
}

BOOL CPrinterData::CopyProfileToSubKey(HKEY hRoot, const char* szProfile, BYTE bPrefixed) {
    const PrinterLock lock(m_szFullPrinterName);
    if (!IsProfileName(szProfile) || !SettleJointValues(ValueStore(*this, false))) return FALSE;   // else they would come back later
    const RegKey hSource = OpenRegKey(hRoot, GetSubKeyPath(hRoot, bPrefixed ? "" : szProfile).c_str(), KEY_ALL_ACCESS);
    const RegKey hTarget = hSource ? CreateRegKey(hRoot, GetSubKeyPath(hRoot, "").c_str()) : nullptr;
    if (!hTarget) return FALSE;
    const std::u16string devModeName = WidenText(DEVMODE_VALUE), prefixedName = GetPrefix(WidenText(szProfile)) + devModeName;
    const auto values = ReadValues(hSource.get());
    bool bCopied = values.has_value();
    for (const NamedValue& value : values.value_or(std::vector<NamedValue>())) {
        if (bPrefixed && value.name == prefixedName) bCopied &= WriteValue(hTarget.get(), devModeName, value);
        if (!bPrefixed && value.name.starts_with(OWN_VALUES)) bCopied &= WriteValue(hTarget.get(), value.name, value);
    }
    return bCopied;
}

BOOL CPrinterData::ExportProfileToFile(HKEY hRoot, const char* szSubKey, DWORD dwNumber, const char* szText, const char* szFileName, BYTE) {
    constexpr SIZE_T LONGEST_TEXT = 1021;
    const RegKey hKey = OpenRegKey(hRoot, GetSubKeyPath(hRoot, szSubKey).c_str(), KEY_ALL_ACCESS);
    if (!hKey) return FALSE;
    const std::string number = std::to_string(static_cast<LONG>(dwNumber)), text(szText, strnlen(szText, LONGEST_TEXT));
    std::string exported = std::string("DURerevo\r\n") + szSubKey + "\r\n" + number + "\r\n" + text + "\r\n";
    const auto values = ReadValues(hKey.get());
    if (!values) return FALSE;
    for (const NamedValue& value : *values) {
        char szName[LONGEST_VALUE_NAME + 1];
        exported += FormatForExport(value, CopyStringAW(szName, sizeof szName, value.name.c_str(), FALSE));
    }
    const std::u16string fileName = WidenText(szFileName);
    if (ReplaceFileBytes(fileName.c_str(), {{reinterpret_cast<const BYTE*>(exported.data()), exported.size()}})) return TRUE;
    MessageBoxW(nullptr, u"Error Opening File for Writing", fileName.c_str(), MB_OK);
    return FALSE;
}

// ---- device modes -------------------------------------------------------------------------------------------------------

BOOL CPrinterData::CopyDevModeToProfileData(HKEY hRoot, const char* szProfile, BYTE) {
    DebugLogPrint("CopyDevModeToProfileData\n");
    if (!IsProfileName(szProfile)) return FALSE;
    const std::u16string path = GetPrinterKeyPath(GetKeyNameUnder(hRoot)), name = WidenText(DEVMODE_VALUE);
    StoredValue value = ReadRegValue(hRoot, path.c_str(), name.c_str());
    const DWORD dwType = value.GetType();
    if (value.IsAbsent()) return FALSE;
    const std::optional<Bytes> devMode = std::move(value).Take();
    return devMode &&
           SetPrinterSubKeyData(hRoot, szProfile, DEVMODE_VALUE, dwType, devMode->data(), static_cast<DWORD>(devMode->size()), TRUE);
}

BOOL CPrinterData::RestoreProfileDevMode(HKEY hRoot, const char* szProfile, BYTE bPrefixed) {
    if (!IsProfileName(szProfile)) return FALSE;
    const std::string name = bPrefixed ? std::string("_") + szProfile + "_" + DEVMODE_VALUE : DEVMODE_VALUE;
    const char* szSubKey = bPrefixed ? "" : szProfile;
    const Bytes stored =
        ReadRegValue(hRoot, GetSubKeyPath(hRoot, szSubKey).c_str(), WidenText(name.c_str()).c_str()).Take().value_or(Bytes());
    return TakeDevMode(ConvertStoredDevMode(stored));
}

BOOL CPrinterData::GetProfileDevModeW(void* pBuffer) {
    DebugLogPrint("CPrinterData::GetProfileDevModeW\n");
    const DEVMODEW* pDevMode = GetDevModeW();
    if (!pBuffer || !pDevMode) return FALSE;
    std::memcpy(pBuffer, pDevMode, GetDevModeSize(pDevMode));
    ForgetDriverNotes(*this, static_cast<DEVMODEW*>(pBuffer));
    return TRUE;
}

BOOL CPrinterData::GetProfileDevModeA(void* pBuffer) {
    DebugLogPrint("CPrinterData::GetProfileDevModeA\n");
    const DEVMODEA* pDevMode = GetDevModeA();
    if (!pBuffer || !pDevMode) return FALSE;
    std::memcpy(pBuffer, pDevMode, GetDevModeSize(pDevMode));
    ForgetDriverNotes(*this, PrivateBlockChain(static_cast<DEVMODEA*>(pBuffer)));
    return TRUE;
}

BOOL CPrinterData::SetProfileDevModeW(DEVMODEW* pDevMode) {
    DebugLogPrint("CPrinterData::SetProfileDevModeW\n");
    if (!pDevMode || !GetDevModeW()) return FALSE;
    if (HasCurrentSizes(pDevMode)) return TakeDevMode(ConvertStoredDevMode(CopyDevMode(pDevMode)));
    DebugLogPrint("CPrinterData::SetProfileDevModeW() - need to process DEVMODE!\n");
    Bytes merged = CopyDevMode(m_pDevmode);
    const SavedDevMode former(*this);   // merging forgets what is forced on it
    const BOOL bMerged = ProcessDevMode(pDevMode, reinterpret_cast<DEVMODEW*>(merged.data()), static_cast<DWORD>(merged.size()),
                                        DM_IN_BUFFER | DM_OUT_BUFFER, FALSE);
    former.Restore(*this);
    return bMerged && TakeDevMode(merged);
}

BOOL CPrinterData::SetProfileDevModeA(DEVMODEA* pDevMode) {
    DebugLogPrint("CPrinterData::SetProfileDevModeA\n");
    if (!pDevMode || pDevMode->dmSize != sizeof(DEVMODEA) || !GetDevModeW()) return FALSE;
    const BYTE* pBytes = reinterpret_cast<const BYTE*>(pDevMode);
    const Bytes given(pBytes, pBytes + GetDevModeSize(pDevMode)), former = CopyDevMode(m_pDevmode);
    if (!AllocateDevModeA(static_cast<DWORD>(given.size()))) return FALSE;
    std::ranges::copy(given, m_abDevModeA.begin());
    Bytes wide = CopyDevMode(ConvertDevModeAToW());
    return ReplaceDevMode(former) && !wide.empty() && SetProfileDevModeW(reinterpret_cast<DEVMODEW*>(wide.data()));
}
