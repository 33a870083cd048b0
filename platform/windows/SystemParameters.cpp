// What the desktop's settings say about the look of windows.
#include <iterator>
#include "platform/graphics.h"
#include "platform/host.h"
#include "platform/windows.h"

namespace {

constexpr int MENU_POINTS = 9, POINTS_PER_INCH = 72, NORMAL_WEIGHT = 400;

LOGFONTW GetDesktopFont() {
    LOGFONTW font = {};
    // A negative height asks for the size of the characters without the leading above them. At 96
    // dpi, MulDiv(9, 96, 72) gives 12 and the height is -12.
    font.lfHeight = -MulDiv(MENU_POINTS, host::Settings().dpi, POINTS_PER_INCH);
    font.lfWeight = NORMAL_WEIGHT;
    font.lfCharSet = DEFAULT_CHARSET;
    StringCchCopyW(font.lfFaceName, std::size(font.lfFaceName), u"Segoe UI");
    return font;
}

}   // namespace

BOOL SystemParametersInfoW(UINT uAction, UINT, void* pParam, UINT) {
    auto* const metrics = static_cast<NONCLIENTMETRICSW*>(pParam);
    // The order matters: a null pParam ends the test before cbSize is read. The caller has to fill
    // in cbSize beforehand, and a different size fails.
    const bool isKnown = uAction == SPI_GETNONCLIENTMETRICS && metrics && metrics->cbSize == sizeof *metrics;
    if (!isKnown) return SetLastError(ERROR_INVALID_PARAMETER), FALSE;
    *metrics = {};
    // Clearing the structure wiped cbSize as well.
    metrics->cbSize = sizeof *metrics;
    metrics->lfMenuFont = metrics->lfStatusFont = metrics->lfMessageFont = metrics->lfCaptionFont = metrics->lfSmCaptionFont =
        GetDesktopFont();
    return TRUE;
}
