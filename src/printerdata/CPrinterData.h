// The settings object of one printer. Every entry point makes its own and binds it with Setup or ZqSetup; one thread at a time.
// The operations stand by concern, one source file each.
#pragma once
#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>
#include "api/ApiObject.h"
#include "api/CApiCtrlSetCollection.h"
#include "api/CApiDeviceFonts.h"
#include "api/CApiPrinterData.h"
#include "api/ModelRecords.h"
#include "api/StoredRecords.h"
#include "common/COwnedPtrArray.h"
#include "common/CResourceManager.h"
#include "common/GdiHandles.h"
#include "common/Handles.h"
#include "common/Secrets.h"
#include "common/SpoolerPorts.h"
#include "common/StoredValue.h"
#include "modeldata/LoadedModel.h"
#include "platform/graphics.h"
#include "plugin/CModuleMgr.h"
#include "printerdata/SystemInfo.h"

class CPrinterCommonData;
struct MadeSetup;
struct StoredPapers;

// The kinds of driver that set-up tells apart, by where they lie.
inline constexpr DWORD DRIVER_PLATFORM = 2;           // this module's: in its own folder
inline constexpr DWORD DRIVER_IN_SYSTEM_FOLDER = 3;   // installs itself with the first use of a printer; its modules are searched for

class CPrinterData final : public CApiPrinterData {
public:
    CPrinterData();
    ~CPrinterData();

    // ---- object, members, one-line getters: CPrinterData.cpp ----
    void* ScalarDeletingDestructor(unsigned nFlags) override { return DestroyApiObject(this, nFlags); }
    BOOL IsReadOnly() override;
    BOOL IsSaveAllowed() override;
    const WCHAR* GetDriverDirectory() override;
    const WCHAR* GetDriverName() override;
    HANDLE GetPrinterHandle() override;
    const WCHAR* GetFullPrinterName() override;
    const WCHAR* GetFriendlyPrinterName() override;
    const WCHAR* GetServerPrinterName() override;
    DWORD GetPlatform() override;
    BOOL IsDevModeChanged() override;
    void* GetAttachedObject() override;
    PRINTER_SETUP* GetSavedPrinterSetup() override;
    void SetUIManager(CApiUIManager* pUIManager) override;
    CApiUIManager* GetUIManager() override;
    BYTE IsClusterPrinter() override;
    const WCHAR* GetClusterResourceID() override;
    void SetPrinterWideSettings(BYTE bOn) override;
    BYTE IsPrinterWideSettings() override;
    BOOL CreateScreenDC() override;
    void SetUniversalDriver(BYTE bOn) override;
    BYTE IsUniversalDriver() override;
    BYTE IsDocumentPropertiesMode() override;
    void SetDocumentPropertiesMode(BYTE bOn) override;
    void SetModuleFlag(BYTE bFlag) override;
    BYTE GetModuleFlag() override;
    const WCHAR* GetCurrentUniversalModelName() override;
    BYTE IsAppProfileDevModeUsed() override;
    const WCHAR* GetAppPath() override;
    BYTE IsExcel() override;
    const WCHAR* GetSpecificAppPath() override;
    void SetSaveAllowed(BYTE bAllowSave);
    WORD GetFirstMemorySize();
    BYTE IsDeviceVerified();   // whether the printer is behind a print-management server, which answers in its device's place
    void SetDeviceVerified(BYTE bVerified);
    const char* GetTPHPortName();
    void SetTPHPortName(const char* szPortName);
    const WCHAR* GetLockName() const;   // for PrinterLock

    // ---- binding to a printer, handles, spooler information: CPrinterData_Setup.cpp ----
    BOOL OpenLocalPrinter() override;
    void SetPrinterHandle(HANDLE hPrinter) override;
    void CloseLocalPrinter() override;
    BYTE SetPrinterInfo(DWORD dwLevel, void* pInfo, DWORD dwCommand) override;
    BOOL GetPrinterInfo(DWORD dwLevel, void* pInfo, DWORD cbInfo, DWORD* pcbNeeded) override;
    BOOL GetDriverInfo(DWORD dwLevel, void* pInfo, DWORD cbInfo, DWORD* pcbNeeded) override;
    HANDLE GetOwnHandle() override;
    DWORD GetRenderingMode() override;
    void* GetPrinterInfoW(DWORD dwLevel) override;
    void* GetDriverInfoW(DWORD dwLevel) override;
    BYTE Setup(HANDLE hPrinter, const WCHAR* szPrinterName, DWORD dwPlatform, BYTE bAllAccess, BYTE bAllowSave, void* pAttached,
               BYTE bUnused = 0);
    BYTE ZqSetup(HANDLE hPrinter, const WCHAR* szPrinterName, DWORD dwPlatform, BYTE bAllAccess, BYTE bAllowSave, void* pAttached,
                 BYTE bUnused = 0);
    void ReleaseHandles();   // forgets the caller's, closes its own; the printer is opened again when it's needed
    BOOL OpenLocalPrinterByName(const WCHAR* szPrinterName);   // in place of the one that is open
    BOOL OpenPrinterWithName(const WCHAR* szPrinterName);      // unless one is open

    // ---- registry form of names, port monitor, cluster: CPrinterData_Names.cpp ----
    WCHAR* ConvertPrinterNameToRegPrinterNameW(WCHAR* szName) override;
    char* ConvertPrinterNameToRegPrinterNameA(char* szName) override;
    BOOL IsVidadIdadPort() override;
    BOOL IsOsW2k3ClusterServer();
    BOOL GetPrintSpoolerResourceID();
    BOOL GetW2k3ClusterDriverPath();
    const WCHAR* GetW2k3ClusterDriverPathFromPrinterData();

