#include "printticket/pt2dm/IQzPT2DM.h"
#include "settings/Finishing.h"

// ---- staples and holes -------------------------------------------------------------------------------------------------------------
HRESULT IQzPT2DM::ReadStaple(IXMLDOMElement* pFeature) {
    if (!m_Settings.pMain) return S_FALSE;
    if (!m_Constraint.IsStapleAvailable()) {
        SetStaples(m_Settings, 0);
        return S_OK;
    }
    ReadAhead(
        {Psk(u"PageOutputBin"), Psk(u"DocumentOutputBin"), Psk(u"JobOutputBin"), Psk(u"DocumentBinding"), Psk(u"JobBindAllDocuments")});
    return ReadOption(*FindFeatureRow(Psk(u"JobStapleAllDocuments")), pFeature);
}

HRESULT IQzPT2DM::ReadHolePunch(IXMLDOMElement* pFeature) {
    if (!m_Settings.pMain) return S_FALSE;
    PD_MAIN_Punch& punch = m_Settings.pMain->Punch;
    punch.bOn = punch.bAllowed = 0;
    if (!m_Constraint.IsPunchAvailable()) return S_OK;
    const HRESULT hr = ReadOption(*FindFeatureRow(Psk(u"JobHolePunch")), pFeature);
    if (punch.bOn) ReadInnerFeatures(pFeature, {Priv(u"HoleCount")});
    return hr;
}

// ---- binding -----------------------------------------------------------------------------------------------------------------------
HRESULT IQzPT2DM::ReadBinding(IXMLDOMElement* pFeature) {
    if (!m_Settings.pMain) return S_FALSE;
    const HRESULT hr = ReadOption(*FindFeatureRow(Psk(u"JobBindAllDocuments")), pFeature);
    if (!m_Settings.pModel || !m_Settings.pModel->Flags6.Feeding_Edge) {
        m_Settings.pMain->Binding.bAllowed = m_Settings.pMain->Binding.bOn = 0;
        return hr;
    }
    const ElementPtr pEdge = m_Ticket.FindFeature(pFeature, Priv(u"JobBindAllDocumentsFeedingEdge"));
    return pEdge ? ReadFeedingEdge(pEdge.Get()) : hr;
}

// An edge without the orientation that it counts from means nothing.
HRESULT IQzPT2DM::ReadFeedingEdge(IXMLDOMElement* pFeature) {
    m_Settings.pMain->Binding.bOn = 0;
    if (ReadParameterOfFeature(Priv(u"JobBindAllDocumentsBaseOrientation")) != S_OK) return S_FALSE;
    return ReadOption(*FindFeatureRow(Priv(u"JobBindAllDocumentsFeedingEdge")), pFeature);
}

// ---- folds -------------------------------------------------------------------------------------------------------------------------
HRESULT IQzPT2DM::ReadFold(IXMLDOMElement* pFeature) {
    const HRESULT hr = ReadOption(*FindFeatureRow(Priv(u"JobFold")), pFeature);
    if (!m_Settings.pMain || !(m_Settings.pMain->Fold.bBiFold || m_Settings.pMain->Fold.bTriFold)) return hr;
    ReadInnerFeatures(pFeature, {Priv(u"JobFoldFace"), Priv(u"JobFoldOrder")});
    ReadParameterOfFeature(Priv(u"JobFoldSheetCount"));
    return hr;
}

// ---- covers and inserted pages -----------------------------------------------------------------------------------------------------
// What "no front cover" means depends on the back cover.
HRESULT IQzPT2DM::ReadFrontCover(IXMLDOMElement* pFeature) {
    ReadAhead({Psk(u"DocumentCoverBack"), Psk(u"JobPrimaryCoverBack")});
    return ReadOption(*FindFeatureRow(Psk(u"JobPrimaryCoverFront")), pFeature);
}

// Pages that are printed on the cover have nothing inserted before them.
HRESULT IQzPT2DM::ReadPageList(IXMLDOMElement* pParameter) {
    ReadAhead({Psk(u"DocumentCoverFront"), Psk(u"JobPrimaryCoverFront")});
    return ReadRow(*FindParameterRow(m_Ticket.GetNameAttribute(pParameter)), pParameter);
}
