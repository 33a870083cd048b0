// The window of a property sheet: tabs above the pages, and the buttons below. Not for the driver.
#pragma once
#include <functional>
#include <string>
#include <vector>
#include "platform/driver.h"
#include "platform/windows/DialogTemplate.h"

namespace platform {

class SheetWindow {
public:
    enum class Outcome { Open, Accepted, Cancelled };

    // Called after the pages have taken over what was entered: with OK, and each time with Apply.
    using Applied = std::function<void(HWND page)>;

    // The records stay the caller's and must outlive the window.
    SheetWindow(const COMPROPSHEETUI& pages, const std::u16string& caption, HWND owner, Applied applied);
    ~SheetWindow();   // the pages go first
    SheetWindow(const SheetWindow&) = delete;

    bool IsMade() const { return m_hwnd; }   // not without a template for each page
    Outcome Run(int startPage);

private:
    struct Page {
        const DLGPAGE* record;
        DialogTemplate dialog;
        PROPSHEETPAGEW start = {};   // what WM_INITDIALOG brings
        HWND hwnd = nullptr;         // made when it is first shown
    };

    static INT_PTR Procedure(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam);
    std::optional<LRESULT> OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam);   // nothing: treated as in any dialog
    void OnCommand(WPARAM wParam, LPARAM lParam);
    LRESULT OnNotify(const NMHDR& notification);

    void MakeControls();
    HWND MakeControl(const WCHAR* szClass, const WCHAR* szText, int id, DWORD style);
    void Arrange();   // around the largest page
    SIZE GetPageSize() const;
    void MoveCorner(POINT corner);
    void MakePage(Page& page);
    void ShowInTheMiddle();

    Page& GetActive() { return m_pages[m_active]; }
    LRESULT Notify(const Page& page, UINT code, LPARAM lParam = 0) const;
    bool CanLeavePage() const;
    void Activate(std::size_t index);
    void TurnPage(bool isBackwards);
    void Apply(bool isLast);
    void Cancel();

    const COMPROPSHEETUI& m_records;
    const Applied m_applied;
    std::vector<Page> m_pages;
    std::size_t m_active = 0;
    HWND m_hwnd = nullptr, m_tabs = nullptr;
    RECT m_pageArea = {};
    POINT m_corner = {};   // the right lower one, which the buttons follow
    Outcome m_outcome = Outcome::Open;
};

}   // namespace platform
