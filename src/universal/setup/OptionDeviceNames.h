// By which names devices list their options. They are data of the models: a file beside these, which tells its own form.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>
#include "api/ModelIds.h"
#include "modeldata/ModelTables.h"

struct DeviceTrays {   // names, in the order of the device
    std::vector<std::string> input, output;
};

class OptionDeviceNames {
public:
    static OptionDeviceNames Load(const std::u16string& driverFolder);   // none when the file is missing

    explicit OptionDeviceNames(std::string_view text);

    bool IsKnown(const DEVICE_OPTION_INFO& option) const;   // otherwise a device can't tell whether it has the option
    bool IsListed(const DEVICE_OPTION_INFO& option, const DeviceTrays& trays) const;

private:
    struct Row {
        DWORD dwPath, dwType, dwStringID;   // a number of 0 stands for any
        DWORD dwCassette;                   // 0: sought from the first tray on
        std::string name;
    };
    struct End {
        std::string name, other;
    };
    static bool IsFor(const Row& row, const DEVICE_OPTION_INFO& option);
    bool IsNameListed(const std::string& name, std::span<const std::string> trays) const;

    std::vector<Row> m_rows;
    std::vector<End> m_ends;
};

bool IsSameDeviceName(std::string_view left, std::string_view right);   // whatever the case; devices cut long names
