// A page of the renderer for drawings of the driver: it keeps them for whoever wants to see or to check them.
#pragma once
#include <cstring>
#include <vector>
#include "api/ApiObject.h"
#include "api/ApiRender.h"

struct FilledPath {
    std::vector<std::vector<POINT>> figures;
    RECT clip;
    COLORREF color;
};

class RenderedPage : public CApiFeatureSetOwner {
public:
    explicit RenderedPage(CApiPrinterData& printer) : m_printer(printer) {}

    const std::vector<FilledPath>& GetPaths() const { return m_paths; }
    bool IsComplete() const { return m_device.ended; }
    CApiRenderDevice* GetDevice() override { return &m_device; }
    void SetTabOutlines(std::vector<BYTE> data) { m_tabOutlines = std::move(data); }   // as they came by escape

private:
    template<class Interface>
    struct Part : Interface {
        virtual ~Part() = default;
        void* ScalarDeletingDestructor(unsigned flags) override { return DestroyApiObject(this, flags); }
    };
    struct Path : Part<CApiRenderPath> {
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
        DWORD* GetColourData() override { return styleAndColor; }
        void SetBrushContext(CApiRenderBitmap*) override {}
        DWORD* GetPatternColour() override { return nullptr; }
        DWORD* GetPatternRows() override { return nullptr; }
        void SetPattern(DWORD, DWORD, DWORD, DWORD, DWORD) override {}
        void ResetBrush(DWORD) override {}
        DWORD styleAndColor[2] = {};
    };
    struct Device : CApiRenderDevice {
        explicit Device(std::vector<FilledPath>& allPaths) : paths(allPaths) {}
        void BeginPage(DWORD, DWORD) override {}
        void EndPage(DWORD, DWORD) override {}
        void DrawBitmapRecord(DWORD, const RENDER_BITMAP_RECORD*, DWORD) override {}
        void DrawPageRecord(DWORD, const RENDER_PAGE_RECORD*) override {}
        void DrawRecord(DWORD, const RENDER_DRAW_RECORD* record) override {
            CApiRenderPath* const path = record->pPath;
            CApiRenderClip* const clip = record->pClip;
            CApiRenderBrush* const brush = record->pBrush;
            paths.push_back({static_cast<Path*>(path)->figures, static_cast<Clip*>(clip)->rect, brush->GetColourData()[1]});
        }
        BYTE GetDeviceByte() override { return 0; }
        BYTE IsDrawingEnabled() override { return !ended; }
        void EndDrawing() override { ended = true; }
        std::vector<FilledPath>& paths;
        bool ended = false;
    };

    DWORD WriteRaw(const void*, DWORD) override { return FALSE; }
    const DWORD* GetDeviceRecord() override { return nullptr; }
    const WCHAR* GetOwnerText() override { return u""; }
    const RENDER_TRANSFORM* GetTransform() override { return nullptr; }
    CApiRenderTarget* GetDrawTarget() override { return nullptr; }
    CApiPrinterData* GetPrinterData() override { return &m_printer; }
    ULONGLONG GetPageValue() override { return 0; }
    CApiRenderBitmap* GetDrawContext() override { return nullptr; }
    CApiRenderBitmap* CreateBitmap(void*) override { return nullptr; }
    CApiRenderBrush* CreateBrush(void*) override { return new Brush; }
    CApiRenderPath* CreatePath(void*) override { return new Path; }
    CApiRenderClip* CreateClip(void*) override { return new Clip; }
    void DevModeChanged() override {}
    DWORD GetStoredData(DWORD, void* buffer) override {
        if (buffer) std::memcpy(buffer, m_tabOutlines.data(), m_tabOutlines.size());
        return static_cast<DWORD>(m_tabOutlines.size());
    }

    CApiPrinterData& m_printer;
    std::vector<FilledPath> m_paths;
    std::vector<BYTE> m_tabOutlines;
    Device m_device{m_paths};
};
