// Loads, counts, notifies and unloads modules.
#pragma once
#include <memory>
#include <mutex>
#include <string>
#include <vector>
#include "platform/kernel/Module.h"
#include "platform/kernel/Paths.h"

namespace platform {

class Loader {
public:
    static Loader& Get();

    HMODULE Load(std::u16string_view name);   // null with the last error set
    HMODULE LoadOwner(const void* address);   // of that code or data, once more; null when it's the program's
    BOOL Free(HMODULE hModule);
    void NotifyThread(DWORD dwReason);   // tells every module about the calling thread

    // Null when no such module is loaded. The module lives while it stays loaded, which is the asker's business.
    Module* Find(std::u16string_view name);
    Module* FindFolded(const std::u16string& name);
    Module* Find(HMODULE hModule);

    void AddBuiltInModules();
    void UnloadAll();
    std::vector<std::string> TakeLeaks();

private:
    template<class Condition>
    Module* FindIf(Condition condition);
    HMODULE AddReference(Module* module);
    HMODULE Add(std::unique_ptr<Module> module);
    HMODULE LoadFile(const FileLocation& location);
    BOOL Notify(HMODULE hModule, DWORD dwReason, void* pReserved);
    void Unload(HMODULE hModule);
    std::vector<HMODULE> GetHandles();

    // Loading, unloading and notices come one at a time; a notice may load and free again. The list has a lock of its own,
    // never held while foreign code runs, so that questions about modules don't wait for a notice to end.
    std::recursive_mutex m_loading;
    std::mutex m_listLock;
    std::vector<std::unique_ptr<Module>> m_modules;   // in the order of loading
    std::vector<std::string> m_leaks;
    bool m_isEnding = false;
};

// Where a module, or a file with a version, is looked for: by its path, else in the program's folder and the system folder.
FileLocation LocateModuleFile(std::u16string_view name);

}   // namespace platform