    // ---- printer data, registry, per-user values: CPrinterData_Values.cpp ----
    BOOL GetPrinterRegData(const char* szValueName, void* pData, DWORD* pcbData) override;
    BOOL SetPrinterRegData(const char* szValueName, DWORD dwType, const void* pData, DWORD cbData) override;
    BOOL GetLocalPrinterRegData(const char* szValueName, void* pData, DWORD* pcbData) override;
    BOOL SetLocalPrinterRegData(const char* szValueName, DWORD dwType, const void* pData, DWORD cbData, BYTE bCreate) override;
    BOOL DeleteKey(HKEY hRoot, const char* szSubKey) override;
    BOOL DeleteUserPrinterKey() override;
    BOOL SetUserReg(const char* szValueName, const void* pData, DWORD dwType, DWORD cbData) override;
    BOOL GetUserReg(const char* szValueName, void* pData, DWORD* pcbData) override;
    BOOL SetPrinterReg(const char* szValueName, DWORD dwType, const void* pData, DWORD cbData, HANDLE hPrinter) override;
    BOOL HasUserReg(const void* pNotNull) override;
    BOOL DeleteUserReg(const char* szValueName) override;
    BOOL SetPrinterNameToUserReg(const char* szKeyPath, const char* szValueName) override;
    BOOL DeletePrinterRegData(const char* szValueName) override;
    BOOL GetDeleteRegistryData(const WCHAR* szValueName, void* pData, DWORD* pcbData, BYTE bDelete) override;
    StoredValue ReadPrinterValue(const char* szValueName);
    StoredValue ReadUserValue(const char* szValueName, const WCHAR* szSubKey = u"");   // of the current user for this printer
    std::vector<std::u16string> GetUserKeyNames() const;                               // of the user's keys for this printer
    BOOL DeleteKeyW(HKEY hRoot, const WCHAR* szSubKey);
    std::optional<bool> HasGUILockPassword();   // nothing while that can't be read
    BOOL WriteLocalMachineValue(const char* szKeyPath, const char* szValueName, DWORD dwType, const void* pData, DWORD cbData);
    static BOOL QueryRegValue(HKEY hRoot, const WCHAR* szSubKey, const WCHAR* szValueName, void* pData, DWORD* pcbData);

    // ---- settings profiles, application profiles: CPrinterData_Profiles.cpp ----
    BOOL SetPrinterSubKeyData(HKEY hRoot, const char* szSubKey, const char* szValueName, DWORD dwType, const void* pData, DWORD cbData,
                              BYTE bCreate) override;
    BOOL GetPrinterSubKeyData(HKEY hRoot, const char* szSubKey, const char* szValueName, DWORD dwUnused, void* pData, DWORD* pcbData,
                              BYTE bUnused) override;
    BOOL DeleteProfileData(HKEY hRoot, const char* szProfile, BYTE bPrefixed) override;
    BOOL CopyPrinterDataToSubKey(HKEY hRoot, const char* szTarget, BYTE bPrefixed) override;
    BOOL CopyProfileToSubKey(HKEY hRoot, const char* szProfile, BYTE bPrefixed) override;
    BOOL ExportProfileToFile(HKEY hRoot, const char* szSubKey, DWORD dwNumber, const char* szText, const char* szFileName,
                             BYTE bUnused) override;
    BOOL CopyDevModeToProfileData(HKEY hRoot, const char* szProfile, BYTE bUnused) override;
    BOOL RestoreProfileDevMode(HKEY hRoot, const char* szProfile, BYTE bPrefixed) override;
    BOOL ProfileSaveDefaultDevMode(DWORD dwMode) override;   // CPrinterData_DefaultProfiles.cpp
    BOOL GetProfileDevModeA(void* pBuffer) override;
    BOOL GetProfileDevModeW(void* pBuffer) override;
    BOOL SetProfileDevModeA(DEVMODEA* pDevMode) override;
    BOOL SetProfileDevModeW(DEVMODEW* pDevMode) override;
    BOOL FindAppProfile(const char* szProcessPath);            // CPrinterData_AppProfiles.cpp
    BOOL LoadDevModeFromProfileReg(const char* szValueName);   // CPrinterData_AppProfiles.cpp
    void RestorePlugInsProfile(DEVMODEW* pDevMode);            // CPrinterData_AppProfiles.cpp
    BOOL UsesPerUserProfiles();                                // CPrinterData_AppProfiles.cpp
    void TellWhenProfileIsPutIn(std::function<void()> tell) { m_tellOfProfile = std::move(tell); }   // in place of the current settings

    // ---- private block chain: CPrinterData_Blocks.cpp ----
    PD_HEADER* GetPrivateBlockFromDevMode(DEVMODEW* pDevMode, WORD wMainID, WORD wSubID) override;
    PD_HEADER* GetPrivateBlock(WORD wMainID, WORD wSubID) override;
    BOOL PutPrivateBlock(const PD_HEADER* pBlock, DEVMODEW* pDevMode) override;
    BOOL AppendPrivateBlock(const PD_HEADER* pBlock) override;
    BOOL RemovePrivateBlock(WORD wMainID, WORD wSubID) override;
    PD_HEADER* FindPrivateBlockA(DEVMODEA* pDevMode, WORD wMainID, WORD wSubID) override;
    PD_HEADER* FindPrivateBlockW(DEVMODEW* pDevMode, WORD wMainID, WORD wSubID) override;
    PD_MAIN* GetMainPrivateDataFromDevMode(DEVMODEW* pDevMode) override;
    PD_MAIN* GetMainPrivateData() override;
    PD_HEADER* FindPrivateSubBlock(DEVMODEW* pDevMode, WORD wMainID, WORD wSubID) override;
    PD_HEADER* FindPrivateBlock(DEVMODEW* pDevMode, WORD wMainID) override;
    DWORD GetPrivateBlocksSize(DEVMODEW* pDevMode) override;
    void SetTabInsertBlock(const void* pData, DWORD cbData) override;
    void CopyPrivateBlock(DEVMODEW* pSource, DEVMODEW* pTarget, WORD wMainID) override;
    BOOL RemovePrivateBlockFromDevMode(DEVMODEW* pDevMode, WORD wMainID, WORD wSubID);
    PD_MAIN* GetMainPrivateDataFromDevModeA(DEVMODEA* pDevMode);
    static DWORD GetPrivateBlockDefaultSize(WORD wMainID);   // 0: not a block of ours
    void CopyPrivateBlockData(DEVMODEW* pSource, DEVMODEW* pTarget, WORD wMainID);
    BOOL MoveMainPrivateBlockFirst(DEVMODEW* pDevMode);

