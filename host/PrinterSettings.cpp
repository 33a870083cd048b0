/*
 * Reads and changes a device mode through a table of named settings, each with its own functions
 * for listing, reading and writing values. ChangeSettings finds the setting for a word, turns its
 * value into a number and writes it; PrintSettings goes the other way. Some values live in public
 * fields, others in the driver's private block or in the printer setup, so the functions get both
 * the driver and the device mode. When all wishes are written, the driver corrects the whole, and
 * each wish is read back to see whether it has survived.
 */
#include "host/PrinterSettings.h"
#include <algorithm>
#include <charconv>
#include <iomanip>
#include <iostream>
#include "api/CApiModuleMgr.h"
#include "api/ModelIds.h"
#include "api/PrivateBlocks.h"
#include "host/Command.h"
#include "host/PlatformText.h"
#include "printerdata/PdlSetting.h"

namespace {

using Choices = std::vector<NamedValue>;

Choices YesOrNo(PrinterDriver&) { return {{"yes", TRUE}, {"no", FALSE}}; }

// The driver's own part of the settings; programs that collate by themselves change only the public field.
PD_MAIN* MainBlock(DEVMODEW& settings) {
    // The private area starts dmSize bytes after the structure's start. The size comes from the
    // device mode itself, as its public part may be shorter or longer than the one compiled here.
    BYTE* const area = reinterpret_cast<BYTE*>(&settings) + settings.dmSize;
    // The result points into the device mode, so writing through it changes the settings. It can
    // be null, which callers check.
    return AsWholeBlock<PD_MAIN>(FindPrivateBlockInArea(area, settings.dmDriverExtra, PD_ID_MAIN, 0));
}

// What becomes of a job in place of being printed at once. Its owner is asked for what is missing when the job starts.
constexpr LONG PRINTED = -1;
// One LONG carries both choices: the storage mode in the low word and the box mode in the high
// word. A box mode of 2 gives 0x20000 | STORAGE_USER_BOX, which SetStorage takes apart with LOWORD
// and HIWORD.
constexpr LONG InBox(UserBoxMode choice) { return STORAGE_USER_BOX | choice << 16; }   // how the box is chosen
// Without the private block or with retention off, the job counts as printed. Only the user box
// mode gets its box choice added; other modes come back bare, so that they match the values listed
// for "store".
LONG GetStorage(PrinterDriver&, DEVMODEW& settings) {
    const PD_MAIN* const main = MainBlock(settings);
    if (!main || !main->JobStorage.bJobRetention) return PRINTED;
    const LONG mode = static_cast<LONG>(main->JobStorage.wJobRetentionMode);
    return mode == STORAGE_USER_BOX ? InBox(static_cast<UserBoxMode>(WORD{main->wUserBoxMode})) : mode;
}
// PRINTED is compared before the value is split, because LOWORD(-1) is 65535 and would no longer
// be equal to it. Each flag is written on each call, so that changing from one mode to another
// leaves none of the former mode's questions switched on.
void SetStorage(PrinterDriver&, DEVMODEW& settings, LONG value) {
    PD_MAIN* const main = MainBlock(settings);
    if (!main) return;
    const LONG mode = value == PRINTED ? value : LOWORD(value);
    main->JobStorage.bJobRetention = mode != PRINTED;
    main->JobStorage.wJobRetentionMode = mode == PRINTED ? 0 : static_cast<DWORD>(mode);
    main->PrivatePrint.bAskCode = mode == STORAGE_PRIVATE_PRINT;
    main->Notify.bAskJobStorageId = mode == STORAGE_JOB_STORAGE;
    main->PrintFlags.bAskVirtualMailBox = mode == STORAGE_VIRTUAL_MAILBOX;
    main->wUserBoxMode = mode == STORAGE_USER_BOX ? HIWORD(value) : WORD{BOX_PROMPT};
}

// ---- jobs that become files; the user is asked which ----
constexpr LONG ON_PAPER = -1;

// A flag counts only together with its own language: a PDF flag left over while another language
// is chosen doesn't make the job a file.
bool IsSavedToFile(const PRINTER_SETUP& setup) {
    return (setup.bPdlID == PDL_PDF && setup.PdfSaveFlags.bPdfSaveToFile) || (setup.bPdlID == PDL_XPS && setup.SaveFlags.bSaveToFile);
}

// What was chosen last counts: for everybody, or by the user.
LONG GetOutput(PrinterDriver& driver, DEVMODEW& settings) {
    const auto printer = driver.OpenSettings();
    printer->OverwritePrinterSetupPDL(FindBlock<PD_PDLSETTING>(&settings));
    const PRINTER_SETUP* const setup = printer->ViewPrinterSetup();
    // The language's number is the value itself, as in the choices of "output". A setup that can't
    // be had reads as paper.
    return setup && IsSavedToFile(*setup) ? LONG{setup->bPdlID} : ON_PAPER;
}

// Everybody's language, unless that is for files, too.
BYTE GetLanguageOnPaper(PrinterDriver& driver) {
    const auto ofAll = driver.OpenSettings();
    ofAll->SetPrinterWideSettings(TRUE);
    const PRINTER_SETUP* const setup = ofAll->ViewPrinterSetup();
    if (!setup) throw std::runtime_error("The printer's languages can't be read.");
    // GetDefaultPDL wants the address of a number, which isn't looked at afterwards.
    BYTE number = 0;
    return static_cast<BYTE>(IsSavedToFile(*setup) ? ofAll->GetDefaultPDL(&number) : setup->bPdlID);
}

// Going back to paper keeps the user's language when it already prints on paper, and takes
// everybody's otherwise. XPS with its file flag off stays XPS; with the flag on it is replaced.
void SetOutput(PrinterDriver& driver, DEVMODEW& settings, LONG output) {
    const BYTE language = output == ON_PAPER ? GetLanguageOnPaper(driver) : static_cast<BYTE>(output);
    ChangePdlSetting(*driver.OpenSettings(), settings, [&](PRINTER_SETUP& setup) {
        // Has to be worked out before the flags below are changed, since IsSavedToFile reads them.
        const bool isOwnForPaper = setup.bPdlID != PDL_PDF && !IsSavedToFile(setup);
        if (output != ON_PAPER || !isOwnForPaper) setup.bPdlID = language;
        // Both flags are written whatever the output is, so that going from PDF to XPS switches
        // the former one off.
        setup.PdfSaveFlags.bPdfSaveToFile = output == PDL_PDF;
        setup.SaveFlags.bSaveToFile = output == PDL_XPS;
        // The main block has a language field of its own, which is kept equal to the one in the
        // setup.
        if (PD_MAIN* const main = MainBlock(settings)) main->wPDL = setup.bPdlID;
    });
}

// ---- papers of any size, in millimetres ----
constexpr LONG TENTHS = 10;   // of which settings are made

// The lower limit is rounded up and the upper one down, so that each whole millimetre in the range
// lies within the printer's limits: 1005 to 2159 tenths become 101 to 215.
template<LONG SIZE::*SIDE>
NumberRange GetPaperRange(PrinterDriver& driver) {
    const LONG least = driver.GetPaperExtent(DC_MINEXTENT).*SIDE, most = driver.GetPaperExtent(DC_MAXEXTENT).*SIDE;
    return {(least + TENTHS - 1) / TENTHS, most / TENTHS};
}
// Rounds to the nearest millimetre: 2159 tenths are read as 2164 / 10 = 216.
template<SHORT DEVMODEW::*SIDE>
LONG GetPaperSide(PrinterDriver&, DEVMODEW& settings) {
    return (settings.*SIDE + TENTHS / 2) / TENTHS;   // as the sheet does
}
// Whole millimetres survive the way there and back, which the check in ChangeSettings relies on:
// 210 is stored as 2100 and read as 2105 / 10 = 210.
template<SHORT DEVMODEW::*SIDE>
void SetPaperSide(PrinterDriver&, DEVMODEW& settings, LONG value) {
    settings.*SIDE = static_cast<SHORT>(value * TENTHS);
}

// With another paper, Describe leaves width and length out and ChangeSettings refuses them. It
// tests this after all words are applied, so "width" may stand before "paper".
bool HasFreePaper(const DEVMODEW& settings) { return settings.dmPaperSize == DMPAPER_USER; }

// Gives the two functions of a setting that is just one public field. It has to come last in an
// entry, because designated initializers must follow the order of the members.
#define PUBLIC_FIELD(member)                                             \
    .get = [](PrinterDriver&, DEVMODEW& s) -> LONG { return s.member; }, \
    .set = [](PrinterDriver&, DEVMODEW& s, LONG value) { s.member = static_cast<decltype(s.member)>(value); }

// The order here is the order of printing. An entry without choices needs a range, as FindValue
// calls it unchecked. A field of 0 leaves dmFields as it is, for settings that have no public
// field.
const PrinterSetting SETTINGS[] = {
    {.name = "paper",
     .field = DM_PAPERSIZE,
     .choices = [](PrinterDriver& driver) { return driver.GetPapers(); },
     PUBLIC_FIELD(dmPaperSize)},
    {.name = "width",
     .field = DM_PAPERWIDTH,
     .range = GetPaperRange<&SIZE::cx>,
     .condition = HasFreePaper,
     .get = GetPaperSide<&DEVMODEW::dmPaperWidth>,
     .set = SetPaperSide<&DEVMODEW::dmPaperWidth>},
    {.name = "length",
     .field = DM_PAPERLENGTH,
     .range = GetPaperRange<&SIZE::cy>,
     .condition = HasFreePaper,
     .get = GetPaperSide<&DEVMODEW::dmPaperLength>,
     .set = SetPaperSide<&DEVMODEW::dmPaperLength>},
    {.name = "orientation",
     .field = DM_ORIENTATION,
     .choices = [](PrinterDriver&) -> Choices {
         return {{"portrait", DMORIENT_PORTRAIT}, {"landscape", DMORIENT_LANDSCAPE}};
     },
     PUBLIC_FIELD(dmOrientation)},
    {.name = "source",
     .field = DM_DEFAULTSOURCE,
     .choices = [](PrinterDriver& driver) { return driver.GetSources(); },
     PUBLIC_FIELD(dmDefaultSource)},
    {.name = "media",
     .field = DM_MEDIATYPE,
     .choices = [](PrinterDriver& driver) { return driver.GetMediaTypes(); },
     PUBLIC_FIELD(dmMediaType)},
    {.name = "copies",
     .field = DM_COPIES,
     .range =
         [](PrinterDriver& driver) {
             return NumberRange{1, driver.GetMostCopies()};
         },
     PUBLIC_FIELD(dmCopies)},
    {.name = "collate",
     .field = DM_COLLATE,
     .choices = YesOrNo,
     .get = [](PrinterDriver&, DEVMODEW& s) -> LONG { return MainBlock(s) ? MainBlock(s)->PrintFlags.bCollate : s.dmCollate; },
     .set =
         [](PrinterDriver&, DEVMODEW& s, LONG value) {
             // Both places are written, so that the driver's part, which reading prefers, agrees
             // with the public field.
             s.dmCollate = static_cast<SHORT>(value);
             if (PD_MAIN* main = MainBlock(s)) main->PrintFlags.bCollate = value;
         }},
    {.name = "duplex",
     .field = DM_DUPLEX,
     .choices = [](PrinterDriver&) -> Choices {
         return {{"off", DMDUP_SIMPLEX}, {"long", DMDUP_VERTICAL}, {"short", DMDUP_HORIZONTAL}};
     },
     PUBLIC_FIELD(dmDuplex)},
    {.name = "colour",
     .field = DM_COLOR,
     .choices = [](PrinterDriver&) -> Choices {
         return {{"yes", DMCOLOR_COLOR}, {"no", DMCOLOR_MONOCHROME}};
     },
     PUBLIC_FIELD(dmColor)},
    {.name = "resolution",
     .field = DM_PRINTQUALITY | DM_YRESOLUTION,
     .choices = [](PrinterDriver& driver) { return driver.GetResolutions(); },
     .get = [](PrinterDriver&, DEVMODEW& s) -> LONG { return s.dmPrintQuality > 0 ? s.dmPrintQuality : s.dmYResolution; },   // some name it
     .set = [](PrinterDriver&, DEVMODEW& s, LONG value) { s.dmPrintQuality = s.dmYResolution = static_cast<SHORT>(value); }},
    {.name = "store",
     .field = 0,
     .choices = [](PrinterDriver& driver) -> Choices {
         // An empty list means that the printer lacks the setting: Describe then says nothing and
         // FindValue refuses any word.
         if (!driver.OpenSettings()->IsJobRetentionSupported()) return {};
         return {{"no", PRINTED},
                 {"quick-copy", STORAGE_QUICK_COPY},
                 {"proof", STORAGE_PROOF_HOLD},
                 {"private", STORAGE_PRIVATE_PRINT},
                 {"job", STORAGE_JOB_STORAGE},
                 {"box", InBox(BOX_PROMPT)},
                 {"fixed-box", InBox(BOX_SPECIFIC)},
                 {"listed-box", InBox(BOX_LIST)},
                 {"own-box", InBox(BOX_OF_USER)},
                 {"mailbox", STORAGE_VIRTUAL_MAILBOX}};
     },
     .get = GetStorage,
     .set = SetStorage},
    {.name = "output",
     .field = 0,
     .choices = [](PrinterDriver& driver) -> Choices {
         Choices choices = {{"paper", ON_PAPER}};
         const auto settings = driver.OpenSettings();
         for (const NamedValue& file : {NamedValue{"pdf", PDL_PDF}, NamedValue{"xps", PDL_XPS}})
             if (settings->GetModuleMgr()->IsPDLSupported(static_cast<WORD>(file.value))) choices.push_back(file);
         // Paper alone is no choice, so the setting disappears when neither file language is
         // supported.
         return choices.size() > 1 ? choices : Choices();
     },
     .get = GetOutput,
     .set = SetOutput},
};

template<class List>
std::string NamesOf(const List& list) {
    std::vector<std::string> names;
    for (const auto& each : list) names.emplace_back(each.name);
    return Join(names);
}

}   // namespace

