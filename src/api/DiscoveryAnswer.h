// What a discovery module's two questions return, "GetSnmpRequest" and "GetSnmpRequestV3". The answer lies in the caller's buffer; it is
// empty when the device hasn't got what it was asked for, and when it is silent.
#pragma once
#include "platform/kernel.h"

// The time for the answer has passed, or the device can't be reached. Not every module tells that: all other numbers mean nothing.
inline constexpr INT DEVICE_IS_SILENT = 0x0051D0FF;
