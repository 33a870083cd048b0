/*
 * Checks which page template and which font are chosen for a language, and how the model's name
 * gets into a sheet's caption. The template tests change the host's settings or the printer's
 * setup and then ask ChoosePageTemplateID, whose flag selects between the document's page and the
 * device's. The font and caption tests call plain functions with their inputs.
 */
#include "sheet/PageTemplate.h"
#include "dialogs/DialogFont.h"
#include "sheet/SheetCaption.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class PageTemplate : public PrinterTest {};

TEST_F(PageTemplate, SuitsLanguageAndScreen) {
    host::AddFont({.face = u"East", .file = "", .charsets = {0, 128, 129}});   // else these languages aren't shown
    struct Screen {
        int dpi, cx, cy;
    };
    constexpr Screen USUAL = {96, 1920, 1080}, LOW = {96, 1024, 600}, MEDIUM = {120, 1920, 1080}, FINE = {144, 1920, 1200};
    // The rows differ in one thing at a time where it matters. English at 96 dpi gets 1153, but
    // 1156 on the low screen. Japanese gets 1153 on a Japanese system and 1151 on an English one.
    // Korean at 120 dpi gets 1160 with major version 10 and 1166 with 6. The device page is 1167
    // at 120 dpi, except for Japanese, and 110 elsewhere.
    const struct {
        LANGID language, systemLanguage;
        Screen screen;
        DWORD dwMajor;
        WORD wDocument, wDevice;
    } CASES[] = {
        {0x409, 0x409, USUAL, 10, 1153, 110},   {0x409, 0x409, LOW, 10, 1156, 110},     {0x409, 0x409, MEDIUM, 10, 1159, 1167},
        {0x407, 0x409, FINE, 10, 1168, 110},    {0x407, 0x409, MEDIUM, 10, 1161, 1167}, {0x407, 0x409, USUAL, 10, 1171, 110},
        {0x407, 0x409, LOW, 10, 1171, 110},     {0x410, 0x409, FINE, 10, 1162, 110},    {0x410, 0x409, {144, 1280, 1024}, 10, 1164, 110},
        {0x411, 0x411, USUAL, 10, 1153, 110},   {0x411, 0x409, USUAL, 10, 1151, 110},   {0x411, 0x409, MEDIUM, 10, 1158, 110},
        {0x412, 0x409, MEDIUM, 10, 1160, 1167}, {0x412, 0x409, MEDIUM, 6, 1166, 1167},  {0x412, 0x409, FINE, 6, 1165, 110},
    };
    for (const auto& [language, systemLanguage, screen, dwMajor, wDocument, wDevice] : CASES) {
        host::System& system = host::Settings();
        system.userLanguage = system.userLocale = language;
        system.systemLanguage = systemLanguage;
        system.dpi = screen.dpi;
        system.desktopWidth = screen.cx;
        system.desktopHeight = screen.cy;
        system.major = dwMajor;
        // Opened anew for each row, after the settings are in place, so nothing from the row
        // before can decide the result.
        const PrinterData pPrinterData = Open();
        EXPECT_EQ(ChoosePageTemplateID(*pPrinterData, true), wDocument) << std::hex << language << " at " << std::dec << screen.dpi;
        EXPECT_EQ(ChoosePageTemplateID(*pPrinterData, false), wDevice) << std::hex << language << " at " << std::dec << screen.dpi;
    }
}

TEST_F(PageTemplate, FollowsTheLanguageOfThePrinter) {
    const PrinterData pPrinterData = Open();
    PRINTER_SETUP* pSetup = pPrinterData->GetPrinterSetup();
    ASSERT_TRUE(pSetup);
    pSetup->dwLanguageID = 0x40C;
    EXPECT_EQ(ChoosePageTemplateID(*pPrinterData, true), 1153);
    // With the override on, the setup's language decides: 0x407 leads to 1171, the ID that German
    // users get at 96 dpi in the table above. The setup is changed in memory and not saved, so the
    // same pPrinterData must be asked.
    pSetup->bLanguageOverride = TRUE;
    pSetup->dwLanguageID = 0x407;
    EXPECT_EQ(ChoosePageTemplateID(*pPrinterData, true), 1171);
}

TEST_F(PageTemplate, TextsHaveTheFontOfTheirLanguage) {
    // The whole language ID counts, not just its primary part: 0x40C and 0xC0C are both French but
    // get different faces.
    const auto getFace = [](LANGID language) { return std::u16string(ChooseDialogFont(language, language).szFace); };
    EXPECT_EQ(getFace(0x40C), u"Segoe UI");
    EXPECT_EQ(getFace(0xC0C), u"Microsoft Sans Serif");
    EXPECT_EQ(getFace(0x816), u"Microsoft Sans Serif");
    const DialogFont japanese = ChooseDialogFont(0x411, 0x409);
    EXPECT_EQ(std::u16string(japanese.szFace), u"Ms UI Gothic");
    EXPECT_EQ(japanese.wPoints, 9);
    EXPECT_EQ(japanese.nCharSet, 128);
    // Comes last, because the faces expected above belong to the version set before.
    host::Settings().major = 5;
    EXPECT_EQ(getFace(0x409), u"Microsoft Sans Serif");
}

TEST(SheetCaption, NamesTheModelInThePrintersPlace) {
    const std::u16string model = u"KX 500 QZ";
    // The model begins with the printer's name, so replacing "KX" blindly in a caption that was
    // already changed would give "KX 500 QZ 500 QZ Properties". Where the name isn't found, the
    // model becomes the whole caption.
    const struct {
        std::u16string caption, printerName, expected;
    } CASES[] = {
        {u"KX Properties", u"KX", u"KX 500 QZ Properties"},
        {u"Eigenschaften von KX", u"KX", u"Eigenschaften von KX 500 QZ"},
        {u"KX 500 QZ Properties", u"KX", u"KX 500 QZ Properties"},   // again, with the next page
        {u"Eigenschaften von KX 500 QZ", u"KX", u"Eigenschaften von KX 500 QZ"},
        {u"Settings of KX now", u"KX", u"Settings of KX 500 QZ now"},
        {u"Settings", u"A printer with a long name", u"KX 500 QZ"},
        {u"", u"", u"KX 500 QZ"},
    };
    for (const auto& [caption, printerName, expected] : CASES) EXPECT_EQ(PutModelIntoCaption(caption, printerName, model), expected);
}

}   // namespace
