// Some addresses of a network, as people write them: "10.0.0.1-10.0.0.50", "10.0.0.0/24" or "fd00::/64".
#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <string>

class AddressRange {
public:
    // Nothing for other texts. Throws UsageError for an impossible range.
    static std::optional<AddressRange> Parse(const std::string& text);
    bool Contains(const std::string& address) const;

private:
    using Address = std::array<std::uint8_t, 16>;   // those of version 4 as version 6 writes them

    AddressRange(const Address& first, const Address& last) : m_first(first), m_last(last) {}
    static std::optional<Address> ParseAddress(const std::string& text);
    static std::optional<AddressRange> ParseNetwork(const Address& address, const std::string& prefix);

    Address m_first, m_last;
};
