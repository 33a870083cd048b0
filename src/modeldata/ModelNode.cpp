#include "modeldata/ModelNode.h"

#include <algorithm>
#include "common/ComPtr.h"
#include "modeldata/ModelText.h"

static std::u16string ReadLabel(IXMLDOMElement* pElement) {
    static constexpr WCHAR LABEL_ATTRIBUTE[] = TEXT("name");
    ComPtr<IXMLDOMNamedNodeMap> attributes;
    ComPtr<IXMLDOMNode> attribute;
    BStr text;
    pElement->get_attributes(attributes.Out());
    if (attributes) attributes->getNamedItem(BStr(LABEL_ATTRIBUTE).Get(), attribute.Out());
    if (attribute) attribute->get_text(text.Out());
    return std::u16string(text.View());
}

ModelNode ReadModelNode(IXMLDOMNode* pNode, int cLevelsBelow) {
    ModelNode node;
    if (const auto element = ComPtr<IXMLDOMNode>::Share(pNode).As<IXMLDOMElement>(IID_IXMLDOMElement)) {
        BStr name, text;
        element->get_tagName(name.Out());
        element->get_text(text.Out());
        node.name = name.View();
        node.capitals = Condense(node.name, {});
        node.text = text.View();
        node.label = ReadLabel(element.Get());
    }
    if (cLevelsBelow == 0) return node;
    ComPtr<IXMLDOMNode> child;
    pNode->get_firstChild(child.Out());
    while (child) {
        node.children.push_back(ReadModelNode(child.Get(), cLevelsBelow - 1));
        ComPtr<IXMLDOMNode> next;
        child->get_nextSibling(next.Out());
        child = std::move(next);
    }
    return node;
}

const ModelNode* ModelNode::FindChild(std::u16string_view wanted) const {
    const auto found = std::ranges::find(children, wanted, &ModelNode::name);
    return found == children.end() ? nullptr : &*found;
}

const ModelNode* ModelNode::FindChildLike(std::u16string_view part) const {
    const std::u16string capitals = Condense(part, {});
    const auto found = std::ranges::find_if(children, [&](const ModelNode& child) { return Contains(child.capitals, capitals); });
    return found == children.end() ? nullptr : &*found;
}
