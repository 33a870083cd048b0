/*
 * Holds the element names of the Print Schema with the children each may have, and looks up the
 * namespace URIs that the driver knows. An ElementKind is both the index of its row in the table
 * and the number of its bit in a set of children, so enum and table must change together.
 * ReadSchemaHost rewrites the private URI in place and so belongs before any use of it.
 */
#include "printticket/provider/PrintSchema.h"
#include <initializer_list>
#include <iterator>
#include "common/DriverKey.h"
#include "common/TextConvert.h"

namespace {

using enum ElementKind;

constexpr unsigned SetOf(std::initializer_list<ElementKind> kinds) {
    unsigned set = 0;
    for (const ElementKind kind : kinds) set |= 1u << static_cast<unsigned>(kind);
    return set;
}

struct ElementRule {
    std::u16string_view name;
    unsigned children;
};
constexpr ElementRule ELEMENT_RULES[] = {
    // in the order of ElementKind
    {u"", 0},
    {u"Feature", SetOf({Feature, Option, Property})},
    {u"Option", SetOf({Property, ScoredProperty})},
    {u"ParameterDef", SetOf({Property})},
    {u"ParameterInit", SetOf({Value})},
    {u"ParameterRef", 0},
    {u"PrintCapabilities", SetOf({Feature, ParameterDef, Property})},
    {u"PrintTicket", SetOf({Feature, ParameterInit, Property})},
    {u"Property", SetOf({Property, Value})},
    {u"ScoredProperty", SetOf({ParameterRef, Property, ScoredProperty, Value})},
    {u"Value", 0},
};

bool IsHostName(std::u16string_view host) {
    return !host.empty() && host.find_first_not_of(u"abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789.-:") == host.npos;
}

}   // namespace

// PRIVATE_URI and the names made by Priv hold the address of this array, so new text reaches them
// without further steps.
WCHAR g_szPrivateUri[300] = u"http://schemas.velmora.example/printers/DuRerevo/v_1_0_";

void ReadSchemaHost() {
    // The static makes the lambda run once, even with several threads; a refused host isn't read
    // again and leaves the default.
    static const bool bRead = [] {
        const std::u16string host = WidenByValue(ReadDriverText("SchemaHost"));
        if (!IsHostName(host)) return false;
        FormatW(g_szPrivateUri, std::size(g_szPrivateUri), u"http://%s/printers/DuRerevo/v_1_0_", host.c_str());
        return true;
    }();
    (void)bRead;
}

const WCHAR* FindSchemaUri(std::u16string_view uri) {
    // Returns the constant itself, so that later comparisons can succeed by address alone.
    for (const WCHAR* szUri : {PSF_URI, PSK_URI, XSI_URI, XSD_URI, PRIVATE_URI})
        if (uri == szUri) return szUri;
    return nullptr;
}

ElementKind GetElementKind(std::u16string_view localName) {
    for (unsigned kind = 1; kind < std::size(ELEMENT_RULES); ++kind)
        if (ELEMENT_RULES[kind].name == localName) return static_cast<ElementKind>(kind);
    return Other;
}

bool CheckChildKind(ElementKind parent, ElementKind child) {
    // Option's set is 256 + 512 = 768: shifted by 8 for Property it ends in 1, by 10 for Value it
    // is 0. Other has an empty set and is in none, so it fails on either side.
    return ELEMENT_RULES[static_cast<unsigned>(parent)].children >> static_cast<unsigned>(child) & 1;
}
