// COM as far as the driver needs it: strings, variants, class creation and XML documents.
// Interfaces are plain abstract classes: query, count, release, then their own operations.
#pragma once
#include "platform/base.h"

inline constexpr DWORD CLSCTX_INPROC_SERVER = 1;
// 23 is 0x17 and contains the bit of CLSCTX_INPROC_SERVER, so a test with & finds that bit in both
// values.
inline constexpr DWORD CLSCTX_ALL = 23;   // wherever the class runs
// Being 0, this has no bit to test for; it shows only in the absence of COINIT_APARTMENTTHREADED.
inline constexpr DWORD COINIT_MULTITHREADED = 0;
inline constexpr DWORD COINIT_APARTMENTTHREADED = 2;

// Modules built apart from each other agree on an interface only through the order of its virtual
// functions, so none may be moved or put in between, here or in the interfaces below.
class IUnknown {
public:
    // By COM's rule the pointer handed out carries a reference of its own, which the caller gives
    // back with Release.
    virtual HRESULT QueryInterface(REFIID riid, void** ppObject) = 0;
    virtual ULONG AddRef() = 0;
    virtual ULONG Release() = 0;

protected:
    // Protected and not virtual: nobody can delete an object through an interface pointer, and the
    // table of virtual functions holds nothing but the operations. The interfaces below repeat
    // this for the same reason.
    ~IUnknown() = default;
};

class IClassFactory : public IUnknown {
public:
    // pOuter serves aggregation and is null for an object that stands alone.
    virtual HRESULT CreateInstance(IUnknown* pOuter, REFIID riid, void** ppObject) = 0;
    virtual HRESULT LockServer(BOOL bLock) = 0;

protected:
    ~IClassFactory() = default;
};

// Read only: a document hands out its text this way and loads from any object that offers it.
class IStream : public IUnknown {
public:
    // S_FALSE may still come with data, so a reader uses the *pcbRead bytes before it stops: asked
    // for 100 with 30 left, it gets 30.
    virtual HRESULT Read(void* pBuffer, ULONG cbBuffer, ULONG* pcbRead) = 0;   // S_FALSE: the end came first

protected:
    ~IStream() = default;
};

// This id and the next two differ only in their first number.
inline constexpr GUID IID_IUnknown{0x00000000, 0x0000, 0x0000, {0xC0, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x46}};
inline constexpr GUID IID_IClassFactory{0x00000001, 0x0000, 0x0000, {0xC0, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x46}};
inline constexpr GUID IID_IStream{0x0000000C, 0x0000, 0x0000, {0xC0, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x46}};

HRESULT CoInitialize(void* pReserved);
// By COM's rule each successful call, S_FALSE included, is paired with one CoUninitialize on the
// same thread.
HRESULT CoInitializeEx(void* pReserved, DWORD dwModel);
void CoUninitialize();
// The object comes back as void*, so riid has to name the interface that the caller's variable
// really has; the compiler cannot check it.
HRESULT CoCreateInstance(REFCLSID rclsid, IUnknown* pOuter, DWORD dwContext, REFIID riid, void** ppObject);
// For memory that one side allocates and the other frees, such as the list from
// GetSupportedVersions. What the receiver gives to CoTaskMemFree has to come from here, not from
// new or malloc.
void* CoTaskMemAlloc(SIZE_T cbBytes);
void CoTaskMemFree(void* pMemory);

// ---- strings with their length in front, and variants ---------------------------------------------------------------
using BSTR = WCHAR*;
using VARIANT_BOOL = SHORT;
using VARTYPE = WORD;

// Finds the length by the terminator, so a text with a zero inside has to go through
// SysAllocStringLen.
BSTR SysAllocString(const WCHAR* szText);
BSTR SysAllocStringLen(const WCHAR* szText, UINT cch);
// cb counts bytes, not characters: 6 bytes make a string of 3 characters.
BSTR SysAllocStringByteLen(const char* pBytes, UINT cb);
// BSTR is just another name for WCHAR*, so the compiler takes any wide pointer here, though only a
// string from the SysAlloc functions has its length in front.
UINT SysStringLen(BSTR bstr);
UINT SysStringByteLen(BSTR bstr);
void SysFreeString(BSTR bstr);

