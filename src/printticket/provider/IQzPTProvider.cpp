/*
 * Answers the ticket service for one bound printer. BindPrinter has to come before the
 * conversions, validation and capabilities, which all run through AnswerForPrinter: it loads the
 * printer data if necessary, turns exceptions into error codes and refuses a result that rests on
 * incomplete data. The work itself is done by IQzPT2DM, IQzDM2PT and the capabilities builder,
 * which share m_pPrinterData. The data and the builder are kept between calls and dropped together
 * when the printer is read anew.
 */
#include "printticket/provider/IQzPTProvider.h"
#include <new>
#include <utility>
#include "api/ApiObject.h"
#include "common/ComPtr.h"
#include "common/DebugLog.h"
#include "common/Handles.h"
#include "printerdata/CPrinterData.h"
#include "printticket/caps/IQzPrintCapabilities.h"
#include "printticket/provider/CurrentForm.h"
#include "printticket/provider/IQzDM2PT.h"
#include "printticket/provider/IQzPTCF.h"
#include "printticket/provider/KeptSettings.h"
#include "printticket/pt2dm/IQzPT2DM.h"
#include "settings/DriverNotes.h"

namespace {

constexpr INT PROVIDER_VERSION = 1;
constexpr DWORD WINDOWS_NT = 2;

// A caller's device mode may not claim more than the memory it comes in.
bool FitsInMemory(ULONG cbDevMode, const DEVMODEW* pDevMode) {
    // The order matters: the memory has to hold a whole DEVMODEW before GetDevModeSize looks into
    // it. A device mode that claims 1500 bytes but comes in 1400 is refused.
    return pDevMode && cbDevMode >= sizeof(DEVMODEW) && cbDevMode >= GetDevModeSize(pDevMode);
}

bool IsEmptyTicket(IXMLDOMDocument2* pTicket) {
    QzXMLHandler ticket;
    // A ticket that can't be attached counts as not empty.
    return ticket.AttachDocument(pTicket) == S_OK && ticket.IsEmpty();
}

// No exception leaves the module.
template<class Call>
HRESULT Answer(Call call) try {
    return call();
} catch (const std::bad_alloc&) { return E_OUTOFMEMORY; } catch (...) {
    return E_FAIL;
}

}   // namespace

// ---- object --------------------------------------------------------------------------------------------------------------
IQzPTProvider::IQzPTProvider() {
    // Keeps the module loaded until the destructor takes this use back; DllCanUnloadNow says no
    // meanwhile.
    ++g_cServerUses;
    ReadSchemaHost();
}

IQzPTProvider::~IQzPTProvider() {
    const CTraceScope trace("IQzPTProvider::DESTRUCTOR");
    --g_cServerUses;
}

HRESULT IQzPTProvider::QueryInterface(REFIID riid, void** ppObject) {
    const CTraceScope trace("IQzPTProvider::QueryInterface()");
    const bool bKnown = riid == IID_IUnknown || riid == IID_IPrintTicketProvider;
    *ppObject = bKnown ? this : nullptr;
    if (!bKnown) return E_NOINTERFACE;
    AddRef();
    return S_OK;
}

ULONG IQzPTProvider::AddRef() {
    const CTraceScope trace("IQzPTProvider::AddRef()");
    return ++m_cReferences;
}

ULONG IQzPTProvider::Release() {
    const CTraceScope trace("IQzPTProvider::Release()");
    // The local copy is what can still be returned once the object has been destroyed.
    const ULONG cReferences = --m_cReferences;
    if (cReferences == 0) ScalarDeletingDestructor(1);
    return cReferences;
}

void* IQzPTProvider::ScalarDeletingDestructor(unsigned nFlags) { return DestroyApiObject(this, nFlags); }

// ---- printer -------------------------------------------------------------------------------------------------------------
HRESULT IQzPTProvider::GetSupportedVersions(HANDLE hPrinter, INT** ppVersions, INT* pcVersions) {
    const CTraceScope trace("IQzPTProvider::GetSupportedVersions");
    if (!hPrinter || !ppVersions || !pcVersions) return E_INVALIDARG;
    *pcVersions = 0;
    *ppVersions = static_cast<INT*>(CoTaskMemAlloc(sizeof(INT)));
    // The count is still 0 here, so that the caller never sees a version without an array. On
    // success the array passes to the caller, who frees it with CoTaskMemFree.
    if (!*ppVersions) return E_OUTOFMEMORY;
    **ppVersions = PROVIDER_VERSION;
    *pcVersions = 1;
    return S_OK;
}

