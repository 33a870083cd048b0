/*
 * Binds CPrinterData objects to printers, by name or by a caller's handle, and checks what they
 * then tell about names, rights, spooler records and the driver. The host functions play the
 * spooler: a test adds queues, ports or drivers, changes access rights or makes a call fail, and
 * then asks the object again. This shows which answers the object keeps and which it fetches anew.
 * Handles from OpenAs belong to the test and have to outlive the objects that borrow them.
 */
#include "printerdata/SpoolerInfo.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

using host::Text;

class PrinterSetup : public PrinterTest {
protected:
    static PrinterHandle OpenAs(DWORD dwAccess, const WCHAR* szPrinterName = COLOUR) { return OpenPrinterByName(szPrinterName, dwAccess); }
};

TEST_F(PrinterSetup, TellsThePrinterByNameOrByHandle) {
    const PrinterHandle hPrinter = OpenAs(PRINTER_ALL_ACCESS);
    CPrinterData byHandle;
    // The last argument is handed back by GetAttachedObject; passing the object's own address
    // makes it easy to recognise.
    ASSERT_TRUE(byHandle.Setup(hPrinter.get(), nullptr, 2, TRUE, TRUE, &byHandle));
    EXPECT_EQ(byHandle.GetPrinterHandle(), hPrinter.get());
    EXPECT_EQ(byHandle.GetAttachedObject(), &byHandle);

    const PrinterData pByName = Open(u"sample colour");   // the spooler knows how the name is written
    // Both ways of binding have to give the same answers, so the name as the caller wrote it must
    // not show up in any of them.
    for (CPrinterData* pPrinterData : {&byHandle, pByName.get()}) {
        EXPECT_EQ(pPrinterData->GetFullPrinterName(), Text(COLOUR));
        EXPECT_EQ(pPrinterData->GetFriendlyPrinterName(), Text(COLOUR));
        EXPECT_EQ(pPrinterData->GetServerPrinterName(), Text(COLOUR));
        EXPECT_EQ(pPrinterData->GetDriverName(), Text(COLOUR));
        EXPECT_EQ(pPrinterData->GetDriverDirectory(), Text(DRIVER_FOLDER));
        EXPECT_EQ(pPrinterData->GetPlatform(), 2u);
        EXPECT_TRUE(pPrinterData->IsSaveAllowed());
        EXPECT_FALSE(pPrinterData->IsReadOnly());
    }
}

TEST_F(PrinterSetup, RefusesWhatItCannotBind) {
    // A name of MAX_PATH characters, which leaves no room for the terminator in a buffer of that
    // size.
    const Text tooLong(260, u'x');
    const struct {
        const WCHAR* szPrinterName;
        DWORD dwPlatform;
    } cases[] = {{nullptr, 2}, {u"", 2}, {u"No such printer", 2}, {tooLong.c_str(), 2}, {COLOUR, 3}};
    for (const auto& [szPrinterName, dwPlatform] : cases) {
        // New objects for each row, so that a failed attempt cannot influence the next one.
        CPrinterData full, light;
        EXPECT_FALSE(full.Setup(nullptr, szPrinterName, dwPlatform, TRUE, TRUE, nullptr)) << dwPlatform;
        EXPECT_FALSE(light.ZqSetup(nullptr, szPrinterName, dwPlatform, TRUE, TRUE, nullptr)) << dwPlatform;
    }
}

TEST_F(PrinterSetup, LightBindingAsksForNoDriver) {
    // Binding succeeds although this call fails. The driver's name stays empty, while its folder
    // is known without it.
    host::Fail("GetPrinterDriverW", ERROR_ACCESS_DENIED);
    CPrinterData printerData;
    ASSERT_TRUE(printerData.ZqSetup(nullptr, MONO, 2, TRUE, FALSE, nullptr));
    EXPECT_EQ(printerData.GetFriendlyPrinterName(), Text(MONO));
    EXPECT_EQ(printerData.GetDriverName(), Text());
    EXPECT_EQ(printerData.GetDriverDirectory(), Text(DRIVER_FOLDER));
    EXPECT_TRUE(printerData.IsReadOnly());
    EXPECT_FALSE(printerData.IsSaveAllowed());
}

