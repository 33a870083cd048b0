// The settings object of one printer, as module DLLs see it. The slot order is shared with modules built apart: add, drop or move nothing.
//
// What it answers stays its own: settings until they are replaced, records until another model is loaded, texts until the next call.
// Null, FALSE and 0 mean "there is none" or "not done". Who reads a value gives its buffer's size in *pcbData, and finds the value's there,
// also when it didn't fit. Texts without a size need MAX_PATH characters, those of GetPDLCommand what the model's commands take. But:
// - LoadControlSet: the caller deletes the control sets.
// - GetString: the length; below 1 when the text isn't translated: then the English one stands there, if there is one.
// - EncryptJobPassword: null when it can't be done; "" for a password that is too long.
// - GetPDLCommand: 0 not found, 1 a number, 2 a text.
// - IsTPHServerPort: 0 a device's port, 1 the server's, 2 no TCP port, 0xFFFFFFFF when that doesn't matter.
// - GetReassignedBin and GetTextCharCount: 0xFFFFFFFF where nothing is reassigned or counted.
#pragma once
#include "api/ApiForward.h"
#include "api/ModelRecords.h"
#include "api/ModuleRecords.h"
#include "api/PrinterSetup.h"
#include "api/PrivateBlocks.h"
#include "api/StoredNodes.h"
#include "platform/base.h"

// Answers a module's questions about one printer and changes its settings, through a table of 257
// virtual slots. Modules fetch settings, private blocks and model records by pointer, and write
// through the Put, Set and Save calls. The position in the table is what ties both sides together:
// slot 256 lies 1024 bytes into it on 32-bit Windows and 2048 on 64-bit. CCursorList is just named
// here, as only pointers to it pass through; whoever opens a list needs its definition.
template<class Node>
class CCursorList;
// Just named, since GetSystemInfo returns a pointer; reading its fields takes the full definition.
struct DRIVER_SYSTEM_INFO;

// No method is const, so even a reader needs a non-const pointer. Keep the names of the virtual
// methods distinct: the Visual C++ compiler puts overloads of one name next to each other in the
// table, so a second GetString would move slots even if it were declared last.
class CApiPrinterData {
public:
    // Not virtual, so it takes no slot and can stand before slot 0. It is compiled into the caller
    // and goes through slot 69. The const result makes the compiler refuse a change that
    // GetPrinterSetup would let through.
    const PRINTER_SETUP* ViewPrinterSetup() { return GetPrinterSetup(); }   // for all who only read

