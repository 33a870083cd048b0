/*
 * Tests how CWMSettings loads, merges and stores watermarks. Shared ones lie in two printer
 * values, a count and the records in a row; a user's own are kept apart from them. LoadWatermarks
 * brings both into one list and adapts angle, face and colour to the printer at hand;
 * AddWatermark, UpdateWatermark and DeleteWatermark change that list, and SaveWatermarks writes it
 * back. Typically a test stores raw records, loads, changes and saves them, and then compares the
 * raw value again.
 */
#include "tabprint/settings/CWMSettings.h"
#include "api/ModelIds.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class Watermarks : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        for (const WCHAR* szFace : {u"Arial", u"Sans"}) host::AddFont({.face = szFace, .file = ""});
        m_pPrinter = Open();
        m_pPrinter->GetDevModeW()->dmPaperSize = DMPAPER_A4;
    }
    void TearDown() override {
        m_pPrinter.reset();
        PrinterTest::TearDown();
    }

    static WMARK_RECORD MakeRecord(std::u16string_view name, DWORD crColor = 0xC8C8C8, WORD wColorName = 1871,
                                   const char* szFace = "Sans") {
        WMARK_RECORD record = {};
        // Neither text gets a terminator of its own; the zeroed record supplies it, so they must
        // be shorter than their fields.
        std::memcpy(&record.wszName, name.data(), name.size() * sizeof(WCHAR));
        std::copy_n(szFace, strlen(szFace), record.szFaceName);
        record.crColor = crColor;
        record.dwColorNameID = wColorName;
        return record;
    }
    static host::Bytes Join(const std::vector<WMARK_RECORD>& records) {
        const BYTE* const pRecords = reinterpret_cast<const BYTE*>(records.data());
        return {pRecords, pRecords + records.size() * sizeof(WMARK_RECORD)};
    }
    // The count is given apart from the records so that a test can store one that doesn't fit
    // them.
    static void Store(const std::vector<WMARK_RECORD>& records, BYTE nCount) {
        WriteValue("ZqWMarkCount", {nCount, 0, 0, 0}, REG_DWORD);
        WriteValue("ZqWMarkData", Join(records));
    }

    PrinterData m_pPrinter;
};

TEST_F(Watermarks, ArePredefinedWhenThePrinterHasNone) {
    CWMSettings settings(*m_pPrinter, false);
    ASSERT_TRUE(settings.LoadWatermarks());
    ASSERT_EQ(settings.GetWatermarkList().size(), 4u);
    // Loading alone stores the four predefined ones, with no call of SaveWatermarks.
    EXPECT_EQ(ReadValue("ZqWMarkData").size(), 4 * sizeof(WMARK_RECORD));
    EXPECT_EQ(ReadValue("ZqWMarkCount"), (host::Bytes{4, 0, 0, 0}));
    EXPECT_EQ(ReadValue("ZqPredefWMarkReverse"), (host::Bytes{1, 0, 0, 0}));
    const WMARK_RECORD* const pDraft = settings.GetWatermark(u"draft");   // whatever the case
    ASSERT_TRUE(pDraft);
    EXPECT_EQ(pDraft->lAngle, 55);
    EXPECT_EQ(pDraft->dwFontSize, 150u);
    EXPECT_STREQ(pDraft->szFaceName, "Arial");
    EXPECT_TRUE(settings.FindWatermark(u"CONFIDENTIAL 2"));
    EXPECT_FALSE(settings.FindWatermark(u"") || settings.GetWatermarkAt(4) || settings.DeleteWatermarkAt(4));
}

