/*
 * Checks the policies by which print settings are forced or restricted. A test puts force bits and
 * former values into the main private block of a device mode, calls one of the policy methods, and
 * reads the new value from the same block, often with the bit in Qvpm.Changed that notes a change.
 * UpdatePolicies stands before that step: it works out the force bits from the policy, the model
 * and the printer's setup. The tests also alter the model and the setup directly, since both
 * belong to the printer opened for the single test.
 */
#include "api/ModelIds.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class Policies : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        Start(COLOUR);
    }
    void TearDown() override {
        // Left to the destructor, the printer would be closed only after the base class has
        // cleaned up.
        m_pData.reset();
        PrinterTest::TearDown();
    }

    void Start(const WCHAR* szPrinter) {
        // The assignment closes the former printer, and with it go the data that the pointers
        // refer to. All of them have to be fetched again, so tests change the printer only through
        // Start.
        m_pData = Open(szPrinter);
        m_pDevMode = m_pData->GetDevModeW();
        m_pMain = m_pData->GetMainPrivateData();
        m_pModel = m_pData->GetModelHeader();
        ASSERT_TRUE(m_pMain && m_pModel);
    }
    WORD GetPaperIndex(WORD wPaperID) {
        for (WORD n = 0;; ++n) {
            const auto* pPaper = reinterpret_cast<const MD_PAPERSIZE*>(m_pData->GetModelRecord(MD_KIND_PAPERSIZE, n));
            // Records are asked for until one is missing, which ends the loop. A paper that the
            // model doesn't have gives 0xFFFF.
            if (!pPaper || pPaper->ValueID == wPaperID) return pPaper ? n : 0xFFFF;
        }
    }
    void SetPaper(WORD wPaperID) {
        m_pDevMode->dmPaperSize = wPaperID;
        // Paper and print size get the same index, so a test starts without any reduction from one
        // to the other.
        m_pMain->wPaperSizeIndex = m_pMain->wPrintSizeIndex = GetPaperIndex(wPaperID);
    }
    template<class Block>
    Block* Add(WORD wMainID) {
        Bytes block = MakeBlock({wMainID}, sizeof(Block));
        EXPECT_TRUE(m_pData->PutPrivateBlock(reinterpret_cast<const PD_HEADER*>(block.data()), m_pDevMode));
        // The local block ends with this function, so the caller gets the printer's own one, which
        // he can change in place.
        return reinterpret_cast<Block*>(m_pData->GetPrivateBlock(wMainID, 0));
    }

    PrinterData m_pData;
    DEVMODEW* m_pDevMode = nullptr;
    PD_MAIN* m_pMain = nullptr;
    MD_BASE* m_pModel = nullptr;
};

TEST_F(Policies, DoNothingUnlessForced) {
    // Both are things that a policy could take away. As no force bit is set, the device mode has
    // to stay the same byte for byte.
    m_pMain->Tab.bCarbonCopies = 1;
    m_pMain->JobStorage.bJobRetention = 1;
    m_pData->GetDestMediaSize();   // writes its measures into the settings
    const Bytes before = CopyDevMode(m_pDevMode);
    m_pData->SetPolicies(m_pDevMode);
    EXPECT_EQ(CopyDevMode(m_pDevMode), before);
    // Nothing is expected afterwards; these calls only have to return.
    m_pData->SetPolicies(nullptr);
    m_pData->SetPolicies(TestDevModeW().Get());
}

TEST_F(Policies, MonochromeIsNotedWhenItIsAChange) {
    for (const WORD wMode : {COLORMODE_FULL, COLORMODE_MONOCHROME}) {
        m_pMain->Qvpm.Force.bForceMono = 1;
        // Clears the notes of the round before. Otherwise the change from full colour would still
        // be noted in the second round, where there is none.
        m_pMain->Qvpm.dwPolicyChange = 0;
        m_pMain->Color.nColorMode = wMode;
        m_pMain->ColorCorrect.bHostMatching = 1;
        m_pDevMode->dmColor = DMCOLOR_COLOR;
        m_pData->SetMonoPolicy(m_pDevMode);
        EXPECT_EQ(m_pMain->Color.nColorMode, COLORMODE_MONOCHROME);
        EXPECT_EQ(m_pMain->Qvpm.Changed.bMono, wMode != COLORMODE_MONOCHROME);
        EXPECT_TRUE(m_pMain->ColorOptions.bMonoMarker);
        // The exact value also shows that the host matching set above has gone and that nothing
        // else was left behind.
        EXPECT_EQ(m_pMain->dwColorCorrectFlags, 1u);
        EXPECT_EQ(m_pDevMode->dmColor, DMCOLOR_MONOCHROME);
    }
}

