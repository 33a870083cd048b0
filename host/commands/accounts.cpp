#include <algorithm>
#include <iostream>
#include "host/Command.h"
#include "host/PlatformText.h"
#include "host/PrintHost.h"
#include "host/PrinterDriver.h"
#include "host/Secret.h"
#include "lists/CManageList.h"
#include "lists/CUserIDList.h"
#include "lists/JobLogin.h"
#include "options/SettingsPassword.h"
#include "prompts/LoginText.h"
#include "settings/JobRules.h"

namespace {

using Words = std::span<const std::string>;

template<class List>
void Load(CPrinterData& printer, List& list) {
    const StoredList state = list.Load(printer);
    if (state == StoredList::Unreadable) throw std::runtime_error("The printer's lists can't be read.");
    if (state == StoredList::Broken)
        throw std::runtime_error(std::string("A list of the printer is damaged. Option ") +
                                 (std::is_same_v<List, CManageList> ? "3115" : "3116") + " puts a new one in its place.");
}

template<class List, class Change>
void ChangeList(CPrinterData& printer, Change change) {   // which throws what the user did wrong
    List readable;
    Load(printer, readable);
    const auto changeAll = [&](List& list) {
        change(list);
        return true;
    };
    if (!ChangeStoredList<List>(printer, changeAll))
        throw std::runtime_error("The printer's lists can't be changed; they are as they were.");
}

void List(CPrinterData& printer, Words) {
    CManageList codes;
    CUserIDList logins;
    Load(printer, codes);
    Load(printer, logins);
    for (const MANAGE_LIST_ENTRY& entry : codes.GetEntries()) {
        std::cout << "code  " << ToUtf8(GetAccountCode(entry));
        for (const std::u16string& user : GetAccountUsers(entry)) std::cout << "  " << ToUtf8(user);
        std::cout << "\n";
    }
    for (const USER_ID_ENTRY& entry : logins.GetEntries()) {
        const std::string user = entry.szUserName;
        std::cout << "login " << ToUtf8(GetLoginID(entry)) << (user.empty() ? "" : "  " + user) << "\n";
    }
}

std::u16string ToName(const std::string& text) {   // any other would be changed, and might become somebody else's
    const std::u16string name = ToPlatform(text);
    if (ToUtf8(name) != text) throw UsageError("Logins, passwords and users must be UTF-8 text");
    return name;
}

void CheckCode(const std::string& code) {
    constexpr std::size_t MOST_DIGITS = 8;
    const bool isNumber = !code.empty() && std::ranges::all_of(code, [](char digit) { return digit >= '0' && digit <= '9'; });
    if (!isNumber || code.size() > MOST_DIGITS) throw UsageError("'" + code + "' can't be an account code, which has 1 to 8 digits");
}

void CheckModel(CPrinterData& printer, const std::string& kind) {   // which may have no codes or no logins
    const Settings settings(&printer, printer.GetDevModeW());
    if (!settings.pModel) throw std::runtime_error("The printer's model can't be read.");
    if ((kind == "code" && !HasAccounting(settings)) || (kind == "login" && !HasUserLogin(settings)))
        throw std::runtime_error("The printer's model has no " + kind + (kind == "code" ? "s for accounts." : "s."));
}

void CheckPassword(CPrinterData& printer) {   // as options do
    StagedSettings settings(printer);
    if (SettingsPassword::Administrator(settings).IsSet())
        throw std::runtime_error("The administrator's password (option 3105) protects the printer's accounts.");
}

// What the prompt doesn't take, nobody could use.
void CheckLogin(CPrinterData& printer, const std::u16string& id, const SecretString& password) {
    const MD_BASE* const model = printer.GetModelHeader();
    const LoginLimits limits = GetLoginLimits(model);
    if (id.size() > limits.cchID || password.Get().size() > limits.cchPassword ||
        CheckJobLogin(model, id, password.Get()) != LoginFit::Good)
        throw std::runtime_error("The login or its password is too long.");
    if (CheckLoginText(model, id) == LoginText::Refused)
        throw std::runtime_error("The printer's model takes no login with these characters.");
}

void AddCode(CPrinterData& printer, const std::string& code, const std::u16string& user) {
    CheckCode(code);
    ChangeList<CManageList>(printer, [&](CManageList& codes) {
        const bool isKnown = codes.FindCode(ToPlatform(code));
        if (!isKnown && codes.GetEntries().size() >= CManageList::GetMostEntries(printer))
            throw std::runtime_error("The printer takes no more codes.");
        if (!isKnown)
            codes.Add(ToPlatform(code), u"", user);
        else if (!codes.AddUser(ToPlatform(code), user))
            throw std::runtime_error("The code '" + code + "' takes no more users.");
    });
}

void AddLogin(CPrinterData& printer, const std::string& name, const std::u16string& user) {
    if (name.empty()) throw UsageError("A login can't be empty");
    const std::u16string id = ToName(name);
    const SecretString password(ToName(ReadSecret("Password of " + name)));
    CheckLogin(printer, id, password);
    ChangeList<CUserIDList>(printer, [&](CUserIDList& logins) {
        if (logins.GetEntries().size() >= CUserIDList::MOST_ENTRIES && !logins.FindLoginID(id))
            throw std::runtime_error("The printer takes no more logins.");
        if (!logins.Set(id, password.Get(), user)) throw std::runtime_error("The login or its password is too long.");
    });
}

void RemoveCode(CPrinterData& printer, const std::string& code) {
    ChangeList<CManageList>(printer, [&](CManageList& codes) {
        if (!codes.FindCode(ToPlatform(code))) throw std::runtime_error("There is no code '" + code + "'.");
        codes.Remove(ToPlatform(code));
    });
}

void RemoveLogin(CPrinterData& printer, const std::string& name) {
    bool isLast = false;
    ChangeList<CUserIDList>(printer, [&](CUserIDList& logins) {
        if (!logins.Remove(ToPlatform(name))) throw std::runtime_error("There is no login '" + name + "'.");
        isLast = logins.GetEntries().empty();
    });
    PRINTER_SETUP* const setup = printer.GetPrinterSetup();
    if (!isLast || !setup || !setup->bLoginList) return;
    setup->bLoginList = 0;   // an empty list would let nobody in
    if (!printer.SavePrinterSetup()) throw std::runtime_error("The last login is gone, but the printer still asks for one.");
}

bool NamesKind(Words words) { return !words.empty() && (words[0] == "code" || words[0] == "login"); }

// The user's name may be left out of an entry that everybody may choose.
void Add(CPrinterData& printer, Words words) {
    if (!NamesKind(words) || words.size() < 2 || words.size() > 3)
        throw UsageError("'add' takes code or login, its number or name, and the user");
    CheckModel(printer, words[0]);
    CheckPassword(printer);
    (words[0] == "code" ? AddCode : AddLogin)(printer, words[1], words.size() > 2 ? ToName(words[2]) : u"");
}

void Remove(CPrinterData& printer, Words words) {
    if (!NamesKind(words) || words.size() != 2) throw UsageError("'remove' takes code or login, and its number or name");
    CheckPassword(printer);
    (words[0] == "code" ? RemoveCode : RemoveLogin)(printer, words[1]);
}

constexpr struct {
    const char* name;
    void (*run)(CPrinterData&, Words);
} ACTIONS[] = {{"list", List}, {"add", Add}, {"remove", Remove}};

void SetQuestion(CPrinterData& printer, const std::string& question) {
    if (question != "nothing" && question != "code" && question != "login")
        throw UsageError("'ask' can't be '" + question + "'; there are nothing, code, login");
    PRINTER_SETUP* const setup = printer.GetPrinterSetup();
    if (!setup) throw std::runtime_error("The driver has no setup of this printer.");
    CheckModel(printer, question);
    CheckPassword(printer);
    setup->JobFlags.bJobAccounting = setup->JobFlags.bAskAccountCode = question == "code";
    setup->JobFlags.bCodeByUserName = setup->bFixedAccountCode = setup->bAccountList = 0;
    setup->bUserLogin = setup->bAskLogin = question == "login";
    setup->bLoginList = 0;
    if (!printer.SavePrinterSetup()) throw std::runtime_error("The printer's setup can't be stored.");
}

void Run(const Arguments& arguments) {
    const PrintHost printHost(arguments.root);
    PrinterDriver driver(arguments.operands[0]);   // tells an unknown printer from a driver at fault
    const auto settings = driver.OpenSettings();
    CPrinterData& printer = *settings;
    const Words words = Words(arguments.operands).subspan(1);
    const std::string name = words.empty() ? "list" : words[0];
    if (words.size() > 1 && (name == "list" || name.starts_with("ask="))) throw UsageError("'" + words[1] + "' is too much");
    if (name.starts_with("ask=")) return SetQuestion(printer, name.substr(4));
    const auto action = std::ranges::find_if(ACTIONS, [&](const auto& known) { return name == known.name; });
    if (action == std::end(ACTIONS)) throw UsageError("There is no '" + name + "': choose list, add, remove or ask=...");
    action->run(printer, words.empty() ? words : words.subspan(1));
}

}   // namespace

extern const Command accountsCommand{
    .name = "accounts",
    .operands = "PRINTER [WORD...]",
    .summary = "Keep a printer's account codes and logins, and set what it asks for",
    .details =
        "  list                             the codes and logins that the printer knows\n"
        "  add code 1234567 [USER]          a code, for all or for this user, who joins its others\n"
        "  add login NAME [USER]            a login; its password comes from the terminal or the standard input\n"
        "  remove code|login NAME\n"
        "  ask=nothing|code|login           what a person is asked before a job starts\n",
    .options = {},
    .run = Run,
};
