// Memory that one side of an interface allocates and the other one frees, and the values passed in variants.
#include <cstdlib>
#include "platform/com.h"
#include "platform/com/LiveObjects.h"
#include "platform/discovery.h"

void* CoTaskMemAlloc(SIZE_T cbBytes) {
    void* pMemory = std::malloc(cbBytes ? cbBytes : 1);
    if (pMemory) ++platform::g_liveObjects.taskBlocks;
    return pMemory;
}

void CoTaskMemFree(void* pMemory) {
    if (!pMemory) return;
    std::free(pMemory);
    --platform::g_liveObjects.taskBlocks;
}

HRESULT VariantClear(VARIANT* pValue) {
    switch (pValue->vt) {
        case VT_EMPTY:
        case VT_NULL:
        case VT_I4:
        case VT_BOOL:
            break;
        case VT_BSTR:
            SysFreeString(pValue->bstrVal);
            break;
        case VT_UNKNOWN:
            if (pValue->punkVal) pValue->punkVal->Release();
            break;
        default:
            return E_INVALIDARG;
    }
    *pValue = {};
    return S_OK;
}

HRESULT PropVariantClear(PROPVARIANT* pValue) {
    switch (pValue->vt) {
        case VT_EMPTY:
            break;
        case VT_LPWSTR:
            CoTaskMemFree(pValue->pwszVal);
            break;
        case VT_VECTOR | VT_LPWSTR:
            for (ULONG i = 0; i < pValue->calpwstr.cElems; ++i) CoTaskMemFree(pValue->calpwstr.pElems[i]);
            CoTaskMemFree(pValue->calpwstr.pElems);
            break;
        default:
            return E_INVALIDARG;
    }
    *pValue = {};
    return S_OK;
}
