#include "platform/base/CodePages.h"
#include <iconv.h>
#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstring>
#include <map>
#include <memory>
#include <mutex>
#include <vector>
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/surrogates.h"

namespace {

constexpr UINT CODE_PAGES[] = {874, 932, 936, 949, 950, 852, 1250, 1251, 1252, 1253, 1254, 1255, 1256, 1257, 1258};

UINT Resolve(UINT codePage) { return codePage == CP_ACP ? host::Settings().ansiCodePage : codePage; }

bool IsKnown(UINT codePage) {
    return codePage == CP_UTF8 || std::find(std::begin(CODE_PAGES), std::end(CODE_PAGES), codePage) != std::end(CODE_PAGES);
}

template<class Character>
bool IsAscii(std::basic_string_view<Character> text) {
    return std::all_of(text.begin(), text.end(), [](Character ch) { return static_cast<std::make_unsigned_t<Character>>(ch) < 0x80; });
}

// One direction of one code page. Opening is slow, and a converter serves one thread at a time: so they are kept and lent out.
class Converter {
public:
    enum class Direction { ToUtf16, FromUtf16 };
    using Key = std::pair<UINT, Direction>;

    explicit Converter(Key key) : m_key(key), m_handle(Take(key)) {}
    ~Converter() {
        iconv(m_handle, nullptr, nullptr, nullptr, nullptr);
        const std::lock_guard guard(Idle().lock);
        Idle().handles[m_key].push_back(m_handle);
    }
    Converter(const Converter&) = delete;
    Converter& operator=(const Converter&) = delete;

    // Appends what `source` becomes. Where it can't go on, `replace` appends a replacement and answers the bytes to skip.
    template<class Text, class Replace>
    void Convert(std::string_view source, Text& result, Replace replace) {
        while (!source.empty()) {
            const int error = Step(&source, result);
            if (error == 0 || error == E2BIG) continue;
            Step(nullptr, result);   // a character may be held back
            source.remove_prefix(std::min(source.size(), replace(source)));
        }
        Step(nullptr, result);
    }

private:
    struct Pool {
        std::mutex lock;
        std::map<Key, std::vector<iconv_t>> handles;
    };

    static Pool& Idle() {
        static Pool& pool = *new Pool;
        return pool;
    }

    static iconv_t Take(Key key) {
        {
            const std::lock_guard guard(Idle().lock);
            auto& handles = Idle().handles[key];
            if (!handles.empty()) {
                const iconv_t handle = handles.back();
                handles.pop_back();
                return handle;
            }
        }
        const std::string name = "CP" + std::to_string(key.first);
        const bool toUtf16 = key.second == Direction::ToUtf16;
        const iconv_t handle = toUtf16 ? iconv_open("UTF-16LE", name.c_str()) : iconv_open(name.c_str(), "UTF-16LE");
        if (handle == reinterpret_cast<iconv_t>(-1)) throw std::runtime_error("The system cannot convert " + name + ".");
        return handle;
    }

    template<class Text>
    int Step(std::string_view* pSource, Text& result) {
        typename Text::value_type buffer[512];
        char* target = reinterpret_cast<char*>(buffer);
        std::size_t room = sizeof buffer, left = pSource ? pSource->size() : 0;
        char* source = pSource ? const_cast<char*>(pSource->data()) : nullptr;
        const bool failed = iconv(m_handle, pSource ? &source : nullptr, &left, &target, &room) == static_cast<std::size_t>(-1);
        const int error = failed ? errno : 0;
        result.append(buffer, (sizeof buffer - room) / sizeof *buffer);
        if (pSource) pSource->remove_prefix(pSource->size() - left);
        return error;
    }

