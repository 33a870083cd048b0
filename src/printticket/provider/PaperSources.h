// Which paper source a keyword means on a printer: some names stand for several.
#pragma once
#include "printticket/provider/Keywords.h"

// The automatic one for other words. Where the former source has that name, it is meant.
SHORT GetPaperSourceID(const Settings& settings, const XmlName& keyword, WORD wFormerID);
