#include <algorithm>
#include "constraint/CDMConstraint.h"
#include "modeldata/ModelLookup.h"
#include "printticket/caps/CapabilitiesWriter.h"

namespace {

// ---- staples, holes and separation -------------------------------------------------------------------------------------------
constexpr OptionParameter STAPLE_PARAMETERS[] = {{Priv(u"Count"), u"JobStapleCount"}};
constexpr OfferedOption STAPLES[] = {
    {.name = Psk(u"StapleBottomLeft"), .stringIDs = {442}, .parameters = STAPLE_PARAMETERS},
    {.name = Psk(u"StapleBottomRight"), .stringIDs = {443}, .parameters = STAPLE_PARAMETERS},
    {.name = Priv(u"StapleDual"), .stringIDs = {6308}, .parameters = STAPLE_PARAMETERS},
    {.name = Psk(u"StapleDualTop"), .stringIDs = {6311}, .parameters = STAPLE_PARAMETERS},
    {.name = Psk(u"StapleDualBottom"), .stringIDs = {6308}, .parameters = STAPLE_PARAMETERS},
};
constexpr OfferedOption PUNCH_EDGES[] = {{Psk(u"None")}, {Psk(u"RightEdge")}, {Psk(u"TopEdge")}, {Psk(u"BottomEdge")}, {Priv(u"On")}};

template<WORD... PUNCH_UNITS>
bool HasPunchUnit(const Settings& settings) {
    CPrinterCommonData commonData(settings.pPrinterData);
    MODEL_FLAG_ENTRY* pBins = nullptr;
    MD_FINISHING* pFinishers = nullptr;
    DWORD nBins = 0, nFinishers = 0;
    commonData.GetOutputBinList(&pBins, &nBins);
    commonData.GetFinishingList(&pFinishers, &nFinishers);
    return std::any_of(pBins, pBins + nBins, [=](const MODEL_FLAG_ENTRY& bin) {
        const WORD wFinisher = AsRecord<MD_OUTPUTBIN>(bin.pRecord)->Finisher;
        return wFinisher < nFinishers && IsOneOf(pFinishers[wFinisher].Punch, PUNCH_UNITS...);
    });
}
constexpr OfferedOption HOLE_COUNTS[] = {
    {.name = Priv(u"TwoHole"), .isOffered = HasPunchUnit<PUNCHUNIT_TWO, PUNCHUNIT_TWO_THREE, PUNCHUNIT_TWO_FOUR>},
    {.name = Priv(u"ThreeHole"), .isOffered = HasPunchUnit<PUNCHUNIT_TWO_THREE>},
    {.name = Priv(u"FourHole"), .isOffered = HasPunchUnit<PUNCHUNIT_TWO_FOUR, PUNCHUNIT_FOUR>},
};
constexpr OfferedFeature HOLE_COUNT = {
    .name = Priv(u"HoleCount"),
    .wStringID = 0,
    .options = HOLE_COUNTS,
    .isOffered = HasPunchUnit<PUNCHUNIT_TWO, PUNCHUNIT_TWO_THREE, PUNCHUNIT_TWO_FOUR, PUNCHUNIT_FOUR>,
};

bool HasOffsetBin(const Settings& settings) { return CDMConstraint(settings.pPrinterData).HasOffsetBin(); }
bool HasRotateBin(const Settings& settings) { return CDMConstraint(settings.pPrinterData).HasRotateBin(); }
constexpr OfferedOption SEPARATIONS[] = {
    {.name = Psk(u"Off"), .stringIDs = {562}},
    {.name = Priv(u"Offset"), .stringIDs = {6332}, .isOffered = HasOffsetBin},
    {.name = Priv(u"Rotate"), .stringIDs = {6333}, .isOffered = HasRotateBin},
};
constexpr OfferedFeature SEPARATION = {
    .name = Priv(u"JobSeparation"),
    .wStringID = 0,
    .options = SEPARATIONS,
    .isOffered = [](const Settings& settings) { return HasOffsetBin(settings) || HasRotateBin(settings); },
};

// ---- folds; tickets have no words for those in the shape of a Z -------------------------------------------------------------
bool HasBiFold(const Settings& settings) { return settings.pModel->Flags7.Fold2; }
bool HasTriFold(const Settings& settings) { return settings.pModel->Flags7.Fold3; }
constexpr OptionParameter FOLD_PARAMETERS[] = {{Priv(u"FoldSheetCount"), u"JobFoldSheetCount"}};
constexpr OfferedOption FOLDS[] = {
    {.name = Psk(u"Off"), .stringIDs = {6131}},
    {.name = Priv(u"BiFold"), .stringIDs = {6359}, .isOffered = HasBiFold, .parameters = FOLD_PARAMETERS},
    {.name = Priv(u"TriFold"), .stringIDs = {6360}, .isOffered = HasTriFold, .parameters = FOLD_PARAMETERS},
};
constexpr OfferedOption FOLD_FACES[] = {{Psk(u"Off"), {1891}}, {Priv(u"FaceOutside"), {6364}}, {Priv(u"FaceInside"), {6363}}};
constexpr OfferedOption FOLD_ORDERS[] = {{Psk(u"Off"), {1891}}, {Priv(u"RightUp"), {6366}}, {Priv(u"LeftUp"), {6367}}};
constexpr OfferedFeature FOLD_DETAILS[] = {
    {.name = Priv(u"JobFoldFace"), .wStringID = 8589, .options = FOLD_FACES},
    {.name = Priv(u"JobFoldOrder"), .wStringID = 6365, .options = FOLD_ORDERS},
};
constexpr OfferedParameter FOLDED_SHEETS[] = {{{.name = Priv(u"JobFoldSheetCount"),
                                                .type = XSD_INTEGER,
                                                .szDefault = u"0",
                                                .szMax = u"50",
                                                .szMin = u"-1",
                                                .szUnitType = u"number"}}};

// ---- extra sheets ------------------------------------------------------------------------------------------------------------
constexpr OptionParameter PAGE_INSERT_PARAMETERS[] = {{Priv(u"SpecificPages"), u"JobPageInsertPageDescription"},
                                                      {Priv(u"PageInsertMedia"), u"JobPageInsertMedia"}};
constexpr OfferedOption PAGE_INSERTS[] = {
    {.name = Priv(u"NoPageInsert"), .stringIDs = {562}},
    {.name = Priv(u"BlankPageInsert"), .stringIDs = {505}, .parameters = PAGE_INSERT_PARAMETERS},
    {.name = Priv(u"PrintFront"), .stringIDs = {518}, .parameters = PAGE_INSERT_PARAMETERS},
    {.name = Priv(u"PrintBack"), .stringIDs = {517}, .parameters = PAGE_INSERT_PARAMETERS},
    {.name = Priv(u"PrintBoth"), .stringIDs = {502}, .parameters = PAGE_INSERT_PARAMETERS},
};
// The texts are as long as the lists of the settings can get.
constexpr OfferedParameter PAGE_INSERT_DEFINITIONS[] = {{DefineText(u"JobPageInsertPageDescription", u"0", u"1", u"299")},
                                                        {DefineText(u"JobPageInsertMedia", u"Plain", u"1", u"40")}};

constexpr OptionParameter CHAPTER_PARAMETERS[] = {{Priv(u"SpecificPages"), u"JobChapterPageInsertPageDescription"}};
constexpr OfferedOption CHAPTERS[] = {
    {.name = Priv(u"NoChapterPageInsert"), .stringIDs = {562}},
    {.name = Priv(u"PrintFront"), .stringIDs = {561}, .parameters = CHAPTER_PARAMETERS},
};
constexpr OfferedParameter CHAPTER_DEFINITIONS[] = {{DefineText(u"JobChapterPageInsertPageDescription", u"0", u"1", u"399")}};

constexpr OptionParameter INTERLEAVING_PARAMETERS[] = {{Priv(u"TransparencyInterleavingMedia"), u"JobTransparencyInterleavingMedia"}};
constexpr OfferedOption INTERLEAVINGS[] = {
    {.name = Priv(u"NoInterleaving"), .stringIDs = {562}},
    {.name = Priv(u"BlankInterleaving"), .stringIDs = {509}, .parameters = INTERLEAVING_PARAMETERS},
    {.name = Priv(u"PrintBacking"), .stringIDs = {510}, .parameters = INTERLEAVING_PARAMETERS},
};
constexpr OfferedParameter INTERLEAVING_DEFINITIONS[] = {{DefineText(u"JobTransparencyInterleavingMedia", u"Plain", u"1", u"40")}};

constexpr OfferedFeature EXTRA_SHEETS[] = {
    {.name = Priv(u"JobPageInsert"), .wStringID = 505, .options = PAGE_INSERTS, .parameters = PAGE_INSERT_DEFINITIONS},
    {.name = Priv(u"JobChapterPageInsert"), .wStringID = 61334, .options = CHAPTERS, .parameters = CHAPTER_DEFINITIONS},
    {.name = Priv(u"JobTransparencyInterleaving"),
     .wStringID = 509,
     .options = INTERLEAVINGS,
     .isOffered = [](const Settings& settings) { return settings.pModel->Flags1.MediaTypesPresent != 0; },
     .parameters = INTERLEAVING_DEFINITIONS},
};

}   // namespace

