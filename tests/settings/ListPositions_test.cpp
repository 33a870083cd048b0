// Settings that were made with other lists than those of the printer: of another model, or of the same one by a former description.
#include "settings/ListPositions.h"
#include <cstring>
#include "api/ModelIds.h"
#include "modeldata/ModelLookup.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

// These are ids, which mean the same on all models, and not positions in a list.
constexpr DWORD PAPER_A5 = 11;
constexpr WORD BIN_INNER = 20, BIN_FACE_UP = 28, BIN_FACE_DOWN = 29;

// A main block stores positions in the printer's lists, which mean something only together with
// those lists, while the public fields store ids. The tests make settings on one printer with
// Choose, take them to another or to a changed description with Merge, and compare what the
// positions then stand for.
class ListPositions : public PrinterTest {
protected:
    // A view into the bytes, valid as long as they are neither resized nor destroyed.
    static DEVMODEW* DevModeOf(Bytes& bytes) { return reinterpret_cast<DEVMODEW*>(bytes.data()); }

    // What the positions of the main block stand for on a printer.
    struct Ids {
        DWORD dwPaper, dwPrintSize, dwSource, dwBin;
        bool operator==(const Ids&) const = default;
    };
    template<class Record>
    static DWORD IdAt(CPrinterData& printer, DWORD dwPosition) {
        // A position beyond the list has no record and becomes ~0, which equals none of the
        // expected ids.
        const auto* pRecord = GetRecord<Record>(printer, dwPosition);
        return pRecord ? DWORD{pRecord->ValueID} : ~0u;
    }
    static Ids GetIds(CPrinterData& printer, DEVMODEW* pDevMode) {
        // Reads the main block alone. A public field that disagrees with it goes unnoticed here,
        // so tests that care look at dmPaperSize themselves.
        const auto* pMain = FindBlock<PD_MAIN>(pDevMode);
        return {IdAt<MD_PAPERSIZE>(printer, pMain->wPaperSizeIndex), IdAt<MD_PAPERSIZE>(printer, pMain->wPrintSizeIndex),
                IdAt<MD_PAPERSOURCE>(printer, pMain->wPaperSourceIndex), IdAt<MD_OUTPUTBIN>(printer, pMain->wOutputBinIndex)};
    }

    // The settings of a printer with these choices.
    static Bytes Choose(const WCHAR* szPrinterName, const Ids& ids) {
        const PrinterData pPrinter = Open(szPrinterName);
        DEVMODEW* const pDevMode = pPrinter->GetDevModeW();
        // Paper and source go in through the public fields, print size and bin through the main
        // block, as the public part has no place for them. DevModeChanged then brings both halves
        // together.
        pDevMode->dmPaperSize = static_cast<SHORT>(ids.dwPaper);
        pDevMode->dmDefaultSource = static_cast<SHORT>(ids.dwSource);
        pDevMode->dmFields |= DM_PAPERSIZE | DM_DEFAULTSOURCE;
        PD_MAIN* const pMain = pPrinter->GetMainPrivateData();
        pMain->PrintSize.bPrintSizeIsPaperSize = ids.dwPrintSize == ids.dwPaper;
        // The value() throws if the printer doesn't list the id, so a wrong table of cases fails
        // here and not in a later comparison.
        pMain->wPrintSizeIndex = FindRecordById<MD_PAPERSIZE>(*pPrinter, ids.dwPrintSize).value();
        pMain->wOutputBinIndex = FindRecordById<MD_OUTPUTBIN>(*pPrinter, ids.dwBin).value();
        pPrinter->DevModeChanged();
        EXPECT_EQ(GetIds(*pPrinter, pDevMode), ids);
        // Copied because the DEVMODEW belongs to the printer object, which ends with this
        // function.
        return CopyDevMode(pDevMode);
    }
    static void ForgetStamp(Bytes& devMode) {   // as former drivers left them
        // Without the stamp the driver can't tell directly for which lists the positions were made
        // and has to judge by the other fields.
        FindBlock<PD_MAIN>(DevModeOf(devMode))->Chosen = {};
    }

