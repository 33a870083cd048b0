#include "UserQuery.h"
#include <cstdlib>
#include <cstring>
#include "SnmpLibrary.h"

namespace {

// The library keeps the users of each engine with their keys; this one may have another password by now.
void ForgetUser(const snmp_session& session) {
    usmUser* const pUser = usm_get_user(session.securityEngineID, session.securityEngineIDLen, session.securityName);
    if (!pUser || std::string_view(pUser->name) != session.securityName) return;
    usm_remove_user(pUser);
    pUser->next = pUser->prev = nullptr;
    usm_free_user(pUser);
}

bool MakeKey(const snmp_session& session, const std::string& password, u_char* pKey, size_t& keyLength) {
    if (password.size() < USM_LENGTH_P_MIN) return false;   // the library would print that
    return generate_Ku(session.securityAuthProto, static_cast<u_int>(session.securityAuthProtoLen),
                       reinterpret_cast<const u_char*>(password.data()), password.size(), pKey, &keyLength) == SNMPERR_SUCCESS;
}

// In place of the library's usual one.
void SetProtocol(oid*& pOwnedId, size_t& ownedLength, const oid* pId, size_t length) {
    std::free(pOwnedId);
    pOwnedId = snmp_duplicate_objid(pId, length);
    ownedLength = length;
}

// Callers say "SHA1" and "SHA-2(256)", the library "SHA" and "SHA-256".
std::string GetLibraryName(const std::string& protocol) {
    const std::string sha2 = "SHA-2(";
    if (protocol == "SHA1") return "SHA";
    return protocol.starts_with(sha2) ? "SHA-" + protocol.substr(sha2.size(), protocol.find(')') - sha2.size()) : protocol;
}

bool SetAuthentication(snmp_session& session, const SnmpUser& user) {
    size_t length = 0;
    const oid* const pProtocol = sc_get_auth_oid(usm_lookup_auth_type(GetLibraryName(user.authProtocol).c_str()), &length);
    if (!pProtocol) return false;
    SetProtocol(session.securityAuthProto, session.securityAuthProtoLen, pProtocol, length);
    session.securityAuthKeyLen = sizeof session.securityAuthKey;
    session.securityLevel = SNMP_SEC_LEVEL_AUTHNOPRIV;
    return MakeKey(session, user.authPassword, session.securityAuthKey, session.securityAuthKeyLen);
}

bool SetEncryption(snmp_session& session, const SnmpUser& user) {
    size_t length = 0;
    const oid* const pProtocol = sc_get_priv_oid(usm_lookup_priv_type(user.privacyProtocol.c_str()), &length);
    if (!pProtocol) return false;
    SetProtocol(session.securityPrivProto, session.securityPrivProtoLen, pProtocol, length);
    session.securityPrivKeyLen = sizeof session.securityPrivKey;
    session.securityLevel = SNMP_SEC_LEVEL_AUTHPRIV;
    return MakeKey(session, user.privacyPassword, session.securityPrivKey, session.securityPrivKeyLen);
}

}   // namespace

UserQuery::UserQuery(const std::string& address, const std::string& agent, std::string objectId, const SnmpPatience& patience,
                     SnmpUser user)
    : SnmpQuery(address, agent, std::move(objectId), patience), m_user(std::move(user)) {}

void UserQuery::Begin() {
    if (m_user.name.empty()) return Finish();
    snmp_session settings;
    snmp_sess_init(&settings);
    settings.version = SNMP_VERSION_3;
    settings.securityModel = SNMP_SEC_MODEL_USM;
    settings.securityLevel = SNMP_SEC_LEVEL_NOAUTH;
    settings.securityName = m_user.name.data();
    settings.securityNameLen = m_user.name.size();
    settings.flags |= SNMP_FLAGS_DONT_PROBE;   // the library would wait for the engine's id
    Open(settings);
    if (!IsFinished()) AskForEngine();
}

void UserQuery::AskForEngine() {
    constexpr std::chrono::milliseconds RESEND_AFTER(400);   // an answer costs a device nothing
    GetSession()->flags |= SNMP_FLAGS_DONT_PROBE;
    snmp_pdu* const pPdu = snmp_pdu_create(SNMP_MSG_GET);
    pPdu->version = SNMP_VERSION_3;
    pPdu->securityName = strdup("");
    pPdu->securityLevel = SNMP_SEC_LEVEL_NOAUTH;
    pPdu->securityModel = SNMP_SEC_MODEL_USM;
    Send(pPdu, RESEND_AFTER);
}

void UserQuery::OnInput() {
    if (m_isEngineKnown || !GetSession()->securityEngineIDLen) return;
    m_isEngineKnown = true;
    StopSending();
    if (!LogIn()) return Finish();
    SendQuestion(SNMP_VERSION_3);
}

void UserQuery::OnReport(snmp_pdu& pdu) {
    const int nType = snmpv3_get_report_type(&pdu);
    // A wrong time is set right by the library, which then asks again. The engine's id comes once for each time it was asked for.
    if (m_isEngineKnown && nType != SNMPERR_NOT_IN_TIME_WINDOW && nType != SNMPERR_UNKNOWN_ENG_ID) Finish();
}

bool UserQuery::LogIn() {
    snmp_session& session = *GetSession();
    ForgetUser(session);
    if (m_user.isAuthenticated && !SetAuthentication(session, m_user)) return false;
    if (m_user.isAuthenticated && m_user.isEncrypted && !SetEncryption(session, m_user)) return false;
    return usm_create_user_from_session(&session) == SNMPERR_SUCCESS;
}
