/*
 * Turns a device mode into elements of a print ticket by walking over the children of the
 * capabilities' root. ConvertDevModeToPrintTicket attaches both documents, prepares a copy of the
 * device mode and sends each element down the path for Features, parameters or properties.
 * Handlers are sought in the two tables first and in the shared ticket rows after that.
 * ProcessFeature goes down into sub Features, and CopyOption gathers the parameters that chosen
 * Options refer to, so that WriteMissingParameters can add defaults at the end. Taken names,
 * references and written parameters pile up in members that aren't cleared, so a second conversion
 * would find them filled.
 */
#include "printticket/provider/IQzDM2PT.h"
#include <algorithm>
#include <cstring>
#include "printticket/provider/CurrentForm.h"
#include "printticket/pt2dm/IQzPT2DM.h"
#include "settings/ListPositions.h"
#include "settings/PagesPerSheet.h"

namespace {

// S_FALSE is 1 and so no failure: a setting that lacks data doesn't spoil the result of the whole
// conversion.
constexpr bool IsFailure(HRESULT hr) { return hr < 0; }

}   // namespace

// DispatchFeature looks here before it looks at the ticket rows, so an entry here takes precedence
// over a row of the same name. JobStapleAllDocuments has both: its handler reads the row itself
// and then adds the capacity.
const IQzDM2PT::HandlerRow<IQzDM2PT::FeatureHandler> IQzDM2PT::FEATURE_HANDLERS[] = {
    {Psk(u"PageMediaSize"), &IQzDM2PT::InitPageMediaSize},
    {Psk(u"JobInputBin"), &IQzDM2PT::InitJobInputBin},
    {Psk(u"PageInputBin"), &IQzDM2PT::InitJobInputBin},
    {Psk(u"PageMediaType"), &IQzDM2PT::InitPageMediaType},
    {Psk(u"PageResolution"), &IQzDM2PT::InitPageResolution},
    {Psk(u"PageScaling"), &IQzDM2PT::InitPageScaling},
    {Psk(u"JobOutputBin"), &IQzDM2PT::InitJobOutputBin},
    {Psk(u"PageOutputBin"), &IQzDM2PT::InitJobOutputBin},
    {Psk(u"JobNUpAllDocumentsContiguously"), &IQzDM2PT::InitJobNUpAllDocumentsContiguously},
    {Priv(u"JobStorageVMBList"), &IQzDM2PT::InitJobStorageVMBList},
    {Psk(u"JobDuplexAllDocumentsContiguously"), &IQzDM2PT::InitJobDuplexAllDocumentsContiguously},
    {Psk(u"JobStapleAllDocuments"), &IQzDM2PT::InitJobStapleAllDocuments},
    {Psk(u"PagePoster"), &IQzDM2PT::InitPagePoster},
};

// These too come before the rows: the gutter has a row, but goes through its handler to be fitted
// into the allowed range. Width and height of the scale share one handler and get the same text.
const IQzDM2PT::HandlerRow<IQzDM2PT::ParameterHandler> IQzDM2PT::PARAMETER_HANDLERS[] = {
    {Psk(u"PageMediaSizeMediaSizeWidth"), &IQzDM2PT::InitPageMediaSizeMediaSizeWidth, XSD_INTEGER},
    {Psk(u"PageMediaSizeMediaSizeHeight"), &IQzDM2PT::InitPageMediaSizeMediaSizeHeight, XSD_INTEGER},
    {Psk(u"PageScalingOffsetWidth"), &IQzDM2PT::InitPageScalingOffsetWidth, XSD_INTEGER},
    {Psk(u"PageScalingOffsetHeight"), &IQzDM2PT::InitPageScalingOffsetHeight, XSD_INTEGER},
    {Psk(u"PageScalingScaleWidth"), &IQzDM2PT::InitPageScalingScale, XSD_INTEGER},
    {Psk(u"PageScalingScaleHeight"), &IQzDM2PT::InitPageScalingScale, XSD_INTEGER},
    {Priv(u"JobBindAllDocumentsGutterY"), &IQzDM2PT::InitJobBindAllDocumentsGutterY, XSD_INTEGER},
    {Psk(u"PageWatermarkOriginWidth"), &IQzDM2PT::InitPageWatermarkOriginWidth, XSD_INTEGER},
    {Psk(u"PageWatermarkOriginHeight"), &IQzDM2PT::InitPageWatermarkOriginHeight, XSD_INTEGER},
    {Priv(u"PageDevmodeSnapshot"), &IQzDM2PT::InitPageDevmodeSnapshot, XSD_STRING},
};

