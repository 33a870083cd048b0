/*
 * Opens a printer's preferences or properties, either on a display for a person or worked by the
 * command's options. In the second case AskedPerson and DevicePerson stand ready before OpenSheet
 * is called: the first works the sheet's controls from a callback, the second deals with the
 * question for a device. OpenSheet returns when the sheet has closed. Run then turns what the two
 * have noted, and the result of the sheet, into messages or errors.
 */
#include <unistd.h>
#include <algorithm>
#include <filesystem>
#include <iostream>
#include "host/Command.h"
#include "host/DevicePerson.h"
#include "host/DriverModules.h"
#include "host/PlatformText.h"
#include "host/PrintHost.h"
#include "host/PrinterDriver.h"
#include "host/Screen.h"
#include "host/SheetPerson.h"
#include "host/UserLanguage.h"

namespace {

// Does once what was asked for, then waits for the sheet to close.
class AskedPerson {
public:
    AskedPerson(const Arguments& arguments, EnglishTexts texts) : m_arguments(arguments), m_texts(std::move(texts)) {
        // The handler holds this object's address, so the object can't be copied and the
        // destructor takes the handler away again.
        host::OnSheet([this](HWND hwndSheet) { Act(hwndSheet); });
    }
    ~AskedPerson() { host::OnSheet(nullptr); }
    AskedPerson(const AskedPerson&) = delete;

    bool HasActed() const { return m_done; }   // on a display somebody else does
    void Check() const {
        if (m_failure) std::rethrow_exception(m_failure);
    }

private:
    bool Has(const char* option) const { return m_arguments.options.contains(option); }

    // Runs inside the call that opened the sheet, with the driver's code in between. Exceptions
    // are therefore not let through but kept in m_failure, and Check throws them again once
    // OpenSheet has returned.
    void Act(HWND hwndSheet) try {
        if (m_done) SheetPerson::TellWhyItStays();   // OK left it open
        m_done = true;
        SheetPerson person(hwndSheet, m_texts);
        // The first operand is the printer; the controls start behind it and are set in the order
        // given, since one may change what another offers.
        for (auto word = m_arguments.operands.begin() + 1; word != m_arguments.operands.end(); ++word) {
            // Split at the first equals sign: "Paper size=A3" sets the control "Paper size" to
            // "A3".
            const std::size_t equals = word->find('=');
            if (equals == std::string::npos) throw UsageError("'" + *word + "' has no value");
            person.Set(word->substr(0, equals), word->substr(equals + 1));
        }
        if (Has("page")) person.OpenPage(m_arguments.options.at("page"));
        // Taken before the sheet is closed, as there is no window to show afterwards, and after
        // the changes, so that they are seen.
        if (Has("picture")) SavePictures(person, hwndSheet, m_arguments.options.at("picture"));
        Has("ok") ? host::Click(hwndSheet, IDOK) : host::Close(hwndSheet);
    } catch (...) {
        m_failure = std::current_exception();
        // After a failure the sheet has to be closed as well, or OpenSheet would go on waiting for
        // it.
        host::Close(hwndSheet);
    }

    void SavePictures(SheetPerson& person, HWND hwndSheet, const std::filesystem::path& file) const {
        // With --page the one picture gets the given name. Otherwise the page's name is added to
        // it: for out/sheet.png and a page "Paper" the file is out/sheet-Paper.png.
        if (Has("page")) return SavePicture(hwndSheet, file);
        for (const std::string& page : person.GetPageNames()) {
            person.OpenPage(page);
            SavePicture(hwndSheet, file.parent_path() / (file.stem().string() + "-" + page + file.extension().string()));
        }
    }
    static void SavePicture(HWND hwndSheet, const std::filesystem::path& file) {
        if (!host::Picture(hwndSheet, file)) throw std::runtime_error(file.string() + " can't be written.");
        std::cout << file.string() << "\n";
    }

