/*
 * Checks that the manager loads each module once, whatever the case of its name or the thread that
 * asks, and only between init and dispose. The fixture starts and ends the manager around each
 * test, and the tests put copies of one real module into the system folder under the name they
 * need.
 */
#include "plugin/CDllLoadMgr.h"
#include <set>
#include <thread>
#include "platform/kernel.h"
#include "tests/Folders.h"
#include "tests/HostTest.h"

namespace {

class CDllLoadMgrTest : public HostTest {
protected:
    void SetUp() override {
        HostTest::SetUp();
        m_manager.init();
    }
    void TearDown() override {
        m_manager.dispose();
        HostTest::TearDown();
        // Looked up last, when both the manager and the host have let go of what they held.
        EXPECT_EQ(host::Leaks(), std::vector<std::string>{});
    }
    static void Install(const char16_t* name) {
        std::filesystem::copy_file(MODULE_FOLDER + "/QVUU60_X.dll", PlatformPath(u"C:\\Windows\\System32\\" + std::u16string(name)));
    }

    CDllLoadMgr m_manager;
};

TEST_F(CDllLoadMgrTest, LoadsOnceWhateverTheLetterCase) {
    Install(u"QVAa60_X.dll");
    const HMODULE hModule = m_manager.LoadDll("QVAa60_X.dll");
    ASSERT_TRUE(hModule);
    EXPECT_EQ(m_manager.LoadDll("qvaa60_x.DLL"), hModule);
    // A single dispose has to unload the module, which works only if the second LoadDll added no
    // reference.
    m_manager.dispose();
    EXPECT_FALSE(GetModuleHandleA("QVAa60_X.dll")) << "a load was counted twice";
}

TEST_F(CDllLoadMgrTest, TriesAgainAfterAFailure) {
    EXPECT_FALSE(m_manager.LoadDll("QVAa60_X.dll"));
    Install(u"QVAa60_X.dll");
    EXPECT_TRUE(m_manager.LoadDll("QVAa60_X.dll"));
}

TEST_F(CDllLoadMgrTest, LoadsNothingOutsideItsLife) {
    Install(u"QVAa60_X.dll");
    m_manager.dispose();
    EXPECT_FALSE(m_manager.LoadDll("QVAa60_X.dll"));
    m_manager.init();
    EXPECT_TRUE(m_manager.LoadDll("QVAa60_X.dll"));
}

TEST_F(CDllLoadMgrTest, GivesAllThreadsTheSameModule) {
    Install(u"QVAa60_X.dll");
    std::vector<HMODULE> modules(8);
    {
        // The threads are joined when this block ends, so the handles are complete before they are
        // compared.
        std::vector<std::jthread> threads;
        for (HMODULE& hModule : modules) threads.emplace_back([&] { hModule = m_manager.LoadDll("QVAa60_X.dll"); });
    }
    EXPECT_TRUE(modules[0]);
    EXPECT_EQ(std::set(modules.begin(), modules.end()).size(), 1u);
}

}   // namespace
