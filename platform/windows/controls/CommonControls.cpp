// The controls' classes are there as soon as this layer is loaded.
#include "platform/controls.h"
#include "platform/errors.h"
#include "platform/host.h"

void InitCommonControls() {}
BOOL InitCommonControlsEx(const INITCOMMONCONTROLSEX*) { return TRUE; }

HRESULT DllGetVersion(DLLVERSIONINFO* pInfo) {
    if (!pInfo || pInfo->cbSize < sizeof *pInfo) return E_INVALIDARG;
    constexpr DWORD DLLVER_PLATFORM_NT = 2;
    *pInfo = {pInfo->cbSize, host::Settings().commonControls, 0, 0, DLLVER_PLATFORM_NT};
    return S_OK;
}
