// What the standard controls are asked and what they tell their parents, each by its class.
#pragma once
#include "platform/windows.h"

// Head of the notifications below. It stays their first member, so a receiver can read the code
// through an NMHDR pointer and then cast to the full type.
struct NMHDR {
    HWND hwndFrom;
    UINT_PTR idFrom;
    UINT code;
};
// Two handles of 8 bytes, a code of 4 and 4 of padding: the layout of 64-bit Windows.
static_assert(sizeof(NMHDR) == 24);
// Notification codes of this kind count down from zero; as a UINT this one is 0xFFFFFFFE. Compare
// them as UINT, not with a negative int.
inline constexpr UINT NM_CLICK = static_cast<UINT>(-2);

using HTREEITEM = struct TreeItem*;
using PFNCOMPARE = int (*)(LPARAM lParam1, LPARAM lParam2, LPARAM lParamSort);
// A mark, not an address: compare it before any use as a string. It says that the text is to be
// asked for by a notification.
inline WCHAR* const LPSTR_TEXTCALLBACKW = reinterpret_cast<WCHAR*>(std::intptr_t{-1});

inline constexpr DWORD ICC_PROGRESS_CLASS = 0x20;
struct INITCOMMONCONTROLSEX {
    // Callers put the size of the structure in dwSize before the call.
    DWORD dwSize, dwICC;
};
void InitCommonControls();
BOOL InitCommonControlsEx(const INITCOMMONCONTROLSEX* pControls);

struct DLLVERSIONINFO {
    DWORD cbSize, dwMajorVersion, dwMinorVersion, dwBuildNumber, dwPlatformID;
};
// Five DWORDs without padding. Callers compare or set cbSize, so a new field would change the
// contract.
static_assert(sizeof(DLLVERSIONINFO) == 20);
HRESULT DllGetVersion(DLLVERSIONINFO* pInfo);   // of "comctl32.dll", where callers find it by name

// ---- button, static -------------------------------------------------------------------------------------------------
inline constexpr DWORD BS_PUSHBUTTON = 0;
// The button kinds are numbers in the low bits, not flags. BS_AUTORADIOBUTTON & BS_DEFPUSHBUTTON
// is 9 & 1 = 1, though a radio button is no default button; mask the kind and compare it whole.
inline constexpr DWORD BS_DEFPUSHBUTTON = 1;
inline constexpr DWORD BS_AUTOCHECKBOX = 3;
inline constexpr DWORD BS_GROUPBOX = 7;
inline constexpr DWORD BS_AUTORADIOBUTTON = 9;
inline constexpr UINT BN_CLICKED = 0;
inline constexpr UINT BST_UNCHECKED = 0;
inline constexpr UINT BM_GETCHECK = 240;
inline constexpr UINT BM_SETCHECK = 241;
inline constexpr UINT BM_SETSTYLE = 244;
inline constexpr UINT BM_CLICK = 245;
inline constexpr UINT BST_CHECKED = 1;
inline constexpr DWORD SS_LEFT = 0;
// Kinds again, up to SS_ETCHEDHORZ: SS_BLACKFRAME is 7 and so contains the bits of SS_CENTER and
// SS_RIGHT. SS_NOPREFIX and SS_NOTIFY are true flags.
inline constexpr DWORD SS_CENTER = 1;
inline constexpr DWORD SS_RIGHT = 2;
inline constexpr DWORD SS_BLACKFRAME = 7;
inline constexpr DWORD SS_BITMAP = 14;
inline constexpr DWORD SS_ETCHEDHORZ = 16;
inline constexpr DWORD SS_NOPREFIX = 0x80;
inline constexpr DWORD SS_NOTIFY = 0x100;
// The same value as BN_CLICKED, so a parent has to tell a label from a button by its id or handle.
inline constexpr UINT STN_CLICKED = 0;
inline constexpr UINT STM_SETIMAGE = 370;

