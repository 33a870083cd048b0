/*
 * Finds the paper, media type and paper source that a ticket asks for and stores them both as
 * public IDs and as indexes into the model's tables. A paper is looked for by name first, then
 * among the stored custom papers and by its measures, and may end as a free size. The parameters
 * for width and height count only once a custom paper is set, so the size feature must come before
 * them. Media type and source share a rule: unless the model lets both count, a new choice of one
 * may reset the other.
 */
#include <algorithm>
#include "common/DebugLog.h"
#include "modeldata/ModelLookup.h"
#include "printerdata/CPrinterData.h"
#include "printticket/provider/PaperSources.h"
#include "printticket/pt2dm/IQzPT2DM.h"
#include "settings/PaperSourceField.h"
#include "settings/SettingPapers.h"

namespace {

// Tickets measure in micrometres, public fields in tenths of a millimetre, the driver's own in the unit that it notes.
constexpr LONG MICROMETRES_PER_TENTH_MM = 100;
// 3,276,700 micrometres, the longest that still fits a SHORT once it is turned into tenths of a
// millimetre.
constexpr DWORD LONGEST_PAPER = 0x7FFF * MICROMETRES_PER_TENTH_MM;

// Cuts off what is below a tenth: 215900 becomes 2159. The result fits for lengths up to
// LONGEST_PAPER, which GetLength sees to.
SHORT ToTenthsMM(LONG lMicrometres) { return static_cast<SHORT>(lMicrometres / MICROMETRES_PER_TENTH_MM); }
// 25.4 micrometres are a thousandth of an inch. A width of 215900, as Letter has, becomes 2159 in
// the metric unit and 8500 in the other.
DWORD ToCustomUnit(LONG lMicrometres, const PD_MAIN& main) {
    if (IsMetricPaperUnit(main.CustomUnit.nUnit)) return lMicrometres / MICROMETRES_PER_TENTH_MM;
    return static_cast<DWORD>(static_cast<float>(lMicrometres) / 25.4f);
}

SHORT GetLocalePaperID() { return IsLetterLanguage(CPTPCSupport::GetUILanguage()) ? PAPER_LETTER : PAPER_A4; }
// IDs from PAPER_STORED_CUSTOM upwards carry the place in the list of stored papers: the base plus
// 2 is the third one.
bool IsCustomPaperID(LONG lPaperID) { return lPaperID == PAPER_CUSTOM || lPaperID >= PAPER_STORED_CUSTOM; }
PaperExtent Turned(PaperExtent size) { return {size.lLength, size.lWidth}; }
SIZE ToTenthsMM(PaperExtent size) { return {ToTenthsMM(size.lWidth), ToTenthsMM(size.lLength)}; }
// Compares in tenths of a millimetre, so that differences from rounding don't make another paper:
// 210000 and 210040 micrometres are both 2100.
bool IsSameSize(PaperExtent left, PaperExtent right) { return IsSameSize(ToTenthsMM(left), ToTenthsMM(right)); }
bool IsSpecificMediaType(DWORD dwMediaTypeID) { return dwMediaTypeID != MEDIA_AUTO && dwMediaTypeID != MEDIA_UNSPECIFIED; }

}   // namespace

// ---- paper size ----------------------------------------------------------------------------------------------------------------------
HRESULT IQzPT2DM::ReadPageMediaSize(IXMLDOMElement* pFeature) {
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    if (!m_Settings.pMain || !pOption) return S_FALSE;
    const XmlNameText option = m_Ticket.GetNameAttribute(pOption.Get());
    PaperExtent size = {GetCustomLength(pOption.Get(), Psk(u"MediaSizeWidth")), GetCustomLength(pOption.Get(), Psk(u"MediaSizeHeight"))};
    // Only for measures without a name: if they are out of range as told but fit when turned, they
    // are turned before any paper is looked for.
    if (!option && !TakesFreeSize(size) && TakesFreeSize(Turned(size))) size = Turned(size);
    const std::optional<LONG> lChosen = GetPaperID(option, size);
    if (!lChosen) return S_FALSE;
    const LONG lPaperID = *lChosen;
    DEVMODEW& devMode = *m_Settings.pDevMode;
    // A custom paper stays, unless for another: many tickets tell only the standard paper closest to it, by its name.
    if (m_bHasSnapshot || !option || IsCustomPaperID(lPaperID) || !IsCustomPaperID(devMode.dmPaperSize)) {
        // Must come before SetFreeSize, which fills in only the measures that are told. If the
        // paper stays the same, its measures stay too.
        if (devMode.dmPaperSize != lPaperID) devMode.dmPaperWidth = devMode.dmPaperLength = 0;   // the former paper's
        devMode.dmPaperSize = static_cast<SHORT>(lPaperID);
        devMode.dmFields |= DM_PAPERSIZE;
    }
    // The second test asks the device mode and not the ticket's ID, as a stored paper may have
    // been kept above against the ticket's standard one. Its index and measures are then set
    // again.
    if (lPaperID == PAPER_CUSTOM)
        SetFreeSize(size);
    else if (devMode.dmPaperSize >= PAPER_STORED_CUSTOM)
        UseStoredPaper(static_cast<WORD>(devMode.dmPaperSize - PAPER_STORED_CUSTOM));
    else
        m_Settings.pMain->wPaperSizeIndex = GetAvailablePaperIndex(lPaperID);
    return S_OK;
}

