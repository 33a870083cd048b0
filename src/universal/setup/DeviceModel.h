// Which model a universal printer's device is, as it tells itself. It is asked when that is needed first; the answers are kept.
#pragma once
#include <optional>
#include <string>
#include "printerdata/CPrinterData.h"

class DeviceModel {
public:
    explicit DeviceModel(CPrinterData& printer) : m_printer(printer) {}

    bool HasAnswered() { return Ask().bAnswered; }
    const std::string& GetName() { return Ask().name; }   // empty for other makers' devices, too
    bool QueryColourDevice() { return Ask().bColour; }
    bool QueryDeviceModel();   // by its name, or by the model that was chosen before; notes it with the printer

private:
    struct Answers {
        bool bAnswered, bColour;
        std::string name;
    };
    const Answers& Ask();

    CPrinterData& m_printer;
    std::optional<Answers> m_answers;
};
