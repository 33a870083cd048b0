#include "printerdata/CWSDDiscovery.h"
#include "common/DebugLog.h"
#include "common/Reachability.h"

namespace {

constexpr PROPERTYKEY IP_ADDRESS{{0x656A3BB3, 0xECC0, 0x43FD, {0x84, 0x77, 0x4A, 0xE0, 0x40, 0x4A, 0x96, 0xCD}}, 12297};
constexpr DWORD NAME_ID = 2;   // a name has this number in every format

class PropertyValue {
public:
    PropertyValue() = default;
    ~PropertyValue() { PropVariantClear(&m_value); }
    PropertyValue(const PropertyValue&) = delete;
    PropertyValue& operator=(const PropertyValue&) = delete;

    PROPVARIANT* Out() { return &m_value; }
    const WCHAR* GetText() const { return m_value.vt == VT_LPWSTR ? m_value.pwszVal : nullptr; }
    const WCHAR* GetFirstText() const {
        const bool bTexts = m_value.vt == (VT_VECTOR | VT_LPWSTR) && m_value.calpwstr.cElems;
        return bTexts ? m_value.calpwstr.pElems[0] : GetText();
    }

private:
    PROPVARIANT m_value{};
};

// The two properties come in any order, and only together they count.
class DeviceProperties {
public:
    explicit DeviceProperties(const std::u16string& wantedName) : m_wantedName(wantedName) {}

    HRESULT Read(IFunctionInstance& instance) {
        ComPtr<IPropertyStore> pStore;
        DWORD cProperties = 0;
        if (FAILED(instance.OpenPropertyStore(STGM_READ, pStore.Out())) || !pStore) return E_INVALIDARG;
        HRESULT hr = pStore->GetCount(&cProperties);
        for (DWORD i = 0; SUCCEEDED(hr) && i < cProperties; ++i) hr = ReadProperty(*pStore.Get(), i);
        return hr;
    }
    std::u16string GetAddressOfWanted() const { return m_bWanted ? m_address : std::u16string(); }

private:
    HRESULT ReadProperty(IPropertyStore& store, DWORD dwIndex) {
        PROPERTYKEY key{};
        PropertyValue value;
        HRESULT hr = store.GetAt(dwIndex, &key);
        if (SUCCEEDED(hr)) hr = store.GetValue(key, value.Out());
        if (FAILED(hr)) return hr;
        const WCHAR* const szAddress = key == IP_ADDRESS ? value.GetFirstText() : nullptr;
        const WCHAR* const szName = key.pid == NAME_ID ? value.GetText() : nullptr;
        if (IsAddressText(szAddress)) m_address = szAddress;   // it goes into command lines
        if (szName && m_wantedName == szName) m_bWanted = true;
        return hr;
    }

    const std::u16string& m_wantedName;
    std::u16string m_address;
    bool m_bWanted = false;
};

}   // namespace

std::optional<std::u16string> GetIPAddressFromWSDPort(const std::u16string& portName) {
    DebugLogPrint("GetIPAddressFromWSDPort start\n");
    // A thread has one model or the other; entering by the wrong one fails without harm.
    const ComScope multithreaded(COINIT_MULTITHREADED), apartment(COINIT_APARTMENTTHREADED);
    if (!multithreaded && !apartment) return {};
    std::u16string address;
    const ComPtr<CWSDDiscovery> pDiscovery(new CWSDDiscovery);
    if (SUCCEEDED(pDiscovery->Initialize())) pDiscovery->FindIPAddress(u"Provider\\Microsoft.Base.PnP", &address, portName);
    return address;
}

CWSDDiscovery::CWSDDiscovery() { DebugLogPrintUnknown("CWSDDiscovery start\n"); }

HRESULT CWSDDiscovery::Initialize() {
    return CoCreateInstance(CLSID_FunctionDiscovery, nullptr, CLSCTX_ALL, IID_IFunctionDiscovery,
                            reinterpret_cast<void**>(m_pFunctionDiscovery.Out()));
}

HRESULT CWSDDiscovery::FindIPAddress(const WCHAR* szCategory, std::u16string* pAddress, const std::u16string& deviceName) {
    ComPtr<IFunctionInstanceCollectionQuery> pQuery;
    ComPtr<IFunctionInstanceCollection> pInstances;
    HRESULT hr = m_pFunctionDiscovery->CreateInstanceCollectionQuery(szCategory, nullptr, TRUE, this, nullptr, pQuery.Out());
    if (SUCCEEDED(hr)) hr = pQuery->Execute(pInstances.Out());
    if (FAILED(hr) && hr != E_PENDING) return hr;
    if (!pInstances) return S_OK;   // nothing is known yet

    DWORD cInstances = 0;
    hr = pInstances->GetCount(&cInstances);
    pAddress->clear();
    for (DWORD i = 0; SUCCEEDED(hr) && i < cInstances && pAddress->empty(); ++i) {
        ComPtr<IFunctionInstance> pInstance;
        hr = pInstances->Item(i, pInstance.Out());
        if (FAILED(hr)) break;
        DeviceProperties device(deviceName);
        hr = device.Read(*pInstance.Get());
        *pAddress = device.GetAddressOfWanted();
    }
    return hr;
}

HRESULT CWSDDiscovery::QueryInterface(REFIID riid, void** ppObject) {
    *ppObject = riid == IID_IFunctionDiscoveryNotification || riid == IID_IUnknown ? this : nullptr;
    if (!*ppObject) return E_NOINTERFACE;
    AddRef();
    return S_OK;
}

ULONG CWSDDiscovery::Release() {
    const ULONG left = --m_references;
    if (left == 0) delete this;
    return left;
}
