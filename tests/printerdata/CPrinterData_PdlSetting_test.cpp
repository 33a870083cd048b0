/*
 * Plays out who decides on the printer language: the user, whose choice travels as a PD_PDLSETTING
 * block in a device mode and lies in his own registry, or everybody's record in the printer's
 * "Setup" value. ChangePdlSetting makes a choice in a device mode, SetPrinterInfo with level 9
 * stores it for the user, and SavePrinterSetup or SavePdlSetting writes for everybody.
 * OverwritePrinterSetupPDL then tells whether the user's block still counts. The tests share a
 * simulated host whose clock, program path and user they change between these calls, so the order
 * of the steps is what they are about. Results are mostly read through a newly opened printer,
 * which knows only what was stored.
 */
#include "api/ModelIds.h"
#include "printerdata/PdlSetting.h"
#include "printerdata/SaveStamp.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

// Save leaves its findings in the fields below, so a test has to call it before it reads them. A
// failed ASSERT in one of these helpers ends only the helper; the test that called it goes on.
class PdlSettingOfUser : public PrinterTest {
protected:
    // Sets another printer language in a device mode and saves it as a program does in which users set up printers.
    void Save(const host::Text& programPath) {
        // The path decides what SavePdlSetting does further down: under Explorer.EXE it stores the
        // setting, under Editor.exe it leaves the registry as it was.
        host::Settings().programPath = programPath;
        const PrinterData pPrinterData = Open();
        ASSERT_TRUE(pPrinterData->GetPrinterSetup());
        ASSERT_TRUE(pPrinterData->GetDevModeW());
        Bytes block = MakeBlock({PD_ID_PDLSETTING}, sizeof(PD_PDLSETTING));
        // Everything behind the header becomes zero, so that the block holds just the two values
        // set below and bPdlID stays 0.
        std::fill(block.begin() + sizeof(PD_HEADER), block.end(), 0);
        auto* pSetting = reinterpret_cast<PD_PDLSETTING*>(block.data());
        pSetting->bPdlEntry = 1;
        // A mark to find again: the test expects this 4 in what was read back from the user's
        // registry.
        pSetting->wVpdlOptions = 4;
        pPrinterData->PutPrivateBlock(&pSetting->Header, pPrinterData->GetDevModeW());
        // Read directly before the save, so that a difference found later comes from
        // SavePdlSetting and not from opening the printer.
        m_before = ReadValue("Setup");
        // TRUE is expected from a program that may not save, too. Whether something was stored
        // shows only in m_bSaved and in the "Setup" value.
        EXPECT_TRUE(pPrinterData->SavePdlSetting(FALSE));
        DWORD cbSetting = sizeof m_saved;
        m_bSaved = pPrinterData->GetUserReg("PdlSetting", &m_saved, &cbSetting);
    }

    // What a program gets from its preferences, which it opens with these settings.
    static int GetLanguageInSheet(Bytes ofProgram) {
        // Goes through the steps of a sheet: the program's settings are merged into those of a new
        // printer, the language is renewed from what is stored, and a second call hands out the
        // result. The language comes from the main block of that output.
        const PrinterData pOfSheet = Open();
        Bytes output(ofProgram.size());
        auto* const pOutput = reinterpret_cast<DEVMODEW*>(output.data());
        constexpr DWORD MODE = DM_IN_BUFFER | DM_OUT_BUFFER;
        EXPECT_TRUE(pOfSheet->ProcessDevMode(reinterpret_cast<DEVMODEW*>(ofProgram.data()), pOutput, static_cast<DWORD>(output.size()),
                                             MODE, TRUE));
        // This has to stand between the two calls. Before the first one the printer doesn't hold
        // the program's settings yet, and after the second one the output would still show the old
        // language.
        RenewPdlSetting(*pOfSheet, *pOfSheet->GetDevModeW());
        // Without an input this call has to rely on what the printer object holds since the merge
        // and the renewal.
        EXPECT_TRUE(pOfSheet->ProcessDevMode(nullptr, pOutput, static_cast<DWORD>(output.size()), MODE, FALSE));
        const auto& setting = *FindBlock<PD_PDLSETTING>(pOutput);
        // Where the block has an entry, it must name the same language as the main block. Without
        // one, wPDL alone counts.
        EXPECT_TRUE(!setting.bPdlEntry || setting.bPdlID == FindBlock<PD_MAIN>(pOutput)->wPDL);
        return FindBlock<PD_MAIN>(pOutput)->wPDL;
    }
    static void Choose(CPrinterData& printer, BYTE bPdlID) {
        DEVMODEW& devMode = *printer.GetDevModeW();
        ASSERT_TRUE(ChangePdlSetting(printer, devMode, [=](PRINTER_SETUP& setup) { setup.bPdlID = bPdlID; }));
        // The language stands in two places of a device mode. GetLanguageInSheet expects both to
        // agree, so the main block has to follow the choice.
        printer.GetMainPrivateData()->wPDL = bPdlID;
    }

