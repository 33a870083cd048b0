/*
 * Checks how TCP/IP ports are created, found and matched to a device. Ports come from
 * AddStandardTcpIpPort, or from host::AddPort where a case needs one with an unusual address or no
 * description. The lookups are then asked which port name a device should get.
 */
#include "universal/setup/TcpIpPort.h"
#include "common/SpoolerPorts.h"
#include "tests/printerdata/OpenPrinterTest.h"
#include "universal/setup/DeviceAssignment.h"

namespace {

class TcpIpPortTest : public OpenPrinterTest {};

TEST_F(TcpIpPortTest, DevicesGetAPortOnce) {
    EXPECT_FALSE(PortExists(*m_pPrinter, u"10.0.0.7"));
    EXPECT_EQ(AddStandardTcpIpPort(*m_pPrinter, u"10.0.0.7", u"10.0.0.7"), DWORD{ERROR_SUCCESS});
    EXPECT_TRUE(PortExists(*m_pPrinter, u"10.0.0.7"));
    EXPECT_EQ(FindPort(u"10.0.0.7")->monitor, u"Standard TCP/IP Port");
    EXPECT_EQ(AddStandardTcpIpPort(*m_pPrinter, u"10.0.0.7", u"10.0.0.7"), DWORD{ERROR_ALREADY_EXISTS});
}

// By addresses, not by names.
TEST_F(TcpIpPortTest, APortThatLeadsElsewhereStaysAsItIs) {
    host::AddPeer({.name = u"dx-4030", .addresses = {"10.0.0.22"}});
    const struct {
        const WCHAR *szPort, *szAddress, *szDevice, *szFound;
    } cases[] = {
        {u"10.0.0.22", u"10.0.0.21", u"10.0.0.22", u"10.0.0.22_1"},   {u"10.0.0.22_1", u"10.0.0.23", u"10.0.0.22", u"10.0.0.22_2"},
        {u"10.0.0.22_2", u"10.0.0.22", u"10.0.0.22", u"10.0.0.22_2"}, {u"dx-4030", u"10.0.0.22", u"dx-4030", u"dx-4030"},
        {u"10.0.0.24", u"dx-4030", u"10.0.0.24", u"10.0.0.24_1"},     {u"10.0.0.25", u"", u"10.0.0.25", u"10.0.0.25"},
        {u"10.0.0.27", u"nobody", u"10.0.0.27", u"10.0.0.27"},        {u"Reception", u"10.0.0.22", u"Reception", u"Reception"},
        {u"Other", u"10.0.0.22", u"10.0.0.26", u"10.0.0.26"},
    };
    for (const auto& [szPort, szAddress, szDevice, szFound] : cases) {
        host::AddPort({.name = szPort, .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = szAddress});
        EXPECT_EQ(FindPortToDevice(*m_pPrinter, szDevice, szDevice), szFound) << Utf8FromUtf16(szPort);
    }
}

TEST_F(TcpIpPortTest, LetterCaseMakesNoOtherPort) {
    ASSERT_EQ(AddStandardTcpIpPort(*m_pPrinter, u"dx-4030", u"dx-4030"), DWORD{ERROR_SUCCESS});
    EXPECT_TRUE(AssignPort(*m_pPrinter, u"DX-4030", u"DX-4030"));
    // The printer gets the name as the port was created, not as it was asked for.
    EXPECT_EQ(GetPortName(m_pPrinter->GetPrinterHandle()), u"dx-4030");
}

TEST_F(TcpIpPortTest, RefusedPortsAreNotThere) {
    const std::u16string longName(64, u'x');
    // 64 characters are too many for the port name as well as for the host.
    EXPECT_EQ(AddStandardTcpIpPort(*m_pPrinter, longName, u"host"), DWORD{ERROR_INVALID_PARAMETER});
    EXPECT_EQ(AddStandardTcpIpPort(*m_pPrinter, u"port", longName), DWORD{ERROR_INVALID_PARAMETER});
    BecomeClient();
    EXPECT_NE(AddStandardTcpIpPort(*m_pPrinter, u"port", u"host"), DWORD{ERROR_SUCCESS});
    EXPECT_FALSE(PortExists(*m_pPrinter, u"port"));
}

TEST_F(TcpIpPortTest, PortsWithoutDescriptionDoNotCount) {
    host::AddPort({.name = u"bare", .monitor = u"Standard TCP/IP Port", .description = u"", .noDescription = true});
    EXPECT_FALSE(PortExists(*m_pPrinter, u"bare"));
    // Shows that the lookup itself works, so the result for "bare" is due to its missing
    // description.
    EXPECT_TRUE(PortExists(*m_pPrinter, PORT));
}

}   // namespace
