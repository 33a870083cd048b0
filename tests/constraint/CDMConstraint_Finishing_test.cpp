/*
 * Asks for staples, holes, separated copies or a binding edge and checks what the constraint
 * engine leaves of the request. Most tests are tables whose rows hold a change to the situation
 * and the state expected after the constraints were applied. A request that doesn't suit the
 * model, the installed options, the paper, the output bin or another setting is switched off,
 * while some requests alter the rest, such as the bin or the layout.
 */
#include "tests/constraint/ConstraintTest.h"

namespace {

using Finishing = ConstraintTest;

// Both fields have to agree: a situation with bOn set but bAllowed clear fits neither this nor
// IS_NOT_STAPLED and so fails either way.
constexpr Condition IS_STAPLED = [](const Situation& s) { return s.main.Staple.bOn && s.main.Staple.bAllowed; };
constexpr Condition IS_NOT_STAPLED = [](const Situation& s) { return !s.main.Staple.bOn && !s.main.Staple.bAllowed; };
constexpr Condition IS_PUNCHED = [](const Situation& s) { return s.main.Punch.bOn && s.main.Punch.bAllowed; };
constexpr Condition IS_NOT_PUNCHED = [](const Situation& s) { return !s.main.Punch.bOn && !s.main.Punch.bAllowed; };

// Bits of dwInstalledOptions; a case clears the finisher's to take the device away.
enum : DWORD { OPTION_FINISHER = 1 << 1, OPTION_FOLDER = 1 << 3 };

// Between the first and the last row, each one combines the staple with an obstacle: paper,
// medium, bin, missing finisher, a layout or PDF.
TEST_F(Finishing, StaplesWhatTheFinisherTakes) {
    ExpectCorrections({
        {"plain", [](const Situation& s) { s.main.Staple.bOn = 1; }, IS_STAPLED},
        {"small paper", [](const Situation& s) { s.main.Staple.bOn = 1, s.mode.dmPaperSize = PAPER_A4 + 2, s.main.wPrintSizeIndex = A5; },
         IS_NOT_STAPLED},
        {"transparency", [](const Situation& s) { s.main.Staple.bOn = 1, s.main.wMediaTypeIndex = TRANSPARENCY; }, IS_NOT_STAPLED},
        {"bin without finisher", [](const Situation& s) { s.main.Staple.bOn = 1, s.main.wOutputBinIndex = INNER_TRAY; }, IS_NOT_STAPLED},
        {"no finisher", [](const Situation& s) { s.main.Staple.bOn = 1, s.setup.dwInstalledOptions &= ~OPTION_FINISHER; }, IS_NOT_STAPLED},
        {"excluding layout", [](const Situation& s) { s.main.Staple.bOn = s.main.LayoutFeature3.bOn = 1; }, IS_NOT_STAPLED},
        {"PDF", [](const Situation& s) { s.main.Staple.bOn = 1, s.setup.bPdlID = PDL_PDF; }, IS_NOT_STAPLED},
        {"vellum with a special finisher",
         [](const Situation& s) {
             // With these two model fields medium 8 may be stapled; the transparency above may
             // not.
             s.main.Staple.bOn = 1, s.main.wMediaTypeIndex = 8, s.model.Flags2.ThreeDDataType = 2, s.model.ThreeDDataNumber = 93;
         },
         IS_STAPLED},
    });
}

TEST_F(Finishing, ChoosesTheBinThatCanDoIt) {
    const struct {
        const char* szRule;
        Change ask;
        // Not always the bin asked for: staples, holes and offset sorting move the job to the
        // finisher, saddle stitching moves it to the folding unit, and bins that are missing or
        // unknown give way to the default.
        WORD wBin;
        // Face up follows the bin and is expected for FINISHER_FACE_UP alone. bDefaultBin stays
        // clear even where DEFAULT_BIN is the result.
        bool bFaceUp, bDefaultBin;
    } cases[] = {
        {"nothing asked for", [](const Situation&) {}, DEFAULT_BIN, false, false},
        {"staple", [](const Situation& s) { s.main.Staple.bOn = 1; }, FINISHER, false, false},
        {"punch", [](const Situation& s) { s.main.Punch.bOn = 1; }, FINISHER, false, false},
        {"offset", [](const Situation& s) { s.main.PrintFlags.bOffsetSort = 1; }, FINISHER, false, false},
        {"chosen bin stays", [](const Situation& s) { s.main.Staple.bOn = 1, s.main.wOutputBinIndex = FINISHER_FACE_UP; }, FINISHER_FACE_UP,
         true, false},
        {"saddle stitch", [](const Situation& s) { s.main.Staple.bOn = 1, s.main.Staple.nPosition = STAPLE_SADDLE; }, FOLDING_UNIT, false,
         false},
        {"saddle-stitched booklet",
         [](const Situation& s) { s.main.Staple.bOn = s.main.Booklet.bBooklet = 1, s.main.Staple.nPosition = STAPLE_SADDLE; }, FOLDING_UNIT,
         false, false},
        {"bin that isn't there", [](const Situation& s) { s.main.wOutputBinIndex = JOB_SEPARATOR; }, DEFAULT_BIN, false, false},
        {"no such bin", [](const Situation& s) { s.main.wOutputBinIndex = 0x7FFF; }, DEFAULT_BIN, false, false},
        {"punched and separated on models that can't do both",
         [](const Situation& s) { s.main.Punch.bOn = s.main.PrintFlags.bRotateSort = 1, s.model.Flags3.RotateCollate_Paper_Size = 0; },
         FINISHER, false, false},
    };
    for (const auto& [szRule, ask, wBin, bFaceUp, bDefaultBin] : cases) {
        StartAgain(ask);
        Apply();
        EXPECT_EQ(Main().wOutputBinIndex, wBin) << szRule;
        EXPECT_EQ(Main().PrintFlags.bFaceUp, bFaceUp) << szRule;
        EXPECT_EQ(Main().PrintFlags.bDefaultBin, bDefaultBin) << szRule;
    }
}

TEST_F(Finishing, SaddleStitchingMakesABooklet) {
    // Offset sorting is asked for as well, to see that saddle stitching clears it.
    StartAgain(
        [](const Situation& s) { s.main.Staple.bOn = 1, s.main.Staple.nPosition = STAPLE_SADDLE, s.main.PrintFlags.bOffsetSort = 1; });
    Apply();
    EXPECT_TRUE(IS_STAPLED(Now()));
    EXPECT_EQ(Main().Staple.nPosition, STAPLE_SADDLE);
    EXPECT_TRUE(Main().Booklet.bBooklet && Main().DuplexFlags.bDuplex && !Main().PrintFlags.bOffsetSort);
    // Follows from the booklet: sheets are printed on both sides and turned over the short edge,
    // with two pages to a side.
    EXPECT_EQ(Main().Duplex.wDuplex, DMDUP_HORIZONTAL);
    EXPECT_EQ(Main().wPagesPerSheet, 2);
    EXPECT_TRUE(Main().Nup.bTurned);
}

TEST_F(Finishing, PunchesWhatTheUnitTakes) {
    // Only the first row keeps its holes. Clearing the option with the value 4 takes the punch
    // unit away; a booklet or the folding unit's tray excludes holes even with the unit there.
    ExpectCorrections({
        {"plain", [](const Situation& s) { s.main.Punch.bOn = 1; }, IS_PUNCHED},
        {"paper without holes",
         [](const Situation& s) { s.main.Punch.bOn = 1, s.main.wPrintSizeIndex = EXECUTIVE, s.mode.dmPaperSize = 7; }, IS_NOT_PUNCHED},
        {"transparency", [](const Situation& s) { s.main.Punch.bOn = 1, s.main.wMediaTypeIndex = TRANSPARENCY; }, IS_NOT_PUNCHED},
        {"no punch unit", [](const Situation& s) { s.main.Punch.bOn = 1, s.setup.dwInstalledOptions &= ~4u; }, IS_NOT_PUNCHED},
        {"four holes", [](const Situation& s) { s.main.Punch.bOn = 1, s.main.Punch.nCode = PUNCH_FOUR; }, IS_NOT_PUNCHED},
        {"model without", [](const Situation& s) { s.main.Punch.bOn = 1, s.model.Flags1.Punch = 0; }, IS_NOT_PUNCHED},
        {"booklet", [](const Situation& s) { s.main.Punch.bOn = s.main.Booklet.bBooklet = 1; }, IS_NOT_PUNCHED},
        {"folding tray", [](const Situation& s) { s.main.Punch.bOn = 1, s.main.wOutputBinIndex = FOLDING_UNIT; }, IS_NOT_PUNCHED},
    });
}

TEST_F(Finishing, HolesStandAtTheBoundEdge) {
    const struct {
        // At allowance 3 the units differ: two holes pass at edge 2 but not at edge 1, four pass
        // at edge 0 but not at edge 2. For folded paper the other allowance counts: the last two
        // rows have 4 for flat paper but follow their 2 and 3, with the same results as the
        // unfolded four-hole rows at edge 0.
        WORD wUnit, wAllowance, nEdge;
        bool bAllowed;
        WORD wFoldedAllowance = 0;   // 0: isn't folded
    } cases[] = {
        {PUNCHUNIT_TWO, 1, 0, true},      {PUNCHUNIT_TWO, 4, 2, false},     {PUNCHUNIT_TWO, 3, 1, false},    {PUNCHUNIT_TWO, 3, 2, true},
        {PUNCHUNIT_FOUR, 2, 0, false},    {PUNCHUNIT_FOUR, 4, 2, true},     {PUNCHUNIT_FOUR, 3, 0, true},    {PUNCHUNIT_FOUR, 3, 2, false},
        {PUNCHUNIT_TWO_FOUR, 4, 2, true}, {PUNCHUNIT_FOUR, 4, 0, false, 2}, {PUNCHUNIT_FOUR, 4, 0, true, 3},
    };
    // Points into the printer's model data, so what is written through it is what the engine
    // reads. Each round writes both allowances again.
    auto* pPaper = reinterpret_cast<MD_PAPERSIZE*>(m_pPrinterData->GetModelRecord(MD_KIND_PAPERSIZE, A4));
    reinterpret_cast<MD_DEVICEOPTION*>(m_pPrinterData->GetModelRecord(MD_KIND_DEVICEOPTION, 2))->StringID = 0;   // no kind of its own
    for (const auto& [wUnit, wAllowance, nEdge, bAllowed, wFoldedAllowance] : cases) {
        StartAgain();
        pPaper->Punch = wAllowance;
        pPaper->ZPunch = wFoldedAllowance;
        Main().Fold2.bEngineeringFold = wFoldedAllowance != 0;
        m_pSetup->wPunchUnit = wUnit;
        // The public field and both indices have to name A4, the paper whose record was changed.
        m_devMode->dmPaperSize = PAPER_A4;
        Main().wPrintSizeIndex = Main().wPaperSizeIndex = A4;
        Main().Punch.bOn = Main().Binding.bOn = 1;
        Main().Binding.nEdge = nEdge;
        // The unit that can do both is asked for two holes, so only the four-hole unit gets a
        // request for four.
        Main().Punch.nCode = wUnit == PUNCHUNIT_FOUR ? PUNCH_FOUR : PUNCH_TWO;
        Apply();
        EXPECT_EQ(Main().Punch.bOn, bAllowed) << wUnit << " " << wAllowance << " " << nEdge << " " << wFoldedAllowance;
    }
}

TEST_F(Finishing, CopiesAreSeparatedAsTheBinCan) {
    constexpr Condition isRotated = [](const Situation& s) { return s.main.PrintFlags.bRotateSort != 0; };
    constexpr Condition isNotRotated = [](const Situation& s) { return !s.main.PrintFlags.bRotateSort; };
    // Rotated sorting needs storage and doesn't go with the finisher's tray, whereas offset
    // sorting needs the finisher.
    ExpectCorrections({
        {"rotated", [](const Situation& s) { s.main.PrintFlags.bRotateSort = 1; }, isRotated},
        {"finisher tray", [](const Situation& s) { s.main.PrintFlags.bRotateSort = 1, s.main.wOutputBinIndex = FINISHER; }, isNotRotated},
        {"no storage",
         [](const Situation& s) {
             // Clears all three kinds of storage at once, so this row doesn't tell which of them
             // would be enough.
             s.main.PrintFlags.bRotateSort = 1, s.setup.DeviceFlags.bHardDisk = s.setup.DeviceFlags.bRamDisk = s.setup.DeviceFlags.bSSD = 0;
         },
         isNotRotated},
        {"offset by the finisher", [](const Situation& s) { s.main.PrintFlags.bOffsetSort = 1; },
         [](const Situation& s) { return s.main.PrintFlags.bOffsetSort != 0; }},
        {"offset without finisher", [](const Situation& s) { s.main.PrintFlags.bOffsetSort = 1, s.setup.dwInstalledOptions = 0; },
         [](const Situation& s) { return !s.main.PrintFlags.bOffsetSort; }},
    });
}

TEST_F(Finishing, BindingNeedsAnEdge) {
    constexpr Condition isBound = [](const Situation& s) { return s.main.Binding.bOn != 0; };
    constexpr Condition isNotBound = [](const Situation& s) { return !s.main.Binding.bOn; };
    // Binding gives way to offset sorting unless an engineering fold is on, and it switches the
    // rotation by 180 degrees off. A3, which isn't turned, stays bound but has to end up with
    // EDGE_PORTRAIT_TOP.
    ExpectCorrections({
        {"plain", [](const Situation& s) { s.main.Binding.bOn = s.main.PrintFlags.bRotate180 = 1; },
         [](const Situation& s) { return s.main.Binding.bOn && !s.main.PrintFlags.bRotate180; }},
        {"PDF", [](const Situation& s) { s.main.Binding.bOn = 1, s.setup.bPdlID = PDL_PDF; }, isNotBound},
        {"model without", [](const Situation& s) { s.main.Binding.bOn = 1, s.model.Flags6.Feeding_Edge = 0; }, isNotBound},
        {"saddle stitch", [](const Situation& s) { s.main.Binding.bOn = s.main.Staple.bOn = 1, s.main.Staple.nPosition = STAPLE_SADDLE; },
         isNotBound},
        {"offset", [](const Situation& s) { s.main.Binding.bOn = s.main.PrintFlags.bOffsetSort = 1; }, isNotBound},
        {"offset with engineering fold",
         [](const Situation& s) { s.main.Binding.bOn = s.main.PrintFlags.bOffsetSort = s.main.Fold2.bEngineeringFold = 1; }, isBound},
        {"paper that isn't turned",
         [](const Situation& s) { s.main.Binding.bOn = 1, s.main.wPrintSizeIndex = A3, s.mode.dmPaperSize = PAPER_A3; },
         [](const Situation& s) { return s.main.Binding.bOn && s.main.Binding.nEdge == EDGE_PORTRAIT_TOP; }},
    });
}

}   // namespace
