/*
 * Checks that CarryChanges brings into a third record what differs between a "before" and an
 * "after" record. One test fills whole records with random bytes and compares their memory, so
 * that a forgotten member shows; the other sets a few fields by hand and shows how flags, texts
 * and numbers are merged. The Carry overloads let one template serve both kinds of record.
 */
#include "printerdata/RecordChanges.h"
#include <gtest/gtest.h>
#include <cstring>
#include <random>

namespace {

template<class Record>
Record MakeRandom(unsigned nSeed) {
    Record record;
    std::mt19937 random(nSeed);
    // Filling by bytes reaches bit fields and gaps as well, and a fixed seed gives the same record
    // in every run.
    for (SIZE_T n = 0; n < sizeof record; ++n) reinterpret_cast<BYTE*>(&record)[n] = static_cast<BYTE>(random());
    return record;
}

struct PACKED JobSettings {
    DEVMODEW devMode;
    PD_MAIN main;
    BYTE bUnused;   // an area's last byte is no block's
};
template<>
JobSettings MakeRandom(unsigned nSeed) {
    JobSettings settings = {MakeRandom<DEVMODEW>(nSeed), MakeRandom<PD_MAIN>(nSeed), 0};
    // Random bytes would give meaningless sizes, so the true ones are set after the filling;
    // dmDriverExtra counts main and the byte behind it.
    settings.devMode.dmSize = sizeof(DEVMODEW);
    settings.devMode.dmDriverExtra = sizeof settings - sizeof(DEVMODEW);
    // All records get the same header, so it never counts as a change.
    settings.main.Header = {PD_SIGNATURE, PD_ID_MAIN, 0, PD_VERSION, 0, sizeof(PD_MAIN)};
    return settings;
}

void Carry(PRINTER_SETUP& before, PRINTER_SETUP& after, PRINTER_SETUP& setup) { CarryChanges(before, after, setup); }
void Carry(JobSettings& before, JobSettings& after, JobSettings& settings) {
    CarryChanges(before.devMode, after.devMode, settings.devMode);
}

// Over a record that nobody else changed, all changes arrive, and none is made up.
template<class Record>
void ExpectWhole(void (*forget)(Record&)) {
    for (unsigned nSeed = 0; nSeed < 20; ++nSeed) {
        // Seeds such as 3, 103 and 203 make three unrelated records; the ranges 0-19, 100-119 and
        // 200-219 never meet.
        Record before = MakeRandom<Record>(nSeed), after = MakeRandom<Record>(nSeed + 100), other = MakeRandom<Record>(nSeed + 200);
        Record changed = before, kept = other;
        // A copy of before must turn into after; with equal records on both sides, as in the next
        // call, kept must stay as it was.
        Carry(before, after, changed);
        Carry(before, before, kept);
        // Members that are not carried are zeroed in both records, so that memcmp judges the rest
        // alone.
        for (Record* pRecord : {&after, &changed}) forget(*pRecord);
        EXPECT_EQ(std::memcmp(&changed, &after, sizeof after), 0);
        EXPECT_EQ(std::memcmp(&kept, &other, sizeof other), 0);
    }
}

TEST(RecordChanges, AreFoundInEveryMember) {
    ExpectWhole<PRINTER_SETUP>([](PRINTER_SETUP& setup) {
        setup.dwSize = setup.dwVersion = 0;
        setup.JobFlags.bDevModeLoaded = setup.JobFlags.bAppProfileActive = 0;   // only in memory
        setup.VpdlOptions.bForcedNup = setup.StateFlags.bMonoPresetLogin = setup.bPrintRestricted = 0;
    });
    ExpectWhole<JobSettings>([](JobSettings& settings) {
        settings.devMode.dmSpecVersion = settings.devMode.dmDriverVersion = 0;
        settings.main.Chosen.dwLists = 0;
        settings.main.Qvpm = {};   // written by the driver alone
        settings.main.Policy = {};
        settings.main.bColorAllowed = 0;
    });
}

TEST(RecordChanges, LeaveOthersTheirOwn) {
    PRINTER_SETUP before{}, mine{}, theirs{};
    mine.DeviceFlags.bHardDisk = theirs.DeviceFlags.bRamDisk = 1;
    std::strcpy(before.szDepartment, "Sales");
    std::strcpy(mine.szDepartment, "Stores");
    // Merged byte by byte, this would become "Storesand more", since both other texts have a zero
    // at index 6.
    std::strcpy(theirs.szDepartment, "Sales and more");
    // Against 0x0100 just bit 0x0004 is new. Merged by bit, 0x0200 would become 0x0204; the whole
    // number 0x0104 is expected instead.
    mine.dwMemorySize = 0x0104;
    before.dwMemorySize = 0x0100;
    theirs.dwMemorySize = 0x0200;
    CarryChanges(before, mine, theirs);
    EXPECT_TRUE(theirs.DeviceFlags.bHardDisk && theirs.DeviceFlags.bRamDisk);   // by bit
    EXPECT_STREQ(theirs.szDepartment, "Stores");                                // a text or a number never in part
    EXPECT_EQ(theirs.dwMemorySize, 0x0104u);
}

}
