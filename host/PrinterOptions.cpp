#include "host/PrinterOptions.h"
#include <algorithm>
#include <cstring>
#include <sstream>
#include "api/Exports.h"
#include "host/Command.h"
#include "host/OptionValues.h"
#include "host/PlatformText.h"
#include "host/Secret.h"
#include "options/OptionErrors.h"

namespace {

constexpr struct {
    DWORD code;
    const char* sentence;
} ERRORS[] = {
    {OPTERR_READ, "A stored value can't be read."},
    {OPTERR_NO_ITEM, "There is no such item."},
    {OPTERR_UNSUPPORTED, "The option isn't offered this way."},
    {OPTERR_ARGUMENT, "The value is malformed or out of range."},
    {OPTERR_NOT_READY, "The printer's settings lack what the option belongs to."},
    {OPTERR_WRITE, "The value can't be stored."},
    {OPTERR_VALUE, "The value isn't one of those that the option takes."},
    {OPTERR_MODEL, "The printer's model doesn't offer it."},
    {OPTERR_DUPLICATE, "The list has an item twice."},
    {OPTERR_CONFLICT, "It doesn't go with another setting."},
    {OPTERR_NO_DEVICE, "The printer lacks a device for it."},
    {OPTERR_TOO_LONG, "The text is too long."},
    {OPTERR_INCONSISTENT, "What is stored is none of the option's values."},
    {OPTERR_NO_RIGHT, "You may not change this printer."},
    {OPTERR_MEMORY_SIZE, "The printer's memory doesn't allow it."},
    {OPTERR_ADMIN_LOCKED, "The administrator's password protects it."},
    {OPTERR_PDL, "The model doesn't offer it in this printer language."},
    {OPTERR_GUI_LOCKED, "The administrator has locked it."},
    {OPTERR_ACCOUNT, "The account code or name isn't valid."},
    {OPTERR_LOGIN_ID, "The login isn't valid."},
    {OPTERR_LOGIN_PASSWORD, "The password isn't valid."},
    {OPTERR_SNMP, "The printer has no SNMP settings."},
    {OPTERR_LOGIN_USER, "The user's name isn't valid."},
    {OPTERR_NO_RAM_DISK, "The printer has no RAM disk."},
    {OPTERR_ACCOUNT_NOT_FOUND, "There is no such account."},
    {OPTERR_NO_ACCOUNTS, "The printer has no list of accounts."},
    {OPTERR_LOGIN_NOT_FOUND, "There is no such login."},
    {OPTERR_NO_LOGINS, "The printer has no list of logins."},
    {OPTERR_NO_BOXES, "The printer has no list of boxes."},
    {OPTERR_BOX_NOT_FOUND, "There is no such box."},
    {OPTERR_NO_OPTION, "The printer has no such device."},
    {OPTERR_NO_PDL_OPTIONS, "This printer language has no options."},
    {OPTERR_USER_NAMES, "An account can't have so many users."},
    {OPTERR_BLACK_TEXT, "Texts aren't made black while two colours are printed."},
    {OPTERR_NOT_AVAILABLE, "The model or its printer language doesn't offer it."},
};

constexpr DWORD JOB_OPTIONS[] = {12, 3101, 3110};
constexpr DWORD PASSWORDS[] = {3105, 3114, 3129, 3131, 3132, 10005};
constexpr DWORD NAMES[] = {83, 3200, 3201};           // of the job, the user and the department: other texts are UTF-8
constexpr DWORD CHECKED_PASSWORDS[] = {3105, 3114};   // asked with a text: is it the right one?
constexpr DWORD LOCKS = 3107;                         // can always be asked for
constexpr DWORD LOGINS[] = {3100, 3111};
constexpr char HIDDEN[] = "(hidden)";

constexpr OptionLayout NUMBER = {0, "", "value:i"};

bool IsIn(std::span<const DWORD> ids, DWORD id) { return std::ranges::find(ids, id) != ids.end(); }

std::string DescribeNumbers(const AllowedNumbers& allowed) {
    if (allowed.smallest < -0xFFFFFFFFLL) return "a number";
    return std::to_string(static_cast<LONG>(allowed.smallest)) + " to " + std::to_string(static_cast<LONG>(allowed.largest));
}

// "1,anna,s3cret": a fixed login stands behind the number of its mode, of any length.
std::vector<BYTE> MakeLogin(const std::string& words, bool asksPassword) {
    std::istringstream parts(words);
    std::string mode, id, password;
    std::getline(parts, mode, ',');
    std::getline(parts, id, ',');
    std::getline(parts, password);
    if (asksPassword && !id.empty() && password.empty()) password = ReadSecret("Password");
    std::vector<BYTE> value = ParseValue(NUMBER, mode, {});
    value.insert(value.end(), id.begin(), id.end());
    value.insert(value.end(), 2, 0);   // the end of the name, and a byte that nobody uses
    value.insert(value.end(), password.begin(), password.end());
    value.push_back(0);
    return value;
}

}   // namespace

