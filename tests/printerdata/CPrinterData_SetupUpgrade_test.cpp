/*
 * Stores setups, module lists and default device modes as other driver versions would have left
 * them, then checks what an opened printer makes of them. The setup tests edit the bytes in
 * m_setup, and Upgrade stores these under a given version, opens the printer and returns a copy of
 * the result. The list tests store a count that disagrees with the number of entries and call the
 * upgrade method through a member pointer. The device mode tests put settings into the spooler at
 * level 8 or 9 and read them back through a further printer object.
 */
#include "common/Bytes.h"
#include "printerdata/JointValues.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class SetupUpgrade : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        // Asking for the setup leaves a complete one in the stored values, and the next line takes
        // it as the raw material for the tests.
        ASSERT_TRUE(Open()->GetPrinterSetup());
        m_setup = ReadValue("Setup");
        // 999 marks the old settings: finding it again means that they were kept, and any other
        // value that they were given up.
        Get()->dwMemorySize = 999;
    }
    // Points into m_setup, so a pointer from before a resize must not be used after it. In a
    // shortened setup only the members before the cut may be touched.
    PRINTER_SETUP* Get() { return reinterpret_cast<PRINTER_SETUP*>(m_setup.data()); }

    // What this driver makes of the setup when another one stored it.
    PRINTER_SETUP Upgrade(DWORD dwVersion) {
        Get()->dwVersion = dwVersion;
        // The size follows m_setup, so a test that shortens or lengthens the bytes needs no
        // further step to keep the two in agreement.
        Get()->dwSize = static_cast<DWORD>(m_setup.size());
        WriteValue("Setup", m_setup);
        const PRINTER_SETUP* pSetup = nullptr;
        m_pData = Open();
        pSetup = m_pData->GetPrinterSetup();
        EXPECT_TRUE(pSetup);
        // In memory the setup has this driver's size and version whatever was stored, even when a
        // newer driver's setup stays as it is in the stored values.
        EXPECT_EQ(pSetup->dwSize, sizeof(PRINTER_SETUP));
        EXPECT_EQ(pSetup->dwVersion, PRINTER_SETUP_VERSION);
        // Copied while the printer is still open, because the pointer was obtained from it.
        const PRINTER_SETUP setup = *pSetup;
        m_pData.reset();
        return setup;
    }

    Bytes m_setup;
    PrinterData m_pData;
};

TEST_F(SetupUpgrade, KeepsSettingsSinceVersion263) {
    // 262 is the last version whose settings are given up and 263 the first whose settings are
    // kept. Upgrade stores m_setup afresh each time, so the defaults from the first call do not
    // reach the second.
    EXPECT_NE(Upgrade(262).dwMemorySize, 999u);
    EXPECT_EQ(Upgrade(263).dwMemorySize, 999u);
    // Nobody has called SavePrinterSetup, so the conversion itself has stored its result.
    EXPECT_EQ(reinterpret_cast<const PRINTER_SETUP*>(ReadValue("Setup").data())->dwVersion, PRINTER_SETUP_VERSION);
    EXPECT_EQ(Upgrade(311).dwMemorySize, 999u);
}

TEST_F(SetupUpgrade, ANewerDriversSetupIsChangedAsFarAsItIsKnown) {
    // Longer than this driver's structure; the last byte stands for a member that only the newer
    // driver knows.
    m_setup.resize(8000);
    m_setup.back() = 77;
    EXPECT_EQ(Upgrade(313).dwMemorySize, 999u);
    const PrinterData pData = Open();
    pData->GetPrinterSetup()->dwMemorySize = 1000;
    EXPECT_TRUE(pData->SavePrinterSetup());
    // The save changes the known members inside the longer value. Size, version 313 and the last
    // byte remain, although the object shows its own size and version in memory.
    const Bytes stored = ReadValue("Setup");
    ASSERT_EQ(stored.size(), 8000u);
    EXPECT_EQ(stored.back(), 77);
    const auto* pStored = reinterpret_cast<const PRINTER_SETUP*>(stored.data());
    EXPECT_EQ(pStored->dwSize, 8000u);
    EXPECT_EQ(pStored->dwVersion, 313u);
    EXPECT_EQ(pStored->dwMemorySize, 1000u);
}

