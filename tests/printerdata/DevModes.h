// Device modes in buffers of exactly their size, so that the sanitizer sees every byte too much.
#pragma once
#include <cstring>
#include <initializer_list>
#include <utility>
#include <vector>
#include "printerdata/PrivateBlocks.h"

using Bytes = std::vector<BYTE>;

struct BlockIds {
    WORD wMainID, wSubID = 0;
    bool operator==(const BlockIds&) const = default;
};

// The body is filled with the low byte of the main id.
inline Bytes MakeBlock(BlockIds ids, DWORD cbBlock, WORD wVersion = PD_VERSION) {
    Bytes block(cbBlock, static_cast<BYTE>(ids.wMainID));
    const PD_HEADER header = {PD_SIGNATURE, ids.wMainID, ids.wSubID, wVersion, 0, cbBlock};
    std::memcpy(block.data(), &header, sizeof header);
    return block;
}

template<class DevMode>
class TestDevMode {
public:
    explicit TestDevMode(std::initializer_list<Bytes> blocks = {}, WORD cbArea = PD_AREA_SIZE) : m_bytes(sizeof(DevMode) + cbArea) {
        Get()->dmSpecVersion = 0x401;
        Get()->dmDriverVersion = 0x103;
        Get()->dmSize = sizeof(DevMode);
        Get()->dmDriverExtra = cbArea;
        SIZE_T cbUsed = sizeof(DevMode);
        for (const Bytes& block : blocks) {
            std::memcpy(m_bytes.data() + cbUsed, block.data(), block.size());
            cbUsed += block.size();
        }
    }

    DevMode* Get() { return reinterpret_cast<DevMode*>(m_bytes.data()); }
    DevMode* operator->() { return Get(); }
    Bytes& GetBytes() { return m_bytes; }
    BYTE* GetArea() { return m_bytes.data() + Get()->dmSize; }
    PD_HEADER* At(DWORD dwOffset) { return reinterpret_cast<PD_HEADER*>(GetArea() + dwOffset); }

private:
    Bytes m_bytes;
};
using TestDevModeW = TestDevMode<DEVMODEW>;
using TestDevModeA = TestDevMode<DEVMODEA>;

template<class DevMode>
std::vector<BlockIds> GetBlockIds(DevMode* pDevMode) {
    std::vector<BlockIds> ids;
    for (const PD_HEADER* pBlock : PrivateBlockChain(pDevMode)) ids.push_back({pBlock->wMainID, pBlock->wSubID});
    return ids;
}
