/*
 * Checks that the copy of a secret is overwritten with zeros when it is destroyed.
 */
#include "common/SecretCopy.h"
#include <gtest/gtest.h>
#include <algorithm>
#include <optional>

namespace {

struct Login {
    char szPassword[16];
};

TEST(SecretCopies, LeaveNothingInMemory) {
    const Login login = {"s3cret"};
    std::optional<SecretCopy<Login>> copy(login);
    // The optional's storage outlives the reset; volatile keeps the reads from being optimised
    // away.
    const auto* const pMemory = reinterpret_cast<const volatile BYTE*>(&copy);
    EXPECT_STREQ(copy->szPassword, login.szPassword);
    copy.reset();
    EXPECT_TRUE(std::all_of(pMemory, pMemory + sizeof login, [](BYTE byte) { return byte == 0; }));
}

}   // namespace