TEST_F(Policies, PowerPointKeepsItsColour) {
    host::Settings().programPath = u"C:\\Office\\POWERPNT.EXE";
    // Opens the printer again, now that the program has another name.
    Start(COLOUR);
    for (const BYTE bColour : {0, 1}) {
        m_pData->GetPrinterSetup()->HostFlags.bPowerPointColor = bColour;
        m_pDevMode->dmColor = DMCOLOR_COLOR;
        m_pData->SetDevModeColor(m_pDevMode, COLORMODE_MONOCHROME);
        // With the bit at 0, PowerPoint goes on seeing a colour printer although monochrome was
        // asked for. With 1, the device mode says monochrome.
        EXPECT_EQ(m_pDevMode->dmColor, bColour ? DMCOLOR_MONOCHROME : DMCOLOR_COLOR);
    }
}

TEST_F(Policies, SeveralPagesOnASheet) {
    const struct {
        BYTE bForced;
        WORD wChosen, wPages;
        // 30 and 1 both give a booklet with 2 pages on a sheet. 4 raises a single page to 4, but
        // leaves a chosen 6 as it is, and a change is noted only where a single page was chosen. 2
        // and 6 pages are turned, 4 are not.
        BYTE bTurned, bBooklet;
    } cases[] = {{30, 1, 2, 1, 1}, {1, 1, 2, 1, 1}, {4, 1, 4, 0, 0}, {4, 6, 6, 1, 0}};
    auto* pFormat = Add<PD_PRINTFORMAT>(PD_ID_PRINTFORMAT);
    for (const auto& c : cases) {
        SCOPED_TRACE(int{c.bForced});
        m_pMain->Qvpm.dwPolicyChange = 0;
        m_pMain->Qvpm.Force.bForceNup = 1;
        m_pMain->Qvpm.bForcedPagesPerSheet = c.bForced;
        m_pMain->wPagesPerSheet = c.wChosen;
        // All are switched on beforehand, so that each round shows what the policy takes away: the
        // poster in each case, booklet and cover only where the forced layout is no booklet.
        m_pMain->Booklet.bBooklet = m_pMain->PrintFlags.bPoster = m_pMain->Cover.bCover = 1;
        pFormat->dwPosterLayout = 0x20002;
        m_pDevMode->dmCollate = DMCOLLATE_FALSE;
        m_pData->SetNupPolicy(m_pDevMode);
        EXPECT_EQ(m_pMain->wPagesPerSheet, c.wPages);
        EXPECT_EQ(m_pMain->Qvpm.Changed.bNup, c.wChosen == 1);
        EXPECT_EQ(m_pMain->Nup.bTurned, c.bTurned);
        EXPECT_EQ(m_pMain->Booklet.bBooklet, c.bBooklet);
        EXPECT_EQ(m_pMain->Cover.bCover, c.bBooklet);
        EXPECT_EQ(m_pMain->PrintFlags.bPoster, 0);
        EXPECT_EQ(pFormat->dwPosterLayout, 0x10001u);
        EXPECT_EQ(m_pDevMode->dmCollate, DMCOLLATE_TRUE);
    }
}

