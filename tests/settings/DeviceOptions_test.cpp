/*
 * Checks that the installed options of a printer always settle into a state that their exclusions
 * and requirements allow. Options writes a mask into the shared printer setup and builds a
 * DeviceOptions on it, which drops what can't stand and writes its storage flags back to that
 * setup. The tests then toggle, install or remove options and compare states. Because the object
 * goes on using the setup and model, they can change memory or model flags between two steps.
 */
#include "settings/DeviceOptions.h"
#include "tests/constraint/ConstraintTest.h"

namespace {

using State = DeviceOptionState;

class DeviceOptionsTest : public ConstraintTest {
protected:
    // Options of the colour printer. Finisher and separator exclude each other, so do the disks; the rest needs the finisher.
    enum : DWORD { FEEDER, FINISHER, PUNCH, FOLDER, FOLD_UNIT, SEPARATOR, HARD_DISK, RAM_DISK };

    // Overwrites the mask in the shared setup, so an object made earlier no longer matches it.
    DeviceOptions Options(DWORD dwInstalled, DeviceOptionRules rules = DeviceOptionRules::AutoConfiguration) {
        m_pSetup->dwInstalledOptions = dwInstalled;
        return DeviceOptions(ReadDeviceOptions(*m_pPrinterData), *m_pModel, *m_pSetup, rules);
    }

