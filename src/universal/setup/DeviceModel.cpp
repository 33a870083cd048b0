#include "universal/setup/DeviceModel.h"
#include "common/DebugLog.h"
#include "common/SpoolerPorts.h"
#include "common/TextConvert.h"
#include "printerdata/PortAddress.h"
#include "universal/search/AskedDevice.h"

std::optional<DeviceModel> AskDeviceModel(CPrinterData& printer, DeviceContact* pContact) {
    if (pContact && !pContact->IsAnswering()) return {};
    const std::u16string host = pContact ? pContact->GetAddress() : FindDeviceHost(printer, GetPortName(printer.GetPrinterHandle()));
    const DeviceQueries queries(printer);
    AskedDevice device(queries, host);
    enum { STATUS, NAME, SUPPLY3 };
    const std::vector<std::string> answers = device.AskTogether({ASK_STATUS, ASK_MODEL, ASK_SUPPLY3});
    // Every device has a description. It is asked last: one that has fallen silent before doesn't tell it, whatever the module knows of
    // that.
    if (answers[STATUS].empty() || device.AskDescription().empty()) return {};
    const DeviceModel model{NarrowName(WidenDeviceText(answers[NAME]).c_str()), TellsColour(answers[SUPPLY3])};
    DebugLogPrint(model.name.empty() ? "*** LOG Non-Velmora Model\n" : "*** LOG ModelName: %s\n", model.name.c_str());
    DebugLogPrint(model.bColour ? "*** LOG COLOR Model\n" : "*** LOG MONO Model\n");
    return model;
}
