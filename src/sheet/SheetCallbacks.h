// What the common user interface calls when a user applies the settings of a sheet.
#pragma once
#include "platform/driver.h"

LONG DocumentPropertyCallback(CPSUICBPARAM* pParam);
LONG DevicePropertyCallback(CPSUICBPARAM* pParam);   // stores the printer's setup