HRESULT CapabilitiesWriter::WriteFinishingFeatures() {
    HRESULT hrFirst = S_OK;
    for (const auto writer :
         {&CapabilitiesWriter::WriteDuplexModes, &CapabilitiesWriter::WriteStapleOptions, &CapabilitiesWriter::WriteHolePunchOptions,
          &CapabilitiesWriter::WriteBindingParameters, &CapabilitiesWriter::WriteJobSeparation, &CapabilitiesWriter::WriteJobFold,
          &CapabilitiesWriter::WriteExtraSheets}) {
        KeepFirstFailure(hrFirst, (this->*writer)());
    }
    return hrFirst;
}

// Adds what the base document doesn't have.
HRESULT CapabilitiesWriter::CompleteFeature(IXMLDOMElement* pFeature, std::span<const OfferedOption> options) {
    HRESULT hr = S_OK;
    for (const OfferedOption& option : options)
        if (SUCCEEDED(hr) && !m_Capabilities.FindOption(pFeature, option.name)) hr = WriteOfferedOption(pFeature, option);
    return hr;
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
    HRESULT hr = CompleteFeature(pFeature.Get(), STAPLES);
    for (const OfferedOption& staple : STAPLES) {
        const ElementPtr pOption = m_Capabilities.FindOption(pFeature.Get(), staple.name);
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
    const HRESULT hr = CompleteFeature(pFeature.Get(), PUNCH_EDGES);
    if (FAILED(hr) || m_Capabilities.FindFeature(pFeature.Get(), HOLE_COUNT.name)) return hr;
    return WriteOfferedFeature(HOLE_COUNT, pFeature.Get());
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
    return SUCCEEDED(hr) ? m_Capabilities.CreateParameterDef(DefineText(u"JobScaleToFit", u"True", u"4", u"5")) : hr;
}

HRESULT CapabilitiesWriter::WriteJobSeparation() { return WriteOfferedFeature(SEPARATION); }

HRESULT CapabilitiesWriter::WriteJobFold() {
    const WORD wStringID = HasTriFold(m_Settings) ? 6360 : 6359;
    const auto isOffered = [](const Settings& settings) { return HasBiFold(settings) || HasTriFold(settings); };
    const OfferedFeature fold = {Priv(u"JobFold"), wStringID, FOLDS, isOffered, FOLDED_SHEETS, FOLD_DETAILS};
    HRESULT hr = WriteOfferedFeature(fold);
    const ElementPtr pFeature = m_Capabilities.FindFeature(nullptr, fold.name);
    for (const auto& [szOption, lParts] : {std::pair(u"BiFold", 2), std::pair(u"TriFold", 3)}) {
        const ElementPtr pOption = pFeature ? m_Capabilities.FindOption(pFeature.Get(), Priv(szOption)) : ElementPtr();
        if (SUCCEEDED(hr) && pOption) hr = m_Capabilities.WriteScoredPropertyValue(pOption.Get(), Priv(u"FoldCount"), lParts);
    }
    return hr;
}

HRESULT CapabilitiesWriter::WriteExtraSheets() {
    HRESULT hr = S_OK;
    for (const OfferedFeature& feature : EXTRA_SHEETS)
        if (SUCCEEDED(hr)) hr = WriteOfferedFeature(feature);
    return hr;
}
