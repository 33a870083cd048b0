/*
 * Draws and measures text in a context, and keeps the context's text settings. The W functions lay
 * the text out as LaidText in the selected font; TextOutA converts its text and calls TextOutW.
 * While a path is open, TextOutW adds the outline to it in place of drawing. DrawTextW strips the
 * key marks, then takes line after line off the text, finds the reading of each and draws or only
 * measures it.
 */
#include <cmath>
#include "platform/base/CodePages.h"
#include "platform/graphics/Canvas.h"

using platform::Canvas, platform::DeviceContext, platform::LaidText, platform::Reading;

namespace {

// A negative length means that the text ends with a zero. Null counts as empty text.
std::u16string_view GetText(const WCHAR* szText, int cchText) {
    if (!szText) return {};
    return cchText < 0 ? std::u16string_view(szText) : std::u16string_view(szText, cchText);
}

void DrawAt(Canvas& canvas, const DeviceContext& context, const LaidText& text, POINT corner, bool isCentered = false) {
    cairo_t* cairo = canvas.GetCairo();
    cairo_save(cairo);
    text.MoveOriginTo(cairo, corner, isCentered);
    // The origin is at the text's corner by now, so its cell starts at 0, 0. It has to be filled
    // before the letters.
    if (context.backMode == OPAQUE) canvas.Fill({0, 0, text.GetWidth(), text.GetHeight()}, context.backColor);
    canvas.SetColor(context.textColor);
    text.Draw(cairo);
    cairo_restore(cairo);
}

// DrawText marks keys with "&", which isn't shown.
std::u16string WithoutKeyMarks(std::u16string_view text) {
    std::u16string shown;
    for (std::size_t n = 0; n < text.size(); ++n) {
        // Skips the mark and takes the next character whatever it is: "&File" gives "File", and
        // "a&&b" gives "a&b". A mark at the very end is dropped.
        if (text[n] == u'&' && ++n == text.size()) break;
        shown += text[n];
    }
    return shown;
}

// The first line of the text is taken off it.
std::u16string_view TakeLine(std::u16string_view& text, const DeviceContext& context, UINT uFormat, LONG width) {
    if (uFormat & DT_SINGLELINE) return std::exchange(text, {});
    // With "ab\r\ncd" the break is at 3, so next is 4 and length goes down to 2: the line is "ab"
    // and "cd" remains. Without a break both become the size of the text.
    std::size_t length = std::min(text.find(u'\n'), text.size());
    std::size_t next = std::min(length + 1, text.size());
    if (length > 0 && text[length - 1] == u'\r') --length;
    if (uFormat & DT_WORDBREAK) {
        const LaidText whole(*context.font, text.substr(0, length));
        std::size_t fitting = 0;
        for (LONG used = 0; fitting < length; ++fitting) {
            const platform::CharacterPlace& character = whole.GetPlaces()[fitting];
            if ((used += character.GetRight() - character.GetLeft()) > width) break;
        }
        if (fitting < length) {
            // The search starts at the first character that doesn't fit, as a blank there may hang
            // over. If 7 characters of "hello world" fit, the blank at 5 is found, the line is
            // "hello" and "world" remains.
            const std::size_t blank = text.substr(0, length).rfind(u' ', fitting);
            const bool canBreak = blank != text.npos && blank > 0;
            const std::size_t wordEnd = text.substr(0, length).find(u' ');
            // Where the first word is too wide by itself, the line goes on to the blank after it
            // and is wider than asked. Without any blank the whole line stays together.
            if (canBreak || wordEnd != text.npos) {
                length = canBreak ? blank : wordEnd;
                next = length + 1;
            }
        }
    }
    const std::u16string_view line = text.substr(0, length);
    // At least one unit goes with each call on text that isn't empty, which is what ends the loop
    // in DrawTextW.
    text.remove_prefix(next);
    return line;
}

// Centring wins over the right side, and text read from the right stands at the right without
// being asked to. A width of 31 between 0 and 100 starts at 34.
int GetLeft(const RECT& rect, LONG width, UINT uFormat) {
    if (uFormat & DT_CENTER) return rect.left + (rect.right - rect.left - width) / 2;
    return uFormat & (DT_RIGHT | DT_RTLREADING) ? rect.right - width : rect.left;
}

// Returns the former value, so callers can put it back later. An unknown context gives the failure
// value of the function concerned.
template<class Value>
Value Exchange(HDC hdc, Value DeviceContext::*member, Value value, Value failure) {
    const auto context = platform::FindContext(hdc);
    return context ? std::exchange(context.get()->*member, value) : failure;
}

constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;

}   // namespace

