/*
 * Turns the binary values of driver options into words for people and such words back into bytes.
 * LAYOUTS describes the bytes of each option in a small language, which Members takes apart into a
 * head and an item that may repeat. Sizes, help, printing and parsing all follow from these lists,
 * so a new option needs just a new entry. A caller finds the entry with FindLayout and hands it to
 * the other functions. ParseValue writes over a former value, so that numbers left out keep what
 * they were.
 */
#include "host/OptionValues.h"
#include <algorithm>
#include <charconv>
#include <cstring>
#include <optional>
#include <sstream>
#include <utility>
#include "common/TextConvert.h"
#include "host/Command.h"
#include "host/PlatformText.h"

namespace {

// A member is name:type, then a length or *count. Types u, i and f take 4 bytes, w 2 and b 1; a, c
// and s are texts of bytes, t and p of 2-byte characters, where s and p are secret. A "-" is a gap
// of so many bytes, n the number of items and z the size of what follows. "?" marks a member that
// is asked for, "!" one that isn't printed. A "*" standing alone begins the item that repeats.
constexpr char SWITCH[] = "on:u value:u", FOLD[] = "on:u sheets:u flag:u", SHEET[] = "flags:u kind:u id:u";
constexpr char SHEET_VALUES[] = "flags: 1 on; kind: 0 media type, 1 paper source";
constexpr char STATE[] = "?type:u ?name:u state:u", WATERMARK[] = "flags:u number:u name:a80 text:a80";
// The gaps keep later members at their offsets. ACCOUNT takes 4 + 4 + 18 + 66 + 12 = 104 bytes: an
// index, a gap, and then the same 96 bytes as one item of 3115.
constexpr char ACCOUNT[] = "index:u unused:-4 ?code:t9 name:t33 unused:-12",
               LOGIN[] = "index:u unused:-4 ?id:c322 password:s1025 user:c141";
constexpr char BOX[] = "index:u name:t65 owner:t129 ?number:c5 password:s17 passwordRequired:b registered:b addedByPrompt:b unused:-1";
// Here the z member gets 12, the bytes of the three options behind it.
constexpr char SWITCHES[] = "?pdl:u size:z optionA:u optionB:u optionC:u";
constexpr char GIVEN_AGAIN[] = "a password; the same once more removes it", UNLOCKS[] = "the password; unlocks for programs until they end";

// The members must match the driver's bytes exactly, because no padding is added between them. An
// id may stand here more than once, as 3302 does: the start then tells the entries apart, and the
// first of them serves when no start fits.
const OptionLayout LAYOUTS[] = {
    {1, "paper 256: with length and width in 0.1 mm", "paper:u length:i width:i"},
    {2, "a paper's id, or 0"},
    {7, "a media type's id"},
    {8, SHEET_VALUES, SHEET},
    {9, SHEET_VALUES, "flags:u pages:w*50 kind:u id:u"},
    {10, SHEET_VALUES, SHEET},
    {11, "", "on:u count:-4 copies:-192"},
    {13, "", "font:a32 style:u colour:u points:u direction:u alignment:u edgeShift:f lineSpacing:f"},
    {14, "", "tabs:u basePaper:u leadingMargin:f gap:f trailingMargin:f depth:f"},
    {15, "", "on:u pages:w*100"},
    {16, "sizes in mm", "name:a32 width:c16 length:c16"},
    {20, "pages: 1, 2, 4, 6, 8, 9, 12, 16, 25", "pages:u border:u order:u"},
    {22, "1 off, 2 long edge, 3 short edge"},
    {23, "0 off, 1 left, 2 right"},
    {24, "in inches", "gutter:f gutterY:f fit:u"},
    {25, "columns and rows: 1 to 5; marks: 1 crop, 2 assembly", "columns:w rows:w marks:u format:u overlap:u"},
    {26, "0 off, 1 to 3"},
    {40, "mode: 0 to 2, or 3 with the others", "mode:u resolution:u smoothing:u tonerSaving:i"},
    {41, "-100 to 100", "brightness:i contrast:i"},
    {42, "1, 2, 3, 257"},
    {46, "", "frequency:f flag:i angle:f shape:i"},
    {49, "0 to 3"},
    {50, "mode: 0 colour, 2 monochrome, 3 custom, 4 black greys, 5 two colours", "mode:i flags:u"},
    {51, "correction: 0 none, 1 driver, 2 host; intent: 0 to 2", "correction:i intent:i"},
    {52, "0 to 3"},
    {53, "0 to 3, 10 to 12"},
    {54, "0 off, 1 to 4"},
    {55, "0 automatic, 1 to 3"},
    {59, "", "on:i on1:i on2:i on3:i on4:i on5:i on6:i value1:w value2:w"},
    {60, "the number of an output bin"},
    {61, "an output bin's id"},
    {62, "", SWITCH},
    {63, "separation: 1 rotate, 2 offset", "collate:u separation:i reverse:u"},
    {64, "value: 1 saddle, 2 top left, 3 two, 4 top right", SWITCH},
    {65, "value: 2 to 4 holes", SWITCH},
    {66, "0 none, 1 offset, 2 rotate"},
    {67, "", FOLD},
    {68, "", "on:u sheets:u inside:u leftUp:u"},
    {70, "0 off, 1 to 4"},
    {71, "", FOLD},
    {80, "mode: 0 to 10; 4 off", "mode:u ask:b unused:-1 jobID:p33"},
    {85, "mode 1: with number and password", "mode:w number:w password:s17"},
    {110, "flags: 1 on, 2 on covers; pages: 0 all, 1 first, 2 others, 3 range", "flags:u pages:u name:a80 range:c80"},
    {120, "flags: 1 on", WATERMARK},
    {1000, "", "flags:u printer:a260 driver:a260"},
    {1002, "", "* paper:u width:f length:f", nullptr, 1001},
    {1004, "", "* index:u id:u flags:u installed:w unused:-2", nullptr, 1003},
    {1005, "", "pdl:u raster:u"},
    {1007, "the model's header, for programs", "header:-438"},
    {1008, "the text of a number", "language:u ?number:u room:u text:t400", "65535,711,400"},
    {1009, "", "* index:u name:u id:u flags:u installed:w unused:-2", nullptr, 1003},
    {1010, "", "* paper:u name:u width:f length:f", nullptr, 1001},
    {1011, "", "count:n * module:u pdl:u"},
    {1013, "", "* position:u id:u name:u unused:-20 maxLength:w minLength:w maxWidth:w minWidth:w unused:-8", nullptr, 1012},
    {1014, "", "count:n * locale:u name:u"},
    {3000, "one of 3014"},
    {3001, "in MB"},
    {3002, "a number  (only read)"},
    {3003, "(only read)", "?index:u type:u name:u path:u excludes:u needs:u", "0"},
    {3004, "(only read)", "installed:u count:n * type:u name:u path:u excludes:u needs:u", nullptr, 3002},
    {3005, "bit n: device n"},
    {3006, "", "count:n * name:t65 owner:t129 number:c5 password:s17 passwordRequired:b registered:b addedByPrompt:b unused:-1"},
    {3007, "index 0: at the end", BOX, "0"},
    {3008, "removes a box: 3008:NUMBER=", BOX},
    {3009, "state: 0, 1", STATE, "0,0"},
    {3010, "state: 1 possible, 16 installed, 256 in conflict", STATE, "0,0"},
    {3011, "installs or removes a device: 3011:TYPE,NAME=", "?type:u ?name:u"},
    {3012, "the number of a device"},
    {3013, "state: 1 free, 2 installed, 3 excluded, 4 needs another, 5 standard", "installed:u count:n * type:u name:u state:u"},
    {3014, "", "count:n * size:w"},
    {3015, "", "count:n * size:w"},
    {3100, "0 off, 1 fixed (1,LOGIN,PASSWORD), 2 ask, 3 ask and check, 4 by user"},
    {3102, "bits 1, 2, 4, 8"},
    {3105, GIVEN_AGAIN},
    {3106, "version: 1, 2 for v3; authentication: 0, 1 MD5, 2 SHA1; privacy: 0, 1 DES, 2 AES",
     "version:u read:t33 write:t33 user:t33 password:p33 authentication:u privacy:u"},
    {3107, "bits 2 to 128"},
    {3109, "0 off, 1 fixed, 2 ask, 3 list, 4 ask and check, 5 ask and keep", "mode:u !code:i"},
    {3111, "as 3100"},
    {3114, GIVEN_AGAIN},
    {3115, "", "count:n * code:t9 name:t33 unused:-12"},
    {3116, "", "count:n * id:c322 password:s1025 user:c141"},
    {3117, "index 0: at the end", ACCOUNT, "0"},
    {3118, "index 0: at the end", LOGIN, "0"},
    {3119, "removes an account: 3119:CODE=", ACCOUNT},
    {3120, "removes a login: 3120:ID=", LOGIN},
    {3131, UNLOCKS},
    {3132, UNLOCKS},
    {3134, "0 off, 1 to the address, 2 ask"},
    {3136, "0 off, 1 to 3"},
    {3137, "", "?account:t10 count:n * user:t128", nullptr, 0, 100},
    {3138, "", "?account:t10 count:n * user:t128"},
    {3202, "0 inches, 2 metric"},
    {3300, "one of the model's printer languages"},
    {3302, "", SWITCHES, "0"},
    {3302, "", SWITCHES, "3"},
    {3302, "", "?pdl:u size:z flagA:u flagB:u mode:u text1:s32 text2:s32 save:u folder:u path:t260", "7"},
    {3304, "1 and 2 on", "mode:i pclxlRaster:u vpdlRaster:u vpdlOptionA:u"},
    {3403, "no value"},
    {3404, "", "count:n * source:w bin:w"},
    {10009, "1 ask, 2 silent, 3 inform and cancel"},
    {10030, "-5 to 5", "?channel:u value1:i value2:i value3:i value4:i", "0"},
    {10031, "0 to 4"},
};

// ---- members of a record ------------------------------------------------------------------------------------------------------------
struct Member {
    std::string name;
    char type;
    std::size_t length;     // in characters or bytes
    std::size_t repeated;   // numbers of one kind behind each other
    // From the "?" and "!" before the name. A member that isn't told can still be given by the
    // user, but is left out of printed values.
    bool isAsked, isTold;

