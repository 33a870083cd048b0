#include "host/PrintHost.h"
#include <fcntl.h>
#include <unistd.h>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <vector>
#include "host/ConfigurationTool.h"
#include "host/DesktopFonts.h"
#include "host/GivenFile.h"
#include "host/NewFile.h"
#include "platform/host.h"
#include "samples/SampleNetwork.h"

namespace fs = std::filesystem;

namespace {

bool MayWrite(const fs::path& path) { return faccessat(AT_FDCWD, path.c_str(), W_OK, AT_EACCESS) == 0; }

// What tells that a file has changed; of one that doesn't exist, nothing.
using FileState = std::pair<std::uintmax_t, fs::file_time_type>;
FileState GetState(const fs::path& file) {
    std::error_code missing;
    return {fs::file_size(file, missing), fs::last_write_time(file, missing)};
}

}   // namespace

// Even readers of the store write a file beside it, which tells others that they read.
bool PrintHost::HasRoom(const std::string& folder) {
    constexpr std::uintmax_t ROOM = 1 << 20;
    std::error_code unknown;
    return fs::space(folder, unknown).available >= ROOM;
}

PrintHost::PrintHost(const std::string& root, Root kind) {
    const std::string store = root + "/store.db";
    if (kind != Root::New && !fs::exists(store))
        throw std::runtime_error("There are no printers in " + root + " yet; 'spoolhost install' with the same --root puts them there.");
    if (kind == Root::OnlyRead && !(MayWrite(root) && MayWrite(root + "/C") && MayWrite(store) && HasRoom(root)))
        StartOnCopy(root, store);
    else
        host::Start(root, store);
    host::Settings().programPath = u"C:\\Windows\\System32\\spoolsv.exe";
    AddDesktopFonts();
    const char* const agent = std::getenv("SPOOLHOST_AGENT");
    AddSampleDevices(agent ? agent : "");
    PlayConfigurationTool();
}

void PrintHost::StartOnCopy(const std::string& root, const std::string& store) {
    const std::string copy = CopyStore(store);
    try {
        host::Start(root, copy, host::Root::ReadOnly);
    } catch (const std::runtime_error& error) {
        std::string text = error.what();   // nobody knows the copy that it may name
        if (const std::size_t start = text.find(copy); start != text.npos) text.replace(start, copy.size(), store);
        throw std::runtime_error(text);
    }
}

// The last changes lie in a file beside the store. Others may write both meanwhile, so they are copied until they stay the same.
std::string PrintHost::CopyStore(const std::string& store) {
    const fs::path copy = m_storeCopy.emplace().GetPath() / "store.db";
    for (int tries = 0; tries < 10; ++tries) {
        std::vector<FileState> before, after;
        for (const char* ending : {"", "-wal"}) {
            const fs::path from = store + ending, to = copy.string() + ending;
            before.push_back(GetState(from));
            fs::remove(to);
            if (!fs::exists(from)) continue;
            OpenGivenFile(from);   // tells whose rights are missing, where a copy that fails would name the new file
            CopyWholeFile(from, to);
            fs::permissions(to, fs::perms::owner_write, fs::perm_options::add);
        }
        for (const char* ending : {"", "-wal"}) after.push_back(GetState(store + ending));
        if (before == after) return copy;
    }
    throw std::runtime_error(store + " is being changed all the time; try again later.");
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
