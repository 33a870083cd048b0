// Every option from its number to where people and programs meet it: kept for the next process, in the property sheet, in the settings of
// a job and the print ticket made of them. Values stand here as a person types them for spoolhost.
#include <charconv>
#include <map>
#include <set>
#include "api/ModelIds.h"
#include "host/DesktopFonts.h"
#include "host/PlatformText.h"
#include "host/PrinterOptions.h"
#include "host/SheetPerson.h"
#include "host/TicketProvider.h"
#include "options/CDriverControl.h"
#include "platform/controls.h"
#include "tests/docevent/JobTest.h"

namespace {

// ---- what an option does on a printer: a code of OPTERR_ for a refusal, or one of these ----
enum Outcome : DWORD {
    SET = 0,
    SET_ONLY = 1000,   // kept, but this model has no such feature to tell of
    LEFT = 1001,       // accepted, but as it was before
    SILENT = 1002,     // refused without a code
};

// One line as it would be typed, with what should come of it on either printer. The rows of a
// group are applied in order and build on each other, so moving one can change the outcome of
// those after it.
struct Row {
    const char* szOption;        // with its item, as in "3117:30"
    const char* szValue;         // null: only read
    const char* szTicket = "";   // the feature or parameter, and what it then is
    const char* szSheet = "";    // the controls, and what they then show
    // What is expected on the colour and on the black and white printer. Ticket and sheet are
    // checked by this outcome too, so one row serves both.
    DWORD dwColour = SET, dwMono = SET;
    const char* szRead = nullptr;   // unless it is the value; of those that are only read, anything will do then
};
using Rows = std::vector<Row>;   // that go with each other
using Groups = std::vector<Rows>;

// Options that rule each other out stand in groups of their own. 23 is apart from 24, for example,
// because CONFLICTS shows 24 refused on the colour printer once 23 is set, and 26 is apart from 20
// and 25 for the same reason.
const Groups PAGE = {
    {{"1", "9,0,0", "PageMediaSize=ISOA4", "Paper size=A4"},
     {"2", "11"},
     {"3", "12", "JobCopiesAllDocuments=12", "Copies=12"},
     {"4", "2", "PageOrientation=Landscape", "Orientation=Landscape"},
     {"6", "14", "PageInputBin=Cassette", "Paper source=Cassette 1"},
     {"7", "1", "PageMediaType=Plain", "Media type=Plain", SET, SILENT},
     {"20", "4,1,5", "JobNUpAllDocumentsContiguously=4", "Pages per sheet=4; Frame around each page=yes"},
     {"21", "141", "PageScaling=Custom"}},
    {{"5", "1", "PageOrientation=ReversePortrait"},
     {"22", "2", "JobDuplexAllDocumentsContiguously=TwoSidedLongEdge", "Both sides=Turn at the long edge", SET, LEFT},
     {"24", "0.5,0,1", "JobBindAllDocuments=BindLeft"}},
    {{"23", "1", "JobBindAllDocuments=Booklet", "Pages per sheet=2", SET, SILENT}},
    {{"25", "2,2,3,0,0", "PagePoster=4"}, {"100", "1"}, {"110", "3,2,Draft,1,3-5", "PageWatermarkPageSelection=ExceptFirstPage"}},
    {{"110", "1,0,DRAFT,", "PageWatermarkTextText=DRAFT"}},
    {{"120", "1,2,Copy,1"}},
    {{"26", "2"}},
};

// An empty last field means that the option can be set but then reads as nothing, as with 16 here.
const Groups EXTRA_SHEETS = {
    {{"8", "1,0,1", "JobPrimaryCoverFront=BlankCover"},
     {"9", "1,2 5,0,1", "JobPageInsert=BlankPageInsert"},
     {"11", "1"},
     {"13", "Arial,2,255,10,2,3,0.2,0.1"},
     {"14", "5,9,0.5,0.1,0.5,0.5"},
     {"15", "1,2 5", "JobChapterPageInsert=PrintFront"}},
    {{"7", "2", "PageMediaType=Transparency", "", SET, SILENT}, {"10", "1,0,1", "", "", SET, SILENT}},
    {{"16", "Card,100,150", "", "", SET, SET, ""}},
};

// One number can stand for several features: 44 is told as JobBlackGraphics when it is 3 and as
// PageMirrorImage when it is 12. 40 comes twice, with one field changed between a resolution and
// edge smoothing.
const Groups QUALITY = {
    {{"40", "3,1,0,0", "PageResolution=Resolution1200Fast", "", SET, OPTERR_NOT_AVAILABLE}},
    {{"40", "3,1,1,0", "JobEdgeSmoothing=On", "Edge smoothing=yes; Resolution=600 dpi; Toner saving=no", SET, OPTERR_NOT_AVAILABLE},
     {"42", "3", "PageTrueTypeFontMode=DownloadAsRasterFont"},
     {"44", "3", "JobBlackGraphics=On"},
     {"49", "2"},
     {"54", "3", "PageColorTrappingLevel=3", "", SET, SET_ONLY},
     {"55", "2", "PagePatternScaling=Medium"},
     {"56", "1"},
     {"57", "1"}},
    {{"3300", "3"},
     {"43", "1"},
     {"44", "12", "PageMirrorImage=MirrorImageHeight"},
     {"46", "60,1,45,1", "", "", SILENT},
     {"47", "1", "", "", SILENT},
     {"48", "1", "", "", SILENT},
     {"45", "1", "", "", SILENT}},
};

// Some answers differ from what was typed: 51 takes "1,1" and reads "1,2", and 10030 puts its item
// in front. In the last group 50 is only read, to show that setting 59 has changed the colour mode
// to "5,0".
const Groups COLOURS = {
    {{"52", "2", "JobColorAdjustmentID=2", "", SET, SILENT}},
    {{"51", "1,1", "", "", SET, SILENT, "1,2"},
     {"53", "2", "JobColorCorrection=TextPhotos", "", SET, SILENT},
     {"58", "1", "JobBlackText=On"},
     {"10030:2", "1,-2,3,4", "", "", SET, OPTERR_UNSUPPORTED, "2,1,-2,3,4"}},
    {{"50", "2,0", "PageOutputColor=Monochrome", "Colour mode=Black and white", SET, OPTERR_MODEL},
     {"41", "10,-20", "JobMonochromeBrightness=10"}},
    {{"59", "1,1,0,0,0,0,0,3,4", "", "", SET, OPTERR_MODEL}, {"50", nullptr, "", "", SET, OPTERR_MODEL, "5,0"}},
};

// 69 is only read: on the colour printer it gives the 29 that was set through 61. The codes for
// the other printer partly depend on the rows before, so a row's place in its group matters here
// too.
const Groups FINISHING = {
    {{"60", "1", "PageOutputBin=DestInnerTray", "Output bin=Inner tray", SET, SET_ONLY},
     {"62", "1,2", "", "", SILENT, SILENT},
     {"66", "2", "JobSeparation=Rotate", "Separate copies=Rotated", SET, OPTERR_CONFLICT}},
    {{"61", "29", "PageOutputBin=DestMainMultiFinisherFD", "Output bin=Finisher tray (face down)", SET, SILENT},
     {"69", nullptr, "", "", SET, LEFT, "29"},
     {"63", "1,2,0", "JobSeparation=Offset", "", SET, LEFT},
     {"66", "1", "JobSeparation=Offset", "", SET, OPTERR_CONFLICT}},
    {{"64", "1,2", "JobStapleAllDocuments=StapleTopLeft", "Staples=One staple, top left", SET, OPTERR_NO_DEVICE},
     {"65", "1,2", "JobHolePunch=On", "Holes=Two holes", SET, OPTERR_NO_DEVICE}},
    {{"63", "1,0,1", "JobPageOrder=Reverse"}},
    {{"63", "0,0,0", "JobCollateAllDocuments=Uncollated", "Collate=no"}},
    {{"70", "2", "JobBindAllDocumentsFeedingEdge=BindRight", "", SET, LEFT}},
    {{"67", "1,3,1", "JobFold=BiFold", "", SET, OPTERR_NO_DEVICE}},
    {{"68", "1,3,1,1", "JobFold=TriFold", "", SET, OPTERR_NO_DEVICE}},
    {{"71", "1,3,1", "", "", SET, LEFT}},
    {{"72", "1", "", "", LEFT, LEFT}},
};

// On the black and white printer these are mostly SET_ONLY: the value is kept and read back, but
// the ticket must not tell of the feature.
const Groups JOB = {
    {{"80", "2,1,", "JobStorage=JobStorage", "", SET, SET_ONLY},
     {"81", "2", "JobJobName=CustomJobName", "", SET, SET_ONLY},
     {"83", "Invoice", "JobNameCustomName=Invoice", "", SET, SET_ONLY},
     {"84", "0", "JobNameOverwriteMode=AllowOverwrite", "", SET, SET_ONLY},
     {"130", "1"},
     {"131", "1"},
     {"3108", "1"}},
    {{"82", "1", "JobNameNoApplicationName=On", "", SET, SET_ONLY}, {"85", "1,12,s3cret", "JobUserBoxNumber=12", "", SET, SET_ONLY, ""}},
};

// The order carries the second group: 3001 is refused with OPTERR_NO_RAM_DISK, then 3009:4,1024
// installs the RAM disk, and the same 3001 is accepted. Rows without a value read a list again
// after another row has changed it.
const Groups DEVICES = {
    {{"3000", "512", "", "", LEFT, SET}, {"3000", "3072", "", "", SET, LEFT}},
    {{"3009:3,1023", "0", "", "", SET, OPTERR_ARGUMENT, "3,1023,0"},
     {"3001", "100", "", "", OPTERR_NO_RAM_DISK, OPTERR_NO_RAM_DISK},
     {"3009:4,1024", "1", "", "RAM disk=yes; Hard disk=no", SET, OPTERR_ARGUMENT, "4,1024,1"},
     {"3001", "100", "", "", SET, OPTERR_NO_RAM_DISK}},
    {{"3005", "1"}},
    {{"3012", "1", "", "", SET, SET, ""}, {"3005", nullptr}},
    {{"3011:13,6811", "", "", "Document finisher=no", SET, OPTERR_ARGUMENT, ""}, {"3005", nullptr}},
    {{"10031", "2", "", "", SET, SET, ""}},
    {{"3006", "Sales,anna,0012,s3cret,1,0,0", "", "", SET, SET, "Sales,anna,0012,(hidden),1,0,0"},
     {"3007:0013", ",Support,bert,s3cret", "", "", SET, SET, "0,Support,bert,0013,(hidden),0,0,0"},
     {"3008:0012", "", "", "", SET, SET, ""},
     {"3006", nullptr, "", "", SET, SET, "Support,bert,0013,(hidden),0,0,0"}},
};

// The last group walks through the password: 3105 sets it, 3123 is refused, 3131 unlocks, 3123 is
// accepted, and 3105 with the same password removes it, so that it then reads as empty.
const Groups LOCKS = {
    {{"3104", "1", "PageOutputColor=Monochrome", "", SET, SILENT}},
    {{"3107", "24"}},
    {{"3121", "1", "PageOutputColor=Monochrome"},
     {"3122", "1"},
     {"3123", "1"},
     {"3124", "1"},
     {"3125", "1"},
     {"3126", "1"},
     {"3127", "1"},
     {"3140", "1"}},
    {{"3114", "s3cret", "", "", SET, SET, "(hidden)"}, {"3132", "s3cret", "", "", SET, SET, ""}, {"3114", "s3cret", "", "", SET, SET, ""}},
    {{"3105", "s3cret", "", "", SET, SET, "(hidden)"},
     {"3123", "1", "", "", OPTERR_ADMIN_LOCKED, OPTERR_ADMIN_LOCKED},
     {"3131", "s3cret", "", "", SET, SET, ""},
     {"3123", "1"},
     {"3105", "s3cret", "", "", SET, SET, ""}},
};

// Lists are set whole and then edited by item. 3115 starts with 10 and 20, 3117:30 adds 30,
// 3119:10 deletes 10, and the final reading gives "20,Support;30,Purchase".
const Groups USERS = {
    {{"3100", "2", "JobUserLogin=PromptOnly", "", SET, OPTERR_MODEL}, {"3109", "2", "JobAccounting=PromptOnly", "", SET, SET_ONLY}},
    {{"3111", "1,anna,s3cret", "JobUserLoginID=anna", "", SET, OPTERR_MODEL, "1"}},
    {{"3111", "1,anna,s3cret", "JobUserLogin=UseSpecificUserID", "", SET, OPTERR_MODEL, "1"},
     {"3128", "bert", "JobUserLoginID=bert", "", SET, SET_ONLY},
     {"3129", "s3cret", "", "", SET, SET, "(hidden)"},
     {"3130", "1234", "JobAccountID=1234", "", SET, SET_ONLY}},
    {{"3115", "10,Sales;20,Support"},
     {"3117:30", ",Purchase", "", "", SET, SET, "0,30,Purchase"},
     {"3137:30", "anna;bert", "", "", SET, SET, "30;anna;bert"},
     {"3138:30", "carl", "", "", SET, SET, ""},
     {"3137:30", nullptr, "", "", SET, SET, "30;anna;bert;carl"},
     {"3119:10", "", "", "", SET, SET, ""},
     {"3115", nullptr, "", "", SET, SET, "20,Support;30,Purchase"}},
    {{"3116", "anna,s3cret,Anna", "", "", SET, SET, "anna,(hidden),Anna"},
     {"3118:bert", ",s3cret,Bert", "", "", SET, SET, "0,bert,(hidden),Bert"},
     {"3120:anna", "", "", "", SET, SET, ""},
     {"3116", nullptr, "", "", SET, SET, "bert,(hidden),Bert"}},
};

// Two groups depend on their order: 10003 is accepted but stays as it was until 10002 has been
// set, and 3403 puts 3400 back from 1 to 0.
const Groups PRINTER = {
    {{"3102", "6"},
     {"3103", "0", "JobColorPageCount=Off"},
     {"3106", "1,readers,writers,,,0,0", "", "", SET, LEFT},
     {"3112", "0"},
     {"3113", "0"},
     {"3133", "1"},
     {"3134", "1", "JobEmailNotification=UseSpecificEmailAddress", "", SET, OPTERR_MODEL},
     {"3135", "anna@example.com", "JobEmailNotificationAddress=anna@example.com", "", SET, OPTERR_MODEL},
     {"3136", "2", "", "", OPTERR_MODEL, OPTERR_MODEL},
     {"3139", "1"},
     {"3200", "Anna"},
     {"3201", "Sales"},
     {"3202", "2"},
     {"3203", "7"}},
    {{"3300", "3"}, {"3302:3", "1,1,0", "", "", SET, SET, "3,1,1,0"}, {"3301", "1"}},
    {{"3302:0", "0,1,1", "", "", SET, SET, "0,0,1,1"}, {"3303", "1"}},
    {{"3304", "1", "", "", SET, SET, "1,0,0,0"}},
    {{"3400", "1"}, {"3401", "0"}, {"3402", "1"}, {"3404", "0,9;1,7"}, {"10020", "0"}},
    {{"3400", "1"}, {"3403", "", "", "", SET, SET, ""}, {"3400", nullptr, "", "", SET, SET, "0"}},
    {{"10003", "1", "", "", LEFT, LEFT},
     {"10002", "1"},
     {"10003", "1"},
     {"10004", "anna"},
     {"10005", "s3cret", "", "", SET, SET, ""},
     {"10006", "server"},
     {"10007", "9100"},
     {"10008", "1"},
     {"10009", "3"},
     {"10010", "1"}},
};

// ---- what locks and other options rule out ----
const Groups CONFLICTS = {
    {{"3107", "30"},
     {"20", "4,0,0", "", "", OPTERR_GUI_LOCKED, OPTERR_GUI_LOCKED},
     {"22", "2", "", "", OPTERR_GUI_LOCKED, OPTERR_GUI_LOCKED},
     {"40", "1", "", "", OPTERR_GUI_LOCKED, OPTERR_GUI_LOCKED},
     {"50", "2,0", "", "", OPTERR_GUI_LOCKED, OPTERR_GUI_LOCKED}},
    {{"23", "1", "", "", SET, SILENT}, {"24", "0.1,0,1", "", "", SILENT, SET}},
    {{"20", "2,0,0"}, {"26", "1", "", "", OPTERR_CONFLICT, OPTERR_CONFLICT}},
    {{"25", "2,2,0,0,0"}, {"26", "1", "", "", OPTERR_CONFLICT, OPTERR_CONFLICT}},
    {{"59", "1,1,0,0,0,0,0,3,4", "", "", SET, OPTERR_MODEL}, {"58", "1", "", "", OPTERR_BLACK_TEXT, SET}},
    {{"83", "Invoice", "", "", OPTERR_CONFLICT, OPTERR_CONFLICT}, {"81", "2"}, {"82", "1", "", "", OPTERR_CONFLICT, OPTERR_CONFLICT}},
    {{"3300", "11", "", "", SET, OPTERR_PDL},
     {"26", "1", "", "", OPTERR_NOT_AVAILABLE, SET},
     {"49", "1", "", "", OPTERR_NOT_AVAILABLE, SET},
     {"3301", "0", "", "", OPTERR_PDL, SET},
     {"3304", "1", "", "", SILENT, SET, "1,0,0,0"}},
    {{"3009:14,1089", "1", "", "", OPTERR_CONFLICT, OPTERR_ARGUMENT}},
};

// These are only read. Unless an expected answer is given, as for 3010, it is enough that the
// option answers with something and goes on doing so in the next process.
const Groups MODEL = {
    {{"1000", nullptr},   {"1001", nullptr},     {"1002", nullptr},
     {"1003", nullptr},   {"1004", nullptr},     {"1005", nullptr},
     {"1006", nullptr},   {"1008:711", nullptr}, {"1009", nullptr},
     {"1010", nullptr},   {"1011", nullptr},     {"1012", nullptr},
     {"1013", nullptr},   {"1014", nullptr},     {"3002", nullptr},
     {"3003:0", nullptr}, {"3004", nullptr},     {"3010:34,1036", nullptr, "", "", SET, OPTERR_ARGUMENT, "34,1036,17"},
     {"3013", nullptr},   {"3014", nullptr},     {"3015", nullptr, "", "", SET, SILENT},
     {"3016", nullptr}},
};

// Holds references and not copies, because OpenSheet recognises the devices by the address of
// their groups. The names become parts of test names and so must be made of letters, digits or
// underscores.
constexpr struct {
    const char* szName;
    const Groups& groups;
} THEMES[] = {{"Page", PAGE},           {"ExtraSheets", EXTRA_SHEETS},
              {"Quality", QUALITY},     {"Colours", COLOURS},
              {"Finishing", FINISHING}, {"Job", JOB},
              {"Devices", DEVICES},     {"Locks", LOCKS},
              {"Users", USERS},         {"Printer", PRINTER},
              {"Conflicts", CONFLICTS}, {"Model", MODEL}};

// ---- trying them ----
struct Request {   // as it is typed: an option's number, and perhaps which of its items
    // std::from_chars stops at the first character that is no digit, and the string's closing zero
    // makes reading there valid. "3009:4,1024" gives option 3009 and item "4,1024", while "3005"
    // leaves the item empty.
    explicit Request(const std::string& words) {
        DWORD dwID = 0;
        const char* const end = std::from_chars(words.data(), words.data() + words.size(), dwID).ptr;
        pOption = FindOption(dwID);
        if (*end) item = end + 1;
    }
    // The order of these two members counts, as callers unpack a Request by position into pOption
    // and item.
    const OptionRow* pOption;
    std::string item;
};

// "Name=value": a feature with its option, or a parameter with its value.
bool Tells(const std::string& ticket, const std::string& fact) {
    const SIZE_T nEquals = fact.find('=');
    // "PageMediaSize=ISOA4" is looked up as the name between a colon and a closing quote, so a
    // longer name that merely contains it doesn't match.
    const std::string name = ":" + fact.substr(0, nEquals) + "\"", value = fact.substr(nEquals + 1);
    SIZE_T nStart = ticket.find(name);
    // A reference names a parameter without giving its value, so the search goes on to the next
    // place with that name. 17 is the length of the tag compared.
    while (nStart != ticket.npos && ticket.compare(ticket.rfind('<', nStart), 17, "<psf:ParameterRef") == 0)
        nStart = ticket.find(name, nStart + 1);
    if (nStart == ticket.npos) return false;
    // Whichever end comes first closes the part. An end that isn't found is npos, the largest
    // number, and so loses to the other one.
    const SIZE_T nEnd = std::min(ticket.find("</psf:Feature>", nStart), ticket.find("</psf:ParameterInit>", nStart));
    const std::string told = ticket.substr(nStart, nEnd - nStart);
    // The value is either the name of an option, as in :ISOA4", or a text between tags, as in
    // >12<. The marks on both sides keep a 1 from being found in a 12.
    return told.find(":" + value + "\"") != told.npos || told.find(">" + value + "<") != told.npos;
}

// Takes the index of a theme and whether the printer prints in colour. Each group of the theme is
// set, read again by a new driver, and then looked for in a job, its ticket and the property
// sheet.
class EveryOption : public JobTest, public testing::WithParamInterface<std::tuple<SIZE_T, bool>> {
protected:
    bool PrintsPostersAndWatermarks() const override { return true; }
    void SetUp() override {
        JobTest::SetUp();
        AddDesktopFonts();
        StartProcess();
    }
    void TearDown() override {
        // The driver goes first, while what JobTest has set up is still there.
        m_pDriver.reset();
        JobTest::TearDown();
    }

