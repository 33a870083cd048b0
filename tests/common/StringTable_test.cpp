/*
 * Looks strings up by language and number in text tables and compares the results with a map.
 * RandomTable writes the text and remembers each value, and the same text is searched as bytes and
 * as UTF-16. The other tests fix the rules for section headers, short buffers and truncated
 * tables.
 */
#include "common/StringTable.h"
#include <gtest/gtest.h>
#include <map>
#include <random>
#include <string>

namespace {
StringTable View(const std::string& text) { return {text.data(), static_cast<DWORD>(text.size()), false}; }
StringTable View(const std::u16string& text) { return {text.data(), static_cast<DWORD>(text.size() * 2), true}; }

// What a look-up answers, or "-" for nothing.
std::u16string Find(const StringTable& table, LANGID wLanguage, LONG nStringID) {
    WCHAR szText[500];
    const LONG cch = table.GetString(table.FindSection(wLanguage), nStringID, szText, std::size(szText));
    // A failure, which is negative, must leave an empty text as well; otherwise the result is the
    // length without the terminator.
    EXPECT_EQ(std::u16string(szText).size(), static_cast<SIZE_T>(std::max(cch, 0)));
    return cch < 0 ? u"-" : szText;
}

// A table written from a map, with the liberties that its format allows.
class RandomTable {
public:
    explicit RandomTable(unsigned seed) : m_random(seed) {
        for (LANGID wLanguage : {0x0009, 0x00C0, 0x0407}) {
            char szHeader[16];
            FormatA(szHeader, sizeof szHeader, "[%04x]\r\n", wLanguage);
            m_text += szHeader;
            for (int i = 0; i < 40; ++i) AddEntry(wLanguage, Random(300));
        }
        m_text += "\r\n";
    }
    const std::string& GetText() const { return m_text; }
    const std::string* Find(LANGID wLanguage, int id) const {
        auto found = m_strings.find({wLanguage, id});
        return found == m_strings.end() ? nullptr : &found->second;
    }

private:
    int Random(int limit) { return static_cast<int>(m_random() % limit); }
    void AddEntry(LANGID wLanguage, int id) {
        std::string value;
        // Leading spaces and zeros must be skipped, so 007 is number 7, and either separator will
        // do.
        m_text += std::string(Random(3), ' ') + std::string(Random(3), '0') + std::to_string(id) + (Random(2) ? " = " : "\t");
        for (int part = Random(3); part >= 0; --part) {
            std::string piece;
            // Brackets, digits and equals signs inside quotes must not be taken for headers or
            // entries.
            for (int i = Random(12); i > 0; --i) piece += "0123 9ab[]\t=\xE9"[Random(13)];
            // The pieces of a value stand on one line or continue on the next, and the look-up has
            // to join them.
            m_text += '"' + piece + '"' + (part ? (Random(2) ? " " : "\r\n  ") : "\r\n");
            value += piece;
        }
        m_strings.try_emplace({wLanguage, id}, value);   // the first of two wins
    }

    std::mt19937 m_random;
    std::string m_text = "Texts \"1\"\r\n";
    std::map<std::pair<LANGID, int>, std::string> m_strings;
};
}

TEST(StringTable, AgreesWithThePlainTableItWasWrittenFrom) {
    for (unsigned seed = 0; seed < 20; ++seed) {
        const RandomTable random(seed);
        const std::u16string wide = [&] {
            std::u16string text = u"\xFEFF";
            // The unsigned type makes 0xE9 the character U+00E9 instead of extending its sign.
            for (unsigned char ch : random.GetText()) text += ch;
            return text;
        }();
        for (LANGID wLanguage : {0x0009, 0x00C0, 0x0407})
            for (int id = 0; id < 310; ++id) {
                const std::string* pExpected = random.Find(wLanguage, id);
                std::u16string expected = u"-";
                if (pExpected) expected.assign(pExpected->begin(), pExpected->end());
                // Undoes the sign extension where char is signed: 0xFFE9 becomes 0x00E9.
                for (WCHAR& ch : expected) ch &= 0xFF;
                ASSERT_EQ(Find(View(random.GetText()), wLanguage, id), expected) << seed << " " << id << "\n" << random.GetText();
                ASSERT_EQ(Find(View(wide), wLanguage, id), expected) << seed << " " << id;
            }
    }
}

TEST(StringTable, SectionsStartLinesAndAreLowerCase) {
    // Only a lower-case header at the start of a line counts, so neither [00C0] nor the first
    // [0407] is found.
    const std::string text = "[0009] 1 \"first\"\n[00C0]\n2 \"upper\"\n x [0407]\n3 \"inside\"\n[0407]\n4 \"line\"\n";
    EXPECT_EQ(View(text).FindSection(9), 6);
    EXPECT_EQ(View(text).FindSection(0xC0), StringTable::NO_SECTION);
    EXPECT_EQ(Find(View(text), 0x0407, 4), u"line");
    EXPECT_EQ(Find(View(text), 9, 4), u"-");
    EXPECT_EQ(View(u"\xFEFF[0009]").FindSection(9), 7);
}

TEST(StringTable, CutsToTheBuffer) {
    const std::string text = "[0009]\n1 \"abcdef\"\n";
    WCHAR szText[4];
    // Three characters and the terminator fill the buffer; a size of 0 leaves no room even for the
    // latter.
    EXPECT_EQ(View(text).GetString(6, 1, szText, 4), 3);
    EXPECT_EQ(szText, std::u16string(u"abc"));
    EXPECT_EQ(View(text).GetString(6, 1, szText, 0), -1);
}

// Every cut of a table, and a section that another table had: no read beyond the text.
TEST(StringTable, StaysInsideDamagedTables) {
    const std::string text = "[0009]\n12 \"a\" \n \"b\"\n13 \"c\"";
    for (SIZE_T cch = 0; cch <= text.size(); ++cch) {
        const std::string cut(text.data(), cch);
        // Exactly as long as the cut and without a terminator, so that a memory checker can notice
        // a read of one character too far.
        const std::unique_ptr<char[]> exact(new char[cch]);
        std::copy(cut.begin(), cut.end(), exact.get());
        const StringTable table(exact.get(), static_cast<DWORD>(cch), false);
        WCHAR szText[20];
        // 6 is where the section begins in the whole text, and 500 lies beyond every cut.
        for (LONG nSection : {table.FindSection(9), 6, 500})
            for (LONG nID : {1, 12, 13, -7}) EXPECT_LE(table.GetString(nSection, nID, szText, 20), 2);
    }
}
