/*
 * Writes, replaces and reads one file on the simulated drive C and checks that a replacement takes
 * effect as a whole or not at all. The number of files in the folder shows whether a helper file
 * was left behind.
 */
#include "common/Files.h"
#include <cstring>
#include <thread>
#include "tests/HostTest.h"

namespace {
using Bytes = std::vector<BYTE>;
constexpr WCHAR PATH[] = u"C:\\own\\data.bin";

class Files : public HostTest {
protected:
    void SetUp() override {
        HostTest::SetUp();
        std::filesystem::create_directories(m_folder / "C/own");
    }
    std::size_t CountFiles() const {
        return std::distance(std::filesystem::directory_iterator(m_folder / "C/own"), std::filesystem::directory_iterator());
    }
};
}

TEST_F(Files, PiecesAreWrittenAsOneAndReadBack) {
    const Bytes head{1, 2}, body{3, 4, 5};
    ASSERT_TRUE(ReplaceFileBytes(PATH, {head, body}));
    ASSERT_TRUE(ReplaceFileBytes(PATH, {body, head}));
    Bytes read;
    ASSERT_TRUE(ReadFileBytes(PATH, &read));
    EXPECT_EQ(read, (Bytes{3, 4, 5, 1, 2}));
    EXPECT_EQ(CountFiles(), 1u);
}

TEST_F(Files, AFailedWriteKeepsTheOldFileAndLeavesNoOther) {
    const Bytes old{1}, next{2, 2};
    ASSERT_TRUE(ReplaceFileBytes(PATH, {old}));
    for (const char* function : {"CreateFileW", "WriteFile", "MoveFileExW"}) {
        host::Fail(function, 112);
        // Cleared first, so that 112 can only come from the failed call; it must also outlast the
        // clean-up after it.
        SetLastError(0);
        EXPECT_FALSE(ReplaceFileBytes(PATH, {next})) << function;
        EXPECT_EQ(GetLastError(), 112u) << function;
        Bytes read;
        EXPECT_TRUE(ReadFileBytes(PATH, &read));
        EXPECT_EQ(read, old) << function;
        EXPECT_EQ(CountFiles(), 1u) << function;
    }
}

TEST_F(Files, ReadersNeverMeetHalfAFile) {
    constexpr std::size_t SIZE = 50000;
    ASSERT_TRUE(ReplaceFileBytes(PATH, {Bytes(SIZE, 0)}));
    std::jthread writers[2];
    for (BYTE n : {1, 2})
        writers[n - 1] = std::jthread([n] {
            for (int i = 0; i < 100; ++i) ReplaceFileBytes(PATH, {Bytes(SIZE, n)});
        });
    for (int i = 0; i < 200; ++i) {
        Bytes read;
        // A read may fail during a replacement; only mixed content is an error.
        if (!ReadFileBytes(PATH, &read)) continue;
        // The first byte, 0, 1 or 2, tells which write the whole file must come from.
        ASSERT_EQ(read, Bytes(SIZE, read.at(0)));
    }
}
