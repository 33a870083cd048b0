// A module that is loaded for the time of a scope.
#pragma once
#include <bit>
#include <memory>
#include "platform/kernel.h"

struct ModuleUnloader {
    void operator()(HMODULE hModule) const { FreeLibrary(hModule); }
};
using ModuleHandle = std::unique_ptr<HMODULE__, ModuleUnloader>;

// Null without the module or the export.
template<class Function>
Function FindExport(HMODULE hModule, const char* szName) {
    return hModule ? std::bit_cast<Function>(GetProcAddress(hModule, szName)) : nullptr;
}
template<class Function>
Function FindExport(const ModuleHandle& hModule, const char* szName) {
    return FindExport<Function>(hModule.get(), szName);
}
