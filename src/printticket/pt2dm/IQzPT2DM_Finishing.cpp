/*
 * Reads staples, holes, binding and folds into the one PD_MAIN that they share. Their order
 * counts: binding has an early turn and staples a late one, so ReadStaple sees the booklet that
 * binding left and ends an added one that isn't stapled in the fold. ReadHolePunch and ReadJobFold
 * go on to the details only when holes or a fold are set.
 */
#include "printticket/pt2dm/IQzPT2DM.h"
#include "settings/FinishingFields.h"

// ---- staples and holes -------------------------------------------------------------------------------------------------------------
HRESULT IQzPT2DM::ReadStaple(IXMLDOMElement* pFeature) {
    if (!m_Settings.pMain) return S_FALSE;
    PD_MAIN& main = *m_Settings.pMain;
    const bool bAvailable = m_Constraint.IsStapleAvailable();
    if (!bAvailable) SetStaples(m_Settings, 0);
    // S_OK without staples counts the keyword as read, so the other name for it isn't tried.
    const HRESULT hr = bAvailable ? ReadOption(*FindFeatureRow(Psk(u"JobStapleAllDocuments")), pFeature) : S_OK;
    if (main.Booklet.bAdded && !IsStapledInFold(main)) EndBooklet(main);
    return hr;
}

HRESULT IQzPT2DM::ReadHolePunch(IXMLDOMElement* pFeature) {
    if (!m_Settings.pMain) return S_FALSE;
    PD_MAIN_Punch& punch = m_Settings.pMain->Punch;
    const bool bAvailable = m_Constraint.IsPunchAvailable();
    // Asked before the flags are cleared below, as the holes are taken from the same settings.
    const bool bPunched = bAvailable && m_bHasSnapshot && setting::GetPunchedHoles(m_Settings).wCount;
    // Tickets say so of holes along an edge that they have no word for.
    if (bPunched && m_Ticket.GetNameAttribute(m_Ticket.FindFirstOption(pFeature).Get()) == Priv(u"On")) return S_OK;
    punch.bOn = punch.bAllowed = 0;
    if (!bAvailable) return S_OK;
    const HRESULT hr = ReadOption(*FindFeatureRow(Psk(u"JobHolePunch")), pFeature);
    if (punch.bOn) ReadInnerFeatures(pFeature, {Priv(u"HoleCount")});
    return hr;
}

// ---- binding -----------------------------------------------------------------------------------------------------------------------
HRESULT IQzPT2DM::ReadBinding(IXMLDOMElement* pFeature) {
    if (!m_Settings.pMain) return S_FALSE;
    PD_MAIN& main = *m_Settings.pMain;
    const XmlNameText option = m_Ticket.GetNameAttribute(m_Ticket.FindFirstOption(pFeature).Get());
    // Only what the settings in the ticket don't tell was chosen. Staples that make a booklet go by their own name.
    const bool bBooklet = option == Psk(u"Booklet"), bHadBooklet = m_bHasSnapshot && IsBookletMade(*m_Former.pMain);
    if (bHadBooklet && option && !bBooklet) main.Booklet.bBooklet = main.Booklet.bBookletAllowed = 0;
    HRESULT hr = S_OK;
    // A booklet that the ticket's settings had and its option repeats is left alone, with S_OK; in
    // all other cases the option is set.
    if (!bHadBooklet || !bBooklet) hr = SetOptionOf(*FindFeatureRow(Psk(u"JobBindAllDocuments")), m_Settings, option);
    const ElementPtr pEdge = m_Ticket.FindFeature(pFeature, Priv(u"JobBindAllDocumentsFeedingEdge"));
    if (!m_Settings.pModel || !m_Settings.pModel->Flags6.Feeding_Edge)
        main.Binding.bAllowed = main.Binding.bOn = 0;
    else if (pEdge)
        hr = ReadBindingFeedingEdge(pEdge.Get());
    else if (m_bHasSnapshot && option)
        main.Binding.bOn = 0;
    constexpr XmlName GUTTERS[] = {Psk(u"JobBindAllDocumentsGutter"), Priv(u"JobBindAllDocumentsGutterY")};
    if (option == Psk(u"BindLeft")) {
        for (const XmlName& gutter : GUTTERS) ReadParameterOfFeature(gutter);
    } else if (option == Psk(u"None") && !main.Binding.bOn) {
        // The feeding edge can have turned binding on although the option is None, so the gutters
        // are dropped only when it is off.
        if (m_bHasSnapshot) main.dGutter = main.dGutterY = 0;
        // Keeps ReadAll from setting the gutters after all when the parameters have their round.
        PassOver({GUTTERS[0], GUTTERS[1]});
    }
    return hr;
}

// An edge without the orientation that it counts from means nothing.
HRESULT IQzPT2DM::ReadBindingFeedingEdge(IXMLDOMElement* pFeature) {
    // Off first, so that binding stays off when the orientation is missing or can't be read.
    m_Settings.pMain->Binding.bOn = 0;
    if (ReadParameterOfFeature(Priv(u"JobBindAllDocumentsBaseOrientation")) != S_OK) return S_FALSE;
    return ReadOption(*FindFeatureRow(Priv(u"JobBindAllDocumentsFeedingEdge")), pFeature);
}

// ---- folds -------------------------------------------------------------------------------------------------------------------------
HRESULT IQzPT2DM::ReadJobFold(IXMLDOMElement* pFeature) {
    const HRESULT hr = ReadOption(*FindFeatureRow(Priv(u"JobFold")), pFeature);
    // Face, order and sheet count mean nothing without a fold; whether they could be read doesn't
    // change hr.
    if (!m_Settings.pMain || !(m_Settings.pMain->Fold.bBiFold || m_Settings.pMain->Fold.bTriFold)) return hr;
    ReadInnerFeatures(pFeature, {Priv(u"JobFoldFace"), Priv(u"JobFoldOrder")});
    ReadParameterOfFeature(Priv(u"JobFoldSheetCount"));
    return hr;
}
