#include <cstring>
#include "platform/registry.h"
#include "platform/spooler.h"
#include "tests/HostTest.h"

namespace {

WCHAR* Text(const WCHAR* text) { return const_cast<WCHAR*>(text); }

struct PrintersTest : HostTest {
    void SetUp() override {
        HostTest::SetUp();
        host::AddPort({u"LPT1:", u"Local Port", u"Local Port"});
        host::AddPort({u"IP_10.0.0.1", u"Standard TCP/IP Port", u"Standard TCP/IP Port"});
        host::AddPort({u"\\\\server\\share", u"Maker Port", u"", true});
        host::AddDriver({u"Driver", u"ui.dll", u"model.xml", u"ui.dll", {u"a.dll", u"b.xml"}});
        host::AddQueue({u"Office", u"Driver", u"LPT1:", u"", 3});
        host::AddQueue({u"Remote", u"Driver", u"LPT1:", u"server"});
        m_printer = Open(u"Office", PRINTER_ALL_ACCESS);
        ASSERT_NE(m_printer, nullptr);
    }
    void TearDown() override {
        EXPECT_TRUE(ClosePrinter(m_printer));
        HostTest::TearDown();
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }

    HANDLE Open(const WCHAR* name, DWORD access) {
        PRINTER_DEFAULTSW defaults{nullptr, nullptr, access};
        HANDLE printer = &defaults;
        const BOOL opened = OpenPrinterW(Text(name), &printer, access ? &defaults : nullptr);
        EXPECT_EQ(opened, printer != nullptr);
        return printer;
    }
    DWORD OpenError(const WCHAR* name, DWORD access = 0) {
        SetLastError(0);
        HANDLE printer = Open(name, access);
        if (printer) ClosePrinter(printer);
        return GetLastError();
    }

    // Asks for the size, checks that one byte less is refused, then reads.
    template<class Call>
    std::vector<BYTE> Ask(Call call) {
        DWORD needed = 0;
        EXPECT_FALSE(call(nullptr, 0, &needed));
        EXPECT_EQ(GetLastError(), 122u);
        std::vector<BYTE> block(needed);
        EXPECT_FALSE(call(block.data(), needed - 1, &needed));
        EXPECT_TRUE(call(block.data(), needed, &needed));
        EXPECT_EQ(needed, block.size());
        return block;
    }
    std::vector<BYTE> Info(HANDLE printer, DWORD level) {
        return Ask([=](BYTE* info, DWORD size, DWORD* needed) { return GetPrinterW(printer, level, info, size, needed); });
    }

    HANDLE m_printer = nullptr;
};

template<class Record>
const Record& As(const std::vector<BYTE>& block) {
    return *reinterpret_cast<const Record*>(block.data());
}

struct BigMode {
    DEVMODEW common{};
    BYTE extra[10172]{};

