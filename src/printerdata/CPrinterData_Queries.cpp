#include <algorithm>
#include "api/PrivateBlocks.h"
#include "common/GdiHandles.h"
#include "common/HostInfo.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/ModelTests.h"
#include "platform/windows.h"
#include "printerdata/CPrinterData.h"
#include "settings/Finishing.h"

namespace {

constexpr int TENTHS_PER_INCH = 254;   // of a millimetre

// How the page lies on its sheet. With several pages on a sheet the caller may propose the orientation of the whole;
// a booklet of kind 1 keeps the document's.
struct PageOrientation {
    bool bLandscape, bSheetTurned;

    PageOrientation(const DEVMODEW& mode, const PD_MAIN* pMain, DWORD dwLayout) {
        const bool bKept = pMain && pMain->Booklet.bBooklet && pMain->Booklet.nBookletKind == 1;
        const bool bProposed = pMain && pMain->wPagesPerSheet >= 2 && dwLayout != 0 && !bKept;
        bLandscape = (bProposed ? dwLayout : static_cast<DWORD>(mode.dmOrientation)) == DMORIENT_LANDSCAPE;
        bSheetTurned = pMain && pMain->Nup.bTurned && !bKept;
    }
    bool IsSheetLandscape() const { return bLandscape != bSheetTurned; }
};

RECT GetScreenRect() {
    RECT rect{};
    GetWindowRect(GetDesktopWindow(), &rect);
    return rect;
}

}   // namespace

// ---- page geometry, in dots of the current resolution ---------------------------------------------------------------------------

BOOL CPrinterData::GetImageableSize(SIZE* pSize, DWORD dwLayout, const void*) {
    if (!pSize) return FALSE;
    *pSize = {};
    ValidateResolution();
    const DEVMODEW* pMode = GetDevModeW();
    const MD_BASE* pBase = GetModelHeader();
    const auto* pPaper = AsRecord<MD_PAPERSIZE>(GetDestMediaSize());
    if (!pMode || !pBase || !pPaper) return FALSE;
    const bool bLandscape = PageOrientation(*pMode, GetMainPrivateData(), dwLayout).IsSheetLandscape();
    pSize->cx = MulDiv(bLandscape ? pPaper->PrintableLandWidth : pPaper->PrintablePortWidth, pMode->dmPrintQuality, pBase->RefResolutionX);
    pSize->cy = MulDiv(bLandscape ? pPaper->PrintableLandLength : pPaper->PrintablePortLength, pMode->dmYResolution, pBase->RefResolutionY);
    return TRUE;
}

BOOL CPrinterData::GetPhysicalPageSize(SIZE* pSize, DWORD dwLayout) {
    if (!pSize) return FALSE;
    *pSize = {};
    ValidateResolution();
    const DEVMODEW* pMode = GetDevModeW();
    const auto* pPaper = AsRecord<MD_PAPERSIZE>(GetDestMediaSize());
    const PD_MAIN* pMain = GetMainPrivateData();
    if (!pMode || !GetModelHeader() || !pPaper || !pMain) return FALSE;
    pSize->cx = MulDiv(pPaper->PageSizeWidth, pMode->dmPrintQuality, TENTHS_PER_INCH);
    pSize->cy = MulDiv(pPaper->PageSizeLength, pMode->dmYResolution, TENTHS_PER_INCH);
    if (PageOrientation(*pMode, pMain, dwLayout).IsSheetLandscape()) std::swap(pSize->cx, pSize->cy);
    return TRUE;
}

BOOL CPrinterData::GetImageableOrigin(POINT* pOrigin, DWORD dwLayout) {
    if (!pOrigin) return FALSE;
    *pOrigin = {};
    ValidateResolution();
    const DEVMODEW* pMode = GetDevModeW();
    const auto* pPaper = AsRecord<MD_PAPERSIZE>(GetDestMediaSize());
    const PD_MAIN* pMain = GetMainPrivateData();
    if (!pMode || !pPaper || !pMain) return FALSE;

    const bool bLandscape = PageOrientation(*pMode, pMain, dwLayout).IsSheetLandscape();
    pOrigin->x = MulDiv(bLandscape ? pPaper->PageOffsetLandX : pPaper->PageOffsetPortX, pMode->dmPrintQuality, TENTHS_PER_INCH);
    pOrigin->y = MulDiv(bLandscape ? pPaper->PageOffsetLandY : pPaper->PageOffsetPortY, pMode->dmYResolution, TENTHS_PER_INCH);
    return TRUE;
}

DWORD CPrinterData::GetPrintOrientation(DWORD dwLayout) {
    const DEVMODEW* pMode = GetDevModeW();
    const PD_MAIN* pMain = GetMainPrivateData();
    const bool bLandscape = pMode && pMain && PageOrientation(*pMode, pMain, dwLayout).IsSheetLandscape();
    return bLandscape ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT;
}

// ---- system -----------------------------------------------------------------------------------------------------------------------

DRIVER_SYSTEM_INFO* CPrinterData::GetSystemInfo() {
    m_pSystemInfo = std::make_unique<DRIVER_SYSTEM_INFO>();
    return FillSystemInfo(*this, m_pSystemInfo.get()) ? m_pSystemInfo.get() : nullptr;
}

BOOL CPrinterData::IsWindowsVistaOrLater() { return ::IsWindowsVistaOrLater(); }
BOOL CPrinterData::IsWindows2003OrLater() { return ::IsWindows2003OrLater(); }
BYTE CPrinterData::IsWindows7OrLater() { return ::IsWindows7OrLater(); }
BYTE CPrinterData::IsWindows8OrLater() { return ::IsWindows8OrLater(); }
BYTE CPrinterData::IsWindows10OrLater() { return ::IsWindows10OrLater(); }
DWORD CPrinterData::GetWindowsVersionId() { return ::GetWindowsVersionId(); }

BYTE CPrinterData::IsHighDPI() { return GetScreenDpi() >= 144; }
BYTE CPrinterData::IsMediumDPI() {
    const int nDpi = GetScreenDpi();
    return nDpi >= 120 && nDpi < 144;
}
DWORD CPrinterData::GetScreenWidth() { return static_cast<DWORD>(GetScreenRect().right); }
DWORD CPrinterData::GetScreenHeight() { return static_cast<DWORD>(GetScreenRect().bottom); }

// ---- model and settings -------------------------------------------------------------------------------------------------------------

BOOL CPrinterData::CheckPunchStapleModel() { return ::CheckPunchStapleModel(GetModelHeader()); }

BOOL CPrinterData::IsPrintedCoverSet() {
    const PD_MAIN* pMain = GetMainPrivateData();
    if (!pMain || !pMain->Cover.bCover) return FALSE;
    const PD_MAIN_CoverPrint& print = pMain->CoverPrint;
    if (pMain->Booklet.bBooklet) return print.bFrontOutside || print.bFrontInside || print.bBackInside;
    return print.bFrontInside || print.bBackOutside;
}

BOOL CPrinterData::CheckOutputBinOption() {
    const PD_MAIN* pMain = GetMainPrivateData();
    const MD_BASE* pBase = GetModelHeader();
    if (!pMain || !pBase || !pBase->Flags6.ReverseBooklet || !pMain->Booklet.bBooklet) return FALSE;
    const auto* pBin = AsRecord<MD_OUTPUTBIN>(GetCurrentOutputBinRecord());
    if (!pBin || pBin->ValueID != BIN_FOLDING_TRAY) return FALSE;
    return IsStapledInFold(*pMain) || pMain->Booklet.nBookletFold == 2;
}
