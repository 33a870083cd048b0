// Settings and setups as former drivers left them, by the thousand and on many models: after their upgrade they say what was chosen.
#include <functional>
#include <random>
#include "api/ModelIds.h"
#include "constraint/SettingsGate.h"
#include "modeldata/ModelLookup.h"
#include "settings/ListPositions.h"
#include "settings/PagesPerSheet.h"
#include "settings/PrintSize.h"
#include "settings/SettingPapers.h"
#include "tests/samples/ChangedModelTest.h"

namespace {

// Each entry is handed to ChangeModel for one run of the suite. Its position matters as well: it
// seeds the random numbers and decides the level at which a former default is stored, so inserting
// an entry gives those behind it other settings to test.
constexpr const char* MODELS[] = {
    "",
    "Automatic/ValueID=15",
    "DefMediaSize=6;DefMediaSource=1",
    "Cassette 1/ValueID=1;Cassette 4/ValueID=267",
    "A3_or_A4_Machine=A4",
    "SysJapanese=YES",
    "Duplex_Unit",
    "Booklet=NO",
    "QVStapleType=3",
    "Feeding_Edge=NO",
    "Color_mode=MONOCHROME",
    "Inner tray/ValueID=1",
    "Custom_UI=16",
    "ThreeD-Data=SMPC1118.3D",
    "EnergyStarV3=2",
    "New_Tonerlite=YES",
    "DefOutputBin=2",
};
// There are 17 models, so 2000 / 17 + 1 = 118 settings for each and 2006 altogether; the + 1 makes
// up for what the integer division drops.
constexpr int SETTINGS_OF_A_MODEL = 2000 / std::size(MODELS) + 1, SETUPS_OF_A_MODEL = 60;

// References into the bytes of a DEVMODEW, not copies: writing through them changes the settings,
// and they hold only as long as those bytes stay where they are.
struct Job {
    DEVMODEW& mode;
    PD_MAIN& main;
    PD_PRINTFORMAT& format;
};
// Both private blocks must be present, because what FindBlock gives is dereferenced at once. The
// parameter is a plain reference, so a temporary can't be passed and leave the Job dangling.
Job JobOf(Bytes& devMode) {
    auto* const pDevMode = reinterpret_cast<DEVMODEW*>(devMode.data());
    return {*pDevMode, *FindBlock<PD_MAIN>(pDevMode), *FindBlock<PD_PRINTFORMAT>(pDevMode)};
}

// ---- what can be chosen -------------------------------------------------------------------------------------------------------------
struct Choice {
    const char* szName;
    std::vector<DWORD> values;   // none: follows from other choices, or is made below
    void (*set)(const Job&, DWORD);
    // A detail gives 0 while what it belongs to is off, so values left over in it don't count as a
    // difference: nPosition matters only if at least one of the two jobs has Staple.bOn.
    DWORD (*get)(const Job&);
};
// A detail means something only while what it belongs to is on.
// clang-format off
#define DETAIL(isOn, member, ...) {#member, {__VA_ARGS__}, \
    [](const Job& job, DWORD dwValue) { job.member = static_cast<std::remove_cvref_t<decltype(job.member)>>(dwValue); }, \
    [](const Job& job) { return isOn ? static_cast<DWORD>(job.member) : 0; }}
