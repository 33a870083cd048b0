#include "printticket/provider/WatermarkPlace.h"
#include <algorithm>
#include <cmath>
#include <memory>
#include "api/ModelIds.h"
#include "api/StoredRecords.h"
#include "common/HostInfo.h"
#include "platform/graphics.h"
#include "printticket/provider/TicketPaper.h"

namespace {

constexpr int TEXT_DPI = 960;
constexpr double MICROMETRES_PER_DOT = 25400.0 / TEXT_DPI;
constexpr DWORD VERSION_THAT_CANNOT_MEASURE = 18;

struct ContextDeleter {
    void operator()(HDC hdc) const { DeleteDC(hdc); }
};
struct FontDeleter {
    void operator()(HFONT hFont) const { DeleteObject(hFont); }
};
using DeviceContext = std::unique_ptr<std::remove_pointer_t<HDC>, ContextDeleter>;
using Font = std::unique_ptr<std::remove_pointer_t<HFONT>, FontDeleter>;

DeviceContext CreateScreenContext() {
    const DeviceContext screen(CreateDCW(u"DISPLAY", nullptr, nullptr, nullptr));
    return DeviceContext(screen ? CreateCompatibleDC(screen.get()) : nullptr);
}

Font CreateWatermarkFont(const PD_WATERMARK& watermark) {
    constexpr BYTE TRUETYPE_ONLY = 7, CLEARTYPE = 5;
    LOGFONTA font = {};
    font.lfHeight = -MulDiv(watermark.nFontSize, TEXT_DPI, 72);
    font.lfWeight = IsOneOf(watermark.nFontStyle, FONTSTYLE_BOLD, FONTSTYLE_BOLD_ITALIC) ? 700 : 400;
    font.lfItalic = IsOneOf(watermark.nFontStyle, FONTSTYLE_ITALIC, FONTSTYLE_BOLD_ITALIC);
    font.lfCharSet = DEFAULT_CHARSET;
    font.lfOutPrecision = TRUETYPE_ONLY;
    font.lfQuality = CLEARTYPE;
    const std::string_view face = FieldText(watermark.szFontName);
    std::copy_n(face.data(), std::min(face.size(), std::size(font.lfFaceName) - 1), font.lfFaceName);
    return Font(CreateFontIndirectA(&font));
}

// In dots of a 960 dpi device. Where the system can't measure, the size that was noted with the settings counts.
SIZE MeasureText(const Settings& settings) {
    SIZE size = {static_cast<LONG>(settings.pMain->dwWatermarkWidth), static_cast<LONG>(settings.pMain->dwWatermarkHeight)};
    const DeviceContext context = CreateScreenContext();
    if (!context || GetWindowsVersionId() == VERSION_THAT_CANNOT_MEASURE) return size;
    const std::u16string text = StoredText<WCHAR>(&settings.pWatermark->wszText, std::size(settings.pWatermark->wszText));
    const Font font = CreateWatermarkFont(*settings.pWatermark);
    const HGDIOBJ hFormer = font ? SelectObject(context.get(), font.get()) : nullptr;
    GetTextExtentPoint32W(context.get(), text.c_str(), static_cast<int>(text.size()), &size);
    if (hFormer) SelectObject(context.get(), hFormer);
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
