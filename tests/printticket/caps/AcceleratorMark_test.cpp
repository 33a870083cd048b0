/*
 * Runs StripAccelerator over a table of texts, each with its language, and compares what is left.
 */
#include "printticket/caps/AcceleratorMark.h"
#include <gtest/gtest.h>

TEST(AcceleratorMark, DisappearsAsEachLanguageWritesIt) {
    constexpr LANGID ENGLISH = 0x0409, JAPANESE = 0x0411, CHINESE = 0x0804;
    // English loses a single mark but keeps a doubled one. Japanese and Chinese lose the whole
    // "(&P)" while a colon behind it stays, and even a cut-off "(&" goes.
    const struct {
        const char16_t *szText, *szStripped;
        LANGID wLanguage;
    } CASES[] = {
        {u"Paper si&ze", u"Paper size", ENGLISH}, {u"Cut && fold", u"Cut && fold", ENGLISH}, {u"Off", u"Off", ENGLISH},
        {u"用紙(&P):", u"用紙:", JAPANESE},       {u"用紙 & 色", u"用紙 & 色", JAPANESE},    {u"纸张(&P)", u"纸张", CHINESE},
        {u"用紙(&", u"用紙", JAPANESE},
    };
    for (const auto& [szText, szStripped, wLanguage] : CASES) {
        // A copy, since StripAccelerator changes the text in place.
        std::u16string text = szText;
        StripAccelerator(text, wLanguage);
        EXPECT_EQ(text, szStripped);
    }
}
