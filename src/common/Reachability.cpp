#include "common/Reachability.h"
#include <cstring>
#include <memory>
#include "common/ModuleHandle.h"
#include "common/TextConvert.h"
#include "platform/network.h"

namespace {

class Winsock {
public:
    Winsock() : m_bStarted(winsock::WSAStartup(0x0202, &m_data) == 0) {}
    ~Winsock() {
        if (m_bStarted) winsock::WSACleanup();
    }
    Winsock(const Winsock&) = delete;
    Winsock& operator=(const Winsock&) = delete;
    explicit operator bool() const { return m_bStarted; }

private:
    winsock::WSADATA m_data;
    bool m_bStarted;
};

struct AddressFreer {
    void operator()(winsock::ADDRINFOA* pInfo) const { winsock::freeaddrinfo(pInfo); }
};

// Finds the host and has one of its addresses asked.
template<class SocketAddress>
BOOL AskHost(const char* szHost, int nFamily, BOOL (*pfnAsk)(SocketAddress&, DWORD), DWORD dwTimeout) {
    const Winsock winsock;
    winsock::ADDRINFOA* pFound = nullptr;
    if (!winsock || !szHost || winsock::getaddrinfo(szHost, nullptr, nullptr, &pFound) != 0) return FALSE;
    const std::unique_ptr<winsock::ADDRINFOA, AddressFreer> addresses(pFound);
    while (pFound && pFound->ai_family != nFamily) pFound = pFound->ai_next;
    return pFound && pfnAsk(*static_cast<SocketAddress*>(pFound->ai_addr), dwTimeout);
}

// Opens the sender that a module of the system exports, and closes it again.
template<class Send>
BOOL WithSender(const WCHAR* szModule, const char* szCreate, Send send) {
    const ModuleHandle hModule(LoadLibraryW(szModule));
    const auto pfnCreate = FindExport<decltype(&IcmpCreateFile)>(hModule, szCreate);
    const auto pfnClose = FindExport<decltype(&IcmpCloseHandle)>(hModule, "IcmpCloseHandle");
    if (!pfnCreate || !pfnClose) return FALSE;
    const HANDLE hIcmp = pfnCreate();
    if (hIcmp == INVALID_HANDLE_VALUE) return FALSE;
    const std::unique_ptr<void, decltype(pfnClose)> sender(hIcmp, pfnClose);
    return send(hModule, hIcmp) != 0;
}

BOOL AskV4(winsock::SOCKADDR_IN& address, DWORD dwTimeout) {
    return WithSender(u"ICMP.DLL", "IcmpCreateFile", [&](const ModuleHandle& hModule, HANDLE hIcmp) -> DWORD {
        char szRequest[] = "Data Buf";
        BYTE abReply[48];
        const auto pfnSend = FindExport<decltype(&IcmpSendEcho)>(hModule, "IcmpSendEcho");
        return pfnSend ? pfnSend(hIcmp, address.sin_addr, szRequest, 8, nullptr, abReply, sizeof abReply, dwTimeout) : 0;
    });
}

BOOL AskV6(winsock::SOCKADDR_IN6& address, DWORD dwTimeout) {
    return WithSender(u"IPHLPAPI.DLL", "Icmp6CreateFile", [&](const ModuleHandle& hModule, HANDLE hIcmp) -> DWORD {
        winsock::SOCKADDR_IN6 source{};
        source.sin6_family = winsock::FAMILY_IPV6;
        BYTE abReply[1072];
        const auto pfnSend = FindExport<decltype(&Icmp6SendEcho2)>(hModule, "Icmp6SendEcho2");
        return pfnSend
                   ? pfnSend(hIcmp, nullptr, nullptr, nullptr, &source, &address, nullptr, 0, nullptr, abReply, sizeof abReply, dwTimeout)
                   : 0;
    });
}

bool IsV4Text(const ModuleHandle& hNtDll, const WCHAR* szHost) {
    const WCHAR* szEnd = nullptr;
    DWORD dwAddress;
    const auto pfnParse = FindExport<decltype(&RtlIpv4StringToAddressW)>(hNtDll, "RtlIpv4StringToAddressW");
    return pfnParse && pfnParse(szHost, TRUE, &szEnd, &dwAddress) == 0 && !*szEnd;
}

bool IsV6Text(const ModuleHandle& hNtDll, const WCHAR* szHost) {
    const WCHAR* szEnd = nullptr;
    BYTE abAddress[16];
    const auto pfnParse = FindExport<decltype(&RtlIpv6StringToAddressW)>(hNtDll, "RtlIpv6StringToAddressW");
    return pfnParse && pfnParse(szHost, &szEnd, abAddress) == 0 && !*szEnd;
}

}   // namespace

std::string FindHostAddress(const std::string& host) {
    const Winsock winsock;
    const winsock::HOSTENT* const pHost = winsock ? winsock::gethostbyname(host.c_str()) : nullptr;
    DWORD dwAddress = winsock::inet_addr(host.c_str());
    if (pHost && *pHost->h_addr_list) std::memcpy(&dwAddress, *pHost->h_addr_list, sizeof dwAddress);
    return dwAddress == winsock::INADDR_NONE ? host : winsock::inet_ntoa(dwAddress);
}

BOOL IsAddressText(const WCHAR* szHost) {
    const ModuleHandle hNtDll(LoadLibraryW(u"NtDll.Dll"));
    return szHost && (IsV4Text(hNtDll, szHost) || IsV6Text(hNtDll, szHost));
}

BOOL IsValidHostName(const char* szName) {
    constexpr SIZE_T LONGEST_NAME = 15;
    constexpr std::string_view ALLOWED = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_-";
    if (!szName) return FALSE;
    const std::string_view name = szName;
    return name.size() <= LONGEST_NAME && name.find_first_not_of(ALLOWED) == name.npos;
}

BOOL CanPing() { return ModuleHandle(LoadLibraryW(u"ICMP.DLL")) != nullptr; }

BOOL PingDevice(const char* szHost, DWORD dwTimeout) {
    const ModuleHandle hNtDll(LoadLibraryW(u"NtDll.Dll"));
    if (IsV6Text(hNtDll, WidenName(szHost).c_str())) return Ping6Device(szHost, dwTimeout);
    return AskHost(szHost, winsock::FAMILY_IPV4, AskV4, dwTimeout);
}

BOOL Ping6Device(const char* szHost, DWORD dwTimeout) { return AskHost(szHost, winsock::FAMILY_IPV6, AskV6, dwTimeout); }
