#include <atomic>
#include <thread>
#include "tests/Folders.h"
#include "tests/HostTest.h"

namespace fs = std::filesystem;

namespace {

constexpr std::u16string_view DRIVER_FOLDER = u"C:\\Windows\\System32\\spool\\drivers\\ARM64\\3\\";

class Modules : public HostTest {
protected:
    void SetUp() override {
        HostTest::SetUp();
        Install("Notes.dll");
        fs::copy_file(TEST_MODULE_FOLDER + "/Refusing.dll", PlatformPath(DRIVER_FOLDER) + "/Refusing.dll");
    }

    static void Install(const std::string& fileName, std::u16string_view folder = DRIVER_FOLDER, const std::string& newName = "") {
        const std::string target = PlatformPath(folder) + "/" + (newName.empty() ? fileName : newName);
        fs::copy_file(fs::path(MODULE_FOLDER) / fileName, target);
        if (fs::exists(MODULE_FOLDER + "/" + fileName + ".res")) fs::copy_file(MODULE_FOLDER + "/" + fileName + ".res", target + ".res");
    }

    static host::Text InDriverFolder(std::u16string_view fileName) { return host::Text(DRIVER_FOLDER) + host::Text(fileName); }

    static std::string Log() {
        std::string log;
        for (const host::Text& line : host::TakeLog()) log += Utf8FromUtf16(line) + "; ";
        return log;
    }

    static int CountCalls(HMODULE hModule) {
        return reinterpret_cast<int (*)()>(reinterpret_cast<void*>(GetProcAddress(hModule, "CountCalls")))();
    }

    const host::Text m_notes = InDriverFolder(u"Notes.dll");
};

TEST_F(Modules, EachReferenceCountsAndTheLastOneUnloads) {
    HMODULE hFirst = LoadLibraryW(m_notes.c_str());
    ASSERT_TRUE(hFirst);
    EXPECT_EQ(LoadLibraryA("notes.DLL"), hFirst);
    EXPECT_EQ(GetModuleHandleW(u"NOTES.dll"), hFirst);
    EXPECT_EQ(GetModuleHandleW(InDriverFolder(u"..\\3\\notes.dll").c_str()), hFirst);
    EXPECT_EQ(GetModuleHandleW(u"C:\\Windows\\Notes.dll"), nullptr);
    EXPECT_EQ(GetLastError(), ERROR_MOD_NOT_FOUND);
    EXPECT_EQ(CountCalls(hFirst), 1);
    EXPECT_TRUE(FreeLibrary(hFirst));
    EXPECT_EQ(CountCalls(hFirst), 2);
    EXPECT_EQ(Log(), "constructed; notice 1; ");
    EXPECT_TRUE(FreeLibrary(hFirst));
    EXPECT_EQ(Log(), "notice 0; destroyed; ");
    EXPECT_EQ(GetModuleHandleW(u"Notes.dll"), nullptr);
    EXPECT_FALSE(FreeLibrary(hFirst));

    HMODULE hAgain = LoadLibraryW(m_notes.c_str());
    EXPECT_EQ(CountCalls(hAgain), 1);
    FreeLibrary(hAgain);
}

TEST_F(Modules, CopiesInOtherFoldersKeepTheirOwnState) {
    Install("Notes.dll", u"C:\\Windows\\Temp");
    HMODULE hFirst = LoadLibraryW(m_notes.c_str()), hSecond = LoadLibraryW(u"C:\\Windows\\Temp\\Notes.dll");
    EXPECT_NE(hFirst, hSecond);
    EXPECT_EQ(CountCalls(hFirst), 1);
    EXPECT_EQ(CountCalls(hFirst), 2);
    EXPECT_EQ(CountCalls(hSecond), 1);
    FreeLibrary(hFirst);
    FreeLibrary(hSecond);
}

TEST_F(Modules, AThreadKeepsItsModuleUntilItsEnd) {
    const HMODULE hModule = LoadLibraryW(m_notes.c_str());
    const HANDLE hSemaphore = CreateSemaphoreW(nullptr, 0, 1, nullptr);
    const HANDLE hThread =
        reinterpret_cast<HANDLE (*)(HANDLE)>(reinterpret_cast<void*>(GetProcAddress(hModule, "StartThread")))(hSemaphore);
    EXPECT_TRUE(FreeLibrary(hModule));
    EXPECT_EQ(GetModuleHandleW(u"Notes.dll"), hModule);
    ReleaseSemaphore(hSemaphore, 1, nullptr);
    EXPECT_EQ(WaitForSingleObject(hThread, INFINITE), DWORD{WAIT_OBJECT_0});
    EXPECT_EQ(GetModuleHandleW(u"Notes.dll"), nullptr);
    EXPECT_NE(Log().find("waited; notice 3; notice 0; destroyed; "), std::string::npos);
    CloseHandle(hThread);
    CloseHandle(hSemaphore);

    HMODULE hProgram = nullptr;
    EXPECT_TRUE(GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS, reinterpret_cast<const WCHAR*>(&Log), &hProgram));
    EXPECT_EQ(hProgram, GetModuleHandleW(nullptr));
}

