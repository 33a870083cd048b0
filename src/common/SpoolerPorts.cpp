#include "common/SpoolerPorts.h"
#include <vector>
#include "common/Handles.h"

std::optional<SpoolerPort> FindPort(const std::u16string& portName, bool* pbListed, std::u16string server) {
    WCHAR* const szServer = server.empty() ? nullptr : server.data();
    DWORD cbPorts = 0, cPorts = 0;
    EnumPortsW(szServer, 2, nullptr, 0, &cbPorts, &cPorts);
    std::vector<BYTE> ports(cbPorts);
    const bool bListed = cbPorts && EnumPortsW(szServer, 2, ports.data(), cbPorts, &cbPorts, &cPorts);
    if (pbListed) *pbListed = bListed;
    if (!bListed) return {};
    const auto* pPort = reinterpret_cast<const PORT_INFO_2W*>(ports.data());
    const auto textOf = [](const WCHAR* szText) { return szText ? szText : u""; };
    for (const auto* pEnd = pPort + cPorts; pPort != pEnd; ++pPort)
        if (pPort->pPortName && portName == pPort->pPortName)
            return SpoolerPort{textOf(pPort->pMonitorName), textOf(pPort->pDescription), pPort->pDescription != nullptr};
    return {};
}

std::u16string GetPortName(HANDLE hPrinter) {
    const std::vector<BYTE> info = ReadPrinterInfo(hPrinter, 5);
    if (info.empty()) return {};
    const WCHAR* szPort = reinterpret_cast<const PRINTER_INFO_5W*>(info.data())->pPortName;
    return szPort ? szPort : u"";
}
