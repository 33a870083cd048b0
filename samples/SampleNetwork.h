// The devices of the samples' network. What they answer stands in samples/modules/discovery/QvDiscover.txt.
#pragma once
#include "platform/host.h"

inline constexpr char16_t SAMPLE_ADDRESS[] = u"10.0.0.11";   // to which "Sample Universal" prints

// An agent on this machine answers for the device at SAMPLE_ADDRESS in place of the table.
inline void AddSampleDevices(const std::string& agent = "") {
    host::AddPeer({.name = u"sample-colour", .addresses = {"10.0.0.11"}, .agent = agent});
    host::AddPeer({.name = u"sample-mono", .addresses = {"10.0.0.12"}});
    host::AddPeer({.name = u"switched-off", .addresses = {"10.0.0.13"}, .answersEcho = false});
    host::AddPeer({.name = u"dx-2540c", .addresses = {"10.0.0.21"}});
    host::AddPeer({.name = u"dx-4030", .addresses = {"10.0.0.22"}});
    host::AddPeer({.name = u"partner-60c", .addresses = {"10.0.0.23"}});
    host::AddPeer({.name = u"other-7", .addresses = {"10.0.0.24"}});
    host::AddPeer({.name = u"newer-4030", .addresses = {"fd00::25"}});
}
