/*
 * Feeds device modes with chosen private blocks to a CPrinterData and checks which blocks and
 * sizes are left after it verifies, fixes, converts or merges them. The tests with a scripted
 * module put lambdas into the hooks of m_pScript; operations on the printer then run these, and
 * the tests count the calls or act from inside them. Hooks are mostly set after the printer has
 * loaded its settings, so that the calls made while loading don't count. The script outlives a
 * single printer object, so tests that go through several hooks clear it with an empty script at
 * the end of each round.
 */
#include "api/ModelIds.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/ScriptedModule.h"

namespace {

using VerifyDevModes = ScriptedModuleTest;

using Ids = std::vector<BlockIds>;

// Looks under sub id 0, the one BlockIds gives a block when a test names only its main id.
bool HasBlock(CPrinterData& printerData, WORD wMainID) { return printerData.GetPrivateBlock(wMainID, 0); }

TEST_F(VerifyDevModes, DropsTheBlocksOfNoModule) {
    const PrinterData pPrinterData = Open();
    pPrinterData->GetDevModeW();   // registers the printer's modules
    // Block 777 stands between blocks that stay and BLOCK_ID stands last, so removal is tried in
    // the middle of the chain as well as at its end.
    TestDevModeW devMode({MakeBlock({PD_ID_MAIN}, sizeof(PD_MAIN)), MakeBlock({777}, 50), MakeBlock({PD_ID_PDLSETTING}, 1252),
                          MakeBlock({PD_ID_TABINSERT}, 60), MakeBlock({BLOCK_ID}, 40)});
    pPrinterData->SetCurrentDevMode(devMode.Get());
    EXPECT_TRUE(pPrinterData->VerifyPrivateDevModeData());
    EXPECT_EQ(GetBlockIds(pPrinterData->GetDevModeW()), (Ids{{PD_ID_MAIN}, {PD_ID_PDLSETTING}, {PD_ID_TABINSERT}}));

    RegisterModule();
    // The same buffer serves again. BLOCK_ID can be found below only if the first verification,
    // which dropped it, left this buffer as it was.
    pPrinterData->SetCurrentDevMode(devMode.Get());
    EXPECT_TRUE(pPrinterData->VerifyPrivateDevModeData());
    EXPECT_TRUE(HasBlock(*pPrinterData, BLOCK_ID));
    EXPECT_FALSE(HasBlock(*pPrinterData, 777));
}

// Such a block can't be found to be removed; the search for more of them has to end all the same.
TEST_F(VerifyDevModes, EndsTheChainAtAForeignBlockThatRunsPastTheArea) {
    const PrinterData pPrinterData = Open();
    pPrinterData->GetDevModeW();
    for (const DWORD cbTooMuch : {0u, 1u, 100000u}) {
        Bytes foreign = MakeBlock({777}, 50);
        // The foreign block starts right behind PD_MAIN. With 0 its stated size ends exactly where
        // the area ends, with 1 it reaches one byte past it, and with 100000 far past it. Only the
        // header claims this length; the block itself has 50 bytes.
        reinterpret_cast<PD_HEADER*>(foreign.data())->dwSize = PD_AREA_SIZE - sizeof(PD_MAIN) + cbTooMuch;
        TestDevModeW devMode({MakeBlock({PD_ID_MAIN}, sizeof(PD_MAIN)), foreign});
        pPrinterData->SetCurrentDevMode(devMode.Get());
        EXPECT_TRUE(pPrinterData->VerifyPrivateDevModeData());
        EXPECT_EQ(GetBlockIds(pPrinterData->GetDevModeW()), Ids{{PD_ID_MAIN}});
        const BYTE* pArea = PrivateBlockChain(pPrinterData->GetDevModeW()).GetArea();
        // Cutting the chain isn't enough: the bytes of the block have to go too. Its body was
        // filled with 9, the low byte of 777 (3 * 256 + 9), so any remainder shows.
        EXPECT_TRUE(std::all_of(pArea + sizeof(PD_MAIN), pArea + PD_AREA_SIZE, [](BYTE b) { return b == 0; }));
    }
}

TEST_F(VerifyDevModes, EnlargesAShortPrivateArea) {
    const PrinterData pPrinterData = Open();
    // The blocks take sizeof(PD_MAIN) + 60 bytes, so the area ends one byte behind the last of
    // them. Enlarging it must keep both blocks.
    TestDevModeW devMode({MakeBlock({PD_ID_MAIN}, sizeof(PD_MAIN)), MakeBlock({PD_ID_TABINSERT}, 60)}, sizeof(PD_MAIN) + 61);
    pPrinterData->SetCurrentDevMode(devMode.Get());
    EXPECT_TRUE(pPrinterData->FixPrivateDevModeW());
    EXPECT_EQ(pPrinterData->GetDevModeSizeW(), DEVMODEW_FULL_SIZE);
    EXPECT_EQ(GetBlockIds(pPrinterData->GetDevModeW()), (Ids{{PD_ID_MAIN}, {PD_ID_TABINSERT}}));
}

TEST_F(VerifyDevModes, WidensTheOlderPublicPart) {
    TestDevModeW devMode({MakeBlock({PD_ID_TABINSERT}, 60)});
    Bytes& bytes = devMode.GetBytes();
    // Cuts the last two members, 8 bytes, out of the public part, which shrinks from 220 to 212
    // bytes. The private blocks move up behind it, and dmSize has to say so, since the private
    // area is found through it.
    bytes.erase(bytes.begin() + offsetof(DEVMODEW, dmPanningWidth), bytes.begin() + sizeof(DEVMODEW));
    devMode->dmSize = offsetof(DEVMODEW, dmPanningWidth);
    // Each way in has to widen the public part by itself: verifying alone, and adding a block
    // without an explicit verification before. A new printer object is used each time, as the
    // first one holds settings already widened.
    for (const bool bAdds : {false, true}) {
        const PrinterData pPrinterData = Open();
        pPrinterData->SetCurrentDevMode(devMode.Get());
        if (bAdds)
            pPrinterData->SetTabInsertBlock("text", 4);
        else
            pPrinterData->VerifyPrivateDevModeData();
        EXPECT_TRUE(HasCurrentSizes(pPrinterData->GetDevModeW()));
        EXPECT_TRUE(HasBlock(*pPrinterData, PD_ID_TABINSERT));
    }
}

TEST_F(VerifyDevModes, TellsTheModulesOfChangesOnly) {
    RegisterModule();
    const PrinterData pPrinterData = Open();
    pPrinterData->GetDevModeW();
    int nVerified = 0, nChanged = 0;
    // Set only after GetDevModeW, so the verification that belongs to loading isn't counted.
    m_pScript->VerifyPrivateData = [&](CApiPrinterData*) { ++nVerified; };
    m_pScript->DevModeChanged = [&](CApiPrinterData*) { ++nChanged; };
    pPrinterData->VerifyPrivateDevModeData();
    // Verifying unchanged settings runs the verify hook but reports no change.
    EXPECT_EQ(std::pair(nVerified, nChanged), std::pair(1, 0));
    pPrinterData->MarkDevModeChanged();
    EXPECT_TRUE(pPrinterData->IsDevModeChanged());
    pPrinterData->VerifyPrivateDevModeData();
    // Marking and verifying together report the change twice: the pair goes from (1, 0) to (2, 2).
    // A direct DevModeChanged then adds exactly one.
    EXPECT_EQ(std::pair(nVerified, nChanged), std::pair(2, 2));
    pPrinterData->DevModeChanged();
    EXPECT_EQ(nChanged, 3);
}

// Whatever is asked for first.
TEST_F(VerifyDevModes, ModulesFindAllSettingsLoaded) {
    RegisterModule();
    Bytes stored = CopyDevMode(Open()->GetDevModeW());
    // Level 8 stores the printer's default for all users. The structure holds just a pointer, so
    // the bytes must live until the call returns.
    PRINTER_INFO_8W info = {reinterpret_cast<DEVMODEW*>(stored.data())};
    EXPECT_TRUE(Open()->SetPrinterInfo(8, &info, 0));
    PD_PDLSETTING ofUser = {};
    ofUser.Header = {PD_SIGNATURE, PD_ID_PDLSETTING, 0, PD_VERSION, 0, sizeof ofUser};
    ofUser.bPdlEntry = 1;
    ofUser.bPdlID = PDL_PCL5C;
    ofUser.dwSaveDate = 0xFFFF0000;
    Open()->SetUserReg("PdlSetting", &ofUser, REG_BINARY, sizeof ofUser);
    // The settings can be loaded through either getter. Whichever comes first, the hook must run
    // once and find the device mode and the printer setup both complete.
    for (const bool bSetupFirst : {false, true}) {
        const PrinterData pPrinterData = Open();
        int nCalls = 0;
        // Both getters are called while verification is still running. They must hand out what is
        // loaded and not start another verification, or nCalls would pass 1.
        m_pScript->VerifyPrivateData = [&](CApiPrinterData* pApi) {
            ++nCalls;
            ASSERT_TRUE(pApi->GetPrinterSetup());
            EXPECT_EQ(pApi->GetPrinterSetup()->bPdlID, PDL_PCL5C);
            EXPECT_TRUE(HasCurrentSizes(pApi->GetDevModeW()));
        };
        if (bSetupFirst) pPrinterData->GetPrinterSetup();
        const DEVMODEW* pDevMode = pPrinterData->GetDevModeW();
        EXPECT_EQ(nCalls, 1);
        const PRINTER_SETUP* pSetup = pPrinterData->GetPrinterSetup();
        // Asking again gives the same pointers, so those fetched earlier still hold after the
        // other getter has run.
        EXPECT_EQ(pPrinterData->GetDevModeW(), pDevMode);
        EXPECT_EQ(pPrinterData->GetPrinterSetup(), pSetup);
        EXPECT_EQ(nCalls, 1);
    }
}

// A module that calls back from each of its hooks finds its control sets alive, and comes to an end.
TEST_F(VerifyDevModes, ModulesMayCallBackFromTheirHooks) {
    RegisterModule();
    const PrinterData pPrinterData = Open();
    Bytes other = CopyDevMode(pPrinterData->GetDevModeW());
    int nCalls = 0, nDestroyed = 0, nDepth = 0;
    // Each hook calls operations that can run hooks themselves, so this lambda may be entered
    // again before it returns. The counters are captured by reference and shared by all the hooks
    // it is assigned to.
    const auto callBack = [&](CApiPrinterData* pApi) {
        ++nCalls;
        ++nDepth;
        // Ten levels count as endless. A failed ASSERT returns from the lambda, which breaks the
        // recursion before the stack runs out.
        ASSERT_LT(nDepth, 10);
        pApi->DevModeChanged();
        pApi->MarkDevModeChanged();
        pApi->VerifyPrivateDevModeData();
        ToPrinterData(pApi)->VerifyPrinterSetup();
        pApi->ConvertPrivateData(pApi->GetDevModeW(), reinterpret_cast<DEVMODEW*>(other.data()));
        --nDepth;
        // When the outermost hook returns, no control set may have been destroyed yet; its code
        // would otherwise have run on a dead object.
        EXPECT_TRUE(nDepth || !nDestroyed);
    };
    m_pScript->VerifyPrivateData = m_pScript->VerifyPrinterSetup = m_pScript->DevModeChanged = callBack;
    m_pScript->CopyPrivateData = [&](CApiPrinterData* pApi, DEVMODEW*, DEVMODEW*) { callBack(pApi); };
    m_pScript->Destroyed = [&](CApiPrinterData* pApi) {
        EXPECT_EQ(nDepth, 0);
        ++nDestroyed;
        // A call from the very end of a control set's life must neither run the hooks again nor
        // make new control sets: nDestroyed stays 1.
        pApi->DevModeChanged();
    };
    pPrinterData->DevModeChanged();
    EXPECT_GT(nCalls, 3);
    EXPECT_EQ(nDestroyed, 1);
}

TEST_F(VerifyDevModes, KeepsItsModulesFromOneOperationToTheNextWhereItIsTold) {
    RegisterModule();
    for (const bool bKept : {false, true}) {
        int nDestroyed = 0;
        m_pScript->Destroyed = [&](CApiPrinterData*) { ++nDestroyed; };
        PrinterData pPrinterData = Open();
        if (bKept) pPrinterData->KeepControlSets();
        Bytes devMode = CopyDevMode(pPrinterData->GetDevModeW());
        EXPECT_TRUE(pPrinterData->ProcessDevMode(reinterpret_cast<DEVMODEW*>(devMode.data()), nullptr, 0, DM_IN_BUFFER, FALSE));
        // Unless told to keep them, GetDevModeW and ProcessDevMode each make and destroy their own
        // control sets, which gives 2. Kept ones serve both operations and go with the printer
        // object, so the count is 0 here and 1 after reset.
        EXPECT_EQ(nDestroyed, bKept ? 0 : 2);
        pPrinterData.reset();
        EXPECT_EQ(nDestroyed, bKept ? 1 : 2);
    }
}

TEST_F(VerifyDevModes, ModulesMayThrow) {
    RegisterModule();
    const PrinterData pPrinterData = Open();
    Bytes devMode = CopyDevMode(pPrinterData->GetDevModeW());
    const auto fail = [](CApiPrinterData*) { throw 1; };
    m_pScript->VerifyPrivateData = m_pScript->VerifyPrinterSetup = m_pScript->DevModeChanged = fail;
    m_pScript->CopyPrivateData = [](CApiPrinterData*, DEVMODEW*, DEVMODEW*) { throw 1; };
    // Verification and conversion report the exception as FALSE, whereas ProcessDevMode still
    // succeeds below. DevModeChanged has no result to check; it passes by letting no exception
    // out.
    EXPECT_FALSE(pPrinterData->VerifyPrivateDevModeData());
    auto* pDevMode = reinterpret_cast<DEVMODEW*>(devMode.data());
    EXPECT_FALSE(pPrinterData->ConvertPrivateData(pPrinterData->GetDevModeW(), pDevMode));
    EXPECT_TRUE(pPrinterData->ProcessDevMode(pDevMode, nullptr, 0, DM_IN_BUFFER, FALSE));
    pPrinterData->DevModeChanged();
    *m_pScript = {};
    // The same object works again once the hooks are gone, so a failure isn't remembered.
    EXPECT_TRUE(pPrinterData->VerifyPrivateDevModeData());
}

TEST_F(VerifyDevModes, AModuleThatThrowsLeavesTheOthersTheirTurn) {
    RegisterModule();
    RegisterModule();
    using Hook = Script::Hook Script::*;
    for (const Hook hook :
         {&Script::SetPrinterData, &Script::SetIndex, &Script::VerifyPrivateData, &Script::VerifyPrinterSetup, &Script::DevModeChanged}) {
        // Opened before the hook is set, yet SetPrinterData and SetIndex are still expected to
        // run: control sets are made by the calls further down, not by opening.
        const PrinterData pPrinterData = Open();
        int nCalls = 0;
        m_pScript->*hook = [&](CApiPrinterData*) {
            // Calls 0, 2, 4 and so on throw, so of the two modules the first fails and the second
            // gets through.
            if (nCalls++ % 2 == 0) throw 1;
        };
        EXPECT_TRUE(pPrinterData->GetMainPrivateData());
        pPrinterData->VerifyPrinterSetup();
        pPrinterData->DevModeChanged();
        EXPECT_GT(nCalls, 1);
        // If a throw ended the round, the second module would miss its turn and the count could
        // turn odd. The check for more than 1 is needed as well, since 0 is even too.
        EXPECT_EQ(nCalls % 2, 0);
        *m_pScript = {};
    }
}

// What a module that fails has stored in the user's settings, and what belongs to the others.
TEST_F(VerifyDevModes, AModuleThatThrowsLosesNoBlocks) {
    RegisterModule();
    RegisterTestModule("Scripted.dll", "CScriptedControlSets", BLOCK_ID + 1);
    {
        // This object is gone before the failing hook is set, so storing the blocks goes
        // undisturbed and the next object has to load them.
        const PrinterData pPrinterData = Open();
        Bytes devMode = CopyDevMode(pPrinterData->GetDevModeW());
        auto* const pDevMode = reinterpret_cast<DEVMODEW*>(devMode.data());
        // BLOCK_ID + 1 is an int; it is turned back into a WORD so that the list has one element
        // type.
        for (const WORD wMainID : {BLOCK_ID, WORD{BLOCK_ID + 1}}) {
            const Bytes block = MakeBlock({wMainID}, 40);
            ASSERT_TRUE(pPrinterData->PutPrivateBlock(reinterpret_cast<const PD_HEADER*>(block.data()), pDevMode));
        }
        // Level 9 stores the device mode as the current user's own default.
        PRINTER_INFO_9W info = {pDevMode};
        ASSERT_TRUE(pPrinterData->SetPrinterInfo(9, &info, 0));
    }
    m_pScript->VerifyPrivateData = [](CApiPrinterData*) { throw 1; };
    const PrinterData pPrinterData = Open();
    EXPECT_TRUE(pPrinterData->GetDevModeW());
    EXPECT_TRUE(HasBlock(*pPrinterData, BLOCK_ID));
    EXPECT_TRUE(HasBlock(*pPrinterData, BLOCK_ID + 1));
}

TEST_F(VerifyDevModes, AModuleThatDropsTheSettingsEndsTheirMerge) {
    RegisterModule();
    Bytes input = CopyDevMode(Open()->GetDevModeW()), output(DEVMODEW_FULL_SIZE);
    const auto merge = [&](CPrinterData& printerData) {
        return printerData.ProcessDevMode(reinterpret_cast<DEVMODEW*>(input.data()), reinterpret_cast<DEVMODEW*>(output.data()),
                                          DEVMODEW_FULL_SIZE, DM_IN_BUFFER | DM_OUT_BUFFER, FALSE);
    };
    const Script::Hook drop = [](CApiPrinterData* pApi) { pApi->FreeDevModeW(); };
    const Script::Hook remake = [](CApiPrinterData* pApi) { pApi->ProfileSaveDefaultDevMode(1); };
    // Leaves a device mode in place, but a newly loaded one. A check for null wouldn't notice that
    // the merge's settings were replaced.
    const Script::Hook loadAgain = [](CApiPrinterData* pApi) {
        pApi->FreeDevModeW();
        pApi->GetDevModeW();
    };
    using Hook = Script::Hook Script::*;
    for (const auto& [hook, deed] : std::initializer_list<std::pair<Hook, Script::Hook>>{{&Script::SetPrinterData, drop},
                                                                                         {&Script::DevModeChanged, drop},
                                                                                         {&Script::DevModeChanged, remake},
                                                                                         {&Script::DevModeChanged, loadAgain}}) {
        const PrinterData pPrinterData = Open();
        // Loads the settings before the hook is set, so that the hook strikes during the merge and
        // not during the first load.
        pPrinterData->GetDevModeW();
        m_pScript->*hook = deed;
        EXPECT_FALSE(merge(*pPrinterData));
        *m_pScript = {};
        // Failing isn't final: with the hooks cleared, the same object merges the same input.
        EXPECT_TRUE(merge(*pPrinterData));
    }
}

}   // namespace
