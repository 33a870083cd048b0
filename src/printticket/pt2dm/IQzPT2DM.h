// Turns print tickets into device modes. What a ticket doesn't tell stays as it was; what the printer can't do is corrected.
#pragma once
#include <algorithm>
#include <map>
#include "common/Secrets.h"
#include "constraint/CDMConstraint.h"
#include "printerdata/PdlSetting.h"
#include "printticket/provider/Keywords.h"
#include "printticket/provider/QzPTXMLHandler.h"
#include "printticket/provider/TicketPaper.h"
#include "printticket/provider/WatermarkPlace.h"

class IQzPT2DM {
public:
    explicit IQzPT2DM(CApiPrinterData* pPrinterData);

    // Writes the device mode at *ppOut, which may be pIn itself; for null it makes one that the caller frees with GlobalFree.
    // S_FALSE: the ticket tells nothing.
    HRESULT ConvertPrintTicketToDevMode(IXMLDOMDocument2* pTicket, ULONG cbIn, DEVMODEW* pIn, ULONG* pcbOut, DEVMODEW** ppOut);

    void CorrectSettings(DEVMODEW* pDevMode);   // of this driver: what the printer can't do, as behind every ticket

    // All that tickets may call the setting which one name stands for, that one among them.
    struct SettingNames {
        XmlName all[3];

        bool Include(const XmlName& name) const {
            return name && std::ranges::any_of(all, [&](const XmlName& known) { return IsSameName(known, name); });
        }
    };
    static SettingNames GetNamesOf(ElementKind eKind, const XmlName& name);

private:
    // ---- which elements are read: IQzPT2DM_Keywords.cpp ----
    // S_OK: read; S_FALSE: the element is incomplete or tells nothing that this driver knows.
    using Reader = HRESULT (IQzPT2DM::*)(IXMLDOMElement* pElement);
    enum class Precedence {
        LastName,           // of several names for one setting the later ones in their row count more, wherever they stand
        LastReadableName,   // the same among those that could be read
        FirstReadable,      // the first one in the ticket that could be read
    };
    enum class Turn { Early, Late, Last };   // behind the elements that it depends on, wherever it stands
    struct Keyword {
        SettingNames names;
        Reader read = nullptr;   // null: as its row in the shared table tells
        Precedence ePrecedence = Precedence::LastName;
        Turn eTurn = Turn::Early;
    };
    static const Keyword FEATURES[], PARAMETERS[];

    static const Keyword* FindKeyword(ElementKind eKind, const XmlName& name);

    HRESULT ReadTicket();   // S_FALSE: it is empty
    void PassOverUnchosenNames();
    bool PassOverUnchosenNamesOf(ElementKind eKind, const Keyword& keyword);              // true: still open, as each tells the same
    std::vector<BYTE> ReadWithout(std::vector<XmlName> names, ElementKind eLast) const;   // the settings that the ticket gives then
    void ReadElements(ElementKind eLast = ElementKind::ParameterInit);                    // Features alone, or parameters behind them
    using RowFinder = const TicketRow* (*)(XmlName name);
    void ReadAll(ElementKind eKind, RowFinder findRow);
    void ReadKeyword(const Keyword& keyword, RowFinder findRow, const SchemaElement& element);
    HRESULT ReadByRow(const Keyword& keyword, RowFinder findRow, IXMLDOMElement* pElement);
    IXMLDOMElement* Find(ElementKind eKind, XmlName name) const;   // the first one at the root, or null
    HRESULT ReadRow(const TicketRow& row, IXMLDOMElement* pElement);
    HRESULT ReadOption(const TicketRow& feature, IXMLDOMElement* pFeature);
    HRESULT ReadFollower(IXMLDOMElement* pFeature);   // not what only came with another choice, as the ticket's settings tell
    HRESULT ReadParameterOfFeature(XmlName name);     // one that its row leaves to a Feature
    void ReadInnerFeatures(IXMLDOMElement* pFeature, std::initializer_list<XmlName> names);
    // Nobody chose them, or the chosen Option has no use for these parameters or has taken them already.
    void PassOver(std::initializer_list<XmlName> names) { m_PassedOver.insert(m_PassedOver.end(), names); }
    bool IsPassedOver(const XmlName& name) const {
        return std::ranges::any_of(m_PassedOver, [&](const XmlName& passed) { return IsSameName(passed, name); });
    }

    // ---- whole device modes: IQzPT2DM.cpp ----
    bool RestoreDevmodeSnapshot();
    void CompletePaperDimensions();
    void UseSetupOfDocument();   // with its printer language and its choice; the ticket may change it
    void KeepSavingChoice();     // in the device mode, when the ticket tells another one

