// The platform at work on a root folder, for as long as this object lives. The devices of the samples are in its network; an SNMP
// agent on this machine may answer for the first one, when the environment variable SPOOLHOST_AGENT tells where: 127.0.0.2:16161.
#pragma once
#include <optional>
#include <string>
#include "host/TemporaryFolder.h"

class PrintHost {
public:
    // OnlyRead: also one that may not be written. What the driver notes on the way is forgotten there.
    enum class Root { Existing, OnlyRead, New };

    // Throws when an existing root isn't one, or when the platform can't work on the folder.
    explicit PrintHost(const std::string& root, Root kind = Root::Existing);
    ~PrintHost();
    PrintHost(const PrintHost&) = delete;
    PrintHost& operator=(const PrintHost&) = delete;

    void Close();   // ends it now; throws when something was left open

    static bool HasRoom(const std::string& folder);   // on its disk, for those who read or change the store

private:
    void StartOnCopy(const std::string& root, const std::string& store);
    std::string CopyStore(const std::string& store);

    std::optional<TemporaryFolder> m_storeCopy;
    bool m_open = true;
};