// Stored papers may have changed their places since the ticket was written. Measures alone ask for just this size; beside a name that
// isn't known they say nothing unless some paper has them.
std::optional<LONG> IQzPT2DM::GetPaperID(const XmlNameText& option, PaperExtent size) {
    const TicketKeyword* pKeyword = FindByName(MEDIA_SIZE_KEYWORDS, option);
    // A known name isn't enough: the model must have the paper too, or the search goes on by
    // measures. PAPER_CUSTOM needs no record.
    if (pKeyword && (pKeyword->lValue == PAPER_CUSTOM || FindRecordById<MD_PAPERSIZE>(*m_pPrinterData, pKeyword->lValue)))
        return pKeyword->lValue;
    // The name of a stored paper carries its place in the list, which is checked against the
    // measures below.
    const std::optional<DWORD> dwStored = ReadListKeyword(CUSTOM_PAPER_KEYWORD, option);
    if (!dwStored) {
        if (const std::optional<LONG> lPaper = size ? FindPaper(size) : std::nullopt) return lPaper;
        if (option || !TakesFreeSize(size)) return {};
    }
    const std::vector<CUSTOM_PAPER_ENTRY> stored = ToPrinterData(m_pPrinterData)->ReadCustomPapers();
    // Place and measures must agree. If the ticket gives no measures, the place alone is believed;
    // if they differ, the list is searched for the same size.
    if (dwStored && *dwStored < stored.size() && (!size || IsSameSize(GetExtent(stored[*dwStored]), size)))
        return PAPER_STORED_CUSTOM + *dwStored;
    if (!size) return {};
    const auto findSame = [&](PaperExtent wanted) {
        return std::ranges::find_if(stored, [=](const CUSTOM_PAPER_ENTRY& entry) { return IsSameSize(GetExtent(entry), wanted); });
    };
    auto pSame = findSame(size);
    // Lying the other way is only tried when no stored paper was named.
    if (pSame == stored.end() && !dwStored) pSame = findSame(Turned(size));
    // If no stored paper has the size, it becomes a free one, and the caller writes the measures
    // themselves.
    return pSame != stored.end() ? static_cast<LONG>(PAPER_STORED_CUSTOM + (pSame - stored.begin())) : LONG{PAPER_CUSTOM};
}

// One that lies the same way counts more.
std::optional<LONG> IQzPT2DM::FindPaper(PaperExtent size) {
    for (const PaperExtent wanted : {size, Turned(size)}) {
        const auto isWanted = [&](const MD_PAPERSIZE& paper) { return IsSameSize(GetExtent(paper), wanted); };
        if (const auto wIndex = FindRecord<MD_PAPERSIZE>(*m_pPrinterData, isWanted)) return GetModelPaper(m_pPrinterData, *wIndex)->ValueID;
    }
    return {};
}

// False without a model or if it takes no custom sizes. The range is checked in tenths of a
// millimetre, so both measures are converted first.
bool IQzPT2DM::TakesFreeSize(PaperExtent size) {
    constexpr DWORD ANY_SOURCE = 0;   // takes what any of the others does
    return m_Settings.pModel && m_Settings.pModel->Flags1.Custom_Paper_Size_Support &&
           m_Constraint.IsSizeInRange(ANY_SOURCE, ToTenthsMM(size.lWidth), ToTenthsMM(size.lLength), PAPERUNIT_TENTH_MM);
}

