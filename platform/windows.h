// Windows, their messages, and dialogs made from templates. The controls' own messages are in controls.h.
#pragma once
#include "platform/base.h"
#include "platform/kernel.h"

// Declares the window side of the platform: constants, structures and functions for windows,
// input, painting, hooks and dialogs. A program registers a class that names its window procedure,
// creates windows of that class, and then runs a loop in which GetMessageW fetches,
// TranslateMessage turns keys into characters and DispatchMessageW calls the procedure. Messages
// that a procedure does not handle go on to DefWindowProcW. Dialogs are built from a template
// instead and answer through a DLGPROC. The structures keep the layouts of 64-bit Windows, and the
// assertions stop the build when a changed field moves the others.
inline constexpr int SM_CXFULLSCREEN = 16;
inline constexpr int SM_CYFULLSCREEN = 17;
inline constexpr int SM_SERVERR2 = 89;

struct GUITHREADINFO {
    DWORD cbSize, flags;
    HWND hwndActive, hwndFocus, hwndCapture, hwndMenuOwner, hwndMoveSize, hwndCaret;
    RECT rcCaret;
};
// Two DWORDs (8), six handles of 8 bytes (48) and a RECT (16). This holds only where pointers have
// 64 bits.
static_assert(sizeof(GUITHREADINFO) == 72);

BOOL IsGUIThread(BOOL bConvert);
// By the convention of such structures, the caller sets cbSize to sizeof(GUITHREADINFO) before the
// call.
BOOL GetGUIThreadInfo(DWORD dwThreadId, GUITHREADINFO* pInfo);   // thread 0: the foreground program's
HWND GetForegroundWindow();
HWND GetDesktopWindow();
DWORD GetWindowThreadProcessId(HWND hwnd, DWORD* pdwProcessId);
BOOL GetWindowRect(HWND hwnd, RECT* pRect);
BOOL GetClientRect(HWND hwnd, RECT* pRect);
int GetSystemMetrics(int nIndex);

// ---- messages -----------------------------------------------------------------------------------------------------------
inline constexpr UINT WM_CREATE = 1;
inline constexpr UINT WM_DESTROY = 2;
inline constexpr UINT WM_SIZE = 5;
inline constexpr UINT WM_ACTIVATE = 6;
inline constexpr UINT WM_SETFOCUS = 7;
inline constexpr UINT WM_KILLFOCUS = 8;
inline constexpr UINT WM_ENABLE = 10;
inline constexpr UINT WM_SETTEXT = 12;
inline constexpr UINT WM_GETTEXT = 13;
inline constexpr UINT WM_GETTEXTLENGTH = 14;
inline constexpr UINT WM_PAINT = 15;
inline constexpr UINT WM_CLOSE = 16;
inline constexpr UINT WM_QUIT = 18;
inline constexpr UINT WM_ERASEBKGND = 20;
inline constexpr UINT WM_SHOWWINDOW = 24;
inline constexpr UINT WM_ACTIVATEAPP = 28;
inline constexpr UINT WM_SETCURSOR = 32;
inline constexpr UINT WM_NEXTDLGCTL = 40;
inline constexpr UINT WM_DRAWITEM = 43;
inline constexpr UINT WM_SETFONT = 48;
inline constexpr UINT WM_GETFONT = 49;
inline constexpr UINT WM_NOTIFY = 78;
inline constexpr UINT WM_HELP = 83;
inline constexpr UINT WM_CONTEXTMENU = 123;
inline constexpr UINT WM_SETICON = 128;
inline constexpr UINT WM_NCDESTROY = 130;
inline constexpr UINT WM_NCHITTEST = 132;
inline constexpr UINT WM_GETDLGCODE = 135;
inline constexpr UINT WM_KEYDOWN = 256;
inline constexpr UINT WM_KEYUP = 257;
inline constexpr UINT WM_CHAR = 258;
inline constexpr UINT WM_SYSKEYDOWN = 260;
inline constexpr UINT WM_SYSKEYUP = 261;
inline constexpr UINT WM_SYSCHAR = 262;
inline constexpr UINT WM_INITDIALOG = 272;
inline constexpr UINT WM_COMMAND = 273;
inline constexpr UINT WM_TIMER = 275;
inline constexpr UINT WM_VSCROLL = 277;
// These codes travel in the low word of WM_VSCROLL's wParam, so take them out with LOWORD before
// comparing.
inline constexpr int SB_LINEUP = 0;
inline constexpr int SB_LINEDOWN = 1;
inline constexpr int SB_PAGEUP = 2;
inline constexpr int SB_PAGEDOWN = 3;
inline constexpr int SB_TOP = 6;
inline constexpr int SB_BOTTOM = 7;
inline constexpr UINT WM_CTLCOLOREDIT = 307;
inline constexpr UINT WM_CTLCOLORLISTBOX = 308;
inline constexpr UINT WM_CTLCOLORBTN = 309;
inline constexpr UINT WM_CTLCOLORDLG = 310;
inline constexpr UINT WM_CTLCOLORSTATIC = 312;
inline constexpr UINT WM_MOUSEMOVE = 512;
inline constexpr UINT WM_LBUTTONDOWN = 513;
inline constexpr UINT WM_LBUTTONUP = 514;
inline constexpr UINT WM_LBUTTONDBLCLK = 515;
inline constexpr UINT WM_RBUTTONDOWN = 516;
inline constexpr UINT WM_RBUTTONUP = 517;
inline constexpr UINT WM_MOUSEWHEEL = 522;
inline constexpr UINT WM_CAPTURECHANGED = 533;
// Numbers from here up to WM_APP belong to the window class, so the same number can mean different
// things to two classes. Send one only to a window whose class is known.
inline constexpr UINT WM_USER = 1024;
inline constexpr UINT WM_APP = 0x8000;

