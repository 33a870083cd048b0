// The modules that the driver loads by file name: each is loaded once for the process, and kept until the driver leaves it.
#pragma once
#include <mutex>
#include <string>
#include <vector>
#include "platform/kernel.h"

void DLM_Init();                           // when the driver enters the process
HMODULE DLM_LoadDll(const char* szName);   // null when it can't be loaded; never to be freed by the caller
void DLM_Dispose();                        // when the driver leaves: unloads them all

class CDllLoadMgr {
public:
    void init();
    HMODULE LoadDll(const char* szName);
    void dispose();

private:
    struct DLL_CACHE_ENTRY {
        std::string name;
        HMODULE hModule;
    };
    const DLL_CACHE_ENTRY* FindEntry(const char* szName) const;

    std::vector<DLL_CACHE_ENTRY> m_entries;   // in the order of loading
    std::recursive_mutex m_csLoad;            // a module may ask for another one while it is being loaded
    bool m_bReady = false;
};
