// What the standard controls have in common. Each is a class in a file of its own, with one object for each window.
#pragma once
#include <memory>
#include <string>
#include "platform/controls.h"
#include "platform/windows/Look.h"
#include "platform/windows/Window.h"
#include "platform/windows/controls/Painter.h"

namespace platform {

struct HeldKeys {
    bool shift = false, control = false, alt = false;
};

class Control {
public:
    virtual ~Control() = default;
    LRESULT Receive(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam);

    // Chooses a row, an entry or a tab as a person does, who then tells the parent. False: there is none.
    virtual bool Choose(int /*row*/, bool /*add*/) { return false; }

protected:
    // What a control doesn't treat itself it hands to the class that it derives from.
    virtual LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam);
    virtual void Paint(const Painter& painter) = 0;
    virtual bool TakesFocus() const { return true; }
    virtual void OnPress(POINT, HeldKeys) {}   // the left button; the pointer stays the control's until the release
    virtual void OnMove(POINT, bool /*isPressed*/) {}
    virtual void OnRelease(POINT) {}
    virtual void OnKey(WORD /*key*/, HeldKeys) {}

    DWORD GetStyle() const { return static_cast<DWORD>(GetWindowLongPtrW(m_hwnd, GWL_STYLE)); }
    bool Has(DWORD style) const { return (GetStyle() & style) == style; }
    bool StartsAtRight() const;   // its text does, and its box
    bool IsEnabled() const { return IsWindowEnabled(m_hwnd); }
    bool HasFocus() const { return GetFocus() == m_hwnd; }
    COLORREF GetTextColor() const { return IsEnabled() ? look::TEXT_COLOR : look::GREY_TEXT; }
    RECT GetClient() const;
    HFONT GetFont() const { return reinterpret_cast<HFONT>(SendMessageW(m_hwnd, WM_GETFONT, 0, 0)); }
    std::u16string GetText() const { return TextOf(m_hwnd); }
    void Redraw() const { InvalidateRect(m_hwnd, nullptr, TRUE); }

    void TellParent(UINT code) const;   // WM_COMMAND
    LRESULT NotifyParent(NMHDR& notification, UINT code) const;
    // Of an item that the parent draws. The kind is one of ODT_.
    void AskForDrawing(const Painter& painter, UINT kind, int index, UINT state, const RECT& place, LPARAM data) const;
    void FillLikeParent(const Painter& painter) const;   // as the parent's answer to WM_CTLCOLORSTATIC says

    HWND m_hwnd = nullptr;

private:
    void PaintWindow();
};

Control* FindControl(HWND hwnd);   // null: the window is none of these

template<class T>
LRESULT ControlProcedure(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    std::shared_ptr<void>& slot = StateSlot(hwnd, typeid(Control));
    if (!slot) slot = std::shared_ptr<Control>(std::make_shared<T>());
    const std::shared_ptr<void> kept = slot;   // whoever is told of a click may destroy the window
    return static_cast<Control*>(kept.get())->Receive(hwnd, uMessage, wParam, lParam);
}

// For members pszText and cchTextMax, whose owners may want no text.
template<class Text, class Character>
LRESULT CopyText(const Text& text, Character* szTarget, int capacity) {
    if (!szTarget || capacity <= 0) return 0;
    const std::size_t length = text.copy(szTarget, static_cast<std::size_t>(capacity) - 1);
    szTarget[length] = 0;
    return static_cast<LRESULT>(length);
}

constexpr POINT PointFrom(LPARAM lParam) {
    return {static_cast<SHORT>(LOWORD(lParam)), static_cast<SHORT>(HIWORD(static_cast<ULONG_PTR>(lParam)))};
}
constexpr bool Contains(const RECT& place, POINT point) {
    return point.x >= place.left && point.x < place.right && point.y >= place.top && point.y < place.bottom;
}

}   // namespace platform
