// The printer's renderer, which the host plays.
#include <cstring>
#include <mutex>
#include <utility>
#include "platform/base/HostParts.h"
#include "platform/graphics/DeviceContext.h"

namespace {

using Render = std::function<int(HDC, int, std::span<const BYTE>, std::span<BYTE>)>;

struct Renderer {
    std::mutex lock;
    Render render;
    std::vector<host::Escape> records;
};

// The renderer is allocated once and never destroyed, so code that runs while other static objects
// are torn down still finds a live mutex.
Renderer& TheRenderer() {
    static Renderer& renderer = *new Renderer;
    return renderer;
}

void ForgetRenderer() {
    const std::lock_guard guard(TheRenderer().lock);
    TheRenderer().render = nullptr;
    TheRenderer().records.clear();
}

const platform::RegisterPart g_part({"renderer", 40, nullptr, ForgetRenderer, nullptr});

// Hands out a copy, so that the function can run after the lock is released.
Render GetRender() {
    const std::lock_guard guard(TheRenderer().lock);
    return TheRenderer().render;
}

}   // namespace

void host::SetRenderer(Render renderer) {
    const std::lock_guard guard(TheRenderer().lock);
    TheRenderer().render = std::move(renderer);
}

std::vector<host::Escape> host::TakeEscapes() {
    const std::lock_guard guard(TheRenderer().lock);
    // The list is left empty, so each record is handed out once.
    return std::exchange(TheRenderer().records, {});
}

int ExtEscape(HDC hdc, int nEscape, int cbIn, const void* pIn, int cbOut, void* pOut) {
    const Render render = GetRender();   // it may draw, ask for records, and take its time
    if (!platform::FindContext(hdc) || !render || cbIn < 0 || cbOut < 0) return 0;
    // A null pointer gives an empty span whatever size came with it, so the renderer never sees a
    // length without memory.
    const std::span in(static_cast<const BYTE*>(pIn), pIn ? cbIn : 0);
    const std::span out(static_cast<BYTE*>(pOut), pOut ? cbOut : 0);
    const int result = render(hdc, nEscape, in, out);
    // TakeEscapes and SetRenderer lock the same mutex, which isn't recursive, so holding it during
    // render would block a renderer that calls them.
    const std::lock_guard guard(TheRenderer().lock);
    // Both buffers are copied, as the caller may reuse them. The output is kept in its full cbOut
    // bytes, whatever the result says.
    TheRenderer().records.push_back({hdc, nEscape, {in.begin(), in.end()}, {out.begin(), out.end()}, result});
    return result;
}

HDC ResetDCW(HDC hdc, const DEVMODEW* pDevMode) {
    const auto context = platform::FindContext(hdc);
    if (!context || !pDevMode) return nullptr;
    context->deviceMode.Copy(*pDevMode);
    context->isReset = true;
    return hdc;
}

const DEVMODEW* host::ResetMode(HDC hdc) {
    const auto context = platform::FindContext(hdc);
    // Null until ResetDCW has succeeded for this context.
    return context && context->isReset ? context->deviceMode.Get() : nullptr;
}
