// A picture that a device context can draw on. Not for the driver.
#pragma once
#include <span>
#include "platform/graphics/GdiObject.h"
#include "platform/graphics/PixelFormat.h"

namespace platform {

class Bitmap : public GdiObject {
public:
    enum class Kind { Device, Program };   // Program: its maker reads and writes the pixels, too

    Bitmap(const PixelFormat& format, Kind kind) : m_format(format), m_kind(kind), m_pixels(format.GetSize()) {}
    const char* GetName() const override { return "a bitmap"; }
    int GetInfo(void* buffer, int size) const override;
    bool IsShareable() const override { return false; }

    const PixelFormat& GetFormat() const { return m_format; }
    bool IsMonochrome() const { return m_format.bits == 1 && m_kind == Kind::Device; }
    std::span<BYTE> GetPixels() { return m_pixels; }

private:
    const PixelFormat m_format;
    const Kind m_kind;
    std::vector<BYTE> m_pixels;
};

}   // namespace platform