    // As a program that takes its settings along.
    static Ids Merge(const WCHAR* szPrinterName, Bytes devMode, SHORT* pnPaper = nullptr) {
        // The settings come by value, so a test can merge the same bytes several times.
        const PrinterData pPrinter = Open(szPrinterName);
        Bytes merged(DEVMODEW_FULL_SIZE);
        EXPECT_TRUE(
            pPrinter->ProcessDevMode(DevModeOf(devMode), DevModeOf(merged), DEVMODEW_FULL_SIZE, DM_IN_BUFFER | DM_OUT_BUFFER, FALSE));
        if (pnPaper) *pnPaper = DevModeOf(merged)->dmPaperSize;
        return GetIds(*pPrinter, DevModeOf(merged));
    }

    static void StoreAsDefault(const WCHAR* szPrinterName, Bytes& devMode) {
        // Level 8 holds the defaults for all users of the printer, as an administrator sets them.
        PRINTER_INFO_8W info = {DevModeOf(devMode)};
        // The temporary printer, and with it the handle, lives until SetPrinterW has returned.
        ASSERT_TRUE(SetPrinterW(Open(szPrinterName)->GetOwnHandle(), 8, reinterpret_cast<BYTE*>(&info), 0));
    }

    // A newer description of the colour printer.
    static void ChangeDescription(std::initializer_list<std::pair<std::string_view, std::string_view>> changes) {
        const host::Text path = host::Text(DRIVER_FOLDER) + u"SMPC1412.XML";
        std::string text = Content(path);
        for (const auto& [from, to] : changes) {
            // Changes are made one after the other, each at the first place found, and a later one
            // sees the result of those before. Two parts can therefore be swapped by way of a
            // placeholder.
            const SIZE_T nAt = text.find(from);
            ASSERT_NE(nAt, text.npos) << from;
            text.replace(nAt, from.size(), to);
        }
        Put(path, text);
    }
    static std::string GetPart(std::string_view begin, std::string_view end) {
        const std::string text = Content(host::Text(DRIVER_FOLDER) + u"SMPC1412.XML");
        const SIZE_T nBegin = text.find(begin);
        // Both marks are included: with the beginning at 100 and "</Paper>", eight characters,
        // found at 180, the part has 180 + 8 - 100 = 88 characters.
        return text.substr(nBegin, text.find(end, nBegin) + end.size() - nBegin);
    }
};

TEST_F(ListPositions, MeanTheSameOnAnotherModelOrItsDefault) {
    static constexpr struct {
        const WCHAR *szFrom, *szTo;
        Ids chosen, taken;
    } CASES[] = {
        {COLOUR, MONO, {PAPER_A3, PAPER_A3, SOURCE_CASSETTE3, BIN_FACE_UP}, {PAPER_A4, PAPER_A4, SOURCE_AUTO, 0}},
        {COLOUR, MONO, {PAPER_A5, PAPER_A5, SOURCE_MANUAL, BIN_INNER}, {PAPER_A5, PAPER_A5, SOURCE_MANUAL, 0}},
        {MONO, COLOUR, {PAPER_A5, PAPER_A5, SOURCE_MANUAL, 1}, {PAPER_A5, PAPER_A5, SOURCE_MANUAL, 0}},
    };
    // German (Germany). The first case expects A4 as the paper that takes the place of A3.
    host::Settings().systemLanguage = 0x0407;
    for (const auto& c : CASES) {
        Bytes devMode = Choose(c.szFrom, c.chosen);
        SHORT nPaper = 0;
        EXPECT_EQ(Merge(c.szTo, devMode, &nPaper), c.taken);
        EXPECT_EQ(DWORD(nPaper), c.taken.dwPaper);
        // Taken back to the model they were made on, the settings must still mean the first
        // choice, with the stamp and, below, without it.
        EXPECT_EQ(Merge(c.szFrom, devMode), c.chosen);
        ForgetStamp(devMode);
        EXPECT_EQ(Merge(c.szTo, devMode), c.taken);
        EXPECT_EQ(Merge(c.szFrom, devMode), c.chosen);
    }
}

// Paper and print size differ here, and both are in the other model's list, so neither may be
// replaced by the other.
TEST_F(ListPositions, KeepThePrintSizeThatTheOtherModelHas) {
    const Bytes devMode = Choose(COLOUR, {PAPER_A5, PAPER_A4, SOURCE_AUTO, 0});
    EXPECT_EQ(Merge(MONO, devMode), (Ids{PAPER_A5, PAPER_A4, SOURCE_AUTO, 0}));
}

