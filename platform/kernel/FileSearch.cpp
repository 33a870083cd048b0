#include "platform/kernel/FileSearch.h"
#include <algorithm>
#include <filesystem>
#include "platform/base/CodePages.h"
#include "platform/base/HostParts.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/FileTimes.h"
#include "platform/kernel/Paths.h"
#include "platform/kernel/TextResults.h"

namespace platform {
namespace {

// "*" takes any text, "?" one unit. After a mismatch only the last "*" needs another try, so the time stays bounded.
bool Matches(std::u16string_view name, std::u16string_view pattern) {
    std::size_t at = 0, in = 0, star = pattern.npos, retry = 0;
    while (at < name.size()) {
        if (in < pattern.size() && pattern[in] == u'*') {
            star = in++;
            retry = at;
        } else if (in < pattern.size() && (pattern[in] == u'?' || pattern[in] == name[at])) {
            ++in;
            ++at;
        } else if (star != pattern.npos) {
            in = star + 1;
            at = ++retry;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of(u'*', in) == pattern.npos;
}

}

DWORD AttributesOf(const struct stat& status) {
    if (S_ISDIR(status.st_mode)) return FILE_ATTRIBUTE_DIRECTORY;
    return status.st_mode & S_IWUSR ? FILE_ATTRIBUTE_NORMAL : FILE_ATTRIBUTE_READONLY;
}

FileSearch::FileSearch(std::u16string_view pattern) : m_pattern(pattern) {
    const std::u16string wanted = FoldName(FileNameOf(pattern));
    const std::u16string folderName(pattern.substr(0, pattern.size() - FileNameOf(pattern).size()));
    const FileLocation folder = LocateFile(folderName.empty() ? u"." : folderName);
    if (!folder.Exists()) {
        m_dwEndError = folder.dwError == ERROR_INVALID_NAME ? ERROR_INVALID_NAME : ERROR_PATH_NOT_FOUND;
        return;
    }

    std::error_code error;
    for (std::filesystem::directory_iterator entry(folder.file, error), end; !error && entry != end; entry.increment(error)) {
        FoundFile file{Utf16FromUtf8(entry->path().filename().string()), {}};
        const bool isWanted = wanted == u"*.*" || Matches(FoldName(file.name), wanted);
        if (isWanted && stat(entry->path().c_str(), &file.status) == 0) m_files.push_back(std::move(file));
    }
    std::sort(m_files.begin(), m_files.end(), [](const FoundFile& left, const FoundFile& right) {
        return std::pair(FoldName(left.name), left.name) < std::pair(FoldName(right.name), right.name);
    });
}

const FoundFile* FileSearch::Next() {
    if (m_next == m_files.size()) {
        SetLastError(m_dwEndError);
        return nullptr;
    }
    m_dwEndError = ERROR_NO_MORE_FILES;
    return &m_files[m_next++];
}

namespace {

void SetName(WIN32_FIND_DATAW* pFound, const std::u16string& name) { GiveCutText(name, pFound->cFileName, MAX_PATH); }
void SetName(WIN32_FIND_DATAA* pFound, const std::u16string& name) { GiveCutText(ToAnsi(name), pFound->cFileName, MAX_PATH); }

template<class Data>
void FillIn(const struct stat& status, Data* pFound) {
    const bool isFolder = S_ISDIR(status.st_mode);
    *pFound = {};
    pFound->dwFileAttributes = AttributesOf(status);
    pFound->ftLastWriteTime = FileTimeFromTicks(TicksFromUnix(status.st_mtim));
    pFound->ftCreationTime = pFound->ftLastAccessTime = pFound->ftLastWriteTime;
    pFound->nFileSizeHigh = isFolder ? 0 : static_cast<DWORD>(status.st_size >> 32);
    pFound->nFileSizeLow = isFolder ? 0 : static_cast<DWORD>(status.st_size);
}

template<class Data>
bool FillIn(const FoundFile* pFile, Data* pFound) {
    if (!pFile) return false;
    FillIn(pFile->status, pFound);
    SetName(pFound, pFile->name);
    return true;
}

template<class Data>
HANDLE FindFirst(std::u16string_view pattern, Data* pFound) {
    const auto search = std::make_shared<FileSearch>(pattern);
    return FillIn(search->Next(), pFound) ? AddHandle(search) : INVALID_HANDLE_VALUE;
}

template<class Data>
BOOL FindNext(HANDLE hFind, Data* pFound) {
    const auto search = FindObject<FileSearch>(hFind);
    return search && FillIn(search->Next(), pFound);
}

}

}   // namespace platform

using namespace platform;

HANDLE FindFirstFileW(const WCHAR* szPattern, WIN32_FIND_DATAW* pFound) {
    return FailsAsPlanned(__func__) ? INVALID_HANDLE_VALUE : FindFirst(szPattern, pFound);
}
HANDLE FindFirstFileA(const char* szPattern, WIN32_FIND_DATAA* pFound) {
    return FailsAsPlanned("FindFirstFileW") ? INVALID_HANDLE_VALUE : FindFirst(FromAnsi(szPattern), pFound);
}
BOOL FindNextFileW(HANDLE hFind, WIN32_FIND_DATAW* pFound) { return FindNext(hFind, pFound); }
BOOL FindNextFileA(HANDLE hFind, WIN32_FIND_DATAA* pFound) { return FindNext(hFind, pFound); }
BOOL FindClose(HANDLE hFind) { return FindObject<FileSearch>(hFind) && RemoveHandle(hFind); }

BOOL GetFileAttributesExW(const WCHAR* szPath, GET_FILEEX_INFO_LEVELS, void* pInfo) {
    if (FailsAsPlanned(__func__)) return FALSE;
    struct stat status;
    if (stat(SpellFile(szPath).c_str(), &status) != 0) {
        const FileLocation location = LocateFile(szPath);
        if (!location.Exists()) return Fail(location.dwError);
        status = location.status;
    }
    FillIn(status, static_cast<WIN32_FILE_ATTRIBUTE_DATA*>(pInfo));
    return TRUE;
}
