/*
 * Checks that the buffer a value was read into is wiped after use.
 */
#include "common/StoredValue.h"
#include <gtest/gtest.h>
#include <algorithm>

namespace {

// Passwords are read, too.
TEST(StoredValues, LeaveNothingWhereTheyWereRead) {
    const std::string secret = "s3cret";
    std::string left;
    // The second read looks at its buffer before filling it, where the first one's secret would
    // still stand if the memory is reused.
    for (int n = 0; n < 2; ++n)
        ReadWholeValue([&](DWORD*, BYTE* pData, DWORD* pcbData) {
            left.assign(pData, pData + secret.size());
            std::ranges::copy(secret, pData);
            *pcbData = static_cast<DWORD>(secret.size());
            return ERROR_SUCCESS;
        });
    EXPECT_NE(left, secret);
}

}   // namespace
