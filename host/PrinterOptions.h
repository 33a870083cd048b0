// A printer's options by number, through the functions that the driver exports for them.
#pragma once
#include <optional>
#include <string>
#include <vector>
#include "host/PrinterDriver.h"
#include "options/OptionTable.h"

struct OptionLayout;

class PrinterOptions {
public:
    PrinterOptions(PrinterDriver& driver, const std::string& printer);   // throws when the driver can't open them
    ~PrinterOptions();
    PrinterOptions(const PrinterOptions&) = delete;

    std::string Read(const OptionRow& option);   // empty when the driver doesn't answer; passwords are hidden
    std::string DescribeValues(const OptionRow& option);
    void Change(const OptionRow& option, const std::string& words);   // for everybody; throws when the printer doesn't take them

private:
    static constexpr DWORD CLIENT_VERSION = 124, PRINTER_LANGUAGE = 3300;
    struct Record {
        std::vector<BYTE> bytes;
        std::size_t items;
    };

    template<class Function>
    Function Call(const char* name) const {
        const Function function = m_module.Find<Function>(name);
        if (!function) throw std::runtime_error(std::string("The driver has no function ") + name + ".");
        return function;
    }
    bool Ask(DWORD id, void* value);
    std::optional<Record> ReadRecord(const OptionLayout& layout);
    std::string ReadText(const OptionRow& option);
    std::vector<BYTE> MakeValue(const OptionRow& option, const std::string& words);
    std::string DescribeError();

    const LoadedModule& m_module;
    CDriverControl* m_control = nullptr;
};
