/*
 * Takes the ticket's elements one by one and hands each that is known to a reader method or to its
 * row in the shared tables. ReadTicket prepares the settings, then ReadElements reads Features and
 * after them parameters onto m_Settings. m_Read keeps what has been read and how much it counted,
 * m_PassedOver what must be left out. Where a ticket brings its settings along and has several
 * names for one setting, trial readers on copies of the device mode first find out which names
 * change anything.
 */
#include <algorithm>
#include <unordered_map>
#include "printticket/pt2dm/IQzPT2DM.h"
#include "settings/PaperSourceField.h"

// ---- what is read at the root of a ticket; most of it by the rows of the shared tables alone ------------------------------------------
const IQzPT2DM::Keyword IQzPT2DM::FEATURES[] = {
    // With several names; what others depend on stands before them.
    {.names = {Psk(u"JobInputBin"), Psk(u"DocumentInputBin"), Psk(u"PageInputBin")}, .read = &IQzPT2DM::ReadInputBin, .eTurn = Turn::Late},
    {.names = {Psk(u"JobOutputBin"), Psk(u"DocumentOutputBin"), Psk(u"PageOutputBin")}, .read = &IQzPT2DM::ReadOutputBin},
    {.names = {Psk(u"JobBindAllDocuments"), Psk(u"DocumentBinding")},
     .read = &IQzPT2DM::ReadBinding,
     .ePrecedence = Precedence::FirstReadable},
    {.names = {Psk(u"JobStapleAllDocuments"), Psk(u"DocumentStaple")},
     .read = &IQzPT2DM::ReadStaple,
     .ePrecedence = Precedence::FirstReadable,
     .eTurn = Turn::Late},
    {.names = {Psk(u"JobHolePunch"), Psk(u"DocumentHolePunch")},
     .read = &IQzPT2DM::ReadHolePunch,
     .ePrecedence = Precedence::FirstReadable},
    {.names = {Psk(u"JobDuplexAllDocumentsContiguously"), Psk(u"DocumentDuplex")}, .read = &IQzPT2DM::ReadDuplex},
    {.names = {Psk(u"JobPrimaryCoverBack"), Psk(u"DocumentCoverBack")},
     .read = &IQzPT2DM::ReadFollower},   // what "no front cover" means depends on it
    {.names = {Psk(u"JobPrimaryCoverFront"), Psk(u"DocumentCoverFront")}, .read = &IQzPT2DM::ReadFollower, .eTurn = Turn::Late},
    {.names = {Psk(u"JobNUpAllDocumentsContiguously"), Psk(u"DocumentNUp")},
     .read = &IQzPT2DM::ReadNUp,
     .ePrecedence = Precedence::FirstReadable,
     .eTurn = Turn::Late},
    {.names = {Psk(u"JobCollateAllDocuments"), Psk(u"DocumentCollate")}},
    {.names = {Priv(u"JobPatternScaling"), Priv(u"PagePatternScaling")}},
    // With one.
    {.names = {Psk(u"PageMediaType")}, .read = &IQzPT2DM::ReadPageMediaType},
    {.names = {Psk(u"PageMediaSize")}, .read = &IQzPT2DM::ReadPageMediaSize},
    {.names = {Psk(u"PageResolution")}, .read = &IQzPT2DM::ReadPageResolution},
    {.names = {Psk(u"PageScaling")}, .read = &IQzPT2DM::ReadPageScaling, .eTurn = Turn::Last},
    {.names = {Psk(u"PageTrueTypeFontMode")}, .read = &IQzPT2DM::ReadPageTrueTypeFontMode},
    {.names = {Psk(u"PageOutputColor")}, .read = &IQzPT2DM::ReadPageOutputColor, .eTurn = Turn::Late},
    {.names = {Priv(u"JobColorCorrection")}, .read = &IQzPT2DM::ReadFollower, .eTurn = Turn::Last},
    {.names = {Priv(u"JobTonerlite")}, .read = &IQzPT2DM::ReadTonerlite},
    {.names = {Priv(u"JobStorage")}, .read = &IQzPT2DM::ReadJobStorage},
    {.names = {Priv(u"JobFold")}, .read = &IQzPT2DM::ReadJobFold},
    {.names = {Psk(u"PagePoster")}, .read = &IQzPT2DM::ReadPagePoster, .eTurn = Turn::Late},
    {.names = {Psk(u"PageWatermark")}, .read = &IQzPT2DM::ReadPageWatermark},
};

