// Internet addresses and requests to web servers. None leaves the machine: the host names the servers that exist.
#pragma once
#include "platform/base.h"

using HINTERNET = void*;

inline constexpr WORD INTERNET_DEFAULT_HTTPS_PORT = 443;
inline constexpr DWORD WINHTTP_ACCESS_TYPE_AUTOMATIC_PROXY = 4;
inline constexpr DWORD WINHTTP_FLAG_SECURE = 0x800000;   // certificates are always checked
inline constexpr DWORD WINHTTP_QUERY_STATUS_CODE = 19;
inline constexpr DWORD WINHTTP_QUERY_FLAG_NUMBER = 0x20000000;

inline constexpr DWORD ERROR_WINHTTP_TIMEOUT = 12002;
inline constexpr DWORD ERROR_WINHTTP_CANNOT_CONNECT = 12029;
inline constexpr DWORD ERROR_WINHTTP_HEADER_NOT_FOUND = 12150;
inline constexpr DWORD ERROR_WINHTTP_SECURE_FAILURE = 12175;

HINTERNET WinHttpOpen(const WCHAR* szAgent, DWORD dwAccessType, const WCHAR* szProxy, const WCHAR* szProxyBypass,
                      DWORD dwFlags);   // no flags: each call waits for its part
HINTERNET WinHttpConnect(HINTERNET hSession, const WCHAR* szServer, WORD wPort, DWORD dwReserved);
HINTERNET WinHttpOpenRequest(HINTERNET hConnection, const WCHAR* szVerb, const WCHAR* szPath, const WCHAR* szVersion,
                             const WCHAR* szReferrer, const WCHAR** pszAcceptTypes, DWORD dwFlags);
BOOL WinHttpSetTimeouts(HINTERNET hSession, int nResolve, int nConnect, int nSend, int nReceive);   // for requests opened afterwards
BOOL WinHttpSendRequest(HINTERNET hRequest, const WCHAR* szHeaders, DWORD cchHeaders, void* pBody, DWORD cbBody, DWORD cbTotal,
                        ULONG_PTR uContext);   // without headers and body
BOOL WinHttpReceiveResponse(HINTERNET hRequest, void* pReserved);
BOOL WinHttpQueryHeaders(HINTERNET hRequest, DWORD dwHeader, const WCHAR* szName, void* pValue, DWORD* pcbValue,
                         DWORD* pdwIndex);   // only the status code as a number
BOOL WinHttpCloseHandle(HINTERNET hInternet);

namespace winsock {
inline constexpr DWORD INADDR_ANY = 0, INADDR_NONE = 0xFFFFFFFF;

DWORD inet_addr(const char* szAddress);   // in network byte order; INADDR_NONE for any other text
}
