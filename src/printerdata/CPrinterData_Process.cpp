#include <algorithm>
#include <cstring>
#include <iterator>
#include "common/DebugLog.h"
#include "printerdata/CControlSetUse.h"
#include "printerdata/OldMainSettings.h"

namespace {

// ---- the public part ----------------------------------------------------------------------------------------------------------
constexpr WORD OLD_SPEC_VERSION = 0x400;
constexpr WORD OLD_PUBLIC_SIZE = offsetof(DEVMODEW, dmPanningWidth);   // the older public part ends there

struct MergedField {
    DWORD dwFields;   // merged when one of these is set in dmFields; 0: always
    DWORD dwOffset, cbField;
};
#define FIELD(dwFields, name) \
    { dwFields, offsetof(DEVMODEW, name), sizeof(DEVMODEW::name) }
constexpr MergedField MERGED_FIELDS[] = {
    FIELD(DM_ORIENTATION | DM_POSITION, dmOrientation),   // a position lies over orientation, paper size, length and width
    FIELD(DM_PAPERSIZE | DM_POSITION, dmPaperSize),
    FIELD(0, dmPaperLength),
    FIELD(0, dmPaperWidth),
    FIELD(DM_SCALE, dmScale),
    FIELD(DM_COPIES, dmCopies),
    FIELD(DM_DEFAULTSOURCE, dmDefaultSource),
    FIELD(DM_PRINTQUALITY, dmPrintQuality),
    FIELD(DM_COLOR, dmColor),
    FIELD(DM_DUPLEX, dmDuplex),
    FIELD(DM_YRESOLUTION, dmYResolution),
    FIELD(DM_TTOPTION, dmTTOption),
    FIELD(DM_COLLATE, dmCollate),
    FIELD(DM_FORMNAME, dmFormName),
    FIELD(DM_LOGPIXELS, dmLogPixels),
    FIELD(DM_BITSPERPEL, dmBitsPerPel),
    FIELD(DM_PELSWIDTH, dmPelsWidth),
    FIELD(DM_PELSHEIGHT, dmPelsHeight),
    FIELD(DM_DISPLAYFLAGS, dmDisplayFlags),
    FIELD(DM_ICMMETHOD, dmICMMethod),
    FIELD(DM_ICMINTENT, dmICMIntent),
    FIELD(DM_MEDIATYPE, dmMediaType),
    FIELD(DM_DITHERTYPE, dmDitherType),
};
#undef FIELD

void MergePublicFields(const DEVMODEW& source, DEVMODEW& target) {
    for (const MergedField& field : MERGED_FIELDS)
        if (field.dwFields == 0 || source.dmFields & field.dwFields)
            std::memcpy(reinterpret_cast<BYTE*>(&target) + field.dwOffset, reinterpret_cast<const BYTE*>(&source) + field.dwOffset,
                        field.cbField);
    target.dmFormName[std::size(DEVMODEW{}.dmFormName) - 1] = 0;
}

BYTE* GetPrivateArea(DEVMODEW* pDevMode) { return reinterpret_cast<BYTE*>(pDevMode) + pDevMode->dmSize; }

bool IsOldForm(const DEVMODEW& devMode) { return devMode.dmSpecVersion == OLD_SPEC_VERSION && devMode.dmSize == OLD_PUBLIC_SIZE; }

std::vector<BYTE> WidenOldForm(DEVMODEW* pOld) {
    std::vector<BYTE> bytes(sizeof(DEVMODEW) + pOld->dmDriverExtra);
    auto* pDevMode = reinterpret_cast<DEVMODEW*>(bytes.data());
    std::memcpy(pDevMode, pOld, OLD_PUBLIC_SIZE);
    std::memcpy(bytes.data() + sizeof(DEVMODEW), GetPrivateArea(pOld), pOld->dmDriverExtra);
    pDevMode->dmSpecVersion = DM_SPECVERSION;
    pDevMode->dmSize = sizeof(DEVMODEW);
    return bytes;
}

// ---- the private part ----------------------------------------------------------------------------------------------------------
void LogMainHeader(const char* szTitle, DEVMODEW* pDevMode) {
    const PD_HEADER* pMain = PrivateBlockChain(pDevMode).Find(PD_ID_MAIN);
    if (!pMain) return;
    DebugLogPrint(szTitle);
    DebugLogPrint("     pdHdr->dwSize: %d \n", DWORD{pMain->dwSize});
    DebugLogPrint("     pdHdr->wVersion: %d \n", WORD{pMain->wVersion});
    DebugLogPrint("     expected pdHdr->dwSize: %d \n", sizeof(PD_MAIN));
    DebugLogPrint("     expected pdHdr->wVersion: %d \n", PD_VERSION);
}

bool HasFeedingEdge(const MD_BASE* pBase) { return pBase && pBase->Flags6.Feeding_Edge; }

// What the source holds from its main block on, cut to the target's area; the rest of that becomes 0.
void CopyPrivateArea(DEVMODEW* pSource, const PD_HEADER* pSourceMain, DEVMODEW* pTarget) {
    const BYTE* pFirst = reinterpret_cast<const BYTE*>(pSourceMain);
    const SIZE_T cbHeld = GetPrivateArea(pSource) + pSource->dmDriverExtra - pFirst;
    BYTE* pArea = GetPrivateArea(pTarget);
    BYTE* pEnd = std::copy_n(pFirst, std::min<SIZE_T>(cbHeld, pTarget->dmDriverExtra), pArea);
    std::fill(pEnd, pArea + pTarget->dmDriverExtra, 0);
}

// A caller's buffer gets what fits into it and, when it can't take everything, no more private data than the caller handed over.
void WriteDevMode(const DEVMODEW* pDevMode, const DEVMODEW* pDevIn, DEVMODEW* pDevOut, DWORD cbDevOut) {
    DWORD cbPrivate = std::min<DWORD>(pDevMode->dmDriverExtra, cbDevOut - pDevMode->dmSize);
    if (pDevIn && cbDevOut < GetDevModeSize(pDevMode)) cbPrivate = std::min<DWORD>(cbPrivate, pDevIn->dmDriverExtra);
    std::memmove(pDevOut, pDevMode, pDevMode->dmSize + cbPrivate);
    pDevOut->dmDriverExtra = static_cast<WORD>(cbPrivate);
    LogMainHeader("   pDevOut header info:\n", pDevOut);
}

}   // namespace

