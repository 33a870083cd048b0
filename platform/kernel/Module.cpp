#include "platform/kernel/Module.h"
#include <dlfcn.h>
#include <link.h>
#include "platform/kernel.h"
#include "platform/kernel/Paths.h"

namespace platform {
namespace {

bool IsWithin(void* library, const void* address) {
    Dl_info info;
    void *owner = nullptr, *self = nullptr;
    return dladdr1(address, &info, &owner, RTLD_DL_LINKMAP) && dlinfo(library, RTLD_DI_LINKMAP, &self) == 0 && owner == self;
}

// The library's own export, not one of the libraries that it uses.
FARPROC FindOwnExport(void* library, const char* szName) {
    void* pfn = dlsym(library, szName);
    return pfn && IsWithin(library, pfn) ? reinterpret_cast<FARPROC>(pfn) : nullptr;
}

}

Module::Module(const FileLocation& location, void* library)
    : m_path(location.name), m_foldedPath(FoldName(m_path)), m_library(library), m_resources(ResourceFileOf(location)) {}

Module::Module(const BuiltInModule& builtIn) : Module(LocateFile(SystemFile(builtIn.fileName)), nullptr) {
    m_builtIn = &builtIn;
    count = 0;
}

bool Module::IsCalled(std::u16string_view foldedName) const {
    return platform::IsCalled(m_foldedPath, foldedName) && !(m_builtIn && IsHidden(*m_builtIn));
}

bool Module::Contains(const void* address) const { return m_library && IsWithin(m_library, address); }

FARPROC Module::FindExport(const char* szName) const {
    if (m_builtIn) return FindBuiltInExport(*m_builtIn, szName);
    const std::lock_guard guard(m_exportsLock);
    const auto known = m_exports.find(std::string_view(szName));
    if (known != m_exports.end()) return known->second;
    const FARPROC found = FindOwnExport(m_library, szName);
    if (found) m_exports.emplace(szName, found);
    return found;
}

}   // namespace platform
