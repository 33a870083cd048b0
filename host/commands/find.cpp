/*
 * Searches the network for printers and writes each one when it is found, as a line of a table or
 * as an element of a JSON array. Run starts the search with two callbacks: one hands a device to
 * Report, the other sets the flag that ends the loop. Until then Run pumps the messages of its
 * thread, and a timer wakes it to draw the progress and to look for Ctrl-C.
 */
#include <iostream>
#include "common/Reachability.h"
#include "host/AddressRange.h"
#include "host/Command.h"
#include "host/DriverModules.h"
#include "host/Interruption.h"
#include "host/Json.h"
#include "host/PlatformText.h"
#include "host/PrintHost.h"
#include "host/ProgressLine.h"
#include "host/UniversalPrinter.h"
#include "platform/windows.h"
#include "universal/search/DeviceSearch.h"
#include "universal/search/NetworkDevice.h"

namespace {

std::string Clean(const std::string& text) { return ToUtf8(WidenDeviceText(text)); }

// Longer ones push the next column away.
std::string FillColumn(const std::string& text, std::size_t width) {
    // The width is counted in the widened text, because UTF-8 may need several bytes for one
    // letter: "Büro" has 4 letters in 5 bytes, so a column of 17 gets 13 spaces. A text that fills
    // the column still gets 2.
    const std::size_t length = WidenDeviceText(text).size();
    return Clean(text) + std::string(length < width ? width - length : 2, ' ');
}

// Writes each device as soon as it has answered, and below them on a terminal that the search goes on.
class Report {
public:
    explicit Report(bool isJson) : m_isJson(isJson) {
        if (m_isJson) std::cout << "[";
    }

    void Add(const FoundDevice& device) {
        // The progress line has to go first, or the device would be written behind it. The loop in
        // Run brings it back with the next timer message.
        m_progress.Hide();
        m_isJson ? AddJson(device) : AddLine(device);
        std::cout << std::flush;
        // Counted after writing, since AddJson takes a count of zero as the sign that no comma is
        // needed.
        ++m_devices;
    }
    void ShowProgress() {
        if (!m_isJson) m_progress.Show();
    }
    void End() {
        m_progress.Hide();
        // The opening bracket is out since the constructor. Without devices the output is "[]",
        // otherwise the closing bracket gets its own line.
        if (m_isJson) std::cout << (m_devices ? "\n]\n" : "]\n");
    }
    bool HasDevices() const { return m_devices > 0; }

private:
    void AddLine(const FoundDevice& device) const {
        std::cout << FillColumn(device.address, 16) << FillColumn(device.hostName, 17) << (device.bColour ? "colour  " : "mono    ")
                  << Clean(device.model) << "\n";
    }
    void AddJson(const FoundDevice& device) const {
        const auto quote = [](const std::string& text) { return QuoteJson(Clean(text)); };
        std::cout << (m_devices ? ",\n " : "\n ") << "{\"address\": " << quote(device.address) << ", \"name\": " << quote(device.hostName)
                  << ", \"model\": " << quote(device.model) << ", \"colour\": " << (device.bColour ? "true}" : "false}");
    }

    const bool m_isJson;
    ProgressLine m_progress{"Searching"};
    int m_devices = 0;
};

void Run(const Arguments& arguments) {
    const std::string address = arguments.GetOption("address");
    const auto range = AddressRange::Parse(address);

    const PrintHost printHost(arguments.root);
    const DriverModules modules;
    const auto printer = OpenUniversalPrinter();
    Report report(arguments.options.contains("json"));
    const Interruption interruption;
    bool hasEnded = false;
    // The callbacks refer to report and hasEnded, so both are declared before the search and
    // outlive it.
    DeviceSearch search([&](const FoundDevice& device) { report.Add(device); }, [&] { hasEnded = true; });
    // A text that is no range is taken for a single host instead.
    if (range)
        search.StartDiscovery(*printer, DeviceSearch::HostNames::Asked,
                              {.isIn = [&](const std::string& found) { return range->Contains(found); }});
    else
        search.StartDiscovery(*printer, DeviceSearch::HostNames::Asked, {.onlyHost = FindHostAddress(DropLeadingZeros(address))});

    constexpr UINT STEP = 200;   // milliseconds, after which Ctrl-C is noticed at the latest
    // GetMessageW blocks while the queue is empty. The timer makes it return, so that the loop
    // condition is tested again.
    const UINT_PTR timer = SetTimer(nullptr, 0, STEP, nullptr);
    report.ShowProgress();
    while (!hasEnded && !interruption.IsWished()) {
        MSG message;
        GetMessageW(&message, nullptr, 0, 0);
        // A timer without a window puts its messages into the thread's queue with a null hwnd;
        // those of windows are only dispatched.
        if (message.message == WM_TIMER && !message.hwnd) report.ShowProgress();
        DispatchMessageW(&message);
    }
    KillTimer(nullptr, timer);
    search.StopDiscovery();
    report.End();
    // Thrown after End, so that the JSON array is closed even when the search was interrupted.
    if (interruption.IsWished()) throw std::runtime_error("The search was broken off.");
    // For JSON an empty array is a valid answer and no error.
    if (!report.HasDevices() && !arguments.options.contains("json"))
        throw std::runtime_error("No printer answers" + (address.empty() ? "." : " at " + address + "."));
}

}   // namespace

extern const Command findCommand{
    .name = "find",
    .operands = "",
    .summary = "Find the printers of the network",
    .details = "Each printer is listed as soon as it has answered: its address, host name, colour and model. Ctrl-C ends the search.\n",
    .options = {{"address", "RANGE|NAME", "only there: 10.0.0.1-10.0.0.50, 10.0.0.0/24, one address or a host name"},
                {"json", nullptr, "the same for programs, as JSON"}},
    .run = Run,
};
