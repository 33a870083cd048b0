// Writes the settings of a device mode into a print ticket. It goes by the printer's capabilities document: of each Feature there
// it picks the Option that the settings stand for, and for each parameter it writes their value. One object, one conversion.
#pragma once
#include <unordered_set>
#include <vector>
#include "printerdata/PrintJob.h"
#include "printticket/provider/Keywords.h"
#include "printticket/provider/QzPTXMLHandler.h"

class IQzDM2PT {
public:
    explicit IQzDM2PT(CApiPrinterData* pPrinterData)
        : m_pPrinterData(pPrinterData),
          m_pJob(pPrinterData ? FindJob(pPrinterData->GetPrinterHandle()) : nullptr),
          m_Settings(nullptr, nullptr) {}

    // The ticket keeps what the settings say nothing about. The first failure is answered when everything else is written.
    HRESULT ConvertDevModeToPrintTicket(ULONG cbDevMode, const DEVMODEW* pDevMode, IXMLDOMDocument2* pTicket,
                                        IXMLDOMDocument2* pCapabilities);

private:
    // Handlers. They answer S_OK with nothing when the setting doesn't apply, and S_FALSE when they lack data.
    using FeatureHandler = HRESULT (IQzDM2PT::*)(IXMLDOMElement* pFeature, ElementPtr* pOption);
    using ParameterHandler = HRESULT (IQzDM2PT::*)(std::u16string* pText);

    template<class Handler>
    struct HandlerRow {
        XmlName name;
        Handler handler;
        XmlName type = {};   // of a parameter's value
    };
    static const HandlerRow<FeatureHandler> FEATURE_HANDLERS[];
    static const HandlerRow<ParameterHandler> PARAMETER_HANDLERS[];

    // ---- the device mode: IQzDM2PT.cpp ----
    void UseDevMode(const DEVMODEW* pDevMode);
    void DeclareNamespaces();

    // ---- the walk over the capabilities: IQzDM2PT.cpp ----
    bool TakeName(const XmlNameText& name);   // false: was there before
    HRESULT WriteElement(IXMLDOMElement* pElement);
    HRESULT ProcessFeature(IXMLDOMElement* pParent, IXMLDOMElement* pFeature);
    HRESULT DispatchFeature(IXMLDOMElement* pFeature, XmlName name, ElementPtr* pOption);
    HRESULT CopyOption(IXMLDOMElement* pOption, IXMLDOMElement* pTarget);
    HRESULT DispatchParameterInit(IXMLDOMElement* pDefinition);
    HRESULT WriteParameterInit(XmlName name, XmlName type, const std::u16string& text);
    void RemoveFormer(ElementKind eKind, XmlName name);   // what the ticket brought along for that setting, by any of its names
    HRESULT InitDefaultParameter(IXMLDOMElement* pDefinition, XmlName name);
    HRESULT WriteDefault(IXMLDOMElement* pDefinition, XmlName name);
    HRESULT WriteMissingParameters();                         // that the chosen Options refer to
    HRESULT DispatchJobProperty(IXMLDOMElement* pProperty);   // IQzDM2PT_JobProperties.cpp
    HRESULT WriteBitDepths(IXMLDOMElement* pFeature);         // IQzDM2PT_Color.cpp
    HRESULT ChooseOption(IXMLDOMElement* pFeature, XmlName name, ElementPtr* pOption) const;

    // ---- the page: IQzDM2PT_Page.cpp ----
    HRESULT InitPageMediaSize(IXMLDOMElement* pFeature, ElementPtr* pOption);
    HRESULT InitJobInputBin(IXMLDOMElement* pFeature, ElementPtr* pOption);
    HRESULT InitPageMediaType(IXMLDOMElement* pFeature, ElementPtr* pOption);
    HRESULT InitPageResolution(IXMLDOMElement* pFeature, ElementPtr* pOption);
    HRESULT InitPageScaling(IXMLDOMElement* pFeature, ElementPtr* pOption);
    HRESULT InitJobOutputBin(IXMLDOMElement* pFeature, ElementPtr* pOption);
    HRESULT InitJobNUpAllDocumentsContiguously(IXMLDOMElement* pFeature, ElementPtr* pOption);
    HRESULT InitPagePoster(IXMLDOMElement* pFeature, ElementPtr* pOption);

    // ---- stored jobs: IQzDM2PT_Storage.cpp ----
    HRESULT InitJobStorageVMBList(IXMLDOMElement* pFeature, ElementPtr* pOption);

    // ---- finishing: IQzDM2PT_Finishing.cpp ----
    HRESULT InitJobDuplexAllDocumentsContiguously(IXMLDOMElement* pFeature, ElementPtr* pOption);
    HRESULT InitJobStapleAllDocuments(IXMLDOMElement* pFeature, ElementPtr* pOption);
    HRESULT InitJobBindAllDocumentsGutterY(std::u16string* pText);
    void DropDefaultDuplex();
    bool IsTwoSided();

    // ---- sizes and scales: IQzDM2PT_Size.cpp ----
    HRESULT InitPageMediaSizeMediaSizeWidth(std::u16string* pText);
    HRESULT InitPageMediaSizeMediaSizeHeight(std::u16string* pText);
    HRESULT InitPageScalingOffsetWidth(std::u16string* pText);
    HRESULT InitPageScalingOffsetHeight(std::u16string* pText);
    HRESULT InitPageScalingScale(std::u16string* pText);   // across and down
    HRESULT InitPageWatermarkOriginWidth(std::u16string* pText);
    HRESULT InitPageWatermarkOriginHeight(std::u16string* pText);
    HRESULT InitPageDevmodeSnapshot(std::u16string* pText);

    CApiPrinterData* const m_pPrinterData;
    const PrintJobPtr m_pJob;      // that the ticket is for; null when it isn't known
    std::vector<BYTE> m_DevMode;   // a copy: what the rules change stays here
    Settings m_Settings;           // in that copy
    QzPTXMLHandler m_Ticket, m_Capabilities;
    std::vector<SchemaElement> m_Former;               // that the ticket brought along
    std::vector<ElementPtr> m_FurtherOptions;          // of the current Feature, behind the one that its handler answered
    std::unordered_set<std::u16string> m_TakenNames;   // local part and URI
    std::vector<XmlNameText> m_References;             // of the chosen Options to parameters
    std::vector<XmlNameText> m_WrittenParameters;
};
