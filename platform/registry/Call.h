// What every exported call of registry and spooler does around its own work.
#pragma once
#include <new>
#include "platform/base/HostParts.h"
#include "platform/registry/Database.h"

namespace platform {

// The code of the body, of a fault planned for the function, or of a store that fails.
template<class Body>
DWORD Answer(const char* function, Body&& body) {
    DWORD fault = ERROR_SUCCESS;
    if (TakeFault(function, &fault)) return fault;
    try {
        return body();
    } catch (const std::bad_alloc&) { return ERROR_NOT_ENOUGH_MEMORY; } catch (const StoreError& error) {
        return error.Code();
    }
}

}   // namespace platform