TEST_F(SetupUpgrade, CompletesAShortSetup) {
    PRINTER_SETUP copy = *Get();
    copy.bAskUserName = 77;
    Bytes copyBytes(m_setup);
    std::memcpy(copyBytes.data(), &copy, sizeof copy);
    // The cut lies directly before bAskUserName, so the 77 expected below can only come from the
    // copy.
    m_setup.resize(offsetof(PRINTER_SETUP, bAskUserName));
    WriteValue("Setup_Copy", copyBytes);
    EXPECT_EQ(Upgrade(312).bAskUserName, 77);   // by the copy

    // A copy of 100 bytes does not reach the missing members, so they get their defaults.
    // dwMemorySize lies before the cut and keeps its 999.
    WriteValue("Setup_Copy", Bytes(100));
    m_setup.resize(offsetof(PRINTER_SETUP, dwSaveDate));
    const PRINTER_SETUP setup = Upgrade(300);   // by the default
    EXPECT_EQ(setup.dwMemorySize, 999u);
    EXPECT_EQ(setup.bEmailFixedAddress, 1);
    m_setup.resize(8);
    EXPECT_EQ(Upgrade(300).bPolicyNotify, 1);
}

TEST_F(SetupUpgrade, SetsWhatOlderDriversDidNotHave) {
    Get()->DeviceFlags.bLightControlSets = 1;
    Get()->DeviceFlags.bMonoConfigured = 1;
    Get()->bPolicyManagerOn = 1;
    std::memcpy(Get()->szOldUserName, "Ann", 4);
    std::fill_n(Get()->szOldDepartment, sizeof Get()->szOldDepartment, 'd');   // without an end
    Get()->wReserved236 = 0x1200;
    // The stored members are the same for each row, so a difference between two rows is a step
    // that depends on the version. For example, 0x1200 becomes 0x1203 at 264 but not at 265, the
    // light control sets are switched off from 272 on, and the policy manager stays on from 290
    // on.
    const struct {
        DWORD dwVersion;
        BYTE bLight, bMono, bPolicy;
        const char* szUserName;
        DWORD cchDepartment;
        WORD wReserved236;
    } cases[] = {{264, 1, 0, 0, "Ann", 32, 0x1203}, {265, 1, 0, 0, "Ann", 32, 0x1200}, {271, 1, 1, 0, "Ann", 32, 0x1200},
                 {272, 0, 1, 0, "Ann", 32, 0x1200}, {289, 0, 1, 0, "Ann", 32, 0x1200}, {290, 0, 1, 1, "Ann", 32, 0x1200},
                 {306, 0, 1, 1, "", 0, 0x1200}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.dwVersion);
        const PRINTER_SETUP setup = Upgrade(c.dwVersion);
        EXPECT_EQ(setup.DeviceFlags.bLightControlSets, c.bLight);
        EXPECT_EQ(setup.DeviceFlags.bMonoConfigured, c.bMono);
        EXPECT_EQ(setup.bPolicyManagerOn, c.bPolicy);
        // Where the policy manager stays on, a port is filled in as well; where it is switched
        // off, the port is empty.
        EXPECT_EQ(setup.szPolicyManagerPort[0], c.bPolicy ? u'9' : 0);
        EXPECT_STREQ(setup.szUserName, c.szUserName);
        // The old department fills its field without a terminator. A length of 32 shows that the
        // new field has received one. At 306 the old fields no longer count, and both names are
        // empty.
        EXPECT_EQ(std::strlen(setup.szDepartment), c.cchDepartment);
        EXPECT_EQ(setup.wReserved236, c.wReserved236);
    }
}

TEST_F(SetupUpgrade, FindsThePrinterLanguageAmongTheRegisteredOnes) {
    // Taken from the fresh setup before it is edited, as these are the values that the upgrade has
    // to find again.
    const BYTE bPdlID = Get()->bPdlID, bPdlEntry = Get()->bPdlEntry;
    Get()->bPdlEntry = 50;
    EXPECT_EQ(Upgrade(311).bPdlEntry, bPdlEntry);
    // The entry is still 50 here, so neither the language nor its entry can be found, and the
    // language of the fresh setup comes back.
    Get()->bPdlID = 6;   // nobody prints that any more
    EXPECT_EQ(Upgrade(311).bPdlID, bPdlID);
}