    explicit BigMode(SHORT copies) {
        common.dmSize = sizeof(common);
        common.dmDriverExtra = sizeof(extra);
        common.dmCopies = copies;
        extra[10171] = 0x5A;
    }
};

TEST_F(PrintersTest, NamesOfPrintersMonitorsAndPorts) {
    const struct {
        const WCHAR* name;
        DWORD error;
    } cases[] = {
        {u"office", 0},
        {u"\\\\HOST\\Office", 0},
        {u"\\\\server\\Remote", 0},
        {u"SERVER\\remote", 0},
        {u"Remote", 1801},
        {u"server\\Office", 1801},
        {u"", 1801},
        {nullptr, 1801},
        {u"\\\\server", 1801},
        {u"Office\\PrinterDriverData", 1801},
        {u",XcvMonitor Standard TCP/IP Port", 0},
        {u"server\\,XcvMonitor Standard TCP/IP Port", 0},
        {u",XcvMonitor Other", 1801},
        {u",XcvPort ip_10.0.0.1", 0},
        {u"\\\\server\\,XcvPort LPT1:", 0},
        {u",XcvPort LPT9:", 1801},
    };
    for (const auto& [name, error] : cases) EXPECT_EQ(OpenError(name), error) << (name ? Utf8FromUtf16(name) : "null");
    HKEY key;
    EXPECT_EQ(RegOpenKeyExA(HKEY_LOCAL_MACHINE, "SYSTEM\\CurrentControlSet\\Control\\Print\\Printers\\,,server,Remote", 0, KEY_READ, &key),
              0);
    RegCloseKey(key);
}

TEST_F(PrintersTest, RightsGoByUserAndQueue) {
    host::SetAccess(u"Office", u"guest", PRINTER_ACCESS_USE);
    host::SetAccess(u"Office", u"stranger", 0);
    host::Settings().user = u"Guest";
    EXPECT_EQ(OpenError(u"Office", PRINTER_ALL_ACCESS), 5u);
    EXPECT_EQ(OpenError(u"\\\\server\\Remote", PRINTER_ALL_ACCESS), 0u);

    HANDLE client = Open(u"Office", 0);
    BYTE data = 1;
    BigMode mode(1);
    PRINTER_INFO_8W info{&mode.common};
    SetLastError(0);
    EXPECT_EQ(SetPrinterDataW(client, Text(u"a"), REG_BINARY, &data, 1), 5u);
    EXPECT_EQ(DeletePrinterDataW(client, Text(u"a")), 5u);
    EXPECT_EQ(GetLastError(), 0u);
    EXPECT_FALSE(SetPrinterW(client, 8, reinterpret_cast<BYTE*>(&info), 0));
    EXPECT_EQ(GetLastError(), 5u);
    EXPECT_TRUE(SetPrinterW(client, 9, reinterpret_cast<BYTE*>(&info), 0));
    ClosePrinter(client);

    host::Settings().user = u"stranger";
    EXPECT_EQ(OpenError(u"Office"), 5u);
}

TEST_F(PrintersTest, InformationOfAQueueAndAConnection) {
    const auto all = Info(m_printer, 2);
    EXPECT_EQ(As<PRINTER_INFO_2W>(all).pServerName, nullptr);
    EXPECT_EQ(As<PRINTER_INFO_2W>(all).pPrinterName, std::u16string(u"Office"));
    EXPECT_EQ(As<PRINTER_INFO_2W>(all).pPortName, std::u16string(u"LPT1:"));
    EXPECT_EQ(As<PRINTER_INFO_2W>(all).pDriverName, std::u16string(u"Driver"));
    EXPECT_EQ(As<PRINTER_INFO_2W>(all).pDevMode, nullptr);
    EXPECT_EQ(As<PRINTER_INFO_2W>(all).cJobs, 3u);
    EXPECT_EQ(As<PRINTER_INFO_5W>(Info(m_printer, 5)).pPortName, std::u16string(u"LPT1:"));

    HANDLE remote = Open(u"server\\remote", 0);
    const auto names = Info(remote, 4);
    EXPECT_EQ(As<PRINTER_INFO_4W>(names).pServerName, std::u16string(u"\\\\server"));
    EXPECT_EQ(As<PRINTER_INFO_4W>(names).pPrinterName, std::u16string(u"\\\\server\\Remote"));
    ClosePrinter(remote);

    DWORD needed;
    EXPECT_FALSE(GetPrinterW(m_printer, 3, nullptr, 0, &needed));
    EXPECT_EQ(GetLastError(), 124u);
}

TEST_F(PrintersTest, DefaultModesOfThePrinterAndOfEachUser) {
    BigMode printerMode(2), ownMode(7);
    PRINTER_INFO_8W printerInfo{&printerMode.common}, ownInfo{&ownMode.common};
    ASSERT_TRUE(SetPrinterW(m_printer, 8, reinterpret_cast<BYTE*>(&printerInfo), 0));
    EXPECT_EQ(As<PRINTER_INFO_9W>(Info(m_printer, 9)).pDevMode, nullptr);
    ASSERT_TRUE(SetPrinterW(m_printer, 9, reinterpret_cast<BYTE*>(&ownInfo), 0));

    const auto block = Info(m_printer, 9);
    EXPECT_LE(block.size(), 10408u);
    EXPECT_EQ(std::memcmp(As<PRINTER_INFO_9W>(block).pDevMode, &ownMode, sizeof(ownMode)), 0);
    EXPECT_EQ(As<PRINTER_INFO_8W>(Info(m_printer, 8)).pDevMode->dmCopies, 2);
    EXPECT_EQ(As<PRINTER_INFO_2W>(Info(m_printer, 2)).pDevMode->dmCopies, 2);
    host::Settings().user = u"other";
    EXPECT_EQ(As<PRINTER_INFO_9W>(Info(m_printer, 9)).pDevMode, nullptr);
}

TEST_F(PrintersTest, ADamagedDefaultModeIsNotHandedOut) {
    HKEY key;
    ASSERT_EQ(RegOpenKeyExA(HKEY_LOCAL_MACHINE, "SYSTEM\\CurrentControlSet\\Control\\Print\\Printers\\Office", 0, KEY_ALL_ACCESS, &key), 0);
    BigMode mode(2);
    for (const DWORD size : {0u, 60u, 220u, 10391u}) {
        ASSERT_EQ(RegSetValueExA(key, "Default DevMode", 0, REG_BINARY, reinterpret_cast<BYTE*>(&mode), size), 0);
        EXPECT_EQ(As<PRINTER_INFO_8W>(Info(m_printer, 8)).pDevMode, nullptr) << size;
    }
    RegCloseKey(key);
}

TEST_F(PrintersTest, SettingAllChangesAllOrNothing) {
    std::vector<BYTE> block = Info(m_printer, 2);
    PRINTER_INFO_2W info = As<PRINTER_INFO_2W>(block);
    const auto set = [&](DWORD command = 0) {
        SetLastError(0);
        SetPrinterW(m_printer, 2, reinterpret_cast<BYTE*>(&info), command);
        return GetLastError();
    };
    info.pComment = Text(u"new");
    info.pDriverName = Text(u"Unknown");
    EXPECT_EQ(set(), 1797u);
    info.pPortName = Text(u"COM1:");
    EXPECT_EQ(set(), 1796u);
    EXPECT_NE(set(1), 0u);
    EXPECT_EQ(As<PRINTER_INFO_2W>(Info(m_printer, 2)).pComment, std::u16string());

    info.pDriverName = Text(u"driver");
    info.pPortName = Text(u"ip_10.0.0.1");
    BigMode mode(4);
    info.pDevMode = &mode.common;
    EXPECT_EQ(set(), 0u);
    info.pDevMode = nullptr;
    EXPECT_EQ(set(), 0u);
    const auto changed = Info(m_printer, 2);
    EXPECT_EQ(As<PRINTER_INFO_2W>(changed).pComment, std::u16string(u"new"));
    EXPECT_EQ(As<PRINTER_INFO_2W>(changed).pPortName, std::u16string(u"IP_10.0.0.1")) << "the port's own name";
    ASSERT_NE(As<PRINTER_INFO_2W>(changed).pDevMode, nullptr);
    EXPECT_EQ(As<PRINTER_INFO_2W>(changed).pDevMode->dmCopies, 4);
}

TEST_F(PrintersTest, PrintersAreAddedAndDeleted) {
    const auto add = [](std::u16string name) {
        PRINTER_INFO_2W info{};
        info.pPrinterName = name.data();
        info.pPortName = Text(u"LPT1:");
        info.pDriverName = Text(u"Driver");
        SetLastError(0);
        return AddPrinterW(nullptr, 2, reinterpret_cast<BYTE*>(&info));
    };
    const std::u16string longest(220, u'x');
    EXPECT_EQ(add(longest + u"x"), nullptr);
    EXPECT_EQ(GetLastError(), 1801u);
    const HANDLE added = add(longest);
    ASSERT_NE(added, nullptr);
    EXPECT_EQ(add(longest), nullptr);
    EXPECT_EQ(GetLastError(), 1802u);

    const HANDLE client = Open(longest.c_str(), 0);
    EXPECT_FALSE(DeletePrinter(client));
    EXPECT_TRUE(DeletePrinter(added));
    EXPECT_EQ(OpenError(longest.c_str()), 1801u);
    EXPECT_FALSE(DeletePrinter(added)) << "it is gone";
    for (const HANDLE printer : {client, added}) EXPECT_TRUE(ClosePrinter(printer));
    EXPECT_TRUE(ClosePrinter(add(longest)));
}

TEST_F(PrintersTest, DriverFilesComeWithTheirPaths) {
    const auto ask = [&](const WCHAR* environment, DWORD level) {
        return Ask([&](BYTE* info, DWORD size, DWORD* needed) {
            return GetPrinterDriverW(m_printer, Text(environment), level, info, size, needed);
        });
    };
    const std::u16string folder = u"C:\\Windows\\System32\\spool\\drivers\\ARM64\\3\\";
    EXPECT_EQ(As<DRIVER_INFO_1W>(ask(nullptr, 1)).pName, std::u16string(u"Driver"));
    const auto block = ask(u"Windows ARM64", 3);
    const DRIVER_INFO_3W& info = As<DRIVER_INFO_3W>(block);
    EXPECT_EQ(info.cVersion, 3u);
    EXPECT_EQ(info.pDataFile, folder + u"model.xml");
    EXPECT_EQ(info.pHelpFile, nullptr);
    const std::u16string files = folder + u"a.dll" + u'\0' + folder + u"b.xml" + u'\0' + u'\0';
    EXPECT_EQ(std::u16string(info.pDependentFiles, files.size()), files);

    DWORD needed;
    EXPECT_FALSE(GetPrinterDriverW(m_printer, Text(u"Windows x64"), 1, nullptr, 0, &needed));
    EXPECT_EQ(GetLastError(), 1805u);
}

TEST_F(PrintersTest, PortsComeInTheOrderOfTheirMaking) {
    const auto ask = [&](auto enumerate) {
        return Ask([&](BYTE* ports, DWORD size, DWORD* needed) {
            DWORD count = 9;
            const BOOL answered = enumerate(nullptr, 2, ports, size, needed, &count);
            EXPECT_EQ(count, answered ? 3u : 0u);
            return answered;
        });
    };
    const auto wide = ask(EnumPortsW);
    const PORT_INFO_2W* ports = &As<PORT_INFO_2W>(wide);
    EXPECT_EQ(ports[0].pPortName, std::u16string(u"LPT1:"));
    EXPECT_EQ(ports[1].pMonitorName, std::u16string(u"Standard TCP/IP Port"));
    EXPECT_EQ(ports[2].pPortName, std::u16string(u"\\\\server\\share"));
    EXPECT_EQ(ports[2].pDescription, nullptr);
    const auto narrow = ask(EnumPortsA);
    EXPECT_EQ((&As<PORT_INFO_2A>(narrow))[1].pPortName, std::string("IP_10.0.0.1"));
}

TEST_F(PrintersTest, DataSizesFollowTheSpoolersRule) {
    BYTE stored[] = {1, 2, 3}, buffer[4] = {9, 9, 9, 9};
    ASSERT_EQ(SetPrinterDataW(m_printer, Text(u"Setup"), REG_BINARY, stored, 3), 0u);
    ASSERT_EQ(SetPrinterDataW(m_printer, Text(u"Empty"), REG_BINARY, nullptr, 0), 0u);
    const struct {
        const WCHAR* name;
        BYTE* buffer;
        DWORD size, code, needed;
    } cases[] = {{u"SETUP", nullptr, 0, 234, 3},
                 {u"Setup", nullptr, 9, 234, 3},
                 {u"Setup", buffer, 2, 234, 3},
                 {u"Empty", nullptr, 0, 0, 0},
                 {u"None", buffer, 4, 2, 0}};
    SetLastError(0);
    for (const auto& test : cases) {
        DWORD needed = 77;
        EXPECT_EQ(GetPrinterDataW(m_printer, Text(test.name), nullptr, test.buffer, test.size, &needed), test.code);
        EXPECT_EQ(needed, test.needed);
        EXPECT_EQ(buffer[0], 9);
    }
    DWORD type, needed;
    EXPECT_EQ(GetPrinterDataW(m_printer, Text(u"Setup"), &type, buffer, 4, &needed), 0u);
    EXPECT_EQ(type, DWORD{REG_BINARY});
    EXPECT_EQ(std::vector<BYTE>(buffer, buffer + 4), (std::vector<BYTE>{1, 2, 3, 9}));
    EXPECT_EQ(GetLastError(), 0u);
}

TEST_F(PrintersTest, DataIsTheRegistrysAndEnumerated) {
    DWORD nameSize = 7, dataSize = 7;
    EXPECT_EQ(EnumPrinterDataW(m_printer, 0, nullptr, 0, &nameSize, nullptr, nullptr, 0, &dataSize), 0u);
    EXPECT_EQ(nameSize + dataSize, 0u);
    HKEY key;
    BYTE data[] = {1, 2, 3};
    ASSERT_EQ(RegOpenKeyExA(HKEY_LOCAL_MACHINE, "System\\CurrentControlSet\\Control\\Print\\Printers\\Office\\PrinterDriverData", 0,
                            KEY_ALL_ACCESS, &key),
              0);
    ASSERT_EQ(RegSetValueExA(key, "Long name", 0, REG_BINARY, data, 1), 0);
    ASSERT_EQ(RegSetValueExA(key, "B", 0, REG_BINARY, data, 3), 0);

    EXPECT_EQ(EnumPrinterDataW(m_printer, 0, nullptr, 0, &nameSize, nullptr, nullptr, 0, &dataSize), 0u);
    EXPECT_EQ(nameSize, 20u);
    EXPECT_EQ(dataSize, 3u);
    WCHAR name[10];
    EXPECT_EQ(EnumPrinterDataW(m_printer, 0, name, 18, &nameSize, nullptr, nullptr, 0, nullptr), 234u);
    EXPECT_EQ(EnumPrinterDataW(m_printer, 0, name, 20, &nameSize, nullptr, nullptr, 0, nullptr), 0u);
    EXPECT_EQ(name, std::u16string(u"Long name"));
    EXPECT_EQ(EnumPrinterDataW(m_printer, 2, name, 20, &nameSize, nullptr, nullptr, 0, nullptr), 259u);

    EXPECT_EQ(DeletePrinterDataW(m_printer, name), 0u);
    EXPECT_EQ(DeletePrinterDataW(m_printer, name), 2u);
    EXPECT_EQ(RegQueryValueExA(key, "Long name", nullptr, nullptr, nullptr, nullptr), 2);
    RegCloseKey(key);
}

TEST_F(PrintersTest, StaleAndForeignHandlesAreRefused) {
    HANDLE closed = Open(u"Office", 0), port = Open(u",XcvPort LPT1:", READ_CONTROL);
    EXPECT_TRUE(ClosePrinter(closed));
    HANDLE other = Open(u"Office", 0);
    HKEY key;
    ASSERT_EQ(RegOpenCurrentUser(KEY_READ, &key), 0);
    for (HANDLE handle : {closed, port, HANDLE(key), HANDLE(nullptr), INVALID_HANDLE_VALUE}) {
        DWORD needed;
        EXPECT_EQ(GetPrinterDataW(handle, Text(u"a"), nullptr, nullptr, 0, &needed), 6u);
        EXPECT_FALSE(GetPrinterW(handle, 4, nullptr, 0, &needed));
        EXPECT_EQ(GetLastError(), 6u);
    }
    EXPECT_FALSE(ClosePrinter(closed));
    RegCloseKey(key);
    ClosePrinter(port);
    ClosePrinter(other);
}

}   // namespace
