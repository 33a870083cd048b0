// What the exported functions share for as long as the module is in the process.
#pragma once
#include <mutex>
#include "platform/kernel.h"

extern HMODULE g_hModule;   // this module

extern std::recursive_mutex g_csUpgrade;           // upgrading a printer
extern std::recursive_mutex g_csRegistryCleanup;   // installing the driver, removing a printer's stored values
extern std::recursive_mutex g_csShowUI;            // loading the print-management client for a property sheet
extern std::recursive_mutex g_csStartDoc;          // prompts and private escapes at the start of a document
