/*
 * Runs an XPath query from one node and answers a single node of the result set.
 * ParseSelectionNames turns a string of xmlns declarations into a small document whose root
 * carries them. Select reads them from the tree's m_selectionNames and registers their prefixes
 * before it evaluates the query. Context and result belong to smart pointers, so each early return
 * frees them.
 */
#include "platform/com/XmlSelection.h"
#include <libxml/xpath.h>
#include <libxml/xpathInternals.h>
#include "platform/com/XmlLoader.h"
#include "platform/com/XmlNodeCalls.h"
#include "platform/com/XmlText.h"

namespace {

struct ContextFree {
    void operator()(xmlXPathContext* pContext) const { xmlXPathFreeContext(pContext); }
};
struct ResultFree {
    void operator()(xmlXPathObject* pResult) const { xmlXPathFreeObject(pResult); }
};

}   // namespace

// The declarations stand as in a start tag, so that is what reads them.
std::shared_ptr<xmlDoc> ParseSelectionNames(BSTR declarations) {
    std::u16string element = u"<names ";
    element.append(declarations ? declarations : u"", SysStringLen(declarations)).append(u"/>");
    const BSTR text = SysAllocStringLen(element.data(), static_cast<UINT>(element.size()));
    XmlDocPtr names = XmlLoader().LoadText(text);
    SysFreeString(text);
    return names;
}

HRESULT XmlNodeCalls::Select(xmlNode* pNode, BSTR query, IXMLDOMNode** ppNode) {
    *ppNode = nullptr;
    const std::unique_ptr<xmlXPathContext, ContextFree> context(xmlXPathNewContext(pNode->doc));
    if (!context) return E_OUTOFMEMORY;
    context->node = pNode;
    context->error = [](void*, auto) {};   // else it goes to stderr
    // A declaration without a prefix is skipped: in XPath 1.0 a bare name in a query means no
    // namespace.
    if (const auto& names = XmlTree::Of(pNode).m_selectionNames)
        for (const xmlNs* pName = xmlDocGetRootElement(names.get())->nsDef; pName; pName = pName->next)
            if (pName->prefix) xmlXPathRegisterNs(context.get(), pName->prefix, pName->href);

    const std::string expression = XmlFromBstr(query);
    const std::unique_ptr<xmlXPathObject, ResultFree> result(xmlXPathEval(XmlChars(expression), context.get()));
    // A query that yields a number, a string or a boolean, such as count(a), fails here. An empty
    // node set passes and reaches AnswerNode as null.
    if (!result || result->type != XPATH_NODESET) return E_FAIL;
    xmlNode* pFound = xmlXPathNodeSetIsEmpty(result->nodesetval) ? nullptr : result->nodesetval->nodeTab[0];
    if (pFound && pFound->type == XML_NAMESPACE_DECL) pFound = nullptr;   // a copy, gone with the result
    return AnswerNode(pFound, ppNode);
}
