// Whether two names are one, whatever their letter case.
#pragma once
#include "platform/text.h"

namespace platform {

bool FoldAlike(const WCHAR* left, const WCHAR* right, std::size_t size);

// FoldName(left) == FoldName(right), without copies.
inline bool IsSameName(std::u16string_view left, std::u16string_view right) {
    return left.size() == right.size() && FoldAlike(left.data(), right.data(), left.size());
}

}   // namespace platform
