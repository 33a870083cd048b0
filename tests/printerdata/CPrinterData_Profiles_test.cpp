/*
 * Stores settings and device modes as profiles in the registry and checks what a printer object
 * makes of them. The first group covers snapshots, which lie in a key of their own or beside the
 * settings under a prefix; the second covers numbered default profiles, and the third profiles
 * that are chosen by the name of the running program. Values are written by the test or by the
 * object, then loaded, converted or refused, and the public fields and the main block show the
 * result. Snapshots share one printer that SetUp opens, while the other fixtures open theirs in
 * the tests, where the order of writing, becoming a client and opening matters.
 */
#include <fstream>
#include <sstream>
#include "api/ModelIds.h"
#include "settings/ListPositions.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

// This view and the next one point into the vector, so they have to be fetched again after a
// resize.
DEVMODEW* DevModeOf(Bytes& bytes) { return reinterpret_cast<DEVMODEW*>(bytes.data()); }
PD_MAIN* MainOf(Bytes& bytes) { return FindBlock<PD_MAIN>(DevModeOf(bytes)); }

// As older drivers stored it: a main block of another version in a shorter private area.
Bytes MakeOldDevMode(SHORT nCopies, WORD wPagesPerSheet) {
    Bytes main = MakeBlock({PD_ID_MAIN}, 5656, 346);
    // Zeroed behind the header, so that the number of pages is the one setting the old block
    // brings along.
    std::fill(main.begin() + sizeof(PD_HEADER), main.end(), 0);
    // Written through today's PD_MAIN, which works as long as this member hasn't moved since
    // version 346.
    reinterpret_cast<PD_MAIN*>(main.data())->wPagesPerSheet = wPagesPerSheet;
    // An area of 6000 bytes is shorter than today's, so readers have to go by dmDriverExtra and
    // not by DEVMODEW_FULL_SIZE.
    TestDevModeW devMode({main}, 6000);
    devMode->dmFields = DM_COPIES;
    devMode->dmCopies = nCopies;
    return devMode.GetBytes();
}

// ---- snapshots ----------------------------------------------------------------------------------------------------------

class Snapshots : public PrinterTest {
protected:
    // Selects the values that belong to the printer itself. HKEY_CURRENT_USER would select those
    // of the user.
    const HKEY ROOT = HKEY_LOCAL_MACHINE;
    void SetUp() override {
        PrinterTest::SetUp();
        m_pData = Open();
        // Kept so that a test can see whether a restore wrote into the same buffer. It is not to
        // be used once m_pData is reset.
        m_pDevMode = m_pData->GetDevModeW();
        // Three values with different fates: one that a snapshot includes, one named Other that it
        // leaves out, and one of a second printer that must stay as it is whatever is done to the
        // first.
        WriteValue("ZqCPSCount", {1, 0, 0, 0}, REG_DWORD);
        WriteValue("Other", {9});
        WriteValue("ZqCPSCount", {8, 0, 0, 0}, REG_DWORD, "Sample Mono");
    }
    void TearDown() override {
        // Closes the printer while the environment of the base fixture still exists. Left to the
        // destructor, it would be closed after TearDown.
        m_pData.reset();
        PrinterTest::TearDown();
    }
    Bytes ReadFrom(const char* szSubKey, const char* szName) {
        // The first call has no buffer and asks for the size, the second one fetches the data. A
        // missing value gives empty bytes, which a value without data would do as well.
        DWORD cbData = 0;
        if (!m_pData->GetPrinterSubKeyData(ROOT, szSubKey, szName, 0, nullptr, &cbData, 0)) return {};
        Bytes data(cbData);
        EXPECT_TRUE(m_pData->GetPrinterSubKeyData(ROOT, szSubKey, szName, 0, data.data(), &cbData, 0));
        return data;
    }

    PrinterData m_pData;
    DEVMODEW* m_pDevMode = nullptr;
};

TEST_F(Snapshots, GiveTheSettingsBack) {
    EXPECT_TRUE(m_pData->CopyPrinterDataToSubKey(ROOT, "Office", FALSE));
    EXPECT_EQ(ReadFrom("Office", "ZqCPSCount"), (Bytes{1, 0, 0, 0}));
    EXPECT_TRUE(ReadFrom("Office", "Other").empty());
    // Changed after the snapshot was taken, so that a 1 can come back from nowhere else.
    WriteValue("ZqCPSCount", {2, 0, 0, 0}, REG_DWORD);
    EXPECT_TRUE(m_pData->CopyProfileToSubKey(ROOT, "Office", FALSE));
    EXPECT_EQ(ReadValue("ZqCPSCount"), (Bytes{1, 0, 0, 0}));

    EXPECT_TRUE(m_pData->DeleteProfileData(ROOT, "Office", FALSE));
    EXPECT_TRUE(ReadFrom("Office", "ZqCPSCount").empty());
    // Without the snapshot the copy fails, and the current value must not be lost over it.
    EXPECT_FALSE(m_pData->CopyProfileToSubKey(ROOT, "Office", FALSE));
    EXPECT_EQ(ReadValue("ZqCPSCount"), (Bytes{1, 0, 0, 0}));
    EXPECT_EQ(ReadValue("ZqCPSCount", "Sample Mono"), (Bytes{8, 0, 0, 0}));
}

