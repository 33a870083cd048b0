/*
 * Keeps the windows alive and in order: one map leads from handles to objects, another from a
 * parent to its children's handles, topmost first. Add and Remove change both under one lock,
 * which isn't recursive, so a method that calls another one here must not hold it at that moment.
 * Lookups return shared references or copied lists, which callers can walk while windows come and
 * go. DropAll removes what is left over and notes it for ListLeaks.
 */
#include <algorithm>
#include <iterator>
#include <stdexcept>
#include <utility>
#include "platform/base/CodePages.h"
#include "platform/base/HostParts.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/WindowObject.h"

namespace platform {
namespace {

const RegisterPart g_part({"windows", 40, nullptr, [] { WindowTable::Get().DropAll(); },
                           [](auto& leaks) { WindowTable::Get().ListLeaks(leaks); }});

// The key of the list in m_children that the window stands in. An owned popup has a parent value
// too, but stands among the windows on the screen, under null.
HWND PlaceOf(const Window& window) { return window.isChild ? window.parent.load() : nullptr; }

}

WindowTable& WindowTable::Get() {
    // Not deleted, so that static objects destroyed at exit can still reach it.
    static WindowTable& table = *new WindowTable;
    return table;
}

HWND WindowTable::Add(const WindowRef& window) {
    const std::lock_guard guard(m_lock);
    // The counter only grows, which keeps handles unique; the first one is 0x10002.
    window->handle = reinterpret_cast<HWND>(m_last += 2);
    m_windows.emplace(window->handle, window);
    auto& sisters = m_children[PlaceOf(*window)];
    sisters.insert(window->isChild ? sisters.end() : sisters.begin(), window->handle);
    return window->handle;
}

void WindowTable::Remove(HWND hwnd) {
    WindowRef window;   // destroyed after the table is free again
    const std::lock_guard guard(m_lock);
    const auto found = m_windows.find(hwnd);
    if (found == m_windows.end()) return;
    window = std::move(found->second);
    m_windows.erase(found);
    m_children.erase(hwnd);
    const auto sisters = m_children.find(PlaceOf(*window));
    // The parent's list may be gone already, as DropAll meets parents and children in no fixed
    // order.
    if (sisters != m_children.end()) std::erase(sisters->second, hwnd);
}

WindowRef WindowTable::Find(HWND hwnd) {
    const std::lock_guard guard(m_lock);
    const auto found = m_windows.find(hwnd);
    return found == m_windows.end() ? nullptr : found->second;
}

std::vector<WindowRef> WindowTable::ChildrenOf(HWND hwnd) {
    const std::lock_guard guard(m_lock);
    std::vector<WindowRef> children;
    const auto found = m_children.find(hwnd);
    if (found == m_children.end()) return children;
    for (const HWND child : found->second) children.push_back(m_windows.at(child));
    return children;
}

std::vector<WindowRef> WindowTable::OwnedBy(HWND hwnd) {
    // ChildrenOf takes the lock itself, so it isn't taken here.
    std::vector<WindowRef> windows = ChildrenOf(nullptr);
    std::erase_if(windows, [=](const WindowRef& window) { return window->parent != hwnd; });
    return windows;
}

std::vector<WindowRef> WindowTable::GetAll() {
    const std::lock_guard guard(m_lock);
    std::vector<WindowRef> windows;
    for (const auto& [hwnd, window] : m_windows) windows.push_back(window);
    return windows;
}

void WindowTable::Move(HWND hwnd, HWND hwndAfter) {
    const std::lock_guard guard(m_lock);
    const auto found = m_windows.find(hwnd);
    if (found == m_windows.end()) return;
    auto& sisters = m_children[PlaceOf(*found->second)];
    std::erase(sisters, hwnd);
    // The window is already out of the list here. With A, B, C, moving A after B leaves B, C and
    // then gives B, A, C. An hwndAfter that isn't a sister counts like null: to the top.
    const auto after = std::ranges::find(sisters, hwndAfter);
    sisters.insert(after == sisters.end() ? sisters.begin() : after + 1, hwnd);
}

void WindowTable::DropAll(const MessageQueue* pQueue) {
    for (const WindowRef& window : GetAll()) {
        if (pQueue && window->queue.get() != pQueue) continue;
        // Set before the removal, for those who still hold a reference to the window.
        window->isDestroyed = true;
        Remove(window->handle);
        // Children are dropped without being listed as leaks.
        if (window->isChild) continue;
        const std::lock_guard guard(m_lock);
        m_leaks.push_back("window: " + ToAnsi(window->windowClass->name) + " \"" + ToAnsi(window->text) + "\"");
    }
}

void WindowTable::ListLeaks(std::vector<std::string>& leaks) {
    const std::lock_guard guard(m_lock);
    std::ranges::move(std::exchange(m_leaks, {}), std::back_inserter(leaks));
}

WindowRef FindWindow(HWND hwnd) { return hwnd ? WindowTable::Get().Find(hwnd) : nullptr; }

WindowRef GetWindow(HWND hwnd) {
    WindowRef window = FindWindow(hwnd);
    if (!window) SetLastError(ERROR_INVALID_WINDOW_HANDLE);
    return window;
}

// The reference points into the window's own map. Later insertions don't move it, but it ends with
// the window, so something else must keep the window alive while it is used.
std::shared_ptr<void>& StateSlot(HWND hwnd, std::type_index type) {
    const WindowRef window = FindWindow(hwnd);
    if (!window) throw std::logic_error("The state of a window that doesn't exist was asked for.");
    return window->states[type];
}

}   // namespace platform
