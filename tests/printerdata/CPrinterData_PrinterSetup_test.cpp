/*
 * Checks how a printer's setup is made, read, changed and saved. The first reading makes a default
 * from the model and stores it twice, as Setup and Setup_Copy; later readings put the user's own
 * values and a newer PDL setting over the stored one, and SavePrinterSetup merges changes back.
 * Each opened printer holds a setup of its own, so tests open several to play different users or
 * programs and compare the raw stored bytes. host::Fail makes coming calls of a Windows function
 * fail, so what is read before it matters. PdlSettings reuses the helpers of PrinterSetups.
 */
#include "api/ModelIds.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class PrinterSetups : public PrinterTest {
protected:
    static PRINTER_SETUP ReadSetup(const char* szValueName = "Setup") {
        const Bytes value = ReadValue(szValueName);
        PRINTER_SETUP setup = {};
        EXPECT_EQ(value.size(), sizeof setup);
        // A value that is missing or too short leaves the rest zero instead of being read past its
        // end; the expectation above has reported it by then.
        std::memcpy(&setup, value.data(), std::min(value.size(), sizeof setup));
        return setup;
    }
    static Bytes ToBytes(const PRINTER_SETUP& setup, SIZE_T cbSetup = sizeof(PRINTER_SETUP)) {
        const BYTE* pBytes = reinterpret_cast<const BYTE*>(&setup);
        return {pBytes, pBytes + cbSetup};
    }
    // What the printer stores when it is used for the first time, with some members changed.
    template<class Change>
    static void StoreSetup(Change change, SIZE_T cbSetup = sizeof(PRINTER_SETUP)) {
        if (ReadValue("Setup").empty()) Open()->GetPrinterSetup();
        // The changes go into Setup alone, so starting from the copy keeps those of an earlier
        // call from piling up.
        PRINTER_SETUP setup = ReadSetup("Setup_Copy");
        change(setup);
        WriteValue("Setup", ToBytes(setup, cbSetup));
    }
    // The date is the upper half, so a carry out of the time shows up as the next date.
    static ULONGLONG GetStamp(const PRINTER_SETUP& setup) { return ULONGLONG{setup.dwSaveDate} << 32 | setup.dwSaveTime; }
    static void SetUserValue(const char* szName, DWORD dwValue) {
        ASSERT_TRUE(Open()->SetUserReg(szName, &dwValue, REG_DWORD, sizeof dwValue));
    }
};

TEST_F(PrinterSetups, FirstOneComesFromTheModel) {
    const struct {
        const WCHAR* szPrinter;
        const char* szKey;
        BYTE bColour;
    } printers[] = {{COLOUR, "Sample Colour", 1}, {MONO, "Sample Mono", 0}};
    for (const auto& printer : printers) {
        const PrinterData pData = Open(printer.szPrinter);
        const PRINTER_SETUP* pSetup = pData->GetPrinterSetup();
        ASSERT_TRUE(pSetup);
        EXPECT_EQ(pSetup->dwVersion, PRINTER_SETUP_VERSION);
        EXPECT_EQ(pSetup->dwMemorySize, pData->GetFirstMemorySize());
        EXPECT_EQ(pSetup->bPdlEntry, pData->GetPDLIndex(pSetup->bPdlID));   // a language that is really registered
        EXPECT_NE(pSetup->bPdlEntry, 0);
        EXPECT_EQ(pSetup->DeviceFlags.bDuplexUnit, pData->GetModelHeader()->Flags1.DuplexStandard);
        EXPECT_EQ(pSetup->JobFlags.nQuickPrintTab, 1);
        EXPECT_EQ(pSetup->wUnits, 0);
        // Exactly one of the two must be set, whichever the model calls for.
        EXPECT_NE(pSetup->StorageOptions.bStorage, pSetup->StorageOptions.bNoStorage);
        PRINTER_SETUP stored = *pSetup;
        stored.JobFlags.bDevModeLoaded = 0;   // only in memory
        EXPECT_EQ(ReadValue("Setup", printer.szKey), ToBytes(stored));
        EXPECT_EQ(ReadValue("Setup_Copy", printer.szKey), ReadValue("Setup", printer.szKey));
    }
}