    // ---- DEVMODE buffers, default, loading, repair: CPrinterData_DevMode.cpp ----
    DEVMODEW* GetDevModeW() override;
    DEVMODEA* GetDevModeA() override;
    DWORD GetDevModeSizeW() override;
    DWORD GetDevModeSizeA() override;
    DEVMODEW* GetDefaultSettingFromRegW() override;
    DEVMODEW* GetPrinterDevMode() override;
    DEVMODEW* CreateDefaultDevMode() override;
    void FreeDevModeW() override;
    void FreeDevModeA() override;
    DWORD BackupDevMode() override;
    DEVMODEW* GetBackupDevMode() override;
    DWORD GetDefaultDevModeSize();
    std::vector<BYTE> MakeDefaultDevMode();        // beside the current one
    void KeepAsPrinterDefault(const DEVMODEW*);    // GetPrinterDevMode answers it from now on, whatever is stored
    DWORD GetDevModeFields();                      // dmFields: what this printer lets this program set
    DEVMODEW* AllocateDevModeW(DWORD cbDevMode);   // all zeros; the former current one is gone, even when this fails
    DEVMODEA* AllocateDevModeA(DWORD cbDevMode);
    DEVMODEW* ConvertDevModeAToW();
    DEVMODEA* ConvertDevModeWToA();
    void SetCurrentDevMode(DEVMODEW* pDevMode);   // copies it
    BYTE SetPrivateData(const void* pArea, DWORD cbArea);
    BOOL FixDevmode();
    BOOL FixDevmode(DEVMODEW* pDevIn);
    BOOL IsPrivateDataUsable();

    // ---- merging: CPrinterData_Process.cpp; conversion: _Conversion.cpp; resolution check: _Resolution.cpp ----
    BOOL SavePdlSetting(BYTE bUnused) override;   // CPrinterData_PdlSetting.cpp
    BOOL ConvertPrivateData(DEVMODEW* pSource, DEVMODEW* pTarget) override;
    // Merges pDevIn into the current settings and writes these to pDevOut, as the bits of dwMode say. Either may be null.
    BOOL ProcessDevMode(DEVMODEW* pDevIn, DEVMODEW* pDevOut, DWORD cbDevOut, DWORD dwMode, BYTE bPrivateCopy);
    // An error code. ERROR_INSUFFICIENT_BUFFER: *pcbNeeded is the size that pDevOut must have.
    DWORD ZqCDMConvertDevMode(DEVMODEW* pDevIn, DEVMODEW* pDevOut, DWORD* pcbNeeded);
    void ConvertOldMainPrivateDataA(const PD_HEADER* pOld, PD_MAIN* pCurrent);
    void ConvertOldMainPrivateDataB(const PD_HEADER* pOld, PD_MAIN* pCurrent);
    BOOL ValidateResolution();   // FALSE: the model doesn't tell, and a usual one is set
    void SyncPrintQualityMode();
    template<class DevMode>   // the model's choice for the printer language, once for each device mode: CPrinterData_TrueType.cpp
    void AdjustTrueTypeOption(DevMode* pDevMode, bool bMaySetOption = true);

    // ---- verification, change hooks: CPrinterData_Verify.cpp ----
    void DevModeChanged() override;
    void MarkDevModeChanged() override;
    BOOL VerifyPrivateDevModeData() override;
    BOOL VerifyPrinterSetup();
    BOOL FixPrivateDevModeW();
    BOOL VerifyInstalledModuleData();

    // ---- setup record: load, save, default, upgrade; client test: CPrinterData_PrinterSetup.cpp ----
    BOOL SavePrinterSetup() override;
    BYTE IsThisClient() override;
    [[deprecated("for modules, which write into it: the driver reads with ViewPrinterSetup and writes with GetSetupToChange")]]
    PRINTER_SETUP* GetPrinterSetup() override { return GetSetupToChange(); }
    PRINTER_SETUP* GetSetupToChange();   // for the few that change it
    BOOL SetPrinterSetup(const PRINTER_SETUP* pSetup) override;
    void SavePrinterSetupPDLToPrivateData() override;                      // CPrinterData_PdlSetting.cpp
    BOOL OverwritePrinterSetupPDL(const PD_PDLSETTING* pBlock) override;   // CPrinterData_PdlSetting.cpp
    PRINTER_SETUP* CreateDefaultSetup();                                   // takes the place of the current one
    // What belongs to the current user, a job or one opening of the sheet: in use from now on, but never stored.
    void LayOverPrinterSetup(const std::function<void(PRINTER_SETUP&)>& change);
    // What holds for everybody, whatever lies over it here; nothing when it can't be read. CPrinterData_PdlSetting.cpp
    std::optional<PD_PDLSETTING> ReadStoredPdlSetting();
    BOOL PutStoredPdlSetting(DEVMODEW* pDevMode);
    // What was loaded lacks settings that couldn't be read, and has defaults in their place.
    bool HasUnreadSettings() const { return m_bSetupUnread || m_bUserSettingsUnread || m_bDevModeUnread; }
    // False as soon as anything couldn't be read, be it settings, papers or texts: the answers that are made of it may lack something.
    bool IsReadWhole() const;
    void NoteFailedRead() { m_bReadFailed = true; }

    // ---- settings that an older driver stored: CPrinterData_SetupUpgrade.cpp ----
    BOOL ZqReadPrinterSetup(void* pBuffer, DWORD* pcbBuffer);
    BOOL ZqReadLegacyPrinterSetup(void* pBuffer, DWORD* pcbBuffer);
    void ZqUpgradePrinterSetup();
    // By the core module that is registered: these laid the setup out differently. Nothing while that can't be read.
    std::optional<bool> IsFromSisterDriver();
    BOOL UpgradeSecurityPkg();
    BOOL UpgradeWatermark();
    BOOL UpgradeDefaultDevMode();   // CPrinterData_DefaultDevMode.cpp
    // Into today's layout; empty when that can't be done.
    std::vector<BYTE> ConvertStoredDevMode(std::vector<BYTE> stored, bool bEvenCurrent = false);

    // ---- registrations, control sets, installation, upgrade: CPrinterData_Modules.cpp ----
    BOOL GetModuleRegistryEntry(const char* szValueName, MODULE_REG_ENTRY* pEntry) override;
    BOOL SetModuleRegistryEntry(const char* szValueName, const MODULE_REG_ENTRY* pEntry) override;
    BOOL AddModuleEntry(const MODULE_REG_ENTRY* pEntry) override;
    BOOL FileExists(const WCHAR* szFileName, const WCHAR* szDirectory) override;
    BOOL IsModuleRegisteredW(const WCHAR* szFileName) override;
    BOOL IsModuleRegistered(const char* szFileName) override;
    WORD GetDefaultPDL(BYTE* pbEntryNumber) override;
    DWORD GetPDLIndex(WORD wPDLID) override;
    CApiCtrlSetCollection* LoadControlSet(PFN_GETCLASS pfnGetClass, const char* szClassName) override;
    CModuleMgr* GetModuleMgr() override;
    void LoadModuleEntries();
    BOOL LoadControlSets();
    void UseAsStored() { m_bUpToDate = true; }   // by who brings the printer up to date
    void KeepControlSets() { m_bKeepsControlSets = true; }   // by who has one operation after the other: they are loaded once
    BOOL InstallStdModules();
    BOOL RegisterToolInstallPath();
    BOOL UpgradePrinter(BYTE bForce);
    static LONGLONG GetFileVersionMSLS(const char* szPath);   // 0: none
    BOOL VerifyDriverInstalled();                             // TRUE, too, while that can't be read
    BOOL InstallDriver();                                     // FALSE: the next use of the printer tries again
    void RemoveBitmap_31();