    Bytes m_before;
    // Means something only where m_bSaved is set; otherwise it keeps its zeros.
    PD_PDLSETTING m_saved = {};
    BOOL m_bSaved = FALSE;
};

TEST_F(PdlSettingOfUser, IsSavedWhereUsersSetUpPrinters) {
    Save(u"C:\\Windows\\Explorer.EXE");
    ASSERT_TRUE(m_bSaved);
    SYSTEMTIME now;
    GetSystemTime(&now);
    // The upper half of the stamp is the year: 2024 would be stored there as 0x07E8. GetSystemTime
    // gives UTC, so the stamp has to be in UTC as well.
    EXPECT_EQ(m_saved.dwSaveDate >> 16, now.wYear);
    EXPECT_EQ(m_saved.wVpdlOptions, 4);
    const Bytes setup = ReadValue("Setup");
    ASSERT_EQ(setup.size(), sizeof(PRINTER_SETUP));
    EXPECT_EQ(reinterpret_cast<const PRINTER_SETUP*>(setup.data())->dwSize, sizeof(PRINTER_SETUP));
    // The record is kept twice, and a save has to write both values with the same bytes.
    EXPECT_EQ(ReadValue("Setup_Copy"), setup);
}

TEST_F(PdlSettingOfUser, IsLeftAloneByOtherPrograms) {
    Save(u"C:\\Program Files\\Editor.exe");
    EXPECT_FALSE(m_bSaved);
    // The whole value is compared, so even a new stamp in an otherwise equal record would show up.
    EXPECT_EQ(ReadValue("Setup"), m_before);
}

// He can't store one for everybody either.
TEST_F(PdlSettingOfUser, CountsWhereThePrinterHasNoSetupYet) {
    BecomeClient();
    for (const WCHAR* szPrinter : {CONNECTION, COLOUR}) {
        const PrinterData pPrinterData = Open(szPrinter);
        Bytes settings = CopyDevMode(pPrinterData->GetDevModeW());
        // This structure only points into the copy, which therefore has to live until
        // SetPrinterInfo has returned.
        PRINTER_INFO_9W own = {reinterpret_cast<DEVMODEW*>(settings.data())};
        ASSERT_TRUE(ChangePdlSetting(*pPrinterData, *own.pDevMode, [](PRINTER_SETUP& setup) { setup.bPdlID = PDL_PCL5C; }));
        // Level 9 is the user's own default device mode, for which he needs no administrator's
        // rights. Level 8, used further down, is the default of all users.
        ASSERT_TRUE(pPrinterData->SetPrinterInfo(9, &own, 0));
        EXPECT_EQ(Open(szPrinter)->GetPrinterSetup()->bPdlID, PDL_PCL5C) << Utf8FromUtf16(szPrinter);
    }
}

