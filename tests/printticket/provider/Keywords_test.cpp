/*
 * Checks the tables that translate between the driver's ids and the names in tickets, and the rows
 * that move a single feature or parameter into or out of a device mode. The table tests only look
 * things up, from ids, languages and model flags to names and back. The row tests build a device
 * mode in memory, wrap it in Settings, find a row by its name, then set a value and read it again.
 * A row answers S_OK when it took or gave something and S_FALSE when it left things as they were.
 */
#include "printticket/provider/Keywords.h"
#include <gtest/gtest.h>
#include <set>
#include <vector>

namespace {

constexpr LANGID ENGLISH_US = 0x0409, GERMAN = 0x0407;

// Shortens a name for comparison. Whatever is not in the public namespace becomes "priv:", so this
// cannot tell the driver's own namespace from a third one.
std::string Text(const XmlName& name) {
    return (std::u16string_view(name.szUri) == PSK_URI ? "psk:" : "priv:") + Utf8FromUtf16(name.szLocal);
}

// Cassettes 2 to 5 have ids for two kinds of feeders, and the spellings of a few bins changed: those may come back as another
// id or name, but never as another thing.
TEST(KeywordsTest, WhatIsWrittenIsReadBack) {
    const std::set<LONG> otherIds = {1, 15, 267, 268, 269, 270, 271};
    for (const auto& keywords : {MEDIA_SIZE_KEYWORDS, MEDIA_TYPE_KEYWORDS, INPUT_BIN_KEYWORDS})
        for (const TicketKeyword& keyword : keywords) {
            // An id may have several names. FindByValue picks the one that would be written, and
            // that name has to lead back to an entry.
            const TicketKeyword* pRead = FindByName(keywords, FindByValue(keywords, keyword.lValue)->name);
            ASSERT_TRUE(pRead);
            // The exception holds for input bins only. The same numbers, such as 1, also occur as
            // ids in other tables, where they must come back exactly.
            if (keywords.data() == INPUT_BIN_KEYWORDS.data() && otherIds.contains(keyword.lValue)) continue;
            EXPECT_EQ(pRead->lValue, keyword.lValue);
        }
    std::set<std::u16string_view> binNames;
    for (const OutputBinKeyword& keyword : OUTPUT_BIN_KEYWORDS) {
        // A name used for two bins could not be read back, so a second insertion of it fails.
        EXPECT_TRUE(binNames.insert(keyword.szName).second) << Utf8FromUtf16(keyword.szName);
        EXPECT_EQ(GetOutputBinKeyword(keyword.lBinID, keyword.wMailbox).lBinID, keyword.lBinID);
    }
}

TEST(KeywordsTest, EveryPaperHasAKeyword) {
    const struct {
        LONG lPaperID;
        LANGID wLanguage;
        const char* szKeyword;
    } cases[] = {{9, ENGLISH_US, "psk:ISOA4"},   {4, GERMAN, "priv:Ledger"},
                 {71, GERMAN, "priv:KAKUGATA2"}, {999, ENGLISH_US, "psk:NorthAmericaLetter"},
                 {999, GERMAN, "psk:ISOA4"},     {-1, GERMAN, "psk:ISOA4"}};
    // 999 and -1 are no known papers. The language then decides: Letter for American English, A4
    // for German.
    for (const auto& test : cases) EXPECT_EQ(Text(GetMediaSizeKeyword(test.lPaperID, test.wLanguage)), test.szKeyword);
    // Written with the private prefix, as 71 is above, yet also read with the public one. The
    // reverse does not hold: ISOA4 is not found under the private namespace.
    EXPECT_EQ(FindByName(MEDIA_SIZE_KEYWORDS, Psk(u"KAKUGATA2"))->lValue, 71);
    EXPECT_EQ(FindByName(MEDIA_SIZE_KEYWORDS, Priv(u"ISOA4")), nullptr);
    EXPECT_EQ(FindByName(MEDIA_SIZE_KEYWORDS, {u"urn:other", u"KAKUGATA2"}), nullptr);
}

TEST(KeywordsTest, CustomPapersAreNumbered) {
    // The number is hexadecimal with at least three digits: 10 becomes 00A, while 0x1000 needs
    // four and gets them.
    EXPECT_EQ(GetListKeyword(CUSTOM_PAPER_KEYWORD, 10), u"CustomPaper00A");
    EXPECT_EQ(GetListKeyword(CUSTOM_PAPER_KEYWORD, 0x1000), u"CustomPaper1000");
    EXPECT_EQ(ReadListKeyword(CUSTOM_PAPER_KEYWORD, Priv(u"CustomPaper00A")), 10u);
    EXPECT_FALSE(ReadListKeyword(CUSTOM_PAPER_KEYWORD, Psk(u"CustomPaper00A")));
    // Shorter than the keyword itself, so there is no number to read.
    EXPECT_FALSE(ReadListKeyword(CUSTOM_PAPER_KEYWORD, Priv(u"Custom")));
}

TEST(KeywordsTest, MediaTypesSourcesAndBinsFallBack) {
    MD_BASE model{};
    PRINTER_SETUP setup{};
    EXPECT_EQ(Text(GetMediaTypeKeyword(274, &model, &setup)), "psk:AutoSelect");
    // Null pointers must give the same answer as a model with no flags set.
    EXPECT_EQ(Text(GetMediaTypeKeyword(274, nullptr, nullptr)), "psk:AutoSelect");
    model.Flags6.UnspecifiedMediaType = 1;
    EXPECT_EQ(Text(GetMediaTypeKeyword(274, &model, &setup)), "priv:Unspecified");
    EXPECT_EQ(Text(GetMediaTypeKeyword(1, &model, &setup)), "psk:Plain");

    EXPECT_EQ(Text(GetInputBinKeyword(6, &model)), "psk:AutoSelect");
    EXPECT_EQ(Text(GetInputBinKeyword(261, nullptr)), "priv:SideDeck");
    // The same id 261 was SideDeck just above. With these three values set in the model, it is
    // named Cassette5.
    model.Flags2.ThreeDDataType = 2;
    model.Flags3.ExtGroupIDFlag = 1;
    model.ThreeDDataNumber = 44;
    EXPECT_EQ(Text(GetInputBinKeyword(261, &model)), "priv:Cassette5");

    EXPECT_EQ(std::u16string_view(GetOutputBinKeyword(61, 3).szName), u"DestMailbox2FU4");
    // A mailbox without an entry falls back to the plain name of the same bin and not to the
    // printer's default, which is left for unknown bins such as 5.
    EXPECT_EQ(std::u16string_view(GetOutputBinKeyword(61, 99).szName), u"DestMailbox2FU");
    EXPECT_EQ(GetOutputBinKeyword(61).eClass, BinClass::MailBox);
    EXPECT_EQ(std::u16string_view(GetOutputBinKeyword(5).szName), u"DestPrinterDefault");
}

// A device mode with a whole main block, without a printer.
class TicketRowsTest : public testing::Test {
protected:
    // The vector starts zeroed. The sizes and the header directly behind the public part are what
    // make the main block recognisable, so they are filled in before any Settings is made.
    TicketRowsTest() : m_bytes(DEVMODEW_FULL_SIZE) {
        DEVMODEW* pDevMode = reinterpret_cast<DEVMODEW*>(m_bytes.data());
        pDevMode->dmSize = sizeof(DEVMODEW);
        pDevMode->dmDriverExtra = PD_AREA_SIZE;
        *reinterpret_cast<PD_HEADER*>(pDevMode + 1) = {PD_SIGNATURE, PD_ID_MAIN, 0, PD_VERSION, 0, sizeof(PD_MAIN)};
    }
    // The result points into m_bytes, so the rows write there, and the vector must not be resized
    // while it is in use.
    Settings MakeSettings() { return {nullptr, reinterpret_cast<DEVMODEW*>(m_bytes.data())}; }

