// A growable array of owned pointers. An entry is empty, holds one element, or holds a block of several.
// Modules hand these arrays to each other: the order of the members is fixed.
#pragma once
#include <algorithm>
#include <limits>
#include <memory>
#include <new>
#include "platform/types.h"

template<class T>
class COwnedPtrArray {
public:
    COwnedPtrArray() = default;
    ~COwnedPtrArray() {
        if (OwnsElements()) RemoveAll();
    }
    COwnedPtrArray(const COwnedPtrArray&) = delete;
    COwnedPtrArray& operator=(const COwnedPtrArray&) = delete;

    LONG GetCount() const { return m_nCount; }
    T* operator[](LONG nIndex) const { return IsIndex(nIndex) ? m_pEntries[nIndex].pElement : nullptr; }
    LONG GetElementCount(LONG nIndex) const;   // elements behind one entry

    bool OwnsElements() const { return m_dwFlags & OWNS_ELEMENTS; }
    void SetOwnsElements(bool bOwns) { m_dwFlags = bOwns ? OWNS_ELEMENTS : 0; }

    // An index that isn't one means the end. The new count; 0: nothing was inserted and the element stays the caller's.
    LONG InsertElementAt(T* pElement, LONG nElements = 1, LONG nIndex = -1);
    // Opens nEntries entries of nElements each and answers the first new element; null when memory ran out.
    T* InsertAt(LONG nEntries, LONG nElements, LONG nIndex, bool bAllocate, bool bZero);

    // Both delete what they remove, whoever owns the rest. A negative index means the last nEntries. The new count, or -1.
    LONG RemoveAt(LONG nIndex, LONG nEntries = 1);
    BOOL Remove(T* pElement);
    void RemoveAll();
    void ReleaseAll();   // forgets the elements without deleting them

    BOOL Move(LONG nTo, LONG nFrom);   // those between close the gap
    void Swap(LONG nFirst, LONG nSecond);

private:
    struct Entry {
        T* pElement;
        LONG nElements;   // 0: a single one, made by itself
    };
    static constexpr DWORD OWNS_ELEMENTS = 1;

    // Objects that delete themselves through their own table only come singly.
    static constexpr bool DeletesItself() {
        static_assert(sizeof(T) > 0, "the element's class must be known");
        return requires(T * p) { p->ScalarDeletingDestructor(1u); };
    }
    static constexpr LONG MaxElements() { return DeletesItself() ? 1 : std::numeric_limits<LONG>::max(); }

    bool IsIndex(LONG nIndex) const { return nIndex >= 0 && nIndex < m_nCount; }
    LONG RoundUp(LONG nCount) const { return (nCount + m_nGrowStep - 1) / m_nGrowStep * m_nGrowStep; }
    Entry* OpenGap(LONG nIndex, LONG nEntries);
    void CloseGap(LONG nIndex, LONG nEntries);
    static bool Allocate(Entry& entry, LONG nElements, bool bZero);
    static void Delete(Entry& entry);

    std::unique_ptr<Entry[]> m_pEntries;
    LONG m_nCount = 0;
    LONG m_nCapacity = 0;   // a multiple of the grow step
    LONG m_nGrowStep = 4;
    LONG m_nShrinkSlack = 8;   // free entries that a removal leaves in place
    DWORD m_dwFlags = OWNS_ELEMENTS;
};

template<class T>
LONG COwnedPtrArray<T>::GetElementCount(LONG nIndex) const {
    if (!IsIndex(nIndex)) return 0;
    const Entry& entry = m_pEntries[nIndex];
    return entry.nElements ? entry.nElements : entry.pElement != nullptr;
}

template<class T>
LONG COwnedPtrArray<T>::InsertElementAt(T* pElement, LONG nElements, LONG nIndex) {
    if (nElements < 1 || nElements > MaxElements()) return 0;
    Entry* pEntry = OpenGap(nIndex, 1);
    if (!pEntry) return 0;
    *pEntry = {pElement, nElements == 1 ? 0 : nElements};
    return m_nCount;
}

template<class T>
T* COwnedPtrArray<T>::InsertAt(LONG nEntries, LONG nElements, LONG nIndex, bool bAllocate, bool bZero) {
    if (nElements > MaxElements()) return nullptr;
    if (nEntries < 0) nEntries = 1;
    Entry* pFirst = OpenGap(nIndex, nEntries);
    if (!pFirst || nEntries == 0) return nullptr;
    for (Entry* pEntry = pFirst; bAllocate && pEntry != pFirst + nEntries; ++pEntry) {
        if (Allocate(*pEntry, nElements, bZero)) continue;
        std::for_each(pFirst, pEntry, Delete);
        CloseGap(static_cast<LONG>(pFirst - m_pEntries.get()), nEntries);
        return nullptr;
    }
    return pFirst->pElement;
}

