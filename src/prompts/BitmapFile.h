// A bitmap file in memory. What its headers say of the pixels isn't believed before the lines are counted.
#pragma once
#include <vector>
#include "platform/graphics.h"

class BitmapFile {
public:
    BitmapFile() = default;
    explicit BitmapFile(std::vector<BYTE> file);   // empty when it isn't whole
    bool IsEmpty() const { return m_info.empty(); }
    void Draw(HDC hdc, const RECT& frame) const;

private:
    std::vector<DWORD> m_info;   // the header and its colours, which lie in the file at odd places
    std::vector<BYTE> m_file;
    DWORD m_dwBits = 0;
};