// ---- merging -----------------------------------------------------------------------------------------------------------------------

BOOL CPrinterData::ProcessDevMode(DEVMODEW* pDevIn, DEVMODEW* pDevOut, DWORD cbDevOut, DWORD dwMode, BYTE bPrivateCopy) try {
    Bytes widened;
    if (pDevIn && IsOldForm(*pDevIn)) {
        widened = WidenOldForm(pDevIn);
        pDevIn = reinterpret_cast<DEVMODEW*>(widened.data());
    }
    if (pDevIn && pDevIn->dmSize != sizeof(DEVMODEW)) return FALSE;
    if (pDevOut && cbDevOut < sizeof(DEVMODEW)) return FALSE;

    if (pDevIn) {
        if (pDevIn->dmOrientation != DMORIENT_LANDSCAPE) pDevIn->dmOrientation = DMORIENT_PORTRAIT;
        LogMainHeader("   pDevIn header info:\n", pDevIn);
        const auto* pSetting = AsWholeBlock<PD_PDLSETTING>(FindPrivateBlock(pDevIn, PD_ID_PDLSETTING));
        if (pSetting && pSetting->bPdlEntry) OverwritePrinterSetupPDL(pSetting);
    }
    if (!GetDevModeW()) return FALSE;

    const bool bOutput = pDevOut && dwMode & DM_OUT_BUFFER;
    if (pDevIn && dwMode & DM_IN_BUFFER) {
        AdjustInput(pDevIn);
        MergePublicFields(*pDevIn, *m_pDevmode);
        if (bPrivateCopy && dwMode & DM_OUT_BUFFER) CopyInputPrivateData(pDevIn);
        const PD_HEADER* pFirst = GetFirstHeader(pDevIn);
        if (pDevIn->dmDriverExtra && (!pFirst || pFirst->dwSignature != PD_SIGNATURE)) {
            DebugLogPrint("    LOG pdMain->header.dwSignature %x\n", pFirst ? DWORD{pFirst->dwSignature} : 0);
            DebugLogPrint(" LOG pDevIn->dmDriverExtra %x\n", WORD{pDevIn->dmDriverExtra});
            if (!bOutput) {
                DebugLogPrint(" *** exiting ProcessDevMode with false; pDevOut = %d, dwMode is not set with DM_COPY = %d\n",
                              pDevOut != nullptr, dwMode);
                return FALSE;
            }
            return WriteDefaultDevMode(pDevOut, cbDevOut);
        }
        if (pFirst && !bPrivateCopy) FixDevmode(pDevIn);
        CorrectMergedDevMode(pDevIn);
    }
    if (bOutput) {
        DebugLogPrint(" pDevOut processing...\n");
        WriteDevMode(m_pDevmode, pDevIn, pDevOut, cbDevOut);
    }
    return TRUE;
} catch (...) {
    DebugLogPrint(" *** ProcessDevMode() Caught any exception!\n");
    return FALSE;
}

