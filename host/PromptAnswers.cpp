/*
 * Fills in the dialogs of a print job from a map of options and presses OK, or cancels them and
 * keeps the reason. Install hooks Answer to the dialogs, and two more functions to file prompts
 * and messages. Answer has FillFields choose in lists first and then type into fields; an empty
 * text from these means that nothing is missing, any other becomes the reason for cancelling. The
 * prompts met and the latest failure stay in the object for the caller.
 */
#include "host/PromptAnswers.h"
#include <algorithm>
#include <stdexcept>
#include <utility>
#include "host/PlatformText.h"
#include "platform/controls.h"
#include "platform/host.h"

namespace {

// The fields of the prompts by what they ask for. A control's number means the same in all prompts that have it as an edit field.
constexpr int BOX_NUMBER = 1015, BOX_LIST = 1023;
constexpr int BOX_PASSWORD = 1017;   // in a prompt without a box: the job's code of four digits
constexpr PromptField FIELDS[] = {
    {1008, "login", true},     {1009, "password", false},         {1003, "code", true}, {1033, "email", true},
    {BOX_NUMBER, "box", true}, {BOX_PASSWORD, "password", false}, {1030, "code", true},
};
// Lists whose first column is the answer. The mailboxes' list has the number of another prompt's field.
constexpr PromptField LISTS[] = {{1910, "code", true}, {BOX_LIST, "box", true}, {1008, "box", true}};

host::Text TextOf(HWND window) {
    WCHAR text[2000] = {};
    GetWindowTextW(window, text, std::size(text));
    return text;
}

std::string AskFor(const PromptField& field) { return "--" + std::string(field.option) + " answers it."; }

bool IsShown(HWND control) { return control && IsWindowVisible(control) && IsWindowEnabled(control); }

// Field stands for whatever is no list, including a control that isn't among the dialog's
// children.
enum class Kind { Field, ListBox, ListView };
Kind KindOf(HWND dialog, HWND control) {
    for (const host::Child& child : host::Children(dialog)) {
        if (child.window != control) continue;
        if (!_wcsicmp(child.windowClass.c_str(), u"LISTBOX")) return Kind::ListBox;
        if (!_wcsicmp(child.windowClass.c_str(), WC_LISTVIEW)) return Kind::ListView;
    }
    return Kind::Field;
}

std::string TextOfRow(HWND list, Kind kind, int row) {
    WCHAR text[260] = {};
    if (kind == Kind::ListBox) {
        SendMessageW(list, LB_GETTEXT, row, reinterpret_cast<LPARAM>(text));
        return ToUtf8(text);
    }
    // A list view wants a structure where a list box takes the bare buffer. Its zeroed subitem
    // means the first column.
    LVITEMW item{};
    item.pszText = text;
    item.cchTextMax = 260;
    SendMessageW(list, LVM_GETITEMTEXTW, row, reinterpret_cast<LPARAM>(&item));
    return ToUtf8(text);
}

// Box numbers may be written without their leading zeros.
bool IsSameEntry(const std::string& row, const std::string& answer) {
    // "007" and "7" both become "7". For "000" nothing but zeros is found, and the minimum turns
    // npos into the text's length; substr would throw without it.
    const auto withoutZeros = [](const std::string& text) { return text.substr(std::min(text.find_first_not_of('0'), text.size())); };
    return withoutZeros(row) == withoutZeros(answer);
}

}   // namespace

PromptAnswers::PromptAnswers(std::map<std::string, std::string> answers, std::string pictureFolder)
    : m_answers(std::move(answers)), m_pictureFolder(std::move(pictureFolder)) {}

// The hooks hold a pointer to this object, so it must stay alive for as long as they can be
// called.
void PromptAnswers::Install(Dialogs dialogs, EnglishTexts texts) {
    m_texts = std::move(texts);
    if (dialogs == Dialogs::Answered) host::OnDialog(0, [this](HWND dialog) { Answer(dialog); });
    host::OnSaveAs([this](const host::Text& proposed) {
        m_shown.push_back("asked for a file, proposing " + ToUtf8(proposed));
        const auto file = m_answers.find("file");
        if (file == m_answers.end()) {
            m_failure = "The prompt for the output file was cancelled: --file answers it.";
            return host::Text();
        }
        // The entry stays in the map with an empty path, so a second prompt is cancelled just
        // below and the failure from the first remains.
        const std::string path = std::exchange(file->second, "");   // a refused one isn't named again
        if (path.empty()) return host::Text();
        const bool isWhole = path.find(":\\") == 1;
        // Set before the outcome is known, since only another prompt would show that the path was
        // refused.
        m_failure = path + (isWhole ? " can't be written." : " is no whole path, like C:\\Windows\\Temp\\Letter.pdf.");
        return isWhole ? ToPlatform(path) : host::Text();
    });
    host::OnMessage([this](const host::Message& message) {
        m_shown.push_back("told: " + m_texts.Translate(ToUtf8(message.text)));
        return 0;
    });
}

