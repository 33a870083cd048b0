// Text between UTF-16 and the 8-bit code pages, for the 8-bit forms of this layer's calls.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include "platform/types.h"

namespace platform {

std::optional<std::u16string> Decode(UINT codePage, std::string_view text);   // nothing: unknown code page

struct EncodedText {
    std::string bytes;
    bool replaced = false;   // a character that the code page lacks became the replacement
};
std::optional<EncodedText> Encode(UINT codePage, std::u16string_view text, std::string_view replacement = "?");

std::u16string FromAnsi(std::string_view text);
std::string ToAnsi(std::u16string_view text);

}   // namespace platform