// ---- edit -----------------------------------------------------------------------------------------------------------
inline constexpr DWORD ES_PASSWORD = 0x20;
// Unlike the button kinds, these edit styles are single bits and can be combined.
inline constexpr DWORD ES_AUTOHSCROLL = 0x80;
inline constexpr DWORD ES_READONLY = 0x800;
inline constexpr DWORD ES_NUMBER = 0x2000;
inline constexpr UINT EM_GETSEL = 176;
inline constexpr UINT EM_SETSEL = 177;
// This and EM_LIMITTEXT are two names of one message; a switch can have a case for only one of
// them.
inline constexpr UINT EM_SETLIMITTEXT = 197;
inline constexpr UINT EM_LIMITTEXT = 197;
inline constexpr UINT EM_SETPASSWORDCHAR = 204;
inline constexpr UINT EN_KILLFOCUS = 0x200;
inline constexpr UINT EN_CHANGE = 0x300;

// ---- combo box, list box --------------------------------------------------------------------------------------------
inline constexpr DWORD CBS_DROPDOWNLIST = 3;
inline constexpr DWORD CBS_OWNERDRAWFIXED = 0x10;
// Matters for owner-drawn boxes: without it the item is the caller's value instead of a text.
inline constexpr DWORD CBS_HASSTRINGS = 0x200;
inline constexpr UINT CB_ADDSTRING = 323;
inline constexpr UINT CB_GETLBTEXT = 328;
// The length leaves out the closing null, so a buffer for CB_GETLBTEXT needs one more character.
inline constexpr UINT CB_GETLBTEXTLEN = 329;
inline constexpr UINT CB_RESETCONTENT = 331;
inline constexpr UINT CB_GETITEMDATA = 336;
inline constexpr UINT CB_SETITEMDATA = 337;
inline constexpr UINT CB_DELETESTRING = 324;
inline constexpr UINT CB_GETCOUNT = 326;
// Answers -1 while nothing is selected, so check it before using it as an index.
inline constexpr UINT CB_GETCURSEL = 327;
inline constexpr UINT CB_SETCURSEL = 334;
inline constexpr UINT CBN_SELCHANGE = 1;
inline constexpr DWORD LBS_NOTIFY = 1;
inline constexpr DWORD LBS_SORT = 2;
inline constexpr DWORD LBS_NOINTEGRALHEIGHT = 0x100;
// With this style several items can be selected; ask LB_GETSEL or LB_GETSELCOUNT, as LB_GETCURSEL
// tells of one item only.
inline constexpr DWORD LBS_EXTENDEDSEL = 0x800;
inline constexpr UINT LB_SETCURSEL = 390;
inline constexpr UINT LB_GETCURSEL = 392;
inline constexpr UINT LB_GETTEXT = 393;
inline constexpr UINT LB_ADDSTRING = 384;
// The order of arguments is unusual: wParam is the new state and lParam the index.
inline constexpr UINT LB_SETSEL = 389;
inline constexpr UINT LB_GETSEL = 391;
inline constexpr UINT LB_GETCOUNT = 395;
inline constexpr UINT LB_GETSELCOUNT = 400;
inline constexpr UINT LB_GETITEMDATA = 409;
inline constexpr UINT LB_SETITEMDATA = 410;
inline constexpr UINT LB_GETCARETINDEX = 415;
// Equal to CBN_SELCHANGE. Numbers of notifications are only unique within one class of control.
inline constexpr UINT LBN_SELCHANGE = 1;

