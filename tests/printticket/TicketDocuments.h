// XML documents for the tests of everything that reads and writes tickets.
#pragma once
#include <string>
#include "printticket/provider/QzPTXMLHandler.h"
#include "tests/HostTest.h"

using DocumentPtr = ComPtr<IXMLDOMDocument2>;

// COM must be initialized on the calling thread, which the fixtures do in SetUp. CoCreateInstance
// hands out a reference along with the pointer, so it goes into a DocumentPtr without Share.
inline DocumentPtr NewDocument() {
    void* pDocument = nullptr;
    EXPECT_EQ(CoCreateInstance(CLSID_DOMDocument60, nullptr, CLSCTX_INPROC_SERVER, IID_IXMLDOMDocument2, &pDocument), S_OK);
    return DocumentPtr(static_cast<IXMLDOMDocument2*>(pDocument));
}

inline DocumentPtr ParseDocument(std::u16string_view xml) {
    DocumentPtr pDocument = NewDocument();
    VARIANT_BOOL bLoaded = VARIANT_FALSE;
    // For malformed XML loadXML returns S_FALSE, which is no error code but not S_OK either; the
    // text is then printed with the failure.
    EXPECT_EQ(pDocument->loadXML(BStr(xml).Get(), &bLoaded), S_OK) << Utf8FromUtf16(xml);
    return pDocument;
}

// A Print Schema document with the usual prefixes; the private namespace has the one that the driver itself generates.
inline DocumentPtr ParseSchema(const std::u16string& content, const std::u16string& root = u"PrintTicket") {
    // The content is pasted in unescaped, so it must be well-formed and may use the prefixes psf,
    // psk, xsi, xsd and ns0000.
    return ParseDocument(u"<psf:" + root + u" xmlns:psf='" + PSF_URI + u"' xmlns:psk='" + PSK_URI + u"' xmlns:xsi='" + XSI_URI +
                         u"' xmlns:xsd='" + XSD_URI + u"' xmlns:ns0000='" + PRIVATE_URI + u"' version='1'>" + content + u"</psf:" + root +
                         u">");
}

// ---- elements of tickets ----
inline std::u16string Feature(const std::u16string& name, const std::u16string& option, const std::u16string& inOption = u"",
                              const std::u16string& behind = u"") {
    // inOption lands inside the Option, behind follows it but stays inside the Feature, which is
    // the place for a nested Feature or a property.
    return u"<psf:Feature name='" + name + u"'><psf:Option name='" + option + u"'>" + inOption + u"</psf:Option>" + behind +
           u"</psf:Feature>";
}
inline std::u16string Property(const std::u16string& name, const std::u16string& value) {
    return u"<psf:ScoredProperty name='" + name + u"'><psf:Value>" + value + u"</psf:Value></psf:ScoredProperty>";
}
inline std::u16string Parameter(const std::u16string& name, const std::u16string& value) {
    return u"<psf:ParameterInit name='" + name + u"'><psf:Value>" + value + u"</psf:Value></psf:ParameterInit>";
}

inline std::string GetXml(IXMLDOMNode* pNode) {
    BStr xml;
    EXPECT_EQ(pNode->get_xml(xml.Out()), S_OK);
    return Utf8FromUtf16(xml.View());
}

// What stands inside the root element, without the declarations that all documents of ParseSchema have.
inline std::string GetContent(IXMLDOMDocument2* pDocument) {
    ElementPtr pRoot;
    EXPECT_EQ(pDocument->get_documentElement(pRoot.Out()), S_OK);
    const std::string xml = GetXml(pRoot.Get());
    // The first '>' ends the start tag of the root and the last "</" begins its end tag; what lies
    // between is the content.
    const std::size_t start = xml.find('>') + 1, end = xml.rfind("</");
    // An empty root may be written as a single tag ending in "/>". There is no "</" then, end is
    // npos, and the content is empty.
    return end == xml.npos || end < start ? "" : xml.substr(start, end - start);
}

class TicketDocumentTest : public HostTest {
protected:
    void SetUp() override {
        HostTest::SetUp();
        // Needed before a test makes its first document, and paired with CoUninitialize in
        // TearDown.
        CoInitialize(nullptr);
    }
    void TearDown() override {
        CoUninitialize();
        HostTest::TearDown();
        // Looked at last, when everything else is closed. A document that a derived fixture keeps
        // in a member must be released before this, or it counts as a leak.
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }
};
