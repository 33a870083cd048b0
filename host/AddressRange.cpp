#include "host/AddressRange.h"
#include <arpa/inet.h>
#include "host/Command.h"

namespace {

std::optional<std::uint32_t> ParseAddress(const std::string& text) {
    in_addr address{};
    if (inet_pton(AF_INET, text.c_str(), &address) != 1) return {};
    return ntohl(address.s_addr);
}

std::optional<int> ParsePrefix(const std::string& text) {
    constexpr int LONGEST = 32;
    if (text.empty() || text.size() > 2 || text.find_first_not_of("0123456789") != text.npos || std::stoi(text) > LONGEST) return {};
    return std::stoi(text);
}

}   // namespace

std::optional<AddressRange> AddressRange::Parse(const std::string& text) {
    const std::size_t mark = text.find_first_of("-/");
    const auto first = ParseAddress(text.substr(0, mark));
    if (!first || mark == text.npos) return {};   // host names may have a hyphen
    const std::string end = text.substr(mark + 1);
    if (text[mark] == '/') {
        const auto prefix = ParsePrefix(end);
        if (!prefix) throw UsageError("'" + text + "' is no network");
        const auto hosts = static_cast<std::uint32_t>((std::uint64_t{1} << (32 - *prefix)) - 1);
        return AddressRange(*first & ~hosts, *first | hosts);
    }
    const auto last = ParseAddress(end);
    if (!last || *last < *first) throw UsageError("'" + text + "' is no range of addresses");
    return AddressRange(*first, *last);
}

bool AddressRange::Contains(const std::string& address) const {
    const auto number = ParseAddress(address);
    return number && *number >= m_first && *number <= m_last;
}
