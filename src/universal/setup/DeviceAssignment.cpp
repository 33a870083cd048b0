#include "universal/setup/DeviceAssignment.h"
#include "common/DebugLog.h"
#include "common/PrinterLock.h"
#include "common/SpoolerPorts.h"
#include "printerdata/PortAddress.h"
#include "printerdata/ServerPort.h"
#include "printerdata/SpoolerInfo.h"

namespace {

constexpr char SERVER_PORT[] = "UniversalServerPort", DEVICE_PORT[] = "UniversalServerBypass";   // without the former there is no way back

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
    const std::optional<std::u16string> serverPort = printer.ReadPrinterValue(SERVER_PORT).GetText(),
                                        devicePort = printer.ReadPrinterValue(DEVICE_PORT).GetText();
    if (serverPort == u"") return true;
    const std::u16string port = GetPortName(printer.GetPrinterHandle());
    if (!serverPort || !devicePort || port.empty()) return false;
    const bool bLeftThere = _wcsicmp(port.c_str(), devicePort->c_str()) == 0;   // the spooler has names as they were first written
    if (bLeftThere && !MoveToPort(printer, *serverPort)) return false;
    printer.DeletePrinterRegData(SERVER_PORT);
    printer.DeletePrinterRegData(DEVICE_PORT);
    return true;
}

bool AssignPort(CPrinterData& printer, const std::u16string& portName, const std::u16string& host) {
    const auto isAdded = [](DWORD dwResult) { return dwResult == ERROR_SUCCESS || dwResult == ERROR_ALREADY_EXISTS; };   // in another case
    if (!PortExists(printer, portName) && !isAdded(AddStandardTcpIpPort(printer, portName, host))) return false;
    if (printer.IsDeviceVerified()) return MoveToDevice(printer, portName);
    if (!MoveToPort(printer, portName)) return false;
    printer.WritePrinterText(CHOSEN_HOST, FindDeviceHost(printer, portName));
    return true;
}
