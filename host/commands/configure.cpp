#include <algorithm>
#include <iostream>
#include "entry/AutoConfiguration.h"
#include "host/Command.h"
#include "host/DeviceWait.h"
#include "host/DriverModules.h"
#include "host/Json.h"
#include "host/Listing.h"
#include "host/PlatformText.h"
#include "host/PrintHost.h"
#include "host/PrinterDriver.h"
#include "settings/DeviceOptions.h"

namespace {

using Names = std::vector<std::string>;

bool IsAmong(const Names& names, const std::string& name) { return std::ranges::find(names, name) != names.end(); }

// A device may turn out to be of another model, whose options are others: they are compared by name.
struct DeviceSetup {
    Names options;
    DWORD installedOptions, memory;

    bool operator==(const DeviceSetup&) const = default;
    bool IsInstalled(std::size_t option) const { return installedOptions >> option & 1; }
    Names ListInstalled() const {
        Names installed;
        for (std::size_t i = 0; i < options.size(); ++i)
            if (IsInstalled(i)) installed.push_back(options[i]);
        return installed;
    }
};

Names ListOptionNames(CPrinterData& printer) {
    Names names;
    for (const DEVICE_OPTION_INFO& option : ReadDeviceOptions(printer)) {
        WCHAR szName[MAX_PATH] = {};
        printer.GetString(static_cast<WORD>(option.dwStringID), szName, MAX_PATH, nullptr, FALSE, FALSE);
        names.push_back(*szName ? ToUtf8(szName) : "option " + std::to_string(names.size() + 1));
    }
    return names;
}

DeviceSetup ReadSetup(CPrinterData& printer) {
    const PRINTER_SETUP* const setup = printer.ViewPrinterSetup();
    if (!setup) throw std::runtime_error("The driver has no setup of this printer.");
    return {ListOptionNames(printer), setup->dwInstalledOptions, setup->dwMemorySize};
}

void Configure(CPrinterData& printer) {
    switch (RunSilentAutoConfig(printer, TRUE, FALSE)) {
        case AutoConfigResult::NotThere:
            throw std::runtime_error(
                "This printer can't be asked: the configuration tool isn't there or doesn't know its model, or its port leads to no "
                "device in the network.");
        case AutoConfigResult::Silent:
            throw std::runtime_error("The device didn't tell its options; the printer stays as it was.");
        case AutoConfigResult::NewModel:
            throw std::runtime_error("The device is of another model now, and so is the printer; its options are still to be asked for.");
        case AutoConfigResult::OtherModel:
            throw std::runtime_error("The device at the printer's address is of another model; the printer stays as it was.");
        case AutoConfigResult::Done:
            return;
    }
}

void PrintForPeople(const DeviceSetup& before, const DeviceSetup& now) {
    constexpr std::size_t INDENT = 11;
    const Names installed = now.ListInstalled(), formerlyInstalled = before.ListInstalled();
    const auto print = [](const char* title, Names names, const Names& without) {
        std::erase_if(names, [&](const std::string& name) { return IsAmong(without, name); });
        if (!names.empty()) PrintList(std::cout, title, INDENT, names);
    };
    print("installed", installed, {});
    print("new", installed, formerlyInstalled);
    print("gone", formerlyInstalled, installed);
    std::cout << "memory     " << now.memory << " MB";
    if (now.memory != before.memory) std::cout << ", was " << before.memory << " MB";
    std::cout << "\n" << (now == before ? "Nothing has changed.\n" : "");
}

void PrintJson(const DeviceSetup& before, const DeviceSetup& now) {
    const Names formerlyInstalled = before.ListInstalled();
    std::cout << std::boolalpha << "{\n  \"options\": [";
    for (std::size_t i = 0; i < now.options.size(); ++i)
        std::cout << (i ? ",\n              " : "") << "{\"name\": " << QuoteJson(now.options[i])
                  << ", \"installed\": " << now.IsInstalled(i) << ", \"was_installed\": " << IsAmong(formerlyInstalled, now.options[i])
                  << "}";
    std::cout << "],\n  \"memory_mb\": " << now.memory << ",\n  \"former_memory_mb\": " << before.memory << "\n}\n";
}

void Run(const Arguments& arguments) {
    const PrintHost printHost(arguments.root);
    const DriverModules modules;
    PrinterDriver driver(arguments.operands[0]);
    const auto printer = driver.OpenSettings();
    const DeviceSetup before = ReadSetup(*printer);
    DeviceWait(*printer, "the printer's device").Do([&] { Configure(*printer); });
    (arguments.options.contains("json") ? PrintJson : PrintForPeople)(before, ReadSetup(*printer));
}

}   // namespace

extern const Command configureCommand{
    .name = "configure",
    .operands = "PRINTER",
    .summary = "Ask a printer's device for its options, and say what has changed",
    .details = "",
    .options = {{"json", nullptr, "the same for programs, as JSON"}},
    .run = Run,
};
