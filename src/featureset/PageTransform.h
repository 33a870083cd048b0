// From a plug-in's coordinates to those of the device.
#pragma once
#include "api/ApiRender.h"
#include "api/ModuleRecords.h"

// Hands out changed copies of points and plug-in records: the arguments stay as they were, and the
// transform and orientation are copied at construction and stay const, so calls can come in any
// order.
class PageTransform {
public:
    PageTransform(const RENDER_TRANSFORM& transform, SHORT nOrientation) : m_transform(transform), m_nOrientation(nOrientation) {}

    POINT Transform(const POINT& point) const;
    PlugInTextRecord Transform(const PlugInTextRecord& text) const;
    PlugInBitmapRecord Transform(const PlugInBitmapRecord& bitmap) const;

private:
    bool IsTurned() const;
    LONG TurnAngle(LONG lAngle) const;

    const RENDER_TRANSFORM m_transform;
    const SHORT m_nOrientation;
};