inline constexpr LRESULT HTTRANSPARENT = -1;   // WM_NCHITTEST: what lies below is meant
inline constexpr LRESULT HTCLIENT = 1;
// Single bits that arrive together: the left button with Control held is 1 | 8 = 9. Test with &,
// not with ==.
inline constexpr WPARAM MK_LBUTTON = 1;   // with the pointer's messages
inline constexpr WPARAM MK_RBUTTON = 2;
inline constexpr WPARAM MK_SHIFT = 4;
inline constexpr WPARAM MK_CONTROL = 8;

// What WM_CREATE brings.
struct CREATESTRUCTW {
    void* lpCreateParams;
    HINSTANCE hInstance;
    HANDLE hMenu;
    HWND hwndParent;
    // Height comes before width and y before x, the reverse of the order in which CreateWindowExW
    // takes them.
    int cy, cx, y, x;
    LONG style;
    const WCHAR *lpszName, *lpszClass;
    DWORD dwExStyle;
};
// Four pointers (32) and four ints (16) make 48; style ends at 52 and is padded to 56, the two
// names end at 72, and dwExStyle with its padding ends at 80.
static_assert(sizeof(CREATESTRUCTW) == 80);

struct MSG {
    HWND hwnd;
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
    DWORD time;
    POINT pt;
};
// Four bytes of padding follow message, so that wParam starts at 16, and four more follow pt,
// which ends at 44.
static_assert(sizeof(MSG) == 48);
inline constexpr UINT PM_NOREMOVE = 0;
inline constexpr UINT PM_REMOVE = 1;

// Returns the procedure's answer, so the caller waits until the message has been handled.
// PostMessageW only queues, and its result tells nothing of how the message was handled; a pointer
// to a local variable may therefore be sent but not posted.
LRESULT SendMessageW(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam);
BOOL PostMessageW(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam);
// With 0 for both uFirst and uLast no message is filtered out. A null hwnd takes those of every
// window of the thread.
BOOL GetMessageW(MSG* pMessage, HWND hwnd, UINT uFirst, UINT uLast);   // FALSE: WM_QUIT
BOOL PeekMessageW(MSG* pMessage, HWND hwnd, UINT uFirst, UINT uLast, UINT uRemove);
BOOL TranslateMessage(const MSG* pMessage);
LRESULT DispatchMessageW(const MSG* pMessage);
// Handles Tab, arrows, Enter and Escape for a dialog without a loop of its own. When it returns
// TRUE the message has been dealt with and must not be dispatched again.
BOOL IsDialogMessageW(HWND hwndDialog, MSG* pMessage);
// Puts the end of the loop in the queue rather than ending anything at once: the caller goes on,
// and GetMessageW answers FALSE later.
void PostQuitMessage(int nExitCode);
DWORD GetMessagePos();

