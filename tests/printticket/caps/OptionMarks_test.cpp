/*
 * Checks how OptionMarks sets the constrained attribute of Options. A test puts a small document
 * together from strings, Parse attaches it to m_Document, OptionMarks changes it in place, and
 * GetMark or ListFree reads the result. Since a mark can rise but not fall, a case that needs
 * clean marks parses its document anew. The last test works on a built document instead, to meet
 * real resolutions.
 */
#include "printticket/caps/OptionMarks.h"
#include <gtest/gtest.h>
#include "api/ModelIds.h"
#include "tests/printticket/caps/CapabilitiesTest.h"

namespace {

using enum ConstraintLevel;

class OptionMarksTest : public CapabilitiesTest {
protected:
    // Takes the text of the Features alone; ParseSchema puts the root element around it. Replaces
    // whatever m_Document was attached to before.
    void Parse(const std::u16string& features) {
        ASSERT_EQ(m_Document.AttachDocument(ParseSchema(features, u"PrintCapabilities").Get()), S_OK);
    }
    static std::u16string Feature(const std::u16string& name, const std::u16string& content) {
        return u"<psf:Feature name='" + name + u"'>" + content + u"</psf:Feature>";
    }
    static std::u16string Option(const std::u16string& name, const std::u16string& mark = u"psk:None") {
        return u"<psf:Option name='" + name + u"' constrained='" + mark + u"'/>";
    }
    static std::u16string Count(const std::u16string& property, const std::u16string& value) {   // an Option without a name
        return u"<psf:Option constrained='psk:None'><psf:ScoredProperty name='psk:" + property + u"'><psf:Value>" + value +
               u"</psf:Value></psf:ScoredProperty></psf:Option>";
    }
    // Local names of the Options still marked None, in document order and with a space after each.
    // Names from two namespaces look alike here: psk:OneSided and ns0000:OneSided both give
    // "OneSided ".
    std::string ListFree(XmlName feature) const {
        std::string names;
        for (const ElementPtr& pOption : ListOptions(feature))
            if (GetMark(pOption.Get()) == "None") names += Utf8FromUtf16(m_Document.GetNameAttribute(pOption.Get()).local) + " ";
        return names;
    }
};

// The cases give the order None, PrintTicketSettings, AdminSettings, DeviceSettings: a lower level
// leaves the mark, a higher one replaces it. An unknown word ranks lowest, so AdminSettings
// replaces it, while None raises nothing and leaves the word as it stands.
TEST_F(OptionMarksTest, MarksOnlyRise) {
    constexpr struct {
        const char16_t* szBefore;
        ConstraintLevel eLevel;
        const char* szAfter;
    } CASES[] = {{u"psk:AdminSettings", PrintTicketSettings, "AdminSettings"},
                 {u"psk:AdminSettings", DeviceSettings, "DeviceSettings"},
                 {u"psk:None", PrintTicketSettings, "PrintTicketSettings"},
                 {u"psk:Nonsense", AdminSettings, "AdminSettings"},
                 {u"psk:Nonsense", None, "Nonsense"}};
    for (const auto& [szBefore, eLevel, szAfter] : CASES) {
        Parse(Feature(u"psk:F", Option(u"psk:O", szBefore)));
        EXPECT_EQ(OptionMarks(m_Document).SetConstrainedLevel(FindOption(Psk(u"F"), Psk(u"O")).Get(), eLevel), S_OK);
        EXPECT_EQ(GetMark(Psk(u"F"), Psk(u"O")), szAfter);
    }
    // No Option at all counts as success, so callers may pass on a search that found nothing.
    EXPECT_EQ(OptionMarks(m_Document).SetConstrainedLevel(nullptr, DeviceSettings), S_OK);
}

TEST_F(OptionMarksTest, GroupsKnowTheFeatureOfTheDocumentAndOfTheJob) {
    // The second Option shares its local name with the first but not its namespace; the last has
    // neither name nor mark.
    const std::u16string options =
        Option(u"psk:OneSided") + Option(u"ns0000:OneSided") + Option(u"psk:TwoSidedLongEdge") + u"<psf:Option/>";
    Parse(Feature(u"psk:JobDuplexAllDocumentsContiguously", options));
    OptionMarks marks(m_Document);
    EXPECT_EQ(marks.Constrain(option_groups::DUPLEX, DeviceSettings), S_OK);
    // Only the public OneSided stays free. The private one gets marked, so namespaces count, and
    // the Option without a mark isn't given one.
    EXPECT_EQ(ListFree(Psk(u"JobDuplexAllDocumentsContiguously")), "OneSided ");
    EXPECT_EQ(GetMark(Psk(u"JobDuplexAllDocumentsContiguously"), Priv(u"OneSided")), "DeviceSettings");
    EXPECT_EQ(GetMark(ListOptions(Psk(u"JobDuplexAllDocumentsContiguously")).back().Get()), "");

    // With both Features present just the one of the document is marked, and the job's keeps its
    // three free Options. The OptionMarks from before still works, as it goes by the handler and
    // not by the document attached to it at first.
    Parse(Feature(u"psk:JobDuplexAllDocumentsContiguously", options) + Feature(u"psk:DocumentDuplex", options));
    marks.Constrain(option_groups::DUPLEX, DeviceSettings);
    EXPECT_EQ(ListFree(Psk(u"DocumentDuplex")), "OneSided ");
    EXPECT_EQ(ListFree(Psk(u"JobDuplexAllDocumentsContiguously")), "OneSided OneSided TwoSidedLongEdge ");
    // There is no Feature for staples here, which is told by S_FALSE and not by an error.
    EXPECT_EQ(marks.Constrain(option_groups::STAPLE, DeviceSettings), S_FALSE);
}

TEST_F(OptionMarksTest, GroupsMayNameTheirOptionsOrLieInsideAFeature) {
    Parse(Feature(u"psk:PageOrientation", Option(u"psk:Portrait") + Option(u"psk:ReversePortrait") + Option(u"psk:ReverseLandscape")) +
          Feature(u"psk:JobBindAllDocuments", Option(u"psk:BindLeft") + Feature(u"ns0000:JobBindAllDocumentsFeedingEdge",
                                                                                Option(u"psk:None") + Option(u"psk:BindTop"))) +
          Feature(u"ns0000:JobStorage", Option(u"psk:None") + Option(u"ns0000:QuickCopy") + Option(u"ns0000:ProofHold")));
    OptionMarks marks(m_Document);
    // This group names the Options that it is about, so Portrait stays free although it stands in
    // the same Feature.
    marks.Constrain(option_groups::REVERSE_ORIENTATION, DeviceSettings);
    EXPECT_EQ(ListFree(Psk(u"PageOrientation")), "Portrait ");
    // The group lies one Feature deeper: BindTop gets its mark there, while BindLeft of the outer
    // Feature stays free. The text is searched because the inner Options aren't looked up by a
    // Feature at the root.
    marks.Constrain(option_groups::FEEDING_EDGE, PrintTicketSettings);
    EXPECT_EQ(ListFree(Psk(u"JobBindAllDocuments")), "BindLeft ");
    EXPECT_NE(GetContent(m_Document.GetDocument()).find("psk:BindTop\" constrained=\"psk:PrintTicketSettings"), std::string::npos);
    // Makes a group of a single Option out of a larger one: QuickCopy is marked, None and
    // ProofHold are left alone.
    marks.Constrain(option_groups::With(option_groups::JOB_STORAGE, OptionGroup::Only, Priv(u"QuickCopy")), DeviceSettings);
    EXPECT_EQ(ListFree(Priv(u"JobStorage")), "None ProofHold ");
}

TEST_F(OptionMarksTest, CountsDecideAboutPostersAndPagesPerSheet) {
    Parse(Feature(u"psk:PagePoster", Count(u"SheetsPerPage", u"1") + Count(u"SheetsPerPage", u"4")) +
          Feature(u"psk:JobNUpAllDocumentsContiguously",
                  Count(u"PagesPerSheet", u"1") + Count(u"PagesPerSheet", u"4") + Count(u"Other", u"4")));
    OptionMarks marks(m_Document);
    // An Option for one sheet per page is no poster and stays free; the one for four is marked.
    marks.ConstrainPosterOptions(DeviceSettings);
    // Here the number is the one that may stay: 1 differs from 4 and is marked, 4 is free. The
    // last Option has no PagesPerSheet, so its 4 under another property isn't looked at.
    marks.ConstrainNUpOptions(4, DeviceSettings);
    const auto getMarks = [&](const WCHAR* szFeature) {
        std::string text;
        for (const ElementPtr& pOption : ListOptions(Psk(szFeature))) text += GetMark(pOption.Get()) + " ";
        return text;
    };
    EXPECT_EQ(getMarks(u"PagePoster"), "None DeviceSettings ");
    EXPECT_EQ(getMarks(u"JobNUpAllDocumentsContiguously"), "DeviceSettings None None ");
}

TEST_F(OptionMarksTest, StaplesGoWithTheBoundEdge) {
    const struct {
        // The two short edges matter only with EDGE_MIXED, and the orientation picks one of them:
        // 1 takes nShortPortrait, 2 takes nShortLandscape. The free Options are then None, the two
        // corners on that edge and the pair along it.
        WORD nEdge, nOrientation, nShortPortrait, nShortLandscape;
        const char* szFree;
    } CASES[] = {
        {EDGE_PORTRAIT_LEFT, 1, 0, 0, "None StapleTopLeft StapleBottomLeft StapleDualLeft "},
        {EDGE_LANDSCAPE_TOP, 2, 0, 0, "None StapleTopLeft StapleTopRight StapleDualTop "},
        {EDGE_MIXED, 1, EDGE_PORTRAIT_RIGHT, 0, "None StapleTopRight StapleBottomRight StapleDualRight "},
        {EDGE_MIXED, 2, 0, EDGE_LANDSCAPE_BOTTOM, "None StapleBottomLeft StapleBottomRight StapleDualBottom "},
    };
    std::u16string options;
    for (const WCHAR* szName : {u"None", u"SaddleStitch", u"StapleTopLeft", u"StapleTopRight", u"StapleBottomLeft", u"StapleBottomRight",
                                u"StapleDualLeft", u"StapleDualRight", u"StapleDualTop", u"StapleDualBottom"})
        options += Option(u"psk:" + std::u16string(szName));
    // Its private name stands for no edge, and it is missing from each list of free Options above.
    options += Option(u"ns0000:StapleDual");
    PD_MAIN& main = *m_pPrinterData->GetMainPrivateData();
    // Parses the Options anew for each call, since marks of the case before would otherwise stay
    // on.
    const auto getFree = [&] {
        Parse(Feature(u"psk:JobStapleAllDocuments", options));
        EXPECT_EQ(OptionMarks(m_Document).MarkStaplePositions(m_pPrinterData.get(), PrintTicketSettings, nullptr), S_OK);
        return ListFree(Psk(u"JobStapleAllDocuments"));
    };
    main.Binding.bOn = TRUE;
    for (const auto& [nEdge, nOrientation, nShortPortrait, nShortLandscape, szFree] : CASES) {
        main.Binding.nEdge = nEdge;
        main.Binding.nBaseOrientation = nOrientation;
        main.Binding.nShortPortrait = nShortPortrait;
        main.Binding.nShortLandscape = nShortLandscape;
        EXPECT_EQ(getFree(), szFree);
    }
    // Without a usable edge the binding doesn't narrow the choice to one side, and the saddle
    // stitch stays free.
    main.Binding.nEdge = 5;   // no edge at all
    EXPECT_NE(getFree().find("SaddleStitch"), std::string::npos);
    main.Binding.bOn = FALSE;
    EXPECT_EQ(getFree(), "None StapleTopLeft StapleTopRight StapleDualLeft ");
    // With binding off the saddle stitch is marked unless it is the staple already chosen, which
    // is the sole difference between these two lists.
    main.Staple.bOn = TRUE;
    main.Staple.nPosition = STAPLE_SADDLE;
    EXPECT_EQ(getFree(), "None SaddleStitch StapleTopLeft StapleTopRight StapleDualLeft ");
}

TEST_F(OptionMarksTest, LockedSettingsLeaveTheStandardResolution) {
    Build();
    // The first resolution is free before the lock, so the marks below come from the call and not
    // from the build. The lock is set after Build for the same reason.
    EXPECT_EQ(GetMark(ListOptions(Psk(u"PageResolution")).front().Get()), "None");
    m_pPrinterData->GetPrinterSetup()->JobFlags.bLockSecurity = TRUE;
    OptionMarks(m_Document).ConstrainResolutionOptions(m_pPrinterData.get(), DeviceSettings);
    for (const ElementPtr& pOption : ListOptions(Psk(u"PageResolution"))) {
        const XmlNameText name = m_Document.GetNameAttribute(pOption.Get());
        EXPECT_EQ(GetMark(pOption.Get()), name == Priv(u"Resolution600") ? "None" : "DeviceSettings") << Utf8FromUtf16(name.local);
    }
}

}   // namespace