HRESULT IQzPTProvider::BindPrinter(HANDLE hPrinter, INT nVersion, DWORD* pdwOptions, DWORD* pdwDevModeFlags, INT* pcNamespaces,
                                   BSTR** ppNamespaces) {
    const CTraceScope trace("IQzPTProvider::BindPrinter");
    if (!hPrinter || !pdwOptions || !pdwDevModeFlags || !pcNamespaces || !ppNamespaces) return E_INVALIDARG;
    *ppNamespaces = nullptr;
    *pcNamespaces = 0;
    // Refused before anything of the object changes, so a former binding stays in force.
    if (nVersion != PROVIDER_VERSION) return E_VERSION_NOT_SUPPORTED;
    return Answer([&]() -> HRESULT {
        // Data of another handle mustn't serve this one; without them LoadPrinter reads anew and
        // drops the capabilities builder as well. Binding the same handle again keeps what was
        // read.
        if (hPrinter != m_hPrinter) m_pPrinterData.reset();
        m_hPrinter = hPrinter;
        const DWORD dwFields = LoadPrinter() ? m_pPrinterData->GetDevModeFields() : 0;
        // Asked after the fields were fetched, so that a failure to read them counts, too. Without
        // a handle, later calls get E_UNEXPECTED until a printer is bound successfully.
        if (!m_pPrinterData || !m_pPrinterData->IsReadWhole()) {
            m_hPrinter = nullptr;
            return E_FAIL;
        }
        *pdwOptions = 0;
        *pdwDevModeFlags = dwFields | DM_PAPERLENGTH | DM_PAPERWIDTH;
        return S_OK;
    });
}

// What was read serves all calls, unless something of it couldn't be read: then it is read anew.
bool IQzPTProvider::LoadPrinter() {
    if (m_pPrinterData && m_pPrinterData->IsReadWhole()) return true;
    // The builder keeps capabilities made from the old data, so both have to go together.
    m_pCapabilitiesBuilder.reset();
    m_pPrinterData.reset();
    // Stays local until Setup has succeeded. After a failure the member is null, and the next call
    // tries again.
    auto pPrinterData = std::make_unique<CPrinterData>();
    const std::u16string name = GetPrinterName(m_hPrinter);
    if (name.empty() || !pPrinterData->Setup(m_hPrinter, name.c_str(), WINDOWS_NT, TRUE, TRUE, nullptr)) return false;
    m_pPrinterData = std::move(pPrinterData);
    return true;
}

// A ticket that lacks what couldn't be read would be stored, or printed by.
template<class Call>
HRESULT IQzPTProvider::AnswerForPrinter(Call call) {
    if (!m_hPrinter) return E_UNEXPECTED;
    return Answer([&]() -> HRESULT {
        const ComScope com;
        if (!LoadPrinter()) return E_FAIL;
        const HRESULT hr = call();
        // The call may have read more of the printer, so completeness is asked again afterwards.
        // If something is missing, even a successful result becomes E_FAIL.
        return m_pPrinterData->IsReadWhole() ? hr : E_FAIL;
    });
}

HRESULT IQzPTProvider::QueryDeviceNamespace(BSTR* pNamespace) {
    const CTraceScope trace("IQzPTProvider::QueryDeviceNamespace");
    if (!pNamespace) return E_INVALIDARG;
    *pNamespace = SysAllocString(PRIVATE_URI);
    return *pNamespace ? S_OK : E_OUTOFMEMORY;
}

// ---- tickets and device modes ----------------------------------------------------------------------------------------------
HRESULT IQzPTProvider::ConvertPrintTicketToDevMode(IXMLDOMDocument2* pTicket, ULONG cbIn, DEVMODEW* pIn, ULONG* pcbOut, DEVMODEW** ppOut) {
    const CTraceScope trace("IQzPTProvider::ConvertPrintTicketToDevMode");
    if (!pTicket || !pcbOut || !ppOut || !FitsInMemory(cbIn, pIn)) return E_INVALIDARG;
    // Remembered to tell the caller's own buffer from one that is allocated during the conversion.
    DEVMODEW* const pGiven = *ppOut;
    const HRESULT hr = AnswerForPrinter([&] {
        const KeptSettings kept(*m_pPrinterData);
        IQzPT2DM reader(m_pPrinterData.get());
        // With a buffer of the caller's, the device mode goes in as it came, in its own size. Only
        // when the output is still to be allocated is it first brought into the current form,
        // which may be larger.
        if (*ppOut) return reader.ConvertPrintTicketToDevMode(pTicket, cbIn, pIn, pcbOut, ppOut);   // it may have no room for more
        std::vector<BYTE> settings = GetInCurrentForm(*m_pPrinterData, pIn);
        return reader.ConvertPrintTicketToDevMode(pTicket, static_cast<ULONG>(settings.size()),
                                                  reinterpret_cast<DEVMODEW*>(settings.data()), pcbOut, ppOut);
    });
    // Frees only what the conversion allocated and puts the caller's pointer back; a buffer that
    // the caller brought is left alone.
    if (FAILED(hr) && *ppOut != pGiven) GlobalFree(std::exchange(*ppOut, pGiven));
    return hr;
}

