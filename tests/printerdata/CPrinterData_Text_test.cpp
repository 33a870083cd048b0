/*
 * Checks how a printer object copies and converts text between narrow and wide characters, and how
 * a language leads to a code page and to interface text. The first fixture's helper hands the copy
 * a heap buffer of exactly the stated size, so a write past the limit falls outside the
 * allocation. The second fixture works on an opened printer whose setup may override the user's
 * language. Host settings are changed before the printer object that should see them is created.
 */
#include "platform/text.h"
#include "tests/printerdata/PrinterTest.h"

namespace {
class PrinterText : public HostTest {
protected:
    template<class Character>
    using Text = std::basic_string<Character>;

    // In a buffer of exactly the size told.
    template<class Character>
    static Text<Character> Copy(SIZE_T cch, auto copy) {
        const std::unique_ptr<Character[]> szTarget(new Character[cch]);
        // The text is returned up to its terminator, so the copy must write one within cch; the
        // '?' filling shows up where characters were left unwritten.
        std::fill_n(szTarget.get(), cch, Character{'?'});
        EXPECT_EQ(copy(szTarget.get(), static_cast<DWORD>(cch)), szTarget.get());
        return szTarget.get();
    }
};
}

TEST_F(PrinterText, IsCarriedOverByValueUnlessTheLanguageNeedsMore) {
    CPrinterData western;
    EXPECT_EQ(Copy<WCHAR>(3, [&](auto... to) { return western.CopyStringWA(to..., "\xE9t\xE9", FALSE); }), u"\u00E9t");
    // Without conversion just the low byte of U+4E2D is kept, 0x2D. With TRUE in the next line the
    // euro sign goes through the code page and becomes 0x80.
    EXPECT_EQ(Copy<char>(2, [&](auto... to) { return western.CopyStringAW(to..., u"\u4E2D", FALSE); }), "\x2D");
    EXPECT_EQ(Copy<char>(2, [&](auto... to) { return western.CopyStringAW(to..., u"\u20AC", TRUE); }), "\x80");
    host::Settings().ansiCodePage = 1251;
    CPrinterData russian;
    EXPECT_EQ(Copy<WCHAR>(2, [&](auto... to) { return russian.CopyStringWA(to..., "\xC6", FALSE); }), u"\u0416");
    // Two letters and the terminator need three units. With room for two the conversion yields
    // nothing, not the first letter alone.
    EXPECT_EQ(Copy<WCHAR>(2, [&](auto... to) { return russian.CopyStringWA(to..., "\xC6\xC6", FALSE); }), u"");
}

TEST_F(PrinterText, CopiesStayInTheirBuffer) {
    CPrinterData printer;
    EXPECT_EQ(Copy<char>(4, [&](auto... to) { return printer.CopyStringAA(to..., "abcdef"); }), "abc");
    EXPECT_EQ(Copy<WCHAR>(1, [&](auto... to) { return printer.CopyStringWW(to..., u"abcdef"); }), u"");
    EXPECT_EQ(Copy<WCHAR>(2, [&](auto... to) { return printer.CopyStringWW(to..., nullptr); }), u"");
    char szNoRoom[1];
    EXPECT_EQ(printer.CopyStringAA(szNoRoom + 1, 0, "a"), szNoRoom + 1);   // one byte behind it would be written
    EXPECT_EQ(printer.CopyStringAA(nullptr, 5, "a"), nullptr);
    // The size isn't passed on here, so the caller must provide the room: the bytes C3 A9 78
    // become two units, and the terminator makes three.
    EXPECT_EQ(Copy<WCHAR>(3, [&](auto szTo, DWORD) { return printer.ConvertMultiByteToWide(szTo, "\xC3\xA9x", CP_UTF8); }), u"\u00E9x");
    EXPECT_EQ(Copy<WCHAR>(1, [&](auto szTo, DWORD) { return printer.ConvertMultiByteToWide(szTo, "", CP_UTF8); }), u"");
}

class PrinterLanguage : public PrinterTest {};

TEST_F(PrinterLanguage, TheSetupMayNameAnother) {
    const PrinterData pPrinter = Open();
    PRINTER_SETUP* pSetup = pPrinter->GetPrinterSetup();
    ASSERT_TRUE(pSetup);
    pSetup->bLanguageOverride = TRUE;
    pSetup->dwLanguageID = 0x0407;
    WCHAR szText[40];
    pPrinter->GetString(356, szText, 40, nullptr, FALSE, 0);
    EXPECT_EQ(host::Text(szText), u"Umschlag");
    // A bare primary language without a sublanguage is enough to find a code page, and it counts
    // before the setup is saved.
    pSetup->dwLanguageID = 5;
    EXPECT_EQ(pPrinter->GetCodePage(), 1250u);
}

TEST_F(PrinterLanguage, DecidesTheCodePage) {
    constexpr struct {
        LANGID wLanguage;
        DWORD dwCodePage;
    } CASES[] = {{0x0409, 1252}, {0x041B, 852}, {0x042A, 1258}, {0x0419, 1251}, {0x0436, 1252}};
    for (const auto& c : CASES) {
        host::Settings().userLanguage = host::Settings().userLocale = c.wLanguage;
        CPrinterData printer;
        EXPECT_EQ(printer.GetCodePage(), c.dwCodePage) << c.wLanguage;
    }
    host::Settings().userLanguage = host::Settings().userLocale = 0x0419;   // has a script of its own: no other language serves
    const PrinterData pPrinter = Open();
    ASSERT_TRUE(pPrinter->GetPrinterSetup());
    pPrinter->GetPrinterSetup()->bLanguageOverride = TRUE;
    pPrinter->GetPrinterSetup()->dwLanguageID = 9;
    ASSERT_TRUE(pPrinter->SavePrinterSetup());
    EXPECT_EQ(pPrinter->GetCodePage(), 1251u);
    pPrinter->GetPrinterSetup()->dwMemorySize += 1024;
    ASSERT_TRUE(pPrinter->SavePrinterSetup());
    EXPECT_TRUE(Open()->GetPrinterSetup()->bLanguageOverride) << "others read it in the chosen language";
}