    // ---- the papers of the settings, custom ones too: CPrinterData_MediaSizes.cpp ----
    MD_RECORD* GetDestMediaSize() override;
    MD_RECORD* GetSourceMediaSize() override;
    MD_RECORD* BuildCustomPaperSizeRecord(DWORD dwDestination, DWORD dwWidth, DWORD dwLength, DWORD dwCustomIndex);
    DWORD GetPrintSizeScale(DEVMODEW* pDevMode, WORD wPaperIndex, DWORD* pdwScaleX, DWORD* pdwScaleY, BYTE bWholePaper);
    DWORD GetPrintSizeScale(WORD wPaperIndex, DWORD* pdwScaleX, DWORD* pdwScaleY, BYTE bWholePaper);   // percent; 0 without settings
    std::vector<CUSTOM_PAPER_ENTRY> ReadCustomPapers();
    std::optional<StoredPapers> ReadStoredPapers();   // none: can't be read
    BOOL GetCustomPaperEntry(DWORD dwCustomIndex, CUSTOM_PAPER_ENTRY* pEntry);
    const MD_PAPERAREA* FindPaperArea(WORD wPaperID, WORD wPDL);   // null: the paper's own measures hold

    // ---- model data and records: CPrinterData_Model.cpp ----
    MD_RECORD* GetModelRecord(WORD wKind, WORD wIndex) override;
    DWORD GetModelRecordCount(WORD wKind) override;
    MD_BASE* GetModelHeader() override;
    MD_RECORD* GetCurrentMediaTypeRecord() override;
    MD_RECORD* FindMediaTypeRecord(WORD wMediaTypeID) override;
    MD_RECORD* GetCurrentPaperSourceRecord() override;
    DWORD GetReassignedBin(WORD wBinID) override;
    MD_RECORD* GetCurrentOutputBinRecord() override;
    MD_RECORD* GetCurrentResolutionRecord() override;
    MD_RECORD* GetMemoryRecord() override;
    MD_RECORD* GetRAMDiskRecord() override;
    MD_RECORD* GetCommandOrderRecord() override;
    CApiDeviceFonts* GetDeviceFonts() override;
    DWORD GetPDLCommand(WORD wPDLID, WORD wTypeID, LONG lCommandID, DWORD* pdwNumber, char* szText) override;
    BOOL LoadModelData();
    BOOL LoadModelFile(std::u16string path);   // for this object only: ReloadModelData() brings the printer's own model back
    BOOL WriteModelData();                     // removes a cache of another model; FALSE: the printer's model can't be told
    BOOL ReloadModelData();
    CPrinterCommonData* GetPrinterCommonData();
    BOOL IsJobRetentionSupported();

    // ---- universal driver: its state, the port, what the device has: CPrinterData_Universal.cpp ----
    BOOL GetUniversalDriverInstalled() override;
    std::optional<std::u16string> ReadChosenModelFile();   // of a universal printer's device; nothing when that can't be read
    BOOL SetUniversalDriverInstalled(BOOL bOn) override;
    BOOL GetUniversalDriverOFF() override;
    void SetUniversalLastKnownPrinterName(const char* szName) override;
    void SetUniversalLastKnownPrinterPort(const char* szPort) override;
    char* GetUniversalLastKnownPrinterName(char* szName) override;
    char* GetUniversalLastKnownPrinterPort(char* szPort) override;
    BOOL GetUniversalCalledOnceByApp() override;
    void SetUniversalCalledOnceByApp(BOOL bOn) override;
    BOOL GetUniversalCalledOnceByPrintProp() override;
    void SetUniversalCalledOnceByPrintProp(BOOL bOn) override;
    void SetUniversalDeviceConfigOnce(BOOL bOn) override;
    BOOL GetUniversalDeviceConfigOnce() override;
    BOOL IsUpdOptionsPromptEnabled() override;
    BOOL SetUniversalDriverColorMode(DWORD dwValue) override;
    BOOL GetUniversalDriverColorMode() override;
    BOOL SetUniversalVelmoraDevice(DWORD dwValue) override;
    BOOL GetUniversalVelmoraDevice() override;
    BOOL SetUniversalDuplexerDetected(DWORD dwValue) override;
    BOOL GetUniversalDuplexerDetected() override;
    BOOL SetUniversalHardDiskDetected(DWORD dwValue) override;
    BOOL GetUniversalHardDiskDetected() override;
    BOOL SetUniversalRAMDiskDetected(DWORD dwValue) override;
    BOOL GetUniversalRAMDiskDetected() override;
    BOOL IsPrinterLocal() override;
    BOOL IsPrinterOnNetwork() override;
    BOOL IsPrinterConnection() override;
    BOOL IsIPv4Address(const char* szText) override;
    BOOL DetectDuplexer(char* szAddress) override;
    BOOL DetectHardDisk(char* szAddress) override;
    BOOL DetectRAMDisk(char* szAddress) override;
    bool IsPrinterFlagSet(const char* szValueName, bool bUnreadable = false);   // the answer for one that can't be read
    BOOL WritePrinterNumber(const char* szValueName, DWORD dwValue);
    BOOL WritePrinterText(const char* szValueName, const std::u16string& text);

