/*
 * Escapes the blanks in an address up to its first "#" or "?" and leaves the rest as it is: "a
 * b.htm#c d" becomes "a%20b.htm#c d".
 */
#include "platform/kernel/TextResults.h"
#include "platform/shell.h"

HRESULT UrlEscapeA(const char* szUrl, char* szEscaped, DWORD* pcchEscaped, DWORD dwFlags) {
    if (!szUrl || !pcchEscaped || dwFlags != (URL_ESCAPE_SPACES_ONLY | URL_DONT_ESCAPE_EXTRA_INFO)) return E_INVALIDARG;
    const std::string_view url = szUrl;
    const std::size_t end = std::min(url.find_first_of("#?"), url.size());
    std::string escaped;
    for (const char character : url.substr(0, end)) character == ' ' ? escaped += "%20" : escaped += character;
    escaped += url.substr(end);
    const DWORD cchEscaped = *pcchEscaped;
    *pcchEscaped = platform::GiveText(escaped, szEscaped, cchEscaped);
    // A count above the text's length includes the final zero and means that the buffer was too
    // small.
    return *pcchEscaped > escaped.size() ? E_POINTER : S_OK;
}
