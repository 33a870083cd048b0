#include "printticket/provider/PrintSchema.h"
#include <initializer_list>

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

}   // namespace

ElementKind GetElementKind(std::u16string_view localName) {
    for (unsigned kind = 1; kind < std::size(ELEMENT_RULES); ++kind)
        if (ELEMENT_RULES[kind].name == localName) return static_cast<ElementKind>(kind);
    return Other;
}

bool MayHold(ElementKind parent, ElementKind child) {
    return ELEMENT_RULES[static_cast<unsigned>(parent)].children >> static_cast<unsigned>(child) & 1;
}
