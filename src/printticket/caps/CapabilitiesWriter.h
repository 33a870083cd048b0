// Writes what a printer model offers into a capabilities document. A Feature that is there is replaced; one that can't be
// written whole is left out.
#pragma once
#include "modeldata/CPrinterCommonData.h"
#include "printticket/caps/OfferedFeature.h"
#include "printticket/caps/OptionMarks.h"

class CapabilitiesWriter {
public:
    CapabilitiesWriter(QzPTXMLHandler& capabilities, CApiPrinterData* pPrinterData);

    HRESULT WriteFeatures();             // S_FALSE: the model or the settings are missing, and nothing was written
    HRESULT WriteCustomPaperOptions();   // the papers that users stored

private:
    struct ResolutionOption;

    // ---- shared steps: CapabilitiesWriter.cpp ----
    bool LoadLists();
    void RemoveMissingFeatures();
    HRESULT WriteFeature(XmlName name, WORD wStringID, ElementPtr* pFeature);   // one Option of it can be chosen
    HRESULT WriteOfferedFeature(const OfferedFeature& offered);
    HRESULT WriteOfferedOption(IXMLDOMElement* pFeature, const OfferedOption& offered);
    HRESULT CreateOption(IXMLDOMElement* pFeature, XmlName name, std::initializer_list<WORD> stringIDs, ElementPtr* pOption,
                         ConstraintLevel eLevel = ConstraintLevel::None);
    HRESULT WriteDisplayName(IXMLDOMElement* pElement, std::initializer_list<WORD> stringIDs);
    HRESULT EndFeature(IXMLDOMElement* pFeature, HRESULT hr);

    // ---- papers, sources, media types and bins: CapabilitiesWriter_Media.cpp ----
    HRESULT WritePageInputBin();
    HRESULT WritePageMediaSize();
    HRESULT WritePageMediaType();
    HRESULT WritePageOutputBin();
    HRESULT WritePageOrientation();
    HRESULT WriteInputBinOption(IXMLDOMElement* pFeature, const MODEL_FLAG_ENTRY& source);
    HRESULT WriteMediaTypeOption(IXMLDOMElement* pFeature, const MD_MEDIATYPE& mediaType);
    HRESULT WriteOutputBinOption(IXMLDOMElement* pFeature, const MODEL_FLAG_ENTRY& bin, DWORD dwMailbox);
    HRESULT WriteMediaSize(IXMLDOMElement* pOption, LONG lWidth, LONG lLength);   // micrometres
    HRESULT WriteCustomMediaSize(IXMLDOMElement* pFeature);
    HRESULT WriteMediaSizeParameters();

    // ---- colours, toner and images: CapabilitiesWriter_Color.cpp ----
    HRESULT WriteColorFeatures();

    // ---- resolutions, fonts and watermarks: CapabilitiesWriter_Resolution.cpp ----
    HRESULT WritePageResolution();
    HRESULT WriteResolutionOption(IXMLDOMElement* pFeature, const ResolutionOption& option);
    HRESULT WritePageTrueTypeFontMode();
    HRESULT WritePageWatermark();

    // ---- scaling, and what tickets repeat: CapabilitiesWriter_Finishing.cpp ----
    HRESULT WritePageScaling();
    HRESULT WriteJobProperties();

    QzPTXMLHandler& m_Capabilities;
    CApiPrinterData* const m_pPrinterData;
    const MD_BASE* const m_pModel;
    const PRINTER_SETUP* const m_pSetup;
    const LANGID m_wLanguage;
    const TicketSettings m_Settings;   // the current ones
    CPrinterCommonData m_CommonData;
    std::span<MODEL_FLAG_ENTRY> m_sources, m_papers, m_bins;
    std::span<MD_MEDIATYPE> m_mediaTypes;
    const MD_PDLRESOLUTION* m_pResolutions = nullptr;   // of the language in use; null: none
};
