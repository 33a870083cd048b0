// A running platform with a root folder of its own, gone after the test.
#pragma once
#include <gtest/gtest.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include "platform/host.h"
#include "platform/kernel.h"

// Owns a new folder and deletes it with all its content at the end. Copying is forbidden, as two
// owners would delete the same folder.
class TemporaryFolder {
public:
    TemporaryFolder() {
        // mkdtemp replaces the X's in place, so it needs a writable string.
        std::string name = (std::filesystem::temp_directory_path() / "platform-XXXXXX").string();
        if (!mkdtemp(name.data())) throw std::filesystem::filesystem_error("no temporary folder", {errno, std::generic_category()});
        m_path = name;
    }
    ~TemporaryFolder() { std::filesystem::remove_all(m_path); }
    TemporaryFolder(const TemporaryFolder&) = delete;

    const std::filesystem::path& GetPath() const { return m_path; }

private:
    std::filesystem::path m_path;
};

class RunningHost : public testing::Test {
protected:
    // Members are made before this body runs and destroyed after the destructor's, so the folder
    // outlasts the host.
    RunningHost() { host::Start(m_folder.GetPath() / "root"); }
    ~RunningHost() override { host::Stop(); }

    static void Put(const host::Text& path, const std::string& content) { std::ofstream(PlatformPath(path), std::ios::binary) << content; }
    // A file that can't be opened reads as an empty text.
    static std::string Content(const host::Text& path) {
        std::ifstream file(PlatformPath(path), std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    TemporaryFolder m_folder;
};
