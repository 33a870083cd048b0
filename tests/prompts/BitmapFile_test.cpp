/*
 * Checks that a bitmap file is accepted when its headers, colours and lines are complete, and
 * refused when a part is cut off. MakeFile builds a 5 by 3 picture in memory, and its callers
 * choose how many bytes of colours and lines follow the headers. One test compares whole and
 * shortened files, the other replaces single header bytes and draws whatever is still accepted.
 */
#include "prompts/BitmapFile.h"
#include <cstring>
#include "common/GdiHandles.h"
#include "tests/HostTest.h"

namespace {

using BitmapFiles = HostTest;

constexpr LONG WIDTH = 5, HEIGHT = 3;   // lines of 16 bytes

std::vector<BYTE> MakeFile(WORD wBits, DWORD cbColours, SIZE_T cbLines) {
    const DWORD dwBits = static_cast<DWORD>(sizeof(BITMAPFILEHEADER) + sizeof(BITMAPINFOHEADER) + cbColours);
    BITMAPFILEHEADER start = {};
    start.bfOffBits = dwBits;
    BITMAPINFOHEADER header = {};
    header.biSize = sizeof header;
    header.biWidth = WIDTH;
    header.biHeight = HEIGHT;
    header.biBitCount = wBits;
    std::vector<BYTE> file(dwBits + cbLines);
    std::memcpy(file.data(), &start, sizeof start);
    std::memcpy(file.data() + sizeof start, &header, sizeof header);
    return file;
}

TEST_F(BitmapFiles, AreTakenWholeOrNotAtAll) {
    EXPECT_FALSE(BitmapFile(MakeFile(24, 0, 16 * HEIGHT)).IsEmpty());
    // Five pixels of one bit fit into one byte, padded to 4 for each line; two colours take 8
    // bytes.
    EXPECT_FALSE(BitmapFile(MakeFile(1, 8, 4 * HEIGHT)).IsEmpty());
    EXPECT_TRUE(BitmapFile(MakeFile(24, 0, 16 * HEIGHT - 1)).IsEmpty());
    EXPECT_TRUE(BitmapFile(MakeFile(8, 8, 8 * HEIGHT)).IsEmpty());   // most of its colours are missing
    // Enough for the file header of 14 bytes, but not for the 40 that follow.
    EXPECT_TRUE(BitmapFile(std::vector<BYTE>(20)).IsEmpty());
}

// Whichever byte of its headers is wrong, nothing outside of the file is read.
TEST_F(BitmapFiles, DoNoHarmWhenTheyAreDamaged) {
    const MemoryDC context(CreateCompatibleDC(nullptr));
    const Bitmap bitmap(CreateCompatibleBitmap(context.get(), 20, 20));
    const SelectedObject selected(context.get(), bitmap.get());
    const std::vector<BYTE> good = MakeFile(24, 0, 16 * HEIGHT);
    for (SIZE_T n = 0; n < sizeof(BITMAPFILEHEADER) + sizeof(BITMAPINFOHEADER); ++n)
        for (const BYTE value : {0, 1, 4, 8, 0x7F, 0x80, 0xFF}) {
            std::vector<BYTE> file = good;
            file[n] = value;
            const BitmapFile picture(std::move(file));
            if (!picture.IsEmpty()) picture.Draw(context.get(), {0, 0, 20, 20});
        }
}

}   // namespace
