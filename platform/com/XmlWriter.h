// Writes a node as text. Declares every prefix that the names below it use and that isn't declared there already.
#pragma once
#include <initializer_list>
#include "platform/com/XmlTree.h"

class XmlWriter {
public:
    std::string Write(xmlNode* pNode);

private:
    struct Binding {
        std::string_view prefix, uri;
    };
    void Enter(xmlNode* pNode);
    void Leave(const xmlNode* pNode);
    void OpenElement(const xmlNode* pElement);
    void Require(const xmlNs* pName, std::size_t own);
    void Declare(std::string_view prefix, std::string_view uri);
    void WriteAttribute(std::string_view name, std::string_view value);
    void Add(std::initializer_list<std::string_view> pieces);
    void Escape(std::string_view text, bool bAttribute);

    std::string m_out;
    std::vector<Binding> m_bindings{{"", ""}};
    std::vector<std::size_t> m_scopes;   // how many bindings there were outside of each open element
};
