// Modules with their resources and versions, files, locks, threads, processes and facts about the system.
#pragma once
#include "platform/base.h"

// A DWORD, since the top bit doesn't fit into an int. GENERIC_READ | GENERIC_WRITE is 0xC0000000
// and a DWORD as well.
inline constexpr DWORD GENERIC_READ = 0x80000000;
inline constexpr int GENERIC_WRITE = 0x40000000;
// The share flags are single bits: 1 | 2 | 4 = 7 lets others read, write and delete while the file
// is open.
inline constexpr int FILE_SHARE_READ = 1;
inline constexpr int FILE_SHARE_WRITE = 2;
inline constexpr int FILE_SHARE_DELETE = 4;
inline constexpr int CREATE_ALWAYS = 2;
inline constexpr int OPEN_EXISTING = 3;
inline constexpr int FILE_ATTRIBUTE_READONLY = 1;
inline constexpr int FILE_ATTRIBUTE_DIRECTORY = 0x10;
inline constexpr int FILE_ATTRIBUTE_NORMAL = 0x80;
// Win32 opens a folder only with this flag, for example to read its times.
inline constexpr int FILE_FLAG_BACKUP_SEMANTICS = 0x2000000;
// This can also be the low half of a real size. A caller that asks for the high half, too, has to
// look at the last error before it takes this for a failure. The same goes for the file pointer's
// value below.
inline constexpr DWORD INVALID_FILE_SIZE = 0xFFFFFFFF;
inline constexpr DWORD INVALID_SET_FILE_POINTER = 0xFFFFFFFF;
inline constexpr int MOVEFILE_REPLACE_EXISTING = 1;
inline constexpr int WAIT_OBJECT_0 = 0;
// The wait did get the mutex, but its owner ended without releasing it. The caller owns it now and
// must release it, and what it guards may be half changed.
inline constexpr int WAIT_ABANDONED = 0x80;
inline constexpr int WAIT_TIMEOUT = 258;
inline constexpr DWORD WAIT_FAILED = 0xFFFFFFFF;
inline constexpr DWORD INFINITE = 0xFFFFFFFF;
inline constexpr DWORD TLS_OUT_OF_INDEXES = 0xFFFFFFFF;
inline constexpr int NORMAL_PRIORITY_CLASS = 0x20;
inline constexpr int CREATE_NO_WINDOW = 0x8000000;
inline constexpr int PROCESS_TERMINATE = 1;
inline constexpr int PROCESS_VM_READ = 0x10;
// By the rules of Win32, GetModuleFileNameExW wants this right together with PROCESS_VM_READ:
// 0x400 | 0x10 = 0x410.
inline constexpr int PROCESS_QUERY_INFORMATION = 0x400;
inline constexpr int PROCESS_ALL_ACCESS = 0x1FFFFF;
inline constexpr DWORD TH32CS_SNAPPROCESS = 2;
inline constexpr int VER_PLATFORM_WIN32_NT = 2;

// ---- modules ------------------------------------------------------------------------------------------------------------
inline constexpr DWORD DLL_PROCESS_DETACH = 0;
inline constexpr DWORD DLL_PROCESS_ATTACH = 1;
inline constexpr DWORD DLL_THREAD_ATTACH = 2;
inline constexpr DWORD DLL_THREAD_DETACH = 3;

// Loads are counted, so each successful one needs its own FreeLibrary. Module counts that are left
// over turn up in host::Leaks.
HMODULE LoadLibraryW(const WCHAR* szFileName);
HMODULE LoadLibraryA(const char* szFileName);
BOOL FreeLibrary(HMODULE hModule);
// Unlike a load this doesn't raise the count, so the handle lasts only as long as somebody else
// keeps the module.
HMODULE GetModuleHandleW(const WCHAR* szFileName);
HMODULE GetModuleHandleA(const char* szFileName);
// With this flag szAddress isn't a text but an address inside the module, cast to the parameter's
// type.
inline constexpr DWORD GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS = 4;
BOOL GetModuleHandleExW(DWORD dwFlags, const WCHAR* szAddress, HMODULE* phModule);   // whose code or data that is; counted like a load
// The size is in characters, not bytes. A null module means the program itself, whose path is
// host::System::programPath.
DWORD GetModuleFileNameW(HMODULE hModule, WCHAR* szFileName, DWORD cchFileName);
DWORD GetModuleFileNameA(HMODULE hModule, char* szFileName, DWORD cchFileName);
// The result has no real signature: the caller casts it to the function's own type, and it is
// valid only while the module stays loaded.
FARPROC GetProcAddress(HMODULE hModule, const char* szName);

