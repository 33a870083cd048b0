// The functions that the spooler, the property-sheet host and applications find in the module by name.
#pragma once
#include "platform/base.h"

EXPORTED BOOL DllMain(HMODULE hModule, DWORD dwReason, void* pReserved);