#define CHOICE(member, ...) DETAIL(true, member, __VA_ARGS__)
// clang-format on
const Choice CHOICES[] = {
    CHOICE(mode.dmOrientation, DMORIENT_PORTRAIT, DMORIENT_LANDSCAPE),
    CHOICE(mode.dmCopies, 1, 7),
    CHOICE(mode.dmCollate, 0, 1),
    CHOICE(mode.dmColor, DMCOLOR_MONOCHROME, DMCOLOR_COLOR, DMCOLOR_COLOR),
    CHOICE(mode.dmDuplex, DMDUP_SIMPLEX, DMDUP_VERTICAL, DMDUP_HORIZONTAL),
    CHOICE(mode.dmPaperSize),
    CHOICE(mode.dmDefaultSource),
    CHOICE(mode.dmMediaType),
    CHOICE(main.wPaperSizeIndex),
    CHOICE(main.wPrintSizeIndex),
    CHOICE(main.bPrintSizeLocked),
    CHOICE(main.wPaperSourceIndex),
    CHOICE(main.wMediaTypeIndex),
    CHOICE(main.wOutputBinIndex),
    CHOICE(main.dwResolution),
    // pages on sheets
    CHOICE(main.wPagesPerSheet, 1, 1, 1, 2, 4),
    DETAIL(job.main.wPagesPerSheet > 1, main.Nup.bBorder, 0, 1),
    CHOICE(main.wPrintSizeScale, 100, 100, 100, 70),
    CHOICE(main.Booklet.bBooklet, 0, 0, 0, 1),
    DETAIL(job.main.Booklet.bBooklet, main.Booklet.nBookletEdge, 0, 1),
    CHOICE(main.PrintFlags.bRotate180, 0, 0, 1),
    CHOICE(main.FullBleed.bFullBleed, 0, 0, 0, 1),
    CHOICE(main.dGutter, 0, 0, 0, 1),
    CHOICE(main.dGutterY, 0, 0, 0, 1),
    CHOICE(format.dwPosterLayout, POSTER_OFF, POSTER_OFF, POSTER_OFF, 0x20002),
    CHOICE(main.PrintFlags.bPoster),
    // finishing
    CHOICE(main.PrintFlags.bReversePageOrder, 0, 0, 0, 1),
    CHOICE(main.Staple.bOn, 0, 1),
    DETAIL(job.main.Staple.bOn, main.Staple.nPosition, STAPLE_TOP_LEFT, STAPLE_BOTTOM_RIGHT),
    CHOICE(main.Punch.bOn, 0, 1),
    DETAIL(job.main.Punch.bOn, main.Punch.nCode, PUNCH_TWO, PUNCH_FOUR),
    CHOICE(main.Binding.bOn, 0, 0, 1),
    DETAIL(job.main.Binding.bOn, main.Binding.nEdge, EDGE_PORTRAIT_LEFT, EDGE_PORTRAIT_TOP),
    DETAIL(job.main.Staple.bOn, main.StapleCount.nCount, 0, 20),
    CHOICE(main.Fold.bTriFold, 0, 0, 0, 1),
    CHOICE(main.Fold.bBiFold, 0, 0, 0, 1),
    CHOICE(main.Fold2.bZFold, 0, 0, 0, 1),
    // extra sheets
    CHOICE(main.Cover.bCover, 0, 0, 1),
    DETAIL(job.main.Cover.bCover, main.Cover.bFrontAndBackCover, 0, 1),
    DETAIL(job.main.Cover.bCover, main.CoverPrint.bFrontOutside, 0, 1),
    DETAIL(job.main.Cover.bCover&& job.main.CoverMediaType.bSelected, main.CoverMediaType.wId),
    DETAIL(job.main.Cover.bCover&& job.main.CoverSource.bSelected, main.CoverSource.wId),
    CHOICE(main.PageInsert.bPageInsert, 0, 0, 1),
    DETAIL(job.main.PageInsert.bPageInsert&& job.main.PageInsertMediaType.bSelected, main.PageInsertMediaType.wId),
    DETAIL(job.main.PageInsert.bPageInsert&& job.main.PageInsertSource.bSelected, main.PageInsertSource.wId),
    DETAIL(job.main.PageInsert.bPageInsert, main.wPageInsertPages[0], 2, 9),
    CHOICE(main.ChapterInsert.bChapterInsert, 0, 0, 1),
    DETAIL(job.main.ChapterInsert.bChapterInsert, main.wChapterPages[0], 3, 8),
    CHOICE(main.Tab.bCarbonCopies, 0, 0, 1),
    DETAIL(job.main.Tab.bCarbonCopies, main.CarbonCopies[1].dwUsed, 0, 1),
    DETAIL(job.main.Tab.bCarbonCopies, main.CarbonCopies[2].dwValue1, 0, 2),
    CHOICE(main.bSecondCarbonCopy, 0, 0, 1),
    DETAIL(job.main.bSecondCarbonCopy, main.dwSecondCopyCount, 1, 3),
    // image and colour
    CHOICE(main.Color.nColorMode, COLORMODE_FULL, COLORMODE_FULL, COLORMODE_TWO_COLOR),
    CHOICE(main.PrintFlags.bEdgeSmoothing, 0, 1),
    CHOICE(main.PrintFlags.nTonerlite, 0, 0, 1, 2),
    CHOICE(main.ColorOptions.bGloss, 0, 1),
    CHOICE(main.Image.bNegative, 0, 1),
    CHOICE(main.Image.bMirror, 0, 1),
    CHOICE(main.Image.bBlackText, 0, 1),
    CHOICE(main.Image.nOptimization, 0, 1),
    CHOICE(main.Image.nPatternScaling, 0, 1, 2),
    CHOICE(main.sMonoBrightness, 0, 20),
    CHOICE(main.sMonoContrast, 0, 30),
    CHOICE(main.wOverPrint, 0, 1),
    CHOICE(main.ThinLine.nValue, 0, 1),
    // the job
    CHOICE(main.JobName.bCustomJobName, 0, 0, 1),
    DETAIL(job.main.JobName.bCustomJobName, main.szCustomJobName[0], 'A', 'Z'),
    CHOICE(main.JobStorage.bJobRetention, 0, 0, 1),
    DETAIL(job.main.JobStorage.bJobRetention, main.JobStorage.wJobRetentionMode, 1, 2),
    CHOICE(main.bPrintPreview, 0, 1),
};
#undef CHOICE
#undef DETAIL

