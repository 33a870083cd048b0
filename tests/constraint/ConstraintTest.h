// The constraint engine on a sample printer, and a device mode of that printer with every block that the engine looks at.
#pragma once
#include "constraint/CDMConstraint.h"
#include "printerdata/SaveStamp.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

// What rules go by. Cases change it; every case starts with the printer and the settings as installed.
struct Situation {
    // These are references into the fixture's live data, so what a Change writes is at once in the
    // device mode, setup or model that the next engine call reads.
    DEVMODEW& mode;
    PD_MAIN& main;
    PRINTER_SETUP& setup;
    MD_BASE& model;
};
using Change = void (*)(const Situation&);
using Condition = bool (*)(const Situation&);
// ask runs on fresh settings, one engine pass follows, and isCorrected looks at the result; szRule
// goes into the failure message.
struct Correction {
    const char* szRule;
    Change ask;
    Condition isCorrected;
};

class ConstraintTest : public PrinterTest {
protected:
    // Records of the colour printer.
    enum : WORD { LETTER, LEGAL, LEDGER, STATEMENT, EXECUTIVE, A3, A4, A5, A6, B4, B5, FOLIO, SRA3 };
    // Values are positions counted from 0, so CASSETTE1 is 1 and BYPASS is 5; a name put in
    // between moves those behind it.
    enum : WORD { AUTOMATIC, CASSETTE1, CASSETTE2, CASSETTE3, CASSETTE4, BYPASS };
    enum : WORD { DEFAULT_BIN, INNER_TRAY, FINISHER, FINISHER_FACE_UP, FOLDING_UNIT, JOB_SEPARATOR };
    enum : WORD { ANY_MEDIA, PLAIN, TRANSPARENCY };
    static constexpr DWORD POSTER_OFF = 0x10001;

    void SetUp() override {
        PrinterTest::SetUp();
        UsePrinter(COLOUR);
    }
    void TearDown() override {
        // The printer is closed first, while what the base fixture has set up is still there.
        m_pPrinterData.reset();
        PrinterTest::TearDown();
    }

    void UsePrinter(const WCHAR* szName) {
        m_pPrinterData = Open(szName);
        m_pSetup = m_pPrinterData->GetPrinterSetup();
        m_pModel = m_pPrinterData->GetModelHeader();
        const DEVMODEW* pDefault = m_pPrinterData->GetDevModeW();
        const PD_MAIN* pMain = m_pPrinterData->GetMainPrivateData();
        // A failed check returns from this method but not from its caller, so a loop that calls it
        // has to ask HasFatalFailure() itself.
        ASSERT_TRUE(m_pSetup && m_pModel && pDefault && pMain);
        SetSaveStamp(*m_pSetup, ~0ull);   // what cases change there is newer than the copy in the device mode
        const BYTE* pMainBytes = reinterpret_cast<const BYTE*>(pMain);
        m_devMode = TestDevModeW({Bytes(pMainBytes, pMainBytes + sizeof *pMain), MakeEmptyBlock<PD_PROEPI>(PD_ID_PROEPI),
                                  MakeEmptyBlock<PD_WATERMARK>(PD_ID_WATERMARK), MakeEmptyBlock<PD_PRINTFORMAT>(PD_ID_PRINTFORMAT),
                                  MakeEmptyBlock<PD_SECUREWATERMARK>(PD_ID_SECUREWATERMARK),
                                  MakeEmptyBlock<PD_SECURITYPACKAGE>(PD_ID_SECURITYPACKAGE)});
        *m_devMode.Get() = *pDefault;
        // The block came filled with zeros, and off is 0x10001 here, so it is written before the
        // snapshot is taken.
        Find<PD_PRINTFORMAT>(PD_ID_PRINTFORMAT)->dwPosterLayout = POSTER_OFF;
        // Taken last, so that StartAgain() brings back the save stamp and the poster layout as
        // well.
        m_start = {m_devMode.GetBytes(), *m_pSetup, *m_pModel};
    }

    void StartAgain(Change change = nullptr) {
        m_devMode.GetBytes() = m_start.devMode;
        *m_pSetup = m_start.setup;
        *m_pModel = m_start.model;
        // The change comes after the three parts are back, so nothing from an earlier case reaches
        // it.
        if (change) change(Now());
    }
    Situation Now() { return {*m_devMode.Get(), Main(), *m_pSetup, *m_pModel}; }

    // Expectations don't end the loop, so one run names each rule that fails.
    void ExpectCorrections(std::initializer_list<Correction> corrections) {
        for (const Correction& correction : corrections) {
            StartAgain(correction.ask);
            EXPECT_EQ(Apply(), 0u);
            EXPECT_TRUE(correction.isCorrected(Now())) << correction.szRule;
        }
    }

    PD_MAIN& Main() { return *Find<PD_MAIN>(PD_ID_MAIN); }
    // The pointer goes into m_devMode. Main() uses it unchecked, so wID has to be one of the
    // blocks that UsePrinter() attached.
    template<class Block>
    Block* Find(WORD wID) {
        return AsWholeBlock<Block>(PrivateBlockChain(m_devMode.Get()).Find(wID, 0));
    }
    // Every call by an engine of its own, as the converters do it.
    CDMConstraint Engine() { return CDMConstraint(m_pPrinterData.get()); }
    Settings SettingsOf(DEVMODEW* pDevMode) { return {m_pPrinterData.get(), pDevMode}; }
    DWORD Apply() { return Engine().ApplyConstraints(SettingsOf(m_devMode.Get())); }

    PrinterData m_pPrinterData;
    PRINTER_SETUP* m_pSetup = nullptr;
    MD_BASE* m_pModel = nullptr;
    TestDevModeW m_devMode;

private:
    template<class Block>
    static Bytes MakeEmptyBlock(WORD wID) {
        Bytes block = MakeBlock({wID}, sizeof(Block));
        // Filling starts behind the header, which keeps what MakeBlock() wrote there.
        std::fill(block.begin() + sizeof(PD_HEADER), block.end(), BYTE{0});
        return block;
    }

    struct {
        Bytes devMode;
        PRINTER_SETUP setup;
        MD_BASE model;
    } m_start;
};
