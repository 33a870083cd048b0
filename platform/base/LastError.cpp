/*
 * Keeps one last error code per thread, beginning with ERROR_SUCCESS.
 */
#include "platform/base.h"

static thread_local DWORD t_dwLastError = ERROR_SUCCESS;

DWORD GetLastError() { return t_dwLastError; }
void SetLastError(DWORD dwError) { t_dwLastError = dwError; }
