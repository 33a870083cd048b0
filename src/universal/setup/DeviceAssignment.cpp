#include "universal/setup/DeviceAssignment.h"
#include "common/DebugLog.h"
#include "common/PrinterLock.h"
#include "common/SpoolerPorts.h"
#include "printerdata/ServerPort.h"
#include "printerdata/SpoolerInfo.h"

namespace {

constexpr char SERVER_PORT[] = "UniversalServerPort", DEVICE_PORT[] = "UniversalServerBypass";   // without the former there is no way back

struct Ports {
    std::optional<std::u16string> server, device;   // the former is empty without a way back
    std::u16string now;

    bool AreKnown() const { return server && device && !now.empty(); }
    // The spooler has names as they were first written.
    bool IsAtDevice() const { return AreKnown() && !server->empty() && _wcsicmp(now.c_str(), device->c_str()) == 0; }
};

Ports ReadPorts(CPrinterData& printer) {
    return {printer.ReadPrinterValue(SERVER_PORT).GetText(), printer.ReadPrinterValue(DEVICE_PORT).GetText(),
            GetPortName(printer.GetPrinterHandle())};
}

}   // namespace

bool IsAtOtherPort(CPrinterData& printer, const std::u16string& portName) {
    const auto* const pInfo = GetSpoolerInfo<PRINTER_INFO_2W>(printer);
    return !pInfo || !pInfo->pPortName || _wcsicmp(pInfo->pPortName, portName.c_str()) != 0;
}

bool MoveToPort(CPrinterData& printer, const std::u16string& portName) {
    if (portName.empty()) return false;   // it isn't known, or couldn't be read
    auto* const pInfo = GetSpoolerInfo<PRINTER_INFO_2W>(printer);
    if (!pInfo) return false;
    std::u16string name = portName;
    PRINTER_INFO_2W info = *pInfo;   // the record stays the printer data's
    info.pPortName = name.data();
    info.pDevMode = nullptr;   // the default stays as it is stored
    const bool bAssigned = printer.SetPrinterInfo(2, &info, 0);
    DebugLogPrint(bAssigned ? "ADDPORT Port assign success!!\n" : "ADDPORT Port assign fail...GetLastError = %d\n", GetLastError());
    return bAssigned;
}

bool MoveToDevice(CPrinterData& printer, const std::u16string& portName) {
    const PrinterLock lock(printer.GetLockName());
    if (portName.empty() || !lock || !MoveBack(printer)) return false;
    const std::u16string ownPort = GetPortName(printer.GetPrinterHandle());
    if (ownPort.empty()) return false;
    return printer.WritePrinterText(DEVICE_PORT, portName) && printer.WritePrinterText(SERVER_PORT, ownPort) &&
           MoveToPort(printer, portName);
}

bool MoveBack(CPrinterData& printer) {
    const PrinterLock lock(printer.GetLockName());   // the way back is another program's, once that has moved the printer
    if (!lock) return false;
    const Ports ports = ReadPorts(printer);
    if (ports.server == u"") return true;
    if (!ports.AreKnown() || (ports.IsAtDevice() && !MoveToPort(printer, *ports.server))) return false;
    printer.DeletePrinterRegData(SERVER_PORT);
    printer.DeletePrinterRegData(DEVICE_PORT);
    return true;
}

std::u16string FindPortToReturnTo(CPrinterData& printer) {
    const PrinterLock lock(printer.GetLockName());
    const Ports ports = ReadPorts(printer);
    return ports.IsAtDevice() ? *ports.server : ports.now;
}

bool AssignPort(CPrinterData& printer, const std::u16string& portName, const std::u16string& host) {
    const auto isAdded = [](DWORD dwResult) { return dwResult == ERROR_SUCCESS || dwResult == ERROR_ALREADY_EXISTS; };   // in another case
    if (!PortExists(printer, portName) && !isAdded(AddStandardTcpIpPort(printer, portName, host))) return false;
    if (printer.IsDeviceVerified()) return MoveToDevice(printer, portName);
    if (!MoveToPort(printer, portName)) return false;
    NoteDevicePort(printer, true);
    return true;
}
