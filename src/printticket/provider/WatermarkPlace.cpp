/*
 * Converts the place of a watermark between the percentages in the settings and the micrometres in
 * a ticket. For text this needs the length of the printable area and the measured size of the
 * text, since one side counts from centres and the other from a corner. GetWatermarkOrigin goes
 * from settings to ticket; ToOffset goes back and serves both IsWatermarkOrigin and
 * SetWatermarkOrigin. Both directions must use the same formula, or a place would shift when it is
 * written and read again.
 */
#include "printticket/provider/WatermarkPlace.h"
#include <algorithm>
#include <cmath>
#include "api/StoredRecords.h"
#include "common/HostInfo.h"
#include "tabprint/TextOutline.h"

namespace {

constexpr int TEXT_DPI = 960;
// 25400 micrometres to the inch, about 26.46 for one dot.
constexpr double MICROMETRES_PER_DOT = 25400.0 / TEXT_DPI;
constexpr DWORD VERSION_THAT_CANNOT_MEASURE = 18;

// In dots of a 960 dpi device. Where the system can't measure, the size that was noted with the settings counts.
SIZE MeasureText(const Settings& settings) {
    // The noted size is the starting value and is returned unchanged when nothing can be measured.
    // Both pMain and pWatermark must be set.
    SIZE size = {static_cast<LONG>(settings.pMain->dwWatermarkWidth), static_cast<LONG>(settings.pMain->dwWatermarkHeight)};
    const PD_WATERMARK& watermark = *settings.pWatermark;
    const OutlinePen pen({.face = std::string(FieldText(watermark.szFontName)),
                          .lHeight = -MulDiv(watermark.nFontSize, TEXT_DPI, POINTS_PER_INCH),
                          .lStyle = watermark.nFontStyle});
    if (!pen.IsReady() || GetWindowsVersionId() == VERSION_THAT_CANNOT_MEASURE) return size;
    const std::u16string text = STORED_TEXT(watermark.wszText);
    GetTextExtentPoint32W(pen.GetContext(), text.c_str(), static_cast<int>(text.size()), &size);
    return size;
}

LONG GetLength(PaperExtent area, Axis eAxis) { return eAxis == Axis::Across ? area.lWidth : area.lLength; }
double GetHalfText(const Settings& settings, Axis eAxis) {
    const SIZE size = MeasureText(settings);
    return (eAxis == Axis::Across ? size.cx : size.cy) * MICROMETRES_PER_DOT / 2;
}

LONG GetOffset(const PD_WATERMARK& watermark, Axis eAxis) { return eAxis == Axis::Across ? watermark.nOriginX : watermark.nOriginY; }
// Inverse of GetWatermarkOrigin, with the area passed in, so that a place can be worked out for a
// paper other than the current one.
std::optional<SHORT> ToOffset(const Settings& settings, Axis eAxis, LONG lOrigin, PaperExtent area) {
    // Limits the value to what a SHORT can hold before the cast, which would be undefined for a
    // double outside of it.
    const auto toMember = [](double offset) { return static_cast<SHORT>(std::clamp(std::round(offset), -32768.0, 32767.0)); };
    if (settings.pWatermark->bBitmapWatermark) return toMember(lOrigin);
    // Without pMain the length counts as 0 and the result is empty, which also keeps MeasureText
    // from following a null pMain.
    const LONG lLength = settings.pMain ? GetLength(area, eAxis) : 0;
    if (lLength <= 0) return {};
    return toMember(std::round(lOrigin - lLength / 2 + GetHalfText(settings, eAxis)) * 100 / lLength);
}

}   // namespace

std::optional<LONG> GetWatermarkOrigin(const Settings& settings, Axis eAxis) {
    const LONG lOffset = GetOffset(*settings.pWatermark, eAxis);
    if (settings.pWatermark->bBitmapWatermark) return lOffset;
    const LONG lLength = settings.pMain ? GetLength(GetPrintSizeArea(settings), eAxis) : 0;
    if (lLength <= 0) return {};
    // With an area of 200000, an offset of 10 percent and half a text of 15000 the origin is
    // 100000 + 20000 - 15000 = 105000. ToOffset gets 20000 from it and so 10 percent again. The
    // product is taken in 64 bits, because 200000 times a large SHORT doesn't fit in a LONG.
    const double origin = lLength / 2 + LONGLONG{lLength} * lOffset / 100 - GetHalfText(settings, eAxis);
    return static_cast<LONG>(std::clamp(std::round(origin), -2e9, 2e9));
}

bool IsWatermarkOrigin(const Settings& settings, Axis eAxis, LONG lOrigin) {
    // Compares whole percents, so on an area of 200000 origins up to nearly 1000 micrometres apart
    // from the exact one still match. An empty result equals no offset and gives false.
    return ToOffset(settings, eAxis, lOrigin, GetPrintSizeArea(settings)) == GetOffset(*settings.pWatermark, eAxis);
}

bool SetWatermarkOrigin(const Settings& settings, Axis eAxis, LONG lOrigin, PaperExtent area) {
    const std::optional<SHORT> nOffset = ToOffset(settings, eAxis, lOrigin, area);
    // Without a result the old offset stays in place and false is returned.
    if (nOffset) (eAxis == Axis::Across ? settings.pWatermark->nOriginX : settings.pWatermark->nOriginY) = *nOffset;
    return nOffset.has_value();
}
