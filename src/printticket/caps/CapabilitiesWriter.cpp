/*
 * Turns the base document into the capabilities of one model. WriteFeatures() loads the model's
 * lists, runs the fixed writers, adds what the row tables describe and finally takes out what the
 * model lacks. Rows nest: WriteRow() writes a Feature, its Options, the Features inside it and
 * then its parameters. A Feature that fails is removed again by EndFeature(), so that a failure
 * costs that Feature and not the whole document.
 */
#include "printticket/caps/CapabilitiesWriter.h"
#include <algorithm>
#include "common/AccessKeys.h"
#include "constraint/CDMConstraint.h"
#include "modeldata/ModelLookup.h"
#include "settings/CPTPCSupport.h"

// Model header and setup may be null here: WriteFeatures() turns back without the first,
// LoadLists() makes do without the second.
CapabilitiesWriter::CapabilitiesWriter(QzPTXMLHandler& capabilities, CApiPrinterData* pPrinterData)
    : m_Capabilities(capabilities),
      m_pPrinterData(pPrinterData),
      m_pModel(pPrinterData->GetModelHeader()),
      m_pSetup(pPrinterData->ViewPrinterSetup()),
      m_wLanguage(CPTPCSupport::GetUILanguage()),
      m_Settings(pPrinterData, pPrinterData->GetDevModeW()),
      m_CommonData(pPrinterData) {}

HRESULT CapabilitiesWriter::WriteFeatures(std::span<const TicketRowSet* const> rowSets) {
    using Writer = HRESULT (CapabilitiesWriter::*)();
    constexpr Writer WRITERS[] = {
        &CapabilitiesWriter::WritePageInputBin,         &CapabilitiesWriter::WritePageMediaSize,
        &CapabilitiesWriter::WritePageMediaType,        &CapabilitiesWriter::WritePageOutputBin,
        &CapabilitiesWriter::WritePageResolution,       &CapabilitiesWriter::WritePageOrientation,
        &CapabilitiesWriter::WritePageTrueTypeFontMode, &CapabilitiesWriter::WriteJobProperties,
        &CapabilitiesWriter::WritePageScaling,          &CapabilitiesWriter::WritePageWatermark,
        &CapabilitiesWriter::WriteFinishingOptions,     &CapabilitiesWriter::WriteMostCopies,
    };
    // S_FALSE means that nothing was written, because the model's data is incomplete.
    if (!m_pModel || !m_pPrinterData->GetMainPrivateData() || !LoadLists()) return S_FALSE;
    HRESULT hrFirst = S_OK;
    // Has to come before the writers: MayBeThere() tells by this list and m_written whether a
    // Feature must be looked up.
    m_former = m_Capabilities.ListElements();
    for (const Writer writer : WRITERS) KeepFirstFailure(hrFirst, (this->*writer)());
    // Listed only after the writers have run, so that their Features also get the nested rows and
    // parameters that name them as parent. Features with an offered row are left out, as
    // WriteRow() does the same for those.
    const std::vector<SchemaElement> others = ListFeaturesWithoutRow();
    for (const TicketRowSet* pRows : rowSets) {
        for (const SchemaElement& feature : others) {
            KeepFirstFailure(hrFirst, WriteRows(*pRows, feature.name, feature.pElement.Get()));
            KeepFirstFailure(hrFirst, WriteParameters(*pRows, feature.name));
        }
        KeepFirstFailure(hrFirst, WriteRows(*pRows));
    }
    KeepFirstFailure(hrFirst, CompleteJobFold());
    // Comes last, to see the document as writers and rows leave it.
    RemoveMissingFeatures();
    return hrFirst;
}

