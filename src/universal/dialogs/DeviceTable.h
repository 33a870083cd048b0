// The printers that a search has found, a row each. A click on a heading sorts them, the next one the other way round.
#pragma once
#include <array>
#include <deque>
#include <string>
#include "common/GdiHandles.h"
#include "platform/controls.h"

struct DeviceRow {
    std::array<std::u16string, 3> texts;   // model, name in the network, colour
    std::u16string address;
    bool bColour;
};

class DeviceTable {
public:
    void Fill(HWND hwndList, HMODULE hResource, std::array<std::u16string, 3> headings);   // an empty one
    void Add(DeviceRow newRow);
    void Clear();
    void Deselect();
    const DeviceRow* FindSelected() const { return m_nSelected < m_rows.size() ? &m_rows[m_nSelected] : nullptr; }

    bool OnNotify(const NMHDR& notification);   // true: another row is selected, or none

private:
    static constexpr SIZE_T NONE = ~SIZE_T{0};
    static int CompareRows(LPARAM nLeft, LPARAM nRight, LPARAM pThis);
    void SortBy(int nColumn);
    int FindPlace(LPARAM nNewRow) const;
    void SetSortIndicator() const;

    HWND m_hwndList = nullptr;
    std::deque<DeviceRow> m_rows;   // as they were added
    SIZE_T m_nSelected = NONE;
    int m_nSortColumn = -1;
    bool m_bDescending = false;
    Bitmap m_hUp, m_hDown;   // empty when headings have arrows of their own
};
