/*
 * Plays a device from a text table: the constructor reads the lines of one address for the answer
 * and the delay, and Start and Continue only decide when that answer is given.
 */
#include "ScriptedQuery.h"
#include <algorithm>
#include <fstream>
#include <sstream>

// It may be asked for without the first point.
static bool IsSameObject(const std::string& id, const std::string& other) {
    return id.substr(id.starts_with('.')) == other.substr(other.starts_with('.'));
}

static std::string ReadAnswer(const std::string& text) {
    // "#65" gives the single character "A"; a text after "#" that doesn't begin with a number
    // makes stoi throw.
    return text.starts_with('#') ? std::string(1, static_cast<char>(std::stoi(text.substr(1)))) : text;
}

ScriptedQuery::ScriptedQuery(const std::string& tablePath, const std::string& address, const std::string& objectId,
                             std::chrono::milliseconds timeout)
    : Query(address), m_dwTimeout(static_cast<DWORD>(timeout.count())) {
    std::ifstream table(tablePath);
    for (std::string line; std::getline(table, line);) {
        std::istringstream fields(line);
        std::string host, id, answer;
        if (!(fields >> host >> id) || host != address) continue;
        std::getline(fields >> std::ws, answer);
        // Delays add up, but only those above the matching object count, since the search returns
        // there: two lines of 300 give 600 ms.
        if (id == "delay") m_dwDelay += static_cast<DWORD>(std::stoul(answer));
        if (!m_scriptedAnswer) m_scriptedAnswer.emplace();   // a device that is there answers, whatever it has
        if (!IsSameObject(id, objectId)) continue;
        m_scriptedAnswer = ReadAnswer(answer);
        return;
    }
}

bool ScriptedQuery::Start() {
    // With a delay of 3000 and a timeout of 2000 the query ends after 2000 ms without an answer.
    if (m_dwDelay > m_dwTimeout) m_scriptedAnswer.reset();
    m_answerTime = platform::Deadline(std::min(m_dwDelay, m_dwTimeout));
    if (!m_dwDelay) Finish(m_scriptedAnswer);
    return true;
}

void ScriptedQuery::Continue(bool) {
    if (m_answerTime.HasPassed()) Finish(m_scriptedAnswer);
}
