/*
 * Prints a document through the driver and reports what happened: the steps of the renderer, the
 * prompts, the programs started and who was charged. Run first gathers the answers to prompts and
 * the settings of the job. It opens a screen only if no option answers a prompt, then lets
 * PrintInUserLanguage do the job. The lists are written before a stopped job becomes an error, so
 * they can help to explain it.
 */
#include <algorithm>
#include <filesystem>
#include <iostream>
#include "host/Command.h"
#include "host/DriverModules.h"
#include "host/Listing.h"
#include "host/PageTexts.h"
#include "host/PlatformText.h"
#include "host/PrintHost.h"
#include "host/PrintedJob.h"
#include "host/PrinterSettings.h"
#include "host/PromptAnswers.h"
#include "host/Screen.h"
#include "host/Secret.h"
#include "host/UserLanguage.h"
#include "platform/host.h"

namespace {

constexpr std::size_t INDENT = 13;

std::map<std::string, std::string> ReadAnswers(const Arguments& arguments) {
    std::map<std::string, std::string> answers = arguments.options;
    // The password joins the answers under a key of its own; the command has no option of that
    // name, so it can't be given in the command line. It is read before the host is opened.
    if (arguments.options.contains("ask-password")) answers["password"] = ReadSecret("Password");
    return answers;
}

// Somebody who answers nothing on the command line is asked on the display, if there is one.
std::unique_ptr<Screen> OpenScreenForPrompts(const Arguments& arguments) try {
    // Any one of these is enough to keep the display out of it. The watermark, tab and page
    // options are missing here because they answer no prompt.
    constexpr const char* ANSWERS[] = {"login", "ask-password", "code", "email", "box", "file", "picture"};
    const bool isAnswered = std::ranges::any_of(ANSWERS, [&](const char* name) { return arguments.options.contains(name); });
    // Null means either that answers were given or that no screen could be opened; the caller
    // treats both alike and has the prompts answered by the options.
    return isAnswered ? nullptr : std::make_unique<Screen>();
} catch (const std::runtime_error&) { return nullptr; }

PrintedJob PrintInUserLanguage(PrinterDriver& driver, DeviceMode& settings, const std::string& document, PromptAnswers& answers,
                               bool hasScreen) {
    // These two last for this function only and are gone again before Run writes its lists.
    const UserLanguage language;
    const DriverModules modules;
    // The answers have to be in place before PrintDocument runs, since the driver may prompt
    // during it.
    answers.Install(hasScreen ? PromptAnswers::Dialogs::OnScreen : PromptAnswers::Dialogs::Answered, EnglishTexts(*driver.OpenSettings()));
    return PrintDocument(driver, settings, document, 1);
}

void Run(const Arguments& arguments) {
    const std::string pictures = arguments.GetOption("picture");
    // Created before the job starts, because PromptAnswers is given this folder for its pictures.
    if (!pictures.empty()) std::filesystem::create_directories(pictures);
    PromptAnswers answers(ReadAnswers(arguments), pictures);
    const PrintHost printHost(arguments.root);
    PrinterDriver driver(arguments.operands[0]);
    // The words behind the printer's name change this job's settings. They don't go through
    // ChangeUserSettings, as those of the preferences command do.
    DeviceMode settings = ChangeSettings(driver, std::span(arguments.operands).subspan(1));
    SetPageTexts(driver, settings,
                 {.watermark = arguments.GetOption("watermark"),
                  .tab = arguments.GetOption("tab"),
                  .tabDirection = arguments.GetOption("tab-direction")});
    // Held until the end of Run, so the screen outlasts the printing that may need it.
    const std::unique_ptr<Screen> screen = OpenScreenForPrompts(arguments);
    const PrintedJob job = PrintInUserLanguage(driver, settings, arguments.GetOption("document", "Document"), answers, screen != nullptr);
    PrintSettings(driver, settings);
    PrintList(std::cout, "renderer", INDENT, job.steps, ";");
    if (!answers.GetShown().empty()) PrintList(std::cout, "prompts", INDENT, answers.GetShown(), ";");
    std::vector<std::string> programs;
    for (const host::Started& program : host::TakeStarted()) programs.push_back(ToUtf8(program.commandLine));
    if (!programs.empty()) PrintList(std::cout, "programs", INDENT, programs, ";");
    // A failure noted while answering prompts tells more than the general message and goes first.
    if (!job.started) throw std::runtime_error(answers.GetFailure().empty() ? "The job was stopped." : answers.GetFailure());
    // A job that was charged to no one still gets its line, with the word "nobody".
    PrintList(std::cout, "charged to", INDENT, job.charged.empty() ? std::vector<std::string>{"nobody"} : job.charged);
    // Reached only if the job was started, because a stopped one has thrown above.
    if (const std::string page = arguments.GetOption("page"); !page.empty()) DrawPage(driver, job, page);
}

}   // namespace

extern const Command printCommand{
    .name = "print",
    .operands = "PRINTER [SETTING=VALUE...]",
    .summary = "Print a document as an application does, and tell what the driver makes of it",
    .details =
        "For example: spoolhost print \"Sample Colour\" copies=2 --document Letter --code 1234567\n"
        "Prompts of the driver are answered by the options; one without its answer is cancelled, and the job with it.\n"
        "Without any of these options they open on this machine's display, if it has one. The prompt for an output file never does:\n"
        "only --file answers it.\n",
    .options = {{"document", "NAME", "name of the document"},
                {"login", "USER", "answers a prompt for a login"},
                {"ask-password", nullptr, "read the password from the terminal or the standard input"},
                {"code", "CODE", "answers a prompt for an account code or a job's code"},
                {"email", "ADDRESS", "answers a prompt for an e-mail address"},
                {"box", "NUMBER", "answers a prompt for a user box, or with a name for a mailbox"},
                {"file", "PATH", "answers a prompt for an output file"},
                {"picture", "FOLDER", "save the prompts as a person would see them"},
                {"watermark", "TEXT", "print a text across every page"},
                {"tab", "TEXT", "print up to three lines on the first page's tab, with '|' between them"},
                {"tab-direction", "WORD", "how they run: along the edge, stacked, upright or reversed"},
                {"page", "FILE.png", "save what the driver itself puts on the first page"}},
    .run = Run,
};
