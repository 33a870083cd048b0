#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include "platform/base/CodePages.h"
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/FileSearch.h"
#include "platform/kernel/FileTimes.h"
#include "platform/kernel/OpenFile.h"
#include "platform/kernel/Paths.h"

using namespace platform;

namespace {

// Reads or writes until all is done, the file ends, or an error comes.
template<class Transfer>
BOOL TransferAll(Transfer transfer, HANDLE hFile, DWORD cbWanted, DWORD* pcbDone) {
    if (pcbDone) *pcbDone = 0;
    const auto file = FindObject<OpenFile>(hFile);
    if (!file) return FALSE;
    for (DWORD cbDone = 0; cbDone < cbWanted;) {
        const ssize_t cb = transfer(file->GetDescriptor(), cbDone, cbWanted - cbDone);
        if (cb < 0 && errno == EINTR) continue;
        if (cb < 0) return Fail(ErrorFromErrno(errno));
        if (cb == 0) break;
        cbDone += static_cast<DWORD>(cb);
        if (pcbDone) *pcbDone = cbDone;
    }
    return TRUE;
}

bool IsReadOnly(const std::string& file) {
    struct stat status;
    return stat(file.c_str(), &status) == 0 && S_ISREG(status.st_mode) && !(status.st_mode & S_IWUSR);
}

bool IsFolder(const std::string& file) {
    struct stat status;
    return stat(file.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

// Why an existing file can't give way to another one, or to nothing.
DWORD KeptBecause(const std::string& file) {
    if (IsFolder(file) || IsReadOnly(file)) return ERROR_ACCESS_DENIED;
    return FileShares::Get().MayMoveOrDelete(file) ? ERROR_SUCCESS : ERROR_SHARING_VIOLATION;
}

}

HANDLE host::HoldFile(const Text& path) { return CreateFileW(path.c_str(), GENERIC_READ, 0, nullptr, OPEN_EXISTING, 0, nullptr); }

HANDLE CreateFileW(const WCHAR* szPath, DWORD dwAccess, DWORD dwShare, SECURITY_ATTRIBUTES*, DWORD dwDisposition, DWORD dwFlags, HANDLE) {
    if (FailsAsPlanned(__func__)) return INVALID_HANDLE_VALUE;
    auto file = OpenFile::Open(szPath, {dwAccess, dwShare, dwDisposition, dwFlags});
    return file ? AddHandle(std::move(file)) : INVALID_HANDLE_VALUE;
}

HANDLE CreateFileA(const char* szPath, DWORD dwAccess, DWORD dwShare, SECURITY_ATTRIBUTES* pSecurity, DWORD dwDisposition, DWORD dwFlags,
                   HANDLE hTemplate) {
    return CreateFileW(FromAnsi(szPath).c_str(), dwAccess, dwShare, pSecurity, dwDisposition, dwFlags, hTemplate);
}

BOOL ReadFile(HANDLE hFile, void* pBuffer, DWORD cbToRead, DWORD* pcbRead, void*) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const auto transfer = [&](int file, DWORD at, DWORD cb) { return read(file, static_cast<BYTE*>(pBuffer) + at, cb); };
    return TransferAll(transfer, hFile, cbToRead, pcbRead);
}

BOOL WriteFile(HANDLE hFile, const void* pBuffer, DWORD cbToWrite, DWORD* pcbWritten, void*) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const auto transfer = [&](int file, DWORD at, DWORD cb) { return write(file, static_cast<const BYTE*>(pBuffer) + at, cb); };
    return TransferAll(transfer, hFile, cbToWrite, pcbWritten);
}

DWORD GetFileSize(HANDLE hFile, DWORD* pdwHigh) {
    const auto file = FindObject<OpenFile>(hFile);
    struct stat status;
    if (!file || fstat(file->GetDescriptor(), &status) != 0) return INVALID_FILE_SIZE;
    if (pdwHigh) *pdwHigh = static_cast<DWORD>(status.st_size >> 32);
    return static_cast<DWORD>(status.st_size);
}

DWORD SetFilePointer(HANDLE hFile, LONG lDistance, LONG* plHigh, DWORD dwMethod) {
    static_assert(FILE_BEGIN == SEEK_SET && FILE_CURRENT == SEEK_CUR && FILE_END == SEEK_END);
    const auto file = FindObject<OpenFile>(hFile);
    if (!file) return INVALID_SET_FILE_POINTER;
    const LONGLONG distance = plHigh ? static_cast<LONGLONG>(*plHigh) * (1LL << 32) + static_cast<DWORD>(lDistance) : lDistance;
    const off_t position = lseek(file->GetDescriptor(), distance, static_cast<int>(dwMethod));
    if (position < 0) {
        SetLastError(dwMethod > FILE_END ? ERROR_INVALID_PARAMETER : ERROR_NEGATIVE_SEEK);
        return INVALID_SET_FILE_POINTER;
    }
    if (plHigh) *plHigh = static_cast<LONG>(position >> 32);
    return static_cast<DWORD>(position);
}

