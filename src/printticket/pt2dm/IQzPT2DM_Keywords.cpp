#include <algorithm>
#include "printticket/pt2dm/IQzPT2DM.h"

// ---- what is read at the root of a ticket; most of it by the rows of the shared tables alone ------------------------------------------
const IQzPT2DM::Keyword IQzPT2DM::FEATURES[] = {
    {.names = {Psk(u"JobCollateAllDocuments"), Psk(u"DocumentCollate")}},
    {.names = {Psk(u"JobDuplexAllDocumentsContiguously"), Psk(u"DocumentDuplex")}, .read = &IQzPT2DM::ReadDuplex},
    {.names = {Psk(u"JobInputBin"), Psk(u"DocumentInputBin"), Psk(u"PageInputBin")}, .read = &IQzPT2DM::ReadInputBin},
    {.names = {Psk(u"PageMediaType")}, .read = &IQzPT2DM::ReadPageMediaType},
    {.names = {Psk(u"PageMediaSize")}, .read = &IQzPT2DM::ReadPageMediaSize},
    {.names = {Psk(u"PageResolution")}, .read = &IQzPT2DM::ReadPageResolution},
    {.names = {Psk(u"PageScaling")}, .read = &IQzPT2DM::ReadPageScaling},
    {.names = {Psk(u"PageTrueTypeFontMode")}, .read = &IQzPT2DM::ReadPageTrueTypeFontMode},
    {.names = {Psk(u"JobOutputBin"), Psk(u"DocumentOutputBin"), Psk(u"PageOutputBin")}, .read = &IQzPT2DM::ReadOutputBin},
    {.names = {Psk(u"JobNUpAllDocumentsContiguously"), Psk(u"DocumentNUp")},
     .read = &IQzPT2DM::ReadNUp,
     .ePrecedence = Precedence::FirstReadable},
    {.names = {Psk(u"PageOutputColor")}, .read = &IQzPT2DM::ReadPageOutputColor},
    {.names = {Priv(u"JobTonerlite")}, .read = &IQzPT2DM::ReadTonerlite},
    {.names = {Priv(u"JobStorage")}, .read = &IQzPT2DM::ReadJobStorage},
    {.names = {Priv(u"JobPatternScaling"), Priv(u"PagePatternScaling")}},
    {.names = {Psk(u"JobStapleAllDocuments"), Psk(u"DocumentStaple")},
     .read = &IQzPT2DM::ReadStaple,
     .ePrecedence = Precedence::FirstReadable},
    {.names = {Psk(u"JobHolePunch"), Psk(u"DocumentHolePunch")},
     .read = &IQzPT2DM::ReadHolePunch,
     .ePrecedence = Precedence::FirstReadable},
    {.names = {Psk(u"JobBindAllDocuments"), Psk(u"DocumentBinding")},
     .read = &IQzPT2DM::ReadBinding,
     .ePrecedence = Precedence::FirstReadable},
    {.names = {Priv(u"JobFold")}, .read = &IQzPT2DM::ReadFold},
    {.names = {Psk(u"JobPrimaryCoverFront"), Psk(u"DocumentCoverFront")}, .read = &IQzPT2DM::ReadFrontCover},
    {.names = {Psk(u"JobPrimaryCoverBack"), Psk(u"DocumentCoverBack")}},
    {.names = {Psk(u"PagePoster")}, .read = &IQzPT2DM::ReadPagePoster},
    {.names = {Psk(u"PageWatermark")}, .read = &IQzPT2DM::ReadPageWatermark},
};

const IQzPT2DM::Keyword IQzPT2DM::PARAMETERS[] = {
    {.names = {Psk(u"PageCopies"), Psk(u"DocumentCopiesAllPages"), Psk(u"JobCopiesAllDocuments")},
     .ePrecedence = Precedence::LastReadableName},
    {.names = {Psk(u"PageMediaSizeMediaSizeWidth")}, .read = &IQzPT2DM::ReadMediaSizeWidthParameter},
    {.names = {Psk(u"PageMediaSizeMediaSizeHeight")}, .read = &IQzPT2DM::ReadMediaSizeHeightParameter},
    {.names = {Psk(u"PageWatermarkOriginWidth")}, .read = &IQzPT2DM::ReadWatermarkOrigin},
    {.names = {Psk(u"PageWatermarkOriginHeight")}, .read = &IQzPT2DM::ReadWatermarkOrigin},
    {.names = {Priv(u"PageDevmodeSnapshot")}, .read = &IQzPT2DM::RestoreDevmodeSnapshot},
    {.names = {Priv(u"JobStorageQPBSelection"), Priv(u"JobStorageMPBSelection")}},
    {.names = {Psk(u"JobPrimaryCoverFrontSource"), Psk(u"DocumentCoverFrontSource")}},
    {.names = {Psk(u"JobPrimaryCoverBackSource"), Psk(u"DocumentCoverBackSource")}},
    {.names = {Priv(u"JobPageInsertPageDescription")}, .read = &IQzPT2DM::ReadPageList},
    {.names = {Priv(u"JobChapterPageInsertPageDescription")}, .read = &IQzPT2DM::ReadPageList},
};