    // Only a reference: the arguments must outlive this object, as they do in Run.
    const Arguments& m_arguments;
    const EnglishTexts m_texts;
    bool m_done = false;
    std::exception_ptr m_failure;
};

LONG OpenSheet(PrinterDriver& driver, bool isProperties) {   // CPSUI_OK: the settings are kept
    const std::u16string printer = driver.GetName();
    const HMODULE module = driver.GetModule().GetHandle();
    if (isProperties) {
        // A negative result means that no sheet was opened, which is different from one that was
        // cancelled.
        const LONG result = host::OpenDeviceSheet(module, driver.GetHandle(), printer);
        if (result < 0) throw std::runtime_error("The driver has no printer properties.");
        return result;
    }
    // Stays at cancel if the function below is never called.
    LONG result = CPSUI_CANCEL;
    driver.AskForUserSettings([&](DeviceMode& before, DeviceMode& after) {
        constexpr DWORD MODE = DM_IN_BUFFER | DM_OUT_BUFFER | DM_PROMPT | DM_USER_DEFAULT;
        result = host::OpenSheet(module, driver.GetHandle(), printer, before.Get(), after.Get(), MODE, after.Size());
        if (result < 0) throw std::runtime_error("The driver has no printing preferences.");
        // Tells AskForUserSettings whether to keep the new settings: only OK does, so closing or
        // cancelling leaves them as they were.
        return result == CPSUI_OK;
    });
    return result;
}

DevicePerson::Wishes ReadDeviceWishes(const std::map<std::string, std::string>& options) {
    DevicePerson::Wishes wishes;
    if (const auto device = options.find("device"); device != options.end()) wishes.address = device->second;
    // With an address, --cancel is meant for the sheet alone: the device is chosen first and the
    // sheet then cancelled.
    wishes.cancels = options.contains("cancel") && wishes.address.empty();
    if (const auto picture = options.find("picture"); picture != options.end()) {
        const std::filesystem::path file = picture->second;
        // The picture of the question gets a name of its own beside the sheet's: out/sheet.png
        // leads to out/sheet-device.png.
        wishes.pictureFile = file.parent_path() / (file.stem().string() + "-device" + file.extension().string());
    }
    return wishes;
}

// Those that had no window of their own.
void PrintMessages() {
    for (const host::Message& message : host::TakeMessages())
        if (!message.asked) std::cerr << "The driver says: " << ToUtf8(message.text) << "\n";
}

std::unique_ptr<Screen> OpenScreen() try { return std::make_unique<Screen>(); } catch (const std::runtime_error& error) {
    // Adds the way out to the message, since --picture makes the command work without a display.
    throw std::runtime_error(std::string(error.what()) + " With --picture FILE.png the sheet is shown in a file.");
}

void Run(const Arguments& arguments) {
    const auto& options = arguments.options;
    // These checks of the options come before the host is opened, so a wrong command line changes
    // nothing.
    if (options.contains("ok") && options.contains("cancel")) throw UsageError("Only one of --ok and --cancel can be done");
    if (arguments.operands.size() > 1 && !options.contains("set"))
        throw UsageError("'" + arguments.operands[1] + "' needs --set before it");
    if (options.contains("set") && arguments.operands.size() < 2) throw UsageError("'--set' needs CONTROL=VALUE after it");
    const PrintHost printHost(arguments.root);
    PrinterDriver driver(arguments.operands[0]);
    // Any option other than these two means that the sheet is worked by the command, so no display
    // is needed. With --properties alone a window still opens.
    const bool isAsked =
        std::ranges::any_of(options, [](const auto& option) { return option.first != "root" && option.first != "properties"; });
    const std::unique_ptr<Screen> screen = isAsked ? nullptr : OpenScreen();
    const UserLanguage language;
    const DriverModules modules;
    // Both persons must exist before OpenSheet, because the sheet and the question for a device
    // appear during that call.
    const AskedPerson person(arguments, isAsked ? EnglishTexts(*driver.OpenSettings()) : EnglishTexts());
    const DevicePerson devicePerson(ReadDeviceWishes(options));
    // The hint is written only when the error stream is a terminal, so it doesn't end up in a log.
    if (isAsked && isatty(STDERR_FILENO) && driver.OpenSettings()->IsUniversalDriver())
        std::cerr << "Asking the printer's device; a slow one takes its time.\n";   // otherwise a window tells
    const LONG result = OpenSheet(driver, options.contains("properties"));
    // Comes before the other checks: a failure inside the callback also closes the sheet, and its
    // own reason says more than the result does.
    person.Check();
    if (!devicePerson.GetFailure().empty()) throw std::runtime_error(devicePerson.GetFailure());
    PrintMessages();
    if (options.contains("device") && !devicePerson.WasAsked())
        std::cerr << "The printer keeps its device: it asked for none. With --properties universal printers always ask.\n";
    // No screen, no sheet that was acted on and no cancelled question for a device: together they
    // show that nothing was opened. A cancelled question is a proper end without a sheet.
    if (!screen && !person.HasActed() && !devicePerson.HasCancelled()) throw std::runtime_error("The driver opened no sheet.");
    // OK was asked for, so any other result means that the settings weren't kept, and the command
    // must not end as a success.
    if (options.contains("ok") && result != CPSUI_OK) throw std::runtime_error("The driver couldn't keep these settings.");
}

}   // namespace

extern const Command sheetCommand{
    .name = "sheet",
    .operands = "PRINTER [CONTROL=VALUE...]",
    .summary = "Open a printer's printing preferences, or its properties",
    .details =
        "Without options but --properties, a window opens on this machine's display. With any other, the sheet does what they ask,\n"
        "in the order of the list below, and closes. For example:\n"
        "  spoolhost sheet \"Sample Colour\" --set \"Paper size=A3\" \"Staples=Two staples\" --ok --picture sheet.png\n"
        "Controls are named by the texts beside them, or by the English ones; check boxes take yes and no.\n"
        "A universal printer asks for its device first, and again when that doesn't answer any more:\n"
        "  spoolhost sheet \"Sample Universal\" --device 10.0.0.21 --ok --picture sheet.png\n"
        "The picture of the question, here sheet-device.png, is taken when the search for devices has ended.\n",
    .options = {{"properties", nullptr, "open the printer's properties instead of the printing preferences"},
                {"device", "ADDRESS", "choose the device at this address or host name when the driver asks for one"},
                {"set", nullptr, "change the controls that follow as CONTROL=VALUE, one after the other"},
                {"page", "NAME", "open this page"},
                {"picture", "FILE.png", "save what the sheet shows; without --page one picture for each page"},
                {"ok", nullptr, "choose OK, which keeps the settings"},
                {"cancel", nullptr, "choose Cancel, as happens without --ok; without --device also when the driver asks for one"}},
    .run = Run,
};