// Both lists begin with the usual paper, source and media type, and go on with others; the longer one ends with the envelope.
TEST_F(ListPositions, OfOlderDriversNameNoOtherPrintSizeOnAnotherModel) {
    constexpr DWORD C5_ENVELOPE = 28;
    // What is left when the positions can't be trusted: the paper comes from the public field, the
    // print size follows it, and the bin is the default.
    const Ids onItsPaper{PAPER_LETTER, PAPER_LETTER, SOURCE_AUTO, 0};
    std::vector<Bytes> documents;
    for (const DWORD dwPrintSize : {DWORD{PAPER_A4}, C5_ENVELOPE}) {
        SCOPED_TRACE(dwPrintSize);
        const Ids chosen{PAPER_LETTER, dwPrintSize, SOURCE_AUTO, BIN_INNER};
        Bytes devMode = Choose(COLOUR, chosen);
        // Letter in tenths of a millimetre, 215.9 x 279.4 mm, which agrees with the paper chosen.
        FindBlock<PD_MAIN>(DevModeOf(devMode))->SourcePaper = {2159, 2794, 0, 0, 0, 0, 0, 0, 0, 0};
        ForgetStamp(devMode);
        // Kept before the device name is overwritten, for the merges with the changed description
        // at the end.
        documents.push_back(devMode);
        for (const WCHAR* szOfSameModel : {COLOUR, CONNECTION}) EXPECT_EQ(Merge(szOfSameModel, devMode), chosen);
        EXPECT_EQ(Merge(MONO, devMode), onItsPaper);
        // Even with the right name the positions must not count, because they belong to the longer
        // list of the colour model.
        std::memcpy(&DevModeOf(devMode)->dmDeviceName, MONO, sizeof MONO);   // which was such a printer until it was replaced
        EXPECT_EQ(Merge(MONO, devMode), onItsPaper);
    }
    const std::string legal = GetPart("<Paper name=\"Legal\">", "</Paper>");
    std::string oneMore = legal;
    // Replaces the 11 characters of "<ValueID>5<", so the copy gets an id of its own and the list
    // has no duplicate. Inserted after Legal, it moves what follows by one position.
    oneMore.replace(oneMore.find("<ValueID>5<"), 11, "<ValueID>99<");
    ChangeDescription({{legal, legal + oneMore}});   // A3 stands where A4 stood
    for (const Bytes& devMode : documents) EXPECT_EQ(Merge(COLOUR, devMode), onItsPaper);
}

TEST_F(ListPositions, OfCarbonCopiesFollowTheirSources) {
    const PrinterData pColour = Open(COLOUR), pMono = Open(MONO);
    Bytes devMode = CopyDevMode(pColour->GetDevModeW());
    // Refers into devMode, so ResolvePositions gets the public fields and the main block of the
    // same settings and changes them in place.
    PD_MAIN& main = *FindBlock<PD_MAIN>(DevModeOf(devMode));
    // The copies are indexed by the position of their source. The manual tray has another position
    // on the monochrome printer and its 4 must move there; the third cassette doesn't exist there,
    // and its 3 must vanish.
    main.CarbonCopies[FindRecordById<MD_PAPERSOURCE>(*pColour, SOURCE_MANUAL).value()].dwValue1 = 4;
    main.CarbonCopies[FindRecordById<MD_PAPERSOURCE>(*pColour, SOURCE_CASSETTE3).value()].dwValue1 = 3;
    ResolvePositions(*pMono, *DevModeOf(devMode), main);
    const WORD wManual = FindRecordById<MD_PAPERSOURCE>(*pMono, SOURCE_MANUAL).value();
    for (WORD n = 0; n < std::size(main.CarbonCopies); ++n) EXPECT_EQ(DWORD{main.CarbonCopies[n].dwValue1}, n == wManual ? 4U : 0U) << n;
}

