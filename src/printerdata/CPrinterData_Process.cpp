#include <algorithm>
#include <cstring>
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "printerdata/CControlSetUse.h"
#include "printerdata/OldMainSettings.h"
#include "printerdata/PublicFields.h"
#include "settings/DriverNotes.h"
#include "settings/Finishing.h"
#include "settings/ListPositions.h"
#include "settings/PagesPerSheet.h"
#include "settings/SettingPapers.h"

namespace {

BYTE* GetPrivateArea(DEVMODEW* pDevMode) { return reinterpret_cast<BYTE*>(pDevMode) + pDevMode->dmSize; }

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

bool HasOwnPrivateData(DEVMODEW* pDevMode) {
    const PD_HEADER* pFirst = GetFirstHeader(pDevMode);
    return pFirst && pFirst->dwSignature == PD_SIGNATURE;
}

// Of the printer that the program used before.
bool HasForeignPrivateData(DEVMODEW* pDevMode) { return pDevMode->dmDriverExtra && !HasOwnPrivateData(pDevMode); }

// A caller's buffer gets what fits into it and, when it can't take everything, no more private data than the caller handed over.
void WriteDevMode(const DEVMODEW* pDevMode, const DEVMODEW* pDevIn, DEVMODEW* pDevOut, DWORD cbDevOut) {
    DWORD cbPrivate = std::min<DWORD>(pDevMode->dmDriverExtra, cbDevOut - pDevMode->dmSize);
    if (pDevIn && cbDevOut < GetDevModeSize(pDevMode)) cbPrivate = std::min<DWORD>(cbPrivate, pDevIn->dmDriverExtra);
    std::memmove(pDevOut, pDevMode, pDevMode->dmSize + cbPrivate);
    pDevOut->dmDriverExtra = static_cast<WORD>(cbPrivate);
    LogMainHeader("   pDevOut header info:\n", pDevOut);
}

// Members up to there lie where they always did.
SIZE_T GetKnownSize(const PD_HEADER& main) { return std::min<SIZE_T>(main.dwSize, offsetof(PD_MAIN, wCopies)); }
PD_MAIN ReadKnownMembers(const PD_HEADER& main) {
    PD_MAIN known = {};
    std::memcpy(&known, &main, GetKnownSize(main));
    return known;
}

// The picture programs leave sizes in the public fields that are no paper's. One that a main block has, too, was chosen: the given
// one's, or the user's own.
bool IsSizeLeftByProgram(DEVMODEW& merged, DEVMODEW& given) {
    const auto hasSize = [size = SIZE{merged.dmPaperWidth, merged.dmPaperLength}](DEVMODEW& devMode) {
        const PD_HEADER* const pMain = PrivateBlockChain(&devMode).Find(PD_ID_MAIN);
        return pMain && IsSameSize(size, GetStoredSize(GetStoredPaper(ReadKnownMembers(*pMain))));
    };
    return merged.dmPaperSize == DMPAPER_USER && IsHostPhotoProgram() && !hasSize(given) && !hasSize(merged);
}

// Positions in other lists than this printer's say nothing: its own output bin stays.
std::vector<BYTE> ResolveOldPositions(CPrinterData& printer, const DEVMODEW& devMode, const PD_HEADER& old, const PD_MAIN& current) {
    const BYTE* const pOld = reinterpret_cast<const BYTE*>(&old);
    std::vector<BYTE> block(pOld, pOld + old.dwSize);
    PD_MAIN main = ReadKnownMembers(old);
    const bool bOwnBin = main.wOutputBinIndex < STORED_ID && !HasPositionsOf(printer, devMode, main);
    ResolvePositions(printer, devMode, main);
    if (bOwnBin) main.wOutputBinIndex = current.wOutputBinIndex;
    std::memcpy(block.data(), &main, GetKnownSize(old));
    return block;
}

}   // namespace

// ---- merging -----------------------------------------------------------------------------------------------------------------------

