#include <cstdlib>
#include <iostream>
#include <optional>
#include "host/Command.h"
#include "host/Listing.h"
#include "host/Places.h"
#include "host/PrintHost.h"
#include "host/PrinterCapabilities.h"
#include "host/PrinterSettings.h"
#include "host/TicketProvider.h"
#include "samples/agent/SnmpAgent.h"

namespace {

constexpr std::size_t INDENT = 13;

void PrintSettingsInARow(const char* title, PrinterDriver& driver, DeviceMode& settings) {
    std::vector<std::string> entries;
    for (const PrinterSetting& setting : AllSettings())
        if (const std::string value = setting.Describe(driver, *settings); !value.empty())
            entries.push_back(std::string(setting.name) + " " + value);
    PrintList(std::cout, title, INDENT, entries);
}

// Settings as a program saves them that knows the public fields only.
DeviceMode MakeForeignSettings() {
    DeviceMode settings(sizeof(DEVMODEW));
    settings->dmSpecVersion = 0x401;
    settings->dmSize = sizeof(DEVMODEW);
    settings->dmFields = DM_ORIENTATION | DM_PAPERSIZE | DM_COPIES;
    settings->dmOrientation = DMORIENT_LANDSCAPE;
    settings->dmPaperSize = DMPAPER_A4;
    settings->dmCopies = 2;
    return settings;
}

// What a print ticket says of the paper, its direction and the copies.
std::vector<std::string> PickFromTicket(IXMLDOMDocument2& ticket) {
    std::vector<std::string> facts;
    for (const std::string feature : {"PageMediaSize", "PageOrientation"})
        facts.push_back(feature + "=" + FindText(ticket, "//psf:Feature[@name='psk:" + feature + "']/psf:Option/@name"));
    facts.push_back("JobCopiesAllDocuments=" + FindText(ticket, "//psf:ParameterInit[@name='psk:JobCopiesAllDocuments']"));
    return facts;
}

void ShowPrinter(const std::string& printer) {
    PrinterDriver driver(printer);
    std::cout << "\n" << printer << "\n";
    PrintCapabilities(AskCapabilities(driver), PaperSizes::LeftOut);
    DeviceMode current = driver.GetUserSettings();
    PrintSettingsInARow("is set to", driver, current);

    DeviceMode foreign = MakeForeignSettings();
    DeviceMode converted = driver.Convert(foreign);
    PrintList(std::cout, "converts", INDENT,
              {std::to_string(foreign.Size()) + " bytes that another program saved -> " + std::to_string(converted.Size()) + " bytes"});
    TicketProvider provider(driver);
    const XmlDocumentPtr ticket = provider.GetTicket(converted);
    PrintList(std::cout, "as a ticket", INDENT, PickFromTicket(*ticket.Get()));
    DeviceMode read = provider.ReadTicket(*ticket.Get(), current);
    PrintSettingsInARow("and back", driver, read);
}

// A printer that wants to know who pays for a document.
void ShowChargedJob(const std::string& root, const std::string& printer) {
    const auto run = [&](const Command& command, std::vector<std::string> words, std::map<std::string, std::string> options = {}) {
        command.run({.root = root, .operands = std::move(words), .options = std::move(options)});
    };
    std::cout << "\n" << printer << " prints a letter, and asks for an account code\n";
    run(accountsCommand, {printer, "ask=code"});
    run(printCommand, {printer, "copies=2"}, {{"document", "Letter"}, {"code", "1234567"}});
    run(accountsCommand, {printer, "ask=nothing"});
}

// A real agent on this machine plays the device.
void ShowUniversalPrinter(const std::string& root) {
    std::cout << "\nSample Universal asks its device what is installed\n";
    std::optional<SnmpAgent> agent;
    try {
        agent.emplace(BuildFolder() / "agent" / "SampleColour.conf");
        setenv("SPOOLHOST_AGENT", agent->GetPlace().c_str(), TRUE);
    } catch (const std::runtime_error&) { std::cout << "snmpd can't be started here; the answers come from a table instead.\n"; }
    configureCommand.run({.root = root, .operands = {"Sample Universal"}, .options = {}});
    unsetenv("SPOOLHOST_AGENT");
}

void Run(const Arguments& arguments) {
    installCommand.run({.root = arguments.root, .operands = {}, .options = {}});
    loadCommand.run({.root = arguments.root, .operands = {}, .options = {}});
    for (const char* printer : {"Sample Colour", "Sample Mono"}) {
        {
            const PrintHost printHost(arguments.root);
            ShowPrinter(printer);
        }
        eventCommand.run({.root = arguments.root, .operands = {printer, "upgrade"}, .options = {}});
    }
    ShowChargedJob(arguments.root, "Sample Colour");
    ShowUniversalPrinter(arguments.root);
}

}   // namespace

extern const Command demoCommand{
    .name = "demo",
    .operands = "",
    .summary = "Install the sample printers and show the driver at work",
    .details = "",
    .options = {},
    .run = Run,
};
