// Reaches the provider of tickets as the system's ticket service does.
#pragma once
#include "api/Exports.h"
#include "common/Handles.h"
#include "printticket/provider/IQzPTCF.h"
#include "tests/printerdata/PrinterTest.h"
#include "tests/printticket/TicketDocuments.h"

class ProviderTest : public PrinterTest {
protected:
    using Provider = ComPtr<IPrintTicketProvider>;

    void SetUp() override {
        PrinterTest::SetUp();
        for (const WCHAR* szPrinter : {COLOUR, MONO}) EXPECT_TRUE(Open(szPrinter)->InstallDriver());   // handles of users can't do that
        CoInitialize(nullptr);
    }
    void TearDown() override {
        m_hPrinter.reset();
        CoUninitialize();
        EXPECT_EQ(DllCanUnloadNow(), S_OK);
        PrinterTest::TearDown();
    }

    static Provider Create() {
        void *pFactory = nullptr, *pProvider = nullptr;
        EXPECT_EQ(DllGetClassObject(CLSID_QzPTProvider, IID_IClassFactory, &pFactory), S_OK);
        const ComPtr<IClassFactory> factory(static_cast<IClassFactory*>(pFactory));
        EXPECT_EQ(factory->CreateInstance(nullptr, IID_IPrintTicketProvider, &pProvider), S_OK);
        return Provider(static_cast<IPrintTicketProvider*>(pProvider));
    }
    static HRESULT Bind(const Provider& provider, HANDLE hPrinter, DWORD* pdwFields = nullptr, INT nVersion = 1) {
        DWORD dwOptions = 1, dwFields = 0;
        INT cNamespaces = 1;
        BSTR* pNamespaces = &s_Unused;
        const HRESULT hr =
            provider->BindPrinter(hPrinter, nVersion, &dwOptions, pdwFields ? pdwFields : &dwFields, &cNamespaces, &pNamespaces);
        EXPECT_EQ(cNamespaces, 0);
        EXPECT_EQ(pNamespaces, nullptr);
        return hr;
    }
    Provider CreateFor(const WCHAR* szPrinter) {
        m_hPrinter = OpenPrinterByName(szPrinter);
        Provider provider = Create();
        EXPECT_EQ(Bind(provider, m_hPrinter.get()), S_OK);
        return provider;
    }

    static DocumentPtr GetCapabilities(const Provider& provider) {
        DocumentPtr pCapabilities;
        EXPECT_EQ(provider->GetPrintCapabilities(nullptr, pCapabilities.Out()), S_OK);
        return pCapabilities;
    }
    static std::vector<BYTE> ToSettings(const Provider& provider, std::vector<BYTE> settings, const DocumentPtr& pTicket) {
        ULONG cbOut = 0;
        DEVMODEW* pOut = nullptr;
        EXPECT_EQ(provider->ConvertPrintTicketToDevMode(pTicket.Get(), static_cast<ULONG>(settings.size()),
                                                        reinterpret_cast<DEVMODEW*>(settings.data()), &cbOut, &pOut),
                  S_OK);
        const auto* pBytes = reinterpret_cast<const BYTE*>(pOut);
        settings.assign(pBytes, pBytes + cbOut);
        GlobalFree(pOut);
        return settings;
    }
    static DocumentPtr ToTicket(const Provider& provider, std::vector<BYTE> settings) {
        const DocumentPtr pTicket = ParseSchema(u"");
        EXPECT_EQ(provider->ConvertDevModeToPrintTicket(static_cast<ULONG>(settings.size()), reinterpret_cast<DEVMODEW*>(settings.data()),
                                                        pTicket.Get()),
                  S_OK);
        return pTicket;
    }

    static inline BSTR s_Unused = nullptr;
    PrinterHandle m_hPrinter;
};
