/*
 * Forwards address parsing to the C library's function of the same name.
 */
#include <arpa/inet.h>
#include "platform/types.h"

namespace winsock {
DWORD inet_addr(const char* szAddress) { return ::inet_addr(szAddress); }
}
