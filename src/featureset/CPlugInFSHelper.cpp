#include "featureset/CPlugInFSHelper.h"
#include <cstdlib>
#include <cstring>
#include "api/PrinterSetup.h"
#include "api/PrivateBlocks.h"
#include "common/TextConvert.h"
#include "featureset/PageTransform.h"
#include "featureset/PlugInDrawing.h"
#include "platform/graphics.h"
#include "settings/PagesPerSheet.h"
#include "settings/PrintSize.h"

// ---- the owner and its printer ------------------------------------------------------------------------------------------------------

CApiPrinterData* CPlugInFSHelper::SetOwner(CApiFeatureSetOwner* pOwner) {
    m_pOwner = pOwner;
    return RebindUtil();
}

CApiPrinterData* CPlugInFSHelper::RebindUtil() {
    CApiPrinterData* const pPrinter = GetPrinter();
    SetPrinterData(pPrinter);
    return pPrinter;
}

CPlugInUtil* CPlugInFSHelper::SetPrinterData(CApiPrinterData* pPrinter) {
    m_pUtil = pPrinter ? std::make_unique<CPlugInUtil>(*pPrinter) : nullptr;
    return m_pUtil.get();
}

const char* CPlugInFSHelper::GetOwnerTextA() {
    if (!m_ownerText) {
        const WCHAR* const szText = m_pOwner ? m_pOwner->GetOwnerText() : nullptr;
        if (!szText) return nullptr;
        m_ownerText = ToAnsi(szText);
    }
    return m_ownerText->c_str();
}

BOOL CPlugInFSHelper::QueryOwner(const void* pData, DWORD cbData) { return m_pOwner && m_pOwner->WriteRaw(pData, cbData); }

DWORD CPlugInFSHelper::GetDeviceValue(DWORD dwKind, DWORD* pdwValue) {
    constexpr DWORD DEVICE_BYTE = 1, RECORD_WORD = 2;
    if (!m_pOwner || !pdwValue) return 0;
    if (dwKind == DEVICE_BYTE) {
        if (CApiRenderDevice* const pDevice = m_pOwner->GetDevice()) *pdwValue = pDevice->GetDeviceByte();
    } else if (dwKind == RECORD_WORD) {
        if (const DWORD* const pRecord = m_pOwner->GetDeviceRecord()) *pdwValue = pRecord[2];
    } else {
        return 0;
    }
    return sizeof *pdwValue;
}

// ---- settings -----------------------------------------------------------------------------------------------------------------------

void CPlugInFSHelper::NotifyDevModeChanged() {
    CApiPrinterData* const pPrinter = GetPrinter();
    if (!pPrinter || !ReclaimDevMode(*pPrinter)) return;
    pPrinter->DevModeChanged();
    m_pOwner->DevModeChanged();
}

std::optional<SavedDevMode> CPlugInFSHelper::SaveDevMode() {
    CApiPrinterData* const pPrinter = GetPrinter();
    return pPrinter ? std::optional<SavedDevMode>(*pPrinter) : std::nullopt;
}

void CPlugInFSHelper::RestoreDevMode(const SavedDevMode& devMode) {
    CApiPrinterData* const pPrinter = GetPrinter();
    if (!pPrinter) return;
    devMode.Restore(*pPrinter);
    NotifyDevModeChanged();
}

// ---- extra pages --------------------------------------------------------------------------------------------------------------------

void CPlugInFSHelper::Allow(bool bExtraPage, bool bDrawing) {
    m_bExtraPageAllowed = bExtraPage;
    m_bDrawingAllowed = bDrawing;
}

BYTE CPlugInFSHelper::BeginExtraPage(BYTE bNoPrintSize, DWORD dwPaperSize) {
    constexpr DWORD SAME_PAPER = 0xFFFFFFFF;
    CApiPrinterData* const pPrinter = GetPrinter();
    DEVMODEW* const pDevMode = pPrinter ? ReclaimDevMode(*pPrinter) : nullptr;
    if (!m_bExtraPageAllowed || m_heldDevMode || !pDevMode) return FALSE;
    m_heldDevMode = SaveDevMode();
    if (PD_MAIN* const pMain = pPrinter->GetMainPrivateData()) {
        EndBooklet(*pMain);
        SetPagesPerSheet(*pMain, 1);
        pMain->DuplexFlags.bDuplex = 0;
        pDevMode->dmDuplex = DMDUP_SIMPLEX;
        if (bNoPrintSize) UseDocumentPaper(*pMain);
    }
    if (dwPaperSize != SAME_PAPER) pDevMode->dmPaperSize = static_cast<SHORT>(dwPaperSize);
    NotifyDevModeChanged();
    if (CApiRenderDevice* const pDevice = m_pOwner->GetDevice()) pDevice->BeginPage(1, 0);
    if (IsRasterMode()) ClearPage();
    m_bDrawingAllowed = true;
    return TRUE;
}

