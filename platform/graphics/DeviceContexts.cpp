/*
 * Keeps the table of living device contexts and implements the calls that make, end and query
 * them. Each maker puts a new DeviceContext into the table and returns its handle; other calls
 * turn that handle back into a shared pointer through FindContext. ReleaseDC and DeleteDC both end
 * in Contexts::End, which accepts just the kind of context that belongs to the call. Contexts
 * still in the table when leaks are collected are reported under the name of their maker.
 */
#include <cstring>
#include <mutex>
#include <unordered_map>
#include "platform/base/HostParts.h"
#include "platform/graphics/DeviceContext.h"
#include "platform/spooler.h"
#include "platform/windows/Desktop.h"

using platform::DeviceContext;

namespace {

class Contexts {
public:
    HDC Add(std::shared_ptr<DeviceContext> context) {
        // The handle is the object's address, unique while the context is in the table. It must be
        // read before the pointer is moved away.
        const HDC hdc = reinterpret_cast<HDC>(context.get());
        const std::lock_guard guard(m_lock);
        m_contexts.emplace(hdc, std::move(context));
        return hdc;
    }
    // The caller shares ownership, so a context ended by another thread stays valid until the call
    // is done. The lock guards the table, not the fields of a context.
    std::shared_ptr<DeviceContext> Find(HDC hdc) {
        const std::lock_guard guard(m_lock);
        const auto entry = m_contexts.find(hdc);
        return entry != m_contexts.end() ? entry->second : nullptr;
    }
    bool End(HDC hdc, bool isBorrowed) {
        const std::lock_guard guard(m_lock);
        const auto entry = m_contexts.find(hdc);
        // A context of the wrong kind stays in the table, so the right call can still end it.
        if (entry == m_contexts.end() || entry->second->isBorrowed != isBorrowed) return SetLastError(ERROR_INVALID_HANDLE), false;
        m_contexts.erase(entry);
        return true;
    }
    void ReportAndEndAll(std::vector<std::string>& leaks) {
        const std::lock_guard guard(m_lock);
        for (const auto& [hdc, context] : m_contexts) leaks.push_back(std::string(context->maker) + ": a device context");
        m_contexts.clear();
    }

private:
    std::mutex m_lock;
    std::unordered_map<HDC, std::shared_ptr<DeviceContext>> m_contexts;
};

Contexts& AllContexts() {
    // Never destroyed, so the table can still be used while other static objects are torn down.
    static Contexts& contexts = *new Contexts;
    return contexts;
}

const platform::RegisterPart g_part({"device contexts", 40, nullptr, nullptr, [](auto& leaks) { AllContexts().ReportAndEndAll(leaks); }});

HDC MakeContext(const char* maker, bool isBorrowed, HWND window = nullptr, bool isMemory = false) {
    return AllContexts().Add(std::make_shared<DeviceContext>(maker, isBorrowed, window, isMemory));
}

bool IsPrinter(const WCHAR* szName) {
    HANDLE printer = nullptr;
    return szName && OpenPrinterW(const_cast<WCHAR*>(szName), &printer, nullptr) && ClosePrinter(printer);
}

HDC MakePrinterContext(const DEVMODEW* pDevMode) {
    const auto context = std::make_shared<DeviceContext>("CreateDCW", false);
    // Copied before Add, so the context is complete once its handle can be found. The caller may
    // free its DEVMODE afterwards.
    if (pDevMode) context->deviceMode.Copy(*pDevMode);
    return AllContexts().Add(context);
}

}   // namespace

std::shared_ptr<DeviceContext> platform::FindContext(HDC hdc) {
    std::shared_ptr<DeviceContext> context = AllContexts().Find(hdc);
    if (!context) SetLastError(ERROR_INVALID_HANDLE);
    return context;
}

HDC GetDC(HWND hwnd) {
    if (platform::FailsAsPlanned("GetDC")) return nullptr;
    // Has neither a window nor isMemory, so a Canvas on it falls back to the selected bitmap.
    if (!hwnd || hwnd == GetDesktopWindow()) return MakeContext("GetDC", true);
    if (!platform::SurfaceOf(hwnd)) return SetLastError(platform::ERROR_INVALID_WINDOW_HANDLE), nullptr;
    return MakeContext("GetDC", true, hwnd);
}

// The window isn't compared; the handle alone decides.
int ReleaseDC(HWND, HDC hdc) { return AllContexts().End(hdc, true); }

HDC CreateCompatibleDC(HDC hdc) {
    // Null is allowed, but a handle that is given must exist. Nothing is copied from it: the new
    // context starts with the defaults.
    if (platform::FailsAsPlanned("CreateCompatibleDC") || (hdc && !platform::FindContext(hdc))) return nullptr;
    return MakeContext("CreateCompatibleDC", false, nullptr, true);
}

HDC CreateDCW(const WCHAR* szDriver, const WCHAR* szDevice, const WCHAR*, const DEVMODEW* pDevMode) {
    if (platform::FailsAsPlanned("CreateDCW")) return nullptr;
    if (szDriver && _wcsicmp(szDriver, u"DISPLAY") == 0) return MakeContext("CreateDCW", false);
    if (!szDriver || _wcsicmp(szDriver, u"WINSPOOL") != 0) return SetLastError(ERROR_INVALID_PARAMETER), nullptr;
    return IsPrinter(szDevice) ? MakePrinterContext(pDevMode) : nullptr;
}

BOOL DeleteDC(HDC hdc) { return AllContexts().End(hdc, false); }

int GetDeviceCaps(HDC hdc, int nIndex) {
    const auto context = platform::FindContext(hdc);
    if (!context || (nIndex != LOGPIXELSX && nIndex != LOGPIXELSY)) return 0;
    const DEVMODEW* mode = context->deviceMode.Get();
    const int across = mode && (mode->dmFields & DM_PRINTQUALITY) ? mode->dmPrintQuality : 0;   // below 0: a quality, not a number
    // Without a vertical value the horizontal one holds for both: a dmPrintQuality of 600 alone
    // gives 600 twice, while one of -4 leads to the dpi setting below.
    const int down = mode && (mode->dmFields & DM_YRESOLUTION) ? mode->dmYResolution : across;
    const int resolution = nIndex == LOGPIXELSX ? across : down;
    return resolution > 0 ? resolution : host::Settings().dpi;
}

int ExcludeClipRect(HDC hdc, int left, int top, int right, int bottom) {
    const auto context = platform::FindContext(hdc);
    if (!context) return 0;
    constexpr cairo_rectangle_int_t EVERYTHING = {-32768, -32768, 65536, 65536};
    // A null clip means everything, but subtracting needs a real region. From here on, points
    // outside this square are clipped, too.
    if (!context->clip) context->clip.reset(cairo_region_create_rectangle(&EVERYTHING));
    const cairo_rectangle_int_t rect = {left, top, std::max(right - left, 0), std::max(bottom - top, 0)};
    cairo_region_subtract_rectangle(context->clip.get(), &rect);
    constexpr int NULLREGION = 1, COMPLEXREGION = 3;
    // Whatever is left counts as complex, even a single rectangle.
    return cairo_region_is_empty(context->clip.get()) ? NULLREGION : COMPLEXREGION;
}
