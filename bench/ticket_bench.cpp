// What print tickets and capabilities cost, next to the XML library reading and writing the same document once.
#include <benchmark/benchmark.h>
#include <libxml/parser.h>
#include <unistd.h>
#include <filesystem>
#include "common/ComPtr.h"
#include "common/Handles.h"
#include "common/InstallationSecrets.h"
#include "platform/host.h"
#include "plugin/CDllLoadMgr.h"
#include "printerdata/CPrinterData.h"
#include "printticket/caps/IQzPrintCapabilities.h"
#include "printticket/provider/IQzDM2PT.h"
#include "printticket/provider/IQzPTProvider.h"
#include "printticket/pt2dm/IQzPT2DM.h"

namespace {

namespace fs = std::filesystem;
using DocumentPtr = ComPtr<IXMLDOMDocument2>;

constexpr char16_t PRINTER[] = u"Sample Colour", PORT[] = u"LPT1:";
constexpr char16_t DRIVER_FOLDER[] = u"C:\\Windows\\System32\\spool\\drivers\\ARM64\\3\\";

// Both lead to objects that main owns and hold only while the benchmarks run; the functions below
// reach the printer through them.
CPrinterData* g_pPrinterData;
HANDLE g_hPrinter;

void InstallPrinter() {
    const fs::path folder = PlatformPath(DRIVER_FOLDER);
    std::vector<host::Text> modules;
    for (const auto& file : fs::directory_iterator(MODULE_FOLDER)) {
        const fs::path name = file.path().filename();
        fs::copy(file.path(), folder / name);
        // The driver's own DLL is named separately below, so it stays out of this list, as does
        // every file that isn't a DLL. All are copied, though.
        if (name.extension() == ".dll" && name != "QVUU60_X.dll") modules.push_back(name.u16string());
    }
    // No DLL, so the loop doesn't list it.
    modules.push_back(u"SMPC1412.DAT");
    host::AddDriver({PRINTER, u"QVUU60_X.dll", u"SMPC1412.XML", u"QVUU60_X.dll", modules});
    // The queue refers to its driver by name, and here both are called PRINTER; the port is added
    // by main beforehand.
    host::AddQueue({.name = PRINTER, .driver = PRINTER, .port = PORT, .server = u""});
}

DocumentPtr NewTicket() {
    void* pNew = nullptr;
    CoCreateInstance(CLSID_DOMDocument60, nullptr, CLSCTX_INPROC_SERVER, IID_IXMLDOMDocument2, &pNew);
    DocumentPtr pTicket(static_cast<IXMLDOMDocument2*>(pNew));
    VARIANT_BOOL bLoaded;
    // A ticket with nothing but its root element; the converters fill it in.
    pTicket->loadXML(BStr(u"<psf:PrintTicket version='1' xmlns:psf='" + std::u16string(PSF_URI) + u"'/>").Get(), &bLoaded);
    return pTicket;
}

DocumentPtr BuildCapabilities() {
    IQzPrintCapabilities builder;
    DocumentPtr pCapabilities;
    builder.BuildPrintCapabilities(g_hPrinter, g_pPrinterData, pCapabilities.Out(), nullptr);
    return pCapabilities;
}

// Makes a new ticket and a new converter for each call, so no call finds the work of an earlier
// one; both belong to the time of DevModeToTicket.
DocumentPtr WriteTicket(const DocumentPtr& pCapabilities) {
    DocumentPtr pTicket = NewTicket();
    DEVMODEW* pSettings = g_pPrinterData->GetDevModeW();
    IQzDM2PT(g_pPrinterData).ConvertDevModeToPrintTicket(GetDevModeSize(pSettings), pSettings, pTicket.Get(), pCapabilities.Get());
    return pTicket;
}

// The yardstick for the benchmarks next to it: libxml2 parses and writes the same document once in
// each pass. Getting the text and turning it into UTF-8 happen before the loop and aren't timed.
void ReadAndWriteXml(benchmark::State& state, const DocumentPtr& pDocument) {
    BStr text;
    pDocument->get_xml(text.Out());
    const std::string xml = Utf8FromUtf16(text.View());
    for (auto _ : state) {
        xmlDoc* pParsed = xmlReadMemory(xml.data(), static_cast<int>(xml.size()), nullptr, nullptr, XML_PARSE_NONET);
        xmlChar* pWritten = nullptr;
        int cbWritten = 0;
        xmlDocDumpMemory(pParsed, &pWritten, &cbWritten);
        // xmlDocDumpMemory allocates the text and leaves it to the caller, so each pass has to
        // free it along with the document.
        xmlFree(pWritten);
        xmlFreeDoc(pParsed);
    }
}

void XmlOfCapabilities(benchmark::State& state) { ReadAndWriteXml(state, BuildCapabilities()); }
BENCHMARK(XmlOfCapabilities)->Unit(benchmark::kMicrosecond);

void Capabilities(benchmark::State& state) {
    for (auto _ : state) BuildCapabilities();
}
BENCHMARK(Capabilities)->Unit(benchmark::kMicrosecond);

void XmlOfTicket(benchmark::State& state) { ReadAndWriteXml(state, WriteTicket(BuildCapabilities())); }
BENCHMARK(XmlOfTicket)->Unit(benchmark::kMicrosecond);

void DevModeToTicket(benchmark::State& state) {
    // Built once, so that the loop times the ticket alone.
    const DocumentPtr pCapabilities = BuildCapabilities();
    for (auto _ : state) WriteTicket(pCapabilities);
}
BENCHMARK(DevModeToTicket)->Unit(benchmark::kMicrosecond);

// As the system asks for it: with the capabilities as they are now, and the ticket validated.
void ProvidedTicket(benchmark::State& state) {
    ComPtr<IPrintTicketProvider> pProvider(new IQzPTProvider);
    DWORD dwOptions = 0, dwFlags = 0;
    INT cNamespaces = 0;
    BSTR* pNamespaces = nullptr;
    // The provider learns here which printer it serves, so this comes before any conversion.
    if (pProvider->BindPrinter(g_hPrinter, 1, &dwOptions, &dwFlags, &cNamespaces, &pNamespaces) != S_OK) state.SkipWithError("not bound");
    DEVMODEW* pSettings = g_pPrinterData->GetDevModeW();
    // The temporary ticket lives until the call has returned; making it counts in the time.
    for (auto _ : state) pProvider->ConvertDevModeToPrintTicket(GetDevModeSize(pSettings), pSettings, NewTicket().Get());
}
BENCHMARK(ProvidedTicket)->Unit(benchmark::kMicrosecond);

void TicketToDevMode(benchmark::State& state) {
    const DocumentPtr pTicket = WriteTicket(BuildCapabilities());
    DEVMODEW* pSettings = g_pPrinterData->GetDevModeW();
    for (auto _ : state) {
        ULONG cbOut = 0;
        DEVMODEW* pOut = nullptr;
        IQzPT2DM(g_pPrinterData).ConvertPrintTicketToDevMode(pTicket.Get(), GetDevModeSize(pSettings), pSettings, &cbOut, &pOut);
        // The conversion hands over a new device mode in each pass, which would pile up if it
        // weren't given back here.
        GlobalFree(pOut);
    }
}
BENCHMARK(TicketToDevMode)->Unit(benchmark::kMicrosecond);

}   // namespace

int main(int argc, char** argv) {
    const fs::path folder = fs::temp_directory_path() / ("ticket_bench-" + std::to_string(getpid()));
    host::Start(folder);
    DLM_Init();
    CreateInstallationSecrets();
    host::AddPort({.name = PORT, .monitor = u"Local Port", .description = u"Printer Port"});
    InstallPrinter();
    // Tickets are made with CoCreateInstance, which needs COM initialised on this thread.
    CoInitialize(nullptr);
    {
        // The inner block ends before the tear-down, so the handle and the printer data are gone
        // by the time COM, the modules and the host are shut down.
        const PrinterHandle hPrinter = OpenPrinterByName(PRINTER);
        CPrinterData printerData;
        printerData.Setup(nullptr, PRINTER, 2, TRUE, TRUE, nullptr);
        g_hPrinter = hPrinter.get();
        g_pPrinterData = &printerData;
        benchmark::Initialize(&argc, argv);
        benchmark::RunSpecifiedBenchmarks();
    }
    CoUninitialize();
    DLM_Dispose();
    host::Stop();
    fs::remove_all(folder);
}
