// A driver's property sheets with two pages. It writes down what it is asked, under the printer's name.
#include <memory>
#include <string>
#include "platform/driver.h"

namespace {

constexpr int ID_COPIES = 1002, ID_STAY = 1003;
constexpr WORD PAGE_TEMPLATE = 110;

// The state of one open sheet, reached through UserData from Answer and ApplyAll and through the
// page's lParam from the dialogs. The records point at the pages and the pages at the titles, so a
// Sheet must stay where it was allocated.
struct Sheet {
    std::u16string name;
    DOCUMENTPROPERTYHEADER* header;
    WCHAR titles[2][8] = {u"Basic", u"More"};
    DLGPAGE pages[2] = {};
    COMPROPSHEETUI records = {};
    // The page that is initialised first, whichever that is. ApplyAll reads the copies from it.
    HWND first = nullptr;
    int copies = 0;
};

void Note(const Sheet& sheet, const std::u16string& text) { OutputDebugStringW((sheet.name + u": " + text).c_str()); }

std::u16string GetNotification(UINT code) {
    constexpr const WCHAR* NAMES[] = {u"active", u"leave", u"apply", u"reset", u"has help", u"help"};
    // The codes count downwards from PSN_SETACTIVE, so PSN_APPLY, two below it, gives index 2. A
    // code above it wraps to a huge unsigned index and ends as "?".
    const UINT index = PSN_SETACTIVE - code;
    return index < std::size(NAMES) ? NAMES[index] : u"?";
}

INT_PTR PageProcedure(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    // Has to come before the pointer is read back. Messages that arrive earlier than WM_INITDIALOG
    // find null and are left to the default handling.
    if (uMessage == WM_INITDIALOG) SetWindowLongPtrW(hwnd, DWLP_USER, lParam);
    const auto* page = reinterpret_cast<PROPSHEETPAGEW*>(GetWindowLongPtrW(hwnd, DWLP_USER));
    if (!page) return FALSE;
    Sheet& sheet = *reinterpret_cast<Sheet*>(page->lParam);
    const std::u16string title = page->pszTitle;
    if (uMessage == WM_INITDIALOG) {
        Note(sheet, title + u" made");
        if (!sheet.first) sheet.first = hwnd;
    }
    if (uMessage == WM_DESTROY) Note(sheet, title + u" destroyed");
    if (uMessage == WM_COMMAND && LOWORD(wParam) > ID_STAY) Note(sheet, title + u" gets the command of another control");
    // Tells the sheet that the page has changes, which enables its Apply button.
    if (uMessage == WM_COMMAND && HIWORD(wParam) == EN_CHANGE) SendMessageW(GetParent(hwnd), PSM_CHANGED, 0, 0);
    if (uMessage != WM_NOTIFY) return FALSE;
    const auto& notification = *reinterpret_cast<PSHNOTIFY*>(lParam);
    // With PSN_APPLY a nonzero lParam means that the sheet is closing, not just applying.
    Note(sheet, title + u" " + GetNotification(notification.hdr.code) + (notification.lParam ? u" finally" : u""));
    const bool stays = notification.hdr.code == PSN_KILLACTIVE && IsDlgButtonChecked(hwnd, ID_STAY);
    // A dialog procedure passes its answer through DWLP_MSGRESULT, and TRUE only says that there
    // is one. For PSN_KILLACTIVE 1 keeps the page in front; the other notifications get 0.
    SetWindowLongPtrW(hwnd, DWLP_MSGRESULT, stays);
    return TRUE;
}

// Runs when the settings are applied and keeps the number in the sheet; Answer writes it to the
// caller's DEVMODE once the result is known.
LONG ApplyAll(CPSUICBPARAM* pParam) {
    Sheet& sheet = *reinterpret_cast<Sheet*>(pParam->UserData);
    WCHAR text[8] = {};
    GetDlgItemTextW(sheet.first, ID_COPIES, text, static_cast<int>(std::size(text)));
    // An empty box or one without leading digits gives 0.
    sheet.copies = static_cast<int>(wcstol(text, nullptr, 10));
    Note(sheet, u"take over");
    pParam->Result = CPSUI_OK;
    return CPSUICB_ACTION_ITEMS_APPLIED;
}

LONG Start(PROPSHEETUI_INFO& info) {
    auto sheet = std::make_unique<Sheet>();
    sheet->header = reinterpret_cast<DOCUMENTPROPERTYHEADER*>(info.lParamInit);
    sheet->name = sheet->header->pszPrinterName;
    Note(*sheet, u"start");
    // Returning here frees the sheet, as UserData has not been given it yet.
    if (sheet->name == u"Refusing") return 0;
    // Also leaves UserData unset while reporting success, which is why Answer checks for a missing
    // sheet.
    if (sheet->name == u"Quitting") return PostQuitMessage(0), 1;
    for (int n = 0; n < 2; ++n) sheet->pages[n] = {sizeof(DLGPAGE), 0, PageProcedure, sheet->titles[n], 0, {PAGE_TEMPLATE}};
    sheet->records.cbSize = sizeof(COMPROPSHEETUI);
    sheet->records.hInstCaller = GetModuleHandleW(u"Sheets.dll");
    sheet->records.UserData = reinterpret_cast<ULONG_PTR>(sheet.get());
    sheet->records.pfnCallBack = ApplyAll;
    sheet->records.pDlgPage = sheet->pages;
    sheet->records.cDlgPage = 2;
    DWORD count = 0;
    const LONG_PTR group = info.pfnComPropSheet(info.hComPropSheet, CPSFUNC_ADD_PCOMPROPSHEETUIW, reinterpret_cast<LPARAM>(&sheet->records),
                                                reinterpret_cast<LPARAM>(&count));
    // The index counts from zero, so this opens the page titled "More".
    if (sheet->name == u"Second") info.pfnComPropSheet(info.hComPropSheet, CPSFUNC_SET_HSTARTPAGE, group, 1);
    info.Result = count;
    // From here on UserData owns the sheet, until Answer deletes it at PROPSHEETUI_REASON_DESTROY.
    info.UserData = reinterpret_cast<ULONG_PTR>(sheet.release());
    return 1;
}

LONG Answer(PROPSHEETUI_INFO* pInfo, LPARAM lParam) {
    if (pInfo->Reason == PROPSHEETUI_REASON_INIT) return Start(*pInfo);
    auto* sheet = reinterpret_cast<Sheet*>(pInfo->UserData);
    if (!sheet) return 1;
    if (pInfo->Reason == PROPSHEETUI_REASON_GET_INFO_HEADER) Note(*sheet, u"header");
    if (pInfo->Reason == PROPSHEETUI_REASON_GET_ICON) Note(*sheet, u"icon");
    if (pInfo->Reason == PROPSHEETUI_REASON_SET_RESULT) {
        pInfo->Result = static_cast<ULONG_PTR>(reinterpret_cast<SETRESULT_INFO*>(lParam)->Result);
        Note(*sheet, pInfo->Result ? u"result" : u"cancelled");
        // Only an accepted sheet changes the output, and only if the caller supplied one.
        if (pInfo->Result && sheet->header->pdmOut) sheet->header->pdmOut->dmCopies = static_cast<SHORT>(sheet->copies);
    }
    if (pInfo->Reason == PROPSHEETUI_REASON_DESTROY) {
        Note(*sheet, u"end");
        delete sheet;
    }
    return 1;
}

}   // namespace

EXPORTED LONG DrvDocumentPropertySheets(PROPSHEETUI_INFO* pInfo, LPARAM lParam) { return Answer(pInfo, lParam); }