    // An ordinary virtual call in the first slot. The real destructor is protected and has no
    // slot, so delete on this type doesn't compile outside.
    virtual void* ScalarDeletingDestructor(unsigned nFlags) = 0;                                                                     // 0
    virtual BOOL IsReadOnly() = 0;                                                                                                   // 1
    virtual BOOL IsSaveAllowed() = 0;                                                                                                // 2
    virtual const WCHAR* GetHelpFile() = 0;                                                                                          // 3
    virtual const WCHAR* GetDriverDirectory() = 0;                                                                                   // 4
    virtual BOOL BuildHelpFilePath(WORD wLanguageID) = 0;                                                                            // 5
    virtual const WCHAR* GetDriverName() = 0;                                                                                        // 6
    virtual HANDLE GetPrinterHandle() = 0;                                                                                           // 7
    virtual const WCHAR* GetFullPrinterName() = 0;                                                                                   // 8
    virtual const WCHAR* GetFriendlyPrinterName() = 0;                                                                               // 9
    virtual const WCHAR* GetServerPrinterName() = 0;                                                                                 // 10
    virtual DWORD GetPlatform() = 0;                                                                                                 // 11
    // The A and W settings are two structures, not two views of one. In Windows DEVMODEW has 220
    // bytes and DEVMODEA 156, since the two names of 32 characters each take 128 bytes in one and
    // 64 in the other. The fields behind the first name lie at different offsets, so never cast
    // one to the other.
    virtual DEVMODEW* GetDevModeW() = 0;                                                                                             // 12
    virtual DEVMODEA* GetDevModeA() = 0;                                                                                             // 13
    // A DEVMODE goes on after its public part: dmSize tells where the driver's data begins and
    // dmDriverExtra how long it is. With 220 and 1000 the whole takes 1220 bytes, so
    // sizeof(DEVMODEW) is too little for a copy.
    virtual DWORD GetDevModeSizeW() = 0;                                                                                             // 14
    virtual DWORD GetDevModeSizeA() = 0;                                                                                             // 15
    // Works on the DEVMODE that is passed, while GetPrivateBlock takes none. Main and sub ID
    // together name the block. The result is a plain PD_HEADER, so check it for null before
    // casting it to the type that belongs to those IDs.
    virtual PD_HEADER* GetPrivateBlockFromDevMode(DEVMODEW* pDevMode, WORD wMainID, WORD wSubID) = 0;                                // 16
    virtual PD_HEADER* GetPrivateBlock(WORD wMainID, WORD wSubID) = 0;                                                               // 17
    // No size is passed with pBlock, so its header has to describe the block before the call, and
    // the data has to follow it in one piece. The target DEVMODE is named here; AppendPrivateBlock
    // has no argument for it.
    virtual BOOL PutPrivateBlock(const PD_HEADER* pBlock, DEVMODEW* pDevMode) = 0;                                                   // 18
    virtual BOOL AppendPrivateBlock(const PD_HEADER* pBlock) = 0;                                                                    // 19
    // Look at the pointer before the text: null and an empty text are different answers, and
    // neither is an encrypted password. Copy a good result at once, since the next call may
    // overwrite it.
    virtual const char* EncryptJobPassword(const char* szPassword) = 0;                                                              // 20
    virtual DWORD GetRenderingMode() = 0;                                                                                            // 21
    // A record is named by its kind and a position within that kind, so take the bound from
    // GetModelRecordCount with the same wKind. The count is a DWORD but the index a WORD.
    virtual MD_RECORD* GetModelRecord(WORD wKind, WORD wIndex) = 0;                                                                  // 22
    virtual DWORD GetModelRecordCount(WORD wKind) = 0;                                                                               // 23
    // Fetch pointers to private blocks again after a block was put, appended or removed; an old
    // one may no longer lead to the block it was asked for.
    virtual BOOL RemovePrivateBlock(WORD wMainID, WORD wSubID) = 0;                                                                  // 24
    virtual BOOL SavePdlSetting(BYTE bUnused) = 0;                                                                                   // 25
    virtual BOOL SavePrinterSetup() = 0;                                                                                             // 26
    // DevModeChanged and MarkDevModeChanged are two calls of the same shape, so the compiler
    // doesn't notice a mix-up. Neither reports anything; IsDevModeChanged is the one that answers.
    virtual void DevModeChanged() = 0;                                                                                               // 27
    virtual void MarkDevModeChanged() = 0;                                                                                           // 28
    virtual BOOL IsDevModeChanged() = 0;                                                                                             // 29
    // Returns no handle, just whether it worked: the object keeps track of what it opened, which
    // is why CloseLocalPrinter takes no argument either.
    virtual BOOL OpenLocalPrinter() = 0;                                                                                             // 30
    virtual void SetPrinterHandle(HANDLE hPrinter) = 0;                                                                              // 31
    virtual void CloseLocalPrinter() = 0;                                                                                            // 32
    // The DEVMODE belongs to the object, as does the one from GetPrinterDevMode. Don't free it,
    // and copy what has to outlast the next replacement.
    virtual DEVMODEW* GetDefaultSettingFromRegW() = 0;                                                                               // 33
    virtual DEVMODEW* GetPrinterDevMode() = 0;                                                                                       // 34
    virtual PD_HEADER* FindPrivateBlockA(DEVMODEA* pDevMode, WORD wMainID, WORD wSubID) = 0;                                         // 35
    virtual PD_HEADER* FindPrivateBlockW(DEVMODEW* pDevMode, WORD wMainID, WORD wSubID) = 0;                                         // 36
    // One DWORD carries the size both ways. With *pcbData at 4 and a value of 10 bytes the call
    // fails but leaves 10 there, so get a buffer of 10 and call again. Set *pcbData afresh before
    // each call, since the last one overwrote it.
    virtual BOOL GetPrinterRegData(const char* szValueName, void* pData, DWORD* pcbData) = 0;                                        // 37
    // The type stands before the data here, but after it in SetUserReg. cbData counts bytes, and a
    // registry text includes its final zero: "abc" as REG_SZ takes 4.
    virtual BOOL SetPrinterRegData(const char* szValueName, DWORD dwType, const void* pData, DWORD cbData) = 0;                      // 38
    virtual BOOL GetLocalPrinterRegData(const char* szValueName, void* pData, DWORD* pcbData) = 0;                                   // 39
    virtual BOOL SetLocalPrinterRegData(const char* szValueName, DWORD dwType, const void* pData, DWORD cbData, BYTE bCreate) = 0;   // 40
    // Deletes whatever hRoot and szSubKey name together, unlike DeleteUserPrinterKey, which takes
    // no name. Nothing in the arguments ties the key to this printer, so both have to be right.
    virtual BOOL DeleteKey(HKEY hRoot, const char* szSubKey) = 0;                                                                    // 41
    virtual BOOL DeleteUserPrinterKey() = 0;                                                                                         // 42
    // Taking out the two reserved slots would move SetPrinterInfo from 45 to 43 and everything
    // behind it by two.
    virtual DWORD ReservedSlot43() { return 0; }                                                                                     // 43
    virtual DWORD ReservedSlot44() { return 0; }                                                                                     // 44
    // pInfo has no type: dwLevel tells which structure it points to, and the compiler can't notice
    // a pair that doesn't fit. The answer is a BYTE, while that of GetPrinterInfo is a BOOL.
    virtual BYTE SetPrinterInfo(DWORD dwLevel, void* pInfo, DWORD dwCommand) = 0;                                                    // 45
    virtual BOOL SetPrinterSubKeyData(HKEY hRoot, const char* szSubKey, const char* szValueName, DWORD dwType, const void* pData,
                                      DWORD cbData, BYTE bCreate) = 0;   // 46
    // dwUnused stands where the writer above has dwType, and bUnused where it has bCreate. Both
    // still have to be passed: on 32-bit x86 a member function clears its own arguments off the
    // stack, so one argument less would leave the stack unbalanced.
    virtual BOOL GetPrinterSubKeyData(HKEY hRoot, const char* szSubKey, const char* szValueName, DWORD dwUnused, void* pData,
                                      DWORD* pcbData, BYTE bUnused) = 0;                          // 47
    // The root, the profile name and bPrefixed find the key together. Hand them on as one set: the
    // same name with another bPrefixed may mean another key.
    virtual BOOL DeleteProfileData(HKEY hRoot, const char* szProfile, BYTE bPrefixed) = 0;        // 48
    virtual BOOL CopyPrinterDataToSubKey(HKEY hRoot, const char* szTarget, BYTE bPrefixed) = 0;   // 49
    virtual BOOL CopyProfileToSubKey(HKEY hRoot, const char* szProfile, BYTE bPrefixed) = 0;      // 50
    virtual BOOL ExportProfileToFile(HKEY hRoot, const char* szSubKey, DWORD dwNumber, const char* szText, const char* szFileName,
                                     BYTE bUnused) = 0;                                                                        // 51
    // The last byte is declared unused here, but in RestoreProfileDevMode the argument in its
    // place is bPrefixed. The two calls have the same types, so mind the difference when one is
    // written after the other.
    virtual BOOL CopyDevModeToProfileData(HKEY hRoot, const char* szProfile, BYTE bUnused) = 0;                                // 52
    virtual BOOL RestoreProfileDevMode(HKEY hRoot, const char* szProfile, BYTE bPrefixed) = 0;                                 // 53
    virtual BYTE IsThisClient() = 0;                                                                                           // 54
    virtual BOOL ProfileSaveDefaultDevMode(DWORD dwMode) = 0;                                                                  // 55
    // pBuffer comes without size or type, so the compiler checks nothing. It has to hold a
    // DEVMODEA together with the driver data behind it; the W form needs room for the larger
    // DEVMODEW.
    virtual BOOL GetProfileDevModeA(void* pBuffer) = 0;                                                                        // 56
    virtual BOOL GetProfileDevModeW(void* pBuffer) = 0;                                                                        // 57
    virtual BOOL SetProfileDevModeA(DEVMODEA* pDevMode) = 0;                                                                   // 58
    virtual BOOL SetProfileDevModeW(DEVMODEW* pDevMode) = 0;                                                                   // 59
    // MODULE_REG_ENTRY lies in the caller's memory and is filled by the other side, so its layout
    // has to agree between driver and module just like the slot order.
    virtual BOOL GetModuleRegistryEntry(const char* szValueName, MODULE_REG_ENTRY* pEntry) = 0;                                // 60
    virtual BOOL SetModuleRegistryEntry(const char* szValueName, const MODULE_REG_ENTRY* pEntry) = 0;                          // 61
    virtual BOOL AddModuleEntry(const MODULE_REG_ENTRY* pEntry) = 0;                                                           // 62
    virtual BOOL FileExists(const WCHAR* szFileName, const WCHAR* szDirectory) = 0;                                            // 63
    virtual BOOL IsModuleRegisteredW(const WCHAR* szFileName) = 0;                                                             // 64
    virtual BOOL IsModuleRegistered(const char* szFileName) = 0;                                                               // 65
    // Here the size goes in by value and the size needed comes out in *pcbNeeded, whereas the
    // registry calls use one DWORD for both. The printer records of Windows point to texts that
    // lie behind them in the same buffer, so go by *pcbNeeded and not by sizeof.
    virtual BOOL GetPrinterInfo(DWORD dwLevel, void* pInfo, DWORD cbInfo, DWORD* pcbNeeded) = 0;                               // 66
    virtual BOOL GetDriverInfo(DWORD dwLevel, void* pInfo, DWORD cbInfo, DWORD* pcbNeeded) = 0;                                // 67
    virtual void* GetAttachedObject() = 0;                                                                                     // 68
    // The pointer isn't const and leads to the object's own setup: a write is seen by all who read
    // it later. GetSavedPrinterSetup is a separate call, so don't mix up the two pointers when
    // comparing.
    virtual PRINTER_SETUP* GetPrinterSetup() = 0;                                                                              // 69
    virtual PRINTER_SETUP* GetSavedPrinterSetup() = 0;                                                                         // 70
    virtual BOOL VerifyPrivateDevModeData() = 0;                                                                               // 71
    // This call and the next three take dwLayout. Pass the same value to all of them, or size,
    // origin and orientation would describe different pages. After FALSE don't use what is in the
    // SIZE or POINT.
    virtual BOOL GetImageableSize(SIZE* pSize, DWORD dwLayout, const void* pUnused) = 0;                                       // 72
    virtual BOOL GetPhysicalPageSize(SIZE* pSize, DWORD dwLayout) = 0;                                                         // 73
    virtual BOOL GetImageableOrigin(POINT* pOrigin, DWORD dwLayout) = 0;                                                       // 74
    virtual DWORD GetPrintOrientation(DWORD dwLayout) = 0;                                                                     // 75
    virtual PD_MAIN* GetMainPrivateDataFromDevMode(DEVMODEW* pDevMode) = 0;                                                    // 76
    virtual PD_MAIN* GetMainPrivateData() = 0;                                                                                 // 77
    virtual MD_BASE* GetModelHeader() = 0;                                                                                     // 78
    // The current records depend on the settings. Their memory lasts until another model is
    // loaded, but after a change of settings an old pointer may no longer be the current record,
    // so ask again.
    virtual MD_RECORD* GetDestMediaSize() = 0;                                                                                 // 79
    virtual MD_RECORD* GetSourceMediaSize() = 0;                                                                               // 80
    virtual MD_RECORD* GetCurrentMediaTypeRecord() = 0;                                                                        // 81
    virtual MD_RECORD* FindMediaTypeRecord(WORD wMediaTypeID) = 0;                                                             // 82
    virtual MD_RECORD* GetCurrentPaperSourceRecord() = 0;                                                                      // 83
    // The answer is a DWORD so that 0xFFFFFFFF can't be mistaken for a bin: a WORD ID goes up to
    // 65535. Compare before narrowing, since cut to a WORD it would become 0xFFFF and look like an
    // ID.
    virtual DWORD GetReassignedBin(WORD wBinID) = 0;                                                                           // 84
    virtual MD_RECORD* GetCurrentOutputBinRecord() = 0;                                                                        // 85
    virtual MD_RECORD* GetCurrentResolutionRecord() = 0;                                                                       // 86
    virtual MD_RECORD* GetMemoryRecord() = 0;                                                                                  // 87
    virtual MD_RECORD* GetRAMDiskRecord() = 0;                                                                                 // 88
    virtual MD_RECORD* GetCommandOrderRecord() = 0;                                                                            // 89
    // The font object stays with the settings object, so leave its deleting slot alone. Check for
    // null before asking for the font count.
    virtual CApiDeviceFonts* GetDeviceFonts() = 0;                                                                             // 90
    // The kind of answer isn't known before the call, so pass both pdwNumber and szText and then
    // read the one that the result names. After 0 neither counts.
    virtual DWORD GetPDLCommand(WORD wPDLID, WORD wTypeID, LONG lCommandID, DWORD* pdwNumber, char* szText) = 0;               // 91
    // GetString has no argument for the language, so the choice is kept in the object and counts
    // for all who use it. To switch for a moment, note GetStringLanguage first and select it again
    // afterwards. Windows language IDs fit a WORD: 0x0409 is primary language 9 with sublanguage
    // 0x0409 >> 10 = 1.
    virtual BOOL SelectStringLanguage(WORD wLanguageID) = 0;                                                                   // 92
    virtual WORD GetStringLanguage() = 0;                                                                                      // 93
    virtual WORD GetUILanguage() = 0;                                                                                          // 94
    // cchText counts characters: for WCHAR szText[64] pass 64, not 128. Test the result with > 0:
    // a plain truth test would take a negative one for success. A result of 0 or less doesn't mean
    // an empty buffer either.
    virtual LONG GetString(WORD wStringID, WCHAR* szText, DWORD cchText, BYTE* pbTextForm, BYTE bEnglish, BYTE bUnused) = 0;   // 95
    virtual void SetUIManager(CApiUIManager* pUIManager) = 0;                                                                  // 96
    virtual CApiUIManager* GetUIManager() = 0;                                                                                 // 97
    virtual PD_HEADER* FindPrivateSubBlock(DEVMODEW* pDevMode, WORD wMainID, WORD wSubID) = 0;                                 // 98
    virtual PD_HEADER* FindPrivateBlock(DEVMODEW* pDevMode, WORD wMainID) = 0;                                                 // 99
    virtual DRIVER_SYSTEM_INFO* GetSystemInfo() = 0;                                                                           // 100
    // The caller doesn't get ownership in spite of the Create: leave the DEVMODE to the object.
    virtual DEVMODEW* CreateDefaultDevMode() = 0;                                                                              // 101
    // Pointers from GetDevModeW, and those to private blocks inside that DEVMODE, must not be used
    // after this; fetch them again. The A form has its own call, so freeing one doesn't stand for
    // both.
    virtual void FreeDevModeW() = 0;                                                                                           // 102
    virtual void FreeDevModeA() = 0;                                                                                           // 103
    virtual WORD GetDefaultPDL(BYTE* pbEntryNumber) = 0;                                                                       // 104
    // szName isn't const, so the name may be rewritten in place. Pass a writable copy, never a
    // literal or the const text from GetFullPrinterName.
    virtual WCHAR* ConvertPrinterNameToRegPrinterNameW(WCHAR* szName) = 0;                                                     // 105
    virtual char* ConvertPrinterNameToRegPrinterNameA(char* szName) = 0;                                                       // 106
    virtual WCHAR* ConvertMultiByteToWide(WCHAR* szDest, const char* szSource, DWORD dwCodePage) = 0;                          // 107
    virtual char* CopyStringAA(char* szDest, DWORD cchDest, const char* szSource) = 0;                                         // 108
    virtual WCHAR* CopyStringWW(WCHAR* szDest, DWORD cchDest, const WCHAR* szSource) = 0;                                      // 109
    // The first letter is the destination, the second the source: AW makes char from WCHAR. A text
    // can grow on the way: in a double-byte code page 10 WCHARs may need 20 bytes, and 21 with the
    // final zero.
    virtual char* CopyStringAW(char* szDest, DWORD cchDest, const WCHAR* szSource, BYTE bForce) = 0;                           // 110
    virtual WCHAR* CopyStringWA(WCHAR* szDest, DWORD cchDest, const char* szSource, BYTE bForce) = 0;                          // 111
    // These copies have no size argument and count on MAX_PATH characters in szDest, 260 bytes for
    // char and 520 for WCHAR. For a smaller buffer take the calls above with cchDest.
    virtual char* StringCopyA(char* szDest, const char* szSource) = 0;                                                         // 112
    virtual WCHAR* StringCopyW(WCHAR* szDest, const WCHAR* szSource) = 0;                                                      // 113
    virtual WCHAR* CopyStringNoSizeWA(WCHAR* szDest, const char* szSource, BYTE bForce) = 0;                                   // 114
    virtual char* CopyStringNoSizeAW(char* szDest, const WCHAR* szSource, BYTE bForce) = 0;                                    // 115
    virtual BOOL IsVidadIdadPort() = 0;                                                                                        // 116
    // The data comes before the type, and type and size stand side by side as two DWORDs, so
    // swapping them still compiles. For REG_DWORD, type 4 with 4 bytes, nothing would show;
    // REG_BINARY, type 3, with 10 bytes would become type 10 with 3 bytes.
    virtual BOOL SetUserReg(const char* szValueName, const void* pData, DWORD dwType, DWORD cbData) = 0;                       // 117
    virtual BOOL GetUserReg(const char* szValueName, void* pData, DWORD* pcbData) = 0;                                         // 118
    virtual DWORD GetCodePage() = 0;                                                                                           // 119
    virtual DWORD GetPDLIndex(WORD wPDLID) = 0;                                                                                // 120
    // A whole record is passed, so begin with a copy of the present setup and change the fields in
    // that; one filled in part would lose the rest. Saving is a call of its own, SavePrinterSetup.
    virtual BOOL SetPrinterSetup(const PRINTER_SETUP* pSetup) = 0;                                                             // 121
    // End the collection with its ScalarDeletingDestructor, as delete doesn't compile on that
    // type. Do it before the module's DLL is unloaded: the object's table and code lie in that
    // DLL.
    virtual CApiCtrlSetCollection* LoadControlSet(PFN_GETCLASS pfnGetClass, const char* szClassName) = 0;                      // 122
    virtual HMODULE GetResourceModule() = 0;                                                                                   // 123
    virtual BOOL IsPrintedCoverSet() = 0;                                                                                      // 124
    virtual BOOL CheckOutputBinOption() = 0;                                                                                   // 125
    virtual BYTE IsClusterPrinter() = 0;                                                                                       // 126
    virtual const WCHAR* GetClusterResourceID() = 0;                                                                           // 127
    virtual HANDLE GetOwnHandle() = 0;                                                                                         // 128
    // Has the argument order of SetPrinterRegData, type before data, with a printer handle added
    // at the end.
    virtual BOOL SetPrinterReg(const char* szValueName, DWORD dwType, const void* pData, DWORD cbData, HANDLE hPrinter) = 0;   // 129
    // Switches a mode that stays in the object. Who needs it for one step should note
    // IsPrinterWideSettings first and put that back, or later calls run in the wrong mode.
    virtual void SetPrinterWideSettings(BYTE bOn) = 0;                                                                         // 130
    virtual BYTE IsPrinterWideSettings() = 0;                                                                                  // 131
    virtual BOOL HasUserReg(const void* pNotNull) = 0;                                                                         // 132
    virtual BOOL DeleteUserReg(const char* szValueName) = 0;                                                                   // 133
    virtual WORD GetSystemDefaultLanguage() = 0;                                                                               // 134
    virtual DWORD GetPrivateBlocksSize(DEVMODEW* pDevMode) = 0;                                                                // 135
    virtual BOOL CreateScreenDC() = 0;                                                                                         // 136
    virtual DWORD GetResourceLangID() = 0;                                                                                     // 137
    // Local, on the network and connection are three questions with a slot each, 138, 144 and 149.
    // Ask the one that is meant; don't take one for the opposite of another.
    virtual BOOL IsPrinterLocal() = 0;                                                                                         // 138
    virtual void SetUniversalDriver(BYTE bOn) = 0;                                                                             // 139
    virtual BYTE IsUniversalDriver() = 0;                                                                                      // 140
    virtual BOOL UpdateUniversalModelDataFile(const char* szModelName) = 0;                                                    // 141
    virtual BOOL GetUniversalDriverInstalled() = 0;                                                                            // 142
    virtual BOOL SetUniversalDriverInstalled(BOOL bOn) = 0;                                                                    // 143
    virtual BOOL IsPrinterOnNetwork() = 0;                                                                                     // 144
    virtual BYTE IsDocumentPropertiesMode() = 0;                                                                               // 145
    virtual void SetDocumentPropertiesMode(BYTE bOn) = 0;                                                                      // 146
    virtual void SetModuleFlag(BYTE bFlag) = 0;                                                                                // 147
    virtual BYTE GetModuleFlag() = 0;                                                                                          // 148
    virtual BOOL IsPrinterConnection() = 0;                                                                                    // 149
    virtual void SetUniversalLastKnownPrinterName(const char* szName) = 0;                                                     // 150
    virtual void SetUniversalLastKnownPrinterPort(const char* szPort) = 0;                                                     // 151
    // The caller's buffer needs 260 bytes. A char pointer comes back as well: test it for null
    // before reading the buffer.
    virtual char* GetUniversalLastKnownPrinterName(char* szName) = 0;                                                          // 152
    virtual char* GetUniversalLastKnownPrinterPort(char* szPort) = 0;                                                          // 153
    virtual BOOL GetUniversalCalledOnceByApp() = 0;                                                                            // 154
    virtual void SetUniversalCalledOnceByApp(BOOL bOn) = 0;                                                                    // 155
    virtual BOOL GetUniversalCalledOnceByPrintProp() = 0;                                                                      // 156
    virtual void SetUniversalCalledOnceByPrintProp(BOOL bOn) = 0;                                                              // 157
    virtual void SetUniversalDeviceConfigOnce(BOOL bOn) = 0;                                                                   // 158
    virtual BOOL GetUniversalDeviceConfigOnce() = 0;                                                                           // 159
    virtual BOOL IsUpdOptionsPromptEnabled() = 0;                                                                              // 160
    // The setter takes a DWORD, but the getter gives a BOOL, and its FALSE also stands for "there
    // is none". A stored 0 and no value look the same, so let nothing depend on the difference.
    // The same goes for the pairs of this form below.
    virtual BOOL SetUniversalDriverColorMode(DWORD dwValue) = 0;                                                               // 161
    virtual BOOL GetUniversalDriverColorMode() = 0;                                                                            // 162
    virtual BOOL SetUniversalVelmoraDevice(DWORD dwValue) = 0;                                                                 // 163
    virtual BOOL GetUniversalVelmoraDevice() = 0;                                                                              // 164
    // The Detect calls take an address, while the Detected getters further down take none: asking
    // a device and reading a noted answer are separate steps. szAddress isn't const, so pass
    // writable text.
    virtual BOOL DetectDuplexer(char* szAddress) = 0;                                                                          // 165
    virtual BOOL DetectHardDisk(char* szAddress) = 0;                                                                          // 166
    virtual BOOL DetectRAMDisk(char* szAddress) = 0;                                                                           // 167
    virtual BOOL SetUniversalDuplexerDetected(DWORD dwValue) = 0;                                                              // 168
    virtual BOOL GetUniversalDuplexerDetected() = 0;                                                                           // 169
    virtual BOOL SetUniversalHardDiskDetected(DWORD dwValue) = 0;                                                              // 170
    virtual BOOL GetUniversalHardDiskDetected() = 0;                                                                           // 171
    virtual BOOL SetUniversalRAMDiskDetected(DWORD dwValue) = 0;                                                               // 172
    virtual BOOL GetUniversalRAMDiskDetected() = 0;                                                                            // 173
    virtual BOOL IsUniversalMDXFile() = 0;                                                                                     // 174
    virtual BOOL GetUniversalDriverOFF() = 0;                                                                                  // 175
    virtual BOOL IsIPv4Address(const char* szText) = 0;                                                                        // 176
    virtual char* GetUniversalModelName(char* szModelName) = 0;                                                                // 177
    // Answers with a BOOL, but the calls for Windows 7, 8 and 10 further down with a BYTE. Keep
    // each width: a caller built for BOOL reads the whole register, of which a BYTE function sets
    // just the lowest 8 bits.
    virtual BOOL IsWindowsVistaOrLater() = 0;                                                                                  // 178
    virtual BOOL IsWindows2003OrLater() = 0;                                                                                   // 179
    virtual const char* GetModelMakerPrefix(const char* szModelName) = 0;                                                      // 180
    virtual const char* GetModelNameWithoutMaker(const char* szFullName) = 0;                                                  // 181
    virtual BOOL SetUniversalOEMID(DWORD dwOEMID) = 0;                                                                         // 182
    virtual DWORD GetUniversalOEMID() = 0;                                                                                     // 183
    virtual BOOL SetDefaultUniversalMDXFile() = 0;                                                                             // 184
    virtual const WCHAR* GetCurrentUniversalModelName() = 0;                                                                   // 185
    virtual BYTE IsAppProfileDevModeUsed() = 0;                                                                                // 186
    virtual BOOL SetPrinterNameToUserReg(const char* szKeyPath, const char* szValueName) = 0;                                  // 187
    // Making the backup and fetching it are two calls. Check GetBackupDevMode for null before
    // restoring from it, and don't free what it gives.
    virtual DWORD BackupDevMode() = 0;                                                                                         // 188
    virtual DEVMODEW* GetBackupDevMode() = 0;                                                                                  // 189
    virtual BOOL SetUniversalSupportedDevice(DWORD dwValue) = 0;                                                               // 190
    virtual BOOL GetUniversalSupportedDevice() = 0;                                                                            // 191
    // The policy calls get their DEVMODE as an argument and return nothing. To work on the present
    // settings pass the pointer from GetDevModeW; to learn what was changed, compare with a copy
    // made before.
    virtual void SetPolicies(DEVMODEW* pDevMode) = 0;                                                                          // 192
    virtual void UpdatePolicies(DEVMODEW* pDevMode) = 0;                                                                       // 193
    virtual void SavePrinterSetupPDLToPrivateData() = 0;                                                                       // 194
    virtual BOOL OverwritePrinterSetupPDL(const PD_PDLSETTING* pBlock) = 0;                                                    // 195
    virtual void SetTabInsertBlock(const void* pData, DWORD cbData) = 0;                                                       // 196
    // Source comes first and target second, the reverse of the string copies. Neither DEVMODEW is
    // const, so swapped arguments compile and would overwrite the settings that were meant to be
    // read. There is no sub ID here, just the main one.
    virtual void CopyPrivateBlock(DEVMODEW* pSource, DEVMODEW* pTarget, WORD wMainID) = 0;                                     // 197
    virtual void SetMonoPolicy(DEVMODEW* pDevMode) = 0;                                                                        // 198
    virtual void SetPrintSizePolicy(DEVMODEW* pDevMode) = 0;                                                                   // 199
    virtual void SetNupPolicy(DEVMODEW* pDevMode) = 0;                                                                         // 200
    virtual void SetTonerlitePolicy(DEVMODEW* pDevMode) = 0;                                                                   // 201
    virtual void SetDuplexPolicy(DEVMODEW* pDevMode) = 0;                                                                      // 202
    virtual void SetCarbonCopyPolicy(DEVMODEW* pDevMode) = 0;                                                                  // 203
    virtual BOOL IsSpoolerPort() = 0;                                                                                          // 204
    virtual void SetJobStoragePolicy(DEVMODEW* pDevMode) = 0;                                                                  // 205
    virtual BOOL IsTPHPort() = 0;                                                                                              // 206
    virtual BOOL IsGenericDriver() = 0;                                                                                        // 207
    virtual BOOL IsTonerliteAvailable(DEVMODEW* pDevMode) = 0;                                                                 // 208
    virtual BOOL IsPrintServer() = 0;                                                                                          // 209
    virtual BOOL GetScrambledRegData(const char* szValueName, char* szText) = 0;                                               // 210
    // This reader is told the room in characters, whereas GetScrambledRegData just above has no
    // size and needs the full MAX_PATH.
    virtual BOOL GetMediaTypeString(WORD wStringID, WCHAR* szText, DWORD cchText) = 0;                                         // 211
    virtual BYTE IsWindows7OrLater() = 0;                                                                                      // 212
    // The manager has a deleting slot, but it stays with this object: use it and don't end it.
    virtual CApiModuleMgr* GetModuleMgr() = 0;                                                                                 // 213
    virtual BYTE IsWindows8OrLater() = 0;                                                                                      // 214
    virtual BYTE IsWindows10OrLater() = 0;                                                                                     // 215
    virtual BYTE IsHighDPI() = 0;                                                                                              // 216
    virtual BYTE IsMediumDPI() = 0;                                                                                            // 217
    virtual DWORD GetScreenWidth() = 0;                                                                                        // 218
    virtual DWORD GetScreenHeight() = 0;                                                                                       // 219
    virtual void UpdateCustomMediaName(BYTE bCopy, BYTE bDefaultUser) = 0;                                                     // 220
    // Each node type has its own Load and Save, so a wrong list doesn't compile. Both sides work
    // on the caller's list object, so CCursorList and the nodes need the same layout in driver and
    // module. After a FALSE from Load don't save that list: it could replace stored entries by an
    // incomplete set.
    virtual BOOL LoadJobAccountingIDListFromReg(CCursorList<JobAccountingIDNode>* pList) = 0;                                  // 221
    virtual BOOL SaveJobAccountingIDListToReg(CCursorList<JobAccountingIDNode>* pList) = 0;                                    // 222
    virtual BOOL LoadUserLoginListFromReg(CCursorList<UserLoginNode>* pList) = 0;                                              // 223
    virtual BOOL SaveUserLoginListToReg(CCursorList<UserLoginNode>* pList) = 0;                                                // 224
    virtual BOOL LoadPrivatePrintListFromReg(CCursorList<PrivatePrintNode>* pList) = 0;                                        // 225
    virtual BOOL SavePrivatePrintListToReg(CCursorList<PrivatePrintNode>* pList) = 0;                                          // 226
    virtual BOOL LoadJobEmailListFromReg(CCursorList<JobEmailNode>* pList) = 0;                                                // 227
    virtual BOOL SaveJobEmailListToReg(CCursorList<JobEmailNode>* pList) = 0;                                                  // 228
    virtual BOOL LoadJobStorageListFromReg(CCursorList<JobStorageNode>* pList) = 0;                                            // 229
    virtual BOOL SaveJobStorageListToReg(CCursorList<JobStorageNode>* pList) = 0;                                              // 230
    virtual BOOL LoadUserBoxListFromReg(CCursorList<UserBoxNode>* pList) = 0;                                                  // 231
    virtual BOOL SaveUserBoxListToReg(CCursorList<UserBoxNode>* pList) = 0;                                                    // 232
    virtual BOOL DeletePhotoPrintingWizardCache() = 0;                                                                         // 233
    virtual DWORD GetWindowsVersionId() = 0;                                                                                   // 234
    // Takes source and target in the same order as CopyPrivateBlock, but reports whether it
    // worked: after FALSE don't go on with pTarget.
    virtual BOOL ConvertPrivateData(DEVMODEW* pSource, DEVMODEW* pTarget) = 0;                                                 // 235
    // Returns the record itself where GetPrinterInfo fills a buffer, so there is no size to work
    // out and nothing to free. dwLevel decides which structure the pointer may be cast to.
    virtual void* GetPrinterInfoW(DWORD dwLevel) = 0;                                                                          // 236
    virtual BOOL DoesComputerBelongToDomain() = 0;                                                                             // 237
    virtual BOOL DeletePrinterRegData(const char* szValueName) = 0;                                                            // 238
    // Not a yes or no in spite of the name: a plain truth test would hold for 1, 2 and 0xFFFFFFFF
    // alike. Compare with the value that is meant.
    virtual DWORD IsTPHServerPort() = 0;                                                                                       // 239
    // Number and password come out through two pointers and count just after TRUE. The password's
    // buffer needs MAX_PATH characters, however short the password may be.
    virtual BOOL GetCustomBoxInfo(const char* szValueName, DWORD* pdwBoxNumber, char* szPassword, BYTE bStoredOnly) = 0;       // 240
    virtual BOOL SetCustomBoxInfo(const char* szValueName, DWORD dwBoxNumber, const char* szPassword) = 0;                     // 241
    virtual BOOL DeleteCustomBoxInfo() = 0;                                                                                    // 242
    virtual BOOL CheckPunchStapleModel() = 0;                                                                                  // 243
    virtual void* GetDriverInfoW(DWORD dwLevel) = 0;                                                                           // 244
    virtual const WCHAR* GetAppPath() = 0;                                                                                     // 245
    virtual void CheckConstraints_TPH() = 0;                                                                                   // 246
    // szPortName isn't const and has no size, so give it writable memory for MAX_PATH WCHARs, 520
    // bytes, and not a literal.
    virtual BOOL IsTPHCustomPort(WCHAR* szPortName) = 0;                                                                       // 247
    // The value's name is WCHAR here but char in GetPrinterRegData. Nothing is laid down about
    // bDelete when the value doesn't fit, so ask for the size with bDelete at 0 first and then
    // read with it set.
    virtual BOOL GetDeleteRegistryData(const WCHAR* szValueName, void* pData, DWORD* pcbData, BYTE bDelete) = 0;               // 248
    // Reads with two value names, one for the number and one for the password, while
    // SetExcelCustomBoxInfo takes a single name. The arguments can't simply be handed on from one
    // to the other.
    virtual BOOL GetExcelCustomBoxInfo(const char* szNumberName, const char* szPasswordName, DWORD* pdwBoxNumber,
                                       char* szPassword) = 0;                                                     // 249
    virtual BOOL SetExcelCustomBoxInfo(const char* szValueName, DWORD dwBoxNumber, const char* szPassword) = 0;   // 250
    virtual BOOL HasExcelCustomBoxInfo() = 0;                                                                     // 251
    virtual BOOL DeleteExcelCustomBoxInfo() = 0;                                                                  // 252
    virtual BYTE IsExcel() = 0;                                                                                   // 253
    virtual const WCHAR* GetSpecificAppPath() = 0;                                                                // 254
    virtual BOOL ShowWebHelp(DWORD dwLanguageID, const char* szTopic, const char* szHelpFile) = 0;                // 255
    // 0 is a real count, that of an empty text. Test for 0xFFFFFFFF before reckoning with the
    // result: with 1 added for a final zero it would wrap round to 0 and ask for an empty buffer.
    virtual DWORD GetTextCharCount(const WCHAR* szText) = 0;                                                      // 256
protected:
    ~CApiPrinterData() = default;
};
