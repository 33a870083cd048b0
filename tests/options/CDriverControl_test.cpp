/*
 * Sets, locks, saves and reloads a printer's options by their numbers, and checks what a later
 * control finds of them. Most tests work on the fixture's m_pControl, where Set gives back a code
 * and Get a value. Reopen drops what isn't saved and SaveAndReopen keeps it, so the order of these
 * calls decides what a test proves. ReadValue and WriteValue go around the control to the stored
 * values, and host::Fail makes a named call fail, to show what is left after a failure. The last
 * test calls the exported functions instead.
 */
#include "options/CDriverControl.h"
#include <array>
#include <map>
#include <random>
#include <set>
#include "api/Exports.h"
#include "api/ModelIds.h"
#include "printerdata/PdlSetting.h"
#include "tests/entry/DriverTest.h"
#include "tests/options/OptionTest.h"

namespace {

class DriverControl : public OptionTest {};

TEST_F(DriverControl, AnswersNothingForWhatIsNoOption) {
    DWORD dwValue = 0;
    for (const DWORD dwID : {0, 17, 3141, 0x7FFFFFFF}) EXPECT_EQ(Set(dwID, dwValue), SILENT) << dwID;
    EXPECT_EQ(m_pControl->SetOption(3, nullptr), 0U);
    EXPECT_EQ(m_pControl->GetOption(3, nullptr), 0U);
    EXPECT_EQ(m_pControl->GetLastError(), OPTERR_ARGUMENT);
    // The whole table is walked, so an option added to it later is tried with null as well. 3403
    // can be set with null, but reading it with null fails like the others.
    for (const OptionRow* pOption : GetAllOptions()) {
        const bool bReset = pOption->dwID == 3403;   // the one that takes no value
        EXPECT_EQ(m_pControl->SetOption(pOption->dwID, nullptr), bReset ? 1U : 0U) << pOption->szName;
        EXPECT_EQ(m_pControl->GetOption(pOption->dwID, nullptr), 0U) << pOption->szName;
    }
    EXPECT_FALSE(CDriverControl::CreateDriverControl(nullptr));
    EXPECT_FALSE(CDriverControl::Open(u"No Printer"));
}

TEST_F(DriverControl, PasswordsLockSettingsUntilTheyAreGivenAgain) {
    EXPECT_EQ(SetText(3105, "s3cret"), 0U);
    // Reading 3105 doesn't hand the password out: it compares the buffer with it, and case counts.
    // The cast from a literal relies on this, since a write into the buffer would be undefined
    // behaviour.
    EXPECT_TRUE(m_pControl->GetOption(3105, const_cast<char*>("s3cret")));
    EXPECT_FALSE(m_pControl->GetOption(3105, const_cast<char*>("S3CRET")));
    // The password locks from the moment it is set, in the same control too, while the stored
    // value appears only with the save.
    EXPECT_EQ(Set(3123, 1), OPTERR_ADMIN_LOCKED);
    EXPECT_TRUE(ReadValue("Password").empty());
    SaveAndReopen();
    EXPECT_FALSE(ReadValue("Password").empty());
    EXPECT_EQ(Set(3123, 1), OPTERR_ADMIN_LOCKED);
    EXPECT_FALSE(m_pControl->SetOption(3131, const_cast<char*>("wrong")));
    EXPECT_TRUE(m_pControl->SetOption(3131, const_cast<char*>("s3cret")));
    EXPECT_EQ(Set(3123, 1), 0U);
    EXPECT_EQ(Set(22, 2), OPTERR_GUI_LOCKED);
    // 3107 shows the same locks as a mask: 3123 set to 1 is exactly LOCK_DUPLEX there, and option
    // 22 is refused because of it.
    EXPECT_EQ(Get(3107), DWORD{LOCK_DUPLEX});
    // Giving the current password once more removes it, but only for good when that is saved.
    // Reopen drops the removal, so the stored password locks again.
    EXPECT_EQ(SetText(3105, "s3cret"), 0U);
    Reopen();
    EXPECT_EQ(Set(3123, 0), OPTERR_ADMIN_LOCKED);   // the removal wasn't saved
}

TEST_F(DriverControl, UsersWithoutRightsChangeTheirJobOnly) {
    BecomeClient();
    // Opened anew, so that the control under test belongs to the user without rights.
    Reopen();
    EXPECT_EQ(Set(3, 2), 0U);
    EXPECT_EQ(Set(3123, 1), OPTERR_NO_RIGHT);
    EXPECT_EQ(SetText(3105, "s3cret"), OPTERR_NO_RIGHT);
}

TEST_F(DriverControl, KeepsItsSettingsWhenTheStoredOnesAreDamaged) {
    // 5 goes into the stored default and 6 stays in use, so each reading of option 3 tells whether
    // a load has taken effect.
    Set(3, 5);
    EXPECT_EQ(m_pControl->SaveToFactoryDefaultDevmode(), TRUE);
    const host::Bytes stored = ReadValue("QZP_0000_Default DevMode");
    Set(3, 6);
    // Cut off after 1, 219 or 300 bytes, or with only the last byte missing: a damaged value is no
    // error for the load, which returns TRUE and leaves the 6 alone.
    for (const SIZE_T cbStored : {SIZE_T{1}, SIZE_T{219}, SIZE_T{300}, stored.size() - 1}) {
        WriteValue("QZP_0000_Default DevMode", {stored.begin(), stored.begin() + static_cast<std::ptrdiff_t>(cbStored)});
        EXPECT_EQ(m_pControl->LoadFactoryDefaultDevmode(), TRUE);
        EXPECT_EQ(Get(3), 6U) << cbStored;
    }
    WriteValue("QZP_0000_Default DevMode", stored);
    // Each load is paired with the system call that it reads through. Unlike damaged data, a
    // failed read is reported, as FALSE with OPTERR_READ, and again nothing has changed.
    const std::pair<const char*, DWORD (CDriverControl::*)()> loads[] = {{"GetPrinterDataW", &CDriverControl::LoadFactoryDefaultDevmode},
                                                                         {"GetPrinterW", &CDriverControl::LoadPrinterDefaultsDevmode}};
    for (const auto& [szRead, load] : loads) {
        host::Fail(szRead, ERROR_NOT_ENOUGH_MEMORY);
        EXPECT_EQ((m_pControl.get()->*load)(), FALSE);
        EXPECT_EQ(m_pControl->GetLastError(), DWORD{OPTERR_READ});
        EXPECT_EQ(Get(3), 6U);
    }
    // With the whole value back and no failure pending, the same load does bring the 5. Without
    // this, the checks above would also pass for a load that does nothing at all.
    m_pControl->LoadFactoryDefaultDevmode();
    EXPECT_EQ(Get(3), 5U);
}

TEST_F(DriverControl, TakesThePrintersDefaultBack) {
    Set(3, 5);
    EXPECT_EQ(m_pControl->SaveToPrinterDefaultsDevmode(), TRUE);
    Set(3, 6);
    EXPECT_EQ(m_pControl->LoadPrinterDefaultsDevmode(), TRUE);
    EXPECT_EQ(Get(3), 5U);
    // The arguments after the error are how many calls succeed first and how many then fail. Two
    // must fail here, as the save would otherwise get through on its second handle.
    host::Fail("SetPrinterW", ERROR_ACCESS_DENIED, 0, 2);   // by the given handle, then by one of its own
    EXPECT_EQ(m_pControl->SaveToPrinterDefaultsDevmode(), FALSE);
    EXPECT_EQ(m_pControl->GetLastError(), DWORD{OPTERR_WRITE});
}

// Modules may close the printer of the settings that they were given.
TEST_F(DriverControl, OpensAClosedPrinterForItsDefault) {
    constexpr DWORD COPIES = 3;
    // pOwner is declared before pControl and so destroyed after it, because the control is given a
    // pointer to it.
    const PrinterData pOwner = Open();
    const auto pControl = CDriverControl::CreateDriverControl(pOwner->GetPrinterHandle(), pOwner.get());
    ASSERT_TRUE(pControl);
    DWORD dwSaved = 4, dwOther = 7, dwCopies = 0;
    // From here on the handle that the control was created with is closed, so saving has to get by
    // with another one.
    pOwner->CloseLocalPrinter();
    EXPECT_EQ(pControl->SetOption(COPIES, &dwSaved), TRUE);
    EXPECT_EQ(pControl->SaveSettingsAsDefault(), TRUE);
    EXPECT_EQ(pControl->SetOption(COPIES, &dwOther), TRUE);
    pOwner->CloseLocalPrinter();
    EXPECT_EQ(pControl->LoadPrinterDefaultsDevmode(), TRUE);
    EXPECT_EQ(pControl->GetOption(COPIES, &dwCopies), TRUE);
    EXPECT_EQ(dwCopies, dwSaved);
}

// Also what is locked: a lock holds what the settings were, and these are other ones from then on.
TEST_F(DriverControl, TakesDefaultsBackUnderLocks) {
    constexpr DWORD DUPLEX = 22, COLOUR = 50, DUPLEX_LOCK = 3123, COLOUR_LOCK = 3121;
    ASSERT_TRUE(m_pControl->SaveToPrinterDefaultsDevmode() && m_pControl->SaveToFactoryDefaultDevmode());
    for (const auto load : {&CDriverControl::LoadPrinterDefaultsDevmode, &CDriverControl::LoadFactoryDefaultDevmode}) {
        EXPECT_EQ(Set(DUPLEX, DWORD{DMDUP_VERTICAL}), 0U);
        EXPECT_EQ(Set(COLOUR, COLOR_MODE_OPTION{COLORMODE_MONOCHROME, 0}), 0U);
        // Locked after the change, so the locks hold duplex and black and white when the defaults
        // are loaded.
        for (const DWORD dwLock : {DUPLEX_LOCK, COLOUR_LOCK}) EXPECT_EQ(Set(dwLock, DWORD{TRUE}), 0U);
        EXPECT_EQ((m_pControl.get()->*load)(), TRUE);
        EXPECT_EQ(Get(DUPLEX), DWORD{DMDUP_SIMPLEX});
        // Colour is checked only after unlocking, because its lock shows black and white for as
        // long as it is set.
        for (const DWORD dwLock : {DUPLEX_LOCK, COLOUR_LOCK}) EXPECT_EQ(Set(dwLock, DWORD{FALSE}), 0U);
        EXPECT_EQ(Get<COLOR_MODE_OPTION>(COLOUR)->lMode, COLORMODE_FULL);
    }
}

// A lock holds what is the printer's default by now, not what that was when the program began.
TEST_F(DriverControl, LocksWhatOthersHaveJustSet) {
    constexpr DWORD DUPLEX = 22, LONG_EDGE = 2, DUPLEX_LOCK = 3123;
    // A second control on the same printer. The fixture's was opened before it and still holds the
    // old duplex value when this one saves its 2.
    const auto pOther = CDriverControl::Open(COLOUR);
    DWORD dwLongEdge = LONG_EDGE;
    ASSERT_TRUE(pOther->SetOption(DUPLEX, &dwLongEdge) && pOther->SaveSettingsAsDefault());
    // Taking the lock has to fetch the default anew. If it held the value that m_pControl began
    // with, the save below would undo the other control's change.
    EXPECT_EQ(Set(DUPLEX_LOCK, DWORD{TRUE}), OPTERR_NONE);
    SaveAndReopen();
    EXPECT_EQ(Get(DUPLEX), LONG_EDGE);
}

TEST_F(DriverControl, KeepsChangesForTheNextTimeWhenTheSetupCannotBeStored) {
    EXPECT_EQ(SetText(3200, "Anna"), 0U);
    EXPECT_EQ(Set(3139, 1), 0U);
    // A write to the printer's data fails, and the save says so. Both changes have to stay pending
    // in the control, for the save in SaveAndReopen to store them after all.
    host::Fail("SetPrinterDataW", ERROR_NOT_ENOUGH_MEMORY);
    EXPECT_EQ(m_pControl->SaveSettingsAsDefault(), FALSE);
    EXPECT_EQ(m_pControl->GetLastError(), DWORD{OPTERR_WRITE});
    EXPECT_TRUE(ReadValue("QzHideLowerPanel").empty());
    SaveAndReopen();
    EXPECT_EQ(Get(3139), 1U);
    char szName[260];
    EXPECT_TRUE(m_pControl->GetOption(3200, szName));
    EXPECT_STREQ(szName, "Anna");
}

// A newer driver knows more settings, or has more room for them.
TEST_F(DriverControl, LeavesTheDefaultOfANewerDriverAloneButStoresTheRest) {
    // A newer version alone, more room alone, and both together: each is enough to make the driver
    // leave the default as it is.
    for (const auto& [wVersion, wMoreRoom] : {std::pair<WORD, WORD>{PD_VERSION + 1, 0}, {PD_VERSION, 500}, {PD_VERSION + 1, 500}}) {
        SCOPED_TRACE(std::to_string(wVersion) + " " + std::to_string(wMoreRoom));
        std::vector<BYTE> newer = CopyDevMode(Open()->GetDevModeW());
        newer.resize(newer.size() + wMoreRoom);
        auto* const pDevMode = reinterpret_cast<DEVMODEW*>(newer.data());
        // The size told in the structure has to grow with the buffer, here by 0 or 500 bytes, or
        // the two would no longer agree.
        pDevMode->dmDriverExtra += wMoreRoom;
        FindBlock<PD_MAIN>(pDevMode)->Header.wVersion = wVersion;
        PRINTER_INFO_8W info = {pDevMode};
        ASSERT_TRUE(Open()->SetPrinterInfo(8, &info, 0));
        Reopen();
        EXPECT_EQ(SetText(3200, "Anna"), 0U);
        EXPECT_EQ(Set(3139, 1), 0U);
        SaveAndReopen();
        char szName[260];
        EXPECT_TRUE(m_pControl->GetOption(3200, szName));
        EXPECT_STREQ(szName, "Anna");
        EXPECT_EQ(Get(3139), 1U);
        EXPECT_EQ(Set(3, 6), 0U);
        // FALSE stands for the default that wasn't written, although the values beside it were
        // stored by the same kind of save above.
        EXPECT_EQ(m_pControl->SaveSettingsAsDefault(), FALSE);
        EXPECT_EQ(CopyDevMode(Open()->GetPrinterDevMode()), newer);
    }
}

// Told as not done, nothing of it is done: who gives a password once more would remove it.
TEST_F(DriverControl, KeepsStoredValuesForTheNextTimeWhenTheDefaultCantBeRead) {
    constexpr DWORD SERVER_GONE = 1722, ADMIN_PASSWORD = 3105;
    EXPECT_EQ(SetText(ADMIN_PASSWORD, "s3cret"), 0U);
    host::Fail("GetPrinterW", SERVER_GONE);
    EXPECT_EQ(m_pControl->SaveSettingsAsDefault(), FALSE);
    EXPECT_TRUE(ReadValue("Password").empty());
    // The password isn't set again in between, so this save can only store what the failed one
    // left pending.
    EXPECT_EQ(m_pControl->SaveSettingsAsDefault(), TRUE);
    EXPECT_FALSE(ReadValue("Password").empty());
}

// Everybody prints in black and white for a while.
TEST_F(DriverControl, BringsColoursBackWhenTheyAreUnlocked) {
    constexpr DWORD COLOUR_MODE = 50, COPIES = 3;
    constexpr DWORD FLAG = 1, MASK = 3107;
    const auto getMode = [this] { return Get<COLOR_MODE_OPTION>(COLOUR_MODE).value_or(COLOR_MODE_OPTION{}).lMode; };
    // Three modes of one's own, three ways to lock, and saved or not make 18 rounds. Each ends
    // unlocked and saved, so the next one starts without a lock.
    for (const COLOR_MODE_OPTION own : {COLOR_MODE_OPTION{COLORMODE_FULL, 0}, {COLORMODE_FULL_BLACK_GRAYS, 0}, {COLORMODE_MONOCHROME, 0}})
        for (const DWORD dwLock : {DWORD{3104}, DWORD{3121}, MASK})
            for (const bool bSaved : {false, true}) {
                SCOPED_TRACE(std::to_string(own.lMode) + " " + std::to_string(dwLock) + (bSaved ? " saved" : ""));
                EXPECT_EQ(Set(COLOUR_MODE, own), 0U);
                SaveAndReopen();
                EXPECT_EQ(Set(dwLock, dwLock == MASK ? DWORD{LOCK_MONO} : FLAG), 0U);
                EXPECT_EQ(getMode(), COLORMODE_MONOCHROME);
                if (bSaved) {
                    SaveAndReopen();
                    EXPECT_EQ(getMode(), COLORMODE_MONOCHROME);
                    EXPECT_EQ(Open()->GetDevModeW()->dmColor, DMCOLOR_MONOCHROME);
                    // An unrelated change and another save under the lock: the mode from before
                    // must be remembered through them, and not be replaced by the black and white
                    // in force.
                    EXPECT_EQ(Set(COPIES, 4), 0U);
                    SaveAndReopen();
                }
                EXPECT_EQ(Set(dwLock, DWORD{0}), 0U);
                EXPECT_EQ(getMode(), own.lMode);
                SaveAndReopen();
                EXPECT_EQ(getMode(), own.lMode);
                // The public dmColor has to follow the private mode. Only COLORMODE_MONOCHROME
                // makes it DMCOLOR_MONOCHROME, while COLORMODE_FULL_BLACK_GRAYS still counts as
                // colour.
                EXPECT_EQ(Open()->GetDevModeW()->dmColor, own.lMode == COLORMODE_MONOCHROME ? DMCOLOR_MONOCHROME : DMCOLOR_COLOR);
            }
}

// Everybody prints with basic settings for a while.
TEST_F(DriverControl, BringsQualityBackWhenItIsUnlocked) {
    constexpr DWORD COPIES = 3, QUALITY = 40, GREYS = 41, CORRECTION = 51, LAST = 58, WATERMARK = 110, MASK = 3107, SECURITY = 3127;
    // Reads options 40 to 58 and the watermark into buffers that the map zeroes first. A buffer
    // that isn't written stays zero, so two readings can be compared as a whole. The 256 bytes
    // must hold the largest answer.
    const auto read = [=, this] {
        std::map<DWORD, std::array<BYTE, 256>> values;
        for (DWORD dwID = QUALITY; dwID <= LAST; ++dwID) m_pControl->GetOption(dwID, values[dwID].data());
        m_pControl->GetOption(WATERMARK, values[WATERMARK].data());
        return values;
    };
    EXPECT_EQ(Set(QUALITY, PRINT_QUALITY_OPTION{}), 0U);   // the best one
    EXPECT_EQ(Set(GREYS, GRAYSCALE_OPTION{10, 5}), 0U);
    EXPECT_EQ(Set(CORRECTION, std::array<LONG, 2>{2, 1}), 0U);
    EXPECT_EQ(Set(WATERMARK, WATERMARK_OPTION{.dwFlags = 1, .dwNumber = 0, .szName = "Draft", .szText = ""}), 0U);
    SaveAndReopen();
    const auto own = read();
    for (const DWORD dwLock : {MASK, SECURITY})
        for (const bool bSaved : {false, true}) {
            SCOPED_TRACE(std::to_string(dwLock) + (bSaved ? " saved" : ""));
            EXPECT_EQ(Set(dwLock, dwLock == MASK ? DWORD{LOCK_SECURITY} : DWORD{TRUE}), 0U);
            const auto basic = read();
            // All four have to differ under the lock. If one were the same as before, getting it
            // back later would prove nothing.
            for (const DWORD dwID : {QUALITY, GREYS, CORRECTION, WATERMARK}) EXPECT_NE(basic.at(dwID), own.at(dwID)) << dwID;
            if (bSaved) {
                SaveAndReopen();
                EXPECT_EQ(read(), basic);
                EXPECT_EQ(Set(COPIES, 4), 0U);
                SaveAndReopen();
            }
            EXPECT_EQ(Set(dwLock, DWORD{0}), 0U);
            EXPECT_EQ(read(), own);
            SaveAndReopen();
            EXPECT_EQ(read(), own);
        }
}

// They need basic settings themselves.
TEST_F(DriverControl, KeepsSecureWatermarksThatWereChosenUnderTheLock) {
    constexpr DWORD QUALITY = 40, WATERMARK = 120, SECURITY = 3127;
    EXPECT_EQ(Set(QUALITY, PRINT_QUALITY_OPTION{}), 0U);
    EXPECT_EQ(Set(SECURITY, DWORD{TRUE}), 0U);
    SaveAndReopen();
    // Option 120 can be set while the security lock is on. Unlocking gives back what the lock had
    // replaced, but must not switch this watermark off, as it was chosen after the lock was set.
    EXPECT_EQ(Set(WATERMARK, WATERMARK_OPTION{.dwFlags = 1, .dwNumber = 0, .szName = "Copy", .szText = ""}), 0U);
    SaveAndReopen();
    EXPECT_EQ(Set(SECURITY, DWORD{FALSE}), 0U);
    SaveAndReopen();
    EXPECT_EQ(Get<WATERMARK_OPTION>(WATERMARK).value_or(WATERMARK_OPTION{}).dwFlags, 1U);
}

TEST_F(DriverControl, StoresNoLockedColoursForGood) {
    constexpr DWORD COLOUR_LOCK = 3121;
    EXPECT_EQ(Set(COLOUR_LOCK, DWORD{TRUE}), 0U);
    SaveAndReopen();
    // Copied under the lock and marked one version older, so that UpgradeDefaultDevMode has
    // something to convert while black and white is in force.
    std::vector<BYTE> older = CopyDevMode(Open()->GetPrinterDevMode());
    auto* const pOlder = reinterpret_cast<DEVMODEW*>(older.data());
    FindBlock<PD_MAIN>(pOlder)->Header.wVersion = PD_VERSION - 1;
    PRINTER_INFO_8W info = {pOlder};
    for (const DWORD dwLevel : {8, 9}) ASSERT_TRUE(Open()->SetPrinterInfo(dwLevel, &info, 0));   // everybody's, and the user's own
    EXPECT_TRUE(Open()->UpgradeDefaultDevMode());
    EXPECT_EQ(Open()->GetDevModeW()->dmColor, DMCOLOR_MONOCHROME);
    Reopen();
    EXPECT_EQ(m_pControl->SaveToFactoryDefaultDevmode(), TRUE);
    EXPECT_EQ(Set(COLOUR_LOCK, DWORD{FALSE}), 0U);
    SaveAndReopen();
    const PrinterData pPrinter = Open();
    EXPECT_EQ(pPrinter->GetMainPrivateData()->Header.wVersion, PD_VERSION);
    host::Bytes factory = ReadValue("QZP_0000_Default DevMode");
    // The current settings, the printer's default and the stored factory default: once the lock is
    // gone, none of them may have kept its black and white.
    for (DEVMODEW* const pDevMode : {pPrinter->GetDevModeW(), pPrinter->GetPrinterDevMode(), reinterpret_cast<DEVMODEW*>(factory.data())}) {
        EXPECT_EQ(pDevMode->dmColor, DMCOLOR_COLOR);
        EXPECT_EQ(FindBlock<PD_MAIN>(pDevMode)->Color.nColorMode, COLORMODE_FULL);
    }
}

TEST_F(DriverControl, KeepsWhatCantBeStoredForTheNextTime) {
    constexpr DWORD DISK_FULL = 112;
    const PrinterData pPrinter = Open();
    // Changes gather in staged and reach the printer with CommitRegData.
    StagedSettings staged(*pPrinter);
    const BYTE abFirst[] = {1}, abSecond[] = {2};
    staged.WriteRegData("QzFirst", REG_BINARY, abFirst);
    staged.WriteRegData("QzSecond", REG_BINARY, abSecond);
    EXPECT_EQ(
        staged.GetLogins().Stage([](CUserIDList& logins) { return logins.Set(u"anna", u"s3cret", u"") ? OPTERR_NONE : OPTERR_WRITE; }),
        OPTERR_NONE);
    // One change gets through and up to a hundred after it fail, so QzFirst is stored and QzSecond
    // is not. The call with two zeros below ends the failures.
    host::Fail("Change::Commit", DISK_FULL, 1, 100);
    EXPECT_FALSE(staged.CommitRegData());
    host::Fail("Change::Commit", DISK_FULL, 0, 0);
    EXPECT_EQ(ReadValue("QzFirst"), host::Bytes{1});
    EXPECT_TRUE(ReadValue("QzSecond").empty());
    // Nothing new is staged for this second commit. It has to store QzSecond and the logins from
    // what the first one left over.
    EXPECT_TRUE(staged.CommitRegData());
    EXPECT_EQ(ReadValue("QzSecond"), host::Bytes{2});
    CUserIDList logins;
    EXPECT_EQ(logins.Load(*pPrinter), StoredList::Loaded);
}

TEST_F(DriverControl, TellsWhenAStoredValueCantBeDeleted) {
    constexpr DWORD SERVER_GONE = 1722;
    WriteValue("BinReassign", {1, 2, 3, 4});
    const PrinterData pPrinter = Open();
    // The unreadable round comes first, as the other one deletes the value. Each has a
    // StagedSettings of its own, so the failed deletion isn't carried over.
    for (const bool bReadable : {false, true}) {
        StagedSettings staged(*pPrinter);
        staged.DeleteRegData("BinReassign");
        if (!bReadable) host::Fail("GetPrinterDataW", SERVER_GONE);
        EXPECT_EQ(staged.CommitRegData(), bReadable);
        EXPECT_EQ(ReadValue("BinReassign").empty(), bReadable);
    }
}

// Whatever the value: a refused one changes nothing, and what the driver answers fits the value and can be set again.
TEST_F(DriverControl, KeepsItsSettingsFromValuesThatItRefuses) {
    std::mt19937 random(7);
    const auto pPrinter = Open();
    // Built on a printer that the test holds, so that the settings behind the control can be
    // compared directly.
    m_pControl = CDriverControl::CreateDriverControl(pPrinter->GetPrinterHandle(), pPrinter.get());
    ASSERT_TRUE(m_pControl);
    std::set<DWORD> readBack;
    for (const OptionRow* pOption : GetAllOptions()) {
        // Sets a value and tells whether it was taken. If not, the settings and the setup must be
        // the same as before, byte for byte. The value is a copy, because SetOption gets a
        // writable pointer.
        const auto setValue = [&](std::vector<BYTE> value) {
            const std::vector<BYTE> devMode = CopyDevMode(pPrinter->GetDevModeW());
            const PRINTER_SETUP setup = *pPrinter->GetPrinterSetup();
            const DWORD dwDone = m_pControl->SetOption(pOption->dwID, value.data());
            if (dwDone) return true;
            EXPECT_EQ(CopyDevMode(pPrinter->GetDevModeW()), devMode) << pOption->szName;
            EXPECT_EQ(std::memcmp(&setup, pPrinter->GetPrinterSetup(), sizeof setup), 0) << pOption->szName;
            return false;
        };
        for (int nRound = 0; nRound < 60 && pOption->HasSet() && pOption->cbSet; ++nRound) {
            std::vector<BYTE> value(pOption->cbSet);
            // Filled in fields of four bytes, and what is left at the end stays zero. Ten bytes,
            // for example, get two fields and two zeros.
            for (SIZE_T n = 0; n + 4 <= value.size(); n += 4) {
                const DWORD values[] = {0,          1,         2, 3, static_cast<DWORD>(random() % 20), static_cast<DWORD>(random()),
                                        0xFFFFFFFF, 0x7FC00000};
                std::memcpy(&value[n], &values[random() % std::size(values)], 4);
            }
            const bool bDone = setValue(value);
            std::vector<BYTE> answer(pOption->cbGet);
            if (!bDone || answer.empty() || pOption->cbGet != pOption->cbSet) continue;
            answer = value;   // some are told by it what to answer
            if (!m_pControl->GetOption(pOption->dwID, answer.data())) continue;
            if (setValue(answer)) {
                std::vector<BYTE> again = answer;
                m_pControl->GetOption(pOption->dwID, again.data());
                EXPECT_EQ(again, answer) << pOption->szName;
                readBack.insert(pOption->dwID);
            }
        }
    }
    // Guards the test itself: if the driver refused everything, the comparisons of answers would
    // never run.
    EXPECT_GT(readBack.size(), 70U);
    // pPrinter ends with this test, but the fixture's control lives longer and was given a pointer
    // to it, so the control has to go first.
    m_pControl.reset();
}

TEST_F(DriverControl, KeepsFontsThatAreChosenForAPrinterLanguage) {
    constexpr DWORD FONTS = 42, PRINTER_LANGUAGE = 3300;
    EXPECT_EQ(Set(PRINTER_LANGUAGE, DWORD{PDL_VPDL}), 0U);
    EXPECT_EQ(Get(FONTS), DWORD{DMTT_SUBDEV});   // the model's choice for it
    SaveAndReopen();
    EXPECT_EQ(Get(FONTS), DWORD{DMTT_SUBDEV});
    EXPECT_EQ(Set(PRINTER_LANGUAGE, DWORD{PDL_PCLXL}), 0U);
    SaveAndReopen();
    EXPECT_EQ(Set(PRINTER_LANGUAGE, DWORD{PDL_VPDL}), 0U);
    // Fonts come after the language, because choosing a language sets the fonts as well. Saving
    // and opening again must not bring the model's choice back.
    EXPECT_EQ(Set(FONTS, DMTT_DOWNLOAD), 0U);
    SaveAndReopen();
    EXPECT_EQ(Get(FONTS), DWORD{DMTT_DOWNLOAD});
}

// Everybody's default may have been set from a document's settings, which have a language of their own.
TEST_F(DriverControl, SetsThePrintersLanguageWhateverDocumentsHave) {
    constexpr DWORD PRINTER_LANGUAGE = 3300;
    const PrinterData pPrinter = Open();
    DEVMODEW* const pDevMode = pPrinter->GetDevModeW();
    ASSERT_TRUE(ChangePdlSetting(*pPrinter, *pDevMode, [](PRINTER_SETUP& setup) { setup.bPdlID = PDL_PDF; }));
    PRINTER_INFO_8W info = {pDevMode};
    ASSERT_TRUE(pPrinter->SetPrinterInfo(8, &info, 0));
    Reopen();
    // PDL_PDF already stands in the document's settings, and must still be set for the printer
    // instead of being taken for no change.
    for (const DWORD dwPdlID : {PDL_PDF, PDL_PCLXL}) {   // the last one is the printer's own
        EXPECT_EQ(Set(PRINTER_LANGUAGE, dwPdlID), 0U);
        EXPECT_EQ(Get(PRINTER_LANGUAGE), dwPdlID);
    }
}

TEST_F(DriverControl, GivesTheNextProcessWhatWasSaved) {
    for (const WCHAR* szPrinter : {COLOUR, MONO}) {
        // Collects the answers by option name and leaves out options that refuse or have no fixed
        // size.
        const auto getAll = [&] {
            std::map<std::string, std::vector<BYTE>> answers;
            for (const OptionRow* pOption : GetAllOptions()) {
                std::vector<BYTE> answer(pOption->cbGet);
                if (!answer.empty() && m_pControl->GetOption(pOption->dwID, answer.data())) answers[pOption->szName] = answer;
            }
            return answers;
        };
        for (DWORD dwSeed = 0; dwSeed < 10; ++dwSeed) {
            SCOPED_TRACE(dwSeed);
            std::mt19937 random(dwSeed);
            Reopen(szPrinter);
            for (const OptionRow* pOption : GetAllOptions()) {
                if (IsOneOf(pOption->dwID, 3005, 3009, 3012)) continue;   // without its device, a bin is no more
                std::vector<BYTE> value(pOption->cbSet);
                // Only the lowest byte of each field is set, so the numbers are 0 to 3 and have a
                // good chance of being allowed. Refusals don't matter, as answers are compared
                // with answers and not with these values.
                for (SIZE_T n = 0; n + 4 <= value.size(); n += 4) value[n] = static_cast<BYTE>(random() % 4);
                if (!value.empty()) m_pControl->SetOption(pOption->dwID, value.data());
            }
            const auto before = getAll();
            EXPECT_TRUE(m_pControl->SaveSettingsAsDefault());
            Reopen(szPrinter);
            auto after = getAll();
            // An answer that has gone missing shows as an empty one, and so as a difference.
            for (const auto& [name, answer] : before) EXPECT_EQ(after[name], answer) << name;
        }
    }
}

class DriverControlExports : public DriverTest {};

TEST_F(DriverControlExports, ServeProgramsUpToTheirVersion) {
    const auto pfnOpen = Export<decltype(&OpenDriverControl)>("OpenDriverControl");
    // 124 is accepted and 125 gets null, so a program that asks for more than the driver offers
    // learns it on opening.
    EXPECT_FALSE(pfnOpen(COLOUR, 125));
    CDriverControl* const pControl = pfnOpen(COLOUR, 124);
    ASSERT_TRUE(pControl);
    DWORD dwCopies = 3;
    EXPECT_EQ(Export<decltype(&SetOption)>("SetOption")(pControl, 3, &dwCopies), 1U);
    EXPECT_EQ(Export<decltype(&DestroyDriverControl)>("DestroyDriverControl")(pControl), 1U);
    // Null is answered and not followed: destroying gives 0, the other two give OPTERR_NO_OBJECT.
    EXPECT_EQ(Export<decltype(&DestroyDriverControl)>("DestroyDriverControl")(nullptr), 0U);
    EXPECT_EQ(Export<decltype(&GetDriverLastError)>("GetDriverLastError")(nullptr), DWORD{OPTERR_NO_OBJECT});
    EXPECT_EQ(Export<decltype(&SaveSettingsAsDefault)>("SaveSettingsAsDefault")(nullptr), DWORD{OPTERR_NO_OBJECT});
}

}   // namespace
