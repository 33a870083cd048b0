/*
 * Hands out the module's class factory and, through it, the ticket providers. Both go through
 * CreateObject, which leaves the caller with one reference or with a null pointer. g_cServerUses
 * is shared with the provider's constructor and destructor and alone decides whether the module
 * may be unloaded.
 */
#include "printticket/provider/IQzPTCF.h"
#include <new>
#include "api/Exports.h"
#include "printticket/provider/IQzPTProvider.h"

std::atomic<LONG> g_cServerUses = 0;

namespace {

// The caller's reference is the only one that stays; an object that lacks the interface goes at once.
template<class Object>
HRESULT CreateObject(REFIID riid, void** ppObject) {
    *ppObject = nullptr;
    Object* pObject = new (std::nothrow) Object;
    if (!pObject) return E_OUTOFMEMORY;
    // The count goes from 1 to 2 here and back to 1 below; if the interface is refused it goes
    // from 1 to 0, which deletes the object.
    const HRESULT hr = pObject->QueryInterface(riid, ppObject);
    pObject->Release();
    return hr;
}

}   // namespace

HRESULT DllGetClassObject(REFCLSID rclsid, REFIID riid, void** ppObject) {
    if (!ppObject) return E_INVALIDARG;
    *ppObject = nullptr;
    return rclsid == CLSID_QzPTProvider ? CreateObject<IQzPTCF>(riid, ppObject) : CLASS_E_CLASSNOTAVAILABLE;
}

HRESULT DllCanUnloadNow() { return g_cServerUses == 0 ? S_OK : S_FALSE; }

HRESULT IQzPTCF::QueryInterface(REFIID riid, void** ppObject) {
    const bool bKnown = riid == IID_IUnknown || riid == IID_IClassFactory;
    *ppObject = bKnown ? this : nullptr;
    if (!bKnown) return E_NOINTERFACE;
    AddRef();
    return S_OK;
}

ULONG IQzPTCF::AddRef() { return ++m_cReferences; }

ULONG IQzPTCF::Release() {
    // Kept in a local, since the member is gone after the delete.
    const ULONG cReferences = --m_cReferences;
    if (cReferences == 0) delete this;
    return cReferences;
}

HRESULT IQzPTCF::CreateInstance(IUnknown* pOuter, REFIID riid, void** ppObject) {
    if (!ppObject) return E_INVALIDARG;
    *ppObject = nullptr;
    return pOuter ? CLASS_E_NOAGGREGATION : CreateObject<IQzPTProvider>(riid, ppObject);
}

HRESULT IQzPTCF::LockServer(BOOL bLock) {
    g_cServerUses += bLock ? 1 : -1;
    return S_OK;
}