TEST_F(Policies, LargePapersAreReduced) {
    m_pMain->Qvpm.Force.bForcePrintSize = 1;
    m_pMain->Qvpm.wPrintSize = PAPER_A4;
    // Letter is wider than A4 but shorter. It doesn't count as a larger paper, and nothing at all
    // may change.
    SetPaper(PAPER_LETTER);
    const Bytes before = CopyDevMode(m_pDevMode);
    m_pData->SetPrintSizePolicy(m_pDevMode);
    EXPECT_EQ(CopyDevMode(m_pDevMode), before);

    SetPaper(PAPER_A3);
    m_pMain->wPrintSizeScale = 100;
    m_pData->SetPrintSizePolicy(m_pDevMode);
    EXPECT_EQ(m_pMain->wPrintSizeIndex, GetPaperIndex(PAPER_A4));
    EXPECT_TRUE(m_pMain->Qvpm.Changed.bPrintSize);
    // A3 is 297 by 420 mm and A4 210 by 297 mm, so about 70.7 percent remain.
    EXPECT_NEAR(m_pMain->wFitScale, 70, 1);
    EXPECT_FLOAT_EQ(m_pMain->fScale, m_pMain->wFitScale / 100.0F);
    EXPECT_FALSE(m_pMain->PrintSize.bPrintSizeIsPaperSize);
    // An offset is needed only where the two directions scale differently: the smaller scale is
    // used for both, and the other direction has room left.
    EXPECT_EQ(m_pMain->PrintSize.wFitX == m_pMain->PrintSize.wFitY, m_pMain->fScaleOffsetX + m_pMain->fScaleOffsetY == 0);

    // The policy has changed the print size to A4, so both have to be set back to A3.
    SetPaper(PAPER_A3);
    m_pMain->Qvpm.wPrintSize = 999;   // the model doesn't know it
    m_pData->SetPrintSizePolicy(m_pDevMode);
    EXPECT_EQ(m_pMain->wPrintSizeIndex, GetPaperIndex(PAPER_A3));
}

TEST_F(Policies, ScaleFitsThePaperOfTheGivenSettings) {
    SetPaper(PAPER_A3);
    m_pMain->Qvpm.Force.bForcePrintSize = 1;
    m_pMain->Qvpm.wPrintSize = PAPER_A4;
    m_pMain->wPrintSizeScale = 100;
    Bytes given = CopyDevMode(m_pDevMode);
    // From here on the copy has A3 and the printer's own settings have A4. A method that measured
    // the wrong ones would find 100 percent and not 70.
    SetPaper(PAPER_A4);   // in the current ones
    auto* pGiven = reinterpret_cast<DEVMODEW*>(given.data());
    m_pData->SetPrintSizePolicy(pGiven);
    EXPECT_NEAR(m_pData->GetMainPrivateDataFromDevMode(pGiven)->wFitScale, 70, 1);
}

TEST_F(Policies, ScalesBetweenPapersOfAnyKind) {
    const DWORD dwPapers = m_pData->GetModelRecordCount(MD_KIND_PAPERSIZE);
    const CUSTOM_PAPER_ENTRY customs[] = {
        {"inch", 4250, 11000, PAPERUNIT_MILLI_INCH, 0}, {"mm", 2159, 1397, PAPERUNIT_TENTH_MM, 0}, {"none", 0, 0, 0, 0}};
    const auto* pBytes = reinterpret_cast<const BYTE*>(customs);
    // The count is a DWORD, written here byte by byte with the lowest one first.
    WriteValue("ZqCPSCount", {3, 0, 0, 0}, REG_DWORD);
    WriteValue("ZqCPSData", Bytes(pBytes, pBytes + sizeof customs));
    SetPaper(PAPER_LETTER);
    const auto Get = [&](DWORD dwIndex, SHORT nOrientation) {
        DWORD dwX = 0, dwY = 0;
        m_pDevMode->dmOrientation = nOrientation;
        const DWORD dwScale = m_pData->GetPrintSizeScale(static_cast<WORD>(dwIndex), &dwX, &dwY, FALSE);
        // The result is the scale that fits both ways, thus the smaller of the two.
        EXPECT_EQ(dwScale, std::min(dwX, dwY));
        return std::pair(dwX, dwY);
    };
    EXPECT_EQ(Get(m_pMain->wPaperSizeIndex, DMORIENT_PORTRAIT), std::pair(100u, 100u));
    // Custom papers follow those of the model in the numbering. The first one is 4.25 by 11
    // inches: half as wide as Letter and just as long. In landscape the two numbers change places.
    EXPECT_EQ(Get(dwPapers, DMORIENT_PORTRAIT), std::pair(50u, 100u));
    EXPECT_EQ(Get(dwPapers, DMORIENT_LANDSCAPE), std::pair(100u, 50u));
    // 215.9 by 139.7 mm are 8.5 by 5.5 inches, so the full width remains and half the length. The
    // two units have to be brought together first.
    EXPECT_EQ(Get(dwPapers + 1, DMORIENT_PORTRAIT), std::pair(100u, 50u));
    // In turn the custom paper without measures, the place behind the last of the three, and a
    // number far beyond. Each of them must leave the size as it is.
    for (const DWORD dwUnknown : {2, 3, 60000 - static_cast<int>(dwPapers)})
        EXPECT_EQ(Get(dwPapers + dwUnknown, DMORIENT_PORTRAIT), std::pair(100u, 100u));
    m_pMain->wPaperSizeIndex = static_cast<WORD>(dwPapers + 2);   // no division by nothing
    EXPECT_EQ(Get(0, DMORIENT_PORTRAIT), std::pair(100u, 100u));
}

