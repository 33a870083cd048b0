#include "host/TicketProvider.h"
#include "host/PlatformText.h"

namespace {

constexpr GUID PROVIDER_CLASS{0x46AC151B, 0x8490, 0x4531, {0x96, 0xCC, 0x55, 0xBF, 0x2B, 0xF1, 0x9E, 0x11}};
constexpr INT PROVIDER_VERSION = 1;
constexpr char16_t EMPTY_TICKET[] =
    u"<psf:PrintTicket xmlns:psf=\"http://schemas.microsoft.com/windows/2003/08/printing/printschemaframework\" version=\"1\"/>";

void Check(HRESULT result, const char* failure) {
    if (FAILED(result)) throw PlatformError(failure, static_cast<DWORD>(result));
}

template<class Interface, class Make>
ComPtr<Interface> MakeObject(Make make) {
    void* object = nullptr;
    Check(make(&object), "The driver's print tickets can't be reached");
    return ComPtr<Interface>(static_cast<Interface*>(object));
}

XmlDocumentPtr NewTicket() {
    const auto document = MakeObject<IXMLDOMDocument2>(
        [](void** object) { return CoCreateInstance(CLSID_DOMDocument60, nullptr, CLSCTX_INPROC_SERVER, IID_IXMLDOMDocument2, object); });
    VARIANT_BOOL loaded = VARIANT_FALSE;
    document->loadXML(BStr(EMPTY_TICKET).Get(), &loaded);
    return document;
}

}   // namespace

TicketProvider::TicketProvider(const PrinterDriver& driver) {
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

XmlDocumentPtr TicketProvider::GetCapabilities() {
    XmlDocumentPtr capabilities;
    Check(m_provider->GetPrintCapabilities(nullptr, capabilities.Out()), "The driver can't tell what the printer offers");
    if (!capabilities) throw std::runtime_error("The driver lacks the printer's model or settings.");
    return capabilities;
}

std::string IndentXml(IXMLDOMDocument2& document) {
    BStr text;
    Check(document.get_xml(text.Out()), "The document can't be written");
    const std::string xml = ToUtf8(std::u16string(text.View()));
    std::string indented;
    int depth = 0;
    for (std::size_t i = 0; i < xml.size(); ++i) {
        const bool opens = xml[i] == '<' && xml[i + 1] != '/', closes = xml[i] == '<' && !opens;
        if (closes) --depth;
        if (xml[i] == '<' && i > 0 && xml[i - 1] == '>') indented += "\n" + std::string(2 * depth, ' ');
        if (opens && xml[i + 1] != '!' && xml[i + 1] != '?') ++depth;
        if (xml[i] == '>' && xml[i - 1] == '/') --depth;
        indented += xml[i];
    }
    return indented;
}
