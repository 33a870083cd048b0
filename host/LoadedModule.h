// A module in this process, unloaded with this object.
#pragma once
#include <string>
#include "common/ModuleHandle.h"
#include "platform/kernel.h"

class LoadedModule {
public:
    explicit LoadedModule(const std::u16string& path);   // throws with the reason when it can't be loaded
    ~LoadedModule() { FreeLibrary(m_module); }
    LoadedModule(const LoadedModule&) = delete;
    LoadedModule& operator=(const LoadedModule&) = delete;

    template<class Function>
    Function Find(const char* name) const {   // null when it isn't exported
        return FindExport<Function>(m_module, name);
    }

    HMODULE GetHandle() const { return m_module; }

private:
    HMODULE m_module;
};

std::string FileVersion(const std::u16string& path);   // "3.5.1.0"; empty for a file without one
