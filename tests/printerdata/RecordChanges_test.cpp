#include "printerdata/RecordChanges.h"
#include <gtest/gtest.h>
#include <cstring>
#include <random>

namespace {

template<class Record>
Record MakeRandom(unsigned nSeed) {
    Record record;
    std::mt19937 random(nSeed);
    for (SIZE_T n = 0; n < sizeof record; ++n) reinterpret_cast<BYTE*>(&record)[n] = static_cast<BYTE>(random());
    return record;
}

// Each member is known: over a record that nobody else changed, all changes arrive, and none is made up.
template<class Record>
void ExpectWhole(void (*carry)(const Record&, const Record&, Record&), void (*forget)(Record&) = nullptr) {
    for (unsigned nSeed = 0; nSeed < 20; ++nSeed) {
        Record before = MakeRandom<Record>(nSeed), after = MakeRandom<Record>(nSeed + 100), other = MakeRandom<Record>(nSeed + 200);
        Record changed = before, kept = other;
        carry(before, after, changed);
        carry(before, before, kept);
        if (forget)
            for (Record* pRecord : {&after, &changed}) forget(*pRecord);
        EXPECT_EQ(std::memcmp(&changed, &after, sizeof after), 0);
        EXPECT_EQ(std::memcmp(&kept, &other, sizeof other), 0);
    }
}

TEST(RecordChanges, AreFoundInEveryMember) {
    ExpectWhole<PRINTER_SETUP>(CarryChanges, [](PRINTER_SETUP& setup) {   // only in memory
        setup.JobFlags.bDevModeLoaded = setup.JobFlags.bAppProfileActive = 0;
        setup.VpdlOptions.bForcedNup = setup.StateFlags.bMonoPresetLogin = setup.bPrintRestricted = 0;
    });
    ExpectWhole<PD_MAIN>(CarryChanges, [](PD_MAIN& main) {   // written by the driver alone
        main.Qvpm = {};
        main.Policy = {};
        main.bColorAllowed = 0;
    });
    ExpectWhole<DEVMODEW>(CarryPublicChanges);
}

TEST(RecordChanges, LeaveOthersTheirOwn) {
    PRINTER_SETUP before{}, mine{}, theirs{};
    mine.DeviceFlags.bHardDisk = theirs.DeviceFlags.bRamDisk = 1;
    std::strcpy(before.szDepartment, "Sales");
    std::strcpy(mine.szDepartment, "Stores");
    std::strcpy(theirs.szDepartment, "Sales and more");
    mine.dwMemorySize = 0x0104;
    before.dwMemorySize = 0x0100;
    theirs.dwMemorySize = 0x0200;
    CarryChanges(before, mine, theirs);
    EXPECT_TRUE(theirs.DeviceFlags.bHardDisk && theirs.DeviceFlags.bRamDisk);   // by bit
    EXPECT_STREQ(theirs.szDepartment, "Stores");                                // a text or a number never in part
    EXPECT_EQ(theirs.dwMemorySize, 0x0104u);
}

}
