#include <algorithm>
#include "printticket/provider/WatermarkPlace.h"
#include "printticket/pt2dm/IQzPT2DM.h"

HRESULT IQzPT2DM::ReadPageWatermark(IXMLDOMElement* pFeature) {
    const TicketRow& row = *FindFeatureRow(Psk(u"PageWatermark"));
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    const HRESULT hr = SetOptionOf(row, m_Settings, pOption ? m_Ticket.GetNameAttribute(pOption.Get()) : XmlName(Psk(u"None")));
    ReadInnerFeatures(pFeature, {Priv(u"PrintOnCover")});
    return hr;
}

HRESULT IQzPT2DM::ReadWatermarkOrigin(IXMLDOMElement* pParameter) {
    if (!m_Settings.pWatermark) return S_FALSE;
    ReadAhead({Psk(u"PageWatermark")});
    if (!m_Settings.pWatermark->bBitmapWatermark && !ReadWhatPlacesText()) return S_FALSE;
    constexpr double FARTHEST = 1e9;
    const Axis eAxis = m_Ticket.GetNameAttribute(pParameter) == Psk(u"PageWatermarkOriginWidth") ? Axis::Across : Axis::Down;
    const double origin = std::clamp(m_Ticket.GetValueNumber(pParameter), -FARTHEST, FARTHEST);
    return SetWatermarkOrigin(m_Settings, eAxis, static_cast<LONG>(origin)) ? S_OK : S_FALSE;
}

// The corner says where the centre is only together with the size of the text and of the paper.
bool IQzPT2DM::ReadWhatPlacesText() {
    for (const XmlName& name : {Psk(u"PageWatermarkTextFontSize"), Psk(u"PageWatermarkTextText"), Priv(u"PageWatermarkTextFontName"),
                                Priv(u"PageWatermarkTextFontStyle")}) {
        const ElementPtr pParameter = m_Ticket.FindParameterInit(name);
        if (!pParameter) return false;
        ReadElement(pParameter.Get());
    }
    ReadAhead({Psk(u"PageMediaSize")});
    return m_Ticket.FindFeature(nullptr, Psk(u"PageMediaSize")).Get() != nullptr;
}
