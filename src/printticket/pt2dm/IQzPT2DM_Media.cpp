#include <algorithm>
#include "common/DebugLog.h"
#include "printerdata/CPrinterData.h"
#include "printticket/provider/PaperSources.h"
#include "printticket/pt2dm/IQzPT2DM.h"

namespace {

// Tickets measure in micrometres, public fields in tenths of a millimetre, the driver's own in the unit that it notes.
constexpr DWORD MICROMETRES_PER_TENTH_MM = 100;
constexpr DWORD LONGEST_PAPER = 0x7FFF * MICROMETRES_PER_TENTH_MM;

SHORT ToTenthsMM(DWORD dwMicrometres) { return static_cast<SHORT>(dwMicrometres / MICROMETRES_PER_TENTH_MM); }
DWORD ToCustomUnit(DWORD dwMicrometres, const PD_MAIN& main) {
    if (IsMetricPaperUnit(main.CustomUnit.nUnit)) return dwMicrometres / MICROMETRES_PER_TENTH_MM;
    return static_cast<DWORD>(static_cast<float>(dwMicrometres) / 25.4f);
}

SHORT GetLocalePaperID() { return IsLetterLanguage(CPTPCSupport::GetUILanguage()) ? PAPER_LETTER : PAPER_A4; }
bool IsCustomPaperID(LONG lPaperID) { return lPaperID == PAPER_CUSTOM || lPaperID >= PAPER_STORED_CUSTOM; }
bool IsSpecificMediaType(DWORD dwMediaTypeID) { return dwMediaTypeID != MEDIA_AUTO && dwMediaTypeID != MEDIA_UNSPECIFIED; }

}   // namespace

template<class Record>
WORD IQzPT2DM::FindRecordIndex(WORD wKind, LONG lValueID) const {
    for (WORD n = 0; const MD_RECORD* pRecord = m_pPrinterData->GetModelRecord(wKind, n); ++n)
        if (reinterpret_cast<const Record*>(pRecord)->ValueID == lValueID) return n;
    return 0;
}

// ---- paper size ----------------------------------------------------------------------------------------------------------------------
HRESULT IQzPT2DM::ReadPageMediaSize(IXMLDOMElement* pFeature) {
    if (!m_Settings.pMain) return S_FALSE;
    DEVMODEW& devMode = *m_Settings.pDevMode;
    PD_MAIN& main = *m_Settings.pMain;
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    const LONG lPaperID = pOption ? GetPaperID(m_Ticket.GetNameAttribute(pOption.Get())) : GetLocalePaperID();
    // A custom paper stays, unless for another: many tickets tell only the standard paper closest to it.
    if (IsCustomPaperID(lPaperID) || !IsCustomPaperID(devMode.dmPaperSize)) {
        if (devMode.dmPaperSize != lPaperID) devMode.dmPaperWidth = devMode.dmPaperLength = 0;   // the former paper's
        devMode.dmPaperSize = static_cast<SHORT>(lPaperID);
        devMode.dmFields |= DM_PAPERSIZE;
    }
    if (IsCustomPaperID(lPaperID))
        SetCustomSize(lPaperID, pOption.Get());
    else if (devMode.dmPaperSize >= PAPER_STORED_CUSTOM)
        UseStoredPaper(static_cast<WORD>(devMode.dmPaperSize - PAPER_STORED_CUSTOM));
    else
        main.wPaperSizeIndex = GetAvailablePaperIndex(lPaperID);
    if (!main.PrintSize.bPrintSizeIsPaperSize || main.FullBleed.bFullBleed || main.bPrintSizeLocked) return S_OK;
    main.wPrintSizeIndex = main.wPaperSizeIndex;
    main.dwPrintCustomWidth = main.dwCustomWidth;
    main.dwPrintCustomLength = main.dwCustomLength;
    main.PrintCustomUnit.nUnit = main.CustomUnit.nUnit;
    return S_OK;
}