TEST_F(Modules, FailuresLeaveNothingLoaded) {
    std::ofstream(PlatformPath(InDriverFolder(u"Broken.dll"))) << "no module";
    const struct {
        host::Text name;
        DWORD dwError;
    } cases[] = {{u"None.dll", ERROR_MOD_NOT_FOUND},
                 {u"", ERROR_MOD_NOT_FOUND},
                 {InDriverFolder(u"None.dll"), ERROR_MOD_NOT_FOUND},
                 {InDriverFolder(u"Broken.dll"), ERROR_MOD_NOT_FOUND},
                 {InDriverFolder(u"Refusing.dll"), ERROR_DLL_INIT_FAILED}};
    for (const auto& test : cases) {
        SCOPED_TRACE(Utf8FromUtf16(test.name));
        SetLastError(0);
        EXPECT_EQ(LoadLibraryW(test.name.c_str()), nullptr);
        EXPECT_EQ(GetLastError(), test.dwError);
        EXPECT_EQ(GetModuleHandleW(test.name.c_str()), nullptr);
    }
    EXPECT_TRUE(Log().ends_with("refused; "));
}

TEST_F(Modules, ACutOffFileIsRefusedOnceItLacksMoreThanItsTail) {
    const fs::path file = PlatformPath(m_notes);
    std::uintmax_t size = fs::file_size(file) - 1;   // without the last of the section headers, which nobody loads
    fs::resize_file(file, size);
    const HMODULE hModule = LoadLibraryW(m_notes.c_str());
    ASSERT_NE(hModule, nullptr);
    EXPECT_EQ(CountCalls(hModule), 1);
    FreeLibrary(hModule);
    bool isRefused = false;
    for (; size >= 1000; size -= 1000) {
        fs::resize_file(file, size);
        const HMODULE hShorter = LoadLibraryW(m_notes.c_str());
        EXPECT_FALSE(isRefused && hShorter) << size;
        isRefused = !hShorter;
        if (hShorter) FreeLibrary(hShorter);
    }
    EXPECT_TRUE(isRefused);
}

TEST_F(Modules, BareNamesAreLookedForBesideTheProgramThenInTheSystemFolder) {
    Install("Notes.dll", u"C:\\Windows\\System32");
    fs::create_directories(PlatformPath(u"C:\\App"));
    host::Settings().programPath = u"C:\\App\\app.exe";
    WCHAR szPath[MAX_PATH];
    for (const char* expected : {"C:\\Windows\\System32\\Notes.dll", "C:\\App\\Notes.dll"}) {
        HMODULE hModule = LoadLibraryW(u"notes.dll");
        EXPECT_EQ(GetModuleFileNameW(hModule, szPath, MAX_PATH), std::string(expected).size());
        EXPECT_EQ(Utf8FromUtf16(szPath), expected);
        FreeLibrary(hModule);
        if (szPath[3] != u'A') Install("Notes.dll", u"C:\\App");
    }
    EXPECT_EQ(GetModuleFileNameW(nullptr, szPath, 7), 7u);
    EXPECT_EQ(Utf8FromUtf16(szPath), "C:\\App");
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
}

