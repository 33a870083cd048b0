#include "universal/setup/TcpIpPort.h"
#include "common/SpoolerPorts.h"
#include "tests/printerdata/PrinterTest.h"
#include "universal/setup/DeviceAssignment.h"

namespace {

class TcpIpPortTest : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        m_pPrinter = Open();
    }
    void TearDown() override {
        m_pPrinter.reset();
        PrinterTest::TearDown();
    }
    PrinterData m_pPrinter;
};

TEST_F(TcpIpPortTest, DevicesGetAPortOnce) {
    EXPECT_FALSE(PortExists(*m_pPrinter, u"10.0.0.7"));
    EXPECT_EQ(AddStandardTcpIpPort(*m_pPrinter, u"10.0.0.7", u"10.0.0.7"), DWORD{ERROR_SUCCESS});
    EXPECT_TRUE(PortExists(*m_pPrinter, u"10.0.0.7"));
    EXPECT_EQ(FindPort(u"10.0.0.7")->monitor, u"Standard TCP/IP Port");
    EXPECT_EQ(AddStandardTcpIpPort(*m_pPrinter, u"10.0.0.7", u"10.0.0.7"), DWORD{ERROR_ALREADY_EXISTS});
}

TEST_F(TcpIpPortTest, LetterCaseMakesNoOtherPort) {
    ASSERT_EQ(AddStandardTcpIpPort(*m_pPrinter, u"dx-4030", u"dx-4030"), DWORD{ERROR_SUCCESS});
    EXPECT_TRUE(AssignPort(*m_pPrinter, u"DX-4030", u"DX-4030"));
    EXPECT_EQ(GetPortName(m_pPrinter->GetPrinterHandle()), u"dx-4030");
}

TEST_F(TcpIpPortTest, RefusedPortsAreNotThere) {
    const std::u16string longName(64, u'x');
    EXPECT_EQ(AddStandardTcpIpPort(*m_pPrinter, longName, u"host"), DWORD{ERROR_INVALID_PARAMETER});
    EXPECT_EQ(AddStandardTcpIpPort(*m_pPrinter, u"port", longName), DWORD{ERROR_INVALID_PARAMETER});
    BecomeClient();
    EXPECT_NE(AddStandardTcpIpPort(*m_pPrinter, u"port", u"host"), DWORD{ERROR_SUCCESS});
    EXPECT_FALSE(PortExists(*m_pPrinter, u"port"));
}

TEST_F(TcpIpPortTest, PortsWithoutDescriptionDoNotCount) {
    host::AddPort({.name = u"bare", .monitor = u"Standard TCP/IP Port", .description = u"", .noDescription = true});
    EXPECT_FALSE(PortExists(*m_pPrinter, u"bare"));
    EXPECT_TRUE(PortExists(*m_pPrinter, PORT));
}

}   // namespace
