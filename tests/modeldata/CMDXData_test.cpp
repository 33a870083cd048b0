/*
 * Builds compiled model files from records in memory, loads them by path and compares what the
 * lookups and tables return with the fields that were set. The records gather in one array, which
 * Load joins into a single block and writes behind a short file head. The array outlives a load,
 * so a test may load the same model twice or append records in between. The model object is shared
 * within a test as well, which is how effects of an earlier load or of a set entry code become
 * visible.
 */
#include "modeldata/CMDXData.h"
#include "common/Files.h"
#include "modeldata/ModelRecordArray.h"
#include "tests/HostTest.h"

namespace {
class CMDXDataTest : public HostTest {
protected:
    template<class Record>
    Record* Add(WORD wKind, WORD wIndex = 0, DWORD cbBehind = 0) {
        // The tests here fill a record before they add the next one, so none of them relies on the
        // returned pointer outliving another Add.
        return m_records.Add<Record>(wKind, wIndex, cbBehind);
    }
    bool Load(std::string_view head = std::string_view("0123456789abcdef", 16)) {
        std::vector<BYTE> block(m_records.GetSize());
        m_records.Join(block.data());
        // The file is written under a UTF-16 name but loaded by a narrow one, so the load succeeds
        // only if the byte F6 is converted to the same letter.
        EXPECT_TRUE(ReplaceFileBytes(u"C:\\m\u00F6del.mdx", {{reinterpret_cast<const BYTE*>(head.data()), head.size()}, block}));
        // The literal is split after \xF6 because a hex escape takes all hex digits that follow,
        // and the "de" of the name would become part of it.
        return m_model.LoadModelFileA(
            "C:\\m\xF6"
            "del.mdx");
    }

    ModelRecordArray m_records;
    CMDXData m_model;
};
}

TEST_F(CMDXDataTest, OutputBinsFollowFinishersAndInstalledOptions) {
    for (WORD n = 0; n < 3; ++n) Add<MD_OUTPUTBIN>(MD_KIND_OUTPUTBIN, n)->ValueID = 100 + n;
    auto* pMailbox = Add<MD_OUTPUTBIN>(MD_KIND_OUTPUTBIN, 3);
    pMailbox->Mailbox = 5, pMailbox->Direction = 2;
    // This bin has the same Direction as the mailbox bin but refers to finishing record 1, from
    // which its staple, punch and booklet flags come.
    auto* pFinished = Add<MD_OUTPUTBIN>(MD_KIND_OUTPUTBIN, 4);
    pFinished->Finisher = 1, pFinished->Direction = 2;
    Add<MD_FINISHING>(MD_KIND_FINISHING, 0);
    auto* pFinisher = Add<MD_FINISHING>(MD_KIND_FINISHING, 1);
    pFinisher->Staple = pFinisher->BookletStitch = 1, pFinisher->Punch = 3;
    for (WORD mask = 0; mask < 4; ++mask) {
        auto* pCode = Add<MD_ENTRYCODE>(MD_KIND_ENTRYCODE, mask);
        // The masks 0 to 3 give the bin codes 0b01010, 0b01011, 0b01100 and 0b01101, where bit n
        // stands for bin n.
        pCode->OptionMask = mask, pCode->OutputEntryCode = 0b01010 + mask;
    }

    OUTPUTBIN_TABLE_ENTRY bins[5];
    const auto installed = [&] {
        DWORD mask = 0;
        // The call in the loop condition fills the array and returns the count, so the entries are
        // filled before the first one is read and stay current for the checks that follow.
        for (DWORD n = 0; n < m_model.GetOutputBinTable(bins); ++n) mask |= bins[n].wInstalled << n;
        return mask;
    };
    ASSERT_TRUE(Load());
    EXPECT_EQ(installed(), 0b11111u);
    EXPECT_EQ(bins[2].dwValueID, 102u);
    EXPECT_EQ(bins[3].dwFlags, DWORD{BINFLAG_MAILBOX | BINFLAG_FACE_UP});
    EXPECT_EQ(bins[4].dwFlags, DWORD{BINFLAG_STAPLE | BINFLAG_PUNCH | BINFLAG_BOOKLET});   // face down, as its finisher says
    // The code doesn't act on the loaded model: all five bins still count as installed. After the
    // next load mask 3 selects 0b01101, which leaves bins 0, 2 and 3.
    m_model.SetEntryCode(3);
    EXPECT_EQ(installed(), 0b11111u);
    ASSERT_TRUE(Load());
    EXPECT_EQ(installed(), 0b01101u);
}

