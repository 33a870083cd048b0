#include "reports/ReportLabels.h"
#include <algorithm>
#include <iterator>

namespace {

struct Label {
    int nValue;
    const char* szText;
};

constexpr Label COLOR_MODES[] = {{0, "Color Mode: Full Color"}, {2, "Color Mode: Black"}, {4, "Color Mode: Auto Color"}};
constexpr Label DUPLEX_MODES[] = {{1, "Duplex: Simplex"}, {2, "Duplex: Long edge"}, {3, "Duplex: Short edge"}};
constexpr Label PDLS[] = {{0, "PDL: PCLXL"}, {1, "PDL: PCL5C"}, {2, "PDL: PCL5E"}, {3, "PDL: VPDL"}, {7, "PDL: PDF"}, {11, "PDL: XPS"}};
constexpr Label PAPER_SIZES[] = {{1, "Paper Size: Letter"},
                                 {4, "Paper Size: Ledger"},
                                 {5, "Paper Size: Legal"},
                                 {6, "Paper Size: Statement"},
                                 {7, "Paper Size: Executive"},
                                 {8, "Paper Size: A3"},
                                 {9, "Paper Size: A4"},
                                 {11, "Paper Size: A5"},
                                 {12, "Paper Size: B4"},
                                 {13, "Paper Size: B5 (JIS)"},
                                 {14, "Paper Size: Folio"},
                                 {19, "Paper Size: Envelope #9"},
                                 {20, "Paper Size: Envelope #10"},
                                 {27, "Paper Size: Envelope DL"},
                                 {28, "Paper Size: Envelope C5"},
                                 {30, "Paper Size: Envelope C4"},
                                 {31, "Paper Size: Youkei 2"},
                                 {37, "Paper Size: Envelope Monarch"},
                                 {43, "Paper Size: Hagaki"},
                                 {70, "Paper Size: A6"},
                                 {71, "Paper Size: Kakugata 2"},
                                 {73, "Paper Size: Nagagata 3"},
                                 {74, "Paper Size: Nagagata 4"},
                                 {82, "Paper Size: Oufuku Hagaki"},
                                 {91, "Paper Size: Youkei 4"},
                                 {258, "Paper Size: B6"},
                                 {259, "Paper Size: B5 (ISO) "},
                                 {260, "Paper Size: Envelope #6"},
                                 {267, "Paper Size: Hagaki"},
                                 {268, "Paper Size: Oufuku Hagaki"},
                                 {279, "Paper Size: Youkei 2"},
                                 {280, "Paper Size: Youkei 4"},
                                 {281, "Paper Size: Oficio II"},
                                 {286, "Paper Size: 8K"},
                                 {287, "Paper Size: 16K"},
                                 {540, "Paper Size: Younaga 3"},
                                 {541, "Paper Size: Custom"}};

const char* Find(const auto& labels, int nValue) {
    const auto pLabel = std::ranges::find(labels, nValue, &Label::nValue);
    return pLabel == std::end(labels) ? "" : pLabel->szText;
}

}   // namespace

const char* GetColorModeLabel(WORD wColorMode) { return Find(COLOR_MODES, wColorMode); }
const char* GetDuplexLabel(WORD wDuplex) { return Find(DUPLEX_MODES, wDuplex); }
const char* GetPDLLabel(WORD wPDL) { return Find(PDLS, wPDL); }
const char* GetPaperSizeLabel(SHORT nPaperSize) { return Find(PAPER_SIZES, nPaperSize); }
