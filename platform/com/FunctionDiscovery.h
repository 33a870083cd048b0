// The devices that the host describes, as queries find them.
#pragma once
#include "platform/discovery.h"

HRESULT CreateFunctionDiscovery(REFIID riid, void** ppObject);

namespace platform {
void ForgetDiscoveredDevices();
}
