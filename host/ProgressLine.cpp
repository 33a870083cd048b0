/*
 * Redraws one terminal line with nought to three moving dots; writes nothing when standard output
 * is no terminal.
 */
#include "host/ProgressLine.h"
#include <unistd.h>
#include <iostream>

ProgressLine::ProgressLine(std::string text) : m_text(std::move(text)), m_isTerminal(isatty(STDOUT_FILENO)) {}

void ProgressLine::Show() {
    if (m_isTerminal) std::cout << "\r" << m_text << std::string(m_step++ % 4, '.') << "\x1B[K" << std::flush;
}

void ProgressLine::Hide() const {
    if (m_isTerminal) std::cout << "\r\x1B[K" << std::flush;
}