// These have a round of their own after all Features. A keyword without a reader goes through
// ReadByRow and stands here only for its several names or its turn.
const IQzPT2DM::Keyword IQzPT2DM::PARAMETERS[] = {
    {.names = {Psk(u"PageCopies"), Psk(u"DocumentCopiesAllPages"), Psk(u"JobCopiesAllDocuments")},
     .ePrecedence = Precedence::LastReadableName},
    {.names = {Psk(u"PageMediaSizeMediaSizeWidth")}, .read = &IQzPT2DM::ReadMediaSizeWidthParameter},
    {.names = {Psk(u"PageMediaSizeMediaSizeHeight")}, .read = &IQzPT2DM::ReadMediaSizeHeightParameter},
    {.names = {Psk(u"PageWatermarkOriginWidth")}, .read = &IQzPT2DM::ReadWatermarkOrigin, .eTurn = Turn::Late},
    {.names = {Psk(u"PageWatermarkOriginHeight")}, .read = &IQzPT2DM::ReadWatermarkOrigin, .eTurn = Turn::Late},
    {.names = {Priv(u"JobStorageQPBSelection"), Priv(u"JobStorageMPBSelection")}},
    {.names = {Psk(u"JobPrimaryCoverFrontSource"), Psk(u"DocumentCoverFrontSource")}},
    {.names = {Psk(u"JobPrimaryCoverBackSource"), Psk(u"DocumentCoverBackSource")}},
    {.names = {Priv(u"JobSavePath")}, .eTurn = Turn::Late},
};

// ---- reading elements ------------------------------------------------------------------------------------------------------------------
const IQzPT2DM::Keyword* IQzPT2DM::FindKeyword(ElementKind eKind, const XmlName& name) {
    using Index = std::unordered_map<std::u16string_view, const Keyword*>;   // by the local part of the name
    // Empty places among the three names get no entry. emplace keeps the first keyword for a local
    // part, so no two keywords of one table may share one.
    constexpr auto makeIndex = [](std::span<const Keyword> keywords) {
        Index index;
        for (const Keyword& keyword : keywords)
            for (const XmlName& known : keyword.names.all)
                if (known) index.emplace(known.szLocal, &keyword);
        return index;
    };
    static const Index s_features = makeIndex(FEATURES), s_parameters = makeIndex(PARAMETERS);
    if (!name) return nullptr;
    const Index& index = eKind == ElementKind::Feature ? s_features : s_parameters;
    const auto it = index.find(name.szLocal);
    return it != index.end() && it->second->names.Include(name) ? it->second : nullptr;
}

IQzPT2DM::SettingNames IQzPT2DM::GetNamesOf(ElementKind eKind, const XmlName& name) {
    const Keyword* const pKeyword = FindKeyword(eKind, name);
    // A name without a keyword stands for itself alone; the other two places stay empty.
    return pKeyword ? pKeyword->names : SettingNames{name};
}

// The steps build on each other: PassOverUnchosenNames compares with the restored settings, so it
// must be done before ReadElements changes them. A ticket without elements goes through all steps
// too, and only the result tells that it is empty.
HRESULT IQzPT2DM::ReadTicket() {
    m_Elements = m_Ticket.ListElements();
    m_PassedOver.clear();
    m_bHasSnapshot = RestoreDevmodeSnapshot();   // the base of everything else
    UseSetupOfDocument();
    if (m_bHasSnapshot) PassOverUnchosenNames();
    ReadElements();
    KeepSavingChoice();
    return m_Elements.empty() ? S_FALSE : S_OK;
}

// Who adds a choice to the user's ticket may use another name than the one that stands there since its settings were written. What
// tells nothing but these settings was not chosen, then.
void IQzPT2DM::PassOverUnchosenNames() {
    const auto passOver = [&] {
        bool bAnyOpen = false;
        for (const Keyword& keyword : FEATURES) bAnyOpen |= PassOverUnchosenNamesOf(ElementKind::Feature, keyword);
        for (const Keyword& keyword : PARAMETERS) bAnyOpen |= PassOverUnchosenNamesOf(ElementKind::ParameterInit, keyword);
        return bAnyOpen;
    };
    // The second round reads without the names that the first one passed over, which can make a
    // difference where all names told the same before. What is open even then is left to the
    // keyword's precedence.
    if (passOver()) passOver();   // some choices are possible by others that stand behind them
}

