// How large the tabs of a sheet are drawn, so that their titles fit in the sheet's language.
#pragma once
#include "printerdata/CPrinterData.h"

struct TabMeasures {
    SIZE tab;             // cx: from one tab to the next, cy: along the text
    SIZE unmeasuredTab;   // for sheets that don't tell how large their tabs have become
};

TabMeasures GetTabMeasures(CPrinterData& printerData);
