/*
 * Checks the lists and records that an open printer derives from its model and its current setup.
 * Each test adds model records, opens printer data on them and then queries the common data. The
 * setup belongs to the open printer and is changed in place between queries, which shows that the
 * answers follow it without reopening. A change to the model's records, by contrast, is followed
 * by a new opening. Entries that don't apply are flagged with 0 in some lists and left out of
 * others.
 */
#include "modeldata/CPrinterCommonData.h"
#include "tests/printerdata/ModelTest.h"

namespace {

class PrinterCommonData : public ModelTest {
protected:
    static constexpr DWORD SECOND_OPTION = 0b10;

    void SetUp() override {
        ModelTest::SetUp();
        // Base and resolution are the two records that each test starts with. Two tests later
        // clear one of these flags to get a different machine.
        MD_BASE* pBase = m_records.Add<MD_BASE>(MD_KIND_BASE, 0);
        pBase->Flags1.MediaTypesPresent = 1;
        pBase->Flags2.A3_or_A4_Machine = 1;
        pBase->Flags3.NewDeviceSettingsUI = 1;
        m_records.Add<MD_RESOLUTION>(MD_KIND_RESOLUTION, 0);
    }
    void TearDown() override {
        // The printer data is released first, while what the base class has set up for it still
        // exists.
        m_pPrinterData.reset();
        ModelTest::TearDown();
    }

    CPrinterCommonData& OpenCommonData() {
        // The records must be complete here. A second call replaces the printer data, so
        // references obtained through the earlier one must not be used any more.
        m_pPrinterData = OpenWithModel(m_records);
        return *m_pPrinterData->GetPrinterCommonData();
    }
    // Valid only after OpenCommonData, since the pointer is empty until then. The setup of a newly
    // opened printer has to be filled again.
    PRINTER_SETUP& GetSetup() { return *m_pPrinterData->GetPrinterSetup(); }

