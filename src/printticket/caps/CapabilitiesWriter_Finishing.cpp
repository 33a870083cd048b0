#include "api/CApiPrinterData.h"
#include "printticket/caps/CapabilitiesWriter.h"

HRESULT CapabilitiesWriter::WriteFinishingOptions() {
    HRESULT hrFirst = S_OK;
    for (const auto writer : {&CapabilitiesWriter::WriteDuplexModes, &CapabilitiesWriter::WriteStapleOptions,
                              &CapabilitiesWriter::WriteHolePunchOptions, &CapabilitiesWriter::WriteBindingParameters})
        KeepFirstFailure(hrFirst, (this->*writer)());
    return hrFirst;
}

HRESULT CapabilitiesWriter::WriteDuplexModes() {
    const ElementPtr pFeature = m_Capabilities.FindFeature(nullptr, Psk(u"JobDuplexAllDocumentsContiguously"));
    HRESULT hr = S_OK;
    for (const WCHAR* szOption : {u"OneSided", u"TwoSidedShortEdge", u"TwoSidedLongEdge"}) {
        const ElementPtr pOption = pFeature ? m_Capabilities.FindOption(pFeature.Get(), Psk(szOption)) : ElementPtr();
        if (!pOption || FAILED(hr)) continue;
        hr = m_Capabilities.WriteScoredPropertyValue(pOption.Get(), Priv(u"ManualDuplexInstruction"), XSD_STRING, u"Print");
        if (!m_pModel->Flags3.DuplexUnitEmpty || !m_Capabilities.FindScoredProperty(pOption.Get(), Psk(u"DuplexMode"))) continue;
        std::u16string manual;
        if (SUCCEEDED(hr)) hr = m_Capabilities.BuildQName(pOption.Get(), Psk(u"Manual"), &manual);
        if (SUCCEEDED(hr)) hr = m_Capabilities.ReplaceScoredPropertyValue(pOption.Get(), Psk(u"DuplexMode"), XSD_QNAME, manual.c_str());
    }
    return hr;
}

HRESULT CapabilitiesWriter::WriteStapleOptions() {
    const ElementPtr pFeature = m_Capabilities.FindFeature(nullptr, Psk(u"JobStapleAllDocuments"));
    if (!pFeature) return S_OK;
    const std::span<const TicketKeyword> staples = FindFeatureRow(Psk(u"JobStapleAllDocuments"))->words;
    HRESULT hr = CompleteFeature(pFeature.Get(), staples);
    for (const TicketKeyword& staple : staples) {
        const ElementPtr pOption = m_Capabilities.FindOption(pFeature.Get(), staple.name);
        if (staple.parameters.empty()) continue;   // complete in the base document
        for (const auto& [szProperty, lValue] : {std::pair(u"Angle", 0), std::pair(u"SheetCapacity", 20)})
            if (SUCCEEDED(hr) && !m_Capabilities.FindScoredProperty(pOption.Get(), Psk(szProperty)))
                hr = m_Capabilities.WriteScoredPropertyValue(pOption.Get(), Psk(szProperty), lValue);
    }
    constexpr LONG LARGEST_COUNT = 63;   // that the settings hold when the model doesn't tell its own
    const ElementPtr pCount = m_Capabilities.FindParameterDef(Priv(u"JobStapleCount"));
    if (FAILED(hr) || !pCount) return hr;
    return m_Capabilities.WriteProperty(pCount.Get(), Psf(u"MaxValue"),
                                        m_pModel->Max_Staple_Count ? m_pModel->Max_Staple_Count : LARGEST_COUNT);
}

HRESULT CapabilitiesWriter::WriteHolePunchOptions() {
    const ElementPtr pFeature = m_Capabilities.FindFeature(nullptr, Psk(u"JobHolePunch"));
    if (!pFeature || !m_pModel->Flags1.Punch) return S_OK;
    return CompleteFeature(pFeature.Get(), FindFeatureRow(Psk(u"JobHolePunch"))->words);
}

// A page that leaves room for the binding may be made smaller, or lose what lies there.
HRESULT CapabilitiesWriter::WriteBindingParameters() {
    const ElementPtr pFeature = m_Capabilities.FindFeature(nullptr, Psk(u"JobBindAllDocuments"));
    if (!pFeature) return S_OK;
    HRESULT hr = S_OK;
    const auto refer = [&](IXMLDOMElement* pOption) {
        if (SUCCEEDED(hr)) hr = m_Capabilities.WriteScoredPropertyParameterRef(pOption, Priv(u"ScaleToFit"), u"JobScaleToFit");
    };
    if (const ElementPtr pGutter = m_Capabilities.FindOption(pFeature.Get(), Psk(u"BindLeft"))) {
        hr = WriteDisplayName(pGutter.Get(), {6201});
        refer(pGutter.Get());
    }
    if (const ElementPtr pEdges = m_Capabilities.FindFeature(pFeature.Get(), Priv(u"JobBindAllDocumentsFeedingEdge")))
        m_Capabilities.FindElement(pEdges.Get(), [&](IXMLDOMElement* pElement) {
            if (IsElement(pElement, Psf(u"Option")) && !m_Capabilities.HasNameAttribute(pElement, Psk(u"None"))) refer(pElement);
            return FAILED(hr);
        });
    return hr;
}

// Named after the most that the unit can do.
HRESULT CapabilitiesWriter::CompleteJobFold() {
    constexpr WORD STRING_BI_FOLD = 6359, STRING_TRI_FOLD = 6360;
    const ElementPtr pFeature = m_Capabilities.FindFeature(nullptr, Priv(u"JobFold"));
    if (!pFeature) return S_OK;
    HRESULT hr = WriteDisplayName(pFeature.Get(), {m_pModel->Flags7.Fold3 ? STRING_TRI_FOLD : STRING_BI_FOLD});
    for (const auto& [szOption, lParts] : {std::pair(u"BiFold", 2), std::pair(u"TriFold", 3)}) {
        const ElementPtr pOption = m_Capabilities.FindOption(pFeature.Get(), Priv(szOption));
        if (SUCCEEDED(hr) && pOption) hr = m_Capabilities.WriteScoredPropertyValue(pOption.Get(), Priv(u"FoldCount"), lParts);
    }
    return hr;
}
