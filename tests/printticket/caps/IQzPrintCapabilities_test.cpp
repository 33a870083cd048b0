#include "printticket/caps/IQzPrintCapabilities.h"
#include <gtest/gtest.h>
#include <functional>
#include <map>
#include <set>
#include "common/Handles.h"
#include "printticket/caps/BaseDocument.h"
#include "printticket/provider/Keywords.h"
#include "tests/printerdata/PrinterTest.h"
#include "tests/printticket/TicketDocuments.h"

namespace {

class PrintCapabilities : public PrinterTest, public testing::WithParamInterface<const WCHAR*> {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        CoInitialize(nullptr);
    }
    void TearDown() override {
        CoUninitialize();
        PrinterTest::TearDown();
    }

    static DocumentPtr Build(IQzPrintCapabilities& builder, CPrinterData& printerData, DEVMODEW* pDevMode = nullptr) {
        const PrinterHandle hPrinter = OpenPrinterByName(COLOUR);   // which one doesn't matter: the printer data have their own
        DocumentPtr pDocument;
        EXPECT_EQ(builder.BuildPrintCapabilities(hPrinter.get(), &printerData, pDocument.Out(), pDevMode), S_OK);
        QzPTXMLHandler document;
        EXPECT_EQ(document.AttachDocument(pDocument.Get()), S_OK);
        EXPECT_EQ(builder.MarkConstrainedOptions(&document, &printerData), S_OK);
        return pDocument;
    }
    static DocumentPtr Build(CPrinterData& printerData, DEVMODEW* pDevMode = nullptr) {
        IQzPrintCapabilities builder;
        return Build(builder, printerData, pDevMode);
    }
};

std::string Describe(const XmlNameText& name) { return Utf8FromUtf16(name.uri + u" " + name.local); }

// By the public rules: each element in its place, names and values in a namespace, parameters defined, nothing named twice.
void CheckStructure(IXMLDOMDocument2* pDocument) {
    QzPTXMLHandler document;
    ASSERT_EQ(document.AttachDocument(pDocument), S_OK);
    std::set<std::string> defined, referred;
    const std::function<void(IXMLDOMElement*)> check = [&](IXMLDOMElement* pParent) {
        const ElementKind eParent = GetElementKind(GetLocalName(pParent));
        std::set<std::string> siblings;
        document.FindElement(pParent, [&](IXMLDOMElement* pElement) {
            const ElementKind eKind = GetElementKind(GetLocalName(pElement));
            EXPECT_TRUE(MayHold(eParent, eKind)) << GetXml(pElement);
            const XmlNameText name = document.GetNameAttribute(pElement);
            if (name) {
                EXPECT_FALSE(name.uri.empty()) << GetXml(pElement);
                const std::string id = Utf8FromUtf16(GetLocalName(pElement)) + " " + Describe(name);
                EXPECT_TRUE(siblings.insert(id).second) << id;
            } else {
                EXPECT_TRUE(eKind == ElementKind::Value || eKind == ElementKind::Option) << GetXml(pElement);
            }
            if (eKind == ElementKind::ParameterDef) defined.insert(Describe(name));
            if (eKind == ElementKind::ParameterRef) referred.insert(Describe(name));
            EXPECT_EQ(document.GetQNameAttribute(pElement, u"constrained").uri.empty(), eKind != ElementKind::Option) << GetXml(pElement);
            if (eKind == ElementKind::Value) {
                const XmlNameText type = document.GetQNameAttribute(pElement, u"xsi:type");
                EXPECT_EQ(Utf8FromUtf16(type.uri), Utf8FromUtf16(XSD_URI)) << GetXml(pElement);
                EXPECT_TRUE(!(type == XSD_QNAME) || !document.GetValueName(pParent).uri.empty()) << GetXml(pElement);
            }
            check(pElement);
            return false;
        });
    };
    check(document.GetRootElement());
    for (const std::string& name : referred) EXPECT_TRUE(defined.count(name)) << name;
}

std::vector<XmlNameText> ListOptions(const QzPTXMLHandler& document, XmlName feature) {
    std::vector<XmlNameText> names;
    const ElementPtr pFeature = document.FindFeature(nullptr, feature);
    if (!pFeature) return names;
    document.FindElement(pFeature.Get(), [&](IXMLDOMElement* pElement) {
        if (IsElement(pElement, Psf(u"Option"))) names.push_back(document.GetNameAttribute(pElement));
        return false;
    });
    return names;
}

TEST_P(PrintCapabilities, FollowThePublicRules) { CheckStructure(Build(*Open(GetParam())).Get()); }

TEST_P(PrintCapabilities, OfferEverythingThatTheModelHas) {
    const PrinterData pPrinterData = Open(GetParam());
    const DocumentPtr pDocument = Build(*pPrinterData);
    QzPTXMLHandler document;
    document.AttachDocument(pDocument.Get());
    const auto expectAll = [&](WORD wKind, const WCHAR* szFeature, auto getKeyword) {
        const std::vector<XmlNameText> options = ListOptions(document, Psk(szFeature));
        const DWORD dwCount = pPrinterData->GetModelRecordCount(wKind);
        EXPECT_GT(dwCount, 0u);
        for (WORD i = 0; i < dwCount; ++i) {
            const XmlName keyword = getKeyword(pPrinterData->GetModelRecord(wKind, i));
            EXPECT_TRUE(std::ranges::any_of(options, [&](const XmlNameText& option) { return option == keyword; }))
                << Utf8FromUtf16(keyword.szLocal);
        }
    };
    expectAll(MD_KIND_PAPERSIZE, u"PageMediaSize",
              [](MD_RECORD* p) { return GetMediaSizeKeyword(reinterpret_cast<MD_PAPERSIZE*>(p)->ValueID, 0x0409); });
    expectAll(MD_KIND_PAPERSOURCE, u"PageInputBin",
              [](MD_RECORD* p) { return GetInputBinKeyword(reinterpret_cast<MD_PAPERSOURCE*>(p)->ValueID, nullptr); });
    expectAll(MD_KIND_OUTPUTBIN, u"PageOutputBin",
              [](MD_RECORD* p) { return Priv(GetOutputBinKeyword(reinterpret_cast<MD_OUTPUTBIN*>(p)->ValueID).szName); });
    EXPECT_FALSE(ListOptions(document, Psk(u"PageResolution")).empty());
    EXPECT_EQ(ListOptions(document, Psk(u"PageOrientation")).size(), 4u);
}

INSTANTIATE_TEST_SUITE_P(BothSamples, PrintCapabilities, testing::Values(u"Sample Colour", u"Sample Mono"),
                         [](const auto& info) { return info.index ? "Mono" : "Colour"; });

}   // namespace
