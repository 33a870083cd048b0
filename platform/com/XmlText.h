// Texts in and out of XML trees: the platform's are UTF-16, the trees' UTF-8.
#pragma once
#include <string>
#include <string_view>
#include "platform/com/XmlTree.h"

inline constexpr std::string_view g_xmlBlanks = " \t\r\n";

// Marks of white space that was dropped while loading: between two texts it still counts as a blank.
inline constexpr unsigned short XML_BLANK_BEFORE = 1;   // right before this node
inline constexpr unsigned short XML_BLANK_AT_END = 2;   // after the last child of this element

BSTR NewBstr(std::string_view text);   // null when memory is short
HRESULT AnswerText(std::string_view text, BSTR* pText);
std::string XmlFromBstr(BSTR text);   // characters that XML can't hold become U+FFFD
bool XmlFromVariant(const VARIANT& value, std::string& text);
std::string_view XmlValue(const xmlNode* pNode);   // of an attribute, a text, a comment, a processing instruction
std::string XmlInnerText(xmlNode* pNode);          // texts below the node, in order, the ends trimmed