TEST_F(SetupUpgrade, ReadsTheOlderOrderOfMembers) {
    Bytes legacy(1916);
    std::copy_n(m_setup.begin(), 492, legacy.begin());
    // A mark follows from its offset and is never 0, which tells it from the zeros around it: 492
    // % 251 + 1 = 242.
    const auto Mark = [&](DWORD dwOffset) { legacy[dwOffset] = static_cast<BYTE>(dwOffset % 251 + 1); };
    // Pairs of old and new offset. The start stays in place, as 40 shows. What began at 1012 moves
    // down by 520, so 1012 becomes 492 and 1915 becomes 1395, and what began at 492 goes behind
    // it, to 1396.
    const std::pair<DWORD, DWORD> MOVED[] = {{40, 40},     {492, 1396},  {1012, 492},  {1539, 1019},
                                             {1540, 1020}, {1843, 1323}, {1844, 1324}, {1915, 1395}};
    for (const auto& [dwOld, dwNew] : MOVED) Mark(dwOld);
    WriteValue("Setup", legacy);
    const PrinterData pData = Open();
    Bytes converted(sizeof(PRINTER_SETUP));
    // The call goes by this number and not by the real size of the buffer. 100 is too little, so
    // it fails and puts the needed 1916 in its place.
    DWORD cbConverted = 100;
    EXPECT_FALSE(pData->ZqReadLegacyPrinterSetup(converted.data(), &cbConverted));
    EXPECT_EQ(cbConverted, 1916u);
    cbConverted = sizeof(PRINTER_SETUP);
    ASSERT_TRUE(pData->ZqReadLegacyPrinterSetup(converted.data(), &cbConverted));
    for (const auto& [dwOld, dwNew] : MOVED) EXPECT_EQ(converted[dwNew], legacy[dwOld]) << dwOld;

    // One byte less, and the value is no longer taken for a setup in the older order.
    legacy.resize(1915);
    WriteValue("Setup", legacy);
    EXPECT_FALSE(pData->ZqReadLegacyPrinterSetup(converted.data(), &cbConverted));
}

// ---- lists of modules ---------------------------------------------------------------------------------------------------

struct StoredList {
    // The three stored values of a list: the mark that the upgrade is done, the number of entries,
    // and the entries in one block.
    const char *szDone, *szCount, *szData;
    // dwText is a number of four bytes at dwTextOffset within an entry. Found in the first entry
    // alone, it lets the list be cut; found in entry dwLaterEntry as well, it leaves the list as
    // it is. For the first list that second place is 5 * 1532 + 80 = 7740.
    DWORD cbEntry, dwTextOffset, dwText, dwLaterEntry;
    BOOL (CPrinterData::*pfnUpgrade)();
};
const StoredList LISTS[] = {
    {"ZqPredefSecPkgSWMReverse", "ZqSecurityPkgSWMCount", "ZqSecurityPkgSWMData", 1532, 80, 8016, 5, &CPrinterData::UpgradeSecurityPkg},
    {"ZqPredefWMarkReverse", "ZqWMarkCount", "ZqWMarkData", 948, 160, 1910, 3, &CPrinterData::UpgradeWatermark}};

