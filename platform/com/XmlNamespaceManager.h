// Finds the prefix of a URI and the URI of a prefix.
#pragma once
#include "platform/com/ComObject.h"
#include "platform/com/XmlNodeCalls.h"

class XmlNamespaceManager final : public ComObject<IMXNamespaceManager, IID_IMXNamespaceManager> {
public:
    XmlNamespaceManager();
    ~XmlNamespaceManager() override;
    HRESULT pushNodeContext(IXMLDOMNode* pNode, VARIANT_BOOL bDeep) override;
    HRESULT popContext() override;
    HRESULT declarePrefix(const WCHAR* szPrefix, const WCHAR* szUri) override;
    HRESULT getPrefix(const WCHAR* szUri, LONG lIndex, WCHAR* szPrefix, int* pcchPrefix) override;
    HRESULT getURI(const WCHAR* szPrefix, IXMLDOMNode* pContext, WCHAR* szUri, int* pcchUri) override;

private:
    struct Binding {
        std::string prefix, uri;
    };
    struct Context {
        IXMLDOMNode* pHeld;   // null: the base, which no node stands for
        bool bDeep;
        std::vector<Binding> declared;
    };
    template<class Visit>
    bool Search(Visit visit) const;
    const char* FindUri(const char* szPrefix) const;   // of a prefix that is declared

    std::vector<Context> m_contexts{Context{nullptr, false, {}}};
};

HRESULT CreateXmlNamespaceManager(REFIID riid, void** ppObject);
