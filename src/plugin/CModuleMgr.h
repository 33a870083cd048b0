// The modules of one printer: which files its driver consists of, which modules are registered, and their answers to commands.
// A module is loaded for one command at a time and gets this object with it.
#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>
#include "api/CApiModuleMgr.h"
#include "api/ModelRecords.h"
#include "api/ModuleExports.h"
#include "common/DriverInfo.h"
#include "common/ModuleHandle.h"
#include "common/StoredValue.h"
#include "modeldata/LoadedModel.h"
#include "platform/kernel.h"
#include "platform/spooler.h"
#include "plugin/CUserPlugInInstaller.h"

class CModuleMgr final : public CApiModuleMgr {
    // Modules tell by these two whether they hold a usable manager: they come first of all members.
    DWORD m_dwStamp = 0;
    DWORD m_dwVersion = 0;

public:
    // The handle stays the caller's; without one the printer is opened when needed. Limited access: never to administer it.
    // The spooler is asked for the driver, too, unless the caller knows it.
    CModuleMgr(const WCHAR* szPrinterName, HANDLE hPrinter, BYTE bLimitedAccess, SharedDriverInfo pDriverInfo = {});
    ~CModuleMgr();

    void UsePrinter(HANDLE hPrinter);   // of the same printer, from now on; without one as above

    // ---- object, printer and its driver: CModuleMgr.cpp ----
    CApiUserPlugInInstaller_110* GetInterface(int nID) override;
    void* ScalarDeletingDestructor(unsigned nFlags) override;
    DWORD GetReserved4() override { return 0; }
    ULONGLONG GetFileVersion(const WCHAR* szPath) override;
    BOOL IsWin9x() override { return FALSE; }
    DWORD IsSupported() override { return 1; }
    const WCHAR* GetPrinterName() override { return m_printerName.c_str(); }
    BOOL SetPrinterRegData(const char* szValueName, DWORD dwType, const void* pData, DWORD cbData) override;
    BOOL IsPDLSupported(WORD wPDLID) override;
    BOOL IsPluginSupport() override;
    const std::vector<std::u16string_view>& GetDependentFiles();   // of the driver

    // Whether a value wasn't read or stored, or a module couldn't be loaded, since the last call.
    bool TakeFailure() { return std::exchange(m_bFailed, false); }
    bool HasUnread() const { return m_bUnread; }   // a value couldn't be read since this object was made
    char* CopyStringA(char* szDest, const char* szSource) override;
    WCHAR* CopyStringW(WCHAR* szDest, const WCHAR* szSource) override;
    char* CopyStringAW(char* szDest, const WCHAR* szSource, BYTE bConvert) override;
    WCHAR* CopyStringWA(WCHAR* szDest, const char* szSource, BYTE bConvert) override;
    void SetPrinterHandle(HANDLE hPrinter);   // taken only while the manager holds none

    // ---- registrations, kept in the printer's data: CModuleMgr_Registry.cpp ----
    BOOL GetModuleRegistryEntry(const char* szValueName, MODULE_REG_ENTRY* pEntry) override;
    BOOL SetModuleRegistryEntry(const char* szValueName, const MODULE_REG_ENTRY* pEntry) override;
    BOOL RemoveModuleRegistryEntry(const char* szListPrefix, DWORD dwNumber) override;
    // ERROR_FILE_NOT_FOUND when there is none, or none that could be used. After any other error there may be one: it is never
    // written over.
    StoredValue ReadModuleEntry(const char* szValueName, MODULE_REG_ENTRY* pEntry);
    // Up to the first gap; the first one has number 1. No list while the spooler doesn't answer.
    std::optional<std::vector<MODULE_REG_ENTRY>> ReadWholeModuleList(const char* szListPrefix);
    std::vector<MODULE_REG_ENTRY> ReadModuleList(const char* szListPrefix) { return ReadWholeModuleList(szListPrefix).value_or(NONE); }
    // Both need *pc... places and tell how many there are. FALSE: they didn't fit, and nothing was written.
    BOOL GetModuleIDList(DWORD* pIDs, DWORD* pcIDs);   // main id in the high word, sub id in the low one
    BOOL GetModuleInfoList(MODULE_INFO_ENTRY* pInfos, DWORD* pcInfos);
    DWORD EnableModule(const WCHAR* szCoreFile, DWORD dwUnused, DWORD dwCommand /*ModuleState*/);   // a ModuleResult
    void CheckModRegEntries();   // brings registrations of older drivers up to date
    // In place of the printer's, for a user who may not store any there: by their value names.
    using Registrations = std::map<std::string, StoredValue::Bytes>;
    void RegisterIn(const std::shared_ptr<Registrations>& pRegistrations) { m_pRegistrations = m_pNewRegistrations = pRegistrations; }
    void AnswerFrom(const std::shared_ptr<const Registrations>& pRegistrations) { m_pRegistrations = pRegistrations; }   // changes none

