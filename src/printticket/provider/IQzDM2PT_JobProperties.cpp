/*
 * Writes the ticket Property that the settings call for in place of any former one of that name;
 * an unknown property, or one without text, is passed over with S_OK.
 */
#include "printticket/provider/IQzDM2PT.h"
#include "printticket/provider/JobProperties.h"

HRESULT IQzDM2PT::DispatchJobProperty(IXMLDOMElement* pProperty) {
    const JobProperty* pKnown = FindJobProperty(m_Capabilities.GetNameAttribute(pProperty));
    const std::optional<std::u16string> text = pKnown ? pKnown->getText(m_Settings) : std::nullopt;
    if (!text) return S_OK;
    RemoveFormer(ElementKind::Property, pKnown->name);
    return m_Ticket.CreateProperty(nullptr, pKnown->name, pKnown->type, text->c_str());
}
