#include <stdexcept>
#include "api/ModuleExports.h"

EXPORTED void* GetClass(const char*, DWORD) { throw std::runtime_error("no objects today"); }

EXPORTED DWORD RunQZModuleCmd(DWORD, CApiModuleMgr*, DWORD, void*) { throw std::runtime_error("no commands today"); }
