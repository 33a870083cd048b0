// For commands that use the driver's classes in this program itself, which then needs the printers' modules as the driver does.
#pragma once
#include "plugin/CDllLoadMgr.h"

struct DriverModules {
    DriverModules() { DLM_Init(); }
    ~DriverModules() { DLM_Dispose(); }
    DriverModules(const DriverModules&) = delete;
};
