// What the control sets of Scripted.dll do when the driver calls them: each test sets it through the module's export GetScript.
#pragma once
#include <functional>
#include "api/ApiForward.h"
#include "platform/base.h"

struct Script {
    using Hook = std::function<void(CApiPrinterData*)>;
    Hook SetPrinterData, SetIndex, VerifyPrivateData, VerifyPrinterSetup, DevModeChanged, Destroyed;
    std::function<void(CApiPrinterData*, DEVMODEW* pSource, DEVMODEW* pTarget)> CopyPrivateData;
};
