/*
 * Chooses the Options for duplex and stapling and the text for a gutter. The handlers start from
 * the shared ticket rows and then adjust the result to the settings. Scored properties are changed
 * in the capabilities document, because ProcessFeature copies the chosen Option from there into
 * the ticket afterwards. The duplex handler may first switch off a default in the copied device
 * mode, which has to happen before the sides are judged.
 */
#include "api/PrinterValues.h"
#include "constraint/CDMConstraint.h"
#include "printticket/provider/IQzDM2PT.h"
#include "settings/Finishing.h"

// ---- both sides --------------------------------------------------------------------------------------------------------------
HRESULT IQzDM2PT::InitJobDuplexAllDocumentsContiguously(IXMLDOMElement* pFeature, ElementPtr* pOption) {
    DropDefaultDuplex();
    const PD_MAIN* pMain = m_Settings.pMain;
    const bool bShortEdgeBooklet = pMain && IsBookletMade(*pMain) && m_Settings.pModel && m_Settings.pModel->Flags1.Booklet;
    LONG lSides = DMDUP_SIMPLEX;
    if (bShortEdgeBooklet) {
        lSides = DMDUP_HORIZONTAL;
    } else if (IsTwoSided()) {
        // IsTwoSided answers false without a main block, so pMain can be used here.
        const bool bOwn = pMain->DuplexFlags.bDuplex || pMain->DuplexFlags.bManualDuplex;   // else the application's
        const WORD wDuplex = bOwn ? WORD{pMain->Duplex.wDuplex} : static_cast<WORD>(m_Settings.pDevMode->dmDuplex);
        // Everything but DMDUP_VERTICAL, which is 2, becomes DMDUP_HORIZONTAL, which is 3.
        lSides = wDuplex == DMDUP_VERTICAL ? DMDUP_VERTICAL : DMDUP_HORIZONTAL;
    }
    // The row needs a word for each of the three values, as neither the row nor the word found is
    // tested.
    HRESULT hr =
        ChooseOption(pFeature, FindByValue(FindFeatureRow(Psk(u"JobDuplexAllDocumentsContiguously"))->words, lSides)->name, pOption);
    const auto tell = [&](XmlName property, const WCHAR* szText) {
        // Only properties that the Option already has are changed, none are added. A failure in
        // the first call keeps the second from running.
        if (hr == S_OK && m_Capabilities.FindScoredProperty(pOption->Get(), property))
            hr = m_Capabilities.ReplaceScoredPropertyValue(pOption->Get(), property, XSD_STRING, szText);
    };
    tell(Psk(u"DuplexMode"), pMain && pMain->DuplexFlags.bManualDuplex ? u"Manual" : u"Automatic");
    tell(Priv(u"ManualDuplexInstruction"), pMain && pMain->DuplexFlags.bDuplexInstruction ? u"Print" : u"None");
    return hr;
}

// Models that save paper start with both sides. Who asks for one side in the public settings alone gets it, unless the driver
// holds the job back: then the public settings say one side in any case.
void IQzDM2PT::DropDefaultDuplex() {
    if (!m_Settings.pMain || !m_Settings.pModel || !m_Settings.pModel->EnergyStarV3 || m_Settings.pDevMode->dmDuplex != DMDUP_SIMPLEX)
        return;
    // A value that can't be read counts as 0; any other number keeps both sides as the default.
    const DWORD dwDefault = ReadPrinterValue(*m_pPrinterData, "QZDuplexDefault").Get<DWORD>().value_or(0);
    if (dwDefault == 0 && !CDMConstraint(m_pPrinterData).IsHeldBack(m_Settings)) m_Settings.pMain->DuplexFlags.bDuplex = 0;
}

bool IQzDM2PT::IsTwoSided() {
    if (!m_Settings.pMain) return false;
    const PD_MAIN_DuplexFlags flags = m_Settings.pMain->DuplexFlags;
    const bool bPublic = IsOneOf(m_Settings.pDevMode->dmDuplex, DMDUP_VERTICAL, DMDUP_HORIZONTAL);
    if (flags.bDuplexAllowed && (flags.bDuplex || flags.bManualDuplex || bPublic)) return true;
    // The public setting has a second chance when the private flags don't allow duplex: the
    // constraints may still find it available.
    return bPublic && m_pPrinterData && CDMConstraint(m_pPrinterData).IsDuplexAvailable(m_Settings);
}

// ---- staples and gutters -----------------------------------------------------------------------------------------------------
HRESULT IQzDM2PT::InitJobStapleAllDocuments(IXMLDOMElement* pFeature, ElementPtr* pOption) {
    XmlName name;
    HRESULT hr = GetOptionOf(*FindFeatureRow(Psk(u"JobStapleAllDocuments")), m_Settings, &name);
    if (hr == S_OK) hr = ChooseOption(pFeature, name, pOption);
    // Without a chosen Option there is nowhere to write the capacity.
    if (hr != S_OK) return hr;
    WCHAR szCapacity[12];
    FormatW(szCapacity, std::size(szCapacity), u"%d", GetStapleCapacity(m_Settings));
    return m_Capabilities.ReplaceScoredPropertyValue(pOption->Get(), Psk(u"SheetCapacity"), XSD_INTEGER, szCapacity);
}

HRESULT IQzDM2PT::InitJobBindAllDocumentsGutterY(std::u16string* pText) {
    constexpr XmlName GUTTER = Priv(u"JobBindAllDocumentsGutterY");
    const HRESULT hr = GetTextOf(*FindParameterRow(GUTTER), m_Settings, pText);
    DWORD dwGutter = static_cast<DWORD>(wcstod(pText->c_str(), nullptr));
    // An empty text would be read as 0, so it is caught here before a gutter of 0 can be written.
    // The row's text also stays as it is when ClampToParameterRange answers false.
    if (pText->empty() || !m_Capabilities.ClampToParameterRange(GUTTER, &dwGutter)) return hr;
    WCHAR szGutter[12];
    FormatW(szGutter, std::size(szGutter), u"%d", dwGutter);
    *pText = szGutter;
    return hr;
}
