/*
 * Runs the platform's life from start to stop. host::Start settles the root folder and the store,
 * puts both into the environment and starts the registered parts by rising order; host::Stop stops
 * them backwards, collects what they report as leaked and clears the state. The table of parts is
 * filled by static objects and survives a stop, so the platform can be started again in the same
 * process.
 */
#include "platform/host.h"
#include <fcntl.h>
#include <unistd.h>
#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include "platform/base/HostParts.h"

namespace fs = std::filesystem;

namespace {

const char* const FOLDERS[] = {
    "C/Windows/System32/spool/drivers/ARM64/3", "C/Windows/Temp", "C/ProgramData", "C/Users/Public", "C/Users/Default/AppData/Local", "UNC",
};

struct Life {
    bool running = false;
    std::string rootFolder, storeFile;
    std::vector<std::string> leaks;
};

Life& CurrentLife() {
    static Life& life = *new Life;   // outlives every static object that may still ask
    return life;
}

// Built on first use, since a registering object in another source file may be constructed before
// anything in this one.
std::vector<platform::HostPart>& Parts() {
    static auto& parts = *new std::vector<platform::HostPart>;
    return parts;
}

std::string FromEnvironment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

void MakeFolders(const fs::path& root) {
    std::error_code error;
    for (const char* folder : FOLDERS) {
        fs::create_directories(root / folder, error);
        // The next call would overwrite the error, so the first failure has to end the loop.
        if (error) break;
    }
    // Folders of an earlier life are there already, so their making proves nothing about this one.
    if (!error && faccessat(AT_FDCWD, (root / "C").c_str(), W_OK, AT_EACCESS) != 0) error.assign(errno, std::generic_category());
    if (error) throw std::runtime_error("The root folder \"" + root.string() + "\" cannot be written: " + error.message() + ".");
}

void StopParts(std::size_t started) {
    auto& parts = Parts();
    for (std::size_t index = started; index-- > 0;)
        if (parts[index].stop) parts[index].stop();
}

void StartParts() {
    auto& parts = Parts();
    // Sorted in place, which also gives StopParts its order. Parts of equal order keep the order
    // in which they registered.
    std::stable_sort(parts.begin(), parts.end(), [](const auto& left, const auto& right) { return left.order < right.order; });
    for (std::size_t index = 0; index < parts.size(); ++index) {
        try {
            if (parts[index].start) parts[index].start();
        } catch (...) {
            // The part that threw is not stopped itself: after a failure at index 2, parts 1 and 0
            // are stopped, in that order.
            StopParts(index);
            throw;
        }
    }
}

// Were the variables left set, a later Start without a root folder would pick up the folder of the
// life that has ended.
void EndLife() {
    unsetenv("PLATFORM_ROOT");
    unsetenv("PLATFORM_STORE");
    CurrentLife() = {};
    host::Settings() = {};
}

}   // namespace

platform::RegisterPart::RegisterPart(const HostPart& part) { Parts().push_back(part); }
const std::string& platform::RootFolder() { return CurrentLife().rootFolder; }
const std::string& platform::StoreFile() { return CurrentLife().storeFile; }

host::System& host::Settings() {
    static System& settings = *new System;
    return settings;
}

void host::Start(const std::string& rootFolder, const std::string& storeFile, Root use) {
    Life& life = CurrentLife();
    if (life.running) throw std::runtime_error("The platform is running already.");
    const std::string root = rootFolder.empty() ? FromEnvironment("PLATFORM_ROOT") : rootFolder;
    // The environment's store counts only when both arguments are empty. A caller who names a root
    // but no store gets an empty store file, not the inherited one.
    const std::string store = rootFolder.empty() && storeFile.empty() ? FromEnvironment("PLATFORM_STORE") : storeFile;
    if (root.empty()) throw std::runtime_error("No root folder was named.");
    // Absolute, because a child program may run in another folder.
    const fs::path rootPath = fs::absolute(root).lexically_normal();
    if (use == Root::Writable) MakeFolders(rootPath);
    // Filled in before the parts start, so that they can already ask for the folders. This also
    // drops the leaks of the life before.
    life = {true, rootPath.string(), store.empty() ? "" : fs::absolute(store).lexically_normal().string(), {}};
    setenv("PLATFORM_ROOT", life.rootFolder.c_str(), 1);
    setenv("PLATFORM_STORE", life.storeFile.c_str(), 1);
    try {
        StartParts();
    } catch (...) {
        EndLife();
        throw;
    }
}

void host::Stop() {
    if (!CurrentLife().running) return;
    StopParts(Parts().size());
    std::vector<std::string> leaks;
    for (const auto& part : Parts())
        if (part.listLeaks) part.listLeaks(leaks);
    EndLife();
    // EndLife clears the whole state, so the leaks are put in after it.
    CurrentLife().leaks = std::move(leaks);
}

std::vector<std::string> host::Leaks() { return CurrentLife().leaks; }
