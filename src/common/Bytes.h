// What is stored and sent, as the bytes that it has in memory.
#pragma once
#include <ranges>
#include <span>
#include <type_traits>
#include "platform/base.h"

// Of a number or packed record; of a text or list, those of its elements.
template<class T>
std::span<const BYTE> AsBytes(const T& object) {
    if constexpr (std::ranges::contiguous_range<const T>) {
        const std::span elements(object);
        return {reinterpret_cast<const BYTE*>(elements.data()), elements.size_bytes()};
    } else {
        static_assert(std::is_trivially_copyable_v<T>);
        return {reinterpret_cast<const BYTE*>(&object), sizeof object};
    }
}
