#include "sheet/PageLayout.h"
#include <algorithm>

namespace {

// The order of equal elements is part of how a sheet looks: it comes from these very exchanges.
template<class Key>
void SortByExchange(std::span<CApiControlSet*> controlSets, Key getKey) {
    for (auto first = controlSets.begin(); first != controlSets.end(); ++first)
        for (auto later = first + 1; later < controlSets.end(); ++later)
            if (getKey(*first) > getKey(*later)) std::swap(*first, *later);
}

template<class Key>
void SortRuns(std::span<CApiControlSet*> controlSets, Key getRun) {
    while (!controlSets.empty()) {
        const auto end = std::ranges::find_if(controlSets, [&](auto* p) { return getRun(p) != getRun(controlSets.front()); });
        const auto nRun = static_cast<SIZE_T>(end - controlSets.begin());
        SortByExchange(controlSets.first(nRun), [](CApiControlSet* p) { return p->GetOrder(); });
        controlSets = controlSets.subspan(nRun);
    }
}

DWORD GetPageID(CApiControlSet* pControlSet) { return pControlSet->GetPageID(); }
DWORD GetGroupID(CApiControlSet* pControlSet) { return pControlSet->GetGroupID(); }

LONG BaseX() { return GetDialogBaseUnits() & 0xFFFF; }
LONG BaseY() { return GetDialogBaseUnits() >> 16; }

// Fills one page from left to right, row by row.
class PageFiller {
public:
    PageFiller(SheetPage& page, DWORD dwIndex) : m_page(page), m_dwIndex(dwIndex) {}

    void Place(CApiControlSet* pControlSet) {
        SIZE size{};
        pControlSet->GetLayoutSize(&size);
        if (!m_bEmpty) MakeRoom(size);
        m_bEmpty = false;
        pControlSet->SetPosition(m_x, m_y);
        pControlSet->SetPage(m_dwIndex, m_page.nSubPages - 1);
        m_x += size.cx + GetColumnGap();
        m_cyRow = std::max(m_cyRow, size.cy);
    }

private:
    void MakeRoom(SIZE size) {
        const bool bRowFull = m_x + size.cx >= m_cxPage;
        if (m_y + (bRowFull ? m_cyRow : 0) + size.cy > m_cyPage) {
            ++m_page.nSubPages;
            m_x = m_y = m_cyRow = 0;
        } else if (bRowFull) {
            m_y += m_cyRow + GetRowGap();
            m_x = m_cyRow = 0;
        }
    }

    SheetPage& m_page;
    const DWORD m_dwIndex;
    const LONG m_cxPage = BaseX() * 336 / 4;
    const LONG m_cyPage = BaseY() * 237 / 8 - BaseY() * 40 / 8;   // the bottom stays free for the arrows between sub-pages
    LONG m_x = 0, m_y = 0, m_cyRow = 0;
    bool m_bEmpty = true;
};

}   // namespace

LONG GetColumnGap() { return BaseX(); }
LONG GetRowGap() { return BaseY() * 3 / 8; }

ControlSetOrder SortControlSets(std::span<CApiControlSet*> controlSets) {
    // Standard pages have higher ids than the dialogs: sorted together, they would end up behind them.
    const auto dialogs = std::ranges::stable_partition(controlSets, [](auto* p) { return GetPageID(p) != DIALOG_PAGE_ID; });
    const std::span onPages(controlSets.begin(), dialogs.begin()), inDialogs(dialogs.begin(), dialogs.end());
    SortByExchange(onPages, GetPageID);
    SortRuns(onPages, GetPageID);
    SortByExchange(inDialogs, GetGroupID);
    SortRuns(inDialogs, GetGroupID);
    return {onPages, inDialogs};
}

std::vector<SheetPage> LayoutPages(std::span<CApiControlSet* const> onPages) {
    std::vector<SheetPage> pages;
    while (!onPages.empty()) {
        SheetPage& page = pages.emplace_back();
        page.dwPageID = onPages.front()->GetPageID();
        page.dwImageGroup = onPages.front()->GetGroupID();
        PageFiller filler(page, static_cast<DWORD>(pages.size() - 1));
        for (; !onPages.empty() && onPages.front()->GetPageID() == page.dwPageID; onPages = onPages.subspan(1))
            filler.Place(onPages.front());
    }
    return pages;
}