TEST_F(Snapshots, PrefixedOnesLieBesideEachOther) {
    // The names overlap on purpose: whatever begins with "_Office_2_" also begins with "_Office_".
    // A plain comparison of prefixes would mix up the profiles Office and Office_2.
    for (const char* szPrefix : {"_Office_", "_Office2_", "_Office_2_"}) {
        EXPECT_TRUE(m_pData->CopyPrinterDataToSubKey(ROOT, szPrefix, TRUE));
        WriteValue(std::string(szPrefix) + "Default DevMode", {1, 2, 3});
    }
    // None of the copies made this value, but it bears the prefix of the profile and has to go
    // when that is deleted.
    WriteValue("_Office_Note", {1});
    EXPECT_EQ(ReadValue("_Office_ZqCPSCount"), (Bytes{1, 0, 0, 0}));
    EXPECT_TRUE(ReadValue("_Office__Office2_ZqCPSCount").empty());
    // Copying out was given the whole prefix with its underscores. Copying back and deleting take
    // the bare name.
    EXPECT_TRUE(m_pData->CopyProfileToSubKey(ROOT, "Office", TRUE));
    EXPECT_EQ(ReadValue("Default DevMode"), (Bytes{1, 2, 3}));

    EXPECT_TRUE(m_pData->DeleteProfileData(ROOT, "Office", TRUE));
    for (const char* szGone : {"_Office_ZqCPSCount", "_Office_Default DevMode", "_Office_Note"})
        EXPECT_TRUE(ReadValue(szGone).empty()) << szGone;
    for (const char* szKept : {"_Office2_ZqCPSCount", "_Office_2_ZqCPSCount", "_Office_2_Default DevMode", "ZqCPSCount"})
        EXPECT_FALSE(ReadValue(szKept).empty()) << szKept;
}

TEST_F(Snapshots, NamesThatMeanOtherKeysAreRefused) {
    // The name becomes part of a key or value name. An empty one would mean the printer's own
    // settings, and one with a backslash leads to another key, so that deleting such a "profile"
    // could remove the settings of this printer or of Sample Mono.
    for (const char* szName : {static_cast<const char*>(nullptr), "", "\\", "a\\b", "..\\Sample Mono"})
        for (const BYTE bPrefixed : {FALSE, TRUE}) {
            EXPECT_FALSE(m_pData->DeleteProfileData(ROOT, szName, bPrefixed));
            EXPECT_FALSE(m_pData->CopyPrinterDataToSubKey(ROOT, szName, bPrefixed));
            EXPECT_FALSE(m_pData->CopyProfileToSubKey(ROOT, szName, bPrefixed));
            EXPECT_FALSE(m_pData->RestoreProfileDevMode(ROOT, szName, bPrefixed));
            EXPECT_FALSE(m_pData->CopyDevModeToProfileData(ROOT, szName, 0));
        }
    // Still there after ten attempts at deleting.
    EXPECT_EQ(ReadValue("Other"), Bytes{9});
}

// The user's key of a connection has another name than the printer's unless the port lies in the network.
TEST_F(Snapshots, OfAUserLieWithHisOtherValues) {
    constexpr char NAME[] = "ZqCPSCount";
    // Offers room for one byte, which is all that either stored value has. A failed read gives 0
    // and can't be mistaken for the 5 of the printer or the 7 of the user.
    const auto read = [&](CPrinterData& printer, HKEY hRoot, const char* szProfile) {
        BYTE bValue = 0;
        DWORD cbValue = 1;
        return printer.GetPrinterSubKeyData(hRoot, szProfile, NAME, 0, &bValue, &cbValue, 0) ? bValue : 0;
    };
    const BYTE bOfUser = 7;
    WriteValue(NAME, {5}, REG_BINARY, ",,server,Sample Remote");
    for (const WCHAR* szPort : {static_cast<const WCHAR*>(PORT), u"http://server/queue"}) {
        host::AddPort({szPort, u"Some Port", u"", true});
        host::AddQueue({.name = u"Sample Remote", .driver = COLOUR, .port = szPort, .server = u"server"});
        const PrinterData pData = Open(CONNECTION);
        EXPECT_TRUE(pData->SetLocalPrinterRegData(NAME, REG_BINARY, &bOfUser, 1, TRUE));
        // Each root must lead to its own values: 7 for the user, 5 for the printer. The snapshot
        // is deleted straight away, so that the round with the other port can't find this one.
        for (const auto& [hRoot, bValue] : {std::pair(HKEY_CURRENT_USER, bOfUser), {HKEY_LOCAL_MACHINE, BYTE{5}}}) {
            EXPECT_TRUE(pData->CopyPrinterDataToSubKey(hRoot, "Office", FALSE));
            EXPECT_EQ(read(*pData, hRoot, "Office"), bValue) << Utf8FromUtf16(szPort);
            EXPECT_TRUE(pData->DeleteProfileData(hRoot, "Office", FALSE));
        }
    }
}