    // All takes every member that can be typed, Asked those with "?", and any other choice those
    // without it.
    bool IsIn(MemberChoice choice) const {
        return IsTyped() && (choice == MemberChoice::All || isAsked == (choice == MemberChoice::Asked));
    }
    // Gaps, item counts and sizes take no word from the user: the code skips the first and fills
    // in the other two by itself.
    bool IsTyped() const { return type != '-' && type != 'n' && type != 'z'; }
    bool IsSecret() const { return type == 's' || type == 'p'; }
    // Decides whether the last member may take the rest of the words with its commas.
    bool IsText() const { return type == 'a' || type == 'c' || type == 't' || IsSecret(); }
    // In bytes: "pages:w*50" takes 100, "name:t65" 130 and "password:s17" 17. The length of a text
    // includes its closing zero, and a repeat count has an effect on w alone.
    std::size_t Size() const {
        switch (type) {
            case 'w':
                return 2 * repeated;
            case 'b':
                return 1;
            case 't':
            case 'p':
                return 2 * length;
            case 'a':
            case 'c':
            case 's':
            case '-':
                return length;
            default:
                return 4;
        }
    }
};

struct Members {
    std::vector<Member> head, item;
    // Reads the words of the layout in turn; a lone "*" sends those after it to the item list. The
    // text isn't checked, so an entry in LAYOUTS must keep to the form.
    explicit Members(const OptionLayout& layout) {
        std::istringstream words(layout.members);
        std::vector<Member>* list = &head;
        for (std::string word; words >> word;) {
            if (word == "*") {
                list = &item;
                continue;
            }
            const bool isAsked = word[0] == '?', isTold = word[0] != '!';
            // Goes before the search for the colon, whose position must fit the name without its
            // mark.
            if (isAsked || !isTold) word.erase(0, 1);
            const std::size_t colon = word.find(':'), star = word.find('*');
            // In "name:a80" the length is "80". In "pages:w*50" the colon is at 5 and the star at
            // 7, which leaves 7 - 5 - 2 = 0 characters: the length is empty and becomes 0, and the
            // 50 is read as the repeat count.
            const std::string length = word.substr(colon + 2, star == word.npos ? star : star - colon - 2);
            list->push_back({word.substr(0, colon), word[colon + 1], length.empty() ? 0 : std::stoul(length),
                             star == word.npos ? 1 : std::stoul(word.substr(star + 1)), isAsked, isTold});
        }
    }
};
// Adds the sizes without any alignment. Printing, parsing and FindItemCount step through the bytes
// by the same sizes, so they agree on where a member lies.
std::size_t SizeOf(const std::vector<Member>& members) {
    std::size_t size = 0;
    for (const Member& member : members) size += member.Size();
    return size;
}

// ---- to words -------------------------------------------------------------------------------------------------------------------------
template<class Number>
Number ReadNumber(const BYTE* place) {
    Number number;
    // Copied rather than read through a cast pointer, as the place needn't be aligned for the
    // number.
    std::memcpy(&number, place, sizeof number);
    return number;
}

std::string Format(const Member& member, const BYTE* place) {
    std::ostringstream words;
    switch (member.type) {
        case 'i':
            words << ReadNumber<LONG>(place);
            break;
        case 'f':
            words << ReadNumber<FLOAT>(place);
            break;
        case 'b':
            // As an int, because the stream would print a BYTE as a character.
            words << int{*place};
            break;
        case 'w': {
            // Zeros at the end are dropped, but one number stays: 3 0 5 0 becomes "3 0 5", and
            // nothing but zeros becomes "0".
            std::size_t used = member.repeated;
            while (used > 1 && !ReadNumber<WORD>(place + 2 * (used - 1))) --used;
            for (std::size_t n = 0; n < used; ++n) words << (n ? " " : "") << ReadNumber<WORD>(place + 2 * n);
            break;
        }
        case 'a':
            words << FromDriverText(StoredText<char>(place, member.length));
            break;
        case 'c':
            words << StoredText<char>(place, member.length);
            break;
        case 't':
            words << ToUtf8(StoredText<WCHAR>(place, member.length));
            break;
        case 's':
        case 'p':
            // Tells that there is a password without showing it. The first byte decides, and an
            // empty one gives an empty word.
            words << (*place ? "(hidden)" : "");
            break;
        default:
            words << ReadNumber<DWORD>(place);
    }
    return words.str();
}

// Moves the caller's place behind the list, so that the next call goes on with the next item.
std::string FormatMembers(const std::vector<Member>& members, const BYTE*& place) {
    std::string words;
    const char* separator = "";
    for (const Member& member : members) {
        if (member.IsTyped() && member.isTold) words += std::exchange(separator, ",") + Format(member, place);
        // Also for members that aren't printed, since their bytes are there all the same.
        place += member.Size();
    }
    return words;
}

// ---- from words ----
std::vector<std::string> Split(const std::string& words, char separator) {
    std::vector<std::string> parts;
    std::istringstream all(words);
    // An empty text gives no parts at all, and a separator at the end adds none: "a,,b" has three
    // parts, "a," has one. ParseValue relies on this to get no items from no words.
    for (std::string part; std::getline(all, part, separator);) parts.push_back(part);
    return parts;
}

template<class Number>
void WriteNumber(const std::string& word, const Member& member, BYTE* place) {
    // An empty word leaves the bytes as they are: in "1,,3" the second number keeps its former
    // value.
    if (word.empty()) return;
    Number number{};
    // The whole word must be a number that fits the type: "12x" is refused, and so is 300 for a
    // BYTE or a minus sign for an unsigned type.
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    if (error != std::errc{} || end != word.data() + word.size()) throw UsageError("'" + word + "' is no value for '" + member.name + "'");
    std::memcpy(place, &number, sizeof number);
}

template<class Character>
void WriteText(const std::basic_string<Character>& text, const Member& member, BYTE* place) {
    // Equal length is refused too, because the closing zero needs a place: "password:s17" takes up
    // to 16 characters.
    if (text.size() >= member.length) throw UsageError("The text for '" + member.name + "' is too long");
    // Clears the whole field first, so that nothing of a longer former text stays behind the new
    // one. An empty text therefore empties the field, while an empty number changes nothing.
    std::memset(place, 0, member.Size());
    std::memcpy(place, text.data(), text.size() * sizeof(Character));
}

void Parse(const std::string& word, const Member& member, BYTE* place) {
    switch (member.type) {
        case 'i':
            return WriteNumber<LONG>(word, member, place);
        case 'f':
            return WriteNumber<FLOAT>(word, member, place);
        case 'b':
            return WriteNumber<BYTE>(word, member, place);
        case 'w': {
            const std::vector<std::string> numbers = Split(word, ' ');
            if (numbers.size() > member.repeated) throw UsageError("There are too many numbers for '" + member.name + "'");
            // The numbers that aren't given become 0, not their former values: "3 5" for 50 pages
            // leaves 48 zeros.
            std::memset(place, 0, member.Size());
            for (const std::string& number : numbers) WriteNumber<WORD>(number, member, std::exchange(place, place + 2));
            return;
        }
        case 'a':
            return WriteText(ToDriverText(word), member, place);
        case 'c':
        case 's':
            return WriteText(word, member, place);
        case 't':
        case 'p':
            return WriteText(ToPlatform(word), member, place);
        default:
            return WriteNumber<DWORD>(word, member, place);
    }
}

constexpr BYTE KEPT = 0xFF;   // in all bytes of a number: -1

// Fills one list of members from words between commas and returns the place behind it, where the
// next item begins. A member without a word keeps its bytes, unless it is a secret that is asked
// for, one that isn't told, or an item count or size that the code sets.
BYTE* ParseMembers(const std::vector<Member>& members, const std::string& words, BYTE* place, MemberChoice choice,
                   const SecretSource& askSecret) {
    std::istringstream parts(words);
    // There may be no such member. The result is then not used, because it is looked at only for
    // members that are in the choice.
    const auto last = std::ranges::find_if(members.rbegin(), members.rend(), [=](const Member& member) { return member.IsIn(choice); });
    DWORD remaining = static_cast<DWORD>(SizeOf(members));
    for (const Member& member : members) {
        std::optional<std::string> word;
        if (member.IsIn(choice)) {
            // For 120 the words "1,5,Draft,Hello, world" give the text "Hello, world", since it is
            // the last member. A comma in an earlier text would end it.
            const bool takesRest = &member == &*last && member.IsText();   // with its commas
            if (std::string part; std::getline(parts, part, takesRest ? '\0' : ',')) word = part;
            // Asks when the word is missing or empty, if the caller gave a source for secrets.
            // Without one, an empty word clears the password and a missing one keeps it.
            if (askSecret && member.IsSecret() && (!word || word->empty())) word = askSecret(member.name);
        }
        // Goes before the parsing, so that a given number replaces the -1 and an empty or missing
        // one leaves it. The former value isn't kept here, as it is not shown to the user either.
        if (!member.isTold) std::memset(place, KEPT, member.Size());
        if (word) Parse(*word, member, place);
        place += member.Size();
        remaining -= member.Size();
        // Both the place and the remaining size have already moved past this member, so it is
        // written one step back and doesn't count itself. The size covers this list of members
        // alone.
        if (member.type == 'z') std::memcpy(place - member.Size(), &remaining, member.Size());
    }
    // Words beyond the last member are an error instead of being dropped silently.
    if (std::string part; std::getline(parts, part, ',')) throw UsageError("There is no member for '" + part + "'");
    return place;
}

}   // namespace

