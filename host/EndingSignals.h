// Another answer to the signals that end a program, for as long as this object lives.
#pragma once
#include <signal.h>
#include <iterator>

class EndingSignals {
public:
    explicit EndingSignals(void (*answer)(int), int flags = 0);
    ~EndingSignals();
    EndingSignals(const EndingSignals&) = delete;
    EndingSignals& operator=(const EndingSignals&) = delete;

private:
    static constexpr int SIGNALS[] = {SIGINT, SIGTERM, SIGHUP, SIGQUIT};

    struct sigaction m_formerActions[std::size(SIGNALS)];
};