    // ---- universal driver: the model in use and its file: CPrinterData_UniversalModel.cpp ----
    BOOL UpdateUniversalModelDataFile(const char* szModelName) override;
    BOOL IsUniversalMDXFile() override;
    char* GetUniversalModelName(char* szModelName) override;
    const char* GetModelMakerPrefix(const char* szModelName) override;
    const char* GetModelNameWithoutMaker(const char* szFullName) override;
    BOOL SetUniversalOEMID(DWORD dwOEMID) override;
    DWORD GetUniversalOEMID() override;
    BOOL SetDefaultUniversalMDXFile() override;
    BOOL SetUniversalSupportedDevice(DWORD dwValue) override;
    BOOL GetUniversalSupportedDevice() override;
    // Each makes the model's file anew from the driver's databases.
    std::string GetMDXNameFromData(const char* szModelName);          // its path, or the name of a file in the driver's folder
    std::string GetUniversalModelDataFile(const char* szModelName);   // its path; becomes the printer's model file
    std::string GetUniversalClientModelDataFile(const char* szModelName, bool bMakeAnew);   // its path, or empty; anew only if need be
    BOOL IsModelInModelList(const WCHAR* szModelName);
    BOOL GetWorkFolder(WCHAR* szFolder, DWORD cchFolder);   // where model files are made; ends in a backslash
    BOOL GetWorkFolderA(char* szFolder, DWORD cchFolder);

    // ---- forced settings: CPrinterData_Policies.cpp ----
    void SetPolicies(DEVMODEW* pDevMode) override;
    void UpdatePolicies(DEVMODEW* pDevMode) override;
    void SetMonoPolicy(DEVMODEW* pDevMode) override;
    void SetPrintSizePolicy(DEVMODEW* pDevMode) override;
    void SetNupPolicy(DEVMODEW* pDevMode) override;
    void SetTonerlitePolicy(DEVMODEW* pDevMode) override;
    void SetDuplexPolicy(DEVMODEW* pDevMode) override;
    void SetCarbonCopyPolicy(DEVMODEW* pDevMode) override;
    void SetJobStoragePolicy(DEVMODEW* pDevMode) override;
    BOOL IsGenericDriver() override;
    BOOL IsTonerliteAvailable(DEVMODEW* pDevMode) override;
    static void GetPolicyKeyPath(WCHAR* szKeyPath);
    void SetDevModeColor(DEVMODEW* pDevMode, WORD wColorMode);
    void ApplyNupSettings(DEVMODEW* pDevMode);

    // ---- help files, web help: CPrinterData_Help.cpp ----
    const WCHAR* GetHelpFile() override;
    BOOL BuildHelpFilePath(WORD wLanguageID) override;
    BOOL ShowWebHelp(DWORD dwLanguageID, const char* szTopic, const char* szHelpFile) override;
    BOOL IsHostReachable(const WCHAR* szHost, WORD wPort, const WCHAR* szPath, DWORD dwTimeout, DWORD* pdwStatus);
    void GetLoginHelpFilePath(char* szPath);

    // ---- languages, localised texts: CPrinterData_Strings.cpp ----
    LANGID GetDialogLanguage() const;   // the one chosen in the printer's setup, else the user's
    BOOL SelectStringLanguage(WORD wLanguageID) override;
    WORD GetStringLanguage() override;
    WORD GetUILanguage() override;
    WORD GetSystemDefaultLanguage() override;
    DWORD GetResourceLangID() override;
    HMODULE GetResourceModule() override;
    LONG GetString(WORD wStringID, WCHAR* szText, DWORD cchText, BYTE* pbTextForm, BYTE bEnglish, BYTE bUnused) override;
    BOOL LoadOEMResource(DWORD dwUnused);

    // ---- names of media types: CPrinterData_MediaNames.cpp ----
    BOOL GetMediaTypeString(WORD wStringID, WCHAR* szText, DWORD cchText) override;
    void UpdateCustomMediaName(BYTE bCopy, BYTE bDefaultUser) override;

    // ---- copying and converting texts: CPrinterData_Text.cpp ----
    char* CopyStringAA(char* szDest, DWORD cchDest, const char* szSource) override;
    WCHAR* CopyStringWW(WCHAR* szDest, DWORD cchDest, const WCHAR* szSource) override;
    char* CopyStringAW(char* szDest, DWORD cchDest, const WCHAR* szSource, BYTE bForce) override;
    WCHAR* CopyStringWA(WCHAR* szDest, DWORD cchDest, const char* szSource, BYTE bForce) override;
    char* StringCopyA(char* szDest, const char* szSource) override;
    WCHAR* StringCopyW(WCHAR* szDest, const WCHAR* szSource) override;
    WCHAR* CopyStringNoSizeWA(WCHAR* szDest, const char* szSource, BYTE bForce) override;
    char* CopyStringNoSizeAW(char* szDest, const WCHAR* szSource, BYTE bForce) override;
    WCHAR* ConvertMultiByteToWide(WCHAR* szDest, const char* szSource, DWORD dwCodePage) override;
    DWORD GetCodePage() override;

    // ---- stored ID lists: CPrinterData_Lists.cpp ----
    BOOL LoadJobAccountingIDListFromReg(CCursorList<JobAccountingIDNode>* pList) override;
    BOOL SaveJobAccountingIDListToReg(CCursorList<JobAccountingIDNode>* pList) override;
    BOOL LoadUserLoginListFromReg(CCursorList<UserLoginNode>* pList) override;
    BOOL SaveUserLoginListToReg(CCursorList<UserLoginNode>* pList) override;
    BOOL LoadPrivatePrintListFromReg(CCursorList<PrivatePrintNode>* pList) override;
    BOOL SavePrivatePrintListToReg(CCursorList<PrivatePrintNode>* pList) override;
    BOOL LoadJobEmailListFromReg(CCursorList<JobEmailNode>* pList) override;
    BOOL SaveJobEmailListToReg(CCursorList<JobEmailNode>* pList) override;
    BOOL LoadJobStorageListFromReg(CCursorList<JobStorageNode>* pList) override;
    BOOL SaveJobStorageListToReg(CCursorList<JobStorageNode>* pList) override;
    BOOL LoadUserBoxListFromReg(CCursorList<UserBoxNode>* pList) override;
    BOOL SaveUserBoxListToReg(CCursorList<UserBoxNode>* pList) override;

    // ---- the user's box on the device: CPrinterData_CustomBox.cpp ----
    BOOL GetCustomBoxInfo(const char* szValueName, DWORD* pdwBoxNumber, char* szPassword, BYTE bStoredOnly) override;
    BOOL SetCustomBoxInfo(const char* szValueName, DWORD dwBoxNumber, const char* szPassword) override;
    BOOL DeleteCustomBoxInfo() override;
    BOOL GetExcelCustomBoxInfo(const char* szNumberName, const char* szPasswordName, DWORD* pdwBoxNumber, char* szPassword) override;
    BOOL SetExcelCustomBoxInfo(const char* szValueName, DWORD dwBoxNumber, const char* szPassword) override;
    BOOL HasExcelCustomBoxInfo() override;
    BOOL DeleteExcelCustomBoxInfo() override;

