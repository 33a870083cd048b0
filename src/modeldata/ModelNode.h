// A model description in memory: its elements with their texts, free of the XML document that they came from.
#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "platform/com.h"

struct ModelNode {
    std::u16string name;       // empty for comments and loose text
    std::u16string capitals;   // the name in capitals
    std::u16string text;       // of the element and everything in it
    std::u16string label;      // its attribute "name"
    std::vector<ModelNode> children;

    const ModelNode* FindChild(std::u16string_view name) const;       // the first of exactly this name
    const ModelNode* FindChildLike(std::u16string_view part) const;   // the first whose name contains the part, in any letter case
};

ModelNode ReadModelNode(IXMLDOMNode* pNode, int cLevelsBelow);