TEST_F(PrinterSetups, DefaultFollowsModelLanguageAndStoredChoices) {
    // The bytes are a DWORD with the lowest byte first, 7 here. It comes out as quick print tab 3,
    // where a printer without the value gets 1.
    WriteValue("QzTabOptions", {7, 0, 0, 0}, REG_DWORD);
    WriteValue("QzQPDefault", {1, 0, 0, 0}, REG_DWORD);
    host::Settings().userLanguage = 0x0407;
    const PrinterData pData = Open();
    MD_BASE& model = *pData->GetModelHeader();
    // A value other than zero would take the place of the defaults tested first. Below, 5 replaces
    // the 875 of ModelSetADefaults although that flag is still set.
    model.Custom_Dev_Option = 0;
    // Returns a copy, so a setup kept from one call isn't altered by the next. The model isn't
    // reset in between: flags set further up still count further down unless they are cleared.
    const auto Create = [&] { return *pData->CreateDefaultSetup(); };

    model.Flags4.ModelSetBDefaults = 1;
    model.Flags2.StandardFeederCassette = 1;
    PRINTER_SETUP setup = Create();
    EXPECT_EQ(setup.dwInstalledOptions, 2u);
    EXPECT_EQ(setup.wPunchUnit, 0);
    EXPECT_TRUE(setup.DeviceFlags.bModelSetB && setup.DeviceFlags.bDuplexUnit);
    EXPECT_EQ(setup.JobFlags.nQuickPrintTab, 3);
    EXPECT_EQ(setup.JobFlags.bQuickPrintDefault, 1);
    EXPECT_EQ(setup.wUnits, 2);

    model.Flags4.ModelSetBDefaults = 0;
    model.Flags4.ModelSetADefaults = 1;
    EXPECT_EQ(Create().dwInstalledOptions, 875u);
    model.Custom_Dev_Option = 5;
    model.Flags4.DuplexStandard2 = 1;
    setup = Create();
    EXPECT_EQ(setup.dwInstalledOptions, 5u);
    EXPECT_EQ(setup.DeviceFlags.bDuplexUnit, 1);

    model.Flags3.RasterModeDefault = 1;
    setup = Create();
    EXPECT_EQ(setup.dwPdlOptionMask, 0x200005FCu);
    EXPECT_EQ(setup.wPclxlOptions, 0x104);
}

TEST_F(PrinterSetups, OptionalStorageIsThereWhenTheOptionIs) {
    const PrinterData pData = Open();
    MD_BASE& model = *pData->GetModelHeader();
    auto* pOption = reinterpret_cast<MD_DEVICEOPTION*>(pData->GetModelRecord(MD_KIND_DEVICEOPTION, 0));
    ASSERT_TRUE(pOption);
    // Gives every option a neutral name, so that only the first one, renamed for each case, can
    // stand for storage. The loop ends at the first index without a record.
    for (WORD n = 0; auto* pOther = reinterpret_cast<MD_DEVICEOPTION*>(pData->GetModelRecord(MD_KIND_DEVICEOPTION, n)); ++n)
        pOther->StringID = 1;
    // 6813 depends on the model: a hard disk normally, an SSD where SSD8GB is set. 7021 remains a
    // hard disk even then, and 6814 is an SSD without the flag.
    const struct {
        WORD wName;
        BYTE bSSD8GB;
        BYTE bHardDisk, bRamDisk, bSSD;
    } cases[] = {{1023, 0, 1, 0, 0}, {7021, 1, 1, 0, 0}, {6813, 0, 1, 0, 0}, {6813, 1, 0, 0, 1}, {6814, 0, 0, 0, 1}, {1024, 0, 0, 1, 0}};
    model.Custom_Dev_Option = 1;
    model.StorageKind = 0;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.wName);
        pOption->StringID = c.wName;
        model.Flags7.SSD8GB = c.bSSD8GB;
        const PRINTER_SETUP_DeviceFlags flags = pData->CreateDefaultSetup()->DeviceFlags;
        EXPECT_EQ(flags.bHardDisk, c.bHardDisk);
        EXPECT_EQ(flags.bRamDisk, c.bRamDisk);
        EXPECT_EQ(flags.bSSD, c.bSSD);
        EXPECT_EQ(pData->GetPrinterSetup()->wStorageOptions, 10);
    }
}

