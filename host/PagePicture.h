// A printed page as people see it: white paper, and on it what was filled in.
#pragma once
#include <memory>
#include <string>
#include <vector>
#include "platform/base.h"

struct _cairo_surface;
struct _cairo;

class PagePicture {
public:
    using Figures = std::vector<std::vector<POINT>>;
    // How figures reach the page: grown, turned clockwise by degrees, then moved.
    struct Place {
        double x = 0, y = 0, scale = 1, angle = 0;
    };

    enum class Inks { COLOUR, BLACK };

    PagePicture(SIZE paper, LONG dotsPerInch, Inks inks);   // in the printer's dots, as all that follows

    void Fill(const Figures& figures, COLORREF color, const Place& place);
    void FillWithin(const Figures& figures, COLORREF color, const Place& place, const RECT& clip);   // moved, too, and drawn as a thin line
    void Save(const std::string& pngFile) const;                                                     // throws when it can't

private:
    struct Deleter {
        void operator()(_cairo_surface* surface) const;
        void operator()(_cairo* cairo) const;
    };
    const std::unique_ptr<_cairo_surface, Deleter> m_surface;
    const std::unique_ptr<_cairo, Deleter> m_cairo;
    const Inks m_inks;
};
