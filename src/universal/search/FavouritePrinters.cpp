#include "universal/search/FavouritePrinters.h"
#include <algorithm>
#include <optional>
#include "api/StoredRecords.h"
#include "common/PrinterKeys.h"
#include "common/PrinterLock.h"

namespace {

constexpr WCHAR TREE[] = u"Favorite Printers", NEW_TREE[] = u"New Favorite Printers", COMPLETE_VALUE[] = u"Complete";
constexpr WCHAR NO_FOLDER[] = u"Default", INBOX[] = u"Default\\Unorganized";
constexpr WCHAR NAME_VALUE[] = u"FolderName", TOTAL_VALUE[] = u"Total";
constexpr DWORD MOST_ITEMS = 999;   // names have three digits

std::u16string NumberedName(SIZE_T nNumber, const WCHAR* szSuffix) {
    const WCHAR digits[] = {static_cast<WCHAR>(u'0' + nNumber / 100 % 10), static_cast<WCHAR>(u'0' + nNumber / 10 % 10),
                            static_cast<WCHAR>(u'0' + nNumber % 10), 0};
    return std::u16string(digits) + szSuffix;
}
std::u16string FolderKeyName(SIZE_T nFolder) { return NumberedName(nFolder, u"_FavFolder"); }
std::u16string PrinterValueName(SIZE_T nPrinter) { return NumberedName(nPrinter, u"_Printer"); }

// ---- reading. Nothing: it is there but can't be read ------------------------------------------------------------------------
std::optional<RegKey> OpenIfThere(const RegKey& hParent, const WCHAR* szName) {   // empty when it isn't there
    HKEY hKey = nullptr;
    const LONG lResult = RegOpenKeyExW(hParent.get(), szName, 0, KEY_READ, &hKey);
    if (lResult != ERROR_SUCCESS && lResult != ERROR_FILE_NOT_FOUND) return {};
    return RegKey(lResult == ERROR_SUCCESS ? hKey : nullptr);
}

std::optional<std::vector<BYTE>> ReadValue(const RegKey& hKey, const std::u16string& name, DWORD dwWantedType) {
    DWORD dwType = 0, cbData = 0;
    LONG lResult = RegQueryValueExW(hKey.get(), name.c_str(), nullptr, &dwType, nullptr, &cbData);
    if (lResult == ERROR_FILE_NOT_FOUND || (lResult == ERROR_SUCCESS && dwType != dwWantedType)) return std::vector<BYTE>();
    std::vector<BYTE> data(cbData);
    if (lResult == ERROR_SUCCESS && cbData) lResult = RegQueryValueExW(hKey.get(), name.c_str(), nullptr, nullptr, data.data(), &cbData);
    if (lResult != ERROR_SUCCESS) return {};
    return data;
}

std::optional<std::u16string> ReadText(const RegKey& hKey, const std::u16string& name) {
    const auto data = ReadValue(hKey, name, REG_SZ);
    if (!data) return {};
    return StoredText<WCHAR>(data->data(), data->size() / sizeof(WCHAR));
}

std::optional<DWORD> ReadNumber(const RegKey& hKey, const WCHAR* szName) {
    const auto data = ReadValue(hKey, szName, REG_DWORD);
    if (!data) return {};
    DWORD dwNumber = 0;
    if (data->size() == sizeof dwNumber) std::memcpy(&dwNumber, data->data(), sizeof dwNumber);
    return dwNumber;
}

bool ReadPrinters(const RegKey& hFolder, std::vector<std::u16string>& texts) {
    const std::optional<DWORD> total = ReadNumber(hFolder, TOTAL_VALUE);
    bool bWhole = total.has_value();
    for (DWORD n = 1; n <= std::min(total.value_or(0), MOST_ITEMS); ++n) {
        std::optional<std::u16string> text = ReadText(hFolder, PrinterValueName(n));
        bWhole &= text.has_value();
        if (text && !text->empty()) texts.push_back(std::move(*text));
    }
    return bWhole;
}

std::vector<NamedDevice> ToPrinters(const std::vector<std::u16string>& texts) {
    std::vector<NamedDevice> printers;
    for (const std::u16string& text : texts) printers.push_back(FromDeviceText(text));
    return printers;
}

bool ListSubKeys(const RegKey& hKey, std::vector<std::u16string>& names) {
    for (;;) {
        WCHAR szName[256];
        DWORD cchName = std::size(szName);
        const LONG lResult =
            RegEnumKeyExW(hKey.get(), static_cast<DWORD>(names.size()), szName, &cchName, nullptr, nullptr, nullptr, nullptr);
        if (lResult != ERROR_SUCCESS) {
            std::ranges::sort(names);
            return lResult == ERROR_NO_MORE_ITEMS;
        }
        names.emplace_back(szName, cchName);
    }
}

// Then a save was broken off before the new tree had taken the place of the old one.
std::optional<bool> HasCompleteNewTree(const RegKey& hQueue) {
    const auto hTree = OpenIfThere(hQueue, NEW_TREE);
    if (!hTree) return {};
    if (!*hTree) return false;
    const std::optional<DWORD> complete = ReadNumber(*hTree, COMPLETE_VALUE);
    return complete ? std::optional(*complete != 0) : std::nullopt;
}

// ---- changes at the same time ---------------------------------------------------------------------------------------------------
const std::vector<NamedDevice> NO_PRINTERS;

// What was added here and elsewhere is there, what was deleted here or elsewhere isn't.
std::vector<NamedDevice> Merge(const std::vector<NamedDevice>& loaded, const std::vector<NamedDevice>& wanted,
                               const std::vector<NamedDevice>& stored) {
    const auto isIn = [](const std::vector<NamedDevice>& list, const NamedDevice& printer) {
        return std::ranges::find(list, printer) != list.end();
    };
    std::vector<NamedDevice> merged;
    for (const NamedDevice& printer : wanted)
        if (!isIn(loaded, printer) || isIn(stored, printer)) merged.push_back(printer);
    for (const NamedDevice& printer : stored)
        if (!isIn(loaded, printer) && !isIn(wanted, printer)) merged.push_back(printer);
    return merged;
}

std::optional<std::vector<NamedDevice>> FindFolder(const std::vector<FavouriteFolder>& folders, const std::u16string& name) {
    std::optional<std::vector<NamedDevice>> printers;
    for (const FavouriteFolder& folder : folders) {
        if (folder.name != name) continue;
        if (!printers) printers.emplace();
        printers->insert(printers->end(), folder.printers.begin(), folder.printers.end());
    }
    return printers;
}

// ---- writing ------------------------------------------------------------------------------------------------------------------
bool WriteText(const RegKey& hKey, const std::u16string& name, const std::u16string& text) {
    const DWORD cbText = static_cast<DWORD>((text.size() + 1) * sizeof(WCHAR));
    return RegSetValueExW(hKey.get(), name.c_str(), 0, REG_SZ, reinterpret_cast<const BYTE*>(text.c_str()), cbText) == ERROR_SUCCESS;
}

bool WriteNumber(const RegKey& hKey, const WCHAR* szName, DWORD dwNumber) {
    return RegSetValueExW(hKey.get(), szName, 0, REG_DWORD, reinterpret_cast<const BYTE*>(&dwNumber), sizeof dwNumber) == ERROR_SUCCESS;
}

bool WriteFolder(const RegKey& hTree, const std::u16string& keyName, const std::u16string& name, const std::vector<NamedDevice>& printers) {
    const RegKey hFolder = CreateRegKey(hTree.get(), keyName.c_str());
    if (!hFolder || !WriteText(hFolder, NAME_VALUE, name)) return false;
    for (SIZE_T n = 0; n < printers.size(); ++n)
        if (!WriteText(hFolder, PrinterValueName(n + 1), BuildDeviceRecordText(printers[n]))) return false;
    return printers.empty() || WriteNumber(hFolder, TOTAL_VALUE, static_cast<DWORD>(printers.size()));
}

}   // namespace

