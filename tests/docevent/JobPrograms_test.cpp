// Which of the maker's programs start with a job, and what they are told.
#include <fstream>
#include "tests/docevent/JobTest.h"

namespace {

class JobPrograms : public JobTest {
protected:
    // The quotation marks test the escaping: the command line must carry them as %22 within its
    // own quotes.
    static constexpr char16_t OFFICE[] = u"Office \"West\"";

    void SetUp() override {
        JobTest::SetUp();
        host::AddPort({.name = u"USB001", .monitor = u"USB Monitor", .description = u"USB Port"});
        host::AddQueue({.name = OFFICE, .driver = MONO, .port = u"USB001", .server = u""});
        std::ofstream(PlatformPath(host::Text(DRIVER_FOLDER) + u"ROVORAZ.EXE")) << "program";
        // Drops whatever the preparation started, so that a test counts its own programs.
        host::TakeStarted();
    }

    // Takes the programs started since the last call and checks that each lies in the driver's
    // folder, which it then cuts off. The size of the folder's array counts the closing zero,
    // hence the minus one.
    static std::vector<host::Text> TakeCommands() {
        std::vector<host::Text> commands;
        for (const host::Started& started : host::TakeStarted()) {
            EXPECT_TRUE(started.commandLine.starts_with(DRIVER_FOLDER)) << Utf8FromUtf16(started.commandLine);
            commands.push_back(started.commandLine.substr(std::size(DRIVER_FOLDER) - 1));
        }
        return commands;
    }
    using Commands = std::vector<host::Text>;
};

TEST_F(JobPrograms, FollowTheJobWhenItWantsTo) {
    const Commands monitor = {u"ROVORAZ.exe /O:-1 /T:300 /M:1200 /P:\"Office %22West%22\""};
    TestJob job(OFFICE);
    // Mode 1 starts the monitor although 0 is stored, mode 2 goes by the stored value, and modes 0
    // and 3 start nothing although 1 is stored. The same job starts five times, so each start has
    // to read value and answer anew.
    for (const auto& [wMode, dwStored, bStarted] :
         {std::tuple{0, 1u, false}, {1, 0u, true}, {2, 0u, false}, {2, 1u, true}, {3, 1u, false}}) {
        job.GetPrinter().SetPrinterRegData("StatusMonitor", REG_DWORD, &dwStored, sizeof dwStored);
        Answer(QZ_MONITORINFO_ESC, MONITOR_INFO{.nStatusMonitor = static_cast<WORD>(wMode), .nNotify = 0});
        EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
        EXPECT_EQ(TakeCommands(), bStarted ? monitor : Commands()) << wMode << " " << dwStored;
    }
}

TEST_F(JobPrograms, AreToldTheAddressOfADeviceThatThePortOnlyNames) {
    constexpr GUID ADDRESS{0x656A3BB3, 0xECC0, 0x43FD, {0x84, 0x77, 0x4A, 0xE0, 0x40, 0x4A, 0x96, 0xCD}};
    host::AddPort({.name = u"wsd-1", .monitor = u"WSD Port", .description = u"WSD Port"});
    host::AddQueue({.name = MONO, .driver = MONO, .port = u"wsd-1", .server = u""});
    // The port's name and the address stand in two entries of one device. The address can be found
    // by looking for the device that lists "wsd-1".
    host::AddDiscoveredDevice({{{}, 2, {u"wsd-1"}}, {ADDRESS, 12297, {u"10.0.0.1"}}});
    Put(DRIVER_FOLDER + host::Text(u"vact2.exe"), "program");
    Answer(QZ_MONITORINFO_ESC, MONITOR_INFO{.nStatusMonitor = 1, .nNotify = 0});
    TestJob job(MONO);
    for (const bool bConfigurable : {false, true}) {
        MD_BASE* const pModel = job.GetPrinter().GetModelHeader();
        // Both flags change together, and the address is expected in the command line just when
        // they are set.
        pModel->Flags3.SupportVACT = pModel->Flags6.SupportVACT2 = bConfigurable;
        EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
        const host::Text address = bConfigurable ? u" /A:10.0.0.1" : u"";
        EXPECT_EQ(TakeCommands(), Commands{u"ROVORAZ.exe /O:-1 /T:300 /M:1200" + address + u" /P:\"Sample Mono\""});
    }
}

TEST_F(JobPrograms, TellPeopleHowToHandleTheSheets) {
    TestJob job(COLOUR);
    Answer(QZ_BOOKLETINFO_ESC, BOOKLET_INFO{.bBooklet = TRUE, .nEdge = 0});
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(TakeCommands(), Commands{u"ZUVAZOVIVU.exe /T:600 /P:Sample Colour"});
    // The answer about the booklet stays in force, so the second start brings the first program
    // again and then one for the account. Its "Modeless" follows the printer's name without a
    // space.
    job.GetPrinter().GetPrinterSetup()->bShowUserAccountInfo = TRUE;
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(TakeCommands(), (Commands{u"ZUVAZOVIVU.exe /T:600 /P:Sample Colour", u"ZUVAZOVIVU.exe /P:Sample ColourModeless"}));
}

// A preview shows what somebody else may have written.
TEST_F(JobPrograms, PreviewWithLowIntegrityUnlessSwitchedOff) {
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    // Set in the job's own record, which the start reads; the program's copy from Create isn't
    // involved.
    job.GetPrinter().GetMainPrivateData()->bPrintPreview = 1;
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    const std::vector<host::Started> started = host::TakeStarted();
    ASSERT_EQ(started.size(), 1u);
    EXPECT_EQ(started[0].commandLine, host::Text(DRIVER_FOLDER) + u"ZOZEZIV.exe");
    EXPECT_TRUE(started[0].lowIntegrity);

    // The job's settings stay untouched between the two starts, so it is this value for the whole
    // computer that keeps the preview away.
    SetRegistryNumber(HKEY_LOCAL_MACHINE, SHARED_FILES_KEY, "PrintPreview", 2);
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_TRUE(host::TakeStarted().empty());
}

}   // namespace
