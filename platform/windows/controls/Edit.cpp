// One line of text that a person types.
#include <algorithm>
#include <mutex>
#include <utility>
#include "platform/surrogates.h"
#include "platform/windows/controls/Control.h"

namespace platform {

namespace {

constexpr int MARGIN = 4;
constexpr WPARAM TEXT_END = static_cast<WPARAM>(-1);
constexpr char16_t PASSWORD_DOT = u'•';

// What was copied from any edit field of this process.
class Clipboard {
public:
    void Put(std::u16string_view text) {
        const std::lock_guard guard(m_lock);
        m_text = text;
    }
    std::u16string Get() {
        const std::lock_guard guard(m_lock);
        // A copy, because the lock ends with this function.
        return m_text;
    }

private:
    std::mutex m_lock;
    std::u16string m_text;
};
Clipboard& GetClipboard() {
    // The object is deliberately not deleted, so it is still there while other static objects are
    // being destroyed at the end of the process.
    static Clipboard& clipboard = *new Clipboard;
    return clipboard;
}

bool TakesNoRoom(const CharacterPlace& character) { return character.begin == character.end; }   // a mark on the one before it

// Places in the text count UTF-16 units from 0 to the text's size, and the list of CharacterPlace
// is indexed in the same way. The caret is the end of the selection that moves and the anchor the
// one that stays; where they are equal, nothing is selected. Whatever changes the text, the font
// or the caret has to end in ScrollToCaret, which also redraws.
class Edit : public Control {
protected:
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    void Paint(const Painter& painter) override;
    void OnPress(POINT point, HeldKeys keys) override { MoveTo(GetPlaceAt(point.x), keys.shift); }
    void OnMove(POINT point, bool isPressed) override {
        if (isPressed) MoveTo(GetPlaceAt(point.x), true);
    }
    void OnKey(WORD key, HeldKeys keys) override;

private:
    std::size_t GetStart() const { return std::min(m_anchor, m_caret); }
    std::size_t GetEnd() const { return std::max(m_anchor, m_caret); }
    std::size_t GetNext(std::size_t place) const;
    std::size_t GetPrevious(std::size_t place) const;
    std::size_t GetPlaceAt(int x) const;
    bool IsWritable() const { return !Has(ES_READONLY); }

    LRESULT SetText(const WCHAR* szText);
    LRESULT GetSelection(DWORD* pdwStart, DWORD* pdwEnd) const;
    void Select(WPARAM start, WPARAM end);
    void SelectWord();
    void SetPasswordCharacter(char16_t character);
    void MoveTo(std::size_t place, bool keepsAnchor);
    void OnCharacter(char16_t character);
    void Insert(std::u16string_view text);
    void Erase(std::size_t start, std::size_t end);
    void Copy() const;
    void ChangedByPerson();
    void ScrollToCaret();
    LONG GetCaret(const std::vector<CharacterPlace>& characters) const;   // from the text's left
    struct Part {
        LONG left, right;
        bool isSelected;
    };
    std::vector<Part> GetParts(const std::vector<CharacterPlace>& characters) const;   // the leftmost first
    // One password character stands for each unit, so places in the shown text and in the real one
    // agree.
    std::u16string GetShown() const { return m_password ? std::u16string(m_text.size(), m_password) : m_text; }

