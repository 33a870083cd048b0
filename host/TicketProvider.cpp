/*
 * Converts printer settings to print tickets and back through the provider in the driver's own
 * module, and loads, searches and prints the XML documents involved. The constructor gets a class
 * factory from the module, creates the provider and binds it to the printer; the other methods of
 * TicketProvider rely on that binding. LoadXml, FindText and IndentXml need no provider. Failed
 * calls end as exceptions, with Check turning an HRESULT into a PlatformError.
 */
#include "host/TicketProvider.h"
#include <cstring>
#include "host/PlatformText.h"
#include "printticket/provider/PrintSchema.h"

namespace {

constexpr GUID PROVIDER_CLASS{0x46AC151B, 0x8490, 0x4531, {0x96, 0xCC, 0x55, 0xBF, 0x2B, 0xF1, 0x9E, 0x11}};
constexpr INT PROVIDER_VERSION = 1;
// Just the root element, which the provider fills when it converts settings.
constexpr char16_t EMPTY_TICKET[] =
    u"<psf:PrintTicket xmlns:psf=\"http://schemas.microsoft.com/windows/2003/08/printing/printschemaframework\" version=\"1\"/>";

void Check(HRESULT result, const char* failure) {
    // FAILED is true for negative results alone, so S_FALSE passes. Where that matters, the
    // callers compare with S_OK themselves.
    if (FAILED(result)) throw PlatformError(failure, static_cast<DWORD>(result));
}

// The cast from void* is right only if make asks for the identifier of this same Interface, so the
// two have to be changed together.
template<class Interface, class Make>
ComPtr<Interface> MakeObject(Make make) {
    void* object = nullptr;
    Check(make(&object), "The driver's print tickets can't be reached");
    return ComPtr<Interface>(static_cast<Interface*>(object));
}

XmlDocumentPtr NewDocument() {
    return MakeObject<IXMLDOMDocument2>(
        [](void** object) { return CoCreateInstance(CLSID_DOMDocument60, nullptr, CLSCTX_INPROC_SERVER, IID_IXMLDOMDocument2, object); });
}

XmlDocumentPtr NewTicket() {
    const XmlDocumentPtr document = NewDocument();
    VARIANT_BOOL loaded = VARIANT_FALSE;
    document->loadXML(BStr(EMPTY_TICKET).Get(), &loaded);
    return document;
}

// What comes from outside of the platform's folder. Its owner keeps it for as long as a document loads from it.
class OuterStream final : public IStream {
public:
    explicit OuterStream(std::istream& source) : m_source(source) {}

    // Hands out the object without counting, in keeping with AddRef and Release: it lives as its
    // owner's variable and is never deleted by a count.
    HRESULT QueryInterface(REFIID riid, void** object) override {
        const bool known = riid == IID_IStream || riid == IID_IUnknown;
        *object = known ? this : nullptr;
        return known ? S_OK : E_NOINTERFACE;
    }
    ULONG AddRef() override { return 1; }
    ULONG Release() override { return 1; }
    HRESULT Read(void* buffer, ULONG size, ULONG* read) override {
        m_source.read(static_cast<char*>(buffer), size);
        *read = static_cast<ULONG>(m_source.gcount());
        // Reaching the end isn't an error. With 100 bytes left and 4096 asked for, the read count
        // is 100 and the answer S_FALSE.
        if (m_source.bad()) return E_FAIL;
        return *read < size ? S_FALSE : S_OK;
    }

private:
    std::istream& m_source;
};

}   // namespace

TicketProvider::TicketProvider(const PrinterDriver& driver) {
    // The module is asked directly for its factory, so the class needn't be registered on the
    // platform.
    const auto getClassObject = driver.GetModule().Find<HRESULT (*)(REFCLSID, REFIID, void**)>("DllGetClassObject");
    if (!getClassObject) throw std::runtime_error("The printer's driver makes no print tickets.");
    const auto factory =
        MakeObject<IClassFactory>([&](void** object) { return getClassObject(PROVIDER_CLASS, IID_IClassFactory, object); });
    m_provider =
        MakeObject<IPrintTicketProvider>([&](void** object) { return factory->CreateInstance(nullptr, IID_IPrintTicketProvider, object); });
    DWORD options = 0, fields = 0;
    INT namespaceCount = 0;
    BSTR* namespaces = nullptr;
    Check(m_provider->BindPrinter(driver.GetHandle(), PROVIDER_VERSION, &options, &fields, &namespaceCount, &namespaces),
          "The driver makes no print tickets for this printer");
}

