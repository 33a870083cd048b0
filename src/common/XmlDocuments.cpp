/*
 * Creates MSXML 6 documents and fills them from a file or a text. The loaders tell a COM failure
 * from a text that isn't XML, and GetXmlError then gives the parser's reason for a document the
 * caller still holds.
 */
#include "common/XmlDocuments.h"

HRESULT CreateXmlDocument(ComPtr<IXMLDOMDocument2>* pDocument) {
    void* pNew = nullptr;
    const HRESULT hr = CoCreateInstance(CLSID_DOMDocument60, nullptr, CLSCTX_INPROC_SERVER, IID_IXMLDOMDocument2, &pNew);
    if (FAILED(hr)) return hr;
    *pDocument = ComPtr(static_cast<IXMLDOMDocument2*>(pNew));
    // Loading is asynchronous by default; without this, load could return before the document is
    // there.
    return (*pDocument)->put_async(VARIANT_FALSE);
}

HRESULT LoadXmlFile(IXMLDOMDocument* pDocument, std::u16string_view path) {
    const BStr file(path);
    VARIANT source{};
    source.vt = VT_BSTR;
    source.bstrVal = file.Get();
    VARIANT_BOOL bLoaded = VARIANT_FALSE;
    const HRESULT hr = pDocument->load(source, &bLoaded);
    return hr == S_OK && !bLoaded ? S_FALSE : hr;
}

HRESULT LoadXmlText(const BStr& text, ComPtr<IXMLDOMDocument2>* pDocument) {
    ComPtr<IXMLDOMDocument2> pNew;
    if (const HRESULT hr = CreateXmlDocument(&pNew); FAILED(hr)) return hr;
    VARIANT_BOOL bLoaded = VARIANT_FALSE;
    const HRESULT hr = pNew->loadXML(text.Get(), &bLoaded);
    // The caller's pointer is set only after a successful load, so a failure leaves it as it was.
    if (hr != S_OK || !bLoaded) return FAILED(hr) ? hr : S_FALSE;
    *pDocument = std::move(pNew);
    return S_OK;
}

std::u16string GetXmlError(IXMLDOMDocument* pDocument) {
    ComPtr<IXMLDOMParseError> pError;
    BStr reason;
    if (pDocument->get_parseError(pError.Out()) == S_OK && pError) pError->get_reason(reason.Out());
    return std::u16string(reason.View());
}
