/*
 * Adds a printer for a network device. Run checks the wanted name, then asks the device for its
 * model, picks a name, adds the printer and has the driver configure it, all within DeviceWait.
 * AddedPrinter undoes the work: unless Keep is called, its destructor removes the printer again,
 * so a failure in between leaves none behind.
 */
#include <iostream>
#include <optional>
#include "common/Reachability.h"
#include "entry/AutoConfiguration.h"
#include "host/Command.h"
#include "host/DeviceWait.h"
#include "host/DriverModules.h"
#include "host/Installation.h"
#include "host/Json.h"
#include "host/PlatformText.h"
#include "host/PrintHost.h"
#include "host/PrinterDriver.h"
#include "host/UniversalPrinter.h"
#include "universal/search/AskedDevice.h"
#include "universal/setup/NewPrinter.h"

namespace {

NewPrinter AskDevice(CPrinterData& universal, const std::string& device) {
    const std::u16string address = ReadTypedHost(ToPlatform(device));
    const DeviceQueries queries(universal);
    AskedDevice asked(queries, address);
    // These are indexes into the answers and must stand in the same order as the questions in
    // AskTogether.
    enum { MODEL, DESCRIPTION, SUPPLY3 };
    const std::vector<std::string> answers = asked.AskTogether({ASK_MODEL, ASK_DESCRIPTION, ASK_SUPPLY3});
    // The description stands in for the model when the device left that empty. If both are empty,
    // the device counts as not answering.
    const std::string& model = answers[answers[MODEL].empty() ? DESCRIPTION : MODEL];
    if (asked.IsSilent() || model.empty()) throw std::runtime_error("No printer answers at '" + device + "'.");
    // The name is left empty here; Run fills it in, since a default name depends on the model.
    return {.name = {}, .address = address, .model = WidenDeviceText(model), .bColour = TellsColour(answers[SUPPLY3])};
}

std::u16string ReadName(const Arguments& arguments) {   // empty: none was given
    const auto given = arguments.options.find("name");
    if (given == arguments.options.end()) return {};
    const std::u16string name = ToPlatform(given->second);
    // Measured after the conversion, in UTF-16 units and not in the bytes that were typed.
    if (name.size() > LONGEST_PRINTER_NAME)
        throw UsageError("A printer's name can have " + std::to_string(LONGEST_PRINTER_NAME) + " characters");
    if (!IsValidPrinterName(name)) throw UsageError("A printer's name can't have the characters ! \\ , or control characters");
    // Catches a name of nothing but spaces as well as --name with an empty text. Leaving the
    // option out has returned above and isn't an error.
    if (name.find_first_not_of(u' ') == name.npos) throw UsageError("The name is empty");
    return name;
}

// Removed again, unless it's kept.
class AddedPrinter {
public:
    AddedPrinter(CPrinterData& universal, const NewPrinter& printer) : m_name(ToUtf8(AddPrinterForDevice(universal, printer))) {
        // An empty name means that nothing was added. Throwing from the constructor keeps the
        // destructor from running, so there is no attempt to remove a printer that doesn't exist.
        if (!m_name.empty()) return;
        throw std::runtime_error(GetLastError() == ERROR_ACCESS_DENIED ? "The printer can't be added; only administrators may do that."
                                                                       : "The printer can't be added. The printers are as they were.");
    }
    ~AddedPrinter() {
        if (!m_isKept) Remove();
    }
    AddedPrinter(const AddedPrinter&) = delete;
    AddedPrinter& operator=(const AddedPrinter&) = delete;

    const std::string& GetName() const { return m_name; }
    // May throw once the printer exists; the destructor then takes it away, which is why the
    // message can say that the printers are as they were.
    void Configure() {
        LeaveOutQuickPrintPage(ToPlatform(m_name));
        PrinterDriver driver(m_name);
        driver.Tell(PRINTER_EVENT_INITIALIZE);   // as the spooler does
        if (HasFirstAutoConfigFailed(*driver.OpenSettings()))
            throw std::runtime_error("The device didn't tell its options; the printers are as they were.");
    }
    void Keep() { m_isKept = true; }

private:
    void Remove() {
        try {
            // The driver has to be told while the printer still exists, because it is opened by
            // its name.
            PrinterDriver(m_name).Tell(PRINTER_EVENT_DELETE);
        } catch (const std::runtime_error&) {}   // the printer goes all the same
        // The handle's owner is a temporary and lives until the end of the statement, so the
        // handle is still open during DeletePrinter.
        DeletePrinter(OpenPrinterByName(ToPlatform(m_name).c_str(), PRINTER_ALL_ACCESS).get());
    }

    const std::string m_name;
    bool m_isKept = false;
};

void Run(const Arguments& arguments) {
    // Checked first, so a bad name is refused before the host is opened or the device asked.
    const std::u16string wantedName = ReadName(arguments);
    const std::string& device = arguments.operands[0];
    const PrintHost printHost(arguments.root);
    const DriverModules modules;
    const auto universal = OpenUniversalPrinter();
    NewPrinter printer;
    DeviceWait wait(*universal, device);
    // Lies outside the lambda so that the printer outlives it. Declared after the host, the
    // modules and the universal printer, it is destroyed before them, and a removal can still use
    // them.
    std::optional<AddedPrinter> added;
    wait.Do([&] {
        printer = AskDevice(*universal, device);
        printer.name = wantedName.empty() ? GetDefaultPrinterName(*universal, printer.model) : wantedName;
        // The printer is stored in the optional before Configure runs. If that throws, leaving Run
        // destroys it and so removes the printer.
        added.emplace(*universal, printer).Configure();
    });
    // From here on the printer stays, even if writing the output fails.
    added->Keep();
    const std::string &name = added->GetName(), model = ToUtf8(printer.model);
    if (arguments.options.contains("json"))
        std::cout << "{\"printer\": " << QuoteJson(name) << ", \"model\": " << QuoteJson(model) << ", \"device\": " << QuoteJson(device)
                  << "}\n";
    else
        std::cout << "Added \"" << name << "\": " << model << " at " << device << "\n";
}

}   // namespace

extern const Command setupCommand{
    .name = "setup",
    .operands = "DEVICE",
    .summary = "Add a printer for a device of the network, given by address or host name",
    .details = "",
    .options = {{"name", "NAME", "what to call it; otherwise it's named after its model"},
                {"json", nullptr, "the same for programs, as JSON"}},
    .run = Run,
};
