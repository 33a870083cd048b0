// What users have on a printer whose former driver is replaced by this one: before anybody upgrades the printer, and afterwards.
#include <ostream>
#include "api/ModelIds.h"
#include "modeldata/ModelLookup.h"
#include "settings/PagesPerSheet.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

constexpr WORD STORED = 1000, STORED_CUSTOM = 2000;   // + id, + number of a custom paper: in profiles
constexpr WORD PAPER_A5 = 11, BIN_FACE_UP = 28;

// cbMain is the size of the main block and cbArea that of the whole private area.
// dwProfilesPerUser is the offset of a flag of one byte, counted from the start of the main block,
// which follows the DEVMODEW directly.
struct FormerDriver {
    WORD wVersion;
    DWORD cbMain;
    WORD cbArea;
    DWORD dwProfilesPerUser;   // where it lay
};
// The first two rows have the block sizes of the old layouts A and B in OldMainSettings_test.cpp,
// where the flag lay elsewhere, so its offset is a plain number. From 347 on it lies where PD_MAIN
// has it now.
constexpr FormerDriver FORMER_DRIVERS[] = {{300, 4652, 6000, 4637},
                                           {346, 5656, PD_AREA_SIZE, 5635},
                                           {347, 5848, PD_AREA_SIZE, offsetof(PD_MAIN, bProfilesPerUser)},
                                           {350, sizeof(PD_MAIN), 9000, offsetof(PD_MAIN, bProfilesPerUser)},
                                           {PD_VERSION, sizeof(PD_MAIN), PD_AREA_SIZE, offsetof(PD_MAIN, bProfilesPerUser)}};

struct Choices {
    int nCopies;
    DWORD dwPaper, dwPrintSize, dwBin;   // ids
    std::string watermark;
    DWORD dwWatermarkSetting;   // counted the other way round by former drivers
    DWORD dwPosterLayout;
    bool operator==(const Choices&) const = default;
    // GoogleTest finds this operator by itself and prints both sides of a failed comparison with
    // it.
    friend std::ostream& operator<<(std::ostream& out, const Choices& choices) {
        return out << choices.nCopies << " copies, paper " << choices.dwPaper << " on " << choices.dwPrintSize << ", bin " << choices.dwBin
                   << ", watermark " << choices.watermark << ' ' << choices.dwWatermarkSetting << ", poster " << std::hex
                   << choices.dwPosterLayout << std::dec;
    }
};

class FormerDrivers : public PrinterTest {
protected:
    static constexpr char PROFILE[] = "QZP_0002_Default DevMode";

    bool PrintsPostersAndWatermarks() const override { return true; }

    void SetUp() override {
        PrinterTest::SetUp();
        Open()->GetDevModeW();
        // Two papers are needed because one of the profiles below prints on PAPER_STORED_CUSTOM +
        // 1.
        const CUSTOM_PAPER_ENTRY papers[2] = {{"Card", 1000, 1500, PAPERUNIT_TENTH_MM, 0}, {"Label", 1200, 1700, PAPERUNIT_TENTH_MM, 0}};
        const auto* pPapers = reinterpret_cast<const BYTE*>(papers);
        // The four bytes of a DWORD with the value 2, lowest first; it must agree with the number
        // of entries in the data.
        WriteValue("ZqCPSCount", {2, 0, 0, 0}, REG_DWORD);
        WriteValue("ZqCPSData", {pPapers, pPapers + sizeof papers});
    }

    // Makes a block as it was when the structure ended earlier. MakeBlock writes the header, and
    // the settings behind it are copied up to cbBlock, so this must be at least the header's size
    // and at most that of Block.
    template<class Block>
    static Bytes MakeShorter(const Block& settings, DWORD cbBlock, WORD wMainID) {
        Bytes block = MakeBlock({wMainID}, cbBlock, 305);
        std::memcpy(block.data() + sizeof(PD_HEADER), &settings.Header + 1, cbBlock - sizeof(PD_HEADER));
        return block;
    }

