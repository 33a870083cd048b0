// Pictures of one size for the rows of lists and trees, each with a mask of what isn't painted.
#pragma once
#include <vector>
#include "platform/controls.h"
#include "platform/graphics.h"

namespace platform {

class ImageList {
public:
    ImageList(int width, int height, bool hasMasks) : m_width(width), m_height(height), m_hasMasks(hasMasks) {}
    ~ImageList();
    ImageList(const ImageList&) = delete;

    // A wider bitmap holds several pictures side by side. The first one's index, -1: none fits.
    int Add(HBITMAP bitmap, HBITMAP mask);
    int AddMasked(HBITMAP bitmap, COLORREF maskColor);

    int GetWidth() const { return m_width; }
    int GetHeight() const { return m_height; }
    void Draw(HDC hdc, int index, int x, int y) const;   // an unknown index draws nothing

private:
    struct Picture {
        HBITMAP colors;
        std::vector<RECT> solid;   // what is painted: all that the mask leaves
    };
    template<class MakeMask>
    int AddAll(HBITMAP bitmap, MakeMask makeMask);

    const int m_width, m_height;
    const bool m_hasMasks;
    std::vector<Picture> m_pictures;
};

const ImageList* FindImageList(HIMAGELIST handle);   // null: there is no such list

}   // namespace platform
