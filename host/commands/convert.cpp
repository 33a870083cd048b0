#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <iostream>
#include "host/Command.h"
#include "host/GivenFile.h"
#include "host/NewFile.h"
#include "host/PrintHost.h"
#include "host/PrinterSettings.h"

namespace fs = std::filesystem;

namespace {

DeviceMode ReadDeviceMode(const std::string& file) {
    std::ifstream stream = OpenGivenFile(file);
    std::string bytes(2 * 0xFFFF, 0);   // no device mode is larger
    stream.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    if (stream.bad()) throw std::runtime_error(file + " can't be read.");
    bytes.resize(static_cast<std::size_t>(stream.gcount()));
    DeviceMode settings(std::max(bytes.size(), sizeof(DEVMODEW)));
    std::memcpy(settings.Get(), bytes.data(), bytes.size());
    const std::size_t claimed = std::size_t{settings->dmSize} + settings->dmDriverExtra;
    if (settings->dmSize < offsetof(DEVMODEW, dmFields) || claimed > bytes.size())
        throw std::runtime_error(file + " holds no whole device mode.");
    return settings;
}

void WriteDeviceMode(DeviceMode& settings, const std::string& file) try {
    const std::string content(reinterpret_cast<const char*>(settings.Get()), settings.Size());
    if (fs::exists(file) && !fs::is_regular_file(file)) return WriteWholeFile(file, content);   // a pipe or device can't be replaced
    const fs::path target = fs::weakly_canonical(file);                                         // a link stays one
    NewFile replacement(target);
    WriteWholeFile(replacement.GetPath(), content);
    if (fs::exists(target)) fs::permissions(replacement.GetPath(), fs::status(target).permissions());
    replacement.TakePlace();
} catch (const fs::filesystem_error& error) { throw std::runtime_error(file + " can't be written: " + error.code().message() + "."); }

void PrintChange(const char* name, const std::string& before, const std::string& after) {
    if (before != after && !after.empty()) std::cout << std::left << std::setw(13) << name << before << " -> " << after << "\n";
}

void Run(const Arguments& arguments) {
    const PrintHost printHost(arguments.root, PrintHost::Root::OnlyRead);
    PrinterDriver driver(arguments.operands[0]);
    DeviceMode given = ReadDeviceMode(arguments.operands[1]);
    DeviceMode converted = driver.Convert(given);
    WriteDeviceMode(converted, arguments.operands[2]);
    PrintChange("size", std::to_string(given->dmSize + given->dmDriverExtra) + " bytes", std::to_string(converted.Size()) + " bytes");
    for (const PrinterSetting& setting : AllSettings()) {
        const bool isSet = given->dmFields & setting.field;
        PrintChange(setting.name, isSet ? setting.Describe(driver, *given) : "(not set)", setting.Describe(driver, *converted));
    }
}

}   // namespace

extern const Command convertCommand{
    .name = "convert",
    .operands = "PRINTER FILE OUT",
    .summary = "Convert saved settings into those of a printer's driver",
    .details = "FILE and OUT hold a device mode as programs save it. What changed is told.\n",
    .options = {},
    .run = Run,
};
