/*
 * Asks an open printer for resolutions and checks which one it settles on, given what the model
 * and the chosen printer language offer. Ask writes the request straight into the device mode, the
 * main settings and the setup of the printer object, then runs ValidateResolution; the tests read
 * the outcome from those same structures. Two tests go on to change model records in memory and
 * validate a second time, so they call Ask first to have a printer open. The last test opens its
 * printer itself, since it has no main settings for Ask to write to.
 */
#include "api/ModelIds.h"
#include "modeldata/CPrinterCommonData.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class ResolutionCheck : public PrinterTest {
protected:
    void TearDown() override {
        // Released here because a member would otherwise live on until the fixture is destroyed,
        // which is after the base class has torn down.
        m_pData.reset();
        PrinterTest::TearDown();
    }

    // Opens a printer that prints in the given language and asks it for a resolution.
    void Ask(const WCHAR* szPrinterName, PdlId nPDL, SHORT nX, SHORT nY) {
        m_pData = Open(szPrinterName);
        m_pDevMode = m_pData->GetDevModeW();
        m_pMain = m_pData->GetMainPrivateData();
        m_pData->GetPrinterSetup()->bPdlID = static_cast<BYTE>(nPDL);
        // Fine mode starts switched on, so a 0 found afterwards comes from the validation.
        m_pMain->Fine.bFineMode = 1;
        m_pMain->nQualityMode = QUALITY_CUSTOM;
        m_pMain->dwCustomQualityResolution = 0;
        m_pDevMode->dmPrintQuality = nX;
        m_pDevMode->dmYResolution = nY;
        EXPECT_TRUE(m_pData->ValidateResolution());
    }

    PrinterData m_pData;
    DEVMODEW* m_pDevMode = nullptr;
    PD_MAIN* m_pMain = nullptr;
};

TEST_F(ResolutionCheck, FindsOneThatModelAndLanguageCanPrint) {
    // nX is expected in both directions. The width decides: 1200 x 600 ends as 1200 x 1200, and
    // 1234, which MONO does not offer, ends as 600 x 600. DMRES_HIGH is negative, a quality and
    // not a number of dots.
    const struct {
        const WCHAR* szPrinterName;
        PdlId nPDL;
        SHORT nAskedX, nAskedY, nX;
        WORD wIndex;
        BYTE bFineMode;
    } cases[] = {
        {COLOUR, PDL_PCLXL, 1200, 1200, 1200, 1, 1}, {COLOUR, PDL_PCL5C, 1200, 1200, 600, 0, 1},
        {COLOUR, PDL_PDF, 1200, 1200, 600, 0, 0},    {COLOUR, PDL_PCLXL, 1200, 600, 1200, 1, 1},   // the first of the same width
        {MONO, PDL_PCL5E, 300, 300, 300, 0, 1},      {MONO, PDL_PCL5E, 1234, 300, 600, 1, 1},
        {MONO, PDL_PCLXL, DMRES_HIGH, 0, 600, 1, 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.nAskedX << " x " << c.nAskedY << ", language " << c.nPDL);
        Ask(c.szPrinterName, c.nPDL, c.nAskedX, c.nAskedY);
        EXPECT_EQ(m_pDevMode->dmPrintQuality, c.nX);
        EXPECT_EQ(m_pDevMode->dmYResolution, c.nX);
        EXPECT_EQ(m_pMain->wResolutionIndex, c.wIndex);
        EXPECT_EQ(m_pMain->Fine.bFineMode, c.bFineMode);
    }
}

