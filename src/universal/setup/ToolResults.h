// The registry values in which the configuration tool tells what it has found. It writes them for the current user; where it runs
// for the system, they lie with the system's account.
#pragma once
#include <optional>
#include <string>
#include <vector>
#include "api/UniversalRecords.h"
#include "common/Handles.h"

class ToolResults {
public:
    ToolResults(const std::u16string& keyPath, bool bLocalSystem) : m_keyPath(keyPath), m_bLocalSystem(bLocalSystem) {}

    bool Clear();   // false: old results could pass for new ones

    enum class Progress { NotStarted, Working, Finished };
    Progress GetProgress() const;

    // Nothing when a value is missing or can't be read.
    std::optional<std::string> ReadModelName() const;
    std::optional<TOOL_RETURN_VAL> ReadDevice() const;                                             // zeros behind a short one
    std::optional<std::vector<std::string>> ReadInputTrays(const TOOL_RETURN_VAL& device) const;   // their names
    std::optional<std::vector<std::string>> ReadOutputTrays(const TOOL_RETURN_VAL& device) const;

private:
    enum class Account { User, System };
    RegKey Open(Account account, REGSAM samDesired) const;
    std::optional<std::vector<BYTE>> Read(const char* szValueName) const;
    template<class Tray>
    std::optional<std::vector<std::string>> ReadTrays(const char* szValueName, WORD wCount) const;

    std::u16string m_keyPath;   // below the maker's key
    bool m_bLocalSystem, m_bSystemCleared = true;
};
