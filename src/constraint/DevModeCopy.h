// A copy to compare with. Those of the usual size lie within the object, on the stack: settings pass the gate several times for
// each printer that is opened, and new memory costs more there than the rules.
#pragma once
#include <cstring>
#include <memory_resource>
#include <vector>
#include "api/PrivateBlocks.h"

class DevModeCopy {
public:
    DevModeCopy() = default;
    explicit DevModeCopy(const DEVMODEW& devMode) { Take(devMode); }
    DevModeCopy(const DevModeCopy&) = delete;
    DevModeCopy& operator=(const DevModeCopy&) = delete;

    void Take(const DEVMODEW& devMode) {
        const BYTE* const pBytes = reinterpret_cast<const BYTE*>(&devMode);
        m_bytes.assign(pBytes, pBytes + GetDevModeSize(&devMode));
    }
    bool Equals(const DEVMODEW& devMode) const {
        return m_bytes.size() == GetDevModeSize(&devMode) && std::memcmp(m_bytes.data(), &devMode, m_bytes.size()) == 0;
    }
    DEVMODEW* Get() { return reinterpret_cast<DEVMODEW*>(m_bytes.data()); }

private:
    alignas(DEVMODEW) BYTE m_room[DEVMODEW_FULL_SIZE];
    std::pmr::monotonic_buffer_resource m_memory{m_room, sizeof m_room};
    std::pmr::vector<BYTE> m_bytes{&m_memory};
};
