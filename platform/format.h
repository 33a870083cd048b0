// The printf family of the platform, type-safe: the formatter knows each argument's real type, so a text of the
// other width is converted instead of misread. %s is text of the format's own width, %S of the other one.
#pragma once
#include <array>
#include <concepts>
#include <span>
#include <type_traits>
#include "platform/types.h"

class FormatArgument {
public:
    enum class Kind { Integer, Real, Pointer, TextA, TextW };

    template<class T>
    requires(std::integral<T> || std::is_enum_v<T>) FormatArgument(T value)
        : m_kind(Kind::Integer), m_integer(static_cast<ULONGLONG>(value)), m_real(static_cast<double>(value)) {}
    FormatArgument(double value) : m_kind(Kind::Real), m_real(value) {}
    FormatArgument(const char* szText) : FormatArgument(Kind::TextA, szText) {}
    FormatArgument(const BYTE* szText) : FormatArgument(Kind::TextA, szText) {}
    FormatArgument(const WCHAR* szText) : FormatArgument(Kind::TextW, szText) {}
    FormatArgument(const void* pointer) : FormatArgument(Kind::Pointer, pointer) {}
    FormatArgument(std::nullptr_t) : FormatArgument(Kind::Pointer, nullptr) {}

    Kind GetKind() const { return m_kind; }
    ULONGLONG GetInteger() const { return m_integer; }   // of a pointer: its address
    double GetReal() const { return m_real; }
    const void* GetPointer() const { return m_pointer; }

private:
    FormatArgument(Kind kind, const void* pointer)
        : m_kind(kind), m_integer(reinterpret_cast<std::uintptr_t>(pointer)), m_pointer(pointer) {}

    Kind m_kind;
    ULONGLONG m_integer = 0;
    double m_real = 0;
    const void* m_pointer = nullptr;
};

int FormatArgumentsA(char* szOut, SIZE_T cchOut, const char* szFormat, std::span<const FormatArgument> arguments);
int FormatArgumentsW(WCHAR* szOut, SIZE_T cchOut, const WCHAR* szFormat, std::span<const FormatArgument> arguments);

// Both answer the units written without the terminator; the text is always terminated and cut at capacity - 1.
template<class... Args>
int FormatA(char* szOut, SIZE_T cchOut, const char* szFormat, const Args&... args) {
    const std::array<FormatArgument, sizeof...(Args)> arguments{FormatArgument(args)...};
    return FormatArgumentsA(szOut, cchOut, szFormat, arguments);
}
template<class... Args>
int FormatW(WCHAR* szOut, SIZE_T cchOut, const WCHAR* szFormat, const Args&... args) {
    const std::array<FormatArgument, sizeof...(Args)> arguments{FormatArgument(args)...};
    return FormatArgumentsW(szOut, cchOut, szFormat, arguments);
}