    std::u16string m_text;
    std::size_t m_anchor = 0, m_caret = 0;   // the selection lies between them
    LONG m_scrolled = 0;                     // so much of the text lies hidden to the left
    std::size_t m_limit = 30000;             // binds typing only
    char16_t m_password = 0;                 // 0: the text is shown
};

const RegisterControlClass g_class{u"EDIT", ControlProcedure<Edit>};

LRESULT Edit::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    switch (uMessage) {
        case WM_CREATE:
            if (Has(ES_PASSWORD)) m_password = PASSWORD_DOT;
            if (const auto* creation = reinterpret_cast<const CREATESTRUCTW*>(lParam); creation && creation->lpszName)
                m_text = creation->lpszName;
            ScrollToCaret();
            break;
        case WM_SETFONT:
            Control::OnMessage(uMessage, wParam, lParam);
            return ScrollToCaret(), 0;
        case WM_SETTEXT:
            return SetText(reinterpret_cast<const WCHAR*>(lParam));
        case WM_GETTEXT:
            return CopyText(m_text, reinterpret_cast<WCHAR*>(lParam), static_cast<int>(wParam));
        case WM_GETTEXTLENGTH:
            return static_cast<LRESULT>(m_text.size());
        case WM_CHAR:
            return OnCharacter(static_cast<char16_t>(wParam)), 0;
        case EM_GETSEL:
            return GetSelection(reinterpret_cast<DWORD*>(wParam), reinterpret_cast<DWORD*>(lParam));
        case EM_SETSEL:
            return Select(wParam, static_cast<WPARAM>(lParam)), 1;
        case EM_SETLIMITTEXT:
            // Zero asks for the largest limit, not for a field that takes nothing.
            m_limit = wParam ? wParam : 0x7FFFFFFE;
            return 0;
        case EM_SETPASSWORDCHAR:
            return SetPasswordCharacter(static_cast<char16_t>(wParam)), 0;
        case WM_LBUTTONDBLCLK:
            // The base class treats this as a press and so puts the caret under the pointer, where
            // SelectWord then starts.
            Control::OnMessage(uMessage, wParam, lParam);
            return SelectWord(), 0;
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS | DLGC_HASSETSEL;
        case WM_KILLFOCUS:
            Control::OnMessage(uMessage, wParam, lParam);
            return TellParent(EN_KILLFOCUS), 0;
    }
    return Control::OnMessage(uMessage, wParam, lParam);
}

LRESULT Edit::SetText(const WCHAR* szText) {
    // The limit isn't applied to a text set by a program. The caret returns to the start, as the
    // old places may lie beyond the new text, and the parent gets EN_CHANGE here as it does after
    // typing.
    m_text = szText ? szText : u"";
    m_anchor = m_caret = 0;
    m_scrolled = 0;
    ScrollToCaret();
    TellParent(EN_CHANGE);
    return TRUE;
}

LRESULT Edit::GetSelection(DWORD* pdwStart, DWORD* pdwEnd) const {
    const auto start = static_cast<DWORD>(GetStart()), end = static_cast<DWORD>(GetEnd());
    if (pdwStart) *pdwStart = start;
    if (pdwEnd) *pdwEnd = end;
    // The answer has 16 bits for each end; places above 65535 come whole only through the two
    // pointers.
    return MAKELONG(static_cast<WORD>(start), static_cast<WORD>(end));
}

// Callers give -1 in 32 or in 64 bits: as start it takes the selection away, as end it means the text's end.
void Edit::Select(WPARAM start, WPARAM end) {
    // Cutting to 32 bits makes both forms of -1 the same large number, which the minimum then
    // brings down to the text's end: 0 and -1 select all 5 characters of a text of 5.
    const auto place = [this](WPARAM index) { return std::min<std::size_t>(static_cast<DWORD>(index), m_text.size()); };
    // Start and end aren't put in order, so the caret may well stand before the anchor.
    m_anchor = static_cast<DWORD>(start) == static_cast<DWORD>(TEXT_END) ? m_caret : place(start);
    m_caret = static_cast<DWORD>(start) == static_cast<DWORD>(TEXT_END) ? m_caret : place(end);
    ScrollToCaret();
}

// The one at the caret. Of a password nobody learns where its words end.
void Edit::SelectWord() {
    if (m_password) return Select(0, TEXT_END);
    // In "one two six" with the caret at 5, the next blank is at 7 and the last one at 3, so 4 to
    // 7 is selected. Without a further blank, find gives npos and the minimum makes it the text's
    // end.
    const std::size_t end = std::min(m_text.find(u' ', m_caret), m_text.size());
    // A caret at 0 is treated apart, since 0 - 1 would wrap round and search the whole text from
    // its end.
    const std::size_t blank = m_caret == 0 ? m_text.npos : m_text.rfind(u' ', m_caret - 1);
    Select(blank == m_text.npos ? 0 : blank + 1, end);
}

void Edit::SetPasswordCharacter(char16_t character) {
    m_password = character;
    ScrollToCaret();
}

// A surrogate pair counts as one step: with the pair at 1 and 2, the place after 1 is 3. At the
// text's end the place stays.
std::size_t Edit::GetNext(std::size_t place) const {
    if (place < m_text.size()) ++place;
    return place < m_text.size() && IsSecondHalf(m_text[place]) ? place + 1 : place;
}

// The reverse of GetNext: from 3, behind a pair at 1 and 2, it goes to 1, so the caret doesn't
// come to stand inside the pair. At 0 the place stays.
std::size_t Edit::GetPrevious(std::size_t place) const {
    if (place > 0) --place;
    return place > 0 && IsSecondHalf(m_text[place]) ? place - 1 : place;
}

// Looks for the character nearest to x, leaving out those without width, and then decides by the
// half that was hit whether the place before or behind it is meant.
std::size_t Edit::GetPlaceAt(int x) const {
    const std::vector<CharacterPlace> characters = MeasuringPainter(GetFont())->GetPlaces(GetShown());
    const bool isBeside = x < Scale(MARGIN);   // who drags to there sees the next character
    // Left of the margin, the point is taken just outside the visible text, so the character
    // hidden there is found and the text scrolls by one.
    const LONG at = m_scrolled + (isBeside ? -1 : x - Scale(MARGIN));
    std::size_t nearest = characters.size();
    LONG distance = 0;
    for (std::size_t place = 0; place < characters.size(); ++place) {
        if (TakesNoRoom(characters[place])) continue;
        // Zero within the character, else the distance to its nearer edge: for one from 10 to 18,
        // a point at 14 gives 0, at 8 gives 2 and at 20 gives 3.
        const LONG away = std::max({characters[place].GetLeft() - at, at + 1 - characters[place].GetRight(), 0});
        if (nearest == characters.size() || away < distance) nearest = place, distance = away;
    }
    if (nearest == characters.size()) return isBeside ? 0 : nearest;
    const CharacterPlace found = characters[nearest];
    const bool isLeftHalf = isBeside || at < found.GetLeft() + (found.GetRight() - found.GetLeft()) / 2;
    // In a character written from the left, the left half means the place before it; in one
    // written from the right, that is the right half.
    if (isLeftHalf == (found.begin < found.end)) return nearest;
    // The place behind a character lies behind its marks as well, so the caret doesn't come
    // between them.
    do ++nearest;
    while (nearest < characters.size() && TakesNoRoom(characters[nearest]));
    return nearest;
}

void Edit::MoveTo(std::size_t place, bool keepsAnchor) {
    m_caret = place;
    // A kept anchor extends the selection; otherwise the anchor goes along and the selection ends.
    if (!keepsAnchor) m_anchor = place;
    ScrollToCaret();
}

// And no further than to the text's end: a text that has become shorter comes back.
void Edit::ScrollToCaret() {
    const std::vector<CharacterPlace> characters = MeasuringPainter(GetFont())->GetPlaces(GetShown());
    const LONG caret = GetCaret(characters), room = GetClient().right - 2 * Scale(MARGIN);
    const auto findScroll = [&](LONG lastShown) {   // so far that the first character is seen whole
        // With a room of 100, characters 8 wide and a last shown point of 248, the scroll must
        // reach 148; the first character that begins there or later is at 152.
        LONG scroll = lastShown;
        for (const CharacterPlace& character : characters)
            if (character.GetLeft() >= lastShown - room) scroll = std::min(scroll, character.GetLeft());
        return scroll;
    };
    LONG end = 0;
    for (const CharacterPlace& character : characters) end = std::max(end, character.GetRight());
    // This only ever scrolls back: to a caret that lies hidden on the left, or to the point where
    // the text's end just fits. For a text shorter than the room that point is the leftmost
    // character's edge.
    m_scrolled = std::min({m_scrolled, caret, findScroll(end)});
    // The caret lies beyond the right edge, so the text moves just far enough to show it.
    if (caret - m_scrolled > room) m_scrolled = findScroll(caret);
    Redraw();
}

LONG Edit::GetCaret(const std::vector<CharacterPlace>& characters) const {
    if (characters.empty()) return 0;
    // In a character written from the right, begin is its right edge, so the caret stands on the
    // side where reading starts. Behind the last character it stands at that one's end.
    return m_caret < characters.size() ? characters[m_caret].begin : characters.back().end;
}

void Edit::OnKey(WORD key, HeldKeys keys) {
    // The keys lead to the side that they name.
    if ((key == VK_LEFT || key == VK_RIGHT) && FindReading(GetShown(), 0) == Reading::FROM_RIGHT) key = key == VK_LEFT ? VK_RIGHT : VK_LEFT;
    switch (key) {
        case VK_LEFT:
            // Without Shift a selection collapses instead of moving the caret by one: from 2 to 6,
            // this key leads to 2 and the opposite one to 6.
            return MoveTo(keys.shift || m_anchor == m_caret ? GetPrevious(m_caret) : GetStart(), keys.shift);
        case VK_RIGHT:
            return MoveTo(keys.shift || m_anchor == m_caret ? GetNext(m_caret) : GetEnd(), keys.shift);
        case VK_HOME:
            return MoveTo(0, keys.shift);
        case VK_END:
            return MoveTo(m_text.size(), keys.shift);
        case VK_DELETE:
            // At the text's end GetNext stays where it is, and Erase does nothing with an empty
            // range.
            if (IsWritable()) Erase(GetStart(), m_anchor == m_caret ? GetNext(m_caret) : GetEnd());
            return;
    }
    // AltGr arrives as Control with Alt on many keyboards and types characters, so it mustn't
    // start a command.
    if (!keys.control || keys.alt) return;
    if (key == 'A') Select(0, TEXT_END);
    if (key == 'C' || key == 'X') Copy();
    // Copy takes nothing from a password, so cutting would lose the text without a copy of it.
    if (key == 'X' && IsWritable() && !m_password) Erase(GetStart(), GetEnd());
    if (key == 'V' && IsWritable()) Insert(GetClipboard().Get());
}

void Edit::OnCharacter(char16_t character) {
    if (!IsWritable()) return;
    if (character == VK_BACK) return Erase(m_anchor == m_caret ? GetPrevious(m_caret) : GetStart(), GetEnd());
    // Control with a letter also arrives as a character below the blank; OnKey has dealt with
    // those, so they mustn't become text.
    if (character >= u' ' && character != 0x7F) Insert({&character, 1});
}

void Edit::Insert(std::u16string_view text) {
    // The field has one line, so a pasted text ends at its first line break.
    std::u16string typed(text.substr(0, text.find_first_of(u"\r\n")));
    if (Has(ES_NUMBER)) std::erase_if(typed, [](char16_t character) { return character < u'0' || character > u'9'; });
    const std::size_t kept = m_text.size() - (GetEnd() - GetStart());
    // With a limit of 10 and 3 of 9 characters selected, 6 are kept and 4 more may come. A program
    // may have set a text longer than the limit, and the comparison keeps the unsigned difference
    // from wrapping round then.
    typed.resize(std::min(typed.size(), m_limit > kept ? m_limit - kept : 0));
    // If nothing is left, such as letters in a field for numbers, the selected text stays instead
    // of being replaced by nothing.
    if (typed.empty()) return;
    m_text.replace(GetStart(), GetEnd() - GetStart(), typed);
    // The anchor and the caret still have their old values here, so GetStart is the place where
    // the new text begins.
    m_anchor = m_caret = GetStart() + typed.size();
    ChangedByPerson();
}

void Edit::Erase(std::size_t start, std::size_t end) {
    if (start == end) return;
    m_text.erase(start, end - start);
    // The old places may lie beyond the shortened text, so both are set before anything measures
    // or paints.
    m_anchor = m_caret = start;
    ChangedByPerson();
}

void Edit::ChangedByPerson() {
    // The parent is told after this, when caret and scrolling fit the new text.
    ScrollToCaret();
    TellParent(EN_CHANGE);
}

void Edit::Copy() const {
    if (!m_password && m_anchor != m_caret) GetClipboard().Put(std::u16string_view(m_text).substr(GetStart(), GetEnd() - GetStart()));
}

void Edit::Paint(const Painter& painter) {
    const RECT client = GetClient();
    const std::u16string shown = GetShown();
    const std::vector<CharacterPlace> characters = painter.GetPlaces(shown);
    const int lineHeight = painter.GetLineHeight(), top = (client.bottom - lineHeight) / 2;
    // The text's own left edge lies at start, which is negative once enough is scrolled away: a
    // margin of 4 and 30 scrolled give -26.
    const LONG left = Scale(MARGIN), right = client.right - left, start = left - m_scrolled;
    painter.Fill(client, IsEnabled() && IsWritable() ? look::WINDOW : look::FACE);

    const std::vector<Part> parts = GetParts(characters);
    for (const Part& part : parts) {
        const bool isLast = &part == &parts.back();
        // Each part is cut to the room between the margins; with start at -26, a part from 0 to 40
        // covers 4 to 14. The last one reaches to the right margin.
        const RECT place = {std::max(start + part.left, left), top, isLast ? right : std::min(start + part.right, right), top + lineHeight};
        if (place.left >= place.right) continue;
        // The highlight ends with the selected characters, even where the last part's room goes on
        // to the margin.
        if (part.isSelected) painter.Fill({place.left, top, std::min(start + part.right, right), place.bottom}, look::HIGHLIGHT);
        // Each part gets the whole text, moved by what lies to its left and clipped to its place,
        // so the characters stay where GetPlaces has measured them. In the example above the shift
        // is 4 + 26 = 30.
        painter.Clipped(place, shown, part.isSelected ? look::HIGHLIGHT_TEXT : GetTextColor(), place.left - start);
    }
    const LONG caret = start + GetCaret(characters);
    if (HasFocus()) painter.Fill({caret, top, caret + Scale(1), top + lineHeight}, look::TEXT_COLOR);
}

// Selected characters needn't stand together where some are written from the right.
std::vector<Edit::Part> Edit::GetParts(const std::vector<CharacterPlace>& characters) const {
    std::vector<Part> parts;
    for (std::size_t place = 0; place < characters.size(); ++place) {
        // A field without the focus keeps its selection but doesn't show it.
        const bool isSelected = HasFocus() && place >= GetStart() && place < GetEnd();
        if (!TakesNoRoom(characters[place])) parts.push_back({characters[place].GetLeft(), characters[place].GetRight(), isSelected});
    }
    // The list is in reading order, but joining needs neighbours on the screen, which differ from
    // it where directions mix.
    std::ranges::sort(parts, {}, &Part::left);
    std::vector<Part> joined;
    // Neighbours in the same state become one part: of six characters 8 wide with 2 and 3
    // selected, 0 to 16, 16 to 32 and 32 to 48 remain. Without a selection there is a single part,
    // and for an empty text none.
    for (const Part& part : parts)
        if (!joined.empty() && joined.back().isSelected == part.isSelected)
            joined.back().right = part.right;
        else
            joined.push_back(part);
    return joined;
}

}   // namespace

}   // namespace platform
