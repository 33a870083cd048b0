// What lists and trees share: rows of one height that scroll, the row with the caret, choosing by pointer, keys and typed letters.
#pragma once
#include <chrono>
#include <functional>
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/ScrollBar.h"

namespace platform {

class RowsControl : public Control {
public:
    bool Choose(int row, bool add) override;

protected:
    virtual int GetRowCount() const = 0;
    virtual int GetRowHeight() const = 0;
    virtual RECT GetRowsPlace() const { return GetClient(); }   // with the scroll bar
    virtual bool MayScroll() const { return Has(WS_VSCROLL); }
    virtual std::u16string GetRowText(int row) const = 0;
    virtual void PaintRow(const Painter& painter, int row, const RECT& place) = 0;

    virtual bool HasManyChosen() const { return false; }   // several rows may be chosen at once
    virtual bool IsChosen(int row) const = 0;
    virtual void SetRowState(int row, bool isChosen, bool hasCaret) = 0;
    virtual void OnChosen() {}   // a person has chosen: once, when all rows have their new state

    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    void Paint(const Painter& painter) override;
    void OnPress(POINT point, HeldKeys keys) override;
    void OnMove(POINT point, bool isPressed) override;
    void OnRelease(POINT point) override;
    void OnKey(WORD key, HeldKeys keys) override;
    virtual void OnRowPress(int row, POINT point, HeldKeys keys);   // -1: below the last one

    int GetLineHeight() const;   // of the control's font
    void RowsChanged();          // their number, height or place
    void ShowRow(int row);
    int GetRowAt(POINT point) const;   // -1: none
    RECT GetRowPlace(int row) const;   // without the scroll bar
    int GetTopRow() const { return m_scrollBar.GetTop(); }
    int GetPage() const { return m_scrollBar.GetPage(); }
    int GetCaretRow() const { return m_caretRow; }
    void SetCaretRow(int row) { m_caretRow = m_anchor = row; }   // tells no row
    void ChooseRow(int row, HeldKeys keys);

private:
    RECT GetBarPlace() const;
    void OnScroll(int command);
    void MoveCaret(int row, HeldKeys keys);
    void SetStates(const std::function<bool(int row)>& isChosen, int caretRow);
    void FindTyped(char16_t character);

    ScrollBar m_scrollBar{ScrollBar::Direction::Vertical};
    mutable int m_lineHeight = 0;   // 0: to be measured
    bool m_isBarPressed = false;
    int m_caretRow = -1;
    int m_anchor = -1;   // where a range begins that Shift extends
    std::u16string m_typed;
    std::chrono::steady_clock::time_point m_typedAt;
};

}   // namespace platform
