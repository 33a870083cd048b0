// The universal driver's dialogs, as a person meets them.
#include "host/DesktopFonts.h"
#include "tests/TidyWindow.h"
#include "tests/printerdata/PrinterTest.h"
#include "universal/dialogs/CUPDSelectDlg.h"

namespace {

class UniversalDialogs : public PrinterTest {
protected:
    static constexpr WORD SELECTION = 829, ABOUT = 1143;
    static constexpr int NAVIGATION = 1083, LOGO = 1942;

    void SetUp() override {
        PrinterTest::SetUp();
        AddDesktopFonts();
        m_hDriver.reset(LoadLibraryW((host::Text(DRIVER_FOLDER) + u"QVUU60_X.dll").c_str()));
    }
    void TearDown() override {
        m_hDriver.reset();
        PrinterTest::TearDown();
    }

    static void Look(HWND hwnd, const std::string& where) {
        static const char* const szFolder = getenv("DIALOG_PICTURES");
        if (szFolder) host::Picture(hwnd, std::string(szFolder) + "/" + where + ".png");
        ExpectTidyWindow(hwnd, where);
    }

    ModuleHandle m_hDriver;   // with the dialogs
};

TEST_F(UniversalDialogs, NothingIsCutOffOrOverlaps) {
    for (const LANGID language : {0x0409, 0x0407, 0x040D}) {
        for (const int nDpi : {96, 144}) {
            host::Settings().userLanguage = language;
            host::Settings().dpi = nDpi;
            const std::string variant = " " + std::to_string(language) + " " + std::to_string(nDpi);
            const PrinterData pPrinter = Open();
            host::OnDialog(ABOUT, [&](HWND hwnd) {
                Look(hwnd, "About" + variant);
                host::Click(hwnd, IDOK);
            });
            host::OnDialog(language == 0x040D ? 1144 : SELECTION, [&](HWND hwnd) {
                for (const int nRow : {0, 1, 2, 3}) {
                    host::Choose(GetDlgItem(hwnd, NAVIGATION), nRow);
                    Look(hwnd, "Selection" + std::to_string(nRow) + variant);
                }
                host::Click(hwnd, LOGO);
                host::Click(hwnd, IDCANCEL);
            });
            EXPECT_FALSE(CUPDSelectDlg(*pPrinter, m_hDriver.get()).Choose());
        }
    }
}

}   // namespace
