// A question by versions 2c and 1: a device that doesn't know the newer one is silent, and is soon asked by the older one, too. Once it has
// answered, it is asked by that version alone.
#pragma once
#include "SnmpQuery.h"

class CommunityQuery : public SnmpQuery {
public:
    CommunityQuery(const std::string& address, const std::string& agent, std::string objectId, const SnmpPatience& patience,
                   std::string community);

private:
    void Begin() override;
    void OnLate() override;
    void OnAnswer(long nVersion) override;
    void OnSilence() override;

    std::string m_community;
    bool m_isVersionKnown = false;
};
