/*
 * Copies names and raw bytes to callers, checking the room before the first write to a buffer.
 */
#include "platform/registry/Results.h"
#include <cstring>

namespace platform {

DWORD CopyName(std::u16string_view name, WCHAR* buffer, DWORD* size) {
    if (!buffer || !size) return ERROR_INVALID_PARAMETER;
    // The terminator needs room as well: "abc" fits from size 4 on, and with 3 the size stays
    // unchanged.
    if (*size <= name.size()) return ERROR_MORE_DATA;
    buffer[name.copy(buffer, name.size())] = 0;
    *size = static_cast<DWORD>(name.size());
    return ERROR_SUCCESS;
}

DWORD CopyData(std::span<const BYTE> data, BYTE* buffer, DWORD* size) {
    if (!size) return buffer ? ERROR_INVALID_PARAMETER : ERROR_SUCCESS;
    // Kept because the needed size replaces it even when the data doesn't fit.
    const DWORD room = *size;
    *size = static_cast<DWORD>(data.size());
    if (!buffer) return ERROR_SUCCESS;
    if (room < data.size()) return ERROR_MORE_DATA;
    if (!data.empty()) std::memcpy(buffer, data.data(), data.size());
    return ERROR_SUCCESS;
}

}   // namespace platform
