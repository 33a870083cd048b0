#include "host/GivenFile.h"
#include <cerrno>
#include <filesystem>
#include <stdexcept>
#include <system_error>

std::ifstream OpenGivenFile(const std::string& file) {
    errno = 0;
    std::ifstream stream(file, std::ios::binary);
    std::error_code unknown;
    const int reason = std::filesystem::is_directory(file, unknown) ? EISDIR : stream.is_open() ? 0 : errno;
    if (reason) throw std::runtime_error(file + " can't be read: " + std::generic_category().message(reason) + ".");
    return stream;
}
