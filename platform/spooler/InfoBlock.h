// Answers made of records and what their pointers lead to, all in the caller's one buffer.
#pragma once
#include <algorithm>
#include <cstring>
#include <span>
#include <string_view>
#include <vector>
#include "platform/base.h"

namespace platform {

template<class Record>
class InfoBlock {
public:
    explicit InfoBlock(std::size_t count = 1) : records(count) {
        tail.reserve(USUAL_SIZE);
        links.reserve(USUAL_LINKS);
    }

    Record& operator[](std::size_t index) { return records[index]; }

    // The member must be one of a record in this block.
    void Text(WCHAR*& member, std::u16string_view text) { Attach(&member, text.data(), text.size() * sizeof(WCHAR), sizeof(WCHAR)); }
    void Text(char*& member, std::string_view text) { Attach(&member, text.data(), text.size(), sizeof(char)); }
    void Mode(DEVMODEW*& member, std::span<const BYTE> mode) {
        if (!mode.empty()) Attach(&member, mode.data(), mode.size(), 0);
    }

    // A buffer that is too small gets nothing; the size needed is told in any case.
    DWORD Write(BYTE* buffer, DWORD size, DWORD* needed) const {
        const std::size_t recordBytes = records.size() * sizeof(Record);
        *needed = static_cast<DWORD>(recordBytes + tail.size());
        if (!buffer || size < *needed) return *needed ? ERROR_INSUFFICIENT_BUFFER : ERROR_SUCCESS;
        std::copy_n(reinterpret_cast<const BYTE*>(records.data()), recordBytes, buffer);
        std::ranges::copy(tail, buffer + recordBytes);
        for (const Link& link : links) {
            const BYTE* target = buffer + recordBytes + link.target;
            std::memcpy(buffer + link.member, &target, sizeof(target));
        }
        return ERROR_SUCCESS;
    }

private:
    struct Link {
        std::size_t member, target;
    };

    void Attach(const void* member, const void* bytes, std::size_t size, std::size_t terminator) {
        links.push_back(
            {static_cast<std::size_t>(static_cast<const BYTE*>(member) - reinterpret_cast<const BYTE*>(records.data())), tail.size()});
        const auto* start = static_cast<const BYTE*>(bytes);
        tail.insert(tail.end(), start, start + size);
        tail.resize((tail.size() + terminator + ALIGNMENT - 1) / ALIGNMENT * ALIGNMENT);
    }

    static constexpr std::size_t ALIGNMENT = 8, USUAL_SIZE = 1000, USUAL_LINKS = 16;
    std::vector<Record> records;
    std::vector<BYTE> tail;
    std::vector<Link> links;
};

}   // namespace platform
