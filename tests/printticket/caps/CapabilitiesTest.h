// The capabilities of the sample printers, made as for programs that ask for them.
#pragma once
#include "common/Handles.h"
#include "printticket/caps/IQzPrintCapabilities.h"
#include "printticket/provider/Keywords.h"
#include "tests/printerdata/PrinterTest.h"
#include "tests/printticket/TicketDocuments.h"

// Build leaves the finished capabilities in m_Document, where ListOptions, FindOption and GetMark
// look things up. Tests that change the printer or its stored values must do so before Build.
class CapabilitiesTest : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        CoInitialize(nullptr);
        Use(COLOUR);
    }
    void TearDown() override {
        // The document holds COM objects, so it is emptied before CoUninitialize.
        m_Document = {};
        m_hPrinter.reset();
        m_pPrinterData.reset();
        CoUninitialize();
        PrinterTest::TearDown();
    }

    bool PrintsPostersAndWatermarks() const override { return true; }

    // Data and handle are replaced together, because TryBuild passes both and they must belong to
    // the same printer.
    void Use(const WCHAR* szPrinterName) {
        m_pPrinterData = Open(szPrinterName);
        m_hPrinter = OpenPrinterByName(szPrinterName);
    }

    // Returns the result unchecked, for tests that expect a failure; it neither fills m_Document
    // nor marks options.
    HRESULT TryBuild(IQzPrintCapabilities& builder, DocumentPtr* pDocument, DEVMODEW* pDevMode = nullptr) {
        return builder.BuildPrintCapabilities(m_hPrinter.get(), m_pPrinterData.get(), pDocument->Out(), pDevMode);
    }
    // The order matters: marking works on m_Document, so the new document must be attached first.
    // A failed ASSERT leaves only this method, and the calling test goes on.
    void Build(IQzPrintCapabilities& builder, DEVMODEW* pDevMode = nullptr) {
        DocumentPtr pDocument;
        ASSERT_EQ(TryBuild(builder, &pDocument, pDevMode), S_OK);
        ASSERT_EQ(m_Document.AttachDocument(pDocument.Get()), S_OK);
        ASSERT_EQ(builder.MarkConstrainedOptions(&m_Document, m_pPrinterData.get()), S_OK);
    }
    void Build(DEVMODEW* pDevMode = nullptr) {
        IQzPrintCapabilities builder;
        Build(builder, pDevMode);
    }

    static void StorePapers(const std::vector<CUSTOM_PAPER_ENTRY>& papers, const std::string& printerKey = "Sample Colour") {
        const DWORD dwCount = static_cast<DWORD>(papers.size());
        // Both values are stored as REG_BINARY, the count too, as its four bytes.
        const auto store = [&](const char* szName, const void* pData, std::size_t cbData) {
            const BYTE* pBytes = static_cast<const BYTE*>(pData);
            WriteValue(szName, host::Bytes(pBytes, pBytes + cbData), REG_BINARY, printerKey);
        };
        store("ZqCPSCount", &dwCount, sizeof dwCount);
        // sizeof does not evaluate papers[0], so an empty list is fine and is stored with count 0.
        store("ZqCPSData", papers.data(), papers.size() * sizeof papers[0]);
    }

    std::vector<ElementPtr> ListOptions(XmlName feature) const {
        std::vector<ElementPtr> options;
        if (const ElementPtr pFeature = m_Document.FindFeature(nullptr, feature))
            m_Document.FindElement(pFeature.Get(), [&](IXMLDOMElement* pElement) {
                // The search only lends the element, so Share takes a reference of its own.
                // Returning false keeps the search going until all options are collected.
                if (IsElement(pElement, Psf(u"Option"))) options.push_back(ElementPtr::Share(pElement));
                return false;
            });
        return options;
    }
    // Gives the value without its prefix, such as "None" or "DeviceSettings".
    std::string GetMark(IXMLDOMElement* pOption) const {
        return Utf8FromUtf16(m_Document.GetQNameAttribute(pOption, u"constrained").local);
    }
    // Looks for the feature directly under the root; the result is null if either the feature or
    // the option is missing.
    ElementPtr FindOption(XmlName feature, XmlName option) const {
        const ElementPtr pFeature = m_Document.FindFeature(nullptr, feature);
        return pFeature ? m_Document.FindOption(pFeature.Get(), option) : ElementPtr();
    }
    std::string GetMark(XmlName feature, XmlName option) const {
        const ElementPtr pOption = FindOption(feature, option);
        // Tells an option that is missing from one that merely has no mark.
        return pOption ? GetMark(pOption.Get()) : "not offered";
    }

    PrinterData m_pPrinterData;
    PrinterHandle m_hPrinter;
    QzPTXMLHandler m_Document;
};