HRESULT IQzPTProvider::ConvertDevModeToPrintTicket(ULONG cbDevMode, DEVMODEW* pDevMode, IXMLDOMDocument2* pTicket) {
    const CTraceScope trace("IQzPTProvider::ConvertDevModeToPrintTicket");
    if (!pTicket || !FitsInMemory(cbDevMode, pDevMode)) return E_INVALIDARG;
    return AnswerForPrinter([&]() -> HRESULT {
        // Set up before the steps below change the printer data's language setup and current
        // device mode.
        const KeptSettings kept(*m_pPrinterData);
        const QzPTXMLHandler* pCapabilities = GetCapabilitiesBuilder().GetTicketDocument(m_pPrinterData.get());
        if (!pCapabilities) return E_FAIL;
        // From here on pDevMode points into this copy, so the caller's device mode isn't changed
        // by the corrections. The vector has to outlive the conversion below.
        std::vector<BYTE> settings = GetInCurrentForm(*m_pPrinterData, pDevMode);
        pDevMode = reinterpret_cast<DEVMODEW*>(settings.data());
        ForgetDriverNotes(*m_pPrinterData, pDevMode);
        // The document may be in another printer language than the user's usual one.
        if (const auto* const pOwn = FindBlock<PD_PDLSETTING>(pDevMode)) m_pPrinterData->OverwritePrinterSetupPDL(pOwn);
        // The correction expects blocks of the current sizes; a device mode with others goes on
        // uncorrected.
        if (HasCurrentSizes(pDevMode)) IQzPT2DM(m_pPrinterData.get()).CorrectSettings(pDevMode);
        // Comes after the corrections and before IQzDM2PT is made, so that the printer data and
        // the device mode passed to it agree.
        m_pPrinterData->SetCurrentDevMode(pDevMode);
        // Has to be asked before the conversion writes into the ticket. One that was empty then
        // holds only what was just written and needs no rebuilding.
        const bool bNewTicket = IsEmptyTicket(pTicket);
        const HRESULT hr = IQzDM2PT(m_pPrinterData.get())
                               .ConvertDevModeToPrintTicket(GetDevModeSize(pDevMode), pDevMode, pTicket, pCapabilities->GetDocument());
        if (SUCCEEDED(hr) && !bNewTicket) RebuildPrintTicket(pTicket, *pCapabilities);   // what it brought along may not go with them
        return hr;
    });
}

HRESULT IQzPTProvider::ValidatePrintTicket(IXMLDOMDocument2* pTicket) {
    const CTraceScope trace("IQzPTProvider::ValidatePrintTicket");
    if (!pTicket) return E_INVALIDARG;
    return AnswerForPrinter([&]() -> HRESULT {
        const QzPTXMLHandler* pCapabilities = GetCapabilitiesBuilder().GetTicketDocument(m_pPrinterData.get());
        if (!pCapabilities) return E_FAIL;
        const HRESULT hr = RebuildPrintTicket(pTicket, *pCapabilities);
        // Each success is reported as a resolved conflict, since the ticket was rewritten without
        // noting whether anything differed.
        return SUCCEEDED(hr) ? S_PT_CONFLICT_RESOLVED : hr;
    });
}

HRESULT IQzPTProvider::GetPrintCapabilities(IXMLDOMDocument2* pTicket, IXMLDOMDocument2** ppCapabilities) {
    const CTraceScope trace("IQzPTProvider::GetPrintCapabilities");
    if (!ppCapabilities) return E_INVALIDARG;
    *ppCapabilities = nullptr;
    // Held here until all steps are done; a failure halfway releases it and leaves the caller with
    // null.
    ComPtr<IXMLDOMDocument2> pDocument;
    const HRESULT hr = AnswerForPrinter([&] {
        IQzPrintCapabilities& builder = GetCapabilitiesBuilder();
        QzPTXMLHandler capabilities;
        HRESULT hr = builder.BuildPrintCapabilities(m_hPrinter, m_pPrinterData.get(), pDocument.Out(), nullptr);
        if (hr == S_OK) hr = capabilities.AttachDocument(pDocument.Get());
        // S_FALSE goes back as it is, too, and then brings no document.
        if (hr != S_OK) return hr;
        capabilities.UseRootNamespaces();
        builder.MarkConstrainedOptions(&capabilities, m_pPrinterData.get());   // without marks it serves, too
        hr = builder.ApplyTicketConstraints(m_pPrinterData.get(), pTicket, pDocument.Get());
        // Other success codes become S_OK, because the document is only handed over for S_OK.
        return FAILED(hr) ? hr : S_OK;
    });
    if (hr == S_OK) *ppCapabilities = pDocument.Detach();
    return hr;
}

IQzPrintCapabilities& IQzPTProvider::GetCapabilitiesBuilder() {
    // Made on first use after each reading of the printer, as LoadPrinter drops it.
    if (!m_pCapabilitiesBuilder) m_pCapabilitiesBuilder = std::make_unique<IQzPrintCapabilities>();
    return *m_pCapabilitiesBuilder;
}
