// The children of a node, as they are at each call. Keeps its place, so that going through a list stays cheap.
#pragma once
#include "platform/com/ComObject.h"
#include "platform/com/XmlNodeCalls.h"

class XmlNodeList final : public ComObject<IXMLDOMNodeList, IID_IXMLDOMNodeList> {
public:
    explicit XmlNodeList(xmlNode* pParent) : m_pParent(pParent), m_pHeld(WrapNode(pParent)) {}
    ~XmlNodeList() override { m_pHeld->Release(); }
    HRESULT get_item(LONG lIndex, IXMLDOMNode** ppNode) override;
    HRESULT get_length(LONG* plLength) override;

private:
    void Refresh();

    xmlNode* m_pParent;
    IXMLDOMNode* m_pHeld;
    unsigned m_uChanges = 0;       // of the tree, when the members below were right
    xmlNode* m_pPlace = nullptr;   // null: before the first child
    LONG m_lPlace = 0;
    LONG m_lLength = -1;   // not counted yet
};