// ---- resources: type and name are texts, or numbers made with MakeIntResource -------------------------------------------------
inline const WCHAR* MakeIntResourceW(WORD wId) { return reinterpret_cast<const WCHAR*>(std::uintptr_t{wId}); }
// The number becomes the pointer's value: 5 gives the address 5. A WORD keeps it below 0x10000,
// where no text lies, so such a pointer may be compared but never read.
inline const char* MakeIntResourceA(WORD wId) { return reinterpret_cast<const char*>(std::uintptr_t{wId}); }

// The first of three steps: find, then LoadResource, then LockResource for the bytes, with
// SizeofResource for their count. The handle goes only with the module that it was found in.
HRSRC FindResourceW(HMODULE hModule, const WCHAR* szName, const WCHAR* szType);
HRSRC FindResourceA(HMODULE hModule, const char* szName, const char* szType);
HGLOBAL LoadResource(HMODULE hModule, HRSRC hResource);
void* LockResource(HGLOBAL hResource);
DWORD SizeofResource(HMODULE hModule, HRSRC hResource);
BOOL FreeResource(HGLOBAL hResource);

// ---- file versions -----------------------------------------------------------------------------------------------------------
struct VS_FIXEDFILEINFO {
    DWORD dwSignature, dwStrucVersion, dwFileVersionMS, dwFileVersionLS, dwProductVersionMS, dwProductVersionLS;
    DWORD dwFileFlagsMask, dwFileFlags, dwFileOS, dwFileType, dwFileSubtype, dwFileDateMS, dwFileDateLS;
};
static_assert(sizeof(VS_FIXEDFILEINFO) == 52);

// Gives the bytes to reserve for GetFileVersionInfoW, 0 when the file has no version. So this call
// comes first, then the filling one, then VerQueryValueW on the block.
DWORD GetFileVersionInfoSizeW(const WCHAR* szFileName, DWORD* pdwZero);
DWORD GetFileVersionInfoSizeA(const char* szFileName, DWORD* pdwZero);
BOOL GetFileVersionInfoW(const WCHAR* szFileName, DWORD dwZero, DWORD cbData, void* pData);
BOOL GetFileVersionInfoA(const char* szFileName, DWORD dwZero, DWORD cbData, void* pData);
// The value found is a pointer into pBlock, not a copy: it isn't freed, and it ends with the
// block.
BOOL VerQueryValueW(const void* pBlock, const WCHAR* szSubBlock, void** ppValue, UINT* pcbValue);
BOOL VerQueryValueA(const void* pBlock, const char* szSubBlock, void** ppValue, UINT* pcbValue);

// ---- files and folders ----------------------------------------------------------------------------------------------------------
struct SECURITY_ATTRIBUTES;