    // As a former driver stored them, whose lists of papers and bins may have been others.
    static Bytes MakeDevMode(const FormerDriver& driver, const Choices& choices, WORD wPaperIndex) {
        Bytes main = MakeBlock({PD_ID_MAIN}, driver.cbMain, driver.wVersion);
        // MakeBlock fills the body with values other than zero, which would be taken for settings.
        std::fill(main.begin() + sizeof(PD_HEADER), main.end(), BYTE{0});
        auto* const pMain = reinterpret_cast<PD_MAIN*>(main.data());   // these members lay where they lie today
        pMain->wPagesPerSheet = 1;
        pMain->wPrintSizeScale = pMain->wFitScale = 100;
        // Only a position in a list that may have changed. The real paper is the ID in
        // dmPaperSize, and the tests expect that one to win.
        pMain->wPaperSizeIndex = wPaperIndex;
        // Profiles hold IDs moved up by a base instead of positions: A5 with the ID 11 becomes
        // 1011, and PAPER_STORED_CUSTOM + 1 becomes 2001. The bin does the same, so face up, 28,
        // becomes 1028.
        pMain->wPrintSizeIndex =
            static_cast<WORD>(choices.dwPrintSize >= PAPER_STORED_CUSTOM ? STORED_CUSTOM + choices.dwPrintSize - PAPER_STORED_CUSTOM
                                                                         : STORED + choices.dwPrintSize);
        pMain->wOutputBinIndex = static_cast<WORD>(STORED + choices.dwBin);
        // Older main blocks leave this bit at zero even with a poster chosen, so loading has to
        // derive it from the poster block. GetChoices checks that both agree.
        if (driver.wVersion >= PD_FIRST_CURRENT_LAYOUT) pMain->PrintFlags.bPoster = choices.dwPosterLayout != POSTER_OFF;

        PD_WATERMARK watermark = {};
        watermark.bWatermarkOn = 1;
        // Swaps 1 and 2: a choice of 1 is stored as 2, and must come back as 1.
        watermark.dwSetting152 = 3 - choices.dwWatermarkSetting;
        const std::u16string text = Utf16FromUtf8(choices.watermark);
        // Copied without its null; the cleared structure supplies it, so the text must be shorter
        // than the field.
        std::memcpy(&watermark.wszText, text.data(), text.size() * sizeof(WCHAR));
        PD_PRINTFORMAT poster = {};
        poster.dwPosterLayout = choices.dwPosterLayout;
        // Both blocks are cut before a member that came later, so loading has to cope with blocks
        // shorter than today's.
        TestDevModeW devMode({main, MakeShorter(watermark, offsetof(PD_WATERMARK, bBitmapWatermark), PD_ID_WATERMARK),
                              MakeShorter(poster, offsetof(PD_PRINTFORMAT, abReserved37), PD_ID_PRINTFORMAT)},
                             driver.cbArea);
        devMode->dmFields = DM_COPIES | DM_PAPERSIZE;
        devMode->dmCopies = static_cast<SHORT>(choices.nCopies);
        devMode->dmPaperSize = static_cast<SHORT>(choices.dwPaper);
        return devMode.GetBytes();
    }

