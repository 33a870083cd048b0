// A number for a text, the same in every process and for good.
#pragma once
#include <string_view>
#include "platform/types.h"

namespace platform {

constexpr ULONGLONG HashText(std::u16string_view text) {
    ULONGLONG hash = 0xCBF29CE484222325;
    for (const WCHAR character : text) hash = (hash ^ character) * 0x100000001B3;
    return hash;
}

}   // namespace platform
