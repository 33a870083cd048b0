#include "ScriptedQuery.h"
#include <fstream>
#include <sstream>

static std::string ReadAnswer(const std::string& text) {
    return text.starts_with('#') ? std::string(1, static_cast<char>(std::stoi(text.substr(1)))) : text;
}

ScriptedQuery::ScriptedQuery(const std::string& tablePath, const std::string& address, const std::string& objectId) : Query(address) {
    std::ifstream table(tablePath);
    for (std::string line; std::getline(table, line);) {
        std::istringstream fields(line);
        std::string host, id, answer;
        if (!(fields >> host >> id) || host != address) continue;
        std::getline(fields >> std::ws, answer);
        if (id == "delay") m_dwDelay += static_cast<DWORD>(std::stoul(answer));
        if (id != objectId) continue;
        m_scriptedAnswer = ReadAnswer(answer);
        return;
    }
}

bool ScriptedQuery::Start() {
    m_answerTime = platform::Deadline(m_dwDelay);
    if (!m_dwDelay) Finish(m_scriptedAnswer);
    return true;
}

void ScriptedQuery::Continue(bool) {
    if (m_answerTime.HasPassed()) Finish(m_scriptedAnswer);
}
