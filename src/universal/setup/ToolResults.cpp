#include "universal/setup/ToolResults.h"
#include <algorithm>
#include <cstring>
#include <span>
#include "common/PrinterKeys.h"

namespace {

constexpr const char* VALUES[] = {"Status", "ModelName", "ReturnVal", "IntrayVal", "OuttrayVal"};

bool HasValue(const RegKey& hKey, const char* szName) {
    return RegQueryValueExA(hKey.get(), szName, nullptr, nullptr, nullptr, nullptr) != ERROR_FILE_NOT_FOUND;
}

bool DeleteValues(const RegKey& hKey) {
    return std::ranges::all_of(VALUES, [&](const char* szName) {
        const std::u16string name(szName, szName + std::strlen(szName));
        const LONG lResult = RegDeleteValueW(hKey.get(), name.c_str());
        return lResult == ERROR_SUCCESS || lResult == ERROR_FILE_NOT_FOUND;
    });
}

}   // namespace

RegKey ToolResults::Open(Account account, REGSAM samDesired) const {
    if (account == Account::User) return OpenProgramOrUserKey(m_keyPath, samDesired, "CVSACT");
    return OpenRegKey(HKEY_USERS, (u".Default\\Software\\Velmora Drun\\" + m_keyPath).c_str(), samDesired);
}

// What an ordinary user may not remove from the system's account isn't looked at.
bool ToolResults::Clear() {
    const auto clear = [&](Account account) {
        const RegKey readable = Open(account, KEY_READ);
        if (!readable || std::ranges::none_of(VALUES, [&](const char* szName) { return HasValue(readable, szName); })) return true;
        const RegKey writable = Open(account, KEY_ALL_ACCESS);
        return writable && DeleteValues(writable);
    };
    m_bSystemCleared = clear(Account::System);
    return clear(Account::User) && (m_bSystemCleared || !m_bLocalSystem);
}

std::optional<std::vector<BYTE>> ToolResults::Read(const char* szValueName) const {
    constexpr DWORD MOST_BYTES = 0xFFFF * sizeof(TOOL_INTRAY);
    for (const Account account : {m_bLocalSystem ? Account::System : Account::User, m_bLocalSystem ? Account::User : Account::System}) {
        if (account == Account::System && !m_bSystemCleared) continue;
        const RegKey hKey = Open(account, KEY_READ);
        DWORD cbData = 0;
        if (!hKey || RegQueryValueExA(hKey.get(), szValueName, nullptr, nullptr, nullptr, &cbData) != ERROR_SUCCESS) continue;
        if (cbData > MOST_BYTES) return {};
        std::vector<BYTE> data(cbData + 1);   // never without memory
        if (RegQueryValueExA(hKey.get(), szValueName, nullptr, nullptr, data.data(), &cbData) != ERROR_SUCCESS) return {};
        data.resize(cbData);
        return data;
    }
    return {};
}

ToolResults::Progress ToolResults::GetProgress() const {
    constexpr BYTE WORKING = 0xFF;
    const auto status = Read("Status");
    if (!status) return Progress::NotStarted;
    return !status->empty() && status->front() == WORKING ? Progress::Working : Progress::Finished;
}

std::optional<std::string> ToolResults::ReadModelName() const {
    constexpr SIZE_T MOST_BYTES = 255;
    const auto data = Read("ModelName");
    if (!data || data->size() > MOST_BYTES) return {};
    return std::string(data->begin(), std::ranges::find(*data, BYTE{0}));
}

std::optional<TOOL_RETURN_VAL> ToolResults::ReadDevice() const {
    const auto data = Read("ReturnVal");
    if (!data) return {};
    TOOL_RETURN_VAL device{};
    if (!data->empty()) std::memcpy(&device, data->data(), std::min(data->size(), sizeof device));
    return device;
}

template<class Tray>
std::optional<std::vector<std::string>> ToolResults::ReadTrays(const char* szValueName, WORD wCount) const {
    auto data = Read(szValueName);
    if (!data || data->size() > wCount * sizeof(Tray)) return {};
    data->resize(wCount * sizeof(Tray));
    std::vector<std::string> names;
    for (WORD n = 0; n < wCount; ++n) {
        const auto name = std::span(*data).subspan(n * sizeof(Tray), sizeof(Tray));
        names.emplace_back(name.begin(), std::ranges::find(name, BYTE{0}));
    }
    return names;
}

std::optional<std::vector<std::string>> ToolResults::ReadInputTrays(const TOOL_RETURN_VAL& device) const {
    return ReadTrays<TOOL_INTRAY>("IntrayVal", device.wIntrayCount);
}
std::optional<std::vector<std::string>> ToolResults::ReadOutputTrays(const TOOL_RETURN_VAL& device) const {
    return ReadTrays<TOOL_OUTTRAY>("OuttrayVal", device.wOuttrayCount);
}
