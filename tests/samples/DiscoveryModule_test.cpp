/*
 * Asks three addresses for one SNMP value through the discovery DLL, and checks both the answer
 * and the least time that it takes.
 */
#include <chrono>
#include "plugin/DiscoveryDll.h"
#include "tests/printerdata/PrinterTest.h"

using DiscoveryModule = PrinterTest;

TEST_F(DiscoveryModule, HasAQuickASlowAndASilentDevice) {
    constexpr char NAME[] = ".1.3.6.1.2.1.25.3.2.1.3.1";
    constexpr struct {
        const char *szAddress, *szAnswer;
        int nMilliseconds;
    } CASES[] = {{"10.0.0.11", "Sample Colour", 0}, {"10.0.0.12", "Sample Mono", 2000}, {"10.0.0.13", "(silent)", 2000}};
    host::Settings().timeScale = 0.02;
    const DiscoveryDll discovery(DRIVER_FOLDER);
    for (const auto& device : CASES) {
        const auto start = std::chrono::steady_clock::now();
        EXPECT_EQ(discovery.Ask(device.szAddress, NAME, SNMP_PORT_TEST, "public", "public").value_or("(silent)"), device.szAnswer);
        // The time scale of 0.02 leaves one fiftieth of a wait: 2000 ms become at least 40 ms, and
        // 0 asks for no wait.
        EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(device.nMilliseconds / 50)) << device.szAddress;
    }
}