// Waits for the one object and for what other threads send to this one's windows: 0 for the object, 1 for a sent message,
// which PeekMessageW then serves. For threads with windows that wait for a thread which may send to them.
inline constexpr DWORD QS_SENDMESSAGE = 0x40;
// The answer for a sent message is the number of objects, hence 1 with one object. A loop has to
// serve that message and then wait again, as the object is not signalled yet.
DWORD MsgWaitForMultipleObjects(DWORD cObjects, const HANDLE* phObjects, BOOL bWaitAll, DWORD dwMilliseconds, DWORD dwWakeFor);

// ---- window classes and windows ---------------------------------------------------------------------------------------------
using WNDPROC = LRESULT (*)(HWND, UINT, WPARAM, LPARAM);
using TIMERPROC = void (*)(HWND, UINT uMessage, UINT_PTR nId, DWORD dwTime);
using DLGPROC = INT_PTR (*)(HWND, UINT, WPARAM, LPARAM);

// One layout serves both widths of text, because the character type appears only behind pointers.
// The assertion on the wide form therefore holds for the narrow one too.
template<class Character>
struct WindowClass {
    UINT cbSize, style;
    WNDPROC lpfnWndProc;
    int cbClsExtra, cbWndExtra;
    HINSTANCE hInstance;
    HICON hIcon;
    HCURSOR hCursor;
    HBRUSH hbrBackground;
    const Character *lpszMenuName, *lpszClassName;
    HICON hIconSm;
};
using WNDCLASSEXW = WindowClass<WCHAR>;
using WNDCLASSEXA = WindowClass<char>;
static_assert(sizeof(WNDCLASSEXW) == 80);

inline constexpr DWORD CS_DBLCLKS = 8;
// The cast gives the lowest int, -2147483648, because places and sizes are passed as int. WS_POPUP
// has the same bits as an unsigned style.
inline constexpr int CW_USEDEFAULT = static_cast<int>(0x80000000);
inline constexpr DWORD WS_POPUP = 0x80000000;
inline constexpr DWORD WS_CHILD = 0x40000000;
inline constexpr DWORD WS_VISIBLE = 0x10000000;
inline constexpr DWORD WS_DISABLED = 0x8000000;
// Two bits, of which WS_BORDER (0x800000) is one. A plain & test is also true for a window with
// nothing but a border; compare (style & WS_CAPTION) == WS_CAPTION.
inline constexpr DWORD WS_CAPTION = 0xC00000;
inline constexpr DWORD WS_BORDER = 0x800000;
inline constexpr DWORD WS_VSCROLL = 0x200000;
inline constexpr DWORD WS_SYSMENU = 0x80000;
inline constexpr DWORD WS_GROUP = 0x20000;
inline constexpr DWORD WS_TABSTOP = 0x10000;
inline constexpr DWORD WS_EX_TOPMOST = 8;
inline constexpr DWORD WS_EX_TRANSPARENT = 0x20;   // what lies below shows through
inline constexpr DWORD WS_EX_CONTEXTHELP = 0x400;
inline constexpr DWORD WS_EX_RIGHT = 0x1000;
inline constexpr DWORD WS_EX_CONTROLPARENT = 0x10000;
inline constexpr DWORD WS_EX_LAYOUTRTL = 0x400000;   // mirrors the places of its children: when it is set, or when they are made

ATOM RegisterClassExW(const WNDCLASSEXW* pClass);
ATOM RegisterClassExA(const WNDCLASSEXA* pClass);
BOOL UnregisterClassW(const WCHAR* szClass, HINSTANCE hInstance);
BOOL UnregisterClassA(const char* szClass, HINSTANCE hInstance);
// hMenuOrId has two uses: for a child it is the control's number cast to a handle, otherwise a
// menu. pParam reaches the procedure as lpCreateParams of the CREATESTRUCTW.
HWND CreateWindowExW(DWORD dwExStyle, const WCHAR* szClass, const WCHAR* szName, DWORD dwStyle, int x, int y, int cx, int cy,
                     HWND hwndParent, HANDLE hMenuOrId, HINSTANCE hInstance, void* pParam);
BOOL DestroyWindow(HWND hwnd);
LRESULT DefWindowProcW(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam);
BOOL IsWindow(HWND hwnd);
BOOL IsWindowVisible(HWND hwnd);
BOOL IsWindowEnabled(HWND hwnd);

