// write_fonts FILE: the fonts of the sample printers.
#include <fstream>
#include "samples/writers/FontWriter.h"

// Builds width tables for 95 glyphs, hands four fonts to WriteDeviceFonts and saves the bytes it
// returns. The exit code is 2 for a wrong argument count and 1 if the file can't be opened or
// written.
int main(int argc, char** argv) {
    if (argc != 2) return 2;
    constexpr SIZE_T GLYPHS = 95;   // printable ASCII
    constexpr BYTE FIXED_MODERN = 0x31, VARIABLE_SWISS = 0x22;
    std::vector<WORD> swiss(GLYPHS, 556);
    // Subtracting the space turns a character into its glyph index: 'W' is 0x57, so its width is
    // entry 0x57 - 0x20 = 55.
    for (const char narrow : std::string(" !',.:;Iijl|")) swiss[narrow - ' '] = 278;
    for (const char wide : std::string("%@MWmw")) swiss[wide - ' '] = 833;
    const std::vector<WORD> modern(GLYPHS, 600);
    const std::vector<BYTE> file = WriteDeviceFonts({
        {u"Drun Mono", u"Regular", "DRUNMONO", 0, FIXED_MODERN, modern},
        {u"Drun Mono", u"Bold", "DRUNMONO-B", 0, FIXED_MODERN, modern},
        {u"Drun Sans", u"Regular", "DRUNSANS", 0, VARIABLE_SWISS, swiss},
        {u"Drun Sans", u"Bold", "DRUNSANS-B", 0, VARIABLE_SWISS, swiss},
    });
    std::ofstream stream(argv[1], std::ios::binary);
    stream.write(reinterpret_cast<const char*>(file.data()), static_cast<std::streamsize>(file.size()));
    // Closing comes first because it flushes the buffer, so a write that fails only then still
    // gives 1.
    return stream.close(), stream ? 0 : 1;
}
