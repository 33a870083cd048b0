#include "host/NewFile.h"
#include <signal.h>
#include <unistd.h>
#include <cerrno>
#include <cstdlib>
#include <string>

namespace fs = std::filesystem;

namespace {

constexpr char MARK[] = ".new";   // and the process that writes it: others may do the same at the same time

bool IsRunning(pid_t process) { return kill(process, 0) == 0 || errno == EPERM; }

}   // namespace

NewFile::NewFile(const fs::path& target) : m_target(target), m_path(target.string() + MARK + std::to_string(getpid())) {}

NewFile::~NewFile() {
    std::error_code ignored;
    fs::remove(m_path, ignored);
}

void NewFile::TakePlace() { fs::rename(m_path, m_target); }

void NewFile::RemoveLeftovers(const fs::path& folder) {
    for (const auto& file : fs::directory_iterator(folder)) {
        const std::string extension = file.path().extension();
        if (!extension.starts_with(MARK)) continue;
        const std::string number = extension.substr(sizeof MARK - 1);
        const bool isNumber = !number.empty() && number.find_first_not_of("0123456789") == number.npos;
        std::error_code ignored;
        if (isNumber && !IsRunning(std::atoi(number.c_str()))) fs::remove(file, ignored);
    }
}
