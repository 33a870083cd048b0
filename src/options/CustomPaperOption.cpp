// Papers of any size, kept by name with the printer, or with a user who may not change it.
#include <algorithm>
#include <charconv>
#include <cmath>
#include "api/ModelIds.h"
#include "options/CDriverControl.h"
#include "options/OptionTexts.h"
#include "printerdata/ValueStore.h"

namespace {

constexpr char COUNT[] = "ZqCPSCount", PAPERS[] = "ZqCPSData";

std::string Trim(const std::string& text) {
    constexpr char BLANKS[] = " \t\r\n\v\f";
    const SIZE_T nFirst = text.find_first_not_of(BLANKS);
    return nFirst == text.npos ? std::string() : text.substr(nFirst, text.find_last_not_of(BLANKS) - nFirst + 1);
}

// In tenths of a millimetre; nothing for what is no measure.
std::optional<DWORD> ParseMeasure(std::string text) {
    constexpr double LARGEST = 0xFFFF;
    text = Trim(text);
    std::ranges::replace(text, ',', '.');
    double millimetres = 0;
    const auto [pEnd, error] = std::from_chars(text.data(), text.data() + text.size(), millimetres);
    const double tenths = std::floor(millimetres * 10 + 0.5);
    if (error != std::errc{} || pEnd != text.data() + text.size() || !(tenths > 0 && tenths <= LARGEST)) return {};
    return static_cast<DWORD>(tenths);
}

OptionError ValidateCPSInputs(const OptionCall& call, const CUSTOM_PAPER_REQUEST& request, CUSTOM_PAPER_ENTRY& paper) {
    const std::string name = Trim(STORED_TEXT(request.szName));
    const auto width = ParseMeasure(STORED_TEXT(request.szWidth)), length = ParseMeasure(STORED_TEXT(request.szLength));
    const CMDXData::Records& sources = call.control.GetModel().GetRecords(MD_KIND_PAPERSOURCE);
    if (sources.empty()) return OPTERR_NO_TABLE;
    if (name.empty() || name.size() >= sizeof paper.szName || !width || !length) return OPTERR_ARGUMENT;
    for (const MD_RECORD* pRecord : sources) {
        const MEDIASOURCE_TABLE_ENTRY source = DecodePaperSource(pRecord, 0);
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

// Nothing when there are papers that can't be read.
std::optional<std::vector<CUSTOM_PAPER_ENTRY>> ReadPapers(const ValueStore& store) {
    DWORD dwCount = 0, cbCount = sizeof dwCount, cbPapers = store.GetSize(PAPERS);
    if (!store.Get(COUNT, &dwCount, &cbCount) || !dwCount) return std::vector<CUSTOM_PAPER_ENTRY>();
    std::vector<BYTE> stored(cbPapers);
    if (cbPapers / sizeof(CUSTOM_PAPER_ENTRY) < dwCount || !store.Get(PAPERS, stored.data(), &cbPapers)) return {};
    std::vector<CUSTOM_PAPER_ENTRY> papers(dwCount);
    std::memcpy(static_cast<void*>(papers.data()), stored.data(), dwCount * sizeof papers[0]);
    return papers;
}

OptionResult AddCustomPaperSize(const OptionCall& call, const CUSTOM_PAPER_REQUEST& request) {
    CUSTOM_PAPER_ENTRY paper = {};
    if (const OptionError eError = ValidateCPSInputs(call, request, paper)) return eError;
    const bool bOfUser = call.control.IsPrinterDataWriteDenied();
    const ValueStore store(call.printer, bOfUser);
    const bool bFirstOfUser = bOfUser && !store.GetSize(COUNT);   // begins with those of the printer
    std::optional<std::vector<CUSTOM_PAPER_ENTRY>> papers = ReadPapers(bFirstOfUser ? ValueStore(call.printer, false) : store);
    const auto isNamedSo = [&](const CUSTOM_PAPER_ENTRY& other) { return STORED_TEXT(other.szName) == paper.szName; };
    if (!papers || papers->size() >= MAX_CUSTOM_PAPERS || std::ranges::any_of(*papers, isNamedSo)) return OPTERR_VALUE;
    papers->push_back(paper);
    const DWORD dwCount = static_cast<DWORD>(papers->size());   // last, so that a failure loses none
    if (!store.Set(PAPERS, REG_BINARY, papers->data(), dwCount * sizeof paper) || !store.Set(COUNT, REG_DWORD, &dwCount, sizeof dwCount))
        return OPTERR_VALUE;
    if (bOfUser) call.main.bCustomPaperPerUser = 1;
    return DONE;
}

constexpr OptionRow OPTIONS[] = {OwnOption<AddCustomPaperSize, nullptr>(16, "CustomPaperSize").Named("AddCustomPaperSize", nullptr)};

}   // namespace

std::span<const OptionRow> GetCustomPaperOptions() { return OPTIONS; }
