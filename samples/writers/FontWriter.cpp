/*
 * Lays the fonts out as one block of bytes: a head, a table of the fonts' starts, each font's
 * record with its metrics, texts and widths, and last the glyph set. Places are known only once
 * things are appended, so the head, the table and each record are first written as placeholders
 * and overwritten later. The head and the table count places from the start of the file, a font's
 * record from its own start.
 */
#include "samples/writers/FontWriter.h"
#include <cstring>
#include "api/DeviceFontRecords.h"

namespace {
using Bytes = std::vector<BYTE>;

// Appends at the next multiple of 4 and answers the place.
DWORD Append(Bytes* pFile, const void* pData, SIZE_T cbData) {
    // A size of 13 grows to 16; the gap is filled with zeros.
    pFile->resize((pFile->size() + 3) / 4 * 4);
    const BYTE* pBytes = static_cast<const BYTE*>(pData);
    pFile->insert(pFile->end(), pBytes, pBytes + cbData);
    return static_cast<DWORD>(pFile->size() - cbData);
}

template<class Character>
DWORD AppendText(Bytes* pFile, const std::basic_string<Character>& text) {
    // One character more, for the closing zero.
    return Append(pFile, text.c_str(), (text.size() + 1) * sizeof(Character));
}

DWORD AppendFont(Bytes* pFile, const SampleFont& font) {
    FDF_FONT record{};
    const DWORD dwStart = Append(pFile, &record, sizeof record);
    FDF_METRICS metrics{};
    metrics.CharSet = font.charSet;
    metrics.PitchAndFamily = font.pitchAndFamily;
    metrics.Selection = font.selection;
    record.Metrics = Append(pFile, &metrics, sizeof metrics) - dwStart;
    record.StyleName = AppendText(pFile, font.style) - dwStart;
    record.FaceName = AppendText(pFile, font.face) - dwStart;
    record.Tag = AppendText(pFile, font.tag) - dwStart;
    record.Widths = Append(pFile, font.widths.data(), font.widths.size() * sizeof(WORD)) - dwStart;
    // Found again by its offset, because appending may have moved the vector's memory.
    std::memcpy(pFile->data() + dwStart, &record, sizeof record);
    return dwStart;
}
}

std::vector<BYTE> WriteDeviceFonts(const std::vector<SampleFont>& fonts) {
    FDF_FILE head{.FontCount = static_cast<DWORD>(fonts.size()), .Unused4 = {}, .GlyphSets = {}, .FileBlock = 0};
    std::vector<DWORD> starts(fonts.size());
    Bytes file;
    Append(&file, &head, sizeof head);
    Append(&file, starts.data(), starts.size() * sizeof(DWORD));
    // Reads the first font, so the list must not be empty.
    SIZE_T cGlyphs = fonts[0].widths.size();   // all fonts share one set of glyphs
    for (SIZE_T n = 0; n < fonts.size(); ++n) {
        starts[n] = AppendFont(&file, fonts[n]);
        // The smallest count wins, so that no font lacks a width for a shared glyph: 224 and 200
        // give 200.
        cGlyphs = std::min(cGlyphs, fonts[n].widths.size());
    }
    const FDF_GLYPHSET glyphs{sizeof glyphs, 0, static_cast<DWORD>(cGlyphs)};
    head.GlyphSets[0] = Append(&file, &glyphs, sizeof glyphs);
    std::memcpy(file.data(), &head, sizeof head);
    std::memcpy(file.data() + sizeof head, starts.data(), starts.size() * sizeof(DWORD));
    return file;
}
