// Visual styles: programs learn whether there are any; drawing here knows only one look.
#include "platform/host.h"
#include "platform/windows.h"

BOOL IsAppThemed() { return host::Settings().themed; }
HRESULT EnableThemeDialogTexture(HWND hwnd, DWORD) { return IsWindow(hwnd) ? S_OK : E_INVALIDARG; }
HRESULT SetWindowTheme(HWND hwnd, const WCHAR*, const WCHAR*) { return IsWindow(hwnd) ? S_OK : E_INVALIDARG; }
