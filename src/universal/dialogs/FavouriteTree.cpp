#include "universal/dialogs/FavouriteTree.h"
#include <algorithm>
#include "common/TextConvert.h"
#include "platform/text.h"

namespace {

bool IsSameName(const std::u16string& left, const std::u16string& right) { return _wcsicmp(left.c_str(), right.c_str()) == 0; }

}   // namespace

void FavouriteTree::Fill(HWND hwndTree, const std::u16string& rootName, const FavouritePrinters& favourites) {
    m_hwnd = hwndTree;
    m_hRoot = Insert(TVI_ROOT, rootName, Kind::Folder);
    for (const FavouriteFolder& folder : favourites.folders) {
        const HTREEITEM hFolder = Insert(m_hRoot, folder.name, Kind::Folder);
        for (const NamedDevice& printer : folder.printers) InsertPrinter(hFolder, printer);
    }
    for (const NamedDevice& printer : favourites.printers) InsertPrinter(m_hRoot, printer);
    ExpandRoot();
    Select(m_hRoot);
}

std::vector<FavouriteFolder> FavouriteTree::GetFolders() const {
    std::vector<FavouriteFolder> folders;
    for (const HTREEITEM hItem : GetChildren(m_hRoot))
        if (GetKind(hItem) == Kind::Folder) folders.push_back({GetName(hItem), GetPrinters(hItem)});
    return folders;
}

std::vector<NamedDevice> FavouriteTree::GetPrinters(HTREEITEM hFolder) const {
    std::vector<NamedDevice> printers;
    for (const HTREEITEM hItem : GetChildren(hFolder))
        if (const NetworkDevice* const pDevice = FindDevice(hItem)) printers.push_back({GetName(hItem), *pDevice});
    return printers;
}

// ---- items -------------------------------------------------------------------------------------------------------------------------

HTREEITEM FavouriteTree::GetNext(UINT uRelation, HTREEITEM hItem) const {
    return reinterpret_cast<HTREEITEM>(SendMessageW(m_hwnd, TVM_GETNEXTITEM, uRelation, reinterpret_cast<LPARAM>(hItem)));
}

std::vector<HTREEITEM> FavouriteTree::GetChildren(HTREEITEM hParent) const {
    std::vector<HTREEITEM> children;
    for (HTREEITEM hItem = GetNext(TVGN_CHILD, hParent); hItem; hItem = GetNext(TVGN_NEXT, hItem)) children.push_back(hItem);
    return children;
}

HTREEITEM FavouriteTree::GetFolder(HTREEITEM hItem) const { return FindDevice(hItem) ? GetNext(TVGN_PARENT, hItem) : hItem; }

const NetworkDevice* FavouriteTree::FindDevice(HTREEITEM hItem) const {
    const auto found = m_devices.find(hItem);
    return found == m_devices.end() ? nullptr : &found->second;
}

std::u16string FavouriteTree::GetName(HTREEITEM hItem) const {
    constexpr SIZE_T LONGEST_NAME = 300;
    WCHAR szName[LONGEST_NAME + 1] = {};
    TVITEMW item{};
    item.mask = TVIF_TEXT;
    item.hItem = hItem;
    item.pszText = szName;
    item.cchTextMax = std::size(szName);
    SendMessageW(m_hwnd, TVM_GETITEMW, 0, reinterpret_cast<LPARAM>(&item));
    return szName;
}

// ---- names: once among all folders, and once among the printers of a folder -----------------------------------------------------------

bool FavouriteTree::IsTaken(const std::u16string& name, HTREEITEM hParent, Kind kind) const {
    if (kind == Kind::Folder && IsSameName(GetName(m_hRoot), name)) return true;
    return std::ranges::any_of(GetChildren(hParent),
                               [&](HTREEITEM hItem) { return GetKind(hItem) == kind && IsSameName(GetName(hItem), name); });
}

std::u16string FavouriteTree::FindFreeName(const std::u16string& name, Kind kind) const {
    std::u16string freeName = name;
    for (int n = 1; IsTaken(freeName, m_hRoot, kind); ++n) freeName = name + u" (" + WidenByValue(std::to_string(n)) + u")";
    return freeName;
}

// ---- changes -------------------------------------------------------------------------------------------------------------------------

HTREEITEM FavouriteTree::Insert(HTREEITEM hParent, const std::u16string& name, Kind kind) {
    TVINSERTSTRUCTW insertion{};
    insertion.hParent = hParent;
    insertion.hInsertAfter = TVI_LAST;
    insertion.item.mask = TVIF_TEXT | TVIF_IMAGE | TVIF_SELECTEDIMAGE;
    insertion.item.pszText = const_cast<WCHAR*>(name.c_str());
    insertion.item.iImage = insertion.item.iSelectedImage = static_cast<int>(kind);
    return reinterpret_cast<HTREEITEM>(SendMessageW(m_hwnd, TVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&insertion)));
}

HTREEITEM FavouriteTree::InsertPrinter(HTREEITEM hFolder, const NamedDevice& printer) {
    const HTREEITEM hItem = Insert(hFolder, printer.name, Kind::Printer);
    if (hItem) m_devices[hItem] = printer.device;
    return hItem;
}

HTREEITEM FavouriteTree::AddFolder(const std::u16string& name) {
    const HTREEITEM hFolder = Insert(m_hRoot, FindFreeName(name, Kind::Folder), Kind::Folder);
    ExpandRoot();
    return hFolder;
}

HTREEITEM FavouriteTree::AddPrinter(const NamedDevice& printer) {
    const std::u16string& name = printer.name.empty() ? printer.device.model : printer.name;
    const HTREEITEM hPrinter = InsertPrinter(m_hRoot, {FindFreeName(name, Kind::Printer), printer.device});
    ExpandRoot();
    return hPrinter;
}

bool FavouriteTree::Move(HTREEITEM hPrinter, HTREEITEM hFolder) {
    const std::u16string name = GetName(hPrinter);
    if (IsTaken(name, hFolder, Kind::Printer)) return false;
    InsertPrinter(hFolder, {name, m_devices.at(hPrinter)});
    Select(hFolder);
    Delete(hPrinter);
    return true;
}

bool FavouriteTree::Rename(HTREEITEM hItem, const std::u16string& newName) {
    const bool bOwnName = IsSameName(GetName(hItem), newName);
    if (!bOwnName && IsTaken(newName, GetNext(TVGN_PARENT, hItem), GetKind(hItem))) return false;
    TVITEMW item{};
    item.mask = TVIF_TEXT;
    item.hItem = hItem;
    item.pszText = const_cast<WCHAR*>(newName.c_str());
    return SendMessageW(m_hwnd, TVM_SETITEMW, 0, reinterpret_cast<LPARAM>(&item));
}

void FavouriteTree::Delete(HTREEITEM hItem) {
    if (!hItem || hItem == m_hRoot) return;
    const std::vector<HTREEITEM> printers = GetChildren(hItem);
    SendMessageW(m_hwnd, TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(hItem));
    m_devices.erase(hItem);
    for (const HTREEITEM hPrinter : printers) m_devices.erase(hPrinter);
}