// ---- tab ------------------------------------------------------------------------------------------------------------
inline constexpr const WCHAR* WC_TABCONTROL = u"SysTabControl32";
inline constexpr UINT TCM_GETITEMCOUNT = 0x1304;
inline constexpr UINT TCM_GETCURSEL = 0x130B;
inline constexpr UINT TCM_SETCURSEL = 0x130C;
inline constexpr UINT TCM_INSERTITEMW = 0x133E;
inline constexpr UINT TCN_SELCHANGE = static_cast<UINT>(-551);
// Sent before the change, and a result of TRUE forbids it. TCN_SELCHANGE follows once the new page
// is selected.
inline constexpr UINT TCN_SELCHANGING = static_cast<UINT>(-552);
inline constexpr UINT TCM_GETITEMRECT = 0x130A;
inline constexpr UINT TCM_ADJUSTRECT = 0x1328;   // what a control of the given size leaves to the page
inline constexpr UINT TCM_SETITEMSIZE = 0x1329;
inline constexpr UINT TCM_GETITEMW = 0x133C;
inline constexpr UINT TCIF_TEXT = 1;
inline constexpr UINT TCIF_IMAGE = 2;
inline constexpr UINT TCIF_PARAM = 8;
inline constexpr UINT TCS_VERTICAL = 0x80;
inline constexpr UINT TCS_FIXEDWIDTH = 0x400;
inline constexpr UINT TCS_FOCUSONBUTTONDOWN = 0x1000;
inline constexpr UINT TCS_OWNERDRAWFIXED = 0x2000;
// The mask says which members count, in both directions; a member whose TCIF bit is missing is
// neither read nor filled.
struct TCITEMW {
    UINT mask;
    DWORD dwState, dwStateMask;
    WCHAR* pszText;
    // cchTextMax counts characters, not bytes, and matters when a text is fetched into pszText.
    int cchTextMax, iImage;
    LPARAM lParam;
};
// Three members of 4 bytes and 4 of padding put pszText at 16; two ints and lParam then end at 40.
static_assert(sizeof(TCITEMW) == 40);

// ---- tooltip --------------------------------------------------------------------------------------------------------
inline constexpr const WCHAR* TOOLTIPS_CLASS = u"tooltips_class32";
// Messages from 1024 on are numbered by each class for itself, so they mean something only to a
// window of that class.
inline constexpr UINT TTM_SETDELAYTIME = 1027;
inline constexpr UINT TTM_SETTIPBKCOLOR = 1043;
inline constexpr UINT TTM_SETTIPTEXTCOLOR = 1044;
inline constexpr UINT TTM_SETMAXTIPWIDTH = 1048;
inline constexpr UINT TTM_SETMARGIN = 1050;
inline constexpr UINT TTM_ADDTOOLW = 1074;
inline constexpr UINT TTM_NEWTOOLRECTW = 1076;
inline constexpr UINT TTM_GETTOOLINFOW = 1077;
inline constexpr UINT TTM_UPDATETIPTEXTW = 1081;
inline constexpr UINT TTN_GETDISPINFOW = static_cast<UINT>(-530);
// With this flag uId holds a window handle instead of a number, which is why it is as wide as a
// pointer.
inline constexpr UINT TTF_IDISHWND = 1;
inline constexpr UINT TTF_CENTERTIP = 2;
// Lets the tooltip watch the mouse messages of the tool's window by itself; otherwise the owner
// has to pass them on.
inline constexpr UINT TTF_SUBCLASS = 0x10;
inline constexpr UINT TTDT_AUTOPOP = 2;
inline constexpr UINT TTDT_INITIAL = 3;
inline constexpr UINT TTS_ALWAYSTIP = 1;
struct TTTOOLINFOW {
    UINT cbSize, uFlags;
    HWND hwnd;
    UINT_PTR uId;
    RECT rect;
    HINSTANCE hinst;
    WCHAR* lpszText;
    LPARAM lParam;
    void* lpReserved;
};
static_assert(sizeof(TTTOOLINFOW) == 72);
// The receiver answers with a short text in szText, 80 characters with the closing null, or points
// lpszText to a longer one that must stay valid after the return.
struct NMTTDISPINFOW {
    NMHDR hdr;
    WCHAR* lpszText;
    WCHAR szText[80];
    HINSTANCE hinst;
    UINT uFlags;
    LPARAM lParam;
};