// Both may be saved within a second, by clocks that differ.
TEST_F(PdlSettingOfUser, WinsOverASetupThatWasJustSaved) {
    const PrinterData pPrinterData = Open();
    PRINTER_SETUP& setup = *pPrinterData->GetPrinterSetup();
    DEVMODEW* const pDevMode = pPrinterData->GetDevModeW();
    StampNow(setup);
    // Adding 1 to the upper half moves the stamp by a whole year, so everybody's record looks far
    // newer than the choice made next. By the dates alone the user would lose.
    setup.dwSaveDate += 1 << 16;   // in a year
    ASSERT_TRUE(ChangePdlSetting(*pPrinterData, *pDevMode, [](PRINTER_SETUP& changed) { changed.SaveFlags.bSaveToFile = 1; }));
    EXPECT_TRUE(pPrinterData->OverwritePrinterSetupPDL(FindBlock<PD_PDLSETTING>(pDevMode)));
    // The reference still points to the record of the printer, so the bit must have arrived there
    // and not just in the device mode.
    EXPECT_TRUE(setup.SaveFlags.bSaveToFile);
}

// Others save something else, or another language for everybody, an hour later.
TEST_F(PdlSettingOfUser, StaysUntilTheLanguageOfAllChanges) {
    // The clock counts in steps of 100 nanoseconds: 3600 seconds times 10,000,000 make
    // 36,000,000,000.
    constexpr ULONGLONG HOUR = 36'000'000'000;
    host::Settings().clock = 0x01DB000000000000;
    const PrinterData pOfUser = Open();
    DEVMODEW* const pDevMode = pOfUser->GetDevModeW();
    for (const BYTE bMode : {1, 0}) {   // the second time in place of the own one
        ASSERT_TRUE(ChangePdlSetting(*pOfUser, *pDevMode, [=](PRINTER_SETUP& setup) {
            setup.SaveFlags.bSaveToFile = 1;
            setup.bSaveMode = bMode;
        }));
        EXPECT_TRUE(pOfUser->OverwritePrinterSetupPDL(nullptr));
    }
    const auto isKept = [&](auto change) {
        // Each call saves an hour after the one before, so everybody's stamp is newer than the
        // user's from the first call on. That the first two are kept shows that a later stamp
        // alone doesn't end his choice.
        host::Settings().clock += HOUR;
        const PrinterData pOfAll = Open();
        change(*pOfAll->GetPrinterSetup());
        EXPECT_TRUE(pOfAll->SavePrinterSetup());
        return Open()->OverwritePrinterSetupPDL(FindBlock<PD_PDLSETTING>(pDevMode)) != FALSE;
    };
    EXPECT_TRUE(isKept([](PRINTER_SETUP& setup) { setup.dwMemorySize = 1024; }));
    // Flipping the bit makes the record differ from the stored one whatever it held before.
    EXPECT_TRUE(isKept([](PRINTER_SETUP& setup) { setup.DeviceFlags.bHardDisk ^= 1; }));
    // Has to come last: the calls build on one record, and from here on the user's choice has
    // lost.
    EXPECT_FALSE(isKept([](PRINTER_SETUP& setup) { setup.bPdlID = PDL_PDF; }));
}

