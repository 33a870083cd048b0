/*
 * Adds the bit depths to the Color Option of a Feature already written to the ticket; without that
 * Option nothing changes.
 */
#include "printticket/provider/IQzDM2PT.h"

HRESULT IQzDM2PT::WriteBitDepths(IXMLDOMElement* pFeature) {
    const ElementPtr pColor = m_Ticket.FindOption(pFeature, Psk(u"Color"));
    if (!pColor) return S_OK;
    WCHAR szDepth[12];
    FormatW(szDepth, std::size(szDepth), u"%u", m_Settings.pDevMode->dmBitsPerPel);
    HRESULT hr = m_Ticket.ReplaceScoredPropertyValue(pColor.Get(), Psk(u"DriverBitsPerPixel"), XSD_INTEGER, szDepth);
    // The device's depth is told only for this flag, and is 4 whatever dmBitsPerPel says.
    if (SUCCEEDED(hr) && m_Settings.pMain->ColorOptions.bDevice4Bpp)
        hr = m_Ticket.ReplaceScoredPropertyValue(pColor.Get(), Psk(u"DeviceBitsPerPixel"), XSD_INTEGER, u"4");
    return hr;
}
