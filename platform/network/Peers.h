// The computers and devices that exist for callers: names, addresses, and whether they answer.
#pragma once
#include <string>
#include <vector>
#include "platform/host.h"

namespace platform {

using Address = std::vector<BYTE>;   // 4 or 16 bytes, in network byte order; empty: none

Address ParseAddress(const std::string& text, bool isV6);
Address ParseAnyAddress(const std::string& text);
std::vector<host::Peer> ListPeers();
std::string TextOf(const Address& address);
struct PeerAddress {
    Address address;
    DWORD link;   // the number behind an address that only counts on one; 0: none
};
std::vector<PeerAddress> FindAddresses(const std::string& host);   // those of an address text are itself
bool AnswersEcho(const Address& address, DWORD timeout);           // takes as long as the answer does
void WaitForNetwork(DWORD milliseconds);                           // and counts it

}   // namespace platform
