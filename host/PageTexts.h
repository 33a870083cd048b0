// Texts that the driver, not the document, puts on a page: a watermark and the text of a tab.
#pragma once
#include "host/PrintedJob.h"

struct PageTexts {
    std::string watermark, tab;   // empty: none. The lines of a tab are separated by "|"
    std::string tabDirection;     // empty: along the edge
};

// Throws when the printer can't print them.
void SetPageTexts(PrinterDriver& driver, DeviceMode& settings, const PageTexts& texts);

// As the renderer would print the job's first page.
void DrawPage(PrinterDriver& driver, const PrintedJob& job, const std::string& pngFile);