TEST_F(ListPositions, FallBackToWhatTheAdministratorChose) {
    // Differs from the driver's own defaults, so the result shows where the replacements come
    // from: no choice of the document below fits this printer, and all four values must be the
    // stored ones.
    Bytes usual = Choose(MONO, {PAPER_A5, PAPER_A5, SOURCE_CASSETTE1, 1});
    StoreAsDefault(MONO, usual);
    const Bytes devMode = Choose(COLOUR, {PAPER_A3, PAPER_A3, SOURCE_CASSETTE3, BIN_FACE_UP});
    EXPECT_EQ(Merge(MONO, devMode), (Ids{PAPER_A5, PAPER_A5, SOURCE_CASSETTE1, 1}));
}

// Whose main block has its members elsewhere, and no stamp.
TEST_F(ListPositions, OfOlderDriversCountWhereTheyAgreeWithThePublicFields) {
    constexpr WORD A5_INDEX = 5;   // of the monochrome printer; on the colour one it is A3
    // Position 5 means A5 here. If the public field says A5 too, the block is believed and its bin
    // 1 counts; if it says A3, the two disagree and the bin falls back to 0.
    for (const auto& [dwPaper, dwBin] : {std::pair<DWORD, DWORD>{PAPER_A5, 1}, {PAPER_A3, 0}}) {
        Bytes block = MakeBlock({PD_ID_MAIN}, 5656, 346);
        // Clears all behind the header, so what isn't set below is zero.
        std::fill(block.begin() + sizeof(PD_HEADER), block.end(), 0);
        auto* pOld = reinterpret_cast<PD_MAIN*>(block.data());
        pOld->wPagesPerSheet = 1;
        pOld->wPaperSizeIndex = pOld->wPrintSizeIndex = A5_INDEX;
        pOld->wOutputBinIndex = 1;
        TestDevModeW old({block}, 6000);
        old->dmFields = DM_PAPERSIZE;
        old->dmPaperSize = static_cast<SHORT>(dwPaper);
        EXPECT_EQ(Merge(MONO, old.GetBytes()).dwBin, dwBin) << dwPaper;
    }
}

