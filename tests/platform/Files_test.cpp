#include <array>
#include "tests/HostTest.h"

namespace {

constexpr DWORD SHARE_ALL = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;

class Files : public HostTest {
protected:
    static HANDLE Open(const host::Text& path, DWORD dwAccess, DWORD dwShare = FILE_SHARE_READ, DWORD dwFlags = 0) {
        return CreateFileW(path.c_str(), dwAccess, dwShare, nullptr, OPEN_EXISTING, dwFlags, nullptr);
    }
    static HANDLE Create(const host::Text& path) {
        return CreateFileW(path.c_str(), GENERIC_READ | GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr);
    }

    const host::Text m_file = u"C:\\Windows\\Temp\\file.bin";
};

#define EXPECT_FAILS(call, failure, error)  \
    do {                                    \
        SetLastError(0);                    \
        EXPECT_EQ(call, failure);           \
        EXPECT_EQ(GetLastError(), (error)); \
    } while (false)

TEST_F(Files, WhatIsWrittenIsReadBack) {
    HANDLE hFile = Create(m_file);
    ASSERT_NE(hFile, INVALID_HANDLE_VALUE);
    DWORD cb = 0;
    EXPECT_TRUE(WriteFile(hFile, "0123456789", 10, &cb, nullptr));
    EXPECT_EQ(cb, 10u);
    EXPECT_EQ(SetFilePointer(hFile, -4, nullptr, FILE_END), 6u);
    std::array<char, 100> buffer{};
    EXPECT_TRUE(ReadFile(hFile, buffer.data(), buffer.size(), &cb, nullptr));
    EXPECT_EQ(std::string(buffer.data(), cb), "6789");
    EXPECT_TRUE(ReadFile(hFile, buffer.data(), buffer.size(), &cb, nullptr));
    EXPECT_EQ(cb, 0u);

    EXPECT_EQ(SetFilePointer(hFile, 3, nullptr, FILE_BEGIN), 3u);
    EXPECT_TRUE(SetEndOfFile(hFile));
    EXPECT_EQ(GetFileSize(hFile, nullptr), 3u);
    EXPECT_FAILS(SetFilePointer(hFile, -9, nullptr, FILE_CURRENT), INVALID_SET_FILE_POINTER, ERROR_NEGATIVE_SEEK);
    EXPECT_TRUE(CloseHandle(hFile));
    EXPECT_FAILS(CloseHandle(hFile), FALSE, ERROR_INVALID_HANDLE);
    EXPECT_EQ(Content(m_file), "012");
}

TEST_F(Files, OpeningTellsWhyItFails) {
    Put(m_file, "x");
    ASSERT_TRUE(SetFileAttributesW(m_file.c_str(), FILE_ATTRIBUTE_READONLY));
    const struct {
        const char16_t* szPath;
        DWORD dwAccess, dwDisposition, dwError;
    } cases[] = {
        {u"C:\\Windows\\Temp\\none", GENERIC_READ, OPEN_EXISTING, ERROR_FILE_NOT_FOUND},
        {u"C:\\Windows\\None\\none", GENERIC_READ, OPEN_EXISTING, ERROR_PATH_NOT_FOUND},
        {u"C:\\Windows\\None\\none", GENERIC_WRITE, CREATE_ALWAYS, ERROR_PATH_NOT_FOUND},
        {u"D:\\", GENERIC_READ, OPEN_EXISTING, ERROR_PATH_NOT_FOUND},
        {u"C:\\Windows\\Temp\\FILE.bin\\none", GENERIC_READ, OPEN_EXISTING, ERROR_PATH_NOT_FOUND},
        {u"C:\\Windows\\Temp\\file.bin", GENERIC_WRITE, OPEN_EXISTING, ERROR_ACCESS_DENIED},
        {u"C:\\Windows\\Temp\\file.bin", GENERIC_WRITE, CREATE_ALWAYS, ERROR_ACCESS_DENIED},
        {u"C:\\Windows\\Temp", GENERIC_READ, OPEN_EXISTING, ERROR_ACCESS_DENIED},
        {u"C:\\Windows\\Temp\\a*b", GENERIC_READ, OPEN_EXISTING, ERROR_INVALID_NAME},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(Utf8FromUtf16(test.szPath));
        EXPECT_FAILS(CreateFileW(test.szPath, test.dwAccess, SHARE_ALL, nullptr, test.dwDisposition, 0, nullptr), INVALID_HANDLE_VALUE,
                     test.dwError);
    }
    EXPECT_EQ(Content(m_file), "x");
    HANDLE hFolder = Open(u"C:\\Windows\\Temp", GENERIC_READ, SHARE_ALL, FILE_FLAG_BACKUP_SEMANTICS);
    EXPECT_NE(hFolder, INVALID_HANDLE_VALUE);
    CloseHandle(hFolder);
}

TEST_F(Files, ShareModesHoldInBothDirections) {
    Put(m_file, "kept");
    const struct {
        DWORD dwFirstAccess, dwFirstShare, dwAccess, dwShare;
        bool opens;
    } cases[] = {
        {GENERIC_READ, FILE_SHARE_READ, GENERIC_READ, FILE_SHARE_READ, true},
        {GENERIC_READ, FILE_SHARE_READ, GENERIC_WRITE, SHARE_ALL, false},
        {GENERIC_WRITE, SHARE_ALL, GENERIC_READ, FILE_SHARE_READ, false},
        {GENERIC_WRITE, SHARE_ALL, GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_WRITE, true},
        {GENERIC_READ, 0, 0, 0, true},   // asking for facts only disturbs nobody
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        HANDLE hFirst = Open(m_file, test.dwFirstAccess, test.dwFirstShare);
        HANDLE hSecond = Open(m_file, test.dwAccess, test.dwShare);
        EXPECT_EQ(hSecond != INVALID_HANDLE_VALUE, test.opens);
        CloseHandle(hSecond);
        CloseHandle(hFirst);
    }

    HANDLE hHeld = host::HoldFile(m_file);
    EXPECT_FAILS(Create(m_file), INVALID_HANDLE_VALUE, ERROR_SHARING_VIOLATION);
    EXPECT_FAILS(DeleteFileW(m_file.c_str()), FALSE, ERROR_SHARING_VIOLATION);
    EXPECT_FAILS(MoveFileExW(m_file.c_str(), u"C:\\Windows\\Temp\\other", 0), FALSE, ERROR_SHARING_VIOLATION);
    EXPECT_EQ(Content(m_file), "kept");
    CloseHandle(hHeld);
    EXPECT_TRUE(DeleteFileW(m_file.c_str()));
}

TEST_F(Files, MovingReplacesOnlyWhenAsked) {
    const host::Text target = u"C:\\Windows\\Temp\\Target";
    Put(m_file, "new");
    Put(target, "old");
    EXPECT_FAILS(MoveFileExW(m_file.c_str(), target.c_str(), 0), FALSE, ERROR_ALREADY_EXISTS);
    ASSERT_TRUE(SetFileAttributesW(target.c_str(), FILE_ATTRIBUTE_READONLY));
    EXPECT_FAILS(MoveFileExW(m_file.c_str(), target.c_str(), MOVEFILE_REPLACE_EXISTING), FALSE, ERROR_ACCESS_DENIED);
    EXPECT_FAILS(DeleteFileW(target.c_str()), FALSE, ERROR_ACCESS_DENIED);
    ASSERT_TRUE(SetFileAttributesW(target.c_str(), FILE_ATTRIBUTE_NORMAL));
    EXPECT_TRUE(MoveFileExW(m_file.c_str(), u"c:\\windows\\temp\\TARGET", MOVEFILE_REPLACE_EXISTING));
    EXPECT_EQ(Content(target), "new");
    EXPECT_FAILS(DeleteFileW(m_file.c_str()), FALSE, ERROR_FILE_NOT_FOUND);
}

TEST_F(Files, FoldersAreMadeLevelByLevel) {
    EXPECT_FAILS(CreateDirectoryW(u"C:\\a\\b", nullptr), FALSE, ERROR_PATH_NOT_FOUND);
    EXPECT_TRUE(CreateDirectoryW(u"C:\\a", nullptr));
    EXPECT_TRUE(CreateDirectoryW(u"C:\\A\\b", nullptr));
    EXPECT_FAILS(CreateDirectoryW(u"C:\\A", nullptr), FALSE, ERROR_ALREADY_EXISTS);
}

TEST_F(Files, SearchesFindByPatternInNameOrder) {
    for (const char16_t* name : {u"b.TXT", u"A.txt", u"ab.txt", u"c.dat", u"noext"})
        Put(host::Text(u"C:\\Windows\\Temp\\") + name, "12345");
    ASSERT_TRUE(CreateDirectoryW(u"C:\\Windows\\Temp\\d.txt", nullptr));
    const struct {
        const char16_t* szPattern;
        std::string names;
    } cases[] = {
        {u"*.txt", "A.txt ab.txt b.TXT d.txt "},
        {u"?.txt", "A.txt b.TXT d.txt "},
        {u"*.*", "A.txt ab.txt b.TXT c.dat d.txt noext "},
        {u"*b*t", "ab.txt b.TXT "},
        {u"NOEXT", "noext "},
        {u"*.tx", ""},
    };
    for (const auto& test : cases) {
        WIN32_FIND_DATAW found;
        std::string names;
        HANDLE hFind = FindFirstFileW((host::Text(u"C:\\Windows\\temp\\") + test.szPattern).c_str(), &found);
        for (BOOL more = hFind != INVALID_HANDLE_VALUE; more; more = FindNextFileW(hFind, &found))
            names += Utf8FromUtf16(found.cFileName) + ' ';
        EXPECT_EQ(names, test.names);
        EXPECT_EQ(GetLastError(), names.empty() ? ERROR_FILE_NOT_FOUND : ERROR_NO_MORE_FILES);
        EXPECT_EQ(FindClose(hFind), !names.empty());
    }

    WIN32_FIND_DATAA found;
    HANDLE hFind = FindFirstFileA("C:\\Windows\\Temp\\D*", &found);
    EXPECT_STREQ(found.cFileName, "d.txt");
    EXPECT_EQ(found.dwFileAttributes, DWORD{FILE_ATTRIBUTE_DIRECTORY});
    EXPECT_FAILS(CloseHandle(hFind), FALSE, ERROR_INVALID_HANDLE);
    FindClose(hFind);
    EXPECT_FAILS(FindFirstFileA("C:\\None\\*", &found), INVALID_HANDLE_VALUE, ERROR_PATH_NOT_FOUND);
}

TEST_F(Files, AFileKeepsItsTimeUntilItChanges) {
    Put(m_file, "x");
    HANDLE hFile = Open(m_file, GENERIC_READ);
    FILETIME first{}, second{};
    char ch;
    EXPECT_TRUE(GetFileTime(hFile, nullptr, nullptr, &first));
    EXPECT_TRUE(ReadFile(hFile, &ch, 1, nullptr, nullptr));
    EXPECT_TRUE(GetFileTime(hFile, nullptr, &second, nullptr));
    EXPECT_EQ(first.dwLowDateTime, second.dwLowDateTime);
    EXPECT_EQ(first.dwHighDateTime, second.dwHighDateTime);
    CloseHandle(hFile);

    WIN32_FILE_ATTRIBUTE_DATA facts;
    EXPECT_TRUE(GetFileAttributesExW(m_file.c_str(), GetFileExInfoStandard, &facts));
    EXPECT_EQ(facts.ftLastWriteTime.dwLowDateTime, first.dwLowDateTime);
    EXPECT_EQ(facts.nFileSizeLow, 1);
    EXPECT_FAILS(GetFileAttributesExW(u"C:\\None", GetFileExInfoStandard, &facts), FALSE, ERROR_FILE_NOT_FOUND);
}

TEST_F(Files, TheTimeOfTheLastChangeCannotBeSetBack) {
    const auto getFacts = [this] {
        FILE_BASIC_INFO facts{};
        const HANDLE hFile = Open(m_file, 0);
        EXPECT_FAILS(GetFileInformationByHandleEx(hFile, FileBasicInfo, &facts, sizeof facts - 1), FALSE, ERROR_BAD_LENGTH);
        EXPECT_TRUE(GetFileInformationByHandleEx(hFile, FileBasicInfo, &facts, sizeof facts));
        CloseHandle(hFile);
        return facts;
    };
    Put(m_file, "x");
    const FILE_BASIC_INFO before = getFacts();
    EXPECT_EQ(before.FileAttributes, DWORD{FILE_ATTRIBUTE_NORMAL});
    const std::filesystem::path path = PlatformPath(m_file);
    std::filesystem::last_write_time(path, std::filesystem::last_write_time(path) - std::chrono::seconds(10));
    const FILE_BASIC_INFO after = getFacts();
    EXPECT_EQ(before.LastWriteTime - after.LastWriteTime, 10 * 10'000'000);
    EXPECT_GE(after.ChangeTime, before.ChangeTime);
}

TEST_F(Files, TextsOfTheEnvironmentFitOrTellTheirSize) {
    host::Settings().environment[u"Temp"] = u"D:\\t";
    std::array<WCHAR, 8> buffer{};
    EXPECT_EQ(GetTempPathW(buffer.size(), buffer.data()), 5u);
    EXPECT_STREQ(Utf8FromUtf16(buffer.data()).c_str(), "D:\\t\\");
    EXPECT_EQ(GetSystemDirectoryW(buffer.data(), buffer.size()), 20u);
    EXPECT_STREQ(Utf8FromUtf16(buffer.data()).c_str(), "D:\\t\\");
    EXPECT_FAILS(GetEnvironmentVariableW(u"PATH", buffer.data(), buffer.size()), 0u, ERROR_ENVVAR_NOT_FOUND);
}

TEST_F(Files, HandlesLeftOpenAreReported) {
    Put(m_file, "x");
    Open(m_file, GENERIC_READ);
    host::Stop();
    EXPECT_EQ(host::Leaks(), std::vector<std::string>{"handle: file C:\\Windows\\Temp\\file.bin"});
}

TEST_F(Files, PlannedFailuresComeOnce) {
    host::Fail("CreateFileW", ERROR_DISK_FULL);
    EXPECT_FAILS(Create(m_file), INVALID_HANDLE_VALUE, ERROR_DISK_FULL);
    HANDLE hFile = Create(m_file);
    EXPECT_TRUE(CloseHandle(hFile));
}

}
