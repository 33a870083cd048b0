// Lists that show their rows in columns.
#pragma once
#include <span>
#include <string>
#include "platform/controls.h"

void AddListColumn(HWND hwndList, int nColumn, std::u16string title, int nWidth);   // at 96 dots per inch

inline constexpr int NO_PICTURE = -1;
// A text for each column. The data belong to the row wherever it is sorted to.
void AddListRow(HWND hwndList, int nRow, std::span<std::u16string> texts, LPARAM lData, int nPicture = NO_PICTURE);