// Beside the document's paper stand its measures, and the printer's name, which programs leave alone. The ids in the public fields may
// be any.
TEST_F(ListPositions, OfOlderDriversCountBesideTheMeasuresOfTheirPaper) {
    constexpr WORD UNKNOWN_SOURCE = 15, UNKNOWN_MEDIA = 284;
    // The device name in a DEVMODEW has room for 31 characters and a zero. The long name has 33
    // and ends there as "... second flo"; behind "\\server\", nine characters, just 22 of it
    // remain.
    static constexpr WCHAR LONG_NAME[] = u"Sample Colour on the second floor", FORMER_NAME[] = u"Sample Colour (Copy 1)";
    // bCount says whether the positions are to be believed. That takes measures that fit the paper
    // in the block, as A5 or as the free size, and a name that can be this printer's, also cut
    // short or behind a server. "Sample" is merely a beginning and doesn't suffice.
    static constexpr struct {
        const WCHAR *szPrinter, *szNamed;
        WORD wWidth, wLength;   // A5's, those of a free size, or none
        bool bCount;
    } CASES[] = {
        {COLOUR, COLOUR, 1480, 2100, true},
        {COLOUR, COLOUR, 2000, 2800, true},
        {COLOUR, COLOUR, 2000, 2100, false},
        {COLOUR, COLOUR, 0, 0, false},
        {COLOUR, u"", 1480, 2100, false},
        {COLOUR, MONO, 1480, 2100, false},
        {COLOUR, u"Sample", 1480, 2100, false},
        {COLOUR, u"\\\\server\\Sample Colour", 1480, 2100, true},
        {COLOUR, u"\\\\server\\Sample Mono", 1480, 2100, false},
        {LONG_NAME, u"Sample Colour on the second flo", 1480, 2100, true},
        {LONG_NAME, u"\\\\server\\Sample Colour on the s", 1480, 2100, true},
        {LONG_NAME, FORMER_NAME, 1480, 2100, true},
    };
    host::AddQueue({.name = LONG_NAME, .driver = COLOUR, .port = PORT, .server = u""});
    Bytes usual = CopyDevMode(Open(LONG_NAME)->GetDevModeW());
    // The printer's stored defaults carry the name it had before, by which documents with that
    // name can still be recognised as its own.
    std::memcpy(&DevModeOf(usual)->dmDeviceName, FORMER_NAME, sizeof FORMER_NAME);
    StoreAsDefault(LONG_NAME, usual);
    for (const auto& [wVersion, cbMain] : {std::pair<WORD, DWORD>{300, 4652}, {346, 5656}, {350, sizeof(PD_MAIN)}})
        for (const auto& [szPrinter, szNamed, wWidth, wLength, bCount] : CASES) {
            SCOPED_TRACE(testing::Message() << wVersion << ", " << Utf8FromUtf16(szNamed) << ", " << wWidth << " x " << wLength);
            const PrinterData pPrinter = Open(szPrinter);
            Bytes block = MakeBlock({PD_ID_MAIN}, cbMain, wVersion);
            std::fill(block.begin() + sizeof(PD_HEADER), block.end(), 0);
            auto* const pOld = reinterpret_cast<PD_MAIN*>(block.data());
            pOld->wPagesPerSheet = 1;
            pOld->wPrintSizeScale = 100;
            // The scale that fits the paper onto A4, 2100 x 2970: for A5 the smaller of 210000 /
            // 1480 = 141 and 297000 / 2100 = 141, for 2000 x 2800 the smaller of 105 and 106.
            // Without measures it stays 100, which also avoids dividing by zero.
            pOld->wFitScale = static_cast<WORD>(wWidth ? std::min(2100 * 100 / wWidth, 2970 * 100 / wLength) : 100);
            pOld->wPaperSizeIndex = FindRecordById<MD_PAPERSIZE>(*pPrinter, PAPER_A5).value();   // always on A4
            pOld->wPrintSizeIndex = FindRecordById<MD_PAPERSIZE>(*pPrinter, PAPER_A4).value();
            pOld->wOutputBinIndex = FindRecordById<MD_OUTPUTBIN>(*pPrinter, BIN_FACE_UP).value();
            pOld->dwCustomWidth = 2000;
            pOld->dwCustomLength = 2800;
            pOld->CustomUnit.nUnit = PAPERUNIT_TENTH_MM;
            pOld->SourcePaper = {wWidth, wLength, 0, 0, 0, 0, 0, 0, 0, 0};
            TestDevModeW document({block}, static_cast<WORD>(cbMain + 17));
            document->dmFields = DM_PAPERSIZE | DM_DEFAULTSOURCE | DM_MEDIATYPE;
            // Contradicts the A5 in the block, so the public paper can't vouch for the positions
            // and the measures have to. The result has A3 in either case; print size and bin show
            // whether the block was believed.
            document->dmPaperSize = PAPER_A3;   // a program's choice
            document->dmDefaultSource = UNKNOWN_SOURCE;
            document->dmMediaType = UNKNOWN_MEDIA;
            std::memcpy(&document->dmDeviceName, szNamed, wcslen(szNamed) * sizeof(WCHAR));
            EXPECT_EQ(Merge(szPrinter, document.GetBytes()),
                      (bCount ? Ids{PAPER_A3, PAPER_A4, SOURCE_AUTO, BIN_FACE_UP} : Ids{PAPER_A3, PAPER_A3, SOURCE_AUTO, 0}));
        }
}

TEST_F(ListPositions, OutliveANewerDescription) {
    const Ids chosen{PAPER_A3, PAPER_A3, SOURCE_CASSETTE2, BIN_FACE_UP};
    Bytes devMode = Choose(COLOUR, chosen);
    // Stored before the description changes, so that both the printer's defaults and a document
    // have to survive it.
    StoreAsDefault(COLOUR, devMode);
    const std::string ledger = GetPart("<Paper name=\"Ledger\">", "</Paper>");
    const std::string faceDown = GetPart("<Bin name=\"Finisher tray (face down)\">", "</Bin>");
    const std::string faceUp = GetPart("<Bin name=\"Finisher tray (face up)\">", "</Bin>");
    // Removing Ledger moves the papers behind it, and the last three changes swap the two bins.
    // Without the placeholder the same text would stand there twice, and the next search would
    // find the wrong one.
    ChangeDescription({{ledger, ""}, {faceDown, "(here)"}, {faceUp, faceDown}, {"(here)", faceUp}});
    const PrinterData pPrinter = Open();
    EXPECT_EQ(GetIds(*pPrinter, pPrinter->GetDevModeW()), chosen);
    EXPECT_EQ(Merge(COLOUR, devMode), chosen);
}

