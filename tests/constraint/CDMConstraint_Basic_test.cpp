/*
 * Resets a print mode to the basic settings, applies the constraints after a change and checks
 * what is left of the secure watermark and the security package. Both depend on the basic
 * settings, so StartBasic resets first, turns both on and only then makes the change. The other
 * tests cover a repeated reset, the default resolution that returns once the settings are left,
 * and the quality stored for some models.
 */
#include "tests/constraint/ConstraintTest.h"

namespace {

class BasicSettings : public ConstraintTest {
protected:
    void StartBasic(Change change = nullptr) {
        StartAgain();
        Engine().ResetToBasicSettings(SettingsOf(m_devMode.Get()));
        Find<PD_SECUREWATERMARK>(PD_ID_SECUREWATERMARK)->bOn = Find<PD_SECURITYPACKAGE>(PD_ID_SECURITYPACKAGE)->bOn = 1;
        // Comes last, so that it is the only departure from the basic settings when Apply runs.
        if (change) change(Now());
    }
    bool IsWatermarkOn() { return Find<PD_SECUREWATERMARK>(PD_ID_SECUREWATERMARK)->bOn; }
    bool IsPackageOn() { return Find<PD_SECURITYPACKAGE>(PD_ID_SECURITYPACKAGE)->bOn; }
};

TEST_F(BasicSettings, ResetTwiceIsResetOnce) {
    // Moves values away from the basic ones, so that the first reset has work to do; the second is
    // then compared with it byte by byte.
    StartAgain([](const Situation& s) {
        s.main.PrintFlags.nTonerlite = 3, s.main.wColorCorrectStyle = 100, s.main.dwGamma = 10, s.main.ColorAdjust2.fValue[11] = 1;
        s.main.dwResolution = 1200, s.mode.dmPrintQuality = 1200;
    });
    Find<PD_WATERMARK>(PD_ID_WATERMARK)->bWatermarkOn = 1;
    Engine().ResetToBasicSettings(SettingsOf(m_devMode.Get()));
    EXPECT_EQ(m_devMode->dmPrintQuality, 600);
    EXPECT_EQ(Main().wResolutionIndex, m_pModel->ResIndex600);
    EXPECT_EQ(Main().wColorCorrectStyle, 0);
    EXPECT_EQ(Main().dwColorEntries[2], 2u);
    EXPECT_FALSE(Find<PD_WATERMARK>(PD_ID_WATERMARK)->bWatermarkOn);
    const Bytes once = m_devMode.GetBytes();
    Engine().ResetToBasicSettings(SettingsOf(m_devMode.Get()));
    EXPECT_EQ(GetDifferences(once, m_devMode.GetBytes()), std::vector<SIZE_T>());
}

TEST_F(BasicSettings, SecurityWatermarksNeedThem) {
    const struct {
        const char* szRule;
        Change change;
        // A change of layout or zoom costs only the watermark; one of colour, toner, resolution or
        // to PDF costs the package, too.
        bool bWatermark, bPackage;
    } cases[] = {
        {"basic", [](const Situation&) {}, true, true},
        {"layout", [](const Situation& s) { s.main.wPagesPerSheet = 2; }, false, true},
        {"zoom", [](const Situation& s) { s.main.wPrintSizeScale = 90; }, false, true},
        {"colour", [](const Situation& s) { s.main.ColorAdjust3.fValue[0] = 0.5F; }, false, false},
        {"contrast", [](const Situation& s) { s.main.sMonoContrast = -1; }, false, false},
        {"gamma", [](const Situation& s) { s.main.dwGamma = 18; }, false, false},
        {"host matching", [](const Situation& s) { s.main.wColorCorrectStyle = 21; }, false, false},
        {"toner saving", [](const Situation& s) { s.main.PrintFlags.nTonerlite = 1; }, false, false},
        {"other resolution", [](const Situation& s) { s.main.dwResolution = 1200; }, false, false},
        {"PDF", [](const Situation& s) { s.setup.bPdlID = s.main.wPDL = PDL_PDF; }, false, false},
    };
    for (const auto& [szRule, change, bWatermark, bPackage] : cases) {
        StartBasic(change);
        Apply();
        EXPECT_EQ(IsWatermarkOn(), bWatermark) << szRule;
        EXPECT_EQ(IsPackageOn(), bPackage) << szRule;
    }
    StartBasic();
    // An ordinary watermark rules out both.
    Find<PD_WATERMARK>(PD_ID_WATERMARK)->bWatermarkOn = 1;
    Apply();
    EXPECT_FALSE(IsWatermarkOn() || IsPackageOn());
}

TEST_F(BasicSettings, TheDefaultResolutionComesBackWhenTheyAreLeft) {
    Main().nQualityMode = QUALITY_CUSTOM;
    Main().dwCustomQualityResolution = 1200;
    Main().bCustomQualityFine = 0;
    Main().bCustomQualitySmoothing = 1;
    PRINTER_INFO_8W info = {m_devMode.Get()};
    // Stored as the printer's defaults, since these are what the resolution returns to: 1200
    // instead of the 600 of the reset.
    ASSERT_TRUE(m_pPrinterData->SetPrinterInfo(8, &info, 0));

    StartBasic([](const Situation& s) { s.main.wPagesPerSheet = 2; });
    Apply();
    EXPECT_EQ(Main().dwResolution, 1200u);
    EXPECT_EQ(Main().wResolutionIndex, m_pModel->ResIndexFine);
    EXPECT_EQ(m_devMode->dmYResolution, 1200);
    EXPECT_TRUE(Main().PrintFlags.bEdgeSmoothing);

    // Toner saving is a departure of its own, and with it the resolution stays at 600.
    StartBasic([](const Situation& s) { s.main.wPagesPerSheet = 2, s.main.PrintFlags.nTonerlite = 1; });   // chosen already
    Apply();
    EXPECT_EQ(Main().dwResolution, 600u);
    EXPECT_EQ(Main().PrintFlags.nTonerlite, 1u);
}

TEST_F(BasicSettings, SomeModelsNameTheirQualities) {
    // The reset picks the name whose index equals ResIndex600, here 7. In the fourth row custom
    // and proof both match, and custom wins with DMRES_DRAFT. Without a match dmPrintQuality keeps
    // its 1234.
    const struct {
        WORD wHigh, wProof, wDraft, wCustom;
        SHORT nQuality;
    } cases[] = {
        {7, 8, 9, 8, DMRES_HIGH}, {0, 7, 9, 0, DMRES_MEDIUM}, {0, 0, 7, 0, DMRES_LOW}, {0, 7, 9, 7, DMRES_DRAFT}, {0, 0, 0, 0, 1234}};
    for (const auto& [wHigh, wProof, wDraft, wCustom, nQuality] : cases) {
        StartAgain();
        m_pModel->Flags3.SysJapanese = 1;
        m_pModel->ResIndex600 = 7;
        m_pModel->ResIndexHighQua = wHigh, m_pModel->ResIndexProof = wProof;
        m_pModel->ResIndexDraft = wDraft, m_pModel->ResIndexCustom = wCustom;
        m_devMode->dmPrintQuality = 1234;
        Engine().ResetToBasicSettings(SettingsOf(m_devMode.Get()));
        EXPECT_EQ(m_devMode->dmPrintQuality, nQuality);
    }
}

}   // namespace
