// Which paper source a keyword means on a printer: some names stand for several.
#pragma once
#include "printticket/provider/Keywords.h"

SHORT GetPaperSourceID(const Settings& settings, const XmlName& keyword);   // the automatic one for other words
