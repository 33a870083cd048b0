// Each thread enters COM for itself, as often as it likes, with one threading model.
#include "platform/com/ClassTable.h"

namespace {

thread_local DWORD t_entered = 0;
thread_local DWORD t_model = 0;

}   // namespace

bool platform::IsComInitialized() { return t_entered != 0; }

HRESULT CoInitialize(void* pReserved) { return CoInitializeEx(pReserved, COINIT_APARTMENTTHREADED); }

HRESULT CoInitializeEx(void*, DWORD dwModel) {
    const DWORD model = dwModel & COINIT_APARTMENTTHREADED;
    if (t_entered && model != t_model) return RPC_E_CHANGED_MODE;
    t_model = model;
    return t_entered++ ? S_FALSE : S_OK;
}

void CoUninitialize() {
    if (t_entered) --t_entered;
}
