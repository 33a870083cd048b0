// Dialogs from templates: made, run, ended.
#include "platform/windows/Dialogs.h"
#include <algorithm>
#include <utility>
#include "platform/base/CodePages.h"
#include "platform/base/HostParts.h"
#include "platform/controls.h"
#include "platform/graphics.h"
#include "platform/host.h"
#include "platform/windows/MessageQueue.h"
#include "platform/windows/Person.h"
#include "platform/windows/WindowObject.h"

namespace platform {

DialogState::~DialogState() {
    if (font) DeleteObject(font);
    for (const HBITMAP picture : pictures) DeleteObject(picture);
}

SIZE FromDialogUnits(LONG cx, LONG cy) {
    const int dpi = host::Settings().dpi;
    return {MulDiv(cx * 6, dpi, 96 * 4), MulDiv(cy * 13, dpi, 96 * 8)};
}

namespace {

const WCHAR* ClassOf(const DialogItem& item) {
    static constexpr const WCHAR* BY_NUMBER[] = {u"BUTTON", u"EDIT", u"STATIC", u"LISTBOX", u"SCROLLBAR", u"COMBOBOX"};
    constexpr WORD FIRST = 0x80;
    const std::size_t index = static_cast<std::size_t>(item.windowClass.number) - FIRST;
    return index < std::size(BY_NUMBER) ? BY_NUMBER[index] : item.windowClass.name.c_str();
}

HFONT MakeFont(const DialogTemplate& dialog) {
    LOGFONTW font = {};
    font.lfHeight = -MulDiv(dialog.pointSize ? dialog.pointSize : 9, host::Settings().dpi, 72);
    font.lfWeight = dialog.weight ? dialog.weight : 400;
    font.lfItalic = dialog.isItalic;
    font.lfCharSet = dialog.charset;
    StringCchCopyW(font.lfFaceName, std::size(font.lfFaceName), dialog.face.empty() ? u"Segoe UI" : dialog.face.c_str());
    return CreateFontIndirectW(&font);
}

void LoadPicture(HINSTANCE hInstance, const DialogItem& item, HWND control, DialogState& state) {
    constexpr DWORD KIND = 0x1F;
    if (!item.text.number || (item.style & KIND) != SS_BITMAP) return;
    const HBITMAP picture = LoadBitmapW(hInstance, MakeIntResourceW(item.text.number));
    if (!picture) return;
    state.pictures.push_back(picture);
    SendMessageW(control, STM_SETIMAGE, IMAGE_BITMAP, reinterpret_cast<LPARAM>(picture));
}

bool MakeControl(HWND hwndDialog, HINSTANCE hInstance, const DialogItem& item, DialogState& state) {
    const SIZE place = FromDialogUnits(item.place.x, item.place.y), size = FromDialogUnits(item.place.cx, item.place.cy);
    const auto id = reinterpret_cast<HANDLE>(std::uintptr_t{item.id});
    const HWND control = CreateWindowExW(item.exStyle, ClassOf(item), item.text.name.c_str(), item.style | WS_CHILD, place.cx, place.cy,
                                         size.cx, size.cy, hwndDialog, id, hInstance, nullptr);
    if (!control) return false;
    SendMessageW(control, WM_SETFONT, reinterpret_cast<WPARAM>(state.font), FALSE);
    LoadPicture(hInstance, item, control, state);
    return true;
}

// Templates measure the inside; a popup's place is told from its owner's, as nobody shares a screen with it here.
void PlaceDialog(HWND hwnd, const DialogTemplate& dialog) {
    const WindowRef window = FindWindow(hwnd);
    const RECT frame = FrameOf(*window);
    const SIZE offset = FromDialogUnits(dialog.place.x, dialog.place.y);
    const SIZE inside = FromDialogUnits(dialog.place.cx, dialog.place.cy);
    const SIZE size = {inside.cx + frame.left + frame.right, inside.cy + frame.top + frame.bottom};
    POINT place = {offset.cx, offset.cy};
    if (!window->isChild) {
        if (const WindowRef owner = FindWindow(window->parent)) ClientToScreen(owner->handle, &place);
        place = dialog.style & DS_CENTER ? FindPlaceInTheMiddle(size) : KeepOnScreen(place, size);
    }
    SetWindowPos(hwnd, nullptr, place.x, place.y, size.cx, size.cy, SWP_NOZORDER);
}

void Start(HWND hwnd, DLGPROC pfnDialog, LPARAM lParam) {
    SetWindowLongPtrW(hwnd, DWLP_DLGPROC, reinterpret_cast<LONG_PTR>(pfnDialog));
    SendMessageW(hwnd, WM_SETFONT, reinterpret_cast<WPARAM>(ControlState<DialogState>(hwnd).font), FALSE);
    const HWND first = FindTabStop(hwnd, nullptr, false);
    const bool wantsFocus = SendMessageW(hwnd, WM_INITDIALOG, reinterpret_cast<WPARAM>(first), lParam) != 0;
    if (wantsFocus && IsWindow(hwnd) && !ControlState<DialogState>(hwnd).hasEnded) FocusControl(FindTabStop(hwnd, nullptr, false));
}

}   // namespace

HWND MakeDialog(HINSTANCE hInstance, const DialogTemplate& dialog, HWND hwndOwner, DLGPROC pfnDialog, LPARAM lParam, WORD templateId) {
    const WCHAR* szClass = dialog.windowClass.name.empty() ? DIALOG_CLASS : dialog.windowClass.name.c_str();
    const HWND hwnd = CreateWindowExW(dialog.exStyle, szClass, dialog.caption.c_str(), dialog.style & ~WS_VISIBLE, 0, 0, 0, 0, hwndOwner,
                                      nullptr, hInstance, nullptr);
    if (!hwnd) return nullptr;
    DialogState& state = ControlState<DialogState>(hwnd);
    state.templateId = templateId;
    state.font = MakeFont(dialog);
    PlaceDialog(hwnd, dialog);
    for (const DialogItem& item : dialog.items)
        if (!MakeControl(hwnd, hInstance, item, state)) return DestroyWindow(hwnd), nullptr;
    Start(hwnd, pfnDialog, lParam);
    return IsWindow(hwnd) ? hwnd : nullptr;
}

void Serve(MSG& message) {
    const WindowRef window = FindWindow(message.hwnd);
    if (window && IsDialogMessageW(TopOf(window)->handle, &message)) return;
    TranslateMessage(&message);
    DispatchMessageW(&message);
}

void ServeUntil(const std::function<bool()>& hasEnded, const std::function<void()>& idle) {
    const ModalLoop modal(hasEnded);
    const auto queue = MessageQueue::OfThisThread();
    while (!modal.HasEnded()) {
        MSG message;
        if (!queue->Take(&message, {}, true)) {
            idle();
            continue;
        }
        if (message.message == WM_QUIT) return PostQuitMessage(static_cast<int>(message.wParam));   // for the loops around this one
        Serve(message);
    }
}

namespace {

// Its owner waits for it.
class DisabledOwner {
public:
    explicit DisabledOwner(HWND hwnd) : m_hwnd(hwnd), m_wasEnabled(hwnd && !EnableWindow(hwnd, FALSE)) {}
    ~DisabledOwner() {
        if (!m_wasEnabled || !IsWindow(m_hwnd)) return;
        EnableWindow(m_hwnd, TRUE);
        SetActiveWindow(m_hwnd);
    }
    DisabledOwner(const DisabledOwner&) = delete;

private:
    const HWND m_hwnd;
    const bool m_wasEnabled;
};

}   // namespace

INT_PTR RunDialog(HINSTANCE hInstance, const DialogTemplate& dialog, HWND hwndOwner, DLGPROC pfnDialog, LPARAM lParam, WORD templateId,
                  void (*idle)(HWND hwnd, const Script& script)) {
    const WindowRef ownerPart = FindWindow(hwndOwner);
    const HWND owner = ownerPart ? TopOf(ownerPart)->handle : nullptr;
    const DisabledOwner disabled(owner);
    const HWND hwnd = MakeDialog(hInstance, dialog, owner, pfnDialog, lParam, templateId);
    if (!hwnd) return -1;
    const WindowRef window = FindWindow(hwnd);   // its state outlives a procedure that destroys it
    const DialogState& state = ControlState<DialogState>(hwnd);
    const auto hasEnded = [&] { return window->isDestroyed || state.hasEnded; };
    if (!hasEnded() && dialog.style & WS_VISIBLE) ShowWindow(hwnd, SW_SHOW);
    ServeUntil(hasEnded, [=] { idle(hwnd, FindDialogScript(templateId)); });
    const INT_PTR nResult = window->isDestroyed ? 0 : state.nResult;
    DestroyWindow(hwnd);
    return nResult;
}

namespace {

INT_PTR RunFrom(HINSTANCE hInstance, const std::optional<DialogTemplate>& dialog, HWND hwndOwner, DLGPROC pfnDialog, LPARAM lParam,
                WORD templateId) {
    if (!dialog) return SetLastError(ERROR_RESOURCE_TYPE_NOT_FOUND), -1;
    return RunDialog(hInstance, *dialog, hwndOwner, pfnDialog, lParam, templateId);
}

WORD NumberOf(const void* szNameOrNumber) {
    const auto number = reinterpret_cast<std::uintptr_t>(szNameOrNumber);
    return number <= 0xFFFF ? static_cast<WORD>(number) : 0;
}

}   // namespace
}   // namespace platform

