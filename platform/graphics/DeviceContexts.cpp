#include <algorithm>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <utility>
#include "platform/base/HostParts.h"
#include "platform/graphics.h"
#include "platform/graphics/LogicalFonts.h"
#include "platform/host.h"
#include "platform/windows/Desktop.h"

struct HDC__ {
    const char* maker;   // the call that made it
    bool borrowed;       // goes back through ReleaseDC, not DeleteDC
    HGDIOBJ font = platform::SystemFont();
};

namespace {

class Contexts {
public:
    HDC Make(const char* maker, bool borrowed) {
        auto context = std::make_unique<HDC__>(HDC__{.maker = maker, .borrowed = borrowed});
        const HDC hdc = context.get();
        const std::lock_guard guard(m_lock);
        m_contexts.emplace(hdc, std::move(context));
        return hdc;
    }

    bool Has(HDC hdc) {
        const std::lock_guard guard(m_lock);
        return m_contexts.contains(hdc);
    }

    HGDIOBJ GetFont(HDC hdc) {
        const std::lock_guard guard(m_lock);
        return m_contexts.contains(hdc) ? hdc->font : nullptr;
    }
    HGDIOBJ SetFont(HDC hdc, HGDIOBJ font) {
        const std::lock_guard guard(m_lock);
        return m_contexts.contains(hdc) ? std::exchange(hdc->font, font) : nullptr;
    }
    bool IsSelected(HGDIOBJ font) {
        const std::lock_guard guard(m_lock);
        return std::ranges::any_of(m_contexts, [=](const auto& entry) { return entry.first->font == font; });
    }

    bool End(HDC hdc, bool borrowed) {
        const std::lock_guard guard(m_lock);
        const auto entry = m_contexts.find(hdc);
        if (entry == m_contexts.end() || entry->second->borrowed != borrowed) return SetLastError(ERROR_INVALID_HANDLE), false;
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
    std::unordered_map<HDC, std::unique_ptr<HDC__>> m_contexts;
};

Contexts g_contexts;

const platform::RegisterPart g_part({"device contexts", 40, nullptr, nullptr, [](auto& leaks) { g_contexts.ReportAndEndAll(leaks); }});

}   // namespace

HDC GetDC(HWND hwnd) {
    if (platform::FailsAsPlanned("GetDC")) return nullptr;
    if (hwnd && hwnd != GetDesktopWindow()) return SetLastError(platform::ERROR_INVALID_WINDOW_HANDLE), nullptr;
    return g_contexts.Make("GetDC", true);
}

int ReleaseDC(HWND, HDC hdc) { return g_contexts.End(hdc, true); }

HDC CreateCompatibleDC(HDC hdc) {
    if (platform::FailsAsPlanned("CreateCompatibleDC")) return nullptr;
    if (hdc && !g_contexts.Has(hdc)) return SetLastError(ERROR_INVALID_HANDLE), nullptr;
    return g_contexts.Make("CreateCompatibleDC", false);
}

HDC CreateDCW(const WCHAR* szDriver, const WCHAR*, const WCHAR*, const DEVMODEW*) {
    if (platform::FailsAsPlanned("CreateDCW")) return nullptr;
    if (!szDriver || _wcsicmp(szDriver, u"DISPLAY") != 0) return SetLastError(ERROR_INVALID_PARAMETER), nullptr;
    return g_contexts.Make("CreateDCW", false);
}

BOOL DeleteDC(HDC hdc) { return g_contexts.End(hdc, false); }

int GetDeviceCaps(HDC hdc, int nIndex) {
    if (!g_contexts.Has(hdc)) return 0;
    return nIndex == LOGPIXELSX || nIndex == LOGPIXELSY ? host::Settings().dpi : 0;
}

HGDIOBJ SelectObject(HDC hdc, HGDIOBJ hObject) {
    if (!platform::IsFont(hObject)) return SetLastError(ERROR_INVALID_HANDLE), nullptr;
    return g_contexts.SetFont(hdc, hObject);
}

BOOL DeleteObject(HGDIOBJ hObject) { return !g_contexts.IsSelected(hObject) && platform::DeleteFont(hObject); }

BOOL GetTextExtentPoint32W(HDC hdc, const WCHAR* szText, int cchText, SIZE* pSize) {
    const HGDIOBJ font = g_contexts.GetFont(hdc);
    return font && szText && cchText >= 0 && pSize && platform::MeasureText(font, {szText, static_cast<SIZE_T>(cchText)}, pSize);
}
