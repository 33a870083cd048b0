#include "universal/setup/CVSACT.h"
#include <thread>
#include "common/ComPtr.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

// ---- which printers the tool can configure -------------------------------------------------------------------------------------

class AutoConfiguration : public PrinterTest {
protected:
    static constexpr bool NONE = false, OLDER = true, NEWER = true, UNIVERSAL = true;

    static PrinterData OpenOnPort(const host::Port& port, bool bOlderTool, bool bNewerTool) {
        host::AddPort(port);
        host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = port.name, .server = u""});
        PrinterData pPrinterData = Open();
        pPrinterData->GetModelHeader()->Flags3.SupportVACT = bOlderTool;
        pPrinterData->GetModelHeader()->Flags6.SupportVACT2 = bNewerTool;
        return pPrinterData;
    }
    static void InstallOlderTool() {
        const RegKey hKey = CreateRegKey(HKEY_LOCAL_MACHINE, u"Software\\Wow6432Node\\Velmora Drun\\BIDI Support");
        RegSetValueExA(hKey.get(), "InstallPath", 0, REG_SZ, reinterpret_cast<const BYTE*>("C:\\Tool"), 8);
    }
    static void InstallNewerTool() { Put(DRIVER_FOLDER + host::Text(u"vact2.exe"), "program"); }
};

TEST_F(AutoConfiguration, NeedsAToolThatTheModelKnows) {
    const struct {
        const char* what;
        bool bOlderTool, bNewerTool, bUniversal;
        bool bWithOlder, bWithBoth;   // answers once the older tool is there, then the newer one too
    } cases[] = {
        {"no tool", NONE, NONE, false, false, false},
        {"older tool", OLDER, NONE, false, true, true},
        {"both tools", OLDER, NEWER, false, false, true},
        {"newer tool alone", NONE, NEWER, false, false, false},
        {"newer tool alone, universal driver", NONE, NEWER, UNIVERSAL, false, true},
    };
    for (const auto& [what, bOlderTool, bNewerTool, bUniversal, bWithOlder, bWithBoth] : cases) {
        const PrinterData pPrinterData = OpenOnPort({u"WSD-1", u"WSD Port", u"WSD Port"}, bOlderTool, bNewerTool);
        pPrinterData->SetUniversalDriver(bUniversal);
        std::filesystem::remove(PlatformPath(DRIVER_FOLDER + host::Text(u"vact2.exe")));
        RegDeleteKeyW(HKEY_LOCAL_MACHINE, u"Software\\Wow6432Node\\Velmora Drun\\BIDI Support");
        EXPECT_FALSE(CVSACT(*pPrinterData).Init()) << what;
        InstallOlderTool();
        EXPECT_EQ(CVSACT(*pPrinterData).Init(), bWithOlder) << what;
        InstallNewerTool();
        EXPECT_EQ(CVSACT(*pPrinterData).Init(), bWithBoth) << what;
    }
}

TEST_F(AutoConfiguration, NeedsADeviceInTheNetwork) {
    InstallOlderTool();
    const struct {
        host::Port port;
        bool bNetwork;
    } cases[] = {
        {{u"LPT1:", u"Local Port", u"Printer Port"}, false},
        {{u"COM1:", u"Other", u"TCP/IP"}, false},
        {{u"10.0.0.1", u"Standard TCP/IP Port", u"Standard TCP/IP Port"}, true},
        {{u"WSD-1", u"WSD Port", u"WSD Port"}, true},
        {{u"USB001", u"USB Monitor", u"Virtual printer port for USB"}, false},
        {{u"C:\\Out", u"Local Port", u"Local Port"}, false},
        {{u"Silent", u"Other", u"", true}, false},
    };
    for (const auto& [port, bNetwork] : cases) {
        const PrinterData pPrinterData = OpenOnPort(port, OLDER, NONE);
        EXPECT_EQ(CVSACT(*pPrinterData).Init(), bNetwork) << Utf8FromUtf16(port.name);
    }
}

// ---- the address of a device -----------------------------------------------------------------------------------------------------

class DeviceAddress : public HostTest {
protected:
    static constexpr char16_t PORT[] = u"WSD-1";

    void TearDown() override {
        HostTest::TearDown();
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }
    static host::Property Name(const host::Text& name) { return {{7, 7, 7, {7}}, 2, {name}}; }
    static host::Property Address(const std::vector<host::Text>& texts) {
        return {{0x656A3BB3, 0xECC0, 0x43FD, {0x84, 0x77, 0x4A, 0xE0, 0x40, 0x4A, 0x96, 0xCD}}, 12297, texts};
    }
    static std::string Find() { return Utf8FromUtf16(CVSACT::GetIPAddressFromWSDPort(PORT).value_or(u"no COM")); }
};

TEST_F(DeviceAddress, IsThatOfTheDeviceNamedLikeThePort) {
    using Devices = std::vector<std::vector<host::Property>>;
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
        EXPECT_EQ(Find(), "10.0.0.1");
    }
}

TEST_F(DeviceAddress, IsFoundOnThreadsOfBothKinds) {
    host::AddDiscoveredDevice({Name(PORT), Address({u"10.0.0.1"})});
    for (const DWORD dwModel : {COINIT_MULTITHREADED, COINIT_APARTMENTTHREADED})
        std::thread([=] {
            const ComScope com(dwModel);
            EXPECT_EQ(Find(), "10.0.0.1");
            EXPECT_EQ(CoInitializeEx(nullptr, dwModel), S_FALSE) << "the thread's own use goes on";
            CoUninitialize();
        }).join();
}

}   // namespace