// ---- list view ------------------------------------------------------------------------------------------------------
inline constexpr const WCHAR* WC_LISTVIEW = u"SysListView32";
// The view is a number in the low two bits; the styles that follow are flags.
inline constexpr DWORD LVS_REPORT = 1;
inline constexpr DWORD LVS_SINGLESEL = 4;
inline constexpr DWORD LVS_SHOWSELALWAYS = 8;
inline constexpr DWORD LVS_OWNERDRAWFIXED = 0x400;
inline constexpr DWORD LVS_NOSCROLL = 0x2000;
inline constexpr DWORD LVS_NOCOLUMNHEADER = 0x4000;
inline constexpr UINT LVIF_STATE = 8;
inline constexpr int LVSIL_NORMAL = 0;
inline constexpr int LVSIL_SMALL = 1;
inline constexpr UINT LVM_SETIMAGELIST = 0x1003;
inline constexpr UINT LVM_GETITEMCOUNT = 0x1004;
// The A and W forms have numbers of their own and take LVITEMA and LVITEMW. A mismatch compiles,
// since the message carries only an LPARAM.
inline constexpr UINT LVM_INSERTITEMA = 0x1007;
inline constexpr UINT LVM_DELETEALLITEMS = 0x1009;
// The search starts after the given index, so -1 includes the first item. The answer -1 ends a
// loop over the selected items.
inline constexpr UINT LVM_GETNEXTITEM = 0x100C;
inline constexpr UINT LVM_HITTEST = 0x1012;
inline constexpr UINT LVM_GETHEADER = 0x101F;
// Only the bits in stateMask change, so a caller that leaves the mask at zero changes nothing. The
// index -1 means all items.
inline constexpr UINT LVM_SETITEMSTATE = 0x102B;
inline constexpr UINT LVM_GETITEMTEXTA = 0x102D;
// The comparison gets the lParam values of two items. With LVM_SORTITEMSEX it gets their indexes
// instead, so the functions can't be swapped.
inline constexpr UINT LVM_SORTITEMS = 0x1030;
inline constexpr UINT LVM_GETSELECTEDCOUNT = 0x1032;
inline constexpr UINT LVM_SETICONSPACING = 0x1035;
inline constexpr UINT LVM_SETEXTENDEDLISTVIEWSTYLE = 0x1036;
inline constexpr UINT LVM_SETTOOLTIPS = 0x104A;
inline constexpr UINT LVM_SETITEMW = 0x104C;
inline constexpr UINT LVM_INSERTITEMW = 0x104D;
inline constexpr UINT LVM_SORTITEMSEX = 0x1051;
inline constexpr UINT LVM_FINDITEMW = 0x1053;
inline constexpr UINT LVM_INSERTCOLUMNW = 0x1061;
inline constexpr UINT LVM_GETITEMTEXTW = 0x1073;
inline constexpr UINT LVM_SETITEMTEXTW = 0x1074;
inline constexpr UINT LVN_ITEMCHANGED = static_cast<UINT>(-101);
inline constexpr UINT LVN_COLUMNCLICK = static_cast<UINT>(-108);
inline constexpr UINT LVN_GETDISPINFOW = static_cast<UINT>(-177);
inline constexpr UINT LVIF_TEXT = 1;
inline constexpr UINT LVIF_IMAGE = 2;
inline constexpr UINT LVIF_PARAM = 4;
inline constexpr UINT LVIS_FOCUSED = 1;
inline constexpr UINT LVIS_SELECTED = 2;
inline constexpr UINT LVNI_FOCUSED = 1;
inline constexpr UINT LVNI_SELECTED = 2;
inline constexpr UINT LVCF_FMT = 1;
inline constexpr UINT LVCF_WIDTH = 2;
inline constexpr UINT LVCF_TEXT = 4;
inline constexpr UINT LVCF_SUBITEM = 8;
inline constexpr UINT LVFI_PARAM = 1;
// Extended styles are a separate set, given by LVM_SETEXTENDEDLISTVIEWSTYLE. As a window style
// this value would mean LVS_REPORT.
inline constexpr UINT LVS_EX_GRIDLINES = 1;
inline constexpr UINT LVS_EX_FULLROWSELECT = 0x20;
// The part that doesn't depend on the character type. It ends at 20, and padding puts pszText at
// 24 in both forms of the item.
struct LVITEMBASE {
    UINT mask;
    int iItem, iSubItem;
    UINT state, stateMask;
};
template<class Character>
struct ListViewItem : LVITEMBASE {
    Character* pszText;
    int cchTextMax, iImage;
    LPARAM lParam;
};
using LVITEMW = ListViewItem<WCHAR>;
using LVITEMA = ListViewItem<char>;
struct LVCOLUMNW {
    UINT mask;
    int fmt, cx;
    WCHAR* pszText;
    int cchTextMax, iSubItem, iImage, iOrder;
};
// The caller fills in pt, and the list view answers in the rest; iItem is -1 where there is no
// item.
struct LVHITTESTINFO {
    POINT pt;
    UINT flags;
    int iItem, iSubItem;
};
struct LVFINDINFOW {
    UINT flags;
    const WCHAR* psz;
    LPARAM lParam;
    POINT pt;
    UINT vkDirection;
};
// Compare both states to find what changed: from 1 (focused) to 3 (focused and selected), 3 & ~1 =
// 2, so the item has just been selected.
struct NMLISTVIEW {
    NMHDR hdr;
    int iItem, iSubItem;
    UINT uNewState, uOldState, uChanged;
    POINT ptAction;
    LPARAM lParam;
};
// The mask tells what the list view wants to know; the receiver fills in those members of item.
struct NMLVDISPINFOW {
    NMHDR hdr;
    LVITEMW item;
};

