/*
 * Works a property sheet through window messages and the key presses and choices of a person, so
 * the sheet's own checks and reactions take place. Set and Read both start with Find, which opens
 * pages until a control has the wanted label; the control's window class then decides how it is
 * changed or read. Labels, pages and choices are held as a Name, which matches by its shown or its
 * English text. After a change the result is read back, and a refusal is thrown as a
 * runtime_error.
 */
#include "host/SheetPerson.h"
#include <algorithm>
#include <stdexcept>
#include "host/PlatformText.h"
#include "platform/controls.h"
#include "platform/driver.h"

namespace {

// Access keys are marked by "&".
std::string ReadText(HWND hwnd) {
    // One more than the length, for the closing null, which the next line cuts off. "&Copies"
    // needs 8 places, gives 7 characters and ends as "Copies".
    std::u16string text(static_cast<std::size_t>(SendMessageW(hwnd, WM_GETTEXTLENGTH, 0, 0)) + 1, u'\0');
    text.resize(static_cast<std::size_t>(GetWindowTextW(hwnd, text.data(), static_cast<int>(text.size()))));
    std::erase(text, u'&');
    return ToUtf8(text);
}

[[noreturn]] void Refuse(const std::string& control, const std::string& value, const std::vector<std::string>& choices) {
    throw std::runtime_error("'" + control + "' can't be '" + value + "'; there are " + Join(choices) + ".");
}

// Space turns the box over, so it is pressed just when the state differs from the wish. "yes" on a
// checked box does nothing.
void Check(HWND box, const std::string& control, const std::string& value) {
    if (!IsSameWord(value, "yes") && !IsSameWord(value, "no")) Refuse(control, value, {"yes", "no"});
    if (IsSameWord(value, "yes") != (SendMessageW(box, BM_GETCHECK, 0, 0) == BST_CHECKED)) host::Press(box, VK_SPACE);
}

void Write(HWND field, const std::string& control, const std::string& value) {
    // Selects the whole text, so that a single Backspace empties the field.
    SendMessageW(field, EM_SETSEL, 0, -1);
    host::Press(field, VK_BACK);
    host::Type(field, ToPlatform(value));
    // The field may have refused or changed some characters, so what it holds now is compared with
    // what was typed.
    if (ReadText(field) != value) throw std::runtime_error("'" + value + "' can't be written into '" + control + "'.");
}

template<class Names>
std::vector<std::string> GetEnglish(const Names& names) {
    std::vector<std::string> english;
    for (const auto& name : names) english.push_back(name.english);
    return english;
}

}   // namespace

SheetPerson::SheetPerson(HWND hwndSheet, EnglishTexts texts)
    : m_hwndSheet(hwndSheet),
      m_hwndTabs(reinterpret_cast<HWND>(SendMessageW(hwndSheet, PSM_GETTABCONTROL, 0, 0))),
      m_texts(std::move(texts)) {}

// ---- pages -------------------------------------------------------------------------------------------------------------------
bool SheetPerson::Name::Is(const std::string& wanted) const { return IsSameWord(shown, wanted) || IsSameWord(english, wanted); }

// The order is that of the tabs: OpenPage takes a name's place in this list as the number of its
// tab.
std::vector<SheetPerson::Name> SheetPerson::GetPages() const {
    std::vector<Name> pages;
    const LRESULT count = SendMessageW(m_hwndTabs, TCM_GETITEMCOUNT, 0, 0);
    for (WPARAM page = 0; page < static_cast<WPARAM>(count); ++page) {
        WCHAR szTitle[64] = {};
        TCITEMW item = {};
        item.mask = TCIF_TEXT;
        item.pszText = szTitle;
        item.cchTextMax = std::size(szTitle);
        SendMessageW(m_hwndTabs, TCM_GETITEMW, page, reinterpret_cast<LPARAM>(&item));
        pages.push_back(Translate(ToUtf8(szTitle)));
    }
    return pages;
}

std::vector<std::string> SheetPerson::GetPageNames() const { return GetEnglish(GetPages()); }

void SheetPerson::OpenPage(int page) {
    host::Choose(m_hwndTabs, page);
    // A page can refuse to be left, for example over a wrong entry. The tab then hasn't changed,
    // and that is how the refusal is noticed.
    if (SendMessageW(m_hwndTabs, TCM_GETCURSEL, 0, 0) != page) TellWhyItStays();
}

void SheetPerson::TellWhyItStays() {
    const std::vector<host::Message> messages = host::TakeMessages();
    // The last message is taken as the reason.
    throw std::runtime_error(messages.empty() ? "The page that is open can't be left." : ToUtf8(messages.back().text));
}

