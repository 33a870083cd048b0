/*
 * Checks which forced policies of the print management are left after CheckConstraints_TPH has
 * compared them with the printer, its setup and the running program. Check writes the flags into
 * the private data, runs the constraints and returns what remains, so each call starts afresh
 * while changes to model and setup persist.
 */
#include "api/PrivateBlocks.h"
#include "tests/printerdata/PrinterTest.h"

class PrintManagement : public PrinterTest {
protected:
    // The policies left of those set, by their bits.
    static DWORD Check(CPrinterData& printer, DWORD dwForceFlags) {
        PD_MAIN* pMain = printer.GetMainPrivateData();
        pMain->Qvpm.dwForceFlags = dwForceFlags;
        // A known start tells a count that was cleared, 0, from one that was raised, 21 in the
        // mail test.
        pMain->Qvpm.wOutlookCount = 10;
        printer.CheckConstraints_TPH();
        return pMain->Qvpm.dwForceFlags;
    }
    static constexpr DWORD FORCE_MONO = 1 << 1, FORCE_TONERLITE = 1 << 5, FORCE_DUPLEX = 1 << 6, FORCE_OUTLOOK = 1 << 7;
};

TEST_F(PrintManagement, ForcesOnlyWhatThePrinterCanDo) {
    const PrinterData pMono = Open(MONO), pColour = Open();
    ASSERT_TRUE(pMono->GetMainPrivateData() && pColour->GetMainPrivateData());
    EXPECT_EQ(Check(*pColour, 0), 0u);
    // Nothing was asked for, yet a monochrome printer always comes out as forced to mono.
    EXPECT_EQ(Check(*pMono, 0), FORCE_MONO);
    pMono->GetPrinterSetup()->DeviceFlags.bDuplexUnit = FALSE;
    EXPECT_EQ(Check(*pMono, FORCE_DUPLEX), FORCE_MONO);
    pMono->GetPrinterSetup()->DeviceFlags.bDuplexUnit = TRUE;
    EXPECT_EQ(Check(*pMono, FORCE_DUPLEX), FORCE_MONO | FORCE_DUPLEX);
    pColour->GetModelHeader()->Flags2.Color_UI_Type = 4;
    EXPECT_EQ(Check(*pColour, FORCE_TONERLITE), 0u);
}

TEST_F(PrintManagement, CountsPagesOfMailProgramsOnly) {
    const PrinterData pPrinter = Open();
    PD_MAIN* pMain = pPrinter->GetMainPrivateData();
    ASSERT_TRUE(pMain);
    EXPECT_EQ(Check(*pPrinter, FORCE_OUTLOOK), 0u);
    EXPECT_EQ(pMain->Qvpm.wOutlookCount, 0);
    host::Settings().programPath = u"C:\\Program Files\\OUTLOOK.EXE";
    pMain->Interleaving.bInterleaving = TRUE;
    pMain->DuplexFlags.bManualDuplex = pMain->DuplexFlags.bDuplexInstruction = TRUE;
    // In the mail program the Outlook policy stays and brings FORCE_MONO with it.
    EXPECT_EQ(Check(*pPrinter, FORCE_OUTLOOK), FORCE_MONO | FORCE_OUTLOOK);
    EXPECT_EQ(pMain->Qvpm.wOutlookCount, 21);
    EXPECT_TRUE(pMain->Qvpm.Changed.bMono && pMain->Qvpm.Changed.bOutlook);
}