    // ---- media: IQzPT2DM_Media.cpp ----
    HRESULT ReadPageMediaSize(IXMLDOMElement* pFeature);
    HRESULT ReadMediaSizeWidthParameter(IXMLDOMElement* pParameter);
    HRESULT ReadMediaSizeHeightParameter(IXMLDOMElement* pParameter);
    HRESULT ReadPageMediaType(IXMLDOMElement* pFeature);
    HRESULT ReadInputBin(IXMLDOMElement* pFeature);
    std::optional<LONG> GetPaperID(const XmlNameText& option, PaperExtent size);   // none: the user's own paper stays
    std::optional<LONG> FindPaper(PaperExtent size);                               // of the model
    bool TakesFreeSize(PaperExtent size);
    void SetFreeSize(PaperExtent size);
    void UseStoredPaper(WORD wIndex);
    LONG GetCustomLength(IXMLDOMElement* pOption, XmlName property);   // in micrometres; 0 when it isn't told
    LONG GetLength(IXMLDOMElement* pElement) const;
    bool HasCustomPaper();
    WORD GetAvailablePaperIndex(LONG lPaperID);
    void SetMediaType(DWORD dwMediaTypeID);
    void SetPaperSource(SHORT nSourceID);
    bool HasBothMediaTypeAndSource() const;

    // ---- layout and output: IQzPT2DM_Layout.cpp ----
    HRESULT ReadDuplex(IXMLDOMElement* pFeature);
    HRESULT ReadPageResolution(IXMLDOMElement* pFeature);
    HRESULT ReadPageScaling(IXMLDOMElement* pFeature);
    void SetScale(SHORT nScale, WORD wZoom);
    std::optional<WORD> GetCustomZoom();
    HRESULT ReadPageTrueTypeFontMode(IXMLDOMElement* pFeature);
    HRESULT ReadOutputBin(IXMLDOMElement* pFeature);
    HRESULT ReadNUp(IXMLDOMElement* pFeature);
    HRESULT ReadPagePoster(IXMLDOMElement* pFeature);
    bool IsFineResolution(const XmlNameText& option);
    template<class Test>
    HRESULT SelectOutputBin(Test test);

    // ---- colours and toner: IQzPT2DM_Color.cpp ----
    HRESULT ReadPageOutputColor(IXMLDOMElement* pFeature);
    HRESULT ReadTonerlite(IXMLDOMElement* pFeature);
    HRESULT SetMonochrome();

    // ---- stored jobs: IQzPT2DM_Job.cpp ----
    HRESULT ReadJobStorage(IXMLDOMElement* pFeature);
    void ReadJobBarcode(IXMLDOMElement* pStorage);
    void SelectMailBoxes(IXMLDOMElement* pList);

    // ---- finishing and extra sheets: IQzPT2DM_Finishing.cpp ----
    HRESULT ReadStaple(IXMLDOMElement* pFeature);
    HRESULT ReadHolePunch(IXMLDOMElement* pFeature);
    HRESULT ReadBinding(IXMLDOMElement* pFeature);
    HRESULT ReadBindingFeedingEdge(IXMLDOMElement* pFeature);
    HRESULT ReadJobFold(IXMLDOMElement* pFeature);

    // ---- watermarks: IQzPT2DM_Watermark.cpp ----
    HRESULT ReadPageWatermark(IXMLDOMElement* pFeature);
    HRESULT ReadWatermarkOrigin(IXMLDOMElement* pParameter);   // across or down
    bool IsFormerWatermarkOrigin(Axis eAxis, LONG lOrigin);
    bool HasWhatPlacesText() const;

    // ---- helpers of readers ----
    DWORD GetAmount(IXMLDOMElement* pElement) const;   // of its value; 0 for what is no number or a negative one

    CApiPrinterData* const m_pPrinterData;
    CDMConstraint m_Constraint;
    CPrinterCommonData m_CommonData;
    QzPTXMLHandler m_Ticket;
    Settings m_Settings;
    SecretVector<PRINTER_SETUP> m_Setup;   // the document's, when a ticket is read: one, or none

    // ---- the ticket ----
    std::vector<SchemaElement> m_Elements;
    std::map<const void*, SIZE_T> m_Read;   // of keywords and rows: by how much the name counted that was read; see Precedence
    std::vector<XmlName> m_PassedOver;
    WORD m_wFormerSource = SOURCE_AUTO;   // of the settings that it is read onto
    // It was made from whole settings and brings them along: then each of its choices is meant. Others are full of usual values
    // that nobody chose, and leave the user's own layout alone.
    bool m_bHasSnapshot = false;
    std::vector<BYTE> m_FormerDevMode;
    Settings m_Former;   // those that it brought along, before it chose anything
};
