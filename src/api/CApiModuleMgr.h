// The modules of one printer: found, registered, described. The slot order is shared with modules built apart: add, drop or move nothing.
#pragma once
#include "api/ApiForward.h"
#include "api/ModuleRecords.h"
#include "platform/base.h"

// Puts a narrow interface under a wide one: a holder of the base can ask for an installer by
// number, while the derived manager adds module registration, registry entries, file names and
// string copies. Single inheritance lets both share one table, so GetInterface has to stay at slot
// 0 and the deleting call comes at slot 1, not at 0 as in other classes here. Returned names are
// const: read or copy them, don't change them.
class CApiUserPlugInMgr {
public:
    virtual CApiUserPlugInInstaller_110* GetInterface(int nID) = 0;   // 0
protected:
    ~CApiUserPlugInMgr() = default;
};

class CApiModuleMgr : public CApiUserPlugInMgr {
public:
    virtual void* ScalarDeletingDestructor(unsigned nFlags) = 0;                                                  // 1
    virtual DWORD AddModule(const WCHAR* szModuleName, DWORD dwUnused) = 0;                                       // 2
    virtual DWORD RemoveModule(const WCHAR* szModuleName, DWORD dwUnused) = 0;                                    // 3
    virtual DWORD GetReserved4() = 0;                                                                             // 4
    // Windows keeps a file version as four 16-bit parts, 64 bits in all. A DWORD would cut off
    // half, so keep and compare the whole result.
    virtual ULONGLONG GetFileVersion(const WCHAR* szPath) = 0;                                                    // 5
    virtual BOOL IsWin9x() = 0;                                                                                   // 6
    // Has the same arguments as the method of that name in CApiPrinterData, but is slot 7 here and
    // slot 60 there. Call it through the right type, never through a cast pointer.
    virtual BOOL GetModuleRegistryEntry(const char* szValueName, MODULE_REG_ENTRY* pEntry) = 0;                   // 7
    virtual BOOL SetModuleRegistryEntry(const char* szValueName, const MODULE_REG_ENTRY* pEntry) = 0;             // 8
    // Finds the entry by a list prefix and a number, not by a full value name as the two calls
    // above do.
    virtual BOOL RemoveModuleRegistryEntry(const char* szListPrefix, DWORD dwNumber) = 0;                         // 9
    virtual DWORD IsSupported() = 0;                                                                              // 10
    virtual const WCHAR* GetPrinterName() = 0;                                                                    // 11
    virtual BOOL SetPrinterRegData(const char* szValueName, DWORD dwType, const void* pData, DWORD cbData) = 0;   // 12
    virtual BOOL IsPDLSupported(WORD wPDLID) = 0;                                                                 // 13
    virtual BOOL IsPluginSupport() = 0;                                                                           // 14
    // None of these four copies is told the size of szDest, so the caller has to provide room for
    // the whole text and its final zero. In AW and WA the first letter is the destination: A for
    // char, W for WCHAR.
    virtual char* CopyStringA(char* szDest, const char* szSource) = 0;                                            // 15
    virtual WCHAR* CopyStringW(WCHAR* szDest, const WCHAR* szSource) = 0;                                         // 16
    virtual char* CopyStringAW(char* szDest, const WCHAR* szSource, BYTE bConvert) = 0;                           // 17
    virtual WCHAR* CopyStringWA(WCHAR* szDest, const char* szSource, BYTE bConvert) = 0;                          // 18
    virtual const WCHAR* GetModuleFileTagW() = 0;                                                                 // 19
    virtual const WCHAR* GetModNameW(const WCHAR* szPattern) = 0;                                                 // 20
    virtual const char* GetModNameA(const char* szPattern) = 0;                                                   // 21
    // cchName counts characters, not bytes: for WCHAR szName[64] pass 64, not sizeof, which is
    // 128. In the A form the two numbers are the same.
    virtual BOOL GetDLLNameFromEnvRegistryW(const WCHAR* szPattern, WCHAR* szName, DWORD cchName) = 0;            // 22
    virtual BOOL GetDLLNameFromEnvRegistryA(const char* szPattern, char* szName, DWORD cchName) = 0;              // 23
    virtual const WCHAR* GetBinFileNameW() = 0;                                                                   // 24
    virtual const WCHAR* GetMduFileNameW() = 0;                                                                   // 25
    virtual const WCHAR* GetDatFileNameW() = 0;                                                                   // 26
    virtual const char* GetBinFileNameA() = 0;                                                                    // 27
    virtual const char* GetMduFileNameA() = 0;                                                                    // 28
    virtual const char* GetDatFileNameA() = 0;                                                                    // 29
    virtual const char* GetXmuFileNameA() = 0;                                                                    // 30
protected:
    ~CApiModuleMgr() = default;
};
