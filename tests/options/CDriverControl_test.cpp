#include "options/CDriverControl.h"
#include "api/Exports.h"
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
    EXPECT_FALSE(CDriverControl::Create(nullptr));
    EXPECT_FALSE(CDriverControl::Open(u"No Printer"));
}

TEST_F(DriverControl, PasswordsLockSettingsUntilTheyAreGivenAgain) {
    EXPECT_EQ(SetText(3105, "s3cret"), 0U);
    EXPECT_TRUE(m_pControl->GetOption(3105, const_cast<char*>("s3cret")));
    EXPECT_FALSE(m_pControl->GetOption(3105, const_cast<char*>("S3CRET")));
    EXPECT_EQ(Set(3123, 1), OPTERR_ADMIN_LOCKED);
    EXPECT_TRUE(ReadValue("Password").empty());
    SaveAndReopen();
    EXPECT_FALSE(ReadValue("Password").empty());
    EXPECT_EQ(Set(3123, 1), OPTERR_ADMIN_LOCKED);
    EXPECT_FALSE(m_pControl->SetOption(3131, const_cast<char*>("wrong")));
    EXPECT_TRUE(m_pControl->SetOption(3131, const_cast<char*>("s3cret")));
    EXPECT_EQ(Set(3123, 1), 0U);
    EXPECT_EQ(Set(22, 2), OPTERR_GUI_LOCKED);
    EXPECT_EQ(Get(3107), DWORD{LOCK_DUPLEX});
    EXPECT_EQ(SetText(3105, "s3cret"), 0U);
    Reopen();
    EXPECT_EQ(Set(3123, 0), OPTERR_ADMIN_LOCKED);   // the removal wasn't saved
}

TEST_F(DriverControl, UsersWithoutRightsChangeTheirJobOnly) {
    BecomeClient();
    Reopen();
    EXPECT_EQ(Set(3, 2), 0U);
    EXPECT_EQ(Set(3123, 1), OPTERR_NO_RIGHT);
    EXPECT_EQ(SetText(3105, "s3cret"), OPTERR_NO_RIGHT);
}

TEST_F(DriverControl, KeepsItsSettingsWhenTheStoredOnesAreDamaged) {
    Set(3, 5);
    EXPECT_EQ(m_pControl->SaveToFactoryDefaultDevmode(), TRUE);
    const host::Bytes stored = ReadValue("QZP_0000_Default DevMode");
    Set(3, 6);
    for (const SIZE_T cbStored : {SIZE_T{1}, SIZE_T{219}, SIZE_T{300}, stored.size() - 1}) {
        WriteValue("QZP_0000_Default DevMode", {stored.begin(), stored.begin() + static_cast<std::ptrdiff_t>(cbStored)});
        EXPECT_EQ(m_pControl->LoadFactoryDefaultDevmode(), TRUE);
        EXPECT_EQ(Get(3), 6U) << cbStored;
    }
    WriteValue("QZP_0000_Default DevMode", stored);
    m_pControl->LoadFactoryDefaultDevmode();
    EXPECT_EQ(Get(3), 5U);
}

class DriverControlExports : public DriverTest {};

TEST_F(DriverControlExports, ServeProgramsUpToTheirVersion) {
    const auto pfnOpen = Export<decltype(&OpenDriverControl)>("OpenDriverControl");
    EXPECT_FALSE(pfnOpen(COLOUR, 125));
    CDriverControl* const pControl = pfnOpen(COLOUR, 124);
    ASSERT_TRUE(pControl);
    DWORD dwCopies = 3;
    EXPECT_EQ(Export<decltype(&SetOption)>("SetOption")(pControl, 3, &dwCopies), 1U);
    EXPECT_EQ(Export<decltype(&DestroyDriverControl)>("DestroyDriverControl")(pControl), 1U);
    EXPECT_EQ(Export<decltype(&DestroyDriverControl)>("DestroyDriverControl")(nullptr), 0U);
    EXPECT_EQ(Export<decltype(&GetDriverLastError)>("GetDriverLastError")(nullptr), DWORD{OPTERR_NO_OBJECT});
    EXPECT_EQ(Export<decltype(&SaveSettingsAsDefault)>("SaveSettingsAsDefault")(nullptr), DWORD{OPTERR_NO_OBJECT});
}

}   // namespace