    // Nothing of the driver outlives a process but what it has stored.
    void StartProcess() {
        // Released before the next one is made. The assignment alone would build the new driver
        // while the old one is still alive, and something could be carried over.
        m_pDriver.reset();
        m_pDriver = std::make_unique<PrinterDriver>(ToUtf8(m_printer));
    }

    DWORD GetOutcome(const Row& row) const { return m_bColour ? row.dwColour : row.dwMono; }

    // Applies one row and compares both the code and the value that is read afterwards. A refused
    // value, or one that is LEFT, must read as it did before.
    void ExpectToBeSet(PrinterOptions& options, const Row& row) {
        const auto [pOption, item] = Request(row.szOption);
        const DWORD dwOutcome = GetOutcome(row);
        const std::string before = options.Read(*pOption, item);
        // A refusal without a code would give 0 and look like SET, so it becomes SILENT.
        const auto getCode = [&] { return options.GetErrorCode() ? options.GetErrorCode() : DWORD{SILENT}; };
        // A row that is only read has no call that could fail, so an empty answer counts as its
        // refusal.
        DWORD dwCode = !row.szValue && before.empty() ? getCode() : DWORD{SET};
        if (row.szValue) try {
                options.Change(*pOption, item, row.szValue);
            } catch (const std::runtime_error&) { dwCode = getCode(); }
        const bool bSet = IsOneOf(dwOutcome, SET, SET_ONLY);
        // LEFT is accepted without an error, and so expects the code SET. It is the reading below
        // that tells the two apart.
        EXPECT_EQ(dwCode, bSet || dwOutcome == LEFT ? DWORD{SET} : dwOutcome) << row.szOption;
        const char* const szRead = row.szRead ? row.szRead : row.szValue;
        // Kept for the comparison in the next process, where the last reading of an option counts.
        // That is why lists such as 3115 are read once more at the end of a group, after other
        // rows have changed them.
        m_read[row.szOption] = options.Read(*pOption, item);
        EXPECT_EQ(m_read[row.szOption], bSet && szRead ? szRead : before) << row.szOption;
    }

