#include "universal/setup/DeviceContact.h"
#include "api/StoredRecords.h"
#include "common/Clock.h"
#include "common/Reachability.h"
#include "printerdata/PortAddress.h"
#include "universal/search/AskedDevice.h"
#include "universal/setup/DevicePlace.h"

bool DeviceContact::HasDevice() { return HasDeviceAddress(m_printer, FindDevicePort(m_printer)); }

bool DeviceContact::WasMute() {
    if (!m_answer) m_former = ReadDeviceNote(m_printer, FindHost()).value_or(DEVICE_NOTE{});
    return !m_bChosen && m_former.ullMuteUntil;
}

void DeviceContact::Renew() {
    const bool bSilent = m_answer && m_answer != Answer::All && STORED_TEXT(m_former.wszHost) == FindHost();
    const bool bAsBefore = bSilent && PingDevice(m_address, SHORT_ECHO) == (m_answer == Answer::EchoOnly);
    if (!bAsBefore) m_answer.reset();
    m_bChosen = true;
}

std::u16string DeviceContact::FindHost() { return FindDeviceHost(m_printer, FindDevicePort(m_printer)); }

DeviceContact::Answer DeviceContact::Look() {
    if (m_answer) return *m_answer;
    const std::u16string host = FindHost();
    const bool bWasMute = WasMute();
    const ULONGLONG ullNow = GetSystemTicks(), ullSince = bWasMute ? ULONGLONG{m_former.ullMuteSince} : ullNow;
    // It is asked again when it may have been mute for twice as long.
    const bool bDue = !bWasMute || ullNow - ullSince >= 2 * (m_former.ullMuteUntil - ullSince);
    m_address = HasDevice() ? FindHostAddress(host) : u"";
    m_answer = Ask(bDue);
    const bool bMute = m_answer == Answer::EchoOnly;
    if (bDue && (bMute || (m_former.ullMuteUntil && m_answer == Answer::All)))
        ChangeDeviceNote(m_printer, host, [&](DEVICE_NOTE& note) {
            note.ullMuteSince = bMute ? ullSince : 0;
            note.ullMuteUntil = bMute ? GetSystemTicks() : 0;
        });
    return *m_answer;
}

// Only once: a lost answer does less harm than another wait for each device that is off.
DeviceContact::Answer DeviceContact::Ask(bool bQuestions) {
    if (!IsAddressText(m_address.c_str())) return Answer::None;
    if (bQuestions && !DeviceQueries(m_printer).Ask(m_address, ASK_STATUS).value_or("").empty()) return Answer::All;
    return PingDevice(m_address, SHORT_ECHO) ? Answer::EchoOnly : Answer::None;
}