TEST_F(Modules, OnlyOwnExportsAreFound) {
    HMODULE hModule = LoadLibraryW(m_notes.c_str());
    EXPECT_TRUE(GetProcAddress(hModule, "CountCalls"));
    for (const char* name : {"countcalls", "malloc", "None"}) {
        SetLastError(0);
        EXPECT_EQ(GetProcAddress(hModule, name), nullptr);
        EXPECT_EQ(GetLastError(), ERROR_PROC_NOT_FOUND);
    }
    FreeLibrary(hModule);
}

TEST_F(Modules, BuiltInModulesAreAlwaysThereUnlessHidden) {
    HMODULE hKernel = GetModuleHandleW(u"KERNEL32.dll");
    ASSERT_TRUE(hKernel);
    EXPECT_EQ(LoadLibraryW(u"c:\\windows\\system32\\Kernel32.dll"), hKernel);
    EXPECT_TRUE(FreeLibrary(hKernel));
    EXPECT_EQ(GetModuleHandleW(u"kernel32.dll"), hKernel);
    EXPECT_TRUE(GetProcAddress(hKernel, "GetNativeSystemInfo"));
    host::HideExport(u"Kernel32.DLL", "GetNativeSystemInfo");
    EXPECT_FALSE(GetProcAddress(hKernel, "GetNativeSystemInfo"));
    host::HideExport(u"Kernel32.DLL");
    EXPECT_FALSE(GetModuleHandleW(u"kernel32.dll"));
    EXPECT_FALSE(LoadLibraryW(u"kernel32.dll"));
}

TEST_F(Modules, ThreadsAreAnnouncedAndTheirValuesStillThereAtTheirEnd) {
    HMODULE hModule = LoadLibraryW(m_notes.c_str());
    const auto pfnKeep = reinterpret_cast<void (*)(const char*)>(reinterpret_cast<void*>(GetProcAddress(hModule, "KeepForThread")));
    Log();
    HANDLE hThread = CreateThread(
        nullptr, 0,
        [](void* keep) -> DWORD {
            reinterpret_cast<void (*)(const char*)>(keep)(" with value");
            return 0;
        },
        reinterpret_cast<void*>(pfnKeep), 0, nullptr);
    EXPECT_EQ(WaitForSingleObject(hThread, INFINITE), DWORD{WAIT_OBJECT_0});
    CloseHandle(hThread);
    EXPECT_EQ(Log(), "notice 2; notice 3 with value; ");
    std::thread([&] { pfnKeep(" of a foreign thread"); }).join();
    EXPECT_EQ(Log(), "notice 3 of a foreign thread; ");
    std::thread([] { Sleep(0); }).join();
    EXPECT_EQ(Log(), "");
    FreeLibrary(hModule);
}

TEST_F(Modules, TheEndIsToldToWhatIsStillLoaded) {
    LoadLibraryW(m_notes.c_str());
    LoadLibraryW(m_notes.c_str());
    Log();
    host::Stop();
    EXPECT_EQ(host::Leaks(), std::vector<std::string>{"module: " + Utf8FromUtf16(m_notes) + ", references left: 2"});
    host::Start(m_folder);
    HMODULE hModule = LoadLibraryW(m_notes.c_str());
    EXPECT_EQ(CountCalls(hModule), 1);
    FreeLibrary(hModule);
}