void CPrinterData::AdjustInput(DEVMODEW* pDevIn) {
    AdjustTrueTypeOption(pDevIn, pDevIn->dmFields & DM_TTOPTION);
    AdjustUniversalTrueTypeOption(pDevIn);

    if (!m_bExcel) return;   // it doesn't hand on what the driver's own settings say
    auto* pMain = reinterpret_cast<PD_MAIN*>(FindPrivateBlock(pDevIn, PD_ID_MAIN));
    if (!pMain || pMain->Header.dwSize < offsetof(PD_MAIN, wNupWord)) return;
    DWORD dwDuplexDefault = 0, cbDuplexDefault = sizeof dwDuplexDefault;
    if (pMain->Booklet.bBooklet && GetPrinterRegData("QZDuplexDefault", &dwDuplexDefault, &cbDuplexDefault) && dwDuplexDefault == 1) {
        pDevIn->dmDuplex = DMDUP_HORIZONTAL;
        pMain->Duplex.wDuplex = DMDUP_HORIZONTAL;
        pMain->DuplexFlags.bDuplex = 1;
    }
    if (pMain->Duplex.wDuplex >= DMDUP_VERTICAL && pMain->wPagesPerSheet > 1) pDevIn->dmDuplex = pMain->Duplex.wDuplex;
}

void CPrinterData::CopyInputPrivateData(DEVMODEW* pDevIn) {
    const PD_HEADER* pMain = FindPrivateBlock(pDevIn, PD_ID_MAIN);
    if (!pMain || !IsReadableVersion(*pMain)) return;
    const PD_HEADER* pFirst = GetFirstHeader(m_pDevmode);
    const PD_HEADER* pCurrentMain = FindPrivateBlock(m_pDevmode, PD_ID_MAIN);
    const bool bBlank = pFirst && pFirst->dwSignature == 0 && pFirst->wVersion == 0;
    if (!bBlank && !(pCurrentMain && IsReadableVersion(*pCurrentMain))) return;
    DebugLogPrint("ProcessDevMode(): copy private data!!!\n");
    if (bBlank)
        CopyPrivateArea(pDevIn, pMain, m_pDevmode);
    else
        ConvertPrivateData(pDevIn, m_pDevmode);
}

void CPrinterData::CorrectMergedDevMode(DEVMODEW* pDevIn) {
    PRINTER_SETUP* pSetup = GetPrinterSetup();
    if (PD_MAIN* pMain = GetMainPrivateData()) {
        AdjustBrowserColorMode(m_pDevmode, pMain, GetModelHeader(), pSetup);
        const PD_HEADER* pOld = FindPrivateBlock(pDevIn, PD_ID_MAIN);
        if (pOld && IsOldMain(*pOld) && pMain->Header.wVersion == PD_VERSION) {
            if (GetOldMainLayout(*pOld) == OldMainLayout::A)
                ConvertOldMainPrivateDataA(pOld, pMain);
            else
                ConvertOldMainPrivateDataB(pOld, pMain);
        }
    }
    ValidateResolution();
    DevModeChanged();
}

void CPrinterData::ConvertOldMainPrivateDataA(const PD_HEADER* pOld, PD_MAIN* pCurrent) {
    CarryOldMainSettings(*pOld, OldMainLayout::A, HasFeedingEdge(GetModelHeader()), *pCurrent);
}

void CPrinterData::ConvertOldMainPrivateDataB(const PD_HEADER* pOld, PD_MAIN* pCurrent) {
    CarryOldMainSettings(*pOld, OldMainLayout::B, HasFeedingEdge(GetModelHeader()), *pCurrent);
}

BOOL CPrinterData::WriteDefaultDevMode(DEVMODEW* pDevOut, DWORD cbDevOut) {
    const DEVMODEW* pDefault = CreateDefaultDevMode();
    if (!pDefault) {
        DebugLogPrint(" *** LOG CreateDefaultDevMode 2 failed! \n");
        return FALSE;
    }
    WriteDevMode(pDefault, nullptr, pDevOut, cbDevOut);
    DebugLogPrint(" LOG CreateDefaultDevMode 2 OK! ProcessDevMode() returns TRUE \n");
    return TRUE;
}