HRESULT IQzDM2PT::ConvertDevModeToPrintTicket(ULONG cbDevMode, const DEVMODEW* pDevMode, IXMLDOMDocument2* pTicket,
                                              IXMLDOMDocument2* pCapabilities) {
    // The order matters: GetDevModeSize reads the sizes inside the structure, so the fixed part
    // must be there before it is called. Only then is the full length compared with the buffer.
    if (!pDevMode || cbDevMode < sizeof(DEVMODEW) || cbDevMode < GetDevModeSize(pDevMode)) return E_INVALIDARG;
    HRESULT hr = m_Ticket.AttachDocument(pTicket);
    if (hr == S_OK) hr = m_Capabilities.AttachDocument(pCapabilities);
    // A result such as S_FALSE isn't a failure by itself, so it is turned into E_INVALIDARG;
    // otherwise the caller would take an unwritten ticket for a written one.
    if (hr != S_OK) return IsFailure(hr) ? hr : E_INVALIDARG;   // without a root nothing can be written or chosen

    // Listed before anything is written, so that RemoveFormer finds what the caller's ticket
    // brought along and not what this conversion adds.
    m_Former = m_Ticket.ListElements();
    m_Capabilities.UseRootNamespaces();
    UseDevMode(pDevMode);
    DeclareNamespaces();
    HRESULT hrFirst = S_OK;
    m_Capabilities.FindElement(nullptr, [&](IXMLDOMElement* pElement) {
        const HRESULT hrElement = WriteElement(pElement);
        if (!IsFailure(hrFirst) && IsFailure(hrElement)) hrFirst = hrElement;
        // The walk goes on after a failure; only the first one is kept for the answer.
        return false;
    });
    // Must follow the walk: the references and the list of written parameters are complete only
    // then.
    const HRESULT hrMissing = WriteMissingParameters();
    return IsFailure(hrFirst) ? hrFirst : IsFailure(hrMissing) ? hrMissing : S_OK;
}

// ---- the device mode -----------------------------------------------------------------------------------------------------
void IQzDM2PT::UseDevMode(const DEVMODEW* pDevMode) {
    // Without printer data nothing can be converted, and the device mode is copied as it is.
    const bool bForeign = m_pPrinterData && !HasCurrentSizes(pDevMode);
    m_DevMode = bForeign ? GetInCurrentForm(*ToPrinterData(m_pPrinterData), pDevMode) : CopyDevMode(pDevMode);
    // The buffer is read as a DEVMODEW below, so it must be at least that long; added bytes are
    // zero. This has to happen before m_Settings is made, because it points into the buffer and
    // growing may move that.
    m_DevMode.resize(std::max<SIZE_T>(m_DevMode.size(), sizeof(DEVMODEW)));
    if (m_pPrinterData) {
        // The PDL setting goes into the printer data first, so that the Settings below are made
        // from the overwritten setup.
        const auto* pSetting = AsWholeBlock<PD_PDLSETTING>(m_pPrinterData->GetPrivateBlock(PD_ID_PDLSETTING, 0));
        if (pSetting && pSetting->bPdlEntry) m_pPrinterData->OverwritePrinterSetupPDL(pSetting);
    }
    m_Settings = Settings(m_pPrinterData, reinterpret_cast<DEVMODEW*>(m_DevMode.data()));
    if (m_pPrinterData && m_Settings.pMain) ResolvePositions(*m_pPrinterData, *m_Settings.pDevMode, *m_Settings.pMain);
    // Set after the assignment to m_Settings, which would otherwise replace it.
    if (m_pJob) m_Settings.pAnswers = &m_pJob->answers;
    if (m_Settings.pMain && m_Settings.pSetup && m_Settings.pSetup->bPolicyManagerOn) ForcePagesPerSheet(*m_Settings.pMain);
}

// The ticket gets the prefixes of the capabilities, unless it has its own.
void IQzDM2PT::DeclareNamespaces() {
    for (const WCHAR* szUri : {PSK_URI, PRIVATE_URI, XSI_URI, XSD_URI})
        if (!m_Ticket.HasNamespace(szUri)) m_Ticket.DeclareNamespace(szUri, m_Capabilities.GetNamespacePrefix(szUri).c_str());
}

// ---- the walk ------------------------------------------------------------------------------------------------------------
bool IQzDM2PT::TakeName(const XmlNameText& name) {
    std::u16string key;
    key.reserve(name.local.size() + 1 + name.uri.size());
    // The space can occur in neither a local part nor a URI, so two different names can't give the
    // same key.
    key.append(name.local).append(1, u' ').append(name.uri);
    return m_TakenNames.insert(std::move(key)).second;
}

