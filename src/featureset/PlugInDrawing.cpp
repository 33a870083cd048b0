/*
 * Puts a text or a bitmap on the page through the objects that the owner hands out. A text is
 * drawn as an outline at a fixed height, scaled to its size in dots, moved to its place and filled
 * with a colour or a pattern. A bitmap is read as 24-bit pixels, turned to the nearest quarter and
 * handed on in a record. The printer setup steers both: raster mode and page language affect how a
 * text is filled, and raster mode decides who draws a bitmap.
 */
#include "featureset/PlugInDrawing.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>
#include "api/ModelIds.h"
#include "api/PrinterSetup.h"
#include "api/PrivateBlocks.h"
#include "common/TextConvert.h"
#include "featureset/Dib24.h"
#include "settings/Resolution.h"
#include "tabprint/CAffineMatrix.h"
#include "tabprint/OutlineFill.h"
#include "tabprint/TabPlace.h"

namespace {

constexpr LONG OUTLINE_HEIGHT = 500;   // in which outlines are made, to be scaled

struct JobSettings {
    CApiPrinterData& printer;
    const PRINTER_SETUP& setup;
    const DEVMODEW& devMode;
    const PD_MAIN& main;

    bool IsRaster() const { return setup.RasterFlags.bRasterMode; }
    bool IsLanguage(PdlId nPDL) const { return !IsRaster() && setup.bPdlID == nPDL; }
};

// ---- texts --------------------------------------------------------------------------------------------------------------------------

// The font's height in dots.
LONG GetTextHeight(const JobSettings& job, double dPoints) {
    // The vertical resolution counts, as this is a height: 36 points at 600 dots per inch are 36 *
    // 600 / 72 = 300 dots.
    return ToDot(dPoints * GetDotsPerInch(job.printer, job.devMode).y / POINTS_PER_INCH);
}

void Place(TextOutline& outline, LONG lHeight, LONG x, LONG y) {
    CAffineMatrix matrix, move;
    matrix.SetScale(static_cast<double>(lHeight) / OUTLINE_HEIGHT);
    move.SetTranslation(x, y);
    matrix.Multiply(move);
    for (POINT& point : outline.points) {
        const CAffinePoint placed = matrix.Transform(CAffinePoint(point.x, point.y));
        point = {ToDot(placed.x), ToDot(placed.y)};
    }
}

bool IsGrey(COLORREF cr) { return (cr & 0xFF) == (cr >> 8 & 0xFF) && (cr & 0xFF) == (cr >> 16 & 0xFF); }

void SetTextFill(OutlineFill& fill, const JobSettings& job, COLORREF crText) {
    constexpr COLORREF LIGHT_GREY = 0xE6E6E6;
    constexpr OutlineFill::Pattern CHECKERBOARD = {0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55};
    constexpr OutlineFill::Pattern LINES = {0xAA, 0xAA, 0xAA, 0xAA, 0xAA, 0xAA, 0xAA, 0xAA};
    // Black is 0, so under PDL_VPDL it falls through to the solid fill, while under PDL_PDF black
    // gets the pattern too. In raster mode IsLanguage matches nothing, and the fill is solid.
    if ((job.IsLanguage(PDL_VPDL) && crText) || job.IsLanguage(PDL_PDF)) {
        fill.SetPattern(crText, job.main.Fine.bFineMode ? LINES : CHECKERBOARD);
        return;
    }
    const bool bGreyOnly = job.setup.JobFlags.bColorRestricted && !job.main.bColorAllowed;
    fill.SetColor(bGreyOnly && !IsGrey(crText) ? LIGHT_GREY : crText);
}

void WriteRaw(CApiFeatureSetOwner& owner, std::string_view text) { owner.WriteRaw(text.data(), static_cast<DWORD>(text.size())); }

void FillText(CApiFeatureSetOwner& owner, const JobSettings& job, const TextOutline& outline, COLORREF crText) {
    SIZE page = {};
    job.printer.GetPhysicalPageSize(&page, 0);
    const RECT extent = {0, 0, page.cx, page.cy};
    OutlineFill fill(owner, outline, extent);
    // Leaving before the frame starts keeps BeginFeature from being written without its
    // EndFeature.
    if (!fill.IsReady()) return;
    SetTextFill(fill, job, crText);
    const bool bFramed = job.IsLanguage(PDL_VPDL);
    if (bFramed) WriteRaw(owner, "%%BeginFeature: Watermark\n");
    fill.Draw(extent, job.IsRaster(), owner.GetDevice());
    if (bFramed) WriteRaw(owner, "%%EndFeature\n");
}

// ---- bitmaps ------------------------------------------------------------------------------------------------------------------------

int GetQuarterTurns(LONG lAngle) {   // to the nearest one
    const LONGLONG llAngle = lAngle;
    // 100 gives 145 / 90 = 1 turn, 350 gives 395 / 90 = 4 and so 0. A negative angle counts from
    // the other side: -90 gives 4 - 1 = 3, and the last % 4 makes 0 of the 4 that -10 would give.
    const int nTurns = static_cast<int>((std::abs(llAngle) + 45) / 90 % 4);
    return lAngle < 0 ? (4 - nTurns) % 4 : nTurns;
}

Dib24 Turn(Dib24 image, int nQuarterTurns) {
    switch (nQuarterTurns) {
        case 0:
            return image;
        case 2:
            return Rotate180Dib24(image);
        default:
            return RotateDib90(image, nQuarterTurns == 3);
    }
}

}   // namespace