// The second byte of this character is that of a backslash.
TEST_F(Snapshots, MayHaveJapaneseNames) {
    // In code page 932 the two bytes are a single character. A search for backslashes that goes
    // byte by byte would find 0x5C and refuse the name.
    constexpr char TABLE[] = "\x95\x5C";
    host::Settings().ansiCodePage = 932;
    const PrinterData pData = Open();
    EXPECT_TRUE(pData->CopyPrinterDataToSubKey(ROOT, TABLE, FALSE));
    DWORD cbData = 0;
    EXPECT_TRUE(pData->GetPrinterSubKeyData(ROOT, TABLE, "ZqCPSCount", 0, nullptr, &cbData, 0));
    EXPECT_TRUE(pData->DeleteProfileData(ROOT, TABLE, FALSE));
    EXPECT_EQ(ReadValue("Other"), Bytes{9});
}

TEST_F(Snapshots, AreExportedAsText) {
    const std::string file = "C:\\Windows\\Office.txt";
    m_pData->SetPrinterSubKeyData(ROOT, "Office", "ZqA", REG_BINARY, "\x0A\xFF", 2, TRUE);
    m_pData->SetPrinterSubKeyData(ROOT, "Office", "ZqB", REG_EXPAND_SZ, "", 0, TRUE);
    // The number is passed as a DWORD but has to appear in the file with its sign, as -7.
    EXPECT_TRUE(m_pData->ExportProfileToFile(ROOT, "Office", static_cast<DWORD>(-7), "A text", file.c_str(), 0));
    std::stringstream text;
    // Opened as binary so that the line ends are compared as they were written.
    text << std::ifstream(PlatformPath(u"C:\\Windows\\Office.txt"), std::ios::binary).rdbuf();
    // After four lines of heading, each value starts with its name. ZqA is followed by its type
    // and its bytes as hexadecimal digits, 0A FF becoming 0AFF. The empty ZqB has neither, just a
    // blank line.
    EXPECT_EQ(text.str(), "DURerevo\r\nOffice\r\n-7\r\nA text\r\nZqA\r\nREG_BINARY\r\n0AFF\r\nZqB\r\n\r\n");

    // A missing profile is noticed before the file is opened for writing, and no message appears.
    // A path that can't be written does give a message, with the path as its caption.
    EXPECT_FALSE(m_pData->ExportProfileToFile(ROOT, "None", 0, "", file.c_str(), 0));
    EXPECT_TRUE(host::TakeMessages().empty());
    EXPECT_EQ(Content(u"C:\\Windows\\Office.txt"), text.str());   // what was exported before is still there
    EXPECT_FALSE(m_pData->ExportProfileToFile(ROOT, "Office", 0, "", "C:\\None\\Office.txt", 0));
    const std::vector<host::Message> messages = host::TakeMessages();
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_EQ(messages[0].caption, u"C:\\None\\Office.txt");
}

TEST_F(Snapshots, BringTheDeviceModeBack) {
    Bytes chosen = CopyDevMode(m_pDevMode);
    DevModeOf(chosen)->dmCopies = 5;
    PRINTER_INFO_8W info = {DevModeOf(chosen)};
    // Level 8 sets the printer's default device mode. The profile is copied from there and not
    // from the open object, whose own copy hasn't got the 5 yet.
    ASSERT_TRUE(SetPrinterW(m_pData->GetOwnHandle(), 8, reinterpret_cast<BYTE*>(&info), 0));
    EXPECT_TRUE(m_pData->CopyDevModeToProfileData(ROOT, "Office", 0));
    EXPECT_EQ(ReadFrom("Office", "Default DevMode"), chosen);
    EXPECT_TRUE(m_pData->RestoreProfileDevMode(ROOT, "Office", FALSE));
    EXPECT_EQ(m_pDevMode->dmCopies, 5);   // still the same buffer
    EXPECT_TRUE(m_pData->IsDevModeChanged());

    // Lets the write to the registry fail. The caller has to learn that nothing was stored.
    host::Fail("RegSetValueExW", ERROR_ACCESS_DENIED);
    EXPECT_FALSE(m_pData->CopyDevModeToProfileData(ROOT, "Other", 0));
}

// The sizes that a stored device mode gives are its own affair until they have been checked.
TEST_F(Snapshots, DamagedDeviceModesAreNotTaken) {
    const Bytes before = CopyDevMode(m_pDevMode);
    Bytes tooLarge = before, old = MakeOldDevMode(7, 6);
    DevModeOf(tooLarge)->dmDriverExtra = 60000;
    // Four kinds of damage: a private size of 60000 that the data doesn't have, a last byte that
    // is missing, 10 bytes that don't even hold the public part, and no data at all.
    for (const Bytes& stored : {tooLarge, Bytes(before.begin(), before.end() - 1), Bytes(10), Bytes()}) {
        WriteValue("_Office_Default DevMode", stored);
        EXPECT_FALSE(m_pData->RestoreProfileDevMode(ROOT, "Office", TRUE));
        // The whole buffer is compared, since a refused profile must not leave part of itself
        // behind.
        EXPECT_EQ(CopyDevMode(m_pDevMode), before);
    }
    // Smaller than today's device modes, too, but its sizes fit its data. It is therefore taken
    // and converted to the full size.
    WriteValue("_Office_Default DevMode", old);
    EXPECT_TRUE(m_pData->RestoreProfileDevMode(ROOT, "Office", TRUE));
    EXPECT_EQ(m_pData->GetDevModeSizeW(), DEVMODEW_FULL_SIZE);
    EXPECT_EQ(m_pData->GetDevModeW()->dmCopies, 7);
    EXPECT_EQ(m_pData->GetMainPrivateData()->wPagesPerSheet, 6);
}

