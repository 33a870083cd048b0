// What the controls, dialogs and drawing of this layer know of a window beyond the public calls.
#pragma once
#include <memory>
#include <string>
#include <typeindex>
#include "platform/windows.h"

using cairo_surface_t = struct _cairo_surface;

namespace platform {

// A class that every program finds. Each control's file registers its own with a static object; its procedure is an ordinary
// one that hands to DefWindowProcW what it doesn't treat itself. DefWindowProcW keeps text and font of any window.
struct RegisterControlClass {
    RegisterControlClass(const WCHAR* szName, WNDPROC pfnProcedure, DWORD dwStyle = CS_DBLCLKS, int cbExtra = 0);
};

std::shared_ptr<void>& StateSlot(HWND hwnd, std::type_index type);   // throws std::logic_error without such a window

// What a control keeps for each of its windows: made at the first call, freed when the destroyed window's last call is over.
template<class State>
State& ControlState(HWND hwnd) {
    std::shared_ptr<void>& state = StateSlot(hwnd, typeid(State));
    if (!state) state = std::make_shared<State>();
    return *static_cast<State*>(state.get());
}

std::u16string TextOf(HWND hwnd);   // all of it

// The window's client area, 32-bit ARGB, transparent where nothing was painted yet. Valid until the window changes its size;
// null without such a window. Only for the window's own thread.
cairo_surface_t* SurfaceOf(HWND hwnd);

}   // namespace platform
