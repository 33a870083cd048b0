#include "common/Files.h"
#include <string>

bool FileHandle::Close() { return *this && CloseHandle(std::exchange(m_hFile, INVALID_HANDLE_VALUE)); }

FileHandle OpenForReading(const WCHAR* szPath) {
    return FileHandle(
        CreateFileW(szPath, GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_DELETE, nullptr, OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, nullptr));
}

bool IsFileGone(const WCHAR* szPath) {
    if (OpenForReading(szPath)) return false;
    const DWORD dwError = GetLastError();
    return dwError == ERROR_FILE_NOT_FOUND || dwError == ERROR_INVALID_NAME;   // no file can have that one
}

bool GetWriteTime(const WCHAR* szPath, FILETIME* pTime) {
    WIN32_FILE_ATTRIBUTE_DATA facts;
    if (!GetFileAttributesExW(szPath, GetFileExInfoStandard, &facts)) return false;
    *pTime = facts.ftLastWriteTime;
    return true;
}

bool GetFileFacts(const WCHAR* szPath, FILE_BASIC_INFO* pFacts) {
    const FileHandle file(
        CreateFileW(szPath, 0, FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, nullptr, OPEN_EXISTING, 0, nullptr));
    return file && GetFileInformationByHandleEx(file.Get(), FileBasicInfo, pFacts, sizeof *pFacts);
}

bool ReadFileBytes(const WCHAR* szPath, std::vector<BYTE>* pBytes) {
    const FileHandle file = OpenForReading(szPath);
    if (!file) return false;
    const DWORD cbFile = GetFileSize(file.Get(), nullptr);
    if (cbFile == 0xFFFFFFFF) return false;
    std::vector<BYTE> bytes(cbFile);
    DWORD cbRead = 0;
    if (!ReadFile(file.Get(), bytes.data(), cbFile, &cbRead, nullptr)) return false;
    bytes.resize(cbRead);
    *pBytes = std::move(bytes);
    return true;
}

static bool WriteNewFile(const WCHAR* szPath, std::initializer_list<std::span<const BYTE>> pieces) {
    FileHandle file(CreateFileW(szPath, GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr));
    if (!file) return false;
    for (const std::span<const BYTE> piece : pieces) {
        DWORD cbWritten = 0;
        if (!WriteFile(file.Get(), piece.data(), static_cast<DWORD>(piece.size()), &cbWritten, nullptr) || cbWritten != piece.size())
            return false;
    }
    return file.Close();
}

bool ReplaceFileBytes(const WCHAR* szPath, std::initializer_list<std::span<const BYTE>> pieces) {
    // Processes and threads that write the same file at once each need a name of their own.
    WCHAR szSuffix[32];
    FormatW(szSuffix, std::size(szSuffix), u".%x-%x", GetCurrentProcessId(), GetCurrentThreadId());
    const std::u16string beside = std::u16string(szPath) + szSuffix;
    if (WriteNewFile(beside.c_str(), pieces) && MoveFileExW(beside.c_str(), szPath, MOVEFILE_REPLACE_EXISTING)) return true;
    const DWORD dwError = GetLastError();
    DeleteFileW(beside.c_str());
    SetLastError(dwError);
    return false;
}