TEST_F(PdlSettingOfUser, FollowsThatOfAllAlsoAfterTheClockWasSetBack) {
    constexpr ULONGLONG HOUR = 36'000'000'000;
    host::Settings().clock = 0x01DB000000000000;
    host::Settings().programPath = u"C:\\Windows\\explorer.exe";
    ASSERT_TRUE(Open()->ViewPrinterSetup());
    static constexpr struct {
        bool bWithUsersSettings, bChosenBefore;   // by the administrator, too
        BYTE bPdlID;
    } CASES[] = {{false, false, PDL_PCL5C}, {true, false, PDL_VPDL}, {false, true, PDL_PCL5C}, {true, true, PDL_VPDL}};
    for (const auto& [bWithUsersSettings, bChosenBefore, bPdlID] : CASES) {
        SCOPED_TRACE(testing::Message() << bWithUsersSettings << bChosenBefore);
        // The type is unsigned, so adding -HOUR wraps around and takes an hour off. Counted from
        // the start, the rounds begin at -1, -2, 7 and 15 hours; the first two thus save earlier
        // than what was stored before them.
        host::Settings().clock += bChosenBefore ? 9 * HOUR : -HOUR;
        const PrinterData pOfUser = Open(), pOfAll = Open();
        // Two choices in a row, so that the second one replaces an own language and not
        // everybody's.
        for (const BYTE bOwn : {PDL_XPS, PDL_PDF}) {
            ASSERT_TRUE(ChangePdlSetting(*pOfUser, *pOfUser->GetDevModeW(), [=](PRINTER_SETUP& setup) { setup.bPdlID = bOwn; }));
            ASSERT_TRUE(pOfUser->OverwritePrinterSetupPDL(nullptr));
        }
        if (bChosenBefore) {
            ASSERT_TRUE(pOfAll->OverwritePrinterSetupPDL(FindBlock<PD_PDLSETTING>(pOfUser->GetDevModeW())));
            // The administrator's printer has taken over the user's choice, and now saves with an
            // earlier time. In the third round the user chose at 7 hours and the save is at 6, yet
            // it has to win.
            host::Settings().clock -= HOUR;
        }
        const auto choose = [bPdlID](PRINTER_SETUP& setup) { setup.bPdlID = bPdlID; };
        // Everybody's language can change in two ways: through a device mode and SavePdlSetting,
        // which needs the Explorer's path set above, or directly in the record that
        // SavePrinterSetup writes.
        if (bWithUsersSettings) {
            ASSERT_TRUE(ChangePdlSetting(*pOfAll, *pOfAll->GetDevModeW(), choose));
            EXPECT_TRUE(pOfAll->SavePdlSetting(FALSE));
        } else {
            choose(*pOfAll->GetSetupToChange());
            EXPECT_TRUE(pOfAll->SavePrinterSetup());
        }
        EXPECT_EQ(Open()->ReadStoredPdlSetting()->bPdlID, bPdlID);
        EXPECT_FALSE(Open()->OverwritePrinterSetupPDL(FindBlock<PD_PDLSETTING>(pOfUser->GetDevModeW())));
    }
}

// Whoever saves something else for everybody: the program that uses the document, or another one.
TEST_F(PdlSettingOfUser, OfADocumentStaysWhereTheUserHasAnotherOneForTheRest) {
    constexpr ULONGLONG HOUR = 36'000'000'000;
    host::Settings().clock = 0x01DB000000000000;
    for (const bool bSavedByOthers : {true, false}) {
        const PrinterData pOfUser = Open();
        // The copy has to be taken before the user chooses PDF for the rest, so that the document
        // gets its XPS without ever having held that choice.
        std::vector<BYTE> document = CopyDevMode(pOfUser->GetDevModeW());
        auto& devMode = *reinterpret_cast<DEVMODEW*>(document.data());
        ASSERT_TRUE(ChangePdlSetting(*pOfUser, *pOfUser->GetDevModeW(), [](PRINTER_SETUP& setup) { setup.bPdlID = PDL_PDF; }));
        ASSERT_TRUE(pOfUser->OverwritePrinterSetupPDL(nullptr));
        ASSERT_TRUE(ChangePdlSetting(*pOfUser, devMode, [](PRINTER_SETUP& setup) { setup.bPdlID = PDL_XPS; }));
        host::Settings().clock += HOUR;
        const PrinterData pOther = Open();
        // In the second round the saving printer has PDF in its own record, taken over a few lines
        // above. Its save for everybody must not cost the document its language.
        CPrinterData& saving = bSavedByOthers ? *pOther : *pOfUser;
        saving.GetSetupToChange()->dwMemorySize += 1024;
        ASSERT_TRUE(saving.SavePrinterSetup());
        const PrinterData pLater = Open();
        for (CPrinterData* const pPrinter : {pOfUser.get(), pLater.get()}) {
            // The result isn't checked, since only the language that the printer ends up with
            // matters here.
            pPrinter->OverwritePrinterSetupPDL(FindBlock<PD_PDLSETTING>(&devMode));
            EXPECT_EQ(pPrinter->ViewPrinterSetup()->bPdlID, PDL_XPS) << bSavedByOthers;
        }
    }
}