BYTE CPlugInFSHelper::EndExtraPage() {
    if (!m_heldDevMode || !m_pOwner) return FALSE;
    if (CApiRenderDevice* const pDevice = m_pOwner->GetDevice()) {
        if (IsRasterMode()) SendPage(*pDevice);
        pDevice->EndPage(1, 0);
    }
    RestoreDevMode(*m_heldDevMode);
    m_heldDevMode.reset();
    Allow(true, false);
    return TRUE;
}

bool CPlugInFSHelper::IsRasterMode() const {
    CApiPrinterData* const pPrinter = GetPrinter();
    const PRINTER_SETUP* const pSetup = pPrinter ? pPrinter->ViewPrinterSetup() : nullptr;
    return pSetup && pSetup->RasterFlags.bRasterMode;
}

void CPlugInFSHelper::ClearPage() {
    CApiRenderBitmap* const pPage = m_pOwner->GetDrawContext();
    if (!pPage) return;
    pPage->Clear();
    const BITMAPINFOHEADER* const pHeader = pPage->GetInfoHeader();
    void* const pBits = pPage->GetBits();
    if (!pHeader || !pBits) return;
    switch (pHeader->biBitCount) {
        case 1:
        case 8:
        case 24:
            std::memset(pBits, 0xFF, pHeader->biSizeImage);
            break;
        case 4:
            std::memset(pBits, 0x77, pHeader->biSizeImage);   // white of its palette
            break;
    }
}

void CPlugInFSHelper::SendPage(CApiRenderDevice& device) {
    CApiRenderBitmap* const pPage = m_pOwner->GetDrawContext();
    const BITMAPINFOHEADER* const pHeader = pPage ? pPage->GetInfoHeader() : nullptr;
    if (!pHeader) return;
    RENDER_PAGE_RECORD record = {};
    record.ullPageValue = m_pOwner->GetPageValue();
    record.pContext = pPage;
    record.cxBitmap = pHeader->biWidth;
    record.cyBitmap = pHeader->biHeight < 0 ? 0u - pHeader->biHeight : pHeader->biHeight;
    record.dwRop = SRCCOPY;
    device.DrawPageRecord(1, &record);
}

// ---- drawing ------------------------------------------------------------------------------------------------------------------------

template<class Record>
void CPlugInFSHelper::Transform(const Record* pSource, Record* pDest, LONG lCount) {
    CApiPrinterData* const pPrinter = GetPrinter();
    const DEVMODEW* const pDevMode = pPrinter ? pPrinter->GetDevModeW() : nullptr;
    const RENDER_TRANSFORM* const pTransform = pDevMode ? m_pOwner->GetTransform() : nullptr;
    if (!pTransform || !pSource || !pDest) return;
    const PageTransform transform(*pTransform, pDevMode->dmOrientation);
    for (LONG n = 0; n < lCount; ++n) pDest[n] = transform.Transform(pSource[n]);
}

void CPlugInFSHelper::TransformRectRecord(const PlugInBitmapRecord* pSource, PlugInBitmapRecord* pDest) { Transform(pSource, pDest, 1); }
void CPlugInFSHelper::TransformTextRecord(const PlugInTextRecord* pSource, PlugInTextRecord* pDest) { Transform(pSource, pDest, 1); }
void CPlugInFSHelper::TransformPoints(const POINT* pSource, POINT* pDest, LONG lCount) { Transform(pSource, pDest, lCount); }

DWORD CPlugInFSHelper::DrawTextAsPath(const PlugInTextRecord* pText) {
    return m_bDrawingAllowed && m_pOwner && pText && DrawPlugInText(*m_pOwner, *pText);
}

DWORD CPlugInFSHelper::DrawBitmap(const PlugInBitmapRecord* pBitmap) {
    if (!m_bDrawingAllowed || !m_pOwner || !m_pUtil || !pBitmap) return FALSE;
    SIZE printable = {};   // in dots of the job's resolution, as the bitmap's place
    m_pOwner->GetPrinterData()->GetImageableSize(&printable, 0, nullptr);
    DrawPlugInBitmap(*m_pOwner, *pBitmap, {0, 0, printable.cx, printable.cy});
    return TRUE;
}