TEST_F(Modules, EightThreadsLoadAndUnloadAtOnce) {
    Install("Notes.dll", DRIVER_FOLDER, "Other.dll");
    std::atomic<int> failures = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i) {
        threads.emplace_back([&, name = InDriverFolder(i % 2 ? u"Notes.dll" : u"Other.dll")] {
            for (int round = 0; round < 200; ++round) {
                HMODULE hModule = LoadLibraryW(name.c_str());
                const bool isUsable = hModule && GetProcAddress(hModule, "CountCalls") && FindResourceW(hModule, u"Greeting", u"Texts");
                GetModuleHandleW(u"Other.dll");
                if (!isUsable || !FreeLibrary(hModule)) ++failures;
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(failures, 0);
    EXPECT_FALSE(GetModuleHandleW(u"Notes.dll"));
    EXPECT_FALSE(GetModuleHandleW(u"Other.dll"));
}

// ---- resources and versions --------------------------------------------------------------------------------------------------------

std::string ResourceText(HMODULE hModule, const WCHAR* szName, const WCHAR* szType) {
    HRSRC hResource = FindResourceW(hModule, szName, szType);
    if (!hResource) return "(none)";
    return {static_cast<const char*>(LockResource(LoadResource(hModule, hResource))), SizeofResource(hModule, hResource)};
}

TEST_F(Modules, ResourcesComeInTheUsersLanguage) {
    HMODULE hModule = LoadLibraryW(m_notes.c_str());
    const struct {
        LANGID language;
        const char* szText;
    } cases[] = {{0x0409, "Hello"}, {0x0407, "Hallo"}, {0x040C, "neutral"}};
    for (const auto& test : cases) {
        host::Settings().userLanguage = test.language;
        EXPECT_EQ(ResourceText(hModule, u"GREETING", u"texts"), test.szText);
    }
    EXPECT_EQ(ResourceText(hModule, MakeIntResourceW(100), u"Texts"), "only English");
    EXPECT_EQ(ResourceText(hModule, MakeIntResourceW(7), MakeIntResourceW(10)), "by number");
    EXPECT_EQ(ResourceText(hModule, MakeIntResourceW(8), MakeIntResourceW(10)), "(none)");
    EXPECT_EQ(ResourceText(nullptr, MakeIntResourceW(7), MakeIntResourceW(10)), "(none)");
    EXPECT_TRUE(FindResourceA(hModule, "greeting", "Texts"));
    FreeLibrary(hModule);
}

// A damaged file must never lead out of itself: cut or spoil it anywhere and read what is left.
TEST_F(Modules, DamagedResourceFilesAreSafe) {
    const std::string whole = Content(m_notes + u".res");
    for (std::size_t at = 0; at < whole.size(); ++at) {
        std::string spoilt = whole;
        if (at % 2) {
            spoilt.resize(at);
        } else {
            spoilt[at] = '\xFF';
        }
        Put(m_notes + u".res", spoilt);
        HMODULE hModule = LoadLibraryW(m_notes.c_str());
        ResourceText(hModule, u"Greeting", u"Texts");
        ResourceText(hModule, MakeIntResourceW(7), MakeIntResourceW(10));
        GetFileVersionInfoSizeW(m_notes.c_str(), nullptr);
        FreeLibrary(hModule);
    }
}

std::string Version(const host::Text& path) {
    BYTE block[100];
    void* pValue = nullptr;
    UINT cb = 0;
    const DWORD cbNeeded = GetFileVersionInfoSizeW(path.c_str(), nullptr);
    if (!cbNeeded || !GetFileVersionInfoW(path.c_str(), 0, cbNeeded, block) || !VerQueryValueW(block, u"\\", &pValue, &cb)) return "(none)";
    const auto* pInfo = static_cast<const VS_FIXEDFILEINFO*>(pValue);
    char szVersion[64];
    FormatA(szVersion, sizeof(szVersion), "%u.%u.%u.%u", HIWORD(pInfo->dwFileVersionMS), LOWORD(pInfo->dwFileVersionMS),
            HIWORD(pInfo->dwFileVersionLS), LOWORD(pInfo->dwFileVersionLS));
    return szVersion;
}

TEST_F(Modules, VersionsComeFromTheHostElseFromTheResources) {
    EXPECT_EQ(Version(m_notes), "3.5.1.20");
    host::SetFileVersion(InDriverFolder(u"NOTES.dll"), 1, 2, 3, 65535);
    EXPECT_EQ(Version(m_notes), "1.2.3.65535");
    EXPECT_EQ(Version(InDriverFolder(u"Refusing.dll")), "(none)");
    EXPECT_EQ(GetLastError(), ERROR_RESOURCE_DATA_NOT_FOUND);
    EXPECT_EQ(Version(InDriverFolder(u"None.dll")), "(none)");
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
}

}
