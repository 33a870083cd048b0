// Where a watermark lies. The settings keep how far its centre is from the centre of the printable area, in percent of that
// area; tickets tell its upper left corner in micrometres. For a picture both keep the same number.
#pragma once
#include "printerdata/DocumentPaper.h"
#include "printticket/provider/Keywords.h"

enum class Axis { Across, Down };

// Nothing when the paper is not known or has no printable area.
std::optional<LONG> GetWatermarkOrigin(const Settings& settings, Axis eAxis);
bool IsWatermarkOrigin(const Settings& settings, Axis eAxis, LONG lOrigin);   // as exactly as settings keep it

bool SetWatermarkOrigin(const Settings& settings, Axis eAxis, LONG lOrigin, PaperExtent area);   // on a paper with this printable area