// False comes only from a pen without a context. A missing text, a failed outline or missing
// printer data give true with nothing drawn.
bool DrawPlugInText(CApiFeatureSetOwner& owner, const PlugInTextRecord& text) {
    const OutlinePen pen({.face = text.szFaceName ? text.szFaceName : "", .lHeight = OUTLINE_HEIGHT, .lStyle = text.lStyle});
    if (!pen.GetContext()) return false;
    std::optional<TextOutline> outline = pen.IsReady() && text.szText ? pen.Draw(FromAnsi(text.szText)) : std::nullopt;
    CApiPrinterData* const pPrinter = owner.GetPrinterData();
    const PRINTER_SETUP* const pSetup = pPrinter ? pPrinter->ViewPrinterSetup() : nullptr;
    const DEVMODEW* const pDevMode = pPrinter ? pPrinter->GetDevModeW() : nullptr;
    const PD_MAIN* const pMain = pPrinter ? pPrinter->GetMainPrivateData() : nullptr;
    if (!outline || !pSetup || !pDevMode || !pMain) return true;
    const JobSettings job = {*pPrinter, *pSetup, *pDevMode, *pMain};
    Place(*outline, GetTextHeight(job, text.dPoints), text.x, text.y);
    FillText(owner, job, *outline, text.crText);
    return true;
}

void DrawPlugInBitmap(CApiFeatureSetOwner& owner, const PlugInBitmapRecord& bitmap, const RECT& clipRect) {
    const Dib24 image = Turn(Read24BitDIB(bitmap.hBitmap), GetQuarterTurns(bitmap.lAngle));
    const ApiPtr<CApiRenderBitmap> target(owner.CreateBitmap(nullptr));
    const ApiPtr<CApiRenderClip> clip(owner.CreateClip(nullptr));
    BITMAPINFOHEADER* const pHeader = target ? target->GetInfoHeader() : nullptr;
    if (image.pixels.empty() || !clip || !pHeader) return;
    *pHeader = image.header;
    target->SetBits(image.pixels.data(), static_cast<DWORD>(image.pixels.size()), 0);
    clip->SetClipRect(&clipRect, 0, 0);

    RENDER_BITMAP_RECORD record = {};
    // The record holds bare pointers, so target and clip must live until the draw call returns.
    record.pBitmap = target.get();
    record.pContext = owner.GetDrawContext();
    record.pClip = clip.get();
    // The header is that of the turned image by now, whereas cx and cy go through as the plug-in
    // gave them, without being swapped for a quarter turn.
    record.cxBitmap = pHeader->biWidth;
    record.cyBitmap = pHeader->biHeight;
    record.x = bitmap.x;
    record.y = bitmap.y;
    record.cx = bitmap.cx;
    record.cy = bitmap.cy;
    record.dwValue1 = record.dwValue2 = bitmap.dwValue;
    CApiPrinterData* const pPrinter = owner.GetPrinterData();
    const PRINTER_SETUP* const pSetup = pPrinter ? pPrinter->ViewPrinterSetup() : nullptr;
    // In raster mode a missing draw target means that nothing is drawn; the device isn't tried
    // instead.
    if (pSetup && pSetup->RasterFlags.bRasterMode) {
        if (CApiRenderTarget* const pTarget = owner.GetDrawTarget()) pTarget->DrawBitmapRecord(&record, 0);
    } else if (CApiRenderDevice* const pDevice = owner.GetDevice()) {
        pDevice->DrawBitmapRecord(1, &record, 0);
    }
}
