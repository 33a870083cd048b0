// The control sets that Pages.dll puts on a sheet, and what they note and do there: each test says so through the module's
// export GetSheetScript. Several sheets may be open at once.
#pragma once
#include <functional>
#include <mutex>
#include <string>
#include <utility>
#include <vector>
#include "api/CApiUIManager.h"
#include "platform/base.h"

struct ScriptedControlSet {
    DWORD dwPageID = 0, dwGroupID = 0;
    LONG nOrder = 0;
    SIZE size = {100, 40};
    const WCHAR* szTitle = u"";
    DWORD dwSheetKind = 3;   // 1 device sheet, 2 document sheet
};

struct SheetScript {
    using Event = std::function<BYTE(CApiUIManager& manager, const ScriptedControlSet& controlSet)>;

    std::vector<ScriptedControlSet> controlSets;
    std::function<void(HWND hwndParent)> OnShow;                      // null: it is hidden
    Event OnSetActive, OnKillActive, OnApply, OnReset, OnEndDialog;   // none: yes

    void Note(const std::string& event) {
        const std::lock_guard lock(m_lock);
        m_events.push_back(event);
    }
    std::vector<std::string> TakeEvents() {
        const std::lock_guard lock(m_lock);
        return std::exchange(m_events, {});
    }

private:
    std::mutex m_lock;
    std::vector<std::string> m_events;
};
