/*
 * Checks that requests for help are recorded in the order of the calls, whether or not they
 * succeed, and that taking the records empties them.
 */
#include "platform/shell.h"
#include "tests/HostTest.h"

namespace {

using Help = HostTest;

TEST_F(Help, IsWrittenDownWithItsPage) {
    Put(u"C:\\printer.chm", "pages");
    EXPECT_TRUE(HtmlHelpA(nullptr, "C:\\printer.chm", HH_HELP_CONTEXT, 18));
    // The file does not exist, so the call fails but is still recorded. The name is split at "::"
    // into file and topic.
    EXPECT_FALSE(HtmlHelpA(nullptr, "C:\\missing.chm::/login.htm", HH_DISPLAY_TOPIC, 0));
    EXPECT_TRUE(WinHelpA(nullptr, "printer.hlp", HELP_CONTEXT, 5));
    const std::vector<host::Help> help = host::TakeHelp();
    ASSERT_EQ(help.size(), 3u);
    EXPECT_EQ(help[0].file, u"C:\\printer.chm");
    EXPECT_EQ(help[0].data, 18u);
    EXPECT_EQ(help[1].file, u"C:\\missing.chm");
    EXPECT_EQ(help[1].topic, u"/login.htm");
    EXPECT_EQ(help[2].command, HELP_CONTEXT);
    EXPECT_TRUE(host::TakeHelp().empty());
}

}   // namespace
