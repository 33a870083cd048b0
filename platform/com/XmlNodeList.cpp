/*
 * Finds a node's children by index and counts them, keeping the last place and the count between
 * calls. Both hold only until the tree changes, so Refresh must run before either is used.
 */
#include "platform/com/XmlNodeList.h"

void XmlNodeList::Refresh() {
    const unsigned uChanges = XmlTree::Of(m_pParent).Changes();
    if (uChanges == m_uChanges) return;
    m_uChanges = uChanges;
    m_pPlace = nullptr;
    m_lLength = -1;
}

HRESULT XmlNodeList::get_item(LONG lIndex, IXMLDOMNode** ppNode) {
    Refresh();
    // After item 5, item 6 is one step on, while item 3 starts again from the first child.
    if (!m_pPlace || lIndex < m_lPlace) {
        m_pPlace = FirstChild(m_pParent);
        m_lPlace = 0;
    }
    xmlNode* pNode = lIndex < 0 ? nullptr : m_pPlace;
    LONG lPlace = m_lPlace;
    for (; pNode && lPlace < lIndex; ++lPlace) pNode = pNode->next;
    if (pNode) {
        m_pPlace = pNode;
        m_lPlace = lPlace;
    }
    return AnswerNode(pNode, ppNode);
}

HRESULT XmlNodeList::get_length(LONG* plLength) {
    Refresh();
    if (m_lLength < 0) {
        m_lLength = 0;
        for (const xmlNode* pNode = FirstChild(m_pParent); pNode; pNode = pNode->next) ++m_lLength;
    }
    *plLength = m_lLength;
    return S_OK;
}
