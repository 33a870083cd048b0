// Strings that carry their size: a 32-bit byte count, the text, a terminator. Callers hold the address of the text.
#include <cstdlib>
#include <cstring>
#include <limits>
#include "platform/com.h"
#include "platform/com/LiveObjects.h"

namespace {

using Size = std::uint32_t;

char* Block(BSTR bstr) { return reinterpret_cast<char*>(bstr) - sizeof(Size); }

BSTR Allocate(const void* pText, std::uint64_t cb) {
    if (cb > std::numeric_limits<std::int32_t>::max()) return nullptr;
    char* block = static_cast<char*>(std::malloc(sizeof(Size) + cb + sizeof(WCHAR)));
    if (!block) return nullptr;
    const Size size = static_cast<Size>(cb);
    std::memcpy(block, &size, sizeof size);
    char* text = block + sizeof size;
    if (pText)
        std::memcpy(text, pText, size);
    else
        std::memset(text, 0, size);
    std::memset(text + size, 0, sizeof(WCHAR));
    platform::g_liveObjects.strings.fetch_add(1, std::memory_order_relaxed);
    return reinterpret_cast<BSTR>(text);
}

}   // namespace

BSTR SysAllocString(const WCHAR* szText) { return szText ? Allocate(szText, wcslen(szText) * sizeof(WCHAR)) : nullptr; }

BSTR SysAllocStringLen(const WCHAR* szText, UINT cch) { return Allocate(szText, std::uint64_t{cch} * sizeof(WCHAR)); }

BSTR SysAllocStringByteLen(const char* pBytes, UINT cb) { return Allocate(pBytes, cb); }

UINT SysStringByteLen(BSTR bstr) {
    if (!bstr) return 0;
    Size size;
    std::memcpy(&size, Block(bstr), sizeof size);
    return size;
}

UINT SysStringLen(BSTR bstr) { return SysStringByteLen(bstr) / sizeof(WCHAR); }

void SysFreeString(BSTR bstr) {
    if (!bstr) return;
    std::free(Block(bstr));
    platform::g_liveObjects.strings.fetch_sub(1, std::memory_order_relaxed);
}
