// A fixture with a running platform layer: an empty root folder of its own and a store in memory, or in a file for several processes.
#pragma once
#include <gtest/gtest.h>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include "platform/host.h"
#include "platform/kernel.h"
#include "tests/RegistryValues.h"

// Gives each test a fresh folder and runs the platform layer in it from SetUp to TearDown. The
// folder is made and removed with the fixture, so the layer is stopped before its files go.
class TemporaryFolder {
public:
    TemporaryFolder() {
        std::string name = (std::filesystem::temp_directory_path() / "host test XXXXXX").string();
        // mkdtemp writes its choice over the six X in place, so name holds the real path
        // afterwards.
        if (!mkdtemp(name.data())) throw std::filesystem::filesystem_error("no temporary folder", {errno, std::generic_category()});
        m_path = name;
    }
    ~TemporaryFolder() { std::filesystem::remove_all(m_path); }
    TemporaryFolder(const TemporaryFolder&) = delete;

    const std::filesystem::path& GetPath() const { return m_path; }

private:
    std::filesystem::path m_path;
};

class HostTest : public testing::Test {
    const TemporaryFolder m_temporaryFolder;

protected:
    void SetUp() override { host::Start(m_folder, GetStoreFile()); }
    void TearDown() override { host::Stop(); }

    virtual std::string GetStoreFile() const { return ""; }

    // The stream is a temporary: the file is complete and closed when the statement ends.
    static void Put(const host::Text& path, const std::string& content) { std::ofstream(PlatformPath(path), std::ios::binary) << content; }
    static std::string Content(const host::Text& path) {
        std::ifstream file(PlatformPath(path), std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    // Must stay below m_temporaryFolder, which has to exist before its path is taken.
    const std::filesystem::path m_folder = m_temporaryFolder.GetPath();
};