using namespace platform;

INT_PTR DialogBoxParamW(HINSTANCE hInstance, const WCHAR* szTemplate, HWND hwndOwner, DLGPROC pfnDialog, LPARAM lParam) {
    if (FailsAsPlanned("DialogBoxParamW")) return -1;
    return RunFrom(hInstance, DialogTemplate::Load(hInstance, szTemplate), hwndOwner, pfnDialog, lParam, NumberOf(szTemplate));
}

INT_PTR DialogBoxParamA(HINSTANCE hInstance, const char* szTemplate, HWND hwndOwner, DLGPROC pfnDialog, LPARAM lParam) {
    if (NumberOf(szTemplate)) return DialogBoxParamW(hInstance, MakeIntResourceW(NumberOf(szTemplate)), hwndOwner, pfnDialog, lParam);
    return DialogBoxParamW(hInstance, FromAnsi(szTemplate).c_str(), hwndOwner, pfnDialog, lParam);
}

INT_PTR DialogBoxIndirectParamW(HINSTANCE hInstance, const DLGTEMPLATE* pTemplate, HWND hwndOwner, DLGPROC pfnDialog, LPARAM lParam) {
    if (FailsAsPlanned("DialogBoxIndirectParamW")) return -1;
    // The caller answers for its template: nothing tells its size.
    return RunFrom(hInstance, DialogTemplate::Read(pTemplate, SIZE_MAX / 2), hwndOwner, pfnDialog, lParam, 0);
}