// An administrator's OK changes no language by itself, whatever it notes beside it.
TEST_F(PdlSettingOfUser, StaysWhenAnAdministratorOnlySaysOk) {
    constexpr ULONGLONG HOUR = 36'000'000'000;
    host::Settings().clock = 0x01DB000000000000;
    {
        const PrinterData pOfAll = Open();
        PRINTER_SETUP& setup = *pOfAll->GetSetupToChange();
        setup.bPdlID = PDL_VPDL;
        // Gives the stored language an option, so that there is something beside the language
        // which the administrator's OK can note.
        setup.VpdlOptions.bVpdlOptionA = 1;
        ASSERT_TRUE(pOfAll->SavePrinterSetup());
    }
    const PrinterData pOfUser = Open();
    DEVMODEW& devMode = *pOfUser->GetDevModeW();
    ASSERT_TRUE(ChangePdlSetting(*pOfUser, devMode, [](PRINTER_SETUP& setup) { setup.bPdlID = PDL_PDF; }));

    host::Settings().clock += HOUR;
    host::Settings().programPath = u"C:\\Windows\\explorer.exe";
    const PrinterData pOfAdministrator = Open();
    ASSERT_TRUE(pOfAdministrator->PutStoredPdlSetting(pOfAdministrator->GetDevModeW()));
    const DWORD dwFormerFlags = Open()->ReadStoredPdlSetting()->dwPdlFlags;
    ASSERT_TRUE(pOfAdministrator->SavePdlSetting(FALSE));
    // Makes sure that the OK did change the stored record. If the flags were the same, the last
    // expectation would hold without proving anything.
    ASSERT_NE(Open()->ReadStoredPdlSetting()->dwPdlFlags, dwFormerFlags);
    EXPECT_TRUE(Open()->OverwritePrinterSetupPDL(FindBlock<PD_PDLSETTING>(&devMode)));
}

