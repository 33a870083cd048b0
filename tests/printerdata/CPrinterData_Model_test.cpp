/*
 * Checks how a printer's model description is found, loaded, searched and replaced. Most tests
 * assemble records in memory, write them out as a driver file and open a printer on it, so that
 * the values read back can come from that file alone; others use the XML description of the sample
 * printer. Records are asked for by kind and index, and the first such request brings the model
 * in. The later tests cover what depends on a loaded model: the derived common data, the cache
 * beside the description, bin reassignment and command tables.
 */
#include <cstring>
#include "modeldata/CPrinterCommonData.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/ModelCache.h"
#include "samples/writers/ModelWriters.h"
#include "tests/printerdata/ModelTest.h"

namespace {

using ModelData = ModelTest;

// A plain reinterpretation without a look at the record's kind: the caller must have asked for the
// kind that belongs to Record.
template<class Record>
const Record* As(const MD_RECORD* pRecord) {
    return reinterpret_cast<const Record*>(pRecord);
}

TEST_F(ModelData, IsLoadedWithTheFirstRecordAskedFor) {
    // No loading call comes before GetModelHeader; asking for the header is enough.
    const PrinterData pPrinterData = Open();
    const MD_BASE* pBase = pPrinterData->GetModelHeader();
    ASSERT_TRUE(pBase);
    EXPECT_TRUE(pBase->Flags1.ColorDevice);
    EXPECT_FALSE(Open(MONO)->GetModelHeader()->Flags1.ColorDevice);
}

TEST_F(ModelData, ComesInSeveralFormsOfFile) {
    ModelRecordArray records;
    // The speed of 33 marks the block, so finding it again proves that the right record was read.
    records.Add<MD_BASE>(MD_KIND_BASE, 0)->PrintSpeed = 33;
    const std::vector<BYTE> block = Join(records);
    // The text has 19 characters and is followed by zeros up to byte 48, where the block begins;
    // the loader has to step over all of that.
    std::vector<BYTE> withLanguage(48);
    std::memcpy(withLanguage.data(), "*LanguageLevel: \"2\"", 19);
    withLanguage.insert(withLanguage.end(), block.begin(), block.end());
    WriteModel(u"PLAIN.MDX", block);
    // The printer below asks for RENAMED.MDX, so the file must also be found under this other
    // extension.
    WriteModel(u"RENAMED.MDF", block);
    WriteDriverFile(u"LANGUAGE.MDX", withLanguage);
    std::vector<BYTE> damaged = block;
    damaged.resize(block.size() + sizeof(MD_RECORD));   // a record without size or signature
    WriteModel(u"DAMAGED.MDX", damaged);
    // Cuts the added record down to two stray bytes, too few for any record.
    damaged.resize(block.size() + 2);
    WriteModel(u"LONGER.MDX", damaged);
    // A lone record of zeros, with no usable record before it, makes no model at all.
    WriteModel(u"EMPTY.MDX", std::vector<BYTE>(sizeof(MD_RECORD)));

    const std::pair<host::Text, bool> cases[] = {{u"PLAIN.MDX", true},   {u"RENAMED.MDX", true}, {u"LANGUAGE.MDX", true},
                                                 {u"DAMAGED.MDX", true}, {u"LONGER.MDX", true},  {u"EMPTY.MDX", false},
                                                 {u"MISSING.MDX", false}};
    for (const auto& [file, isLoaded] : cases) {
        AddPrinter(file);
        const PrinterData pPrinterData = Open(PRINTER);
        const MD_BASE* pBase = pPrinterData->GetModelHeader();
        // Without a header the speed counts as 0, which stands for "not loaded".
        EXPECT_EQ(pBase ? pBase->PrintSpeed : 0, isLoaded ? 33 : 0) << PlatformPath(file);
    }
}

TEST_F(ModelData, IsCompiledFromASectionedText) {
    std::vector<BYTE> model = LoadModelDescription("Test", (DRIVER_FOLDER + host::Text(u"SMPC1412.XML")).c_str());
    // The same model is written as sectioned text, so compiling it must give as many media types
    // as the XML does. More than one is required first, lest two nearly empty models pass as
    // equal.
    WriteDriverFile(u"SECTIONS.MDS", WriteSectionedText(ModelBlock(model)));
    AddPrinter(u"SECTIONS.MDS");
    const DWORD dwMediaTypes = Open()->GetModelRecordCount(MD_KIND_MEDIATYPE);
    EXPECT_GT(dwMediaTypes, 1u);
    EXPECT_EQ(Open(PRINTER)->GetModelRecordCount(MD_KIND_MEDIATYPE), dwMediaTypes);
}

TEST_F(ModelData, FindsRecordsInAnyOrderOfIndexes) {
    ModelRecordArray records;
    constexpr WORD UNKNOWN_KIND = 40;
    records.Add<MD_BASE>(MD_KIND_BASE, 0);
    records.Add<MD_MAILBOX>(MD_KIND_MAILBOX, 1);   // without a record 0 there is no mailbox
    for (WORD n = 0; n < 9; ++n) records.Add<MD_MEDIATYPE>(MD_KIND_MEDIATYPE, n)->ValueID = 100 + n;
    // This kind starts at index 1, too, but unlike the mailbox its three records are counted and
    // found.
    for (WORD n = 1; n < 4; ++n) records.Add<MD_MAILBOX>(UNKNOWN_KIND, n);
    const PrinterData pPrinterData = OpenWithModel(records);
    EXPECT_EQ(pPrinterData->GetModelRecordCount(MD_KIND_MEDIATYPE), 9u);
    // The indexes go up, down and repeat, so a search that merely continues from its last hit
    // would miss some.
    for (const WORD wIndex : {7, 5, 8, 0, 8}) {
        const MD_RECORD* pRecord = pPrinterData->GetModelRecord(MD_KIND_MEDIATYPE, wIndex);
        ASSERT_TRUE(pRecord);
        EXPECT_EQ(As<MD_MEDIATYPE>(pRecord)->ValueID, 100 + wIndex);
    }
    EXPECT_FALSE(pPrinterData->GetModelRecord(MD_KIND_MEDIATYPE, 9));
    EXPECT_EQ(pPrinterData->GetModelRecordCount(MD_KIND_MAILBOX), 0u);
    EXPECT_FALSE(pPrinterData->GetModelRecord(MD_KIND_MAILBOX, 1));
    EXPECT_EQ(pPrinterData->GetModelRecordCount(UNKNOWN_KIND), 3u);
    EXPECT_TRUE(pPrinterData->GetModelRecord(UNKNOWN_KIND, 3));
    EXPECT_EQ(pPrinterData->FindMediaTypeRecord(103), pPrinterData->GetModelRecord(MD_KIND_MEDIATYPE, 3));
    // 109 would belong to a tenth type; the nine types end at 108.
    EXPECT_FALSE(pPrinterData->FindMediaTypeRecord(109));
    ASSERT_TRUE(pPrinterData->GetPrinterSetup());
    pPrinterData->GetPrinterSetup()->JobFlags.bHideCustomMedia = 1;   // the last eight
    EXPECT_TRUE(pPrinterData->FindMediaTypeRecord(100));
    // Hiding the last eight of nine leaves just the first, 100.
    EXPECT_FALSE(pPrinterData->FindMediaTypeRecord(101));
}

TEST_F(ModelData, EachLanguageSeesItsOwnNameOfAPaperOrNone) {
    ModelRecordArray records;
    for (WORD n = 0; n < 10; ++n) {
        auto* pPaper = records.Add<MD_PAPERSIZE>(MD_KIND_PAPERSIZE, n);
        // Records 4 to 6 are variants of one paper, with the values 288, 289 and 290; the others
        // have their index as value.
        const bool bVariant = 4 <= n && n <= 6;
        pPaper->StringID = bVariant ? WORD{PAPERCODE_HIDDEN_GROUP} : n;
        pPaper->ValueID = bVariant ? PAPER_OFICIO_1A + n - 4 : n;
    }
    WriteModel(u"TEST.MDX", Join(records));
    AddPrinter(u"TEST.MDX");
    // English (United States) and Spanish (Spain) see none of the variants; Mexico sees 289,
    // Ecuador 288 and Brazil 290.
    const std::pair<LANGID, std::vector<WORD>> cases[] = {
        {0x0409, {0, 1, 2, 3, 7, 8, 9}},      {0x080A, {0, 1, 2, 3, 289, 7, 8, 9}}, {0x300A, {0, 1, 2, 3, 288, 7, 8, 9}},
        {0x0416, {0, 1, 2, 3, 290, 7, 8, 9}}, {0x0C0A, {0, 1, 2, 3, 7, 8, 9}},
    };
    for (const auto& [language, papers] : cases) {
        // The language is set before the printer is opened, and each case opens it afresh.
        host::Settings().userLanguage = language;
        const PrinterData pPrinterData = Open(PRINTER);
        EXPECT_EQ(pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE), papers.size());
        std::vector<WORD> found;
        // Hidden records leave no gaps: for Mexico, index 4 is paper 289 and index 5 is paper 7.
        // The loop depends on this, as it ends at the first null.
        for (WORD n = 0; const MD_RECORD* pRecord = pPrinterData->GetModelRecord(MD_KIND_PAPERSIZE, n); ++n)
            found.push_back(As<MD_PAPERSIZE>(pRecord)->ValueID);
        EXPECT_EQ(found, papers) << language;
    }
}

