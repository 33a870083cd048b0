/*
 * Asks the driver for named page properties and checks what it writes into them. SetUp takes a
 * copy of the printer's settings, the tests change it through Settings and Main, and Ask hands it
 * over together with the properties. Lengths in the answers are thousandths of a millimetre,
 * whatever unit the paper was given in.
 */
#include <array>
#include "api/ModelIds.h"
#include "tests/entry/DriverTest.h"

namespace {

class PageAdjustment : public DriverTest {
protected:
    void SetUp() override {
        DriverTest::SetUp();
        ASSERT_TRUE(OpenPrinterW(const_cast<WCHAR*>(COLOUR), &m_hPrinter, nullptr));
        const PrinterData pPrinterData = Open();
        m_DevMode = CopyDevMode(pPrinterData->GetDevModeW());
    }
    void TearDown() override {
        ClosePrinter(m_hPrinter);
        DriverTest::TearDown();
    }

    DEVMODEW* Settings() { return DevModeOf(m_DevMode); }
    // Points into m_DevMode, so it holds only as long as that buffer isn't replaced.
    PD_MAIN* Main() { return reinterpret_cast<PD_MAIN*>(PrivateBlockChain(Settings()).Find(PD_ID_MAIN)); }
    // The value starts as zeros; a type that is still 0 later means that the property wasn't
    // answered.
    static PrintNamedProperty Property(const WCHAR* szName) { return {const_cast<WCHAR*>(szName), {}}; }

    HRESULT Ask(std::span<PrintNamedProperty> properties, ULONG cbDevMode) {
        PrintPropertiesCollection collection = {static_cast<ULONG>(properties.size()), properties.data()};
        const auto pfnAsk = Export<PFN_MXDCGETPDEVADJUSTMENT>("MxdcGetPDEVAdjustment");
        return pfnAsk(m_hPrinter, cbDevMode, Settings(), 0, nullptr, 1, &collection);
    }
    std::array<LONG, 4> GetArea() {
        // No edge of a real area is -1, so an edge that wasn't written would show.
        RECT area = {-1, -1, -1, -1};
        PrintNamedProperty property = Property(u"MxdcImageableArea");
        // The type is left at 0, and the area is written although the size says 0. A property
        // already marked as a buffer is held to its size, as AnswersWhatItIsAsked shows.
        property.propertyValue.value.propertyBlob = {0, &area};
        EXPECT_EQ(Ask({&property, 1}, static_cast<ULONG>(m_DevMode.size())), S_OK);
        EXPECT_EQ(property.propertyValue.ePropertyType, PRINT_PROPERTY_BUFFER);
        EXPECT_EQ(property.propertyValue.value.propertyBlob.cbBuf, sizeof area);
        return {area.left, area.top, area.right, area.bottom};
    }

    HANDLE m_hPrinter = nullptr;
    Bytes m_DevMode;
};

using Area = std::array<LONG, 4>;

TEST_F(PageAdjustment, TellsWhereThePrinterCanPrint) {
    ASSERT_EQ(Settings()->dmPaperSize, PAPER_LETTER);
    // 4900 / 600 * 25400 = 207433 and 6400 / 600 * 25400 = 270933, both without their fractions.
    EXPECT_EQ(GetArea(), (Area{4200, 4200, 4200 + 207433, 4200 + 270933}));   // 4900 by 6400 dots of 600 dpi

    Settings()->dmFields |= DM_PAPERSIZE;
    Settings()->dmPaperSize = PAPER_CUSTOM;
    // Tenths of a millimetre: 2100 is 210000 in the answer, less a margin of 4200 gives 205800.
    Settings()->dmPaperWidth = 2100;
    Settings()->dmPaperLength = 2970;
    EXPECT_EQ(GetArea(), (Area{4200, 4200, 205800, 292800}));
    // Without a public size the driver's own one counts: 8500 * 25.4 = 215900, less 4200 gives
    // 211700.
    Settings()->dmPaperWidth = Settings()->dmPaperLength = 0;
    Main()->dwCustomWidth = 8500;   // thousandths of an inch
    Main()->dwCustomLength = 11000;
    Main()->CustomUnit.nUnit = 0;
    EXPECT_EQ(GetArea(), (Area{4200, 4200, 211700, 275200}));
}

TEST_F(PageAdjustment, AnswersWhatItIsAsked) {
    BYTE room[sizeof(RECT)];
    // The second name differs only in its first letter's case and stays unanswered, and neither it
    // nor the null name makes the whole call fail.
    PrintNamedProperty properties[] = {Property(u"MxdcDotsPerInch"), Property(u"mxdcDotsPerInch"), Property(nullptr),
                                       Property(u"MxdcImageableArea"), Property(u"MxdcImageableArea")};
    std::fill(std::begin(room), std::end(room), 0xEE);
    properties[4].propertyValue.ePropertyType = PRINT_PROPERTY_BUFFER;
    // 8 bytes are too few for the 16 of a RECT: the needed size is reported and the room stays as
    // it was.
    properties[4].propertyValue.value.propertyBlob = {8, room};
    Main()->dwResolution = 600;
    ASSERT_EQ(Ask(properties, static_cast<ULONG>(m_DevMode.size())), S_OK);
    EXPECT_EQ(properties[0].propertyValue.ePropertyType, PRINT_PROPERTY_INT32);
    EXPECT_EQ(properties[0].propertyValue.value.propertyInt32, 600);
    EXPECT_EQ(properties[1].propertyValue.ePropertyType, 0);
    for (const int n : {3, 4}) EXPECT_EQ(properties[n].propertyValue.value.propertyBlob.cbBuf, sizeof(RECT));   // what it takes
    EXPECT_TRUE(std::ranges::all_of(room, [](BYTE b) { return b == 0xEE; }));
}

TEST_F(PageAdjustment, RefusesWhatIsNotWhole) {
    PrintNamedProperty property = Property(u"MxdcDotsPerInch");
    EXPECT_EQ(Ask({}, static_cast<ULONG>(m_DevMode.size())), E_FAIL);
    // 219 is one byte less than a DEVMODEW; the last size is one byte less than the settings with
    // their private part.
    for (const ULONG cbDevMode : {0u, 219u, static_cast<ULONG>(m_DevMode.size() - 1)}) EXPECT_EQ(Ask({&property, 1}, cbDevMode), E_FAIL);
    for (const WORD wSize : {8, 100, 219}) {
        Settings()->dmSize = wSize;
        EXPECT_EQ(Ask({&property, 1}, static_cast<ULONG>(m_DevMode.size())), E_FAIL) << wSize;
    }
    // A valid size again, so that the missing private part is the only reason left to refuse.
    Settings()->dmSize = sizeof(DEVMODEW);
    Settings()->dmDriverExtra = 0;   // nothing of the driver's own
    EXPECT_EQ(Ask({&property, 1}, sizeof(DEVMODEW)), E_FAIL);
    EXPECT_EQ(property.propertyValue.ePropertyType, 0);
}

}   // namespace