// All 16 bits are set, so it does not equal TRUE, which is 1. Compare with VARIANT_FALSE instead.
inline constexpr VARIANT_BOOL VARIANT_TRUE = -1;
inline constexpr VARIANT_BOOL VARIANT_FALSE = 0;
inline constexpr VARTYPE VT_EMPTY = 0;
inline constexpr VARTYPE VT_NULL = 1;
inline constexpr VARTYPE VT_I4 = 3;
inline constexpr VARTYPE VT_BSTR = 8;
inline constexpr VARTYPE VT_BOOL = 11;
inline constexpr VARTYPE VT_UNKNOWN = 13;

// vt tells which member of the union is valid, so the two have to be set together: a wrong vt
// would make VariantClear treat a number as a pointer. With VT_EMPTY and VT_NULL no member counts.
struct VARIANT {
    VARTYPE vt;
    WORD wReserved1, wReserved2, wReserved3;
    union {
        LONG lVal;
        VARIANT_BOOL boolVal;
        BSTR bstrVal;
        IUnknown* punkVal;
        // Two pointers widen the union to 16 bytes; with the four WORDs in front that makes the 24
        // checked below.
        void* apReserved[2];
    };
};
static_assert(sizeof(VARIANT) == 24);
HRESULT VariantClear(VARIANT* pValue);   // frees what it holds and leaves it VT_EMPTY

// ---- XML documents ------------------------------------------------------------------------------------------------------
// "Not found" is S_FALSE and null. A document and its nodes belong to one thread at a time.
enum DOMNodeType { NODE_ELEMENT = 1, NODE_ATTRIBUTE = 2, NODE_TEXT = 3 };

// Declared ahead, because IXMLDOMNode hands out both of these and they in turn hand out nodes.
class IXMLDOMNodeList;
class IXMLDOMNamedNodeMap;

class IXMLDOMNode : public IUnknown {
public:
    // By COM's rule a BSTR handed out belongs to the caller, who frees it with SysFreeString.
    virtual HRESULT get_text(BSTR* pText) = 0;
    virtual HRESULT get_firstChild(IXMLDOMNode** ppChild) = 0;
    // S_FALSE passes SUCCEEDED, so a loop over siblings has to test for S_OK or a null pointer to
    // notice the end.
    virtual HRESULT get_nextSibling(IXMLDOMNode** ppSibling) = 0;
    virtual HRESULT get_childNodes(IXMLDOMNodeList** ppChildren) = 0;
    virtual HRESULT get_attributes(IXMLDOMNamedNodeMap** ppAttributes) = 0;
    virtual HRESULT get_xml(BSTR* pXml) = 0;
    virtual HRESULT get_parentNode(IXMLDOMNode** ppParent) = 0;
    virtual HRESULT get_baseName(BSTR* pName) = 0;
    virtual HRESULT get_namespaceURI(BSTR* pUri) = 0;
    // Passing a VARIANT by value copies the pointer in it, not the string. By COM's rule an input
    // stays the caller's, who still has to clear it.
    virtual HRESULT put_nodeValue(VARIANT value) = 0;
    virtual HRESULT appendChild(IXMLDOMNode* pChild, IXMLDOMNode** ppAppended) = 0;   // the answers of these two may be null
    virtual HRESULT removeChild(IXMLDOMNode* pChild, IXMLDOMNode** ppRemoved) = 0;
    virtual HRESULT selectSingleNode(BSTR query, IXMLDOMNode** ppNode) = 0;

protected:
    ~IXMLDOMNode() = default;
};

class IXMLDOMAttribute : public IXMLDOMNode {
public:
    virtual HRESULT put_value(VARIANT value) = 0;

protected:
    ~IXMLDOMAttribute() = default;
};

// Adds no operation of its own; its id serves to ask a node through QueryInterface whether it is a
// text.
class IXMLDOMText : public IXMLDOMNode {
protected:
    ~IXMLDOMText() = default;
};

class IXMLDOMElement : public IXMLDOMNode {
public:
    virtual HRESULT get_tagName(BSTR* pName) = 0;
    // VT_NULL tells a missing attribute from one whose text is empty.
    virtual HRESULT getAttribute(BSTR name, VARIANT* pValue) = 0;   // none: S_FALSE and VT_NULL
    virtual HRESULT setAttribute(BSTR name, VARIANT value) = 0;     // without a namespace, or a declaration
    virtual HRESULT removeAttribute(BSTR name) = 0;
    virtual HRESULT setAttributeNode(IXMLDOMAttribute* pAttribute, IXMLDOMAttribute** ppReplaced) = 0;   // the answer may be null

protected:
    ~IXMLDOMElement() = default;
};

