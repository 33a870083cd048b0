/*
 * Decides whether an address lies in a range of addresses. Both versions are kept as 16 bytes with
 * the highest first, so comparing the arrays byte by byte orders them as numbers. Parse turns text
 * into a first and a last address, by way of ParseNetwork for a prefix length, and Contains reads
 * the address asked about with the same ParseAddress.
 */
#include "host/AddressRange.h"
#include <arpa/inet.h>
#include <algorithm>
#include <span>
#include "common/Reachability.h"
#include "host/Command.h"

namespace {

constexpr std::array<std::uint8_t, 12> VERSION_4 = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF};   // before its addresses

}   // namespace

std::optional<AddressRange::Address> AddressRange::ParseAddress(const std::string& text) {
    Address address{};
    // Leaves out a zone: fe80::1%eth0 is read as fe80::1.
    if (inet_pton(AF_INET6, text.substr(0, text.find('%')).c_str(), address.data()) == 1) return address;
    std::ranges::copy(VERSION_4, address.begin());
    if (inet_pton(AF_INET, DropLeadingZeros(text).c_str(), address.data() + VERSION_4.size()) == 1) return address;
    return {};
}

std::optional<AddressRange> AddressRange::ParseNetwork(const Address& address, const std::string& prefix) {
    const bool isVersion4 = std::ranges::equal(VERSION_4, std::span(address).first<VERSION_4.size()>());
    const std::size_t longest = isVersion4 ? 32 : 128;
    // At most three digits, so that stoul can't overflow.
    if (prefix.empty() || prefix.size() > 3 || prefix.find_first_not_of("0123456789") != prefix.npos) return {};
    if (std::stoul(prefix) > longest) return {};
    AddressRange network(address, address);
    for (std::size_t bit = 128 - longest + std::stoul(prefix); bit < 128; ++bit) {
        const auto mask = static_cast<std::uint8_t>(0x80 >> bit % 8);
        network.m_first[bit / 8] &= static_cast<std::uint8_t>(~mask);
        network.m_last[bit / 8] |= mask;
    }
    return network;
}

std::optional<AddressRange> AddressRange::Parse(const std::string& text) {
    const std::size_t mark = text.find_first_of("-/");
    const auto first = ParseAddress(text.substr(0, mark));
    if (!first || mark == text.npos) return {};   // host names may have a hyphen
    const std::string end = text.substr(mark + 1);
    if (text[mark] == '/') {
        const auto network = ParseNetwork(*first, end);
        if (!network) throw UsageError("'" + text + "' is no network");
        return network;
    }
    const auto last = ParseAddress(end);
    if (!last || *last < *first) throw UsageError("'" + text + "' is no range of addresses");
    return AddressRange(*first, *last);
}

// False for a text that is no address.
bool AddressRange::Contains(const std::string& address) const {
    const auto parsed = ParseAddress(address);
    return parsed && *parsed >= m_first && *parsed <= m_last;
}
