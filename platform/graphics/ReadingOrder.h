// In which order the letters of a line stand where some of them are written from the right, as in Hebrew and Arabic. Not for the driver.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace platform {

enum class Reading { BY_TEXT, FROM_LEFT, FROM_RIGHT };   // BY_TEXT: the way that its first letter is written

std::u32string GetCharacters(std::u16string_view text);   // those outside of the first plane are one, too

bool HasLettersFromRight(std::u16string_view text);

// Of the paragraph around this place: all lines into which it is broken are read that way.
Reading FindReading(std::u16string_view text, std::size_t place);

struct DirectedRun {
    std::size_t start, length;
    bool isFromRight;
};
std::vector<DirectedRun> OrderLine(std::u32string_view line, Reading reading);   // the leftmost run first

bool IsMarkOnLetter(char32_t character);
bool IsDirectionMark(char32_t character);   // only tells the order, and isn't seen

}   // namespace platform
