// A choice from a list that drops down.
#pragma once
#include <string>
#include <vector>
#include "platform/windows/controls/Control.h"

namespace platform {

class ComboBox : public Control {
public:
    struct Item {
        std::u16string text;
        LPARAM data = 0;
        int image = -1, selectedImage = -1;
    };
    const std::vector<Item>& GetItems() const { return m_items; }
    int GetChoice() const { return m_choice; }
    bool Choose(int index, bool add) override;
    void CloseList();

    virtual int GetItemHeight() const;
    void PaintRow(const Painter& painter, const RECT& place, int index, COLORREF color,
                  UINT state) const;   // ODS_*, for an owner who draws

protected:
    virtual void PaintItem(const Painter& painter, const RECT& place, const Item& item, COLORREF color) const;
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    void Paint(const Painter& painter) override;
    void OnPress(POINT, HeldKeys) override;
    void OnRelease(POINT) override {}
    void OnKey(WORD key, HeldKeys keys) override;

    int Insert(int index, Item item);   // -1 or beyond the end: as the last one
    Item* Find(WPARAM index) { return index < m_items.size() ? &m_items[index] : nullptr; }
    void FitHeight();

private:
    void OpenList();
    LRESULT SetChoice(WPARAM index);
    LRESULT Delete(WPARAM index);
    LRESULT GetItemText(WPARAM index, WCHAR* szText);
    std::u16string_view GetChosenText() const { return m_choice < 0 ? std::u16string_view() : m_items[m_choice].text; }
    void Reset();
    void FindTyped(char16_t character);
    void Change(int choice);   // by the person, of which the parent is told

    std::vector<Item> m_items;
    int m_choice = -1;
    int m_choiceBefore = -1;     // when the list was opened
    HWND m_hwndList = nullptr;   // while it is dropped down
};

}   // namespace platform