// Negative indexes name the window's own fields. Indexes from 0 up are byte offsets into the extra
// bytes that the class asked for in cbWndExtra.
inline constexpr int GWLP_WNDPROC = -4;
inline constexpr int GWLP_HINSTANCE = -6;
inline constexpr int GWLP_ID = -12;
inline constexpr int GWL_STYLE = -16;
inline constexpr int GWL_EXSTYLE = -20;
inline constexpr int GWLP_USERDATA = -21;
inline constexpr int DWLP_MSGRESULT = 0;   // dialogs only, like the next two
// Byte offsets, not a count: the result takes bytes 0 to 7, the dialog procedure 8 to 15, and the
// program's own value starts at 16.
inline constexpr int DWLP_DLGPROC = 8;
inline constexpr int DWLP_USER = 16;
LONG_PTR GetWindowLongPtrW(HWND hwnd, int nIndex);
// Returns the value that was there before. Whoever replaces GWLP_WNDPROC has to keep it, since the
// old procedure is needed for the messages passed on.
LONG_PTR SetWindowLongPtrW(HWND hwnd, int nIndex, LONG_PTR nValue);
// Passes a message on to the procedure that SetWindowLongPtrW replaced. Calling the window's
// current procedure from within itself would recurse.
LRESULT CallWindowProcW(WNDPROC pfnPrevious, HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam);

// ---- places, texts, states --------------------------------------------------------------------------------------------------
inline constexpr int SW_HIDE = 0;
inline constexpr int SW_SHOWNORMAL = 1;
inline constexpr int SW_SHOWMINIMIZED = 2;
inline constexpr int SW_SHOW = 5;
inline constexpr int SW_SHOWMINNOACTIVE = 7;
inline constexpr int SW_SHOWNA = 8;
// The NO flags say which arguments to ignore. SWP_NOSIZE | SWP_NOMOVE (3) leaves the four numbers
// unused and changes just the order of the windows.
inline constexpr UINT SWP_NOSIZE = 1;
inline constexpr UINT SWP_NOMOVE = 2;
inline constexpr UINT SWP_NOZORDER = 4;
inline constexpr UINT SWP_FRAMECHANGED = 0x20;
inline constexpr UINT SWP_SHOWWINDOW = 0x40;
inline constexpr UINT SWP_HIDEWINDOW = 0x80;
// A place in the stacking order and not a window: it is meant for hwndAfter of SetWindowPos.
inline const HWND HWND_TOPMOST = reinterpret_cast<HWND>(std::intptr_t{-1});

BOOL ShowWindow(HWND hwnd, int nShow);
BOOL MoveWindow(HWND hwnd, int x, int y, int cx, int cy, BOOL bRepaint);
BOOL SetWindowPos(HWND hwnd, HWND hwndAfter, int x, int y, int cx, int cy, UINT uFlags);
BOOL EnableWindow(HWND hwnd, BOOL bEnable);   // TRUE: it was disabled
HWND GetParent(HWND hwnd);                    // of a popup: its owner
HWND GetDlgItem(HWND hwnd, int nId);
int GetDlgCtrlID(HWND hwnd);
// Changes the point in place, so keep a copy if the screen position is still needed.
BOOL ScreenToClient(HWND hwnd, POINT* pPoint);
BOOL ClientToScreen(HWND hwnd, POINT* pPoint);
BOOL SetWindowTextW(HWND hwnd, const WCHAR* szText);
BOOL SetWindowTextA(HWND hwnd, const char* szText);
// cchText counts characters with the terminator: a buffer of 10 takes 9 characters of text.
int GetWindowTextW(HWND hwnd, WCHAR* szText, int cchText);
BOOL SetDlgItemTextW(HWND hwnd, int nId, const WCHAR* szText);
BOOL SetDlgItemTextA(HWND hwnd, int nId, const char* szText);
UINT GetDlgItemTextW(HWND hwnd, int nId, WCHAR* szText, int cchText);
BOOL CheckDlgButton(HWND hwnd, int nId, UINT uCheck);
UINT IsDlgButtonChecked(HWND hwnd, int nId);
LRESULT SendDlgItemMessageW(HWND hwnd, int nId, UINT uMessage, WPARAM wParam, LPARAM lParam);
HWND SetFocus(HWND hwnd);   // the window that had it
HWND GetFocus();
BOOL SetForegroundWindow(HWND hwnd);
HWND GetActiveWindow();
HWND SetActiveWindow(HWND hwnd);

