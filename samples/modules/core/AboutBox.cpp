/*
 * Fills and runs a modal dialog that names the printer, the driver module's version and a note.
 * ShowAboutBox passes the address of a local About through DialogBoxParamW; AboutProc gets it back
 * with WM_INITDIALOG and hands it to FillIn. The local outlives each use of that address, because
 * DialogBoxParamW returns only after EndDialog.
 */
#include "AboutBox.h"
#include "SheetRows.h"
#include "SheetTexts.h"
#include "api/CApiModuleMgr.h"
#include "api/CApiPrinterData.h"

namespace {

enum AboutControl : int { PRINTER = 1001, VERSION = 1002, NOTE = 1003 };
constexpr WORD DIALOG = 101;

struct About {
    CApiPrinterData& printer;
    HMODULE hModule;
};

void FillIn(HWND hwnd, const About& about) {
    CApiPrinterData& printer = about.printer;
    WCHAR szPath[MAX_PATH] = {}, szVersion[100];
    GetModuleFileNameW(about.hModule, szPath, MAX_PATH);
    CApiModuleMgr* const pModuleMgr = printer.GetModuleMgr();
    // The version packs four 16-bit numbers, highest first, and the text gets the upper three:
    // 0x0003000C00050007 gives 3, 12 and 5. Without a module manager all three are 0.
    const ULONGLONG ullVersion = pModuleMgr ? pModuleMgr->GetFileVersion(szPath) : 0;
    FormatW(szVersion, std::size(szVersion), GetText(printer, TEXT_VERSION).c_str(), static_cast<DWORD>(ullVersion >> 48),
            static_cast<DWORD>(ullVersion >> 32 & 0xFFFF), static_cast<DWORD>(ullVersion >> 16 & 0xFFFF));
    SetWindowTextW(hwnd, GetPlainText(printer, TEXT_ABOUT).c_str());
    SetDlgItemTextW(hwnd, PRINTER, printer.GetFriendlyPrinterName());
    SetDlgItemTextW(hwnd, VERSION, szVersion);
    SetDlgItemTextW(hwnd, NOTE, GetText(printer, TEXT_NOTE).c_str());
    SetDlgItemTextW(hwnd, IDOK, GetText(printer, TEXT_OK).c_str());
}

INT_PTR AboutProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    if (uMessage == WM_INITDIALOG) return FillIn(hwnd, *reinterpret_cast<const About*>(lParam)), TRUE;
    if (uMessage != WM_COMMAND || (LOWORD(wParam) != IDOK && LOWORD(wParam) != IDCANCEL)) return FALSE;
    return EndDialog(hwnd, IDOK), TRUE;
}

}   // namespace

void ShowAboutBox(HWND hwndOwner, HMODULE hModule, CApiPrinterData& printer) {
    About about{printer, hModule};
    DialogBoxParamW(hModule, MakeIntResourceW(DIALOG), hwndOwner, AboutProc, reinterpret_cast<LPARAM>(&about));
}
