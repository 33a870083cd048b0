// Stored values that were changed, but not yet for others: whoever changed them sees them so, the printer gets them all at once.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>
#include "common/Secrets.h"
#include "lists/CManageList.h"
#include "lists/CUserBoxList.h"
#include "lists/CUserIDList.h"

class StagedSettings {
public:
    explicit StagedSettings(CPrinterData& printerData) : m_printerData(printerData) {}
    ~StagedSettings();
    StagedSettings(const StagedSettings&) = delete;
    StagedSettings& operator=(const StagedSettings&) = delete;

    // ---- single values; their names are compared without case ----
    std::vector<BYTE> ReadRegData(const char* szValueName);                                       // empty when there is none
    void WriteRegData(const char* szValueName, DWORD dwType, const void* pData, SIZE_T cbData);   // the first type stays
    void DeleteRegData(const char* szValueName);

    // ---- lists: read from the printer at the first need, and stored when their change was staged ----
    template<class List>
    struct StagedList {
        List list;
        StoredList eState = StoredList::Unreadable;
        bool bChanged = false;
    };
    StagedList<CManageList>& GetAccounts() { return Load(m_accounts); }
    StagedList<CUserIDList>& GetLogins() { return Load(m_logins); }
    StagedList<CUserBoxList>& GetBoxes() { return Load(m_boxes); }

    bool CommitRegData();   // tries all of them, whatever fails; nothing is staged then

private:
    struct RegDataItem {
        std::string name;
        DWORD dwType;
        std::vector<BYTE> data;
        bool bDeleted;
    };
    std::vector<RegDataItem>::iterator Find(const char* szValueName);
    void Drop(std::vector<RegDataItem>::iterator pValue);
    template<class List>
    StagedList<List>& Load(std::optional<StagedList<List>>& list) {
        if (!list || !list->bChanged) {   // others may have changed it since
            list.emplace();
            list->eState = list->list.Load(m_printerData);
        }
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
