#include "host/PrintHost.h"
#include <filesystem>
#include <stdexcept>
#include "platform/host.h"

PrintHost::PrintHost(const std::string& root, Root kind) {
    const std::string store = root + "/store.db";
    if (kind == Root::Existing && !std::filesystem::exists(store))
        throw std::runtime_error("There are no printers in " + root + " yet; 'spoolhost install' with the same --root puts them there.");
    host::Start(root, store);
    host::Settings().programPath = u"C:\\Windows\\System32\\spoolsv.exe";
}

PrintHost::~PrintHost() {
    if (m_open) host::Stop();
}

void PrintHost::Close() {
    m_open = false;
    host::Stop();
    const std::vector<std::string> leaks = host::Leaks();
    if (!leaks.empty()) throw std::runtime_error("Something was left open: " + leaks.front() + ".");
}