// Compares trial readings: one without all names that the ticket has for the setting, then one for
// each name with the others left out. A name whose reading equals the first one adds nothing. Say
// DocumentDuplex repeats the ticket's settings and JobDuplexAllDocumentsContiguously doesn't: the
// former is passed over, or it would win by its later place in the row.
bool IQzPT2DM::PassOverUnchosenNamesOf(ElementKind eKind, const Keyword& keyword) {
    if (!keyword.names.all[1]) return false;
    std::vector<XmlName> told, unchosen;
    for (const XmlName& name : keyword.names.all)
        if (name && Find(eKind, name) && !IsPassedOver(name)) told.push_back(name);
    if (told.size() < 2) return false;
    const std::vector<BYTE> unchanged = ReadWithout(told, eKind);
    for (const XmlName& name : told) {
        std::vector<XmlName> others = told;
        std::erase_if(others, [&](const XmlName& other) { return IsSameName(other, name); });
        if (ReadWithout(std::move(others), eKind) == unchanged) unchosen.push_back(name);
    }
    if (unchosen.size() == told.size()) return true;
    m_PassedOver.insert(m_PassedOver.end(), unchosen.begin(), unchosen.end());
    return false;
}

// Works on a copy with a reader of its own, so neither m_Settings nor the lists here change. The
// snapshot isn't restored again, as the copy has it already. Correction comes last, so that
// choices which the printer turns into the same settings compare equal.
std::vector<BYTE> IQzPT2DM::ReadWithout(std::vector<XmlName> names, ElementKind eLast) const {
    std::vector<BYTE> settings = CopyDevMode(m_Settings.pDevMode);
    IQzPT2DM reader(m_pPrinterData);
    reader.m_Ticket.AttachDocument(m_Ticket.GetDocument());
    reader.m_Elements = m_Elements;
    reader.m_bHasSnapshot = m_bHasSnapshot;
    reader.m_PassedOver = std::move(names);
    reader.m_PassedOver.insert(reader.m_PassedOver.end(), m_PassedOver.begin(), m_PassedOver.end());
    reader.m_Settings = Settings(m_pPrinterData, reinterpret_cast<DEVMODEW*>(settings.data()));
    reader.UseSetupOfDocument();
    reader.ReadElements(eLast);
    reader.CorrectSettings(reader.m_Settings.pDevMode);
    return settings;
}

void IQzPT2DM::ReadElements(ElementKind eLast) {
    m_Read.clear();
    m_wFormerSource = static_cast<WORD>(setting::PAPER_SOURCE.get(m_Settings));
    if (m_bHasSnapshot) {
        // Taken before the first reader changes anything. m_Former points into m_FormerDevMode,
        // which must stay as it is while readers compare with it.
        m_FormerDevMode = CopyDevMode(m_Settings.pDevMode);
        m_Former = Settings(m_pPrinterData, reinterpret_cast<DEVMODEW*>(m_FormerDevMode.data()));
    }
    // Features come first, so that they can pass over parameters, or take them by
    // ReadParameterOfFeature, before ReadAll gets to them.
    ReadAll(ElementKind::Feature, FindFeatureRow);
    if (eLast == ElementKind::ParameterInit) ReadAll(ElementKind::ParameterInit, FindParameterRow);
}

void IQzPT2DM::ReadAll(ElementKind eKind, RowFinder findRow) {
    struct Known {
        const SchemaElement* pElement;
        const Keyword* pKeyword;
    };
    std::vector<Known> late;
    for (const SchemaElement& element : m_Elements) {
        if (element.eKind != eKind || !element.name || IsPassedOver(element.name)) continue;
        const Keyword* const pKeyword = FindKeyword(eKind, element.name);
        if (!pKeyword) {
            const TicketRow* pRow = findRow(element.name);
            // Only the first element for a row is read, even when that fails. Rows with
            // bReadByItsFeature are left to ReadParameterOfFeature.
            if (pRow && !pRow->bReadByItsFeature && !m_Read[pRow]++) ReadRow(*pRow, element.pElement.Get());
        } else if (pKeyword->eTurn == Turn::Early) {
            ReadKeyword(*pKeyword, findRow, element);
        } else {
            late.push_back({&element, pKeyword});
        }
    }
    // Stable, so that elements of the same turn keep the ticket's order. PageOutputColor is Late
    // and PageScaling Last: colour is read first even if scaling stands before it.
    std::ranges::stable_sort(late, {}, [](const Known& known) { return known.pKeyword->eTurn; });
    for (const auto& [pElement, pKeyword] : late) ReadKeyword(*pKeyword, findRow, *pElement);
}