TEST_F(ResolutionCheck, TakesQualitiesFromTheModel) {
    for (const bool bOwnDraft : {false, true})
        for (const SHORT nQuality : {DMRES_HIGH, DMRES_MEDIUM, DMRES_LOW, DMRES_DRAFT}) {
            SCOPED_TRACE(testing::Message() << nQuality << (bOwnDraft ? ", a fourth quality" : ""));
            Ask(COLOUR, PDL_PCLXL, 600, 600);
            MD_BASE* pBase = m_pData->GetModelHeader();
            // Set after Ask has validated once, so the flag takes effect only with the second
            // ValidateResolution below.
            pBase->Flags3.SysJapanese = bOwnDraft;
            m_pDevMode->dmPrintQuality = nQuality;
            m_pDevMode->dmYResolution = 0;
            EXPECT_TRUE(m_pData->ValidateResolution());
            // The fourth quality changes both ends of the list, draft and high; low and medium
            // keep their entries.
            const WORD indexes[] = {bOwnDraft ? pBase->ResIndexCustom : pBase->ResIndexDraft, pBase->ResIndexDraft, pBase->ResIndexProof,
                                    bOwnDraft ? pBase->ResIndexDefault : pBase->ResIndexHighQua};
            // The DMRES values run from -1 for draft to -4 for high, so -1 - nQuality gives 0 to
            // 3: DMRES_HIGH reads indexes[3].
            EXPECT_EQ(m_pMain->wResolutionIndex, indexes[-1 - nQuality]);
            EXPECT_GE(m_pDevMode->dmYResolution, 600);
        }
}

TEST_F(ResolutionCheck, KeepsTheQualityModeInStep) {
    Ask(COLOUR, PDL_PCLXL, 600, 600);
    MD_PDLRESOLUTION* pPDL = m_pData->GetPrinterCommonData()->GetPDLResolutionRecord(PDL_PCLXL);
    // With just two resolutions left, the expected modes follow from these lines: high quality
    // means 1200 dpi and standard 600.
    pPDL->NumRes = 2;
    pPDL->RangeRes[0] = pPDL->DefResHighQua = RES_1200;
    pPDL->RangeRes[1] = pPDL->DefResProof = RES_600_FINE;   // stands for 600 dpi, too
    pPDL->DefResDraft = RES_300;
    pPDL->MaskPrintQua = 1 << QUALITY_HIGH | 1 << QUALITY_STANDARD;
    // The outcome depends on the mode before as well as on the resolution: 600 dpi stays standard
    // when it was standard, but becomes custom when the mode was high.
    const struct {
        SHORT nDpi;
        QualityMode before, after;
    } cases[] = {
        {1200, QUALITY_DRAFT, QUALITY_HIGH}, {1200, QUALITY_HIGH, QUALITY_HIGH},    {600, QUALITY_STANDARD, QUALITY_STANDARD},
        {600, QUALITY_HIGH, QUALITY_CUSTOM}, {600, QUALITY_CUSTOM, QUALITY_CUSTOM},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.nDpi << " dpi in mode " << c.before);
        m_pDevMode->dmPrintQuality = m_pDevMode->dmYResolution = c.nDpi;
        m_pMain->nQualityMode = c.before;
        // 300 is a marker that must survive in the named modes. Only custom replaces it, so 600
        // dpi ends with 600 here.
        m_pMain->dwCustomQualityResolution = 300;
        m_pData->ValidateResolution();
        EXPECT_EQ(m_pMain->nQualityMode, c.after);
        EXPECT_EQ(m_pMain->dwCustomQualityResolution, c.after == QUALITY_CUSTOM ? c.nDpi : 300);
    }
}

TEST_F(ResolutionCheck, FallsBackTo300DpiWithoutSettings) {
    for (const WCHAR* szModule : {u"QVFs60_X.dll", u"QVPd60_X.dll"}) DeleteFileW((host::Text(DRIVER_FOLDER) + szModule).c_str());
    m_pData = Open();
    m_pDevMode = m_pData->GetDevModeW();
    ASSERT_FALSE(m_pData->GetMainPrivateData());
    // The call reports failure and yet leaves a resolution in the device mode.
    EXPECT_FALSE(m_pData->ValidateResolution());
    EXPECT_EQ(m_pDevMode->dmPrintQuality, 300);
}

}   // namespace
