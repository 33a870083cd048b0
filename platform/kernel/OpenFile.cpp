#include "platform/kernel/OpenFile.h"
#include <fcntl.h>
#include <unistd.h>
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/Paths.h"

namespace platform {
namespace {

int OpenMode(const OpenRequest& request, const FileLocation& location) {
    const bool writes = request.dwAccess & GENERIC_WRITE && !S_ISDIR(location.status.st_mode);   // nobody writes into a folder's handle
    const int access = !writes ? O_RDONLY : request.dwAccess & GENERIC_READ ? O_RDWR : O_WRONLY;
    return access | O_CLOEXEC | (request.dwDisposition == CREATE_ALWAYS ? O_CREAT : 0);
}

// The write bit alone decides: an administrator's account may write everywhere, but read-only files stay as they are.
DWORD RefusedBy(const struct stat& status, const OpenRequest& request) {
    const bool changes = request.dwDisposition == CREATE_ALWAYS || request.dwAccess & GENERIC_WRITE;
    if (S_ISDIR(status.st_mode) && !(request.dwFlags & FILE_FLAG_BACKUP_SEMANTICS)) return ERROR_ACCESS_DENIED;
    return changes && !(status.st_mode & S_IWUSR) ? ERROR_ACCESS_DENIED : ERROR_SUCCESS;
}

}

std::shared_ptr<OpenFile> OpenFile::Open(std::u16string_view path, const OpenRequest& request) {
    const auto refuse = [](DWORD dwError) {
        SetLastError(dwError);
        return nullptr;
    };
    const bool creates = request.dwDisposition == CREATE_ALWAYS;
    if (!creates && request.dwDisposition != OPEN_EXISTING) return refuse(ERROR_INVALID_PARAMETER);

    // Most files are only read and spelled as they are: those needn't be looked up before.
    const bool reads = !creates && !(request.dwAccess & GENERIC_WRITE);
    const int mode = request.dwAccess ? O_RDONLY : O_PATH;   // without access there are facts only
    int descriptor = reads ? open(SpellFile(path).c_str(), mode | O_CLOEXEC) : -1;
    if (descriptor < 0) {
        const FileLocation location = LocateFile(path);
        if (creates ? !location.MayBeCreated() : !location.Exists()) return refuse(location.dwError);
        descriptor = open(location.file.c_str(), OpenMode(request, location), 0666);
        if (descriptor < 0) return refuse(ErrorFromErrno(errno));
    }
    const std::shared_ptr<OpenFile> file(new OpenFile(descriptor, path));
    const DWORD dwError = file->Admit(request);
    return dwError ? refuse(dwError) : file;
}

std::string OpenFile::Describe() const { return "file " + Utf8FromUtf16(LocateFile(m_path).name); }

// An old content goes only after nobody who has the file open objects.
DWORD OpenFile::Admit(const OpenRequest& request) {
    struct stat status;
    if (fstat(m_descriptor, &status) != 0) return ErrorFromErrno(errno);
    if (const DWORD dwRefused = RefusedBy(status, request)) return dwRefused;
    m_file = {status.st_dev, status.st_ino};
    m_open.dwUse = (request.dwAccess & GENERIC_READ ? FILE_SHARE_READ : 0) | (request.dwAccess & GENERIC_WRITE ? FILE_SHARE_WRITE : 0);
    m_open.dwShare = request.dwShare;
    m_isEntered = m_open.dwUse && FileShares::Get().Enter(m_file, m_open);
    if (m_open.dwUse && !m_isEntered) return ERROR_SHARING_VIOLATION;   // nobody objects to who only asks for facts
    if (request.dwDisposition == CREATE_ALWAYS && ftruncate(m_descriptor, 0) != 0) return ErrorFromErrno(errno);
    return ERROR_SUCCESS;
}

OpenFile::~OpenFile() {
    if (m_isEntered) FileShares::Get().Leave(m_file, m_open);
    close(m_descriptor);
}

}   // namespace platform