std::string ToDriverText(const std::string& text) {
    const std::u16string wide = ToPlatform(text);
    const std::string narrow = ToAnsi(wide);
    // A letter that the narrow character set lacks would come out as something else. Converting
    // back and comparing finds that before a changed text reaches the driver.
    if (FromAnsi(narrow) != wide) throw UsageError("The driver hasn't got all letters of '" + text + "'");
    return narrow;
}
std::string FromDriverText(const std::string& text) { return ToUtf8(FromAnsi(text)); }

// An entry whose start begins with the first given number wins: "7,..." picks the third one for
// 3302. Otherwise the first entry with the id is taken, and an unknown id gives null.
const OptionLayout* FindLayout(DWORD id, const std::string& words) {
    const auto isMeant = [&](const OptionLayout& layout) { return layout.id == id; };
    const std::string first = words.substr(0, words.find(','));
    for (const OptionLayout& layout : LAYOUTS)
        if (isMeant(layout) && layout.start && Split(layout.start, ',')[0] == first) return &layout;
    const auto* const layout = std::ranges::find_if(LAYOUTS, isMeant);
    return layout == std::end(LAYOUTS) ? nullptr : layout;
}

// Makes the pattern for help texts: for 3013 with all members it is
// "installed;type,name,state;...". The dots stand for more items. With Asked the items are left
// out, just as ParseValue takes none then.
std::string DescribeMembers(const OptionLayout& layout, MemberChoice choice) {
    const Members members(layout);
    std::string names;
    const auto add = [&](const std::vector<Member>& list) {
        const char* separator = "";
        for (const Member& member : list)
            if (member.IsIn(choice)) names += std::exchange(separator, ",") + member.name;
    };
    add(members.head);
    if (members.item.empty() || choice == MemberChoice::Asked) return names;
    if (!names.empty()) names += ";";
    add(members.item);
    return names + ";...";
}

