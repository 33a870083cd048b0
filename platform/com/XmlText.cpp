/*
 * Converts texts between BSTR and the UTF-8 of the trees, and collects the text of a node. Both
 * directions first test the whole text for plain ASCII and then copy it character by character;
 * the rest takes the full conversion. XmlInnerText walks the tree and puts a blank where the node
 * flags say that white space was dropped.
 */
#include "platform/com/XmlText.h"
#include <algorithm>

namespace {

// Surrogate halves pass, so characters beyond U+FFFF stay whole.
bool IsXmlCharacter(WCHAR ch) { return ch >= 0x20 ? ch < 0xFFFE : ch == '\t' || ch == '\n' || ch == '\r'; }

// Nearly every text passes: one look at all of it costs less than a test of each character.
bool IsPlain(std::u16string_view text) {
    unsigned uOthers = 0;
    for (const WCHAR ch : text) uOthers |= (ch < 0x20) | (ch > 0x7E);
    return uOthers == 0;
}

std::string_view Trim(std::string_view text) {
    const std::size_t first = text.find_first_not_of(g_xmlBlanks);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(g_xmlBlanks) - first + 1);
}

bool IsText(const xmlNode* pNode) { return pNode->type == XML_TEXT_NODE; }

}   // namespace

BSTR NewBstr(std::string_view text) {
    unsigned char uUnion = 0;
    for (const char ch : text) uUnion |= static_cast<unsigned char>(ch);
    // UTF-8 sets the top bit in each byte of a character beyond ASCII, so one such byte shows up
    // in the union.
    if (uUnion & 0x80) {
        const std::u16string wide = Utf16FromUtf8(text);
        return SysAllocStringLen(wide.data(), static_cast<UINT>(wide.size()));
    }
    BSTR bstr = SysAllocStringLen(nullptr, static_cast<UINT>(text.size()));
    if (bstr) std::copy(text.begin(), text.end(), bstr);
    return bstr;
}

HRESULT AnswerText(std::string_view text, BSTR* pText) {
    *pText = NewBstr(text);
    return *pText ? S_OK : E_OUTOFMEMORY;
}

std::string XmlFromBstr(BSTR text) {
    const std::u16string_view given(text, SysStringLen(text));
    if (IsPlain(given)) return std::string(given.begin(), given.end());
    std::u16string wide(given);
    std::replace_if(
        wide.begin(), wide.end(), [](WCHAR ch) { return !IsXmlCharacter(ch); }, u'\uFFFD');
    return Utf8FromUtf16(wide);
}

bool XmlFromVariant(const VARIANT& value, std::string& text) {
    if (value.vt != VT_BSTR) return false;
    text = XmlFromBstr(value.bstrVal);
    return true;
}

std::string_view XmlValue(const xmlNode* pNode) {
    // libxml2 keeps the value of an attribute in a text child, not in content; without a child the
    // value is empty.
    if (pNode->type != XML_ATTRIBUTE_NODE) return View(pNode->content);
    return pNode->children ? View(pNode->children->content) : std::string_view();
}

std::string XmlInnerText(xmlNode* pNode) {
    const xmlNode* pOnly = FirstChild(pNode);
    if (pOnly && !pOnly->next && IsText(pOnly)) return std::string(Trim(XmlValue(pOnly)));

    std::string text;
    bool bBlank = false;
    const auto enter = [&](const xmlNode* pInner) {
        // An xmlDoc shares only its first fields with xmlNode, so extra must not be read from it.
        if (pInner->type == XML_DOCUMENT_NODE) return;
        bBlank |= (pInner->extra & XML_BLANK_BEFORE) != 0;
        if (!IsText(pInner)) return;
        // With "a" and "b" in two text nodes and XML_BLANK_BEFORE on the second, the result is "a
        // b". Several marks in a row still give one blank.
        if (bBlank) text += ' ';
        bBlank = false;
        text += XmlValue(pInner);
    };
    const auto leave = [&](const xmlNode* pInner) {
        if (pInner->type == XML_ELEMENT_NODE) bBlank |= (pInner->extra & XML_BLANK_AT_END) != 0;
    };
    WalkXml(pNode, enter, leave);
    return std::string(Trim(text));
}
