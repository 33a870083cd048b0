// Where a device is, and whether it answers an echo request. Every call stands for itself: threads may ask at the same time.
#pragma once
#include <optional>
#include <string>
#include "platform/base.h"

std::string FindHostAddress(const std::string& host);   // of version 4 before 6; the host itself when it has none
std::u16string FindHostAddress(const std::u16string& host);

// Whether both names or addresses lead to one computer. Nothing: one of them leads nowhere, as those of computers that are off may do.
std::optional<bool> IsSameHost(const std::u16string& host, const std::u16string& other);

// "192.168.001.023", as printers' panels show it: the system would take such parts for octal numbers. Other texts stay as they are.
std::string DropLeadingZeros(const std::string& address);

// What a person has typed, as jobs find the device. Empty: it can't be a host.
std::u16string ReadTypedHost(const std::u16string& typed);

BOOL IsAddressText(const WCHAR* szHost);    // an internet address of either kind; a name isn't one
BOOL IsValidHostName(const char* szName);   // a name as computers carry it, without a domain; empty too

BOOL CanPing();   // FALSE: this system has no echo requests, so that every host seems silent

inline constexpr DWORD SHORT_ECHO = 1000;               // milliseconds: wireless printers that save power answer late
BOOL PingDevice(const char* szHost, DWORD dwTimeout);   // a name or an address; FALSE also when the host can't be found
BOOL PingDevice(const std::u16string& host, DWORD dwTimeout);
