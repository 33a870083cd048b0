// Internet addresses. Never beside the system's own socket headers.
#pragma once
#include "platform/base.h"

namespace winsock {
inline constexpr DWORD INADDR_ANY = 0, INADDR_NONE = 0xFFFFFFFF;

DWORD inet_addr(const char* szAddress);   // in network byte order; INADDR_NONE for any other text
}
#define inet_addr winsock::inet_addr