TEST_F(PrinterSetups, DevicesAreThereFromTheStartWhenTheirOptionsAre) {
    const PrinterData pData = Open(MONO);
    MD_BASE& model = *pData->GetModelHeader();
    auto* pOption = reinterpret_cast<MD_DEVICEOPTION*>(pData->GetModelRecord(MD_KIND_DEVICEOPTION, 0));
    ASSERT_TRUE(pOption);
    for (const bool bInstalled : {true, false}) {
        // Bit 0 stands for the first record, the one changed below. The other value is 0x100 and
        // not 0, because it must still count as the model's own choice while leaving that bit
        // clear.
        model.Custom_Dev_Option = bInstalled ? 1 : 0x100;
        // Turns the one option into the wanted type and makes a new default from it, so each type
        // is tried with the same installed bit.
        const auto getFlags = [&](DeviceOptionType type) {
            pOption->Description = type;
            return PRINTER_SETUP_DeviceFlags(pData->CreateDefaultSetup()->DeviceFlags);
        };
        EXPECT_EQ(getFlags(OPT_DUPLEX_UNIT).bDuplexUnit, bInstalled);
        EXPECT_EQ(getFlags(OPT_TANDEM_UNIT).bTandemUnit, bInstalled);
        EXPECT_EQ(getFlags(OPT_STORAGE).bHardDisk, bInstalled);
    }
}

TEST_F(PrinterSetups, AreSavedForThePrinterOrForTheUserOnly) {
    Open()->GetPrinterSetup();
    const Bytes stored = ReadValue("Setup");
    const PrinterData pAdministrator = Open();
    pAdministrator->GetPrinterSetup()->dwMemorySize = 999;
    // The saved setup is what the store holds, so it doesn't show a change that is only in memory.
    EXPECT_NE(pAdministrator->GetSavedPrinterSetup()->dwMemorySize, 999u);
    EXPECT_TRUE(pAdministrator->SavePrinterSetup());
    EXPECT_EQ(Open()->GetPrinterSetup()->dwMemorySize, 999u);
    EXPECT_EQ(ReadValue("Setup"), ReadValue("Setup_Copy"));
    // Saving also brings the PDL setting in the DEVMODE's private data into line with the setup.
    const auto* pBlock = reinterpret_cast<const PD_PDLSETTING*>(pAdministrator->GetPrivateBlock(PD_ID_PDLSETTING, 0));
    ASSERT_TRUE(pBlock);
    EXPECT_EQ(pBlock->bPdlEntry, pAdministrator->GetPrinterSetup()->bPdlEntry);

    // Refused before any setup was read as well as after, in the lines that follow.
    EXPECT_FALSE(Open(COLOUR, TRUE, FALSE)->SavePrinterSetup());
    const PrinterData pReader = Open(COLOUR, TRUE, FALSE);
    pReader->GetPrinterSetup();
    EXPECT_FALSE(pReader->SavePrinterSetup());

    const Bytes changed = ReadValue("Setup");
    BecomeClient();
    const PrinterData pClient = Open();
    // A client may change its setup in memory, but saving leaves no trace, neither in the
    // printer's value nor in one of the user's.
    pClient->GetPrinterSetup()->dwMemorySize = 1;
    EXPECT_TRUE(pClient->IsThisClient());
    EXPECT_FALSE(pClient->SavePrinterSetup());
    EXPECT_EQ(ReadValue("Setup"), changed);
    EXPECT_TRUE(pClient->ReadUserValue("Setup").IsAbsent());
}

