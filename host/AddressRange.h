// Some addresses of a network, as people write them: "10.0.0.1-10.0.0.50" or "10.0.0.0/24".
#pragma once
#include <cstdint>
#include <optional>
#include <string>

class AddressRange {
public:
    // Nothing for other texts. Throws UsageError for an impossible range.
    static std::optional<AddressRange> Parse(const std::string& text);
    bool Contains(const std::string& address) const;

private:
    AddressRange(std::uint32_t first, std::uint32_t last) : m_first(first), m_last(last) {}

    std::uint32_t m_first, m_last;
};
