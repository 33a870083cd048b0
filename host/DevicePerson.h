// What a person does when a universal printer asks for its device, before its sheet opens.
#pragma once
#include <string>
#include "platform/windows.h"

class DevicePerson {
public:
    struct Wishes {
        std::string address = {};   // or host name; empty: the device that the dialog proposes
        bool cancels = false;
        std::string pictureFile = {};   // with the dialog as it ends, and all that its search finds; empty: none
    };
    explicit DevicePerson(Wishes wishes);   // answers from now on
    ~DevicePerson();
    DevicePerson(const DevicePerson&) = delete;
    DevicePerson& operator=(const DevicePerson&) = delete;

    bool WasAsked() const { return m_answered; }
    bool HasCancelled() const { return m_cancelled; }
    const std::string& GetFailure() const { return m_failure; }   // why the dialog was cancelled against the wishes; empty: it wasn't

private:
    void Answer(HWND dialog);
    void TypeAddress(HWND dialog) const;
    void Cancel(HWND dialog, const std::string& failure);

    const Wishes m_wishes;
    bool m_hasTyped = false, m_answered = false, m_cancelled = false;
    std::string m_failure;
};
