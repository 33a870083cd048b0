// How functions of this folder report failure.
#pragma once
#include <cerrno>
#include "platform/base.h"

namespace platform {

inline BOOL Fail(DWORD dwError) {
    SetLastError(dwError);
    return FALSE;
}

inline DWORD ErrorFromErrno(int nError) {
    switch (nError) {
        case ENOENT:
            return ERROR_FILE_NOT_FOUND;
        case ENOTDIR:
            return ERROR_PATH_NOT_FOUND;
        case EACCES:
        case EPERM:
        case EROFS:
        case EISDIR:
        case EBADF:
            return ERROR_ACCESS_DENIED;
        case EEXIST:
        case ENOTEMPTY:
            return ERROR_ALREADY_EXISTS;
        case ENAMETOOLONG:
            return ERROR_INVALID_NAME;
        case ENOMEM:
            return ERROR_NOT_ENOUGH_MEMORY;
        case ENOSPC:
        case EDQUOT:
            return ERROR_DISK_FULL;
        default:
            return ERROR_GEN_FAILURE;
    }
}

}   // namespace platform