    // Empty when the option is refused or has no fixed size.
    static std::vector<BYTE> AskFor(const OptionRow& option, CPrinterData& printer) {
        // The control works on the given printer, so a job's settings and the stored ones can be
        // asked in the same way.
        const auto pControl = CDriverControl::CreateDriverControl(printer.GetPrinterHandle(), &printer);
        std::vector<BYTE> value(option.cbGet);
        if (value.empty() || !pControl->GetOption(option.dwID, value.data())) value.clear();
        return value;
    }

    void ExpectInJob(const Rows& rows) {
        TestJob testJob(m_printer.c_str());
        const std::vector<BYTE> job = testJob.Create();
        const auto pPrinter = Open(m_printer.c_str());
        for (const Row& row : rows) {
            const OptionRow& option = *Request(row.szOption).pOption;
            // The job's printer must answer like one that is opened afresh, for refused options
            // too. Two empty answers are equal, so options without a fixed size pass here.
            EXPECT_EQ(AskFor(option, testJob.GetPrinter()), AskFor(option, *pPrinter)) << row.szOption;
        }
        if (std::ranges::none_of(rows, [](const Row& row) { return *row.szTicket; })) return;
        DeviceMode settings(job.size());
        std::memcpy(static_cast<void*>(settings.Get()), job.data(), job.size());
        const std::string ticket = IndentXml(*TicketProvider(*m_pDriver).GetTicket(settings).Get());
        for (const Row& row : rows)
            if (*row.szTicket && IsOneOf(GetOutcome(row), SET, SET_ONLY)) {
                // Works both ways: with SET the ticket must tell the fact, and with SET_ONLY it
                // must not. Rows that are refused or LEFT aren't looked up.
                EXPECT_EQ(Tells(ticket, row.szTicket), GetOutcome(row) == SET) << row.szOption << " " << row.szTicket;
            }
    }

