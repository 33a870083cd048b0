#include "featureset/PageTransform.h"
#include <cmath>
#include <utility>
#include "tabprint/TabPlace.h"

namespace {
constexpr DWORD SCALE_AND_MOVE = 1, MOVE = 2, QUARTER_TURN = 4;
}

bool PageTransform::IsTurned() const { return m_transform.dwFlags & QUARTER_TURN; }

LONG PageTransform::TurnAngle(LONG lAngle) const {   // only what stood upright turns by the paper's orientation
    return lAngle == 0 && m_nOrientation == DMORIENT_PORTRAIT ? -90 : 90;
}

POINT PageTransform::Transform(const POINT& point) const {
    double x = point.x, y = point.y;
    if (IsTurned()) {
        std::swap(x, y);
        (m_nOrientation == DMORIENT_LANDSCAPE ? y : x) *= -1;
    }
    if (m_transform.dwFlags & SCALE_AND_MOVE) {
        x = std::round(x * m_transform.fScale);
        y = std::round(y * m_transform.fScale);
    }
    if (m_transform.dwFlags & (SCALE_AND_MOVE | MOVE)) {
        x += m_transform.xOffset;
        y += m_transform.yOffset;
    }
    return {ToDot(x), ToDot(y)};
}

PlugInTextRecord PageTransform::Transform(const PlugInTextRecord& text) const {
    PlugInTextRecord result = text;
    const POINT place = Transform(POINT{text.x, text.y});
    result.x = place.x;
    result.y = place.y;
    result.dPoints = text.dPoints * m_transform.fScale;
    if (IsTurned()) result.lAngle = TurnAngle(text.lAngle);
    return result;
}

PlugInBitmapRecord PageTransform::Transform(const PlugInBitmapRecord& bitmap) const {
    PlugInBitmapRecord result = bitmap;
    const POINT place = Transform(POINT{bitmap.x, bitmap.y});
    result.x = place.x;
    result.y = place.y;
    const LONG cx = ToDot(double{m_transform.fScale} * bitmap.cx), cy = ToDot(double{m_transform.fScale} * bitmap.cy);
    result.cx = IsTurned() ? cy : cx;
    result.cy = IsTurned() ? cx : cy;
    if (IsTurned()) result.lAngle = TurnAngle(bitmap.lAngle);
    return result;
}