void IQzPT2DM::ReadKeyword(const Keyword& keyword, RowFinder findRow, const SchemaElement& element) {
    const auto* pName = std::ranges::find_if(keyword.names.all, [&](const XmlName& known) { return element.name == known; });
    // Ranks start at 1, as a keyword that wasn't read yet has 0 in m_Read. PageCopies has 1,
    // DocumentCopiesAllPages 2 and JobCopiesAllDocuments 3: once the second was read, the first is
    // ignored, but the third still replaces it. FirstReadable gives all names 1, so one success
    // closes the keyword.
    const SIZE_T nRank = keyword.ePrecedence == Precedence::FirstReadable ? 1 : pName - keyword.names.all + 1;
    SIZE_T& nReadRank = m_Read[&keyword];
    if (nRank <= nReadRank) return;
    IXMLDOMElement* const pElement = element.pElement.Get();
    const HRESULT hr = keyword.read ? (this->*keyword.read)(pElement) : ReadByRow(keyword, findRow, pElement);
    // By LastName even a name that couldn't be read keeps out the lower ones behind it; the other
    // two wait for a success.
    if (hr == S_OK || keyword.ePrecedence == Precedence::LastName) nReadRank = nRank;
}

IXMLDOMElement* IQzPT2DM::Find(ElementKind eKind, XmlName name) const {
    const auto it = std::ranges::find_if(m_Elements, [&](const SchemaElement& e) { return e.eKind == eKind && e.name == name; });
    return it != m_Elements.end() ? it->pElement.Get() : nullptr;
}

// Names for one setting can share a row: DocumentCollate is read by the row of
// JobCollateAllDocuments if the table has one.
HRESULT IQzPT2DM::ReadByRow(const Keyword& keyword, RowFinder findRow, IXMLDOMElement* pElement) {
    for (const XmlName& name : keyword.names.all)
        if (const TicketRow* pRow = findRow(name)) return ReadRow(*pRow, pElement);
    return S_FALSE;
}

HRESULT IQzPT2DM::ReadRow(const TicketRow& row, IXMLDOMElement* pElement) {
    return row.type ? SetTextOf(row, m_Settings, m_Ticket.GetValueText(pElement)) : ReadOption(row, pElement);
}

HRESULT IQzPT2DM::ReadOption(const TicketRow& feature, IXMLDOMElement* pFeature) {
    const ElementPtr pOption = m_Ticket.FindFirstOption(pFeature);
    return SetOptionOf(feature, m_Settings, m_Ticket.GetNameAttribute(pOption.Get()));
}

HRESULT IQzPT2DM::ReadFollower(IXMLDOMElement* pFeature) {
    const TicketRow& feature = *FindFeatureRow(m_Ticket.GetNameAttribute(pFeature));
    const XmlNameText option = m_Ticket.GetNameAttribute(m_Ticket.FindFirstOption(pFeature).Get());
    XmlName former;
    // The ticket's settings had this option before anything was chosen, so it tells nothing new,
    // and setting it could undo what an earlier reader changed. S_OK still counts it as read.
    if (m_bHasSnapshot && GetOptionOf(feature, m_Former, &former) == S_OK && option == former) return S_OK;
    return SetOptionOf(feature, m_Settings, option);
}

// S_FALSE also when the ticket lacks the parameter, by which ReadBindingFeedingEdge knows that it
// has to stop.
HRESULT IQzPT2DM::ReadParameterOfFeature(XmlName name) {
    IXMLDOMElement* const pParameter = Find(ElementKind::ParameterInit, name);
    return pParameter ? ReadRow(*FindParameterRow(name), pParameter) : S_FALSE;
}

void IQzPT2DM::ReadInnerFeatures(IXMLDOMElement* pFeature, std::initializer_list<XmlName> names) {
    for (const XmlName& name : names)
        if (const ElementPtr pInner = m_Ticket.FindFeature(pFeature, name)) ReadOption(*FindFeatureRow(name), pInner.Get());
}

// ---- values ----------------------------------------------------------------------------------------------------------------------------
DWORD IQzPT2DM::GetAmount(IXMLDOMElement* pElement) const {
    constexpr double MOST = 0x7FFFFFFF;
    const double amount = m_Ticket.GetValueNumber(pElement);
    // NaN fails the comparison and gives 0. The cap comes before the cast, since a double beyond
    // the range of DWORD has no defined conversion: 3000000000 becomes 2147483647, while 2.9
    // becomes 2.
    return amount > 0 ? static_cast<DWORD>(std::min(amount, MOST)) : 0;
}
