// Papers of any size, kept by name with the printer, or with a user who may not change it.
#include <algorithm>
#include <charconv>
#include <cmath>
#include "api/ModelIds.h"
#include "lists/StoredLists.h"
#include "options/CDriverControl.h"
#include "options/OptionTexts.h"
#include "printerdata/ValueStore.h"

namespace {

// Adds a named paper to a list that is stored as a block of records and a separate count. The
// request is checked first: its texts become tenths of a millimetre and must fit the limits of the
// automatic paper source. The list is then read, extended and written back under a lock on the
// printer's name. It is the printer's list, or the user's when the printer's data can't be
// written.
constexpr char COUNT[] = "ZqCPSCount", PAPERS[] = "ZqCPSData";

std::string Trim(const std::string& text) {
    constexpr char BLANKS[] = " \t\r\n\v\f";
    // A text of nothing but blanks ends here as an empty one, so the search from the end below
    // does find a character.
    const SIZE_T nFirst = text.find_first_not_of(BLANKS);
    return nFirst == text.npos ? std::string() : text.substr(nFirst, text.find_last_not_of(BLANKS) - nFirst + 1);
}

// In tenths of a millimetre; nothing for what is no measure.
std::optional<DWORD> ParseMeasure(std::string text) {
    // The largest number that fits 16 bits: 6553.5 mm.
    constexpr double LARGEST = 0xFFFF;
    text = Trim(text);
    // from_chars ignores the locale and knows just the point, so "210,5" has to become "210.5",
    // which gives 2105.
    std::ranges::replace(text, ',', '.');
    double millimetres = 0;
    const auto [pEnd, error] = std::from_chars(text.data(), text.data() + text.size(), millimetres);
    // Rounds to the nearest tenth: 215.9 gives 2159, and 0.04 gives 0, which is refused below.
    const double tenths = std::floor(millimetres * 10 + 0.5);
    // The whole text must be a number, so "210mm" fails. The range is asked as a negated condition
    // because from_chars also accepts "nan", for which any comparison here is false.
    if (error != std::errc{} || pEnd != text.data() + text.size() || !(tenths > 0 && tenths <= LARGEST)) return {};
    return static_cast<DWORD>(tenths);
}

OptionError ValidateCPSInputs(const OptionCall& call, const CUSTOM_PAPER_REQUEST& request, CUSTOM_PAPER_ENTRY& paper) {
    const std::string name = Trim(STORED_TEXT(request.szName));
    const auto width = ParseMeasure(STORED_TEXT(request.szWidth)), length = ParseMeasure(STORED_TEXT(request.szLength));
    const CMDXData::Records& sources = call.control.GetModel().GetRecords(MD_KIND_PAPERSOURCE);
    if (sources.empty()) return OPTERR_NO_TABLE;
    // A name as long as the field is refused too, since the ending zero needs room.
    if (name.empty() || name.size() >= sizeof paper.szName || !width || !length) return OPTERR_ARGUMENT;
    for (const MD_RECORD* pRecord : sources) {
        const MEDIASOURCE_TABLE_ENTRY source = DecodePaperSource(pRecord, 0);
        // The first automatic source decides, whether the paper fits or not; its limits themselves
        // still fit. The paper is filled in after that test, so a refused request leaves it empty.
        if (source.dwValueID != SOURCE_AUTO) continue;
        const bool bFits =
            *width >= source.wMinWidth && *width <= source.wMaxWidth && *length >= source.wMinLength && *length <= source.wMaxLength;
        if (!bFits) return OPTERR_ARGUMENT;
        StoreText(TEXT_FIELD(paper.szName), name);
        paper.dwWidth = *width;
        paper.dwLength = *length;
        paper.dwUnit = PAPERUNIT_TENTH_MM;
        return OPTERR_NONE;
    }
    return OPTERR_ARGUMENT;
}

using Papers = std::vector<CUSTOM_PAPER_ENTRY>;

std::optional<Papers> ReadPapers(const ValueStore& store, const StoredValue& count) {   // nothing when there are papers that can't be read
    const std::optional<DWORD> dwCount = count.Get<DWORD>();
    const std::optional<StoredValue::Bytes> stored = store.Read(PAPERS).Take();
    if (!dwCount || !stored) return {};
    return TakeStoredRecords<CUSTOM_PAPER_ENTRY>(*stored, *dwCount);
}

bool StorePapers(const ValueStore& store, const Papers& papers) {
    const DWORD dwCount = static_cast<DWORD>(papers.size());   // last, so that a failure loses none
    // A failure with the records stops before the count is touched. sizeof doesn't evaluate
    // papers[0], so this holds for an empty list too.
    return store.Set(PAPERS, REG_BINARY, papers.data(), dwCount * sizeof papers[0]) &&
           store.Set(COUNT, REG_DWORD, &dwCount, sizeof dwCount);
}

OptionResult AddCustomPaperSize(const OptionCall& call, const CUSTOM_PAPER_REQUEST& request) {
    CUSTOM_PAPER_ENTRY paper = {};
    if (const OptionError eError = ValidateCPSInputs(call, request, paper)) return eError;
    const bool bOfUser = call.control.IsPrinterDataWriteDenied();
    const ValueStore store(call.printer, bOfUser);
    // Taken before the first read, so that two programs adding at once can't both extend the same
    // old list. Whether it was obtained is asked before anything is written.
    const PrinterLock lock(call.printer.GetFullPrinterName());
    const StoredValue count = store.Read(COUNT);
    const ValueStore ofPrinter(call.printer, false);
    const bool bFirstOfUser = bOfUser && count.IsAbsent();   // begins with those of the printer
    std::optional<Papers> papers = bFirstOfUser ? ReadPapers(ofPrinter, ofPrinter.Read(COUNT)) : ReadPapers(store, count);
    const auto isNamedSo = [&](const CUSTOM_PAPER_ENTRY& other) { return STORED_TEXT(other.szName) == paper.szName; };
    if (!lock || !papers) return OPTERR_VALUE;
    const bool bTaken = std::ranges::any_of(*papers, isNamedSo);
    // The limit counts for a new name alone. A taken name ends here if the user has no list of his
    // own yet, so none is made for it; otherwise the list is written again below.
    if (bTaken ? bFirstOfUser : papers->size() >= MAX_CUSTOM_PAPERS) return OPTERR_VALUE;
    if (!bTaken) papers->push_back(paper);
    const bool bStored = StorePapers(store, *papers);   // also one that is there: who added it may have ended before the number
    return bTaken || !bStored ? OPTERR_VALUE : OPTERR_NONE;
}

constexpr OptionRow OPTIONS[] = {
    OwnOption<AddCustomPaperSize, nullptr>(16, "CustomPaperSize").Named("AddCustomPaperSize", nullptr).OrUsersOwn()};

}   // namespace

std::span<const OptionRow> GetCustomPaperOptions() { return OPTIONS; }
