// A real SNMP agent on this machine that plays a printer, for as long as the object lives.
#pragma once
#include <sys/types.h>
#include <filesystem>
#include <string>

class SnmpAgent {
public:
    // The file has the printer's values, the access who may ask for them; both in the words of snmpd.conf.
    // Throws std::runtime_error when the agent can't start.
    explicit SnmpAgent(const std::filesystem::path& valuesFile, const std::string& access = "rocommunity public");
    ~SnmpAgent();
    SnmpAgent(const SnmpAgent&) = delete;

    const std::string& GetPlace() const { return m_place; }   // as host::Peer names it

private:
    SnmpAgent();
    void WriteSettings(const std::filesystem::path& valuesFile, const std::string& access) const;
    void Start();
    void WaitUntilReady();
    void Stop();

    std::filesystem::path m_folder;
    std::string m_place;
    pid_t m_process = 0;
    int m_log = -1;
};
