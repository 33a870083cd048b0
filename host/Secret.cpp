/*
 * Reads a secret as one line from the standard input. If that is a terminal, ReadSecret asks the
 * question first and holds a HiddenInput while it reads, which switches the echo off and on again.
 */
#include "host/Secret.h"
#include <termios.h>
#include <unistd.h>
#include <iostream>
#include <optional>
#include <stdexcept>
#include "host/EndingSignals.h"

namespace {

// The terminal shows again what is typed when this object goes, and when a signal ends the program before.
class HiddenInput {
public:
    HiddenInput() {
        tcgetattr(STDIN_FILENO, &s_former);
        // Comes after the settings are saved, since Restore writes them back, and before the echo
        // goes off, so that no signal in between leaves it off.
        m_signals.emplace(Restore, SA_RESETHAND);
        termios hidden = s_former;
        hidden.c_lflag &= ~static_cast<tcflag_t>(ECHO);
        tcsetattr(STDIN_FILENO, TCSAFLUSH, &hidden);
    }
    ~HiddenInput() { tcsetattr(STDIN_FILENO, TCSAFLUSH, &s_former); }
    HiddenInput(const HiddenInput&) = delete;
    HiddenInput& operator=(const HiddenInput&) = delete;

private:
    static void Restore(int signal) {
        tcsetattr(STDIN_FILENO, TCSAFLUSH, &s_former);
        raise(signal);   // which now ends the program
    }

    // Static, because a signal handler gets no object.
    static inline termios s_former;
    std::optional<EndingSignals> m_signals;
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
    // The person's Enter wasn't shown either.
    std::cerr << "\n";
    return secret;
}
