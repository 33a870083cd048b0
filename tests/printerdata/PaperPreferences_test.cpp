/*
 * Drives the stored paper lists through a new manager for each Load, so that what is compared has
 * been read back. HasPrintAndPageSizePreferences is called for its effect as much as for its
 * answer: it puts the model's papers where a list is missing or damaged. Failures set with
 * host::Fail are cleared before the lists are loaded.
 */
#include "printerdata/PaperPreferences.h"
#include "plugin/CPrintAndPagePreferenceManager.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

using Papers = std::vector<WORD>;
constexpr DWORD KINDS[] = {PREFERENCE_PAGE_SIZE, PREFERENCE_PRINT_SIZE};

class PaperPreferences : public PrinterTest {
protected:
    static Papers Load(CPrinterData* pPrinterData, DWORD dwKind) {
        Papers papers;
        for (const PAGE_PREF_ENTRY& entry : CPrintAndPagePreferenceManager(pPrinterData).LoadPreferences(dwKind))
            papers.push_back(entry.wPaperID);
        return papers;
    }
};

TEST_F(PaperPreferences, BeginWithTheModelsPapersAndReplaceWhatIsDamaged) {
    const Papers modelPapers = {1, 5, 6, 7, 9, 11, 257, 13, 20, 27, 28};
    const PrinterData pPrinterData = Open(MONO);
    EXPECT_TRUE(HasPrintAndPageSizePreferences(pPrinterData.get()));
    for (const DWORD dwKind : KINDS) EXPECT_EQ(Load(pPrinterData.get(), dwKind), modelPapers);

    // Thirteen bytes don't make a list, so it loads as empty until the next call writes the
    // model's eleven papers over it.
    pPrinterData->SetUserReg("PrintSizePreference", "thirteen byte", REG_BINARY, 13);
    EXPECT_EQ(Load(pPrinterData.get(), PREFERENCE_PRINT_SIZE), Papers());
    EXPECT_TRUE(HasPrintAndPageSizePreferences(pPrinterData.get()));
    EXPECT_EQ(Load(pPrinterData.get(), PREFERENCE_PRINT_SIZE), modelPapers);
    EXPECT_FALSE(HasPrintAndPageSizePreferences(nullptr));
}

TEST_F(PaperPreferences, AreNothingThatAUserMustStore) {
    const PrinterData pPrinterData = Open(MONO);
    // Comes before the refusal, so that keys it creates itself aren't caught by it.
    pPrinterData->GetDevModeW();
    host::Fail("RegCreateKeyExW", ERROR_ACCESS_DENIED, 0, 1000);
    EXPECT_TRUE(HasPrintAndPageSizePreferences(pPrinterData.get()));
    host::Fail("RegCreateKeyExW", 0, 0, 0);
    for (const DWORD dwKind : KINDS) EXPECT_EQ(Load(pPrinterData.get(), dwKind), Papers());
}

// Whichever of them can't be read for once.
TEST_F(PaperPreferences, OfAUserStayWhenTheDefaultsAreCreated) {
    const PrinterData pPrinterData = Open(MONO);
    const PAGE_PREF_ENTRY own[] = {{9, 3}, {5, 1}};
    for (const char* szValueName : {"PageSizePreference", "PrintSizePreference"})
        pPrinterData->SetUserReg(szValueName, own, REG_BINARY, sizeof own);
    // Three kinds of failure at ten starting points make 30 rounds; nRead 3 lets three calls
    // through and refuses the next one or two. The lists are stored once, so one overwritten by
    // defaults stays wrong in later rounds.
    for (const auto& [szRead, nRefused] : {std::pair("RegQueryValueExW", 1), {"RegOpenKeyExW", 1}, {"RegOpenKeyExW", 2}})
        for (int nRead = 0; nRead < 10; ++nRead) {
            host::Fail(szRead, ERROR_NOT_ENOUGH_MEMORY, nRead, nRefused);
            HasPrintAndPageSizePreferences(pPrinterData.get());
            host::Fail(szRead, 0, 0, 0);
            for (const DWORD dwKind : KINDS)
                EXPECT_EQ(Load(pPrinterData.get(), dwKind), (Papers{9, 5})) << szRead << " after " << nRead << ", " << nRefused;
        }
}

TEST_F(PaperPreferences, AStoredListKeepsItsLength) {
    const PrinterData pPrinterData = Open(MONO);
    const CPrintAndPagePreferenceManager manager(pPrinterData.get());
    const PAGE_PREF_ENTRY stored[] = {{1, 0}, {5, 0}}, longer[] = {{9, 3}, {8, 2}, {7, 1}};
    EXPECT_TRUE(manager.SavePreferences(longer, PREFERENCE_PAGE_SIZE));
    EXPECT_EQ(Load(pPrinterData.get(), PREFERENCE_PAGE_SIZE), Papers()) << "none was stored";
    pPrinterData->SetUserReg("PageSizePreference", stored, REG_BINARY, sizeof stored);
    // Two entries are stored, so papers 9 and 8 take their places and 7 is dropped.
    EXPECT_TRUE(manager.SavePreferences(longer, PREFERENCE_PAGE_SIZE));
    EXPECT_EQ(Load(pPrinterData.get(), PREFERENCE_PAGE_SIZE), (Papers{9, 8}));
    EXPECT_FALSE(manager.SavePreferences({longer, 1}, PREFERENCE_PAGE_SIZE)) << "too few to replace it";
    EXPECT_FALSE(manager.SavePreferences(longer, 3));
}

}   // namespace