// ---- painting ------------------------------------------------------------------------------------------------------------------
struct PAINTSTRUCT {
    HDC hdc;
    BOOL fErase;
    RECT rcPaint;
    BOOL fRestore, fIncUpdate;
    BYTE rgbReserved[32];
};
// The fields end at 68, and the pointer at the front makes the compiler round up to 72.
static_assert(sizeof(PAINTSTRUCT) == 72);
// Bits to combine: RDW_INVALIDATE | RDW_ERASE | RDW_UPDATENOW is 0x105, which marks the area, has
// its background erased and paints before the call returns.
inline constexpr UINT RDW_INVALIDATE = 1;
inline constexpr UINT RDW_ERASE = 4;
inline constexpr UINT RDW_NOERASE = 0x20;
inline constexpr UINT RDW_NOCHILDREN = 0x40;
inline constexpr UINT RDW_UPDATENOW = 0x100;
BOOL InvalidateRect(HWND hwnd, const RECT* pRect, BOOL bErase);
BOOL UpdateWindow(HWND hwnd);
BOOL RedrawWindow(HWND hwnd, const RECT* pRect, HANDLE hRegion, UINT uFlags);
BOOL GetUpdateRect(HWND hwnd, RECT* pRect, BOOL bErase);
// Each call needs its EndPaint with the same structure, and the hdc is not to be used after that.
// It also clears the update area; a WM_PAINT handler that skips it is asked to paint again and
// again.
HDC BeginPaint(HWND hwnd, PAINTSTRUCT* pPaint);
BOOL EndPaint(HWND hwnd, const PAINTSTRUCT* pPaint);

inline constexpr UINT ODT_COMBOBOX = 3;
inline constexpr UINT ODT_TAB = 101;
inline constexpr UINT ODT_LISTVIEW = 102;
inline constexpr UINT ODA_DRAWENTIRE = 1;
inline constexpr UINT ODA_SELECT = 2;
inline constexpr UINT ODA_FOCUS = 4;
// Bits of itemState, which can be set together: a selected item with the focus has 1 | 0x10 =
// 0x11. itemAction says why drawing was asked for, itemState how the item should look.
inline constexpr UINT ODS_SELECTED = 1;
inline constexpr UINT ODS_DISABLED = 4;
inline constexpr UINT ODS_FOCUS = 0x10;
struct DRAWITEMSTRUCT {
    UINT CtlType, CtlID, itemID, itemAction, itemState;
    HWND hwndItem;
    HDC hDC;
    RECT rcItem;
    ULONG_PTR itemData;
};
// Five UINTs take 20 bytes and are padded to 24, so that hwndItem is aligned; itemData ends at 64.
static_assert(sizeof(DRAWITEMSTRUCT) == 64);

// ---- pointer, keys, system settings ------------------------------------------------------------------------------------------
inline constexpr WORD IDC_ARROW = 32512;
// Numbers instead of names: they fit in 16 bits, which is how a number passed as a name pointer is
// told from real text.
inline constexpr WORD IDC_WAIT = 32514;
inline constexpr WORD IDC_HAND = 32649;
inline constexpr WORD IDC_HELP = 32651;
HCURSOR LoadCursorW(HINSTANCE hInstance, const WCHAR* szName);   // MakeIntResourceW(IDC_ARROW) ...
HCURSOR SetCursor(HCURSOR hCursor);
HCURSOR GetCursor();
// Hiding and showing must balance: after two calls with FALSE, one with TRUE still leaves the
// pointer hidden.
int ShowCursor(BOOL bShow);                                  // counts up and down; it shows from 0 up
HICON LoadIconW(HINSTANCE hInstance, const WCHAR* szName);   // null when the module has none of that name
BOOL GetCursorPos(POINT* pPoint);

