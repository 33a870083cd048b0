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
    const std::string_view value =
        pNode->type == XML_DOCUMENT_NODE || pNode->type == XML_ELEMENT_NODE ? std::string_view() : XmlValue(pNode);
    switch (pNode->type) {
        case XML_DOCUMENT_NODE:
            if (pNode->doc->standalone != -1) m_out += "<?xml version=\"1.0\"?>\n";   // -1: loaded without this line
            break;
        case XML_ELEMENT_NODE:
            OpenElement(pNode);
            break;
        case XML_ATTRIBUTE_NODE:
            WriteAttribute(XmlAttributes::QualifiedName(pNode), value);
            break;
        case XML_COMMENT_NODE:
            ((m_out += "<!--") += value) += "-->";
            break;
        case XML_PI_NODE:
            (((m_out += "<?") += View(pNode->name)) += value.empty() ? "" : " ") += value, m_out += "?>";
            break;
        default:
            Escape(value, false);
    }
}

void XmlWriter::Leave(const xmlNode* pNode) {
    if (pNode->type == XML_ELEMENT_NODE) {
        if (pNode->children) ((m_out += "</") += XmlAttributes::QualifiedName(pNode)) += '>';
        m_bindings.resize(m_scopes.back());
        m_scopes.pop_back();
    }
    if (pNode->parent && pNode->parent->type == XML_DOCUMENT_NODE && pNode->next) m_out += '\n';
}

void XmlWriter::OpenElement(const xmlNode* pElement) {
    const std::size_t own = m_bindings.size();
    m_scopes.push_back(own);
    (m_out += '<') += XmlAttributes::QualifiedName(pElement);
    for (const xmlNs* pDeclaration = pElement->nsDef; pDeclaration; pDeclaration = pDeclaration->next)
        Declare(View(pDeclaration->prefix), View(pDeclaration->href));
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
    const auto found = std::find_if(m_bindings.rbegin(), m_bindings.rend(), [&](const Binding& known) { return known.prefix == prefix; });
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
    (m_out += name) += "=\"";
    Escape(value, true);
    m_out += '"';
}

void XmlWriter::Escape(std::string_view text, bool bAttribute) {
    const std::string_view special = bAttribute ? "<>&\r\"\n\t" : "<>&\r";
    for (;;) {
        const std::size_t end = text.find_first_of(special);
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
                (m_out += "&#") += std::to_string(int{text[end]}) + ';';
        }
        text.remove_prefix(end + 1);
    }
}
