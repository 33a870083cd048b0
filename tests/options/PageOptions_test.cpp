/*
 * Sets the options for pages, papers, covers, tabs and posters by number and checks the answer,
 * the value read back and what else changes with it. An answer of 0 is a recorded success, SILENT
 * a refusal without a record, and the OPTERR codes are recorded refusals. PageOptions opens its
 * control by the printer's name, so its tests save or open the printer again to see what was
 * stored. JobOptions puts the control on printer data that the fixture holds, and its tests look
 * straight into that DEVMODE. Such a control has to be released before its printer data.
 */
#include <functional>
#include <random>
#include "api/ModelIds.h"
#include "settings/PagesPerSheet.h"
#include "tests/options/OptionTest.h"

namespace {

class PageOptions : public OptionTest {
protected:
    // The good values are set in turn and the last one stays; the bad ones must then leave it
    // alone. For 22 that is 2, 3, 1: after 0 and 4 are refused, Get still answers 1.
    void ExpectEach(DWORD dwID, std::initializer_list<DWORD> good, std::initializer_list<DWORD> bad, DWORD dwRefusal) {
        for (const DWORD dwValue : good) {
            EXPECT_EQ(Set(dwID, dwValue), 0U) << dwID << "=" << dwValue;
            EXPECT_EQ(Get(dwID), dwValue) << dwID;
        }
        const std::optional<DWORD> before = Get(dwID);
        for (const DWORD dwValue : bad) EXPECT_EQ(Set(dwID, dwValue), dwRefusal) << dwID << "=" << dwValue;
        EXPECT_EQ(Get(dwID), before) << dwID;
    }
};

TEST_F(PageOptions, NumbersAreReadBackAndThoseOutsideRefused) {
    ExpectEach(3, {1, 999}, {0, 1000, 0xFFFFFFFF}, OPTERR_VALUE);
    ExpectEach(4, {1, 2}, {0, 3}, SILENT);
    ExpectEach(5, {1, 0}, {}, SILENT);
    ExpectEach(21, {20, 141, 500}, {19, 501}, SILENT);
    ExpectEach(22, {2, 3, 1}, {0, 4}, SILENT);
    ExpectEach(21, {100}, {}, SILENT);
    ExpectEach(26, {1, 2, 3, 0}, {4}, OPTERR_ARGUMENT);
    ExpectEach(23, {1, 2, 0}, {3}, SILENT);
    ExpectEach(7, {MEDIA_TRANSPARENCY, MEDIA_PLAIN}, {9999}, SILENT);
}

TEST_F(PageOptions, AreTheNextProcessesDefaultWhenSaved) {
    Set(3, 7);
    Set(22, DWORD{DMDUP_HORIZONTAL});
    Set(20, NUP_OPTION{4, 1, 5});
    SaveAndReopen();
    EXPECT_EQ(Get(3), 7U);
    EXPECT_EQ(Get(22), DWORD{DMDUP_HORIZONTAL});
    const auto nup = Get<NUP_OPTION>(20);
    ASSERT_TRUE(nup);
    EXPECT_EQ(Set(20, NUP_OPTION{4, 1, 13}), SILENT);   // there is no such order
    EXPECT_EQ(nup->dwPagesPerSheet, 4U);
    EXPECT_EQ(nup->bBorder, 1U);
    EXPECT_EQ(nup->dwPageOrder, 5U);
}

TEST_F(PageOptions, TabTextsHaveTheUsualSizeUntilSomebodySetsOne) {
    // A size of 73 is accepted but kept as 72, while 0 stays 0 and isn't raised to a least size.
    // The first pair gives the others their type.
    for (const auto& [dwSize, dwKept] : {std::pair{0u, 0u}, {12, 12}, {73, 72}, {0, 0}}) {
        auto style = Get<TAB_STYLE_OPTION>(13);
        ASSERT_TRUE(style);
        style->dwPointSize = dwSize;
        EXPECT_EQ(Set(13, *style), 0U);
        EXPECT_EQ(Get<TAB_STYLE_OPTION>(13)->dwPointSize, dwKept);
    }
}

TEST_F(PageOptions, PapersOfAnySizeNeedBothMeasures) {
    EXPECT_EQ(Set(1, PAGE_SIZE_OPTION{PAPER_CUSTOM, 2000, 0}), SILENT);
    // Cut to 16 bits these would be 4464 and 1000 and look like a good paper, so the check has to
    // come before any narrowing.
    EXPECT_EQ(Set(1, PAGE_SIZE_OPTION{PAPER_CUSTOM, 70000, 66536}), SILENT);
    EXPECT_EQ(Set(1, PAGE_SIZE_OPTION{PAPER_STORED_CUSTOM, 0, 0}), SILENT);
    EXPECT_EQ(Set(1, PAGE_SIZE_OPTION{PAPER_CUSTOM, 2000, 1000}), 0U);
    // Only 4 bytes are handed over here, so the measures must not be read for such a paper.
    EXPECT_EQ(Set(1, DWORD{9}), 0U);   // others need no measures
    EXPECT_EQ(Set(1, PAGE_SIZE_OPTION{PAPER_CUSTOM, 2000, 1000}), 0U);
    const auto size = Get<PAGE_SIZE_OPTION>(1);
    ASSERT_TRUE(size);
    EXPECT_EQ(size->lLength, 2000);
    EXPECT_EQ(size->lWidth, 1000);
}

TEST_F(PageOptions, InsertedSheetsNeedPagesInOrderAndGoWithDuplex) {
    PAGE_INSERT_OPTION insert = {1, {3, 3}, 0, MEDIA_PLAIN};
    // Of the lists, 3 3 0 and 3 0 5 are refused and 3 2 5 goes, so the leading 3 isn't one of the
    // pages that must rise.
    EXPECT_EQ(Set(9, insert), SILENT);
    insert.wPages[1] = 0, insert.wPages[2] = 5;
    EXPECT_EQ(Set(9, insert), SILENT);
    insert.wPages[1] = 2;
    EXPECT_EQ(Set(9, insert), 0U);
    EXPECT_EQ(Get<PAGE_INSERT_OPTION>(9)->wPages[2], 5);
    EXPECT_EQ(Set(22, DWORD{DMDUP_VERTICAL}), 0U);
    EXPECT_EQ(Get<PAGE_INSERT_OPTION>(9)->dwFlags, 0U);
}

// Later models have a source of its own for the back cover.
TEST_F(PageOptions, BothCoversComeFromTheSameSource) {
    EXPECT_EQ(Set(8, EXTRA_SHEET_OPTION{3, 1, SOURCE_CASSETTE2}), 0U);
    const auto expectOrigin = [&](WORD wSource, WORD wMediaType) {
        m_pControl->SaveSettingsAsDefault();
        const auto pPrinter = Open();
        ASSERT_TRUE(pPrinter->GetDevModeW());
        const PD_MAIN& main = *pPrinter->GetMainPrivateData();
        EXPECT_EQ(main.CoverSource.bSelected ? main.CoverSource.wId : 0, wSource);
        EXPECT_EQ(main.BackCoverSource.bSelected ? main.BackCoverSource.wId : 0, wSource);
        EXPECT_EQ(main.BackCoverMediaType.bSelected ? main.BackCoverMediaType.wId : 0, wMediaType);
    };
    expectOrigin(SOURCE_CASSETTE2, 0);
    // The second field decides how the third is read: 1 for a source, 0 for a media type. The
    // source chosen before must be gone from both covers.
    EXPECT_EQ(Set(8, EXTRA_SHEET_OPTION{3, 0, MEDIA_PLAIN}), 0U);
    expectOrigin(0, MEDIA_PLAIN);
}

TEST_F(PageOptions, CarbonCopiesAreAsManyAsThereIsRoomFor) {
    CARBON_COPY_OPTION copies = {1, 0, {}};
    EXPECT_EQ(Set(11, copies), 0U);
    copies.dwCount = 0xFFFFFFFF;
    // No entry asked for anything, so the first one is raised to 1. Further down it may be 0,
    // because entry 15 has 7.
    EXPECT_EQ(Get(11, copies)->Entries[0].dwUsed, 1U);   // at least one
    copies.Entries[0].dwUsed = 0;
    copies.Entries[15].dwUsed = 7;
    EXPECT_EQ(Set(11, copies), 0U);
    EXPECT_EQ(Get(11, copies)->Entries[0].dwUsed, 0U);
    EXPECT_EQ(Get(11, copies)->Entries[15].dwUsed, 7U);
    // Asked with a count of 0, the option tells how many entries there are.
    EXPECT_EQ(Get(11, CARBON_COPY_OPTION{})->dwCount, Get(1012));
}

TEST_F(PageOptions, GuttersKeepTheirLimitAndGiveWayToBooklets) {
    const float notANumber = std::numeric_limits<float>::quiet_NaN();
    EXPECT_EQ(Set(24, GUTTER_OPTION{0.80315F, 0, 1}), 0U);
    EXPECT_EQ(Set(24, GUTTER_OPTION{0.8032F, 0, 1}), SILENT);
    // NaN is neither above nor below a limit, so a mere test for being above it would let this
    // through.
    EXPECT_EQ(Set(24, GUTTER_OPTION{notANumber, 0, 1}), SILENT);
    EXPECT_EQ(Set(23, 1), 0U);
    EXPECT_EQ(Get<GUTTER_OPTION>(24)->fGutter, 0);
    EXPECT_EQ(Set(24, GUTTER_OPTION{0.1F, 0, 1}), SILENT);
}

TEST_F(PageOptions, FullBleedNeedsPlainPages) {
    Set(20, NUP_OPTION{2, 0, 0});
    EXPECT_EQ(Set(26, 1), OPTERR_CONFLICT);
    Set(20, NUP_OPTION{1, 0, 0});
    EXPECT_EQ(Set(26, 1), 0U);
    // Two pages on a sheet switch 26 off, and going back to one doesn't switch it on again.
    Set(20, NUP_OPTION{2, 0, 0});
    Set(20, NUP_OPTION{1, 0, 0});
    EXPECT_EQ(Get(26), 0U);
    EXPECT_EQ(Set(25, POSTER_OPTION{2, 2, 3, 0, 0}), 0U);
    EXPECT_EQ(Set(26, 1), OPTERR_CONFLICT);
    EXPECT_EQ(Get(26), 0U);
}

TEST_F(PageOptions, OwnPapersAreAddedByName) {
    // The name is kept without its blanks, which makes the next Card a duplicate. The comma counts
    // as a decimal point: 99,5 is stored as 995 tenths.
    EXPECT_EQ(Set(16, CUSTOM_PAPER_REQUEST{"  Card ", "99,5", "150"}), 0U);
    EXPECT_EQ(Set(16, CUSTOM_PAPER_REQUEST{"Card", "100", "150"}), OPTERR_VALUE);
    EXPECT_EQ(Set(16, CUSTOM_PAPER_REQUEST{"Wall", "9999", "150"}), OPTERR_ARGUMENT);
    EXPECT_EQ(Set(16, CUSTOM_PAPER_REQUEST{"Wall", "nan", "150"}), OPTERR_ARGUMENT);
    const auto pPrinter = Open();
    const std::vector<CUSTOM_PAPER_ENTRY> papers = pPrinter->ReadCustomPapers();
    ASSERT_EQ(papers.size(), 1U);
    EXPECT_STREQ(std::string(papers[0].szName).c_str(), "Card");
    EXPECT_EQ(papers[0].dwWidth, 995U);
    EXPECT_EQ(Set(1, PAGE_SIZE_OPTION{PAPER_STORED_CUSTOM, 0, 0}), 0U);
    EXPECT_EQ(Set(1, PAGE_SIZE_OPTION{PAPER_STORED_CUSTOM + 1, 0, 0}), SILENT);
    // Card and these 19 make 20, and then the list is full.
    for (int n = 1; n < 20; ++n) {
        CUSTOM_PAPER_REQUEST request = {"Card ?", "100", "150"};
        request.szName[5] = static_cast<char>('a' + n);
        EXPECT_EQ(Set(16, request), 0U);
    }
    EXPECT_EQ(Set(16, CUSTOM_PAPER_REQUEST{"One more", "100", "150"}), OPTERR_VALUE);
}

TEST_F(PageOptions, PapersOfAnAdministratorAreNeverHisOwn) {
    host::Fail("SetPrinterDataW", ERROR_DISK_FULL, 0, 100);
    EXPECT_EQ(Set(16, CUSTOM_PAPER_REQUEST{"Card", "100", "150"}), OPTERR_VALUE);
    host::Fail("SetPrinterDataW", 0, 0, 0);
    // A failed write to the printer must not end in the user's own list, where the papers of
    // people without rights go.
    EXPECT_TRUE(Open()->ReadUserValue("ZqCPSCount").IsAbsent());
}

TEST_F(PageOptions, UsersWithoutRightsHaveTheirOwnPapersBesideThePrinters) {
    EXPECT_EQ(Set(16, CUSTOM_PAPER_REQUEST{"Card", "100", "150"}), 0U);
    const host::Bytes ofPrinter = ReadValue("ZqCPSData");
    BecomeClient();
    Reopen();
    for (const char* szName : {"Mine", "Mine, too"}) {
        CUSTOM_PAPER_REQUEST request = {"", "110", "160"};
        std::memcpy(request.szName, szName, strlen(szName));
        EXPECT_EQ(Set(16, request), 0U);
    }
    EXPECT_EQ(Set(16, CUSTOM_PAPER_REQUEST{"Card", "100", "150"}), OPTERR_VALUE);
    EXPECT_TRUE(m_pControl->SaveSettingsAsDefault());   // they are stored
    // One paper of the printer and two of the user make places 0 to 2; 3 is past the end.
    EXPECT_EQ(Set(1, PAGE_SIZE_OPTION{PAPER_STORED_CUSTOM + 2, 0, 0}), 0U);
    EXPECT_EQ(Set(1, PAGE_SIZE_OPTION{PAPER_STORED_CUSTOM + 3, 0, 0}), SILENT);
    // Choosing a paper changed the settings, and without rights those can't become the default;
    // the papers alone could be saved.
    EXPECT_FALSE(m_pControl->SaveSettingsAsDefault());
    EXPECT_EQ(ReadValue("ZqCPSData"), ofPrinter);
    EXPECT_EQ(Open()->ReadCustomPapers().size(), 3U);   // wherever the user prints
}

TEST_F(PageOptions, OwnPapersCanBeAddedBesideUsualSettingsOfAFormerDriver) {
    constexpr DWORD USER_DEFAULT_LEVEL = 9;
    BecomeClient();
    host::Bytes usual = CopyDevMode(Open()->GetDevModeW());
    auto* const pUsual = reinterpret_cast<DEVMODEW*>(usual.data());
    // One below the first current layout makes the user's defaults look as a former driver left
    // them. The copy is stored at level 9, the user's own default, before the control is opened
    // anew.
    FindBlock<PD_MAIN>(pUsual)->Header.wVersion = PD_FIRST_CURRENT_LAYOUT - 1;
    PRINTER_INFO_9W info = {pUsual};
    ASSERT_TRUE(SetPrinterW(Open()->GetPrinterHandle(), USER_DEFAULT_LEVEL, reinterpret_cast<BYTE*>(&info), 0));
    Reopen();
    EXPECT_EQ(Set(16, CUSTOM_PAPER_REQUEST{"Mine", "110", "160"}), 0U);
    EXPECT_EQ(Open()->ReadCustomPapers().size(), 1U);
}

TEST_F(PageOptions, TabsNeedTheJobsOwner) {
    struct PACKED Tabs {
        TAB_INSERT_OPTION head;
        TAB_INSERT_ENTRY tabs[2];
    };
    auto tabs = std::make_unique<Tabs>(Tabs{{2, {}, 2}, {{3, 0, 6, u"First", {}, {}, 0}, {5, 0, 5, u"Second", {}, {}, 0}}});
    EXPECT_EQ(Set(12, *tabs), OPTERR_NOT_READY);
    const auto pPrinter = Open();
    m_pControl = CDriverControl::CreateDriverControl(pPrinter->GetPrinterHandle(), pPrinter.get());
    ASSERT_TRUE(m_pControl);
    EXPECT_EQ(Set(12, *tabs), 0U);
    const auto read = Get(12, Tabs{{0, {}, 2}, {}});
    ASSERT_TRUE(read);
    EXPECT_EQ(read->head.dwKind, 2U);
    EXPECT_EQ(read->tabs[0].dwTabPosition, 0U);   // there are five places
    EXPECT_EQ(read->tabs[1].dwTabPosition, 5U);
    EXPECT_EQ(StoredText<WCHAR>(&read->tabs[1].wszLine1, 281), u"Second");
    // Filled to the last byte, the text has no terminator left and must be refused rather than
    // read past its end.
    std::fill_n(reinterpret_cast<BYTE*>(&tabs->tabs[0]) + offsetof(TAB_INSERT_ENTRY, wszLine1), sizeof TAB_INSERT_ENTRY::wszLine1,
                BYTE{'x'});
    EXPECT_EQ(Set(12, *tabs), OPTERR_ARGUMENT);
    EXPECT_EQ(Get(14, CUSTOM_TABS_OPTION{}), std::nullopt);
    EXPECT_EQ(Set(14, CUSTOM_TABS_OPTION{40, 9, 0, 0, 0, 0}), 0U);
    EXPECT_EQ(Get<CUSTOM_TABS_OPTION>(14)->dwTabsPerBank, 15U);
    // Given in inches and stored times 25.4: 0.5 becomes 12.7. The 9 is limited to 2 inches, hence
    // 50.8.
    EXPECT_EQ(Set(14, CUSTOM_TABS_OPTION{5, 9, 0.5F, 0.1F, 9, 0.25F}), 0U);
    const TabSettings& stored = pPrinter->GetMainPrivateData()->Tab;   // in millimetres, as they are drawn
    EXPECT_FLOAT_EQ(FLOAT{stored.fLeadingMargin}, 12.7F);
    EXPECT_FLOAT_EQ(FLOAT{stored.fTabGap}, 2.54F);
    EXPECT_FLOAT_EQ(FLOAT{stored.fTrailingMargin}, 50.8F);
    EXPECT_FLOAT_EQ(FLOAT{stored.fStripDepth}, 6.35F);
    EXPECT_FLOAT_EQ(FLOAT{Get<CUSTOM_TABS_OPTION>(14)->fStripDepth}, 0.25F);
    // pPrinter ends with this body, before TearDown would release the control made on it.
    m_pControl.reset();
}

class JobOptions : public PageOptions {
protected:
    void SetUp() override {
        PageOptions::SetUp();
        m_pPrinter = Open();
        m_pControl = CDriverControl::CreateDriverControl(m_pPrinter->GetPrinterHandle(), m_pPrinter.get());
        ASSERT_TRUE(m_pControl);
    }
    void TearDown() override {
        // The control was made on the printer data. Without this reset m_pPrinter, a member of the
        // derived class, would be destroyed first.
        m_pControl.reset();
        m_pPrinter.reset();
        PageOptions::TearDown();
    }

