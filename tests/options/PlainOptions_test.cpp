/*
 * Tries the options for colour and quality, output bins, stored jobs and boxes, and watermarks.
 * Simple numbers go through ExpectAll, which takes a table of good and bad values; the others have
 * tests of their own, some of which look at the printer's stored values or at the DEVMODE. Two
 * tests make a write of printer data fail, to see that values which belong together change
 * together or not at all. Where the DEVMODE is looked at, the control is put on printer data
 * opened in the test and released before that data goes.
 */
#include "api/ModelIds.h"
#include "tabprint/settings/CWMSettings.h"
#include "tests/options/OptionTest.h"

namespace {

constexpr DWORD SILENT = 1000;   // as OptionTest answers it

struct Case {
    DWORD dwID;
    std::vector<DWORD> good, bad;
    DWORD dwRefusal = SILENT;
};

class PlainOptions : public OptionTest {
protected:
    // For a good value Set may answer 0, 1, 1000 or 1001, since all of these leave 0 or 1 after
    // the division; whether it took is shown by Get. The bad values must answer dwRefusal and
    // leave the last good one.
    void ExpectAll(const std::vector<Case>& cases) {
        for (const Case& each : cases) {
            for (const DWORD dwValue : each.good) {
                EXPECT_LE(Set(each.dwID, dwValue) % SILENT, 1U) << each.dwID << "=" << dwValue;
                EXPECT_EQ(Get(each.dwID), dwValue) << each.dwID;
            }
            const std::optional<DWORD> before = Get(each.dwID);
            for (const DWORD dwValue : each.bad) EXPECT_EQ(Set(each.dwID, dwValue), each.dwRefusal) << each.dwID << "=" << dwValue;
            EXPECT_EQ(Get(each.dwID), before) << each.dwID;
        }
    }
};

TEST_F(PlainOptions, OfTheColourPrinterAreReadBack) {
    ExpectAll({
        {42, {1, 2, 3}, {0, 4}},
        {44, {0, 1, 2, 3}, {17, 0xFFFFFFFF}},
        {52, {1, 3, 0}, {4}},
        {54, {1, 4, 0}, {}},
        {55, {1, 3, 0}, {}},
        {56, {1, 0}, {}},
        {57, {1, 0}, {}},
        {66, {0}, {3}, OPTERR_VALUE},
        {70, {1, 2, 3, 4, 0}, {5}, OPTERR_ARGUMENT},
        {81, {2, 1}, {0, 3}, OPTERR_VALUE},
        {82, {1, 0}, {}},
        {84, {0, 1}, {2}, OPTERR_VALUE},
        {130, {1, 0}, {}},
        {131, {1, 0}, {}},
    });
    EXPECT_EQ(Set(45, 1), SILENT);   // screens are a matter of the others
}

TEST_F(PlainOptions, OfTheOtherPrinterAreReadBack) {
    Reopen(MONO);
    EXPECT_EQ(Set(50, COLOR_MODE_OPTION{0, 0}), OPTERR_MODEL);
    EXPECT_EQ(Set(52, 1), SILENT);
    EXPECT_EQ(Set(41, GRAYSCALE_OPTION{-100, 100}), 0U);
    // One below the range; the brightness read next is still the -100 from before.
    EXPECT_EQ(Set(41, GRAYSCALE_OPTION{-101, 0}), SILENT);
    EXPECT_EQ(Get<GRAYSCALE_OPTION>(41)->lBrightness, -100);
    EXPECT_EQ(Set(46, SCREEN_OPTION{999.9F, 1, 1800, 2}), 0U);
    EXPECT_EQ(Set(46, SCREEN_OPTION{1.9F, 1, 0, 2}), SILENT);
    EXPECT_EQ(Set(46, SCREEN_OPTION{std::numeric_limits<float>::quiet_NaN(), 1, 0, 2}), SILENT);
}

TEST_F(PlainOptions, QualitiesAreTheModelsOrOnesOwn) {
    DWORD dwOffered = 0;
    for (const DWORD dwMode : {0, 1, 2}) {
        const DWORD dwCode = Set(40, PRINT_QUALITY_OPTION{dwMode, 0, 0, 0});
        // Which of the three modes exist depends on the printer, so one that isn't offered is
        // passed over; at least one must be.
        if (dwCode == OPTERR_NOT_AVAILABLE) continue;
        ++dwOffered;
        EXPECT_EQ(dwCode, 0U);
        EXPECT_EQ(Get<PRINT_QUALITY_OPTION>(40)->dwMode, dwMode);
    }
    EXPECT_GT(dwOffered, 0U);
    EXPECT_EQ(Set(40, PRINT_QUALITY_OPTION{4, 0, 0, 0}), OPTERR_NOT_AVAILABLE);
    const auto before = Get<PRINT_QUALITY_OPTION>(40);
    // Mode 3 goes by its other fields, and these two calls each have one that is refused: the 6 at
    // the end and the resolution code 4. Both must leave the former mode.
    EXPECT_EQ(Set(40, PRINT_QUALITY_OPTION{3, 2, 1, 6}), SILENT);
    EXPECT_EQ(Set(40, PRINT_QUALITY_OPTION{3, 4, 1, 0}), SILENT);
    EXPECT_EQ(Get<PRINT_QUALITY_OPTION>(40)->dwMode, before->dwMode);
    EXPECT_EQ(Set(40, PRINT_QUALITY_OPTION{3, 2, 1, 0}), 0U);
    const auto custom = Get<PRINT_QUALITY_OPTION>(40);
    EXPECT_EQ(custom->dwMode, 3U);
    EXPECT_EQ(custom->dwResolutionCode, 2U);
    EXPECT_EQ(custom->dwSmoothing, 1U);
}

TEST_F(PlainOptions, QualitiesAreThoseOfTheChosenPrinterLanguage) {
    DWORD dwSet = 0;
    for (const WCHAR* szPrinter : {COLOUR, MONO})
        for (DWORD dwPdl = 0; dwPdl <= PDL_XPS; ++dwPdl) {
            Reopen(szPrinter);
            if (Set(3300, dwPdl) != 0) continue;
            EXPECT_EQ(Get<PDL_RASTER_OPTION>(1005)->dwPdlID, dwPdl);
            for (const DWORD dwMode : {0, 1, 2, 3})
                for (const DWORD dwResolution : {0, 1, 2, 3}) {
                    if (Set(40, PRINT_QUALITY_OPTION{dwMode, dwResolution, 1, 0}) != 0) continue;
                    ++dwSet;
                    const auto quality = Get<PRINT_QUALITY_OPTION>(40);
                    EXPECT_EQ(m_pControl->SaveSettingsAsDefault(), TRUE);
                    Reopen(szPrinter);
                    const auto read = Get<PRINT_QUALITY_OPTION>(40);
                    // Compared with what was read before saving, not with what was asked for,
                    // because a mode may bring a resolution of its own.
                    EXPECT_EQ(std::pair(read->dwMode, read->dwResolutionCode), std::pair(quality->dwMode, quality->dwResolutionCode))
                        << dwPdl << ": " << dwMode << "," << dwResolution;
                }
        }
    // One language on one printer has 4 by 4, or 16 combinations, so more than 20 can't come from
    // a single pair that wasn't passed over.
    EXPECT_GT(dwSet, 20U);
}

TEST_F(PlainOptions, ColoursAreCorrectedInOneWay) {
    EXPECT_EQ(Set(50, COLOR_MODE_OPTION{COLORMODE_FULL, 0}), 0U);
    for (const LONG lCorrection : {0, 1, 2}) {
        // Starts from 2 each time, so anything the former way left behind would show in the value
        // read.
        EXPECT_EQ(Set(51, COLOR_CORRECT_OPTION{2, 1}), 0U);
        EXPECT_EQ(Set(51, COLOR_CORRECT_OPTION{lCorrection, 1}), 0U);
        EXPECT_EQ(Get<COLOR_CORRECT_OPTION>(51)->lCorrection, lCorrection);
    }
    EXPECT_EQ(Set(50, COLOR_MODE_OPTION{COLORMODE_MONOCHROME, 0}), 0U);
    EXPECT_EQ(Set(51, COLOR_CORRECT_OPTION{1, 1}), SILENT);
}

TEST_F(PlainOptions, BinsBringTheirFinishing) {
    DWORD dwInstalled = 0;
    for (DWORD dwIndex = 0; dwIndex < 40; ++dwIndex) {
        // Bins that aren't installed are refused. Of the 40 numbers tried, those that go must also
        // answer option 69.
        if (Set(60, dwIndex) != 0) continue;
        ++dwInstalled;
        EXPECT_EQ(Get(60), dwIndex);
        EXPECT_TRUE(Get(69)) << dwIndex;
    }
    EXPECT_GT(dwInstalled, 0U);
    EXPECT_EQ(Set(60, 0xFFFFFFFF), SILENT);
    const DWORD dwStaple = Set(64, SWITCH_OPTION{1, STAPLE_TOP_LEFT});
    // Whether this bin can staple isn't certain, so the switch read back has to agree with the
    // answer, whichever it was.
    EXPECT_EQ(Get<SWITCH_OPTION>(64)->bOn, dwStaple == 0 ? 1U : 0U);
    Set(60, DWORD{0});   // the printer's default: another one begins without staples
    EXPECT_EQ(Set(63, FINISH_OPTION{1, 1, 1}), 0U);
    EXPECT_EQ(Get<FINISH_OPTION>(63)->lSeparation, 1);
    EXPECT_EQ(Get(66), 2U);
}

TEST_F(PlainOptions, JobNamesFitTheirField) {
    EXPECT_EQ(SetText(83, "Invoice"), OPTERR_CONFLICT);
    // Names are refused with a conflict until 81 is 2.
    Set(81, 2);
    EXPECT_EQ(SetText(83, std::string(80, 'x').c_str()), OPTERR_ARGUMENT);
    // The field has 80 bytes, so 79 characters and the terminator just fit. The shorter name after
    // it must leave none of the x behind.
    EXPECT_EQ(SetText(83, std::string(79, 'x').c_str()), 0U);
    EXPECT_EQ(SetText(83, "Invoice"), 0U);
    char szName[80];
    EXPECT_TRUE(m_pControl->GetOption(83, szName));
    EXPECT_STREQ(szName, "Invoice");
}

TEST_F(PlainOptions, AJobIDThatIsntStoredWholeLeavesTheFormerOne) {
    const JOB_STORAGE_OPTION former = {3, 0, 0, u"s3cret42"}, refused = {3, 0, 0, u"s3cret"};
    // The 1 lets the first write through and fails the second, so the ID is half stored when the
    // error comes.
    const auto failAtSecondValue = [] { host::Fail("SetPrinterDataW", ERROR_INVALID_PARAMETER, 1); };
    failAtSecondValue();
    EXPECT_EQ(Set(80, refused), OPTERR_WRITE);
    // With no former ID the first value has to be taken away again; with one, both values must go
    // back to it.
    EXPECT_TRUE(ReadValue("JobId").empty());
    EXPECT_EQ(Set(80, former), 0U);
    const host::Bytes stored = ReadValue("JobId");
    failAtSecondValue();
    EXPECT_EQ(Set(80, refused), OPTERR_WRITE);
    EXPECT_EQ(ReadValue("JobId"), stored);
    EXPECT_EQ(ReadValue("JobJSId"), stored);
}

TEST_F(PlainOptions, ABoxWhosePasswordIsntStoredLeavesTheFormerOne) {
    EXPECT_EQ(Set(85, CUSTOM_BOX_OPTION{1, 12, "s3cret"}), 0U);
    const host::Bytes stored = ReadValue("CustomBoxNumber");
    ASSERT_FALSE(stored.empty());
    host::Fail("SetPrinterDataW", ERROR_INVALID_PARAMETER, 1);
    // The number 77 must not stay beside the former password, so the 12 has to come back.
    EXPECT_EQ(Set(85, CUSTOM_BOX_OPTION{1, 77, "other"}), OPTERR_WRITE);
    EXPECT_EQ(ReadValue("CustomBoxNumber"), stored);
}

// Who hears that his job waits for him doesn't hurry to the printer.
TEST_F(PlainOptions, JobsThatCantStayOnThePrinterArentToldAsStored) {
    const JOB_STORAGE_OPTION storage = {3, 0, 0, u"s3cret42"};
    const CUSTOM_BOX_OPTION box = {1, 12, "s3cret"};
    constexpr DWORD LOCK_JOB_TAB_OPTION = 3126, LANGUAGE_OPTION = 3300;
    // Runs after each obstacle: both options answer with its code, and not one of the four values
    // may have been written.
    const auto expectRefused = [&](DWORD dwError) {
        EXPECT_EQ(Set(80, storage), dwError);
        EXPECT_EQ(Set(85, box), dwError);
        for (const char* szValueName : {"JobId", "JobJSId", "CustomBoxNumber", "CustomBoxPassword"})
            EXPECT_TRUE(ReadValue(szValueName).empty()) << szValueName;
    };
    EXPECT_EQ(Set(LOCK_JOB_TAB_OPTION, 1), 0U);
    expectRefused(OPTERR_GUI_LOCKED);
    EXPECT_EQ(Set(LOCK_JOB_TAB_OPTION, 0), 0U);
    // Kept to be put back below: that storing then works shows that the refusal came from the
    // language.
    const DWORD dwUsual = *Get(LANGUAGE_OPTION);
    EXPECT_EQ(Set(LANGUAGE_OPTION, DWORD{PDL_PDF}), 0U);
    expectRefused(OPTERR_CONFLICT);
    EXPECT_EQ(Set(80, DWORD{STORAGE_NONE}), 0U);   // needs no more than its number
    EXPECT_EQ(Set(LANGUAGE_OPTION, dwUsual), 0U);
    EXPECT_EQ(Set(80, storage), 0U);
}

TEST_F(PlainOptions, StoredJobsKeepTheirIDScrambled) {
    JOB_STORAGE_OPTION storage = {3, 0, 0, u"s3cret42"};
    EXPECT_EQ(Set(80, storage), 0U);
    EXPECT_FALSE(ReadValue("JobId").empty());
    EXPECT_EQ(ReadValue("JobId"), ReadValue("JobJSId"));
    const auto read = Get<JOB_STORAGE_OPTION>(80);
    EXPECT_EQ(read->dwMode, 3U);
    EXPECT_EQ(StoredText<WCHAR>(&read->wszJobID, 33), u"s3cret42");
    // With bAskCode no ID is kept, and the one stored before must be gone.
    storage.bAskCode = 1;
    EXPECT_EQ(Set(80, storage), 0U);
    EXPECT_TRUE(ReadValue("JobId").empty());
    EXPECT_EQ(Set(80, JOB_STORAGE_OPTION{11, 0, 0, {}}), OPTERR_VALUE);
    EXPECT_EQ(Set(80, JOB_STORAGE_OPTION{4, 0, 0, {}}), 0U);
    EXPECT_EQ(Get<JOB_STORAGE_OPTION>(80)->dwMode, 4U);
    for (const WORD wNoBox : {0, 1001}) EXPECT_EQ(Set(85, CUSTOM_BOX_OPTION{1, wNoBox, "s3cret"}), OPTERR_ARGUMENT) << wNoBox;
    EXPECT_EQ(Set(85, CUSTOM_BOX_OPTION{1, 12, "s3cret"}), 0U);
    // Choosing a box takes over the job storage: the 4 set above has become 10.
    EXPECT_EQ(Get<JOB_STORAGE_OPTION>(80)->dwMode, 10U);
}

TEST_F(PlainOptions, WatermarksKeepTheirNamesWhenTheyAreOff) {
    WATERMARK_OPTION watermark = {3, 2, "Draft", "1-3"};
    EXPECT_EQ(Set(110, watermark), 0U);
    const auto read = Get<WATERMARK_OPTION>(110);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->dwFlags, 3U);
    EXPECT_EQ(read->dwNumber, 2U);
    EXPECT_STREQ(std::string(read->szName).c_str(), "Draft");
    std::memset(watermark.szName, 'x', 40);
    // While the watermark is on, this name is refused; with flags of 0 the same value goes.
    EXPECT_EQ(Set(110, watermark), SILENT);
    watermark.dwFlags = 0;
    EXPECT_EQ(Set(110, watermark), 0U);
    // Only the lowest bit went off: of the former 3, the 2 is left.
    EXPECT_EQ(Get<WATERMARK_OPTION>(110)->dwFlags, 2U);
}

