// How a dialog or page must look to a person: everything lies on it and beside the others, and has room for its text.
#pragma once
#include <gtest/gtest.h>
#include <algorithm>
#include <cstdlib>
#include <string>
#include <vector>
#include "platform/controls.h"
#include "platform/graphics.h"
#include "platform/host.h"
#include "platform/text.h"

// To look at windows, too: DIALOG_PICTURES names the folder for their pictures.
inline void SavePicture(HWND hwnd, const std::string& name) {
    if (const char* szFolder = getenv("DIALOG_PICTURES")) host::Picture(hwnd, std::string(szFolder) + "/" + name + ".png");
}

struct ShownControl {
    host::Child child;
    RECT place;   // on the screen
    std::u16string text;

    bool Is(const WCHAR* szClass) const { return child.windowClass == szClass; }
    DWORD GetKind() const { return GetWindowLongPtrW(child.window, GWL_STYLE) & 0xF; }
    bool IsFrame() const { return (Is(u"BUTTON") && GetKind() == BS_GROUPBOX) || (Is(u"STATIC") && GetKind() == SS_BLACKFRAME); }
    int GetMargin() const {   // what an arrow, box or border takes from the text
        if (Is(u"COMBOBOX")) return 26;
        return Is(u"BUTTON") && !IsFrame() ? (GetKind() > 1 ? 20 : 8) : 0;
    }

    bool Overlaps(const ShownControl& other) const {
        return place.left < other.place.right && other.place.left < place.right && place.top < other.place.bottom &&
               other.place.top < place.bottom;
    }
    bool LiesIn(const RECT& area) const {
        return place.left >= area.left && place.top >= area.top && place.right <= area.right && place.bottom <= area.bottom;
    }
};

inline void CollectShown(HWND hwndParent, std::vector<ShownControl>& shown) {
    for (const host::Child& child : host::Children(hwndParent)) {
        if (!IsWindowVisible(child.window)) continue;
        const SIZE_T nBefore = shown.size();
        const bool bWhole = child.windowClass == u"SysListView32" || child.windowClass == u"ComboBoxEx32";
        if (!bWhole) CollectShown(child.window, shown);
        if (shown.size() > nBefore) continue;   // only holds others
        ShownControl control{child, {}, {}};
        GetWindowRect(child.window, &control.place);
        WCHAR szText[400] = {};
        GetWindowTextW(child.window, szText, std::size(szText));
        control.text = szText;
        shown.push_back(control);
    }
}

inline SIZE MeasureText(HWND hwnd, std::u16string text) {
    std::erase(text, u'&');
    const HDC hdc = GetDC(nullptr);
    const HGDIOBJ hFont = reinterpret_cast<HGDIOBJ>(SendMessageW(hwnd, WM_GETFONT, 0, 0));
    const HGDIOBJ hPrevious = hFont ? SelectObject(hdc, hFont) : nullptr;
    SIZE size{};
    EXPECT_TRUE(GetTextExtentPoint32W(hdc, text.c_str(), static_cast<int>(text.size()), &size));
    if (hPrevious) SelectObject(hdc, hPrevious);
    ReleaseDC(nullptr, hdc);
    return size;
}

inline void ExpectWholeColumns(HWND hwndList, const std::string& where) {
    constexpr int MARGIN = 8;
    const HWND hwndHeader = reinterpret_cast<HWND>(SendMessageW(hwndList, LVM_GETHEADER, 0, 0));
    const auto cColumns = hwndHeader ? SendMessageW(hwndHeader, HDM_GETITEMCOUNT, 0, 0) : 0;
    int cxColumns = 0;
    for (LRESULT nColumn = 0; nColumn < cColumns; ++nColumn) {
        WCHAR szTitle[200] = {};
        HDITEMW item{};
        item.mask = HDI_TEXT | HDI_WIDTH;
        item.pszText = szTitle;
        item.cchTextMax = std::size(szTitle);
        SendMessageW(hwndHeader, HDM_GETITEMW, static_cast<WPARAM>(nColumn), reinterpret_cast<LPARAM>(&item));
        EXPECT_LE(MeasureText(hwndList, szTitle).cx + MARGIN * host::Settings().dpi / 96, item.cxy)
            << where << ": column " << Utf8FromUtf16(szTitle);
        cxColumns += item.cxy;
    }
    RECT client{};
    GetClientRect(hwndList, &client);
    EXPECT_LE(cxColumns, client.right) << where;
}

inline void ExpectTidyWindow(HWND hwnd, const std::string& where) {
    RECT area{};
    GetWindowRect(hwnd, &area);
    std::vector<ShownControl> shown;
    CollectShown(hwnd, shown);
    EXPECT_GT(shown.size(), 1u) << where;
    std::u16string accessKeys;
    for (SIZE_T i = 0; i < shown.size(); ++i) {
        const ShownControl& control = shown[i];
        const std::string name = where + ": " + std::to_string(GetDlgCtrlID(control.child.window)) + " " + Utf8FromUtf16(control.text);
        EXPECT_TRUE(control.LiesIn(area)) << name;
        EXPECT_LE(MeasureText(control.child.window, control.text).cx + control.GetMargin() * host::Settings().dpi / 96,
                  control.place.right - control.place.left)
            << name;
        if (control.Is(u"SysListView32")) ExpectWholeColumns(control.child.window, name);
        if (const SIZE_T nMark = control.text.find(u'&'); nMark < control.text.size() - 1) {
            const WCHAR chKey = towupper(control.text[nMark + 1]);
            EXPECT_EQ(accessKeys.find(chKey), accessKeys.npos) << name << " has the key of another";
            accessKeys += chKey;
        }
        for (SIZE_T j = 0; j < i; ++j) {
            const ShownControl& other = shown[j];
            const bool bFramed = (control.IsFrame() && other.LiesIn(control.place)) || (other.IsFrame() && control.LiesIn(other.place));
            EXPECT_FALSE(control.Overlaps(other) && !bFramed) << name << " lies over " << Utf8FromUtf16(other.text);
        }
    }
}
