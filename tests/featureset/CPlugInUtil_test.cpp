/*
 * Exercises CPlugInUtil, through which a plug-in reaches its stored data, paper sizes, options,
 * names and device contexts. Each test builds one over the fixture's open printer. Several then
 * change the device mode, PD_MAIN or PRINTER_SETUP behind its back, so its answers have to follow
 * the printer's present state. The last test also answers the prompts that some options open.
 */
#include "featureset/CPlugInUtil.h"
#include <cstring>
#include "modeldata/ModelTests.h"
#include "platform/controls.h"
#include "tests/printerdata/OpenPrinterTest.h"

namespace {

class PlugInUtil : public OpenPrinterTest {
protected:
    void SetUp() override {
        OpenPrinterTest::SetUp();
        // Called for its effect alone, before a test asks for the main private data.
        m_pPrinter->GetDevModeW();
    }
};

TEST_F(PlugInUtil, KeepsAPlugInsDataUnlessTheyDontFit) {
    CPlugInUtil util(*m_pPrinter);
    // "none" stands for a refusal, which keeps a missing entry apart from one that is stored but
    // empty.
    const auto read = [&]() -> std::string {
        void* pData = nullptr;
        WORD cbData = 0;
        return util.GetPlugInData(7, &pData, &cbData) ? std::string(static_cast<char*>(pData), cbData) : "none";
    };
    EXPECT_EQ(read(), "none");
    // Each entry replaces the one before under the same number: equally long, then longer, then
    // empty, which still counts as stored.
    for (const std::string data : {"apple", "grape", "watermelon", ""}) {
        EXPECT_EQ(util.SetPlugInData(7, data.data(), static_cast<WORD>(data.size())), 1u);
        EXPECT_EQ(read(), data);
    }
    EXPECT_EQ(util.SetPlugInData(7, "kept", 4), 1u);
    const std::vector<BYTE> large(0xFFFF);
    // Data as large as the whole area can't fit, nor can the largest WORD, where adding anything
    // in 16 bits would wrap round. The refusal must come before the old entry is given up, as
    // "kept" has to survive.
    for (const WORD cbData : {WORD{PD_AREA_SIZE}, WORD{0xFFFF}}) EXPECT_EQ(util.SetPlugInData(7, large.data(), cbData), 0u);
    EXPECT_EQ(read(), "kept");
}

TEST_F(PlugInUtil, TurnsThePaperAsTheLayoutDemands) {
    PD_MAIN& main = *m_pPrinter->GetMainPrivateData();
    CPlugInUtil util(*m_pPrinter);
    const auto isTurned = [&](WORD wPages, bool bTurned, bool bBooklet, WORD nKind) {
        main.wPagesPerSheet = wPages;
        main.Nup.bTurned = bTurned;
        main.Booklet.bBooklet = bBooklet;
        main.Booklet.nBookletKind = nKind;
        const PlugInPaperInfo paper = *util.GetDestPaperInfo();
        return paper.fWidth > paper.fLength;
    };
    EXPECT_FALSE(isTurned(1, true, false, 0));
    EXPECT_FALSE(isTurned(2, false, false, 0));
    // Booklet kind 1 keeps the paper upright, but only while bBooklet is set: the next line has
    // the same kind without a booklet and turns.
    EXPECT_FALSE(isTurned(2, true, true, 1));
    EXPECT_TRUE(isTurned(2, true, false, 1));
    for (const WORD nKind : {0, 2, 3}) EXPECT_TRUE(isTurned(2, true, true, nKind));
    // Turning a page that is already wide makes it tall, so the destination is no longer wider
    // than long, while the source paper stays wide.
    m_pPrinter->GetDevModeW()->dmOrientation = DMORIENT_LANDSCAPE;
    EXPECT_FALSE(isTurned(2, true, false, 0));
    const PlugInPaperInfo paper = *util.GetSourcePaperInfo();
    EXPECT_GT(paper.fWidth, paper.fLength);
}

TEST_F(PlugInUtil, ReachesOptionsNamesAndDeviceContexts) {
    CPlugInUtil util(*m_pPrinter);
    DWORD dwDuplex = DMDUP_HORIZONTAL;
    EXPECT_EQ(util.SetOption(22, &dwDuplex), 1u);
    EXPECT_EQ(util.GetDevMode()->dmDuplex, DMDUP_HORIZONTAL);
    // A refused option leaves no error behind: the last error is still 0.
    EXPECT_EQ(util.GetOption(4444, &dwDuplex), 0u);
    EXPECT_EQ(util.GetOptionLastError(), 0u);
    EXPECT_STREQ(util.GetPrinterNameA(), "Sample Colour");
    EXPECT_STREQ(util.GetDriverNameA(), "Sample Colour");
    const HDC hdc = util.CreatePrinterDC();
    // Resetting gives back the same handle, so a single DeleteDC is enough.
    EXPECT_EQ(util.ResetPrinterDC(hdc), hdc);
    DeleteDC(hdc);
    EXPECT_EQ(util.ResetPrinterDC(nullptr), nullptr);
}

// A job's own login and account: as they are fixed, or as its user answers now.
TEST_F(PlugInUtil, TellsWhoPaysForTheJob) {
    constexpr DWORD ACCOUNT = 3101, LOGIN = 3110;
    constexpr WORD PROMPT = 153;
    enum Control { CODE = 1003, ID = 1008, PASSWORD = 1009 };
    PRINTER_SETUP& setup = *m_pPrinter->GetPrinterSetup();
    CPlugInUtil util(*m_pPrinter);
    const auto ask = [&](DWORD dwOption) {
        // The buffer starts out zeroed, so an answer that writes nothing reads as an empty text.
        std::vector<char> text(1347);
        return util.GetOption(dwOption, text.data()) ? std::string(text.data()) : "refused";
    };
    setup.JobFlags.bJobAccounting = setup.JobFlags.bAskAccountCode = setup.bAccountList = setup.bUserLogin = 0;
    EXPECT_EQ(ask(ACCOUNT), "refused");
    EXPECT_EQ(ask(LOGIN), "refused");

    setup.JobFlags.bJobAccounting = setup.bFixedAccountCode = setup.bUserLogin = 1;
    setup.bLoginList = setup.bAskLogin = 0;
    std::strcpy(setup.szAccountCode, "1234567");
    // Where ID and password lie in the setup is looked up by the model header, hence the detour
    // through In.
    const LOGIN_FIELDS fields = GetLoginFields(m_pPrinter->GetModelHeader());
    std::strcpy(fields.ID.In(&setup), "anna");
    std::strcpy(fields.Password.In(&setup), "s3cret");
    EXPECT_EQ(ask(ACCOUNT), "1234567");
    EXPECT_EQ(ask(LOGIN), "anna,s3cret");

    setup.bUserLogin = setup.bFixedAccountCode = 0;
    setup.JobFlags.bAskAccountCode = 1;
    // With no stored code left, the answer can only come from the prompt.
    setup.szAccountCode[0] = 0;
    host::OnDialog(PROMPT, [](HWND hwnd) {
        host::Type(GetDlgItem(hwnd, CODE), u"7654321");
        host::Click(hwnd, IDOK);
    });
    EXPECT_EQ(ask(ACCOUNT), "7654321");
    host::OnDialog(PROMPT, [](HWND hwnd) { host::Press(hwnd, VK_ESCAPE); });
    // A cancelled prompt still grants the option, with an empty code instead of a refusal.
    EXPECT_EQ(ask(ACCOUNT), "");

    setup.bUserLogin = setup.bAskLogin = 1;   // each question has its own prompt
    host::OnDialog(PROMPT, [](HWND hwnd) {
        // One handler serves both prompts: it types only into visible fields, so the account
        // question gets the code and the login question gets ID and password.
        for (const auto& [nControl, szText] : {std::pair{CODE, u"1234"}, {ID, u"berta"}, {PASSWORD, u"s3cret"}})
            if (const HWND hwndField = GetDlgItem(hwnd, nControl); IsWindowVisible(hwndField)) host::Type(hwndField, szText);
        host::Click(hwnd, IDOK);
    });
    EXPECT_EQ(ask(ACCOUNT), "1234");
    EXPECT_EQ(ask(LOGIN), "berta,s3cret");
}

}   // namespace