struct WIN32_FIND_DATAW {
    DWORD dwFileAttributes;
    FILETIME ftCreationTime, ftLastAccessTime, ftLastWriteTime;
    // The size is split: high * 2^32 + low, so high 1 and low 0 mean 4 GiB. The low half alone is
    // wrong from there on.
    DWORD nFileSizeHigh, nFileSizeLow, dwReserved0, dwReserved1;
    WCHAR cFileName[MAX_PATH], cAlternateFileName[14];
};
struct WIN32_FIND_DATAA {
    DWORD dwFileAttributes;
    FILETIME ftCreationTime, ftLastAccessTime, ftLastWriteTime;
    DWORD nFileSizeHigh, nFileSizeLow, dwReserved0, dwReserved1;
    char cFileName[MAX_PATH], cAlternateFileName[14];
};
// Both start with 44 bytes of numbers. The wide one adds 274 characters of two bytes, 592 in all;
// the narrow one comes to 318 and is padded to 320 for its DWORDs.
static_assert(sizeof(WIN32_FIND_DATAW) == 592 && sizeof(WIN32_FIND_DATAA) == 320);
struct WIN32_FILE_ATTRIBUTE_DATA {
    DWORD dwFileAttributes;
    FILETIME ftCreationTime, ftLastAccessTime, ftLastWriteTime;
    DWORD nFileSizeHigh, nFileSizeLow;
};
// The level names the structure behind pInfo: this one stands for WIN32_FILE_ATTRIBUTE_DATA.
enum GET_FILEEX_INFO_LEVELS { GetFileExInfoStandard };

// Failure is INVALID_HANDLE_VALUE in Win32, not null as with mutexes, events and threads. A test
// for null would miss it.
HANDLE CreateFileW(const WCHAR* szPath, DWORD dwAccess, DWORD dwShare, SECURITY_ATTRIBUTES* pSecurity, DWORD dwDisposition, DWORD dwFlags,
                   HANDLE hTemplate);
HANDLE CreateFileA(const char* szPath, DWORD dwAccess, DWORD dwShare, SECURITY_ATTRIBUTES* pSecurity, DWORD dwDisposition, DWORD dwFlags,
                   HANDLE hTemplate);
BOOL ReadFile(HANDLE hFile, void* pBuffer, DWORD cbToRead, DWORD* pcbRead, void* pOverlapped);
BOOL WriteFile(HANDLE hFile, const void* pBuffer, DWORD cbToWrite, DWORD* pcbWritten, void* pOverlapped);
DWORD GetFileSize(HANDLE hFile, DWORD* pdwHigh);
inline constexpr DWORD FILE_BEGIN = 0;
inline constexpr DWORD FILE_CURRENT = 1;
inline constexpr DWORD FILE_END = 2;
// Without plHigh the distance is a signed 32-bit number, so -10 with FILE_END is ten bytes before
// the end. With plHigh the two make one 64-bit distance, and the new high half comes back there.
DWORD SetFilePointer(HANDLE hFile, LONG lDistance, LONG* plHigh, DWORD dwMethod);
BOOL SetEndOfFile(HANDLE hFile);
BOOL GetFileTime(HANDLE hFile, FILETIME* pCreation, FILETIME* pLastAccess, FILETIME* pLastWrite);
struct FILE_BASIC_INFO {
    // Single 64-bit numbers here, where GetFileTime has FILETIME with two halves. Both count steps
    // of 100 nanoseconds.
    LONGLONG CreationTime, LastAccessTime, LastWriteTime, ChangeTime;   // nobody can set the last one
    DWORD FileAttributes;
};
enum FILE_INFO_BY_HANDLE_CLASS { FileBasicInfo };
BOOL GetFileInformationByHandleEx(HANDLE hFile, FILE_INFO_BY_HANDLE_CLASS kind, void* pInfo, DWORD cbInfo);
// Not for handles from FindFirstFileW, which need FindClose. Handles that stay open turn up in
// host::Leaks.
BOOL CloseHandle(HANDLE hObject);
// Without MOVEFILE_REPLACE_EXISTING an existing target makes the move fail.
BOOL MoveFileExW(const WCHAR* szFrom, const WCHAR* szTo, DWORD dwFlags);
BOOL DeleteFileW(const WCHAR* szPath);
BOOL GetFileAttributesExW(const WCHAR* szPath, GET_FILEEX_INFO_LEVELS level, void* pInfo);   // without opening the file
BOOL SetFileAttributesW(const WCHAR* szPath, DWORD dwAttributes);
BOOL CreateDirectoryW(const WCHAR* szPath, SECURITY_ATTRIBUTES* pSecurity);
// Already delivers the first match, so loops handle pFound before they call FindNextFileW. Nothing
// found is INVALID_HANDLE_VALUE, which must not go to FindClose.
HANDLE FindFirstFileW(const WCHAR* szPattern, WIN32_FIND_DATAW* pFound);
HANDLE FindFirstFileA(const char* szPattern, WIN32_FIND_DATAA* pFound);
BOOL FindNextFileW(HANDLE hFind, WIN32_FIND_DATAW* pFound);
BOOL FindNextFileA(HANDLE hFind, WIN32_FIND_DATAA* pFound);
BOOL FindClose(HANDLE hFind);
// In Win32 the result is the length without the terminator when the path fits, else the size
// needed with it. So a result of cchPath or more means that szPath can't be used.
UINT GetSystemDirectoryW(WCHAR* szPath, UINT cchPath);
UINT GetSystemDirectoryA(char* szPath, UINT cchPath);
UINT GetWindowsDirectoryW(WCHAR* szPath, UINT cchPath);
// pszFileName is set to a place inside szFull, so it ends with that buffer.
DWORD GetFullPathNameW(const WCHAR* szPath, DWORD cchFull, WCHAR* szFull, WCHAR** pszFileName);
// Here the size comes before the buffer, the other way round than in GetSystemDirectoryW.
DWORD GetTempPathW(DWORD cchPath, WCHAR* szPath);
// Of an INI file: sections and keys without case. The default when there is no such file or key.
UINT GetPrivateProfileIntA(const char* szSection, const char* szKey, INT nDefault, const char* szPath);
DWORD GetPrivateProfileStringA(const char* szSection, const char* szKey, const char* szDefault, char* szText, DWORD cchText,
                               const char* szPath);   // cut to the size; the characters written