TEST_F(Snapshots, DeviceModesPassInBothWidths) {
    Bytes wide(m_pData->GetDevModeSizeW()), narrow(m_pData->GetDevModeSizeA());
    EXPECT_TRUE(m_pData->GetProfileDevModeW(wide.data()));
    EXPECT_TRUE(m_pData->GetProfileDevModeA(narrow.data()));
    EXPECT_EQ(wide, CopyDevMode(m_pDevMode));
    // Whichever width is set, the other must follow: 3 goes in wide and is read narrow, then 4
    // goes in narrow and is read in both.
    DevModeOf(wide)->dmCopies = 3;
    EXPECT_TRUE(m_pData->SetProfileDevModeW(DevModeOf(wide)));
    EXPECT_EQ(m_pData->GetDevModeA()->dmCopies, 3);
    auto* pNarrow = reinterpret_cast<DEVMODEA*>(narrow.data());
    pNarrow->dmCopies = 4;
    EXPECT_TRUE(m_pData->SetProfileDevModeA(pNarrow));
    EXPECT_EQ(m_pData->GetDevModeW()->dmCopies, 4);
    EXPECT_EQ(m_pData->GetDevModeA()->dmCopies, 4);
    Bytes old = MakeOldDevMode(6, 1);
    EXPECT_TRUE(m_pData->SetProfileDevModeW(DevModeOf(old)));
    EXPECT_EQ(m_pData->GetDevModeW()->dmCopies, 6);
    EXPECT_EQ(m_pData->GetDevModeSizeW(), DEVMODEW_FULL_SIZE);
    old = MakeOldDevMode(7, 4);
    old.resize(DEVMODEW_FULL_SIZE);   // older drivers had areas of today's size, too
    // The resize filled the new bytes with zeros and may have moved the vector, so the header is
    // looked up again. With its private size raised to match, only the version in the main block
    // shows that it is old.
    DevModeOf(old)->dmDriverExtra = PD_AREA_SIZE;
    EXPECT_TRUE(m_pData->SetProfileDevModeW(DevModeOf(old)));
    EXPECT_EQ(m_pData->GetDevModeW()->dmCopies, 7);
    ASSERT_TRUE(m_pData->GetMainPrivateData());
    EXPECT_EQ(m_pData->GetMainPrivateData()->wPagesPerSheet, 4);
}

// Of its blocks nothing is known; what every driver has in common counts all the same.
TEST_F(Snapshots, DeviceModesOfNewerDriversGiveTheirPublicPart) {
    Bytes newer = CopyDevMode(m_pDevMode);
    DevModeOf(newer)->dmCopies = 3;
    // One version above the driver's own; the rest of the block is left as it was.
    MainOf(newer)->Header.wVersion = PD_VERSION + 1;
    WriteValue("_Office_Default DevMode", newer);
    for (const bool bStored : {true, false}) {
        const PrinterData pData = Open();
        // Two ways in, from the registry and from the caller's memory. Each starts with a new
        // printer, so that the 3 can't come from the round before.
        EXPECT_TRUE(bStored ? pData->RestoreProfileDevMode(ROOT, "Office", TRUE) : pData->SetProfileDevModeW(DevModeOf(newer)));
        EXPECT_EQ(pData->GetDevModeW()->dmCopies, 3);
        ASSERT_TRUE(pData->GetMainPrivateData());
        // The main block must be one of this driver's version. The newer one must not get into the
        // settings along with the public fields.
        EXPECT_EQ(pData->GetMainPrivateData()->Header.wVersion, PD_VERSION);
    }
}

// A module may take a profile out of a sheet, or put one in, while policies are in force there.
TEST_F(Snapshots, HoldNothingThatIsForced) {
    PD_MAIN& main = *m_pData->GetMainPrivateData();
    // Set directly in the live settings, as if policies were in force in this sheet.
    main.Qvpm.Force.bForceMono = main.Policy.bMono = 1;
    std::memset(&main.Qvpm.abData, 'x', sizeof main.Qvpm.abData);
    Bytes wide(m_pData->GetDevModeSizeW()), narrow(m_pData->GetDevModeSizeA());
    EXPECT_TRUE(m_pData->GetProfileDevModeW(wide.data()));
    EXPECT_TRUE(m_pData->GetProfileDevModeA(narrow.data()));
    for (const PD_MAIN* pMain :
         {FindBlock<PD_MAIN>(DevModeOf(wide)), m_pData->GetMainPrivateDataFromDevModeA(reinterpret_cast<DEVMODEA*>(narrow.data()))}) {
        ASSERT_TRUE(pMain);
        // Neither width may hand out the forced state. A stored profile would otherwise go on
        // forcing monochrome where no policy asks for it.
        EXPECT_FALSE(pMain->Qvpm.Force.bForceMono || pMain->Policy.bMono || pMain->Qvpm.abData[0]);
    }
    Bytes old = MakeOldDevMode(6, 1);
    // The ways in are wide, narrow, and an old device mode that has to be converted first. None of
    // them brings the forced state with it, so what is in force has to be kept from the settings
    // that they replace.
    for (const auto& put : std::initializer_list<std::function<BOOL()>>{
             [&] { return m_pData->SetProfileDevModeW(DevModeOf(wide)); },
             [&] { return m_pData->SetProfileDevModeA(reinterpret_cast<DEVMODEA*>(narrow.data())); },
             [&] { return m_pData->SetProfileDevModeW(DevModeOf(old)); }}) {
        EXPECT_TRUE(put());
        EXPECT_TRUE(m_pData->GetMainPrivateData()->Qvpm.Force.bForceMono);
    }
}