// Key codes, not characters, though some agree: Backspace, Tab, Enter, Escape and Space have the
// value of their character. Others collide, such as VK_DELETE (46), which is also a full stop, and
// VK_F1 (112), also a small p. Letters and digits have no names here; their code is the capital
// letter or the digit itself.
inline constexpr WORD VK_BACK = 8;
inline constexpr WORD VK_TAB = 9;
inline constexpr WORD VK_RETURN = 13;
inline constexpr WORD VK_SHIFT = 16;
inline constexpr WORD VK_CONTROL = 17;
inline constexpr WORD VK_MENU = 18;   // Alt
inline constexpr WORD VK_ESCAPE = 27;
inline constexpr WORD VK_SPACE = 32;
inline constexpr WORD VK_PRIOR = 33;
inline constexpr WORD VK_NEXT = 34;
inline constexpr WORD VK_END = 35;
inline constexpr WORD VK_HOME = 36;
inline constexpr WORD VK_LEFT = 37;
inline constexpr WORD VK_UP = 38;
inline constexpr WORD VK_RIGHT = 39;
inline constexpr WORD VK_DOWN = 40;
inline constexpr WORD VK_DELETE = 46;
inline constexpr WORD VK_F1 = 112;
inline constexpr WORD VK_F2 = 113;
inline constexpr WORD VK_F4 = 115;
inline constexpr DWORD KEYEVENTF_EXTENDEDKEY = 1;
// Without this bit the call is a press. Every press needs a release, or the key stays down.
inline constexpr DWORD KEYEVENTF_KEYUP = 2;
void keybd_event(BYTE nKey, BYTE nScanCode, DWORD dwFlags, ULONG_PTR nExtra);   // as if a person pressed it
// Test for less than 0, not for other than 0: the lowest bit tells whether a key such as Caps Lock
// is switched on, and can be set while the key is up.
SHORT GetKeyState(int nKey);                                                    // below 0: it is down
HWND SetCapture(HWND hwnd);   // the pointer's messages go to this window until ReleaseCapture
BOOL ReleaseCapture();
HWND GetCapture();
UINT_PTR SetTimer(HWND hwnd, UINT_PTR nId, UINT uMilliseconds, TIMERPROC pfnTimer);
// Takes the same window and number as SetTimer. For a timer without a window, the number is the
// one that SetTimer returned.
BOOL KillTimer(HWND hwnd, UINT_PTR nId);

inline constexpr UINT SPI_GETNONCLIENTMETRICS = 41;
BOOL SystemParametersInfoW(UINT uAction, UINT uParam, void* pParam, UINT uFlags);   // the structure is in graphics.h

inline constexpr DWORD ETDT_ENABLETAB = 6;
BOOL IsAppThemed();
HRESULT EnableThemeDialogTexture(HWND hwnd, DWORD dwFlags);
HRESULT SetWindowTheme(HWND hwnd, const WCHAR* szApp, const WCHAR* szIds);

// ---- hooks: asked before a dialog or message box of their thread shows --------------------------------------------------
inline constexpr int WH_CBT = 5;
inline constexpr int HCBT_ACTIVATE = 5;   // wParam is the window; any answer but 0 shows it without making it active
using HOOKPROC = LRESULT (*)(int nCode, WPARAM wParam, LPARAM lParam);
HHOOK SetWindowsHookExW(int nKind, HOOKPROC pfnHook, HINSTANCE hInstance, DWORD dwThreadId);   // a thread of this program
LRESULT CallNextHookEx(HHOOK hHook, int nCode, WPARAM wParam, LPARAM lParam);
// Takes the handle from SetWindowsHookExW, so keep it for as long as the hook is in place.
BOOL UnhookWindowsHookEx(HHOOK hHook);

// ---- dialogs ---------------------------------------------------------------------------------------------------------------------
inline constexpr DWORD DS_3DLOOK = 4;
// Says that a font's size and face name follow the template's texts. Whoever reads or builds a
// template has to keep the bit and these data in step, or the items are read from the wrong place.
inline constexpr DWORD DS_SETFONT = 0x40;
inline constexpr DWORD DS_MODALFRAME = 0x80;
inline constexpr DWORD DS_CONTROL = 0x400;
inline constexpr DWORD DS_CENTER = 0x800;
inline constexpr DWORD DS_CONTEXTHELP = 0x2000;
// Bits of the answer to WM_GETDLGCODE. An edit field that wants arrows and characters and has its
// text selected gives 1 | 8 | 0x80 = 0x89.
inline constexpr int DLGC_WANTARROWS = 1;
inline constexpr int DLGC_WANTTAB = 2;
inline constexpr int DLGC_WANTALLKEYS = 4;
inline constexpr int DLGC_HASSETSEL = 8;   // an edit field: the focus selects its text
inline constexpr int DLGC_DEFPUSHBUTTON = 0x10;
inline constexpr int DLGC_UNDEFPUSHBUTTON = 0x20;
inline constexpr int DLGC_RADIOBUTTON = 0x40;
inline constexpr int DLGC_WANTCHARS = 0x80;
inline constexpr int DLGC_STATIC = 0x100;
inline constexpr int DLGC_BUTTON = 0x2000;
inline constexpr int ICON_SMALL = 0;

