/*
 * Constant tables tie the poster part of a print ticket to the settings: a feature row pairs a
 * name and its keywords with the field that holds the choice, and POSTER_ROWS joins these rows
 * with the overlap size.
 */
#include "printticket/provider/TicketRows.h"
#include "settings/LayoutFields.h"

namespace {

using namespace setting;

constexpr TicketKeyword PRINT_FORMATS[] = {{0, Priv(u"PosterPages")}, {1, Priv(u"ProofSheet")}, {2, Priv(u"PosterAndProof")}};

constexpr TicketRow FEATURES[] = {
    {.name = Priv(u"PrintFormat"), .words = PRINT_FORMATS, .field = FORMAT_FIELD(wPrintFormat), .bReadByItsFeature = true},
    {.name = Priv(u"OverlapEdges"), .words = ON_OFF_WORDS, .field = OVERLAP, .bReadByItsFeature = true},
    {.name = Priv(u"CropMarks"), .words = ON_OFF_WORDS, .field = FLAG_OF(HasFormat, pFormat, dwCropMarks), .bReadByItsFeature = true},
    {.name = Priv(u"AssemblyMarks"),
     .words = ON_OFF_WORDS,
     .field = FLAG_OF(HasFormat, pFormat, dwAssemblyMarks),
     .bReadByItsFeature = true},
};
// Writing and reading the size hang on different conditions, IsPosterOverlapping and
// IsOverlapping, so changing one does not change the other.
constexpr TicketRow PARAMETERS[] = {
    {.name = Priv(u"PagePosterOverlapEdgesSize"),
     .type = XSD_INTEGER,
     .field = FORMAT_FIELD(dwOverlapSize),
     .isWritten = IsPosterOverlapping,
     .isRead = IsOverlapping,
     .lMin = 0,
     .lMax = 25400},
};

}   // namespace

constinit const TicketRowSet POSTER_ROWS = {FEATURES, PARAMETERS};
