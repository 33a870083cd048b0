// Which of the devices that can be attached to a printer are there, and which can't be because of the others. With each change the
// setup's marks of duplex unit and storage follow, and what can't work without a removed device goes with it. Who knows what is
// there stores it as it is, and only has the marks set. Options are known by their position in the model.
#pragma once
#include <vector>
#include "api/CApiPrinterData.h"
#include "modeldata/ModelTables.h"

inline constexpr DWORD MOST_DEVICE_OPTIONS = 32;   // one bit each; what a model lists behind them is left out

enum class DeviceOptionState : DWORD {   // the numbers are known to plug-ins
    NotInstalled = 1,
    Installed = 2,
    Excluded = 3,   // by an installed option
    Unusable = 4,   // without another option, or with so little memory
    Standard = 5,   // always there
};

// Who asks. Programs that set options by number go by more rules, and by stricter ones.
enum class DeviceOptionRules {
    AutoConfiguration,   // one of the options that another needs is enough
    ByNumber,            // all of them must be there
};

std::vector<DEVICE_OPTION_INFO> ReadDeviceOptions(CApiPrinterData& printer);
void MarkInstalledOptions(const std::vector<DEVICE_OPTION_INFO>& options, PRINTER_SETUP& setup);   // when they were stored as they are

class DeviceOptions {
public:
    // Starts from the installed options of the setup, which must outlive the object, as must the model.
    DeviceOptions(std::vector<DEVICE_OPTION_INFO> options, const MD_BASE& model, PRINTER_SETUP& setup, DeviceOptionRules rules);

    void StartFromSetup();   // again: it has been changed by somebody else
    void Reconsider();       // the memory has been changed

    DWORD GetCount() const { return static_cast<DWORD>(m_options.size()); }
    const DEVICE_OPTION_INFO& GetOption(DWORD dwOption) const { return m_options[dwOption]; }
    DeviceOptionState GetState(DWORD dwOption) const { return m_states[dwOption]; }
    bool IsInstalled(DWORD dwOption) const;
    DWORD GetInstalledMask() const;   // bit n: option n; the caller stores it

    void Toggle(DWORD dwOption);    // nothing happens to one that is standard or can't be installed
    void Install(DWORD dwOption);   // takes the place of those that exclude it, unless it is unusable
    void Remove(DWORD dwOption);    // standard ones stay

private:
    void LockStandardOption(DWORD dwOption);
    bool IsAlwaysThere(DWORD dwOption) const;
    bool IsExcluded(DWORD dwOption) const;
    bool IsAnyInstalled(DWORD dwMask) const { return GetInstalledMask() & dwMask; }
    bool IsUsable(DWORD dwOption) const;
    bool HasRequiredOptions(const DEVICE_OPTION_INFO& option) const;
    bool HasEveryRequiredOption(DWORD dwRequirement) const;
    bool HasOneRequiredOption(const DEVICE_OPTION_INFO& option) const;
    bool HasRequiredFeeder(DWORD dwRequirement) const;
    bool HasFinisherFor(const DEVICE_OPTION_INFO& option) const;
    void ExcludeOthers(DWORD dwOption);
    void SetState(DWORD dwOption, DeviceOptionState state);
    void MarkInSetup(DWORD dwType);

    std::vector<DEVICE_OPTION_INFO> m_options;
    std::vector<DeviceOptionState> m_states;
    const MD_BASE& m_model;
    PRINTER_SETUP& m_setup;
    DeviceOptionRules m_rules;
};
