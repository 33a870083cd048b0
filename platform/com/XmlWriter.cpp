/*
 * Turns a node and all below it into XML text in one walk. Enter writes what comes before the
 * children and Leave the end tag. m_bindings is a stack of the prefixes in force, and m_scopes
 * notes its height at each open element, so that Leave can cut it back. OpenElement writes the
 * element's own declarations first and then adds the ones that its name and attributes still lack.
 * The bindings are views into the tree's strings, so the tree must not change during a write.
 */
#include "platform/com/XmlWriter.h"
#include <algorithm>
#include "platform/com/XmlAttributes.h"
#include "platform/com/XmlText.h"

std::string XmlWriter::Write(xmlNode* pNode) {
    WalkXml(
        pNode, [this](xmlNode* pInner) { Enter(pInner); }, [this](const xmlNode* pInner) { Leave(pInner); });
    return std::move(m_out);
}

void XmlWriter::Enter(xmlNode* pNode) {
    // Separates the nodes at the top of a document, such as a comment and the root element.
    // Nothing precedes the first output.
    const bool bNewLine = !m_out.empty() && pNode->parent && pNode->parent->type == XML_DOCUMENT_NODE;
    if (bNewLine) m_out += '\n';
    switch (pNode->type) {
        case XML_DOCUMENT_NODE:
            if (pNode->doc->standalone != -1) m_out += "<?xml version=\"1.0\"?>";   // -1: loaded without this line
            return;
        case XML_ELEMENT_NODE:
            return OpenElement(pNode);
        case XML_ATTRIBUTE_NODE:
            return WriteAttribute(XmlAttributes::QualifiedName(pNode), XmlValue(pNode));
        case XML_COMMENT_NODE:
            return Add({"<!--", XmlValue(pNode), "-->"});
        case XML_PI_NODE:
            return Add({"<?", View(pNode->name), pNode->content ? " " : "", XmlValue(pNode), "?>"});
        default:
            Escape(XmlValue(pNode), false);
    }
}

void XmlWriter::Leave(const xmlNode* pNode) {
    if (pNode->type != XML_ELEMENT_NODE) return;
    // Tests the same condition as the end of OpenElement, where an element without children was
    // closed with "/>".
    if (pNode->children) Add({"</", XmlAttributes::QualifiedName(pNode), ">"});
    m_bindings.resize(m_scopes.back());
    m_scopes.pop_back();
}

void XmlWriter::OpenElement(const xmlNode* pElement) {
    const std::size_t own = m_bindings.size();
    m_scopes.push_back(own);
    Add({"<", XmlAttributes::QualifiedName(pElement)});
    for (const xmlNs* pDeclaration = pElement->nsDef; pDeclaration; pDeclaration = pDeclaration->next)
        Declare(View(pDeclaration->prefix), View(pDeclaration->href));
    // Runs even without a namespace: inside an element with a default namespace, such a child
    // needs xmlns="".
    Require(pElement->ns, own);
    const xmlNode* pFirst = Attributes(pElement);
    for (const xmlNode* pAttribute = pFirst; pAttribute; pAttribute = pAttribute->next)
        if (pAttribute->ns) Require(pAttribute->ns, own);
    for (const xmlNode* pAttribute = pFirst; pAttribute; pAttribute = pAttribute->next) {
        m_out += ' ';
        WriteAttribute(XmlAttributes::QualifiedName(pAttribute), XmlValue(pAttribute));
    }
    m_out += pElement->children ? ">" : "/>";
}

// What the element itself declares can't be declared again.
void XmlWriter::Require(const xmlNs* pName, std::size_t own) {
    const std::string_view prefix = pName ? View(pName->prefix) : std::string_view();
    const std::string_view uri = pName ? View(pName->href) : std::string_view();
    // Searched from the back, so that the innermost binding of a prefix wins.
    const auto found = std::find_if(m_bindings.rbegin(), m_bindings.rend(), [&](const Binding& known) { return known.prefix == prefix; });
    // The distance to rend is the index plus one. With own = 3, a binding at index 3 gives 4 > 3
    // and is the element's own; index 2 gives 3 and lies outside.
    const bool bOwn = found != m_bindings.rend() && std::size_t(m_bindings.rend() - found) > own;
    if (prefix == "xml" || bOwn || (found != m_bindings.rend() && found->uri == uri)) return;
    Declare(prefix, uri);
}

void XmlWriter::Declare(std::string_view prefix, std::string_view uri) {
    m_bindings.push_back({prefix, uri});
    m_out += ' ';
    WriteAttribute(prefix.empty() ? "xmlns" : "xmlns:" + std::string(prefix), uri);
}

void XmlWriter::WriteAttribute(std::string_view name, std::string_view value) {
    Add({name, "=\""});
    Escape(value, true);
    m_out += '"';
}

void XmlWriter::Add(std::initializer_list<std::string_view> pieces) {
    for (std::string_view piece : pieces) m_out += piece;
}

void XmlWriter::Escape(std::string_view text, bool bAttribute) {
    // A parser turns line breaks and tabs in attributes into blanks, and a carriage return
    // anywhere into a line feed. Written as references they survive.
    const std::string_view special = bAttribute ? "<>&\r\"\n\t" : "<>&\r";
    for (;;) {
        const std::size_t end = text.find_first_of(special);
        // Without a special character end is npos, and substr takes the whole rest.
        m_out += text.substr(0, end);
        if (end == text.npos) return;
        switch (text[end]) {
            case '<':
                m_out += "&lt;";
                break;
            case '>':
                m_out += "&gt;";
                break;
            case '&':
                m_out += "&amp;";
                break;
            case '"':
                m_out += "&quot;";
                break;
            default:
                // Reached by the control characters only: a line feed becomes "&#10;".
                Add({"&#", std::to_string(int{text[end]}), ";"});
        }
        text.remove_prefix(end + 1);
    }
}
