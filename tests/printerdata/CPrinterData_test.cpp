/*
 * Checks what a CPrinterData finds out about its surroundings: the printing program, a screen
 * context, the driver folder on a cluster and the registry name of a connection. Each test
 * arranges the simulated host first and then asks the object. That order matters, because some
 * answers are settled when the object is made or first asked, which is why tests with several
 * cases make a new object for each.
 */
#include <thread>
#include "platform/windows.h"
#include "tests/Folders.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

using host::Text;
using PrinterObject = PrinterTest;

TEST_F(PrinterObject, CanBeDeletedBeforeItIsBound) {
    // Never opened on a printer. Its destructor, run at the end of the test, has to cope with a
    // null handle.
    const PrinterData pPrinterData = std::make_unique<CPrinterData>();
    EXPECT_EQ(pPrinterData->GetPrinterHandle(), nullptr);
    EXPECT_FALSE(pPrinterData->IsDevModeChanged());
}

TEST_F(PrinterObject, KnowsTheProgramThatPrints) {
    // Where a system process hosts the driver, the foreground program counts as the one that
    // prints, provided the thread has windows. SPOOLSV.EXE with EXCEL.EXE in front gives excel.exe
    // and an empty specific path; Notes.exe with Excel in front stays notes.exe. Paths come back
    // in lower case.
    const struct {
        Text program, foreground;
        bool hasWindows;
        Text printing, specific;
        bool isExcel;
    } cases[] = {
        {u"C:\\Apps\\Notes.exe", u"C:\\Apps\\EXCEL.EXE", true, u"c:\\apps\\notes.exe", u"c:\\apps\\notes.exe", false},
        {u"C:\\Windows\\SPOOLSV.EXE", u"C:\\Apps\\EXCEL.EXE", true, u"c:\\apps\\excel.exe", u"", true},
        {u"C:\\Windows\\splwow64.exe", u"C:\\Apps\\PowerPnt.exe", true, u"c:\\apps\\powerpnt.exe", u"", false},
        {u"C:\\Windows\\dllhost.exe", u"C:\\Apps\\AcroRd32.exe", true, u"c:\\apps\\acrord32.exe", u"", false},
        {u"C:\\Windows\\dllhost.exe", u"C:\\Apps\\Notes.exe", false, u"c:\\windows\\dllhost.exe", u"c:\\windows\\dllhost.exe", false},
    };
    for (const auto& [program, foreground, hasWindows, printing, specific, isExcel] : cases) {
        host::Settings().programPath = program;
        host::Settings().foregroundProgram = foreground;
        PrinterData pPrinterData;
        const auto make = [&] {
            // Turns the calling thread into a GUI thread. The object is made on this same thread,
            // as its answer depends on the thread that constructs it and not on the one that asks
            // later.
            if (hasWindows) IsGUIThread(TRUE);
            pPrinterData = std::make_unique<CPrinterData>();
        };
        std::thread(make).join();   // whether a thread has windows can't be taken back
        EXPECT_EQ(pPrinterData->GetAppPath(), printing);
        EXPECT_EQ(pPrinterData->GetSpecificAppPath(), specific);
        EXPECT_EQ(pPrinterData->IsExcel(), isExcel);
    }
}

TEST_F(PrinterObject, MakesOneScreenContext) {
    CPrinterData printerData;
    host::Fail("CreateCompatibleDC", ERROR_NOT_ENOUGH_MEMORY);
    EXPECT_FALSE(printerData.CreateScreenDC());
    EXPECT_TRUE(printerData.CreateScreenDC());
    // This failure is armed but must not be met: the context from the call before is kept, so none
    // is created again.
    host::Fail("CreateCompatibleDC", ERROR_NOT_ENOUGH_MEMORY);
    EXPECT_TRUE(printerData.CreateScreenDC());
}

TEST_F(PrinterObject, FindsTheDriverFolderOfItsCluster) {
    // The cluster library has to be in the system folder before the printer is opened; its
    // presence makes the host pass for a cluster node.
    std::filesystem::copy_file(TEST_MODULE_FOLDER + "/ClusApi.dll", PlatformPath(u"C:\\Windows\\System32\\ClusApi.dll"));
    // The spooler's driver folder bears no resource's id here, so the folder is the one that all its resources share.
    const PrinterData pPrinterData = Open();
    EXPECT_TRUE(pPrinterData->IsClusterPrinter());
    EXPECT_EQ(pPrinterData->GetClusterResourceID(), Text());
    EXPECT_EQ(pPrinterData->GetDriverDirectory(), Text(DRIVER_FOLDER));

    host::AddDriver({u"Clustered", u"2222.dll", u"SMPC1412.XML", u"2222.dll", {}});
    host::AddQueue({.name = u"Clustered", .driver = u"Clustered", .port = PORT, .server = u""});
    const PrinterData pClustered = Open(u"Clustered");
    EXPECT_EQ(pClustered->GetClusterResourceID(), Text(u"2222"));
    const Text folder = u"C:\\Windows\\System32\\spool\\drivers\\2222\\Drivers";
    EXPECT_EQ(pClustered->GetW2k3ClusterDriverPathFromPrinterData(), folder);
    // The general driver folder is the cluster's path with the subfolders for architecture and
    // version and a closing backslash added.
    EXPECT_EQ(pClustered->GetDriverDirectory(), folder + u"\\ARM64\\3\\");
}

TEST_F(PrinterObject, ConnectionsToNetworkPortsHaveARegistryName) {
    const std::pair<const WCHAR*, bool> ports[] = {
        {u"\\\\server\\queue", true}, {u"http://server/queue", true}, {u"ipp://server", true}, {u"HTTP://server", false}, {PORT, false}};
    for (const auto& [szPort, isConverted] : ports) {
        host::AddPort({szPort, u"Some Port", u"", true});
        host::AddQueue({.name = u"Sample Remote", .driver = COLOUR, .port = szPort, .server = u"server"});
        CPrinterData printerData;   // looks a port up once
        WCHAR szWide[260];
        StringCchCopyW(szWide, 260, CONNECTION);
        const Text expected = isConverted ? u",,server,Sample Remote" : CONNECTION;
        EXPECT_EQ(printerData.ConvertPrinterNameToRegPrinterNameW(szWide), expected);
        // The name has 22 characters, so 23 bytes hold it and its terminator exactly. Conversion
        // puts a comma for each backslash and keeps the length; anything written beyond it would
        // leave the allocation.
        const std::unique_ptr<char[]> szNarrow(new char[23]);
        StringCchCopyA(szNarrow.get(), 23, "\\\\server\\Sample Remote");
        EXPECT_EQ(printerData.ConvertPrinterNameToRegPrinterNameA(szNarrow.get()), Utf8FromUtf16(expected));
    }
    WCHAR szLocal[] = u"Sample Colour";
    EXPECT_EQ(CPrinterData().ConvertPrinterNameToRegPrinterNameW(szLocal), Text(COLOUR));
}

}   // namespace
