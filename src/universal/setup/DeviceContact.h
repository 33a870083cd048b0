// The one look for a universal printer's device while a sheet opens: whoever waits for the device goes by it, so that a silence takes its
// time only once.
#pragma once
#include "printerdata/ServerPort.h"

class DeviceContact {
public:
    explicit DeviceContact(CPrinterData& printer) : m_printer(printer) {}   // looks when it is first asked

    bool HasDevice();                     // the port leads to one: not to a release queue or a cable
    bool WasMute();                       // when a sheet opened before: it answered echo requests alone, as one does that is just starting
    bool IsThere();                       // it answers questions or, at least, echo requests
    bool IsAnswering();                   // questions
    const std::u16string& GetAddress();   // empty: nobody knows it

    void Renew();   // somebody has chosen the device: it may be another one, or on by now

private:
    void FindHost();
    bool IsEchoing();
    bool Ask();

    CPrinterData& m_printer;
    std::optional<std::u16string> m_host, m_address;
    DEVICE_NOTE m_former{};   // what was known of the host before this look
    std::optional<bool> m_bEchoes, m_bAnswers;
    bool m_bChosen = false;   // since the sheet began to open
};