DWORD GetEnvironmentVariableW(const WCHAR* szName, WCHAR* szValue, DWORD cchValue);

// ---- threads and locks -------------------------------------------------------------------------------------------------------------
struct CRITICAL_SECTION {
    // The section is nothing but this pointer, so it has to be initialized before the first Enter
    // and deleted after the last Leave.
    void* pLock;
};
using LPTHREAD_START_ROUTINE = DWORD (*)(void*);

// One slot serves all threads, but each has its own value in it, null at first. TlsFree doesn't
// release what the values point to.
DWORD TlsAlloc();
BOOL TlsFree(DWORD dwSlot);
void* TlsGetValue(DWORD dwSlot);
BOOL TlsSetValue(DWORD dwSlot, void* pValue);
void InitializeCriticalSection(CRITICAL_SECTION* pSection);
BOOL InitializeCriticalSectionAndSpinCount(CRITICAL_SECTION* pSection, DWORD dwSpinCount);
void EnterCriticalSection(CRITICAL_SECTION* pSection);
void LeaveCriticalSection(CRITICAL_SECTION* pSection);
void DeleteCriticalSection(CRITICAL_SECTION* pSection);
// With bInitialOwner the creating thread holds the mutex at once and owes a ReleaseMutex.
HANDLE CreateMutexW(SECURITY_ATTRIBUTES* pSecurity, BOOL bInitialOwner, const WCHAR* szName);
BOOL ReleaseMutex(HANDLE hMutex);
HANDLE CreateSemaphoreW(SECURITY_ATTRIBUTES* pSecurity, LONG lInitial, LONG lMaximum, const WCHAR* szName);   // without name
BOOL ReleaseSemaphore(HANDLE hSemaphore, LONG lCount, LONG* plPrevious);   // beyond the maximum: fails and changes nothing
HANDLE CreateEventW(SECURITY_ATTRIBUTES* pSecurity, BOOL bManualReset, BOOL bInitialState,
                    const WCHAR* szName);   // manual, not signalled, without name
HANDLE CreateThread(SECURITY_ATTRIBUTES* pSecurity, SIZE_T cbStack, LPTHREAD_START_ROUTINE pfnStart, void* pParameter, DWORD dwFlags,
                    DWORD* pdwThreadId);