TEST_F(Policies, TonerIsSavedAsTheModelCan) {
    const struct {
        WORD wMaxLevel;
        BYTE bNotAvailable, bNewScheme;
        // From 0, the old scheme without levels gives 1, while the new scheme or a model with
        // levels gives 3. A 2 that was chosen stays where levels exist, but becomes 1 where the
        // model says that they aren't available. Only a start from 0 is noted as a change.
        DWORD nBefore, nAfter;
    } cases[] = {{0, 0, 0, 0, 1}, {0, 1, 1, 2, 1}, {0, 0, 1, 0, 3}, {0, 0, 1, 2, 2}, {5, 0, 0, 0, 3}, {5, 0, 0, 2, 2}};
    for (const auto& c : cases) {
        m_pModel->TonerliteMaxLevel = c.wMaxLevel;
        m_pModel->Flags4.TonerliteNotAvailable = c.bNotAvailable;
        m_pModel->Flags4.New_Tonerlite = c.bNewScheme;
        m_pMain->Qvpm.dwPolicyChange = 0;
        m_pMain->Qvpm.Force.bForceTonerlite = 1;
        m_pMain->PrintFlags.nTonerlite = c.nBefore;
        m_pData->SetTonerlitePolicy(m_pDevMode);
        EXPECT_EQ(m_pMain->PrintFlags.nTonerlite, c.nAfter);
        EXPECT_EQ(m_pMain->Qvpm.Changed.bTonerlite, c.nBefore == 0);
    }
}

TEST_F(Policies, TwoSidedWhereThePaperAllowsIt) {
    const DWORD dwPapers = m_pData->GetModelRecordCount(MD_KIND_PAPERSIZE);
    m_pModel->Flags3.Booklet2 = 1;
    m_pMain->PrintCustomUnit.nUnit = PAPERUNIT_TENTH_MM;
    const struct {
        WORD wPaper;   // 0: custom
        DWORD dwWidth, dwLength;
        // In tenths of a millimetre, 200 by 300 mm can be printed on both sides, 500 mm of width
        // can't even when forced. The envelope and the sheet of only 10 mm length lose a choice
        // made before.
        bool bForced, bWas, bDuplex;
    } cases[] = {{PAPER_A4, 0, 0, true, false, true}, {PAPER_A4, 0, 0, false, true, true}, {20, 0, 0, false, true, false},   // an envelope
                 {0, 2000, 3000, true, false, true},  {0, 5000, 3000, true, false, false}, {0, 2000, 100, false, true, false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "paper " << c.wPaper << ", width " << c.dwWidth);
        // Undoes what the case before has left, since a custom paper replaces only the index of
        // the print size.
        SetPaper(PAPER_A4);
        if (c.wPaper)
            SetPaper(c.wPaper);
        else
            m_pMain->wPrintSizeIndex = static_cast<WORD>(dwPapers);
        m_pMain->dwPrintCustomWidth = c.dwWidth;
        m_pMain->dwPrintCustomLength = c.dwLength;
        m_pMain->Qvpm.dwPolicyChange = 0;
        m_pMain->Qvpm.Force.bForceDuplex = c.bForced;
        m_pMain->DuplexFlags.bDuplex = c.bWas;
        m_pDevMode->dmDuplex = c.bWas ? DMDUP_VERTICAL : DMDUP_SIMPLEX;
        m_pData->SetDuplexPolicy(m_pDevMode);
        EXPECT_EQ(m_pMain->DuplexFlags.bDuplex, c.bDuplex);
        EXPECT_EQ(m_pDevMode->dmDuplex, c.bDuplex ? DMDUP_VERTICAL : DMDUP_SIMPLEX);
        // Noted only where the policy switched it on, not where it was on already or had to be
        // switched off.
        EXPECT_EQ(m_pMain->Qvpm.Changed.bDuplex, c.bDuplex && !c.bWas);
        if (!c.bDuplex || c.bWas) continue;
        m_pMain->DuplexFlags.bDuplex = 0;   // as beside a booklet
        m_pDevMode->dmDuplex = DMDUP_HORIZONTAL;
        m_pData->SetDuplexPolicy(m_pDevMode);
        EXPECT_EQ(m_pDevMode->dmDuplex, DMDUP_HORIZONTAL) << "the chosen edge stays";
    }
}

