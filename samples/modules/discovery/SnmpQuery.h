// A question to an SNMP agent. The library is called under one lock, since version 3 shares its users and clocks between all
// sessions; nobody waits for a device under it.
#pragma once
#include <chrono>
#include <memory>
#include <optional>
#include <vector>
#include "Query.h"

struct snmp_pdu;
struct snmp_session;

struct SnmpPatience {
    std::chrono::milliseconds resendAfter, timeout;
};

class SnmpQuery : public Query {
public:
    SnmpQuery(const std::string& address, const std::string& agent, std::string objectId, const SnmpPatience& patience);
    ~SnmpQuery() override;

    bool Start() final;
    int GetSocket() const final;
    void Continue(bool hasInput) final;

protected:
    // All of these run under the lock.
    virtual void Begin() = 0;
    virtual void OnInput() {}             // the library has taken a message in
    virtual void OnReport(snmp_pdu&) {}   // in place of an answer, what version 3 has against the question
    virtual void OnLate() {}              // most devices would have answered by now
    virtual void OnAnswer(long /*nVersion*/) {}
    virtual void OnSilence() {}   // the time is up
    void Open(snmp_session& settings);
    snmp_session* GetSession() const;
    void SendQuestion(long nVersion);
    void Send(snmp_pdu* pPdu, std::chrono::milliseconds resendAfter);   // again and again, until an answer comes or the time is up
    void StopSending();

private:
    using Clock = std::chrono::steady_clock;
    struct PduFreer {
        void operator()(snmp_pdu* pPdu) const;
    };
    struct Message {
        std::unique_ptr<snmp_pdu, PduFreer> pPdu;
        std::chrono::milliseconds resendAfter;
        Clock::time_point nextTime;
    };

    static int OnMessage(int nOperation, snmp_session*, int, snmp_pdu* pPdu, void* pQuery);
    void OnReply(const snmp_pdu& pdu);
    void SendDue();
    void Read();

    const std::string m_agent, m_objectId;
    const SnmpPatience m_patience;
    std::vector<Message> m_messages;
    std::optional<Clock::time_point> m_lateTime;
    Clock::time_point m_end;
    bool m_hasSocketPermit = false;
    void* m_pSession = nullptr;
};