void IQzDM2PT::RemoveFormer(ElementKind eKind, XmlName name) {
    if (m_Former.empty()) return;
    const IQzPT2DM::SettingNames setting = IQzPT2DM::GetNamesOf(eKind, name);
    // An element leaves the list together with the ticket, so a later call for the same setting
    // doesn't remove it twice.
    std::erase_if(m_Former, [&](const SchemaElement& former) {
        const bool bSame = former.eKind == eKind && setting.Include(former.name);
        if (bSame) m_Ticket.RemoveChild(nullptr, former.pElement.Get());
        return bSame;
    });
}

HRESULT IQzDM2PT::WriteElement(IXMLDOMElement* pElement) {
    switch (GetElementKind(GetLocalName(pElement))) {
        case ElementKind::Feature:
            return ProcessFeature(m_Ticket.GetRootElement(), pElement);
        case ElementKind::ParameterDef:
            return DispatchParameterInit(pElement);
        case ElementKind::Property:
            return DispatchJobProperty(pElement);
        default:
            return S_OK;
    }
}

HRESULT IQzDM2PT::ProcessFeature(IXMLDOMElement* pParent, IXMLDOMElement* pFeature) {
    const XmlNameText name = m_Capabilities.GetNameAttribute(pFeature);
    // A name is taken once for the whole document, at whatever depth it stands. A repeated Feature
    // is skipped and not written a second time.
    if (!name || !TakeName(name)) return S_FALSE;
    ElementPtr pOption, pWritten;
    HRESULT hr = DispatchFeature(pFeature, name, &pOption);
    if (IsFailure(hr) || !pOption) return hr;
    // Waits until an Option is found: a setting with nothing to say leaves the ticket's own
    // Feature in place. Sub Features need no removal, since they are written into a parent that
    // has just been created.
    if (pParent == m_Ticket.GetRootElement()) RemoveFormer(ElementKind::Feature, name);
    hr = m_Ticket.CreateFeature(pParent, name, pWritten.Out());
    if (!IsFailure(hr)) hr = CopyOption(pOption.Get(), pWritten.Get());
    // The member is emptied before the copies are made, so that the sub Features handled below
    // don't receive these Options as well.
    for (const ElementPtr& pFurther : std::exchange(m_FurtherOptions, {}))
        if (!IsFailure(hr)) hr = CopyOption(pFurther.Get(), pWritten.Get());
    if (!IsFailure(hr) && name == Psk(u"PageOutputColor")) hr = WriteBitDepths(pWritten.Get());
    if (IsFailure(hr)) return hr;
    // Sub Features are written into the new element, not below the root. A failure ends this walk,
    // and the answer of true stops the search.
    m_Capabilities.FindElement(pFeature, [&](IXMLDOMElement* pChild) {
        if (m_Capabilities.IsElement(pChild, Psf(u"Feature"))) hr = ProcessFeature(pWritten.Get(), pChild);
        return IsFailure(hr);
    });
    return hr;
}

HRESULT IQzDM2PT::DispatchFeature(IXMLDOMElement* pFeature, XmlName name, ElementPtr* pOption) {
    for (const auto& row : FEATURE_HANDLERS)
        if (IsSameName(row.name, name)) return (this->*row.handler)(pFeature, pOption);
    const TicketRow* pRow = FindFeatureRow(name);
    // An unknown Feature is no error: without an Option, ProcessFeature writes nothing and the
    // ticket keeps its own.
    if (!pRow) return S_OK;
    XmlName option;
    const HRESULT hr = GetOptionOf(*pRow, m_Settings, &option);
    // The row only gives a name. The capabilities must also have an Option of that name, or else
    // ChooseOption answers S_FALSE and nothing is written.
    return option ? ChooseOption(pFeature, option, pOption) : hr;
}

HRESULT IQzDM2PT::ChooseOption(IXMLDOMElement* pFeature, XmlName name, ElementPtr* pOption) const {
    *pOption = m_Capabilities.FindOption(pFeature, name);
    return *pOption ? S_OK : S_FALSE;
}

