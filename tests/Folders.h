// Where the build has put what tests use. Told by the test program's own place, so that tests compile alike in every checkout.
#pragma once
#include <filesystem>
#include <string>

inline std::string FindInBuild(const char* szName) {
    return (std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / szName).string();
}
inline const std::string MODULE_FOLDER = FindInBuild("modules");   // the driver, its modules and the sample models
inline const std::string TEST_MODULE_FOLDER = FindInBuild("test_modules");
inline const std::string FOREIGN_TICKETS = FindInBuild("foreign_tickets");   // as other programs write them
inline const std::string SPOOLHOST = FindInBuild("host/spoolhost");
