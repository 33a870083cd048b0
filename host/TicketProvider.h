// A printer's driver as the system's ticket service uses it: a class of the driver's module, made by its factory.
#pragma once
#include <istream>
#include "common/ComPtr.h"
#include "host/PrinterDriver.h"

using XmlDocumentPtr = ComPtr<IXMLDOMDocument2>;

class TicketProvider {
public:
    explicit TicketProvider(const PrinterDriver& driver);   // the driver must live longer; throws when it makes no tickets

    XmlDocumentPtr GetTicket(DeviceMode& settings);
    DeviceMode ReadTicket(IXMLDOMDocument2& ticket, DeviceMode& settings,
                          const std::string& name = "The document");   // with what the ticket doesn't tell as it is in these
    XmlDocumentPtr GetCapabilities();                                  // of the printer with its current settings

private:
    ComScope m_com;
    ComPtr<IPrintTicketProvider> m_provider;
};

XmlDocumentPtr LoadXml(std::istream& source, const std::string& name);   // throws when it holds no document
// The text of the first node that this XPath finds, with the prefixes "psf" and "psk"; empty when there is none.
std::string FindText(IXMLDOMDocument2& document, const std::string& path);
std::string IndentXml(IXMLDOMDocument2& document);   // one element a line