TEST_F(PlainOptions, WatermarksAreFoundByTheirEnglishNamesInOtherLanguages) {
    // 0x0407 is German, so the list has German names, and the English ones must still lead to the
    // same entries.
    host::Settings().userLanguage = host::Settings().userLocale = 0x0407;
    const PrinterData pPrinter = Open();
    m_pControl = CDriverControl::CreateDriverControl(pPrinter->GetPrinterHandle(), pPrinter.get());
    ASSERT_TRUE(m_pControl);
    const struct {
        WATERMARK_OPTION value;
        const WCHAR *szName, *szText;
        LONG lStyle;
    } CASES[] = {{{1, 0, "DRAFT", ""}, u"ENTWURF", u"ENTWURF", FONTSTYLE_BOLD},
                 {{1, 0, "Confidential 2", ""}, u"VERTRAULICH 2", u"VERTRAULICH", FONTSTYLE_ITALIC},
                 {{1, 0, "KOPIE", ""}, u"KOPIE", u"KOPIE", FONTSTYLE_BOLD}};
    for (const auto& [value, szName, szText, lStyle] : CASES) {
        auto* const pFormer = FindBlock<PD_WATERMARK>(pPrinter->GetDevModeW());
        ASSERT_TRUE(pFormer);
        // Wrong on purpose, so that each case shows the option overwriting place and style with
        // those of the entry found.
        pFormer->nOriginX = pFormer->nOriginY = 30;
        pFormer->nFontStyle = FONTSTYLE_BOLD_ITALIC;
        EXPECT_EQ(Set(110, value), 0U) << value.szName;
        const PD_WATERMARK& block = *FindBlock<PD_WATERMARK>(pPrinter->GetDevModeW());
        EXPECT_EQ(STORED_TEXT(block.wszName), szName);
        EXPECT_EQ(STORED_TEXT(block.wszText), szText);
        EXPECT_EQ(block.nFontStyle, lStyle);
        EXPECT_EQ(block.nOriginX, 0);
        EXPECT_EQ(block.nOriginY, 0);
    }
    EXPECT_EQ(Set(110, WATERMARK_OPTION{1, 0, "SECRET", ""}), OPTERR_NO_ITEM);
    m_pControl.reset();
}

