#include "platform/windows/Desktop.h"
#include "platform/host.h"

struct HWND__ {
    const char* name;
};

static HWND__ g_desktop = {"desktop"};
static HWND__ g_foreground = {"foreground program"};

bool platform::IsKnownWindow(HWND hwnd) {
    const bool isKnown = hwnd == &g_desktop || hwnd == &g_foreground;
    if (!isKnown) SetLastError(ERROR_INVALID_WINDOW_HANDLE);
    return isKnown;
}

HWND GetDesktopWindow() { return &g_desktop; }
HWND GetForegroundWindow() { return &g_foreground; }

int GetSystemMetrics(int nIndex) {
    const host::System& settings = host::Settings();
    switch (nIndex) {
        case SM_CXFULLSCREEN:
            return settings.desktopWidth;
        case SM_CYFULLSCREEN:
            return settings.desktopHeight;
        case SM_SERVERR2:
            return settings.serverR2;
        default:
            return 0;
    }
}
