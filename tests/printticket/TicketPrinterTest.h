// A printer whose settings become tickets, by capabilities that each test writes for itself.
#pragma once
#include "printticket/provider/IQzDM2PT.h"
#include "tests/printerdata/PrinterTest.h"
#include "tests/printticket/TicketDocuments.h"

// A test changes Settings() or Main(), lets Convert make a ticket under capabilities put together
// from Feature and Parameter, and compares the result with texts from Chosen and Value.
class TicketPrinterTest : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        CoInitialize(nullptr);
        m_pPrinterData = Open();
    }
    void TearDown() override {
        // The printer goes while COM is still initialized, in the reverse order of SetUp.
        m_pPrinterData.reset();
        CoUninitialize();
        PrinterTest::TearDown();
    }

    // Replaces the open printer, so pointers fetched earlier from Settings() or Main() must be
    // fetched again.
    void UsePrinter(const WCHAR* szName) { m_pPrinterData = Open(szName); }
    DEVMODEW* Settings() { return m_pPrinterData->GetDevModeW(); }
    PD_MAIN* Main() { return m_pPrinterData->GetMainPrivateData(); }

    std::string Convert(const std::u16string& capabilities, HRESULT hrExpected = S_OK) {
        const std::vector<BYTE> settings = CopyDevMode(Settings());   // the converter may replace the current ones
        return Convert(settings, capabilities, hrExpected);
    }
    std::string Convert(const std::vector<BYTE>& settings, const std::u16string& capabilities, HRESULT hrExpected = S_OK) {
        // The ticket starts out empty, so whatever GetContent returns was written by the
        // conversion. This holds for an expected failure too, where the content shows what was
        // written before it.
        const DocumentPtr pTicket = ParseSchema(u""), pCapabilities = ParseSchema(capabilities, u"PrintCapabilities");
        EXPECT_EQ(IQzDM2PT(m_pPrinterData.get())
                      .ConvertDevModeToPrintTicket(static_cast<ULONG>(settings.size()), reinterpret_cast<const DEVMODEW*>(settings.data()),
                                                   pTicket.Get(), pCapabilities.Get()),
                  hrExpected);
        return GetContent(pTicket.Get());
    }

    // Hides the free function Feature of TicketDocuments.h inside the tests. This one lists
    // several empty options, as capabilities do, where the other one makes a ticket's single
    // choice.
    static std::u16string Feature(const std::u16string& name, std::initializer_list<std::u16string> options) {
        std::u16string xml = u"<psf:Feature name='" + name + u"'>";
        for (const std::u16string& option : options) xml += u"<psf:Option name='" + option + u"'/>";
        return xml + u"</psf:Feature>";
    }
    // Double quotes, because this is compared with XML written by the document itself; the texts
    // that are parsed can use single ones.
    static std::string Chosen(const std::string& feature, const std::string& option) {
        return "<psf:Feature name=\"" + feature + "\"><psf:Option name=\"" + option + "\"/></psf:Feature>";
    }
    // Capabilities define a parameter with ParameterDef; the ticket then gives its value in a
    // ParameterInit, as Value expects it.
    static std::u16string Parameter(const std::u16string& name) { return u"<psf:ParameterDef name='" + name + u"'/>"; }
    // The type goes into xsi:type: a value "2" with the default is expected as
    // xsi:type="xsd:integer" around 2.
    static std::string Value(const std::string& name, const std::string& value, const std::string& type = "integer") {
        return "<psf:ParameterInit name=\"" + name + "\"><psf:Value xsi:type=\"xsd:" + type + "\">" + value +
               "</psf:Value></psf:ParameterInit>";
    }

    PrinterData m_pPrinterData;
};