TEST_F(ModelData, WhatStoodOnTheOldModelGoesWithIt) {
    ModelRecordArray records;
    records.Add<MD_BASE>(MD_KIND_BASE, 0)->Flags1.MediaTypesPresent = 1;
    records.Add<MD_MEDIATYPE>(MD_KIND_MEDIATYPE, 0)->ValueID = 7;
    const PrinterData pPrinterData = OpenWithModel(records);
    // Both requests build something on the old model that the reload below must drop.
    ASSERT_TRUE(pPrinterData->GetPrinterCommonData());
    ASSERT_TRUE(pPrinterData->GetModelRecord(MD_KIND_MEDIATYPE, 0));

    records.Clear();
    records.Add<MD_BASE>(MD_KIND_BASE, 0);
    // Fifty records instead of one, so the new model can't fit in the space of the old, and a
    // leftover pointer or index would show.
    for (WORD n = 0; n < 50; ++n) records.Add<MD_MEDIATYPE>(MD_KIND_MEDIATYPE, n)->ValueID = 8;
    WriteModel(u"TEST.MDX", Join(records));
    EXPECT_TRUE(pPrinterData->ReloadModelData());
    EXPECT_EQ(As<MD_MEDIATYPE>(pPrinterData->GetModelRecord(MD_KIND_MEDIATYPE, 0))->ValueID, 8);
    // The new header doesn't set MediaTypesPresent, so the list made anew is empty despite fifty
    // records.
    EXPECT_TRUE(pPrinterData->GetPrinterCommonData()->GetMediaTypeList().empty());

    std::filesystem::remove(PlatformPath((DRIVER_FOLDER + host::Text(u"TEST.MDX")).c_str()));
    // A failed reload leaves no model behind, rather than the former one.
    EXPECT_FALSE(pPrinterData->ReloadModelData());
    EXPECT_FALSE(pPrinterData->GetModelRecord(MD_KIND_MEDIATYPE, 0));
    EXPECT_FALSE(pPrinterData->GetPrinterCommonData());
}

