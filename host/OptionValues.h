// The values of options by number as words: "4,1,0" for a record of three numbers, with ";" between the items of a list.
// A text at the end may have commas itself.
#pragma once
#include <functional>
#include <string>
#include <vector>
#include "options/OptionTable.h"

struct OptionLayout {
    DWORD id;
    const char* mayBe;   // for a record without it, the names of its members tell enough
    // "name:type" each. A "*" stands before the members of a list's items, a "?" before those that say which item is meant, a "!" before
    // numbers that the driver takes but doesn't tell: -1 keeps what is stored. Types: u and i are 32-bit numbers, w and b smaller ones,
    // f fractions, c and t texts of so many UTF-8 or UTF-16 characters, s and p the same for secrets, a texts in the driver's own 8-bit
    // letters, - bytes that nobody types, n the number of items, z the size of the members behind it.
    const char* members = nullptr;
    const char* start = nullptr;   // the first members, which the driver wants to know before it answers
    DWORD countedBy = 0;           // the option that tells how many items there are, for lists that don't tell it themselves
    DWORD room = 0;                // for lists that fill the room that they get: the most items that there can be
};

std::string ToDriverText(const std::string& text);   // in the 8-bit letters of its names; throws UsageError when it lacks one
std::string FromDriverText(const std::string& text);

enum class MemberChoice { All, Asked, Others };   // "Asked" are those that say which item is meant

// Several layouts differ by their first member; the words of a value begin with it.
const OptionLayout* FindLayout(DWORD id, const std::string& words = "");

std::string DescribeMembers(const OptionLayout& layout, MemberChoice choice = MemberChoice::All);
std::size_t SizeOfValue(const OptionLayout& layout, std::size_t items);
DWORD* FindItemCount(const OptionLayout& layout, std::vector<BYTE>& value);                               // null without one
std::string FormatValue(const OptionLayout& layout, std::size_t items, const std::vector<BYTE>& value);   // without empty items at the end
// Members that aren't given, and numbers that are left empty, keep their value; items are all given. Secrets that are left empty come
// from the source, if there is one. Throws UsageError.
using SecretSource = std::function<std::string(const std::string& question)>;
std::vector<BYTE> ParseValue(const OptionLayout& layout, const std::string& words, std::vector<BYTE> former,
                             MemberChoice choice = MemberChoice::All, const SecretSource& askSecret = {});
