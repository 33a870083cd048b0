// Ctrl-C and other wishes to end this program are only noted, for as long as this object lives: what is under way ends in order.
#pragma once
#include "host/EndingSignals.h"

class Interruption {
public:
    Interruption() : m_signals([](int) { s_isWished = 1; }, SA_RESTART) { s_isWished = 0; }

    bool IsWished() const { return s_isWished; }

private:
    static inline volatile sig_atomic_t s_isWished = 0;

    const EndingSignals m_signals;
};
