#include "printticket/caps/CapabilitiesWriter.h"
#include "constraint/CDMConstraint.h"
#include "modeldata/ModelLookup.h"
#include "printticket/caps/AcceleratorMark.h"
#include "settings/CPTPCSupport.h"

CapabilitiesWriter::CapabilitiesWriter(QzPTXMLHandler& capabilities, CApiPrinterData* pPrinterData)
    : m_Capabilities(capabilities),
      m_pPrinterData(pPrinterData),
      m_pModel(pPrinterData->GetModelHeader()),
      m_pSetup(pPrinterData->GetPrinterSetup()),
      m_wLanguage(CPTPCSupport::GetUILanguage()),
      m_Settings(pPrinterData, pPrinterData->GetDevModeW()),
      m_CommonData(pPrinterData) {}

HRESULT CapabilitiesWriter::WriteFeatures() {
    using Writer = HRESULT (CapabilitiesWriter::*)();
    constexpr Writer WRITERS[] = {
        &CapabilitiesWriter::WritePageInputBin,         &CapabilitiesWriter::WritePageMediaSize,  &CapabilitiesWriter::WritePageMediaType,
        &CapabilitiesWriter::WritePageOutputBin,        &CapabilitiesWriter::WritePageResolution, &CapabilitiesWriter::WritePageOrientation,
        &CapabilitiesWriter::WritePageTrueTypeFontMode, &CapabilitiesWriter::WriteJobProperties,  &CapabilitiesWriter::WritePageScaling,
        &CapabilitiesWriter::WritePageWatermark,        &CapabilitiesWriter::WriteColorFeatures,  &CapabilitiesWriter::WriteJobFeatures,
        &CapabilitiesWriter::WriteFinishingFeatures,
    };
    if (!m_pModel || !m_pPrinterData->GetMainPrivateData() || !LoadLists()) return S_FALSE;
    HRESULT hrFirst = S_OK;
    for (const Writer writer : WRITERS) KeepFirstFailure(hrFirst, (this->*writer)());
    RemoveMissingFeatures();
    return hrFirst;
}

// ---- the model ------------------------------------------------------------------------------------------------------------
bool CapabilitiesWriter::LoadLists() {
    const auto load = [&](auto getList, auto& entries) {
        std::remove_reference_t<decltype(entries[0])>* pList = nullptr;
        DWORD dwCount = 0;
        const BOOL bLoaded = (m_CommonData.*getList)(&pList, &dwCount);
        entries = {pList, dwCount};
        return bLoaded != FALSE;
    };
    load(&CPrinterCommonData::GetMediaTypeList, m_mediaTypes);   // a model may have none
    if (!load(&CPrinterCommonData::GetMediaSourceList, m_sources) || !load(&CPrinterCommonData::GetPaperSizeList, m_papers) ||
        !load(&CPrinterCommonData::GetOutputBinList, m_bins))
        return false;
    if (m_pSetup) {
        m_CommonData.SetMediaSourceInstallFlag(m_sources.data(), static_cast<DWORD>(m_sources.size()), m_pSetup->dwInstalledOptions);
        m_CommonData.SetOutputBinInstallFlag(m_bins.data(), static_cast<DWORD>(m_bins.size()), m_pSetup->dwInstalledOptions);
    }

    const WORD wPDL = PdlForModelRecords(m_pSetup ? m_pSetup->bPdlID : WORD{PDL_PCLXL});
    const DWORD dwCount = m_pPrinterData->GetModelRecordCount(MD_KIND_PDLRESOLUTION);
    for (DWORD i = 0; i < dwCount; ++i) {
        const auto* pRecord = GetRecord<MD_PDLRESOLUTION>(*m_pPrinterData, i);
        if (!pRecord) return false;
        if (PdlForModelRecords(pRecord->PDLID) == wPDL) m_pResolutions = pRecord;   // the last one counts
    }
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
    if (!m_pModel->Flags6.Feeding_Edge)
        if (const ElementPtr pBinding = m_Capabilities.FindFeature(nullptr, Psk(u"JobBindAllDocuments")))
            remove(pBinding.Get(), m_Capabilities.FindFeature(pBinding.Get(), Priv(u"JobBindAllDocumentsFeedingEdge")));
    if (!constraint.IsStapleAvailable()) {
        remove(nullptr, m_Capabilities.FindFeature(nullptr, Psk(u"JobStapleAllDocuments")));
        remove(nullptr, m_Capabilities.FindParameterDef(Priv(u"JobStapleCount")));
    }
    if (!constraint.IsPunchAvailable()) remove(nullptr, m_Capabilities.FindFeature(nullptr, Psk(u"JobHolePunch")));
}