    // ---- scrambled values, job passwords: CPrinterData_Secrets.cpp ----
    const char* EncryptJobPassword(const char* szPassword) override;
    DWORD GetTextCharCount(const WCHAR* szText) override;
    BOOL GetScrambledRegData(const char* szValueName, char* szText) override;
    const WCHAR* GetUnscrambledElementText(const WCHAR* szSettings, const WCHAR* szStartTag, const WCHAR* szEndTag);

    // ---- print management: CPrinterData_PrintManagement.cpp ----
    void UpdateTPHCachedInfo(QvpmClient* pClient, BYTE bLoginMode);
    void CheckConstraints_TPH() override;

    // ---- ports of the print management: ServerPort.cpp ----
    BOOL IsTPHPort() override;
    DWORD IsTPHServerPort() override;
    BOOL IsTPHCustomPort(WCHAR* szPortName) override;

    // ---- port, host and domain tests: CPrinterData_Ports.cpp ----
    BOOL IsSpoolerPort() override;
    BOOL IsPrintServer() override;
    BOOL DeletePhotoPrintingWizardCache() override;
    BOOL DoesComputerBelongToDomain() override;
    static BOOL GetActiveWindowProcessPath(WCHAR* szPath, DWORD cchPath);
    BOOL HasServerName();
    void AdjustBrowserColorMode(DEVMODEW* pDevMode, PD_MAIN* pMain, MD_BASE* pModel, const PRINTER_SETUP* pSetup);

    // ---- page geometry, system report, versions, small model questions: CPrinterData_Queries.cpp ----
    BOOL GetImageableSize(SIZE* pSize, DWORD dwLayout, const void* pUnused) override;
    BOOL GetPhysicalPageSize(SIZE* pSize, DWORD dwLayout) override;
    BOOL GetImageableOrigin(POINT* pOrigin, DWORD dwLayout) override;
    DWORD GetPrintOrientation(DWORD dwLayout) override;
    DRIVER_SYSTEM_INFO* GetSystemInfo() override;
    BOOL IsPrintedCoverSet() override;
    BOOL CheckOutputBinOption() override;
    BOOL IsWindowsVistaOrLater() override;
    BOOL IsWindows2003OrLater() override;
    BYTE IsWindows7OrLater() override;
    BYTE IsWindows8OrLater() override;
    BYTE IsWindows10OrLater() override;
    BYTE IsHighDPI() override;
    BYTE IsMediumDPI() override;
    DWORD GetScreenWidth() override;
    DWORD GetScreenHeight() override;
    DWORD GetWindowsVersionId() override;
    BOOL CheckPunchStapleModel() override;

private:
    // ---- helpers of the files above ----
    void DetectProgram();
    BYTE Bind(HANDLE hPrinter, const WCHAR* szPrinterName, DWORD dwPlatform, BYTE bAllAccess, BYTE bAllowSave, void* pAttached);
    BOOL FindDriverDirectory();
    BOOL FindClusterDriverDirectory();
    void FindServerPrinterName(const WCHAR* szServerName);
    BOOL EnsurePrinterHandle();   // opens the printer unless there is a handle
    DWORD TryAllRights() const;   // ERROR_SUCCESS: an administrator has them
    void NoteRights(bool bAdministrator);
    void UseMediaNames(bool bUse);
    BOOL ReadFlagOnce(const char* szValueName, std::optional<BOOL>& flag, bool bUnreadable);
    template<class Node>
    BOOL LoadList(CCursorList<Node>* pList);
    template<class Node>
    BOOL SaveList(CCursorList<Node>* pList);
    HANDLE GetWritableHandle();
    const std::u16string& FindPortOfConnection(const WCHAR* szPrinterName);
    std::optional<SpoolerPort> FindOwnPort();
    RegKey OpenPrinterDataKey(REGSAM samDesired) const;
    std::u16string GetLocalKeyName();
    BOOL EnsureModelData();
    void SetModel(const SharedModel& pModel);
    std::span<MD_RECORD* const> GetModelRecordsFrom(WORD wKind);   // the first of the kind and all behind it
    MD_RECORD* GetFirstModelRecord(WORD wKind);
    MD_RECORD* FindModelRecord(WORD wKind, DWORD dwIndex);
    MD_RECORD* FindPaperSizeRecord(DWORD dwIndex);
    WORD GetCurrentPDL();
    void SelectModelPaper(WORD wPaperID, PD_MAIN* pMain);
    SIZE GetFreePaperSize(DEVMODEW* pDevMode);
    SIZE SetDefaultPaperSize(DEVMODEW* pDevMode);
    MD_RECORD* UseModelPaper(DWORD dwIndex, WORD wPDL, std::unique_ptr<MD_PAPERSIZE>& pOwnPaper, PAPER_AREA* pArea);
    SIZE GetPaperExtent(DWORD dwIndex, bool bWhole, bool bLandscape);
    std::u16string GetDriverDataFile();
    char* ReadPrinterText(const char* szValueName, char* szText /*260*/);   // cut to fit
    std::optional<std::u16string> FindUniversalModelDataFile(std::u16string path, bool bMakeAnew);
    BOOL ForgetModel();
    bool IsNewerThanDatabases(const WCHAR* szModelFile);
    std::u16string GetModelListPath();
    std::vector<DWORD> AskInstalledOption(char* szAddress, std::initializer_list<const char*> oids);
    std::string MakeUniversalModelFile(const char* szModelName, const std::string& folder, LANGID language, bool bMakeAnew);

    LANGID GetTextLanguage() const;   // but some languages are the user's whatever the setup says
    HMODULE LoadResourceModule(const WCHAR* szPattern);
    BOOL LoadStringTables(LANGID wLanguage);
    LONG GetPartnerString(WORD* pwStringID, WCHAR* szText, LONG cchText, BYTE* pbTextForm);
    LONG GetEnglishString(WORD wStringID, WCHAR* szText, LONG cchText, BYTE* pbTextForm);
    bool IsToolKeyRenamed();
    void SetHelpFile(const WCHAR* szFileName);
    const MD_HELPFILE* FindHelpFile(WORD wLocale);

