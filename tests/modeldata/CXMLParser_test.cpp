/*
 * Compiles XML model descriptions into blocks of records and checks single fields, whole records,
 * refusals and two sample files. Compile takes the sections that differ from a default
 * description, while CompileText takes a complete document. Both return the bytes, the error text
 * and lookups on the block. A compilation yields either bytes or an error, so many checks print
 * the error when a record isn't found. The later tests damage a sample at random and check that
 * samples compile completely and repeatably.
 */
#include "modeldata/CXMLParser.h"

#include <cstring>
#include <random>
#include "api/ModelIds.h"
#include "modeldata/ModelBlock.h"
#include "tests/Folders.h"
#include "tests/modeldata/ModelDescription.h"

namespace {
class CXMLParserTest : public HostTest {
protected:
    void TearDown() override {
        // The base class cleans up first, so that what it still holds isn't counted as a leak.
        HostTest::TearDown();
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }
};

std::string ReadSample(const std::string& name) {
    // Binary mode keeps the line ends as they are. A file that can't be opened gives an empty
    // string, not an error.
    std::ifstream file(MODULE_FOLDER + "/" + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}
}

// ---- the header -----------------------------------------------------------------------------------------------------
TEST_F(CXMLParserTest, DescriptionWithoutHeaderElementsGivesTheDefaults) {
    CompiledModel model = Compile({});
    // Every field not set below is expected to be zero, since the whole record is compared, not
    // just the named fields.
    MD_BASE expected{};
    expected.Header = {MD_KIND_BASE, 0, 438, MD_SIGNATURE};
    expected.RefResolutionX = expected.RefResolutionY = 600;
    expected.Flags2.NoVIR = 1;
    expected.Flags3.NewDeviceSettingsUI = expected.Flags3.New_PDLPrintArea = expected.Flags3.PCLXLDuplexIssue = 1;
    expected.Flags3.NoGutter_Settings = 1;
    expected.Flags4.New_XLCommand = 1;
    expected.Flags5.SupportOutputManagement = 1;
    expected.Flags6.NoGloss_Mode = 1;
    expected.Flags7.ContinuousToneNotOffered = expected.Flags7.DriverFontsAbsent = 1;
    // Copies four letters and four numbers; the literal's terminating zero is left out by the
    // length 8.
    std::memcpy(&expected.DateTag, "DATE\x02\x08\x13\x20", 8);
    // Stops the test if the block is too short, as the comparison below takes 438 bytes from its
    // start.
    ASSERT_GE(model.bytes.size(), sizeof expected) << model.error;
    EXPECT_EQ(std::vector(model.bytes.begin(), model.bytes.begin() + 438),
              std::vector(reinterpret_cast<BYTE*>(&expected), reinterpret_cast<BYTE*>(&expected + 1)));
}

// An empty element differs from an absent one: NewDeviceSettingsUI is 1 by default but 0 when
// given empty. For flags such as Punch, " yes " and even "OFF" count as present, while "2" and
// "NOT AVAILABLE" don't.
TEST_F(CXMLParserTest, ReadsHeaderElements) {
    struct {
        // Some results depend on two sections: Toner_lite with "ON,OFF" gives no levels alone, but
        // does once Color_mode offers COLOR. Likewise PDF named both in Output_to_PDF and in PDL
        // is counted once.
        Sections sections;
        // A lambda without captures converts to this pointer. The macro puts "base." only before
        // the first member, so a row that checks two flags at once spells out the second: A + 2 *
        // base.B is 3 when both are set.
        LONG (*pfnGet)(const MD_BASE& base);
        // Fractions are scaled and cut, not rounded: 1.05 in the duplex sizes becomes 104, while
        // 432 becomes 43200. Numbered dummies are bits counted from the first in their field: in
        // Dummies162, 163 is bit 1 and 179 is bit 17.
        LONG lExpected;
    } cases[] = {
#define VALUE(member) [](const MD_BASE& base) -> LONG { return base.member; }
        {{{"RefResolution", "300,600"}}, VALUE(RefResolutionY), 600},
        {{{"RefResolution", "1200"}}, VALUE(RefResolutionY), 1200},
        {{{"DefMediaType", "-1"}}, VALUE(DefMediaType), -1},
        {{{"Max_Copy", "letters"}}, VALUE(Max_Copy), 0},
        {{{"Punch", " yes "}}, VALUE(Flags1.Punch), 1},
        {{{"Punch", "2"}}, VALUE(Flags1.Punch), 0},
        {{{"Punch", "NOT AVAILABLE"}}, VALUE(Flags1.Punch), 0},
        {{{"Punch", "OFF"}}, VALUE(Flags1.Punch), 1},
        {{{"NewDeviceSettingsUI", ""}}, VALUE(Flags3.NewDeviceSettingsUI), 0},
        {{{"VIR", "2"}}, VALUE(Flags2.NoVIR), 0},
        {{{"Booklet", "YES"}}, VALUE(Flags3.Booklet2), 1},
        {{{"Print_text_as_black", "ON*,OFF"}}, VALUE(Flags5.Print_text_as_black), 1},
        {{{"Print_text_as_black", "OFF*,ON"}}, VALUE(Flags5.Print_text_as_black), 0},
        {{{"A3_or_A4_Machine", "A4"}}, VALUE(Flags2.A3_or_A4_Machine), 0},
        {{{"OEM_Res_ID", "33"}}, VALUE(Flags2.OEM_Res_ID), 1},
        {{{"Dummy163", "YES"}, {"Dummy179", "YES"}}, VALUE(Flags8.Dummies162), 2 | 1 << 17},
        {{{"Dummy181", "YES"}}, VALUE(Flags9.Dummies180), 2},
        {{{"ExtDummy055", "7"}}, VALUE(ExtDummy[14]), 7},
        {{{"Color_mode", "<i>2-Color *</i>"}}, VALUE(Flags1.ColorDevice + 2 * base.Flags7.TwoColorDevice), 3},
        {{{"Duplex_Unit", ""}}, VALUE(Flags3.DuplexUnitEmpty), 1},
        {{{"Duplex_Unit", "Standard"}}, VALUE(Flags1.DuplexUnit + 2 * base.Flags4.DuplexStandard2), 3},
        {{{"Job_Store_Modes", "<i>Job Retention</i><i>Custom Box</i>"}}, VALUE(Flags1.JobRetention + 2 * base.Flags5.CustomBox), 3},
        {{{"Max._Job_Account_Management_code_support", "<i>NO</i>"}}, VALUE(JobAccountCodeCount), 1000},
        {{{"Max._Job_Account_Management_code_support", "<i>YES</i><i>MAX 120</i>"}}, VALUE(JobAccountCodeCount), 120},
        {{{"ThreeD-Data", "ABCD1234.3D"}}, VALUE(ThreeDDataNumber + 100 * base.Flags2.ThreeDDataType), 234},
        {{{"Toner_lite", "LEVELS 1-5"}}, VALUE(TonerliteMaxLevel), 5},
        {{{"Toner_lite", "ON,OFF"}}, VALUE(Flags6.TonerliteLevels), 0},
        {{{"Toner_lite", "ON,OFF"}, {"Color_mode", "<i>COLOR</i>"}}, VALUE(Flags6.TonerliteLevels), 1},
        {{{"Toner_lite", ""}}, VALUE(Flags4.TonerliteNotAvailable), 1},
        {{{"User_Login", "<i>YES</i><i>NO</i><i>MULTIDOMAIN 64</i>"}}, VALUE(UserLoginDomains), 0},
        {{{"User_Login", "<i>MULTI DOMAIN 64</i>"}}, VALUE(UserLoginDomains), 64},
        {{{"Trapping", "<i>OFF</i><i>ON*</i>"}}, VALUE(TrappingDefault), 1},
        {{{"Fold", "<i>HALFZFOLD</i>"}}, VALUE(Flags8.FoldZ + 2 * base.Flags8.FoldHalfZ), 3},
        {{{"Color_Adjust_Table", "<t><ChromaRed>1.2</ChromaRed></t>"}}, VALUE(ChromaRed[2]), 12000},
        {{{"Color_Adjust_Table", "<t><ChromaRed>-0.5</ChromaRed></t>"}}, VALUE(ChromaRed[0]), -4999},
        {{{"Color_Adjust_Table", "<t/>"}}, VALUE(GammaBlue), 10000},
        {{{"Print_Speed", "30/35"}}, VALUE(PrintSpeed), 35},
        {{{"Duplex_allowed_from_MP_Tray_or_Bypass", "1.05 x 148 - 297 x 432"}}, VALUE(DuplexMPTray1), 104},
        {{{"Duplex_allowed_from_MP_Tray_or_Bypass", "90 x 148 - 297 x 432"}}, VALUE(DuplexMPTray4), 43200},
        {{{"Default_PDL_ID", "PCL5E"}}, VALUE(DefaultPDLID), PDL_PCL5E},
        {{{"Output_to_PDF", "1.5"}}, VALUE(OutputToPDF), 0},
        {{{"Output_to_PDF", "1.7"}}, VALUE(OutputToPDF), 17},
        {{{"Output_to_PDF", ""}}, VALUE(PDLCount), 1},
        {{{"Output_to_PDF", "NO"}}, VALUE(PDLCount), 0},
        {{{"Output_to_PDF", "1.7"}, {"PDL", "<i>PDF</i>"}}, VALUE(PDLCount), 1},
        {{{"PDL", "<i>PCLXL 2.1</i><i>VPDL</i>"}}, VALUE(PCLXLVersion + 100 * base.Flags4.VPDLLevel), 221},
        {{{"SupportStatusMonitor", "YES"}, {"Envelope_Mode", "YES"}}, VALUE(StatusMonitorType), 2},
        {{{"SupportStatusMonitor", "YES V5"}}, VALUE(StatusMonitorType), 4},
        {{{"Continuous_tone", "<i>ON*</i><i>OFF</i>"}},
         VALUE(Flags3.ContinuousToneDefaultOn + 2 * base.Flags7.ContinuousToneNotOffered),
         1},
#undef VALUE
    };
    for (const auto& each : cases) {
        // Each row is compiled by itself, so no setting carries over to the next.
        CompiledModel model = Compile(each.sections);
        const MD_BASE* pBase = model.Find<MD_BASE>(MD_KIND_BASE);
        // Without a base record the getter would follow a null pointer, so the test ends here and
        // prints the reason.
        ASSERT_TRUE(pBase) << model.error;
        // The message names the last section of the row, which identifies it even if it has two.
        EXPECT_EQ(each.pfnGet(*pBase), each.lExpected) << each.sections.rbegin()->first << ": " << each.sections.rbegin()->second;
    }
}

// ---- the other records ----------------------------------------------------------------------------------------------
TEST_F(CXMLParserTest, EntryCodesFollowTheOptionsThatChangeThem) {
    // DeviceAttr 1 changes the sources, 2 the bins and 3 both. Three options give 2 * 2 * 2 = 8
    // entry codes. The code lists are indexed by the installed options of their own sort only, so
    // four entries each are enough.
    CompiledModel model = Compile({
        {"Device_Options",
         "<o><DeviceAttr>1</DeviceAttr><Path>3</Path></o><o><DeviceAttr>2</DeviceAttr></o><o><DeviceAttr>3</DeviceAttr></o>"},
        {"Input_Entry_Code",
         "<c><MediaSource>10</MediaSource></c><c><MediaSource>11</MediaSource></c><c/><c><MediaSource>0x13</MediaSource></c>"},
        {"Output_Entry_Code", "<c/><c/><c><OutputBin>0b101</OutputBin></c><c/>"},
    });
    ASSERT_EQ(model.Count(MD_KIND_ENTRYCODE), 8u) << model.error;
    // Options 0 and 2 are installed. Both change sources, so the index is 0b11 and the last source
    // code, 0x13, applies. Option 1 is missing from the bin changers 1 and 2, which leaves index
    // 0b10 and the third bin code.
    const auto* pCode = model.Find<MD_ENTRYCODE>(MD_KIND_ENTRYCODE, 0b101);
    EXPECT_EQ(DWORD{pCode->OptionMask}, 0b101u);
    EXPECT_EQ(DWORD{pCode->InputEntryCode}, 0x13u);
    EXPECT_EQ(DWORD{pCode->OutputEntryCode}, 0b101u);
    EXPECT_EQ(WORD{model.Find<MD_DEVICEOPTION>(MD_KIND_DEVICEOPTION, 0)->Path}, 3);
    EXPECT_EQ(Compile({}).Count(MD_KIND_ENTRYCODE), 2u);
}

TEST_F(CXMLParserTest, PapersHaveAnAreaForEachLanguage) {
    // The second paper has a printable area of its own and a different one for each language. The
    // first is an empty element and shows the defaults.
    CompiledModel model = Compile({
        {"PDL", "<i>PCLXL</i><i>VPDL</i>"},
        {"Paper_Size_PCL-XL",
         "<p/><p><ValueID>9</ValueID><PageSize>148.5,210</PageSize><PageOffsetPort>-5</PageOffsetPort>"
         "<PrintablePort>100,200 <PCLXL>1,2</PCLXL> <VPDL>3,4</VPDL></PrintablePort><Staple>0</Staple></p>"},
    });
    const auto* pPaper = model.Find<MD_PAPERSIZE>(MD_KIND_PAPERSIZE, 1);
    ASSERT_TRUE(pPaper) << model.error;
    // Page sizes are stored in tenths: 148.5 becomes 1485.
    EXPECT_EQ(WORD{pPaper->PageSizeWidth}, 1485);
    EXPECT_EQ(WORD{pPaper->PageSizeLength}, 2100);
    // Only one number is given for the offset, and the second is then 0 instead of a copy of the
    // first.
    EXPECT_EQ(WORD{pPaper->PageOffsetPortY}, 0);
    EXPECT_EQ(WORD{pPaper->PrintablePortLength}, 200);
    // The landscape area isn't in the description, so this is the default.
    EXPECT_EQ(WORD{pPaper->PrintableLandLength}, 1800);
    EXPECT_EQ(WORD{model.Find<MD_PAPERSIZE>(MD_KIND_PAPERSIZE, 0)->PageSizeWidth}, 2000);
    // Two papers times two languages. The last area belongs to the second paper and the second
    // language, and its length is the 4 of "3,4".
    ASSERT_EQ(model.Count(MD_KIND_PAPERAREA), 4u);
    const auto* pArea = model.Find<MD_PAPERAREA>(MD_KIND_PAPERAREA, 3);
    EXPECT_EQ(WORD{pArea->PDLID}, PDL_VPDL);
    EXPECT_EQ(WORD{pArea->ValueID}, 9);
    EXPECT_EQ(WORD{pArea->PrintablePortLength}, 4);
    EXPECT_EQ(WORD{pArea->PageOffsetLandX}, 50);
}

TEST_F(CXMLParserTest, ResolutionsAreSortedByTheRulesOfTheirGroup) {
    struct {
        const char* szGroup;
        // An asterisk marks a name in the way the descriptions do. An empty string stands for an
        // element without a name attribute.
        std::vector<std::string> names;
        // May be smaller than the number of names: group 1 keeps none of its one, group 3 one of
        // two, and in group 5 the repeated 1200 counts once.
        SIZE_T cRecords;
        // Expected indexes of resolution records. An index for which nothing fits is 0, the same
        // as the first record, as the row without any records shows.
        WORD wFine, wFast, w600, w300, wHigh, wProof;
    } cases[] = {
        {"0", {"600*", "FAST", "300"}, 2, 0, 0, 0, 1, 1, 1},
        {"0", {"", "Fine"}, 2, 1, 0, 0, 0, 1, 1},
        {"1", {"600"}, 0, 0, 0, 0, 0, 0, 0},
        {"2", {"2400", "600*"}, 2, 0, 0, 1, 0, 1, 1},
        {"3", {"1200*", "600"}, 1, 0, 0, 0, 0, 0, 0},
        {"5", {"300", "600", "1200", "1200"}, 3, 2, 0, 0, 0, 2, 1},
    };
    for (const auto& each : cases) {
        std::string items;
        // Leaves the attribute out entirely for an empty name, since name='' would be a different
        // input.
        for (const std::string& name : each.names) items += name.empty() ? "<r/>" : "<r name='" + name + "'/>";
        CompiledModel model = Compile({{"NewResolutionGroupID", each.szGroup}, {"Resolution_or_Print_Quality", items}});
        const MD_BASE* pBase = model.Find<MD_BASE>(MD_KIND_BASE);
        ASSERT_TRUE(pBase) << model.error;
        EXPECT_EQ(model.Count(MD_KIND_RESOLUTION), each.cRecords) << items;
        // The six indexes are compared as one list, so a failure shows all of them together.
        EXPECT_EQ((std::vector<WORD>{pBase->ResIndexFine, pBase->ResIndexFast, pBase->ResIndex600, pBase->ResIndex300,
                                     pBase->ResIndexHighQua, pBase->ResIndexProof}),
                  (std::vector<WORD>{each.wFine, each.wFast, each.w600, each.w300, each.wHigh, each.wProof}))
            << each.szGroup << items;
    }
}

TEST_F(CXMLParserTest, EachLanguageGetsTheResolutionsThatItKnows) {
    // One item may name several languages before the colon and gives each its own record. The TIFF
    // item has nothing behind its name and gives none, which leaves three.
    CompiledModel model = Compile({
        {"Resolution_or_Print_Quality", "<r name='600'/><r name='FINE'/>"},
        {"Default_Resolution_or_Print_Quality_for_each_PDL",
         "<i>PCLXL, PCL5E: HIGH, DRAFT default FINE 1200</i>"
         "<i>PDF: HIGH default 600</i><i>TIFF</i>"},
    });
    ASSERT_EQ(model.Count(MD_KIND_PDLRESOLUTION), 3u) << model.error;
    const auto* pXL = model.Find<MD_PDLRESOLUTION>(MD_KIND_PDLRESOLUTION, 0);
    // The first language gets both resolutions. Mask 5 has bit 0 for RES_1200 and bit 2 for
    // RES_600, as the next record shows, where only RES_600 is left and the mask is 4.
    EXPECT_EQ((std::vector<WORD>{pXL->PDLID, pXL->NumRes, pXL->RangeRes[0], pXL->RangeRes[1], pXL->MaskRes, pXL->MaskPrintQua,
                                 pXL->DefPrintQua, pXL->DefResHighQua, pXL->DefResProof, pXL->DefResDraft, pXL->DefResCustom}),
              (std::vector<WORD>{PDL_PCLXL, 2, RES_1200, RES_600, 5, 5, QUALITY_DRAFT, RES_1200, RES_600, RES_600, RES_600}));
    const auto* pPCL = model.Find<MD_PDLRESOLUTION>(MD_KIND_PDLRESOLUTION, 1);
    // This language comes from the same item but doesn't get RES_1200, so its high quality falls
    // back to RES_600.
    EXPECT_EQ((std::vector<WORD>{pPCL->PDLID, pPCL->NumRes, pPCL->RangeRes[0], pPCL->MaskRes, pPCL->DefResHighQua}),
              (std::vector<WORD>{PDL_PCL5E, 1, RES_600, 4, RES_600}));
    // The PDF item names HIGH, yet no print quality is entered in its mask.
    EXPECT_EQ(WORD{model.Find<MD_PDLRESOLUTION>(MD_KIND_PDLRESOLUTION, 2)->MaskPrintQua}, 0);
    // Index 1 is FINE, the default named by the first item; the 600 of the PDF item would be index
    // 0.
    EXPECT_EQ(WORD{model.Find<MD_BASE>(MD_KIND_BASE)->ResIndexDefault}, 1);
}

TEST_F(CXMLParserTest, MediaTypesAndMailboxesAreThereWhenTheModelHasThem) {
    // The section describes a mailbox, but no output bin refers to one, so no record is made.
    CompiledModel without = Compile({{"Mail_Box", "<m/>"}});
    EXPECT_FALSE(without.Find<MD_BASE>(MD_KIND_BASE)->Flags1.MediaTypesPresent);
    EXPECT_EQ(without.Count(MD_KIND_MAILBOX), 0u);
    CompiledModel with =
        Compile({{"Media_Type", "<m name='un specified'/>"}, {"Output", "<b><Mailbox>3</Mailbox></b>"}, {"Mail_Box", "<m/><m/>"}});
    ASSERT_EQ(with.error, "");
    EXPECT_TRUE(with.Find<MD_BASE>(MD_KIND_BASE)->Flags1.MediaTypesPresent);
    EXPECT_TRUE(with.Find<MD_BASE>(MD_KIND_BASE)->Flags6.UnspecifiedMediaType);
    EXPECT_EQ(with.Count(MD_KIND_MAILBOX), 2u);
}

TEST_F(CXMLParserTest, VariableRecordsHoldTheirLists) {
    // Covers the records whose length depends on their contents: sizes, font names, table cells
    // and commands.
    CompiledModel model = Compile({
        {"Memory", "<i>64</i><i>12x</i><i>70000</i>"},
        {"RAM_Disk_Size_Deducted", "<i>9</i>"},
        {"Driver_Fonts", "<f><FontFile0>1,a.fdf</FontFile0><FontFile1>2,\"bb.fdf\"</FontFile1><FontFile2>3, c.fdf</FontFile2></f>"},
        {"Binary_Table",
         "<t><ByteSize>2</ByteSize><SizeXY>3,2</SizeXY><UsedEntries>4</UsedEntries><Row0>1,0x203</Row0><Row1>5,6,7</Row1></t>"
         "<t><ByteSize>3</ByteSize><SizeXY>2,1</SizeXY><Row0>1,2</Row0></t>"},
        {"PDL_Command", "<t><PdlID>3</PdlID><Command0>7,\"x\"</Command0><Command1>0</Command1><Command2>9</Command2></t>"},
    });
    ASSERT_EQ(model.error, "");
    const auto sizes = GetSizes(model.Find<MD_MEMORY>(MD_KIND_MEMORY));
    ASSERT_EQ(sizes.size(), 3u);
    // "12x" is read up to the letter, and 70000 doesn't fit a WORD: 70000 - 65536 = 4464.
    EXPECT_EQ((std::vector<WORD>{sizes[0].Value, sizes[1].Value, sizes[2].Value}), (std::vector<WORD>{64, 12, 4464}));
    EXPECT_EQ(WORD{model.Find<MD_BASE>(MD_KIND_BASE)->RAMDiskSizeDeducted}, 9);

    const auto* pFonts = model.Find<MD_DRIVERFONT>(MD_KIND_DRIVERFONT);
    // Each name takes two bytes per character and a terminator: a.fdf 12, bb.fdf 14, c.fdf 12.
    // With the second at 44, the first starts at 32 and the third ends at 70; the record's size is
    // 72.
    EXPECT_EQ(DWORD{pFonts->Header.Size}, 72u);
    ASSERT_EQ(GetTexts(pFonts).size(), 3u);
    EXPECT_EQ(DWORD{GetTexts(pFonts)[1].Offset}, 44u);
    // The quotes around the name are not part of the text.
    EXPECT_EQ(GetRecordTextW(&pFonts->Header, GetTexts(pFonts)[1].Offset), u"bb.fdf");

    const auto data = GetTableData(model.Find<MD_BINARYTABLE>(MD_KIND_BINARYTABLE));
    // Three columns by two rows of two bytes make 12 bytes, low byte first. Row 0 has two values,
    // so its last one, 0x203, is repeated in the third cell. UsedEntries is 4, so only the 5 of
    // the second row is stored and the 6 and 7 stay zero.
    EXPECT_EQ(std::vector(data.begin(), data.end()), (std::vector<BYTE>{1, 0, 3, 2, 3, 2, 5, 0, 0, 0, 0, 0}));
    EXPECT_EQ(DWORD{model.Find<MD_BINARYTABLE>(MD_KIND_BINARYTABLE, 1)->Header.Size}, 38u);
    // The command given as 0 ends the list, so the one behind it isn't read.
    EXPECT_EQ(GetCommands(model.Find<MD_PDLCOMMAND>(MD_KIND_PDLCOMMAND)).size(), 1u);
}

// ---- refusals -------------------------------------------------------------------------------------------------------
TEST_F(CXMLParserTest, RefusesAndSaysWhy) {
    std::string options;
    // Seventeen elements, one more than the limit.
    for (int i = 0; i < 17; ++i) options += "<o/>";
    struct {
        // The text "missing" takes the section out of the description, which is not the same as
        // leaving it empty.
        Sections changes;
        // The product 65536 * 65536 is 2 to the power of 32 and would wrap to 0 in 32 bits, so
        // such a table has to be refused before its size is used. A negative dimension gets the
        // same answer.
        const char* szReason;
    } cases[] = {
        {{{"Device_Options", "missing"}}, "the section \"Device_Options\" is missing"},
        {{{"PDL_Command", "missing"}}, "the section \"PDL_Command\" is missing"},
        {{{"Output", "<b><Mailbox>1</Mailbox></b>"}}, "the section \"Mail_Box\" is missing"},
        {{{"Memory", ""}}, "the section \"Memory\" has no sizes"},
        {{{"Device_Options", options}}, "the model has more than 16 device options"},
        {{{"Binary_Table", "<t><SizeXY>65536,65536</SizeXY></t>"}}, "a table of the section \"Binary_Table\" is too large"},
        {{{"Binary_Table", "<t><SizeXY>1,-1</SizeXY></t>"}}, "a table of the section \"Binary_Table\" is too large"},
    };
    for (const auto& each : cases) {
        CompiledModel model = Compile(each.changes);
        // A refusal must not hand out a partly built block.
        EXPECT_TRUE(model.bytes.empty()) << each.szReason;
        EXPECT_EQ(model.error, each.szReason);
    }
    EXPECT_EQ(CompileText("<models/>").error, "the document's first element holds no sections");
    // Only the beginning is compared, because the rest depends on the reason that the XML reader
    // gives.
    EXPECT_TRUE(CompileText("<models>").error.starts_with("the file can't be read as XML: "));

    CXMLParser parser;
    EXPECT_EQ(parser.LoadXMLFile(TEXT("C:\\none.XML")), 1);
    // Compiling after a failed load must fail too, and the error must still be there to read.
    EXPECT_FALSE(parser.CompileModelData());
    EXPECT_NE(parser.GetError(), "");
}

TEST_F(CXMLParserTest, DamagedDescriptionsAreCompiledOrRefused) {
    // A fixed seed makes a failing round repeatable.
    std::mt19937 random(20130802);
    // Returns 0 to limit - 1. The limit must not be 0, as the subtraction would wrap; the check of
    // the sample below ensures that for the text sizes.
    const auto below = [&](SIZE_T limit) { return std::uniform_int_distribution<SIZE_T>(0, limit - 1)(random); };
    const std::string sample = ReadSample("SMPM1120.XML");
    ASSERT_FALSE(sample.empty());
    SIZE_T cCompiled = 0;
    for (int i = 0; i < 1000; ++i) {
        std::string text = sample;
        if (i % 3 == 0) {
            // Cuts off at least one byte, at most the whole text.
            text.resize(below(text.size()));
        } else if (i % 3 == 1) {   // other digits and letters keep the XML well-formed more often than not
            // Flips one of the lower seven bits, so an ASCII character stays ASCII.
            for (int n = 0; n < 8; ++n) text[below(text.size())] ^= static_cast<char>(1 << below(7));
        } else {
            for (int n = 0; n < 8; ++n) {
                // Searches from a random place to the end. If no digit follows, this round of the
                // loop changes nothing.
                const SIZE_T nDigit = text.find_first_of("0123456789", below(text.size()));
                // Puts a number of up to ten digits in place of one, to get counts, sizes and
                // indexes far out of their usual range.
                if (nDigit != text.npos) text.replace(nDigit, 1, std::to_string(random()));
            }
        }
        CompiledModel model = CompileText(text);
        // Exactly one of the two must be present: bytes without an error or an error without
        // bytes.
        EXPECT_EQ(model.bytes.empty(), !model.error.empty());
        // Holds for refused texts as well, since an empty block counts as whole.
        EXPECT_TRUE(model.GetBlock().IsWhole());
        cCompiled += !model.bytes.empty();
    }
    // If nearly all texts were refused, the rounds would test little beyond the XML reader, so a
    // minimum of compiled ones is required.
    EXPECT_GT(cCompiled, 50u);
}

// ---- the samples ----------------------------------------------------------------------------------------------------
TEST_F(CXMLParserTest, SamplesCompileCompletely) {
    struct {
        const char* szName;
        std::vector<WORD> kinds;   // each is one run, in the order that all makers of blocks keep
    } samples[] = {{"SMPC1412.XML", {1, 2, 8, 3, 21, 4, 5, 6, 7, 19, 15, 22, 16, 11, 12, 13}},
                   {"SMPM1120.XML", {1, 2, 8, 3, 21, 5, 6, 7, 19, 15, 11}}};
    for (const auto& sample : samples) {
        CompiledModel model = CompileText(ReadSample(sample.szName));
        ASSERT_EQ(model.error, "") << sample.szName;
        EXPECT_TRUE(model.GetBlock().IsWhole());
        // Compiling twice must give equal bytes, so neither uninitialised memory nor anything that
        // changes between two runs may get into the block.
        EXPECT_EQ(model.bytes, CompileText(ReadSample(sample.szName)).bytes);
        std::vector<WORD> kinds;
        // A kind is noted whenever it differs from the one before. A kind split into two runs
        // would therefore appear twice and fail the comparison.
        for (const MD_RECORD* pRecord : model.GetBlock())
            if (kinds.empty() || kinds.back() != pRecord->Kind) kinds.push_back(pRecord->Kind);
        EXPECT_EQ(kinds, sample.kinds) << sample.szName;
    }
}
