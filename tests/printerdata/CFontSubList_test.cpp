#include "printerdata/CFontSubList.h"
#include "api/ModelIds.h"
#include "common/Files.h"
#include "samples/writers/FontWriter.h"
#include "tests/printerdata/PrinterTest.h"

class FontSubList : public PrinterTest {
protected:
    using Pairs = std::vector<std::pair<host::Text, WORD>>;

    void SetUp() override {
        PrinterTest::SetUp();
        for (const WCHAR* szFace : {u"Arial", u"Courier New", u"Drun Mono", u"Drun Sans"}) host::AddFont({.face = szFace, .file = ""});
    }
    static Pairs Read(CPrinterData& printer, BYTE bRefresh = FALSE) {
        CFontSubList list(&printer);
        DWORD cEntries = 99;
        const FONT_SUB_ENTRY* pEntries = list.GetFontSubData(&cEntries, bRefresh);
        Pairs pairs;
        for (DWORD i = 0; i < cEntries; ++i) {
            WCHAR szFace[32];
            std::memcpy(szFace, &pEntries[i].wszFaceName, sizeof szFace);
            pairs.emplace_back(szFace, pEntries[i].wFontID);
        }
        return pairs;
    }
    const Pairs m_defaults{{u"Drun Mono", 1}, {u"Drun Sans", 3}};
};

TEST_F(FontSubList, ThePrinterGetsATableOnce) {
    const PrinterData pPrinter = Open();
    EXPECT_EQ(Read(*pPrinter), Pairs());
    EXPECT_EQ(CFontSubList(pPrinter.get()).CreateDefaultFontSubData(FALSE), 0u);
    EXPECT_EQ(ReadValue("ZqFontSubW").size(), 2 * sizeof(FONT_SUB_RECORD));
    EXPECT_EQ(Read(*Open()), m_defaults);

    FONT_SUB_ENTRY chosen{};
    std::memcpy(&chosen.wszFaceName, u"Arial", sizeof u"Arial");
    chosen.wFontID = 3;
    EXPECT_EQ(CFontSubList(pPrinter.get()).SetFontSubData(&chosen, 1), 0u);
    EXPECT_EQ(CFontSubList(pPrinter.get()).CreateDefaultFontSubData(FALSE), 0u);
    EXPECT_EQ(Read(*pPrinter), (Pairs{{u"Arial", 3}}));
    EXPECT_EQ(Read(*pPrinter, TRUE), m_defaults);
    EXPECT_EQ(CFontSubList(pPrinter.get()).CreateDefaultFontSubData(TRUE), 0u);
    EXPECT_EQ(Read(*pPrinter), m_defaults);
}

TEST_F(FontSubList, PostScriptFontsStandInForTheSameDesign) {
    const std::vector<BYTE> fonts = WriteDeviceFonts({{u"Helvetica", u"", "", 0, 0, {500}}, {u"Courier", u"", "", 0, 0, {500}}});
    ASSERT_TRUE(ReplaceFileBytes((DRIVER_FOLDER + host::Text(u"QvAgfa1.fdf")).c_str(), {std::span<const BYTE>(fonts)}));
    const PrinterData pPrinter = Open();
    ASSERT_TRUE(pPrinter->GetPrinterSetup());
    pPrinter->GetPrinterSetup()->bPdlID = PDL_VPDL;
    EXPECT_EQ(Read(*pPrinter, TRUE), (Pairs{{u"Arial", 1}, {u"Courier New", 2}}));
}

TEST_F(FontSubList, ClientsKeepTheirOwn) {
    BecomeClient();
    const PrinterData pClient = Open();
    EXPECT_EQ(CFontSubList(pClient.get()).CreateDefaultFontSubData(FALSE), 0u);
    EXPECT_TRUE(ReadValue("ZqFontSubW").empty());
    EXPECT_EQ(Read(*pClient), m_defaults);
}

TEST_F(FontSubList, AFailureLeavesTheOldTable) {
    const PrinterData pPrinter = Open();
    ASSERT_EQ(CFontSubList(pPrinter.get()).CreateDefaultFontSubData(FALSE), 0u);
    const host::Bytes before = ReadValue("ZqFontSubW");
    const FONT_SUB_ENTRY entry{};
    host::Fail("SetPrinterDataW", ERROR_ACCESS_DENIED);
    host::Fail("RegSetValueExW", ERROR_ACCESS_DENIED, 0, 2);   // the printer's key, then the user's
    EXPECT_NE(CFontSubList(pPrinter.get()).SetFontSubData(&entry, 1), 0u);
    EXPECT_EQ(ReadValue("ZqFontSubW"), before);

    WriteValue("ZqFontSubW", host::Bytes(67));
    EXPECT_EQ(Read(*pPrinter), Pairs());
    EXPECT_EQ(ReadValue("ZqFontSubW").size(), 67u);
}
