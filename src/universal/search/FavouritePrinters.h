// The printers that a user keeps at hand, some of them in folders. They lie in the user's own registry, for each printer queue.
#pragma once
#include <vector>
#include "common/Handles.h"
#include "printerdata/CPrinterData.h"
#include "universal/search/NetworkDevice.h"

struct FavouriteFolder {
    std::u16string name;
    std::vector<NamedDevice> printers;

    bool operator==(const FavouriteFolder&) const = default;
};

class FavouritePrinters {
public:
    explicit FavouritePrinters(CPrinterData& queue) : m_queue(queue) {}

    BOOL Load();   // what can be read. FALSE: there is more, and nothing will be saved over it
    BOOL Save();   // only after a whole load: what has changed since, over what is stored now. That stays until all of the new is

    std::vector<FavouriteFolder> folders;
    std::vector<NamedDevice> printers;   // in no folder

private:
    void TakeChangesOfOthers(const FavouritePrinters& stored);
    RegKey OpenQueueKey() const;
    bool ReadTree(const RegKey& hTree);
    bool ReadFolder(const RegKey& hTree, const std::u16string& keyName);
    bool WriteTree(const RegKey& hQueue, const WCHAR* szTree) const;
    bool ReplaceTree(const RegKey& hQueue) const;
    bool DeleteTree(const RegKey& hQueue, const WCHAR* szTree) const;

    CPrinterData& m_queue;
    std::vector<FavouriteFolder> m_loadedFolders;   // as they were with the last load or save
    std::vector<NamedDevice> m_loadedPrinters;
    bool m_bWhole = false;
};