// The old form of a template; its texts and items follow in memory.
struct PACKED DLGTEMPLATE {
    DWORD style, dwExtendedStyle;
    WORD cdit;
    SHORT x, y, cx, cy;
};
struct PACKED DLGITEMTEMPLATE {
    DWORD style, dwExtendedStyle;
    SHORT x, y, cx, cy;
    WORD id;
};
// Without PACKED both would be rounded up to 20 bytes for their DWORDs, and the texts after them
// would be read two bytes too late. As those texts vary in length, items cannot be reached by
// indexing.
static_assert(sizeof(DLGTEMPLATE) == 18 && sizeof(DLGITEMTEMPLATE) == 18);

struct HELPINFO {
    UINT cbSize;
    int iContextType, iCtrlId;
    HANDLE hItemHandle;
    ULONG_PTR dwContextId;
    POINT MousePos;
};
// Three 4-byte fields are padded to 16, then come the handle, the context and the point with 8
// bytes each.
static_assert(sizeof(HELPINFO) == 40);

INT_PTR DialogBoxParamW(HINSTANCE hInstance, const WCHAR* szTemplate, HWND hwndOwner, DLGPROC pfnDialog, LPARAM lParam);
INT_PTR DialogBoxParamA(HINSTANCE hInstance, const char* szTemplate, HWND hwndOwner, DLGPROC pfnDialog, LPARAM lParam);
// Takes the template itself from memory, where DialogBoxParamW looks one up in the module by name.
INT_PTR DialogBoxIndirectParamW(HINSTANCE hInstance, const DLGTEMPLATE* pTemplate, HWND hwndOwner, DLGPROC pfnDialog, LPARAM lParam);
// Returns while the dialog is still open, unlike the DialogBox functions. The caller's own loop
// has to serve it, and it is closed with DestroyWindow, not EndDialog.
HWND CreateDialogParamW(HINSTANCE hInstance, const WCHAR* szTemplate, HWND hwndOwner, DLGPROC pfnDialog, LPARAM lParam);
// nResult becomes the return value of the DialogBox call that opened the dialog.
BOOL EndDialog(HWND hwnd, INT_PTR nResult);
LONG GetDialogBaseUnits();

// ---- message boxes ------------------------------------------------------------------------------------------------------
// Answered at once by the host; on a thread with a hook it is a window, open until a person or a message closes it.
inline constexpr UINT MB_OK = 0;
// The buttons are one number in the lowest four bits, not flags: combining two choices would name
// a third.
inline constexpr UINT MB_OKCANCEL = 1;
inline constexpr UINT MB_YESNO = 4;
inline constexpr UINT MB_ICONERROR = 0x10;
inline constexpr UINT MB_ICONQUESTION = 0x20;
// The icon too is one number in its own four bits. 0x30 contains the bits of both 0x10 and 0x20,
// so mask with 0xF0 and compare whole values.
inline constexpr UINT MB_ICONEXCLAMATION = 0x30;
inline constexpr UINT MB_ICONWARNING = 0x30;
inline constexpr UINT MB_SYSTEMMODAL = 0x1000;
inline constexpr UINT MB_TASKMODAL = 0x2000;
inline constexpr UINT MB_SETFOREGROUND = 0x10000;
inline constexpr UINT MB_RIGHT = 0x80000;
inline constexpr UINT MB_RTLREADING = 0x100000;
inline constexpr int IDOK = 1;
inline constexpr int IDCANCEL = 2;
inline constexpr int IDYES = 6;
inline constexpr int IDNO = 7;

int MessageBoxW(HWND hwndOwner, const WCHAR* szText, const WCHAR* szCaption, UINT uType);
int MessageBoxA(HWND hwndOwner, const char* szText, const char* szCaption, UINT uType);
