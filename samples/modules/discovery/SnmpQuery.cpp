/*
 * Carries one question to an SNMP agent and leaves the choice of version to the derived class.
 * Start takes a socket permit and calls Begin, which opens the session and queues a message;
 * Continue then reads, checks the time limit, repeats what is due and calls OnLate once. Replies
 * arrive inside Read, by way of OnMessage and OnReply, which finishes the query. Start, Continue
 * and the destructor take the library's lock, which isn't recursive, so the hooks and what they
 * call mustn't take it again.
 */
#include "SnmpQuery.h"
#include <net-snmp/library/large_fd_set.h>
#include <net-snmp/net-snmp-config.h>
#include <semaphore>
#include "SnmpLibrary.h"

namespace {

constexpr int MOST_SOCKETS = 250;

// Shared by all queries of the module, whichever thread runs them.
std::counting_semaphore<MOST_SOCKETS> g_freeSockets(MOST_SOCKETS);

std::string FormatObjectId(const oid* pId, size_t count) {
    std::string text;
    for (size_t n = 0; n < count; ++n) text += '.' + std::to_string(pId[n]);
    return text;
}

std::string FormatValue(const netsnmp_variable_list& variable) {
    switch (variable.type) {
        case ASN_OCTET_STR:
            // The length is needed, as the octets have no closing null and may contain nulls.
            return {reinterpret_cast<const char*>(variable.val.string), variable.val_len};
        case ASN_OBJECT_ID:
            // val_len counts bytes, not the parts of the id.
            return FormatObjectId(variable.val.objid, variable.val_len / sizeof(oid));
        case ASN_INTEGER:
            return std::to_string(*variable.val.integer);
        case ASN_COUNTER:
        case ASN_GAUGE:
        case ASN_TIMETICKS:
            return std::to_string(static_cast<unsigned long>(*variable.val.integer));
        default:
            return {};   // "no such object" and what no device is asked for
    }
}

}   // namespace

SnmpQuery::SnmpQuery(const std::string& address, const std::string& agent, std::string objectId, const SnmpPatience& patience)
    : Query(address), m_agent((agent.starts_with('[') ? "udp6:" : "udp:") + agent), m_objectId(std::move(objectId)), m_patience(patience) {}

SnmpQuery::~SnmpQuery() {
    {
        const auto guard = LockSnmpLibrary();
        if (m_pSession) snmp_sess_close(m_pSession);
    }
    // Given back only after the session is closed, so that the open sockets never outnumber the
    // permits.
    if (m_hasSocketPermit) g_freeSockets.release();
}

bool SnmpQuery::Start() {
    // Mustn't wait here: the same thread has to go on serving the running queries, whose ends free
    // the permits.
    if (!g_freeSockets.try_acquire()) return false;
    m_hasSocketPermit = true;
    m_end = Clock::now() + m_patience.timeout;
    // A quarter of the timeout after the start: with 2000 ms, OnLate comes after 500 ms.
    m_lateTime = m_end - m_patience.timeout * 3 / 4;
    const auto guard = LockSnmpLibrary();
    Begin();
    return true;
}

int SnmpQuery::GetSocket() const { return m_pSession ? snmp_sess_transport(m_pSession)->sock : -1; }
snmp_session* SnmpQuery::GetSession() const { return snmp_sess_session(m_pSession); }

void SnmpQuery::Open(snmp_session& settings) {
    std::string agent = m_agent;
    settings.peername = agent.data();
    m_pSession = snmp_sess_open(&settings);
    if (!m_pSession) Finish();
}

void SnmpQuery::SendQuestion(long nVersion) {
    oid id[MAX_OID_LEN];
    size_t idLength = MAX_OID_LEN;
    // Begin may get here after Open has failed; finishing a second time without an answer changes
    // nothing.
    if (!m_pSession || !snmp_parse_oid(m_objectId.c_str(), id, &idLength)) return Finish();
    snmp_pdu* const pPdu = snmp_pdu_create(SNMP_MSG_GET);
    pPdu->version = nVersion;
    snmp_add_null_var(pPdu, id, idLength);
    Send(pPdu, m_patience.resendAfter);
}

void SnmpQuery::PduFreer::operator()(snmp_pdu* pPdu) const { snmp_free_pdu(pPdu); }

void SnmpQuery::Send(snmp_pdu* pPdu, std::chrono::milliseconds resendAfter) {
    // The empty nextTime is the clock's epoch, already past, so SendDue sends the message at once.
    m_messages.push_back({std::unique_ptr<snmp_pdu, PduFreer>(pPdu), resendAfter, {}});
    SendDue();
}

void SnmpQuery::StopSending() { m_messages.clear(); }

// Each repetition is a question of its own, as a slow device may still answer the former ones. Where the library itself repeats one of
// version 3, only the answer to the last counts.
void SnmpQuery::SendDue() {
    const Clock::time_point now = Clock::now();
    for (Message& message : m_messages) {
        if (now < message.nextTime) continue;
        message.nextTime = now + message.resendAfter;
        // The library takes over and frees a message it has sent, so a copy goes out and the
        // original stays for the next repetition. If sending fails, the copy is still ours to
        // free.
        snmp_pdu* const pCopy = snmp_clone_pdu(message.pPdu.get());
        if (!pCopy) return Finish();
        pCopy->reqid = snmp_get_next_reqid();
        pCopy->msgid = snmp_get_next_msgid();
        if (snmp_sess_async_send(m_pSession, pCopy, OnMessage, this)) continue;
        snmp_free_pdu(pCopy);
        return Finish();
    }
}

int SnmpQuery::OnMessage(int nOperation, snmp_session*, int, snmp_pdu* pPdu, void* pQuery) {
    if (nOperation != NETSNMP_CALLBACK_OP_RECEIVED_MESSAGE) return 1;
    if (pPdu->command == SNMP_MSG_RESPONSE) static_cast<SnmpQuery*>(pQuery)->OnReply(*pPdu);
    if (pPdu->command == SNMP_MSG_REPORT) static_cast<SnmpQuery*>(pQuery)->OnReport(*pPdu);
    return 1;
}

void SnmpQuery::OnReply(const snmp_pdu& pdu) {
    if (IsFinished()) return;   // it was asked by both versions
    OnAnswer(pdu.version);
    const bool hasValue = pdu.errstat == SNMP_ERR_NOERROR && pdu.variables;
    // An empty text says that the device answered without a value; Finish without an argument
    // would call it silent.
    Finish(hasValue ? FormatValue(*pdu.variables) : "");
}

void SnmpQuery::Read() {
    const int nSocket = GetSocket();
    // In a program with many open files the socket's number can exceed what a plain fd_set holds,
    // and setting its bit would write past the end.
    netsnmp_large_fd_set input;
    netsnmp_large_fd_set_init(&input, nSocket + 1);
    NETSNMP_LARGE_FD_ZERO(&input);
    NETSNMP_LARGE_FD_SET(nSocket, &input);
    // Calls OnMessage before it returns, so the query may be finished afterwards.
    snmp_sess_read2(m_pSession, &input);
    netsnmp_large_fd_set_cleanup(&input);
}

void SnmpQuery::Continue(bool hasInput) {
    const auto guard = LockSnmpLibrary();
    if (hasInput) {   // first, since the caller may have been busy until now
        Read();
        if (!IsFinished()) OnInput();
        if (IsFinished()) return;
    }
    if (Clock::now() >= m_end) {
        OnSilence();
        return Finish();
    }
    SendDue();
    if (!m_lateTime || Clock::now() < *m_lateTime) return;
    // Cleared first, so that OnLate runs only once.
    m_lateTime.reset();
    OnLate();
}
