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
// Lists whose first column is the answer.
constexpr Field LISTS[] = {{1910, "code", true}, {1023, "box", true}};

constexpr int MAILBOXES = 1008;   // a list, where other prompts have a field
constexpr int JOB_CODE = 1017;    // without a box: four digits

std::string CaptionOf(HWND dialog) {
    WCHAR caption[260] = {};
    GetWindowTextW(dialog, caption, 260);
    return ToUtf8(caption);
}

bool IsShown(HWND control) { return control && IsWindowVisible(control) && IsWindowEnabled(control); }
bool IsList(HWND control) { return SendMessageW(control, LB_GETCOUNT, 0, 0) > 0; }

std::string TextOfRow(HWND list, int row) {
    WCHAR text[260] = {};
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
        const auto file = m_answers.find("file");
        m_shown.push_back("asked for a file, proposing " + ToUtf8(proposed));
        if (file != m_answers.end()) return ToPlatform(std::exchange(file->second, ""));   // a refused one isn't named again
        m_failure = "The prompt for the output file was cancelled: --file answers it.";
        return host::Text();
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
    m_failure = "The prompt \"" + CaptionOf(dialog) + "\" was cancelled: " + reason;
    host::Press(dialog, VK_ESCAPE);
}

// Called again as long as the dialog is open: then it didn't take the answer.
void PromptAnswers::Answer(HWND dialog) {
    if (std::exchange(m_answered, dialog) == dialog) return Cancel(dialog, "the printer doesn't take the answer.");
    m_shown.push_back("asked: " + CaptionOf(dialog));
    if (!FillFields(dialog)) {
        SavePicture(dialog);
        m_answered = nullptr;
        return Cancel(dialog, "--" + m_missing + " answers it.");
    }
    SavePicture(dialog);
    host::Click(dialog, IDOK);
    if (!IsWindow(dialog)) m_answered = nullptr;
}

bool PromptAnswers::FillFields(HWND dialog) {
    const auto find = [&](const Field& field) {
        const auto answer = m_answers.find(field.option);
        if (answer == m_answers.end() && field.needed) m_missing = field.option;
        return answer;
    };
    m_missing.clear();
    for (const Field& field : LISTS) {
        const HWND list = GetDlgItem(dialog, field.control);
        if (!IsShown(list)) continue;
        const auto answer = find(field);
        if (answer == m_answers.end()) return false;
        const int rows = static_cast<int>(SendMessageW(list, LVM_GETITEMCOUNT, 0, 0));
        for (int row = 0; row < rows; ++row)
            if (IsSameEntry(TextOfRow(list, row), answer->second)) host::Choose(list, row);
    }
    for (const Field& field : FIELDS) {
        const HWND control = GetDlgItem(dialog, field.control);
        if (!IsShown(control) || (field.control == MAILBOXES && IsList(control))) continue;
        const bool jobCode = field.control == JOB_CODE && !GetDlgItem(dialog, 1015) && !GetDlgItem(dialog, 1023);
        const Field asked = jobCode ? Field{field.control, "code", true} : field;
        const auto answer = find(asked);
        if (answer == m_answers.end()) {
            if (asked.needed) return false;
            continue;
        }
        SendMessageW(control, EM_SETSEL, 0, -1);   // it may hold the last job's answer
        host::Type(control, ToPlatform(answer->second));
    }
    return true;
}