// Names to show and other remarks on the Option are no part of a ticket.
HRESULT IQzDM2PT::CopyOption(IXMLDOMElement* pOption, IXMLDOMElement* pTarget) {
    ElementPtr pCopy;
    HRESULT hr = m_Ticket.CreateOption(pTarget, m_Capabilities.GetNameAttribute(pOption), pCopy.Out());
    m_Capabilities.FindElement(pOption, [&](IXMLDOMElement* pChild) {
        if (m_Capabilities.IsElement(pChild, Psf(u"Property"))) return false;
        // The copied reference needs a value somewhere in the ticket. Its name is noted here, and
        // WriteMissingParameters looks after it when the walk has had its chance to write one.
        if (const ElementPtr pReference = m_Capabilities.FindParameterRef(pChild))
            m_References.push_back(m_Capabilities.GetNameAttribute(pReference.Get()));
        hr = m_Capabilities.CopySubtree(m_Ticket, pChild, pCopy.Get());
        return IsFailure(hr);
    });
    return hr;
}

HRESULT IQzDM2PT::DispatchParameterInit(IXMLDOMElement* pDefinition) {
    const XmlNameText name = m_Capabilities.GetNameAttribute(pDefinition);
    if (!name) return S_FALSE;
    if (!TakeName(name)) return InitDefaultParameter(pDefinition, name);
    std::u16string text;
    for (const auto& row : PARAMETER_HANDLERS) {
        if (!IsSameName(row.name, name)) continue;
        const HRESULT hr = (this->*row.handler)(&text);
        // An empty text is the sign that there is nothing to write; the handler's result then goes
        // back unchanged.
        return text.empty() ? hr : WriteParameterInit(row.name, row.type, text);
    }
    const TicketRow* pRow = FindParameterRow(name);
    if (!pRow) return InitDefaultParameter(pDefinition, name);
    const HRESULT hr = GetTextOf(*pRow, m_Settings, &text);
    return hr != S_OK ? hr : WriteParameterInit(pRow->name, pRow->type, text);
}

HRESULT IQzDM2PT::WriteParameterInit(XmlName name, XmlName type, const std::u16string& text) {
    RemoveFormer(ElementKind::ParameterInit, name);
    // Noted before the element is created, so that a default never takes the place of a value that
    // was meant to be written.
    m_WrittenParameters.push_back({name.szUri, name.szLocal});
    return m_Ticket.CreateParameterInit(name, type, text.c_str());
}

// A parameter that nobody here knows keeps its default value, when the printer insists on having one. Few are such: the text of
// the definition rules out the others before their properties are searched.
HRESULT IQzDM2PT::InitDefaultParameter(IXMLDOMElement* pDefinition, XmlName name) {
    BStr all;
    if (FAILED(pDefinition->get_text(all.Out())) || all.View().find(u"Unconditional") == std::u16string_view::npos) return S_FALSE;
    const ElementPtr pMandatory = m_Capabilities.FindProperty(pDefinition, Psf(u"Mandatory"));
    // The word may stand elsewhere in the text of the definition, so the Mandatory property itself
    // has the last say.
    return m_Capabilities.GetValueName(pMandatory.Get()) == Psk(u"Unconditional") ? WriteDefault(pDefinition, name) : S_FALSE;
}

HRESULT IQzDM2PT::WriteMissingParameters() {
    HRESULT hr = S_OK;
    for (const XmlNameText& name : m_References) {
        const bool bWritten = std::count(m_WrittenParameters.begin(), m_WrittenParameters.end(), XmlName(name)) != 0;
        // A value that the ticket brought along counts as well. If two Options refer to one
        // parameter, the default written for the first is found for the second.
        if (bWritten || m_Ticket.FindParameterInit(name)) continue;
        const ElementPtr pDefinition = m_Capabilities.FindParameterDef(name);
        // After a failure no further defaults are tried, and that failure is the answer.
        if (pDefinition && !IsFailure(hr)) hr = WriteDefault(pDefinition.Get(), name);
    }
    return hr;
}

HRESULT IQzDM2PT::WriteDefault(IXMLDOMElement* pDefinition, XmlName name) {
    const ElementPtr pDefault = m_Capabilities.FindProperty(pDefinition, Psf(u"DefaultValue")),
                     pType = m_Capabilities.FindProperty(pDefinition, Psf(u"DataType"));
    // A value can't be written without its type, so a definition must have both.
    if (!pDefault || !pType) return S_FALSE;
    const XmlNameText type = m_Capabilities.GetValueName(pType.Get());
    // Only the local part of the type is used and put into the XSD namespace, whatever prefix the
    // definition has.
    return WriteParameterInit(name, Xsd(type.local.c_str()), m_Capabilities.GetValueText(pDefault.Get()));
}