// Compares by way of each choice's get and writes one line for each that differs, so an empty text
// means that the two jobs agree in what CHOICES lists. Members that aren't in the table can differ
// unnoticed.
std::string Tell(const Job& job, const Job& expected) {   // what isn't as expected
    std::string text;
    for (const Choice& choice : CHOICES)
        if (choice.get(job) != choice.get(expected))
            text += std::string(choice.szName) + " is " + std::to_string(choice.get(job)) + " in place of " +
                    std::to_string(choice.get(expected)) + "\n";
    return text;
}

// ---- how former drivers wrote it down --------------------------------------------------------------------------------------------------
struct Place {
    // A run of members copied in one piece: its start in today's PD_MAIN, its length, and its
    // start in the two older layouts. A block begins with its PD_HEADER, so 0 is no member's place
    // and is free to mean absence.
    DWORD dwToday, cbMembers, dwInA, dwInB;   // 0: not there
};
// The length reaches from the start of the first member to the end of the last and takes in
// whatever lies between. Such a run is right only if its members lay in the same order and
// distance in the older layouts.
#define FROM_TO(first, last) offsetof(PD_MAIN, first), offsetof(PD_MAIN, last) + sizeof PD_MAIN::last - offsetof(PD_MAIN, first)
#define ALONE(member) FROM_TO(member, member)
// Blocks of the two older layouts get nothing but these runs. A place plus its length must stay
// within the cbMain of its layout, because the copying doesn't check it. bPrintSizeLocked has 0
// for the first layout, so versions 284 to 330 don't get it, while 331 to 346 have it at 5655.
constexpr Place PLACES[] = {
    {FROM_TO(dwPrintFlags, bTonerliteLevel), 16, 16},
    {ALONE(dwColorAdjustID), 612, 616},
    {ALONE(wImageFlags), 648, 652},
    {ALONE(dwGutterOptions), 672, 676},
    {ALONE(wColorCorrectStyle), 678, 682},
    {FROM_TO(dGutter, dGutterY), 824, 832},
    {FROM_TO(wBindingEdge, wBindingEdgeLong), 902, 1902},
    {FROM_TO(dwWatermarkWidth, dwWatermarkHeight), 944, 1944},
    {ALONE(bPrintPreview), 997, 1997},
    {ALONE(wFullBleed), 1030, 2030},
    {ALONE(dwFoldFlags), 1032, 2032},
    {ALONE(wStapleCount), 1036, 2036},
    {ALONE(wThinLine), 1038, 2038},
    {ALONE(wPrivatePrintFlags), 2012, 3012},
    {ALONE(wNotifyFlags), 2020, 3020},
    {ALONE(wPageInsertPages), 2196, 3196},
    {ALONE(Tab), 2296, 3296},
    {ALONE(CarbonCopies), 2464, 3464},
    {ALONE(wCarbonCopyWord), 2656, 3656},
    {ALONE(wOverPrint), 2662, 3662},
    {ALONE(bCarried3856), 2664, 3664},
    {ALONE(dwChapterInsertFlags), 2704, 3704},
    {ALONE(wChapterPages), 2708, 3708},
    {FROM_TO(bSecondCarbonCopy, SecondCopies), 2908, 3908},
    {ALONE(nTwoColorFlags), 4620, 5620},
    {ALONE(bCustomPaperPerUser), 4636, 5634},
    {ALONE(wNoPoster), 4640, 5638},
    {ALONE(wCarried5834), 4642, 5640},
    {ALONE(wBackCoverMediaType), 4644, 5642},
    {ALONE(wBackCoverSource), 4646, 5644},
    {ALONE(dwBiFoldFlags), 4648, 5648},
    {ALONE(bPrintSizeLocked), 0, 5655},
};
#undef ALONE
#undef FROM_TO