// The list of models that an installer leaves beside the description bears the model's number.
TEST_F(ModelData, ACacheOfAnotherModelIsMadeAnew) {
    const host::Text description = DRIVER_FOLDER + host::Text(u"SMPC1412.XML");
    // Loading the model leaves the cache that is read next.
    ASSERT_TRUE(Open()->GetModelHeader());
    std::vector<BYTE> cached = ReadModelCache("Test", description.c_str());
    ASSERT_FALSE(cached.empty());
    // Find points into the cached bytes, so the change below alters the buffer that is written
    // back.
    auto* pBase = reinterpret_cast<MD_BASE*>(ModelBlock(cached).Find(MD_KIND_BASE, 0));
    ASSERT_EQ(pBase->ThreeDDataNumber, 12);
    pBase->ThreeDDataNumber = 13;
    ASSERT_TRUE(WriteModelCache("Test", description.c_str(), cached));

    const PrinterData pPrinterData = Open();
    // The 13 exists in the cache alone, which shows that opening a printer reads the cache and not
    // the description.
    EXPECT_EQ(pPrinterData->GetModelHeader()->ThreeDDataNumber, 13);
    EXPECT_TRUE(pPrinterData->WriteModelData());
    // WriteModelData has gone back to the description, whose number is 12, for this object and for
    // the cache that the next one opens.
    EXPECT_EQ(pPrinterData->GetModelHeader()->ThreeDDataNumber, 12);
    EXPECT_EQ(Open()->GetModelHeader()->ThreeDDataNumber, 12);
}

