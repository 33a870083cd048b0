/*
 * Cuts each added bitmap into pictures of the list's size and keeps, for each picture, a colour
 * bitmap and the rectangles to be painted. Masks exist only while adding: AddAll has them drawn,
 * FindSolid turns them into rectangles, and Draw copies just these areas. The ImageList_ functions
 * find their list in one shared table, where the handle is the object's own address. The lock
 * covers that table only, so a list that was found must outlive its use.
 */
#include "platform/windows/controls/ImageList.h"
#include <algorithm>
#include <map>
#include <memory>
#include <mutex>
#include "platform/base/HostParts.h"

namespace platform {

namespace {

// A context that draws into a bitmap for as long as it lives.
class BitmapContext {
public:
    explicit BitmapContext(HBITMAP bitmap) : m_hdc(CreateCompatibleDC(nullptr)), m_previous(SelectObject(m_hdc, bitmap)) {}
    // The bitmap has to be deselected first: GDI doesn't delete a bitmap that is still selected,
    // and the callers go on to use or delete theirs.
    ~BitmapContext() {
        SelectObject(m_hdc, m_previous);
        DeleteDC(m_hdc);
    }
    BitmapContext(const BitmapContext&) = delete;
    operator HDC() const { return m_hdc; }

private:
    // Must stay declared before m_previous, because members are initialised in this order and
    // SelectObject needs the context.
    const HDC m_hdc;
    const HGDIOBJ m_previous;
};

HBITMAP CreateColorBitmap(int width, int height) {
    // The screen sets the colour format. A new memory context holds a monochrome bitmap, and one
    // compatible with it would lose the colours.
    const HDC screen = ::GetDC(nullptr);
    const HBITMAP bitmap = CreateCompatibleBitmap(screen, width, height);
    ReleaseDC(nullptr, screen);
    return bitmap;
}

// Row by row; equal rows below each other make one area.
std::vector<RECT> FindSolid(HBITMAP mask, int width, int height) {
    BITMAPINFO info = {};
    // The negative height asks for the top row first. At 32 bits a row has no padding, so y *
    // width finds its start.
    info.bmiHeader = {sizeof info.bmiHeader, width, -height, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    std::vector<DWORD> pixels(static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
    GetDIBits(BitmapContext(nullptr), mask, 0, static_cast<UINT>(height), pixels.data(), &info, DIB_RGB_COLORS);
    std::vector<RECT> areas;
    // Takes the half-open run from left to right in row y. If row 0 is solid from 2 to 5, it makes
    // {2, 0, 5, 1}; the same run in row 1 meets that bottom and extends it to {2, 0, 5, 2}.
    const auto add = [&](int left, int right, int y) {
        const auto above = std::find_if(areas.begin(), areas.end(),
                                        [&](const RECT& area) { return area.bottom == y && area.left == left && area.right == right; });
        above == areas.end() ? areas.push_back({left, y, right, y + 1}) : void(++above->bottom);
    };
    for (int y = 0; y < height; ++y) {
        const DWORD* const row = pixels.data() + static_cast<std::ptrdiff_t>(y) * width;
        // The run ends at a masked pixel or at the width, so the search can go on one further. A
        // row of 0 0 1 0 gives the runs 0 to 2 and 3 to 4.
        for (int left = 0, right = 0; left < width; left = right + 1) {
            for (right = left; right < width && (row[right] & 0xFFFFFF) == 0;) ++right;
            if (right > left) add(left, right, y);
        }
    }
    return areas;
}

struct Lists {
    std::mutex lock;
    std::map<HIMAGELIST, std::unique_ptr<ImageList>> lists;
    std::size_t left = 0;
};
Lists& AllLists() {
    static Lists& lists = *new Lists;
    return lists;
}

// The count is taken before clearing, since ListLeaks reads it when the lists themselves are gone.
void DropLists() {
    const std::lock_guard guard(AllLists().lock);
    AllLists().left = AllLists().lists.size();
    AllLists().lists.clear();
}

void ListLeaks(std::vector<std::string>& leaks) { leaks.insert(leaks.end(), AllLists().left, "image list"); }

const RegisterPart g_part({"image lists", 41, nullptr, DropLists, ListLeaks});

// The lock ends with the return. The pointer survives changes to other entries, because the map
// holds the list through a unique_ptr, but not the destruction of this list.
ImageList* Find(HIMAGELIST handle) {
    const std::lock_guard guard(AllLists().lock);
    const auto found = AllLists().lists.find(handle);
    return found == AllLists().lists.end() ? nullptr : found->second.get();
}

}   // namespace

const ImageList* FindImageList(HIMAGELIST handle) { return Find(handle); }

ImageList::~ImageList() {
    for (const Picture& picture : m_pictures) DeleteObject(picture.colors);
}

template<class MakeMask>
int ImageList::AddAll(HBITMAP bitmap, MakeMask makeMask) {
    BITMAP size = {};
    if (!GetObjectW(bitmap, sizeof size, &size) || size.bmWidth < m_width) return -1;
    const int first = static_cast<int>(m_pictures.size());
    const BitmapContext source(bitmap);
    // Only whole pictures count: a bitmap 50 wide gives three of width 16, and the last 2 pixel
    // columns are ignored.
    for (int left = 0; left + m_width <= size.bmWidth; left += m_width) {
        const HBITMAP colors = CreateColorBitmap(m_width, m_height), mask = CreateBitmap(m_width, m_height, 1, 1, nullptr);
        BitBlt(BitmapContext(colors), 0, 0, m_width, m_height, source, left, 0, SRCCOPY);
        // The temporary context ends with this statement. GetDIBits in FindSolid needs the mask to
        // be selected nowhere.
        if (m_hasMasks) makeMask(BitmapContext(mask), source, left);
        m_pictures.push_back({colors, FindSolid(mask, m_width, m_height)});
        DeleteObject(mask);
    }
    return first;
}

int ImageList::Add(HBITMAP bitmap, HBITMAP maskBitmap) {
    return AddAll(bitmap, [=, this](HDC mask, HDC, int left) {
        if (maskBitmap) BitBlt(mask, 0, 0, m_width, m_height, BitmapContext(maskBitmap), left, 0, SRCCOPY);
    });
}

int ImageList::AddMasked(HBITMAP bitmap, COLORREF maskColor) {
    return AddAll(bitmap, [=, this](HDC mask, HDC source, int left) {
        SetBkColor(source, maskColor);   // these pixels become 1
        // Copying colours to a one-bit bitmap compares each pixel with the source's background
        // colour, so the copy itself makes the mask. All other pixels become 0 and are painted.
        BitBlt(mask, 0, 0, m_width, m_height, source, left, 0, SRCCOPY);
    });
}

void ImageList::Draw(HDC hdc, int index, int x, int y) const {
    if (index < 0 || index >= static_cast<int>(m_pictures.size())) return;
    const BitmapContext colors(m_pictures[index].colors);
    // What lies outside the areas keeps the target's pixels. Drawn at 10, 20, the area {2, 0, 5,
    // 2} lands at 12, 20 and is 3 by 2.
    for (const RECT& area : m_pictures[index].solid)
        BitBlt(hdc, x + area.left, y + area.top, area.right - area.left, area.bottom - area.top, colors, area.left, area.top, SRCCOPY);
}

}   // namespace platform

using namespace platform;

HIMAGELIST ImageList_Create(int cx, int cy, UINT uFlags, int, int) {
    // AddAll steps by the width, so a width of 0 would keep its loop from ending.
    if (cx <= 0 || cy <= 0) return nullptr;
    auto list = std::make_unique<ImageList>(cx, cy, (uFlags & ILC_MASK) != 0);
    const auto handle = reinterpret_cast<HIMAGELIST>(list.get());
    const std::lock_guard guard(AllLists().lock);
    AllLists().lists.emplace(handle, std::move(list));
    return handle;
}

int ImageList_Add(HIMAGELIST hImages, HBITMAP hBitmap, HBITMAP hMask) {
    ImageList* const list = Find(hImages);
    return list ? list->Add(hBitmap, hMask) : -1;
}

int ImageList_AddMasked(HIMAGELIST hImages, HBITMAP hBitmap, COLORREF crMask) {
    ImageList* const list = Find(hImages);
    return list ? list->AddMasked(hBitmap, crMask) : -1;
}

BOOL ImageList_Destroy(HIMAGELIST hImages) {
    std::unique_ptr<ImageList> list;   // goes after the lock
    const std::lock_guard guard(AllLists().lock);
    const auto found = AllLists().lists.find(hImages);
    if (found == AllLists().lists.end()) return FALSE;
    // Taken out of the map before the erase, so that the bitmaps are deleted on return, when the
    // guard has already let go.
    list = std::move(found->second);
    AllLists().lists.erase(found);
    return TRUE;
}
