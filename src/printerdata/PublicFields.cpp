/*
 * Merges the documented part of one device mode into another, as the source's dmFields asks, and
 * brings the older, shorter form to today's size. The table steers the plain copying; paper,
 * vertical resolution and the scale's flag follow rules of their own, and the correction comes
 * last. Nothing is kept between calls. Widening doesn't check its input, so IsOldForm has to be
 * asked first.
 */
#include "printerdata/PublicFields.h"
#include <cstring>
#include <iterator>

namespace {

constexpr WORD OLD_SPEC_VERSION = 0x400;
// 212 bytes, against the 220 of a whole DEVMODEW.
constexpr WORD OLD_PUBLIC_SIZE = offsetof(DEVMODEW, dmPanningWidth);   // the older public part ends there

// Paper size, length and width have no row: MergePaper has to decide on them together.
struct MergedField {
    DWORD dwFields;   // merged when one of these is set in dmFields
    DWORD dwOffset, cbField;
};
#define FIELD(dwFields, name) \
    { dwFields, offsetof(DEVMODEW, name), sizeof(DEVMODEW::name) }
constexpr MergedField MERGED_FIELDS[] = {
    FIELD(DM_ORIENTATION | DM_POSITION, dmOrientation),   // a position lies over orientation and paper
    FIELD(DM_SCALE, dmScale),
    FIELD(DM_COPIES, dmCopies),
    FIELD(DM_DEFAULTSOURCE, dmDefaultSource),
    FIELD(DM_PRINTQUALITY, dmPrintQuality),
    FIELD(DM_COLOR, dmColor),
    FIELD(DM_DUPLEX, dmDuplex),
    FIELD(DM_YRESOLUTION, dmYResolution),
    FIELD(DM_TTOPTION, dmTTOption),
    FIELD(DM_COLLATE, dmCollate),
    FIELD(DM_FORMNAME, dmFormName),
    FIELD(DM_LOGPIXELS, dmLogPixels),
    FIELD(DM_BITSPERPEL, dmBitsPerPel),
    FIELD(DM_PELSWIDTH, dmPelsWidth),
    FIELD(DM_PELSHEIGHT, dmPelsHeight),
    FIELD(DM_DISPLAYFLAGS, dmDisplayFlags),
    FIELD(DM_ICMMETHOD, dmICMMethod),
    FIELD(DM_ICMINTENT, dmICMIntent),
    FIELD(DM_MEDIATYPE, dmMediaType),
    FIELD(DM_DITHERTYPE, dmDitherType),
};
#undef FIELD

// Programs may name a paper, or give a size alone. Many hand over the size without saying so; none means that the paper's own counts.
void MergePaper(const DEVMODEW& source, DEVMODEW& target) {
    constexpr DWORD SIZE_FIELDS = DM_PAPERLENGTH | DM_PAPERWIDTH;
    const bool bSized = (source.dmFields & SIZE_FIELDS) == SIZE_FIELDS && source.dmPaperLength > 0 && source.dmPaperWidth > 0;
    SHORT nPaper = source.dmFields & (DM_PAPERSIZE | DM_POSITION) ? source.dmPaperSize : SHORT{0};
    // With both flags and 1000 x 1500 but no paper named, the target gets DMPAPER_USER; with a
    // length alone it keeps its paper.
    if (!nPaper) nPaper = bSized ? SHORT{DMPAPER_USER} : target.dmPaperSize;
    if (nPaper != target.dmPaperSize) target.dmPaperLength = target.dmPaperWidth = 0;   // the former paper's
    target.dmPaperSize = nPaper;
    if (source.dmPaperLength) target.dmPaperLength = source.dmPaperLength;
    if (source.dmPaperWidth) target.dmPaperWidth = source.dmPaperWidth;
}

}   // namespace

void CorrectPublicFields(DEVMODEW& devMode) {
    constexpr SHORT WHOLE_SIZE = 100;
    devMode.dmDeviceName[std::size(DEVMODEW{}.dmDeviceName) - 1] = 0;
    devMode.dmFormName[std::size(DEVMODEW{}.dmFormName) - 1] = 0;
    // Zero would shrink the page to nothing.
    if (devMode.dmScale <= 0) devMode.dmScale = WHOLE_SIZE;
}

void MergePublicFields(const DEVMODEW& source, DEVMODEW& target) {
    for (const MergedField& field : MERGED_FIELDS)
        if (source.dmFields & field.dwFields)
            std::memcpy(reinterpret_cast<BYTE*>(&target) + field.dwOffset, reinterpret_cast<const BYTE*>(&source) + field.dwOffset,
                        field.cbField);
    // 600 alone gives 600 x 600. Negative values such as DMRES_HIGH are grades, not dots per inch,
    // and leave the target's dmYResolution alone.
    const bool bOneNumber = (source.dmFields & (DM_PRINTQUALITY | DM_YRESOLUTION)) == DM_PRINTQUALITY && source.dmPrintQuality > 0;
    if (bOneNumber) target.dmYResolution = source.dmPrintQuality;   // it counts for both directions
    MergePaper(source, target);
    // The target's other flags stay as they are, even where a field was copied.
    target.dmFields |= source.dmFields & DM_SCALE;   // the printer has no scale of its own
    // Last, as the source may just have brought in a scale of 0 or a form name without its end.
    CorrectPublicFields(target);
}

bool IsOldForm(const DEVMODEW& devMode) { return devMode.dmSpecVersion == OLD_SPEC_VERSION && devMode.dmSize == OLD_PUBLIC_SIZE; }

std::vector<BYTE> WidenOldForm(const DEVMODEW& old) {
    // Filled with zeros, so the panning fields that the old form lacks are 0.
    std::vector<BYTE> bytes(sizeof(DEVMODEW) + old.dmDriverExtra);
    auto* pDevMode = reinterpret_cast<DEVMODEW*>(bytes.data());
    std::memcpy(pDevMode, &old, OLD_PUBLIC_SIZE);
    // The private area moves up by 8 bytes; its size in dmDriverExtra stays right.
    std::memcpy(bytes.data() + sizeof(DEVMODEW), reinterpret_cast<const BYTE*>(&old) + OLD_PUBLIC_SIZE, old.dmDriverExtra);
    pDevMode->dmSpecVersion = DM_SPECVERSION;
    pDevMode->dmSize = sizeof(DEVMODEW);
    return bytes;
}
