// One question to one device. Many can be under way in one thread: see AskAll.
#pragma once
#include <optional>
#include <string>
#include <utility>

class Query {
public:
    explicit Query(std::string address) : m_address(std::move(address)) {}
    Query(const Query&) = delete;
    virtual ~Query() = default;

    virtual bool Start() = 0;                      // false: too many are under way; to be tried again
    virtual int GetSocket() const { return -1; }   // -1: it has none
    virtual void Continue(bool hasInput) = 0;      // from time to time, and as soon as the socket has input

    bool IsFinished() const { return m_isFinished; }
    const std::string& GetAddress() const { return m_address; }
    const std::optional<std::string>& GetAnswer() const { return m_answer; }   // nothing: the device is silent. Empty: it hasn't got that

protected:
    void Finish(std::optional<std::string> answer = {}) {
        m_answer = std::move(answer);
        m_isFinished = true;
    }

private:
    const std::string m_address;
    std::optional<std::string> m_answer;
    bool m_isFinished = false;
};