template<class T>
LONG COwnedPtrArray<T>::RemoveAt(LONG nIndex, LONG nEntries) {
    if (nIndex > m_nCount) return -1;
    const LONG nStart = nIndex < 0 ? m_nCount - nEntries : nIndex;
    nEntries = std::min(nEntries, m_nCount - nStart);
    if (nEntries <= 0) return m_nCount;
    if (nStart < 0 || nEntries == m_nCount) {
        RemoveAll();
        return 0;
    }
    std::for_each_n(&m_pEntries[nStart], nEntries, Delete);
    CloseGap(nStart, nEntries);
    return m_nCount;
}

template<class T>
BOOL COwnedPtrArray<T>::Remove(T* pElement) {
    for (LONG i = 0; i < m_nCount; ++i)
        if (m_pEntries[i].pElement == pElement) return RemoveAt(i) >= 0;
    return FALSE;
}

template<class T>
void COwnedPtrArray<T>::RemoveAll() {
    std::for_each_n(m_pEntries.get(), m_nCount, Delete);
    ReleaseAll();
}

template<class T>
void COwnedPtrArray<T>::ReleaseAll() {
    m_pEntries.reset();
    m_nCount = m_nCapacity = 0;
}

template<class T>
BOOL COwnedPtrArray<T>::Move(LONG nTo, LONG nFrom) {
    if (!IsIndex(nTo) || !IsIndex(nFrom) || nTo == nFrom) return FALSE;
    Entry* const p = m_pEntries.get();
    if (nTo < nFrom)
        std::rotate(p + nTo, p + nFrom, p + nFrom + 1);
    else
        std::rotate(p + nFrom, p + nFrom + 1, p + nTo + 1);
    return TRUE;
}

template<class T>
void COwnedPtrArray<T>::Swap(LONG nFirst, LONG nSecond) {
    if (IsIndex(nFirst) && IsIndex(nSecond)) std::swap(m_pEntries[nFirst], m_pEntries[nSecond]);
}

// Makes room for empty entries, in a larger table when it must; null when there is no memory for one.
template<class T>
auto COwnedPtrArray<T>::OpenGap(LONG nIndex, LONG nEntries) -> Entry* {
    if (nIndex < 0 || nIndex > m_nCount) nIndex = m_nCount;
    if (!m_pEntries || nEntries > m_nCapacity - m_nCount) {
        const LONG nCapacity = RoundUp(m_nCount + nEntries);
        std::unique_ptr<Entry[]> pEntries(new (std::nothrow) Entry[nCapacity]());
        if (!pEntries) return nullptr;
        std::copy_n(m_pEntries.get(), m_nCount, pEntries.get());
        m_pEntries = std::move(pEntries);
        m_nCapacity = nCapacity;
    }
    Entry* const pGap = &m_pEntries[nIndex];
    std::copy_backward(pGap, m_pEntries.get() + m_nCount, m_pEntries.get() + m_nCount + nEntries);
    std::fill_n(pGap, nEntries, Entry{});
    m_nCount += nEntries;
    return pGap;
}

template<class T>
void COwnedPtrArray<T>::CloseGap(LONG nIndex, LONG nEntries) {
    Entry* const pGap = &m_pEntries[nIndex];
    std::copy(pGap + nEntries, m_pEntries.get() + m_nCount, pGap);
    m_nCount -= nEntries;
    if (m_nCount >= m_nCapacity - m_nShrinkSlack) return;
    const LONG nCapacity = RoundUp(m_nCount);
    std::unique_ptr<Entry[]> pEntries(new (std::nothrow) Entry[nCapacity]());
    if (!pEntries) return;   // the larger table serves as well
    std::copy_n(m_pEntries.get(), m_nCount, pEntries.get());
    m_pEntries = std::move(pEntries);
    m_nCapacity = nCapacity;
}

template<class T>
bool COwnedPtrArray<T>::Allocate(Entry& entry, LONG nElements, bool bZero) try {
    if (nElements < 2)
        entry.pElement = bZero ? new T() : new T;
    else
        entry = {bZero ? new T[nElements]() : new T[nElements], nElements};
    return true;
} catch (...) { return false; }

template<class T>
void COwnedPtrArray<T>::Delete(Entry& entry) {
    if constexpr (DeletesItself()) {
        if (entry.pElement) entry.pElement->ScalarDeletingDestructor(1);
    } else if (entry.nElements) {
        delete[] entry.pElement;
    } else {
        delete entry.pElement;
    }
    entry = {};
}

static_assert(sizeof(COwnedPtrArray<BYTE>) == 32);
