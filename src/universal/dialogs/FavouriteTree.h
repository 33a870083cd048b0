// The tree control with a user's favourite printers: one root, folders below it, printers below the root or in a folder.
#pragma once
#include <map>
#include "platform/controls.h"
#include "universal/search/FavouritePrinters.h"

class FavouriteTree {
public:
    void Fill(HWND hwndTree, const std::u16string& rootName, const FavouritePrinters& favourites);   // and selects the root
    std::vector<FavouriteFolder> GetFolders() const;
    std::vector<NamedDevice> GetPrinters() const { return GetPrinters(m_hRoot); }   // in no folder

    // ---- items ----
    HWND GetWindow() const { return m_hwnd; }
    HTREEITEM GetRoot() const { return m_hRoot; }
    HTREEITEM GetSelected() const { return GetNext(TVGN_CARET); }
    HTREEITEM GetFolder(HTREEITEM hItem) const;               // that a printer lies in; a folder and the root are their own
    const NetworkDevice* FindDevice(HTREEITEM hItem) const;   // null: the item isn't a printer
    void Select(HTREEITEM hItem) { SendMessageW(m_hwnd, TVM_SELECTITEM, TVGN_CARET, reinterpret_cast<LPARAM>(hItem)); }

    // ---- changes ----
    HTREEITEM AddFolder(const std::u16string& name);   // under this name or, when it's taken, with a number behind it
    HTREEITEM AddPrinter(const NamedDevice& printer);
    bool Move(HTREEITEM hPrinter, HTREEITEM hFolder);              // false: a printer there has its name
    bool Rename(HTREEITEM hItem, const std::u16string& newName);   // false: another one has the name
    void Delete(HTREEITEM hItem);                                  // with what lies in it. The root stays

private:
    enum class Kind { Folder, Printer };

    HTREEITEM GetNext(UINT uRelation, HTREEITEM hItem = nullptr) const;
    std::vector<HTREEITEM> GetChildren(HTREEITEM hParent) const;
    std::vector<NamedDevice> GetPrinters(HTREEITEM hFolder) const;
    Kind GetKind(HTREEITEM hItem) const { return FindDevice(hItem) ? Kind::Printer : Kind::Folder; }
    std::u16string GetName(HTREEITEM hItem) const;
    bool IsTaken(const std::u16string& name, HTREEITEM hParent, Kind kind) const;
    std::u16string FindFreeName(const std::u16string& name, Kind kind) const;   // below the root

    HTREEITEM Insert(HTREEITEM hParent, const std::u16string& name, Kind kind);
    HTREEITEM InsertPrinter(HTREEITEM hFolder, const NamedDevice& printer);
    void ExpandRoot() { SendMessageW(m_hwnd, TVM_EXPAND, TVE_EXPAND, reinterpret_cast<LPARAM>(m_hRoot)); }

    HWND m_hwnd = nullptr;
    HTREEITEM m_hRoot = nullptr;
    std::map<HTREEITEM, NetworkDevice> m_devices;   // of the printers
};