// For 3014 with 3 items this is 4 + 3 * 2 = 10 bytes. Without item members the number of items has
// no effect.
std::size_t SizeOfValue(const OptionLayout& layout, std::size_t items) {
    const Members members(layout);
    return SizeOf(members.head) + items * SizeOf(members.item);
}

// The pointer leads into the value and is lost when that is resized. The value must already hold
// the head; null means that the layout has no item count.
DWORD* FindItemCount(const OptionLayout& layout, std::vector<BYTE>& value) {
    std::size_t offset = 0;
    for (const Member& member : Members(layout).head) {
        if (member.type == 'n') return reinterpret_cast<DWORD*>(value.data() + offset);
        offset += member.Size();
    }
    return nullptr;
}

std::string FormatValue(const OptionLayout& layout, std::size_t items, const std::vector<BYTE>& value) {
    const Members members(layout);
    const BYTE* place = value.data();
    std::string words = FormatMembers(members.head, place);
    // Such a value is searched for its end, and the number passed in is replaced. The layout must
    // have item members, as their size is a divisor here.
    if (layout.room) {
        const auto used = std::ranges::find_if(value.rbegin(), value.rend(), [](BYTE byte) { return byte != 0; });
        // At least the head, so that the subtraction below can't go under 0 when the rest is
        // zeros.
        const std::size_t end = std::max<std::size_t>(value.rend() - used, SizeOf(members.head));
        // Rounds up, because zeros at the end of the last item aren't counted: with a head of 24
        // bytes, items of 256 and an end at 290, the 266 bytes make 2 items.
        items = (end - SizeOf(members.head) + SizeOf(members.item) - 1) / SizeOf(members.item);
    }
    for (std::size_t n = 0; n < items; ++n) words += (words.empty() ? "" : ";") + FormatMembers(members.item, place);
    return words;
}

