/*
 * Finds the order in which the letters of a line are shown, with FriBidi doing the bidirectional
 * algorithm. FindReading settles the direction of a whole paragraph, and OrderLine then splits one
 * line of it into runs from left to right on the screen. FindReading takes UTF-16, while the runs
 * count whole characters, so text must go through GetCharacters before its places match.
 * HasLettersFromRight is a cheap test that spares plain text the rest.
 */
#include "platform/graphics/ReadingOrder.h"
#include <fribidi.h>
#include <algorithm>
#include <numeric>
#include "platform/surrogates.h"

namespace {

// Hebrew, Arabic and their neighbours, the first halves of some more, and the forms of letters that older character sets have.
constexpr struct {
    // Both ends belong to the range. The test sees single UTF-16 units, so first halves stand for
    // whole blocks: D802 to D803 cover U+10800 to U+10FFF.
    char16_t first, last;
} FROM_RIGHT[] = {{0x0590, 0x08FF}, {0xD802, 0xD803}, {0xD83A, 0xD83B}, {0xFB1D, 0xFDFF}, {0xFE70, 0xFEFC}};

bool IsFromRight(char16_t unit) {
    // Text below the first range, such as Latin, is done after one comparison. This needs the
    // lowest range to stay first in the table.
    return unit >= FROM_RIGHT[0].first &&
           std::ranges::any_of(FROM_RIGHT, [=](auto range) { return unit >= range.first && unit <= range.last; });
}

struct BidiText {
    explicit BidiText(std::u32string_view text) : characters(text.begin(), text.end()), types(text.size()) {
        fribidi_get_bidi_types(characters.data(), GetLength(), types.data());
    }
    FriBidiStrIndex GetLength() const { return static_cast<FriBidiStrIndex>(characters.size()); }

    std::vector<FriBidiChar> characters;
    std::vector<FriBidiCharType> types;
};

}   // namespace

namespace platform {

std::u32string GetCharacters(std::u16string_view text) {
    std::u32string characters;
    characters.reserve(text.size());
    for (std::size_t n = 0; n < text.size(); ++n) {
        const bool pair = IsFirstHalf(text[n]) && n + 1 < text.size() && IsSecondHalf(text[n + 1]);
        characters.push_back(pair ? JoinHalves(text[n], text[n + 1]) : text[n]);
        n += pair;
    }
    return characters;
}

bool HasLettersFromRight(std::u16string_view text) { return std::ranges::any_of(text, IsFromRight); }

Reading FindReading(std::u16string_view text, std::size_t place) {
    // Searching from place - 1 leaves a line break at the place itself to the paragraph that it
    // ends. In "ab\ncd", place 4 finds the break at 2 and leaves "cd". Place 0 is kept apart
    // because 0 - 1 would wrap and search the whole text.
    const std::size_t before = place ? text.rfind(u'\n', place - 1) : text.npos;
    text = text.substr(before == text.npos ? 0 : before + 1);
    text = text.substr(0, text.find(u'\n'));
    if (!HasLettersFromRight(text)) return Reading::FROM_LEFT;
    const BidiText bidi(GetCharacters(text));
    // A paragraph without any letter of a clear direction counts as read from the left.
    return FRIBIDI_IS_RTL(fribidi_get_par_direction(bidi.types.data(), bidi.GetLength())) ? Reading::FROM_RIGHT : Reading::FROM_LEFT;
}

std::vector<DirectedRun> OrderLine(std::u32string_view line, Reading reading) {
    const BidiText bidi(line);
    const FriBidiStrIndex length = bidi.GetLength();
    std::vector<FriBidiBracketType> brackets(length);
    std::vector<FriBidiLevel> levels(length);
    std::vector<FriBidiStrIndex> order(length);
    // FriBidi rearranges whatever this array holds. Filled with 0, 1, 2 and so on, it ends up
    // telling which character stands at each visible place.
    std::iota(order.begin(), order.end(), 0);
    fribidi_get_bracket_types(bidi.characters.data(), length, bidi.types.data(), brackets.data());
    FriBidiParType direction = reading == Reading::BY_TEXT      ? FRIBIDI_PAR_ON
                               : reading == Reading::FROM_RIGHT ? FRIBIDI_PAR_RTL
                                                                : FRIBIDI_PAR_LTR;
    // The first call replaces an open direction with the one it found, and the second needs that
    // result, so the order of the two matters.
    if (!fribidi_get_par_embedding_levels_ex(bidi.types.data(), brackets.data(), length, &direction, levels.data()) ||
        !fribidi_reorder_line(0, bidi.types.data(), length, 0, direction, levels.data(), nullptr, order.data()))
        return {{0, line.size(), false}};   // memory ran out

    std::vector<DirectedRun> runs;
    for (const FriBidiStrIndex index : order) {
        const std::size_t place = static_cast<std::size_t>(index);
        const bool isFromRight = FRIBIDI_LEVEL_IS_RTL(levels[place]);
        // A run from the right is met from its end, so its places count down. Two Latin letters
        // and two Hebrew ones come as 0 1 3 2 and give the runs {0, 2, false} and {2, 2, true}:
        // start is the lowest place in either direction.
        const bool goesOn = !runs.empty() && runs.back().isFromRight == isFromRight &&
                            place == (isFromRight ? runs.back().start - 1 : runs.back().start + runs.back().length);
        if (!goesOn) runs.push_back({place, 0, isFromRight});
        runs.back().start = std::min(runs.back().start, place);
        ++runs.back().length;
    }
    return runs;
}

bool IsDirectionMark(char32_t character) {
    return (character >= 0x200E && character <= 0x200F) || (character >= 0x202A && character <= 0x202E) ||
           (character >= 0x2066 && character <= 0x2069);
}

// Goes by the bidirectional class of nonspacing marks, so the combining accent U+0301 counts.
bool IsMarkOnLetter(char32_t character) { return fribidi_get_bidi_type(character) == FRIBIDI_TYPE_NSM; }

}   // namespace platform
