/*
 * Looks up the IP address behind a WSD port among devices that the simulated host pretends to have
 * discovered. A device is a list of properties in the order in which they are read, so the tests
 * can place its address before or behind its name. Devices stay known to the host until it is
 * stopped, and a failure set with host::Fail hits a single call.
 */
#include "printerdata/CWSDDiscovery.h"
#include <thread>
#include "common/ComPtr.h"
#include "platform/host.h"
#include "tests/HostTest.h"

namespace {

class DeviceAddress : public HostTest {
protected:
    static constexpr char16_t PORT[] = u"WSD-1";

    void TearDown() override {
        HostTest::TearDown();
        // Asked after the base class has torn down, so what it releases itself isn't taken for a
        // leak.
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }
    static host::Property Name(const host::Text& name) { return {{7, 7, 7, {7}}, 2, {name}}; }
    static host::Property Address(const std::vector<host::Text>& texts) {
        return {{0x656A3BB3, 0xECC0, 0x43FD, {0x84, 0x77, 0x4A, 0xE0, 0x40, 0x4A, 0x96, 0xCD}}, 12297, texts};
    }
    // No value at all is shown as "no COM", which keeps it apart from the empty string that stands
    // for no address found.
    static std::string Find() { return Utf8FromUtf16(GetIPAddressFromWSDPort(PORT).value_or(u"no COM")); }
};

TEST_F(DeviceAddress, IsThatOfTheDeviceNamedLikeThePort) {
    using Devices = std::vector<std::vector<host::Property>>;
    // An address counts only together with the name of its own device; one read earlier from
    // another device must not be carried over. The first address and the first matching device
    // win. Text that is more than an address is refused as a whole, not cut down to its valid
    // beginning.
    const struct {
        const char* what;
        Devices devices;
        std::string address;
    } cases[] = {
        {"nobody there", {}, ""},
        {"address first", {{Address({u"10.0.0.1"}), Name(PORT)}}, "10.0.0.1"},
        {"name first", {{Name(PORT), Address({u"10.0.0.1"})}}, "10.0.0.1"},
        {"several addresses", {{Name(PORT), Address({u"fe80::1%12", u"10.0.0.1"})}}, "fe80::1%12"},
        {"names differ in case", {{Name(u"wsd-1"), Address({u"10.0.0.1"})}}, ""},
        {"another device's before", {{Address({u"10.0.0.9"}), Name(u"WSD-9")}, {Name(PORT), Address({u"10.0.0.1"})}}, "10.0.0.1"},
        {"another device's before, none of its own", {{Address({u"10.0.0.9"}), Name(u"WSD-9")}, {Name(PORT)}}, ""},
        {"another device's behind", {{Name(PORT)}, {Address({u"10.0.0.9"}), Name(u"WSD-9")}}, ""},
        {"named twice", {{Name(PORT), Address({u"10.0.0.1"})}, {Name(PORT), Address({u"10.0.0.2"})}}, "10.0.0.1"},
        {"more than an address", {{Name(PORT), Address({u"10.0.0.1 /P:\"Other\""})}}, ""},
        {"more than a link", {{Name(PORT), Address({u"fe80::1%1 /T:0"})}}, ""},
        {"far too long", {{Name(PORT), Address({host::Text(5000, u'1')})}}, ""},
    };
    for (const auto& [what, devices, address] : cases) {
        // Restarting the host forgets the devices of the case before.
        host::Stop();
        host::Start(m_folder);
        for (const auto& device : devices) host::AddDiscoveredDevice(device);
        EXPECT_EQ(Find(), address) << what;
    }
}

TEST_F(DeviceAddress, IsLeftOutWhenTheSearchFails) {
    host::AddDiscoveredDevice({Name(PORT), Address({u"10.0.0.1"})});
    for (const auto& [szFunction, hr] :
         {std::pair{"CoCreateInstance", REGDB_E_CLASSNOTREG}, {"Execute", E_PENDING}, {"Execute", E_FAIL}, {"OpenPropertyStore", E_FAIL}}) {
        host::Fail(szFunction, static_cast<DWORD>(hr));
        EXPECT_EQ(Find(), "") << szFunction;
        // The second search succeeds with the same device, so nothing of the failed one lingers.
        EXPECT_EQ(Find(), "10.0.0.1");
    }
}

TEST_F(DeviceAddress, IsFoundOnThreadsOfBothKinds) {
    host::AddDiscoveredDevice({Name(PORT), Address({u"10.0.0.1"})});
    for (const DWORD dwModel : {COINIT_MULTITHREADED, COINIT_APARTMENTTHREADED})
        std::thread([=] {
            const ComScope com(dwModel);
            EXPECT_EQ(Find(), "10.0.0.1");
            // S_FALSE means that COM is still initialised on this thread: the search has undone no
            // more than its own initialisation. This call counts as a success as well, hence the
            // CoUninitialize that follows.
            EXPECT_EQ(CoInitializeEx(nullptr, dwModel), S_FALSE) << "the thread's own use goes on";
            CoUninitialize();
        }).join();
}

}   // namespace
