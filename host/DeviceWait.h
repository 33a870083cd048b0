// For commands that take as long as a device of the network does: says so on a terminal. Ctrl-C ends the questions to the device.
#pragma once
#include <functional>
#include "host/Interruption.h"
#include "host/ProgressLine.h"
#include "plugin/DiscoveryDll.h"
#include "printerdata/CPrinterData.h"

class DeviceWait {
public:
    DeviceWait(CPrinterData& printer, const std::string& device)
        : m_discovery(printer.GetDriverDirectory()), m_progress("Asking " + device) {}

    void Do(const std::function<void()>& work);   // throws when it was interrupted, in place of what the work throws

private:
    const Interruption m_interruption;
    const DiscoveryDll m_discovery;
    ProgressLine m_progress;
};
