// What a printer can do, in one answer.
#pragma once
#include "host/PrinterDriver.h"

struct PrinterCapabilities {
    std::vector<NamedValue> papers, sources, mediaTypes;
    std::vector<POINT> paperSizes;   // of the papers in their order, in tenths of a millimetre
    std::vector<POINT> resolutions;
    std::vector<std::string> outputBins;
    bool duplex, color, collate, staple;
    DWORD maxCopies, extra, size;
};

PrinterCapabilities AskCapabilities(PrinterDriver& driver);
std::string Millimetres(LONG tenths);

enum class PaperSizes { Told, LeftOut };
void PrintCapabilities(const PrinterCapabilities& all, PaperSizes sizes);   // for people