TEST_F(PrinterSetups, KeepWhatOthersChangedMeanwhile) {
    // Both read their setup before either saves, so pFirst holds flags that are out of date by the
    // time it writes. Only its own change, the memory size, may reach the store; the disk and SSD
    // flags of pSecond must survive.
    const PrinterData pFirst = Open(), pSecond = Open();
    pFirst->GetPrinterSetup()->dwMemorySize = 777;
    PRINTER_SETUP& second = *pSecond->GetPrinterSetup();
    const bool bHardDisk = second.DeviceFlags.bHardDisk;
    second.DeviceFlags.bHardDisk = !bHardDisk;
    second.DeviceFlags.bSSD = 1;
    EXPECT_TRUE(pSecond->SavePrinterSetup());
    EXPECT_TRUE(pFirst->SavePrinterSetup());
    const PRINTER_SETUP stored = ReadSetup();
    EXPECT_EQ(stored.dwMemorySize, 777u);
    EXPECT_EQ(stored.DeviceFlags.bHardDisk, !bHardDisk);
    EXPECT_TRUE(stored.DeviceFlags.bSSD);
    EXPECT_TRUE(pFirst->SavePrinterSetup());   // what was saved once isn't a change any more
    EXPECT_TRUE(ReadSetup().DeviceFlags.bSSD);

    // Without the mutex nothing is written. The change isn't lost, though: the next save, which
    // gets the mutex, stores the 1.
    host::Fail("CreateMutexW", ERROR_ACCESS_DENIED);
    pFirst->GetPrinterSetup()->dwMemorySize = 1;
    EXPECT_FALSE(pFirst->SavePrinterSetup());
    EXPECT_EQ(ReadSetup().dwMemorySize, 777u);
    EXPECT_TRUE(pFirst->SavePrinterSetup());
    EXPECT_EQ(ReadSetup().dwMemorySize, 1u);
}

// Whatever saves the setup: what lies over it for the user, the job or the sheet stays there.
TEST_F(PrinterSetups, AreStoredWithoutWhatLiesOverThem) {
    const auto pPrinter = Open();
    const PRINTER_SETUP before = *pPrinter->GetPrinterSetup();
    // Layered values show in the setup in use, yet saving must tell them from real changes. The
    // memory size is set afterwards, directly, and is therefore stored; the language, lock and
    // name are not.
    pPrinter->LayOverPrinterSetup([](PRINTER_SETUP& setup) {
        setup.bPdlID = PDL_PDF;
        setup.JobFlags.bLockSecurity = 1;
        StringCchCopyA(setup.szUserName, sizeof setup.szUserName, "Anna");
    });
    pPrinter->GetPrinterSetup()->dwMemorySize = 777;
    EXPECT_TRUE(pPrinter->SavePrinterSetup());
    EXPECT_EQ(pPrinter->GetPrinterSetup()->bPdlID, PDL_PDF);
    const PRINTER_SETUP stored = ReadSetup();
    EXPECT_EQ(stored.dwMemorySize, 777u);
    EXPECT_EQ(stored.bPdlID, before.bPdlID);
    EXPECT_FALSE(stored.JobFlags.bLockSecurity);
    EXPECT_STREQ(stored.szUserName, "");
}

TEST_F(PrinterSetups, StampIsTheTimeAtTheServerAndACounterElsewhere) {
    host::Settings().clock = 133'000'000'000'000'000;
    const PrinterData pLocal = Open();
    pLocal->GetPrinterSetup();
    SYSTEMTIME now;
    GetSystemTime(&now);
    // Year, month and day are packed from the top down, and so are hour, minute and second, with
    // the lowest byte left zero. Later stamps are thus larger numbers: 04:26:40 gives 0x041A2800.
    EXPECT_EQ(pLocal->GetPrinterSetup()->dwSaveDate, DWORD(now.wYear << 16 | now.wMonth << 8 | now.wDay));
    EXPECT_EQ(pLocal->GetPrinterSetup()->dwSaveTime, DWORD(now.wHour << 24 | now.wMinute << 16 | now.wSecond << 8));

    const PrinterData pRemote = Open(CONNECTION);
    PRINTER_SETUP* pSetup = pRemote->GetPrinterSetup();
    ASSERT_TRUE(pSetup);
    pSetup->dwSaveDate = 5;
    // Two saves through a connection count the stamp up by two. From 5 and 0xFFFFFFFE the first
    // gives 0xFFFFFFFF and the second overflows into the date, leaving 6 and 0.
    pSetup->dwSaveTime = 0xFFFFFFFE;
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(pRemote->SavePrinterSetup());
    EXPECT_EQ(GetStamp(*pSetup), 6ull << 32);
}

