/*
 * Holds the machines that the host declares to exist and answers lookups and echoes from them.
 * AddPeer fills one locked list, which FindAddresses, ListPeers and AnswersEcho read. Addresses
 * pass between these functions as 4 or 16 bytes, and an empty one means that the text was no
 * address. Delays go through WaitForNetwork, which really sleeps and also adds them to a sum that
 * TakeWaits hands over and resets.
 */
#include "platform/network/Peers.h"
#include <arpa/inet.h>
#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <mutex>
#include <stdexcept>
#include "platform/base/HostParts.h"
#include "platform/base/SameName.h"
#include "platform/host.h"
#include "platform/kernel.h"

namespace platform {
namespace {

struct Peers {
    std::mutex lock;
    std::vector<host::Peer> list;
    // Atomic because it is changed without the lock.
    std::atomic<ULONGLONG> waits = 0;
};

Peers& AllPeers() {
    static Peers& peers = *new Peers;
    return peers;
}

void ForgetPeers() {
    const std::lock_guard guard(AllPeers().lock);
    AllPeers().list.clear();
}

// Unlike RemovePeers, this also resets the sum of the waits.
void Stop() {
    ForgetPeers();
    host::TakeWaits();
}

const RegisterPart part({"network peers", 40, nullptr, Stop, nullptr});

bool IsOnThisMachine(const std::string& agent) {
    // The last colon separates the port, so "[::1]:161" splits into "[::1]" and "161". Names
    // aren't resolved: "localhost:161" is refused, as is an address without a port.
    const size_t colon = agent.rfind(':');
    const std::string host = agent.substr(0, colon), port = colon == agent.npos ? "" : agent.substr(colon + 1);
    const Address address = ParseAddress(host, false);
    const bool isLoopback = host == "[::1]" || (!address.empty() && address[0] == 127);
    return isLoopback && !port.empty() && port.find_first_not_of("0123456789") == port.npos;
}

}   // namespace

// The number of its link behind an address of version 6 doesn't count: there is one network.
Address ParseAddress(const std::string& text, bool isV6) {
    // Sized beforehand, as inet_pton writes straight into it.
    Address address(isV6 ? 16 : 4);
    const std::string plain = isV6 ? text.substr(0, text.find('%')) : text;
    if (inet_pton(isV6 ? AF_INET6 : AF_INET, plain.c_str(), address.data()) != 1) address.clear();
    return address;
}

Address ParseAnyAddress(const std::string& text) {
    const Address address = ParseAddress(text, false);
    return address.empty() ? ParseAddress(text, true) : address;
}

std::string TextOf(const Address& address) {
    char text[INET6_ADDRSTRLEN] = {};
    inet_ntop(address.size() == 16 ? AF_INET6 : AF_INET, address.data(), text, sizeof text);
    return text;
}

std::vector<PeerAddress> FindAddresses(const std::string& host) {
    const auto parse = [](const std::string& text) {
        const size_t mark = text.find('%');
        // "fe80::1%3" yields link 3; a mark followed by no number yields 0.
        return PeerAddress{ParseAnyAddress(text), mark == text.npos ? 0 : static_cast<DWORD>(std::strtoul(&text[mark + 1], nullptr, 10))};
    };
    // An address in text form is its own answer, whether or not a peer has it.
    if (const PeerAddress found = parse(host); !found.address.empty()) return {found};
    const std::u16string name = Utf16FromUtf8(host);
    std::vector<PeerAddress> addresses;
    const std::lock_guard guard(AllPeers().lock);
    // Peers that share the name all contribute, in the order they were added.
    for (const host::Peer& peer : AllPeers().list)
        if (IsSameName(peer.name, name)) std::ranges::transform(peer.addresses, std::back_inserter(addresses), parse);
    return addresses;
}

std::vector<host::Peer> ListPeers() {
    const std::lock_guard guard(AllPeers().lock);
    return AllPeers().list;
}

bool AnswersEcho(const Address& address, DWORD timeout) {
    // Without an answer the whole timeout passes. With a timeout of 1000, a peer with a delay of
    // 20 answers after 20, while one with 2000 is passed over and the call fails after 1000.
    DWORD delay = timeout;
    bool answers = false;
    {
        const std::lock_guard guard(AllPeers().lock);
        for (const host::Peer& peer : AllPeers().list) {
            if (!peer.answersEcho || static_cast<DWORD>(peer.delayMs) > timeout) continue;
            if (std::ranges::find(peer.addresses, address, ParseAnyAddress) == peer.addresses.end()) continue;
            answers = true;
            delay = static_cast<DWORD>(peer.delayMs);
            break;
        }
    }
    // Outside the block above, so the lock is free while this thread sleeps.
    WaitForNetwork(delay);
    return answers;
}

void WaitForNetwork(DWORD milliseconds) {
    AllPeers().waits += milliseconds;
    Sleep(milliseconds);
}

}   // namespace platform

void host::AddPeer(const Peer& peer) {
    // Checked before the list is touched, so a refused peer leaves no trace.
    if (!peer.agent.empty() && !platform::IsOnThisMachine(peer.agent))
        throw std::invalid_argument("an agent outside this machine: " + peer.agent);
    const std::lock_guard guard(platform::AllPeers().lock);
    platform::AllPeers().list.push_back(peer);
}

void host::RemovePeers() { platform::ForgetPeers(); }

// Read and reset in one step, so a wait added meanwhile by another thread isn't lost.
ULONGLONG host::TakeWaits() { return platform::AllPeers().waits.exchange(0); }
