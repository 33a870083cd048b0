#include "host/Secret.h"
#include <termios.h>
#include <unistd.h>
#include <iostream>
#include <stdexcept>

namespace {

class HiddenInput {
public:
    HiddenInput() {
        tcgetattr(STDIN_FILENO, &m_former);
        termios hidden = m_former;
        hidden.c_lflag &= ~static_cast<tcflag_t>(ECHO);
        tcsetattr(STDIN_FILENO, TCSAFLUSH, &hidden);
    }
    ~HiddenInput() { tcsetattr(STDIN_FILENO, TCSAFLUSH, &m_former); }

private:
    termios m_former;
};

std::string ReadLine() {
    std::string line;
    if (!std::getline(std::cin, line)) throw std::runtime_error("There is no password on the standard input.");
    return line;
}

}   // namespace

std::string ReadSecret(const std::string& question) {
    if (!isatty(STDIN_FILENO)) return ReadLine();
    std::cerr << question << ": " << std::flush;
    std::string secret;
    {
        const HiddenInput hidden;
        secret = ReadLine();
    }
    std::cerr << "\n";
    return secret;
}