// ---- default profiles ---------------------------------------------------------------------------------------------------

class DefaultProfiles : public PrinterTest {
protected:
    // The digits in the name are the number of the profile. FIRST has number 0 and THIRD has
    // number 3.
    static constexpr char FIRST[] = "QZP_0000_Default DevMode", THIRD[] = "QZP_0003_Default DevMode";
};

TEST_F(DefaultProfiles, FirstIsTheDriversOwnDefault) {
    const PrinterData pData = Open();
    // Makes the current settings differ from the driver's default, which has 1 copy.
    pData->GetDevModeW()->dmCopies = 9;
    const Bytes current = CopyDevMode(pData->GetDevModeW());
    EXPECT_TRUE(pData->ProfileSaveDefaultDevMode(0));
    EXPECT_EQ(CopyDevMode(pData->GetDevModeW()), current);
    Bytes profile = ReadValue(FIRST);
    ASSERT_EQ(profile.size(), DEVMODEW_FULL_SIZE);
    EXPECT_EQ(DevModeOf(profile)->dmCopies, 1);
    ASSERT_TRUE(MainOf(profile));
    const Bytes record = ReadValue("QZP_0000");
    ASSERT_EQ(record.size(), sizeof(PROFILE_RECORD));
    EXPECT_EQ(reinterpret_cast<const PROFILE_RECORD*>(record.data())->dwSize, DEVMODEW_FULL_SIZE);

    // Now three numbers can be told apart: 9 copies in the current settings, 2 in the stored
    // profile and 1 in the driver's default.
    DevModeOf(profile)->dmCopies = 2;
    WriteValue(FIRST, profile);
    // Mode 0 stored the default and left the current settings alone. Mode 1 works the other way
    // round here: the stored profile keeps its 2 copies, and the current settings go from 9 back
    // to the default's 1.
    EXPECT_TRUE(pData->ProfileSaveDefaultDevMode(1));
    EXPECT_EQ(ReadValue(FIRST), profile);
    EXPECT_EQ(pData->GetDevModeW()->dmCopies, 1);   // the changed one was given up
}

TEST_F(DefaultProfiles, OlderOnesAreConvertedWhole) {
    WriteValue("QZP_0000", Bytes(sizeof(PROFILE_RECORD)));   // else the first one is made anew
    WriteValue(FIRST, MakeOldDevMode(2, 4));
    WriteValue(THIRD, MakeOldDevMode(7, 6));
    Bytes damaged = MakeOldDevMode(1, 1);
    // Claims more private data than is stored, so this profile can't be converted.
    DevModeOf(damaged)->dmDriverExtra = 0xFFFF;
    WriteValue("QZP_0004_Default DevMode", damaged);
    // One call goes through the stored profiles, not just the first one.
    EXPECT_TRUE(Open()->ProfileSaveDefaultDevMode(0));
    Bytes third = ReadValue(THIRD), first = ReadValue(FIRST);
    for (Bytes* pProfile : {&first, &third}) {
        ASSERT_EQ(pProfile->size(), DEVMODEW_FULL_SIZE);
        ASSERT_TRUE(MainOf(*pProfile));
        EXPECT_EQ(MainOf(*pProfile)->Header.wVersion, PD_VERSION);
    }
    EXPECT_EQ(DevModeOf(third)->dmCopies, 7);
    EXPECT_EQ(MainOf(third)->wPagesPerSheet, 6);
    // The 4 shows that the first profile was converted, and not replaced by the driver's default.
    EXPECT_EQ(MainOf(first)->wPagesPerSheet, 4);
    // A profile that can't be read stays byte for byte as it was found.
    EXPECT_EQ(ReadValue("QZP_0004_Default DevMode"), damaged);
}