// ---- list view's header ---------------------------------------------------------------------------------------------
inline constexpr const WCHAR* WC_HEADER = u"SysHeader32";
inline constexpr UINT HDM_GETITEMCOUNT = 0x1200;
inline constexpr UINT HDM_GETITEMW = 0x120B;
inline constexpr UINT HDM_SETITEMW = 0x120C;
inline constexpr UINT HDN_ITEMCHANGEDW = static_cast<UINT>(-321);
inline constexpr UINT HDN_ITEMCLICKW = static_cast<UINT>(-322);
inline constexpr UINT HDI_WIDTH = 1;
inline constexpr UINT HDI_TEXT = 2;
inline constexpr UINT HDI_FORMAT = 4;
inline constexpr UINT HDI_LPARAM = 8;
inline constexpr UINT HDI_BITMAP = 0x10;
// The arrows are bits of fmt, which is set as a whole. Read it with HDI_FORMAT, clear both arrow
// bits, add one and write it back, or the alignment is lost.
inline constexpr int HDF_SORTDOWN = 0x200;
inline constexpr int HDF_SORTUP = 0x400;
inline constexpr int HDF_BITMAP_ON_RIGHT = 0x1000;
inline constexpr int HDF_BITMAP = 0x2000;
struct HDITEMW {
    UINT mask;
    int cxy;
    WCHAR* pszText;
    HBITMAP hbm;
    int cchTextMax, fmt;
    LPARAM lParam;
    int iImage, iOrder;
    UINT type;
    void* pvFilter;
    UINT state;
};
// The int pairs leave no gaps, but type and state are each followed by 4 bytes of padding.
static_assert(sizeof(HDITEMW) == 72);
struct NMHEADERW {
    NMHDR hdr;
    int iItem, iButton;
    // May be null, so test it before reading the item.
    HDITEMW* pitem;
};