BOOL FavouritePrinters::Load() {
    folders.clear();
    printers.clear();
    m_bWhole = false;
    const RegKey hQueue = OpenQueueKey();
    if (!hQueue) return FALSE;
    const std::optional<bool> useNewTree = HasCompleteNewTree(hQueue);
    const auto hTree = OpenIfThere(hQueue, useNewTree.value_or(false) ? NEW_TREE : TREE);
    m_bWhole = useNewTree && hTree && (!*hTree || ReadTree(*hTree));
    if (m_bWhole && *useNewTree) m_bWhole = ReplaceTree(hQueue);
    m_loadedFolders = folders;
    m_loadedPrinters = printers;
    return m_bWhole;
}

BOOL FavouritePrinters::Save() {
    const PrinterLock lock(m_queue.GetFullPrinterName());
    FavouritePrinters stored(m_queue);
    if (!lock || !m_bWhole || !stored.Load()) return FALSE;
    TakeChangesOfOthers(stored);

    const auto isTooLong = [](const FavouriteFolder& folder) { return folder.printers.size() > MOST_ITEMS; };
    if (std::max(folders.size(), printers.size()) > MOST_ITEMS || std::ranges::any_of(folders, isTooLong)) return FALSE;
    const RegKey hQueue = OpenQueueKey();
    if (!hQueue || !WriteTree(hQueue, NEW_TREE)) return FALSE;
    const RegKey hNew = CreateRegKey(hQueue.get(), NEW_TREE);
    if (!hNew || !WriteNumber(hNew, COMPLETE_VALUE, TRUE) || !ReplaceTree(hQueue)) return FALSE;
    m_loadedFolders = folders;
    m_loadedPrinters = printers;
    return TRUE;
}

