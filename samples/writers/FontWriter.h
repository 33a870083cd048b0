// Writes device-font files: the description of the fonts that are built into a printer.
#pragma once
#include <string>
#include <vector>
#include "platform/base.h"

struct SampleFont {
    std::u16string face, style;
    std::string tag;   // what the printer calls it
    BYTE charSet, pitchAndFamily;
    std::vector<WORD> widths;   // of the glyphs from the blank on
    WORD selection = 0;         // bits for italic, bold and so on
};
std::vector<BYTE> WriteDeviceFonts(const std::vector<SampleFont>& fonts);
