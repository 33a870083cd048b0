/*
 * Starts snmpd as a child process on a free UDP port of a loopback address, with its settings in a
 * temporary folder. The constructor writes the settings, then repeats Start and WaitUntilReady
 * until the agent reports itself or the tries run out. m_process and m_log tell what there is to
 * clear up; Stop resets both, so it can be called again, between tries as well as from the
 * destructor.
 */
#include "samples/agent/SnmpAgent.h"
#include <arpa/inet.h>
#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#include <csignal>
#include <fstream>
#include <stdexcept>

namespace {

constexpr char ADDRESS[] = "127.0.0.2";

std::filesystem::path MakeFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "snmp agent XXXXXX").string();
    // mkdtemp puts the real name in place of the six X, in the string itself.
    if (!mkdtemp(name.data())) throw std::runtime_error("There's no folder for the SNMP agent.");
    return name;
}

int FindFreePort() {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    inet_pton(AF_INET, ADDRESS, &address.sin_addr);
    socklen_t size = sizeof address;
    const int nSocket = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    // Port 0 in the zeroed address lets the system choose, and getsockname then tells the choice.
    const bool isBound = bind(nSocket, reinterpret_cast<sockaddr*>(&address), size) == 0 &&
                         getsockname(nSocket, reinterpret_cast<sockaddr*>(&address), &size) == 0;
    close(nSocket);
    if (!isBound) throw std::runtime_error("There's no free port for the SNMP agent.");
    return ntohs(address.sin_port);
}

}   // namespace

SnmpAgent::SnmpAgent() : m_folder(MakeFolder()) {}

SnmpAgent::SnmpAgent(const std::filesystem::path& valuesFile, const std::string& access)
    : SnmpAgent() {   // from here on the destructor clears up
    WriteSettings(valuesFile, access);
    constexpr int MOST_TRIES = 3;   // another program may take the free port first
    for (int nTry = 1; !m_process; ++nTry) {
        try {
            Start();
            WaitUntilReady();
        } catch (const std::runtime_error&) {
            // The last failure goes to the caller. After an earlier one Stop sets m_process back
            // to 0, which keeps the loop going.
            if (nTry == MOST_TRIES) throw;
            Stop();
        }
    }
}

SnmpAgent::~SnmpAgent() {
    Stop();
    std::filesystem::remove_all(m_folder);
}

void SnmpAgent::Stop() {
    if (m_process) {
        kill(m_process, SIGKILL);
        // Without this the killed agent would remain as a zombie process.
        waitpid(m_process, nullptr, 0);
    }
    if (m_log != -1) close(m_log);
    m_process = 0;
    m_log = -1;
}

void SnmpAgent::WriteSettings(const std::filesystem::path& valuesFile, const std::string& access) const {
    std::ifstream values(valuesFile);
    std::ofstream(m_folder / "snmpd.conf") << access << '\n' << values.rdbuf();
}

void SnmpAgent::Start() {
    m_place = ADDRESS + (":" + std::to_string(FindFreePort()));
    const std::string settingsFile = m_folder / "snmpd.conf", listensAt = "udp:" + m_place;
    // It ends with this program, however that ends. Without "smux" it opens no other port.
    const char* const arguments[] = {
        "setpriv",         "--pdeathsig", "KILL", "/usr/sbin/snmpd", "-f", "-Lo", "-C", "-I", "-smux", "-c", settingsFile.c_str(),
        listensAt.c_str(), nullptr};
    const std::string stateFolder = "SNMP_PERSISTENT_DIR=" + m_folder.string();
    const char* const environment[] = {stateFolder.c_str(), "MIBS=", nullptr};
    // It writes a line for each question. Nobody reads them once it has started: what the pipe has no room for is dropped.
    int log[2];
    if (pipe2(log, O_CLOEXEC | O_NONBLOCK)) throw std::runtime_error("The SNMP agent can't be started.");
    m_log = log[0];
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, log[1], STDOUT_FILENO);
    const int nError =
        posix_spawnp(&m_process, arguments[0], &actions, nullptr, const_cast<char**>(arguments), const_cast<char**>(environment));
    posix_spawn_file_actions_destroy(&actions);
    // Only the agent may hold the writing end: then its exit ends the pipe, and WaitUntilReady
    // reads 0 at once instead of waiting for the time limit.
    close(log[1]);
    if (nError) throw std::runtime_error("The SNMP agent can't be started.");
}

void SnmpAgent::WaitUntilReady() {
    constexpr int LONGEST_START = 20'000;
    std::string text;
    char part[256];
    // The words may arrive in two parts, so the search covers all the text so far. The limit, in
    // milliseconds, holds for each wait and not for the whole start.
    while (text.find("NET-SNMP version") == text.npos) {
        pollfd log{m_log, POLLIN, 0};
        const ssize_t size = poll(&log, 1, LONGEST_START) == 1 ? read(m_log, part, sizeof part) : 0;
        if (size <= 0) throw std::runtime_error("The SNMP agent doesn't start: " + text);
        text.append(part, static_cast<size_t>(size));
    }
}