TEST_F(SetupUpgrade, CutsListsToTheirCount) {
    for (const StoredList& list : LISTS) {
        SCOPED_TRACE(list.szData);
        // Writes all three values afresh, with the mark cleared, so no case depends on the one
        // before. It answers how many entries are left and whether the mark was set.
        const auto Cut = [&](DWORD dwCount, DWORD dwEntries, bool bLater) {
            Bytes data(dwEntries * list.cbEntry, 3);
            std::memcpy(data.data() + list.dwTextOffset, &list.dwText, 4);
            if (bLater) std::memcpy(data.data() + list.dwLaterEntry * list.cbEntry + list.dwTextOffset, &list.dwText, 4);
            WriteValue(list.szDone, Bytes(4), REG_DWORD);
            // The lowest byte comes first, as in a DWORD in memory: 7 is stored as 7, 0, 0, 0.
            WriteValue(list.szCount, {BYTE(dwCount), BYTE(dwCount >> 8), BYTE(dwCount >> 16), BYTE(dwCount >> 24)}, REG_DWORD);
            WriteValue(list.szData, data);
            ((*Open()).*list.pfnUpgrade)();
            return std::pair(ReadValue(list.szData).size() / list.cbEntry, ReadValue(list.szDone)[0] != 0);
        };
        // Nine entries with a count of seven lose the last two. Only a list that was dealt with
        // gets the mark.
        EXPECT_EQ(Cut(7, 9, false), std::pair(SIZE_T{7}, true));
        EXPECT_EQ(Cut(7, 9, true), std::pair(SIZE_T{9}, false));
        EXPECT_EQ(Cut(1, 1, false), std::pair(SIZE_T{1}, true));   // no later entry to look at
        EXPECT_EQ(Cut(3, 2, false), std::pair(SIZE_T{2}, false));
        // In 32 bits 0x80000001 * 1532 wraps to 1532, the size of a single entry, and so would
        // look like a fitting length. The list stays whole instead.
        EXPECT_EQ(Cut(0x80000001, 2, false), std::pair(SIZE_T{2}, false));
        EXPECT_EQ(Cut(0, 2, false), std::pair(SIZE_T{2}, false));
    }
}

// The former list counts until the new one is whole, so that is the one to be cut.
TEST_F(SetupUpgrade, CutsListsThatAProgramHasLeftHalfWritten) {
    constexpr DWORD COUNT = 7, ENTRIES = 9, NEW_COUNT = 2;
    for (const StoredList& list : LISTS) {
        const std::string names[] = {list.szCount, list.szData};
        const Bytes shorter(NEW_COUNT * list.cbEntry, 4);
        const NewValue values[] = {{names[0], REG_DWORD, AsBytes(NEW_COUNT)}, {names[1], REG_BINARY, shorter}};
        const PrinterData pPrinter = Open();
        const ValueStore store(*pPrinter, false);
        // Each round restores the former list and lets one more write succeed before the disk is
        // full, so the replacement breaks off at each possible place. The loop ends with the first
        // replacement that is whole.
        for (int nWritten = 0;; ++nWritten) {
            SCOPED_TRACE(testing::Message() << list.szData << ", " << nWritten << " values written");
            Bytes data(ENTRIES * list.cbEntry, 3);
            std::memcpy(data.data() + list.dwTextOffset, &list.dwText, sizeof list.dwText);
            WriteValue(list.szDone, Bytes(4), REG_DWORD);
            WriteValue(list.szCount, {COUNT, 0, 0, 0}, REG_DWORD);
            WriteValue(list.szData, data);
            host::Fail("SetPrinterDataW", ERROR_DISK_FULL, nWritten, 100);
            const bool bWhole = ReplaceJointValues(store, names, values);
            // Lifted before the upgrade, which has to write values itself.
            host::Fail("SetPrinterDataW", 0, 0, 0);
            if (bWhole) break;
            EXPECT_TRUE(((*pPrinter).*list.pfnUpgrade)());
            // Reads the list that counts, even if some values of the unfinished one are already
            // stored.
            const JointValuesReader reader(store);
            EXPECT_EQ(reader.Read(list.szCount).Get<DWORD>(), COUNT);
            EXPECT_EQ(reader.Read(list.szData).GetData().size(), COUNT * list.cbEntry);
        }
    }
}

// ---- default device modes -------------------------------------------------------------------------------------------------

class DefaultDevModeUpgrade : public PrinterTest {
protected:
    static void Store(DWORD dwLevel, DEVMODEW* pDevMode) {
        // The structures of levels 8 and 9 both consist of a single pointer to a device mode, so
        // one serves for both.
        PRINTER_INFO_8W info = {pDevMode};
        ASSERT_TRUE(SetPrinterW(Open()->GetOwnHandle(), dwLevel, reinterpret_cast<BYTE*>(&info), 0));
    }
    // Returns a copy, because the record comes from a printer object that ends with this function.
    // The result is empty if there is no record.
    static Bytes Read(DWORD dwLevel) {
        const PrinterData pData = Open();
        const auto* pInfo = static_cast<PRINTER_INFO_8W*>(pData->GetPrinterInfoW(dwLevel));
        return pInfo ? CopyDevMode(pInfo->pDevMode) : Bytes();
    }
    // A main block as far as its members stayed where they were.
    static Bytes MakeMain(WORD wVersion) {
        Bytes main = MakeBlock({PD_ID_MAIN}, 5656, wVersion);
        // Zeros behind the header leave the 6 pages per sheet as the one setting to look for after
        // a conversion.
        std::fill(main.begin() + sizeof(PD_HEADER), main.end(), 0);
        reinterpret_cast<PD_MAIN*>(main.data())->wPagesPerSheet = 6;
        return main;
    }
};

