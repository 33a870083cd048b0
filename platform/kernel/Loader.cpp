#include "platform/kernel/Loader.h"
#include <dlfcn.h>
#include <link.h>
#include <algorithm>
#include <cstring>
#include <fstream>
#include <iterator>
#include <utility>
#include "platform/base/CodePages.h"
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/FileMemory.h"
#include "platform/kernel/TextResults.h"

namespace platform {
namespace {

using DllMainFunction = BOOL (*)(HMODULE, DWORD, void*);

void Start() { Loader::Get().AddBuiltInModules(); }
void Stop() { Loader::Get().UnloadAll(); }
void ListLeaks(std::vector<std::string>& leaks) { std::ranges::move(Loader::Get().TakeLeaks(), std::back_inserter(leaks)); }
const RegisterPart part({"modules", 90, Start, Stop, ListLeaks});

// Lacks some of what is loaded. The system's loader takes such a library, which then ends the program where it gets to what is missing.
bool IsCutOff(const std::string& library) {
    std::ifstream file(library, std::ios::binary | std::ios::ate);
    const auto size = static_cast<std::uint64_t>(file.tellg());
    ElfW(Ehdr) header{};
    file.seekg(0).read(reinterpret_cast<char*>(&header), sizeof header);
    if (!file || std::memcmp(header.e_ident, ELFMAG, SELFMAG) != 0) return false;   // no library at all
    std::vector<ElfW(Phdr)> segments(header.e_phnum);
    file.seekg(header.e_phoff).read(reinterpret_cast<char*>(segments.data()), segments.size() * sizeof(ElfW(Phdr)));
    const auto isMissing = [=](const auto& segment) { return segment.p_offset > size || segment.p_filesz > size - segment.p_offset; };
    return !file || std::ranges::any_of(segments, isMissing);
}

void* OpenLibrary(const std::string& file) {
    static FileMemory<bool>& known = *new FileMemory<bool>;   // the driver loads the same modules over and over
    const auto answer = known.Get(file, IsCutOff);
    const bool isCutOff = answer && *answer;
    void* const library = isCutOff ? nullptr : dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!library) OutputDebugStringA(isCutOff ? (file + ": it is cut off").c_str() : dlerror());
    return library;
}

}

FileLocation LocateModuleFile(std::u16string_view name) {
    if (HasFolder(name)) return LocateFile(name);
    const FileLocation besideProgram = LocateFile(name);
    const std::u16string inSystem = SystemFile(name);
    return besideProgram.Exists() || besideProgram.name == inSystem ? besideProgram : LocateFile(inSystem);
}

Loader& Loader::Get() {
    static Loader& loader = *new Loader;   // threads may end after the program's own objects
    return loader;
}

template<class Condition>
Module* Loader::FindIf(Condition condition) {
    std::lock_guard guard(m_listLock);
    const auto found = std::find_if(m_modules.rbegin(), m_modules.rend(), [&](const auto& module) { return condition(*module); });
    return found == m_modules.rend() ? nullptr : found->get();
}

Module* Loader::Find(HMODULE hModule) {
    return FindIf([&](Module& module) { return module.GetHandle() == hModule; });
}

Module* Loader::Find(std::u16string_view name) { return FindFolded(FoldedFileName(name)); }

Module* Loader::FindFolded(const std::u16string& name) {
    return FindIf([&](const Module& module) { return module.IsCalled(name); });
}

HMODULE Loader::Load(std::u16string_view name) {
    std::lock_guard guard(m_loading);
    FileLocation location = HasFolder(name) ? LocateFile(name) : FileLocation();
    Module* known = FindFolded(FoldName(HasFolder(name) ? location.name : std::u16string(name)));
    if (known && known->GetLibrary()) return AddReference(known);
    if (!HasFolder(name)) location = LocateModuleFile(name);   // a file comes before the built-in module of its name
    return location.Exists() ? LoadFile(location) : AddReference(known);
}

HMODULE Loader::LoadOwner(const void* address) {
    std::lock_guard guard(m_loading);
    Module* const owner = FindIf([&](const Module& module) { return module.Contains(address); });
    return owner ? AddReference(owner) : nullptr;
}

HMODULE Loader::AddReference(Module* module) {
    if (!module) {
        SetLastError(ERROR_MOD_NOT_FOUND);
        return nullptr;
    }
    ++module->count;
    return module->GetHandle();
}

HMODULE Loader::LoadFile(const FileLocation& location) {
    void* const library = OpenLibrary(location.file);
    if (!library) return AddReference(nullptr);
    // The same file under a second name is the same module.
    if (Module* same = FindIf([&](const Module& module) { return module.GetLibrary() == library; })) {
        dlclose(library);
        return AddReference(same);
    }
    const HMODULE hModule = Add(std::make_unique<Module>(location, library));
    if (Notify(hModule, DLL_PROCESS_ATTACH, nullptr)) return hModule;
    Unload(hModule);
    SetLastError(ERROR_DLL_INIT_FAILED);
    return nullptr;
}

BOOL Loader::Free(HMODULE hModule) {
    std::lock_guard guard(m_loading);
    Module* module = Find(hModule);
    if (!module || module->count == 0) return Fail(ERROR_MOD_NOT_FOUND);
    if (--module->count > 0 || !module->GetLibrary() || m_isEnding) return TRUE;
    Notify(hModule, DLL_PROCESS_DETACH, nullptr);
    Unload(hModule);
    return TRUE;
}