    ModelRecordArray m_records;
    PrinterData m_pPrinterData;
};

// Sources, bins and papers share this entry type, so one helper turns each of their lists into
// plain flags that can be compared as a whole.
std::vector<BYTE> FlagsOf(std::span<const MODEL_FLAG_ENTRY> entries) {
    std::vector<BYTE> flags;
    for (const MODEL_FLAG_ENTRY& entry : entries) flags.push_back(entry.bFlag);
    return flags;
}

// A model with nothing but a base and a resolution must give empty lists and null records, not
// failures.
TEST_F(PrinterCommonData, ListsAreEmptyForAModelWithoutTheirRecords) {
    CPrinterCommonData& commonData = OpenCommonData();
    EXPECT_TRUE(commonData.GetPaperSizeList().empty());
    EXPECT_TRUE(commonData.MarkInstalledSources(0).empty());
    EXPECT_TRUE(commonData.MarkInstalledBins(0).empty());
    EXPECT_TRUE(commonData.GetMediaTypeList().empty());
    EXPECT_TRUE(commonData.GetDeviceOptionList().empty());
    EXPECT_TRUE(commonData.GetFinishingList().empty());
    EXPECT_EQ(commonData.FindEntryCodeRecord(0), nullptr);
    EXPECT_EQ(commonData.GetPDLResolutionRecord(PDL_PCLXL), nullptr);
}

TEST_F(PrinterCommonData, OptionsBringSourcesAndBins) {
    // Bit n of a code stands for source or bin n, so the expected lists read the other way round:
    // 0b101 is {1, 0, 1} and 0b001 is {1, 0, 0}.
    const struct { DWORD dwOptions, dwSources, dwBins; } codes[] = {{0, 0b001, 0b01}, {SECOND_OPTION, 0b101, 0b11}};
    for (WORD n = 0; n < 2; ++n) {
        auto* pCode = m_records.Add<MD_ENTRYCODE>(MD_KIND_ENTRYCODE, n);
        pCode->OptionMask = codes[n].dwOptions;
        pCode->InputEntryCode = codes[n].dwSources;
        pCode->OutputEntryCode = codes[n].dwBins;
    }
    for (WORD n = 0; n < 2; ++n) m_records.Add<MD_OUTPUTBIN>(MD_KIND_OUTPUTBIN, n);
    for (WORD n = 0; n < 2; ++n) m_records.Add<MD_DEVICEOPTION>(MD_KIND_DEVICEOPTION, n);
    for (WORD n = 0; n < 3; ++n) m_records.Add<MD_PAPERSOURCE>(MD_KIND_PAPERSOURCE, n);
    CPrinterCommonData& commonData = OpenCommonData();

    const auto expectInstalled = [&](DWORD dwOptions, const std::vector<BYTE>& sources, const std::vector<BYTE>& bins) {
        EXPECT_EQ(FlagsOf(commonData.MarkInstalledSources(dwOptions)), sources) << dwOptions;
        EXPECT_EQ(FlagsOf(commonData.MarkInstalledBins(dwOptions)), bins) << dwOptions;
    };
    // The larger set goes first, so that marks left over from it would show up in the next call,
    // which expects fewer.
    expectInstalled(SECOND_OPTION, {1, 0, 1}, {1, 1});
    expectInstalled(0, {1, 0, 0}, {1, 0});
    // No entry code has the mask 0b11, and the answer equals that of the first record.
    expectInstalled(0b11, {1, 0, 0}, {1, 0});   // a set that the model doesn't know

    for (const DWORD dwOptions : {SECOND_OPTION, DWORD{0}}) {
        GetSetup().dwInstalledOptions = dwOptions;
        // Without an argument the record is chosen by the options in the setup, here one with mask
        // 0b10 and then the one with mask 0.
        EXPECT_EQ(commonData.GetEntryCodeRecord()->OptionMask, dwOptions);
        const auto options = commonData.GetDeviceOptionList();
        ASSERT_EQ(options.size(), 2u);
        EXPECT_FALSE(options[0].bInstalled);
        // Option n is installed when bit n of the setup's mask is set; only bit 1 is ever set
        // here.
        EXPECT_EQ(options[1].bInstalled, dwOptions != 0);
    }
}

TEST_F(PrinterCommonData, PapersAreThoseThatTheMachineTakes) {
    const WORD papers[] = {PAPER_A4, PAPER_A3, PAPER_STOCK_FORM, PAPER_A0};
    for (WORD n = 0; n < std::size(papers); ++n) m_records.Add<MD_PAPERSIZE>(MD_KIND_PAPERSIZE, n)->ValueID = papers[n];
    // Papers that the machine can't take stay in the list with flag 0, so positions still match
    // the records. A3 depends on the machine flag, which is cleared for the second opening.
    EXPECT_EQ(FlagsOf(OpenCommonData().GetPaperSizeList()), (std::vector<BYTE>{1, 1, 0, 0}));
    m_records.GetBase()->Flags2.A3_or_A4_Machine = 0;
    EXPECT_EQ(FlagsOf(OpenCommonData().GetPaperSizeList()), (std::vector<BYTE>{1, 0, 0, 0}));
}

TEST_F(PrinterCommonData, CustomMediaTypesCanBeHidden) {
    // The values run from 0 to 10. With custom types hidden, 0, 1 and 2 remain, so eight entries
    // are removed instead of flagged.
    for (WORD n = 0; n < 11; ++n) m_records.Add<MD_MEDIATYPE>(MD_KIND_MEDIATYPE, n)->ValueID = n;
    CPrinterCommonData& commonData = OpenCommonData();
    EXPECT_EQ(commonData.GetMediaTypeList().size(), 11u);
    GetSetup().JobFlags.bHideCustomMedia = 1;
    const auto types = commonData.GetMediaTypeList();
    ASSERT_EQ(types.size(), 3u);
    EXPECT_EQ(types[2].ValueID, 2);
}

TEST_F(PrinterCommonData, FinishersPunchWithTheInstalledUnit) {
    m_records.Add<MD_FINISHING>(MD_KIND_FINISHING, 0);
    m_records.Add<MD_FINISHING>(MD_KIND_FINISHING, 1)->Punch = 1;
    CPrinterCommonData& commonData = OpenCommonData();
    // The unit in the setup replaces the 1 of the second record. A finisher without punch keeps 0,
    // whatever unit is installed.
    GetSetup().wPunchUnit = 4;
    const auto finishings = commonData.GetFinishingList();
    ASSERT_EQ(finishings.size(), 2u);
    EXPECT_EQ(finishings[0].Punch, 0);
    EXPECT_EQ(finishings[1].Punch, 4);
}

TEST_F(PrinterCommonData, PunchUnitsOfTheModelMustBeInstalled) {
    // Unlike the model of the test before, this one lists punch units as device options, so one of
    // them has to be installed before any finisher punches.
    m_records.Add<MD_FINISHING>(MD_KIND_FINISHING, 0)->Punch = PUNCHUNIT_TWO_THREE;
    m_records.Add<MD_DEVICEOPTION>(MD_KIND_DEVICEOPTION, 0)->StringID = OPTNAME_PUNCH_TWO;
    m_records.Add<MD_DEVICEOPTION>(MD_KIND_DEVICEOPTION, 1)->StringID = OPTNAME_PUNCH_TWO_THREE;
    for (const bool bBySetup : {true, false})
        for (const DWORD dwInstalled : {0, 1, 2}) {
            m_records.GetBase()->Flags3.NewDeviceSettingsUI = bBySetup;
            CPrinterCommonData& commonData = OpenCommonData();
            // The setup is filled after the opening because it comes with the printer data just
            // opened.
            GetSetup().wPunchUnit = PUNCHUNIT_TWO_FOUR;   // as the device has told
            GetSetup().dwInstalledOptions = dwInstalled;
            // The base flag decides whose unit is reported: the one in the setup or the one in the
            // finishing record.
            const WORD wUnit = bBySetup ? PUNCHUNIT_TWO_FOUR : PUNCHUNIT_TWO_THREE;
            EXPECT_EQ(commonData.GetFinishingList()[0].Punch, dwInstalled ? wUnit : WORD{PUNCHUNIT_NONE});
        }
}

TEST_F(PrinterCommonData, ResolutionsGoByPrinterLanguageElseTheFirst) {
    // The comparison serves as the record index: 0 for PDL_VPDL and 1 for PDL_PCLXL.
    for (const WORD wPDL : {PDL_VPDL, PDL_PCLXL}) m_records.Add<MD_PDLRESOLUTION>(MD_KIND_PDLRESOLUTION, wPDL == PDL_PCLXL)->PDLID = wPDL;
    CPrinterCommonData& commonData = OpenCommonData();
    EXPECT_EQ(commonData.GetPDLResolutionRecord(PDL_PCLXL)->PDLID, PDL_PCLXL);
    // PDL_MERROW has no record of its own and shares that of PDL_PCLXL; PDL_XPS matches neither
    // and gets the first.
    EXPECT_EQ(commonData.GetPDLResolutionRecord(PDL_MERROW)->PDLID, PDL_PCLXL);
    EXPECT_EQ(commonData.GetPDLResolutionRecord(PDL_XPS)->PDLID, PDL_VPDL);
}

}   // namespace