// ---- the model ------------------------------------------------------------------------------------------------------------
bool CapabilitiesWriter::LoadLists() {
    m_mediaTypes = m_CommonData.GetMediaTypeList();   // a model may have none
    m_papers = m_CommonData.GetPaperSizeList();
    // Without a setup there are no installed options to go by, and the plain lists of the model
    // serve instead.
    m_sources = m_pSetup ? m_CommonData.MarkInstalledSources(m_pSetup->dwInstalledOptions) : m_CommonData.GetMediaSourceList();
    m_bins = m_pSetup ? m_CommonData.MarkInstalledBins(m_pSetup->dwInstalledOptions) : m_CommonData.GetOutputBinList();
    if (m_sources.empty() || m_papers.empty() || m_bins.empty()) return false;

    const WORD wPDL = PdlForModelRecords(m_pSetup ? m_pSetup->bPdlID : WORD{PDL_PCLXL});
    const DWORD dwCount = m_pPrinterData->GetModelRecordCount(MD_KIND_PDLRESOLUTION);
    for (DWORD i = 0; i < dwCount; ++i) {
        const auto* pRecord = GetRecord<MD_PDLRESOLUTION>(*m_pPrinterData, i);
        if (!pRecord) return false;
        if (PdlForModelRecords(pRecord->PDLID) == wPDL) m_pResolutions = pRecord;   // the last one counts
    }
    // True says that the model has resolution records, not that one fits wPDL. When none does,
    // m_pResolutions stays as it was.
    return dwCount != 0;
}

// The base document has everything that some model can do.
void CapabilitiesWriter::RemoveMissingFeatures() {
    const auto remove = [&](IXMLDOMElement* pParent, const ElementPtr& pElement) {
        if (pElement) m_Capabilities.RemoveChild(pParent, pElement.Get());
    };
    CDMConstraint constraint(m_pPrinterData);
    if (m_pModel->Flags6.HidePoster || !m_Settings.pFormat) RemoveAllOf(u"PagePoster");
    if (!m_Settings.pWatermark) RemoveAllOf(u"PageWatermark");
    // This Feature stands inside the binding Feature, so it is looked up and removed there and not
    // at the root.
    if (!m_pModel->Flags6.Feeding_Edge)
        if (const ElementPtr pBinding = m_Capabilities.FindFeature(nullptr, Psk(u"JobBindAllDocuments")))
            remove(pBinding.Get(), m_Capabilities.FindFeature(pBinding.Get(), Priv(u"JobBindAllDocumentsFeedingEdge")));
    if (!constraint.IsStapleAvailable()) {
        remove(nullptr, m_Capabilities.FindFeature(nullptr, Psk(u"JobStapleAllDocuments")));
        // The parameter's definition stands apart from the Feature, so removing the Feature
        // doesn't take it along.
        remove(nullptr, m_Capabilities.FindParameterDef(Priv(u"JobStapleCount")));
    }
    if (!constraint.IsPunchAvailable()) remove(nullptr, m_Capabilities.FindFeature(nullptr, Psk(u"JobHolePunch")));
}

// A Feature with what belongs to it.
void CapabilitiesWriter::RemoveAllOf(std::u16string_view name) {
    // The search serves as a walk: by answering false it never settles on an element and goes on
    // to the next. Only the start of the local name is compared, whatever the namespace, so
    // "PageWatermark" also takes a name such as "PageWatermarkText".
    m_Capabilities.FindElement(nullptr, [&](IXMLDOMElement* pElement) {
        if (m_Capabilities.GetNameAttribute(pElement).local.starts_with(name)) m_Capabilities.RemoveChild(nullptr, pElement);
        return false;
    });
}

// ---- shared steps ---------------------------------------------------------------------------------------------------------
HRESULT CapabilitiesWriter::WriteFeature(XmlName name, WORD wStringID, ElementPtr* pFeature, IXMLDOMElement* pParent) {
    // Creating without a look is right only when the name can't be there, or the root would get it
    // twice. Below a parent the look is always taken.
    HRESULT hr = pParent || MayBeThere(name) ? m_Capabilities.WriteFeature(pParent, name, pFeature->Out())
                                             : m_Capabilities.CreateFeature(nullptr, name, pFeature->Out());
    if (!pParent) m_written.push_back(name);
    if (SUCCEEDED(hr)) hr = m_Capabilities.WriteProperty(pFeature->Get(), Psf(u"SelectionType"), Psk(u"PickOne"));
    // From here on a failure leaves *pFeature set, and the caller needs it to let EndFeature()
    // remove the unfinished element.
    return SUCCEEDED(hr) ? WriteDisplayName(pFeature->Get(), {wStringID}) : hr;
}

