/*
 * Converts texts between UTF-8 and the platform's UTF-16, and puts error codes into words. Both
 * conversions make a buffer for the longest possible result and cut it to the length that the
 * platform returns. A return of 0, as for an empty text, therefore gives an empty text.
 */
#include "host/PlatformText.h"
#include <strings.h>
#include <map>

std::u16string ToPlatform(const std::string& text) {
    std::u16string wide(text.size(), 0);   // never more units than bytes
    wide.resize(MultiByteToWideChar(CP_UTF8, 0, text.data(), static_cast<int>(text.size()), wide.data(), static_cast<int>(wide.size())));
    return wide;
}

std::string ToUtf8(const std::u16string& text) {
    // One unit takes at most three bytes, as "€" does; a surrogate pair has two units but takes
    // only four.
    std::string narrow(text.size() * 3, 0);
    narrow.resize(WideCharToMultiByte(CP_UTF8, 0, text.data(), static_cast<int>(text.size()), narrow.data(),
                                      static_cast<int>(narrow.size()), nullptr, nullptr));
    return narrow;
}

std::runtime_error PlatformError(const std::string& whatFailed, DWORD error) {
    constexpr DWORD WIN32_RESULT = 0x8007;   // in the high word of an HRESULT: the low one is an error code
    // 0x80070005 becomes 5, which is ERROR_ACCESS_DENIED, so both forms of a code find the same
    // reason.
    if (error >> 16 == WIN32_RESULT) error &= 0xFFFF;
    static const std::map<DWORD, const char*> reasons{
        {ERROR_FILE_NOT_FOUND, "it doesn't exist"},
        {ERROR_PATH_NOT_FOUND, "its folder doesn't exist"},
        {ERROR_ACCESS_DENIED, "access is denied"},
        {ERROR_NOT_ENOUGH_MEMORY, "there isn't enough memory"},
        {ERROR_INVALID_DATA, "its data are damaged"},
        {ERROR_SHARING_VIOLATION, "another program is using it"},
        {ERROR_DISK_FULL, "the disk is full"},
        {ERROR_REGISTRY_IO_FAILED, "the store can't be read or written"},
        {ERROR_MOD_NOT_FOUND, "it isn't a library that can be loaded, or needs one that is missing"},
        {ERROR_DLL_INIT_FAILED, "it refused to start"},
    };
    const auto reason = reasons.find(error);
    return std::runtime_error(whatFailed + ": " + (reason == reasons.end() ? "error " + std::to_string(error) : reason->second) + ".");
}

bool IsSameWord(const std::string& a, const std::string& b) { return !strcasecmp(a.c_str(), b.c_str()); }

std::string Join(const std::vector<std::string>& words) {
    std::string text;
    // The comma depends on the text so far, so empty words at the start leave none.
    for (const std::string& word : words) text += (text.empty() ? "" : ", ") + word;
    return text;
}
