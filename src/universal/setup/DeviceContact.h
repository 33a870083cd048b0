// The one look for a universal printer's device while a sheet opens: whoever waits for the device goes by it, so that a silence takes its
// time only once.
#pragma once
#include "printerdata/ServerPort.h"

class DeviceContact {
public:
    explicit DeviceContact(CPrinterData& printer) : m_printer(printer) {}   // looks when it is first asked

    bool HasDevice();   // the port leads to one: not to a release queue or a cable
    bool WasMute();     // when a sheet opened before: it answered echo requests alone, as one does that is just starting
    bool IsAnswering() { return Look() == Answer::All; }
    bool IsThere() { return Look() != Answer::None; }                // and be it mute
    const std::u16string& GetAddress() const { return m_address; }   // of one that is there

    void Renew();   // somebody has chosen the device: it may be another one, or on by now

private:
    enum class Answer { None, EchoOnly, All };
    std::u16string FindHost();
    Answer Look();
    Answer Ask(bool bQuestions);

    CPrinterData& m_printer;
    DEVICE_NOTE m_former{};   // what was known before this look
    std::u16string m_address;
    std::optional<Answer> m_answer;
    bool m_bChosen = false;   // since the sheet began to open
};
