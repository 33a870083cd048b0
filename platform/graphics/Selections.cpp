// Which fonts, pens, brushes and bitmaps the contexts draw with.
#include "platform/graphics/DeviceContext.h"

namespace platform {

namespace {

// Stock objects are registered as created ones are, but with null where those give the name of the
// creating function.
template<class Object>
std::shared_ptr<Object> MakeStock(std::shared_ptr<Object> object) {
    AddGdiObject(object, nullptr);
    return object;
}

// Null for an object of another type, which lets SelectObject try one kind after the other.
template<class Object>
HGDIOBJ SelectAs(Selection<Object>& selection, const std::shared_ptr<GdiObject>& object) {
    auto typed = std::dynamic_pointer_cast<Object>(object);
    return typed ? selection.Replace(std::move(typed)) : nullptr;
}

// One of these stands in every context that has no picture yet. What is drawn on it is lost.
class NoBitmap : public Bitmap {
public:
    NoBitmap() : Bitmap({1, 1, 1, true, {0, WHITE_PIXEL}}, Kind::Device) {}
    // Lets it pass SelectObject's check while it stands in several contexts at once.
    bool IsShareable() const override { return true; }
};

// Made at the first call and deliberately not destroyed: the reference is to a shared_ptr on the
// heap, so the brush is still there while other static objects are taken down at exit. The stock
// objects below are held the same way.
std::shared_ptr<Brush> NullBrush() {
    static const auto& brush = *new auto(MakeStock(std::make_shared<Brush>(0, false)));
    return brush;
}

}   // namespace

std::shared_ptr<Font> DeviceContext::StockFont() {
    static const auto& font = *new auto(MakeStock(std::make_shared<Font>(LOGFONTW{})));
    return font;
}
std::shared_ptr<Pen> DeviceContext::StockPen() {
    static const auto& pen = *new auto(MakeStock(std::make_shared<Pen>(1, 0)));
    return pen;
}
std::shared_ptr<Brush> DeviceContext::StockBrush() {
    static const auto& brush = *new auto(MakeStock(std::make_shared<Brush>(RGB(255, 255, 255))));
    return brush;
}
std::shared_ptr<Bitmap> DeviceContext::StockBitmap() {
    static const auto& bitmap = *new std::shared_ptr<Bitmap>(MakeStock(std::make_shared<NoBitmap>()));
    return bitmap;
}

}   // namespace platform

HGDIOBJ GetStockObject(int nObject) { return nObject == NULL_BRUSH ? platform::NullBrush()->GetHandle() : nullptr; }

HGDIOBJ SelectObject(HDC hdc, HGDIOBJ hObject) {
    const auto context = platform::FindContext(hdc);
    const auto object = platform::FindGdiObject(hObject);
    if (!context || !object) return SetLastError(ERROR_INVALID_HANDLE), nullptr;
    // An object in use can't be selected again unless it is shareable. The exception is the bitmap
    // that this context already has, so selecting it once more isn't refused here.
    if (object->IsSelected() && !object->IsShareable() && hObject != context->bitmap->GetHandle()) return nullptr;
    if (const HGDIOBJ font = platform::SelectAs(context->font, object)) return font;
    if (const HGDIOBJ pen = platform::SelectAs(context->pen, object)) return pen;
    if (const HGDIOBJ brush = platform::SelectAs(context->brush, object)) return brush;
    // Only memory contexts take another bitmap; elsewhere the selection fails.
    return context->isMemory ? platform::SelectAs(context->bitmap, object) : nullptr;
}