// The root has many Features: looking through them for each new one would take longer than writing it.
bool CapabilitiesWriter::MayBeThere(XmlName feature) const {
    const auto isMeant = [&](const XmlName& name) { return IsSameName(name, feature); };
    // If the names couldn't be listed, the answer is yes: the slower lookup, but no duplicates.
    return !m_former || std::ranges::any_of(m_written, isMeant) || std::ranges::any_of(*m_former, isMeant, &SchemaElement::name);
}

// What belongs to them may have rows all the same.
std::vector<SchemaElement> CapabilitiesWriter::ListFeaturesWithoutRow() const {
    std::vector<SchemaElement> elements = m_Capabilities.ListElements();
    std::erase_if(elements, [&](const SchemaElement& element) {
        const TicketRow* const pRow = FindFeatureRow(element.name);
        return element.eKind != ElementKind::Feature || (pRow && IsOffered(*pRow));
    });
    return elements;
}

// Those of the root, or those that stand in another Feature.
HRESULT CapabilitiesWriter::WriteRows(const TicketRowSet& rows, XmlName parent, IXMLDOMElement* pParent) {
    HRESULT hrFirst = S_OK;
    // WriteRow() comes back here with its own name as parent, and this ends when no row names that
    // parent. A row must therefore never be its own parent, directly or in a circle. One failing
    // row doesn't keep its siblings from being written.
    for (const TicketRow& row : rows.features)
        if (IsSameName(row.feature, parent) && IsOffered(row)) KeepFirstFailure(hrFirst, WriteRow(rows, row, pParent));
    return hrFirst;
}

HRESULT CapabilitiesWriter::WriteRow(const TicketRowSet& rows, const TicketRow& row, IXMLDOMElement* pParent) {
    ElementPtr pFeature;
    HRESULT hr = WriteFeature(row.name, row.wStringID, &pFeature, pParent);
    if (SUCCEEDED(hr)) hr = CompleteFeature(pFeature.Get(), row.words);
    // A failure among the nested Features comes back as hr, so EndFeature() then removes the outer
    // Feature with all that it holds.
    if (SUCCEEDED(hr)) hr = WriteRows(rows, row.name, pFeature.Get());
    EndFeature(pFeature.Get(), hr, pParent);
    // Parameters are written only once the Feature stands, so a removed Feature gets no
    // definitions from here.
    return SUCCEEDED(hr) ? WriteParameters(rows, row.name) : hr;
}

// Adds the Options that aren't there.
HRESULT CapabilitiesWriter::CompleteFeature(IXMLDOMElement* pFeature, std::span<const TicketKeyword> words) {
    HRESULT hr = S_OK;
    for (const TicketKeyword& word : words) {
        // A word without a test of its own is offered on every model; one marked bOnlyRead is
        // never written. Options already in the document stay as they are.
        const bool bOffered = !word.bOnlyRead && (!word.isOffered || word.isOffered(m_Settings));
        if (SUCCEEDED(hr) && bOffered && !m_Capabilities.FindOption(pFeature, word.name)) hr = WriteOption(pFeature, word);
    }
    return hr;
}

