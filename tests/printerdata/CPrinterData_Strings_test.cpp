/*
 * Checks which text GetString finds for an id when the user's language, the driver's resource
 * modules or the model's brand flags change. The tests write small string tables into the modules
 * and set the language before a printer is opened, then compare result and text together through
 * Get. A positive result is the length of the text; -1 comes with an English text that stands in
 * for a missing one, and also when there is none at all.
 */
#include "tests/Folders.h"
#include "tests/StringResources.h"
#include "tests/printerdata/PrinterTest.h"

class PrinterStrings : public PrinterTest {
protected:
    // What an operation answers with the text, in a buffer of exactly the size told.
    struct Answer {
        LONG nResult;
        host::Text text;
        bool operator==(const Answer&) const = default;
        friend std::ostream& operator<<(std::ostream& out, const Answer& answer) {
            return out << answer.nResult << " " << Utf8FromUtf16(answer.text);
        }
    };
    static Answer Get(CPrinterData& printer, WORD wStringID, bool bEnglish = false, DWORD cchText = 400) {
        const std::unique_ptr<WCHAR[]> szText(new WCHAR[cchText]);
        // The question marks make it visible if the call leaves the buffer untouched, since the
        // text is then no longer empty.
        std::fill_n(szText.get(), cchText, u'?');
        const LONG nResult = printer.GetString(wStringID, szText.get(), cchText, nullptr, bEnglish, 0);
        return {nResult, szText.get()};
    }
    // 0x0407 is German as spoken in Germany. Call it before opening the printer whose texts are
    // wanted in German.
    static void SpeakGerman() { host::Settings().userLanguage = host::Settings().userLocale = 0x0407; }

    static std::filesystem::path GetDriverFile(const host::Text& name) { return PlatformPath(DRIVER_FOLDER + name); }
    static void WriteTexts(const std::map<WORD, std::string>& texts, const host::Text& module = u"QVRc60_X.dll") {
        StringResources::Write(GetDriverFile(module), texts);
    }

    // A driver that has a partner's module with texts beside its own.
    static void AddPartnerTexts(const std::string& text) {
        const host::Text module = u"QVEM60_X.dll";
        // The copy supplies a complete module, in which the next line replaces the texts. The
        // driver is then registered again, with the new module among its dependent files.
        std::filesystem::copy_file(MODULE_FOLDER + "/QVRc60_X.dll", GetDriverFile(module));
        WriteTexts({{101, text}}, module);
        host::AddDriver({COLOUR, u"QVUU60_X.dll", u"SMPC1412.XML", u"QVUU60_X.dll", {u"QVRc60_X.dll", module, u"SMPC1412.DAT"}});
    }
};

TEST_F(PrinterStrings, EverythingThatTheSampleModelsHaveHasANameInBothLanguages) {
    constexpr SIZE_T NAME_PLACE = offsetof(MD_PAPERSIZE, StringID);
    // The five kinds of record keep their string id at the same offset, so one number serves for
    // all of them. Device options are checked with their own offset.
    static_assert(NAME_PLACE == offsetof(MD_MEDIATYPE, StringID) && NAME_PLACE == offsetof(MD_PAPERSOURCE, StringID) &&
                  NAME_PLACE == offsetof(MD_OUTPUTBIN, StringID) && NAME_PLACE == offsetof(MD_RESOLUTION, StringID));
    const auto check = [](CPrinterData& printer, WORD wKind, SIZE_T cbPlace) {
        for (WORD i = 0; i < printer.GetModelRecordCount(wKind); ++i) {
            WORD wStringID;
            std::memcpy(&wStringID, reinterpret_cast<const BYTE*>(printer.GetModelRecord(wKind, i)) + cbPlace, sizeof wStringID);
            // English standing in for a missing German name would give -1, so this also fails for
            // a name that is merely not translated.
            EXPECT_GT(Get(printer, wStringID).nResult, 0) << wStringID;
        }
    };
    for (bool bGerman : {false, true}) {
        if (bGerman) SpeakGerman();
        for (const WCHAR* szPrinter : {COLOUR, MONO}) {
            const PrinterData pPrinter = Open(szPrinter);
            ASSERT_TRUE(pPrinter->GetModelHeader());
            for (WORD wKind : {MD_KIND_PAPERSIZE, MD_KIND_MEDIATYPE, MD_KIND_PAPERSOURCE, MD_KIND_OUTPUTBIN, MD_KIND_RESOLUTION})
                check(*pPrinter, wKind, NAME_PLACE);
            check(*pPrinter, MD_KIND_DEVICEOPTION, offsetof(MD_DEVICEOPTION, StringID));
            EXPECT_EQ(Get(*pPrinter, 362).text, bGerman ? u"D\u00FCnnes Papier" : u"Thin");
            EXPECT_EQ(pPrinter->GetResourceLangID(), bGerman ? 0x0407u : 9u);
        }
    }
}

