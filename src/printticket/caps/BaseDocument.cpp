/*
 * Finds the XML file that lies beside the driver's data file, loads it and, where the installation
 * has its own schema host, replaces the default URI throughout. The caller gets the document only
 * when all steps gave S_OK.
 */
#include "printticket/caps/BaseDocument.h"
#include "api/CApiPrinterData.h"
#include "common/DebugLog.h"
#include "common/Files.h"
#include "common/XmlDocuments.h"
#include "platform/spooler.h"
#include "printerdata/SpoolerInfo.h"
#include "printticket/provider/PrintSchema.h"

namespace {

// Without a backslash rfind() gives npos, and npos + 1 wraps to 0: the whole text is the name.
std::u16string_view GetFileName(std::u16string_view path) { return path.substr(path.rfind(u'\\') + 1); }

// The documents come with the default schema host; an installation may have its own.
HRESULT MoveToSchemaHost(IXMLDOMDocument2* pDocument) {
    if (wcscmp(PRIVATE_URI, DEFAULT_PRIVATE_URI) == 0) return S_OK;
    BStr text;
    const HRESULT hr = pDocument->get_xml(text.Out());
    if (FAILED(hr)) return hr;
    std::u16string xml(text.View());
    const std::u16string_view from = DEFAULT_PRIVATE_URI, to = PRIVATE_URI;
    // Going on behind the inserted text keeps the loop finite even if the new URI contains the old
    // one.
    for (std::size_t at = 0; (at = xml.find(from, at)) != xml.npos; at += to.size()) xml.replace(at, from.size(), to);
    VARIANT_BOOL bLoaded = VARIANT_FALSE;
    return pDocument->loadXML(BStr(xml).Get(), &bLoaded);
}

}   // namespace

// The names go by the driver's module: there are two lines of drivers.
std::u16string GetPrintCapabilitiesFileName(CApiPrinterData* pPrinterData) {
    const auto* pDriver = GetSpoolerInfo<DRIVER_INFO_3W>(*pPrinterData);
    if (!pDriver || !pDriver->pDataFile || !pDriver->pConfigFile) {
        DebugLogPrint("CIQzPTProvider::GetPrintCapabilitiesFileName(): Error - GetDriverInfo() failed, error# %d\n", GetLastError());
        return {};
    }
    std::u16string path = pDriver->pDataFile;
    // Keeps the folder with its backslash: "C:\d\a.dll" becomes "C:\d\".
    path.resize(path.size() - GetFileName(path).size());
    path += GetFileName(pDriver->pConfigFile).starts_with(u"QZ") ? u"QZBASE2.xml" : u"QVBASE2.xml";
    return OpenForReading(path.c_str()) ? path : std::u16string();
}

// S_FALSE, which MSXML gives for text that it can't parse, is passed on with *pDocument untouched.
// Callers must therefore compare with S_OK; SUCCEEDED() isn't enough.
HRESULT LoadBaseDocument(CApiPrinterData* pPrinterData, ComPtr<IXMLDOMDocument2>* pDocument) {
    const std::u16string path = GetPrintCapabilitiesFileName(pPrinterData);
    if (path.empty()) return E_NOTIMPL;
    ComPtr<IXMLDOMDocument2> pLoaded;
    HRESULT hr = CreateXmlDocument(&pLoaded);
    if (FAILED(hr)) return hr;
    hr = LoadXmlFile(pLoaded.Get(), path);
    if (hr != S_OK) {
        DebugLogPrintUnknown("Failed to load DOM from %S. %S\n", path.c_str(), GetXmlError(pLoaded.Get()).c_str());
        return hr;
    }
    hr = MoveToSchemaHost(pLoaded.Get());
    if (hr == S_OK) *pDocument = std::move(pLoaded);
    return hr;
}