HWND CreateDialogParamW(HINSTANCE hInstance, const WCHAR* szTemplate, HWND hwndOwner, DLGPROC pfnDialog, LPARAM lParam) {
    const auto dialog = DialogTemplate::Load(hInstance, szTemplate);
    if (!dialog) return SetLastError(ERROR_RESOURCE_TYPE_NOT_FOUND), nullptr;
    const HWND hwnd = MakeDialog(hInstance, *dialog, hwndOwner, pfnDialog, lParam, NumberOf(szTemplate));
    if (hwnd && dialog->style & WS_VISIBLE) ShowWindow(hwnd, SW_SHOW);
    return hwnd;
}

BOOL EndDialog(HWND hwnd, INT_PTR nResult) {
    const WindowRef window = GetWindow(hwnd);
    if (!window) return FALSE;
    window->queue->RunOnOwner(hwnd, [&] {
        DialogState& state = ControlState<DialogState>(hwnd);
        state.hasEnded = true;
        state.nResult = nResult;
    });
    return TRUE;
}

LONG GetDialogBaseUnits() {
    const int dpi = host::Settings().dpi;
    return static_cast<LONG>(MAKELONG(static_cast<WORD>(MulDiv(8, dpi, 96)), static_cast<WORD>(MulDiv(16, dpi, 96))));
}