struct FormerDriver {
    WORD wFirst, wLast;   // versions
    // Size of the main block, header included; with no column of places it must not exceed today's
    // PD_MAIN, from which that many bytes are read.
    DWORD cbMain;
    DWORD Place::*pdwPlace;   // null: as today
};
// The ranges include both ends and adjoin without a gap. A test draws the row first and the
// version within it second, so the three versions 347 to 349 come up about as often together as
// the 47 versions 284 to 330.
constexpr FormerDriver FORMER_DRIVERS[] = {{284, 330, 4652, &Place::dwInA},
                                           {331, 346, 5656, &Place::dwInB},
                                           {347, 349, 5848, nullptr},
                                           {350, PD_VERSION, sizeof(PD_MAIN), nullptr}};

// With a column of places, the runs of PLACES are moved to where they were; without one, the start
// of today's block is taken as it is, up to the former size. main is passed by value, so clearing
// Chosen leaves the caller's settings alone.
Bytes MakeFormerMain(PD_MAIN main, const FormerDriver& driver, WORD wVersion) {
    main.Chosen = {};   // there was no such thing
    Bytes block = MakeBlock({PD_ID_MAIN}, driver.cbMain, wVersion);
    std::fill(block.begin() + sizeof(PD_HEADER), block.end(), BYTE{0});
    const auto* const pMain = reinterpret_cast<const BYTE*>(&main);
    // Starts behind the header, since today's would overwrite the former version and size.
    if (!driver.pdwPlace) std::copy(pMain + sizeof(PD_HEADER), pMain + block.size(), block.begin() + sizeof(PD_HEADER));
    // dGutter and dGutterY, for instance, go to byte 824 for version 300 and to 832 for version
    // 340; a place of 0 is passed over.
    for (const Place& place : PLACES)
        if (driver.pdwPlace && place.*driver.pdwPlace)
            std::copy_n(pMain + place.dwToday, place.cbMembers, block.begin() + place.*driver.pdwPlace);
    return block;
}

// Takes the first cbBlock bytes of today's block, under a header of the former size and version.
// cbBlock has to lie between the size of the header and that of Block, or the copy would run
// outside the settings.
template<class Block>
Bytes MakeFormerBlock(const Block& settings, DWORD cbBlock, WORD wVersion) {
    Bytes block = MakeBlock({settings.Header.wMainID}, cbBlock, wVersion);
    std::copy_n(reinterpret_cast<const BYTE*>(&settings) + sizeof(PD_HEADER), cbBlock - sizeof(PD_HEADER),
                block.begin() + sizeof(PD_HEADER));
    return block;
}

// Runs its tests on a model changed by one entry of MODELS. The random choices follow from the
// seed that SetUp takes from that entry, so a failure comes back when the same test is run again.
class FormerSettings : public ChangedModelTest, public testing::WithParamInterface<const char*> {
protected:
    bool PrintsPostersAndWatermarks() const override { return true; }

    void SetUp() override {
        PrinterTest::SetUp();
        ChangeModel(GetParam());
        // find compares pointers here, not text. It works because ValuesIn hands on the very
        // pointers of MODELS, and it gives the entry's position.
        const DWORD dwModel = static_cast<DWORD>(std::ranges::find(MODELS, GetParam()) - std::begin(MODELS));
        m_random.seed(dwModel);
        // Odd positions test level 8, the default for everybody, and even ones level 9, the user's
        // own.
        m_dwLevel = dwModel % 2 ? 8 : 9;
        const CUSTOM_PAPER_ENTRY papers[2] = {{"Card", 1000, 1500, PAPERUNIT_TENTH_MM, 0}, {"Label", 4724, 6693, PAPERUNIT_MILLI_INCH, 0}};
        const auto* const pPapers = reinterpret_cast<const BYTE*>(papers);
        WriteValue("ZqCPSCount", {2, 0, 0, 0}, REG_DWORD);
        WriteValue("ZqCPSData", {pPapers, pPapers + sizeof papers});
    }

    // The positions are about equally likely, so a value that is listed more than once comes up
    // more often: of 1, 1, 1, 2, 4 a single page per sheet is drawn three times in five. The list
    // mustn't be empty, as the remainder of a division by 0 is undefined.
    DWORD Pick(std::span<const DWORD> values) { return values[m_random() % values.size()]; }
    // Gives 0 to dwEnd - 1, so dwEnd mustn't be 0. Used as a condition it fails only for 0:
    // PickBelow(4) holds three times in four and !PickBelow(4) once.
    DWORD PickBelow(DWORD dwEnd) { return m_random() % dwEnd; }
    template<class Record>
    const Record& PickRecord(CPrinterData& printer) {
        return *GetRecord<Record>(printer, PickBelow(printer.GetModelRecordCount(KIND_OF<Record>)));
    }