void SheetPerson::OpenPage(const std::string& name) {
    const std::vector<Name> pages = GetPages();
    const auto page = std::ranges::find_if(pages, [&](const Name& each) { return each.Is(name); });
    if (page == pages.end()) throw std::runtime_error("There is no page '" + name + "'; there are " + Join(GetEnglish(pages)) + ".");
    OpenPage(static_cast<int>(page - pages.begin()));
}

// ---- controls ------------------------------------------------------------------------------------------------------------------
std::vector<SheetPerson::Field> SheetPerson::GetFields() const {
    std::vector<Field> fields;
    // The text that stands directly before a list or field. It outlives the calls of collect, as
    // they share it.
    Name label;
    // A lambda can't call itself by name, so it is handed to itself.
    const auto collect = [&](const auto& self, HWND parent) -> void {
        for (const host::Child& child : host::Children(parent)) {
            if (!IsWindowVisible(child.window)) continue;
            const Name name = Translate(ReadText(child.window));
            if (child.windowClass == u"BUTTON")
                fields.push_back({name, child});
            else if (child.windowClass == u"COMBOBOX" || child.windowClass == u"EDIT")
                fields.push_back({label, child});
            // After "Copies" as static text, the edit field that follows is called "Copies". Any
            // other control clears the label, so it isn't given to a second field.
            label = child.windowClass == u"STATIC" ? name : Name();
            self(self, child.window);
        }
    };
    collect(collect, reinterpret_cast<HWND>(SendMessageW(m_hwndSheet, PSM_GETCURRENTPAGEHWND, 0, 0)));
    return fields;
}

// Round -1 searches the page that is open, without a change of page; the rounds from 0 open one
// after the other. The page where the control was found stays open, also after Read.
SheetPerson::Field SheetPerson::Find(const std::string& control) {
    std::vector<std::string> known;
    const int count = static_cast<int>(GetPageNames().size());
    for (int page = -1; page < count; ++page) {   // first the one that is open
        if (page >= 0) OpenPage(page);
        for (const Field& field : GetFields()) {
            if (field.name.Is(control)) return field;
            // The page that was open first is searched again in its turn, so names already noted
            // are left out.
            if (std::ranges::find(known, field.name.english) == known.end()) known.push_back(field.name.english);
        }
    }
    throw std::runtime_error("There is no control '" + control + "'; there are " + Join(known) + ".");
}

void SheetPerson::Choose(HWND list, const std::string& control, const std::string& value) const {
    std::vector<Name> choices;
    const LRESULT count = SendMessageW(list, CB_GETCOUNT, 0, 0);
    for (WPARAM row = 0; row < static_cast<WPARAM>(count); ++row) {
        std::u16string text(static_cast<std::size_t>(SendMessageW(list, CB_GETLBTEXTLEN, row, 0)) + 1, u'\0');
        SendMessageW(list, CB_GETLBTEXT, row, reinterpret_cast<LPARAM>(text.data()));
        // Takes off the place that was added for the closing null.
        text.pop_back();
        choices.push_back(Translate(ToUtf8(text)));
    }
    const auto choice = std::ranges::find_if(choices, [&](const Name& each) { return each.Is(value); });
    if (choice != choices.end()) host::Choose(list, static_cast<int>(choice - choices.begin()));
    // What the list shows decides, not whether the choice was found: a value that already stands
    // there is fine even if no row has it. Otherwise an unknown value and one that the sheet
    // didn't accept get different messages.
    if (Translate(ReadText(list)).Is(value)) return;
    if (choice == choices.end()) Refuse(control, value, GetEnglish(choices));
    throw std::runtime_error("'" + control + "' can't be '" + value + "' with the other settings as they are.");
}

void SheetPerson::Set(const std::string& control, const std::string& value) {
    const Field field = Find(control);
    const HWND hwnd = field.control.window;
    if (!IsWindowEnabled(hwnd)) throw std::runtime_error("'" + control + "' can't be changed with the other settings as they are.");
    if (field.control.windowClass == u"BUTTON")
        Check(hwnd, control, value);
    else if (field.control.windowClass == u"COMBOBOX")
        Choose(hwnd, control, value);
    else
        Write(hwnd, control, value);
}

std::string SheetPerson::Read(const std::string& control) {
    const Field field = Find(control);
    const HWND hwnd = field.control.window;
    // For lists and fields the text is the value; a button's text is its label, so there its check
    // mark is read.
    if (field.control.windowClass != u"BUTTON") return Translate(ReadText(hwnd)).english;
    return SendMessageW(hwnd, BM_GETCHECK, 0, 0) == BST_CHECKED ? "yes" : "no";
}
