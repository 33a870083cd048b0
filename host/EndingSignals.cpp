#include "host/EndingSignals.h"

EndingSignals::EndingSignals(void (*answer)(int), int flags) {
    struct sigaction action = {};
    action.sa_handler = answer;
    action.sa_flags = flags;
    for (std::size_t n = 0; n < std::size(SIGNALS); ++n) {
        struct sigaction& former = m_formerActions[n];
        sigaction(SIGNALS[n], &action, &former);
        if (SIGNALS[n] == SIGHUP && former.sa_handler == SIG_IGN) sigaction(SIGHUP, &former, nullptr);   // "nohup" holds
    }
}

EndingSignals::~EndingSignals() {
    for (std::size_t n = 0; n < std::size(SIGNALS); ++n) sigaction(SIGNALS[n], &m_formerActions[n], nullptr);
}