// Neither the default nor anything else takes the place of settings that are only out of reach for the moment.
TEST_F(PrinterSetups, AreNotWrittenOverWhenTheyCouldNotBeRead) {
    // 999 marks the stored setup, so that it can be told from a default later.
    StoreSetup([](PRINTER_SETUP& setup) { setup.dwMemorySize = 999; });
    const Bytes stored = ReadValue("Setup"), copy = ReadValue("Setup_Copy");
    const PrinterData pData = Open();
    pData->UseAsStored();
    // Read now, so that the failure set up next hits the reading of the setup and not that of the
    // model.
    pData->GetModelHeader();
    // The last argument is the number of calls let through first.
    host::Fail("GetPrinterDataW", ERROR_ACCESS_DENIED, 1);   // the size is told
    EXPECT_EQ(pData->GetPrinterSetup(), nullptr);
    host::Fail("GetPrinterDataW", ERROR_ACCESS_DENIED, 1);
    pData->ZqUpgradePrinterSetup();
    ASSERT_TRUE(pData->GetPrinterSetup());   // the default
    EXPECT_NE(pData->GetPrinterSetup()->dwMemorySize, 999u);
    EXPECT_FALSE(pData->SavePrinterSetup());
    EXPECT_EQ(ReadValue("Setup"), stored);
    EXPECT_EQ(ReadValue("Setup_Copy"), copy);

    const PrinterData pOther = Open();
    pOther->UseAsStored();
    pOther->GetModelHeader();
    host::Fail("GetPrinterDataW", ERROR_ACCESS_DENIED);   // not even whether there is one
    EXPECT_EQ(pOther->GetPrinterSetup(), nullptr);
    host::Fail("GetPrinterDataW", ERROR_ACCESS_DENIED);
    pOther->ZqUpgradePrinterSetup();
    ASSERT_TRUE(pOther->GetPrinterSetup());   // the default
    EXPECT_NE(pOther->GetPrinterSetup()->dwMemorySize, 999u);
    EXPECT_FALSE(pOther->SavePrinterSetup());
    EXPECT_EQ(ReadValue("Setup"), stored);
    EXPECT_EQ(ReadValue("Setup_Copy"), copy);

    // With reading possible again, a newly opened printer finds the old settings and may save.
    const PrinterData pLater = Open();
    EXPECT_EQ(pLater->GetPrinterSetup()->dwMemorySize, 999u);
    EXPECT_TRUE(pLater->SavePrinterSetup());
}

// One refused read refuses one change: what is in use was read whole.
TEST_F(PrinterSetups, AreSavedAgainAfterARefusedRead) {
    const PrinterData pData = Open();
    pData->GetPrinterSetup()->dwMemorySize = 777;
    host::Fail("GetPrinterDataW", ERROR_ACCESS_DENIED);
    // Uses up the first refusal, after the setup itself was read without trouble. The second one
    // hits the save, which fails but keeps the change pending for the next try.
    pData->GetPDLIndex(PDL_PCLXL);
    host::Fail("GetPrinterDataW", ERROR_ACCESS_DENIED);
    EXPECT_FALSE(pData->SavePrinterSetup());
    EXPECT_NE(ReadSetup().dwMemorySize, 777u);
    EXPECT_TRUE(pData->SavePrinterSetup());
    EXPECT_EQ(ReadSetup().dwMemorySize, 777u);
}

TEST_F(PrinterSetups, ThatStandInForOthersAreNotSavedWhenTheseCanBeReadAgain) {
    StoreSetup([](PRINTER_SETUP& setup) { setup.dwMemorySize = 999; });
    const Bytes stored = ReadValue("Setup");
    const PrinterData pData = Open();
    pData->UseAsStored();
    pData->GetModelHeader();
    host::Fail("GetPrinterDataW", ERROR_ACCESS_DENIED);
    pData->ZqUpgradePrinterSetup();
    ASSERT_TRUE(pData->GetPrinterSetup());
    EXPECT_TRUE(pData->PutStoredPdlSetting(pData->GetDevModeW()));
    // Makes sure there is a change to save. By now the store can be read again, but what is in
    // memory began as a default, so it must not be merged into the stored setup.
    pData->GetPrinterSetup()->DeviceFlags.bHardDisk ^= 1;
    EXPECT_FALSE(pData->SavePrinterSetup());
    EXPECT_EQ(ReadValue("Setup"), stored);
}

