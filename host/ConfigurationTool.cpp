/*
 * Answers the start of vact2.exe with code of this process: it asks a device for its trays,
 * memory, disks and model and leaves the answers in the registry. The command line names both the
 * device's address and the registry key, and the printer follows from the key's name. Run asks
 * several things at once through one shared AskedDevice, waits for all, and writes results only if
 * the device still answers. Status in the key frames the work: WORKING before the first question,
 * FINISHED after the last result.
 */
#include "host/ConfigurationTool.h"
#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <future>
#include "api/UniversalRecords.h"
#include "common/Handles.h"
#include "host/Installation.h"
#include "platform/host.h"
#include "plugin/DeviceObjects.h"
#include "universal/search/AskedDevice.h"

namespace {

using host::Text;

constexpr BYTE WORKING = 0xFF, FINISHED = 0;
constexpr DWORD DONE = 0, WRONG_USE = 1, NO_ANSWER = 2;

// ---- the command line --------------------------------------------------------------------------------------------------------

// Quotes hold an argument together; a backslash before a quote makes it part of the text.
std::vector<Text> SplitCommandLine(const Text& line) {
    // Starts with one empty argument for the characters to go into. Two spaces in a row leave an
    // empty argument between them.
    std::vector<Text> arguments(1);
    bool quoted = false;
    for (std::size_t i = 0; i < line.size(); ++i) {
        if (line.compare(i, 2, u"\\\"") == 0)
            arguments.back() += line[++i];
        else if (line[i] == u'"')
            quoted = !quoted;
        else if (line[i] == u' ' && !quoted)
            arguments.emplace_back();
        else
            arguments.back() += line[i];
    }
    return arguments;
}

// What stands between the two in one of the arguments; empty when none has it.
Text FindBetween(const std::vector<Text>& arguments, const Text& before, const Text& behind) {
    for (const Text& argument : arguments)
        if (argument.starts_with(before)) return argument.substr(before.size(), argument.rfind(behind) - before.size());
    return {};
}

// ---- the device ----------------------------------------------------------------------------------------------------------------

constexpr int MODE = 4;   // of all questions

template<class Tray>
std::vector<Tray> AskTrays(AskedDevice& device, const std::string& nameColumn) {
    constexpr std::size_t MOST_TRAYS = 32;
    std::vector<Tray> trays;
    // Trays are numbered from 1. The first without a name ends the list, and the limit stops a
    // device that goes on naming them.
    while (trays.size() < MOST_TRAYS) {
        const std::string name = device.Ask({(nameColumn + std::to_string(trays.size() + 1)).c_str(), MODE});
        if (name.empty()) break;
        StringCchCopyA(trays.emplace_back().szName, sizeof(Tray::szName), name.c_str());
    }
    return trays;
}

DWORD ReadNumber(const std::string& answer) {   // text or one raw byte
    if (answer.empty()) return 0;
    // The text "12" gives 12, a raw byte of value 2 gives 2. The cast to BYTE keeps bytes above
    // 127 from becoming negative, which isdigit doesn't allow.
    return std::isdigit(static_cast<BYTE>(answer[0])) ? std::strtoul(answer.c_str(), nullptr, 10) : static_cast<BYTE>(answer[0]);
}

TOOL_RETURN_VAL Describe(AskedDevice& device) {
    constexpr DWORD KB_PER_MB = 1024;
    // Places in the answers: the order must be that of the questions below.
    enum { PATH2, PATH3, STORAGE2, MEMORY, SUPPLY3 };
    const std::vector<std::string> answers = device.AskTogether(
        {{OID_MEDIA_PATH2, MODE}, {OID_MEDIA_PATH3, MODE}, {OID_STORAGE2, MODE}, {OID_MEMORY, MODE}, {OID_SUPPLY3, MODE}});
    const DWORD storage = ReadNumber(answers[STORAGE2]);
    TOOL_RETURN_VAL report{};
    report.bDuplexUnit = ReadNumber(answers[PATH2]) == PATH_LONG_EDGE_DUPLEX && ReadNumber(answers[PATH3]) == PATH_SHORT_EDGE_DUPLEX;
    report.bHardDisk = storage == STORAGE2_HARD_DISK;
    report.bRamDiskState = storage == STORAGE2_RAM_DISK ? RAMDISK_ON : 0;
    // Rounded down to whole megabytes: 524288 becomes 512, and no answer becomes 0.
    report.dwMemorySize = ReadNumber(answers[MEMORY]) / KB_PER_MB;
    report.dwMonochrome = IsColourSupply(ReadNumber(answers[SUPPLY3])) ? 0 : 1;
    return report;
}

// ---- the registry ------------------------------------------------------------------------------------------------------------------

void Write(const RegKey& key, const char* name, DWORD type, const void* data, std::size_t size) {
    RegSetValueExA(key.get(), name, 0, type, static_cast<const BYTE*>(data), static_cast<DWORD>(size));
}
template<class Tray>
void WriteTrays(const RegKey& key, const char* name, const std::vector<Tray>& trays) {
    Write(key, name, REG_BINARY, trays.data(), trays.size() * sizeof(Tray));
}

// The results go into a key named after the printer, with commas for backslashes.
bool OpenPrinterOfKey(const Text& path, CPrinterData& printer) {
    // A last part of ,,server,Queue gives \\server\Queue. A path without a backslash is taken
    // whole, as npos + 1 is 0.
    Text name = path.substr(path.rfind(u'\\') + 1);
    std::ranges::replace(name, u',', u'\\');
    return printer.Setup(nullptr, name.c_str(), DRIVER_PLATFORM, TRUE, TRUE, nullptr);
}

DWORD Run(const host::Started& started, const std::function<bool()>& stopAsked) {
    const std::vector<Text> arguments = SplitCommandLine(started.commandLine);
    const Text address = FindBetween(arguments, u"/C:IP=", u":public"), path = FindBetween(arguments, u"/O:HKEY_CURRENT_USER\\", u"");
    const RegKey key = path.empty() ? nullptr : CreateRegKey(HKEY_CURRENT_USER, path.c_str());
    CPrinterData printer;
    // Leaves before Status is written, so wrong use shows only in the returned number.
    if (address.empty() || !key || !OpenPrinterOfKey(path, printer)) return WRONG_USE;

    Write(key, "Status", REG_BINARY, &WORKING, sizeof WORKING);
    const DeviceQueries queries(printer);
    AskedDevice device(queries, address);
    // The three tasks and the question for the description share the device. It is declared before
    // the futures, whose destructors wait for their tasks, so it outlives them on every way out.
    auto askedInput = std::async([&] { return AskTrays<TOOL_INTRAY>(device, OID_INPUT_TRAYS); });
    auto askedOutput = std::async([&] { return AskTrays<TOOL_OUTTRAY>(device, OID_OUTPUT_TRAYS); });
    auto described = std::async([&] { return Describe(device); });
    const std::string model = device.AskDescription();
    const auto inputTrays = askedInput.get();
    const auto outputTrays = askedOutput.get();
    TOOL_RETURN_VAL report = described.get();
    report.wIntrayCount = static_cast<WORD>(inputTrays.size());
    report.wOuttrayCount = static_cast<WORD>(outputTrays.size());
    // Asked last: one that has fallen silent before doesn't answer, whatever the module knows of that.
    if (model.empty() || !device.IsAnswering() || stopAsked()) return NO_ANSWER;
    // The size includes the closing zero, which belongs to a REG_SZ value.
    Write(key, "ModelName", REG_SZ, model.c_str(), model.size() + 1);
    Write(key, "ReturnVal", REG_BINARY, &report, sizeof report);
    WriteTrays(key, "IntrayVal", inputTrays);
    WriteTrays(key, "OuttrayVal", outputTrays);
    // Comes last, so that whoever sees FINISHED finds all results; after NO_ANSWER it stays at
    // WORKING.
    Write(key, "Status", REG_BINARY, &FINISHED, sizeof FINISHED);
    return DONE;
}

}   // namespace

void PlayConfigurationTool() { host::OnStart(DRIVER_FOLDER + Text(u"vact2.exe"), Run); }
