// Programs that the driver starts, and the folder where most of them lie.
#pragma once
#include <string>
#include "common/Handles.h"

std::u16string GetSystemFolder();         // with the last separator
std::u16string GetSharedDriverFolder();   // where the spooler keeps the files of this processor's drivers; with the last separator

// Null when it can't be started; the last error tells why. Without a path the program is the first word of the command line.
SystemHandle StartProgram(const WCHAR* szPath, std::u16string commandLine, DWORD dwFlags, BOOL bInheritHandles = FALSE);