    // Positions beyond the model's records count the custom papers. With 30 records, 31 gives
    // PAPER_STORED_CUSTOM + 1, the same form in which Choices names them.
    static DWORD GetPaper(CPrinterData& printer, WORD wIndex) {
        const auto* const pPaper = GetRecord<MD_PAPERSIZE>(printer, wIndex);
        return pPaper ? DWORD{pPaper->ValueID} : PAPER_STORED_CUSTOM + wIndex - printer.GetModelRecordCount(MD_KIND_PAPERSIZE);
    }
    static Choices GetChoices(CPrinterData& printer) {
        DEVMODEW* const pDevMode = printer.GetDevModeW();
        const auto* const pMain = FindBlock<PD_MAIN>(pDevMode);
        const auto* const pWatermark = FindBlock<PD_WATERMARK>(pDevMode);
        const auto* const pPoster = FindBlock<PD_PRINTFORMAT>(pDevMode);
        // A lost block gives empty choices, which differ from those the tests expect, so the
        // comparison fails instead of a null pointer being read.
        if (!pMain || !pWatermark || !pPoster) return {};
        EXPECT_EQ(pMain->PrintFlags.bPoster, pPoster->dwPosterLayout != POSTER_OFF) << "what tickets tell";
        const auto* const pBin = GetRecord<MD_OUTPUTBIN>(printer, pMain->wOutputBinIndex);
        return {pDevMode->dmCopies,
                GetPaper(printer, pMain->wPaperSizeIndex),
                GetPaper(printer, pMain->wPrintSizeIndex),
                pBin ? DWORD{pBin->ValueID} : 0,
                pWatermark->bWatermarkOn ? Utf8FromUtf16(STORED_TEXT(pWatermark->wszText)) : "",
                pWatermark->dwSetting152,
                pPoster->dwPosterLayout};
    }

    // The record names "word.exe" while the tests run "C:\Office\WORD.EXE", so the program must be
    // found without its folder and regardless of case.
    static void BindProfile(const Bytes& profile) {
        const APP_PROFILE_RECORD record = {"Letters", "word.exe", 2, 1};
        const auto* const pRecord = reinterpret_cast<const BYTE*>(&record);
        WriteValue("QzProfileAppCount", {1, 0, 0, 0}, REG_DWORD);
        WriteValue("QzProfileAppData", {pRecord, pRecord + sizeof record});
        WriteValue(PROFILE, profile);
    }
    // The program's path has to be set before the printer is opened. It stays in force for later
    // calls of Open.
    static PrinterData OpenInProgram(const WCHAR* szProgram) {
        host::Settings().programPath = szProgram;
        return Open();
    }
    // Each call gives the driver file a version not seen before, 6 at first, so that every round
    // of a loop counts as a new upgrade. Loading the settings as Explorer, which has no profile,
    // lets the upgrade happen before a test looks at the result.
    void Upgrade() {
        host::SetFileVersion(DRIVER_FOLDER + host::Text(u"QVFs60_X.dll"), 3, ++m_wDriver, 0, 0);
        OpenInProgram(u"C:\\Windows\\explorer.exe")->GetDevModeW();
    }

private:
    WORD m_wDriver = 5;
};

TEST_F(FormerDrivers, ProfilesOfProgramsKeepAllTheirChoices) {
    // The cases are a print size other than the paper, one equal to it, and a custom paper as
    // print size.
    const Choices profiles[] = {{5, PAPER_A5, PAPER_A4, BIN_FACE_UP, "Draft", 1, 0x20002},
                                {5, PAPER_A3, PAPER_A3, BIN_FACE_UP, "Draft", 1, 0x20002},
                                {5, PAPER_A4, PAPER_STORED_CUSTOM + 1, 0, "Draft", 1, 0x20002}};
    // Position 7 is that of A5, so it is right for the first profile and wrong for the other two;
    // 0 is wrong for A5. The ID must decide each time.
    constexpr WORD OTHER_LISTS = 0, A5_INDEX = 7;
    for (const FormerDriver& driver : FORMER_DRIVERS)
        for (const Choices& chosen : profiles)
            for (const WORD wPaperIndex : {OTHER_LISTS, A5_INDEX}) {
                SCOPED_TRACE(testing::Message() << "version " << driver.wVersion << ", paper at " << wPaperIndex);
                // Written anew in every round, since the upgrade before may have changed the
                // stored profile.
                BindProfile(MakeDevMode(driver, chosen, wPaperIndex));
                EXPECT_EQ(GetChoices(*OpenInProgram(u"C:\\Office\\WORD.EXE")), chosen) << "before the upgrade";
                Upgrade();
                EXPECT_EQ(GetChoices(*OpenInProgram(u"C:\\Office\\WORD.EXE")), chosen);
            }
}