PrinterOptions::PrinterOptions(PrinterDriver& driver, const std::string& printer) : m_module(driver.GetModule()) {
    m_control = Call<decltype(&OpenDriverControl)>("OpenDriverControl")(ToPlatform(printer).c_str(), CLIENT_VERSION);
    if (!m_control) throw std::runtime_error("The driver can't open the printer's options.");
}
PrinterOptions::~PrinterOptions() { Call<decltype(&DestroyDriverControl)>("DestroyDriverControl")(m_control); }

bool PrinterOptions::Ask(DWORD id, void* value) { return Call<decltype(&GetOption)>("GetOption")(m_control, id, value) != 0; }

void PrinterOptions::ForgetError() {
    DWORD locks = 0;
    Ask(LOCKS, &locks);
}

// ---- what it may be ----
std::string PrinterOptions::DescribeQuestion(const OptionRow& option) {
    const OptionLayout* const layout = FindLayout(option.dwID);
    return layout && layout->members ? DescribeMembers(*layout, MemberChoice::Asked) : "";
}

// Without a question, options of a printer language are those of the printer's own.
const OptionLayout* PrinterOptions::GetLayout(const OptionRow& option, const std::string& question) {
    DWORD language = 0;
    if (question.empty()) Ask(PRINTER_LANGUAGE, &language);
    return FindLayout(option.dwID, question.empty() ? std::to_string(language) : question);
}

std::string PrinterOptions::DescribeValues(const OptionRow& option, const std::string& question) {
    if (IsIn(JOB_OPTIONS, option.dwID)) return "in a job only";
    const OptionLayout* const layout = GetLayout(option, question);
    std::string words = layout && layout->members ? DescribeMembers(*layout) : "";
    if (layout && *layout->mayBe) words += (words.empty() ? "" : "  ") + std::string(layout->mayBe);
    if (words.empty() && option.eForm == OptionForm::Flag) words = "0, 1";
    if (words.empty() && option.eForm == OptionForm::Number) words = DescribeNumbers(option.allowed);
    if (words.empty()) words = "a text";
    if (!option.HasSet()) words += "  (only read)";
    return words;
}

// ---- reading ----
std::optional<PrinterOptions::Record> PrinterOptions::ReadRecord(const OptionLayout& layout, const std::string& question) {
    Record record;
    const auto start = [&](DWORD items) {
        record.items = items;
        record.bytes = ParseValue(layout, layout.start ? layout.start : "", {});
        if (!question.empty()) record.bytes = ParseValue(layout, question, record.bytes, MemberChoice::Asked);
        record.bytes.resize(SizeOfValue(layout, items));
        if (DWORD* const count = FindItemCount(layout, record.bytes)) *count = items;
    };
    DWORD items = layout.room;
    if (layout.countedBy) Ask(layout.countedBy, &items);
    start(items);
    bool answered = Ask(layout.id, record.bytes.data());
    DWORD* const count = FindItemCount(layout, record.bytes);
    if (count && *count > items) {   // the driver has told how many there are
        start(*count);
        answered = Ask(layout.id, record.bytes.data());
    }
    if (!answered) return {};
    return record;
}

std::string PrinterOptions::ReadText(const OptionRow& option) {
    constexpr std::size_t LONGEST_TEXT = 2048;
    std::vector<BYTE> text(LONGEST_TEXT);
    if (!Ask(option.dwID, text.data())) return "";
    if (option.eForm == OptionForm::WideText) return ToUtf8(StoredText<WCHAR>(text.data(), LONGEST_TEXT / 2));
    const std::string narrow = StoredText<char>(text.data(), LONGEST_TEXT);
    return IsIn(NAMES, option.dwID) ? FromDriverText(narrow) : narrow;
}

