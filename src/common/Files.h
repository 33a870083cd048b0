// Files read whole and replaced whole, so that nobody ever meets half of one.
#pragma once
#include <initializer_list>
#include <span>
#include <utility>
#include <vector>
#include "platform/kernel.h"

class FileHandle {
public:
    FileHandle() = default;
    explicit FileHandle(HANDLE hOwned) : m_hFile(hOwned) {}
    FileHandle(FileHandle&& other) noexcept : m_hFile(std::exchange(other.m_hFile, INVALID_HANDLE_VALUE)) {}
    FileHandle& operator=(FileHandle&& other) noexcept {
        std::swap(m_hFile, other.m_hFile);
        return *this;
    }
    ~FileHandle() { Close(); }

    explicit operator bool() const { return m_hFile != INVALID_HANDLE_VALUE; }
    HANDLE Get() const { return m_hFile; }
    bool Close();   // false when it was not open or its last data could not be written

private:
    HANDLE m_hFile = INVALID_HANDLE_VALUE;
};

FileHandle OpenForReading(const WCHAR* szPath);   // others may read and replace the file meanwhile
bool IsFileGone(const WCHAR* szPath);             // not when it only can't be read
bool GetWriteTime(const WCHAR* szPath, FILETIME* pTime);
bool GetFileFacts(const WCHAR* szPath, FILE_BASIC_INFO* pFacts);

// Both answer false with the platform's last error set, and then leave the bytes, or the file, as they were.
bool ReadFileBytes(const WCHAR* szPath, std::vector<BYTE>* pBytes);
bool ReplaceFileBytes(const WCHAR* szPath, std::initializer_list<std::span<const BYTE>> pieces);   // written beside, then renamed
