// One module that is loaded, or built into this layer.
#pragma once
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include "platform/base.h"
#include "platform/kernel/BuiltInModules.h"
#include "platform/kernel/ResourceFile.h"

namespace platform {

class Module {
public:
    Module(const FileLocation& location, void* library);
    explicit Module(const BuiltInModule& builtIn);

    HMODULE GetHandle() { return reinterpret_cast<HMODULE>(this); }
    const std::u16string& GetPath() const { return m_path; }
    void* GetLibrary() const { return m_library; }   // null for a built-in module
    FARPROC FindExport(const char* szName) const;
    bool Contains(const void* address) const;
    ResourceFile& GetResources() { return m_resources; }
    bool IsCalled(std::u16string_view foldedName) const;   // a bare name, or the whole path

    int count = 1;

private:
    std::u16string m_path, m_foldedPath;
    void* m_library = nullptr;
    const BuiltInModule* m_builtIn = nullptr;
    ResourceFile m_resources;
    mutable std::mutex m_exportsLock;
    mutable std::map<std::string, FARPROC, std::less<>> m_exports;   // that were asked for before: looking them up is slow
};

}   // namespace platform
