#include "platform/com/ClassTable.h"
#include <mutex>
#include <shared_mutex>
#include "platform/base/HostParts.h"
#include "platform/com/FunctionDiscovery.h"
#include "platform/com/XmlDocument.h"
#include "platform/com/XmlNamespaceManager.h"
#include "platform/host.h"

namespace platform {
namespace {

using Factory = std::function<HRESULT(REFIID, void**)>;

struct BuiltInClass {
    const GUID& id;
    HRESULT (*create)(REFIID, void**);
};
const BuiltInClass g_builtIn[]{
    {CLSID_DOMDocument60, CreateXmlDocument},
    {CLSID_DOMDocument30, CreateXmlDocument},
    {CLSID_DOMDocument, CreateXmlDocument},
    {CLSID_MXNamespaceManager60, CreateXmlNamespaceManager},
    {CLSID_FunctionDiscovery, CreateFunctionDiscovery},
};

struct HostClass {
    GUID id;
    Factory create;
};
std::shared_mutex g_hostLock;
std::vector<HostClass> g_hostClasses;

// The factory runs outside the lock: it may create further objects.
Factory FindFactory(REFCLSID id) {
    {
        std::shared_lock lock(g_hostLock);
        for (const HostClass& known : g_hostClasses)
            if (known.id == id) return known.create;
    }
    for (const BuiltInClass& known : g_builtIn)
        if (known.id == id) return known.create;
    return nullptr;
}

}   // namespace

void ForgetHostClasses() {
    std::unique_lock lock(g_hostLock);
    g_hostClasses.clear();
}

}   // namespace platform

void host::AddClass(const GUID& classId, std::function<HRESULT(const GUID&, void**)> create) {
    std::unique_lock lock(platform::g_hostLock);
    std::erase_if(platform::g_hostClasses, [&](const platform::HostClass& known) { return known.id == classId; });
    platform::g_hostClasses.push_back({classId, std::move(create)});
}

HRESULT CoCreateInstance(REFCLSID rclsid, IUnknown* pOuter, DWORD, REFIID riid, void** ppObject) {
    *ppObject = nullptr;
    if (!platform::IsComInitialized()) return CO_E_NOTINITIALIZED;
    if (DWORD dwError; platform::TakeFault("CoCreateInstance", &dwError)) return static_cast<HRESULT>(dwError);
    const platform::Factory create = platform::FindFactory(rclsid);
    if (!create) return REGDB_E_CLASSNOTREG;
    if (pOuter) return CLASS_E_NOAGGREGATION;
    return create(riid, ppObject);
}
