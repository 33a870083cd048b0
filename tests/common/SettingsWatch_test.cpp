/*
 * Checks that a watch notices a changed number and that it holds nothing open in the print
 * isolation host.
 */
#include "common/SettingsWatch.h"
#include "tests/HostTest.h"

namespace {

class SettingsWatches : public HostTest {
protected:
    static void Change(DWORD dwNumber) { SetRegistryNumber(HKEY_CURRENT_USER, "SOFTWARE\\Velmora Drun", "Number", dwNumber); }
};

TEST_F(SettingsWatches, TellOfAnyChange) {
    Change(1);
    const SettingsWatch watch;
    EXPECT_TRUE(watch.IsUnchanged());
    Change(2);
    EXPECT_FALSE(watch.IsUnchanged());
}

TEST_F(SettingsWatches, LetUsersLogOffWhileOthersPrintForThem) {
    host::Settings().programPath = u"C:\\Windows\\System32\\PrintIsolationHost.exe";
    const SettingsWatch watch;
    // Nothing was changed, but in this host the watch reports a change all the same.
    EXPECT_FALSE(watch.IsUnchanged());
    // Stopped while the watch still exists, so a key that it held would show up as a leak.
    host::Stop();
    EXPECT_EQ(host::Leaks(), std::vector<std::string>()) << "what the watch holds open";
    host::Start(m_folder);
}

}   // namespace
