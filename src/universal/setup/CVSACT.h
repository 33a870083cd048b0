// The automatic configuration of one printer: what its device tells about itself, by the maker's tool and over the network.
#pragma once
#include <optional>
#include <string>
#include "printerdata/CPrinterData.h"
#include "universal/setup/DeviceModel.h"

class ToolResults;
struct DeviceReport;

class CVSACT {
public:
    explicit CVSACT(CPrinterData& printer) : m_printer(printer) {}

    // FALSE: the printer can't be configured by the tool. Changes nothing: printing programs ask, too.
    BOOL Init();

    // Asks the device and changes the setup in memory by its answers; SaveData() stores it. Printers whose setup doesn't ask for
    // it, and those of servers, only by force. TRUE when all answers were there.
    BOOL SilentAutoConfig(BOOL bForce, BOOL bLocalSystem);
    BOOL SaveData(BOOL bEvenUnchanged);

    // Empty when no device of that name is known; nothing at all when the thread can't use COM.
    static std::optional<std::u16string> GetIPAddressFromWSDPort(const std::u16string& portName);

private:
    // ---- the tool: CVSACT_Tool.cpp ----
    bool IsToolPresent(const MD_BASE& model);
    bool IsNetworkPort();
    bool RunVACT(const MD_BASE& model, const std::u16string& printerKey, ToolResults& results);   // false: it failed or was called off
    bool WaitForTool(const ToolResults& results, HANDLE hTool, DWORD dwSeconds);

    // ---- what it found ----
    bool IsModelOfPrinter(std::string& name);
    bool ApplyResults(const ToolResults& results);
    void DetectInstalledOptions(const DeviceReport& report);

    // ---- universal driver: which model its device is: CVSACT_Universal.cpp ----
    bool PrepareUniversalPrinter();   // false: the device can't be configured by the tool
    bool TakeReportedModel(std::string& name);
    bool TakeDevice(const ToolResults& results, const std::string& name);
    std::string FindModelOfName();
    void TakeModelOfName();
    void UseModel(const std::string& name);
    void TakeUsualDevices();
    void InstallFirstOptionOnly();
    bool IsModelFixed();

    CPrinterData& m_printer;
    DeviceModel m_device{m_printer};
    bool m_bToolUsable = false;
    bool m_bChanged = false;   // the setup, by what the device told
};
