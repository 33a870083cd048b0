// Internet addresses and requests to web servers. None leaves the machine: the host names the servers that exist.
#pragma once
#include <string>
#include <vector>
#include "platform/base.h"

using HINTERNET = void*;

inline constexpr WORD INTERNET_DEFAULT_HTTPS_PORT = 443;
inline constexpr DWORD WINHTTP_ACCESS_TYPE_DEFAULT_PROXY = 0;
inline constexpr DWORD WINHTTP_ACCESS_TYPE_AUTOMATIC_PROXY = 4;
inline constexpr DWORD WINHTTP_FLAG_ASYNC = 0x10000000;
inline constexpr DWORD WINHTTP_FLAG_REFRESH = 0x100;     // past all caches, of which there are none
inline constexpr DWORD WINHTTP_FLAG_SECURE = 0x800000;   // certificates are always checked
inline constexpr DWORD WINHTTP_QUERY_STATUS_CODE = 19;
inline constexpr DWORD WINHTTP_QUERY_FLAG_NUMBER = 0x20000000;

inline constexpr DWORD ERROR_WINHTTP_TIMEOUT = 12002;
inline constexpr DWORD ERROR_WINHTTP_CANNOT_CONNECT = 12029;
inline constexpr DWORD ERROR_WINHTTP_HEADER_NOT_FOUND = 12150;
inline constexpr DWORD ERROR_WINHTTP_SECURE_FAILURE = 12175;

// What an asynchronous session tells about its handles, on a thread of its own. A request that was sent is either complete or in
// error; after WinHttpReceiveResponse its headers are available. The closing of a handle is the last that is heard of it.
using WINHTTP_STATUS_CALLBACK = void (*)(HINTERNET hInternet, ULONG_PTR uContext, DWORD dwStatus, void* pInfo, DWORD cbInfo);
inline const WINHTTP_STATUS_CALLBACK WINHTTP_INVALID_STATUS_CALLBACK = reinterpret_cast<WINHTTP_STATUS_CALLBACK>(~ULONG_PTR{0});
inline constexpr DWORD WINHTTP_CALLBACK_FLAG_ALL_NOTIFICATIONS = 0xFFFFFFFF;
inline constexpr DWORD WINHTTP_CALLBACK_STATUS_HANDLE_CLOSING = 0x800;
inline constexpr DWORD WINHTTP_CALLBACK_STATUS_SECURE_FAILURE = 0x10000;   // a request error follows
inline constexpr DWORD WINHTTP_CALLBACK_STATUS_HEADERS_AVAILABLE = 0x20000;
inline constexpr DWORD WINHTTP_CALLBACK_STATUS_REQUEST_ERROR = 0x200000;
inline constexpr DWORD WINHTTP_CALLBACK_STATUS_SENDREQUEST_COMPLETE = 0x400000;
inline constexpr DWORD WINHTTP_OPTION_CONTEXT_VALUE = 45;
inline constexpr DWORD WINHTTP_ADDREQ_FLAG_ADD = 0x20000000;

// Without a flag each call waits for its part; with WINHTTP_FLAG_ASYNC sending and receiving return at once.
HINTERNET WinHttpOpen(const WCHAR* szAgent, DWORD dwAccessType, const WCHAR* szProxy, const WCHAR* szProxyBypass, DWORD dwFlags);
HINTERNET WinHttpConnect(HINTERNET hSession, const WCHAR* szServer, WORD wPort, DWORD dwReserved);
HINTERNET WinHttpOpenRequest(HINTERNET hConnection, const WCHAR* szVerb, const WCHAR* szPath, const WCHAR* szVersion,
                             const WCHAR* szReferrer, const WCHAR** pszAcceptTypes, DWORD dwFlags);
BOOL WinHttpSetTimeouts(HINTERNET hSession, int nResolve, int nConnect, int nSend, int nReceive);   // for requests opened afterwards
// For this handle and those opened from it afterwards; always for all notices. The callback that it had.
WINHTTP_STATUS_CALLBACK WinHttpSetStatusCallback(HINTERNET hInternet, WINHTTP_STATUS_CALLBACK pfnCallback, DWORD dwNotices,
                                                 ULONG_PTR uReserved);
BOOL WinHttpSetOption(HINTERNET hInternet, DWORD dwOption, void* pValue, DWORD cbValue);   // only what its callback gets as the context
BOOL WinHttpAddRequestHeaders(HINTERNET hRequest, const WCHAR* szHeader, DWORD cchHeader, DWORD dwFlags);   // one; length -1: to its end
BOOL WinHttpSendRequest(HINTERNET hRequest, const WCHAR* szHeaders, DWORD cchHeaders, void* pBody, DWORD cbBody, DWORD cbTotal,
                        ULONG_PTR uContext);   // the whole body, no headers; a context of 0 leaves the handle's own
BOOL WinHttpReceiveResponse(HINTERNET hRequest, void* pReserved);
BOOL WinHttpQueryHeaders(HINTERNET hRequest, DWORD dwHeader, const WCHAR* szName, void* pValue, DWORD* pcbValue,
                         DWORD* pdwIndex);   // only the status code as a number
BOOL WinHttpCloseHandle(HINTERNET hInternet);