TEST_F(PrinterStrings, EnglishStandsInForWhatIsNotTranslated) {
    // Table 170 is the English one and 172 the German one, by the language numbers 9 and 7 in
    // their first lines. 273 holds a single text, which id 2050 returns without the line ends
    // behind it.
    WriteTexts({{170, "[0009]\n1 \"one\"\n2 \"two\"\n"}, {172, "[0007]\n1 \"eins\"\n"}, {273, "the whole text\n\n"}});
    SpeakGerman();
    const PrinterData pPrinter = Open();
    EXPECT_EQ(Get(*pPrinter, 1, true), (Answer{3, u"one"}));   // first, so that it decides nothing for the others
    EXPECT_EQ(Get(*pPrinter, 1), (Answer{4, u"eins"}));
    EXPECT_EQ(Get(*pPrinter, 2), (Answer{-1, u"two"}));
    EXPECT_EQ(Get(*pPrinter, 3), (Answer{-1, u""}));
    EXPECT_EQ(Get(*pPrinter, 1), (Answer{4, u"eins"}));
    // Three places take two characters and the terminator, so the text is cut and the result is 2.
    EXPECT_EQ(Get(*pPrinter, 1, false, 3), (Answer{2, u"ei"}));
    EXPECT_EQ(Get(*pPrinter, 2050).text, u"the whole text");

    host::Settings().userLanguage = host::Settings().userLocale = 0x0406;   // a language that the module doesn't speak
    const PrinterData pDanish = Open();
    EXPECT_EQ(Get(*pDanish, 2), (Answer{3, u"two"}));
    EXPECT_EQ(pDanish->GetResourceLangID(), 9u);
}

TEST_F(PrinterStrings, PartnerBrandsHaveTextsOfTheirOwn) {
    WriteTexts({{170, "[0009]\n1 \"one\"\n21 \"toner\"\n50 \"lite\"\n5925 \"common\"\n"}});
    AddPartnerTexts("[0009]\n1 \"partner\"\n21 \"no\"\n5925 \"partner toner\"\n");
    // The partner's module is registered but has no effect as long as the model does not carry the
    // partner's flag.
    EXPECT_EQ(Get(*Open(), 1).text, u"one");

    const PrinterData pPrinter = Open();
    pPrinter->GetModelHeader()->Flags1.OEM_ID = TRUE;
    EXPECT_EQ(Get(*pPrinter, 1).text, u"partner");
    // Asking for English explicitly goes past the partner's texts to the driver's own module.
    EXPECT_EQ(Get(*pPrinter, 1, true).text, u"one");
    EXPECT_EQ(Get(*pPrinter, 5925).text, u"partner toner");
    pPrinter->GetModelHeader()->Flags6.OEM_Toner_lite = TRUE;
    // For a lite model id 21 gets the text of id 50, and 5925 comes from the driver's own module
    // again, although the partner has one.
    EXPECT_EQ(Get(*pPrinter, 21).text, u"lite");
    EXPECT_EQ(Get(*pPrinter, 5925).text, u"common");
}

TEST_F(PrinterStrings, AMissingModuleIsLookedForOnce) {
    std::filesystem::remove(GetDriverFile(u"QVRc60_X.dll"));
    const PrinterData pPrinter = Open();
    EXPECT_EQ(Get(*pPrinter, 385), (Answer{0, u""}));
    // The first request looks for the module and answers 0. The different answer to the second
    // shows that the failure is remembered.
    EXPECT_EQ(Get(*pPrinter, 385), (Answer{-1, u""}));
    EXPECT_EQ(pPrinter->GetResourceModule(), nullptr);
}