// ---- reading one element -------------------------------------------------------------------------------------------------------------
void IQzPT2DM::ReadElement(IXMLDOMElement* pElement) {
    const ElementKind eKind = GetElementKind(GetLocalName(pElement));
    if (eKind == ElementKind::Feature) ReadKeyword(FEATURES, FindFeatureRow, pElement);
    if (eKind == ElementKind::ParameterInit) ReadKeyword(PARAMETERS, FindParameterRow, pElement);
}

void IQzPT2DM::ReadKeyword(std::span<const Keyword> keywords, RowFinder findRow, IXMLDOMElement* pElement) {
    const XmlNameText name = m_Ticket.GetNameAttribute(pElement);
    if (!name) return;
    for (const Keyword& keyword : keywords) {
        const auto* pName = std::ranges::find_if(keyword.names, [&](const XmlName& known) { return name == known; });
        if (pName == std::end(keyword.names)) continue;
        const bool bFirst = keyword.ePrecedence == Precedence::FirstReadable;
        const SIZE_T nRank = bFirst ? 1 : pName - keyword.names + 1;
        SIZE_T& nReadRank = m_Read[&keyword];
        if (nRank <= nReadRank) return;
        const HRESULT hr = keyword.read ? (this->*keyword.read)(pElement) : ReadByRow(keyword, findRow, pElement);
        if (hr == S_OK || keyword.ePrecedence == Precedence::LastName) nReadRank = nRank;
        return;
    }
    const TicketRow* pRow = findRow(name);
    if (pRow && !pRow->bReadByItsFeature && !m_Read[pRow]++) ReadRow(*pRow, pElement);
}

HRESULT IQzPT2DM::ReadByRow(const Keyword& keyword, RowFinder findRow, IXMLDOMElement* pElement) {
    for (const XmlName& name : keyword.names)
        if (const TicketRow* pRow = findRow(name)) return ReadRow(*pRow, pElement);
    return S_FALSE;
}

HRESULT IQzPT2DM::ReadRow(const TicketRow& row, IXMLDOMElement* pElement) {
    return row.type ? SetTextOf(row, m_Settings, m_Ticket.GetValueText(pElement)) : ReadOption(row, pElement);
}

HRESULT IQzPT2DM::ReadOption(const TicketRow& feature, IXMLDOMElement* pFeature) {
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    return SetOptionOf(feature, m_Settings, m_Ticket.GetNameAttribute(pOption.Get()));
}

HRESULT IQzPT2DM::ReadParameterOfFeature(XmlName name) {
    const ElementPtr pParameter = m_Ticket.FindParameterInit(name);
    return pParameter ? ReadRow(*FindParameterRow(name), pParameter.Get()) : S_FALSE;
}

void IQzPT2DM::ReadInnerFeatures(IXMLDOMElement* pFeature, std::initializer_list<XmlName> names) {
    for (const XmlName& name : names)
        if (const ElementPtr pInner = m_Ticket.FindFeature(pFeature, name)) ReadOption(*FindFeatureRow(name), pInner.Get());
}

void IQzPT2DM::ReadAhead(std::initializer_list<XmlName> features) {
    for (const XmlName& name : features)
        if (const ElementPtr pFeature = m_Ticket.FindFeature(nullptr, name)) ReadElement(pFeature.Get());
}

// ---- values ----------------------------------------------------------------------------------------------------------------------------
DWORD IQzPT2DM::GetAmount(IXMLDOMElement* pElement) const {
    constexpr double MOST = 0x7FFFFFFF;
    const double amount = m_Ticket.GetValueNumber(pElement);
    return amount > 0 ? static_cast<DWORD>(std::min(amount, MOST)) : 0;
}
