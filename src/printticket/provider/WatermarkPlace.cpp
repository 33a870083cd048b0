#include "printticket/provider/WatermarkPlace.h"
#include <algorithm>
#include <cmath>
#include "api/StoredRecords.h"
#include "common/HostInfo.h"
#include "printticket/provider/TicketPaper.h"
#include "tabprint/TextOutline.h"

namespace {

constexpr int TEXT_DPI = 960;
constexpr double MICROMETRES_PER_DOT = 25400.0 / TEXT_DPI;
constexpr DWORD VERSION_THAT_CANNOT_MEASURE = 18;

// In dots of a 960 dpi device. Where the system can't measure, the size that was noted with the settings counts.
SIZE MeasureText(const Settings& settings) {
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

LONG GetPrintableLength(const Settings& settings, Axis eAxis) {
    const PaperExtent area = GetPrintSizeArea(settings);
    return eAxis == Axis::Across ? area.lWidth : area.lLength;
}
double GetHalfText(const Settings& settings, Axis eAxis) {
    const SIZE size = MeasureText(settings);
    return (eAxis == Axis::Across ? size.cx : size.cy) * MICROMETRES_PER_DOT / 2;
}

LONG GetOffset(const PD_WATERMARK& watermark, Axis eAxis) { return eAxis == Axis::Across ? watermark.nOriginX : watermark.nOriginY; }
void SetOffset(PD_WATERMARK& watermark, Axis eAxis, double offset) {
    const SHORT nOffset = static_cast<SHORT>(std::clamp(std::round(offset), -32768.0, 32767.0));
    (eAxis == Axis::Across ? watermark.nOriginX : watermark.nOriginY) = nOffset;
}

}   // namespace

std::optional<LONG> GetWatermarkOrigin(const Settings& settings, Axis eAxis) {
    const LONG lOffset = GetOffset(*settings.pWatermark, eAxis);
    if (settings.pWatermark->bBitmapWatermark) return lOffset;
    const LONG lLength = settings.pMain ? GetPrintableLength(settings, eAxis) : 0;
    if (lLength <= 0) return {};
    const double origin = lLength / 2 + LONGLONG{lLength} * lOffset / 100 - GetHalfText(settings, eAxis);
    return static_cast<LONG>(std::clamp(std::round(origin), -2e9, 2e9));
}

bool SetWatermarkOrigin(const Settings& settings, Axis eAxis, LONG lOrigin) {
    if (settings.pWatermark->bBitmapWatermark) {
        SetOffset(*settings.pWatermark, eAxis, lOrigin);
        return true;
    }
    const LONG lLength = settings.pMain ? GetPrintableLength(settings, eAxis) : 0;
    if (lLength <= 0) return false;
    SetOffset(*settings.pWatermark, eAxis, std::round(lOrigin - lLength / 2 + GetHalfText(settings, eAxis)) * 100 / lLength);
    return true;
}
