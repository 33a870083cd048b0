/*
 * Checks that a user's settings can still be read if the first attempt to open their root is
 * refused.
 */
#include "common/UserRoot.h"
#include "common/StoredValue.h"
#include "tests/HostTest.h"

namespace {

using UserRoots = HostTest;

TEST_F(UserRoots, CanBeReadWithARestrictedToken) {
    constexpr DWORD NUMBER = 7;
    SetRegistryNumber(HKEY_CURRENT_USER, "SOFTWARE\\Velmora Drun", "Number", NUMBER);
    host::Settings().programPath = u"C:\\Windows\\System32\\PrintIsolationHost.exe";
    const auto read = [] { return ReadRegValue(UserRoot("test"), u"SOFTWARE\\Velmora Drun", u"Number").Get<DWORD>(); };
    host::Fail("RegOpenCurrentUser", ERROR_ACCESS_DENIED);   // for writing
    EXPECT_EQ(read(), NUMBER);
    // Only a refusal leads to another attempt; a different error leaves the value empty.
    host::Fail("RegOpenCurrentUser", ERROR_REGISTRY_IO_FAILED);
    EXPECT_EQ(read(), std::nullopt);
}

}   // namespace
