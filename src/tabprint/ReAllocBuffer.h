// Collects bytes whose number isn't known beforehand.
#pragma once
#include <vector>
#include "platform/base.h"

class ReAllocBuffer {
public:
    static constexpr DWORD BLOCK_SIZE = 16384;

    ReAllocBuffer() { Reset(); }

    void Reset();
    DWORD WriteToBuffer(BYTE byte);                         // 1, or 0 when there is no memory left
    DWORD WriteToBuffer(const void* pData, DWORD cbData);   // the length, or 0 when nothing was written
    DWORD GetData(void* pTarget, DWORD cbTarget) const;     // the length; copies when the target takes all
    std::vector<BYTE> TakeData();                           // empty afterwards

private:
    std::vector<BYTE> m_data;   // reserves whole blocks
};
