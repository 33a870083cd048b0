#include "common/Reachability.h"
#include <algorithm>
#include <memory>
#include <optional>
#include <vector>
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

class HostAddresses {
public:
    explicit HostAddresses(const char* szHost) {
        winsock::ADDRINFOA* pFound = nullptr;
        if (m_winsock && szHost && *szHost && winsock::getaddrinfo(szHost, nullptr, nullptr, &pFound) == 0) m_pFirst.reset(pFound);
    }

    template<class SocketAddress>
    SocketAddress* Find(int nFamily) const {
        const winsock::ADDRINFOA* pFound = m_pFirst.get();
        while (pFound && pFound->ai_family != nFamily) pFound = pFound->ai_next;
        return pFound ? static_cast<SocketAddress*>(pFound->ai_addr) : nullptr;
    }
    std::vector<std::string> List() const;
    winsock::SOCKADDR_IN* FindV4() const { return Find<winsock::SOCKADDR_IN>(winsock::FAMILY_IPV4); }
    winsock::SOCKADDR_IN6* FindV6() const { return Find<winsock::SOCKADDR_IN6>(winsock::FAMILY_IPV6); }

private:
    const Winsock m_winsock;
    std::unique_ptr<winsock::ADDRINFOA, AddressFreer> m_pFirst;
};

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

// An address of a single network link ends in "%" and the link's number.
bool IsLinkOrEnd(std::u16string_view text) {
    return text.empty() || (text.size() > 1 && text[0] == u'%' && text.find_first_not_of(u"0123456789", 1) == text.npos);
}

bool IsV6Text(const ModuleHandle& hNtDll, const WCHAR* szHost) {
    const WCHAR* szEnd = nullptr;
    BYTE abAddress[16];
    const auto pfnParse = FindExport<decltype(&RtlIpv6StringToAddressW)>(hNtDll, "RtlIpv6StringToAddressW");
    return pfnParse && pfnParse(szHost, &szEnd, abAddress) == 0 && IsLinkOrEnd(szEnd);
}

// Without some of its letters it would be another host's name.
std::optional<std::string> ToPlainName(const std::u16string& host) {
    const std::string name = NarrowByValue(host);
    return WidenByValue(name) == host ? std::optional(name) : std::nullopt;
}

bool IsNumeric(std::string_view host) { return host.find_first_not_of("0123456789.") == host.npos; }

std::string WriteV6Text(const winsock::SOCKADDR_IN6& address) {
    constexpr SIZE_T LONGEST_TEXT = 46;
    WCHAR szText[LONGEST_TEXT] = {};
    const ModuleHandle hNtDll(LoadLibraryW(u"NtDll.Dll"));
    const auto pfnWrite = FindExport<decltype(&RtlIpv6AddressToStringW)>(hNtDll, "RtlIpv6AddressToStringW");
    if (pfnWrite) pfnWrite(address.sin6_addr, szText);
    return NarrowName(szText) + (address.sin6_scope_id ? '%' + std::to_string(address.sin6_scope_id) : "");
}

std::vector<std::string> HostAddresses::List() const {
    std::vector<std::string> addresses;
    for (const winsock::ADDRINFOA* pFound = m_pFirst.get(); pFound; pFound = pFound->ai_next)
        addresses.push_back(pFound->ai_family == winsock::FAMILY_IPV4
                                ? winsock::inet_ntoa(reinterpret_cast<const winsock::SOCKADDR_IN*>(pFound->ai_addr)->sin_addr)
                                : WriteV6Text(*reinterpret_cast<const winsock::SOCKADDR_IN6*>(pFound->ai_addr)));
    return addresses;
}

}   // namespace

std::string FindHostAddress(const std::string& host) {
    if (const DWORD dwAddress = winsock::inet_addr(host.c_str()); dwAddress != winsock::INADDR_NONE) return winsock::inet_ntoa(dwAddress);
    if (IsAddressText(WidenByValue(host).c_str())) return host;
    const HostAddresses addresses(host.c_str());
    if (const auto* const pAddress = addresses.FindV4()) return winsock::inet_ntoa(pAddress->sin_addr);
    const auto* const pAddress = addresses.FindV6();
    return pAddress ? WriteV6Text(*pAddress) : host;
}

std::u16string FindHostAddress(const std::u16string& host) {
    const std::optional<std::string> plain = ToPlainName(host);
    return plain ? WidenByValue(FindHostAddress(*plain)) : host;
}

std::optional<bool> IsSameHost(const std::u16string& host, const std::u16string& other) {
    if (_wcsicmp(host.c_str(), other.c_str()) == 0) return true;
    const auto list = [](const std::u16string& name) {
        const std::optional<std::string> plain = ToPlainName(name);
        return plain ? HostAddresses(plain->c_str()).List() : std::vector<std::string>();
    };
    const std::vector<std::string> addresses = list(host), others = list(other);
    if (addresses.empty() || others.empty()) return {};
    return std::ranges::find_first_of(addresses, others) != addresses.end();
}

std::string DropLeadingZeros(const std::string& address) {
    if (!IsNumeric(address)) return address;
    std::string decimal;
    for (SIZE_T n = 0; n < address.size(); ++n) {
        const bool bPartBegins = decimal.empty() || decimal.back() == '.', bPartGoesOn = n + 1 < address.size() && address[n + 1] != '.';
        if (address[n] != '0' || !bPartBegins || !bPartGoesOn) decimal += address[n];
    }
    return decimal;
}

// The name of a computer in another domain is none by itself, but leads to an address. A number like "10.22" is one in short.
std::u16string ReadTypedHost(const std::u16string& typed) {
    const std::optional<std::string> host = ToPlainName(typed);
    if (!host) return {};
    const std::string address = FindHostAddress(DropLeadingZeros(*host));
    if (!IsAddressText(WidenByValue(address).c_str()) && !IsValidHostName(address.c_str())) return {};
    return IsNumeric(*host) ? WidenByValue(address) : typed;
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
    const HostAddresses addresses(szHost);
    if (auto* const pAddress = addresses.FindV4()) return AskV4(*pAddress, dwTimeout);
    auto* const pAddress = addresses.FindV6();
    return pAddress && AskV6(*pAddress, dwTimeout);
}

BOOL PingDevice(const std::u16string& host, DWORD dwTimeout) {
    const std::optional<std::string> plain = ToPlainName(host);
    return plain && PingDevice(plain->c_str(), dwTimeout);
}
