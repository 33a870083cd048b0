/*
 * Gives a sheet the control sets that a test describes in g_script, one check box for each
 * description that fits the sheet's kind. CScriptedPages makes them in GetControlSetCount and
 * hands them out through GetControlSet, so the count has to be asked for first. Events pass
 * through Tell, which notes them in the script and lets the script's reaction decide the answer.
 */
#include <cstring>
#include <memory>
#include "CPagelessControlSets.h"
#include "api/CApiControlSet.h"
#include "platform/controls.h"
#include "tests/sheet/modules/SheetScript.h"

namespace {

// Only the list of events has a lock. Descriptions and reactions are read without one, so they
// have to be set before a sheet on another thread reads them.
SheetScript g_script;

// One check box, whose id is the control set's order.
class CScriptedControlSet final : public CApiControlSet {
public:
    CScriptedControlSet(const ScriptedControlSet& description, CPagelessControlSets& owner) : m_description(description), m_owner(owner) {}

    LONG GetOrder() override { return m_description.nOrder; }
    DWORD GetPageID() override { return m_description.dwPageID; }
    DWORD GetGroupID() override { return m_description.dwGroupID; }
    const WCHAR* GetPageTitle() override { return m_description.szTitle; }
    SIZE* GetLayoutSize(SIZE* pSize) override { return *pSize = m_description.size, pSize; }
    SIZE* GetDialogSize(SIZE* pSize) override { return *pSize = m_description.size, pSize; }
    void SetPosition(LONG x, LONG y) override { m_place = {x, y}; }
    void SetPage(DWORD dwPageIndex, DWORD dwSubPage) override { m_dwPageIndex = dwPageIndex, m_dwSubPage = dwSubPage; }
    DWORD GetPageIndex() override { return m_dwPageIndex; }
    DWORD GetSubPage() override { return m_dwSubPage; }
    ULONG_PTR GetTabIcon(BYTE*) override { return 0; }

    // A null parent hides the window. That is not noted as an event, but OnShow is still called,
    // with null.
    void Show(HWND hwndParent) override {
        // The window is made at the first showing, and again if it has been destroyed since, for
        // instance along with its parent.
        if (hwndParent && !IsWindow(m_hwnd))
            m_hwnd = CreateWindowExW(0, u"BUTTON", u"Option", WS_CHILD | WS_VISIBLE | WS_TABSTOP | BS_AUTOCHECKBOX, m_place.x, m_place.y,
                                     m_description.size.cx, m_description.size.cy, hwndParent,
                                     reinterpret_cast<HANDLE>(static_cast<LONG_PTR>(m_description.nOrder)), nullptr, nullptr);
        ShowWindow(m_hwnd, hwndParent ? SW_SHOW : SW_HIDE);
        if (hwndParent) Tell("show", nullptr);
        if (g_script.OnShow) g_script.OnShow(hwndParent);
    }
    void EndDialog(BYTE bOK) override { Tell(bOK ? "dialog ok" : "dialog cancelled", g_script.OnEndDialog); }
    void OnSetActive(DWORD dwCode) override { Tell("active " + std::to_string(dwCode), g_script.OnSetActive); }
    // Here and in OnApply the reaction's answer reaches the sheet; after the other events it is
    // dropped.
    BYTE OnKillActive(DWORD) override { return Tell("leave", g_script.OnKillActive); }
    void OnReset() override { Tell("reset", g_script.OnReset); }
    BYTE OnApply() override { return Tell("apply", g_script.OnApply); }
    BYTE HasPageFlag() override { return FALSE; }
    void SetPageMode(BYTE) override {}
    DWORD Query(ULONG_PTR a, ULONG_PTR, ULONG_PTR) override { return a == m_description.dwPageID ? m_description.dwGroupID : 0xFFFFFFFF; }
    DWORD Query2(ULONG_PTR, ULONG_PTR, ULONG_PTR) override { return 0xFFFFFFFF; }
    void Enable() override { EnableWindow(m_hwnd, TRUE); }
    void Disable() override { EnableWindow(m_hwnd, FALSE); }

private:
    // Notes the event before the reaction runs, so whatever the reaction causes comes later in the
    // list. Page 7 with order 2 gives "7/2 apply"; without a reaction the answer is TRUE.
    BYTE Tell(const std::string& event, const SheetScript::Event& reaction) {
        g_script.Note(std::to_string(m_description.dwPageID) + "/" + std::to_string(m_description.nOrder) + " " + event);
        return reaction ? reaction(*m_owner.GetUIManager(), m_description) : BYTE{TRUE};
    }

    const ScriptedControlSet m_description;
    CPagelessControlSets& m_owner;
    POINT m_place{};
    DWORD m_dwPageIndex = 0, m_dwSubPage = 0;
    HWND m_hwnd = nullptr;
};

class CScriptedPages final : public CPagelessControlSets {
public:
    void* ScalarDeletingDestructor(unsigned nFlags) override { return DestroyApiObject(this, nFlags); }
    DWORD GetControlSetCount(DWORD dwSheetKind) override {
        // Destroys the control sets of the previous call, so pointers from GetControlSet are valid
        // only until the next count.
        m_controlSets.clear();
        // The kinds are bits: a description with 3 fits a sheet of kind 1 as well as one of kind
        // 2.
        for (const ScriptedControlSet& description : g_script.controlSets)
            if (description.dwSheetKind & dwSheetKind) m_controlSets.push_back(std::make_unique<CScriptedControlSet>(description, *this));
        return static_cast<DWORD>(m_controlSets.size());
    }
    CApiControlSet* GetControlSet(DWORD dwIndex, DWORD) override { return m_controlSets.at(dwIndex).get(); }

private:
    std::vector<std::unique_ptr<CScriptedControlSet>> m_controlSets;
};

}   // namespace

EXPORTED SheetScript* GetSheetScript() { return &g_script; }
EXPORTED void* GetClass(const char* szClassName, DWORD) { return strcmp(szClassName, "CScriptedPages") ? nullptr : new CScriptedPages; }
