// What a printer can do, as a capabilities document: the base document of the driver, completed from the printer's model.
// The document is made once; every caller gets one of his own, marked with what the settings rule out.
#pragma once
#include "common/ComPtr.h"
#include "common/SettingsWatch.h"
#include "platform/devmode.h"
#include "printticket/provider/QzPTXMLHandler.h"

class CApiPrinterData;
class CPrinterData;

class IQzPrintCapabilities {
public:
    // The settings: pDevMode, else the current ones of the printer data. S_FALSE: the printer's model or settings are missing.
    HRESULT BuildPrintCapabilities(HANDLE hPrinter, CApiPrinterData* pPrinterData, IXMLDOMDocument2** ppCapabilities, DEVMODEW* pDevMode);

    // What tickets are written from: the whole document without marks. It is kept while nobody changes the printer's settings, and
    // stays the builder's own. Null: it can't be made.
    const QzPTXMLHandler* GetTicketDocument(CPrinterData* pPrinterData);

    // Completes a copy with the lists that are stored with the printer, and marks what this printer can't do as it is set up.
    HRESULT MarkConstrainedOptions(QzPTXMLHandler* pCapabilities, CApiPrinterData* pPrinterData);

    // Marks, too, what the choices of a ticket rule out. A ticket that can't be read marks nothing.
    HRESULT ApplyTicketConstraints(CApiPrinterData* pPrinterData, IXMLDOMDocument2* pTicket, IXMLDOMDocument2* pCapabilities);

private:
    HRESULT WriteDocument(CApiPrinterData* pPrinterData, ComPtr<IXMLDOMDocument2>* ppDocument);

    HRESULT GetDocument(CApiPrinterData* pPrinterData, QzPTXMLHandler& document);   // a new one without lists and marks

    BStr m_text;   // of the document without lists and marks; only when it is complete
    struct TicketDocument {
        SettingsWatch watch;
        QzPTXMLHandler document;
    };
    std::unique_ptr<TicketDocument> m_pTicketDocument;
};
