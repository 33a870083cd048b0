#include <iomanip>
#include <iostream>
#include "host/Command.h"
#include "host/PrintHost.h"
#include "host/PrinterSettings.h"

namespace {

struct Wish {
    const PrinterSetting& setting;
    LONG value;
    const std::string& text;
};

void Change(PrinterDriver& driver, std::span<const std::string> words) {
    DeviceMode settings = driver.GetUserSettings();
    std::vector<Wish> wishes;
    for (const std::string& word : words) {
        const std::size_t equals = word.find('=');
        const PrinterSetting& setting = FindSetting(word.substr(0, equals));
        const std::string value = equals == std::string::npos ? "" : word.substr(equals + 1);
        wishes.push_back({setting, setting.FindValue(driver, value), word});
        setting.set(*settings, wishes.back().value);
    }
    settings = driver.Correct(std::move(settings));
    for (const Wish& wish : wishes)
        if (wish.setting.get(*settings) != wish.value)
            throw std::runtime_error("The printer can't do '" + wish.text + "' with these settings; nothing was changed.");
    driver.StoreUserSettings(std::move(settings));
}

void Run(const Arguments& arguments) {
    const PrintHost printHost(arguments.root);
    PrinterDriver driver(arguments.operands[0]);
    if (arguments.operands.size() > 1) Change(driver, std::span(arguments.operands).subspan(1));
    DeviceMode settings = driver.GetUserSettings();
    for (const PrinterSetting& setting : PrinterSettings())
        if (const std::string value = setting.Describe(driver, *settings); !value.empty())
            std::cout << std::left << std::setw(13) << setting.name << value << "\n";
}

}   // namespace

extern const Command preferencesCommand{
    .name = "preferences",
    .operands = "PRINTER [SETTING=VALUE...]",
    .summary = "Show how a printer is set for its user, or change it",
    .details =
        "For example: spoolhost preferences \"Sample Colour\" paper=A3 duplex=long copies=3\n"
        "A setting or value that doesn't exist is answered by those that do.\n",
    .options = {},
    .run = Run,
};
