/*
 * Checks that the menu font scales with the resolution and that a structure without its size is
 * refused.
 */
#include "platform/graphics.h"
#include "platform/windows.h"
#include "tests/HostTest.h"

namespace {

class SystemParametersTest : public HostTest {};

TEST_F(SystemParametersTest, TheMenuFontFollowsTheResolution) {
    host::Settings().dpi = 144;
    NONCLIENTMETRICSW metrics = {};
    EXPECT_FALSE(SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, 0, &metrics, 0));
    metrics.cbSize = sizeof metrics;
    EXPECT_TRUE(SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, 0, &metrics, 0));
    // 12 pixels at 96 dpi become 12 * 144 / 96 = 18; the minus means character height.
    EXPECT_EQ(metrics.lfMenuFont.lfHeight, -18);
    EXPECT_EQ(metrics.lfMenuFont.lfFaceName, host::Text(u"Segoe UI"));
}

}   // namespace