TEST_F(DefaultDevModeUpgrade, ConvertsWhatOlderDriversStored) {
    // Of these versions only 300 is converted, whether its area has the usual size or another one.
    // 283 is too old, and the current and the next version are left alone whatever their size.
    const struct {
        WORD wVersion, cbArea;
        bool bConverted;
    } cases[] = {{300, PD_AREA_SIZE, true},
                 {300, 10088, true},
                 {283, PD_AREA_SIZE, false},
                 {PD_VERSION, PD_AREA_SIZE, false},
                 {PD_VERSION + 1, 12000, false},
                 {PD_VERSION, 12000, false},   // a newer driver's, which has more to say
                 {PD_VERSION + 1, PD_AREA_SIZE, false}};
    for (const auto& c : cases)
        for (const DWORD dwLevel : {8, 9}) {
            SCOPED_TRACE(testing::Message() << "version " << c.wVersion << ", area " << c.cbArea << ", level " << dwLevel);
            TestDevModeW old({MakeMain(c.wVersion)}, c.cbArea);
            old->dmCopies = 7;
            old->dmFields = DM_COPIES;
            Store(dwLevel, old.Get());
            const PrinterData pData = Open();
            const DEVMODEW* pCurrent = pData->GetDevModeW();
            const Bytes current = CopyDevMode(pCurrent);
            EXPECT_TRUE(pData->UpgradeDefaultDevMode());
            EXPECT_EQ(CopyDevMode(pData->GetDevModeW()), current);   // is the user's, not the printer's
            Bytes stored = Read(dwLevel);
            if (!c.bConverted) {
                // Not one byte may change, although UpgradeDefaultDevMode has reported success
                // here, too.
                EXPECT_EQ(stored, old.GetBytes());
                continue;
            }
            const auto* pMain = pData->GetMainPrivateDataFromDevMode(reinterpret_cast<DEVMODEW*>(stored.data()));
            ASSERT_TRUE(pMain);
            EXPECT_EQ(pMain->Header.wVersion, PD_VERSION);
            EXPECT_EQ(pMain->wPagesPerSheet, 6);
            EXPECT_EQ(reinterpret_cast<DEVMODEW*>(stored.data())->dmCopies, 7);
        }
}

// They were saved while their module was missing, and nobody could convert them.
TEST_F(DefaultDevModeUpgrade, SettingsBehindThoseOfOtherModulesAreConverted) {
    Open()->GetDevModeW();   // registers the modules, so that no upgrade is due
    // The main block comes second, so looking at the first block alone would not find it.
    TestDevModeW old({MakeBlock({PD_ID_TABINSERT}, 64), MakeMain(346)});
    Store(9, old.Get());
    const PrinterData pData = Open();
    const auto* pMain = pData->GetMainPrivateDataFromDevMode(pData->GetDevModeW());
    ASSERT_TRUE(pMain);
    EXPECT_EQ(pMain->Header.wVersion, PD_VERSION);
    EXPECT_EQ(pMain->wPagesPerSheet, 6);
}

// Registering the modules is the first thing that happens; only then is there anybody to convert the settings.
TEST_F(DefaultDevModeUpgrade, WaitsForTheControlSets) {
    TestDevModeW old({MakeMain(300)});
    Store(8, old.Get());
    // No earlier object in this test has registered the modules, so this one call has to do that
    // and convert the stored settings as well.
    Open()->VerifyPrivateDevModeData();
    const Bytes stored = Read(8);
    EXPECT_EQ(reinterpret_cast<const PD_HEADER*>(stored.data() + sizeof(DEVMODEW))->wVersion, PD_VERSION);
}

}   // namespace
