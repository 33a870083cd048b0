#include "featureset/CPlugInUtil.h"
#include <cstring>
#include <vector>
#include "api/PrivateBlocks.h"
#include "common/TextConvert.h"
#include "modeldata/ModelLookup.h"
#include "platform/graphics.h"
#include "platform/spooler.h"
#include "printerdata/LentDevMode.h"
#include "printerdata/SpoolerInfo.h"

namespace {

PlugInPaperInfo FillPaperInfo(const MD_PAPERSIZE* pPaper, SHORT nOrientation) {
    constexpr float TENTHS = 10;
    if (!pPaper) return {};
    if (nOrientation == DMORIENT_PORTRAIT)
        return {.fWidth = pPaper->PageSizeWidth / TENTHS,
                .fLength = pPaper->PageSizeLength / TENTHS,
                .fLeft = pPaper->PageOffsetPortX / TENTHS,
                .fTop = pPaper->PageOffsetPortY / TENTHS,
                .wPrintableWidth = pPaper->PrintablePortWidth,
                .wPrintableHeight = pPaper->PrintablePortLength};
    return {.fWidth = pPaper->PageSizeLength / TENTHS,
            .fLength = pPaper->PageSizeWidth / TENTHS,
            .fLeft = pPaper->PageOffsetLandX / TENTHS,
            .fTop = pPaper->PageOffsetLandY / TENTHS,
            .wPrintableWidth = pPaper->PrintableLandWidth,
            .wPrintableHeight = pPaper->PrintableLandLength};
}

// Several pages on a sheet may lie across it.
bool ArePagesAcross(const PD_MAIN* pMain) {
    constexpr WORD KEEPS_ORIENTATION = 1;
    if (!pMain || pMain->wPagesPerSheet <= 1 || !pMain->Nup.bTurned) return false;
    return !pMain->Booklet.bBooklet || pMain->Booklet.nBookletKind != KEEPS_ORIENTATION;
}

SHORT GetOrientation(const DEVMODEW* pDevMode) { return pDevMode ? SHORT{pDevMode->dmOrientation} : DMORIENT_PORTRAIT; }

}   // namespace

// ---- names ------------------------------------------------------------------------------------------------------------------------

auto CPlugInUtil::GetPrinterName() -> const Name& {
    if (!m_printerName) {
        const WCHAR* const szName = m_printer.GetFriendlyPrinterName();
        const std::u16string name = szName ? szName : u"";
        m_printerName = {name, ToAnsi(name)};
    }
    return *m_printerName;
}

auto CPlugInUtil::GetDriverName() -> const Name* {
    if (!m_driverName) {
        const auto* const pInfo = GetSpoolerInfo<PRINTER_INFO_2W>(m_printer);
        if (!pInfo || !pInfo->pDriverName) return nullptr;
        const std::u16string name = pInfo->pDriverName;
        m_driverName = {name, ToAnsi(name)};
    }
    return &*m_driverName;
}

const char* CPlugInUtil::GetPrinterNameA() { return GetPrinterName().narrow.c_str(); }
const WCHAR* CPlugInUtil::GetPrinterNameW() { return GetPrinterName().wide.c_str(); }

const char* CPlugInUtil::GetDriverNameA() {
    const Name* const pName = GetDriverName();
    return pName ? pName->narrow.c_str() : nullptr;
}
const WCHAR* CPlugInUtil::GetDriverNameW() {
    const Name* const pName = GetDriverName();
    return pName ? pName->wide.c_str() : nullptr;
}

// ---- settings ---------------------------------------------------------------------------------------------------------------------

DEVMODEW* CPlugInUtil::GetDevMode() { return ReclaimDevMode(m_printer); }

void CPlugInUtil::DevModeChanged() {
    if (GetDevMode()) m_printer.DevModeChanged();
}

HDC CPlugInUtil::CreatePrinterDC() {
    const DEVMODEW* const pDevMode = GetDevMode();
    return pDevMode ? CreateDCW(u"WINSPOOL", GetPrinterNameW(), nullptr, pDevMode) : nullptr;
}

