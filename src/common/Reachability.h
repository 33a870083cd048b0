// Whether a device answers an echo request. Every call stands for itself: threads may ask at the same time.
#pragma once
#include "platform/base.h"

BOOL IsAddressText(const WCHAR* szHost);    // an internet address of either kind; a name isn't one
BOOL IsValidHostName(const char* szName);   // a name as computers carry it, without a domain; empty too

// The host is a name or an address. Names are asked over IPv4. FALSE also when the host can't be found.
BOOL PingDevice(const char* szHost, DWORD dwTimeout);
BOOL Ping6Device(const char* szHost, DWORD dwTimeout);