// ---- tree view ------------------------------------------------------------------------------------------------------
inline constexpr const WCHAR* WC_TREEVIEW = u"SysTreeView32";
inline constexpr DWORD TVS_HASBUTTONS = 1;
inline constexpr DWORD TVS_HASLINES = 2;
inline constexpr DWORD TVS_LINESATROOT = 4;
inline constexpr DWORD TVS_EDITLABELS = 8;
inline constexpr DWORD TVS_SHOWSELALWAYS = 0x20;
inline constexpr DWORD TVS_INFOTIP = 0x800;
inline constexpr UINT TVM_DELETEITEM = 0x1101;
inline constexpr UINT TVM_EXPAND = 0x1102;
inline constexpr UINT TVM_SETIMAGELIST = 0x1109;
inline constexpr UINT TVM_GETNEXTITEM = 0x110A;
inline constexpr UINT TVM_SELECTITEM = 0x110B;
inline constexpr UINT TVM_GETEDITCONTROL = 0x110F;
inline constexpr UINT TVM_HITTEST = 0x1111;
inline constexpr UINT TVM_ENDEDITLABELNOW = 0x1116;
inline constexpr UINT TVM_INSERTITEMW = 0x1132;
inline constexpr UINT TVM_GETITEMW = 0x113E;
inline constexpr UINT TVM_SETITEMW = 0x113F;
inline constexpr UINT TVM_EDITLABELW = 0x1141;
inline constexpr UINT TVN_KEYDOWN = static_cast<UINT>(-412);
inline constexpr UINT TVN_SELCHANGED = static_cast<UINT>(-451);
inline constexpr UINT TVN_BEGINDRAG = static_cast<UINT>(-456);
inline constexpr UINT TVN_BEGINLABELEDIT = static_cast<UINT>(-459);
// A null pszText in the item means that the edit was cancelled; otherwise a result of TRUE accepts
// the new label.
inline constexpr UINT TVN_ENDLABELEDIT = static_cast<UINT>(-460);
// The TVGN values name one relation or role each and can't be combined. TVM_SELECTITEM takes the
// same numbers, there with TVGN_CARET for the selection and TVGN_DROPHILITE for the drop target.
inline constexpr UINT TVGN_ROOT = 0;
inline constexpr UINT TVGN_NEXT = 1;
inline constexpr UINT TVGN_PARENT = 3;
inline constexpr UINT TVGN_CHILD = 4;
inline constexpr UINT TVGN_DROPHILITE = 8;
inline constexpr UINT TVGN_CARET = 9;
inline constexpr UINT TVGN_LASTVISIBLE = 10;
inline constexpr UINT TVE_COLLAPSE = 1;
inline constexpr UINT TVE_EXPAND = 2;
inline constexpr UINT TVIF_TEXT = 1;
inline constexpr UINT TVIF_IMAGE = 2;
inline constexpr UINT TVIF_PARAM = 4;
inline constexpr UINT TVIF_STATE = 8;
inline constexpr UINT TVIF_HANDLE = 0x10;
inline constexpr UINT TVIF_SELECTEDIMAGE = 0x20;
inline constexpr UINT TVIF_CHILDREN = 0x40;
inline constexpr UINT TVIS_SELECTED = 2;
inline constexpr UINT TVIS_EXPANDED = 0x20;
inline constexpr UINT TVHT_NOWHERE = 1;
// Hit results are bits, so one test can cover several parts: icon or label is 2 | 4 = 6.
inline constexpr UINT TVHT_ONITEMICON = 2;
inline constexpr UINT TVHT_ONITEMLABEL = 4;
inline constexpr UINT TVHT_ONITEMINDENT = 8;
inline constexpr UINT TVHT_ONITEMBUTTON = 0x10;
inline constexpr UINT TVHT_ONITEMRIGHT = 0x20;
// Three neighbouring marks, -0x10000, -0xFFFF and -0xFFFE, not items. Code that takes an HTREEITEM
// has to compare with them before it follows the pointer.
inline const HTREEITEM TVI_ROOT = reinterpret_cast<HTREEITEM>(std::intptr_t{-0x10000});
inline const HTREEITEM TVI_FIRST = reinterpret_cast<HTREEITEM>(std::intptr_t{-0xFFFF});
inline const HTREEITEM TVI_LAST = reinterpret_cast<HTREEITEM>(std::intptr_t{-0xFFFE});
struct TVITEMW {
    UINT mask;
    HTREEITEM hItem;
    UINT state, stateMask;
    WCHAR* pszText;
    int cchTextMax, iImage, iSelectedImage, cChildren;
    LPARAM lParam;
};
// The mask is padded to 8 so that hItem is aligned; four ints after pszText bring lParam to 48.
static_assert(sizeof(TVITEMW) == 56);
struct TVINSERTSTRUCTW {
    HTREEITEM hParent, hInsertAfter;
    TVITEMW item;
};
struct TVHITTESTINFO {
    POINT pt;
    UINT flags;
    HTREEITEM hItem;
};
// For a change of selection, itemOld is the item that lost it and itemNew the one that got it;
// ptDrag belongs to TVN_BEGINDRAG.
struct NMTREEVIEWW {
    NMHDR hdr;
    UINT action;
    TVITEMW itemOld, itemNew;
    POINT ptDrag;
};
struct NMTVDISPINFOW {
    NMHDR hdr;
    TVITEMW item;
};
struct NMTVKEYDOWN {
    NMHDR hdr;
    WORD wVKey;
    UINT flags;
};

