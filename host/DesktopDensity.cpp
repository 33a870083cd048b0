#include "host/DesktopDensity.h"
#include <X11/Xlib.h>
#include <cmath>
#include <cstdlib>

int ReadDesktopDensity() {
    constexpr double USUAL = 96, LEAST = 48, MOST = 960;
    Display* const display = XOpenDisplay(nullptr);
    if (!display) return USUAL;
    const char* const text = XGetDefault(display, "Xft", "dpi");
    const double density = text ? std::strtod(text, nullptr) : USUAL;
    XCloseDisplay(display);
    return static_cast<int>(std::lround(density >= LEAST && density <= MOST ? density : USUAL));
}
