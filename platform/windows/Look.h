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

inline constexpr COLORREF BUTTON_FACE = RGB(225, 225, 225);
inline constexpr COLORREF PRESSED_FACE = RGB(204, 228, 247);
inline constexpr COLORREF DISABLED_FACE = RGB(230, 230, 230);
inline constexpr COLORREF LIGHT_BORDER = RGB(204, 204, 204);   // of groups and disabled controls
inline constexpr COLORREF GRID_LINE = RGB(232, 232, 232);
inline constexpr COLORREF CHOSEN_ROW = RGB(204, 232, 255);
inline constexpr COLORREF QUIET_ROW = RGB(217, 217, 217);   // chosen in a list without the focus
inline constexpr COLORREF SCROLL_TRACK = RGB(240, 240, 240);
inline constexpr COLORREF SCROLL_THUMB = RGB(193, 193, 193);

inline constexpr int CAPTION_HEIGHT = 30;   // at 96 dpi, its upper border included

}   // namespace platform::look
