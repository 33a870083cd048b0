#include <cstring>
#include "platform/registry.h"
#include "platform/spooler.h"
#include "tests/HostTest.h"

namespace {

WCHAR* Text(const WCHAR* text) { return const_cast<WCHAR*>(text); }

HANDLE Open(const WCHAR* name, DWORD access) {
    PRINTER_DEFAULTSW defaults{nullptr, nullptr, access};
    HANDLE handle = nullptr;
    OpenPrinterW(Text(name), &handle, &defaults);
    return handle;
}

class PortCommands : public HostTest {
protected:
    void SetUp() override {
        HostTest::SetUp();
        host::AddDriver({u"Driver", u"ui.dll", u"model.xml", u"ui.dll", {}});
        m_xcv =
            reinterpret_cast<decltype(&XcvDataW)>(reinterpret_cast<void*>(GetProcAddress(GetModuleHandleW(u"Winspool.drv"), "XcvDataW")));
        ASSERT_TRUE(m_xcv);
    }
    void TearDown() override {
        HostTest::TearDown();
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }

    DWORD AddPort(const WCHAR* name, const WCHAR* address, DWORD cbSize = sizeof(PORT_DATA_1), DWORD access = SERVER_ACCESS_ADMINISTER) {
        PORT_DATA_1 port{};
        port.dwVersion = port.dwProtocol = 1;
        port.cbSize = cbSize;
        StringCchCopyW(port.sztPortName, std::size(port.sztPortName), name);
        StringCchCopyW(port.sztHostAddress, std::size(port.sztHostAddress), address);
        const HANDLE monitor = Open(u",XcvMonitor Standard TCP/IP Port", access);
        DWORD needed, status = 0;
        EXPECT_TRUE(m_xcv(monitor, u"AddPort", reinterpret_cast<BYTE*>(&port), sizeof port, nullptr, 0, &needed, &status));
        ClosePrinter(monitor);
        return status;
    }
    std::u16string AskPort(const WCHAR* port, const WCHAR* command) {
        const HANDLE handle = Open(port, READ_CONTROL);
        WCHAR answer[64] = u"unchanged";
        DWORD needed = 0, status = 0;
        EXPECT_TRUE(m_xcv(handle, command, nullptr, 0, reinterpret_cast<BYTE*>(answer), 1, &needed, &status));
        EXPECT_EQ(status, ERROR_INSUFFICIENT_BUFFER);
        EXPECT_TRUE(m_xcv(handle, command, nullptr, 0, reinterpret_cast<BYTE*>(answer), needed, &needed, &status));
        EXPECT_EQ(status, 0u);
        ClosePrinter(handle);
        return answer;
    }

    decltype(&XcvDataW) m_xcv = nullptr;
};

TEST_F(PortCommands, PortsAreMadeOnceAndTellTheirAddress) {
    EXPECT_EQ(AddPort(u"10.0.0.7", u"10.0.0.7"), 0u);
    EXPECT_EQ(AddPort(u"10.0.0.7", u"10.0.0.8"), 183u);
    EXPECT_EQ(AddPort(u"printer", u"printer.example", 960), 87u);
    EXPECT_EQ(AddPort(u"printer", u"printer.example", sizeof(PORT_DATA_1), PRINTER_ACCESS_USE), 5u);
    EXPECT_EQ(AddPort(u"printer", u"printer.example"), 0u);
    EXPECT_EQ(AskPort(u",XcvPort 10.0.0.7", u"IPAddress"), u"10.0.0.7");
    EXPECT_EQ(AskPort(u"\\\\server\\,XcvPort printer", u"IPAddress"), u"");
    EXPECT_EQ(AskPort(u",XcvPort printer", u"HostAddress"), u"printer.example");

    HKEY key;
    EXPECT_EQ(RegOpenKeyExA(HKEY_LOCAL_MACHINE, "SYSTEM\\CurrentControlSet\\Control\\Print\\Monitors\\Standard TCP/IP Port\\Ports\\printer",
                            0, KEY_READ, &key),
              0);
    RegCloseKey(key);
    DWORD needed, status;
    EXPECT_FALSE(m_xcv(nullptr, u"IPAddress", nullptr, 0, nullptr, 0, &needed, &status));
    EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);
}

TEST_F(PortCommands, PrintersAreAddedWholeOrNotAtAll) {
    ASSERT_EQ(AddPort(u"10.0.0.7", u"10.0.0.7"), 0u);
    const auto add = [](const WCHAR* name, const WCHAR* port, const WCHAR* driver, const WCHAR* server = nullptr) {
        PRINTER_INFO_2W info{};
        info.pPrinterName = Text(name);
        info.pPortName = Text(port);
        info.pDriverName = Text(driver);
        info.pComment = Text(u"found");
        SetLastError(0);
        const HANDLE printer = AddPrinterW(Text(server), 2, reinterpret_cast<BYTE*>(&info));
        BYTE data = 1;
        if (printer) {
            EXPECT_EQ(SetPrinterDataW(printer, Text(u"a"), REG_BINARY, &data, 1), 0u);
            EXPECT_TRUE(ClosePrinter(printer));
        }
        EXPECT_EQ(printer != nullptr, GetLastError() == 0);
        return GetLastError();
    };
    EXPECT_EQ(add(u"New", u"10.0.0.9", u"Driver"), 1796u);
    EXPECT_EQ(add(u"New", u"10.0.0.7", u"Other"), 1797u);
    EXPECT_EQ(Open(u"New", PRINTER_ACCESS_USE), nullptr);
    EXPECT_EQ(add(u"New", u"10.0.0.7", u"Driver"), 0u);
    EXPECT_EQ(add(u"new", u"10.0.0.7", u"Driver"), 1802u);
    EXPECT_EQ(add(u"a,b", u"10.0.0.7", u"Driver"), 1801u);
    EXPECT_EQ(add(u"New", u"10.0.0.7", u"Driver", u"\\\\server"), 0u);
    for (const WCHAR* name : {u"New", u"\\\\server\\New"}) EXPECT_TRUE(ClosePrinter(Open(name, PRINTER_ALL_ACCESS)));
    host::Settings().administrator = false;
    EXPECT_EQ(add(u"Newer", u"10.0.0.7", u"Driver"), 5u);
}

}   // namespace
