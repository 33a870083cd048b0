// A question to a device without an agent: its answers stand in QvDiscover.txt beside the module.
#pragma once
#include <chrono>
#include "Query.h"
#include "platform/kernel/Deadline.h"

class ScriptedQuery : public Query {
public:
    ScriptedQuery(const std::string& tablePath, const std::string& address, const std::string& objectId, std::chrono::milliseconds timeout);

    bool Start() override;
    void Continue(bool hasInput) override;

private:
    const DWORD m_dwTimeout;
    DWORD m_dwDelay = 0;
    std::optional<std::string> m_scriptedAnswer;
    platform::Deadline m_answerTime{0};
};