// In whatever limits others are turned.
TEST_F(Policies, FreeSizesAreTurnedLikeTheModelsPaperWithTheirMeasures) {
    constexpr struct {
        SHORT nWidth, nLength;
        bool bDuplex;
    } CASES[] = {{2100, 2970, true}, {1100, 2200, false}, {2200, 2900, false}};   // A4, an envelope, no paper of the model
    // The other way round than in the test before.
    m_pModel->Flags3.Booklet2 = 0;
    m_pDevMode->dmPaperSize = PAPER_CUSTOM;
    for (const auto& [nWidth, nLength, bDuplex] : CASES) {
        m_pDevMode->dmPaperWidth = nWidth;
        m_pDevMode->dmPaperLength = nLength;
        m_pDevMode->dmDuplex = DMDUP_VERTICAL;
        // Set in each round, because a paper that isn't allowed clears the first of them.
        m_pMain->DuplexFlags.bDuplex = m_pMain->DuplexFlags.bDuplexAllowed = 1;
        m_pData->SetDuplexPolicy(m_pDevMode);
        EXPECT_EQ(m_pDevMode->dmDuplex, bDuplex ? DMDUP_VERTICAL : DMDUP_SIMPLEX) << nWidth;
        EXPECT_EQ(m_pMain->DuplexFlags.bDuplex, bDuplex) << nWidth;
    }
}

TEST_F(Policies, BothSidesAreForcedAtTheEdgeThatWasChosenLast) {
    for (const WORD wEdge : {DMDUP_VERTICAL, DMDUP_HORIZONTAL}) {
        m_pMain->Qvpm.Force.bForceDuplex = 1;
        m_pMain->DuplexFlags.bDuplex = 0;
        // The main block remembers the edge while the device mode says one-sided. Forcing has to
        // take it from here and not fall back to a fixed one.
        m_pMain->Duplex.wDuplex = wEdge;
        m_pDevMode->dmDuplex = DMDUP_SIMPLEX;
        m_pData->SetDuplexPolicy(m_pDevMode);
        EXPECT_EQ(m_pDevMode->dmDuplex, wEdge);
    }
}

TEST_F(Policies, CarbonCopiesAndStoredJobs) {
    // XPS has to come first: the noted changes aren't cleared between the rounds, and have to be 0
    // there.
    for (const WORD wPDL : {PDL_XPS, PDL_PCLXL}) {
        const bool bStays = wPDL == PDL_XPS;
        m_pData->GetPrinterSetup()->bPdlID = static_cast<BYTE>(wPDL);
        m_pMain->Qvpm.Force.bRestrictCarbonCopy = 1;
        m_pMain->Tab.bCarbonCopies = m_pMain->bSecondCarbonCopy = 1;
        m_pData->SetCarbonCopyPolicy(m_pDevMode);
        EXPECT_EQ(m_pMain->Tab.bCarbonCopies, bStays);
        EXPECT_EQ(m_pMain->bSecondCarbonCopy, bStays);
        EXPECT_EQ(m_pMain->Qvpm.dwPolicyChange, bStays ? 0u : 0x140u);
    }
    m_pMain->JobStorage.bJobRetention = 1;
    m_pData->GetPrinterSetup()->bPolicyManagerOn = 1;
    // The order matters here as well. The stored job is switched on once before the loop, has to
    // survive the first round and is gone after the second.
    for (const BYTE bInstalled : {0, 1}) {   // one that was removed forbids nothing
        m_pData->GetPrinterSetup()->bPolicyManagerInstalled = bInstalled;
        m_pData->SetJobStoragePolicy(m_pDevMode);
        EXPECT_NE(m_pMain->JobStorage.bJobRetention, bInstalled);
        EXPECT_EQ(m_pMain->Qvpm.Changed.bJobStorage, bInstalled);
    }
}