std::string PromptAnswers::GetCaption(HWND dialog) const { return m_texts.Translate(ToUtf8(TextOf(dialog))); }

void PromptAnswers::SavePicture(HWND dialog) {
    if (m_pictureFolder.empty()) return;
    const std::string file = m_pictureFolder + "/prompt" + std::to_string(m_shown.size()) + ".png";
    if (!host::Picture(dialog, file)) throw std::runtime_error(m_failure = "The picture " + file + " can't be written.");
}

void PromptAnswers::Cancel(HWND dialog, const std::string& reason) {
    // The caption is read before Escape is pressed, while the window surely still exists.
    m_failure = "The prompt \"" + GetCaption(dialog) + "\" was cancelled: " + reason;
    host::Press(dialog, VK_ESCAPE);
}

// Called again as long as the dialog is open: then it didn't take the answer.
void PromptAnswers::Answer(HWND dialog) {
    // The same window as last time means that OK was pressed and left it open. Without this check
    // the same answer would be given over and over.
    if (std::exchange(m_answered, dialog) == dialog) return Cancel(dialog, "the printer doesn't take the answer.");
    m_shown.push_back("asked: " + GetCaption(dialog));
    if (const std::string missing = FillFields(dialog); !missing.empty()) {
        SavePicture(dialog);
        m_answered = nullptr;
        return Cancel(dialog, missing);
    }
    // Taken after filling and before OK, which may close the window.
    SavePicture(dialog);
    host::Click(dialog, IDOK);
    // Windows may give a closed window's handle to a new one, which would then look like a refused
    // prompt.
    if (!IsWindow(dialog)) m_answered = nullptr;
}

std::string PromptAnswers::FillFields(HWND dialog) {
    // Control 1008 stands in both tables. ChooseInList passes over it unless it is a list,
    // TypeInto unless it is a field, so only one of them acts on it.
    for (const PromptField& field : LISTS)
        if (const std::string missing = ChooseInList(dialog, field); !missing.empty()) return missing;
    for (const PromptField& field : FIELDS)
        if (const std::string missing = TypeInto(dialog, field); !missing.empty()) return missing;
    return "";
}

std::string PromptAnswers::ChooseInList(HWND dialog, const PromptField& field) const {
    const HWND list = GetDlgItem(dialog, field.control);
    const Kind kind = KindOf(dialog, list);
    if (!IsShown(list) || kind == Kind::Field) return "";
    const auto answer = m_answers.find(field.option);
    if (answer == m_answers.end()) return AskFor(field);
    const auto rows = SendMessageW(list, kind == Kind::ListBox ? LB_GETCOUNT : LVM_GETITEMCOUNT, 0, 0);
    int row = 0;
    while (row < rows && !IsSameEntry(TextOfRow(list, kind, row), answer->second)) ++row;
    // Nothing is chosen when no row matches, so that the job doesn't go to whatever row was
    // selected before.
    if (row == rows) return "there is no '" + answer->second + "' in its list.";
    host::Choose(list, row);
    return "";
}

std::string PromptAnswers::TypeInto(HWND dialog, const PromptField& field) const {
    const HWND control = GetDlgItem(dialog, field.control);
    if (!IsShown(control) || KindOf(dialog, control) != Kind::Field) return "";
    const bool jobCode = field.control == BOX_PASSWORD && !GetDlgItem(dialog, BOX_NUMBER) && !GetDlgItem(dialog, BOX_LIST);
    // A missing code cancels the prompt, while a missing password leaves the field as it is.
    const PromptField asked = jobCode ? PromptField{field.control, "code", true} : field;
    const auto answer = m_answers.find(asked.option);
    if (answer == m_answers.end()) return asked.needed ? AskFor(asked) : "";
    SendMessageW(control, EM_SETSEL, 0, -1);   // it may hold the last job's answer
    const host::Text text = ToPlatform(answer->second);
    host::Type(control, text);
    // Read back, because a field with a length limit would otherwise pass on a shortened answer
    // unnoticed.
    return TextOf(control) == text ? "" : "it doesn't take what --" + std::string(asked.option) + " says.";   // but a part of it
}