TEST_F(DefaultProfiles, OfClientsStayWithTheUser) {
    // Stores the shared profile before the computer becomes a client, so that there is something
    // the client could overwrite.
    Open()->ProfileSaveDefaultDevMode(0);
    const Bytes shared = ReadValue(FIRST);
    BecomeClient();
    const PrinterData pClient = Open();
    const Bytes old = MakeOldDevMode(7, 6);
    EXPECT_TRUE(pClient->SetUserReg(THIRD, old.data(), REG_BINARY, static_cast<DWORD>(old.size())));
    EXPECT_TRUE(pClient->ProfileSaveDefaultDevMode(0));
    Bytes converted(DEVMODEW_FULL_SIZE);
    DWORD cbConverted = DEVMODEW_FULL_SIZE;
    EXPECT_TRUE(pClient->GetUserReg(THIRD, converted.data(), &cbConverted));
    EXPECT_EQ(cbConverted, DEVMODEW_FULL_SIZE);
    EXPECT_EQ(DevModeOf(converted)->dmCopies, 7);
    // Without a buffer the call just tells whether the user has such a value.
    for (const char* szName : {FIRST, "QZP_0000", "QzProfileData"})
        EXPECT_TRUE(pClient->GetUserReg(szName, nullptr, &cbConverted)) << szName;
    // What the client converted or made anew has gone to the user. The shared profile is
    // unchanged, and no third one has been added there.
    EXPECT_EQ(ReadValue(FIRST), shared);
    EXPECT_TRUE(ReadValue(THIRD).empty());
}

// He may use the same printer with one from another computer.
TEST_F(DefaultProfiles, OfNewerDriversStayAsTheUserStoredThem) {
    Bytes newer = CopyDevMode(Open()->GetDevModeW());
    MainOf(newer)->Header.wVersion = PD_VERSION + 1;
    Bytes larger = newer;
    // 100 bytes longer, with dmDriverExtra raised by as much: whole in itself, but larger than a
    // device mode of this driver.
    larger.resize(newer.size() + 100);
    DevModeOf(larger)->dmDriverExtra += 100;
    BecomeClient();
    const PrinterData pClient = Open();
    for (const DWORD dwMode : {0, 2})
        for (const Bytes& stored : {newer, larger}) {
            EXPECT_TRUE(pClient->SetUserReg(THIRD, stored.data(), REG_BINARY, static_cast<DWORD>(stored.size())));
            EXPECT_TRUE(pClient->ProfileSaveDefaultDevMode(dwMode));
            // The comparison covers every byte, because bringing the profile into this driver's
            // layout would lose what the newer one had stored.
            EXPECT_EQ(pClient->ReadUserValue(THIRD).Take(), stored) << dwMode;
        }
}

// ---- profiles of programs -------------------------------------------------------------------------------------------------

class AppProfiles : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        host::Settings().programPath = u"C:\\Office\\WORD.EXE";
        // Copied while no profile is stored yet, so this is the plain default. The 5 copies then
        // mark it as the profile.
        m_profile = CopyDevMode(Open()->GetDevModeW());
        DevModeOf(m_profile)->dmCopies = 5;
    }
    static void SetRecords(std::vector<APP_PROFILE_RECORD> records, DWORD dwCount) {
        const auto* pBytes = reinterpret_cast<const BYTE*>(records.data());
        // Stores just the lowest and the highest byte of the count, with zeros between them. 3
        // becomes 3, 0, 0, 0 and 0x7F000001 becomes 1, 0, 0, 0x7F, which is enough for the counts
        // used here.
        WriteValue("QzProfileAppCount", {BYTE(dwCount), 0, 0, BYTE(dwCount >> 24)}, REG_DWORD);
        WriteValue("QzProfileAppData", Bytes(pBytes, pBytes + records.size() * sizeof records[0]));
    }
    // What the program gets when its profile is stored like this.
    PrinterData Load() {
        // The 2 is the number of the profile and leads to the value QZP_0002 below. The program's
        // path has WORD.EXE in capitals, so the match can't depend on case.
        SetRecords({{"Letters", "Word.exe", 2, 1}}, 1);
        WriteValue("QZP_0002_Default DevMode", m_profile);
        PrinterData pData = Open();
        EXPECT_TRUE(pData->GetDevModeW());
        EXPECT_TRUE(pData->IsAppProfileDevModeUsed());
        return pData;
    }

    Bytes m_profile;
};

TEST_F(AppProfiles, ReplaceTheUsersDefault) {
    const PrinterData pData = Load();
    EXPECT_EQ(pData->GetDevModeW()->dmCopies, 5);
    EXPECT_STREQ(pData->GetMainPrivateData()->szProfileName, "Letters");
    EXPECT_TRUE(pData->GetPrinterSetup()->JobFlags.bAppProfileActive);
    // No record matches this program, so it gets the default with its 1 copy.
    host::Settings().programPath = u"C:\\Office\\Other.exe";
    EXPECT_EQ(Open()->GetDevModeW()->dmCopies, 1);
}

TEST_F(AppProfiles, AreNotedAsUnreadWhenTheyAre) {
    constexpr int READS = 40;   // more than a program makes
    // Called for the records and the profile that it stores; the printer it returns isn't needed.
    Load();
    for (int nSkipped = 0; nSkipped < READS; ++nSkipped) {
        const PrinterData pData = Open();
        // Lets one read fail after nSkipped others have succeeded, so that the rounds go through
        // the reads one after another. When the count is beyond the last read, nothing fails and
        // the profile is simply loaded.
        host::Fail("GetPrinterDataW", ERROR_NOT_ENOUGH_MEMORY, nSkipped);
        const DEVMODEW* const pDevMode = pData->GetDevModeW();
        // Takes the failure back, as one that hasn't been used up would hit a later read.
        host::Fail("GetPrinterDataW", 0, 0, 0);
        // Either the profile was loaded or the object knows that something went unread. What must
        // not happen is that the default with 1 copy passes silently for the user's choice.
        EXPECT_TRUE(pData->HasUnreadSettings() || (pDevMode && pDevMode->dmCopies == 5)) << nSkipped;
    }
}