// Users of former drivers have only the stamp to tell whose language is newer.
TEST_F(PdlSettingOfUser, OfAFormerDriverStaysUntilTheLanguageOfAllChanges) {
    constexpr ULONGLONG HOUR = 36'000'000'000;
    constexpr BYTE PDL_THAT_IS_GONE = 6;
    // The first four are of earlier versions. The last one has the present version, so there only
    // the language is outdated.
    constexpr std::pair<DWORD, BYTE> FORMER_SETUPS[] = {
        {263, PDL_PCLXL}, {300, PDL_PCLXL}, {311, PDL_PCLXL}, {311, PDL_THAT_IS_GONE}, {PRINTER_SETUP_VERSION, PDL_THAT_IS_GONE}};
    host::Settings().clock = 0x01DB000000000000;
    const auto asUser = [](auto use) {
        const host::Text administrator = host::Settings().user;
        BecomeClient();
        use(*Open());
        // BecomeClient changes both the user and his rights, so both are put back. An ASSERT that
        // fails inside the passed function returns only from that function, and these lines still
        // run.
        host::Settings().user = administrator;
        host::Settings().administrator = true;
    };
    for (const auto& [dwVersion, bPdlID] : FORMER_SETUPS) {
        SCOPED_TRACE(testing::Message() << "version " << dwVersion << ", language " << int{bPdlID});
        host::Settings().programPath = u"C:\\Windows\\explorer.exe";
        const auto save = [](auto change) {
            host::Settings().clock += HOUR;
            const PrinterData pOfAll = Open();
            change(*pOfAll);
            // Stored after the change, so that the default device mode of all users agrees with
            // the record that was just saved.
            PRINTER_INFO_8W info = {pOfAll->GetDevModeW()};   // with the language that they carry
            EXPECT_TRUE(pOfAll->SetPrinterInfo(8, &info, 0));
        };
        save([](CPrinterData& printer) {
            printer.GetSetupToChange()->bPdlID = PDL_PCLXL;
            EXPECT_TRUE(printer.SavePrinterSetup());
        });
        host::Settings().clock += HOUR;
        asUser([](CPrinterData& printer) {
            ASSERT_TRUE(ChangePdlSetting(printer, *printer.GetDevModeW(), [](PRINTER_SETUP& setup) { setup.bPdlID = PDL_PDF; }));
            PD_PDLSETTING setting = *FindBlock<PD_PDLSETTING>(printer.GetDevModeW());
            // Without this sum the block no longer tells what it replaced, and only the stamp is
            // left to compare.
            setting.wReplacedSum = 0;
            ASSERT_TRUE(printer.SetUserReg("PdlSetting", &setting, REG_BINARY, sizeof setting));
        });
        Bytes former = ReadValue("Setup");
        reinterpret_cast<PRINTER_SETUP*>(former.data())->dwVersion = dwVersion;
        reinterpret_cast<PRINTER_SETUP*>(former.data())->bPdlID = bPdlID;
        // Written as raw bytes and not through SavePrinterSetup, which would make a present-day
        // record of it. The stamp stays that of the save an hour before the user's choice.
        WriteValue("Setup", former);
        const auto getLanguage = [&] {
            int nLanguage = 0;
            asUser([&](CPrinterData& printer) { nLanguage = printer.ViewPrinterSetup()->bPdlID; });
            return nLanguage;
        };
        // In the first round everybody's record is of hour 1 and the user's choice of hour 2. This
        // upgrade comes at hour 3, another memory size at hour 4 and another language at hour 5;
        // only the last may end his choice.
        save([](CPrinterData& printer) { EXPECT_TRUE(printer.VerifyPrinterSetup()); });
        EXPECT_EQ(reinterpret_cast<const PRINTER_SETUP*>(ReadValue("Setup").data())->dwVersion, PRINTER_SETUP_VERSION);
        EXPECT_EQ(getLanguage(), PDL_PDF) << "after the upgrade";
        save([](CPrinterData& printer) {
            printer.GetSetupToChange()->dwMemorySize += 1024;
            EXPECT_TRUE(printer.SavePrinterSetup());
        });
        EXPECT_EQ(getLanguage(), PDL_PDF) << "after another choice for everybody";
        save([](CPrinterData& printer) {
            printer.GetSetupToChange()->bPdlID = PDL_PCL5C;
            EXPECT_TRUE(printer.SavePrinterSetup());
        });
        EXPECT_EQ(getLanguage(), PDL_PCL5C);
    }
}

// A program has read its settings; meanwhile the user chooses another language for all documents.
TEST_F(PdlSettingOfUser, ThatIsNewerThanAProgramsCountsInItsSheetToo) {
    constexpr ULONGLONG HOUR = 36'000'000'000;
    host::Settings().clock = 0x01DB000000000000;
    std::vector<BYTE> ofProgram, ofUser;
    for (const auto& [pDevMode, bPdlID] : {std::pair(&ofProgram, PDL_PCL5C), {&ofUser, PDL_PDF}}) {
        host::Settings().clock += HOUR;
        // A new printer for each choice, so that the second one isn't made on top of the first.
        // The program's is an hour older than the user's.
        const PrinterData pPrinterData = Open();
        DEVMODEW& devMode = *pPrinterData->GetDevModeW();
        ASSERT_TRUE(ChangePdlSetting(*pPrinterData, devMode, [=](PRINTER_SETUP& setup) { setup.bPdlID = bPdlID; }));
        *pDevMode = CopyDevMode(&devMode);
    }
    // Only the newer choice reaches the registry. The program goes on with its copy, which still
    // says PCL5C.
    Open()->SetUserReg("PdlSetting", FindBlock<PD_PDLSETTING>(reinterpret_cast<DEVMODEW*>(ofUser.data())), REG_BINARY,
                       sizeof(PD_PDLSETTING));

    EXPECT_EQ(GetLanguageInSheet(ofProgram), PDL_PDF);
    host::Settings().clock += HOUR;
    const PrinterData pOfAll = Open();
    pOfAll->GetSetupToChange()->dwMemorySize += 1024;
    ASSERT_TRUE(pOfAll->SavePrinterSetup());
    EXPECT_EQ(GetLanguageInSheet(ofProgram), PDL_PDF);   // still in place of everybody's
}

