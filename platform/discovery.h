// Function Discovery: the devices that the system knows of, each with a store of properties.
#pragma once
#include "platform/com.h"

// Finds devices by category and reads their properties through COM interfaces. IFunctionDiscovery
// makes a query, Execute yields a collection, each item of it is an instance, and the instance
// opens the property store that GetValue reads. When the answer is still pending, results arrive
// through the sink given at the query's creation. Interface pointers handed out follow the COM
// rule: the receiver releases them.
inline constexpr VARTYPE VT_LPWSTR = 31;
inline constexpr VARTYPE VT_VECTOR = 0x1000;   // with another type: several of them
inline constexpr DWORD STGM_READ = 0;

// Two keys are equal only if both parts match: pid numbers a property within the set that fmtid
// names, so the same pid recurs in other sets.
struct PROPERTYKEY {
    GUID fmtid;
    DWORD pid;
    friend bool operator==(const PROPERTYKEY&, const PROPERTYKEY&) = default;
};

// vt decides which member of the union may be read. A list of texts has VT_VECTOR | VT_LPWSTR,
// 0x101F, and uses calpwstr; reading pwszVal then would take the element count for part of an
// address.
struct PROPVARIANT {
    VARTYPE vt;
    WORD wReserved1, wReserved2, wReserved3;
    union {
        WCHAR* pwszVal;
        struct {
            ULONG cElems;
            WCHAR** pElems;
        } calpwstr;
    };
};
static_assert(sizeof(PROPVARIANT) == 24);
HRESULT PropVariantClear(PROPVARIANT* pValue);   // frees what it holds and leaves it VT_EMPTY

class IPropertyStore : public IUnknown {
public:
    virtual HRESULT GetCount(DWORD* pcProperties) = 0;
    virtual HRESULT GetAt(DWORD dwIndex, PROPERTYKEY* pKey) = 0;
    virtual HRESULT GetValue(const PROPERTYKEY& key, PROPVARIANT* pValue) = 0;   // none: S_OK and VT_EMPTY

protected:
    // Protected, so that nobody can delete through the interface; an object's life ends by
    // Release.
    ~IPropertyStore() = default;
};

class IFunctionInstance : public IUnknown {
public:
    virtual HRESULT OpenPropertyStore(DWORD dwAccess, IPropertyStore** ppStore) = 0;

protected:
    ~IFunctionInstance() = default;
};

class IFunctionInstanceCollection : public IUnknown {
public:
    virtual HRESULT GetCount(DWORD* pcInstances) = 0;
    virtual HRESULT Item(DWORD dwIndex, IFunctionInstance** ppInstance) = 0;

protected:
    ~IFunctionInstanceCollection() = default;
};

class IFunctionInstanceCollectionQuery : public IUnknown {
public:
    virtual HRESULT Execute(IFunctionInstanceCollection** ppInstances) = 0;   // E_PENDING, perhaps with null: the sink is told later

protected:
    ~IFunctionInstanceCollectionQuery() = default;
};

// Implemented by who asks, and called on any thread.
class IFunctionDiscoveryNotification : public IUnknown {
public:
    // The instance is lent for the duration of the call; to keep it longer, the sink needs a
    // reference of its own.
    virtual HRESULT OnUpdate(INT nAction, ULONGLONG ullContext, IFunctionInstance* pInstance) = 0;
    virtual HRESULT OnError(HRESULT hr, ULONGLONG ullContext, const WCHAR* szProvider) = 0;
    virtual HRESULT OnEvent(DWORD dwEvent, ULONGLONG ullContext, const WCHAR* szProvider) = 0;

protected:
    ~IFunctionDiscoveryNotification() = default;
};

class IFunctionDiscovery : public IUnknown {
public:
    virtual HRESULT CreateInstanceCollectionQuery(const WCHAR* szCategory, const WCHAR* szSubcategory, BOOL bAllSubcategories,
                                                  IFunctionDiscoveryNotification* pSink, ULONGLONG* pullContext,
                                                  IFunctionInstanceCollectionQuery** ppQuery) = 0;

protected:
    ~IFunctionDiscovery() = default;
};

inline constexpr GUID CLSID_FunctionDiscovery{0xC72BE2EC, 0x8E90, 0x452C, {0xB2, 0x9A, 0xAB, 0x8F, 0xF1, 0xC0, 0x71, 0xFC}};
inline constexpr GUID IID_IFunctionDiscovery{0x4DF99B70, 0xE148, 0x4432, {0xB0, 0x04, 0x4C, 0x9E, 0xEB, 0x53, 0x5A, 0x5E}};
inline constexpr GUID IID_IFunctionDiscoveryNotification{0x5F6C1BA8, 0x5330, 0x422E, {0xA3, 0x68, 0x57, 0x2B, 0x24, 0x4D, 0x3F, 0x87}};