// Who merges a size into the user's own ticket leaves the parameters of the former one there. The gate completes what nobody tells.
void IQzPT2DM::SetFreeSize(PaperExtent size) {
    DEVMODEW& devMode = *m_Settings.pDevMode;
    // 0 means that the ticket doesn't tell this measure. The field then keeps its value, and the
    // parameter isn't passed over, so that it can still supply it.
    if (size.lWidth) devMode.dmPaperWidth = ToTenthsMM(size.lWidth);
    if (size.lLength) devMode.dmPaperLength = ToTenthsMM(size.lLength);
    if (size.lWidth) PassOver({Psk(u"PageMediaSizeMediaSizeWidth")});
    if (size.lLength) PassOver({Psk(u"PageMediaSizeMediaSizeHeight")});
}

void IQzPT2DM::UseStoredPaper(WORD wIndex) {
    PD_MAIN& main = *m_Settings.pMain;
    main.wCustomPaperIndex = wIndex;
    // Stored papers are numbered on after the model's own: with 40 of those, the stored one at 2
    // gets 42. HasCustomPaper relies on this.
    main.wPaperSizeIndex = static_cast<WORD>(m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE) + wIndex);
    CUSTOM_PAPER_ENTRY entry;
    // If the entry can't be read, the indexes above are set but the former measures and unit stay.
    if (!ToPrinterData(m_pPrinterData)->GetCustomPaperEntry(wIndex, &entry)) return;
    main.dwCustomWidth = entry.dwWidth;
    main.dwCustomLength = entry.dwLength;
    main.CustomUnit.nUnit = entry.dwUnit;
}

// Either the value itself or the name of the parameter that has it.
LONG IQzPT2DM::GetCustomLength(IXMLDOMElement* pOption, XmlName property) {
    const ElementPtr pProperty = m_Ticket.FindScoredProperty(pOption, property);
    if (!pProperty) return 0;
    // A property may only point to a parameter; the length is then taken from the parameter of
    // that name elsewhere in the ticket.
    const ElementPtr pReference = m_Ticket.FindParameterRef(pProperty.Get());
    return GetLength(pReference ? Find(ElementKind::ParameterInit, m_Ticket.GetNameAttribute(pReference.Get())) : pProperty.Get());
}

LONG IQzPT2DM::GetLength(IXMLDOMElement* pElement) const {
    // The limit is applied before the cast, or a huge number could turn negative. 5,000,000
    // becomes 3,276,700.
    const LONG lLength = static_cast<LONG>(std::min(GetAmount(pElement), LONGEST_PAPER));
    // Anything below a tenth of a millimetre would be stored as 0 anyway, so it counts as not
    // told.
    return lLength >= MICROMETRES_PER_TENTH_MM ? lLength : 0;
}

WORD IQzPT2DM::GetAvailablePaperIndex(LONG lPaperID) {
    const WORD wIndex = FindRecordById<MD_PAPERSIZE>(*m_pPrinterData, lPaperID).value_or(0);
    // A paper that the model can't use is replaced by the usual one of the user's language, Letter
    // or A4. If even that has no record, the first paper of the table is taken.
    if (IsPaperAvailable(m_Settings.pModel, lPaperID, m_Settings.pMain->Qvpm.Force.bForcePrintSize)) return wIndex;
    const SHORT nUsualPaperID = GetLocalePaperID();
    if (nUsualPaperID == PAPER_A4) DebugLogPrint(" *** LOG DMPAPER_A4\n");
    return FindRecordById<MD_PAPERSIZE>(*m_pPrinterData, nUsualPaperID).value_or(0);
}

bool IQzPT2DM::HasCustomPaper() {
    return m_Settings.pMain && (m_Settings.pDevMode->dmPaperSize == PAPER_CUSTOM ||
                                m_Settings.pMain->wPaperSizeIndex >= m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE));
}

