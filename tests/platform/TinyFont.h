// A TrueType file with the characters "A" and "B" that have no outlines, only advances: half an em and a whole one. Ascent and
// descent make 1.2 em.
#pragma once
#include <string>
#include <string_view>
#include <utility>
#include <vector>

inline std::string MakeTinyFont() {
    using Words = std::vector<unsigned short>;
    const auto bytes = [](const Words& words) {
        std::string text;
        // The high byte goes first, as TrueType stores its numbers.
        for (const unsigned short word : words) text += {static_cast<char>(word >> 8), static_cast<char>(word)};
        return text;
    };
    constexpr unsigned short EM = 1000, MISSING = 700;
    // The tags stay in alphabetical order, which the directory of a TrueType file requires.
    const std::pair<std::string_view, std::string> tables[] = {
        {"cmap", bytes({0, 1, 3, 1, 0, 12, 6, 14, 0, 'A', 2, 1, 2})},
        {"glyf", bytes({0})},
        {"head", bytes({1, 0, 1, 0, 0, 0, 0x5F0F, 0x3CF5, 0, EM, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, EM, EM, 0, 8, 2, 0, 0})},
        {"hhea", bytes({1, 0, 900, static_cast<unsigned short>(-300), 0, EM, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 3})},
        {"hmtx", bytes({MISSING, 0, EM / 2, 0, EM, 0})},
        {"loca", bytes({0, 0, 0, 0})},
        {"maxp", bytes({1, 0, 3, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0})},
    };
    constexpr unsigned short COUNT = std::size(tables);
    // 64 and 2 fit a count of 4 to 7 tables: 16 times the largest power of two within the count,
    // and that power's exponent. An eighth table would need 128 and 3.
    std::string directory = bytes({1, 0, COUNT, 64, 2, COUNT * 16 - 64}), content;
    for (const auto& [tag, table] : tables) {
        // The first table starts at 12 + 7 * 16 = 124. Its 26 bytes are padded to 28, so the next
        // starts at 152, while the directory keeps the unpadded 26.
        const auto start = static_cast<unsigned short>(12 + COUNT * 16 + content.size());
        directory += std::string(tag) + bytes({0, 0, 0, start, 0, static_cast<unsigned short>(table.size())});
        content += table + std::string((4 - table.size() % 4) % 4, '\0');
    }
    return directory + content;
}
