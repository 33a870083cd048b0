/*
 * Keeps the version each address last answered by in a table that outlives the single query: Begin
 * picks the version from it, OnAnswer writes it, and OnSilence drops it so that the next query
 * tries both again.
 */
#include "CommunityQuery.h"
#include <map>
#include "SnmpLibrary.h"

static std::map<std::string, long> g_versions;   // by address; used under the library's lock

CommunityQuery::CommunityQuery(const std::string& address, const std::string& agent, std::string objectId, const SnmpPatience& patience,
                               std::string community)
    : SnmpQuery(address, agent, std::move(objectId), patience), m_community(std::move(community)) {}

void CommunityQuery::Begin() {
    snmp_session settings;
    snmp_sess_init(&settings);   // for all versions
    settings.community = reinterpret_cast<u_char*>(m_community.data());
    settings.community_len = m_community.size();
    Open(settings);
    const auto known = g_versions.find(GetAddress());
    m_isVersionKnown = known != g_versions.end();
    SendQuestion(m_isVersionKnown ? known->second : SNMP_VERSION_2c);
}

void CommunityQuery::OnLate() {
    // The first question isn't withdrawn and goes on being repeated, so a reply to either finishes
    // the query.
    if (!m_isVersionKnown) SendQuestion(SNMP_VERSION_1);
}

void CommunityQuery::OnAnswer(long nVersion) { g_versions[GetAddress()] = nVersion; }
void CommunityQuery::OnSilence() { g_versions.erase(GetAddress()); }   // it may be another device by now
