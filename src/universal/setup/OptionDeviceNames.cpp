#include "universal/setup/OptionDeviceNames.h"
#include <algorithm>
#include <charconv>
#include "common/Files.h"
#include "modeldata/ModelList.h"

namespace {

constexpr WCHAR FILE_NAME[] = u"OptionDevices.txt";

DWORD ToNumber(const std::string& text) {
    DWORD dwNumber = 0;
    std::from_chars(text.data(), text.data() + text.size(), dwNumber);
    return dwNumber;
}

// Where the second cassette stands depends on what the device lists before it.
SIZE_T GetPlaceOfCassette(DWORD dwCassette, std::span<const std::string> trays) {
    const auto isCalled = [&](SIZE_T n, std::string_view name) { return n < trays.size() && IsSameDeviceName(trays[n], name); };
    const bool bBehindAnother = !isCalled(0, "Cassette 1") && !isCalled(0, "Default Cassette") && isCalled(1, "Cassette 1");
    return dwCassette ? dwCassette - !bBehindAnother : 0;
}

}   // namespace

bool IsSameDeviceName(std::string_view left, std::string_view right) {
    constexpr SIZE_T COMPARED = 31;
    const auto toLower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; };
    return std::ranges::equal(left.substr(0, COMPARED), right.substr(0, COMPARED), {}, toLower, toLower);
}

OptionDeviceNames OptionDeviceNames::Load(const std::u16string& driverFolder) {
    std::vector<BYTE> bytes;
    ReadFileBytes((driverFolder + FILE_NAME).c_str(), &bytes);
    return OptionDeviceNames({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

OptionDeviceNames::OptionDeviceNames(std::string_view text) {
    while (!text.empty()) {
        const std::string line(text.substr(0, text.find('\n')));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        const std::vector<std::string> fields = SplitModelListLine(line.substr(0, line.find('\r')).c_str());
        if (fields.size() == 3 && fields[0] == "END") m_ends.push_back({fields[1], fields[2]});
        if (fields.size() != 4) continue;
        const DWORD dwFirst = ToNumber(fields[1]), dwSecond = ToNumber(fields[2]);
        if (fields[0] == "IN") m_rows.push_back({OPTPATH_INPUT, 0, dwFirst, dwSecond, fields[3]});
        if (fields[0] == "OUT") m_rows.push_back({OPTPATH_OUTPUT, dwFirst, dwSecond, 0, fields[3]});
    }
}

bool OptionDeviceNames::IsKnown(const DEVICE_OPTION_INFO& option) const {
    return std::ranges::any_of(m_rows, [&](const Row& row) { return IsFor(row, option); });
}

bool OptionDeviceNames::IsListed(const DEVICE_OPTION_INFO& option, const DeviceTrays& trays) const {
    const std::span<const std::string> list = option.dwPath == OPTPATH_INPUT ? trays.input : trays.output;
    return std::ranges::any_of(m_rows, [&](const Row& row) {
        const SIZE_T nFirst = std::min(GetPlaceOfCassette(row.dwCassette, trays.input), list.size());
        return IsFor(row, option) && IsNameListed(row.name, list.subspan(nFirst));
    });
}

bool OptionDeviceNames::IsFor(const Row& row, const DEVICE_OPTION_INFO& option) {
    return row.dwPath == option.dwPath && (!row.dwType || row.dwType == option.dwDescription) &&
           (!row.dwStringID || row.dwStringID == option.dwStringID);
}

bool OptionDeviceNames::IsNameListed(const std::string& name, std::span<const std::string> trays) const {
    for (const std::string& tray : trays) {
        const auto isEnd = [&](const End& end) { return IsSameDeviceName(end.name, name) && IsSameDeviceName(end.other, tray); };
        if (std::ranges::any_of(m_ends, isEnd)) return false;
        if (IsSameDeviceName(tray, name)) return true;
    }
    return false;
}