    Key m_key;
    iconv_t m_handle;
};

template<class From, class To>
int Deliver(std::basic_string_view<From> text, To* target, int capacity) {
    if (capacity < 0 || text.size() > INT_MAX) return SetLastError(ERROR_INVALID_PARAMETER), 0;
    const int size = static_cast<int>(text.size());
    if (capacity == 0) return size;
    if (size > capacity) return SetLastError(ERROR_INSUFFICIENT_BUFFER), 0;
    std::copy(text.begin(), text.end(), target);
    return size;
}

template<class Character>
std::basic_string_view<Character> Measure(const Character* szText, int length) {
    return {szText, length < 0 ? std::char_traits<Character>::length(szText) + 1 : length};
}

}   // namespace

std::optional<std::u16string> platform::Decode(UINT codePage, std::string_view text) {
    codePage = Resolve(codePage);
    if (!IsKnown(codePage)) return std::nullopt;
    if (IsAscii(text)) return std::u16string(text.begin(), text.end());
    if (codePage == CP_UTF8) return Utf16FromUtf8(text);
    std::u16string result;
    Converter({codePage, Converter::Direction::ToUtf16}).Convert(text, result, [&](std::string_view) {
        result += u'\uFFFD';
        return std::size_t{1};
    });
    return result;
}

std::optional<platform::EncodedText> platform::Encode(UINT codePage, std::u16string_view text, std::string_view replacement) {
    codePage = Resolve(codePage);
    if (!IsKnown(codePage)) return std::nullopt;
    if (IsAscii(text)) return EncodedText{std::string(text.begin(), text.end())};
    if (codePage == CP_UTF8) return EncodedText{Utf8FromUtf16(text)};
    EncodedText result;
    const std::string_view units(reinterpret_cast<const char*>(text.data()), text.size() * sizeof(WCHAR));
    Converter({codePage, Converter::Direction::FromUtf16}).Convert(units, result.bytes, [&](std::string_view rest) {
        result.bytes += replacement;
        result.replaced = true;
        WCHAR pair[2] = {};
        std::memcpy(pair, rest.data(), std::min(rest.size(), sizeof pair));
        return IsFirstHalf(pair[0]) && IsSecondHalf(pair[1]) ? sizeof pair : sizeof(WCHAR);
    });
    return result;
}

std::u16string platform::FromAnsi(std::string_view text) { return Decode(CP_ACP, text).value_or(std::u16string()); }
std::string platform::ToAnsi(std::u16string_view text) { return Encode(CP_ACP, text).value_or(EncodedText()).bytes; }

int MultiByteToWideChar(UINT uCodePage, DWORD, const char* szSource, int cbSource, WCHAR* szTarget, int cchTarget) {
    if (platform::FailsAsPlanned("MultiByteToWideChar")) return 0;
    if (!szSource || cbSource == 0 || !IsKnown(Resolve(uCodePage))) return SetLastError(ERROR_INVALID_PARAMETER), 0;
    const std::string_view source = Measure(szSource, cbSource);
    if (IsAscii(source)) return Deliver(source, szTarget, cchTarget);
    return Deliver(std::u16string_view(*platform::Decode(uCodePage, source)), szTarget, cchTarget);
}

int WideCharToMultiByte(UINT uCodePage, DWORD, const WCHAR* szSource, int cchSource, char* szTarget, int cbTarget, const char* szDefault,
                        BOOL* pbUsedDefault) {
    if (platform::FailsAsPlanned("WideCharToMultiByte")) return 0;
    if (!szSource || cchSource == 0 || !IsKnown(Resolve(uCodePage))) return SetLastError(ERROR_INVALID_PARAMETER), 0;
    const std::u16string_view source = Measure(szSource, cchSource);
    if (pbUsedDefault) *pbUsedDefault = FALSE;
    if (IsAscii(source)) return Deliver(source, szTarget, cbTarget);
    const platform::EncodedText encoded = *platform::Encode(uCodePage, source, szDefault ? szDefault : "?");
    if (pbUsedDefault) *pbUsedDefault = encoded.replaced;
    return Deliver(std::string_view(encoded.bytes), szTarget, cbTarget);
}

UINT GetACP() { return host::Settings().ansiCodePage; }