    template<class MediaType, class Source>
    void SelectPaper(CPrinterData& printer, MediaType& mediaType, Source& source) {   // for extra sheets, by the one or the other
        // Exactly one of the two is marked as selected, yet both ids are filled in. The id that
        // isn't selected isn't compared later, because the details in CHOICES look at bSelected
        // too.
        source.bSelected = PickBelow(2);
        mediaType.bSelected = !source.bSelected;
        source.wId = PickRecord<MD_PAPERSOURCE>(printer).ValueID;
        mediaType.wId = PickRecord<MD_MEDIATYPE>(printer).ValueID;
    }

    // Valid ones, as the former driver had them in its sheet.
    Bytes ChooseAnything(CPrinterData& printer) {
        Bytes settings = printer.MakeDefaultDevMode();
        const Job job = JobOf(settings);
        for (const Choice& choice : CHOICES)
            if (!choice.values.empty() && PickBelow(2)) choice.set(job, Pick(choice.values));
        SelectPaper(printer, job.main.CoverMediaType, job.main.CoverSource);
        SelectPaper(printer, job.main.PageInsertMediaType, job.main.PageInsertSource);
        job.main.Staple.bAllowed = job.main.Staple.bOn;
        job.main.Punch.bAllowed = job.main.Punch.bOn;
        job.main.Binding.bAllowed = job.main.Binding.bOn;
        job.main.PrintFlags.bPoster = job.format.dwPosterLayout != POSTER_OFF;
        // Seven times in eight a paper of the model, else one of the two stored ones:
        // PAPER_STORED_CUSTOM is the first, Card, and the number after it the second.
        job.mode.dmPaperSize =
            static_cast<SHORT>(PickBelow(8) ? DWORD{PickRecord<MD_PAPERSIZE>(printer).ValueID} : PAPER_STORED_CUSTOM + PickBelow(2));
        if (PickBelow(2)) job.mode.dmDefaultSource = PickRecord<MD_PAPERSOURCE>(printer).ValueID;
        if (PickBelow(2)) job.mode.dmMediaType = PickRecord<MD_MEDIATYPE>(printer).ValueID;
        if (PickBelow(2)) job.main.wOutputBinIndex = static_cast<WORD>(PickBelow(printer.GetModelRecordCount(MD_KIND_OUTPUTBIN)));
        if (!printer.GetModelHeader()->Flags6.Feeding_Edge) job.main.dGutter = job.main.dGutterY = 0;   // such models had no gutters
        // Needed before the print size is chosen, because the condition below reads
        // wPaperSizeIndex, which nothing above has set to match the paper. The second call settles
        // what the print size changes.
        EXPECT_TRUE(MakeValid(printer, job.mode));
        const WORD wPrintSize = static_cast<WORD>(PickBelow(printer.GetModelRecordCount(MD_KIND_PAPERSIZE)));
        if (!PickBelow(3) && wPrintSize != job.main.wPaperSizeIndex) ChoosePrintSize(job.main, wPrintSize);
        EXPECT_TRUE(MakeValid(printer, job.mode));
        if (IsPrintSizeReplaced(job.main)) return ChooseAnything(printer);   // which former drivers didn't note
        return settings;
    }

    // Writes the settings down as the given version would have: three blocks in former sizes
    // behind today's public fields. settings is a copy, so the caller's own remain as what is
    // expected.
    Bytes MakeFormer(CPrinterData& printer, Bytes settings, const FormerDriver& driver, WORD wVersion) {
        constexpr DWORD SHORT_WATERMARK = offsetof(PD_WATERMARK, bBitmapWatermark), SHORT_POSTER = offsetof(PD_PRINTFORMAT, abReserved37);
        const Job job = JobOf(settings);
        const SIZE paper = GetDocumentPaper(Settings(&printer, &job.mode)).size;
        job.main.SourcePaper.wPageWidth = static_cast<WORD>(paper.cx);
        job.main.SourcePaper.wPageLength = static_cast<WORD>(paper.cy);
        // The oldest layout gets an area of 6000 bytes, of which its main block alone takes 4652;
        // the others get today's size.
        TestDevModeW former(
            {MakeFormerMain(job.main, driver, wVersion), MakeFormerBlock(*FindBlock<PD_WATERMARK>(&job.mode), SHORT_WATERMARK, wVersion),
             MakeFormerBlock(job.format, SHORT_POSTER, wVersion)},
            driver.pdwPlace == &Place::dwInA ? WORD{6000} : PD_AREA_SIZE);
        // Assigning the whole public part also brings today's dmDriverExtra, which needn't fit the
        // former area. The former value is kept here and put back afterwards.
        const WORD cbArea = former->dmDriverExtra;
        *former.Get() = job.mode;
        former->dmDriverExtra = cbArea;
        return former.GetBytes();
    }

