#include "printerdata/PdlSetting.h"
#include "printerdata/SaveStamp.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class PdlSettingOfUser : public PrinterTest {
protected:
    // Sets another printer language in a device mode and saves it as a program does in which users set up printers.
    void Save(const host::Text& programPath) {
        host::Settings().programPath = programPath;
        const PrinterData pPrinterData = Open();
        ASSERT_TRUE(pPrinterData->GetPrinterSetup());
        ASSERT_TRUE(pPrinterData->GetDevModeW());
        Bytes block = MakeBlock({PD_ID_PDLSETTING}, sizeof(PD_PDLSETTING));
        std::fill(block.begin() + sizeof(PD_HEADER), block.end(), 0);
        auto* pSetting = reinterpret_cast<PD_PDLSETTING*>(block.data());
        pSetting->bPdlEntry = 1;
        pSetting->wVpdlOptions = 4;
        pPrinterData->PutPrivateBlock(&pSetting->Header, pPrinterData->GetDevModeW());
        m_before = ReadValue("Setup");
        EXPECT_TRUE(pPrinterData->SavePdlSetting(FALSE));
        DWORD cbSetting = sizeof m_saved;
        m_bSaved = pPrinterData->GetUserReg("PdlSetting", &m_saved, &cbSetting);
    }

    Bytes m_before;
    PD_PDLSETTING m_saved = {};
    BOOL m_bSaved = FALSE;
};

TEST_F(PdlSettingOfUser, IsSavedWhereUsersSetUpPrinters) {
    Save(u"C:\\Windows\\Explorer.EXE");
    ASSERT_TRUE(m_bSaved);
    SYSTEMTIME now;
    GetSystemTime(&now);
    EXPECT_EQ(m_saved.dwSaveDate >> 16, now.wYear);
    EXPECT_EQ(m_saved.wVpdlOptions, 4);
    const Bytes setup = ReadValue("Setup");
    ASSERT_EQ(setup.size(), sizeof(PRINTER_SETUP));
    EXPECT_EQ(reinterpret_cast<const PRINTER_SETUP*>(setup.data())->dwSize, sizeof(PRINTER_SETUP));
    EXPECT_EQ(ReadValue("Setup_Copy"), setup);
}

TEST_F(PdlSettingOfUser, IsLeftAloneByOtherPrograms) {
    Save(u"C:\\Program Files\\Editor.exe");
    EXPECT_FALSE(m_bSaved);
    EXPECT_EQ(ReadValue("Setup"), m_before);
}

// Both may be saved within a second, by clocks that differ.
TEST_F(PdlSettingOfUser, WinsOverASetupThatWasJustSaved) {
    const PrinterData pPrinterData = Open();
    PRINTER_SETUP& setup = *pPrinterData->GetPrinterSetup();
    DEVMODEW* const pDevMode = pPrinterData->GetDevModeW();
    StampNow(setup);
    setup.dwSaveDate += 1 << 16;   // in a year
    ASSERT_TRUE(ChangePdlSetting(*pPrinterData, *pDevMode, [](PRINTER_SETUP& changed) { changed.SaveFlags.bSaveToFile = 1; }));
    EXPECT_TRUE(pPrinterData->OverwritePrinterSetupPDL(FindBlock<PD_PDLSETTING>(pDevMode)));
    EXPECT_TRUE(setup.SaveFlags.bSaveToFile);
}

// The record's own size comes from the store and may be wrong.
TEST_F(PdlSettingOfUser, WritesOnlyWhatWasStored) {
    Open()->GetPrinterSetup();
    for (const DWORD dwSize : {0u, 100000u}) {
        Bytes setup = ReadValue("Setup");
        ASSERT_EQ(setup.size(), sizeof(PRINTER_SETUP));
        reinterpret_cast<PRINTER_SETUP*>(setup.data())->dwSize = dwSize;
        WriteValue("Setup", setup);
        Save(u"C:\\Windows\\System32\\mmc.exe");
        EXPECT_EQ(ReadValue("Setup").size(), sizeof(PRINTER_SETUP));
    }
}

}   // namespace
