// What the modules of the sample printers have in common: each keeps its own registrations, as the driver's commands tell it to.
#pragma once
#include <span>
#include "api/CApiModuleMgr.h"
#include "api/ModuleExports.h"

// One entry that a module asks for in its list. A module may stand there several times, with a PDL id each.
struct ModuleRole {
    const char* szControlSetClassName;
    DWORD dwPDL = 0;
    WORD wMainID = 0;   // the module's block of private settings
};

class CModuleRegistration {
public:
    CModuleRegistration(HMODULE hModule, CApiModuleMgr& manager, const char* szList);

    DWORD Run(DWORD dwCommand, std::span<const ModuleRole> roles, void* pData);   // a command of RunQZModuleCmd

private:
    // Numbers of entries, in place: every program that prints loads this code, and waits less when it needs no library.
    class Numbers {
    public:
        void Add(DWORD dwNumber) {
            if (m_dwCount < std::size(m_numbers)) m_numbers[m_dwCount++] = dwNumber;
        }
        std::span<const DWORD> Get() const { return {m_numbers, m_dwCount}; }

    private:
        DWORD m_numbers[32];
        DWORD m_dwCount = 0;
    };

    bool Read(DWORD dwNumber, MODULE_REG_ENTRY& entry);   // false behind the end of the list
    bool IsOwn(const MODULE_REG_ENTRY& entry) const { return _stricmp(entry.szCoreFileName, m_szFileName) == 0; }
    DWORD FindPlace(DWORD dwPDL);   // of the entry for that PDL, or the first free one
    Numbers FindOwn();              // of all its entries

    DWORD Register(std::span<const ModuleRole> roles);
    DWORD Unregister();
    DWORD Describe(std::span<const ModuleRole> roles, MODULE_ATTRIBUTES* pAttributes);
    bool RemoveOwnBut(std::span<const DWORD> numbers);

    struct ValueName {
        char szText[32];
    };
    ValueName NameOf(DWORD dwNumber) const;

    CApiModuleMgr& m_Manager;
    const char* const m_szList;   // "FeatureSet", "PDL" or "Render"
    WCHAR m_szPath[MAX_PATH] = {};
    char m_szFileName[MAX_PATH] = {};
};
