#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <optional>
#include "platform/base/CodePages.h"
#include "platform/format.h"

namespace {

template<class Character>
struct Conversion {
    bool left = false, zeros = false, plus = false, blank = false, alternate = false;
    std::size_t width = 0;
    std::optional<std::size_t> precision;
    bool wide = false;   // 64 bits
    Character type = 0;

    bool IsSigned() const { return type == 'd' || type == 'i'; }
};

// Writes one formatted text. What doesn't fit is dropped.
template<class Character>
class Formatter {
public:
    using Text = std::basic_string<Character>;
    using View = std::basic_string_view<Character>;

    Formatter(Character* szOut, SIZE_T cchOut, std::span<const FormatArgument> arguments)
        : m_out(szOut), m_room(cchOut - 1), m_arguments(arguments) {}

    int Write(const Character* format) {
        while (*format && m_written < m_room) {
            const Character* next = format + 1;
            if (*format == '%' && ReadConversion(next))
                WriteConversion();
            else
                Put(*format);
            format = next;
        }
        m_out[m_written] = 0;
        return static_cast<int>(std::min<std::size_t>(m_written, std::numeric_limits<int>::max()));
    }

private:
    // Leaves `p` alone when this is no conversion: the text is then copied as it stands.
    bool ReadConversion(const Character*& p) {
        const Character* at = p;
        m_conversion = {};
        while (ReadFlag(*at)) ++at;
        m_conversion.width = ReadCount(at);
        if (*at == '.') m_conversion.precision = ReadCount(++at);
        m_conversion.wide = at[0] == 'I' && at[1] == '6' && at[2] == '4';
        if (m_conversion.wide)
            at += 3;
        else if (*at == 'l' || *at == 'h' || *at == 'w')
            ++at;
        if (!*at || View(KNOWN_TYPES).find(*at) == View::npos) return false;
        m_conversion.type = *at;
        p = at + 1;
        return true;
    }

    bool ReadFlag(Character ch) {
        switch (ch) {
            case '-':
                return m_conversion.left = true;
            case '0':
                return m_conversion.zeros = true;
            case '+':
                return m_conversion.plus = true;
            case ' ':
                return m_conversion.blank = true;
            case '#':
                return m_conversion.alternate = true;
            default:
                return false;
        }
    }

    static std::size_t ReadCount(const Character*& p) {
        std::size_t count = 0;
        for (; *p >= '0' && *p <= '9'; ++p) count = std::min<std::size_t>(count * 10 + (*p - '0'), std::numeric_limits<int>::max());
        return count;
    }

    void WriteConversion() {
        if (m_conversion.type == '%') return Put('%');
        if (m_next == m_arguments.size()) return;
        const FormatArgument& argument = m_arguments[m_next++];
        switch (m_conversion.type) {
            case 's':
            case 'S':
                return WriteText(argument);
            case 'c':
                return WriteCharacter(static_cast<WCHAR>(argument.GetInteger()));
            case 'f':
                return WriteReal(argument);
            case 'p':
                return WritePointer(argument.GetInteger());
            default:
                return WriteInteger(argument.GetInteger());
        }
    }

    void WriteText(const FormatArgument& argument) {
        if (!argument.GetPointer()) return WriteField(Text(NULL_TEXT));
        const bool isA = argument.GetKind() == FormatArgument::Kind::TextA;
        if (isA)
            WriteText(static_cast<const char*>(argument.GetPointer()));
        else if (argument.GetKind() == FormatArgument::Kind::TextW)
            WriteText(static_cast<const WCHAR*>(argument.GetPointer()));
    }

    template<class Source>
    void WriteText(const Source* szText) {
        // A precision may stand for a missing terminator, so no more than that is looked at.
        const std::size_t most = m_conversion.precision.value_or(std::numeric_limits<std::ptrdiff_t>::max() / sizeof(Source));
        std::size_t length = 0;
        while (length < most && szText[length]) ++length;
        const std::basic_string_view<Source> text(szText, length);
        if constexpr (std::is_same_v<Source, Character>)
            WriteField(text);
        else if constexpr (std::is_same_v<Source, char>)
            WriteField(platform::FromAnsi(text));
        else
            WriteField(View(platform::ToAnsi(text)).substr(0, most));
    }

    void WriteCharacter(WCHAR ch) {
        if constexpr (std::is_same_v<Character, char>) {
            if (ch > 0xFF && ch < 0xFF80) return WriteField(platform::ToAnsi({&ch, 1}));   // neither a char nor a negative one
        }
        const Character character = static_cast<Character>(ch);
        WriteField(View(&character, 1));
    }

    void WritePointer(ULONGLONG value) {
        m_conversion.precision = 16;
        m_conversion.wide = true;
        m_conversion.type = 'X';
        m_conversion.alternate = false;
        WriteInteger(value);
    }

