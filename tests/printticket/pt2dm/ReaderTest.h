// Reads tickets into the default settings of the sample printers.
#pragma once
#include <cstring>
#include <memory>
#include "common/Base64.h"
#include "printticket/provider/KeptSettings.h"
#include "printticket/pt2dm/IQzPT2DM.h"
#include "tests/printerdata/PrinterTest.h"
#include "tests/printticket/TicketDocuments.h"

// SetUp opens the colour printer and Use copies its device mode into m_Input. A test changes that
// copy through Input() or InputMain(), calls Read with a ticket, and then finds the converted
// settings in m_Output through Output() or OutputMain().
class ReaderTest : public PrinterTest {
protected:
    using Bytes = std::vector<BYTE>;   // exactly as large as the device mode in it

    void SetUp() override {
        PrinterTest::SetUp();
        CoInitialize(nullptr);
        Use(COLOUR);
    }
    void TearDown() override {
        // The printer data is released first, so that it outlives neither COM nor what the base
        // class has set up.
        m_pPrinterData.reset();
        CoUninitialize();
        PrinterTest::TearDown();
    }

    bool PrintsPostersAndWatermarks() const override { return true; }

    // Replaces the input along with the printer, so changes made through Input() before this call
    // are lost.
    void Use(const WCHAR* szPrinterName) {
        m_pPrinterData = Open(szPrinterName);
        m_Input = CopyDevMode(m_pPrinterData->GetDevModeW());
    }

    // ---- settings before and after ----
    static DEVMODEW& In(Bytes& bytes) { return *reinterpret_cast<DEVMODEW*>(bytes.data()); }
    static PD_MAIN& MainIn(Bytes& bytes) { return *FindBlock<PD_MAIN>(&In(bytes)); }
    DEVMODEW& Input() { return In(m_Input); }
    PD_MAIN& InputMain() { return MainIn(m_Input); }
    DEVMODEW& Output() { return In(m_Output); }
    PD_MAIN& OutputMain() { return MainIn(m_Output); }

    // What makes a ticket the user's own.
    static std::u16string Snapshot(const Bytes& bytes, const std::u16string& name = u"ns0000:PageDevmodeSnapshot") {
        return Parameter(name, EncodeBase64(bytes));
    }

    HRESULT Read(const DocumentPtr& pTicket) {
        ULONG cbOut = 0;
        DEVMODEW* pOut = nullptr;
        const KeptSettings kept(*m_pPrinterData);
        const HRESULT hr = IQzPT2DM(m_pPrinterData.get())
                               .ConvertPrintTicketToDevMode(pTicket.Get(), static_cast<ULONG>(m_Input.size()), &Input(), &cbOut, &pOut);
        // Success and a buffer go together: the buffer is as large as the input, and a failure
        // gives neither pointer nor size.
        EXPECT_EQ(pOut != nullptr, SUCCEEDED(hr));
        EXPECT_EQ(cbOut, pOut ? m_Input.size() : 0);
        // Copied before the converter's block is freed, which is the caller's task.
        m_Output = CopyDevMode(pOut);
        GlobalFree(pOut);
        return hr;
    }
    HRESULT Read(const std::u16string& content) { return Read(ParseSchema(content)); }

    PrinterData m_pPrinterData;
    Bytes m_Input, m_Output;
};
