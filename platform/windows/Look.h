// The colours and measures of the default look.
#pragma once
#include "platform/graphics.h"

namespace platform::look {

inline constexpr COLORREF FACE = RGB(240, 240, 240);   // of dialogs
inline constexpr COLORREF WINDOW = RGB(255, 255, 255);
inline constexpr COLORREF TEXT_COLOR = RGB(0, 0, 0);
inline constexpr COLORREF GREY_TEXT = RGB(109, 109, 109);
inline constexpr COLORREF BORDER = RGB(122, 122, 122);
inline constexpr COLORREF HIGHLIGHT = RGB(0, 120, 215);
inline constexpr COLORREF HIGHLIGHT_TEXT = RGB(255, 255, 255);

inline constexpr int CAPTION_HEIGHT = 30;   // at 96 dpi, its upper border included

}   // namespace platform::look
