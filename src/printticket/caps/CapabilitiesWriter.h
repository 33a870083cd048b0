// Writes what a printer model offers into a capabilities document. A Feature that is there is replaced; one that can't be
// written whole is left out.
#pragma once
#include "modeldata/CPrinterCommonData.h"
#include "printerdata/DocumentPaper.h"
#include "printticket/caps/OptionMarks.h"
#include "printticket/provider/TicketRows.h"

inline void KeepFirstFailure(HRESULT& hrFirst, HRESULT hr) {
    if (SUCCEEDED(hrFirst) && FAILED(hr)) hrFirst = hr;
}

class CapabilitiesWriter {
public:
    CapabilitiesWriter(QzPTXMLHandler& capabilities, CApiPrinterData* pPrinterData);

    // S_FALSE: the model or the settings are missing, and nothing was written.
    HRESULT WriteFeatures(std::span<const TicketRowSet* const> rowSets = GetAllTicketRows());
    HRESULT WriteCustomPaperOptions();   // the papers that users stored
    void WriteStoredLists();             // mailboxes, user boxes, account codes and logins

private:
    struct ResolutionOption;

    // ---- shared steps: CapabilitiesWriter.cpp ----
    bool LoadLists();
    void RemoveMissingFeatures();
    void RemoveAllOf(std::u16string_view name);
    // One Option of it can be chosen. Without a parent it stands at the root.
    HRESULT WriteFeature(XmlName name, WORD wStringID, ElementPtr* pFeature, IXMLDOMElement* pParent = nullptr);
    bool MayBeThere(XmlName feature) const;   // at the root
    HRESULT WriteRows(const TicketRowSet& rows, XmlName parent = {}, IXMLDOMElement* pParent = nullptr);
    std::vector<SchemaElement> ListFeaturesWithoutRow() const;   // that the root has
    HRESULT WriteRow(const TicketRowSet& rows, const TicketRow& row, IXMLDOMElement* pParent = nullptr);
    HRESULT CompleteFeature(IXMLDOMElement* pFeature, std::span<const TicketKeyword> words);
    HRESULT WriteOption(IXMLDOMElement* pFeature, const TicketKeyword& word);
    HRESULT WriteParameters(const TicketRowSet& rows, XmlName feature);
    HRESULT WriteParameter(const TicketRow& row);
    bool IsOffered(const TicketRow& row) const { return row.isOffered && row.isOffered(m_Settings); }
    HRESULT CreateOption(IXMLDOMElement* pFeature, XmlName name, std::initializer_list<WORD> stringIDs, ElementPtr* pOption,
                         ConstraintLevel eLevel = ConstraintLevel::None);
    HRESULT WriteDisplayName(IXMLDOMElement* pElement, std::initializer_list<WORD> stringIDs);
    HRESULT EndFeature(IXMLDOMElement* pFeature, HRESULT hr, IXMLDOMElement* pParent = nullptr);

    // ---- papers, sources, media types and bins: CapabilitiesWriter_Media.cpp ----
    HRESULT WritePageInputBin();
    HRESULT WritePageMediaSize();
    HRESULT WritePageMediaType();
    HRESULT WritePageOutputBin();
    HRESULT WritePageOrientation();
    HRESULT WriteInputBinOption(IXMLDOMElement* pFeature, const MODEL_FLAG_ENTRY& source);
    HRESULT WriteMediaTypeOption(IXMLDOMElement* pFeature, const MD_MEDIATYPE& mediaType);
    HRESULT WriteOutputBinOption(IXMLDOMElement* pFeature, const MODEL_FLAG_ENTRY& bin, DWORD dwMailbox);
    HRESULT WriteMediaSize(IXMLDOMElement* pOption, PaperExtent size);
    HRESULT WriteCustomMediaSize(IXMLDOMElement* pFeature);
    HRESULT WriteMediaSizeParameters();

    // ---- lists that are stored with the printer: CapabilitiesWriter_Lists.cpp ----
    struct ListEntry;
    HRESULT WriteList(IXMLDOMElement* pParent, const WCHAR* szName, WORD wStringID, const std::vector<ListEntry>& entries);
    HRESULT WriteListEntry(IXMLDOMElement* pList, const ListEntry& entry);
    void WriteVirtualMailBoxList(IXMLDOMElement* pStorage);
    void WriteUserBoxList(IXMLDOMElement* pUserBox);
    void WriteAccountIDList(IXMLDOMElement* pAccounting);
    void WriteUserIDList(IXMLDOMElement* pLogin);
    void RuleOut(IXMLDOMElement* pFeature, std::initializer_list<const WCHAR*> options);   // for want of a list

    // ---- resolutions, fonts and watermarks: CapabilitiesWriter_Resolution.cpp ----
    HRESULT WritePageResolution();
    HRESULT WriteResolutionOption(IXMLDOMElement* pFeature, const ResolutionOption& option);
    HRESULT WritePageTrueTypeFontMode();
    HRESULT WritePageWatermark();

    // ---- finishing and extra sheets: CapabilitiesWriter_Finishing.cpp ----
    HRESULT WriteFinishingOptions();
    HRESULT WriteDuplexModes();
    HRESULT WriteStapleOptions();
    HRESULT WriteHolePunchOptions();
    HRESULT WriteBindingParameters();
    HRESULT CompleteJobFold();   // that its row has written

    // ---- scaling, copies, and what tickets repeat: CapabilitiesWriter_Layout.cpp ----
    HRESULT WritePageScaling();
    HRESULT WriteMostCopies();
    HRESULT WriteJobProperties();

    QzPTXMLHandler& m_Capabilities;
    CApiPrinterData* const m_pPrinterData;
    const MD_BASE* const m_pModel;
    const PRINTER_SETUP* const m_pSetup;
    const LANGID m_wLanguage;
    const Settings m_Settings;   // the current ones
    CPrinterCommonData m_CommonData;
    std::optional<std::vector<SchemaElement>> m_former;   // what the document had at its root; nothing: not known
    std::vector<XmlName> m_written;                       // to its root, all of them constants
    std::span<const MODEL_FLAG_ENTRY> m_sources, m_papers, m_bins;
    std::span<const MD_MEDIATYPE> m_mediaTypes;
    const MD_PDLRESOLUTION* m_pResolutions = nullptr;   // of the language in use; null: none
};