COLORREF SetTextColor(HDC hdc, COLORREF crColor) { return Exchange(hdc, &DeviceContext::textColor, crColor, CLR_INVALID); }
COLORREF SetBkColor(HDC hdc, COLORREF crColor) { return Exchange(hdc, &DeviceContext::backColor, crColor, CLR_INVALID); }
int SetBkMode(HDC hdc, int nMode) { return Exchange(hdc, &DeviceContext::backMode, nMode, 0); }
UINT SetTextAlign(HDC hdc, UINT uAlign) { return Exchange(hdc, &DeviceContext::textAlign, uAlign, CLR_INVALID); }

BOOL GetTextExtentPoint32W(HDC hdc, const WCHAR* szText, int cchText, SIZE* pSize) {
    const auto context = platform::FindContext(hdc);
    if (!context || !szText || cchText < 0 || !pSize) return FALSE;
    const LaidText text(*context->font, GetText(szText, cchText));
    if (!text.IsValid()) return FALSE;
    *pSize = {text.GetWidth(), text.GetHeight()};
    return TRUE;
}

BOOL TextOutW(HDC hdc, int x, int y, const WCHAR* szText, int cchText) {
    const auto context = platform::FindContext(hdc);
    if (!context || cchText < 0) return FALSE;
    const LaidText text(*context->font, GetText(szText, cchText));
    if (!text.IsValid()) return FALSE;
    // TA_CENTER is made of two bits, and TA_RIGHT is one of them, so a test for any common bit
    // would centre right-aligned text, too.
    const bool isCentered = (context->textAlign & TA_CENTER) == TA_CENTER;
    if (context->path.IsOpen()) return context->path.AddText(text, {x, y}, isCentered, context->backMode == OPAQUE), TRUE;
    Canvas canvas(*context);
    DrawAt(canvas, *context, text, {x, y}, isCentered);
    return TRUE;
}

BOOL TextOutA(HDC hdc, int x, int y, const char* szText, int cchText) {
    if (!szText || cchText < 0) return FALSE;
    const std::u16string text = platform::FromAnsi({szText, static_cast<std::size_t>(cchText)});
    // The length is taken anew, since the number of units may differ from the number of bytes.
    return TextOutW(hdc, x, y, text.data(), static_cast<int>(text.size()));
}

int DrawTextW(HDC hdc, const WCHAR* szText, int cchText, RECT* pRect, UINT uFormat) {
    const auto context = platform::FindContext(hdc);
    if (!context || !pRect) return 0;
    const std::u16string shown =
        uFormat & DT_NOPREFIX ? std::u16string(GetText(szText, cchText)) : WithoutKeyMarks(GetText(szText, cchText));
    const LONG lineHeight = LaidText(*context->font, u"").GetHeight();
    const bool isDrawn = !(uFormat & DT_CALCRECT);
    // Vertical centring needs DT_SINGLELINE, and measuring leaves it out so that the rectangle
    // grows from its own top.
    const bool isMiddle = isDrawn && (uFormat & DT_SINGLELINE) && (uFormat & DT_VCENTER);
    const LONG top = isMiddle ? pRect->top + (pRect->bottom - pRect->top - lineHeight) / 2 : pRect->top;

    Canvas canvas(*context);
    cairo_rectangle(canvas.GetCairo(), pRect->left, pRect->top, pRect->right - pRect->left, pRect->bottom - pRect->top);
    cairo_clip(canvas.GetCairo());
    LONG y = top, width = 0;
    for (std::u16string_view rest = shown; !rest.empty(); y += lineHeight) {
        // The difference in sizes is the place where this line starts. It has to be read before
        // TakeLine shortens the rest. The whole text is passed so that all lines of a broken
        // paragraph are read the same way.
        const Reading reading = uFormat & DT_RTLREADING ? Reading::FROM_RIGHT : platform::FindReading(shown, shown.size() - rest.size());
        const LaidText line(*context->font, TakeLine(rest, *context, uFormat, pRect->right - pRect->left), reading);
        if (!line.IsValid()) return 0;
        width = std::max(width, line.GetWidth());
        if (isDrawn) DrawAt(canvas, *context, line, {GetLeft(*pRect, line.GetWidth(), uFormat), y});
    }
    // Measuring keeps the left and top, and sets the right by the widest line and the bottom below
    // the last. Empty text gives an empty rectangle.
    if (!isDrawn) pRect->right = pRect->left + width, pRect->bottom = y;
    return y - pRect->top;
}
