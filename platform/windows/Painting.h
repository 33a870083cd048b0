// Which windows are still to be painted, and painting them.
#pragma once
#include "platform/windows/WindowObject.h"

namespace platform {

void Invalidate(const WindowRef& window, const RECT* pRect, bool erase, bool withChildren = true);
HWND FindUnpainted(const MessageQueue& queue);   // parents first; null: all is painted
void Paint(const WindowRef& window);             // when something is to be painted: WM_ERASEBKGND, WM_PAINT
void PaintAll(const WindowRef& window);          // with all that lies in it
void DropSurface(Window& window);                // its size has changed

}   // namespace platform