HDC CPlugInUtil::ResetPrinterDC(HDC hdc) {
    const DEVMODEW* const pDevMode = GetDevMode();
    return hdc && pDevMode ? ResetDCW(hdc, pDevMode) : nullptr;
}

BYTE CPlugInUtil::IsServerSideRendering() {
    constexpr DWORD ON_SERVER = 2;
    return m_printer.GetRenderingMode() == ON_SERVER;
}

// ---- paper ------------------------------------------------------------------------------------------------------------------------

const PlugInPaperInfo* CPlugInUtil::GetSourcePaperInfo() {
    const SHORT nOrientation = GetOrientation(GetDevMode());
    m_sourcePaper = FillPaperInfo(AsRecord<MD_PAPERSIZE>(m_printer.GetSourceMediaSize()), nOrientation);
    return &m_sourcePaper;
}

const PlugInPaperInfo* CPlugInUtil::GetDestPaperInfo() {
    SHORT nOrientation = GetOrientation(GetDevMode());
    if (ArePagesAcross(m_printer.GetMainPrivateData()))
        nOrientation = nOrientation == DMORIENT_PORTRAIT ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT;
    m_destPaper = FillPaperInfo(AsRecord<MD_PAPERSIZE>(m_printer.GetDestMediaSize()), nOrientation);
    return &m_destPaper;
}

// ---- the plug-in's own block --------------------------------------------------------------------------------------------------------

DWORD CPlugInUtil::GetPlugInData(WORD wSubID, void** ppData, WORD* pcbData) {
    PD_HEADER* const pBlock = GetDevMode() ? m_printer.GetPrivateBlock(PD_ID_PLUGIN, wSubID) : nullptr;
    if (!pBlock || !ppData || !pcbData) return FALSE;
    *ppData = pBlock + 1;
    *pcbData = static_cast<WORD>(pBlock->dwSize - sizeof(PD_HEADER));
    return TRUE;
}

// A block of the same size stays where it is, as do all others. One that doesn't fit changes nothing.
DWORD CPlugInUtil::SetPlugInData(WORD wSubID, const void* pData, WORD cbData) try {
    DEVMODEW* const pDevMode = GetDevMode();
    if (!pDevMode || (!pData && cbData)) return FALSE;
    const DWORD cbBlock = sizeof(PD_HEADER) + cbData;
    PD_HEADER* const pOld = m_printer.GetPrivateBlock(PD_ID_PLUGIN, wSubID);
    if (pOld && pOld->dwSize == cbBlock) {
        if (cbData) std::memmove(pOld + 1, pData, cbData);
        return TRUE;
    }
    const PD_HEADER header = {
        .dwSignature = PD_SIGNATURE, .wMainID = PD_ID_PLUGIN, .wSubID = wSubID, .wVersion = 0, .wReserved = 0, .dwSize = cbBlock};
    std::vector<BYTE> block(cbBlock);
    std::memcpy(block.data(), &header, sizeof header);
    if (cbData) std::memcpy(block.data() + sizeof header, pData, cbData);
    return m_printer.PutPrivateBlock(reinterpret_cast<const PD_HEADER*>(block.data()), pDevMode);
} catch (const std::bad_alloc&) { return FALSE; }

// ---- options by number --------------------------------------------------------------------------------------------------------------

CDriverControl* CPlugInUtil::GetDriverControl() {
    if (!GetDevMode()) return nullptr;
    if (!m_pDriverControl) m_pDriverControl = CDriverControl::CreateDriverControl(m_printer.GetPrinterHandle(), &m_printer);
    return m_pDriverControl.get();
}

DWORD CPlugInUtil::GetOption(DWORD dwOptionID, void* pValue) {
    CDriverControl* const pControl = GetDriverControl();
    return pControl ? pControl->GetOption(dwOptionID, pValue) : 0;
}

DWORD CPlugInUtil::SetOption(DWORD dwOptionID, void* pValue) {
    CDriverControl* const pControl = GetDriverControl();
    return pControl ? pControl->SetOption(dwOptionID, pValue) : 0;
}

DWORD CPlugInUtil::GetOptionLastError() {
    const CDriverControl* const pControl = GetDriverControl();
    return pControl ? pControl->GetLastError() : 0;
}