    // What is installed stands in the printer's properties, all else in the printing preferences.
    LONG OpenSheet() {
        const HMODULE hModule = m_pDriver->GetModule().GetHandle();
        // Compared by address, so only the theme that refers to DEVICES itself gets the sheet of
        // the device.
        const bool bDevices = &THEMES[std::get<0>(GetParam())].groups == &DEVICES;
        if (bDevices) return host::OpenDeviceSheet(hModule, m_pDriver->GetHandle(), m_printer);
        DeviceMode settings = m_pDriver->GetUserSettings(), output = settings;
        constexpr DWORD PREFERENCES = DM_IN_BUFFER | DM_OUT_BUFFER | DM_PROMPT | DM_USER_DEFAULT;
        return host::OpenSheet(hModule, nullptr, m_printer, settings.Get(), output.Get(), PREFERENCES);
    }

    void ExpectInSheet(const Rows& rows) {
        if (std::ranges::none_of(rows, [&](const Row& row) { return *row.szSheet && GetOutcome(row) == SET; })) return;
        // Arranged before the sheet opens. Capturing by reference is possible because OpenSheet
        // below returns before rows goes out of scope.
        host::OnSheet([&](HWND hwndSheet) {
            SheetPerson person(hwndSheet);
            for (const Row& row : rows) {
                // Options that aren't SET on this printer give an empty text, and the loop below
                // then has nothing to check.
                std::istringstream facts(GetOutcome(row) == SET ? row.szSheet : "");
                // Facts are split at semicolons and the spaces before each are skipped: "Pages per
                // sheet=4; Frame around each page=yes" gives two.
                for (std::string fact; std::getline(facts >> std::ws, fact, ';');) {
                    const std::string control = fact.substr(0, fact.find('='));
                    EXPECT_EQ(control + "=" + person.Read(control), fact) << row.szOption;
                }
            }
            // Cancelled, so that looking at the sheet stores nothing. The result checked below
            // also shows that a sheet was really opened and closed this way.
            host::Click(hwndSheet, IDCANCEL);
        });
        EXPECT_EQ(OpenSheet(), CPSUI_CANCEL);
    }