TEST_F(PlainOptions, WatermarksLookAsThePrintersListHasThem) {
    const PrinterData pPrinter = Open();
    CWMSettings list(*pPrinter, false);
    ASSERT_TRUE(list.LoadWatermarks());
    // Starts as a copy of DRAFT and is changed in text, size, angle and colour, so a block filled
    // from the wrong entry would show.
    WMARK_RECORD stamp = *list.GetWatermark(u"DRAFT");
    std::memcpy(stamp.wszName, u"Stamp", sizeof u"Stamp");
    std::memcpy(stamp.wszText, u"Received", sizeof u"Received");
    stamp.dwFontSize = 33;
    stamp.lAngle = -12;
    stamp.crColor = 0x0000FF;
    stamp.dwColorNameID = 1872;
    ASSERT_TRUE(list.AddWatermark(stamp, FALSE) && list.SaveWatermarks());

    m_pControl = CDriverControl::CreateDriverControl(pPrinter->GetOwnHandle(), pPrinter.get());
    for (const WCHAR* szName : {u"DRAFT", u"Stamp", u"CONFIDENTIAL 2"}) {
        // The name alone chooses the entry; text, font, colour, size and angle have to come from
        // the list.
        WATERMARK_OPTION value = {1, 0, "", ""};
        StringCchCopyA(value.szName, sizeof value.szName, Utf8FromUtf16(szName).c_str());
        EXPECT_EQ(Set(110, value), 0U);
        const WMARK_RECORD& record = *list.GetWatermark(szName);
        const PD_WATERMARK& block = *FindBlock<PD_WATERMARK>(pPrinter->GetDevModeW());
        EXPECT_EQ(STORED_TEXT(block.wszText), STORED_TEXT(record.wszText));
        EXPECT_EQ(STORED_TEXT(block.szFontName), STORED_TEXT(record.szFaceName));
        EXPECT_EQ(DWORD{block.crTextColor}, DWORD{record.crColor});
        EXPECT_EQ(block.nFontSize, static_cast<SHORT>(record.dwFontSize));
        EXPECT_EQ(block.nAngle, record.lAngle);
    }
    const std::vector<BYTE> before = CopyDevMode(pPrinter->GetDevModeW());
    for (const char* szUnknown : {"Nowhere", ""}) {
        WATERMARK_OPTION value = {1, 1, "", ""};
        StringCchCopyA(value.szName, sizeof value.szName, szUnknown);
        // An unknown name and an empty one both find nothing, and the DEVMODE must stay the same
        // byte for byte.
        EXPECT_EQ(Set(110, value), OPTERR_NO_ITEM);
        EXPECT_EQ(CopyDevMode(pPrinter->GetDevModeW()), before);
    }
    m_pControl.reset();
}

}   // namespace
