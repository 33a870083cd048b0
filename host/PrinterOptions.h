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

    // Empty when the driver doesn't answer; passwords are hidden. A question says which item is meant.
    std::string Read(const OptionRow& option, const std::string& question = "");
    DWORD GetErrorCode() const;                                     // why the driver has just refused
    std::string DescribeError() const;                              // the same in words
    static std::string DescribeQuestion(const OptionRow& option);   // empty for options without items
    std::string DescribeValues(const OptionRow& option, const std::string& question = "");
    // For everybody; throws when refused. Passwords that stand in a value with others are asked for when they are left empty, if wanted.
    // Answers with the new value of an option that can't be read.
    std::string Change(const OptionRow& option, const std::string& question, const std::string& words, bool asksPasswords = false);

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
    const OptionLayout* GetLayout(const OptionRow& option, const std::string& question);
    std::optional<Record> ReadRecord(const OptionLayout& layout, const std::string& question);
    std::string ReadText(const OptionRow& option);
    std::vector<BYTE> MakeValue(const OptionRow& option, const std::string& question, const std::string& words, bool asksPasswords);
    void ForgetError();   // before an operation, so that no former error is taken for its own

    const LoadedModule& m_module;
    CDriverControl* m_control = nullptr;
};