HRESULT CapabilitiesWriter::WriteOption(IXMLDOMElement* pFeature, const TicketKeyword& word) {
    ElementPtr pOption;
    HRESULT hr = CreateOption(pFeature, word.name, {word.stringIDs[0], word.stringIDs[1]}, &pOption);
    for (const auto& [name, szParameter] : word.parameters) {
        const TicketRow* pParameter = FindParameterRow({name.szUri, szParameter});
        // A reference is left out when the parameter's own test turns it down, because
        // WriteParameters() then writes no definition for it to point at. A parameter without any
        // row keeps its reference.
        const bool bMissing = pParameter && pParameter->isOffered && !IsOffered(*pParameter);   // on this model
        if (SUCCEEDED(hr) && !bMissing) hr = m_Capabilities.WriteScoredPropertyParameterRef(pOption.Get(), name, szParameter);
    }
    return hr;
}

HRESULT CapabilitiesWriter::WriteParameters(const TicketRowSet& rows, XmlName feature) {
    HRESULT hr = S_OK;
    // Unlike WriteRows(), this stops at the first failure, and definitions written before it stay.
    for (const TicketRow& row : rows.parameters)
        if (SUCCEEDED(hr) && IsSameName(row.feature, feature) && IsOffered(row)) hr = WriteParameter(row);
    return hr;
}

HRESULT CapabilitiesWriter::WriteParameter(const TicketRow& row) {
    const ParameterRange& range = row.range;
    // Twelve characters just hold the longest 32-bit number: "-2147483648" has 11, and the closing
    // null makes 12. A buffer is filled only if its function exists, and below it is used under
    // the same condition; otherwise the row's fixed text counts.
    WCHAR szDefault[12], szMax[12];
    if (range.getDefault) FormatW(szDefault, std::size(szDefault), u"%d", range.getDefault(m_Settings));
    if (range.getMax) FormatW(szMax, std::size(szMax), u"%d", range.getMax(m_Settings));
    return m_Capabilities.CreateParameterDef({.name = row.name,
                                              .type = row.type,
                                              .szDefault = range.getDefault ? szDefault : range.szDefault,
                                              .szMax = range.getMax ? szMax : range.szMax,
                                              .szMin = range.szMin,
                                              .szMultiple = range.szMultiple,
                                              .szUnitType = range.szUnit});
}

HRESULT CapabilitiesWriter::CreateOption(IXMLDOMElement* pFeature, XmlName name, std::initializer_list<WORD> stringIDs, ElementPtr* pOption,
                                         ConstraintLevel eLevel) {
    // Each Option gets the mark, also when nothing constrains it: "None" then, and
    // "DeviceSettings" for any other level.
    const XmlName mark = Psk(eLevel == ConstraintLevel::None ? u"None" : u"DeviceSettings");
    HRESULT hr = m_Capabilities.CreateOption(pFeature, name, pOption->Out());
    if (SUCCEEDED(hr)) hr = m_Capabilities.SetQualifiedAttribute(pOption->Get(), u"constrained", mark);
    return SUCCEEDED(hr) ? WriteDisplayName(pOption->Get(), stringIDs) : hr;
}

// Without a text, programs show their own name for what the keyword says.
HRESULT CapabilitiesWriter::WriteDisplayName(IXMLDOMElement* pElement, std::initializer_list<WORD> stringIDs) {
    std::u16string name;
    for (const WORD wStringID : stringIDs) {
        // Zero stands for no text, so an Option with a single ID can pass a pair. Two texts are
        // joined without a space between them.
        if (!wStringID) continue;
        WCHAR szText[MAX_PATH] = {};
        m_pPrinterData->GetMediaTypeString(wStringID, szText, std::size(szText));
        name += RemoveAccessKeyMarker(szText, m_pPrinterData->GetUILanguage());
    }
    // No text at all is a success, and no property is written.
    return name.empty() ? S_OK : m_Capabilities.WriteProperty(pElement, Psk(u"DisplayName"), XSD_STRING, name.c_str());
}

HRESULT CapabilitiesWriter::EndFeature(IXMLDOMElement* pFeature, HRESULT hr, IXMLDOMElement* pParent) {
    // A null pParent means the root. hr goes back unchanged, so that a caller can end with this
    // call and still report the failure.
    if (FAILED(hr) && pFeature) m_Capabilities.RemoveChild(pParent, pFeature);
    return hr;
}