HMODULE Loader::Add(std::unique_ptr<Module> module) {
    std::lock_guard guard(m_listLock);
    return m_modules.emplace_back(std::move(module))->GetHandle();
}

void Loader::Unload(HMODULE hModule) {
    void* library = Find(hModule)->GetLibrary();
    {
        std::lock_guard guard(m_listLock);
        std::erase_if(m_modules, [&](const auto& module) { return module->GetHandle() == hModule; });
    }
    if (library) dlclose(library);
}

BOOL Loader::Notify(HMODULE hModule, DWORD dwReason, void* pReserved) {
    Module* module = Find(hModule);   // an earlier notice may have unloaded it
    void* const main = module && module->GetLibrary() ? reinterpret_cast<void*>(module->FindExport("DllMain")) : nullptr;
    return !main || reinterpret_cast<DllMainFunction>(main)(hModule, dwReason, pReserved);
}

std::vector<HMODULE> Loader::GetHandles() {
    std::lock_guard guard(m_listLock);
    std::vector<HMODULE> handles;
    for (const auto& module : m_modules) handles.push_back(module->GetHandle());
    return handles;
}

void Loader::NotifyThread(DWORD dwReason) {
    std::lock_guard guard(m_loading);
    std::vector<HMODULE> handles = GetHandles();
    if (dwReason == DLL_THREAD_DETACH) std::reverse(handles.begin(), handles.end());
    for (const HMODULE hModule : handles) Notify(hModule, dwReason, nullptr);
}

void Loader::AddBuiltInModules() {
    for (const BuiltInModule& builtIn : GetBuiltInModules()) Add(std::make_unique<Module>(builtIn));
}

// Every module hears of the end before the first one goes, for they may still call each other.
void Loader::UnloadAll() {
    std::lock_guard guard(m_loading);
    m_isEnding = true;
    const std::vector<HMODULE> handles = GetHandles();
    for (auto hModule = handles.rbegin(); hModule != handles.rend(); ++hModule) Notify(*hModule, DLL_PROCESS_DETACH, this);
    while (!m_modules.empty()) {
        const Module& newest = *m_modules.back();
        if (newest.count)
            m_leaks.push_back("module: " + Utf8FromUtf16(newest.GetPath()) + ", references left: " + std::to_string(newest.count));
        Unload(m_modules.back()->GetHandle());
    }
    m_isEnding = false;
}

std::vector<std::string> Loader::TakeLeaks() { return std::exchange(m_leaks, {}); }

}   // namespace platform

using platform::Loader, platform::Module;

namespace {

const HMODULE PROGRAM = reinterpret_cast<HMODULE>(std::uintptr_t{0x400000});   // the program itself; nothing is behind it

std::u16string PathOf(HMODULE hModule) {
    if (!hModule || hModule == PROGRAM) return host::Settings().programPath;
    const Module* module = Loader::Get().Find(hModule);
    return module ? module->GetPath() : std::u16string();
}

template<class Text, class Unit>
DWORD GivePath(const Text& path, Unit* szFileName, DWORD cchFileName) {
    return path.empty() ? platform::Fail(ERROR_MOD_NOT_FOUND) : platform::GiveCutText(path, szFileName, cchFileName);
}

}

HMODULE LoadLibraryW(const WCHAR* szFileName) { return platform::FailsAsPlanned(__func__) ? nullptr : Loader::Get().Load(szFileName); }
HMODULE LoadLibraryA(const char* szFileName) { return LoadLibraryW(platform::FromAnsi(szFileName).c_str()); }
BOOL FreeLibrary(HMODULE hModule) { return Loader::Get().Free(hModule); }

HMODULE GetModuleHandleW(const WCHAR* szFileName) {
    if (!szFileName) return PROGRAM;
    Module* module = Loader::Get().Find(szFileName);
    if (!module) SetLastError(ERROR_MOD_NOT_FOUND);
    return module ? module->GetHandle() : nullptr;
}

BOOL GetModuleHandleExW(DWORD, const WCHAR* szAddress, HMODULE* phModule) {
    *phModule = Loader::Get().LoadOwner(szAddress);
    if (!*phModule) *phModule = PROGRAM;
    return TRUE;
}

HMODULE GetModuleHandleA(const char* szFileName) { return GetModuleHandleW(szFileName ? platform::FromAnsi(szFileName).c_str() : nullptr); }

DWORD GetModuleFileNameW(HMODULE hModule, WCHAR* szFileName, DWORD cchFileName) {
    return GivePath(PathOf(hModule), szFileName, cchFileName);
}
DWORD GetModuleFileNameA(HMODULE hModule, char* szFileName, DWORD cchFileName) {
    return GivePath(platform::ToAnsi(PathOf(hModule)), szFileName, cchFileName);
}

FARPROC GetProcAddress(HMODULE hModule, const char* szName) {
    const Module* module = Loader::Get().Find(hModule);
    const FARPROC pfn = module ? module->FindExport(szName) : nullptr;
    if (!pfn) SetLastError(ERROR_PROC_NOT_FOUND);
    return pfn;
}
