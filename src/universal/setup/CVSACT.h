// The automatic configuration of one printer: what its device tells about itself, by the maker's tool and over the network.
#pragma once
#include <optional>
#include <string>
#include "printerdata/CPrinterData.h"
#include "universal/setup/ToolResults.h"

struct DeviceReport;
class DeviceContact;
class UniversalModel;

class CVSACT {
public:
    explicit CVSACT(CPrinterData& printer, DeviceContact* pContact = nullptr) : m_printer(printer), m_pContact(pContact) {}

    // FALSE: the printer can't be configured by the tool. Changes nothing: printing programs ask, too.
    BOOL Init();

    // Asks the device and changes the setup in memory by its answers; SaveData() stores it. Printers whose setup doesn't ask for
    // it, and those of servers, only by force. TRUE when all answers were there; otherwise the printer is as it was, but for a
    // universal one whose device has told a new model.
    BOOL SilentAutoConfig(BOOL bForce, BOOL bLocalSystem);
    BOOL SaveData(BOOL bEvenUnchanged);

    enum class Outcome {
        Silent,       // the device didn't tell its options this time
        NewModel,     // nor did it now, but the printer has become another model, which the device has told
        OtherModel,   // the printer is made for one device, and another is at its address
        ModelOnly,    // the printer is what its device is, whose options nobody can find out
        Complete,
    };
    Outcome GetOutcome() const { return m_outcome; }   // of the latest run

private:
    struct ToolAnswer {
        ToolResults results;
        std::string model;
    };

    // ---- the tool: CVSACT_Tool.cpp ----
    bool IsToolPresent(const MD_BASE& model);
    bool IsNetworkPort();
    bool RunVACT(const MD_BASE& model, const std::u16string& printerKey, ToolResults& results);   // false: it failed or was called off
    bool WaitForTool(const ToolResults& results, HANDLE hTool, DWORD dwSeconds);

    // ---- what it found ----
    std::optional<ToolAnswer> AskTool(bool bLocalSystem);
    bool ConfigurePrinter(bool bLocalSystem);
    bool ConfigureUniversalPrinter(bool bLocalSystem);
    void StoreWithoutOptions(UniversalModel& model, bool bNobodyKnowsThem);
    bool TellOtherModel();
    bool Fail(Outcome outcome, int nStep, const std::string& printer, const std::string& what);
    std::optional<DeviceReport> ReadReport(const ToolResults& results);
    bool ApplyReport(const DeviceReport& report);
    void DetectInstalledOptions(const DeviceReport& report);

    CPrinterData& m_printer;
    DeviceContact* const m_pContact;   // while the sheet of a universal printer opens
    Outcome m_outcome = Outcome::Silent;
    bool m_bToolUsable = false;
    bool m_bToolBegan = false;   // at the latest run: it was started, and hasn't ended before it told anything
    bool m_bChanged = false;     // the setup, by what the device told
};