TEST_F(Watermarks, SuitTheUserButStayAsTheyAreForOthers) {
    WMARK_RECORD turned = MakeRecord(u"Red", 0x0000FF, 1872, "Nowhere");
    // "Red" has a face that isn't installed and an angle to be taken from the paper, so loading
    // has to replace both.
    turned.bAngleFromPaper = 1;
    const std::vector<WMARK_RECORD> shared = {turned, MakeRecord(u"Grey", 0x808080, 1904)};
    Store(shared, 200);   // more than there are
    m_pPrinter->GetDevModeW()->dmOrientation = DMORIENT_LANDSCAPE;
    CWMSettings settings(*m_pPrinter, false);
    ASSERT_TRUE(settings.LoadWatermarks());
    ASSERT_EQ(settings.GetWatermarkList().size(), 2u);
    // A4 is 210 by 297 mm, and the angle follows its diagonal: atan(210 / 297) is about 35 degrees
    // in landscape, where portrait gives atan(297 / 210), about 55.
    EXPECT_EQ(settings.GetWatermark(u"Red")->lAngle, 35);
    EXPECT_STREQ(settings.GetWatermark(u"Red")->szFaceName, "Arial");
    EXPECT_EQ(settings.GetWatermark(u"Red")->crColor, 0x0000FFu);
    EXPECT_EQ(settings.GetWatermark(u"Grey")->crColor, 0xC8C8C8u);   // colour output
    EXPECT_TRUE(settings.SaveWatermarks());
    // The adapted angle, face and colour must not reach the stored value: untouched records go
    // back byte for byte, for users whose paper, fonts or colours differ.
    EXPECT_EQ(ReadValue("ZqWMarkData"), Join(shared));
    const WMARK_RECORD added = MakeRecord(u"New");
    ASSERT_TRUE(settings.AddWatermark(added, FALSE));
    EXPECT_TRUE(settings.SaveWatermarks());
    EXPECT_EQ(ReadValue("ZqWMarkData"), Join({shared[0], shared[1], added}));

    m_pPrinter->GetMainPrivateData()->Color.nColorMode = COLORMODE_MONOCHROME;
    ASSERT_TRUE(settings.LoadWatermarks());
    for (const WCHAR* szName : {u"Red", u"New"}) {
        // In monochrome Red and New turn to one dark grey with its own name id, while Grey,
        // adapted for colour output above, now keeps its stored 0x808080.
        EXPECT_EQ(settings.GetWatermark(szName)->crColor, 0x4D4D4Du);
        EXPECT_EQ(settings.GetWatermark(szName)->dwColorNameID, 1906u);
    }
    EXPECT_EQ(settings.GetWatermark(u"Grey")->crColor, 0x808080u);
}

TEST_F(Watermarks, OfFormerDriversMayBeShorterOrLonger) {
    const std::vector<WMARK_RECORD> records = {MakeRecord(u"First"), MakeRecord(u"Second"), MakeRecord(u"Third")};
    for (const SIZE_T cbRecord : {offsetof(WMARK_RECORD, bBitmap), sizeof(WMARK_RECORD) + 12}) {
        host::Bytes data;
        for (const WMARK_RECORD& record : records) {
            host::Bytes stored = Join({record});
            // Cuts the record before bBitmap or pads it with 12 zero bytes, as a driver with
            // another record size would have stored it.
            stored.resize(cbRecord);
            data.insert(data.end(), stored.begin(), stored.end());
        }
        WriteValue("ZqWMarkCount", {3, 0, 0, 0}, REG_DWORD);
        WriteValue("ZqWMarkData", data);
        CWMSettings settings(*m_pPrinter, false);
        ASSERT_TRUE(settings.LoadWatermarks());
        ASSERT_EQ(settings.GetWatermarkList().size(), records.size());
        EXPECT_TRUE(settings.FindWatermark(u"Second") && settings.FindWatermark(u"Third")) << cbRecord;
        settings.AddWatermark(MakeRecord(u"New"), FALSE);
        EXPECT_TRUE(settings.SaveWatermarks());
        // Saving writes the records in today's length, so those cut or padded before are whole
        // again.
        EXPECT_EQ(ReadValue("ZqWMarkData"), Join({records[0], records[1], records[2], MakeRecord(u"New")}));

        WriteValue("ZqWMarkCount", {BYTE(data.size()), BYTE(data.size() >> 8), 0, 0}, REG_DWORD);   // one for each byte
        WriteValue("ZqWMarkData", data);
        ASSERT_TRUE(settings.LoadWatermarks());
        // A count equal to the number of bytes would mean records of one byte; whatever is made of
        // it, no more than the three real ones may come out.
        EXPECT_LE(settings.GetWatermarkList().size(), records.size());
    }
    Store(records, 6);   // today's, with a number for which they are half as long
    CWMSettings settings(*m_pPrinter, false);
    ASSERT_TRUE(settings.LoadWatermarks());
    EXPECT_EQ(settings.GetWatermarkList().size(), records.size());
}