// Users go back to everybody's, too, while programs still hold what they had before.
TEST_F(PdlSettingOfUser, IsTheLatestOneWhateverProgramsHold) {
    constexpr ULONGLONG HOUR = 36'000'000'000;
    constexpr BYTE LANGUAGES[] = {PDL_PCLXL, PDL_PCL5C, PDL_VPDL, PDL_PDF, PDL_XPS};
    host::Settings().clock = 0x01DB000000000000;
    Open()->GetDevModeW();   // registers the languages
    // The fixed seed gives the same steps in each run, so a failure at a certain step can be
    // repeated.
    std::mt19937 random(7);
    std::vector<Bytes> held;
    // These two are the test's own account of what should count: everybody's language, and the one
    // the user should get now.
    BYTE bOfAll = Open()->ReadStoredPdlSetting()->bPdlID, bLatest = bOfAll;
    const auto saveForAll = [](auto change) {
        PrinterData pPrinter = Open();
        change(*pPrinter->GetSetupToChange());
        EXPECT_TRUE(pPrinter->SavePrinterSetup());
        return pPrinter;
    };
    for (WORD wStep = 1; wStep <= 40; ++wStep) {
        // Adds 0, 1 or 2 hours. With 0, two steps carry the same time, and the order has to come
        // out right all the same.
        host::Settings().clock += random() % 3 * HOUR;
        PrinterData pPrinter;
        const BYTE bAny = LANGUAGES[random() % std::size(LANGUAGES)];
        // Of the eight numbers, 0 stands for a colleague's new language for all, 1 and 2 for
        // another memory size for all, and the other five for a choice of the user.
        const auto nKind = random() % 8;
        if (nKind == 0) {
            const host::Text user = std::exchange(host::Settings().user, u"colleague");
            host::Settings().clock += HOUR;
            bLatest = bOfAll = bAny;
            saveForAll([=](PRINTER_SETUP& setup) {
                setup.bPdlID = bAny;
                setup.wPdfMode = wStep;   // so that it was never the same
            });
            host::Settings().user = user;
            pPrinter = Open();
        } else if (nKind < 3) {
            pPrinter = saveForAll([](PRINTER_SETUP& setup) { setup.dwMemorySize += 1024; });
        } else {
            // Half of the time the user goes back to everybody's language, which has to count as a
            // choice like the others.
            bLatest = random() % 2 ? bOfAll : bAny;
            pPrinter = Open();
            Choose(*pPrinter, bLatest);
        }
        PRINTER_INFO_9W own = {pPrinter->GetDevModeW()};
        ASSERT_TRUE(pPrinter->SetPrinterInfo(9, &own, 0));
        held.push_back(CopyDevMode(own.pDevMode));
        EXPECT_EQ(Open()->ViewPrinterSetup()->bPdlID, bLatest) << wStep;
        // Any earlier device mode may be drawn, also one from many steps ago, and the sheet must
        // still show the latest language.
        EXPECT_EQ(GetLanguageInSheet(held[random() % held.size()]), bLatest) << wStep;
    }
}

// He has gone back to everybody's before, and changes something else in his preferences.
TEST_F(PdlSettingOfUser, OfADocumentStaysWhenHeOnlySaysOkInHisPreferences) {
    Open()->GetDevModeW();   // registers the languages
    BecomeClient();
    const auto store = [](CPrinterData& printer) {
        PRINTER_INFO_9W own = {printer.GetDevModeW()};
        EXPECT_TRUE(printer.SetPrinterInfo(9, &own, 0));
        return CopyDevMode(own.pDevMode);
    };
    const PrinterData pOfUser = Open();
    // Choosing the language that everybody has anyway leaves the user with an entry of his own
    // that changes nothing.
    Choose(*pOfUser, pOfUser->ReadStoredPdlSetting()->bPdlID);
    Bytes document = store(*pOfUser);
    auto& devMode = *reinterpret_cast<DEVMODEW*>(document.data());
    ASSERT_TRUE(ChangePdlSetting(*Open(), devMode, [](PRINTER_SETUP& setup) { setup.bPdlID = PDL_PDF; }));

    const host::Text program = std::exchange(host::Settings().programPath, u"C:\\Windows\\explorer.exe");
    const PrinterData pOfPreferences = Open();
    pOfPreferences->GetDevModeW()->dmCopies = 2;
    // His OK saves the setting again, without a new language. The document's PDF must not look
    // outdated because of that.
    EXPECT_TRUE(pOfPreferences->SavePdlSetting(TRUE));
    store(*pOfPreferences);
    host::Settings().programPath = program;
    const PrinterData pOfJob = Open();
    EXPECT_TRUE(pOfJob->OverwritePrinterSetupPDL(FindBlock<PD_PDLSETTING>(&devMode)));
    EXPECT_EQ(pOfJob->ViewPrinterSetup()->bPdlID, PDL_PDF);
}

