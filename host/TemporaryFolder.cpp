/*
 * Makes a folder with a name that is still free, and removes it with its contents.
 */
#include "host/TemporaryFolder.h"
#include <cstdlib>
#include <stdexcept>
#include <string>

namespace fs = std::filesystem;

static fs::path MakeFolder() {
    std::error_code error;
    std::string name = fs::temp_directory_path(error) / "spoolhost-XXXXXX";
    if (error || !mkdtemp(name.data())) throw std::runtime_error("No folder for temporary files can be made; see TMPDIR.");
    return name;
}

TemporaryFolder::TemporaryFolder() : m_path(MakeFolder()) {}

TemporaryFolder::~TemporaryFolder() {
    std::error_code ignored;
    // A destructor mustn't throw, so a folder that can't be removed is left behind without a word.
    fs::remove_all(m_path, ignored);
}