HRESULT IQzPT2DM::ReadMediaSizeWidthParameter(IXMLDOMElement* pParameter) {
    const LONG lWidth = GetLength(pParameter);
    // Beside a standard paper the parameter must not change the measures, so it counts only after
    // the size feature has set a custom one.
    if (!HasCustomPaper() || !lWidth) return S_FALSE;
    // The private field follows the unit noted in CustomUnit, the public one is in tenths of a
    // millimetre. Both are written, so that they tell the same width.
    m_Settings.pMain->dwCustomWidth = ToCustomUnit(lWidth, *m_Settings.pMain);
    m_Settings.pDevMode->dmPaperWidth = ToTenthsMM(lWidth);
    m_Settings.pDevMode->dmFields |= DM_PAPERWIDTH;
    return S_OK;
}

HRESULT IQzPT2DM::ReadMediaSizeHeightParameter(IXMLDOMElement* pParameter) {
    const LONG lLength = GetLength(pParameter);
    // As for the width: without a custom paper or a usable length, nothing is written.
    if (!HasCustomPaper() || !lLength) return S_FALSE;
    m_Settings.pMain->dwCustomLength = ToCustomUnit(lLength, *m_Settings.pMain);
    m_Settings.pDevMode->dmPaperLength = ToTenthsMM(lLength);
    m_Settings.pDevMode->dmFields |= DM_PAPERLENGTH;
    return S_OK;
}

// ---- media type and paper source: mostly a choice of one takes the other back; the source is read last ----------------------------------
HRESULT IQzPT2DM::ReadPageMediaType(IXMLDOMElement* pFeature) {
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    if (!m_Settings.pMain || !pOption) return S_FALSE;
    const XmlNameText option = m_Ticket.GetNameAttribute(pOption.Get());
    const TicketKeyword* pKeyword = FindByName(MEDIA_TYPE_KEYWORDS, option);
    // An unknown name doesn't end the reading; the model's fallback type is used for it.
    const DWORD dwMediaType = pKeyword ? pKeyword->lValue : GetFallbackMediaType(m_Settings.pModel, m_Settings.pSetup);
    const bool bBothCount = HasBothMediaTypeAndSource();
    // A type that the snapshot had already is no new choice. Going on would take back a paper
    // source chosen earlier.
    if (m_bHasSnapshot && !bBothCount && dwMediaType == m_Former.pDevMode->dmMediaType) return S_OK;
    SetMediaType(dwMediaType);
    // Only a definite type resets the source; automatic or unspecified paper may come from any
    // tray.
    if (!bBothCount && IsSpecificMediaType(m_Settings.pDevMode->dmMediaType)) SetPaperSource(SOURCE_AUTO);
    return S_OK;
}

HRESULT IQzPT2DM::ReadInputBin(IXMLDOMElement* pFeature) {
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    const XmlNameText option = m_Ticket.GetNameAttribute(pOption.Get());
    if (!m_Settings.pMain || !option) return S_FALSE;
    const SHORT nSource = GetPaperSourceID(m_Settings, option, m_wFormerSource);
    const bool bBothCount = HasBothMediaTypeAndSource();
    // The same source as before isn't a choice either, so the media type is left as it is.
    if (m_bHasSnapshot && !bBothCount && nSource == static_cast<SHORT>(m_wFormerSource)) return S_OK;
    SetPaperSource(nSource);
    // An automatic source goes with any type, and on models where both count there is nothing to
    // take back.
    if (nSource == SOURCE_AUTO || bBothCount) return S_OK;
    const DWORD dwMediaTypeID = m_Settings.pDevMode->dmMediaType;
    // A definite type gives way to the source just chosen. Any other is set again as it is, which
    // brings its index in line with the ID.
    SetMediaType(IsSpecificMediaType(dwMediaTypeID) ? GetFallbackMediaType(m_Settings.pModel, m_Settings.pSetup) : dwMediaTypeID);
    return S_OK;
}

bool IQzPT2DM::HasBothMediaTypeAndSource() const { return m_Settings.pModel && m_Settings.pModel->Flags5.Driver_Priority_Mode; }

// If the model has no such type, the public field still gets the ID, while the index falls back to
// 0, the first record.
void IQzPT2DM::SetMediaType(DWORD dwMediaTypeID) {
    m_Settings.pDevMode->dmMediaType = dwMediaTypeID;
    m_Settings.pMain->wMediaTypeIndex = FindRecordById<MD_MEDIATYPE>(*m_pPrinterData, dwMediaTypeID).value_or(0);
}

void IQzPT2DM::SetPaperSource(SHORT nSourceID) { setting::PAPER_SOURCE.set(m_Settings, static_cast<WORD>(nSourceID)); }