    // Each tab has its number of different characters, which can't be packed.
    DWORD SetTabs(const std::vector<SIZE_T>& lengths) {
        // The same seed each time gives the earlier tabs the same texts again when FillWithTabs
        // adds one more.
        std::mt19937 random(7);
        std::vector<BYTE> value(sizeof(TAB_INSERT_OPTION) + lengths.size() * sizeof(TAB_INSERT_ENTRY));
        auto* const pHead = reinterpret_cast<TAB_INSERT_OPTION*>(value.data());
        *pHead = {2, {}, static_cast<DWORD>(lengths.size())};
        auto* pTab = reinterpret_cast<TAB_INSERT_ENTRY*>(pHead + 1);
        for (const SIZE_T cchText : lengths) {
            // The characters run from 0x3400 to 0x93FF, so neither a zero nor half of a surrogate
            // pair comes up.
            host::Text text;
            while (text.size() < cchText) text += static_cast<WCHAR>(0x3400 + random() % 0x6000);
            std::memcpy(&pTab->wszLine1, text.data(), text.size() * sizeof(WCHAR));
            pTab++->dwPage = 1;
        }
        return Run([&] { return m_pControl->SetOption(12, value.data()); });
    }
    // Adds long tabs until one is refused, then short ones into what is left. The refused one is
    // dropped, and the settings still hold those before it, so in the end not even another tab of
    // 60 characters fits.
    void FillWithTabs() {
        std::vector<SIZE_T> lengths;
        for (const SIZE_T cchText : {260, 60}) {
            do lengths.push_back(cchText);
            while (SetTabs(lengths) == 0U);
            lengths.pop_back();
        }
    }

