// The attributes of an element as callers see them: its namespace declarations first, then the others, each in document
// order.
#pragma once
#include "platform/com/XmlTree.h"

namespace XmlAttributes {

LONG Count(const xmlNode* pElement);
xmlNode* At(xmlNode* pElement, LONG lIndex);
xmlNode* Find(xmlNode* pElement, std::string_view qualifiedName);

HRESULT SetValue(xmlNode* pAttribute, const std::string& value);
HRESULT Set(xmlNode* pElement, xmlNode* pAttribute);   // takes the place of one of the same name
void Remove(xmlNode* pElement, xmlNode* pAttribute);

std::string QualifiedName(const xmlNode* pNode);   // of an element or attribute
std::string_view NamespaceUri(const xmlNode* pNode);
bool IsDeclaration(std::string_view qualifiedName);

}   // namespace XmlAttributes
