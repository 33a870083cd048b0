// How the folders of this layer join the host's life, and what they ask of it. Not for the driver.
#pragma once
#include <string>
#include <vector>
#include "platform/base.h"

namespace platform {

// A folder registers one part at load time (a static object). Parts start by rising order and stop the other way round.
struct HostPart {
    const char* name;
    int order;         // 0 base, 10 registry, 20 spooler, 30 kernel files, 40 graphics and windows, 50 com, 90 modules
    void (*start)();   // may be null; throws std::runtime_error with a sentence for the user
    void (*stop)();    // may be null
    void (*listLeaks)(std::vector<std::string>&);   // asked once, right after all parts have stopped; may be null
};
struct RegisterPart {
    explicit RegisterPart(const HostPart& part);
};

const std::string& RootFolder();   // Linux path of the folder that holds C/ and UNC/
const std::string& StoreFile();    // Linux path; empty: the store is in memory

// A fault that host::Fail planned for this function and call: true and its code. One relaxed load when nothing is planned.
bool TakeFault(const char* function, DWORD* pdwError);
bool FailsAsPlanned(const char* function);   // the same for calls that report through the last error: sets it

// The process that GetWindowThreadProcessId names for the foreground window when Settings().foregroundProgram is another
// program than this one; OpenProcess knows it.
inline constexpr DWORD FOREGROUND_PROCESS = 4;

}   // namespace platform