TEST_F(Watermarks, OfTheUserStandBesideTheSharedOnes) {
    Store({MakeRecord(u"Shared")}, 1);
    CWMSettings settings(*m_pPrinter, false);
    ASSERT_TRUE(settings.LoadWatermarks());
    for (const WCHAR* szName : {u"Mine", u"SHARED"}) settings.AddWatermark(MakeRecord(szName, 0, 1870, "Own face"), TRUE);
    // FALSE aims at the shared record; the user's "SHARED", which has the same name but for case,
    // is left alone.
    EXPECT_TRUE(settings.UpdateWatermark(u"shared", MakeRecord(u"Changed"), FALSE));
    EXPECT_FALSE(settings.UpdateWatermark(u"other", MakeRecord(u"Changed"), FALSE));
    EXPECT_TRUE(settings.SaveWatermarks());   // both lists
    EXPECT_EQ(ReadValue("ZqWMarkData"), Join({MakeRecord(u"Changed")}));
    Store({MakeRecord(u"Shared")}, 1);
    ASSERT_TRUE(settings.LoadWatermarks());
    EXPECT_EQ(settings.GetWatermarkList().size(), 2u);   // a shared one hides the user's of that name
    EXPECT_TRUE(settings.IsUserWatermark(u"mine"));
    EXPECT_FALSE(settings.IsUserWatermark(u"shared"));
    EXPECT_STREQ(settings.GetWatermark(u"Mine")->szFaceName, "Own face");
    EXPECT_TRUE(settings.DeleteWatermark(u"MINE") && settings.SaveWatermarks() && settings.LoadWatermarks());
    EXPECT_EQ(settings.GetWatermarkList().size(), 1u);
    // Only the shared record goes here. The user's "SHARED" behind it stays stored and shows up as
    // soon as no shared one has its name.
    EXPECT_TRUE(settings.DeleteWatermark(u"Shared") && settings.SaveWatermarks());
    Store({MakeRecord(u"Other")}, 1);
    EXPECT_TRUE(settings.LoadWatermarks() && settings.IsUserWatermark(u"shared"));   // it wasn't lost
    settings.RemoveAll();
    EXPECT_FALSE(settings.AddWatermark(MakeRecord(u"Late"), TRUE));
}

TEST_F(Watermarks, ThatCannotBeStoredAreReported) {
    Store({MakeRecord(u"Shared")}, 1);
    CWMSettings settings(*m_pPrinter, false);
    ASSERT_TRUE(settings.LoadWatermarks());
    settings.AddWatermark(MakeRecord(u"New"), FALSE);
    // Both ways of writing are blocked, so that neither can stand in for the other.
    for (const char* szWrite : {"SetPrinterDataW", "RegSetValueExW"}) host::Fail(szWrite, ERROR_ACCESS_DENIED, 0, 100);
    EXPECT_FALSE(settings.SaveWatermarks());
    for (const char* szWrite : {"SetPrinterDataW", "RegSetValueExW"}) host::Fail(szWrite, 0, 0, 0);
    EXPECT_EQ(ReadValue("ZqWMarkData"), Join({MakeRecord(u"Shared")}));
    // The failed save leaves the added watermark pending, so saving again stores it without
    // another AddWatermark: the count becomes 2.
    EXPECT_TRUE(settings.SaveWatermarks());
    EXPECT_EQ(ReadValue("ZqWMarkCount")[0], 2);
}

// The predefined ones, which nobody has stored yet, are no change of his.
TEST_F(Watermarks, OfAUserWithoutRightsAreStored) {
    BecomeClient();
    // m_pPrinter was opened before the rights were taken away, so this test needs a printer opened
    // after that.
    const PrinterData pPrinter = Open();
    CWMSettings settings(*pPrinter, false);
    ASSERT_TRUE(settings.LoadWatermarks());
    EXPECT_TRUE(settings.AddWatermark(MakeRecord(u"Mine"), TRUE));
    // Only the user's list has changed, and storing that needs no rights on the printer. The
    // shared one added below does, so that save fails.
    EXPECT_TRUE(settings.SaveWatermarks());
    EXPECT_TRUE(settings.LoadWatermarks() && settings.IsUserWatermark(u"Mine"));
    EXPECT_TRUE(settings.AddWatermark(MakeRecord(u"Everybody's"), FALSE));
    EXPECT_FALSE(settings.SaveWatermarks());
}

}   // namespace
