// The Windows version and the program that the driver runs in, as far as behaviour depends on them.
#pragma once
#include <initializer_list>
#include "platform/kernel.h"

// ---- Windows version, as the host program is told it ---------------------------------------------------------------
OSVERSIONINFOEXW GetOSVersionInfoEx();   // all zero when the system doesn't tell
bool IsWindowsNT();
bool IsWindowsNT5();          // before 5.3
bool IsWindowsServer2003();   // 5.2 on servers and workstations
bool IsWindows2003OrLater();
bool IsWindowsVistaOrLater();
bool IsWindows7OrLater();
bool IsWindows8OrLater();
bool IsWindows10OrLater();
bool IsWindows11OrLater();
DWORD GetWindowsPlatformClass();   // 3 before Windows NT, 2 for its version 5, 1 for any other
DWORD GetWindowsVersionId();       // version and edition as one number from 1 to 18; 0 when the system doesn't tell

// ---- host program ----------------------------------------------------------------------------------------------------
// Program names are lower case; each may stand anywhere in the lower-case path.
using ProgramNames = std::initializer_list<const WCHAR*>;
void GetHostProgramPath(WCHAR* szPath, DWORD cchPath);   // in lower case
bool IsProgramAmong(const WCHAR* szLowerCasePath, ProgramNames names);

bool IsHostExplorer();
bool IsHostSplWow64();
bool IsHostMailProgram();
bool IsHostSettingsProgram();   // where users change printer settings: Explorer, the printer dialogs, the consoles
bool IsHostPhotoProgram();      // programs that print pictures scaled to photo paper
bool IsHostBrowser();
bool IsHostIsolated();                                 // works for other programs, perhaps without the user's registry key
bool IsHostOfManyUsers();                              // such a one that outlives their sessions
bool IsSpoolerProgram(const WCHAR* szLowerCasePath);   // prints for another program, the one in the foreground
