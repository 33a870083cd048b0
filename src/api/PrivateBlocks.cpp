/*
 * Walks the blocks of a private area from header to header by their dwSize. Searches, the size sum
 * and the damage test share this walk, so nothing behind the first unsound header is found.
 * Pointers returned lead into the caller's area, not to copies.
 */
#include "api/PrivateBlocks.h"

bool PrivateBlockChain::Iterator::IsAtBlock() const {
    if (!HasHeader()) return false;
    const PD_HEADER* pHeader = **this;
    // The lower limit on dwSize keeps the walk moving, since a size of 0 would repeat forever; the
    // upper one keeps m_cbLeft from wrapping in operator++.
    return pHeader->dwSignature == PD_SIGNATURE && pHeader->dwSize >= sizeof(PD_HEADER) && pHeader->dwSize < m_cbLeft;
}

bool PrivateBlockChain::Iterator::IsAtDamage() const {
    if (!HasHeader() || IsAtBlock()) return false;
    const PD_HEADER* pHeader = **this;
    // With 100 bytes left, a size of 100 is no damage, but 101 is.
    const bool bFillsArea = pHeader->dwSignature == PD_SIGNATURE && pHeader->dwSize == m_cbLeft;
    return pHeader->dwSignature != 0 && !bFillsArea;
}

PrivateBlockChain::Iterator& PrivateBlockChain::Iterator::operator++() {
    const DWORD cbBlock = (**this)->dwSize;
    m_pBlock += cbBlock;
    m_cbLeft -= cbBlock;
    return *this;
}

DWORD PrivateBlockChain::GetUsedSize() const {
    DWORD cbUsed = 0;
    for (const PD_HEADER* pBlock : *this) cbUsed += pBlock->dwSize;
    return cbUsed;
}

bool PrivateBlockChain::IsDamaged() const {
    Iterator it = begin();
    while (it != end()) ++it;
    return it.IsAtDamage();
}

PD_HEADER* PrivateBlockChain::Find(WORD wMainID) const {
    for (PD_HEADER* pBlock : *this)
        if (pBlock->wMainID == wMainID) return pBlock;
    return nullptr;
}

PD_HEADER* PrivateBlockChain::Find(WORD wMainID, WORD wSubID) const {
    for (PD_HEADER* pBlock : *this)
        if (pBlock->wMainID == wMainID && pBlock->wSubID == wSubID) return pBlock;
    return nullptr;
}

PD_HEADER* FindPrivateBlockInArea(void* pArea, DWORD cbArea, WORD wMainID, WORD wSubID) {
    return PrivateBlockChain(pArea, cbArea).Find(wMainID, wSubID);
}