// A program has loaded the user's own, and works on it for an hour.
TEST_F(PdlSettingOfUser, IsComparedWithWhatOthersHaveStoredMeanwhile) {
    constexpr ULONGLONG HOUR = 36'000'000'000;
    host::Settings().clock = 0x01DB000000000000;
    const auto getStampOfAll = [] { return GetSaveStamp(*Open()->ReadStoredPdlSetting()); };
    const auto saveForAll = [&](auto change) {
        host::Settings().clock += HOUR;
        const PrinterData pOther = Open();
        change(*pOther->GetSetupToChange());
        EXPECT_TRUE(pOther->SavePrinterSetup());
        return getStampOfAll();
    };
    const PrinterData pOfUser = Open();
    DEVMODEW& devMode = *pOfUser->GetDevModeW();
    ASSERT_TRUE(ChangePdlSetting(*pOfUser, devMode, [](PRINTER_SETUP& setup) { setup.bPdlID = PDL_PDF; }));
    ASSERT_TRUE(pOfUser->OverwritePrinterSetupPDL(nullptr));

    const ULONGLONG ullFormer = saveForAll([](PRINTER_SETUP& setup) { setup.dwMemorySize += 1024; });
    RenewPdlSetting(*pOfUser, devMode);
    EXPECT_EQ(FindBlock<PD_PDLSETTING>(&devMode)->bPdlID, PDL_PDF);
    host::Settings().clock -= HOUR;   // of a computer whose clock is slow
    host::Settings().programPath = u"C:\\Windows\\explorer.exe";
    EXPECT_TRUE(pOfUser->SavePdlSetting(FALSE));   // for everybody
    // The save was made at the start time, while the stored stamp was an hour ahead. It has to be
    // newer nevertheless, or others would take the older record for the latest.
    EXPECT_GT(getStampOfAll(), ullFormer);

    saveForAll([](PRINTER_SETUP& setup) { setup.bPdlID = PDL_PCL5C; });
    // The language was changed by the save before this one. The last save only carries it along,
    // and the renewal must still notice it.
    saveForAll([](PRINTER_SETUP& setup) { setup.dwMemorySize += 1024; });
    RenewPdlSetting(*pOfUser, devMode);
    EXPECT_EQ(FindBlock<PD_PDLSETTING>(&devMode)->bPdlID, PDL_PCL5C);
}

// The record's own size comes from the store and may be wrong.
TEST_F(PdlSettingOfUser, WritesOnlyWhatWasStored) {
    Open()->GetPrinterSetup();
    // One size is too small and one too large. Whoever trusted dwSize would write nothing or read
    // far beyond the record.
    for (const DWORD dwSize : {0u, 100000u}) {
        Bytes setup = ReadValue("Setup");
        ASSERT_EQ(setup.size(), sizeof(PRINTER_SETUP));
        reinterpret_cast<PRINTER_SETUP*>(setup.data())->dwSize = dwSize;
        WriteValue("Setup", setup);
        Save(u"C:\\Windows\\System32\\mmc.exe");
        EXPECT_EQ(ReadValue("Setup").size(), sizeof(PRINTER_SETUP));
    }
}

}   // namespace