// The reference points into the constant table and stays valid, so ChangeSettings can keep it in
// its wishes.
const PrinterSetting& FindSetting(const std::string& name) {
    for (const PrinterSetting& setting : SETTINGS)
        if (IsSameWord(name, setting.name)) return setting;
    throw UsageError("There is no setting '" + name + "'; there are " + NamesOf(SETTINGS));
}

std::string PrinterSetting::Describe(PrinterDriver& driver, DEVMODEW& settings) const {
    if (!IsInUse(settings)) return "";
    const LONG value = get(driver, settings);
    if (!choices) return std::to_string(value);
    const Choices all = choices(driver);
    if (all.empty()) return "";
    // The first choice with the value gives the name. A value that no choice has is shown as a
    // number and not hidden.
    const auto choice = std::ranges::find(all, value, &NamedValue::value);
    return choice == all.end() ? std::to_string(value) : choice->name;
}

LONG PrinterSetting::FindValue(PrinterDriver& driver, const std::string& word) const {
    const std::string refusal = "'" + std::string(name) + "' can't be '" + word + "'; there are ";
    if (choices) {
        const Choices all = choices(driver);
        if (all.empty()) throw UsageError("This printer has no '" + std::string(name) + "'");
        const auto choice = std::ranges::find_if(all, [&](const NamedValue& each) { return IsSameWord(each.name, word); });
        if (choice == all.end()) throw UsageError(refusal + NamesOf(all));
        return choice->value;
    }
    // An empty or overflowing word leaves this at 0, and the range has to refuse it, as the one
    // for copies does by starting at 1. Reading must also reach the word's end, so "12mm" is
    // refused.
    LONG number = 0;
    const char* const end = word.data() + word.size();
    const auto [least, most] = range(driver);
    if (std::from_chars(word.data(), end, number).ptr != end || number < least || number > most)
        throw UsageError(refusal + std::to_string(least) + " to " + std::to_string(most));
    return number;
}

