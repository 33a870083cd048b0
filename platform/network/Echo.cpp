// Names, address texts and echoes, as callers ask for them.
#include <algorithm>
#include <atomic>
#include <cstring>
#include <memory>
#include "platform/base/SameName.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/Handles.h"
#include "platform/network.h"
#include "platform/network/Peers.h"

using namespace platform;

namespace {

constexpr int WSANOTINITIALISED = 10093, WSAHOST_NOT_FOUND = 11001;
constexpr DWORD IP_REQ_TIMED_OUT = 11010, REPLY_HEADER = 40;

// Calls of WSAStartup less those of WSACleanup; getaddrinfo works only while it is above zero.
std::atomic<int> startCount = 0;

// Has no state: its type alone lets FindObject tell these handles from others.
class EchoSender : public KernelObject {
public:
    std::string Describe() const override { return "sender of echo requests"; }
};

// The longest start made of the characters that such addresses have.
LONG ParseText(const WCHAR* text, bool isV6, const WCHAR** end, void* result) {
    constexpr LONG INVALID = static_cast<LONG>(0xC000000D);
    const std::u16string_view all = text;
    const std::u16string_view start = all.substr(0, all.find_first_not_of(isV6 ? u"0123456789abcdefABCDEF:." : u"0123456789."));
    *end = text + start.size();
    // The characters kept are all ASCII, so narrowing them one by one loses nothing.
    const Address address = ParseAddress(std::string(start.begin(), start.end()), isV6);
    if (address.empty()) return INVALID;
    // Writes 4 or 16 bytes; after a failure the result is as it was.
    std::memcpy(result, address.data(), address.size());
    return 0;
}

WCHAR* WriteAddress(const void* address, std::size_t size, WCHAR* text) {
    const auto* const bytes = static_cast<const BYTE*>(address);
    const std::string plain = TextOf(Address(bytes, bytes + size));
    return std::copy_n(plain.c_str(), plain.size() + 1, text) - 1;
}

// Gives the number of replies, 1 or 0. The reply buffer is only measured, never filled: callers
// learn from the count and the last error.
DWORD SendEcho(HANDLE sender, const Address& address, WORD requestSize, DWORD replySize, DWORD timeout) {
    if (!FindObject<EchoSender>(sender)) return 0;
    // A request of 32 bytes needs room for 72. This is checked before the echo, so such a call
    // doesn't wait.
    if (replySize < REPLY_HEADER + requestSize) return Fail(ERROR_INSUFFICIENT_BUFFER);
    return AnswersEcho(address, timeout) ? 1 : Fail(IP_REQ_TIMED_OUT);
}

// A list node together with the socket address it points to, in one allocation. Because ai_addr
// points into the object itself, a copy would refer to the original's address.
struct FoundAddress : winsock::ADDRINFOA {
    union {
        winsock::SOCKADDR_IN v4;
        winsock::SOCKADDR_IN6 v6;
    };

    // Clearing v6, the larger member, clears the whole union, so the port is zero for both
    // families.
    explicit FoundAddress(const PeerAddress& found) : winsock::ADDRINFOA{}, v6{} {
        const Address& address = found.address;
        const bool isV6 = address.size() == sizeof v6.sin6_addr;
        // Both address types begin with the family, so setting it through v6 serves v4 as well.
        ai_family = v6.sin6_family = isV6 ? winsock::FAMILY_IPV6 : winsock::FAMILY_IPV4;
        ai_addrlen = isV6 ? sizeof v6 : sizeof v4;
        ai_addr = &v6;
        if (isV6) v6.sin6_scope_id = found.link;
        std::memcpy(isV6 ? static_cast<void*>(v6.sin6_addr) : &v4.sin_addr, address.data(), address.size());
    }
};

}   // namespace

int winsock::WSAStartup(WORD wVersion, WSADATA* pData) {
    *pData = {};
    // Whatever version is asked for is granted.
    pData->wVersion = pData->wHighVersion = wVersion;
    ++startCount;
    return 0;
}

int winsock::WSACleanup() {
    --startCount;
    return 0;
}

char* winsock::inet_ntoa(DWORD dwAddress) {
    static thread_local std::string text;
    // The address is in network byte order, so its bytes in memory are already in the order of the
    // text.
    const auto* const bytes = reinterpret_cast<const BYTE*>(&dwAddress);
    return (text = TextOf(Address(bytes, bytes + sizeof dwAddress))).data();
}

