#include "host/ConfigurationTool.h"
#include "tests/universal/UniversalPrinter.h"
#include "universal/search/DeviceQueries.h"
#include "universal/setup/CVSACT.h"

namespace {

class UniversalConfiguration : public UniversalPrinter {};

TEST_F(UniversalConfiguration, KnowsItsDevice) {
    EXPECT_TRUE(GetPrinter().IsUniversalDriver());
    EXPECT_EQ(DeviceQueries(GetPrinter()).AskModelName(SAMPLE_ADDRESS), "Sample Colour");
    EXPECT_TRUE(GetPrinter().GetModelHeader());
}

}   // namespace
