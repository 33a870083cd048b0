/*
 * Checks the questions a printer's user interface asks of its host: ports, status monitors, driver
 * files, versions, fonts and the screen. Most tests open the sample printer, change its loaded
 * model or the simulated system, and compare the answer. The last one needs no printer and tests
 * the replacing of characters in a buffer of fixed size.
 */
#include "printerdata/HostChecks.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class HostChecks : public PrinterTest {};

TEST_F(HostChecks, StatusMonitorsReachTheirPrintersOverSomePorts) {
    // The kind of monitor decides which port descriptions will do: kind 2 takes the TCP/IP port
    // that 0, 1 and 5 refuse, and kind 4 takes the virtual USB port that 3 refuses.
    constexpr struct {
        WORD wKind;
        bool bHostBased;
        // Null means that the port gives no description, which passes for kind 2, while an empty
        // one doesn't.
        const WCHAR* szDescription;
        BOOL bSupported;
    } CASES[] = {
        {0, false, u"Standard TCP/IP Port", FALSE},
        {1, false, u"VPrint", TRUE},
        {1, false, u"Printer Port", FALSE},
        {1, true, u"Standard TCP/IP Port", FALSE},
        {1, true, u"QVprint", TRUE},
        {2, true, u"Standard TCP/IP Port", TRUE},
        {3, false, u"Virtual USB port", FALSE},
        {3, false, u"WSD Port", TRUE},
        {4, false, u"VPrint", FALSE},
        {4, false, u"Virtual USB port", TRUE},
        {4, false, u"usb port", FALSE},
        {5, false, u"Standard TCP/IP Port", FALSE},
        {2, false, u"", FALSE},
        {2, false, nullptr, TRUE},
    };
    const PrinterData pPrinterData = Open();
    // Points into the opened printer, so changes to the model count at once and one printer serves
    // all cases.
    MD_BASE* const pModel = pPrinterData->GetModelHeader();
    for (const auto& test : CASES) {
        const bool bDescribed = test.szDescription;
        const host::Text description = bDescribed ? test.szDescription : u"";
        SCOPED_TRACE(testing::Message() << test.wKind << ' ' << Utf8FromUtf16(description));
        host::AddPort({.name = PORT, .monitor = u"Local Port", .description = description, .noDescription = !bDescribed});
        pModel->StatusMonitorType = test.wKind;
        pModel->Flags5.HBPSModel = test.bHostBased;
        EXPECT_EQ(IsSupportedPort(pPrinterData.get()), test.bSupported);
    }
    EXPECT_FALSE(IsSupportedPort(nullptr));

    // A port that the system doesn't list can't be judged and counts as supported.
    host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = u"unlisted", .server = u""});
    EXPECT_TRUE(IsSupportedPort(Open().get()));
}

TEST_F(HostChecks, EachKindOfStatusMonitorHasItsProgram) {
    const PrinterData pPrinterData = Open();
    for (const auto& [wKind, szProgram] : {std::pair{WORD{3}, u"ROVORAZ.EXE"}, std::pair{STATUS_MONITOR_V5, u"WBRSTM.EXE"}}) {
        pPrinterData->GetModelHeader()->StatusMonitorType = wKind;
        // The program of the first kind is already there in the second round, so this also shows
        // that it doesn't count for another kind.
        EXPECT_FALSE(IsStatusMonitorInstalled(pPrinterData.get())) << wKind;
        Put(DRIVER_FOLDER + host::Text(szProgram), "program");
        EXPECT_TRUE(IsStatusMonitorInstalled(pPrinterData.get())) << wKind;
    }
    EXPECT_FALSE(IsStatusMonitorInstalled(nullptr));
}

TEST_F(HostChecks, FindsFilesInTheDriversFolder) {
    const PrinterData pPrinterData = Open();
    // Longer than MAX_PATH, 260 characters, so the full path can't fit and the answer must be no.
    // The empty name must not find the folder itself.
    const std::string longName(300, 'x');
    for (const auto& [szFileName, bPresent] :
         {std::pair{"SMPC1412.XML", TRUE}, {"missing.dll", FALSE}, {longName.c_str(), FALSE}, {"", FALSE}})
        EXPECT_EQ(IsDriverFilePresent(szFileName, pPrinterData.get()), bPresent) << szFileName;
}

TEST_F(HostChecks, TellsTheMajorVersionOfFiles) {
    const host::Text folder = DRIVER_FOLDER;
    Put(folder + u"reader.exe", "program");
    host::SetFileVersion(folder + u"reader.exe", 8, 7, 9, 17);
    // Only the first of the four numbers counts, here 8. A file without a version and a missing
    // file both give 0.
    for (const auto& [szName, dwMajor] : {std::pair{u"reader.exe", 8u}, {u"SMPC1412.XML", 0u}, {u"missing.exe", 0u}})
        EXPECT_EQ(GetFileMajorVersion((folder + szName).c_str()), dwMajor) << Utf8FromUtf16(szName);
}

TEST_F(HostChecks, ADefaultFontSubstitutionIsStoredOnlyWhereThereIsNone) {
    for (const WCHAR* szFace : {u"Arial", u"Drun Sans"}) host::AddFont({.face = szFace, .file = ""});
    const PrinterData pPrinterData = Open();
    // 0 means success, also where a table exists already and is left alone; without a printer the
    // result is 1.
    EXPECT_EQ(CreateDefaultFontSubstitution(nullptr), 1u);
    EXPECT_EQ(CreateDefaultFontSubstitution(pPrinterData.get()), 0u);
    EXPECT_FALSE(ReadValue("ZqFontSubW").empty());
    // Bytes that differ from a default table, so that any rewriting would show.
    const host::Bytes own(66, 1);
    WriteValue("ZqFontSubW", own);
    EXPECT_EQ(CreateDefaultFontSubstitution(pPrinterData.get()), 0u);
    EXPECT_EQ(ReadValue("ZqFontSubW"), own);
}

TEST_F(HostChecks, MeasuresTheScreen) {
    host::Settings().desktopWidth = 2560;
    host::Settings().desktopHeight = 1440;
    EXPECT_EQ(GetDesktopWidth(), 2560);
    EXPECT_EQ(GetDesktopHeight(), 1440);
}

TEST(ReplaceCharInString, KeepsWithinTheCallersBuffer) {
    const struct {
        // The search text is a set of characters, not a word: "x in it replaces each quotation
        // mark though no x follows.
        host::Text text, search, replacement;
        // Counts the null at the end: a%22b has 5 characters and needs 6. With 5 the call fails
        // and the text stays as it was.
        SIZE_T cchText;
        BOOL bDone;
        host::Text result;
    } CASES[] = {
        {u"a\"b", u"\"", u"%22", 6, TRUE, u"a%22b"},   {u"a\"b", u"\"", u"%22", 5, FALSE, u"a\"b"},
        {u"\"\"", u"\"x", u"%22", 7, TRUE, u"%22%22"}, {u"plain", u"\"", u"%22", 6, TRUE, u"plain"},
        {u"plain", u"", u"%22", 6, TRUE, u"plain"},    {u"a\"b", u"\"", u"", 4, TRUE, u"ab"},
    };
    for (const auto& test : CASES) {
        // Has exactly the size passed on, and its zeros end the copied text.
        std::vector<WCHAR> buffer(test.cchText);
        std::ranges::copy(test.text, buffer.begin());
        EXPECT_EQ(ReplaceCharInString(buffer.data(), buffer.size(), test.search.c_str(), test.replacement.c_str()), test.bDone);
        EXPECT_EQ(buffer.data(), test.result);
    }
}

}   // namespace
