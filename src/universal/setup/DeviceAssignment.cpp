#include "universal/setup/DeviceAssignment.h"
#include "common/DebugLog.h"
#include "printerdata/SpoolerInfo.h"

bool IsAtOtherPort(CPrinterData& printer, const std::u16string& portName) {
    const auto* const pInfo = GetSpoolerInfo<PRINTER_INFO_2W>(printer);
    return !pInfo || !pInfo->pPortName || pInfo->pPortName != portName;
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

bool AssignPort(CPrinterData& printer, const std::u16string& portName, const std::u16string& host) {
    const auto isAdded = [](DWORD dwResult) { return dwResult == ERROR_SUCCESS || dwResult == ERROR_ALREADY_EXISTS; };   // in another case
    return (PortExists(printer, portName) || isAdded(AddStandardTcpIpPort(printer, portName, host))) && MoveToPort(printer, portName);
}