// ---- combo box with pictures, progress bar --------------------------------------------------------------------------
inline constexpr const WCHAR* WC_COMBOBOXEX = u"ComboBoxEx32";
inline constexpr UINT CBEM_SETIMAGELIST = 1026;
inline constexpr UINT CBEM_INSERTITEMW = 1035;
inline constexpr UINT CBEM_GETITEMW = 1037;
// These bits differ from the TVIF and LVIF ones: 4 is the selected image here but PARAM there.
inline constexpr UINT CBEIF_TEXT = 1;
inline constexpr UINT CBEIF_IMAGE = 2;
inline constexpr UINT CBEIF_SELECTEDIMAGE = 4;
inline constexpr UINT CBEIF_INDENT = 0x10;
inline constexpr UINT CBEIF_LPARAM = 0x20;
struct COMBOBOXEXITEMW {
    UINT mask;
    // The index is as wide as a pointer, unlike iItem in a list view; -1 inserts at the end.
    INT_PTR iItem;
    WCHAR* pszText;
    int cchTextMax, iImage, iSelectedImage, iOverlay, iIndent;
    LPARAM lParam;
};
static_assert(sizeof(COMBOBOXEXITEMW) == 56);
inline constexpr const WCHAR* PROGRESS_CLASS = u"msctls_progress32";
inline constexpr UINT PBM_SETMARQUEE = 1034;   // on, milliseconds of a step
// PBM_SETMARQUEE needs a bar with this style.
inline constexpr DWORD PBS_MARQUEE = 8;

// ---- image lists ----------------------------------------------------------------------------------------------------
inline constexpr UINT ILC_MASK = 1;
// The colour values are bits per pixel, 4 and 24, and are joined with ILC_MASK by OR.
inline constexpr UINT ILC_COLOR4 = 4;
inline constexpr UINT ILC_COLOR24 = 0x18;
HIMAGELIST ImageList_Create(int cx, int cy, UINT uFlags, int nFirst, int nGrow);
// Answers the index of the first new picture, or -1. A wide bitmap is cut by the list's cx: 64
// pixels at 16 each give four pictures.
int ImageList_Add(HIMAGELIST hImages, HBITMAP hBitmap, HBITMAP hMask);
// Pixels of the colour crMask become transparent, which takes the place of a mask bitmap.
int ImageList_AddMasked(HIMAGELIST hImages, HBITMAP hBitmap, COLORREF crMask);
BOOL ImageList_Destroy(HIMAGELIST hImages);
// A picture that follows the pointer. Places are in the window's client area, without a window on the screen.
BOOL ImageList_BeginDrag(HIMAGELIST hImages, int nImage, int dxHotspot, int dyHotspot);
// Goes between ImageList_BeginDrag and the moves. ImageList_DragLeave undoes it, and
// ImageList_EndDrag comes last.
BOOL ImageList_DragEnter(HWND hwnd, int x, int y);
BOOL ImageList_DragMove(int x, int y);
BOOL ImageList_DragLeave(HWND hwnd);
void ImageList_EndDrag();
