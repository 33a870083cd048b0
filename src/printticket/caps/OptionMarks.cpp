/*
 * Finds Options in a capabilities document and raises their "constrained" attribute to a level.
 * The public methods look up a Feature and hand a test to ConstrainWhere, directly or through
 * ConstrainByNumber for Options that are told apart by a number; SetConstrainedLevel then writes
 * the mark unless an equal or higher one is there. The document itself holds the state, so calls
 * add up. MarkStaplePositions is the exception that also takes marks back, which is why it has to
 * come before other marks of its level.
 */
#include "printticket/caps/OptionMarks.h"
#include <algorithm>
#include <array>
#include "constraint/CDMConstraint.h"
#include "settings/Finishing.h"

namespace {

// Indexed by ConstraintLevel and searched to get back to it, so the names must keep the order of
// the enum, from weakest to strongest.
constexpr const WCHAR* LEVEL_NAMES[] = {u"None", u"PrintTicketSettings", u"AdminSettings", u"DeviceSettings"};

// A missing attribute or an unknown name counts as None, so that any real level can replace it.
ConstraintLevel GetLevel(const XmlNameText& mark) {
    const auto it = std::ranges::find(LEVEL_NAMES, mark.local, [](const WCHAR* szName) { return std::u16string_view(szName); });
    return it != std::end(LEVEL_NAMES) ? static_cast<ConstraintLevel>(it - LEVEL_NAMES) : ConstraintLevel::None;
}

// Empty places of a list are skipped; they must not match an Option without a name.
bool IsOneOfNames(std::span<const XmlName> names, const XmlName& name) {
    return std::ranges::any_of(names, [&](const XmlName& member) { return member && IsSameName(member, name); });
}

// ---- staples --------------------------------------------------------------------------------------------------------------
std::array<XmlName, 5> GetFreeStaples(const PD_MAIN& main, bool bBindingEdge) {
    if (!bBindingEdge) {
        // Without a binding edge the staple that is set now stays free beside the four usual ones.
        // A dual staple comes last and wins over the fold; if neither is set, the place stays
        // empty.
        XmlName current = {};
        if (IsStapledInFold(main)) current = Psk(u"SaddleStitch");
        if (main.Staple.bOn && main.Staple.nPosition == STAPLE_DUAL) current = Priv(u"StapleDual");
        return {Psk(u"None"), Psk(u"StapleTopLeft"), Psk(u"StapleTopRight"), Psk(u"StapleDualLeft"), current};
    }
    // Only None and the staples on the bound side stay free: for Side::Left the two left corners
    // and the dual staple on the left.
    switch (GetBoundSide(main.Binding)) {
        case Side::Left:
            return {Psk(u"None"), Psk(u"StapleTopLeft"), Psk(u"StapleBottomLeft"), Psk(u"StapleDualLeft")};
        case Side::Right:
            return {Psk(u"None"), Psk(u"StapleTopRight"), Psk(u"StapleBottomRight"), Psk(u"StapleDualRight")};
        case Side::Top:
            return {Psk(u"None"), Psk(u"StapleTopLeft"), Psk(u"StapleTopRight"), Psk(u"StapleDualTop")};
        case Side::Bottom:
            return {Psk(u"None"), Psk(u"StapleBottomLeft"), Psk(u"StapleBottomRight"), Psk(u"StapleDualBottom")};
        default:
            return {};
    }
}

}   // namespace

// ---- one Option -------------------------------------------------------------------------------------------------------------
HRESULT OptionMarks::SetConstrainedLevel(IXMLDOMElement* pOption, ConstraintLevel eLevel) {
    // Comparing first keeps a stronger mark: an Option at DeviceSettings isn't lowered to
    // PrintTicketSettings. Level None therefore never writes anything.
    if (!pOption || GetLevel(m_Capabilities.GetQNameAttribute(pOption, u"constrained")) >= eLevel) return S_OK;
    return m_Capabilities.SetQualifiedAttribute(pOption, u"constrained", Psk(LEVEL_NAMES[static_cast<int>(eLevel)]));
}

// ---- groups -----------------------------------------------------------------------------------------------------------------
ElementPtr OptionMarks::FindEither(XmlName feature, XmlName otherFeature) const {
    ElementPtr pFeature = m_Capabilities.FindFeature(nullptr, feature);
    return pFeature ? pFeature : m_Capabilities.FindFeature(nullptr, otherFeature);
}

