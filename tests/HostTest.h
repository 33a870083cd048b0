// A fixture with a running platform layer: an empty root folder of its own and a store in memory.
#pragma once
#include <gtest/gtest.h>
#include <unistd.h>
#include <filesystem>
#include "platform/host.h"

class HostTest : public testing::Test {
protected:
    void SetUp() override { host::Start(m_folder); }
    void TearDown() override {
        host::Stop();
        std::filesystem::remove_all(m_folder);
    }

    const std::filesystem::path m_folder = std::filesystem::temp_directory_path() / ("host test " + std::to_string(getpid()));
};