// Service and hints are ignored: ports stay zero and addresses of both families are returned. The
// result is null after any failure.
int winsock::getaddrinfo(const char* szHost, const char*, const ADDRINFOA*, ADDRINFOA** ppResult) {
    *ppResult = nullptr;
    if (startCount <= 0) return WSANOTINITIALISED;
    const std::vector<PeerAddress> addresses = FindAddresses(szHost);
    for (const PeerAddress& address : addresses) {
        *ppResult = new FoundAddress(address);
        // Moves on to the new node's own link, which keeps the list in the order of the addresses.
        // That link is null from the constructor, so the list is ended at every step.
        ppResult = &(*ppResult)->ai_next;
    }
    if (!addresses.empty()) return 0;
    // Only a failed lookup takes time; one that finds something returns at once.
    WaitForNetwork(host::Settings().failedLookupMs);
    return WSAHOST_NOT_FOUND;
}

void winsock::freeaddrinfo(ADDRINFOA* pInfo) {
    while (pInfo) {
        // The cast back to the full type is required: the base has no virtual destructor, and the
        // object was created as a FoundAddress. The node is deleted at the end of the round, after
        // its link was read. Only lists from getaddrinfo may come here.
        const std::unique_ptr<FoundAddress> found(static_cast<FoundAddress*>(pInfo));
        pInfo = found->ai_next;
    }
}

LONG RtlIpv4StringToAddressW(const WCHAR* szText, BYTE, const WCHAR** pszEnd, DWORD* pdwAddress) {
    return ParseText(szText, false, pszEnd, pdwAddress);
}
LONG RtlIpv6StringToAddressW(const WCHAR* szText, const WCHAR** pszEnd, BYTE* pabAddress) {
    return ParseText(szText, true, pszEnd, pabAddress);
}

WCHAR* RtlIpv4AddressToStringW(const DWORD* pdwAddress, WCHAR* szText) { return WriteAddress(pdwAddress, 4, szText); }
WCHAR* RtlIpv6AddressToStringW(const BYTE* pabAddress, WCHAR* szText) { return WriteAddress(pabAddress, 16, szText); }

HANDLE IcmpCreateFile() { return AddHandle(std::make_shared<EchoSender>()); }
// The same kind of handle, so either one works with both echo functions.
HANDLE Icmp6CreateFile() { return IcmpCreateFile(); }
// The type is checked first, so a handle to something else isn't closed by mistake.
BOOL IcmpCloseHandle(HANDLE hIcmp) { return FindObject<EchoSender>(hIcmp) && RemoveHandle(hIcmp); }

DWORD IcmpSendEcho(HANDLE hIcmp, DWORD dwAddress, void*, WORD cbRequest, void*, void*, DWORD cbReply, DWORD dwTimeout) {
    const BYTE* pAddress = reinterpret_cast<const BYTE*>(&dwAddress);
    return SendEcho(hIcmp, Address(pAddress, pAddress + sizeof dwAddress), cbRequest, cbReply, dwTimeout);
}

DWORD Icmp6SendEcho2(HANDLE hIcmp, HANDLE, void*, void*, winsock::SOCKADDR_IN6*, winsock::SOCKADDR_IN6* pTarget, void*, WORD cbRequest,
                     void*, void*, DWORD cbReply, DWORD dwTimeout) {
    const auto& address = pTarget->sin6_addr;
    return SendEcho(hIcmp, Address(std::begin(address), std::end(address)), cbRequest, cbReply, dwTimeout);
}

std::vector<NETWORK_DEVICE> FindNetworkDevices(const std::string& host) {
    // Empty for a name, which decides how peers are compared below. Addresses are compared as
    // bytes, so "::1" also finds "0:0:0:0:0:0:0:1".
    const Address address = ParseAnyAddress(host);
    const std::u16string name = Utf16FromUtf8(host);
    // One entry for each matching address, so a peer found by name appears once per address, with
    // the same agent.
    std::vector<NETWORK_DEVICE> devices;
    for (const host::Peer& peer : ListPeers())
        for (const std::string& text : peer.addresses)
            if (host.empty() || (address.empty() ? IsSameName(peer.name, name) : ParseAnyAddress(text) == address))
                devices.push_back({text, peer.agent});
    return devices;
}
