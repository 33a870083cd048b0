#include "host/NewFile.h"
#include <signal.h>
#include <unistd.h>
#include <cerrno>
#include <cstdlib>
#include <fstream>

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

void WriteWholeFile(const fs::path& file, const std::string& content) {
    errno = 0;
    std::ofstream stream(file, std::ios::binary);
    stream.write(content.data(), static_cast<std::streamsize>(content.size()));
    if (!stream.flush()) throw fs::filesystem_error("", file, {errno ? errno : EIO, std::generic_category()});
}

// The library calls it an input/output error when it could copy only a part, but leaves the reason in errno.
void CopyWholeFile(const fs::path& source, const fs::path& target) {
    std::error_code error;
    errno = 0;
    fs::copy_file(source, target, fs::copy_options::overwrite_existing, error);
    if (error == std::errc::io_error && errno) error.assign(errno, std::generic_category());
    if (error) throw fs::filesystem_error("", source, target, error);
}