TEST_F(Policies, ForcesFollowFromThePolicyAndTheModel) {
    m_pMain->Policy.bOutlook = m_pMain->Policy.bDuplex = m_pMain->Policy.bTonerlite = m_pMain->Policy.bNup = 1;
    m_pMain->Policy.wOutlookCount = 7;
    m_pMain->Policy.bPagesPerSheet = 4;
    // The model offers two-sided printing only as an option, and the setup says that it is
    // missing. So the policy asks for it, but it must not be forced.
    m_pModel->Flags1.DuplexStandard = 0;   // an option that isn't installed
    m_pModel->Flags1.DuplexUnit = 1;
    m_pData->GetPrinterSetup()->DeviceFlags.bDuplexUnit = 0;
    m_pModel->Flags2.Color_UI_Type = 4;
    m_pData->UpdatePolicies(m_pDevMode);
    const QVPM_AREA_Force force = m_pMain->Qvpm.Force;
    EXPECT_TRUE(force.bForceMono && force.bOutlook && force.bForceNup);
    EXPECT_FALSE(force.bForceDuplex || force.bForceTonerlite || force.bForcePrintSize);
    EXPECT_EQ(m_pMain->Qvpm.wOutlookCount, 7);
    // The forces aren't only noted: the same call applies them to the settings as well.
    EXPECT_EQ(m_pMain->wPagesPerSheet, 4);
    EXPECT_EQ(m_pMain->Color.nColorMode, COLORMODE_MONOCHROME);
}

TEST_F(Policies, TonerSavingDependsOnTheSettings) {
    PRINTER_SETUP& setup = *m_pData->GetPrinterSetup();
    // The steps below build on each other, each changing little of what the one before left, so
    // they can't be moved around.
    const auto IsAvailable = [&] { return m_pData->IsTonerliteAvailable(m_pDevMode) != 0; };
    m_pModel->Flags4.New_Tonerlite = 1;
    // In the new scheme the language decides: PCLXL can't save toner, XPS can.
    setup.bPdlID = PDL_PCLXL;
    EXPECT_FALSE(IsAvailable());
    setup.bPdlID = PDL_XPS;
    EXPECT_TRUE(IsAvailable());
    m_pModel->Flags4.New_Tonerlite = 0;
    m_pModel->Flags6.TonerliteLevels = 0;
    // Without the new scheme and without levels, this type of model saves toner only in
    // monochrome. Type 4 doesn't even then, until the model has levels.
    m_pModel->Flags2.Color_UI_Type = 5;
    m_pMain->Color.nColorMode = COLORMODE_FULL;
    EXPECT_FALSE(IsAvailable());
    m_pMain->Color.nColorMode = COLORMODE_MONOCHROME;
    EXPECT_TRUE(IsAvailable());
    m_pModel->Flags2.Color_UI_Type = 4;
    EXPECT_FALSE(IsAvailable());
    m_pModel->Flags6.TonerliteLevels = 1;
    EXPECT_TRUE(IsAvailable());
    // The lock comes last and takes away what was available a line before.
    setup.LockFlags.bSecurity = 1;
    EXPECT_FALSE(IsAvailable());
    EXPECT_FALSE(m_pData->IsGenericDriver());
}

TEST_F(Policies, KeyIsTheUsers) {
    WCHAR szPath[MAX_PATH];
    CPrinterData::GetPolicyKeyPath(szPath);
    EXPECT_EQ(host::Text(szPath), u"SOFTWARE\\Policies\\Velmora Drun\\Print Settings");
    host::Settings().currentUserKey = false;
    // The buffer still holds the path of the first call, so an empty text shows that the method
    // cleared it when the user's key was missing.
    CPrinterData::GetPolicyKeyPath(szPath);
    EXPECT_EQ(host::Text(szPath), u"");
}

}   // namespace