std::span<const PrinterSetting> AllSettings() { return SETTINGS; }

void PrintSettings(PrinterDriver& driver, DeviceMode& settings) {
    // The column of 13 leaves at least two blanks after the longest name, "orientation" with 11
    // letters.
    for (const PrinterSetting& setting : SETTINGS)
        if (const std::string value = setting.Describe(driver, *settings); !value.empty())
            std::cout << std::left << std::setw(13) << setting.name << value << "\n";
}

DeviceMode ChangeSettings(PrinterDriver& driver, std::span<const std::string> words) {
    // Refers to the table and to the caller's words, which both outlast the list of wishes.
    struct Wish {
        const PrinterSetting& setting;
        LONG value;
        const std::string& text;
    };
    DeviceMode settings = driver.GetUserSettings();
    if (words.empty()) return settings;
    std::vector<Wish> wishes;
    for (const std::string& word : words) {
        // Splits at the first equals sign: "copies=2" gives "copies" and "2". Without one, the
        // whole word is the name and the value is empty.
        const std::size_t equals = word.find('=');
        const std::string name = word.substr(0, equals);
        const PrinterSetting& setting = FindSetting(name);
        const std::string value = equals == std::string::npos ? "" : word.substr(equals + 1);
        // Settings are a local copy, so a word that is refused halfway leaves the caller with an
        // exception and no half-changed device mode.
        wishes.push_back({setting, setting.FindValue(driver, value), word});
        setting.set(driver, *settings, wishes.back().value);
        settings->dmFields |= setting.field;
    }
    settings = driver.Correct(std::move(settings));
    // Checked only now, because a later wish or the driver's correction can undo an earlier one.
    // "copies=2" followed by "copies=3" fails on the first, since 3 is read back.
    for (const Wish& wish : wishes)
        if (!wish.setting.IsInUse(*settings) || wish.setting.get(driver, *settings) != wish.value)
            throw std::runtime_error("The printer can't do '" + wish.text + "' with these settings; nothing was changed.");
    return settings;
}