TEST_F(PrinterSetup, AClientOpensThePrinterForUseOnly) {
    BecomeClient();
    const PrinterData pPrinterData = Open(CONNECTION);
    EXPECT_EQ(pPrinterData->GetServerPrinterName(), Text(CONNECTION));
    EXPECT_TRUE(pPrinterData->IsReadOnly());
    EXPECT_TRUE(pPrinterData->IsSaveAllowed());
    EXPECT_EQ(pPrinterData->GetOwnHandle(), nullptr);
    // The null from before is not remembered: once the rights are there, the same object gets its
    // handle.
    host::SetAccess(CONNECTION, u"client", PRINTER_ALL_ACCESS);
    EXPECT_NE(pPrinterData->GetOwnHandle(), nullptr);
}

TEST_F(PrinterSetup, FindsTheServersNameOfARenderingConnection) {
    const struct {
        Text mark, provider;
    } cases[] = {{u"CSR", u"Client Side Rendering Print Provider"}, {u"SSR", u"Server Side Rendering Print Provider"}};
    for (const auto& [mark, provider] : cases) {
        // The server's name carries the mark in front, so the first queue is called
        // \\CSR|office\{1}. The key below is made from the provider that belongs to the mark and
        // from the bare server name.
        host::AddQueue({.name = u"{1}", .driver = COLOUR, .port = PORT, .server = mark + u"|office"});
        const Text name = u"\\\\" + mark + u"|office\\{1}";
        EXPECT_EQ(Open(name.c_str())->GetServerPrinterName(), Text()) << "nothing tells it";

        const Text path = u"Software\\Microsoft\\Windows NT\\CurrentVersion\\Print\\Providers\\" + provider +
                          u"\\Servers\\office\\Printers\\{1}\\DsSpooler";
        const RegKey hKey = CreateRegKey(HKEY_LOCAL_MACHINE, path.c_str());
        const Text stored = u"Big One";   // without a terminator
        // The size is in bytes, 7 characters * 2 = 14, and leaves the terminator out, so the
        // reader has to end the text itself. The answer joins this name to the server without its
        // mark.
        RegSetValueExW(hKey.get(), u"printerName", 0, REG_SZ, reinterpret_cast<const BYTE*>(stored.data()), stored.size() * 2);
        EXPECT_EQ(Open(name.c_str())->GetServerPrinterName(), Text(u"\\\\office\\Big One"));
    }
}

TEST_F(PrinterSetup, ClosesOnlyTheHandleThatItOpened) {
    const PrinterHandle hCallers = OpenAs(PRINTER_ACCESS_USE);
    {
        const PrinterData pPrinterData = Open();
        const HANDLE hOpened = pPrinterData->GetPrinterHandle();
        EXPECT_NE(hOpened, nullptr);
        EXPECT_TRUE(pPrinterData->OpenLocalPrinter());   // again: the first one is closed, see the leaks
        // The object now holds a handle that it did not open. The end of the block destroys the
        // object, and the handle has to survive that.
        pPrinterData->SetPrinterHandle(hCallers.get());
    }
    DWORD cbNeeded = 0;
    // Without a buffer the call fails in either case, so only the error tells them apart: a handle
    // that still works gets as far as asking for more room.
    EXPECT_FALSE(GetPrinterW(hCallers.get(), 4, nullptr, 0, &cbNeeded));
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER) << "the caller's handle was closed";
}