class IXMLDOMNodeList : public IUnknown {
public:
    // Counts from 0, so the last node is at the length less 1.
    virtual HRESULT get_item(LONG lIndex, IXMLDOMNode** ppNode) = 0;
    virtual HRESULT get_length(LONG* plLength) = 0;

protected:
    ~IXMLDOMNodeList() = default;
};

class IXMLDOMNamedNodeMap : public IUnknown {
public:
    virtual HRESULT get_item(LONG lIndex, IXMLDOMNode** ppNode) = 0;
    virtual HRESULT get_length(LONG* plLength) = 0;
    virtual HRESULT getNamedItem(BSTR szName, IXMLDOMNode** ppNode) = 0;

protected:
    ~IXMLDOMNamedNodeMap() = default;
};

class IXMLDOMParseError : public IUnknown {
public:
    virtual HRESULT get_reason(BSTR* pReason) = 0;

protected:
    ~IXMLDOMParseError() = default;
};

class IXMLDOMDocument : public IXMLDOMNode {
public:
    // This and the next two switches steer how a document is loaded, so they are set before load
    // or loadXML.
    virtual HRESULT put_async(VARIANT_BOOL bAsync) = 0;
    virtual HRESULT put_validateOnParse(VARIANT_BOOL bValidate) = 0;
    virtual HRESULT put_resolveExternals(VARIANT_BOOL bResolve) = 0;
    // A successful HRESULT alone does not prove that the XML was well formed, as S_FALSE is one
    // too. Check *pbLoaded and ask get_parseError for the reason.
    virtual HRESULT load(VARIANT source, VARIANT_BOOL* pbLoaded) = 0;
    virtual HRESULT loadXML(BSTR xml, VARIANT_BOOL* pbLoaded) = 0;
    // The new node has no place in the tree until appendChild or setAttributeNode gives it one.
    virtual HRESULT createNode(VARIANT type, BSTR name, BSTR namespaceUri, IXMLDOMNode** ppNode) = 0;
    virtual HRESULT get_documentElement(IXMLDOMElement** ppElement) = 0;
    virtual HRESULT get_parseError(IXMLDOMParseError** ppError) = 0;

protected:
    ~IXMLDOMDocument() = default;
};

class IXMLDOMDocument2 : public IXMLDOMDocument {
public:
    // Both steer how selectSingleNode reads its query, so they are set before the first query that
    // uses a prefix.
    virtual HRESULT setProperty(BSTR name, VARIANT value) = 0;   // "SelectionLanguage", "SelectionNamespaces"

protected:
    ~IXMLDOMDocument2() = default;
};

// Looks up prefixes and URIs: first in the node pushed last, then among the prefixes declared outside of any push.
// Lengths: in, the room in the buffer with its terminator; out, the length without it. A null buffer only asks.
class IMXNamespaceManager : public IUnknown {
public:
    // Needs a matching popContext, or later lookups go on asking this node first.
    virtual HRESULT pushNodeContext(IXMLDOMNode* pNode, VARIANT_BOOL bDeep) = 0;
    virtual HRESULT popContext() = 0;
    virtual HRESULT declarePrefix(const WCHAR* szPrefix, const WCHAR* szUri) = 0;
    // To size the buffer, ask with null first: an answer of 3 means room for 4, since the
    // terminator is not counted in it.
    virtual HRESULT getPrefix(const WCHAR* szUri, LONG lIndex, WCHAR* szPrefix, int* pcchPrefix) = 0;       // E_FAIL: none
    virtual HRESULT getURI(const WCHAR* szPrefix, IXMLDOMNode* pContext, WCHAR* szUri, int* pcchUri) = 0;   // S_FALSE: unknown

protected:
    ~IMXNamespaceManager() = default;
};

