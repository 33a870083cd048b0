// A program that prints: it makes its device context and starts documents by the driver's events, while the test plays the renderer.
#pragma once
#include <map>
#include "api/RendererBlocks.h"
#include "docevent/ProcessDocumentEvent.h"
#include "platform/graphics.h"
#include "printerdata/PrintJob.h"
#include "tests/printerdata/PrinterTest.h"

// Copies the block as it lies in memory, padding included, so it suits plain structures without
// pointers to own.
template<class Block>
host::Bytes BytesOf(const Block& block) {
    const BYTE* const pBlock = reinterpret_cast<const BYTE*>(&block);
    return {pBlock, pBlock + sizeof block};
}

// Holds a printer handle and a device context for as long as the job lives. The destructor's body
// runs before the members go, so the driver hears of DELETEDC while both are still valid.
class TestJob {
public:
    explicit TestJob(const WCHAR* szPrinter, PFN_DRVDOCUMENTEVENT pfnTell = ProcessDocumentEvent)   // or a module's export
        : m_pfnTell(pfnTell), m_hPrinter(OpenPrinterByName(szPrinter)), m_hdc(CreateDCW(u"WINSPOOL", szPrinter, nullptr, nullptr)) {}
    ~TestJob() {
        Tell(DOCUMENTEVENT_DELETEDC);
        DeleteDC(m_hdc);
    }

    INT Tell(INT nEvent, void* pIn = nullptr, void* pOut = nullptr, ULONG cbOut = 0) {
        return m_pfnTell(m_hPrinter.get(), m_hdc, nEvent, 0, pIn, cbOut, pOut);
    }

    // The settings that the driver made of the program's, as a copy: the system hands them back at the next event.
    std::vector<BYTE> Create(DEVMODEW* pDevMode = nullptr) {
        DOCEVENT_CREATEDCPRE create{.pszDriver = nullptr, .pszDevice = nullptr, .pdm = pDevMode, .bIC = FALSE};
        return MakeSettings(DOCUMENTEVENT_CREATEDCPRE, &create, DOCUMENTEVENT_CREATEDCPOST);
    }
    std::vector<BYTE> Reset(DEVMODEW* pDevMode) { return MakeSettings(DOCUMENTEVENT_RESETDCPRE, &pDevMode, DOCUMENTEVENT_RESETDCPOST); }

    // The event takes the address of a pointer to the document, not the document itself, hence the
    // second variable.
    INT Start(const WCHAR* szDocument = u"Letter") {
        DOCINFOW document{
            .cbSize = sizeof document, .lpszDocName = szDocument, .lpszOutput = nullptr, .lpszDatatype = nullptr, .fwType = 0};
        DOCINFOW* pDocument = &document;
        return Tell(DOCUMENTEVENT_STARTDOC, &pDocument);
    }

    // Begins a record if the handle has none, so a test can reach the printer before Create. The
    // reference outlasts the pointer found here and holds just as long as the driver keeps the
    // record.
    PrintJob& GetRecord() {
        const PrintJobPtr pJob = FindJob(m_hPrinter.get());
        return pJob ? *pJob : *BeginJob(m_hPrinter.get());
    }
    CPrinterData& GetPrinter() { return GetRecord().printer; }
    HANDLE GetPrinterHandle() const { return m_hPrinter.get(); }
    HDC GetContext() const { return m_hdc; }

private:
    // Plays both halves of making or resetting a context. The bytes are copied before the second
    // event, which gets the driver's pointer back. If the first event fails or yields no settings,
    // the second isn't sent and the result is empty.
    std::vector<BYTE> MakeSettings(INT nBefore, void* pIn, INT nAfter) {
        DEVMODEW* pDevMode = nullptr;
        if (Tell(nBefore, pIn, &pDevMode) != DOCUMENTEVENT_SUCCESS || !pDevMode) return {};
        const BYTE* const pBytes = reinterpret_cast<const BYTE*>(pDevMode);
        std::vector<BYTE> settings(pBytes, pBytes + DEVMODEW_FULL_SIZE);
        EXPECT_EQ(Tell(nAfter, &pDevMode), DOCUMENTEVENT_SUCCESS);
        return settings;
    }

    const PFN_DRVDOCUMENTEVENT m_pfnTell;
    PrinterHandle m_hPrinter;
    HDC m_hdc;
};

class JobTest : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        // Without a prepared answer the renderer returns 0, as if it didn't know the escape.
        // Otherwise it copies the shorter of the two sizes, so a small buffer isn't overrun and a
        // larger one keeps its rest.
        host::SetRenderer([this](HDC, int nEscape, std::span<const BYTE>, std::span<BYTE> out) {
            const auto answer = m_answers.find(nEscape);
            if (answer == m_answers.end()) return 0;
            std::copy_n(answer->second.begin(), std::min(answer->second.size(), out.size()), out.begin());
            return 1;
        });
    }
    void TearDown() override {
        // The records hold printer data, so they go before the base class clears up.
        EndAllJobs();
        PrinterTest::TearDown();
    }

    // Replaces an earlier answer to the same escape. Answers aren't used up: each later event gets
    // them again until the test ends.
    template<class Block>
    void Answer(int nEscape, const Block& block) {
        m_answers[nEscape] = BytesOf(block);
    }
    static std::vector<int> TakeEscapeCodes() {
        std::vector<int> codes;
        for (const host::Escape& escape : host::TakeEscapes()) codes.push_back(escape.code);
        return codes;
    }
    static PD_MAIN& MainOf(CPrinterData& printer, std::vector<BYTE>& settings) {
        return *printer.GetMainPrivateDataFromDevMode(reinterpret_cast<DEVMODEW*>(settings.data()));
    }

    std::map<int, host::Bytes> m_answers;
};