BOOL CPrinterData::ProcessDevMode(DEVMODEW* pDevIn, DEVMODEW* pDevOut, DWORD cbDevOut, DWORD dwMode, BYTE bPrivateCopy) try {
    Bytes widened;
    if (pDevIn && IsOldForm(*pDevIn)) {
        widened = WidenOldForm(*pDevIn);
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
    for (DEVMODEW* const pDevMode : {pDevIn, m_pDevmode}) ForgetDriverNotes(*this, pDevMode);   // before anything goes by them

    // A module may drop the settings whenever it is called: those that are loaded after that lack what was merged.
    const auto areKept = [this, nLoads = m_nDevModeLoads] { return m_pDevmode && m_nDevModeLoads == nLoads; };
    const CControlSetUse controlSets(*this);   // once for all steps
    if (!areKept()) return FALSE;
    const bool bOutput = pDevOut && dwMode & DM_OUT_BUFFER;
    if (pDevIn && dwMode & DM_IN_BUFFER) {
        AdjustInput(pDevIn);
        MergePublicFields(*pDevIn, *m_pDevmode);
        if (IsSizeLeftByProgram(*m_pDevmode, *pDevIn)) SetDefaultPaperSize(m_pDevmode);
        if (HasOwnPrivateData(pDevIn)) MergePrivateData(pDevIn, bPrivateCopy, bOutput);
        if (!areKept()) return FALSE;
        CorrectMergedMain(pDevIn);
    }
    // Whatever came in: nothing leaves with public fields that the main block contradicts.
    ValidateResolution();
    DevModeChanged();
    if (!areKept()) return FALSE;
    if (bOutput) {
        DebugLogPrint(" pDevOut processing...\n");
        WriteDevMode(m_pDevmode, pDevIn && !HasForeignPrivateData(pDevIn) ? pDevIn : nullptr, pDevOut, cbDevOut);
    }
    return TRUE;
} catch (...) {
    DebugLogPrint(" *** ProcessDevMode() Caught any exception!\n");
    return FALSE;
}

void CPrinterData::AdjustInput(DEVMODEW* pDevIn) {
    AdjustTrueTypeOption(pDevIn, pDevIn->dmFields & DM_TTOPTION);
    AdjustUniversalTrueTypeOption(pDevIn);

    if (!m_bExcel || IsOneOf(pDevIn->dmDuplex, DMDUP_VERTICAL, DMDUP_HORIZONTAL)) return;   // it may have lost the sides that were chosen
    const auto* pMain = reinterpret_cast<const PD_MAIN*>(FindPrivateBlock(pDevIn, PD_ID_MAIN));
    if (!pMain || pMain->Header.dwSize < offsetof(PD_MAIN, wNupWord) || IsBookletMade(*pMain)) return;   // booklets don't go by them
    const bool bTwoSided = pMain->DuplexFlags.bDuplex || pMain->DuplexFlags.bManualDuplex;   // the edge stays chosen beside one side
    if (bTwoSided && pMain->Duplex.wDuplex >= DMDUP_VERTICAL && pMain->wPagesPerSheet > 1) pDevIn->dmDuplex = pMain->Duplex.wDuplex;
}

void CPrinterData::MergePrivateData(DEVMODEW* pDevIn, BYTE bPrivateCopy, bool bOutput) {
    if (!bPrivateCopy)
        FixDevmode(pDevIn);
    else if (bOutput)
        CopyInputPrivateData(pDevIn);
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

void CPrinterData::CorrectMergedMain(DEVMODEW* pDevIn) {
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    PD_MAIN* pMain = GetMainPrivateData();
    if (!pMain) return;
    const PD_HEADER* pOld = FindPrivateBlock(pDevIn, PD_ID_MAIN);
    const bool bOld = pOld && IsOldMain(*pOld) && !IsOldMain(pMain->Header);
    if (bOld) StartFromDefault(*pMain);
    AdjustBrowserColorMode(m_pDevmode, pMain, GetModelHeader(), pSetup);
    if (!bOld) return;
    const Bytes resolved = ResolveOldPositions(*this, *pDevIn, *pOld, *pMain);
    pOld = reinterpret_cast<const PD_HEADER*>(resolved.data());
    if (GetOldMainLayout(*pOld) == OldMainLayout::A)
        ConvertOldMainPrivateDataA(pOld, pMain);
    else
        ConvertOldMainPrivateDataB(pOld, pMain);
    NoteIds(*this, *pMain);
    ResolvePositions(*this, *pDevIn, *pMain);   // they are this printer's by now; the numbers of stored papers may be another's
    const auto* const pFormat = FindBlock<PD_PRINTFORMAT>(m_pDevmode);
    pMain->PrintFlags.bPoster = pFormat && pFormat->dwPosterLayout != POSTER_OFF;   // older drivers had nothing but the layout
}

// What an older driver's settings have switched off must not come from the user's.
void CPrinterData::StartFromDefault(PD_MAIN& main) {
    Bytes devMode = MakeDefaultDevMode();
    const auto* const pDefault = FindBlock<PD_MAIN>(reinterpret_cast<DEVMODEW*>(devMode.data()));
    if (!pDefault) return;
    const BYTE bColorAllowed = main.bColorAllowed;   // a note of the driver
    const DWORD cbBlock = main.Header.dwSize;        // which may be more than the record
    main = *pDefault;
    main.Header.dwSize = cbBlock;
    main.bColorAllowed = bColorAllowed;
    main.Staple.bAllowed = 0;   // tells by a difference that there are staples; the rules set it anew
}

void CPrinterData::ConvertOldMainPrivateDataA(const PD_HEADER* pOld, PD_MAIN* pCurrent) {
    CarryOldMainSettings(*pOld, OldMainLayout::A, HasFeedingEdge(GetModelHeader()), *pCurrent);
}

void CPrinterData::ConvertOldMainPrivateDataB(const PD_HEADER* pOld, PD_MAIN* pCurrent) {
    CarryOldMainSettings(*pOld, OldMainLayout::B, HasFeedingEdge(GetModelHeader()), *pCurrent);
}