std::string PrinterOptions::Read(const OptionRow& option, const std::string& question) {
    if (!option.HasGet() || IsIn(JOB_OPTIONS, option.dwID)) return "";
    char none[] = "";
    if (IsIn(CHECKED_PASSWORDS, option.dwID)) return Ask(option.dwID, none) ? "" : HIDDEN;
    if (IsIn(PASSWORDS, option.dwID)) return ReadText(option).empty() ? "" : HIDDEN;
    const OptionLayout* const layout = GetLayout(option, question);
    if (layout && layout->members) {
        ForgetError();
        const std::optional<Record> record = ReadRecord(*layout, question);
        return record ? FormatValue(*layout, record->items, record->bytes) : "";
    }
    if (option.eForm == OptionForm::Text || option.eForm == OptionForm::WideText) return ReadText(option);
    DWORD value = 0;
    return Ask(option.dwID, &value) ? std::to_string(static_cast<LONG>(value)) : "";
}

// ---- changing ----
std::vector<BYTE> PrinterOptions::MakeValue(const OptionRow& option, const std::string& question, const std::string& words,
                                            bool asksPasswords) {
    const bool isNumber = option.eForm == OptionForm::Number || option.eForm == OptionForm::Flag || IsIn(LOGINS, option.dwID);
    if (isNumber && words.empty()) throw UsageError("Option " + std::to_string(option.dwID) + " needs a value");
    if (IsIn(LOGINS, option.dwID)) return MakeLogin(words, asksPasswords);
    const OptionLayout* const layout = FindLayout(option.dwID, question.empty() ? words : question);
    if (layout && layout->members) {
        const std::optional<Record> former = option.HasGet() ? ReadRecord(*layout, question) : std::nullopt;
        std::vector<BYTE> value = former ? former->bytes : std::vector<BYTE>();
        const SecretSource askSecret = asksPasswords ? SecretSource(ReadSecret) : SecretSource();
        if (question.empty()) return ParseValue(*layout, words, std::move(value), MemberChoice::All, askSecret);
        value = ParseValue(*layout, question, std::move(value), MemberChoice::Asked);
        return ParseValue(*layout, words, std::move(value), MemberChoice::Others, askSecret);
    }
    if (option.eForm != OptionForm::Text && option.eForm != OptionForm::WideText) return ParseValue(NUMBER, words, {});
    const bool asks = words.empty() && IsIn(PASSWORDS, option.dwID);
    const std::string text = asks ? ReadSecret("Password") : IsIn(NAMES, option.dwID) ? ToDriverText(words) : words;
    const bool isWide = option.eForm == OptionForm::WideText;
    const std::u16string wide = isWide ? ToPlatform(text) : u"";
    const BYTE* const first = isWide ? reinterpret_cast<const BYTE*>(wide.c_str()) : reinterpret_cast<const BYTE*>(text.c_str());
    return {first, first + (isWide ? (wide.size() + 1) * sizeof(WCHAR) : text.size() + 1)};
}

std::string PrinterOptions::Change(const OptionRow& option, const std::string& question, const std::string& words, bool asksPasswords) {
    if (IsIn(JOB_OPTIONS, option.dwID) || !option.HasSet())
        throw UsageError("Option " + std::to_string(option.dwID) + " can't be changed here");
    std::vector<BYTE> value = MakeValue(option, question, words, asksPasswords);
    ForgetError();
    const bool changed = Call<decltype(&SetOption)>("SetOption")(m_control, option.dwID, value.data()) != 0;
    if (!changed)
        throw std::runtime_error("The printer doesn't take this value for option " + std::to_string(option.dwID) + ". " + DescribeError());
    if (!Call<decltype(&SaveSettingsAsDefault)>("SaveSettingsAsDefault")(m_control))
        throw std::runtime_error("The change can't be stored.");
    if (option.HasGet()) return "";
    const OptionLayout* const layout = FindLayout(option.dwID, question.empty() ? words : question);
    if (!layout || !layout->members) return IsIn(PASSWORDS, option.dwID) ? HIDDEN : words;
    const DWORD* const count = FindItemCount(*layout, value);
    return FormatValue(*layout, count ? *count : 0, value);
}

DWORD PrinterOptions::GetErrorCode() const { return Call<decltype(&GetDriverLastError)>("GetDriverLastError")(m_control); }

std::string PrinterOptions::DescribeError() const {
    const DWORD code = GetErrorCode();
    for (const auto& [known, sentence] : ERRORS)
        if (known == code) return sentence;
    return code ? "Its code is " + std::to_string(code) + "." : "It isn't one of those that the printer offers now.";
}