    // Bits of m_dwFlags.
    enum StateFlag : DWORD {
        FLAG_DEVMODE_CHANGED = 1 << 0,
        FLAG_CONTROL_SETS_LOADED = 1 << 1,
        FLAG_BLOCK_REPLACEMENT = 1 << 2,   // blocks of the current device mode may be appended and removed
        FLAG_NO_STRINGS = 1 << 3,          // the module with the texts could not be loaded
        FLAG_ALL_ACCESS = 1 << 4,
        FLAG_ALLOW_SAVE = 1 << 5,
        FLAG_READ_ONLY = 1 << 8,
    };

    struct GlobalFreer {
        void operator()(void* hMemory) const { GlobalFree(hMemory); }
    };
    struct CommonDataDeleter {
        void operator()(CPrinterCommonData* pCommonData) const;
    };
    using Bytes = std::vector<BYTE>;

    // ---- loading: CPrinterData_Loading.cpp ----
    enum class StoredSetup { NONE, FIRST, OLD, CURRENT };
    DEVMODEW* LoadSettings();   // all that isn't there yet; null without a device mode that can be used
    StoredSetup LoadPrinterSetup();
    BOOL CreateFirstSetup();   // stores it, too
    void KeepLoadedSetup(StoredSetup setup);
    void UsePrinterSetup(const PRINTER_SETUP& setup);   // as it is stored
    void TakeUserSettings();                            // what this user set in place of the printer's settings
    BOOL LoadDevMode();
    BOOL VerifyDevMode();
    BOOL LoadStoredDevMode();       // the user's default, else the printer's
    BOOL LoadAppProfileDevMode();   // FALSE when none is stored for this program

    // ---- CPrinterData_Blocks.cpp, CPrinterData_DevMode.cpp ----
    class CDevModeKeeper;
    DEVMODEW* GetDevModeWithWholeArea();   // the current one, enlarged when its private area is short
    void PrivateBlockAdded();              // to the current device mode
    BOOL ReplaceDevMode(const Bytes& devMode);
    BOOL ConvertIntoDefaultDevMode(Bytes& devMode);                             // the default takes over what can be kept
    static constexpr DWORD PRINTER_DEFAULT_LEVEL = 8, USER_DEFAULT_LEVEL = 9;   // of the spooler's information
    std::optional<Bytes> ReadDefaultDevMode(DWORD dwLevel);                     // empty when there is none; nothing: unreadable
    Bytes ReadPrinterDefaultDevMode();                                          // as the spooler has it now; empty when there is none
    void CorrectForModel(DEVMODEW* pDevMode);
    BOOL UpgradeDefaultDevMode(DWORD dwLevel);
    BOOL TakeDevMode(const Bytes& devMode);   // of today's layout, in place of the current one

    class CControlSetLoader;
    class CControlSetUse;
    struct HookCall {
        const void* pHook;
        CApiCtrlSetCollection* pControlSets;
        bool operator==(const HookCall&) const = default;
    };

    // While one lives, blocks of the current device mode may be appended and removed.
    class CBlockReplacement {
    public:
        explicit CBlockReplacement(CPrinterData& printerData)
            : m_dwFlags(printerData.m_dwFlags), m_bWasOpen(printerData.m_dwFlags & FLAG_BLOCK_REPLACEMENT) {
            m_dwFlags |= FLAG_BLOCK_REPLACEMENT;
        }
        ~CBlockReplacement() {
            if (!m_bWasOpen) m_dwFlags &= ~FLAG_BLOCK_REPLACEMENT;
        }
        CBlockReplacement(const CBlockReplacement&) = delete;
        CBlockReplacement& operator=(const CBlockReplacement&) = delete;

    private:
        DWORD& m_dwFlags;
        const bool m_bWasOpen;
    };

    // ---- merging: CPrinterData_Process.cpp ----
    void AdjustInput(DEVMODEW* pDevIn);   // to the model and the program, before it is merged
    void CopyInputPrivateData(DEVMODEW* pDevIn);
    void MergePrivateData(DEVMODEW* pDevIn, BYTE bPrivateCopy, bool bOutput);
    void CorrectMergedMain(DEVMODEW* pDevIn);
    void StartFromDefault(PD_MAIN& main);

    // ---- conversion: CPrinterData_Conversion.cpp ----
    void UseDefaultSettingOnce(DEVMODEW* pDevIn);
    void KeepPrivateBlocks(DEVMODEW* pSource, DEVMODEW* pTarget);
    void SavePdlPartOfSetup();   // CPrinterData_PdlSetting.cpp

    // ---- profiles: CPrinterData_Profiles.cpp, CPrinterData_DefaultProfiles.cpp, CPrinterData_AppProfiles.cpp ----
    std::u16string GetKeyNameUnder(HKEY hRoot);
    std::u16string GetSubKeyPath(HKEY hRoot, const char* szSubKey);   // of the printer data; "" is their own key
    std::u16string WidenText(const char* szText) const;
    bool IsProfileName(const char* szName) const;
    void ConvertProfiles(bool bPerUser, bool bAll, DEVMODEW* pDefault);
    BOOL StoreDefaultProfile(bool bPerUser, const Bytes& defaultDevMode);
    StoredValue ReadSetting(const char* szValueName, bool bPerUser);
    BOOL WriteSetting(const char* szValueName, const void* pData, DWORD cbData, bool bPerUser);
    bool AreAppProfilesPerUser();

    // ---- setup record: CPrinterData_PrinterSetup.cpp ----
    class CStoredSetupUse;
    // These two answer nothing when it can't be read.
    std::optional<DWORD> GetStoredSetupSize();
    std::optional<Bytes> ReadStoredSetup();   // as long as the stored one, at most a whole record; empty when there is none
    std::optional<MadeSetup> UpgradeSetup(const Bytes& stored);   // none without the model
    void UpgradePrinterSetupFields(PRINTER_SETUP* pSetup, DWORD dwOldVersion, const PRINTER_SETUP& defaults);
    std::optional<PRINTER_SETUP> ReadSetupNow();   // in today's layout, the default when none is stored; none when it can't be read
    bool IsLanguageChosen(const PRINTER_SETUP& former, const PRINTER_SETUP& setup);
    void StampSetup(const PRINTER_SETUP& former, PRINTER_SETUP& setup);
    BOOL StoreSetup(const PRINTER_SETUP& setup);
    bool LockByGuiPassword(PRINTER_SETUP& setup);   // false: was done before

    // ---- verification: CPrinterData_Verify.cpp ----
    std::vector<DWORD> GetModuleIDs();   // of the registered modules: main id in the high word, sub id in the low one
    void RemoveForeignBlocks(const std::vector<DWORD>& moduleIDs);
    void EnsureUpToDate();
    void TellDevModeChanged();

