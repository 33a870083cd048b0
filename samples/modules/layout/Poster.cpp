/*
 * Supplies the default block of a printer that spreads no page over several sheets.
 */
#include "DefaultBlock.h"
#include "settings/PagesPerSheet.h"

static constexpr PD_PRINTFORMAT NO_POSTER = {
    .Header = MakeHeader<PD_PRINTFORMAT>(PD_ID_PRINTFORMAT), .dwPosterLayout = POSTER_OFF, .dwSheetsPerPage = 1};

const PD_HEADER* const DEFAULT_BLOCK = &NO_POSTER.Header;