// The size in the record comes from the store or from a caller.
TEST_F(PrinterSetups, AreWrittenWholeWhateverTheirSizeSays) {
    // Nothing, too little and far too much. The size is first wrong in the store and then in the
    // record passed to SetPrinterSetup; both times sizeof setup has to come out, since copying by
    // the given size would cut the record or run past it.
    for (const DWORD dwSize : {0u, 100u, 0xFFFFFFFFu}) {
        StoreSetup([=](PRINTER_SETUP& setup) { setup.dwSize = dwSize; });
        const PrinterData pData = Open();
        PRINTER_SETUP setup = *pData->GetPrinterSetup();
        EXPECT_EQ(setup.dwSize, sizeof setup);
        setup.dwSize = dwSize;
        EXPECT_TRUE(pData->SetPrinterSetup(&setup));
        EXPECT_TRUE(pData->SavePrinterSetup());
        EXPECT_EQ(ReadSetup().dwSize, sizeof setup);
    }
    EXPECT_FALSE(Open()->SetPrinterSetup(nullptr));
}

TEST_F(PrinterSetups, UsersHaveTheirOwnLanguageAndName) {
    Open()->GetPrinterSetup();
    BecomeClient();
    // The values before the user has any, to show that the override and the language below come
    // from the user's own registry values.
    const PRINTER_SETUP before = *Open()->GetPrinterSetup();
    EXPECT_EQ(before.bLanguageOverride, 0);
    EXPECT_EQ(before.dwLanguageID, 9u);
    SetUserValue("IsUserSetChange", 5);
    SetUserValue("UserLangID", 0x407);
    const std::u16string name(260, u'x');   // without an end
    // 520 bytes are all 260 characters, with no terminating null among them. The name must be cut
    // to 259 so that the setup's string still has an end.
    Open()->SetUserReg("UserName", name.data(), REG_SZ, 520);
    const PrinterData pData = Open();
    const PRINTER_SETUP* pSetup = pData->GetPrinterSetup();
    EXPECT_EQ(pSetup->bLanguageOverride, 1);
    EXPECT_EQ(pSetup->dwLanguageID, 0x407u);
    EXPECT_EQ(strnlen(pSetup->szUserName, sizeof pSetup->szUserName), 259u);
}

TEST_F(PrinterSetups, PasswordOfOlderDriversLocksTheSecuritySettings) {
    for (const bool bPassword : {false, true}) {
        // Clearing the mark makes the next reading look for the old password again. That reading
        // also writes its result back, which is why the stored setup is checked without a save.
        StoreSetup([](PRINTER_SETUP& setup) { setup.JobFlags.bGuiPasswordChecked = 0; });
        // Stays in the store once written, so the round without a password has to come first.
        if (bPassword) WriteValue("ZUDPassword", Bytes(32, 7));
        const PrinterData pData = Open();
        EXPECT_EQ(pData->GetPrinterSetup()->JobFlags.bLockSecurity, bPassword);
        const PRINTER_SETUP stored = ReadSetup();
        EXPECT_EQ(stored.LockFlags.bSecurity, bPassword);
        EXPECT_TRUE(stored.JobFlags.bGuiPasswordChecked);
    }
}

TEST_F(PrinterSetups, AreNotLockedByAPasswordThatCouldNotBeReadOnce) {
    constexpr int READS = 40;   // more than a first use makes
    for (int nSkipped = 0; nSkipped < READS; ++nSkipped) {
        StoreSetup([](PRINTER_SETUP& setup) { setup.JobFlags.bGuiPasswordChecked = 0; });
        // Each round lets one more read through before failing one, so every read of a first use
        // is hit in turn. No password exists, and an error other than a missing value must not be
        // taken for one.
        host::Fail("GetPrinterDataW", ERROR_NOT_ENOUGH_MEMORY, nSkipped);
        Open()->GetPrinterSetup();
        // Takes back a failure that wasn't reached because fewer reads were made; it would
        // otherwise spoil ReadSetup.
        host::Fail("GetPrinterDataW", 0, 0, 0);
        EXPECT_FALSE(ReadSetup().LockFlags.bSecurity) << nSkipped;
    }
}