// For a thread that holds its own module: the last reference may go with it. It unwinds like an exception, so nothing may catch it.
[[noreturn]] void FreeLibraryAndExitThread(HMODULE hModule, DWORD dwExitCode);
// A time of 0 only tests the object, INFINITE has no limit. Anything but WAIT_OBJECT_0 and
// WAIT_ABANDONED means that the caller didn't get it.
DWORD WaitForSingleObject(HANDLE hObject, DWORD dwMilliseconds);
// host::System::timeScale shortens this: at 0.01 a sleep of 5000 takes 50 milliseconds.
void Sleep(DWORD dwMilliseconds);
DWORD GetCurrentThreadId();
DWORD GetCurrentProcessId();

// ---- processes: the layer's own table, never the machine's -------------------------------------------------------------------------
HANDLE OpenProcess(DWORD dwAccess, BOOL bInherit, DWORD dwProcessId);
DWORD GetModuleFileNameExW(HANDLE hProcess, HMODULE hModule, WCHAR* szPath, DWORD cchPath);
// pcchPath goes in as the buffer's size and comes back as the path's length, so it must be set
// again before each call.
BOOL QueryFullProcessImageNameW(HANDLE hProcess, DWORD dwFlags, WCHAR* szPath, DWORD* pcchPath);
// The program may still be running when this returns. Who needs its end waits for the handle
// afterwards.
BOOL TerminateProcess(HANDLE hProcess, UINT uExitCode);   // asks the host's stand-in to stop; waits for nothing

struct PROCESSENTRY32W {
    // dwSize must be set to the structure's size before Process32FirstW, which checks it in Win32.
    DWORD dwSize, cntUsage, th32ProcessID;
    ULONG_PTR th32DefaultHeapID;
    DWORD th32ModuleID, cntThreads, th32ParentProcessID;
    LONG pcPriClassBase;
    DWORD dwFlags;
    WCHAR szExeFile[260];   // without its folder
};
// Four bytes of padding stand before the 8-byte heap ID and four at the end: 564 bytes of members
// up to szExeFile become 568.
static_assert(sizeof(PROCESSENTRY32W) == 568);

HANDLE CreateToolhelp32Snapshot(DWORD dwFlags, DWORD dwProcessId);   // the programs that run now
BOOL Process32FirstW(HANDLE hSnapshot, PROCESSENTRY32W* pEntry);
BOOL Process32NextW(HANDLE hSnapshot, PROCESSENTRY32W* pEntry);

struct STARTUPINFOW {
    // The structure's own size. Callers clear the rest, since stray values in dwFlags would switch
    // on other members.
    DWORD cb;
    WCHAR *szReserved, *szDesktop, *szTitle;
    DWORD dwX, dwY, dwXSize, dwYSize, dwXCountChars, dwYCountChars, dwFillAttribute, dwFlags;
    WORD wShowWindow, cbReserved2;
    BYTE* pReserved2;
    HANDLE hStdInput, hStdOutput, hStdError;
};
struct PROCESS_INFORMATION {
    // Both handles belong to the caller and are closed separately, also when only one of them is
    // used.
    HANDLE hProcess, hThread;
    DWORD dwProcessId, dwThreadId;
};
// These sizes hold with 8-byte pointers only: STARTUPINFOW has four bytes of padding after cb and
// four before pReserved2.
static_assert(sizeof(STARTUPINFOW) == 104 && sizeof(PROCESS_INFORMATION) == 24);

// Starts no program of the machine: the host records the start, and answers it when it has a stand-in for the program.
BOOL CreateProcessW(const WCHAR* szApplication, WCHAR* szCommandLine, SECURITY_ATTRIBUTES* pProcessSecurity,
                    SECURITY_ATTRIBUTES* pThreadSecurity, BOOL bInheritHandles, DWORD dwFlags, void* pEnvironment, const WCHAR* szFolder,
                    STARTUPINFOW* pStartup, PROCESS_INFORMATION* pProcess);

