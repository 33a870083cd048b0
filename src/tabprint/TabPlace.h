// Where a tab lies on its paper.
#pragma once
#include <optional>
#include "api/CApiPrinterData.h"
#include "settings/Resolution.h"

enum TabDirection : WORD { DIRECTION_ALONG_EDGE = 1, DIRECTION_STACKED = 2, DIRECTION_UPRIGHT = 3, DIRECTION_REVERSED = 4 };
enum TabAlignment : WORD { ALIGN_START = 1, ALIGN_END = 3 };   // any other: centred

// The sheet that is rendered, as the job's settings describe it. All of it outlives the drawing of the sheet.
struct TabSheet {
    CApiPrinterData& printer;
    const PD_MAIN& main;
    const DEVMODEW& devMode;

    // Of the sheet, not of the document's pages: several of them may share it, and it may be another paper.
    bool IsPortrait() const { return printer.GetPrintOrientation(0) != DMORIENT_LANDSCAPE; }
    bool IsTurned() const { return main.PrintFlags.bRotate180; }
    double GetDots(double millimetres) const;
    double GetMillimetres(LONG lDots) const;
};

// Positions count from 1, the tab nearest the leading edge. In dots from the corner of the printable area; nothing for a tab
// without a position and for a sheet whose size isn't known.
std::optional<RECT> ComputeTabRect(const TabSheet& sheet, SHORT nPosition);

// The tab's middle. Portrait texts keep half of the margin away from the edge.
POINT GetTabCentre(const TabSheet& sheet, const RECT& tab);

LONG ToDot(double value);   // without its fraction; far numbers become the last dot of a very large page
