// The functions that the spooler, the property-sheet host and applications find in the module by name.
#pragma once
#include "platform/base.h"

#define EXPORTED extern "C" __attribute__((visibility("default")))

EXPORTED BOOL DllMain(HMODULE hModule, DWORD dwReason, void* pReserved);