BOOL SetEndOfFile(HANDLE hFile) {
    const auto file = FindObject<OpenFile>(hFile);
    if (!file) return FALSE;
    const off_t position = lseek(file->GetDescriptor(), 0, SEEK_CUR);
    return ftruncate(file->GetDescriptor(), position) == 0 ? TRUE : Fail(ERROR_ACCESS_DENIED);
}

BOOL GetFileTime(HANDLE hFile, FILETIME* pCreation, FILETIME* pLastAccess, FILETIME* pLastWrite) {
    const auto file = FindObject<OpenFile>(hFile);
    struct stat status;
    if (!file || fstat(file->GetDescriptor(), &status) != 0) return FALSE;
    // Reading a file must not change what is told about it, so there is only this one time.
    for (FILETIME* pTime : {pCreation, pLastAccess, pLastWrite}) {
        if (pTime) *pTime = FileTimeFromTicks(TicksFromUnix(status.st_mtim));
    }
    return TRUE;
}

BOOL GetFileInformationByHandleEx(HANDLE hFile, FILE_INFO_BY_HANDLE_CLASS, void* pInfo, DWORD cbInfo) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const auto file = FindObject<OpenFile>(hFile);
    struct stat status;
    if (!file) return FALSE;
    if (cbInfo < sizeof(FILE_BASIC_INFO)) return Fail(ERROR_BAD_LENGTH);
    if (fstat(file->GetDescriptor(), &status) != 0) return Fail(ErrorFromErrno(errno));
    const auto written = static_cast<LONGLONG>(TicksFromUnix(status.st_mtim)),
               changed = static_cast<LONGLONG>(TicksFromUnix(status.st_ctim));
    *static_cast<FILE_BASIC_INFO*>(pInfo) = {written, written, written, changed, AttributesOf(status)};
    return TRUE;
}

BOOL MoveFileExW(const WCHAR* szFrom, const WCHAR* szTo, DWORD dwFlags) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const FileLocation from = LocateFile(szFrom), to = LocateFile(szTo);
    if (!from.Exists()) return Fail(from.dwError);
    if (!to.MayBeCreated()) return Fail(to.dwError);
    if (!FileShares::Get().MayMoveOrDelete(from.file)) return Fail(ERROR_SHARING_VIOLATION);

    const bool replaces = dwFlags & MOVEFILE_REPLACE_EXISTING;
    const DWORD dwKept = to.Exists() && replaces ? KeptBecause(to.file) : ERROR_SUCCESS;
    if (dwKept) return Fail(dwKept);
    const int result = renameat2(AT_FDCWD, from.file.c_str(), AT_FDCWD, to.file.c_str(), replaces ? 0 : RENAME_NOREPLACE);
    return result == 0 ? TRUE : Fail(ErrorFromErrno(errno));
}

BOOL DeleteFileW(const WCHAR* szPath) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const FileLocation location = LocateFile(szPath);
    const DWORD dwError = location.Exists() ? KeptBecause(location.file) : location.dwError;
    if (dwError) return Fail(dwError);
    return unlink(location.file.c_str()) == 0 ? TRUE : Fail(ErrorFromErrno(errno));
}

BOOL SetFileAttributesW(const WCHAR* szPath, DWORD dwAttributes) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const FileLocation location = LocateFile(szPath);
    const struct stat& status = location.status;
    if (!location.Exists()) return Fail(location.dwError);
    if (S_ISDIR(status.st_mode)) return TRUE;   // read-only says nothing about a folder
    const mode_t mode = dwAttributes & FILE_ATTRIBUTE_READONLY ? status.st_mode & ~0222 : status.st_mode | S_IWUSR;
    return chmod(location.file.c_str(), mode & 07777) == 0 ? TRUE : Fail(ErrorFromErrno(errno));
}

BOOL CreateDirectoryW(const WCHAR* szPath, SECURITY_ATTRIBUTES*) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const FileLocation location = LocateFile(szPath);
    if (location.Exists()) return Fail(ERROR_ALREADY_EXISTS);
    if (!location.MayBeCreated()) return Fail(location.dwError);
    return mkdir(location.file.c_str(), 0777) == 0 ? TRUE : Fail(ErrorFromErrno(errno));
}
