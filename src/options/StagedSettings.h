// Stored values that were changed, but not yet for others: whoever changed them sees them so, the printer gets them all at once.
#pragma once
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>
#include "common/Secrets.h"
#include "lists/CManageList.h"
#include "lists/CUserBoxList.h"
#include "lists/CUserIDList.h"
#include "options/OptionErrors.h"

// A list as it will be. What was changed is changed again in the list that the printer has by the time it is stored. A broken one can
// only be replaced.
template<class List>
class StagedList {
public:
    using Change = std::function<OptionError(List&)>;   // one that is refused leaves the list as it is

    explicit StagedList(CPrinterData& printerData) : m_eState(m_list.Load(printerData)) {}
    const List& Get() const { return m_list; }
    StoredList GetState() const { return m_eState; }

    OptionError Stage(Change change, bool bReplaces = false) {
        if (const OptionError eError = change(m_list)) return eError;
        if (m_changes.empty()) m_bReplaces = bReplaces;
        m_eState = m_list.GetEntries().empty() ? StoredList::Empty : StoredList::Loaded;
        m_changes.push_back(std::move(change));
        return OPTERR_NONE;
    }
    bool IsChanged() const { return !m_changes.empty(); }
    bool Save(CPrinterData& printerData) {   // what isn't stored stays staged
        bool bWhole = true;
        const auto changeAll = [&](List& list) {
            for (const Change& change : m_changes) bWhole &= change(list) == OPTERR_NONE;
            return true;
        };
        if (!ChangeStoredList<List>(printerData, changeAll, m_bReplaces)) return false;
        m_changes.clear();
        return bWhole;
    }

private:
    List m_list;
    StoredList m_eState;
    std::vector<Change> m_changes;
    bool m_bReplaces = false;   // the first change, so the others find a list
};

class StagedSettings {
public:
    explicit StagedSettings(CPrinterData& printerData) : m_printerData(printerData) {}
    ~StagedSettings();
    StagedSettings(const StagedSettings&) = delete;
    StagedSettings& operator=(const StagedSettings&) = delete;

    // ---- single values; their names are compared without case ----
    StoredValue ReadRegData(const char* szValueName);
    void WriteRegData(const char* szValueName, DWORD dwType, std::span<const BYTE> data);   // the first type stays
    void DeleteRegData(const char* szValueName);

    // ---- lists: read from the printer at the first need ----
    StagedList<CManageList>& GetAccounts() { return Load(m_accounts); }
    StagedList<CUserIDList>& GetLogins() { return Load(m_logins); }
    StagedList<CUserBoxList>& GetBoxes() { return Load(m_boxes); }

    // Tries all of them, whatever fails; only that stays staged for the next time. What can't be read isn't written over.
    bool CommitRegData();

private:
    struct RegDataItem {
        std::string name;
        DWORD dwType;
        std::vector<BYTE> data;
        bool bDeleted;
    };
    bool Store(const RegDataItem& value);
    std::vector<RegDataItem>::iterator Find(const char* szValueName);
    void Drop(std::vector<RegDataItem>::iterator pValue);
    template<class List>
    StagedList<List>& Load(std::optional<StagedList<List>>& list) {
        if (!list || !list->IsChanged()) list.emplace(m_printerData);   // others may have changed it since
        return *list;
    }
    template<class List>
    bool Save(std::optional<StagedList<List>>& list);

    CPrinterData& m_printerData;
    std::vector<RegDataItem> m_values;
    std::optional<StagedList<CManageList>> m_accounts;
    std::optional<StagedList<CUserIDList>> m_logins;
    std::optional<StagedList<CUserBoxList>> m_boxes;
};
