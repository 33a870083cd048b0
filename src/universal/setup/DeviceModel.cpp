#include "universal/setup/DeviceModel.h"
#include <future>
#include "common/DebugLog.h"
#include "common/SpoolerPorts.h"
#include "common/TextConvert.h"
#include "printerdata/PortAddress.h"
#include "universal/search/DeviceQueries.h"

std::optional<DeviceModel> AskDeviceModel(CPrinterData& printer) {
    const std::u16string host = FindDeviceHost(printer, GetPortName(printer.GetPrinterHandle()));
    const DeviceQueries device(printer);
    std::future<bool> colour = std::async([&] { return device.QueryColorCapability(host); });
    std::future<std::string> name = std::async([&] { return device.AskModelName(host); });
    if (!device.IsAnswering(host)) return {};
    const DeviceModel model{NarrowName(WidenDeviceText(name.get()).c_str()), colour.get()};
    // Every device has a description. It is asked last: without it, what seems another maker's device has only fallen silent.
    if (device.AskDeviceDescription(host).empty()) return {};
    DebugLogPrint(model.name.empty() ? "*** LOG Non-Velmora Model\n" : "*** LOG ModelName: %s\n", model.name.c_str());
    DebugLogPrint(model.bColour ? "*** LOG COLOR Model\n" : "*** LOG MONO Model\n");
    return model;
}