TEST_F(ModelData, BinsAreReassignedToPaperSources) {
    ModelRecordArray records;
    MD_BASE* pBase = records.Add<MD_BASE>(MD_KIND_BASE, 0);
    pBase->Flags1.OEM_ID = 1;
    pBase->Flags2.OEM_Res_ID = 3;
    for (WORD n = 0; n < 3; ++n) records.Add<MD_PAPERSOURCE>(MD_KIND_PAPERSOURCE, n)->ValueID = 257 + n;
    const PrinterData pPrinterData = OpenWithModel(records);
    // Without a stored table the answer is this special value, not the bin itself.
    EXPECT_EQ(pPrinterData->GetReassignedBin(7), 0xFFFFFFFF);

    const auto reassign = [](std::vector<WORD> words) {
        const BYTE* pBytes = reinterpret_cast<const BYTE*>(words.data());
        WriteValue("BinReassign", {pBytes, pBytes + words.size() * sizeof(WORD)}, REG_BINARY, "Test Printer");
    };
    // Pairs of a paper source's index and a bin. Bin 7 belongs to index 1, whose value is 257 + 1
    // = 258; bin 9 is in no pair and stays 9.
    reassign({0, 3, 1, 7, 2, 1});
    EXPECT_EQ(pPrinterData->GetReassignedBin(7), 258u);
    EXPECT_EQ(pPrinterData->GetReassignedBin(9), 9u);
    EXPECT_EQ(pPrinterData->GetReassignedBin(1), 1u);   // this brand calls its first cassette 14
    // Bin 1 is now looked up as 14, found at index 1 and so becomes 258. Bin 8 points to index 3,
    // which the three sources don't have, and is returned unchanged.
    reassign({0, 3, 1, 14, 2, 1, 3, 8});
    EXPECT_EQ(pPrinterData->GetReassignedBin(1), 258u);
    EXPECT_EQ(pPrinterData->GetReassignedBin(8), 8u);   // more entries than sources
}

TEST_F(ModelData, CommandsOfAPrinterLanguageAreNumbersOrTexts) {
    constexpr char TEXT[] = "@PJL";
    ModelRecordArray records;
    // An empty table comes first, so the search must go on to the next record.
    records.Add<MD_PDLCOMMAND>(MD_KIND_PDLCOMMAND, 0);
    // The entries follow the record's fixed part and the text follows the entries, hence the extra
    // bytes.
    auto* pTable = records.Add<MD_PDLCOMMAND>(MD_KIND_PDLCOMMAND, 1, 3 * sizeof(MD_COMMANDENTRY) + sizeof TEXT);
    pTable->PdlID = PDL_PCL5E;
    pTable->TypeID = 2;
    pTable->CommandCount = 3;
    // Text offsets count from the start of the record, not from the end of its fixed part.
    const DWORD dwTextAt = sizeof(MD_PDLCOMMAND) + 3 * sizeof(MD_COMMANDENTRY);
    const MD_COMMANDENTRY entries[] = {{-5, 17}, {6, MD_COMMAND_IS_TEXT | dwTextAt}, {7, MD_COMMAND_IS_TEXT | 5000}};
    std::memcpy(pTable + 1, entries, sizeof entries);
    std::memcpy(reinterpret_cast<BYTE*>(pTable) + dwTextAt, TEXT, sizeof TEXT);
    const PrinterData pPrinterData = OpenWithModel(records);

    DWORD dwNumber = 1;
    // Filled to the last byte with x, so the string compares equal only if the terminator was
    // copied, too.
    std::vector<char> text(sizeof TEXT, 'x');
    // The result tells the kind of command: 1 for a number, 2 for a text, 0 for none.
    EXPECT_EQ(pPrinterData->GetPDLCommand(PDL_PCL5E, 2, -5, &dwNumber, text.data()), 1u);
    EXPECT_EQ(dwNumber, 17u);
    EXPECT_EQ(pPrinterData->GetPDLCommand(PDL_PCL5E, 2, 6, &dwNumber, text.data()), 2u);
    EXPECT_STREQ(text.data(), TEXT);
    // A text leaves the number as it was.
    EXPECT_EQ(dwNumber, 17u);
    EXPECT_EQ(pPrinterData->GetPDLCommand(PDL_PCL5E, 2, 7, nullptr, text.data()), 2u);
    EXPECT_STREQ(text.data(), "");   // points out of the record
    // Both outputs may be null when just the kind is wanted.
    EXPECT_EQ(pPrinterData->GetPDLCommand(PDL_PCL5E, 2, 6, nullptr, nullptr), 2u);
    EXPECT_EQ(pPrinterData->GetPDLCommand(PDL_PCL5E, 2, 8, nullptr, nullptr), 0u);
    EXPECT_EQ(pPrinterData->GetPDLCommand(PDL_PCL5E, 3, 6, nullptr, nullptr), 0u);
}

}   // namespace