// A Feature with what belongs to it.
void CapabilitiesWriter::RemoveAllOf(std::u16string_view name) {
    m_Capabilities.FindElement(nullptr, [&](IXMLDOMElement* pElement) {
        if (m_Capabilities.GetNameAttribute(pElement).local.starts_with(name)) m_Capabilities.RemoveChild(nullptr, pElement);
        return false;
    });
}

// ---- shared steps ---------------------------------------------------------------------------------------------------------
HRESULT CapabilitiesWriter::WriteFeature(XmlName name, WORD wStringID, ElementPtr* pFeature, IXMLDOMElement* pParent) {
    HRESULT hr = m_Capabilities.WriteFeature(pParent, name, pFeature->Out());
    if (SUCCEEDED(hr)) hr = m_Capabilities.WriteProperty(pFeature->Get(), Psf(u"SelectionType"), Psk(u"PickOne"));
    return SUCCEEDED(hr) ? WriteDisplayName(pFeature->Get(), {wStringID}) : hr;
}

HRESULT CapabilitiesWriter::WriteOfferedFeature(const OfferedFeature& offered, IXMLDOMElement* pParent) {
    const auto isOffered = [&](const auto& part) { return !part.isOffered || part.isOffered(m_Settings); };
    if (!isOffered(offered)) return S_OK;
    ElementPtr pFeature;
    HRESULT hr = WriteFeature(offered.name, offered.wStringID, &pFeature, pParent);
    for (const OfferedOption& option : offered.options)
        if (SUCCEEDED(hr) && isOffered(option)) hr = WriteOfferedOption(pFeature.Get(), option);
    for (const OfferedFeature& inner : offered.features)
        if (SUCCEEDED(hr)) hr = WriteOfferedFeature(inner, pFeature.Get());
    if (EndFeature(pFeature.Get(), hr, pParent); FAILED(hr)) return hr;
    for (const OfferedParameter& parameter : offered.parameters)
        if (SUCCEEDED(hr) && isOffered(parameter)) hr = m_Capabilities.CreateParameterDef(parameter.definition);
    return hr;
}

HRESULT CapabilitiesWriter::WriteOfferedOption(IXMLDOMElement* pFeature, const OfferedOption& offered) {
    ElementPtr pOption;
    HRESULT hr = CreateOption(pFeature, offered.name, {offered.stringIDs[0], offered.stringIDs[1]}, &pOption);
    for (const auto& [name, szParameter] : offered.parameters)
        if (SUCCEEDED(hr)) hr = m_Capabilities.WriteScoredPropertyParameterRef(pOption.Get(), name, szParameter);
    return hr;
}

HRESULT CapabilitiesWriter::CreateOption(IXMLDOMElement* pFeature, XmlName name, std::initializer_list<WORD> stringIDs, ElementPtr* pOption,
                                         ConstraintLevel eLevel) {
    const XmlName mark = Psk(eLevel == ConstraintLevel::None ? u"None" : u"DeviceSettings");
    HRESULT hr = m_Capabilities.CreateOption(pFeature, name, pOption->Out());
    if (SUCCEEDED(hr)) hr = m_Capabilities.SetQualifiedAttribute(pOption->Get(), u"constrained", mark);
    return SUCCEEDED(hr) ? WriteDisplayName(pOption->Get(), stringIDs) : hr;
}

// Without a text, programs show their own name for what the keyword says.
HRESULT CapabilitiesWriter::WriteDisplayName(IXMLDOMElement* pElement, std::initializer_list<WORD> stringIDs) {
    std::u16string name;
    for (const WORD wStringID : stringIDs) {
        if (!wStringID) continue;
        WCHAR szText[MAX_PATH] = {};
        m_pPrinterData->GetMediaTypeString(wStringID, szText, std::size(szText));
        std::u16string text = szText;
        StripAccelerator(text, m_wLanguage);
        name += text;
    }
    return name.empty() ? S_OK : m_Capabilities.WriteProperty(pElement, Psk(u"DisplayName"), XSD_STRING, name.c_str());
}

HRESULT CapabilitiesWriter::EndFeature(IXMLDOMElement* pFeature, HRESULT hr, IXMLDOMElement* pParent) {
    if (FAILED(hr) && pFeature) m_Capabilities.RemoveChild(pParent, pFeature);
    return hr;
}
