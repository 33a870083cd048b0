// What the printer's setup locks stays as it was, whatever a ticket says or brings with its snapshot.
#pragma once
#include <vector>
#include "printticket/provider/Keywords.h"

class LockedSettings {
public:
    explicit LockedSettings(const Settings& settings);
    void Restore(const Settings& settings);

private:
    std::vector<BYTE> m_Former;   // the device mode; empty when nothing is locked
};