void FavouritePrinters::TakeChangesOfOthers(const FavouritePrinters& stored) {
    std::vector<FavouriteFolder> merged;
    const auto add = [&](const std::u16string& name) {
        if (FindFolder(merged, name)) return;
        const auto loaded = FindFolder(m_loadedFolders, name), wanted = FindFolder(folders, name),
                   current = FindFolder(stored.folders, name);
        std::vector<NamedDevice> inside = Merge(loaded.value_or(NO_PRINTERS), wanted.value_or(NO_PRINTERS), current.value_or(NO_PRINTERS));
        const bool bDeleted = loaded && !(wanted && current);   // not with printers that have come into it since
        if (!bDeleted || !inside.empty()) merged.push_back({name, std::move(inside)});
    };
    for (const FavouriteFolder& folder : folders) add(folder.name);
    for (const FavouriteFolder& folder : stored.folders) add(folder.name);
    folders = std::move(merged);
    printers = Merge(m_loadedPrinters, printers, stored.printers);
}

RegKey FavouritePrinters::OpenQueueKey() const {
    return CreateUserKey(GetPrinterKeyName(m_queue.GetFriendlyPrinterName()), "FavouritePrinters");
}

bool FavouritePrinters::ReadTree(const RegKey& hTree) {
    std::vector<std::u16string> keyNames;
    bool bWhole = ListSubKeys(hTree, keyNames);
    for (const std::u16string& keyName : keyNames) bWhole &= ReadFolder(hTree, keyName);
    const auto hInbox = OpenIfThere(hTree, INBOX);
    std::vector<std::u16string> inbox;   // printers that others left for this user
    bWhole &= hInbox && (!*hInbox || ReadPrinters(*hInbox, inbox));
    std::ranges::move(ToPrinters(inbox), std::back_inserter(printers));
    return bWhole;
}

bool FavouritePrinters::ReadFolder(const RegKey& hTree, const std::u16string& keyName) {
    const auto hFolder = OpenIfThere(hTree, keyName.c_str());
    if (!hFolder || !*hFolder) return false;
    std::vector<std::u16string> texts;
    std::optional<std::u16string> name = ReadText(*hFolder, NAME_VALUE);
    const bool bWhole = ReadPrinters(*hFolder, texts) && name;
    if (keyName == NO_FOLDER) {
        printers = ToPrinters(texts);
        return bWhole;
    }
    if (name.value_or(u"").empty()) name = texts.empty() ? u"" : keyName;   // its printers aren't lost with its name
    if (!name->empty()) folders.push_back({*name, ToPrinters(texts)});
    return bWhole;
}

bool FavouritePrinters::WriteTree(const RegKey& hQueue, const WCHAR* szTree) const {
    if (!DeleteTree(hQueue, szTree)) return false;
    const RegKey hTree = CreateRegKey(hQueue.get(), szTree);
    if (!hTree) return false;
    for (SIZE_T n = 0; n < folders.size(); ++n)
        if (!WriteFolder(hTree, FolderKeyName(n + 1), folders[n].name, folders[n].printers)) return false;
    return printers.empty() || WriteFolder(hTree, NO_FOLDER, NO_FOLDER, printers);
}

bool FavouritePrinters::ReplaceTree(const RegKey& hQueue) const {
    if (!WriteTree(hQueue, TREE)) return false;
    const RegKey hNew = CreateRegKey(hQueue.get(), NEW_TREE);
    return hNew && WriteNumber(hNew, COMPLETE_VALUE, FALSE) && DeleteTree(hQueue, NEW_TREE);   // it may be deleted only in part
}

bool FavouritePrinters::DeleteTree(const RegKey& hQueue, const WCHAR* szTree) const {
    const auto hTree = OpenIfThere(hQueue, szTree);
    return hTree && (!*hTree || m_queue.DeleteKeyW(hQueue.get(), szTree));
}