// The test decides for each Option of the Feature whether it is marked. The search serves as a
// loop: its callback always answers false, so it doesn't stop at a match.
template<class Test>
HRESULT OptionMarks::ConstrainWhere(IXMLDOMElement* pFeature, ConstraintLevel eLevel, Test test) {
    HRESULT hr = S_OK;
    m_Capabilities.FindElement(pFeature, [&](IXMLDOMElement* pElement) {
        if (!IsElement(pElement, Psf(u"Option"))) return false;
        const XmlNameText name = m_Capabilities.GetNameAttribute(pElement);
        if (!test(pElement, name)) return false;
        const HRESULT hrOption = SetConstrainedLevel(pElement, eLevel);
        // Keeps the first failure for the caller while the remaining Options are still marked.
        if (SUCCEEDED(hr)) hr = hrOption;
        return false;
    });
    return hr;
}

template<class Test>
HRESULT OptionMarks::ConstrainByNumber(IXMLDOMElement* pFeature, ConstraintLevel eLevel, XmlName property, Test test) {
    return ConstrainWhere(pFeature, eLevel, [&](IXMLDOMElement* pOption, const XmlNameText& name) {
        const ElementPtr pProperty = m_Capabilities.FindScoredProperty(pOption, property);
        // Without this check a missing number could be taken for a value and be marked, for
        // example as a wrong number of pages per sheet.
        if (m_Capabilities.GetValueText(pProperty.Get()).empty()) return false;
        // Clamped before the cast, since converting a negative or too large double to DWORD is
        // undefined. 70000 becomes 65535.
        return test(static_cast<DWORD>(std::clamp(m_Capabilities.GetValueNumber(pProperty.Get()), 0.0, 65535.0)), name);
    });
}

// Options without a name can't be meant and stay free.
HRESULT OptionMarks::ConstrainOtherOptions(IXMLDOMElement* pFeature, ConstraintLevel eLevel, XmlName freeOption) {
    if (!pFeature) return E_INVALIDARG;
    return ConstrainWhere(pFeature, eLevel, [&](IXMLDOMElement*, const XmlNameText& name) { return name && !(name == freeOption); });
}

HRESULT OptionMarks::Constrain(const OptionGroup& group, ConstraintLevel eLevel) {
    ElementPtr pFeature = FindEither(group.feature, group.otherFeature);
    // If the inner Feature is missing, the pointer becomes null and the next line ends with
    // S_FALSE.
    if (pFeature && group.subFeature) pFeature = m_Capabilities.FindFeature(pFeature.Get(), group.subFeature);
    if (!pFeature) return S_FALSE;
    return ConstrainWhere(pFeature.Get(), eLevel, [&](IXMLDOMElement*, const XmlNameText& name) {
        // Marks when being listed agrees with the kind of group. DUPLEX is AllBut: OneSided is
        // listed, true == false, and stays free; another name gives false == false and is marked.
        // An Only group turns this round.
        return name && IsOneOfNames(group.options, name) == (group.eMembers == OptionGroup::Only);
    });
}

HRESULT OptionMarks::ConstrainPosterOptions(ConstraintLevel eLevel) {
    const ElementPtr pFeature = m_Capabilities.FindFeature(nullptr, Psk(u"PagePoster"));
    if (!pFeature) return S_FALSE;
    return ConstrainByNumber(pFeature.Get(), eLevel, Psk(u"SheetsPerPage"),
                             [](DWORD dwSheets, const XmlNameText&) { return dwSheets > 1; });
}

HRESULT OptionMarks::ConstrainNUpOptions(WORD wFreePagesPerSheet, ConstraintLevel eLevel) {
    const ElementPtr pFeature = FindEither(Psk(u"DocumentNUp"), Psk(u"JobNUpAllDocumentsContiguously"));
    if (!pFeature) return S_FALSE;
    return ConstrainByNumber(pFeature.Get(), eLevel, Psk(u"PagesPerSheet"),
                             [=](DWORD dwPages, const XmlNameText&) { return dwPages != wFreePagesPerSheet; });
}