    void Try(const Rows& rows) {
        m_read.clear();
        {
            // options refers to *m_pDriver, so it lives in a block of its own and is gone before
            // StartProcess replaces the driver.
            PrinterOptions options(*m_pDriver, ToUtf8(m_printer));
            for (const Row& row : rows) ExpectToBeSet(options, row);
        }
        StartProcess();
        {
            PrinterOptions options(*m_pDriver, ToUtf8(m_printer));
            for (const auto& [option, value] : m_read) {
                const auto [pOption, item] = Request(option);
                // Asked of a new driver, so the value must come from what was stored. Job and
                // sheet are checked after this as well, and see the stored settings.
                EXPECT_EQ(options.Read(*pOption, item), value) << option;
            }
        }
        ExpectInJob(rows);
        ExpectInSheet(rows);
    }

    // Declared before m_printer, which is initialised from it.
    const bool m_bColour = std::get<1>(GetParam());
    const std::u16string m_printer = m_bColour ? COLOUR : MONO;
    std::unique_ptr<PrinterDriver> m_pDriver;
    std::map<std::string, std::string> m_read;
};

TEST_P(EveryOption, IsKeptAndShownOrRefused) {
    const auto pPrinter = Open(m_printer.c_str());
    // The starting point of all groups, copied before the first one changes anything.
    std::vector<BYTE> devMode = CopyDevMode(pPrinter->GetDevModeW());
    const PRINTER_SETUP setup = *pPrinter->GetPrinterSetup();
    for (const Rows& rows : THEMES[std::get<0>(GetParam())].groups) {
        Try(rows);
        const auto pChanged = Open(m_printer.c_str());
        const auto pControl = CDriverControl::CreateDriverControl(pChanged->GetPrinterHandle(), pChanged.get());
        // Settings and setup are put back as raw copies, past the options, so that a lock set by
        // the last group can't refuse it. The save then makes them the printer's default for the
        // next group.
        pChanged->SetCurrentDevMode(reinterpret_cast<DEVMODEW*>(devMode.data()));
        *pChanged->GetPrinterSetup() = setup;
        EXPECT_TRUE(pControl->SaveSettingsAsDefault());
    }
}

// Twelve themes on two printers make 24 tests, with names such as Page_Colour and Page_Mono.
INSTANTIATE_TEST_SUITE_P(, EveryOption, testing::Combine(testing::Range(SIZE_T{0}, std::size(THEMES)), testing::Bool()),
                         [](const auto& test) {
                             return std::string(THEMES[std::get<0>(test.param)].szName) + (std::get<1>(test.param) ? "_Colour" : "_Mono");
                         });

TEST(OptionTable, IsTriedAsAWhole) {
    // Rows are compared by address, so FindOption and GetAllOptions have to give pointers into the
    // same table.
    std::set<const OptionRow*> tried;
    for (const auto& theme : THEMES)
        for (const Rows& rows : theme.groups)
            for (const Row& row : rows) tried.insert(Request(row.szOption).pOption);
    for (const OptionRow* pOption : GetAllOptions()) {
        const bool bNotTyped = IsOneOf(pOption->dwID, 12, 1007, 3101, 3110);   // in a job only, or for programs only
        // Fails both ways: for an option that no theme tries, and for an exception that has found
        // its way into a theme after all. A new option therefore needs a row above or a place in
        // the list of exceptions.
        EXPECT_EQ(tried.contains(pOption), !bNotTyped) << pOption->dwID;
    }
}

}   // namespace
