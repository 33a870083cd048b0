/*
 * Turns a print ticket into a device mode. A copy of the incoming device mode is the base, the
 * ticket is read over it, and CorrectSettings then makes the result valid. A ticket may also carry
 * a whole device mode, which RestoreDevmodeSnapshot puts in place only after checking it. For jobs
 * saved to files, UseSetupOfDocument works on a private copy of the printer's setup and
 * KeepSavingChoice later brings the choice made there back into the device mode. m_Settings points
 * into the device mode, so it is rebuilt whenever the blocks may have moved.
 */
#include "printticket/pt2dm/IQzPT2DM.h"
#include <cstring>
#include <memory>
#include <new>
#include "common/Base64.h"
#include "constraint/SettingsGate.h"
#include "settings/DriverNotes.h"
#include "settings/ListPositions.h"

namespace {

struct GlobalDeleter {
    void operator()(DEVMODEW* pDevMode) const { GlobalFree(pDevMode); }
};

bool HasAllPublicFields(const DEVMODEW* pDevMode, ULONG cbDevMode) {
    // The order matters: dmSize may be read only when the buffer holds the public part, and the
    // full size is worked out from the header only after that.
    return cbDevMode >= sizeof(DEVMODEW) && pDevMode->dmSize >= sizeof(DEVMODEW) && cbDevMode >= GetDevModeSize(pDevMode);
}

// Tickets come from anywhere: what replaces a device mode must be one of this driver, of the same build and for the same model.
bool MayReplace(CApiPrinterData& printer, DEVMODEW* pSnapshot, const DEVMODEW& target) {
    // Equal sizes of both parts let the caller copy the target's full size over it without leaving
    // a block half replaced.
    if (pSnapshot->dmSize != target.dmSize || pSnapshot->dmDriverExtra != target.dmDriverExtra) return false;
    const auto* pMain = FindBlock<PD_MAIN>(pSnapshot);
    return pMain && IsReadableVersion(pMain->Header) && !IsOldMain(pMain->Header) && !PrivateBlockChain(pSnapshot).IsDamaged() &&
           HasPositionsOf(printer, *pSnapshot, *pMain);
}

}   // namespace

IQzPT2DM::IQzPT2DM(CApiPrinterData* pPrinterData)
    : m_pPrinterData(pPrinterData),
      m_Constraint(pPrinterData),
      m_CommonData(pPrinterData),
      m_Settings(pPrinterData, nullptr),
      m_Former(pPrinterData, nullptr) {}

HRESULT IQzPT2DM::ConvertPrintTicketToDevMode(IXMLDOMDocument2* pTicket, ULONG cbIn, DEVMODEW* pIn, ULONG* pcbOut, DEVMODEW** ppOut) try {
    // A device mode is needed as the base even though the ticket decides; ppOut may point to null,
    // which asks for a new one.
    if (!m_pPrinterData || !pTicket || !pIn || !pcbOut || !ppOut || !HasAllPublicFields(pIn, cbIn)) return E_INVALIDARG;
    const HRESULT hrAttached = m_Ticket.AttachDocument(pTicket);
    if (FAILED(hrAttached)) return hrAttached;
    if (hrAttached == S_OK && !IsElement(m_Ticket.GetRootElement(), Psf(u"PrintTicket"))) return E_INVALIDARG;

    const DWORD cbDevMode = GetDevModeSize(pIn);
    // Memory is taken only when the caller brought none, and GMEM_FIXED makes the handle usable as
    // a pointer. A buffer from the caller must hold cbDevMode bytes. Until release, pNew frees the
    // new memory on an exception, while the caller's own buffer is not owned here.
    std::unique_ptr<DEVMODEW, GlobalDeleter> pNew(*ppOut ? nullptr : static_cast<DEVMODEW*>(GlobalAlloc(GMEM_FIXED, cbDevMode)));
    DEVMODEW* const pOut = *ppOut ? *ppOut : pNew.get();
    if (!pOut) return E_OUTOFMEMORY;
    // memmove rather than memcpy, as the caller may pass the same device mode for input and
    // output.
    std::memmove(pOut, pIn, cbDevMode);
    // The count of the incoming device mode is not carried over; it starts at 1 before the ticket
    // is read.
    pOut->dmCopies = 1;
    ForgetDriverNotes(*m_pPrinterData, pOut);

    m_Settings = Settings(m_pPrinterData, pOut);
    if (m_Settings.pMain) ResolvePositions(*m_pPrinterData, *pOut, *m_Settings.pMain);
    // A success code other than S_OK skips the reading: the copied settings are still corrected
    // and handed out, and that code is returned.
    const HRESULT hr = hrAttached == S_OK ? ReadTicket() : hrAttached;
    CorrectSettings(pOut);
    // From here the caller owns the memory. This happens even when ReadTicket has failed, so the
    // caller gets a device mode along with the error.
    pNew.release();
    *ppOut = pOut;
    *pcbOut = cbDevMode;
    return hr;
} catch (const std::bad_alloc&) { return E_OUTOFMEMORY; }

