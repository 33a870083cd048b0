#include "host/Listing.h"
#include <sys/ioctl.h>
#include <unistd.h>
#include <algorithm>
#include <ostream>

namespace {

std::size_t GetWidth() {
    winsize terminal{};
    return ioctl(STDOUT_FILENO, TIOCGWINSZ, &terminal) == 0 && terminal.ws_col ? terminal.ws_col : 100;
}

std::size_t CountCharacters(const std::string& utf8) {
    return std::ranges::count_if(utf8, [](char c) { return (c & 0xC0) != 0x80; });
}

}   // namespace

void PrintList(std::ostream& out, const std::string& title, std::size_t indent, const std::vector<std::string>& entries,
               const std::string& separator) {
    const std::size_t width = GetWidth();
    out << title << std::string(indent - std::min(indent, title.size()), ' ');
    std::size_t column = indent;
    for (const std::string& entry : entries) {
        const std::string text = entry + (&entry == &entries.back() ? "" : separator);
        const std::size_t length = CountCharacters(text);
        if (column > indent && column + 1 + length > width) {
            out << "\n" << std::string(indent, ' ');
            column = indent;
        } else if (column > indent) {
            out << " ";
            ++column;
        }
        out << text;
        column += length;
    }
    out << "\n";
}
