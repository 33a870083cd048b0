// A folder of this program's own, removed with this object.
#pragma once
#include <filesystem>

class TemporaryFolder {
public:
    TemporaryFolder();   // throws when none can be made
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const std::filesystem::path& GetPath() const { return m_path; }

private:
    const std::filesystem::path m_path;
};
