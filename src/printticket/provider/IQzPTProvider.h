// What the system's ticket service asks of a driver: tickets and device modes for each other, and what the printer can do.
// Bound to one printer at a time, whose handle stays the caller's. One call at a time.
#pragma once
#include <atomic>
#include <memory>
#include "platform/com.h"

class CPrinterData;
class IQzPrintCapabilities;
class QzPTXMLHandler;

class IQzPTProvider final : public IPrintTicketProvider {
public:
    IQzPTProvider();
    ~IQzPTProvider();

    HRESULT QueryInterface(REFIID riid, void** ppObject) override;
    ULONG AddRef() override;
    ULONG Release() override;
    HRESULT GetSupportedVersions(HANDLE hPrinter, INT** ppVersions, INT* pcVersions) override;
    HRESULT BindPrinter(HANDLE hPrinter, INT nVersion, DWORD* pdwOptions, DWORD* pdwDevModeFlags, INT* pcNamespaces,
                        BSTR** ppNamespaces) override;
    HRESULT QueryDeviceNamespace(BSTR* pNamespace) override;
    HRESULT ConvertPrintTicketToDevMode(IXMLDOMDocument2* pTicket, ULONG cbIn, DEVMODEW* pIn, ULONG* pcbOut, DEVMODEW** ppOut) override;
    HRESULT ConvertDevModeToPrintTicket(ULONG cbDevMode, DEVMODEW* pDevMode, IXMLDOMDocument2* pTicket) override;
    HRESULT GetPrintCapabilities(IXMLDOMDocument2* pTicket, IXMLDOMDocument2** ppCapabilities) override;
    HRESULT ValidatePrintTicket(IXMLDOMDocument2* pTicket) override;
    virtual void* ScalarDeletingDestructor(unsigned nFlags);

private:
    bool LoadPrinter();
    template<class Call>
    HRESULT AnswerForPrinter(Call call);
    IQzPrintCapabilities& GetCapabilitiesBuilder();
    HRESULT RebuildPrintTicket(IXMLDOMDocument2* pTicket, const QzPTXMLHandler& capabilities);   // IQzPTProvider_Validation.cpp

    std::atomic<ULONG> m_cReferences = 1;
    HANDLE m_hPrinter = nullptr;
    std::unique_ptr<CPrinterData> m_pPrinterData;
    std::unique_ptr<IQzPrintCapabilities> m_pCapabilitiesBuilder;   // keeps the capabilities of this printer
};