    PrinterData m_pPrinter;
};

TEST_F(JobOptions, TurnTheSheetWherePagesLieCrosswise) {
    const auto isTurned = [&] { return m_pPrinter->GetMainPrivateData()->Nup.bTurned != 0; };
    for (const DWORD dwPages : {2, 4, 6, 8, 9, 12, 16, 25, 1}) {
        EXPECT_EQ(Set(20, NUP_OPTION{dwPages, 0, NUP_ORDER_AUTOMATIC}), 0U);
        // Grids such as 2 by 1 or 4 by 3 are turned, squares such as 2 by 2 or 5 by 5 aren't. The
        // loop ends with one page, so the turn seen next comes from option 23 alone.
        EXPECT_EQ(isTurned(), IsOneOf(dwPages, 2, 6, 8, 12)) << dwPages;
    }
    EXPECT_EQ(Set(23, 1), 0U);
    EXPECT_TRUE(isTurned());
    EXPECT_EQ(Set(23, 0), 0U);
    EXPECT_FALSE(isTurned());
}

TEST_F(JobOptions, EndPostersForGood) {
    const auto getSheets = [&] { return DWORD{Get<POSTER_OPTION>(25)->wColumns} * Get<POSTER_OPTION>(25)->wRows; };
    const std::function<DWORD()> ends[] = {[&] {
                                               return Set(20, NUP_OPTION{1, 0, NUP_ORDER_AUTOMATIC});
                                           },
                                           [&] { return Set(21, 100); }, [&] { return Set(23, 1); }};
    for (const auto& end : ends) {
        EXPECT_EQ(Set(25, POSTER_OPTION{2, 2, 0, 0, 0}), 0U);
        EXPECT_EQ(getSheets(), 4U);
        EXPECT_EQ(end(), 0U);
        EXPECT_EQ(getSheets(), 1U);
        Set(23, 0);
        // A poster would conflict here, so this shows that switching 23 off hasn't brought it
        // back.
        EXPECT_EQ(Set(26, 1), 0U);   // to the edge
        EXPECT_EQ(Set(26, 0), 0U);
    }
}

TEST_F(JobOptions, LeaveAloneWhatIsKeptBesideThePagesPerSheet) {
    PD_MAIN& main = *m_pPrinter->GetMainPrivateData();
    const auto getOthers = [&] {
        // Clears the four fields that may change, in a copy, so what is left of the flags must be
        // the same before and after.
        PD_MAIN others = main;
        others.Nup.bBorder = others.Nup.nCleared = others.Nup.bTurned = others.Nup.nOwnPages = 0;
        return DWORD{others.dwNupFlags};
    };
    main.dwNupFlags = 0xFFFFFFFF;
    const DWORD dwBefore = getOthers();
    EXPECT_EQ(Set(20, NUP_OPTION{4, 0, NUP_ORDER_AUTOMATIC}), 0U);
    EXPECT_EQ(getOthers(), dwBefore);
    EXPECT_EQ(Set(23, 1), 0U);
    EXPECT_EQ(getOthers(), dwBefore);
}

TEST_F(JobOptions, KeepFormerTabTextsWhenNewOnesDoNotFit) {
    EXPECT_EQ(SetTabs(std::vector<SIZE_T>(40, 1)), 0U);
    const std::vector<BYTE> before = CopyDevMode(m_pPrinter->GetDevModeW());
    // 40 texts of 260 characters are 10,400, or 20,800 bytes, which is too much. The DEVMODE must
    // then be the same byte for byte.
    EXPECT_EQ(SetTabs(std::vector<SIZE_T>(40, 260)), OPTERR_TABS);
    EXPECT_EQ(CopyDevMode(m_pPrinter->GetDevModeW()), before);
}

TEST_F(JobOptions, KeepTheLanguageWhenThereIsNoRoomForAnother) {
    // Without its block the language needs new room, which the tabs then take up.
    m_pPrinter->RemovePrivateBlock(PD_ID_PDLSETTING, 0);
    FillWithTabs();
    const std::optional<DWORD> before = Get(3300);
    const std::vector<BYTE> settings = CopyDevMode(m_pPrinter->GetDevModeW());
    // If it were chosen already, setting it might need no room and prove nothing.
    EXPECT_NE(before, DWORD{PDL_VPDL});
    EXPECT_EQ(Set(3300, DWORD{PDL_VPDL}), OPTERR_CONFLICT);
    EXPECT_EQ(Get(3300), before);
    EXPECT_EQ(CopyDevMode(m_pPrinter->GetDevModeW()), settings);
}

}   // namespace
