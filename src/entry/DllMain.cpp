#include "entry/Exports.h"

BOOL DllMain(HMODULE, DWORD, void*) { return TRUE; }
