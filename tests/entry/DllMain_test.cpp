/*
 * Loads the driver's module, lets one thread come and go, unloads it again and asks the host what
 * is left over.
 */
#include "platform/kernel.h"
#include "tests/Folders.h"
#include "tests/HostTest.h"

namespace {

class DriverModule : public HostTest {
protected:
    void SetUp() override {
        HostTest::SetUp();
        std::filesystem::copy_file(MODULE_FOLDER + "/QVUU60_X.dll", PlatformPath(PATH));
    }
    static constexpr char16_t PATH[] = u"C:\\Windows\\System32\\QVUU60_X.dll";
};

TEST_F(DriverModule, LeavesNothingBehindAfterThreadsCameAndWent) {
    const HMODULE hModule = LoadLibraryW(PATH);
    ASSERT_TRUE(hModule);
    // The thread's function does nothing: its start and its end alone are what the loaded module
    // is told of.
    const HANDLE hThread = CreateThread(
        nullptr, 0, [](void*) -> DWORD { return 0; }, nullptr, 0, nullptr);
    WaitForSingleObject(hThread, INFINITE);
    CloseHandle(hThread);
    FreeLibrary(hModule);
    EXPECT_FALSE(GetModuleHandleW(PATH));
    host::Stop();
    EXPECT_EQ(host::Leaks(), std::vector<std::string>{});
}

}   // namespace