TEST_F(PrinterSetups, RenderingConnectionHasNoneOfItsOwn) {
    host::AddQueue({.name = u"\\\\CSR|server\\{key}", .driver = COLOUR, .port = PORT, .server = u"server"});
    EXPECT_EQ(Open(u"\\\\CSR|server\\{key}")->GetPrinterSetup(), nullptr);
}

TEST_F(PrinterSetups, ClientIsWhoMayNotAdministerThePrinter) {
    EXPECT_FALSE(Open()->IsThisClient());
    {
        const PrinterData pData = Open();
        pData->ReleaseHandles();
        const PrinterData pOther = std::make_unique<CPrinterData>();
        host::Fail("OpenPrinterW", ERROR_NOT_ENOUGH_MEMORY);   // which says nothing about the user
        // Setup gets by although one opening fails, and the user still counts as an administrator
        // who may save.
        EXPECT_TRUE(pOther->Setup(nullptr, COLOUR, 2, TRUE, TRUE, nullptr));
        EXPECT_TRUE(pOther->GetPrinterSetup());
        EXPECT_FALSE(pOther->IsThisClient());
        EXPECT_FALSE(pOther->IsReadOnly());
        EXPECT_TRUE(pOther->SavePrinterSetup());
    }
    {
        constexpr DWORD NOT_SUPPORTED = 50;
        const PrinterData pData = Open(COLOUR, FALSE);
        // Both of the next two openings fail, none being let through first. Unlike a lack of
        // memory, this error does make the user a client, while the data still counts as read
        // whole.
        host::Fail("OpenPrinterW", NOT_SUPPORTED, 0, 2);   // with all rights, by a server that never grants them
        EXPECT_TRUE(pData->IsThisClient());
        EXPECT_TRUE(pData->IsReadWhole());
    }
    host::SetAccess(COLOUR, u"client", PRINTER_ACCESS_USE);
    BecomeClient();
    EXPECT_TRUE(Open()->IsThisClient());
}

// ---- PDL settings -------------------------------------------------------------------------------------------------------

class PdlSettings : public PrinterSetups {
protected:
    // Builds a block that is newer than the given setup, so that its age is no reason to refuse
    // it. Its entry number, 9, is foreign to this printer and its device flags are all set, which
    // shows what is taken over and what isn't.
    static PD_PDLSETTING MakeSetting(const PRINTER_SETUP& setup, BYTE bPdlID) {
        PD_PDLSETTING block = {};
        block.Header = {PD_SIGNATURE, PD_ID_PDLSETTING, 0, PD_VERSION, 0, sizeof block};
        block.bPdlEntry = 9;
        block.bPdlID = bPdlID;
        block.dwDeviceFlags = 0xFFFFFFFF;
        block.wVpdlOptions = 4;
        block.dwSaveDate = setup.dwSaveDate + 1;
        return block;
    }
};

