#include <gtest/gtest.h>
#include "printticket/provider/IQzDM2PT.h"
#include "printticket/pt2dm/IQzPT2DM.h"
#include "tests/printticket/caps/CapabilitiesTest.h"

namespace {

class RoundTrip : public CapabilitiesTest {
protected:
    DocumentPtr Write(std::vector<BYTE>& settings) {
        DocumentPtr pTicket = ParseSchema(u"");
        EXPECT_EQ(IQzDM2PT(m_pPrinterData.get())
                      .ConvertDevModeToPrintTicket(static_cast<ULONG>(settings.size()), reinterpret_cast<DEVMODEW*>(settings.data()),
                                                   pTicket.Get(), m_Document.GetDocument()),
                  S_OK);
        return pTicket;
    }
    std::vector<BYTE> Read(const DocumentPtr& pTicket, std::vector<BYTE> settings) {
        ULONG cbOut = static_cast<ULONG>(settings.size());
        auto* pDevMode = reinterpret_cast<DEVMODEW*>(settings.data());
        EXPECT_EQ(IQzPT2DM(m_pPrinterData.get()).ConvertPrintTicketToDevMode(pTicket.Get(), cbOut, pDevMode, &cbOut, &pDevMode), S_OK);
        return settings;
    }

    // What a program does that knows nothing of the driver: it replaces one Option of the user's ticket.
    std::string Choose(XmlName feature, IXMLDOMElement* pOption) {
        std::vector<BYTE> settings = CopyDevMode(m_pPrinterData->GetDevModeW());
        const DocumentPtr pTicket = Write(settings);
        QzPTXMLHandler ticket;
        ElementPtr pFeature;
        ticket.AttachDocument(pTicket.Get());
        EXPECT_EQ(ticket.WriteFeature(nullptr, feature, pFeature.Out()), S_OK);
        EXPECT_EQ(m_Document.CopySubtree(ticket, pOption, pFeature.Get()), S_OK);
        std::vector<BYTE> chosen = Read(pTicket, settings);
        const DocumentPtr pAnswer = Write(chosen);
        QzPTXMLHandler answer;
        answer.AttachDocument(pAnswer.Get());
        const ElementPtr pWritten = answer.FindFeature(nullptr, feature);
        return pWritten ? Describe(answer, answer.FindFirstOption(pWritten.Get()).Get()) : "nothing";
    }
    // Options without a name differ in what they say.
    static std::string Describe(const QzPTXMLHandler& document, IXMLDOMElement* pOption) {
        if (!pOption) return "no option";
        const XmlNameText name = document.GetNameAttribute(pOption);
        return Utf8FromUtf16(name.local + document.GetValueText(document.FindScoredProperty(pOption, Psk(u"PagesPerSheet")).Get()));
    }
};

TEST_F(RoundTrip, EveryOptionOfferedComesBack) {
    constexpr XmlName FEATURES[] = {
        Psk(u"PageMediaSize"),
        Psk(u"PageInputBin"),
        Psk(u"PageMediaType"),
        Psk(u"PageOrientation"),
        Psk(u"PageOutputBin"),
        Psk(u"PageResolution"),
        Psk(u"PageMirrorImage"),
        Psk(u"PageNegativeImage"),
        Psk(u"JobPageOrder"),
        Psk(u"JobCollateAllDocuments"),
        Psk(u"JobNUpAllDocumentsContiguously"),
        Psk(u"PageOutputColor"),
        Psk(u"PageICMRenderingIntent"),
        Psk(u"PageColorManagement"),
        Psk(u"PageTrueTypeFontMode"),
        Psk(u"JobOutputOptimization"),
        Priv(u"JobTonerlite"),
        Priv(u"JobGlossMode"),
        Priv(u"JobBlackText"),
        Priv(u"JobBlackGraphics"),
        Priv(u"JobPrintGraysWithBlackToner"),
        Priv(u"JobEdgeSmoothing"),
        Priv(u"PagePatternScaling"),
        Priv(u"JobColorCorrection"),
        Priv(u"JobColorAdjustment"),
        Priv(u"PageColorTrapping"),
        Priv(u"JobScreenMode"),
        Priv(u"JobOverPrintMode"),
        Priv(u"JobStorage"),
        Priv(u"JobJobName"),
        Priv(u"JobSaveAndPrint"),
    };
    for (const char* szKey : {"Sample Colour", "Sample Mono"}) StorePapers({{"Leaflet", 1000, 2100, PAPERUNIT_TENTH_MM, 0}}, szKey);
    for (const WCHAR* szPrinter : {COLOUR, MONO}) {
        Use(szPrinter);
        Build();
        EXPECT_EQ(GetMark(Psk(u"PageMediaSize"), Priv(u"CustomPaper000")), "None");
        for (const XmlName& feature : FEATURES)
            for (const ElementPtr& pOption : ListOptions(feature)) {
                const std::string name = Describe(m_Document, pOption.Get());
                if (GetMark(pOption.Get()) != "None") continue;
                // Without an adjustment the colour mode tells which of the two it is.
                if (IsSameName(feature, Priv(u"JobColorAdjustment")) && (name == "None" || name == "Monochrome")) continue;
                EXPECT_EQ(Choose(feature, pOption.Get()), name) << Utf8FromUtf16(szPrinter) << ", " << Utf8FromUtf16(feature.szLocal);
            }
    }
}

}   // namespace
