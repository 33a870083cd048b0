/*
 * Checks the walk over a block of records that lie end to end, each giving its own size: where the
 * walk stops, what it passes over and how texts stay inside their record. The tests build a good
 * block through ModelRecordArray, change bytes at known offsets and walk it again. A broken size
 * ends the walk, while a record that is merely too small for its kind is left out.
 */
#include "modeldata/ModelBlock.h"

#include <gtest/gtest.h>
#include <cstring>
#include <vector>
#include "modeldata/ModelRecordArray.h"

namespace {
std::vector<BYTE> Join(const ModelRecordArray& records) {
    std::vector<BYTE> block(records.GetSize());
    records.Join(block.data());
    return block;
}

// The block points into the vector, so the vector must outlive it and must not be resized while it
// is in use.
ModelBlock BlockOf(std::vector<BYTE>& bytes) { return ModelBlock(bytes); }

std::vector<WORD> KindsOf(const ModelBlock& block) {
    std::vector<WORD> kinds;
    for (const MD_RECORD* pRecord : block) kinds.push_back(pRecord->Kind);
    return kinds;
}

// Two media types, a memory list with two sizes, a mailbox.
std::vector<BYTE> MakeBlock() {
    ModelRecordArray records;
    records.Add<MD_MEDIATYPE>(MD_KIND_MEDIATYPE, 0);
    records.Add<MD_MEDIATYPE>(MD_KIND_MEDIATYPE, 1)->ValueID = 257;
    records.Add<MD_MEMORY>(MD_KIND_MEMORY, 0, 4)->SizeCount = 2;
    records.Add<MD_MAILBOX>(MD_KIND_MAILBOX, 0);
    return Join(records);
}
// These offsets hold because Join leaves no gaps. The 4 is the room for the two memory sizes.
constexpr SIZE_T MEMORY_AT = 2 * sizeof(MD_MEDIATYPE), MAILBOX_AT = MEMORY_AT + sizeof(MD_MEMORY) + 4;
}

TEST(ModelBlock, WalksAllRecordsAndFindsThem) {
    std::vector<BYTE> bytes = MakeBlock();
    const ModelBlock block = BlockOf(bytes);
    EXPECT_EQ(KindsOf(block), (std::vector<WORD>{4, 4, 15, 17}));
    EXPECT_TRUE(block.IsWhole());
    MD_RECORD* pMedia = block.Find(MD_KIND_MEDIATYPE, 1);
    ASSERT_TRUE(pMedia);
    EXPECT_EQ(reinterpret_cast<MD_MEDIATYPE*>(pMedia)->ValueID, 257);
    // A walk from a record includes that record.
    EXPECT_EQ(KindsOf(block.From(pMedia)), (std::vector<WORD>{4, 15, 17}));
    EXPECT_FALSE(block.Find(MD_KIND_MEDIATYPE, 2));
    EXPECT_TRUE(KindsOf(ModelBlock()).empty());
    EXPECT_TRUE(ModelBlock().IsWhole());
}

// The mailbox behind the broken memory record is intact but can't be reached, since only the size
// of one record leads to the next. A size of 0 would otherwise keep the walk on the same spot
// forever.
TEST(ModelBlock, EndsAtTheFirstBrokenRecord) {
    struct {
        SIZE_T offField;
        DWORD dwValue;
    } cases[] = {{offsetof(MD_RECORD, Size), 0},
                 {offsetof(MD_RECORD, Size), 11},
                 {offsetof(MD_RECORD, Size), 35},
                 {offsetof(MD_RECORD, Size), ~0u},
                 {offsetof(MD_RECORD, Signature), 0x5A71}};
    for (const auto& broken : cases) {
        std::vector<BYTE> bytes = MakeBlock();
        std::memcpy(&bytes[MEMORY_AT + broken.offField], &broken.dwValue, sizeof(DWORD));
        EXPECT_EQ(KindsOf(BlockOf(bytes)), (std::vector<WORD>{4, 4})) << broken.dwValue;
        EXPECT_FALSE(BlockOf(bytes).IsWhole()) << broken.dwValue;
    }
    // Cuts into the last record, leaving 1 or 15 bytes of it. The three records before it must
    // still be found.
    for (SIZE_T cbLeft : {MAILBOX_AT + 1, MAILBOX_AT + 15}) {
        std::vector<BYTE> bytes = MakeBlock();
        bytes.resize(cbLeft);
        EXPECT_EQ(KindsOf(BlockOf(bytes)).size(), 3u);
        EXPECT_FALSE(BlockOf(bytes).IsWhole());
    }
}

TEST(ModelBlock, PassesOverRecordsTooSmallForTheirKind) {
    std::vector<BYTE> bytes = MakeBlock();
    reinterpret_cast<MD_MEMORY*>(&bytes[MEMORY_AT])->SizeCount = 3;   // only two have room
    EXPECT_EQ(KindsOf(BlockOf(bytes)), (std::vector<WORD>{4, 4, 17}));
    reinterpret_cast<MD_RECORD*>(&bytes[MAILBOX_AT])->Kind = MD_KIND_PAPERSIZE;
    EXPECT_EQ(KindsOf(BlockOf(bytes)), (std::vector<WORD>{4, 4}));
    // Unlike a broken size, this leaves the block whole: the sizes still lead exactly to its end.
    EXPECT_TRUE(BlockOf(bytes).IsWhole());
}

TEST(ModelBlock, NotesTheLastFirstRecordOfEachKind) {
    ModelRecordArray records;
    records.Add<MD_MEMORY>(MD_KIND_MEMORY, 0);
    records.Add<MD_MEMORY>(MD_KIND_MEMORY, 0);
    records.Add<MD_MAILBOX>(MD_KIND_MAILBOX, 1);
    // This kind is one past the end of apStart, so it must not be noted.
    records.Add<MD_RECORD>(MD_KIND_COUNT, 0);
    std::vector<BYTE> bytes = Join(records);
    MD_RECORD* apStart[MD_KIND_COUNT];
    // apStart isn't initialised, so the call itself has to set null for kinds without a first
    // record.
    BlockOf(bytes).GetKindStarts(apStart);
    // Both memory records have index 0 and the later one wins. The mailbox has index 1, so it
    // doesn't count as a first record.
    EXPECT_EQ(reinterpret_cast<BYTE*>(apStart[MD_KIND_MEMORY]), bytes.data() + sizeof(MD_MEMORY));
    EXPECT_FALSE(apStart[MD_KIND_MAILBOX]);
}

TEST(ModelRecords, TextsNeverLeaveTheirRecord) {
    ModelRecordArray records;
    // The 8 extra bytes start at offset 18, so the record ends at 26.
    auto* pTable = records.Add<MD_PDLCOMMAND>(MD_KIND_PDLCOMMAND, 0, 8);
    std::memcpy(pTable + 1, "ab\0\0cdef", 8);
    const MD_RECORD* pRecord = &pTable->Header;
    EXPECT_EQ(GetRecordTextA(pRecord, 18), "ab");
    EXPECT_EQ(GetRecordTextA(pRecord, 22), "");   // no end inside
    EXPECT_EQ(GetRecordTextA(pRecord, 26), "");
    EXPECT_EQ(GetRecordTextA(pRecord, ~0u), "");
    // Bytes 61 62 make one little-endian character, and the two zeros after them end the text.
    EXPECT_EQ(GetRecordTextW(pRecord, 18), u"\u6261");
    EXPECT_EQ(GetRecordTextW(pRecord, 22), u"");
    // Only one byte is left at 25, half a character.
    EXPECT_EQ(GetRecordTextW(pRecord, 25), u"");
}
