#include "platform/com/XmlAttributes.h"
#include "platform/com/XmlText.h"

namespace {

constexpr std::string_view DECLARATIONS = "http://www.w3.org/2000/xmlns/";

std::string_view DeclaredPrefix(std::string_view name) { return name == "xmlns" ? std::string_view() : name.substr(6); }

xmlNs* FindDeclaration(const xmlNode* pElement, std::string_view prefix) {
    xmlNs* pDeclaration = pElement->nsDef;
    while (pDeclaration && View(pDeclaration->prefix) != prefix) pDeclaration = pDeclaration->next;
    return pDeclaration;
}

bool HasName(const xmlNode* pAttribute, std::string_view name) {
    const std::string_view local = View(pAttribute->name);
    const std::string_view prefix = pAttribute->ns ? View(pAttribute->ns->prefix) : std::string_view();
    if (prefix.empty()) return name == local;
    return name.size() == prefix.size() + 1 + local.size() && name.starts_with(prefix) && name[prefix.size()] == ':' &&
           name.ends_with(local);
}

xmlNode* NewValue(xmlNode* pAttribute, const std::string& value) {
    xmlNode* pText = xmlNewDocText(pAttribute->doc, XmlChars(value));
    if (pText) pText->parent = pAttribute;
    return pText;
}

// A prefix can't be bound to nothing, and "xml" is bound for good.
bool CanDeclare(std::string_view name, std::string_view uri) { return name == "xmlns" || (!uri.empty() && name != "xmlns:xml"); }

void LinkAttribute(xmlNode* pElement, xmlNode* pAttribute) {
    auto* pNew = reinterpret_cast<xmlAttr*>(pAttribute);
    pAttribute->parent = pElement;
    xmlNode* pLast = Attributes(pElement);
    if (!pLast) {
        pElement->properties = pNew;
        return;
    }
    while (pLast->next) pLast = pLast->next;
    pLast->next = pAttribute;
    pAttribute->prev = pLast;
}

}   // namespace

namespace XmlAttributes {

LONG Count(const xmlNode* pElement) {
    LONG lCount = 0;
    for (const xmlNs* pDeclaration = pElement->nsDef; pDeclaration; pDeclaration = pDeclaration->next) ++lCount;
    for (const xmlNode* pAttribute = Attributes(pElement); pAttribute; pAttribute = pAttribute->next) ++lCount;
    return lCount;
}

xmlNode* At(xmlNode* pElement, LONG lIndex) {
    if (lIndex < 0) return nullptr;
    for (xmlNs* pDeclaration = pElement->nsDef; pDeclaration; pDeclaration = pDeclaration->next)
        if (lIndex-- == 0) return XmlTree::Of(pElement).DeclarationNode(pElement, pDeclaration);
    xmlNode* pAttribute = Attributes(pElement);
    while (pAttribute && lIndex-- > 0) pAttribute = pAttribute->next;
    return pAttribute;
}

xmlNode* Find(xmlNode* pElement, std::string_view name) {
    if (IsDeclaration(name)) {
        xmlNs* pDeclaration = FindDeclaration(pElement, DeclaredPrefix(name));
        return pDeclaration ? XmlTree::Of(pElement).DeclarationNode(pElement, pDeclaration) : nullptr;
    }
    xmlNode* pAttribute = Attributes(pElement);
    while (pAttribute && !HasName(pAttribute, name)) pAttribute = pAttribute->next;
    return pAttribute;
}

HRESULT SetValue(xmlNode* pAttribute, const std::string& value) {
    const std::string_view name = View(pAttribute->name);
    xmlNs* pDeclaration = nullptr;
    if (IsDeclaration(name) && pAttribute->parent) {
        if (!CanDeclare(name, value)) return E_INVALIDARG;
        pDeclaration = FindDeclaration(pAttribute->parent, DeclaredPrefix(name));
    }
    xmlNode* pText = NewValue(pAttribute, value);
    if (!pText) return E_OUTOFMEMORY;
    xmlFreeNodeList(pAttribute->children);
    pAttribute->children = pAttribute->last = pText;
    if (!pDeclaration) return S_OK;
    xmlFree(const_cast<xmlChar*>(pDeclaration->href));
    pDeclaration->href = xmlStrdup(XmlChars(value));
    return S_OK;
}

HRESULT Set(xmlNode* pElement, xmlNode* pAttribute) {
    const std::string name = QualifiedName(pAttribute);
    const bool bDeclaration = IsDeclaration(name);
    if (bDeclaration && !CanDeclare(name, XmlValue(pAttribute))) return E_INVALIDARG;
    if (xmlNode* pFormer = Find(pElement, name)) Remove(pElement, pFormer);
    if (!bDeclaration) {
        LinkAttribute(pElement, pAttribute);
        return S_OK;
    }
    return XmlTree::Of(pElement).Declare(pElement, pAttribute, DeclaredPrefix(name), std::string(XmlValue(pAttribute))) ? S_OK
                                                                                                                        : E_OUTOFMEMORY;
}

void Remove(xmlNode* pElement, xmlNode* pAttribute) {
    XmlTree& tree = XmlTree::Of(pElement);
    const std::string_view name = View(pAttribute->name);
    if (IsDeclaration(name)) {
        tree.Undeclare(pElement, FindDeclaration(pElement, DeclaredPrefix(name)));
        return;
    }
    xmlUnlinkNode(pAttribute);
    tree.DropIfUnused(pAttribute);
}

std::string QualifiedName(const xmlNode* pNode) {
    std::string name;
    if (pNode->ns && pNode->ns->prefix) name.append(View(pNode->ns->prefix)) += ':';
    return name.append(View(pNode->name));
}

std::string_view NamespaceUri(const xmlNode* pNode) {
    if (pNode->type != XML_ELEMENT_NODE && pNode->type != XML_ATTRIBUTE_NODE) return {};
    if (pNode->type == XML_ATTRIBUTE_NODE && IsDeclaration(View(pNode->name))) return DECLARATIONS;
    return pNode->ns ? View(pNode->ns->href) : std::string_view();
}

bool IsDeclaration(std::string_view name) { return name == "xmlns" || name.starts_with("xmlns:"); }

}   // namespace XmlAttributes