TEST_F(PrinterSetup, KeepsWhatTheSpoolerToldExceptForTheUniversalDriver) {
    const PrinterData pPrinterData = Open();
    const auto port = [&] { return Text(GetSpoolerInfo<PRINTER_INFO_5W>(*pPrinterData)->pPortName); };
    EXPECT_EQ(port(), PORT);
    host::AddPort({u"LPT2:", u"Local Port", u"Printer Port"});
    // Moves the queue to another port while the object is open. The object goes on telling the old
    // port until it is marked as having the universal driver, and then asks again.
    host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = u"LPT2:", .server = u""});
    EXPECT_EQ(port(), PORT);
    pPrinterData->SetUniversalDriver(TRUE);
    EXPECT_EQ(port(), u"LPT2:");
    // Levels 1, 3 and 6 are known to the spooler as well, but the object keeps no record for them
    // and answers null, as it does for numbers that are no level.
    for (const DWORD dwLevel : {0u, 1u, 3u, 6u, 10u, 0xFFFFFFFFu}) EXPECT_EQ(pPrinterData->GetPrinterInfoW(dwLevel), nullptr);
    for (const DWORD dwLevel : {0u, 4u, 0xFFFFFFFFu}) EXPECT_EQ(pPrinterData->GetDriverInfoW(dwLevel), nullptr);
}

TEST_F(PrinterSetup, ModulesKeepTheRecordOfAUniversalPrintersDriver) {
    const PrinterData pPrinterData = Open();
    pPrinterData->SetUniversalDriver(TRUE);
    // Held across the calls below, which ask for level 2 again. The name is read only after them,
    // so the first record must still be there.
    const auto* const pDriver = static_cast<DRIVER_INFO_2W*>(pPrinterData->GetDriverInfoW(2));
    for (const DWORD dwLevel : {1u, 2u, 3u}) EXPECT_TRUE(pPrinterData->GetDriverInfoW(dwLevel));
    EXPECT_EQ(Text(pDriver->pName), COLOUR);
    host::AddDriver({COLOUR, u"QVUU60_X.dll", u"SMPC1412.XML", u"QVUU60_X.dll", {u"Other.dll"}});
    EXPECT_EQ(Text(GetSpoolerInfo<DRIVER_INFO_3W>(*pPrinterData)->pDependentFiles), std::u16string(DRIVER_FOLDER) + u"Other.dll");
}

TEST_F(PrinterSetup, DefaultModesAreAskedForUntilThereIsOne) {
    const PrinterData pPrinterData = Open();
    std::vector<BYTE> mode(60000);   // more than this driver's own
    auto* pMode = reinterpret_cast<DEVMODEW*>(mode.data());
    pMode->dmSize = sizeof *pMode;
    // The number of extra bytes is a WORD, so the whole mode may not grow much beyond 65535 bytes;
    // 60000 leaves room.
    pMode->dmDriverExtra = static_cast<WORD>(mode.size() - sizeof *pMode);
    PRINTER_INFO_9W info{pMode};
    for (const DWORD dwLevel : {8u, 9u}) {
        const auto* pInfo = static_cast<PRINTER_INFO_9W*>(pPrinterData->GetPrinterInfoW(dwLevel));
        ASSERT_NE(pInfo, nullptr);
        // The record is there but has no mode yet. Keeping this answer would hide the mode that is
        // set next, so the second request has to reach the spooler.
        EXPECT_EQ(pInfo->pDevMode, nullptr);
        ASSERT_TRUE(pPrinterData->SetPrinterInfo(dwLevel, &info, 0));
        pInfo = static_cast<PRINTER_INFO_9W*>(pPrinterData->GetPrinterInfoW(dwLevel));
        ASSERT_TRUE(pInfo && pInfo->pDevMode);
        EXPECT_EQ(pInfo->pDevMode->dmDriverExtra, pMode->dmDriverExtra);
    }
}

TEST_F(PrinterSetup, SettingsReachThePrinterAlsoThroughAWeakHandle) {
    // This handle may only use the printer, so the right to change its settings has to come from
    // elsewhere.
    const PrinterHandle hWeak = OpenAs(PRINTER_ACCESS_USE);
    CPrinterData printerData;
    ASSERT_TRUE(printerData.Setup(hWeak.get(), nullptr, 2, TRUE, TRUE, nullptr));
    DEVMODEW mode{};
    mode.dmSize = sizeof mode;
    PRINTER_INFO_8W info{&mode};
    EXPECT_TRUE(printerData.SetPrinterInfo(8, &info, 0));
    // The same object and the same settings fail on a client, where no stronger handle is to be
    // had.
    BecomeClient();
    EXPECT_FALSE(printerData.SetPrinterInfo(8, &info, 0));
}

}   // namespace
