// The headings over a list's columns. A click sorts, the edge of a heading can be dragged.
#pragma once
#include <string>
#include <vector>
#include "platform/windows/controls/Control.h"

namespace platform {

class Header : public Control {
public:
    struct Column {
        std::u16string text;
        int width = 0, format = 0;
        HBITMAP bitmap = nullptr;   // its owner frees it
        LPARAM data = 0;
    };
    const std::vector<Column>& GetColumns() const { return m_columns; }
    int Insert(int index, Column column);   // beyond the end: as the last one

protected:
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    void Paint(const Painter& painter) override;
    bool TakesFocus() const override { return false; }
    void OnPress(POINT point, HeldKeys) override;
    void OnMove(POINT point, bool isPressed) override;
    void OnRelease(POINT point) override;

private:
    bool GetItem(WPARAM index, HDITEMW& item) const;
    bool SetItem(WPARAM index, const HDITEMW& item);
    RECT GetPlace(int index) const;
    int GetColumnAt(int x) const;
    int GetEdgeAt(int x) const;   // the column that ends there
    void PaintSortMark(const Painter& painter, const Column& column, const RECT& place) const;
    void Tell(UINT code, int index) const;

    std::vector<Column> m_columns;
    int m_pressed = -1, m_dragged = -1;
};

}   // namespace platform