    // Every former default had ids that not every model knows.
    static void UseFormerDefaultIds(CPrinterData& printer, DEVMODEW& devMode, const PD_MAIN& main) {
        constexpr DWORD FORMER_MEDIA = 284;
        const MD_BASE& model = *printer.GetModelHeader();
        // An id is replaced only where the choice is the model's default and the model has no
        // record of the former id. The document then names something unknown, and the upgrade has
        // to arrive at the default that the chosen settings still have.
        if (main.wPaperSourceIndex == model.DefMediaSource && !FindRecordById<MD_PAPERSOURCE>(printer, SOURCE_AUTO))
            devMode.dmDefaultSource = SOURCE_AUTO;
        if (main.wMediaTypeIndex == model.DefMediaType && !FindRecordById<MD_MEDIATYPE>(printer, FORMER_MEDIA))
            devMode.dmMediaType = FORMER_MEDIA;
    }

    // The settings in use are those of the document before.
    void ExpectInDocument(CPrinterData& printer, DEVMODEW& former, Bytes& chosen) {
        Bytes upgraded(DEVMODEW_FULL_SIZE);
        ASSERT_TRUE(printer.ProcessDevMode(&former, reinterpret_cast<DEVMODEW*>(upgraded.data()), DEVMODEW_FULL_SIZE,
                                           DM_IN_BUFFER | DM_OUT_BUFFER, PickBelow(2)));
        EXPECT_EQ(Tell(JobOf(upgraded), JobOf(chosen)), "") << "in a document";
    }
    void ExpectAsDefault(DEVMODEW& former, Bytes& chosen) {
        // Serves level 9 as well, whose structure is the same single pointer to a DEVMODEW.
        PRINTER_INFO_8W info = {&former};
        ASSERT_TRUE(Open()->SetPrinterInfo(m_dwLevel, &info, 0));
        for (const bool bUpgraded : {false, true}) {
            // The first pass reads the former default as it was stored and the second after its
            // upgrade; the || keeps the upgrade out of the first.
            ASSERT_TRUE(!bUpgraded || Open()->UpgradeDefaultDevMode());
            Bytes loaded = CopyDevMode(Open()->GetDevModeW());
            EXPECT_EQ(Tell(JobOf(loaded), JobOf(chosen)), "") << (bUpgraded ? "as default, upgraded" : "as default");
        }
    }

    std::mt19937 m_random;
    DWORD m_dwLevel = 0;   // whose default is a former one: everybody's, or the user's
};

TEST_P(FormerSettings, SayWhatWasChosen) {
    const PrinterData pPrinter = Open();
    for (int n = 0; n < SETTINGS_OF_A_MODEL && !HasFailure(); ++n) {
        const FormerDriver& driver = FORMER_DRIVERS[PickBelow(std::size(FORMER_DRIVERS))];
        // The + 1 lets wLast itself be drawn: 347 + PickBelow(3) gives 347, 348 or 349.
        const WORD wVersion = static_cast<WORD>(driver.wFirst + PickBelow(driver.wLast - driver.wFirst + 1));
        SCOPED_TRACE(testing::Message() << "settings " << n << " of version " << wVersion);
        Bytes chosen = ChooseAnything(*pPrinter);
        Bytes former = MakeFormer(*pPrinter, chosen, driver, wVersion);
        auto& formerMode = *reinterpret_cast<DEVMODEW*>(former.data());
        UseFormerDefaultIds(*pPrinter, formerMode, JobOf(chosen).main);
        // About one time in four the public paper field is changed in both. Only chosen is then
        // made valid; the private fields of the former settings still speak of the paper before,
        // and the upgrade has to go by the public one.
        if (!PickBelow(4)) {   // a program has chosen another paper since
            formerMode.dmPaperSize = JobOf(chosen).mode.dmPaperSize = PickRecord<MD_PAPERSIZE>(*pPrinter).ValueID;
            ASSERT_TRUE(MakeValid(*pPrinter, JobOf(chosen).mode));
        }
        if (PickBelow(10))
            ExpectInDocument(*pPrinter, formerMode, chosen);
        else
            ExpectAsDefault(formerMode, chosen);
    }
}