XmlDocumentPtr TicketProvider::GetTicket(DeviceMode& settings) {
    XmlDocumentPtr ticket = NewTicket();
    Check(m_provider->ConvertDevModeToPrintTicket(settings.Size(), settings.Get(), ticket.Get()),
          "The settings can't be made a print ticket");
    return ticket;
}

// The given settings go in as the base for the conversion. The name serves the message alone.
DeviceMode TicketProvider::ReadTicket(IXMLDOMDocument2& ticket, DeviceMode& settings, const std::string& name) {
    ULONG size = 0;
    DEVMODEW* read = nullptr;
    const HRESULT result = m_provider->ConvertPrintTicketToDevMode(&ticket, settings.Size(), settings.Get(), &size, &read);
    if (result == E_INVALIDARG) throw std::runtime_error(name + " is no print ticket.");
    Check(result, "The print ticket can't be used");
    DeviceMode answer(size);
    // The driver allocated this block, so it is copied into the answer before it is freed.
    std::memcpy(answer.Get(), read, size);
    GlobalFree(read);
    return answer;
}

XmlDocumentPtr TicketProvider::GetCapabilities() {
    XmlDocumentPtr capabilities;
    Check(m_provider->GetPrintCapabilities(nullptr, capabilities.Out()), "The driver can't tell what the printer offers");
    // A call can succeed and still bring no document, which Check doesn't notice.
    if (!capabilities) throw std::runtime_error("The driver isn't set up for this printer; 'spoolhost event PRINTER install' does that.");
    return capabilities;
}

XmlDocumentPtr LoadXml(std::istream& source, const std::string& name) {
    XmlDocumentPtr document = NewDocument();
    OuterStream stream(source);
    VARIANT variant{};
    variant.vt = VT_UNKNOWN;
    variant.punkVal = &stream;
    VARIANT_BOOL loaded = VARIANT_FALSE;
    // For XML that isn't well formed, load gives S_FALSE, which is no failure to FAILED. So the
    // result is compared with S_OK, and the parser is asked for its reason.
    if (document->load(variant, &loaded) == S_OK) return document;
    ComPtr<IXMLDOMParseError> error;
    BStr reason;
    document->get_parseError(error.Out());
    error->get_reason(reason.Out());
    throw std::runtime_error(name + ": " + ToUtf8(std::u16string(reason.View())));
}

// Gives an empty string when nothing matches, so a caller can't tell that from an element without
// text.
std::string FindText(IXMLDOMDocument2& document, const std::string& path) {
    const std::u16string prefixes = std::u16string(u"xmlns:psf='") + PSF_URI + u"' xmlns:psk='" + PSK_URI + u"'";
    // Both properties have to be set before the search, or the prefixes psf and psk in a path
    // would be unknown.
    for (const auto& [property, text] : {std::pair{u"SelectionLanguage", std::u16string(u"XPath")}, {u"SelectionNamespaces", prefixes}}) {
        const BStr value(text);
        VARIANT variant{};
        variant.vt = VT_BSTR;
        variant.bstrVal = value.Get();
        Check(document.setProperty(BStr(property).Get(), variant), "The document can't be searched");
    }
    ComPtr<IXMLDOMNode> node;
    if (document.selectSingleNode(BStr(ToPlatform(path)).Get(), node.Out()) != S_OK) return "";
    BStr text;
    node->get_text(text.Out());
    return ToUtf8(std::u16string(text.View()));
}

// Goes through the text by characters and counts the depth. "<a><b/></a>" becomes three lines:
// "<a>", then "<b/>" two spaces in, then "</a>" at the margin again.
std::string IndentXml(IXMLDOMDocument2& document) {
    BStr text;
    Check(document.get_xml(text.Out()), "The document can't be written");
    const std::string xml = ToUtf8(std::u16string(text.View()));
    std::string indented;
    int depth = 0;
    for (std::size_t i = 0; i < xml.size(); ++i) {
        const bool opens = xml[i] == '<' && xml[i + 1] != '/', closes = xml[i] == '<' && !opens;
        // Lowered before the line break is written, so that a closing tag stands below its opening
        // one.
        if (closes) --depth;
        // Breaks only between two tags: "<v>1</v>" stays on one line and its text gets no added
        // spaces.
        if (xml[i] == '<' && i > 0 && xml[i - 1] == '>') indented += "\n" + std::string(2 * depth, ' ');
        // Declarations and comments have no closing tag that would lower the depth again.
        if (opens && xml[i + 1] != '!' && xml[i + 1] != '?') ++depth;
        // An element that closes itself takes back the step its "<" added.
        if (xml[i] == '>' && xml[i - 1] == '/') --depth;
        indented += xml[i];
    }
    return indented;
}
