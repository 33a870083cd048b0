/*
 * Checks which options a printer ends up with after its device has described itself. The fixture
 * fills a DeviceReport with tray names and values, starts from a given mask of installed options,
 * runs DetectOptions over a DeviceOptions list and compares the mask that comes out. Bit n of a
 * mask stands for option n of the list, so finding a new option and dropping a stale one both show
 * as bits. The last three tests leave the report aside and cover universal printers, the hard
 * disk's name with GlyphCode, and a registry value.
 */
#include "universal/setup/DetectOptions.h"
#include "modeldata/ModelLookup.h"
#include "tests/constraint/ConstraintTest.h"
#include "universal/setup/InstalledOptions.h"

namespace {

using Trays = std::vector<std::string>;

class DetectOptionsTest : public ConstraintTest {
protected:
    // Options of the colour printer.
    enum : DWORD { FEEDER, FINISHER, PUNCH, FOLDER, FOLD_UNIT, SEPARATOR, HARD_DISK, RAM_DISK };

    void SetUp() override {
        ConstraintTest::SetUp();
        m_names = OptionDeviceNames::Load(DRIVER_FOLDER);
        m_report.values.dwMemorySize = m_pSetup->dwMemorySize = m_pModel->MinRAMMemory;
    }

    // The setup must hold the mask before DeviceOptions is built from it. m_report carries over
    // between calls, so a test has to clear what it no longer wants.
    DWORD Detect(DWORD dwInstalled, const std::vector<DEVICE_OPTION_INFO>& list) {
        m_pSetup->dwInstalledOptions = dwInstalled;
        DeviceOptions options(list, *m_pModel, *m_pSetup, DeviceOptionRules::AutoConfiguration);
        DetectOptions(m_report, m_names, *m_pModel, options);
        return options.GetInstalledMask();
    }
    DWORD Detect(DWORD dwInstalled = 0) { return Detect(dwInstalled, ReadDeviceOptions(*m_pPrinterData)); }
    // Replaces the printer's own options with input feeders, one per name, so bit n of the result
    // answers for names[n]. With {CASSETTE2, CASSETTE3}, a result of 1 means that the first was
    // found and the second wasn't.
    DWORD DetectFeeders(Trays trays, std::vector<DWORD> names, DWORD dwInstalled = 0) {
        m_report.trays.input = std::move(trays);
        std::vector<DEVICE_OPTION_INFO> list;
        for (const DWORD dwName : names) list.push_back({OPT_FEEDER_33, dwName, OPTPATH_INPUT, 0, 0});
        return Detect(dwInstalled, list);
    }