TEST_P(FormerSettings, OfAnotherPrinterKeepTheSizeOfTheirStoredPaper) {
    const PrinterData pPrinter = Open();
    Bytes chosen = pPrinter->MakeDefaultDevMode();
    JobOf(chosen).mode.dmPaperSize = PAPER_STORED_CUSTOM;
    ASSERT_TRUE(MakeValid(*pPrinter, JobOf(chosen).mode));
    std::vector<Bytes> formerSettings;
    for (const FormerDriver& driver : FORMER_DRIVERS) formerSettings.push_back(MakeFormer(*pPrinter, chosen, driver, driver.wLast));
    const CUSTOM_PAPER_ENTRY largerCard = {"Card", 1200, 1800, PAPERUNIT_TENTH_MM, 0};
    const auto* const pCard = reinterpret_cast<const BYTE*>(&largerCard);
    WriteValue("ZqCPSData", {pCard, pCard + sizeof largerCard});
    for (Bytes& former : formerSettings) {
        auto* const pFormer = reinterpret_cast<DEVMODEW*>(former.data());
        // Another device name marks them as another printer's. Their Card must then keep its own
        // 1000 x 1500 and not turn into this printer's, which is now 1200 x 1800.
        pFormer->dmDeviceName[0] = u'?';
        ASSERT_TRUE(pPrinter->ProcessDevMode(pFormer, nullptr, 0, DM_IN_BUFFER, FALSE));
        const SIZE size = GetDocumentPaper(Settings(pPrinter.get(), pPrinter->GetDevModeW())).size;
        // formerSettings has the order of FORMER_DRIVERS, so the position found from the address
        // gives the version. SIZE has no comparison of its own, hence the pairs.
        EXPECT_EQ(std::pair(size.cx, size.cy), std::pair(LONG{1000}, LONG{1500})) << FORMER_DRIVERS[&former - &formerSettings[0]].wLast;
    }
}

// ---- setups -------------------------------------------------------------------------------------------------------------------------
struct SetupChoice {
    const char* szName;
    DWORD dwSince;   // the first version in which it meant the same
    std::vector<DWORD> values;
    void (*set)(PRINTER_SETUP&, DWORD);
    DWORD (*get)(const PRINTER_SETUP&);
};
// clang-format off
#define CHOICE(member, since, ...) {#member, since, {__VA_ARGS__}, \
    [](PRINTER_SETUP& setup, DWORD dwValue) { setup.member = static_cast<std::remove_cvref_t<decltype(setup.member)>>(dwValue); }, \
    [](const PRINTER_SETUP& setup) { return static_cast<DWORD>(setup.member); }}
// clang-format on
const SetupChoice SETUP_CHOICES[] = {
    // devices
    CHOICE(dwMemorySize, 0, 512, 2048),
    CHOICE(wPunchUnit, 0, 0, 1, 2, 3, 4),
    CHOICE(dwInstalledOptions, 0, 0, 1, 0x15, 0x3F),
    CHOICE(DeviceFlags.bDuplexUnit, 0, 0, 1),
    CHOICE(DeviceFlags.bHardDisk, 0, 0, 1),
    CHOICE(DeviceFlags.bTandemUnit, 0, 0, 1),
    CHOICE(DeviceFlags.bMonoConfigured, 266, 0, 1),
    CHOICE(DeviceFlags.bSilentAutoConfig, 279, 0, 1),
    // the printer language
    CHOICE(bPdlID, 0, PDL_PCLXL, PDL_PCL5C, PDL_VPDL, PDL_PDF, PDL_XPS),
    CHOICE(PclxlOptions.bPclxlPrintArea, 0, 0, 1),
    CHOICE(DeviceFlags.nSkipBlankPageMode, 0, 0, 1, 2),
    CHOICE(PdfFlags.bPdfFlagA, 278, 0, 1),
    CHOICE(PdfFlags.bPdfModeSet, 0, 0, 1),
    CHOICE(wPdfMode, 0, 1, 2, 3, 5),
    CHOICE(PdfSaveFlags.bPdfSaveToFile, 0, 0, 1),
    CHOICE(bPdfSaveMode, 0, 0, 2),
    CHOICE(wszPdfFolder[0], 0, 0, 'C'),
    CHOICE(SaveFlags.bSaveToFile, 295, 0, 1),
    CHOICE(wszSaveFolder[0], 295, 0, 'C'),
    // logins, accounts and messages
    CHOICE(bUserLogin, 0, 0, 1),
    CHOICE(bAskLogin, 0, 0, 1),
    CHOICE(szLoginID[0], 0, 0, 'a'),
    CHOICE(szLongLoginID[0], 0, 0, 'a'),
    CHOICE(JobFlags.bJobAccounting, 0, 0, 1),
    CHOICE(JobFlags.bAskAccountCode, 0, 0, 1),
    CHOICE(szAccountCode[0], 0, 0, '1'),
    CHOICE(JobFlags.bFrontPanelMessage, 0, 0, 1),
    CHOICE(dwFrontPanelMessage, 0, 0, 2),
    CHOICE(bEmailNotify, 0, 0, 1),
    CHOICE(wszEmailAddress[0], 0, 0, 'a'),
    CHOICE(szUserName[0], 306, 0, 'A'),
    CHOICE(szDepartment[0], 306, 0, 'D'),
    CHOICE(bShowUserAccountInfo, 292, 0, 1),
    // the user interface
    CHOICE(wUnits, 0, 0, 2),
    CHOICE(bLanguageOverride, 0, 0, 1),
    CHOICE(dwLanguageID, 0, 7, 9),
    CHOICE(bCustomMediaNames, 293, 0, 1),
    CHOICE(JobFlags.nQuickPrintTab, 281, 0, 1, 2),
    CHOICE(JobFlags.bAssociateProfile, 0, 0, 1),
    CHOICE(JobFlags.bSendAppName, 285, 0, 1),
    CHOICE(ProfileFlags.bHideFactoryProfile, 0, 0, 1),
    // what is locked and managed
    CHOICE(JobFlags.bColorRestricted, 0, 0, 1),
    CHOICE(LockFlags.bMono, 0, 0, 1),
    CHOICE(JobFlags.bLockDuplex, 0, 0, 1),
    CHOICE(LockFlags.bDuplex, 0, 0, 1),
    CHOICE(bPolicyManagerInstalled, 290, 0, 1),
    CHOICE(bPolicyManagerOn, 290, 0, 1),
    CHOICE(wszPolicyManagerServer[0], 290, 0, 's'),
    CHOICE(szPolicyManagerPort[0], 290, '9', '8'),
    CHOICE(bAutoDetectSiteServer, 305, 0, 1),
};
#undef CHOICE