std::vector<BYTE> ParseValue(const OptionLayout& layout, const std::string& words, std::vector<BYTE> former, MemberChoice choice,
                             const SecretSource& askSecret) {
    const Members members(layout);
    const bool hasItems = !members.item.empty() && choice != MemberChoice::Asked;
    // Without such a member, as when the head is just a count, the first part already belongs to
    // an item.
    const bool hasHead = std::ranges::any_of(members.head, [&](const Member& member) { return member.IsIn(choice); });
    const std::vector<std::string> parts = hasItems ? Split(words, ';') : std::vector{words};
    // "1;5,2;6,3" has three parts and, with a head, 2 items. With no parts nothing is subtracted,
    // as the unsigned number would wrap round.
    const std::size_t items = hasItems ? parts.size() - (hasHead && !parts.empty()) : 0;
    // Cut to the head first and then enlarged: the head keeps its former bytes, while the items
    // start as zeros instead of what earlier items left there.
    former.resize(SizeOf(members.head));
    former.resize(SizeOfValue(layout, items));
    auto part = parts.begin();
    // Called even without words for the head, since it also asks for secrets and sets the members
    // that aren't told.
    BYTE* place = ParseMembers(members.head, hasHead && part != parts.end() ? *part++ : "", former.data(), choice, askSecret);
    for (; part != parts.end() && hasItems; ++part) place = ParseMembers(members.item, *part, place, MemberChoice::All, askSecret);
    // Comes after the last resize, which could have moved the bytes, and replaces the count of the
    // former value.
    if (DWORD* const count = FindItemCount(layout, former)) *count = static_cast<DWORD>(items);
    return former;
}
