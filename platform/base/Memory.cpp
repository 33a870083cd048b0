/*
 * Gives out global memory from malloc and calloc and keeps a record of each live block, so that
 * handles can be checked, sized, locked and freed. Two maps lead to the same record: one owns it
 * by memory address, the other points to it by handle. A fixed block's handle is its address; a
 * moveable block's handle is not, so its memory is reached through GlobalLock. After the parts
 * have stopped, the blocks still recorded are reported as leaks and freed.
 */
#include <cstdlib>
#include <mutex>
#include <unordered_map>
#include "platform/base/HostParts.h"

namespace {

constexpr DWORD ERROR_NOT_LOCKED = 158;

struct Block {
    void* address;
    SIZE_T size;
    bool moveable;
    UINT locks = 0;
};

// Every block that is still allocated. A moveable block's handle is the address of its entry here, which no memory shares.
class Blocks {
public:
    HGLOBAL Add(const Block& block) {
        const std::lock_guard guard(m_lock);
        const auto entry = m_byAddress.emplace(block.address, block).first;
        const HGLOBAL handle = block.moveable ? static_cast<HGLOBAL>(&entry->second) : block.address;
        m_byHandle.emplace(handle, &entry->second);
        return handle;
    }

    HGLOBAL FindHandle(const void* address) {
        const std::lock_guard guard(m_lock);
        const auto entry = m_byAddress.find(address);
        if (entry == m_byAddress.end()) return nullptr;
        return entry->second.moveable ? static_cast<HGLOBAL>(&entry->second) : entry->second.address;
    }

    // Runs use under the lock, so use must not call back into Blocks: the mutex is not recursive.
    template<class Result, class Use>
    Result With(HGLOBAL handle, Result otherwise, Use use) {
        const std::lock_guard guard(m_lock);
        const auto entry = m_byHandle.find(handle);
        if (entry == m_byHandle.end()) return SetLastError(ERROR_INVALID_HANDLE), otherwise;
        return use(*entry->second);
    }

    bool Remove(HGLOBAL handle) {
        const std::lock_guard guard(m_lock);
        const auto entry = m_byHandle.find(handle);
        if (entry == m_byHandle.end()) return false;
        // Read first, because erasing from m_byAddress destroys the record.
        void* address = entry->second->address;
        m_byHandle.erase(entry);
        m_byAddress.erase(address);
        std::free(address);
        return true;
    }

    void ReportAndFreeAll(std::vector<std::string>& leaks) {
        const std::lock_guard guard(m_lock);
        for (const auto& [address, block] : m_byAddress) {
            leaks.push_back("GlobalAlloc: a block of " + std::to_string(block.size) + " bytes");
            std::free(block.address);
        }
        m_byHandle.clear();
        m_byAddress.clear();
    }

private:
    std::mutex m_lock;
    // Owns the records. An unordered_map leaves its elements in place when it rehashes, and both
    // m_byHandle and the moveable handles rely on that; a container that moves them would leave
    // dangling pointers.
    std::unordered_map<const void*, Block> m_byAddress;
    std::unordered_map<HGLOBAL, Block*> m_byHandle;
};

Blocks& LiveBlocks() {
    static Blocks& blocks = *new Blocks;
    return blocks;
}

const platform::RegisterPart g_part({"memory", 0, nullptr, nullptr, [](auto& leaks) { LiveBlocks().ReportAndFreeAll(leaks); }});

}   // namespace

HGLOBAL GlobalAlloc(UINT uFlags, SIZE_T cbBytes) {
    if (platform::FailsAsPlanned("GlobalAlloc")) return nullptr;
    // malloc(0) may return null, which would look like a lack of memory. The record keeps the size
    // asked for, so GlobalSize still answers 0.
    const SIZE_T cbReal = cbBytes ? cbBytes : 1;
    void* address = uFlags & GMEM_ZEROINIT ? std::calloc(1, cbReal) : std::malloc(cbReal);
    if (!address) return SetLastError(ERROR_NOT_ENOUGH_MEMORY), nullptr;
    return LiveBlocks().Add({address, cbBytes, (uFlags & GMEM_MOVEABLE) != 0});
}

void* GlobalLock(HGLOBAL hMemory) {
    return LiveBlocks().With<void*>(hMemory, nullptr, [](Block& block) {
        // Adds 1 for a moveable block and 0 for a fixed one, whose locks are not counted.
        block.locks += block.moveable;
        return block.address;
    });
}

BOOL GlobalUnlock(HGLOBAL hMemory) {
    return LiveBlocks().With<BOOL>(hMemory, FALSE, [](Block& block) -> BOOL {
        if (!block.moveable) return TRUE;
        if (block.locks == 0) return SetLastError(ERROR_NOT_LOCKED), FALSE;
        // After two locks, the first unlock gives TRUE, the second FALSE with ERROR_SUCCESS and a
        // third FALSE with ERROR_NOT_LOCKED.
        if (--block.locks > 0) return TRUE;
        return SetLastError(ERROR_SUCCESS), FALSE;   // the last unlock: not a failure
    });
}

HGLOBAL GlobalFree(HGLOBAL hMemory) {
    if (!hMemory || LiveBlocks().Remove(hMemory)) return nullptr;
    SetLastError(ERROR_INVALID_HANDLE);
    return hMemory;
}

SIZE_T GlobalSize(HGLOBAL hMemory) {
    return LiveBlocks().With<SIZE_T>(hMemory, 0, [](const Block& block) { return block.size; });
}

HGLOBAL GlobalHandle(const void* pMemory) {
    const HGLOBAL handle = LiveBlocks().FindHandle(pMemory);
    if (!handle) SetLastError(ERROR_INVALID_HANDLE);
    return handle;
}
