/*
 * Draws a picture of the sheet with the name and size of its paper below. Nothing is kept between
 * paintings: Refresh only marks the window as out of date, and the next WM_PAINT reads the current
 * settings and draws from them. The measures are for 96 dots per inch and pass through ScaleX and
 * ScaleY before use.
 */
#include "CPreviewPart.h"
#include <algorithm>
#include "CMainControlSets.h"
#include "SheetDrawing.h"
#include "SheetTexts.h"

namespace {

constexpr LONG WIDTH = 160, HEIGHT = 220, MARGIN = 14;   // at 96 dots per inch; the least that it needs
constexpr LONG CAPTION = 36, AIR = 26;
constexpr COLORREF GROUND = RGB(247, 249, 251), BORDER = RGB(204, 210, 216), INK = RGB(70, 70, 70);

std::u16string DescribePaper(CApiPrinterData& printer, const SettingPaper& paper) {
    const std::u16string name = GetPaperName(printer, paper);
    WCHAR szText[200];
    // Sizes are in tenths of a millimetre and are rounded to whole ones: 2159 gives (2159 + 5) /
    // 10 = 216.
    FormatW(szText, std::size(szText), u"%s\n%d \u00D7 %d mm", name.c_str(), (paper.size.cx + 5) / 10, (paper.size.cy + 5) / 10);
    return szText;
}

}   // namespace

SIZE* CPreviewPart::GetLayoutSize(SIZE* pSize) {
    *pSize = {ScaleX(WIDTH), ScaleY(HEIGHT)};
    return pSize;
}

// Pages are larger than the driver reckons with; the preview takes what the settings leave.
SIZE CPreviewPart::GetWindowSize(HWND hwndParent) {
    RECT page{};
    GetClientRect(hwndParent, &page);
    SIZE least{};
    GetLayoutSize(&least);
    const POINT corner = GetPosition();
    // With the part at x = 400 on a page 600 wide, 200 are left, more than the least width of 160,
    // so it becomes 200 wide.
    return {std::max(least.cx, page.right - corner.x), std::max(least.cy, page.bottom - corner.y)};
}

void CPreviewPart::Refresh() {
    if (GetWindow()) InvalidateRect(GetWindow(), nullptr, TRUE);
}

std::optional<LRESULT> CPreviewPart::OnMessage(UINT uMessage, WPARAM, LPARAM) {
    if (uMessage != WM_PAINT) return {};
    Paint();
    return 0;
}

void CPreviewPart::Paint() {
    PAINTSTRUCT paint;
    const HDC hdc = BeginPaint(GetWindow(), &paint);
    RECT client{};
    GetClientRect(GetWindow(), &client);
    const RECT frame = {client.left + ScaleX(MARGIN), client.top + ScaleY(MARGIN), client.right - ScaleX(MARGIN),
                        client.bottom - ScaleY(MARGIN)};
    const SheetDrawing drawing(hdc);
    drawing.Box(frame, GROUND, BORDER);
    const Settings settings = GetSettings();
    if (settings.pMain && settings.pModel) {
        // At the least size and 96 dots per inch the frame is 14 to 206 high. The sheet gets 40 to
        // 144, as 26 + 36 are kept free below, and the caption gets 157 to 206.
        const RECT room = {frame.left + ScaleX(AIR), frame.top + ScaleY(AIR), frame.right - ScaleX(AIR),
                           frame.bottom - ScaleY(AIR + CAPTION)};
        const SettingPaper paper = GetPrintedPaper(settings);
        drawing.Sheet(settings, paper.size, room);
        RECT caption = {frame.left, room.bottom + ScaleY(AIR / 2), frame.right, frame.bottom};
        const std::u16string text = DescribePaper(*settings.pPrinterData, paper);
        const HGDIOBJ hPrevious = SelectObject(hdc, GetFont());
        SetTextColor(hdc, INK);
        SetBkMode(hdc, TRANSPARENT);
        DrawTextW(hdc, text.c_str(), static_cast<int>(text.size()), &caption, DT_CENTER | DT_NOPREFIX);
        // The font belongs to the page, so it must not stay selected when the painting ends.
        SelectObject(hdc, hPrevious);
    }
    EndPaint(GetWindow(), &paint);
}
