#include <algorithm>
#include "constraint/SettingsGate.h"
#include "printticket/pt2dm/IQzPT2DM.h"
#include "settings/WatermarkFields.h"

HRESULT IQzPT2DM::ReadPageWatermark(IXMLDOMElement* pFeature) {
    const TicketRow& row = *FindFeatureRow(Psk(u"PageWatermark"));
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    const HRESULT hr = SetOptionOf(row, m_Settings, pOption ? m_Ticket.GetNameAttribute(pOption.Get()) : XmlName(Psk(u"None")));
    ReadInnerFeatures(pFeature, {Priv(u"PrintOnCover")});
    return hr;
}

HRESULT IQzPT2DM::ReadWatermarkOrigin(IXMLDOMElement* pParameter) {
    if (!m_Settings.pWatermark) return S_FALSE;
    if (!m_Settings.pWatermark->bBitmapWatermark && !HasWhatPlacesText()) return S_FALSE;
    constexpr double FARTHEST = 1e9;
    const Axis eAxis = m_Ticket.GetNameAttribute(pParameter) == Psk(u"PageWatermarkOriginWidth") ? Axis::Across : Axis::Down;
    const LONG lOrigin = static_cast<LONG>(std::clamp(m_Ticket.GetValueNumber(pParameter), -FARTHEST, FARTHEST));
    if (m_bHasSnapshot && IsFormerWatermarkOrigin(eAxis, lOrigin)) return S_OK;
    return SetWatermarkOrigin(m_Settings, eAxis, lOrigin, AskValid(m_Settings, GetPrintSizeArea)) ? S_OK : S_FALSE;
}

// Who gives the user's own ticket another paper or text leaves the corner of the former one there: nobody has moved the watermark.
bool IQzPT2DM::IsFormerWatermarkOrigin(Axis eAxis, LONG lOrigin) {
    return m_Former.pWatermark && setting::IsWatermarkOn(m_Former) && IsWatermarkOrigin(m_Former, eAxis, lOrigin);
}

// The corner says where the centre is only together with the size of the text and of the paper.
bool IQzPT2DM::HasWhatPlacesText() const {
    constexpr XmlName PARAMETERS_OF_TEXT[] = {Psk(u"PageWatermarkTextFontSize"), Psk(u"PageWatermarkTextText"),
                                              Priv(u"PageWatermarkTextFontName"), Priv(u"PageWatermarkTextFontStyle")};
    return Find(ElementKind::Feature, Psk(u"PageMediaSize")) &&
           std::ranges::all_of(PARAMETERS_OF_TEXT, [&](const XmlName& name) { return Find(ElementKind::ParameterInit, name); });
}