TEST_F(CMDXDataTest, PapersSourcesAndResolutions) {
    for (WORD n = 0; n < 2; ++n) {
        auto* pPaper = Add<MD_PAPERSIZE>(MD_KIND_PAPERSIZE, n);
        pPaper->ValueID = 8 + n, pPaper->StringID = 384 + n, pPaper->PageSizeWidth = 2100 + n, pPaper->PageSizeLength = 2970;
        auto* pSource = Add<MD_PAPERSOURCE>(MD_KIND_PAPERSOURCE, n);
        pSource->MaxPageSizeWidth = 3200 + n, pSource->MaxPageSizeLength = 4500 + n;
        auto* pResolution = Add<MD_PDLRESOLUTION>(MD_KIND_PDLRESOLUTION, n);
        // The languages are 0 and 3. Only the first resolution counts because NumRes is 1; the 3
        // behind it must not be reported as supported.
        pResolution->PDLID = 3 * n, pResolution->NumRes = 1, pResolution->RangeRes[0] = 2, pResolution->RangeRes[1] = 3;
    }
    auto* pMemory = Add<MD_MEMORY>(MD_KIND_MEMORY, 0, 2 * sizeof(WORD));
    // The sizes lie directly behind the fixed part of the record, in the two WORDs requested with
    // Add.
    pMemory->SizeCount = 2, reinterpret_cast<MD_WORD*>(pMemory + 1)[1].Value = 512;
    EXPECT_EQ(m_model.GetMaxCustomLength(), 0xFFFF);
    ASSERT_TRUE(Load());

    EXPECT_EQ(m_model.FindPaperSizeById(9)->Header.Index, 1);
    EXPECT_EQ(m_model.FindPaperSizeByIndex(0)->ValueID, 8);
    EXPECT_FALSE(m_model.FindPaperSizeById(1));
    MEDIA_TABLE_ENTRY_EX papers[2];
    ASSERT_EQ(m_model.GetPaperSizeTableEx(papers), 2u);
    EXPECT_EQ(papers[1].dwStringID, 385u);
    // Records hold tenths, the table whole units: 2101 becomes 210.1.
    EXPECT_EQ(float{papers[1].fWidth}, 210.1f);
    // The limits come from the first paper source, although the second one has 3201 and 4501.
    EXPECT_EQ(m_model.GetMaxCustomWidth(), 3200);
    EXPECT_EQ(m_model.GetMaxCustomLength(), 4500);
    EXPECT_FALSE(m_model.GetMediaSourceAt(2));

    EXPECT_EQ(m_model.FindPDLResolutionRecord(3)->Header.Index, 1);
    // An unknown language gets the first record, but the support check below doesn't borrow it:
    // language 7 lacks resolution 2, which record 0 offers.
    EXPECT_EQ(m_model.FindPDLResolutionRecord(7)->Header.Index, 0);
    EXPECT_TRUE(m_model.IsPDLResolutionSupported(3, 2));
    EXPECT_FALSE(m_model.IsPDLResolutionSupported(3, 3));
    EXPECT_FALSE(m_model.IsPDLResolutionSupported(7, 2));
    ASSERT_EQ(m_model.GetMemorySizes().size(), 2u);
    EXPECT_EQ(m_model.GetMemorySizes()[1].Value, 512);
    EXPECT_TRUE(m_model.GetRAMDiskSizes().empty());
}

TEST_F(CMDXDataTest, HeaderBehindALanguageLine) {
    auto* pBase = Add<MD_BASE>(MD_KIND_BASE);
    pBase->Flags1.ColorDevice = pBase->Flags1.Booklet = 1, pBase->Max_Copy = 99;
    std::string head = "*LanguageLevel: \"2\"\r\n";
    // The resize pads the text with zeros to 48 bytes, so the block starts there and not at 16 as
    // with the default head.
    head.resize(48);
    ASSERT_TRUE(Load(head));
    MD_BASE copy;
    ASSERT_TRUE(m_model.CopyHeaderRecord(&copy));
    EXPECT_EQ(copy.Max_Copy, 99);
    EXPECT_EQ(m_model.CreateCapsBlock()[0], 7);
}

TEST_F(CMDXDataTest, RecordsBeforeABrokenOneCountAndAnotherFileMayFollow) {
    Add<MD_BASE>(MD_KIND_BASE);
    // A record without its signature ends the reading. The load fails, yet the header in front of
    // it stays available.
    Add<MD_MAILBOX>(MD_KIND_MAILBOX)->Header.Signature = 0;
    testing::internal::CaptureStdout();
    EXPECT_FALSE(Load());
    EXPECT_TRUE(m_model.GetHeaderRecord());
    EXPECT_TRUE(m_model.GetRecords(MD_KIND_MAILBOX).empty());
    // A failed load doesn't keep the previous model: the header from the first file is gone
    // afterwards.
    EXPECT_FALSE(m_model.LoadModelFileW(u"C:\\missing.mdx"));
    EXPECT_FALSE(m_model.GetHeaderRecord());
    m_records.Clear();
    // With the records cleared, the file consists of these nine bytes alone, fewer than the 16 of
    // the default head.
    EXPECT_FALSE(Load("too short"));
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "Invalid MD_SIGNATURE\nInvalid PPD Header\n");
    Add<MD_BASE>(MD_KIND_BASE);
    EXPECT_TRUE(Load());
    EXPECT_TRUE(m_model.GetHeaderRecord());
}