// A choice counts only from the version in its dwSince on: bSaveToFile, which has 295, is passed
// over in a setup of version 290 and compared in one of 295.
std::string Tell(const PRINTER_SETUP& setup, const PRINTER_SETUP& expected, DWORD dwVersion) {
    std::string text;
    for (const SetupChoice& choice : SETUP_CHOICES)
        if (choice.dwSince <= dwVersion && choice.get(setup) != choice.get(expected))
            text += std::string(choice.szName) + " is " + std::to_string(choice.get(setup)) + " in place of " +
                    std::to_string(choice.get(expected)) + "\n";
    return text;
}

TEST_P(FormerSettings, SetupsSayWhatWasChosen) {
    constexpr DWORD FIRST_VERSION = 263, FIRST_WITH_LONG_NAMES = 306;
    ASSERT_TRUE(Open()->ViewPrinterSetup());
    const Bytes first = ReadValue("Setup");
    for (int n = 0; n < SETUPS_OF_A_MODEL && !HasFailure(); ++n) {
        // PickBelow leaves out its end, so PRINTER_SETUP_VERSION itself isn't drawn and each setup
        // is a former one.
        const DWORD dwVersion = FIRST_VERSION + PickBelow(PRINTER_SETUP_VERSION - FIRST_VERSION);
        SCOPED_TRACE(testing::Message() << "setup " << n << " of version " << dwVersion);
        Bytes former = first;
        auto& setup = *reinterpret_cast<PRINTER_SETUP*>(former.data());
        for (const SetupChoice& choice : SETUP_CHOICES) choice.set(setup, Pick(choice.values));
        setup.dwVersion = dwVersion;
        // Before version 306 the user name lay in another field, and the upgrade must have moved
        // it to szUserName when the names are compared below. It begins with a letter from A to I.
        if (dwVersion < FIRST_WITH_LONG_NAMES) setup.szOldUserName[0] = static_cast<char>('A' + PickBelow(9));
        std::memset(&setup.wOptionNames, 0, sizeof setup.wOptionNames);
        WriteValue("Setup", former);
        WriteValue("Setup_Copy", former);
        // The first opening meets the former setup, the second one what the first has left stored.
        for (const char* szWhen : {"upgraded", "stored"}) {
            const PrinterData pPrinter = Open();
            const PRINTER_SETUP* const pSetup = pPrinter->ViewPrinterSetup();
            ASSERT_TRUE(pSetup);
            EXPECT_EQ(Tell(*pSetup, setup, dwVersion), "") << szWhen;
            EXPECT_STREQ(pSetup->szUserName, dwVersion < FIRST_WITH_LONG_NAMES ? setup.szOldUserName : setup.szUserName);
        }
    }
}

// Tests are named by position in MODELS, because the strings hold characters such as / and = that
// test names can't have.
INSTANTIATE_TEST_SUITE_P(, FormerSettings, testing::ValuesIn(MODELS), [](const auto& test) { return std::to_string(test.index); });

}   // namespace