    void WriteInteger(ULONGLONG value) {
        const Character type = m_conversion.type;
        if (!m_conversion.wide)
            value = m_conversion.IsSigned() ? static_cast<ULONGLONG>(static_cast<LONG>(value)) : static_cast<DWORD>(value);
        const bool negative = m_conversion.IsSigned() && static_cast<LONGLONG>(value) < 0;
        const bool hexadecimal = type == 'x' || type == 'X';
        char digits[24];
        char* end = std::to_chars(digits, std::end(digits), negative ? 0 - value : value, hexadecimal ? 16 : 10).ptr;
        if (type == 'X') std::transform(digits, end, digits, [](char ch) { return ch >= 'a' ? ch - 'a' + 'A' : ch; });
        if (m_conversion.precision == std::size_t{0} && value == 0) end = digits;

        std::string sign = Sign(negative);
        if (hexadecimal && m_conversion.alternate && value != 0) sign = type == 'x' ? "0x" : "0X";
        const std::size_t length = end - digits, least = m_conversion.precision.value_or(0);
        if (least > length) return WriteNumber(sign, least - length, {digits, length});
        WriteNumber(sign, m_conversion.precision ? 0 : ZerosToWidth(sign.size() + length), {digits, length});
    }

    void WriteReal(const FormatArgument& argument) {
        const double value = argument.GetReal();
        const int precision = static_cast<int>(std::min<std::size_t>(m_conversion.precision.value_or(6), MAX_DECIMALS));
        std::string body(std::numeric_limits<double>::max_exponent10 + 3 + precision, 0);
        body.resize(std::to_chars(body.data(), body.data() + body.size(), std::fabs(value), std::chars_format::fixed, precision).ptr -
                    body.data());
        if (precision == 0 && m_conversion.alternate) body += '.';
        const std::string sign = Sign(std::signbit(value));
        WriteNumber(sign, std::isfinite(value) ? ZerosToWidth(sign.size() + body.size()) : 0, body);
    }

    std::string Sign(bool negative) const {
        if (negative) return "-";
        if (m_conversion.type != 'f' && !m_conversion.IsSigned()) return "";
        return m_conversion.plus ? "+" : m_conversion.blank ? " " : "";
    }

    std::size_t ZerosToWidth(std::size_t length) const {
        return m_conversion.zeros && !m_conversion.left && m_conversion.width > length ? m_conversion.width - length : 0;
    }

    void WriteNumber(std::string_view sign, std::size_t zeros, std::string_view digits) {
        const std::size_t length = sign.size() + zeros + digits.size();
        const std::size_t padding = m_conversion.width > length ? m_conversion.width - length : 0;
        if (!m_conversion.left) Repeat(' ', padding);
        for (char ch : sign) Put(ch);
        Repeat('0', zeros);
        for (char ch : digits) Put(ch);
        if (m_conversion.left) Repeat(' ', padding);
    }

    void WriteField(View text) {
        const std::size_t padding = m_conversion.width > text.size() ? m_conversion.width - text.size() : 0;
        if (!m_conversion.left) Repeat(' ', padding);
        for (Character ch : text) Put(ch);
        if (m_conversion.left) Repeat(' ', padding);
    }

    void Repeat(Character ch, std::size_t count) {
        while (count-- > 0 && m_written < m_room) Put(ch);
    }

    void Put(Character ch) {
        if (m_written < m_room) m_out[m_written++] = ch;
    }

    static constexpr std::size_t MAX_DECIMALS = 1100;   // no double has more
    static constexpr Character KNOWN_TYPES[] = {'d', 'i', 'u', 'x', 'X', 's', 'S', 'c', 'p', 'f', '%', 0};
    static constexpr Character NULL_TEXT[] = {'(', 'n', 'u', 'l', 'l', ')', 0};

    Character* m_out;
    std::size_t m_room, m_written = 0;
    std::span<const FormatArgument> m_arguments;
    std::size_t m_next = 0;
    Conversion<Character> m_conversion;
};

template<class Character>
int Format(Character* szOut, SIZE_T cchOut, const Character* szFormat, std::span<const FormatArgument> arguments) {
    return cchOut == 0 ? 0 : Formatter<Character>(szOut, cchOut, arguments).Write(szFormat);
}

}   // namespace

int FormatArgumentsA(char* szOut, SIZE_T cchOut, const char* szFormat, std::span<const FormatArgument> arguments) {
    return Format(szOut, cchOut, szFormat, arguments);
}
int FormatArgumentsW(WCHAR* szOut, SIZE_T cchOut, const WCHAR* szFormat, std::span<const FormatArgument> arguments) {
    return Format(szOut, cchOut, szFormat, arguments);
}