namespace winsock {
inline constexpr DWORD INADDR_ANY = 0, INADDR_NONE = 0xFFFFFFFF;
inline constexpr int FAMILY_IPV4 = 2, FAMILY_IPV6 = 23;

struct SOCKADDR_IN {
    WORD sin_family, sin_port;
    DWORD sin_addr;   // in network byte order
    BYTE sin_zero[8];
};
struct SOCKADDR_IN6 {
    WORD sin6_family, sin6_port;
    DWORD sin6_flowinfo;
    BYTE sin6_addr[16];
    DWORD sin6_scope_id;
};
struct ADDRINFOA {
    int ai_flags, ai_family, ai_socktype, ai_protocol;
    SIZE_T ai_addrlen;
    char* ai_canonname;
    void* ai_addr;
    ADDRINFOA* ai_next;
};
struct WSADATA {
    WORD wVersion, wHighVersion;
    BYTE abDescription[404];
};
static_assert(sizeof(SOCKADDR_IN) == 16 && sizeof(SOCKADDR_IN6) == 28 && sizeof(ADDRINFOA) == 48 && sizeof(WSADATA) == 408);

DWORD inet_addr(const char* szAddress);   // in network byte order; INADDR_NONE for any other text
char* inet_ntoa(DWORD dwAddress);         // valid until the thread's next call
int WSAStartup(WORD wVersion, WSADATA* pData);
int WSACleanup();
int getaddrinfo(const char* szHost, const char* szService, const ADDRINFOA* pHints, ADDRINFOA** ppResult);   // of the host's peers
void freeaddrinfo(ADDRINFOA* pInfo);
}

// ---- the devices of the network, for modules that speak SNMP themselves ---------------------------------------------------------
struct NETWORK_DEVICE {
    std::string address;
    std::string agent;   // where on this machine its SNMP agent listens; empty: nowhere
};
std::vector<NETWORK_DEVICE> FindNetworkDevices(const std::string& host = {});   // those of that name or address; all without one

// ---- this computer's network adapters ------------------------------------------------------------------------------------------
inline constexpr DWORD IF_TYPE_ETHERNET_CSMACD = 6;

struct MIB_IFROW {
    WCHAR wszName[256];
    DWORD dwIndex, dwType, dwMtu, dwSpeed, dwPhysAddrLen;
    BYTE bPhysAddr[8];
    DWORD adwState[15];
    DWORD dwDescrLen;
    BYTE bDescr[256];
};
struct MIB_IFTABLE {
    DWORD dwNumEntries;
    MIB_IFROW table[1];
};
struct MIB_IPADDRROW {
    DWORD dwAddr, dwIndex, dwMask, dwBCastAddr, dwReasmSize;   // addresses in network byte order
    WORD wUnused, wType;
};
struct MIB_IPADDRTABLE {
    DWORD dwNumEntries;
    MIB_IPADDRROW table[1];
};
struct IP_ADDR_STRING {
    IP_ADDR_STRING* Next;
    char IpAddress[16], IpMask[16];
    DWORD Context;
};
struct IP_ADAPTER_INFO {
    IP_ADAPTER_INFO* Next;
    DWORD ComboIndex;
    char AdapterName[260], Description[132];
    UINT AddressLength;
    BYTE Address[8];
    DWORD Index;
    UINT Type, DhcpEnabled;
    IP_ADDR_STRING* CurrentIpAddress;
    IP_ADDR_STRING IpAddressList, GatewayList, DhcpServer;
    BOOL HaveWins;
    IP_ADDR_STRING PrimaryWinsServer, SecondaryWinsServer;
    LONGLONG LeaseObtained, LeaseExpires;
};
static_assert(sizeof(MIB_IFROW) == 860 && sizeof(MIB_IPADDRROW) == 24 && sizeof(IP_ADAPTER_INFO) == 704);

// Each answers its code, and in the size what it needs: ERROR_INSUFFICIENT_BUFFER, for adapters ERROR_BUFFER_OVERFLOW.
DWORD GetIfTable(MIB_IFTABLE* pTable, DWORD* pcbTable, BOOL bOrder);
DWORD GetIpAddrTable(MIB_IPADDRTABLE* pTable, DWORD* pcbTable, BOOL bOrder);
DWORD GetAdaptersInfo(IP_ADAPTER_INFO* pInfo, DWORD* pcbInfo);

// ---- found by name only, in "NtDll.Dll", "ICMP.DLL" and "IPHLPAPI.DLL" ---------------------------------------------------------
LONG RtlIpv4StringToAddressW(const WCHAR* szText, BYTE bStrict, const WCHAR** pszEnd, DWORD* pdwAddress);   // always strict
LONG RtlIpv6StringToAddressW(const WCHAR* szText, const WCHAR** pszEnd, BYTE* pabAddress);
WCHAR* RtlIpv4AddressToStringW(const DWORD* pdwAddress, WCHAR* szText);   // 16 characters; its end
WCHAR* RtlIpv6AddressToStringW(const BYTE* pabAddress, WCHAR* szText);    // 46 characters
HANDLE IcmpCreateFile();
HANDLE Icmp6CreateFile();
BOOL IcmpCloseHandle(HANDLE hIcmp);
DWORD IcmpSendEcho(HANDLE hIcmp, DWORD dwAddress, void* pRequest, WORD cbRequest, void* pOptions, void* pReply, DWORD cbReply,
                   DWORD dwTimeout);
DWORD Icmp6SendEcho2(HANDLE hIcmp, HANDLE hEvent, void* pfnApc, void* pApcContext, winsock::SOCKADDR_IN6* pSource,
                     winsock::SOCKADDR_IN6* pTarget, void* pRequest, WORD cbRequest, void* pOptions, void* pReply, DWORD cbReply,
                     DWORD dwTimeout);