LONG IQzPT2DM::GetPaperID(const XmlNameText& option) {
    if (!option) return PAPER_LETTER;
    if (const TicketKeyword* pKeyword = FindByName(MEDIA_SIZE_KEYWORDS, option)) return pKeyword->lValue;
    CUSTOM_PAPER_ENTRY entry;
    const std::optional<DWORD> dwCustom = ReadListKeyword(CUSTOM_PAPER_KEYWORD, option);
    const bool bStored = dwCustom && ToPrinterData(m_pPrinterData)->GetCustomPaperEntry(*dwCustom, &entry);
    return bStored ? static_cast<LONG>(PAPER_STORED_CUSTOM + *dwCustom) : GetLocalePaperID();
}

void IQzPT2DM::SetCustomSize(LONG lPaperID, IXMLDOMElement* pOption) {
    DEVMODEW& devMode = *m_Settings.pDevMode;
    PD_MAIN& main = *m_Settings.pMain;
    const std::optional<DWORD> dwLength = GetCustomLength(pOption, Psk(u"MediaSizeHeight"));
    const DWORD dwWidth = GetCustomLength(pOption, Psk(u"MediaSizeWidth")).value_or(0);
    if (lPaperID != PAPER_CUSTOM) {
        UseStoredPaper(static_cast<WORD>(lPaperID - PAPER_STORED_CUSTOM));
    } else if (dwLength) {
        devMode.dmPaperWidth = ToTenthsMM(dwWidth);
        devMode.dmPaperLength = ToTenthsMM(*dwLength);
        main.CustomUnit.nUnit = PAPERUNIT_TENTH_MM;
    }
    if (!dwLength) return;
    main.dwCustomWidth = ToCustomUnit(dwWidth, main);
    main.dwCustomLength = ToCustomUnit(*dwLength, main);
}

void IQzPT2DM::UseStoredPaper(WORD wIndex) {
    PD_MAIN& main = *m_Settings.pMain;
    main.wCustomPaperIndex = wIndex;
    main.wPaperSizeIndex = static_cast<WORD>(m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE) + wIndex);
    CUSTOM_PAPER_ENTRY entry;
    if (!ToPrinterData(m_pPrinterData)->GetCustomPaperEntry(wIndex, &entry)) return;
    main.dwCustomWidth = entry.dwWidth;
    main.dwCustomLength = entry.dwLength;
    main.CustomUnit.nUnit = entry.dwUnit;
}

// Either the value itself or the name of the parameter that has it.
std::optional<DWORD> IQzPT2DM::GetCustomLength(IXMLDOMElement* pOption, XmlName property) {
    ElementPtr pHolder = m_Ticket.FindScoredProperty(pOption, property);
    if (!pHolder) return {};
    if (const ElementPtr pReference = m_Ticket.FindParameterRef(pHolder.Get()))
        pHolder = m_Ticket.FindParameterInit(m_Ticket.GetNameAttribute(pReference.Get()));
    if (!pHolder) return {};
    return std::min(GetAmount(pHolder.Get()), LONGEST_PAPER);
}

WORD IQzPT2DM::GetAvailablePaperIndex(LONG lPaperID) {
    const WORD wIndex = FindRecordIndex<MD_PAPERSIZE>(MD_KIND_PAPERSIZE, lPaperID);
    if (IsPaperAvailable(m_Settings.pModel, lPaperID, m_Settings.pMain->Qvpm.Force.bForcePrintSize)) return wIndex;
    const SHORT nUsualPaperID = GetLocalePaperID();
    if (nUsualPaperID == PAPER_A4) DebugLogPrint(" *** LOG DMPAPER_A4\n");
    return FindRecordIndex<MD_PAPERSIZE>(MD_KIND_PAPERSIZE, nUsualPaperID);
}

bool IQzPT2DM::HasCustomPaper() {
    return m_Settings.pMain && (m_Settings.pDevMode->dmPaperSize == PAPER_CUSTOM ||
                                m_Settings.pMain->wPaperSizeIndex >= m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE));
}

