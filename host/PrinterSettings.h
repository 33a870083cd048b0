// The settings of a printer's device mode by name, with their values in words.
#pragma once
#include <span>
#include <string>
#include "host/PrinterDriver.h"

struct NumberRange {
    LONG least, most;
};

class PrinterSetting {
public:
    const char* name;
    DWORD field;                                                           // marks it as set in dmFields
    std::vector<NamedValue> (*choices)(PrinterDriver& driver) = nullptr;   // null: a number
    NumberRange (*range)(PrinterDriver& driver) = nullptr;
    bool (*condition)(const DEVMODEW& settings) = nullptr;   // of being in use; null: always
    LONG (*get)(PrinterDriver& driver, DEVMODEW& settings);
    void (*set)(PrinterDriver& driver, DEVMODEW& settings, LONG value);

    bool IsInUse(const DEVMODEW& settings) const { return !condition || condition(settings); }
    std::string Describe(PrinterDriver& driver, DEVMODEW& settings) const;   // empty when there is nothing to say
    LONG FindValue(PrinterDriver& driver, const std::string& word) const;    // throws UsageError, which tells what there is
};

std::span<const PrinterSetting> AllSettings();
const PrinterSetting& FindSetting(const std::string& name);   // throws UsageError, which tells what there is

void PrintSettings(PrinterDriver& driver, DeviceMode& settings);   // one a line

// The user's settings with others in their place, each written as "name=value". Throws when the printer can't do them together.
DeviceMode ChangeSettings(PrinterDriver& driver, std::span<const std::string> words);
