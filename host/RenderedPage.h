// A page of the renderer for drawings of the driver: it keeps them for whoever wants to see or to check them.
#pragma once
#include <array>
#include <cstring>
#include <vector>
#include "api/ApiObject.h"
#include "api/ApiRender.h"

// A fill as it was when it was drawn. Everything is copied out of the record by value, so an entry
// stays good after the path, clip and brush it came from are destroyed.
struct FilledPath {
    std::vector<std::vector<POINT>> figures;
    RECT clip;
    COLORREF color;
    std::array<DWORD, 8> pattern;   // its rows; all zero for a solid colour
    bool inRaster;                  // for the page's raster, else for its language
};
struct PlacedBitmap {
    LONG x, y, cx, cy;
    RECT clip;
    bool inRaster;
};

// Whoever draws asks the Create methods for a path, a clip and a brush, fills them in and hands
// them back inside a record, either to m_device or to m_target. Both pass the record to Keep,
// which appends to m_paths or m_bitmaps, so the lists hold the drawings in the order they came.
// The objects go to the caller: the page keeps no pointer to them, and they end through
// ScalarDeletingDestructor.
class RenderedPage : public CApiFeatureSetOwner {
public:
    explicit RenderedPage(CApiPrinterData& printer) : m_printer(printer) {}

    const std::vector<FilledPath>& GetPaths() const { return m_paths; }
    const std::vector<PlacedBitmap>& GetBitmaps() const { return m_bitmaps; }
    bool IsComplete() const { return m_device.ended; }
    CApiRenderDevice* GetDevice() override { return &m_device; }
    void SetTabOutlines(std::vector<BYTE> data) { m_tabOutlines = std::move(data); }   // as they came by escape

private:
    // Adds to an interface what the objects made by the Create methods share: the deletion that
    // their user asks for by a virtual call.
    template<class Interface>
    struct Part : Interface {
        virtual ~Part() = default;
        void* ScalarDeletingDestructor(unsigned flags) override { return DestroyApiObject(this, flags); }
    };
    struct Path : Part<CApiRenderPath> {
        // The data is a row of figures, each with two DWORDs in front of its points, and size
        // counts bytes. A figure of 4 points takes 8 + 4 * 8 = 40 bytes, so a size of 80 can hold
        // two of them. A second call adds its figures to those already there.
        void SetPathData(DWORD size, DWORD, DWORD, const void* data, DWORD) override {
            const BYTE* next = static_cast<const BYTE*>(data);
            for (const BYTE* const end = next + size; next < end;) {
                DWORD head[2];   // flags and the number of points
                std::memcpy(head, next, sizeof head);
                std::vector<POINT>& figure = figures.emplace_back(head[1]);
                std::memcpy(figure.data(), next + sizeof head, figure.size() * sizeof(POINT));
                next += sizeof head + figure.size() * sizeof(POINT);
            }
        }
        std::vector<std::vector<POINT>> figures;
    };
    struct Clip : Part<CApiRenderClip> {
        void SetClipRect(const RECT* given, DWORD, DWORD) override { rect = *given; }
        RECT rect = {};
    };
    struct Brush : Part<CApiRenderBrush> {
        // Gives the address of the array itself: the caller writes into it, and Keep later takes
        // the second number as the colour.
        DWORD* GetColourData() override { return styleAndColor; }
        void SetBrushContext(CApiRenderBitmap*) override {}
        DWORD* GetPatternColour() override { return nullptr; }
        // Also written in place. Rows that nobody writes stay zero, which makes the fill a solid
        // one.
        DWORD* GetPatternRows() override { return pattern.data(); }
        void SetPattern(DWORD, DWORD, DWORD, DWORD, DWORD) override {}
        void ResetBrush(DWORD) override {}
        DWORD styleAndColor[2] = {};
        std::array<DWORD, 8> pattern = {};
    };
    struct Device : CApiRenderDevice {
        explicit Device(RenderedPage& drawnPage) : page(drawnPage) {}
        void BeginPage(DWORD, DWORD) override {}
        void EndPage(DWORD, DWORD) override {}
        void DrawBitmapRecord(DWORD, const RENDER_BITMAP_RECORD* record, DWORD) override { page.Keep(*record, false); }
        void DrawPageRecord(DWORD, const RENDER_PAGE_RECORD*) override {}
        void DrawRecord(DWORD, const RENDER_DRAW_RECORD* record) override { page.Keep(*record, false); }
        BYTE GetDeviceByte() override { return 0; }
        BYTE IsDrawingEnabled() override { return !ended; }
        void EndDrawing() override { ended = true; }
        RenderedPage& page;
        bool ended = false;
    };
    // Takes the same records as Device, but marks them as meant for the raster.
    struct Target : CApiRenderTarget {
        explicit Target(RenderedPage& drawnPage) : page(drawnPage) {}
        void DrawBitmapRecord(const RENDER_BITMAP_RECORD* record, DWORD) override { page.Keep(*record, true); }
        void DrawRecord(const RENDER_DRAW_RECORD* record) override { page.Keep(*record, true); }
        RenderedPage& page;
    };

    // The casts check nothing. They hold because the record's path, clip and brush were made by
    // this class's own Create methods, and all three have to be there.
    void Keep(const RENDER_DRAW_RECORD& record, bool inRaster) {
        const Path* const path = static_cast<Path*>(record.pPath);
        const Clip* const clip = static_cast<Clip*>(record.pClip);
        const Brush* const brush = static_cast<Brush*>(record.pBrush);
        m_paths.push_back({path->figures, clip->rect, brush->styleAndColor[1], brush->pattern, inRaster});
    }
    // Place, size and clip are kept, but none of the picture's pixels.
    void Keep(const RENDER_BITMAP_RECORD& record, bool inRaster) {
        m_bitmaps.push_back({record.x, record.y, record.cx, record.cy, static_cast<Clip*>(record.pClip)->rect, inRaster});
    }

    DWORD WriteRaw(const void*, DWORD) override { return FALSE; }
    const DWORD* GetDeviceRecord() override { return nullptr; }
    const WCHAR* GetOwnerText() override { return u""; }
    const RENDER_TRANSFORM* GetTransform() override { return nullptr; }
    CApiRenderTarget* GetDrawTarget() override { return &m_target; }
    CApiPrinterData* GetPrinterData() override { return &m_printer; }
    ULONGLONG GetPageValue() override { return 0; }
    CApiRenderBitmap* GetDrawContext() override { return nullptr; }
    CApiRenderBitmap* CreateBitmap(void*) override { return nullptr; }
    CApiRenderBrush* CreateBrush(void*) override { return new Brush; }
    CApiRenderPath* CreatePath(void*) override { return new Path; }
    CApiRenderClip* CreateClip(void*) override { return new Clip; }
    void DevModeChanged() override {}
    // Can be asked twice: with a null buffer it just tells the size, with a buffer it copies the
    // bytes too. Before SetTabOutlines has been called the answer is 0.
    DWORD GetStoredData(DWORD, void* buffer) override {
        if (buffer) std::memcpy(buffer, m_tabOutlines.data(), m_tabOutlines.size());
        return static_cast<DWORD>(m_tabOutlines.size());
    }

    CApiPrinterData& m_printer;
    std::vector<FilledPath> m_paths;
    std::vector<BYTE> m_tabOutlines;
    std::vector<PlacedBitmap> m_bitmaps;
    // This and m_target refer back to the page for as long as they live, so the page has to stay
    // at its address while somebody draws on it.
    Device m_device{*this};
    Target m_target{*this};
};