HRESULT IQzPT2DM::ReadMediaSizeWidthParameter(IXMLDOMElement* pParameter) {
    if (!HasCustomPaper()) return S_FALSE;
    const DWORD dwWidth = std::min(GetAmount(pParameter), LONGEST_PAPER);
    m_Settings.pMain->dwCustomWidth = ToCustomUnit(dwWidth, *m_Settings.pMain);
    m_Settings.pDevMode->dmPaperWidth = ToTenthsMM(dwWidth);
    m_Settings.pDevMode->dmFields |= DM_PAPERWIDTH;
    return S_OK;
}

HRESULT IQzPT2DM::ReadMediaSizeHeightParameter(IXMLDOMElement* pParameter) {
    if (!HasCustomPaper()) return S_FALSE;
    const DWORD dwLength = std::min(GetAmount(pParameter), LONGEST_PAPER);
    m_Settings.pMain->dwCustomLength = ToCustomUnit(dwLength, *m_Settings.pMain);
    m_Settings.pDevMode->dmPaperLength = ToTenthsMM(dwLength);
    m_Settings.pDevMode->dmFields |= DM_PAPERLENGTH;
    return S_OK;
}

// ---- media type and paper source: mostly a choice of one takes the other back -----------------------------------------------------------
HRESULT IQzPT2DM::ReadPageMediaType(IXMLDOMElement* pFeature) {
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    if (!m_Settings.pMain || !pOption) return S_FALSE;
    const XmlNameText option = m_Ticket.GetNameAttribute(pOption.Get());
    const TicketKeyword* pKeyword = FindByName(MEDIA_TYPE_KEYWORDS, option);
    SetMediaType(pKeyword ? pKeyword->lValue : GetFallbackMediaType(m_Settings.pModel, m_Settings.pSetup));
    const bool bBothCount = m_Settings.pModel && m_Settings.pModel->Flags5.Driver_Priority_Mode;
    if (!bBothCount && IsSpecificMediaType(m_Settings.pDevMode->dmMediaType)) SetPaperSource(SOURCE_AUTO);
    return S_OK;
}

HRESULT IQzPT2DM::ReadInputBin(IXMLDOMElement* pFeature) {
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    const XmlNameText option = m_Ticket.GetNameAttribute(pOption.Get());
    if (!m_Settings.pMain || !option) return S_FALSE;
    SetPaperSource(GetPaperSourceID(m_Settings, option));
    if (m_Settings.pDevMode->dmDefaultSource == SOURCE_AUTO) return S_OK;
    const DWORD dwMediaTypeID = m_Settings.pDevMode->dmMediaType;
    SetMediaType(IsSpecificMediaType(dwMediaTypeID) ? GetFallbackMediaType(m_Settings.pModel, m_Settings.pSetup) : dwMediaTypeID);
    return S_OK;
}

void IQzPT2DM::SetMediaType(DWORD dwMediaTypeID) {
    m_Settings.pDevMode->dmMediaType = dwMediaTypeID;
    m_Settings.pMain->wMediaTypeIndex = FindRecordIndex<MD_MEDIATYPE>(MD_KIND_MEDIATYPE, static_cast<LONG>(dwMediaTypeID));
}

void IQzPT2DM::SetPaperSource(SHORT nSourceID) {
    m_Settings.pDevMode->dmDefaultSource = nSourceID;
    const bool bReassigned = m_Settings.pSetup && m_Settings.pSetup->DeviceFlags.bBinReassign;
    const DWORD dwSourceID = bReassigned ? m_pPrinterData->GetReassignedBin(nSourceID) : nSourceID;
    m_Settings.pMain->wPaperSourceIndex = FindRecordIndex<MD_PAPERSOURCE>(MD_KIND_PAPERSOURCE, static_cast<LONG>(dwSourceID));
}
