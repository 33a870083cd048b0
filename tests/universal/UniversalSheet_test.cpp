// The sheets of a universal printer, as programs open them.
#include "common/SpoolerPorts.h"
#include "host/ConfigurationTool.h"
#include "platform/driver.h"
#include "tests/universal/UniversalPrinter.h"

namespace {

class UniversalSheet : public UniversalPrinter {
protected:
    static constexpr WORD SELECTION = 829, STATUS = 825;

    void SetUp() override {
        UniversalPrinter::SetUp();
        Put(DRIVER_FOLDER + host::Text(u"vact2.exe"), "program");
        PlayConfigurationTool();
        host::OnDialog(STATUS, [](HWND) {});
        host::OnSheet([this](HWND hwndSheet) {
            ++m_nSheets;
            host::Click(hwndSheet, IDOK);
        });
    }
    void TearDown() override {
        EXPECT_EQ(host::Unanswered(), std::vector<host::Text>());
        UniversalPrinter::TearDown();
    }

    LONG OpenPreferences() const { return host::OpenSheet(GetModule(), nullptr, UNIVERSAL, nullptr, nullptr, DM_PROMPT | DM_USER_DEFAULT); }
    LONG OpenProperties() const { return host::OpenDeviceSheet(GetModule(), nullptr, UNIVERSAL); }

    int m_nSheets = 0;
};

TEST_F(UniversalSheet, OpensOnlyForAPrinterWithADevice) {
    constexpr char16_t EDITOR[] = u"C:\\Apps\\Editor.exe", EXPLORER[] = u"C:\\Windows\\explorer.exe", CONSOLE[] = u"C:\\Windows\\mmc.exe";
    const struct {
        const WCHAR* szProgram;
        bool bProperties, bEndsWindow;   // the one around the sheet, with the program's other pages
    } cases[] = {{EDITOR, false, false}, {EDITOR, true, false}, {EXPLORER, false, true}, {CONSOLE, false, false}, {CONSOLE, true, true}};
    host::OnDialog(SELECTION, [](HWND hwnd) { host::Click(hwnd, IDCANCEL); });
    for (const auto& [szProgram, bProperties, bEndsWindow] : cases) {
        host::Settings().programPath = szProgram;
        host::TakeLog();
        EXPECT_EQ(bProperties ? OpenProperties() : OpenPreferences(), CPSUI_CANCEL);
        const std::vector<host::Text> log = host::TakeLog();
        EXPECT_EQ(std::ranges::find(log, u"property sheet: the module asked to quit") != log.end(), bEndsWindow)
            << Utf8FromUtf16(szProgram) << bProperties;
    }
    EXPECT_EQ(m_nSheets, 0);
}

TEST_F(UniversalSheet, OnlyOneAtATimeAsksForTheDevice) {
    int nSelections = 0;
    host::OnDialog(SELECTION, [&](HWND hwnd) {
        ++nSelections;
        EXPECT_EQ(OpenPreferences(), CPSUI_CANCEL);
        EXPECT_EQ(OpenProperties(), CPSUI_CANCEL);
        EndDialog(hwnd, IDOK);
    });
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    EXPECT_EQ(nSelections, 1);
    EXPECT_EQ(m_nSheets, 1);
}

}   // namespace
