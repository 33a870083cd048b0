#include "UserQuery.h"
#include <cstring>
#include "SnmpLibrary.h"

UserQuery::UserQuery(const std::string& address, const std::string& agent, std::string objectId, const SnmpPatience& patience,
                     std::shared_ptr<const UserLogin> pLogin)
    : SnmpQuery(address, agent, std::move(objectId), patience), m_pLogin(std::move(pLogin)) {}

UserQuery::~UserQuery() {
    if (!m_isLoggedIn) return;
    const auto guard = LockSnmpLibrary();
    UserLogin::LogOut(*GetSession());
}

void UserQuery::Begin() {
    if (!m_pLogin->IsPossible()) return Finish();
    std::string name = m_pLogin->GetName();
    snmp_session settings;
    snmp_sess_init(&settings);
    settings.version = SNMP_VERSION_3;
    settings.securityModel = SNMP_SEC_MODEL_USM;
    settings.securityLevel = SNMP_SEC_LEVEL_NOAUTH;
    settings.securityName = name.data();
    settings.securityNameLen = name.size();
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
    m_isLoggedIn = m_pLogin->LogIn(*GetSession());
    if (!m_isLoggedIn) return Finish();
    SendQuestion(SNMP_VERSION_3);
}

void UserQuery::OnReport(snmp_pdu& pdu) {
    const int nType = snmpv3_get_report_type(&pdu);
    // A wrong time is set right by the library, which then asks again. The engine's id comes once for each time it was asked for.
    if (m_isEngineKnown && nType != SNMPERR_NOT_IN_TIME_WINDOW && nType != SNMPERR_UNKNOWN_ENG_ID) Finish();
}