inline constexpr GUID CLSID_DOMDocument60{0x88D96A05, 0xF192, 0x11D4, {0xA6, 0x5F, 0x00, 0x40, 0x96, 0x32, 0x51, 0xE5}};
inline constexpr GUID CLSID_DOMDocument30{0x5410D3A3, 0x8C01, 0x585C, {0xB5, 0x5E, 0x63, 0xE5, 0xAD, 0xDC, 0x0B, 0xA6}};
inline constexpr GUID CLSID_DOMDocument{0xF6D90F11, 0x9C73, 0x11D3, {0xB3, 0x2E, 0x00, 0xC0, 0x4F, 0x99, 0x0B, 0xB4}};
inline constexpr GUID IID_IXMLDOMNode{0x1840DA66, 0xEC44, 0x5C95, {0xB4, 0x47, 0x23, 0x6F, 0xF0, 0xE3, 0xCD, 0xFD}};
inline constexpr GUID IID_IXMLDOMElement{0xAB343E9B, 0xD5A3, 0x5494, {0x9F, 0x60, 0xCE, 0x7C, 0x4E, 0x69, 0x87, 0xE8}};
inline constexpr GUID IID_IXMLDOMNodeList{0x381B8BF2, 0xC59D, 0x5CB8, {0x84, 0xD8, 0x64, 0xC2, 0xA9, 0x3B, 0x8A, 0x51}};
inline constexpr GUID IID_IXMLDOMNamedNodeMap{0xAFF413B6, 0xB124, 0x5006, {0xA4, 0x48, 0x69, 0xD2, 0xAE, 0xFC, 0x8A, 0xCE}};
inline constexpr GUID IID_IXMLDOMParseError{0x526E568C, 0x8A75, 0x57A7, {0x8C, 0x52, 0xA3, 0x16, 0x37, 0xD3, 0x0D, 0xA3}};
inline constexpr GUID IID_IXMLDOMDocument{0x668F4239, 0x3E1C, 0x5094, {0x9D, 0x25, 0xAA, 0xFA, 0x0E, 0x23, 0x8C, 0xED}};
inline constexpr GUID IID_IXMLDOMDocument2{0x4FAB71BC, 0x5C93, 0x51AD, {0xA6, 0x8E, 0xF4, 0xED, 0xBA, 0x98, 0x21, 0x59}};
inline constexpr GUID IID_IXMLDOMAttribute{0x5310A6C7, 0xA7A7, 0x5325, {0xB6, 0xF3, 0x15, 0x7A, 0x17, 0xA1, 0xA6, 0xEA}};
inline constexpr GUID IID_IXMLDOMText{0xA8551B46, 0x5EE4, 0x5A06, {0xA5, 0xC5, 0x68, 0xA1, 0x5B, 0x26, 0x53, 0x43}};
inline constexpr GUID CLSID_MXNamespaceManager60{0x90C4F3C0, 0xC9AC, 0x5E43, {0xAD, 0x7C, 0x2A, 0x0C, 0x04, 0x04, 0x83, 0x72}};
inline constexpr GUID IID_IMXNamespaceManager{0xE1DCBB5C, 0x706D, 0x59EF, {0x9F, 0x77, 0x5F, 0x99, 0xF4, 0x36, 0x66, 0xE2}};

// ---- print tickets: what the system's ticket service asks of a driver ------------------------------------------------------
class IPrintTicketProvider : public IUnknown {
public:
    virtual HRESULT GetSupportedVersions(HANDLE hPrinter, INT** ppVersions, INT* pcVersions) = 0;   // CoTaskMemFree
    // nVersion is one of the versions that GetSupportedVersions listed.
    virtual HRESULT BindPrinter(HANDLE hPrinter, INT nVersion, DWORD* pdwOptions, DWORD* pdwDevModeFlags, INT* pcNamespaces,
                                BSTR** ppNamespaces) = 0;
    virtual HRESULT QueryDeviceNamespace(BSTR* pNamespace) = 0;
    // Sizes travel along because private driver data may follow a DEVMODEW, so sizeof(DEVMODEW)
    // can be too small. The result has to come from GlobalAlloc, unlike the list of versions.
    virtual HRESULT ConvertPrintTicketToDevMode(IXMLDOMDocument2* pTicket, ULONG cbIn, DEVMODEW* pIn, ULONG* pcbOut,
                                                DEVMODEW** ppOut) = 0;   // GlobalFree
    virtual HRESULT ConvertDevModeToPrintTicket(ULONG cbDevMode, DEVMODEW* pDevMode, IXMLDOMDocument2* pTicket) = 0;
    virtual HRESULT GetPrintCapabilities(IXMLDOMDocument2* pTicket, IXMLDOMDocument2** ppCapabilities) = 0;
    // No second document is handed out, so a corrected ticket can come back only in pTicket
    // itself.
    virtual HRESULT ValidatePrintTicket(IXMLDOMDocument2* pTicket) = 0;

protected:
    ~IPrintTicketProvider() = default;
};

inline constexpr GUID IID_IPrintTicketProvider{0xBB5116DB, 0x0A23, 0x4C3A, {0xA6, 0xB6, 0x89, 0xE5, 0x55, 0x8D, 0xFB, 0x5D}};
