#include "api/ModelIds.h"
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

// Others save something else, or another language for everybody, an hour later.
TEST_F(PdlSettingOfUser, StaysUntilTheLanguageOfAllChanges) {
    constexpr ULONGLONG HOUR = 36'000'000'000;
    host::Settings().clock = 0x01DB000000000000;
    const PrinterData pOfUser = Open();
    DEVMODEW* const pDevMode = pOfUser->GetDevModeW();
    for (const BYTE bMode : {1, 0}) {   // the second time in place of the own one
        ASSERT_TRUE(ChangePdlSetting(*pOfUser, *pDevMode, [=](PRINTER_SETUP& setup) {
            setup.SaveFlags.bSaveToFile = 1;
            setup.bSaveMode = bMode;
        }));
        EXPECT_TRUE(pOfUser->OverwritePrinterSetupPDL(nullptr));
    }
    const auto isKept = [&](auto change) {
        host::Settings().clock += HOUR;
        const PrinterData pOfAll = Open();
        change(*pOfAll->GetPrinterSetup());
        EXPECT_TRUE(pOfAll->SavePrinterSetup());
        return Open()->OverwritePrinterSetupPDL(FindBlock<PD_PDLSETTING>(pDevMode)) != FALSE;
    };
    EXPECT_TRUE(isKept([](PRINTER_SETUP& setup) { setup.dwMemorySize = 1024; }));
    EXPECT_TRUE(isKept([](PRINTER_SETUP& setup) { setup.DeviceFlags.bHardDisk ^= 1; }));
    EXPECT_FALSE(isKept([](PRINTER_SETUP& setup) { setup.bPdlID = PDL_PDF; }));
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