TEST_F(ListPositions, OfInstalledDevicesOutliveANewerDescription) {
    const auto getInstalled = [] {
        const PrinterData pPrinter = Open();
        std::vector<WORD> names;
        // Opens the printer anew and turns bits into names, as bit n means whatever option stands
        // at position n in the present list.
        for (WORD n = 0; const auto* pOption = GetRecord<MD_DEVICEOPTION>(*pPrinter, n); ++n)
            if (pPrinter->GetPrinterSetup()->dwInstalledOptions >> n & 1) names.push_back(pOption->StringID);
        return names;
    };
    std::vector<WORD> installed = getInstalled();
    ASSERT_EQ(installed.front(), OPTNAME_FEEDER_CASSETTES34);
    // The setup as stored for the old list, kept for the last part of the test.
    Bytes stored = ReadValue("Setup");
    ChangeDescription({{GetPart("<Option name=\"Z-fold unit\">", "</Option>"), ""}});
    std::erase(installed, WORD{OPTNAME_FOLD_UNIT});
    EXPECT_EQ(getInstalled(), installed);

    // What is changed by then is stored for the new list.
    {
        const PrinterData pPrinter = Open();
        // Bit 0 is the first option of the list, the feeder that the assertion above found at the
        // front.
        pPrinter->GetPrinterSetup()->dwInstalledOptions &= ~1u;
        EXPECT_TRUE(pPrinter->SavePrinterSetup());
    }
    installed.erase(installed.begin());
    EXPECT_EQ(getInstalled(), installed);

    // Former drivers stored no names. What the model doesn't list can't be installed, and hides no cassettes.
    auto* const pSetup = reinterpret_cast<PRINTER_SETUP*>(stored.data());
    std::memset(&pSetup->wOptionNames, 0, sizeof pSetup->wOptionNames);
    // Bit 0 is the feeder. The model lists no option 20, so that bit must be dropped, and the
    // feeder alone remains.
    pSetup->dwInstalledOptions = 1 | 1u << 20;
    WriteValue("Setup", stored);
    EXPECT_EQ(getInstalled(), std::vector<WORD>{OPTNAME_FEEDER_CASSETTES34});
}

TEST_F(ListPositions, OfReassignedSourcesOutliveANewerDescription) {
    constexpr WORD OWN_ID = 302;   // of the second cassette, for programs that know no other
    {
        const PrinterData pPrinter = Open();
        std::vector<BIN_REASSIGN_ENTRY> sources;
        // Writes one entry for each source, position and id; all but the second cassette keep the
        // id they have.
        for (WORD n = 0; const auto* pSource = GetRecord<MD_PAPERSOURCE>(*pPrinter, n); ++n)
            sources.push_back({n, pSource->ValueID == SOURCE_CASSETTE2 ? OWN_ID : WORD{pSource->ValueID}});
        const BYTE* const pBytes = reinterpret_cast<const BYTE*>(sources.data());
        WriteValue(REASSIGNED_SOURCES, {pBytes, pBytes + sources.size() * sizeof sources[0]});
        pPrinter->GetPrinterSetup()->DeviceFlags.bBinReassign = 1;
        // Must come before the setup is saved: it notes there which sources the entries belong to,
        // and the entries themselves hold nothing but positions.
        NoteReassignedSources(*pPrinter, *pPrinter->GetPrinterSetup());
        EXPECT_TRUE(pPrinter->SavePrinterSetup());
    }
    const std::string first = GetPart("<Source name=\"Cassette 1\">", "</Source>");
    const std::string second = GetPart("<Source name=\"Cassette 2\">", "</Source>");
    // Swaps the two cassettes, so a position kept as it was would now name the other one.
    ChangeDescription({{first, "(here)"}, {second, first}, {"(here)", second}});
    const PrinterData pPrinter = Open();
    EXPECT_EQ(pPrinter->GetReassignedBin(OWN_ID), DWORD{SOURCE_CASSETTE2});
    EXPECT_EQ(pPrinter->GetReassignedBin(SOURCE_CASSETTE1), DWORD{SOURCE_CASSETTE1});
    // The second cassette now stands where the first stood, at position 1, and its entry has moved
    // there with it.
    EXPECT_EQ(ReadReassignedSources(*pPrinter)[1].wBinID, OWN_ID);
}

}   // namespace