TEST_F(PdlSettings, NewerOnesReplaceThoseOfTheSetup) {
    const PrinterData pData = Open();
    PRINTER_SETUP& setup = *pData->GetPrinterSetup();
    const PRINTER_SETUP before = setup;
    PD_PDLSETTING block = MakeSetting(setup, PDL_PCL5C);
    EXPECT_TRUE(pData->OverwritePrinterSetupPDL(&block));
    EXPECT_EQ(setup.bPdlEntry, pData->GetPDLIndex(PDL_PCL5C)) << "not the number on the printer where it was saved";
    EXPECT_EQ(setup.bPdlID, PDL_PCL5C);
    // Of the 32 flags offered, only those in this mask come over; the others keep their values
    // from the setup.
    EXPECT_EQ(setup.dwDeviceFlags, before.dwDeviceFlags | 0x07DC0000);
    EXPECT_EQ(setup.wPunchUnit, before.wPunchUnit);
    // Taking the block over also takes its stamp, and an equal stamp isn't newer.
    EXPECT_FALSE(pData->OverwritePrinterSetupPDL(&block));   // as old as the setup now

    const PRINTER_SETUP taken = setup;
    const auto Refuse = [&](auto change) {
        // Built from the setup as it is now, the block is newer again, so a refusal can only be
        // due to the one change made to it.
        PD_PDLSETTING bad = MakeSetting(setup, PDL_PCL5C);
        change(bad);
        EXPECT_FALSE(pData->OverwritePrinterSetupPDL(&bad));
        EXPECT_EQ(ToBytes(setup), ToBytes(taken));
    };
    Refuse([](PD_PDLSETTING& bad) { bad.bPdlID = 5; });
    Refuse([](PD_PDLSETTING& bad) { bad.bPdlID = PDL_PCL5E; });   // of a sister printer
    Refuse([](PD_PDLSETTING& bad) { bad.bPdlEntry = 0; });
    Refuse([](PD_PDLSETTING& bad) { bad.Header.dwSignature = 0; });
    Refuse([](PD_PDLSETTING& bad) { bad.Header.wMainID = 1; });
    Refuse([](PD_PDLSETTING& bad) { bad.Header.dwSize = 1251; });
}

TEST_F(PdlSettings, ProgramsDoNotBringTheVpdlOptionAlong) {
    for (const bool bExplorer : {false, true}) {
        host::Settings().programPath = bExplorer ? u"C:\\Windows\\Explorer.EXE" : u"C:\\Office\\Word.exe";
        const PrinterData pData = Open();
        PRINTER_SETUP& setup = *pData->GetPrinterSetup();
        setup.bPdlID = 0;
        // The block carries wVpdlOptions 4. Its language is taken over in both programs, but the
        // option reaches the setup only in Explorer.
        const PD_PDLSETTING block = MakeSetting(setup, 3);
        EXPECT_TRUE(pData->OverwritePrinterSetupPDL(&block));
        EXPECT_EQ(setup.VpdlOptions.bVpdlOptionA, bExplorer);
    }
}

TEST_F(PdlSettings, OfTheUserCountWhenTheSetupIsRead) {
    PD_PDLSETTING block = MakeSetting(*Open()->GetPrinterSetup(), PDL_PCL5C);
    // Later than any real date, so the block wins over the stored setup by its stamp.
    block.dwSaveDate = 0xFFFF0000;
    // One byte too few and the block is ignored; only the whole one changes the language.
    for (const DWORD cbStored : {DWORD{sizeof block} - 1, DWORD{sizeof block}}) {
        Open()->SetUserReg("PdlSetting", &block, REG_BINARY, cbStored);
        EXPECT_EQ(Open()->GetPrinterSetup()->bPdlID == PDL_PCL5C, cbStored == sizeof block);
    }
}

// A block of another size would run over the next one.
TEST_F(PdlSettings, BlockOfAnotherSizeIsReplaced) {
    const PrinterData pData = Open();
    pData->GetPrinterSetup();
    // The undersized PDL block stands between two others, so writing a full one in its place would
    // overwrite the tab insert block. It is removed instead, the later block moves up and the new
    // one goes to the end.
    pData->SetCurrentDevMode(
        TestDevModeW({MakeBlock({PD_ID_MAIN}, sizeof(PD_MAIN)), MakeBlock({PD_ID_PDLSETTING}, 100), MakeBlock({PD_ID_TABINSERT}, 60)})
            .Get());
    pData->SavePrinterSetupPDLToPrivateData();
    EXPECT_EQ(GetBlockIds(pData->GetDevModeW()), (std::vector<BlockIds>{{PD_ID_MAIN}, {PD_ID_TABINSERT}, {PD_ID_PDLSETTING}}));
    const auto* pBlock = AsWholeBlock<PD_PDLSETTING>(pData->GetPrivateBlock(PD_ID_PDLSETTING, 0));
    ASSERT_TRUE(pBlock);
    EXPECT_EQ(pBlock->bPdlID, pData->GetPrinterSetup()->bPdlID);
    EXPECT_EQ(pBlock->dwDeviceFlags, pData->GetPrinterSetup()->dwDeviceFlags);
}

}   // namespace
