/*
 * Reads colour and toner saving into the settings, with SetMonochrome serving both a ticket that
 * asks for it and settings that may not print colour, whatever the ticket says.
 */
#include "printticket/pt2dm/IQzPT2DM.h"
#include "settings/ColorFields.h"

HRESULT IQzPT2DM::ReadPageOutputColor(IXMLDOMElement* pFeature) {
    if (!m_Settings.pMain || !m_Settings.pModel || !m_Settings.pSetup) return S_FALSE;
    if (!MayPrintColor(m_Settings)) return SetMonochrome();
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    if (!pOption) return S_FALSE;
    const TicketKeyword* pColor = FindByName(FindFeatureRow(Psk(u"PageOutputColor"))->words, m_Ticket.GetNameAttribute(pOption.Get()));
    if (pColor && pColor->lValue == COLORMODE_MONOCHROME) {
        SetMonochrome();
    } else if (pColor && ReadParameterOfFeature(Priv(u"PageOutputColorMode")) != S_OK) {
        // Plain colour doesn't tell which colour mode is meant: only over monochrome settings that
        // the ticket brought along does it become full colour, else the mode stays.
        if (m_bHasSnapshot && setting::IsMonochrome(m_Settings)) setting::COLOR_MODE.set(m_Settings, COLORMODE_FULL);
    }

    if (const ElementPtr pDepth = m_Ticket.FindScoredProperty(pOption.Get(), Psk(u"DriverBitsPerPixel")))
        m_Settings.pDevMode->dmBitsPerPel = GetAmount(pDepth.Get());
    // Other depths leave both flags as they were.
    if (GetAmount(m_Ticket.FindScoredProperty(pOption.Get(), Psk(u"DeviceBitsPerPixel")).Get()) == 4)
        m_Settings.pMain->ColorOptions.bDevice4Bpp = m_Settings.pMain->ColorOptions.bDevice4Bpp2 = 1;
    return S_OK;
}

HRESULT IQzPT2DM::SetMonochrome() {
    // JobColorCorrection has the last turn, so a correction in the ticket comes after this reset.
    if (!m_bHasSnapshot) ResetColorCorrection(*m_Settings.pMain, *m_Settings.pModel);   // else the user's stays for colour
    return SetOptionOf(*FindFeatureRow(Psk(u"PageOutputColor")), m_Settings, Psk(u"Monochrome"));
}

HRESULT IQzPT2DM::ReadTonerlite(IXMLDOMElement* pFeature) {
    const HRESULT hr = ReadOption(*FindFeatureRow(Priv(u"JobTonerlite")), pFeature);
    if (hr == S_OK && m_Settings.pMain->PrintFlags.nTonerlite) ReadParameterOfFeature(Priv(u"JobTonerliteLevel"));
    return hr;
}
