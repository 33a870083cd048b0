#include "host/PromptAnswers.h"
#include <algorithm>
#include <stdexcept>
#include <utility>
#include "host/PlatformText.h"
#include "platform/controls.h"
#include "platform/host.h"

namespace {

// The fields of the prompts by what they ask for. A control's number means the same in all prompts that have it as an edit field.
struct Field {
    int control;
    const char* option;
    bool needed;   // the prompt can't be answered without it
};
constexpr Field FIELDS[] = {
    {1008, "login", true}, {1009, "password", false}, {1003, "code", true}, {1033, "email", true},
    {1015, "box", true},   {1017, "password", false}, {1030, "code", true},
};
// Lists whose first column is the answer. The mailboxes' list has the number of another prompt's field.
constexpr Field LISTS[] = {{1910, "code", true}, {1023, "box", true}, {1008, "box", true}};

constexpr int JOB_CODE = 1017;   // without a box: four digits

host::Text TextOf(HWND window) {
    WCHAR text[2000] = {};
    GetWindowTextW(window, text, std::size(text));
    return text;
}

bool IsShown(HWND control) { return control && IsWindowVisible(control) && IsWindowEnabled(control); }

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
    LVITEMW item{};
    item.pszText = text;
    item.cchTextMax = 260;
    SendMessageW(list, LVM_GETITEMTEXTW, row, reinterpret_cast<LPARAM>(&item));
    return ToUtf8(text);
}

// Box numbers may be written without their leading zeros.
bool IsSameEntry(const std::string& row, const std::string& answer) {
    const auto withoutZeros = [](const std::string& text) { return text.substr(std::min(text.find_first_not_of('0'), text.size())); };
    return withoutZeros(row) == withoutZeros(answer);
}

}   // namespace

PromptAnswers::PromptAnswers(std::map<std::string, std::string> answers, std::string pictureFolder)
    : m_answers(std::move(answers)), m_pictureFolder(std::move(pictureFolder)) {}

void PromptAnswers::Install(Dialogs dialogs) {
    if (dialogs == Dialogs::Answered) host::OnDialog(0, [this](HWND dialog) { Answer(dialog); });
    host::OnSaveAs([this](const host::Text& proposed) {
        m_shown.push_back("asked for a file, proposing " + ToUtf8(proposed));
        const auto file = m_answers.find("file");
        if (file == m_answers.end()) {
            m_failure = "The prompt for the output file was cancelled: --file answers it.";
            return host::Text();
        }
        const std::string path = std::exchange(file->second, "");   // a refused one isn't named again
        if (path.empty()) return host::Text();
        const bool isWhole = path.find(":\\") == 1;
        m_failure = path + (isWhole ? " can't be written." : " is no whole path, like C:\\Windows\\Temp\\Letter.pdf.");
        return isWhole ? ToPlatform(path) : host::Text();
    });
    host::OnMessage([this](const host::Message& message) {
        m_shown.push_back("told: " + ToUtf8(message.text));
        return 0;
    });
}

void PromptAnswers::SavePicture(HWND dialog) {
    if (m_pictureFolder.empty()) return;
    const std::string file = m_pictureFolder + "/prompt" + std::to_string(m_shown.size()) + ".png";
    if (!host::Picture(dialog, file)) throw std::runtime_error("The picture " + file + " can't be written.");
}

void PromptAnswers::Cancel(HWND dialog, const std::string& reason) {
    m_failure = "The prompt \"" + ToUtf8(TextOf(dialog)) + "\" was cancelled: " + reason;
    host::Press(dialog, VK_ESCAPE);
}

// Called again as long as the dialog is open: then it didn't take the answer.
void PromptAnswers::Answer(HWND dialog) {
    if (std::exchange(m_answered, dialog) == dialog) return Cancel(dialog, "the printer doesn't take the answer.");
    m_shown.push_back("asked: " + ToUtf8(TextOf(dialog)));
    if (const std::string missing = FillFields(dialog); !missing.empty()) {
        SavePicture(dialog);
        m_answered = nullptr;
        return Cancel(dialog, missing);
    }
    SavePicture(dialog);
    host::Click(dialog, IDOK);
    if (!IsWindow(dialog)) m_answered = nullptr;
}

std::string PromptAnswers::FillFields(HWND dialog) {
    const auto missing = [](const Field& field) { return "--" + std::string(field.option) + " answers it."; };
    for (const Field& field : LISTS) {
        const HWND list = GetDlgItem(dialog, field.control);
        const Kind kind = KindOf(dialog, list);
        if (!IsShown(list) || kind == Kind::Field) continue;
        const auto answer = m_answers.find(field.option);
        if (answer == m_answers.end()) return missing(field);
        const auto rows = SendMessageW(list, kind == Kind::ListBox ? LB_GETCOUNT : LVM_GETITEMCOUNT, 0, 0);
        int row = 0;
        while (row < rows && !IsSameEntry(TextOfRow(list, kind, row), answer->second)) ++row;
        if (row == rows) return "there is no '" + answer->second + "' in its list.";
        host::Choose(list, row);
    }
    for (const Field& field : FIELDS) {
        const HWND control = GetDlgItem(dialog, field.control);
        if (!IsShown(control) || KindOf(dialog, control) != Kind::Field) continue;
        const bool jobCode = field.control == JOB_CODE && !GetDlgItem(dialog, 1015) && !GetDlgItem(dialog, 1023);
        const Field asked = jobCode ? Field{field.control, "code", true} : field;
        const auto answer = m_answers.find(asked.option);
        if (answer == m_answers.end()) {
            if (asked.needed) return missing(asked);
            continue;
        }
        SendMessageW(control, EM_SETSEL, 0, -1);   // it may hold the last job's answer
        const host::Text text = ToPlatform(answer->second);
        host::Type(control, text);
        if (TextOf(control) != text) return "it doesn't take what --" + std::string(asked.option) + " says.";   // but a part of it
    }
    return "";
}
