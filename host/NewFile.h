// A file written beside the one that it shall replace. Until then, and when anything fails, the old one stays as it was.
#pragma once
#include <filesystem>
#include <string>

class NewFile {
public:
    explicit NewFile(const std::filesystem::path& target);
    ~NewFile();   // removed, unless it took its place
    NewFile(const NewFile&) = delete;
    NewFile& operator=(const NewFile&) = delete;

    const std::filesystem::path& GetPath() const { return m_path; }
    void TakePlace();

    static void RemoveLeftovers(const std::filesystem::path& folder);   // of programs that were killed while they wrote

private:
    const std::filesystem::path m_target, m_path;
};

// Both throw a std::filesystem::filesystem_error that tells why, also when the disk fills up on the way.
void WriteWholeFile(const std::filesystem::path& file, const std::string& content);
void CopyWholeFile(const std::filesystem::path& source, const std::filesystem::path& target);   // over an existing one
