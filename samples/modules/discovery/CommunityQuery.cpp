#include "CommunityQuery.h"
#include "SnmpLibrary.h"

CommunityQuery::CommunityQuery(const std::string& address, const std::string& agent, std::string objectId,
                               std::chrono::milliseconds timeout, std::string community)
    : SnmpQuery(address, agent, std::move(objectId), timeout), m_community(std::move(community)) {}

void CommunityQuery::Begin() {
    snmp_session settings;
    snmp_sess_init(&settings);   // for all versions
    settings.community = reinterpret_cast<u_char*>(m_community.data());
    settings.community_len = m_community.size();
    Open(settings);
    SendQuestion(SNMP_VERSION_2c);
}

void CommunityQuery::OnLate() { SendQuestion(SNMP_VERSION_1); }
