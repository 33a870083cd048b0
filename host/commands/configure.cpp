#include <iostream>
#include "constraint/DeviceOptions.h"
#include "entry/AutoConfiguration.h"
#include "host/Command.h"
#include "host/DeviceWait.h"
#include "host/DriverModules.h"
#include "host/Json.h"
#include "host/Listing.h"
#include "host/PlatformText.h"
#include "host/PrintHost.h"
#include "host/PrinterDriver.h"

namespace {

struct DeviceSetup {
    DWORD installedOptions, memory;
};

DeviceSetup ReadSetup(CPrinterData& printer) {
    const PRINTER_SETUP* const setup = printer.ViewPrinterSetup();
    if (!setup) throw std::runtime_error("The driver has no setup of this printer.");
    return {setup->dwInstalledOptions, setup->dwMemorySize};
}

std::vector<std::string> ListOptionNames(CPrinterData& printer) {
    std::vector<std::string> names;
    for (const DEVICE_OPTION_INFO& option : ReadDeviceOptions(printer)) {
        WCHAR szName[MAX_PATH] = {};
        printer.GetString(static_cast<WORD>(option.dwStringID), szName, MAX_PATH, nullptr, FALSE, FALSE);
        names.push_back(*szName ? ToUtf8(szName) : "option " + std::to_string(names.size() + 1));
    }
    return names;
}

void Configure(CPrinterData& printer) {
    switch (RunSilentAutoConfig(printer, TRUE, FALSE)) {
        case AutoConfigResult::NotThere:
            throw std::runtime_error(
                "This printer can't be asked: the configuration tool isn't there or doesn't know its model, or its port leads to no "
                "device in the network.");
        case AutoConfigResult::Silent:
            throw std::runtime_error("The device didn't tell its options; the printer stays as it was.");
        case AutoConfigResult::OtherModel:
            throw std::runtime_error("The device at the printer's address is of another model; the printer stays as it was.");
        case AutoConfigResult::Done:
            return;
    }
}

std::vector<std::string> ChooseNames(const std::vector<std::string>& names, DWORD mask) {
    std::vector<std::string> chosen;
    for (std::size_t i = 0; i < names.size(); ++i)
        if (mask >> i & 1) chosen.push_back(names[i]);
    return chosen;
}

void PrintForPeople(const std::vector<std::string>& names, const DeviceSetup& before, const DeviceSetup& now) {
    constexpr std::size_t INDENT = 11;
    const auto print = [&](const char* title, DWORD mask) {
        if (const auto chosen = ChooseNames(names, mask); !chosen.empty()) PrintList(std::cout, title, INDENT, chosen);
    };
    print("installed", now.installedOptions);
    print("new", now.installedOptions & ~before.installedOptions);
    print("gone", before.installedOptions & ~now.installedOptions);
    std::cout << "memory     " << now.memory << " MB";
    if (now.memory != before.memory) std::cout << ", was " << before.memory << " MB";
    std::cout << "\n" << (now.installedOptions == before.installedOptions && now.memory == before.memory ? "Nothing has changed.\n" : "");
}

void PrintJson(const std::vector<std::string>& names, const DeviceSetup& before, const DeviceSetup& now) {
    std::cout << std::boolalpha << "{\n  \"options\": [";
    for (std::size_t i = 0; i < names.size(); ++i)
        std::cout << (i ? ",\n              " : "") << "{\"name\": " << QuoteJson(names[i])
                  << ", \"installed\": " << bool(now.installedOptions >> i & 1)
                  << ", \"was_installed\": " << bool(before.installedOptions >> i & 1) << "}";
    std::cout << "],\n  \"memory_mb\": " << now.memory << ",\n  \"former_memory_mb\": " << before.memory << "\n}\n";
}

void Run(const Arguments& arguments) {
    const PrintHost printHost(arguments.root);
    const DriverModules modules;
    PrinterDriver driver(arguments.operands[0]);
    const auto printer = driver.OpenSettings();
    const DeviceSetup before = ReadSetup(*printer);
    DeviceWait(*printer, "the printer's device").Do([&] { Configure(*printer); });
    (arguments.options.contains("json") ? PrintJson : PrintForPeople)(ListOptionNames(*printer), before, ReadSetup(*printer));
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
