// What a printer can do, as a capabilities document: the base document of the driver, completed from the printer's model.
// The document is made once; every caller gets one of his own, marked with what the settings rule out.
#pragma once
#include "common/ComPtr.h"
#include "platform/devmode.h"

class CApiPrinterData;
class QzPTXMLHandler;

class IQzPrintCapabilities {
public:
    // The settings: pDevMode, else the current ones of the printer data. S_FALSE: the printer's model or settings are missing.
    HRESULT BuildPrintCapabilities(HANDLE hPrinter, CApiPrinterData* pPrinterData, IXMLDOMDocument2** ppCapabilities, DEVMODEW* pDevMode);

    // Completes a copy with the lists that are stored with the printer, and marks what this printer can't do as it is set up.
    HRESULT MarkConstrainedOptions(QzPTXMLHandler* pCapabilities, CApiPrinterData* pPrinterData);

    // Marks, too, what the choices of a ticket rule out. A ticket that can't be read marks nothing.
    HRESULT ApplyTicketConstraints(CApiPrinterData* pPrinterData, IXMLDOMDocument2* pTicket, IXMLDOMDocument2* pCapabilities);

private:
    HRESULT WriteDocument(CApiPrinterData* pPrinterData, ComPtr<IXMLDOMDocument2>* ppDocument);

    BStr m_text;   // of the document without marks; only when it is complete
};