    // ---- the model's rules for dmTTOption: CPrinterData_TrueType.cpp ----
    static bool IsTrueTypeOptionAdjusted(DEVMODEW* pDevMode);
    static void SetTrueTypeOptionAdjusted(DEVMODEW* pDevMode);
    void AdjustUniversalTrueTypeOption(DEVMODEW* pDevMode);

    // ---- the printer ----
    HANDLE m_hPrinter = nullptr;      // given at set-up, or opened on demand
    PrinterHandle m_hOpenedPrinter;   // the one opened on demand: only that is this object's to close
    PrinterHandle m_hOwnPrinter;      // second handle, with full access
    DWORD m_dwFlags = 0;
    DWORD m_dwPlatform = 0;
    void* m_pAttachedObject = nullptr;
    LONG m_nIsClient = -1;        // -1 not known yet, 0 full access, 1 client
    LONG m_nRenderingMode = -1;   // -1 not known yet, 0 ordinary, 1 client-side, 2 server-side
    WCHAR m_szFullPrinterName[260] = {};
    WCHAR m_szFriendlyPrinterName[260] = {};
    WCHAR m_szServerPrinterName[260] = {};
    WCHAR m_szDriverDirectory[260] = {};
    WCHAR m_szDriverName[128] = {};
    char m_szTPHPortName[260] = {};
    struct {
        std::u16string printerName, portName;
    } m_KnownPort;               // the connection whose port was asked for last
    Bytes m_abPrinterInfo[10];   // the spooler's answers by level
    SharedDriverInfo m_pDriverInfo;
    DRIVER_INFO_1W m_DriverName{};

    // ---- cluster ----
    BYTE m_bClusterPrinter = 0;
    BYTE m_bClusterAccessDenied = 0;
    WCHAR m_szClusterDriverPath[260] = {};
    WCHAR m_szClusterResourceID[260] = {};
    WCHAR m_wszDriverCoreFilePath[260] = {};

    // ---- current device mode and copies ----
    std::unique_ptr<void, GlobalFreer> m_hDevMode;
    DEVMODEW* m_pDevmode = nullptr;   // in m_hDevMode
    DWORD m_nDevModeLoads = 0;        // another number: a module has dropped the former one
    Bytes m_abDevModeA;
    Bytes m_abDefaultDevMode;   // for GetDefaultSettingFromRegW
    Bytes m_abPrinterDevMode;   // for GetPrinterDevMode
    Bytes m_abBackupDevMode;
    BYTE m_bAppProfileDevMode = 0;
    DWORD m_dwAppProfile = 0;   // number of the profile that FindAppProfile found
    char m_szAppProfileName[32] = {};
    std::function<void()> m_tellOfProfile;   // none: nobody wants to know

    bool m_bLoadingSettings = false;
    bool m_bDevModeUnread = false;   // a stored default, or the modules that complete it, couldn't be read

    // ---- printer setup ----
    std::unique_ptr<PRINTER_SETUP> m_pPrinterSetup;        // in use: modules write into it
    std::unique_ptr<PRINTER_SETUP> m_pSavedPrinterSetup;   // as it was read: what differs was changed, and is stored
    BYTE m_bPrinterWideSettings = 0;
    bool m_bUserSettingsUnread = false;   // what lies over it lacks something
    bool m_bSetupUnread = false;          // it couldn't be loaded whole: one in use stands in for it, and is never stored
    bool m_bReadFailed = false;

    // ---- model ----
    std::unique_ptr<const LoadedModel> m_pModel;
    std::unique_ptr<MD_PAPERSIZE> m_pDestPaper, m_pSourcePaper;   // answered last
    WCHAR m_szModelDataFile[260] = {};
    WCHAR m_szUniversalModelName[260] = {};
    std::optional<BOOL> m_UniversalDriverInstalled, m_UniversalDriverOFF;   // read once
    std::string m_modelNameWithoutMaker;                                    // answered last
    BYTE m_bUniversalDriver = 0;
    BYTE m_bDeviceVerified = 0;

    // ---- modules ----
    COwnedPtrArray<CApiCtrlSetCollection> m_ControlSets;
    COwnedPtrArray<MODULE_REG_ENTRY> m_ModuleEntries;
    int m_nControlSetUsers = 0;             // nested operations that walk m_ControlSets; the outermost releases them
    std::vector<HookCall> m_RunningHooks;   // of these operations
    bool m_bKeepsControlSets = false;       // until this object goes
    bool m_bLoadingControlSets = false;     // or releasing; loading verifies the setup, which asks for the control sets again
    bool m_bUpToDate = false;               // or brought as near to it as this user can
    bool m_bUsesOldSettings = false;        // the default for everybody, as an older driver stored it
    BYTE m_bModuleFlag = 0;

    // ---- texts and user interface ----
    CResourceManager m_ResourceManager;
    HMODULE m_hResourceModule = nullptr;
    WORD m_wStringLanguage = 9;
    DWORD m_dwResourceLangID = 9;
    DWORD m_dwCodePage = 0;   // 0: texts are converted byte by byte
    WCHAR m_szHelpFile[260] = {};
    char m_szHelpFileA[260] = {};
    std::string m_encryptedJobPassword;
    SecretText<WCHAR, 260> m_szElementText;   // for GetUnscrambledElementText
    CApiUIManager* m_pUIManager = nullptr;
    BYTE m_bDocumentPropertiesMode = 0;
    MemoryDC m_hScreenDC;
    std::unique_ptr<DRIVER_SYSTEM_INFO> m_pSystemInfo;

    // ---- the program that prints ----
    WCHAR m_szAppPath[260] = {};
    WCHAR m_szSpecificAppPath[260] = {};
    BYTE m_bExcel = 0;

    // Last, so that they go first: they use the rest of the object.
    std::unique_ptr<CPrinterCommonData, CommonDataDeleter> m_pCommonData;
    std::unique_ptr<CApiDeviceFonts, ApiDelete> m_pDeviceFonts;
    std::unique_ptr<CModuleMgr, ApiDelete> m_pModuleMgr;
    HANDLE m_hModuleMgrPrinter = nullptr;   // the printer that the manager was made for
};

// The one place of this cast: in this module every CApiPrinterData is a CPrinterData.
inline CPrinterData* ToPrinterData(CApiPrinterData* pPrinterData) { return static_cast<CPrinterData*>(pPrinterData); }