// The same for the token's user, with the trust that the token has.
BOOL CreateProcessAsUserW(HANDLE hToken, const WCHAR* szApplication, WCHAR* szCommandLine, SECURITY_ATTRIBUTES* pProcessSecurity,
                          SECURITY_ATTRIBUTES* pThreadSecurity, BOOL bInheritHandles, DWORD dwFlags, void* pEnvironment,
                          const WCHAR* szFolder, STARTUPINFOW* pStartup, PROCESS_INFORMATION* pProcess);
UINT WinExec(const char* szCommandLine, UINT uShow);   // above 31: done; else the reason

// ---- how far a program is trusted ----------------------------------------------------------------------------------------------------
inline constexpr DWORD TOKEN_ASSIGN_PRIMARY = 1;
inline constexpr DWORD TOKEN_DUPLICATE = 2;
inline constexpr DWORD TOKEN_QUERY = 8;
inline constexpr DWORD TOKEN_ADJUST_DEFAULT = 0x80;
inline constexpr int TokenPrimary = 1;
inline constexpr int SecurityImpersonation = 2;
inline constexpr int TokenIntegrityLevel = 25;
inline constexpr DWORD SE_GROUP_INTEGRITY = 0x20;
inline constexpr DWORD SE_GROUP_INTEGRITY_ENABLED = 0x40;
struct SID_AND_ATTRIBUTES {
    void* Sid;
    DWORD Attributes;
};
// What SetTokenInformation expects with TokenIntegrityLevel. The label only points to the SID,
// which must live until that call is over.
struct TOKEN_MANDATORY_LABEL {
    SID_AND_ATTRIBUTES Label;
};
HANDLE GetCurrentProcess();                                                // not to be closed
BOOL OpenProcessToken(HANDLE hProcess, DWORD dwAccess, HANDLE* phToken);   // of this program only
// CreateProcessAsUserW wants a primary token, so nType is TokenPrimary for it. The trust is
// lowered on this copy, since a change to the program's own token would affect the program itself.
BOOL DuplicateTokenEx(HANDLE hToken, DWORD dwAccess, SECURITY_ATTRIBUTES* pSecurity, int nImpersonation, int nType, HANDLE* phNew);
BOOL SetTokenInformation(HANDLE hToken, int nInformation, void* pInformation, DWORD cbInformation);   // TokenIntegrityLevel
BOOL ConvertStringSidToSidW(const WCHAR* szSid, void** ppSid);                                        // freed with LocalFree
DWORD GetLengthSid(void* pSid);
HANDLE LocalFree(HANDLE hMemory);

// ---- users and domain ---------------------------------------------------------------------------------------------------------------
BOOL SetThreadToken(HANDLE* phThread, HANDLE hToken);   // for the calling thread only: no thread named
// Ends what SetThreadToken began. Without it the thread goes on acting as the other user in
// whatever it does next.
BOOL RevertToSelf();
// For the user "user" the buffer needs 5 characters, and 5 comes back.
BOOL GetUserNameW(WCHAR* szName, DWORD* pcchName);   // the size counts the terminator
BOOL GetUserNameA(char* szName, DWORD* pcchName);
// For the computer "HOST" 4 comes back on success, but 5 when the buffer is too small.
BOOL GetComputerNameW(WCHAR* szName, DWORD* pcchName);   // the size counts the terminator only when there isn't room enough
BOOL GetComputerNameA(char* szName, DWORD* pcchName);

