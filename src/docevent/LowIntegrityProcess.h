// Starts programs that show what others printed: with low integrity they can't do much harm when a document is made to harm.
#pragma once
#include "platform/kernel.h"

// As CreateProcessW; the process isn't waited for, and its handles are closed. Only systems without integrity levels start it with the
// caller's own rights.
BOOL CreateLowIntegrityProcess(const WCHAR* szApplication, WCHAR* szCommandLine, SECURITY_ATTRIBUTES* pProcessSecurity,
                               SECURITY_ATTRIBUTES* pThreadSecurity, BOOL bInheritHandles, DWORD dwFlags, void* pEnvironment,
                               const WCHAR* szFolder, STARTUPINFOW* pStartup, PROCESS_INFORMATION* pProcess);
