// The short lists that print-time prompts remember between jobs: singly linked, with one movable cursor.
// Modules hand these lists to each other: the order of the members is fixed. The kinds of nodes are in StoredNodes.h.
#pragma once
#include <new>
#include "api/NodeFields.h"
#include "common/Secrets.h"

template<class Node>
class CCursorList {
public:
    CCursorList() = default;
    ~CCursorList() { RemoveAll(); }
    CCursorList(const CCursorList&) = delete;
    CCursorList& operator=(const CCursorList&) = delete;

    bool IsEmpty() const { return !m_pHead; }
    DWORD GetCount() const { return m_dwCount; }

    // ---- the cursor ----
    void MoveFirst() { m_pCursor = m_pHead; }
    BOOL MoveNext();
    bool IsLast() const { return !m_pCursor || !m_pCursor->pNext; }
    BOOL GetCurrent(Node* pNode) const;

    // ---- adding behind the cursor, which moves to the new node. Texts are cut to their field ----
    template<class... Fields>
    BOOL Add(const Fields&... fields) {
        Node* pNode = Insert();
        if (pNode) SetFields(*pNode, fields...);
        return pNode != nullptr;
    }
    template<class... Fields>
    BOOL AddSecond(const Fields&... fields) {
        Node* pNode = Insert();
        if (pNode) SetSecondFields(*pNode, fields...);
        return pNode != nullptr;
    }
    BOOL AddCopies(const CCursorList& other);   // of all its nodes, in their order

    // ---- the first node's fields; FALSE for an empty list ----
    template<class... Fields>
    BOOL GetHead(Fields&&... fields) const {
        if (m_pHead) GetFields(*m_pHead, fields...);
        return m_pHead != nullptr;
    }
    template<class... Fields>
    BOOL GetHeadSecond(Fields&&... fields) const {
        if (m_pHead) GetSecondFields(*m_pHead, fields...);
        return m_pHead != nullptr;
    }

    BOOL RemoveHead();
    BOOL RemoveTail();
    void RemoveAll() {
        while (RemoveHead()) {}
    }

private:
    Node* Insert();
    void Delete(Node* pNode);

    DWORD m_dwCount = 0;
    Node* m_pHead = nullptr;
    Node* m_pCursor = nullptr;   // null only in an empty list
};

template<class Node>
BOOL CCursorList<Node>::MoveNext() {
    if (IsLast()) return FALSE;
    m_pCursor = m_pCursor->pNext;
    return TRUE;
}

template<class Node>
BOOL CCursorList<Node>::GetCurrent(Node* pNode) const {
    if (!m_pCursor) return FALSE;
    *pNode = *m_pCursor;
    return TRUE;
}

template<class Node>
Node* CCursorList<Node>::Insert() {
    Node* pNode = new (std::nothrow) Node{};
    if (!pNode) return nullptr;
    if (m_pCursor) {
        pNode->pNext = m_pCursor->pNext;
        m_pCursor->pNext = pNode;
    } else {
        m_pHead = pNode;
    }
    m_pCursor = pNode;
    ++m_dwCount;
    return pNode;
}

template<class Node>
BOOL CCursorList<Node>::AddCopies(const CCursorList& other) {
    for (const Node* pOther = other.m_pHead; pOther; pOther = pOther->pNext) {
        Node* const pNode = Insert();
        if (!pNode) return FALSE;
        Node* const pNext = pNode->pNext;
        *pNode = *pOther;
        pNode->pNext = pNext;
    }
    return TRUE;
}

template<class Node>
BOOL CCursorList<Node>::RemoveHead() {
    if (!m_pHead) return FALSE;
    Node* pHead = m_pHead;
    m_pHead = m_pCursor = pHead->pNext;
    Delete(pHead);
    return TRUE;
}

template<class Node>
BOOL CCursorList<Node>::RemoveTail() {
    MoveFirst();
    if (IsLast()) {
        RemoveHead();
        return TRUE;
    }
    while (m_pCursor->pNext->pNext) MoveNext();
    Delete(m_pCursor->pNext);
    m_pCursor->pNext = nullptr;
    return TRUE;
}

template<class Node>
void CCursorList<Node>::Delete(Node* pNode) {
    WipeMemory(pNode, sizeof *pNode);   // nodes hold passwords and codes
    delete pNode;
    --m_dwCount;
}
