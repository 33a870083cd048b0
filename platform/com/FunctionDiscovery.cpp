#include "platform/com/FunctionDiscovery.h"
#include <algorithm>
#include <memory>
#include <mutex>
#include "platform/base/HostParts.h"
#include "platform/com/ComObject.h"
#include "platform/com/LiveObjects.h"
#include "platform/host.h"

namespace {

using Device = std::vector<host::Property>;
using DeviceList = std::vector<std::shared_ptr<const Device>>;

constexpr std::u16string_view DEVICE_CATEGORY = u"Provider\\Microsoft.Base.PnP";   // all that the host describes are of it

std::mutex g_lock;
DeviceList g_devices;

DeviceList ListDevices() {
    const std::lock_guard lock(g_lock);
    return g_devices;
}

template<class Interface, const GUID& Id = IID_IUnknown>
class DiscoveryObject : public ComObject<Interface, Id> {
protected:
    DiscoveryObject() { ++platform::g_liveObjects.discoveries; }
    ~DiscoveryObject() override { --platform::g_liveObjects.discoveries; }
};

HRESULT FailAsPlanned(const char* function) {
    DWORD dwError = 0;
    return platform::TakeFault(function, &dwError) ? static_cast<HRESULT>(dwError) : S_OK;
}

WCHAR* CopyForCaller(const host::Text& text) {
    auto* szCopy = static_cast<WCHAR*>(CoTaskMemAlloc((text.size() + 1) * sizeof(WCHAR)));
    if (szCopy) std::copy_n(text.c_str(), text.size() + 1, szCopy);
    return szCopy;
}

class PropertyStore final : public DiscoveryObject<IPropertyStore> {
public:
    explicit PropertyStore(std::shared_ptr<const Device> device) : m_device(std::move(device)) {}

    HRESULT GetCount(DWORD* pcProperties) override {
        *pcProperties = static_cast<DWORD>(m_device->size());
        return S_OK;
    }
    HRESULT GetAt(DWORD dwIndex, PROPERTYKEY* pKey) override {
        if (dwIndex >= m_device->size()) return E_INVALIDARG;
        *pKey = KeyOf((*m_device)[dwIndex]);
        return S_OK;
    }
    HRESULT GetValue(const PROPERTYKEY& key, PROPVARIANT* pValue) override {
        *pValue = {};
        const auto found = std::ranges::find(*m_device, key, KeyOf);
        if (found == m_device->end() || found->texts.empty()) return S_OK;
        return found->texts.size() == 1 ? AnswerText(found->texts[0], pValue) : AnswerTexts(found->texts, pValue);
    }

private:
    static PROPERTYKEY KeyOf(const host::Property& property) { return {property.format, property.id}; }

    static HRESULT AnswerText(const host::Text& text, PROPVARIANT* pValue) {
        pValue->pwszVal = CopyForCaller(text);
        if (!pValue->pwszVal) return E_OUTOFMEMORY;
        pValue->vt = VT_LPWSTR;
        return S_OK;
    }
    static HRESULT AnswerTexts(const std::vector<host::Text>& texts, PROPVARIANT* pValue) {
        auto** pElements = static_cast<WCHAR**>(CoTaskMemAlloc(texts.size() * sizeof(WCHAR*)));
        if (!pElements) return E_OUTOFMEMORY;
        std::ranges::transform(texts, pElements, CopyForCaller);
        pValue->vt = VT_VECTOR | VT_LPWSTR;
        pValue->calpwstr = {static_cast<ULONG>(texts.size()), pElements};
        return S_OK;
    }

    const std::shared_ptr<const Device> m_device;
};

class Instance final : public DiscoveryObject<IFunctionInstance> {
public:
    explicit Instance(std::shared_ptr<const Device> device) : m_device(std::move(device)) {}

    HRESULT OpenPropertyStore(DWORD, IPropertyStore** ppStore) override {
        *ppStore = nullptr;
        if (const HRESULT hr = FailAsPlanned("OpenPropertyStore"); hr != S_OK) return hr;
        *ppStore = new PropertyStore(m_device);
        return S_OK;
    }

private:
    const std::shared_ptr<const Device> m_device;
};

class InstanceCollection final : public DiscoveryObject<IFunctionInstanceCollection> {
public:
    explicit InstanceCollection(DeviceList devices) : m_devices(std::move(devices)) {}

    HRESULT GetCount(DWORD* pcInstances) override {
        *pcInstances = static_cast<DWORD>(m_devices.size());
        return S_OK;
    }
    HRESULT Item(DWORD dwIndex, IFunctionInstance** ppInstance) override {
        *ppInstance = dwIndex < m_devices.size() ? new Instance(m_devices[dwIndex]) : nullptr;
        return *ppInstance ? S_OK : E_INVALIDARG;
    }

private:
    const DeviceList m_devices;
};

class CollectionQuery final : public DiscoveryObject<IFunctionInstanceCollectionQuery> {
public:
    explicit CollectionQuery(bool bDevices) : m_bDevices(bDevices) {}

    HRESULT Execute(IFunctionInstanceCollection** ppInstances) override {
        *ppInstances = nullptr;
        if (const HRESULT hr = FailAsPlanned("Execute"); hr != S_OK) return hr;
        *ppInstances = new InstanceCollection(m_bDevices ? ListDevices() : DeviceList());
        return S_OK;
    }

private:
    const bool m_bDevices;   // the category is theirs
};

class FunctionDiscovery final : public DiscoveryObject<IFunctionDiscovery, IID_IFunctionDiscovery> {
public:
    HRESULT CreateInstanceCollectionQuery(const WCHAR* szCategory, const WCHAR*, BOOL, IFunctionDiscoveryNotification*, ULONGLONG*,
                                          IFunctionInstanceCollectionQuery** ppQuery) override {
        *ppQuery = szCategory ? new CollectionQuery(szCategory == DEVICE_CATEGORY) : nullptr;
        return *ppQuery ? S_OK : E_INVALIDARG;
    }
};

}   // namespace

HRESULT CreateFunctionDiscovery(REFIID riid, void** ppObject) {
    auto* pDiscovery = new FunctionDiscovery;
    const HRESULT hr = pDiscovery->QueryInterface(riid, ppObject);
    pDiscovery->Release();
    return hr;
}

void platform::ForgetDiscoveredDevices() {
    const std::lock_guard lock(g_lock);
    g_devices.clear();
}

void host::AddDiscoveredDevice(const std::vector<Property>& inThisOrder) {
    const std::lock_guard lock(g_lock);
    g_devices.push_back(std::make_shared<const Device>(inThisOrder));
}