TEST_F(AppProfiles, FirstRecordThatMatchesCounts) {
    const PrinterData pData = Open();
    pData->GetDevModeW();
    APP_PROFILE_RECORD unended = {};
    std::fill_n(unended.szAppName, sizeof unended.szAppName, 'x');
    std::fill_n(unended.szProfileName, sizeof unended.szProfileName, 'x');
    // The first record has names without a terminator, and comparing it must not run on into the
    // next field. The search then has to reach WORD, which matches although it lacks the
    // extension.
    SetRecords({unended, {"B", "WORD", 4, 0}, {"C", "word.exe", 5, 0}}, 3);
    EXPECT_TRUE(pData->FindAppProfile("c:\\office\\word.exe"));
    EXPECT_FALSE(pData->FindAppProfile("c:\\office\\paint.exe"));
    EXPECT_FALSE(pData->FindAppProfile(nullptr));
    // The count claims far more records than the single one that is stored, so the search has to
    // stop at the end of the data.
    SetRecords({{"B", "word", 0, 0}}, 0x7F000001);   // as many as are there
    EXPECT_FALSE(pData->FindAppProfile("c:\\office\\paint.exe"));
    EXPECT_TRUE(pData->FindAppProfile("c:\\office\\word.exe"));
    pData->GetPrinterSetup()->ProfileFlags.bHideFactoryProfile = 1;
    // The record refers to profile number 0. With the factory profile hidden it no longer counts
    // as a match.
    EXPECT_FALSE(pData->FindAppProfile("c:\\office\\word.exe"));
}

// The second byte of this character is that of a capital letter.
TEST_F(AppProfiles, ProgramsMayHaveJapaneseNames) {
    host::Settings().ansiCodePage = 932;
    host::Settings().programPath = u"C:\\Office\\\x30A2.exe";
    // U+30A2 is the byte pair 83 41 in code page 932. 0x41 alone is the letter A; lowered byte by
    // byte it would become 0x61 and make another character of the pair.
    SetRecords({{"Letters", "\x83\x41.EXE", 2, 1}}, 1);
    WriteValue("QZP_0002_Default DevMode", m_profile);
    EXPECT_EQ(Open()->GetDevModeW()->dmCopies, 5);
}

TEST_F(AppProfiles, ClientsMayHaveTheirOwn) {
    const PrinterData pPrepared = Load();
    BecomeClient();
    const PrinterData pClient = Open();
    ASSERT_TRUE(pClient->GetDevModeW());
    // The shared records hold for a client as long as nothing else is set.
    EXPECT_TRUE(pClient->FindAppProfile("word.exe"));
    // From here on the user's own records count, and he has none.
    pClient->GetMainPrivateData()->bProfilesPerUser = 1;
    EXPECT_FALSE(pClient->FindAppProfile("word.exe"));
    // The lock overrides the user's own choice, so the shared records count again.
    pClient->GetPrinterSetup()->JobFlags.bLockAssociateProfile = 1;
    EXPECT_TRUE(pClient->FindAppProfile("word.exe"));
}

TEST_F(AppProfiles, OldAndDamagedOnes) {
    // Kept before m_profile is replaced, as the damaged versions below are made from a current
    // one.
    Bytes current = m_profile;
    m_profile = MakeOldDevMode(7, 6);
    {
        const PrinterData pData = Load();
        EXPECT_EQ(pData->GetDevModeSizeW(), DEVMODEW_FULL_SIZE);
        EXPECT_EQ(pData->GetDevModeW()->dmCopies, 7);
        EXPECT_EQ(pData->GetMainPrivateData()->wPagesPerSheet, 6);
    }
    DevModeOf(current)->dmDriverExtra = 0xFFFF;
    for (const Bytes& damaged : {current, Bytes(100), Bytes()}) {
        WriteValue("QZP_0002_Default DevMode", damaged);
        // A profile that can't be used is passed over, and the program gets the default with 1
        // copy.
        EXPECT_EQ(Open()->GetDevModeW()->dmCopies, 1);
    }
}