using NTSTATUS = LONG;
using LSA_HANDLE = HANDLE;
inline constexpr NTSTATUS STATUS_SUCCESS = 0;
inline constexpr int POLICY_VIEW_LOCAL_INFORMATION = 1;
inline constexpr int PolicyPrimaryDomainInformation = 3;
struct LSA_UNICODE_STRING {
    // Length leaves out a terminator, and there may be none: "HOST" has Length 8. Take Length / 2
    // characters instead of looking for a zero.
    USHORT Length, MaximumLength;   // bytes
    WCHAR* Buffer;
};
struct LSA_OBJECT_ATTRIBUTES {
    ULONG Length;
    HANDLE RootDirectory;
    LSA_UNICODE_STRING* ObjectName;
    ULONG Attributes;
    void *SecurityDescriptor, *SecurityQualityOfService;
};
struct POLICY_PRIMARY_DOMAIN_INFO {
    LSA_UNICODE_STRING Name;
    void* Sid;   // null: the computer belongs to no domain
};
NTSTATUS LsaOpenPolicy(LSA_UNICODE_STRING* pComputer, LSA_OBJECT_ATTRIBUTES* pAttributes, DWORD dwAccess, LSA_HANDLE* phPolicy);
// The callee allocates the information, and the caller returns it with LsaFreeMemory. The policy
// handle has its own LsaClose.
NTSTATUS LsaQueryInformationPolicy(LSA_HANDLE hPolicy, int nInformation, void** ppInformation);
NTSTATUS LsaFreeMemory(void* pInformation);
NTSTATUS LsaClose(LSA_HANDLE hPolicy);
// NTSTATUS values are no Win32 errors; this translates them for code that reports a DWORD error.
ULONG LsaNtStatusToWinError(NTSTATUS status);

// ---- system facts ---------------------------------------------------------------------------------------------------------------------
struct OSVERSIONINFOW {
    // The size tells GetVersionExW which structure it got: 276 for this one, 284 for the longer
    // one below. It must be set before the call.
    DWORD dwOSVersionInfoSize, dwMajorVersion, dwMinorVersion, dwBuildNumber, dwPlatformId;
    WCHAR szCSDVersion[128];
};
// Derived from the short form, so a pointer to it goes to GetVersionExW without a cast.
struct OSVERSIONINFOEXW : OSVERSIONINFOW {
    WORD wServicePackMajor, wServicePackMinor, wSuiteMask;
    BYTE wProductType, wReserved;
};
static_assert(sizeof(OSVERSIONINFOW) == 276 && sizeof(OSVERSIONINFOEXW) == 284);
struct SYSTEM_INFO {
    // The architecture is all that is kept here of the Win32 structure: 12 is ARM64, 9 AMD64, 0
    // x86.
    WORD wProcessorArchitecture, wReserved;
};

struct MEMORYSTATUS {
    DWORD dwLength, dwMemoryLoad;
    // SIZE_T in spite of the dw: 8192 MB are 8589934592 bytes, more than a DWORD holds.
    SIZE_T dwTotalPhys, dwAvailPhys, dwTotalPageFile, dwAvailPageFile, dwTotalVirtual, dwAvailVirtual;
};

BOOL GetVersionExW(OSVERSIONINFOW* pVersion);
void GetNativeSystemInfo(SYSTEM_INFO* pInfo);
void GlobalMemoryStatus(MEMORYSTATUS* pStatus);
LONG UuidCreateSequential(GUID* pUuid);   // its last six bytes stand for the computer
// Universal time; GetLocalTime differs from it by host::System::zoneMinutes.
void GetSystemTime(SYSTEMTIME* pTime);
void GetLocalTime(SYSTEMTIME* pTime);
void GetSystemTimeAsFileTime(FILETIME* pTime);
BOOL FileTimeToSystemTime(const FILETIME* pFrom, SYSTEMTIME* pTo);
BOOL SystemTimeToFileTime(const SYSTEMTIME* pFrom, FILETIME* pTo);
BOOL FileTimeToLocalFileTime(const FILETIME* pFrom, FILETIME* pTo);
// Negative, 0 or positive for earlier, equal or later. It weighs the high halves first; comparing
// low halves alone gives a wrong order.
LONG CompareFileTime(const FILETIME* pLeft, const FILETIME* pRight);

// ---- for libraries that open files themselves ------------------------------------------------------------------------------------------
std::string PlatformPath(std::u16string_view path);   // the file behind a platform path; "" for an invalid one