// He can't store what is upgraded: it is done whenever his settings are loaded.
TEST_F(FormerDrivers, UsersWithoutRightsKeepTheirOwnProfiles) {
    const Choices ofAll = {5, PAPER_A4, PAPER_A4, 0, "Draft", 1, 0x20002}, ofUser = {3, PAPER_A5, PAPER_A5, 0, "Mine", 2, 0x20002};
    // The profile for all users has to be written before BecomeClient takes the rights away.
    BindProfile(MakeDevMode(FORMER_DRIVERS[0], ofAll, 0));
    BecomeClient();
    for (const FormerDriver& driver : FORMER_DRIVERS) {
        // Gives the user his own copy of the list that binds programs to profiles; his profile
        // follows below under the same name as that of all.
        for (const char* szValue : {"QzProfileAppCount", "QzProfileAppData"}) {
            const Bytes value = ReadValue(szValue);
            EXPECT_TRUE(Open()->SetUserReg(szValue, value.data(), REG_BINARY, static_cast<DWORD>(value.size())));
        }
        const Bytes profile = MakeDevMode(driver, ofUser, 0);
        EXPECT_TRUE(Open()->SetUserReg(PROFILE, profile.data(), REG_BINARY, static_cast<DWORD>(profile.size())));
        for (const bool bPerUser : {false, true}) {
            Bytes settings = MakeDevMode(driver, ofAll, 0);
            // This flag alone decides whose profile counts: with false Word gets ofAll, with true
            // ofUser. It is set in the bytes because its place depends on the version.
            settings[sizeof(DEVMODEW) + driver.dwProfilesPerUser] = bPerUser;
            PRINTER_INFO_9W info = {reinterpret_cast<DEVMODEW*>(settings.data())};
            // Level 9 sets the defaults of the current user, which needs no rights over the
            // printer.
            EXPECT_TRUE(Open()->SetPrinterInfo(9, &info, 0));
            EXPECT_EQ(GetChoices(*OpenInProgram(u"C:\\Office\\WORD.EXE")), bPerUser ? ofUser : ofAll) << driver.wVersion;
        }
    }
}

// They name papers and bins by their positions.
TEST_F(FormerDrivers, SettingsOfAllKeepTheirChoices) {
    const Choices chosen = {5, PAPER_A5, PAPER_A4, BIN_FACE_UP, "Draft", 1, 0x20002};
    Choices kept = chosen;
    kept.dwWatermarkSetting = 3 - chosen.dwWatermarkSetting;   // turned in profiles only
    for (const FormerDriver& driver : FORMER_DRIVERS) {
        const PrinterData pPrinter = OpenInProgram(u"C:\\Windows\\explorer.exe");
        // The model must have these papers and this bin, as the results are used without a check.
        Bytes settings = MakeDevMode(driver, chosen, *FindRecordById<MD_PAPERSIZE>(*pPrinter, chosen.dwPaper));
        auto* const pMain = reinterpret_cast<PD_MAIN*>(settings.data() + sizeof(DEVMODEW));
        // Replaces the 1000 + ID that MakeDevMode wrote, because the printer's own settings hold
        // plain positions.
        pMain->wPrintSizeIndex = *FindRecordById<MD_PAPERSIZE>(*pPrinter, chosen.dwPrintSize);
        pMain->wOutputBinIndex = *FindRecordById<MD_OUTPUTBIN>(*pPrinter, chosen.dwBin);
        PRINTER_INFO_8W info = {reinterpret_cast<DEVMODEW*>(settings.data())};
        // Level 8 sets the defaults for all users of the printer.
        ASSERT_TRUE(pPrinter->SetPrinterInfo(8, &info, 0));
        EXPECT_EQ(GetChoices(*Open()), kept) << driver.wVersion << ", before the upgrade";
        Upgrade();
        EXPECT_EQ(GetChoices(*Open()), kept) << driver.wVersion;
    }
}

}   // namespace