TEST_F(AppProfiles, PapersAreFoundAgainByTheirIds) {
    constexpr CUSTOM_PAPER_ENTRY CARD = {.szName = "", .dwWidth = 1000, .dwLength = 1500, .dwUnit = PAPERUNIT_TENTH_MM, .dwReserved44 = 0};
    // Four of them, so that there is a custom paper with the number 3. They are stored before the
    // printer is opened.
    constexpr CUSTOM_PAPER_ENTRY PAPERS[] = {CARD, CARD, CARD, CARD};
    const auto* const pPapers = reinterpret_cast<const BYTE*>(PAPERS);
    WriteValue("ZqCPSCount", {std::size(PAPERS), 0, 0, 0}, REG_DWORD);
    WriteValue("ZqCPSData", {pPapers, pPapers + sizeof PAPERS});
    const PrinterData pData = Open();
    const DWORD dwPapers = pData->GetModelRecordCount(MD_KIND_PAPERSIZE);
    const auto GetPaperID = [&](WORD wIndex) {
        return WORD{reinterpret_cast<const MD_PAPERSIZE*>(pData->GetModelRecord(MD_KIND_PAPERSIZE, wIndex))->ValueID};
    };
    const auto Restore = [&](WORD wStored) {
        Bytes profile = m_profile;
        // The paper of the document is what the print size falls back to when the stored one can't
        // be found.
        DevModeOf(profile)->dmPaperSize = PAPER_A3;
        MainOf(profile)->wPrintSizeIndex = wStored;
        // Off beforehand, so that a flag that is on afterwards was set while loading.
        MainOf(profile)->PrintSize.bPrintSizeIsPaperSize = 0;
        WriteValue("Profile", profile);
        EXPECT_TRUE(pData->LoadDevModeFromProfileReg("Profile"));
        const PD_MAIN& main = *pData->GetMainPrivateData();
        return std::pair(WORD{main.wPrintSizeIndex}, main.PrintSize.bPrintSizeIsPaperSize != 0);
    };
    // A stored number is read in one of three ways. Small ones such as 3 are positions and stay as
    // they are. From 1000 on, the rest is the ID of a paper, which is looked up in the model's
    // list. From 2000 on, it is the number of a custom paper, and these follow the model's own.
    EXPECT_EQ(Restore(3), std::pair(WORD{3}, false));
    EXPECT_EQ(GetPaperID(Restore(1000 + PAPER_A4).first), PAPER_A4);
    // Asks for ID 999, which no paper has. The print size becomes the document's A3, and the flag
    // says that both are the same.
    EXPECT_EQ(GetPaperID(Restore(1999).first), PAPER_A3);   // of the document
    EXPECT_TRUE(Restore(1999).second);
    // 2003 - 2000 = 3, counted from the end of the model's papers.
    EXPECT_EQ(Restore(2003).first, dwPapers + 3);
}

TEST_F(AppProfiles, OutputBinsAreFoundAgainByTheirIds) {
    const PrinterData pData = Open();
    const auto Resolve = [&](WORD wStored) {
        Bytes profile = m_profile;
        MainOf(profile)->wOutputBinIndex = wStored;
        MainOf(profile)->Staple.bOn = MainOf(profile)->Punch.bOn = 1;
        ResolvePositions(*pData, *DevModeOf(profile), *MainOf(profile));
        // When the bin isn't found, stapling and punching are switched off with it.
        EXPECT_EQ(MainOf(profile)->Staple.bOn, wStored != 1999);
        EXPECT_EQ(MainOf(profile)->Punch.bOn, wStored != 1999);
        return WORD{MainOf(profile)->wOutputBinIndex};
    };
    const DWORD dwBins = pData->GetModelRecordCount(MD_KIND_OUTPUTBIN);
    // With a single bin every lookup would end at position 0, and a wrong one would go unnoticed.
    ASSERT_GT(dwBins, 1u);
    for (WORD n = 0; n < dwBins; ++n) {
        const WORD wID = reinterpret_cast<const MD_OUTPUTBIN*>(pData->GetModelRecord(MD_KIND_OUTPUTBIN, n))->ValueID;
        // There and back: the ID of each bin plus 1000 must lead to the position it was read from.
        EXPECT_EQ(Resolve(1000 + wID), n);
    }
    EXPECT_EQ(Resolve(1), 1);
    // No bin has the ID 999, so the first one is taken. A plain 1 above is a position and stays.
    EXPECT_EQ(Resolve(1999), 0);
}

// The order of one watermark setting changed; the block stays only where a module is registered for it.
TEST_F(AppProfiles, OldWatermarkSettingIsTurned) {
    for (const DWORD dwStored : {1u, 4u}) {
        const PrinterData pData = Open();
        pData->GetDevModeW();
        Bytes profile = m_profile, watermark = MakeBlock({PD_ID_WATERMARK}, sizeof(PD_WATERMARK), 305);
        reinterpret_cast<PD_WATERMARK*>(watermark.data())->dwSetting152 = dwStored;
        // The block goes into the profile's buffer and not into the settings of the printer.
        EXPECT_TRUE(pData->PutPrivateBlock(reinterpret_cast<PD_HEADER*>(watermark.data()), DevModeOf(profile)));
        WriteValue("Profile", profile);
        EXPECT_TRUE(pData->LoadDevModeFromProfileReg("Profile"));
        const auto* pWatermark = FindBlock<PD_WATERMARK>(pData->GetDevModeW());
        ASSERT_TRUE(pWatermark);
        // The block is old in both rounds. A stored 1 has to become 2, while 4 keeps its value.
        EXPECT_EQ(pWatermark->dwSetting152, dwStored == 1 ? 2u : 4u);
    }
}

}   // namespace