// ---- by the printer -----------------------------------------------------------------------------------------------------------
HRESULT OptionMarks::ConstrainResolutionOptions(CApiPrinterData* pPrinterData, ConstraintLevel eLevel) {
    // Bits of MaskRes. A mask of 5 offers 1200 and 600, so the Options for 300 are marked, and the
    // fast mode, too, unless the model's group keeps it free.
    enum : WORD { OFFERS_1200 = 1, OFFERS_1200_FAST = 2, OFFERS_600 = 4, OFFERS_300 = 8 };
    constexpr WORD GROUP_WITH_FREE_FAST_MODE = 2;
    const ElementPtr pFeature = m_Capabilities.FindFeature(nullptr, Psk(u"PageResolution"));
    if (!pFeature) return S_FALSE;
    if (!pPrinterData) return E_INVALIDARG;
    const PRINTER_SETUP* pSetup = pPrinterData->ViewPrinterSetup();
    const MD_BASE* pModel = pPrinterData->GetModelHeader();
    const MD_PDLRESOLUTION* pResolution = CPrinterCommonData(pPrinterData).GetPDLResolutionRecord(pSetup ? pSetup->bPdlID : 0);
    // Without a record nothing is known about the resolutions, so all stay as they are.
    if (!pResolution) return S_OK;

    const WORD wOffered = pResolution->MaskRes;
    // This lock rules out 300, 1200 and the fast mode; plain 600 depends on the mask alone. Long
    // paper rules out only 1200.
    const bool bBasicOnly = pSetup && pSetup->JobFlags.bLockSecurity;
    const bool bLongPaper = CDMConstraint(pPrinterData).CheckLongPaper();
    const bool bFastModeFree = pModel && pModel->NewResolutionGroupID == GROUP_WITH_FREE_FAST_MODE;
    return ConstrainByNumber(pFeature.Get(), eLevel, Psk(u"ResolutionX"), [&](DWORD dwResolution, const XmlNameText& name) {
        switch (dwResolution) {
            case 1200:
                return !(wOffered & OFFERS_1200) || bBasicOnly || bLongPaper;
            case 600:
                // The fast mode has 600 as its ResolutionX, so only its name tells it from plain
                // 600. A model of the free group keeps it whatever the mask and the lock say.
                if (name == Priv(u"Resolution1200Fast")) return !bFastModeFree && (!(wOffered & OFFERS_1200_FAST) || bBasicOnly);
                return !(wOffered & OFFERS_600);
            case 300:
                return !(wOffered & OFFERS_300) || bBasicOnly;
            default:
                return false;
        }
    });
}

HRESULT OptionMarks::MarkStaplePositions(CApiPrinterData* pPrinterData, ConstraintLevel eLevel, DEVMODEW* pDevMode) {
    const MD_BASE* pModel = pPrinterData ? pPrinterData->GetModelHeader() : nullptr;
    if (!pModel) return S_OK;
    const ElementPtr pFeature = FindEither(Psk(u"DocumentStaple"), Psk(u"JobStapleAllDocuments"));
    if (!pFeature) return S_FALSE;
    const PD_MAIN* pMain = FindBlock<PD_MAIN>(pDevMode ? pDevMode : pPrinterData->GetDevModeW());
    if (!pMain) return S_OK;
    const bool bBindingEdge = pModel->Flags6.Feeding_Edge && pMain->Binding.bOn;
    // An edge that is bound but can't be told would give an empty list and mark every staple, None
    // included.
    if (bBindingEdge && GetBoundSide(pMain->Binding) == Side::None) return S_OK;
    const auto freeStaples = GetFreeStaples(*pMain, bBindingEdge);
    return ConstrainWhere(pFeature.Get(), eLevel, [&](IXMLDOMElement* pOption, const XmlNameText& name) {
        // Staples that aren't free are marked; Options without a name are left alone.
        if (!name || !IsOneOfNames(freeStaples, name)) return static_cast<bool>(name);
        // Only a mark of exactly this level is taken back; a stronger one has another reason and
        // stays. Other marks of the same level would be lost here, too.
        if (GetLevel(m_Capabilities.GetQNameAttribute(pOption, u"constrained")) == eLevel)   // by another edge
            m_Capabilities.SetQualifiedAttribute(pOption, u"constrained", Psk(LEVEL_NAMES[0]));
        return false;
    });
}