    OptionDeviceNames m_names{""};
    DeviceReport m_report{};
};

TEST_F(DetectOptionsTest, ADeviceTellsAllItHas) {
    m_report.trays = {{"MP Tray", "Cassette 1", "Cassette 2", "CASSETTE 4"}, {"Inner Tray", "Document Finisher with Punch Unit"}};
    m_report.values.dwPunchKinds = 2;
    m_report.values.dwPunchKind1 = 3;
    m_report.values.dwPunchKind2 = 2;
    m_report.values.bFoldUnit = m_report.values.bHardDisk = 1;
    constexpr DWORD FOUND = 1u << FEEDER | 1u << FINISHER | 1u << PUNCH | 1u << FOLD_UNIT | 1u << HARD_DISK;
    EXPECT_EQ(Detect(), FOUND);
    // Two options that the report doesn't mention start as installed, and the result is the same:
    // detection clears as well as sets.
    EXPECT_EQ(Detect(1u << SEPARATOR | 1u << RAM_DISK), FOUND);
    EXPECT_TRUE(m_pSetup->DeviceFlags.bHardDisk);

    // This also zeroes the memory, which has to be given again before a RAM disk can count.
    m_report = {};
    m_report.trays.output = {"Job Separator"};
    m_report.values.bRamDiskState = RAMDISK_ON;
    m_report.values.dwMemorySize = m_pModel->MinRAMMemory;
    EXPECT_EQ(Detect(FOUND), 1u << SEPARATOR | 1u << RAM_DISK);
    // The RAM disk is still reported as on, but without memory it is dropped even though it was
    // installed.
    m_report.values.dwMemorySize = 0;
    EXPECT_EQ(Detect(1u << RAM_DISK), 1u << SEPARATOR);
}

TEST_F(DetectOptionsTest, CassettesCountFromTheFirst) {
    constexpr DWORD CASSETTE2 = OPTNAME_FEEDER_CASSETTE2, CASSETTE3 = OPTNAME_FEEDER_CASSETTE3;
    EXPECT_EQ(DetectFeeders({"Cassette 1", "Cassette 2"}, {CASSETTE2}), 1u);
    EXPECT_EQ(DetectFeeders({"MP Tray", "Cassette 1", "Cassette 2"}, {CASSETTE2, CASSETTE3}, 2), 1u);
    EXPECT_EQ(DetectFeeders({"MP Tray", "Cassette 2", "Cassette 1"}, {CASSETTE2}), 1u);
    EXPECT_EQ(DetectFeeders({"Cassette 2", "Cassette 1"}, {CASSETTE2}), 0u);   // before its place
    // An empty tray list means a device without feeders, not one that told nothing, so the
    // installed bit goes.
    EXPECT_EQ(DetectFeeders({}, {CASSETTE2}, 1), 0u);
    EXPECT_EQ(DetectFeeders({"Cassette 3"}, {OPTNAME_LARGE_CAPACITY_TRAY}), 1u);
    EXPECT_EQ(DetectFeeders({"Cassette 3", "Cassette 4"}, {OPTNAME_LARGE_CAPACITY_TRAY}), 0u);
}

TEST_F(DetectOptionsTest, EachExtraTrayIsOneOption) {
    const std::vector<DWORD> names(3, OPTNAME_EXTRA_TRAY);
    // Three options share one name and fill from the lowest bit. Two trays make one option and
    // three make two, so one tray doesn't count as extra.
    EXPECT_EQ(DetectFeeders({"Tray1", "Tray2"}, names, 0b110), 0b001u);
    EXPECT_EQ(DetectFeeders({"Tray1", "Tray2", "tray1"}, names), 0b011u);
}

TEST_F(DetectOptionsTest, InsertersEndTheListButOnLateModels) {
    const Trays trays = {"Cassette 1", "Cassette 2", "3", "4", "5", "Inserter 1"};
    const std::vector<DWORD> names = {OPTNAME_INSERTER, OPTNAME_FEEDER_CASSETTE2};
    // The inserter is found on either kind of model, cassette 2 on late ones alone. Asking the
    // fixture's model lets the test hold for both.
    const bool bLate = IsLateModel(m_pModel);
    EXPECT_EQ(DetectFeeders(trays, names), bLate ? 0b11u : 0b01u);
}

TEST_F(DetectOptionsTest, OptionsOfUnknownNameStayAsTheyAre) {
    // No device name is known for 1003, so there is nothing to compare: bit 1 stays set and bit 0
    // stays clear.
    EXPECT_EQ(DetectFeeders({"Cassette 1"}, {1003, 1003}, 0b10), 0b10u);
    // One option may have several device names. The text mixes both line ends and closes with an
    // entry cut short, which must not spoil those before it.
    m_names = OptionDeviceNames("IN,1003,0,Other\r\nIN,1003,0,Side Deck With A Name Of Great Length\r\nEND,Other,Gate\nIN,x\n");
    // Letter case doesn't count, and a device may cut a name short: 33 of 37 characters are enough
    // here.
    EXPECT_EQ(DetectFeeders({"Side deck with a name of great le"}, {1003}), 1u);
    // Gate ends the search for Other, which therefore counts before it and not after it.
    EXPECT_EQ(DetectFeeders({"Gate", "Other"}, {1003}), 0u);
    EXPECT_EQ(DetectFeeders({"Other", "Gate"}, {1003}), 1u);
}

TEST_F(DetectOptionsTest, UniversalPrintersKnowTheirOptionsWithTheirDevice) {
    m_pSetup->dwInstalledOptions = 1u << FINISHER;
    const std::optional<DeviceOptions> options = GetDeviceOptions(*m_pPrinterData);
    ASSERT_TRUE(options);
    EXPECT_EQ(GetInstalledOptions(*m_pPrinterData, *options), 1u << FINISHER);
    m_pPrinterData->SetUniversalDriver(TRUE);
    m_pPrinterData->SetUniversalVelmoraDevice(FALSE);
    EXPECT_EQ(GetInstalledOptions(*m_pPrinterData, *options), 1u);
    m_pPrinterData->SetUniversalVelmoraDevice(TRUE);
    EXPECT_EQ(GetInstalledOptions(*m_pPrinterData, *options), 1u);   // its model isn't known yet
    constexpr WCHAR OWN_MODEL_FILE[] = u"C:\\Own.MDX";
    // The size is in bytes and takes in the terminator: 11 characters of two bytes make 22. A
    // stored model file is what brings the finisher back.
    ASSERT_TRUE(m_pPrinterData->SetPrinterRegData("UniversalMDXFile", REG_SZ, OWN_MODEL_FILE, sizeof OWN_MODEL_FILE));
    EXPECT_EQ(GetInstalledOptions(*m_pPrinterData, *options), 1u << FINISHER);
}

TEST_F(DetectOptionsTest, DisksMakeRoomForGlyphCodes) {
    m_pSetup->bPdlID = PDL_GLYPHCODE;
    m_pSetup->dwInstalledOptions = 1u << HARD_DISK;
    EXPECT_EQ(GetDeviceOptions(*m_pPrinterData)->GetOption(HARD_DISK).dwStringID, DWORD{OPTNAME_STORAGE_GLYPHCODE});
    const auto getName = [](CPrinterData& printer) { return DWORD{GetRecord<MD_DEVICEOPTION>(printer, HARD_DISK)->StringID}; };
    EXPECT_EQ(getName(*m_pPrinterData), DWORD{OPTNAME_STORAGE_GLYPHCODE});   // as its modules show it
    EXPECT_EQ(getName(*Open()), DWORD{OPTNAME_HARD_DISK});                   // another object has the model as it is
    // The second round saves a changed setup, and the disk must stay installed through both. Each
    // check opens the printer anew and so reads what was stored.
    for (int nTry = 0; nTry < 2; ++nTry) {
        EXPECT_TRUE(m_pPrinterData->SavePrinterSetup());
        EXPECT_TRUE(Open()->ViewPrinterSetup()->dwInstalledOptions >> HARD_DISK & 1);
        m_pSetup->dwMemorySize += 1;
    }
}

TEST_F(DetectOptionsTest, TheDirectoryServiceLearnsOfTheDuplexUnit) {
    StoreDuplexSupport(*m_pPrinterData, true);
    const WCHAR path[] = u"System\\CurrentControlSet\\Control\\Print\\Printers\\Sample Colour\\DsDriver";
    const RegKey hKey = OpenRegKey(HKEY_LOCAL_MACHINE, path, KEY_READ);
    BYTE bValue = 0;
    // Room for one byte: a value stored any wider gives ERROR_MORE_DATA instead of a false match.
    DWORD cbValue = sizeof bValue;
    EXPECT_EQ(RegQueryValueExA(hKey.get(), "printDuplexSupported", nullptr, nullptr, &bValue, &cbValue), ERROR_SUCCESS);
    EXPECT_EQ(bValue, 1);
}

}   // namespace
