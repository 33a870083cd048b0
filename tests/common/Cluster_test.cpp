#include "common/Cluster.h"
#include "common/DebugLog.h"
#include "platform/kernel.h"
#include "tests/Folders.h"
#include "tests/HostTest.h"

namespace {

class ClusterTest : public HostTest {
protected:
    static void InstallCluster() {
        std::filesystem::copy_file(TEST_MODULE_FOLDER + "/ClusApi.dll", PlatformPath(u"C:\\Windows\\System32\\ClusApi.dll"));
    }
};

TEST_F(ClusterTest, MostComputersBelongToNone) {
    EXPECT_EQ(GetClusterState(), ClusterState::None);
    EXPECT_EQ(FindClusterSpooler(u"C:\\2222\\driver.dll"), u"");
    InstallCluster();
    const std::pair<host::Text, ClusterState> cases[] = {
        {u"OUTSIDE", ClusterState::None}, {u"CLOSED", ClusterState::AccessDenied}, {u"NODE1", ClusterState::Member}};
    for (const auto& [computer, state] : cases) {
        host::Settings().computer = computer;
        EXPECT_EQ(GetClusterState(), state) << static_cast<int>(state);
    }
    host::Settings().major = 5;
    host::Settings().minor = 1;
    EXPECT_EQ(GetClusterState(), ClusterState::None);
}

TEST_F(ClusterTest, TheSpoolerIsTheOneThatHasTheDriver) {
    InstallCluster();
    EXPECT_EQ(FindClusterSpooler(u"C:\\1111\\driver.dll"), u"1111");
    EXPECT_EQ(FindClusterSpooler(u"C:\\2222\\driver.dll"), u"2222");
    EXPECT_EQ(FindClusterSpooler(u"C:\\driver.dll"), u"");
    EXPECT_EQ(FindClusterSpooler(u""), u"");
    host::Settings().computer = u"CLOSED";
    EXPECT_EQ(FindClusterSpooler(u"C:\\1111\\driver.dll"), u"");
    host::Stop();
    EXPECT_EQ(host::Leaks(), std::vector<std::string>());
}

}   // namespace