void IQzPT2DM::CorrectSettings(DEVMODEW* pDevMode) {
    if (m_Settings.pDevMode != pDevMode) m_Settings = Settings(m_pPrinterData, pDevMode);
    MakeValid(*m_pPrinterData, *pDevMode);
    CompletePaperDimensions();
}

// Applications know only standard papers without their size.
void IQzPT2DM::CompletePaperDimensions() {
    // Sizes are in tenths of a millimetre, as in DEVMODEW: 2100 by 2970 is A4.
    constexpr struct { SHORT nPaperID, nWidth, nLength; } PAPERS[] = {{PAPER_LETTER, 2159, 2794}, {PAPER_A4, 2100, 2970}};
    DEVMODEW& devMode = *m_Settings.pDevMode;
    for (const auto& paper : PAPERS) {
        if (devMode.dmPaperSize != paper.nPaperID) continue;
        // Only a dimension that is flagged as present but zero is filled in; a size that was given
        // stays.
        if (devMode.dmFields & DM_PAPERLENGTH && devMode.dmPaperLength == 0) devMode.dmPaperLength = paper.nLength;
        if (devMode.dmFields & DM_PAPERWIDTH && devMode.dmPaperWidth == 0) devMode.dmPaperWidth = paper.nWidth;
    }
}

// ---- device modes inside of tickets --------------------------------------------------------------------------------------------
bool IQzPT2DM::RestoreDevmodeSnapshot() {
    IXMLDOMElement* const pParameter = Find(ElementKind::ParameterInit, Priv(u"PageDevmodeSnapshot"));
    if (!pParameter) return false;
    std::vector<BYTE> snapshot = DecodeBase64(m_Ticket.GetValueText(pParameter));
    DEVMODEW* const pTarget = m_Settings.pDevMode;
    auto* pSnapshot = reinterpret_cast<DEVMODEW*>(snapshot.data());
    // The size is tested first, so MayReplace reads a header only when the decoded bytes cover the
    // whole target. On any refusal the target has not been touched.
    if (snapshot.size() < GetDevModeSize(pTarget) || !MayReplace(*m_pPrinterData, pSnapshot, *pTarget)) return false;
    std::memcpy(pTarget, pSnapshot, GetDevModeSize(pTarget));
    ForgetDriverNotes(*m_pPrinterData, pTarget);
    m_Settings = Settings(m_pPrinterData, pTarget);   // its blocks may lie elsewhere
    // pMain can be followed here, because MayReplace accepts only a snapshot that has a PD_MAIN
    // block.
    NotePositions(*m_pPrinterData, *m_Settings.pMain);
    return true;
}

// ---- jobs that are saved to files: a part of the printer's setup that each document has for itself --------------------------------------
void IQzPT2DM::UseSetupOfDocument() {
    if (!m_Settings.pSetup) return;
    const auto* const pSetting = FindBlock<PD_PDLSETTING>(m_Settings.pDevMode);
    if (pSetting) m_pPrinterData->OverwritePrinterSetupPDL(pSetting);
    m_Setup.assign(1, *m_Settings.pSetup);
    // Reading and changing now both go to the copy in m_Setup. The pointers lead into that vector,
    // so it must not be resized while they are in use.
    m_Settings.pSetup = m_Settings.pSetupToChange = m_Setup.data();
}

void IQzPT2DM::KeepSavingChoice() {
    const PRINTER_SETUP* const pFormer = m_pPrinterData->ViewPrinterSetup();
    // An empty m_Setup means that UseSetupOfDocument made no copy, so there is no choice to keep.
    if (m_Setup.empty() || !pFormer || !m_Settings.pMain) return;
    const SavingChoice saving = GetSavingChoice(m_Setup.front());
    // The block is changed only when the document's choice differs from the printer's.
    if (saving != GetSavingChoice(*pFormer))
        ChangePdlSetting(*ToPrinterData(m_pPrinterData), *m_Settings.pDevMode,
                         [&](PRINTER_SETUP& setup) { SetSavingChoice(setup, saving); });
    m_Settings = Settings(m_pPrinterData, m_Settings.pDevMode);   // its blocks may lie elsewhere
}
