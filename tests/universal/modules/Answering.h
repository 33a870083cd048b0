// A discovery module whose answers come from the test.
#pragma once
#include <functional>
#include <optional>
#include <string>

// The question tells how it was asked: "<object id> <mode>" with the communities, or with the user and both passwords.
// Nothing: the device is silent, and the module says so.
using AnswerQuestion = std::optional<std::string> (*)(const std::string& host, const std::string& objectId, const std::string& manner);

// "Report" tells the searching window of a device. "Stop" is called when all that runs shall end.
using ReportDevice = std::function<void(const char* szAddress, const char* szDescription)>;
struct Discovery {
    void (*pfnDiscover)(bool isIPv6, const ReportDevice& report);
    void (*pfnStop)();
};
