// Modules of the system that callers load by name to find a function which may be missing.
#pragma once
#include <span>
#include <string_view>
#include "platform/base.h"

namespace platform {

struct BuiltInModule {
    struct Export {
        const char* szName;
        void* function;
    };
    std::u16string_view fileName;   // in the system folder
    std::span<const Export> exports;
};

std::span<const BuiltInModule> GetBuiltInModules();
bool IsHidden(const BuiltInModule& module, std::string_view exportName = "");   // by the host; without a name: the whole module
FARPROC FindBuiltInExport(const BuiltInModule& module, std::string_view name);

}   // namespace platform
