/*
 * Makes an element, attribute or text that has no parent yet, so the caller has to link or drop
 * it. For elements and attributes ReadName first checks the name and finds its namespace. Other
 * types, bad names and failed allocations give null.
 */
#include "platform/com/XmlNodeFactory.h"
#include "platform/com/XmlAttributes.h"

namespace {

struct NodeName {
    std::string local;
    xmlNs* pNamespace = nullptr;
    bool bValid = false;
};

NodeName ReadName(XmlTree& tree, LONG lType, const std::string& name, std::string_view uri) {
    // Refuses names with a second colon, such as "a:b:c", so the first colon found below is the
    // only one.
    if (xmlValidateQName(XmlChars(name), 0) != 0) return {};
    if (lType == NODE_ATTRIBUTE && XmlAttributes::IsDeclaration(name)) return {name, nullptr, true};
    const std::size_t colon = name.find(':');
    const std::string_view prefix = colon == name.npos ? std::string_view() : std::string_view(name).substr(0, colon);
    if (prefix == "xml") uri = View(XML_XML_NAMESPACE);
    // Without a URI "a" is valid but "p:a" isn't, as its prefix would stand for nothing.
    if (uri.empty()) return {name, nullptr, prefix.empty()};
    if (lType == NODE_ATTRIBUTE && prefix.empty()) return {name, nullptr, true};   // written without prefix it is in no namespace
    // For "p:a" this leaves "a"; without a colon npos + 1 is 0 and the name stays whole.
    return {name.substr(colon + 1), tree.GetName(prefix, uri), true};
}

}   // namespace

xmlNode* NewXmlNode(XmlTree& tree, LONG lType, const std::string& name, std::string_view uri) {
    xmlDoc* pDocument = tree.DocumentNode()->doc;
    if (lType == NODE_TEXT) return xmlNewDocText(pDocument, nullptr);
    if (lType != NODE_ELEMENT && lType != NODE_ATTRIBUTE) return nullptr;

    const NodeName parts = ReadName(tree, lType, name, uri);
    if (!parts.bValid) return nullptr;
    xmlNode* pNode = lType == NODE_ELEMENT ? xmlNewDocNode(pDocument, nullptr, XmlChars(parts.local), nullptr)
                                           : reinterpret_cast<xmlNode*>(xmlNewDocProp(pDocument, XmlChars(parts.local), nullptr));
    if (pNode) pNode->ns = parts.pNamespace;
    return pNode;
}
