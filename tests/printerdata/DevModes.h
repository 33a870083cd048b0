// Device modes in buffers of exactly their size, so that the sanitizer sees every byte too much.
#pragma once
#include <algorithm>
#include <cstring>
#include <initializer_list>
#include <random>
#include <vector>
#include "api/PrivateBlocks.h"

using Bytes = std::vector<BYTE>;

// A test can write {id} for a block whose sub id is 0. The defaulted comparison lets whole lists
// of ids be compared in order.
struct BlockIds {
    WORD wMainID, wSubID = 0;
    bool operator==(const BlockIds&) const = default;
};

// The body is filled with the low byte of the main id.
inline Bytes MakeBlock(BlockIds ids, DWORD cbBlock, WORD wVersion = PD_VERSION) {
    Bytes block(cbBlock, static_cast<BYTE>(ids.wMainID));
    // The size in the header covers the whole block, header included, so cbBlock must be at least
    // sizeof(PD_HEADER).
    const PD_HEADER header = {PD_SIGNATURE, ids.wMainID, ids.wSubID, wVersion, 0, cbBlock};
    std::memcpy(block.data(), &header, sizeof header);
    return block;
}

template<class DevMode>
class TestDevMode {
public:
    // Lays the blocks end to end behind the public part; together they must not be longer than
    // cbArea. What they leave of the area stays zero, as the vector starts out zeroed.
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
    // For tests that cut or stretch the buffer. Pointers from Get, GetArea and At may be stale
    // afterwards.
    Bytes& GetBytes() { return m_bytes; }
    // Goes by dmSize and not by sizeof(DevMode), so it still finds the area after a test has
    // shortened the public part.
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

// A device mode of any size and version, with some bytes of the headers overwritten.
inline Bytes MakeDamagedDevMode(std::mt19937& random) {
    const auto Pick = [&](std::initializer_list<DWORD> values) { return values.begin()[random() % values.size()]; };
    // Repeated values weigh more: 220 comes up in half of the picks. 72 bytes are just enough to
    // hold the fields set below, up to dmDriverExtra.
    const DWORD cbPublic = Pick({220, 220, 220, 212, 156, 72}), cbArea = Pick({0, 15, 17, 2048, 6017, 9000, 10172, 10172, 10172, 65000});
    Bytes bytes(cbPublic + cbArea);
    DEVMODEW* pDevMode = reinterpret_cast<DEVMODEW*>(bytes.data());
    pDevMode->dmSpecVersion = static_cast<WORD>(Pick({0x400, 0x401}));
    pDevMode->dmSize = static_cast<WORD>(cbPublic);
    pDevMode->dmDriverExtra = static_cast<WORD>(cbArea);
    const WORD wVersion = static_cast<WORD>(Pick({283, 300, 346, 350, 351, 352}));
    for (DWORD dwAt = cbPublic; random() % 8;) {
        const DWORD dwID = Pick({1, 1, 1001, 20000, 60001, 60003, 60004}), cbBlock = Pick({16, 17, 204, 836, 1252, 4650, 6016});
        // dwAt moves on only by blocks that did fit, so the subtraction can't wrap around.
        if (bytes.size() - dwAt < cbBlock) break;
        const Bytes block = MakeBlock({static_cast<WORD>(dwID), static_cast<WORD>(random() % 2)}, cbBlock, wVersion);
        std::ranges::copy(block, bytes.begin() + dwAt);
        // Overwrites up to two of the block's first 16 bytes. dwAt then advances by the true size,
        // so a damaged size field no longer leads to the next block.
        for (DWORD n = random() % 3; n-- && random() % 2;) bytes[dwAt + random() % 16] = static_cast<BYTE>(Pick({0, 1, 0x7F, 0x80, 0xFF}));
        dwAt += cbBlock;
    }
    return bytes;
}

// Offsets at which two device modes differ: shorter to read than both of them.
inline std::vector<SIZE_T> GetDifferences(const Bytes& a, const Bytes& b) {
    std::vector<SIZE_T> offsets;
    // Runs to the longer length and counts every offset past the shorter one as a difference: {1,
    // 2, 3} and {1, 9} give 1 and 2. The length checks come first so that neither vector is read
    // past its end.
    for (SIZE_T n = 0; n < std::max(a.size(), b.size()); ++n)
        if (n >= a.size() || n >= b.size() || a[n] != b[n]) offsets.push_back(n);
    return offsets;
}