    // Settled means three things: no installed option conflicts with another or lacks a
    // requirement, considering again changes nothing, and a fresh start from the resulting mask
    // leads to the same states and flags.
    void ExpectSettled(DeviceOptions& options, DWORD dwStart) {
        const DWORD dwInstalled = options.GetInstalledMask();
        const auto getStates = [&] {
            std::vector<State> states;
            for (DWORD n = 0; n < options.GetCount(); ++n) states.push_back(options.GetState(n));
            return states;
        };
        const std::vector<State> states = getStates();
        const DWORD dwFlags = m_pSetup->dwDeviceFlags;
        for (DWORD n = 0; n < options.GetCount(); ++n) {
            if (!options.IsInstalled(n)) continue;
            const DEVICE_OPTION_INFO& option = options.GetOption(n);
            EXPECT_FALSE(dwInstalled & option.dwConfliction) << "from " << dwStart << ": option " << n;
            EXPECT_EQ(dwInstalled & option.dwRequirement, option.dwRequirement) << "from " << dwStart << ": option " << n;
        }
        options.Reconsider();
        EXPECT_EQ(getStates(), states) << dwStart;
        // Feeds the result back as if it had been stored and read again.
        m_pSetup->dwInstalledOptions = dwInstalled;
        options.StartFromSetup();
        EXPECT_EQ(getStates(), states) << dwStart;
        EXPECT_EQ(m_pSetup->dwDeviceFlags, dwFlags) << dwStart;
    }
};

TEST_F(DeviceOptionsTest, NothingChangesAnyMoreWhateverWasInstalledAndThenToggled) {
    for (const WCHAR* szPrinter : {COLOUR, MONO}) {
        UsePrinter(szPrinter);
        const DWORD nOptions = m_pPrinterData->GetModelRecordCount(MD_KIND_DEVICEOPTION);
        for (const auto rules : {DeviceOptionRules::AutoConfiguration, DeviceOptionRules::ByNumber}) {
            // The two amounts of memory decide whether a RAM disk is possible at all.
            for (const DWORD dwMemory : {DWORD{0}, DWORD{m_pModel->MinRAMMemory}}) {
                // Goes through all sets of options, allowed or not: 8 options give 256 starts, and
                // with one toggle of each option 2048 further cases.
                for (DWORD dwStart = 0; dwStart < 1u << nOptions; ++dwStart) {
                    m_pSetup->dwMemorySize = dwMemory;
                    DeviceOptions start = Options(dwStart, rules);
                    ExpectSettled(start, dwStart);
                    for (DWORD n = 0; n < nOptions; ++n) {
                        DeviceOptions options = Options(dwStart, rules);
                        options.Toggle(n);
                        ExpectSettled(options, dwStart);
                    }
                }
            }
        }
    }
}

TEST_F(DeviceOptionsTest, OptionsMakeRoomForEachOther) {
    m_pSetup->dwMemorySize = m_pModel->MinRAMMemory;
    DeviceOptions options = Options(0);
    EXPECT_EQ(options.GetState(PUNCH), State::Unusable);
    options.Toggle(PUNCH);
    EXPECT_EQ(options.GetInstalledMask(), 0u);

    options.Toggle(FINISHER);
    EXPECT_EQ(options.GetState(SEPARATOR), State::Excluded);
    // Toggling an option that is excluded or unusable does nothing; Install, below, is stronger
    // and removes whatever stands in the way.
    options.Toggle(SEPARATOR);
    EXPECT_EQ(options.GetState(SEPARATOR), State::Excluded);
    options.Toggle(PUNCH);
    EXPECT_EQ(options.GetInstalledMask(), 1u << FINISHER | 1u << PUNCH);

    options.Install(SEPARATOR);   // found at the device, so the finisher can't be there, nor what stands on it
    EXPECT_EQ(options.GetInstalledMask(), 1u << SEPARATOR);
    EXPECT_EQ(options.GetState(PUNCH), State::Unusable);
    // Taking the separator out makes the finisher possible again but doesn't bring it back.
    options.Toggle(SEPARATOR);
    EXPECT_EQ(options.GetState(FINISHER), State::NotInstalled);
}

TEST_F(DeviceOptionsTest, TheSetupKnowsTheStorage) {
    m_pSetup->dwMemorySize = m_pModel->MinRAMMemory;
    DeviceOptions options = Options(1u << RAM_DISK);
    EXPECT_TRUE(m_pSetup->DeviceFlags.bRamDisk);
    options.Install(HARD_DISK);
    EXPECT_TRUE(m_pSetup->DeviceFlags.bHardDisk);
    EXPECT_FALSE(m_pSetup->DeviceFlags.bRamDisk);

    // Otherwise the subtraction below would wrap round to a huge amount of memory.
    ASSERT_GT(m_pModel->MinRAMMemory, 0);
    m_pSetup->dwMemorySize = m_pModel->MinRAMMemory - 1u;
    // Makes the object look at the memory again. Without the hard disk the RAM disk would be free
    // to install, but one unit of memory is missing, so it is unusable.
    options.Remove(HARD_DISK);
    EXPECT_EQ(options.GetState(RAM_DISK), State::Unusable);
    EXPECT_FALSE(m_pSetup->DeviceFlags.bHardDisk);
}

// Standard equipment withstands both Toggle and Remove. Each of the two model flags makes another
// option standard, and a flag set later counts for the object built after it.
TEST_F(DeviceOptionsTest, StandardEquipmentStays) {
    m_pModel->Flags4.ModelSetBDefaults = 1;
    DeviceOptions options = Options(1u << FEEDER | 1u << FINISHER);
    options.Toggle(FEEDER);
    options.Remove(FEEDER);
    EXPECT_EQ(options.GetState(FEEDER), State::Standard);
    EXPECT_EQ(options.GetState(FINISHER), State::Installed);
    m_pModel->Flags4.ModelSetADefaults = 1;
    EXPECT_EQ(Options(1u << FINISHER).GetState(FINISHER), State::Standard);
}

TEST_F(DeviceOptionsTest, RequirementsDependOnWhoAsks) {
    // The last two options name the first two as required (0b11). By number, both must be there;
    // under automatic configuration one is enough, the storage (0b01) for the separator and the
    // SSD (0b10) for the feeder.
    const std::vector<DEVICE_OPTION_INFO> list = {{OPT_STORAGE, 1, OPTPATH_INTERNAL, 0, 0},
                                                  {OPT_SSD, 2, OPTPATH_INTERNAL, 0, 0},
                                                  {OPT_JOB_SEPARATOR, 3, OPTPATH_OUTPUT, 0, 0b11},
                                                  {OPT_FEEDER_33, 4, OPTPATH_INPUT, 0, 0b11}};
    const auto getState = [&](DWORD dwInstalled, DWORD dwOption, DeviceOptionRules rules) {
        m_pSetup->dwInstalledOptions = dwInstalled;
        return DeviceOptions(list, *m_pModel, *m_pSetup, rules).GetState(dwOption);
    };
    EXPECT_EQ(getState(0b01, 2, DeviceOptionRules::AutoConfiguration), State::NotInstalled);
    EXPECT_EQ(getState(0b01, 3, DeviceOptionRules::AutoConfiguration), State::Unusable);
    EXPECT_EQ(getState(0b10, 3, DeviceOptionRules::AutoConfiguration), State::NotInstalled);
    EXPECT_EQ(getState(0b01, 2, DeviceOptionRules::ByNumber), State::Unusable);
    EXPECT_EQ(getState(0b11, 2, DeviceOptionRules::ByNumber), State::NotInstalled);
    m_pModel->Flags3.ModelSetBDeviceConstraint = 1;   // either of two paired options
    EXPECT_EQ(getState(0b01, 2, DeviceOptionRules::ByNumber), State::NotInstalled);
    EXPECT_EQ(getState(0b01, 3, DeviceOptionRules::AutoConfiguration), State::NotInstalled);
}

TEST_F(DeviceOptionsTest, MoreOptionsThanBitsAreLeftOut) {
    // A DWORD has 32 bits, so of 40 options the last eight have none. Toggling number 39 must do
    // nothing, and number 31 is the last that has a state.
    const std::vector<DEVICE_OPTION_INFO> list(40, {OPT_JOB_SEPARATOR, 1, OPTPATH_OUTPUT, 0, ~DWORD{0}});
    DeviceOptions options(list, *m_pModel, *m_pSetup, DeviceOptionRules::ByNumber);
    EXPECT_EQ(options.GetCount(), MOST_DEVICE_OPTIONS);
    options.Toggle(39);
    EXPECT_EQ(options.GetState(31), State::Unusable);
}

}   // namespace