    // ---- commands to modules, answered by a ModuleResult: CModuleMgr_Modules.cpp ----
    DWORD AddModule(const WCHAR* szModuleName, DWORD dwUnused) override;
    DWORD RemoveModule(const WCHAR* szModuleName, DWORD dwUnused) override;
    DWORD GetModuleAttr(const WCHAR* szModuleName, MODULE_ATTRIBUTES* pAttributes);
    void AddDescribedModule(const MODULE_ATTRIBUTES& attributes);   // when it wants to be registered at installation and isn't, or as another version
    // Those of the driver's list, or all that its folder holds. False: not all could be asked.
    bool AddDriverModules(const WCHAR* szDirectory, bool bSearched);
    BOOL EnumAndAddQZModules(const WCHAR* szDirectory,
                             MODULE_ATTRIBUTES* pAttributes);                       // the driver's own files; the folder is only logged
    BOOL EnumQZModulesA(const char* szDirectory, MODULE_ATTRIBUTES* pAttributes);   // one at a time; null folder: the next one

    // ---- files of the driver: CModuleMgr_Files.cpp ----
    const WCHAR* GetModuleFileTagW() override;
    const WCHAR* GetModNameW(const WCHAR* szPattern) override;
    const char* GetModNameA(const char* szPattern) override;
    BOOL GetDLLNameFromEnvRegistryW(const WCHAR* szPattern, WCHAR* szName, DWORD cchName) override;
    BOOL GetDLLNameFromEnvRegistryA(const char* szPattern, char* szName, DWORD cchName) override;
    const WCHAR* GetBinFileNameW() override;
    const WCHAR* GetMduFileNameW() override;
    const WCHAR* GetDatFileNameW() override;
    const char* GetBinFileNameA() override;
    const char* GetMduFileNameA() override;
    const char* GetDatFileNameA() override;
    const char* GetXmuFileNameA() override;
    virtual BOOL EnvRegReadDependentFiles();
    virtual BOOL GetFileNameFromPath(const WCHAR* szPath, WCHAR* szName, DWORD cchName);

private:
    static inline const std::vector<MODULE_REG_ENTRY> NONE;

    struct PrinterCloser {
        void operator()(HANDLE hPrinter) const { ClosePrinter(hPrinter); }
    };
    struct SearchCloser {
        void operator()(HANDLE hSearch) const { FindClose(hSearch); }
    };

    enum DataFileKind { BIN_FILE, MDU_FILE, DAT_FILE, XMU_FILE, DATA_FILE_KINDS };
    struct FileName {
        std::u16string wide;
        std::string narrow;
    };

    bool OpenQZPrinter();
    void CloseQZPrinter();   // leaves a caller's handle open
    StoredValue ReadPrinterValue(const char* szValueName);
    StoredValue ReadRegistration(const char* szValueName);
    const DRIVER_INFO_3W* GetDriverInfo3W();   // null while the spooler doesn't tell
    std::u16string GetDriverDirectory();       // ends in a backslash
    const MD_BASE* GetModelHeader();

    void FixModRegEntry(const char* szListPrefix);
    template<class Element, class Convert>
    BOOL ListModules(Element* pElements, DWORD* pcElements, Convert convert);

    DWORD LoadQZModule(const WCHAR* szModuleName, ModuleHandle* pModule, PFN_RUNQZMODULECMD* ppfnRunCommand);
    DWORD RunModuleCommand(const WCHAR* szModuleName, DWORD dwCommand, DWORD dwFlag, void* pData);
    bool IsModuleCompatible(const WCHAR* szModuleName);

    const std::vector<std::u16string_view>& GetDriverDlls();
    bool IsDriverDll(std::string_view fileName);   // spelled as the driver has it
    std::u16string_view FindDriverDll(std::u16string_view pattern);
    std::u16string ResolveDllName(std::u16string_view pattern);
    const FileName& GetDataFileName(DataFileKind kind);

    std::u16string m_printerName;
    HANDLE m_hPrinter = nullptr;
    std::unique_ptr<void, PrinterCloser> m_hOwnPrinter;   // when the manager opened m_hPrinter itself
    bool m_bLimitedAccess;
    bool m_bFailed = false, m_bUnread = false;
    bool m_bEntryUnread = false;   // the last registration asked for: modules take it for a free place

    std::shared_ptr<const Registrations> m_pRegistrations;   // null: the printer's
    std::shared_ptr<Registrations> m_pNewRegistrations;      // the same ones while modules may add theirs

    SharedDriverInfo m_pDriverInfo;
    SharedModel m_pModel;
    CUserPlugInInstaller m_UserPlugInInstaller;

    // Both point into m_pDriverInfo. The DLLs: the configuration file, the driver file, and those among the dependent ones.
    std::vector<std::u16string_view> m_dependentFiles, m_driverDlls;
    FileName m_dataFiles[DATA_FILE_KINDS];
    std::u16string m_moduleFileTag;
    WCHAR m_szModNameW[MAX_PATH] = {};   // what GetModNameW and GetModNameA answered last
    char m_szModNameA[MAX_PATH] = {};

    std::unique_ptr<void, SearchCloser> m_hModuleSearch;
    std::string m_searchFolder;
};
