#include "tabprint/ReAllocBuffer.h"
#include <algorithm>
#include <cstring>
#include <limits>
#include <utility>
#include "common/DebugLog.h"

void ReAllocBuffer::Reset() {
    m_data = {};
    m_data.reserve(BLOCK_SIZE);
}

DWORD ReAllocBuffer::WriteToBuffer(BYTE byte) { return WriteToBuffer(&byte, sizeof byte); }

DWORD ReAllocBuffer::WriteToBuffer(const void* pData, DWORD cbData) try {
    if (!pData || !cbData) return 0;
    const ULONGLONG cbNeeded = ULONGLONG{m_data.size()} + cbData;
    if (cbNeeded > std::numeric_limits<DWORD>::max()) throw std::bad_alloc();
    if (cbNeeded > m_data.capacity()) {
        const ULONGLONG cbWanted = std::max<ULONGLONG>(cbNeeded, m_data.capacity() * 2);
        m_data.reserve((cbWanted + BLOCK_SIZE - 1) / BLOCK_SIZE * BLOCK_SIZE);
    }
    const BYTE* const pBytes = static_cast<const BYTE*>(pData);
    m_data.insert(m_data.end(), pBytes, pBytes + cbData);
    return cbData;
} catch (const std::bad_alloc&) {
    DebugLogPrint("ReAllocBuffer::WriteToBuffer(): 'Memory reallocation failed!'\n");
    return 0;
}

DWORD ReAllocBuffer::GetData(void* pTarget, DWORD cbTarget) const {
    const DWORD cbData = static_cast<DWORD>(m_data.size());
    if (pTarget && cbData <= cbTarget) std::memcpy(pTarget, m_data.data(), cbData);
    return cbData;
}

std::vector<BYTE> ReAllocBuffer::TakeData() { return std::exchange(m_data, {}); }
