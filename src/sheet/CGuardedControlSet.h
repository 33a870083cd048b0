// A module's control set, whose failures end with it. Only OnApply passes on what is thrown: the sheet tells the user.
#pragma once
#include <type_traits>
#include "api/CApiControlSet.h"
#include "plugin/ModuleCall.h"

class CGuardedControlSet final : public CApiControlSet {
public:
    explicit CGuardedControlSet(CApiControlSet& controlSet) : m_ControlSet(controlSet) {}

    LONG GetOrder() override { return Ask(&CApiControlSet::GetOrder, 0); }
    DWORD GetPageID() override { return Ask(&CApiControlSet::GetPageID, 0); }
    DWORD GetGroupID() override { return Ask(&CApiControlSet::GetGroupID, 0); }
    const WCHAR* GetPageTitle() override { return Ask(&CApiControlSet::GetPageTitle, nullptr); }
    SIZE* GetLayoutSize(SIZE* pSize) override { return Ask(&CApiControlSet::GetLayoutSize, pSize, pSize); }
    SIZE* GetDialogSize(SIZE* pSize) override { return Ask(&CApiControlSet::GetDialogSize, pSize, pSize); }
    void SetPosition(LONG x, LONG y) override { Tell(&CApiControlSet::SetPosition, x, y); }
    void SetPage(DWORD dwPageIndex, DWORD dwSubPage) override { Tell(&CApiControlSet::SetPage, dwPageIndex, dwSubPage); }
    DWORD GetPageIndex() override { return Ask(&CApiControlSet::GetPageIndex, NO_ANSWER); }
    DWORD GetSubPage() override { return Ask(&CApiControlSet::GetSubPage, NO_ANSWER); }
    ULONG_PTR GetTabIcon(BYTE* pbIsIconHandle) override { return Ask(&CApiControlSet::GetTabIcon, 0, pbIsIconHandle); }
    void EndDialog(BYTE bOK) override { Tell(&CApiControlSet::EndDialog, bOK); }
    void Show(HWND hwndParent) override { Tell(&CApiControlSet::Show, hwndParent); }
    void OnSetActive(DWORD dwCode) override { Tell(&CApiControlSet::OnSetActive, dwCode); }
    BYTE OnKillActive(DWORD dwCode) override { return Ask(&CApiControlSet::OnKillActive, TRUE, dwCode); }
    void OnReset() override { Tell(&CApiControlSet::OnReset); }
    BYTE OnApply() override { return m_ControlSet.OnApply(); }
    BYTE HasPageFlag() override { return Ask(&CApiControlSet::HasPageFlag, FALSE); }
    void SetPageMode(BYTE bPageMode) override { Tell(&CApiControlSet::SetPageMode, bPageMode); }
    DWORD Query(ULONG_PTR a, ULONG_PTR b, ULONG_PTR c) override { return Ask(&CApiControlSet::Query, NO_ANSWER, a, b, c); }
    DWORD Query2(ULONG_PTR a, ULONG_PTR b, ULONG_PTR c) override { return Ask(&CApiControlSet::Query2, NO_ANSWER, a, b, c); }
    void Enable() override { Tell(&CApiControlSet::Enable); }
    void Disable() override { Tell(&CApiControlSet::Disable); }

private:
    static constexpr DWORD NO_ANSWER = 0xFFFFFFFF;

    template<class Result, class... Parameters>
    Result Ask(Result (CApiControlSet::*pfn)(Parameters...), std::type_identity_t<Result> otherwise,
               std::type_identity_t<Parameters>... parameters) {
        return CallModule([&] { return (m_ControlSet.*pfn)(parameters...); }, otherwise);
    }
    template<class... Parameters>
    void Tell(void (CApiControlSet::*pfn)(Parameters...), std::type_identity_t<Parameters>... parameters) {
        CallModule([&] { (m_ControlSet.*pfn)(parameters...); });
    }

    CApiControlSet& m_ControlSet;
};