    std::vector<BYTE> m_bytes;
};

TEST_F(TicketRowsTest, OrientationCarriesTheTurn) {
    const Settings settings = MakeSettings();
    const TicketRow& orientation = *FindFeatureRow(Psk(u"PageOrientation"));
    for (const WCHAR* szOption : {u"Landscape", u"ReverseLandscape", u"ReversePortrait", u"Portrait"}) {
        XmlName written;
        EXPECT_EQ(SetOptionOf(orientation, settings, Psk(szOption)), S_OK);
        // Both reversed options begin with R, so the first letter tells the expected turn.
        // Portrait follows ReversePortrait, which shows that the flag is cleared again and not
        // only set.
        EXPECT_EQ(settings.pMain->PrintFlags.bRotate180, szOption[0] == u'R');
        EXPECT_EQ(GetOptionOf(orientation, settings, &written), S_OK);
        EXPECT_EQ(Text(written), Text(Psk(szOption)));
    }
    settings.pDevMode->dmOrientation = DMORIENT_LANDSCAPE;
    // The name is right but the namespace is not, so the setting stays. An unknown name in the
    // public namespace is taken after all and becomes Portrait, as shown below.
    EXPECT_EQ(SetOptionOf(orientation, settings, Priv(u"Portrait")), S_FALSE);
    EXPECT_EQ(settings.pDevMode->dmOrientation, DMORIENT_LANDSCAPE);
    EXPECT_EQ(SetOptionOf(orientation, settings, Psk(u"Sideways")), S_OK);
    EXPECT_EQ(settings.pDevMode->dmOrientation, DMORIENT_PORTRAIT);
}

TEST_F(TicketRowsTest, NumbersOutsideTheirRangeAreNotRead) {
    const Settings settings = MakeSettings();
    const TicketRow& scale = *FindParameterRow(Psk(u"PageScalingScale"));
    settings.pDevMode->dmScale = 70;
    // The range is 1 to 500, so 0 and 501 lie just outside it. The others are negative, too large
    // for the field, not a number and empty.
    for (const WCHAR* szText : {u"0", u"501", u"-1", u"1e300", u"nan", u""}) {
        EXPECT_EQ(SetTextOf(scale, settings, szText), S_FALSE) << Utf8FromUtf16(szText);
        EXPECT_EQ(settings.pDevMode->dmScale, 70);
    }
    // Blanks and a percent sign around the number do no harm. The fraction is cut off and not
    // rounded, so 500.9 becomes 500 and stays within the range.
    EXPECT_EQ(SetTextOf(scale, settings, u" 500.9 %"), S_OK);
    EXPECT_EQ(settings.pDevMode->dmScale, 500);
    EXPECT_TRUE(settings.pDevMode->dmFields & DM_SCALE);

    std::u16string text;
    settings.pDevMode->dmFields = 0;
    EXPECT_EQ(GetTextOf(scale, settings, &text), S_FALSE);   // without DM_SCALE there is no scale
    EXPECT_EQ(text, u"");
    settings.pDevMode->dmFields = DM_SCALE;
    EXPECT_EQ(GetTextOf(scale, settings, &text), S_OK);
    EXPECT_EQ(text, u"500");
}

TEST_F(TicketRowsTest, WithoutTheBlockThereIsNothing) {
    // The block's bytes are still there, but the device mode no longer claims them. This has to
    // happen before MakeSettings, so that Settings is made without a private area.
    reinterpret_cast<DEVMODEW*>(m_bytes.data())->dmDriverExtra = 0;
    const Settings settings = MakeSettings();
    const TicketRow& border = *FindFeatureRow(Priv(u"BorderStyle"));
    XmlName option;
    // Reading and writing both answer S_FALSE, so a caller can go through the rows without first
    // asking whether the block exists.
    EXPECT_EQ(GetOptionOf(border, settings, &option), S_FALSE);
    EXPECT_EQ(SetOptionOf(border, settings, Priv(u"Line")), S_FALSE);
    EXPECT_EQ(FindFeatureRow(Psk(u"BorderStyle")), nullptr);
}

}   // namespace
