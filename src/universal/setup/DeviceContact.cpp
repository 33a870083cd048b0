#include "universal/setup/DeviceContact.h"
#include "common/Clock.h"
#include "common/Reachability.h"
#include "printerdata/PortAddress.h"
#include "universal/search/AskedDevice.h"
#include "universal/setup/DevicePlace.h"

bool DeviceContact::HasDevice() { return HasDeviceAddress(m_printer, FindDevicePort(m_printer)); }

bool DeviceContact::WasMute() {
    FindHost();
    return !m_bChosen && m_former.ullMuteUntil;
}

// The echo comes first: a device that sleeps answers nothing else, and needn't be waited for.
bool DeviceContact::IsThere() { return m_bAnswers.value_or(false) || IsEchoing() || IsAnswering(); }

bool DeviceContact::IsAnswering() {
    if (!m_bAnswers) m_bAnswers = Ask();
    return *m_bAnswers;
}

const std::u16string& DeviceContact::GetAddress() {
    FindHost();
    if (m_address) return *m_address;
    m_address = HasDevice() ? FindHostAddress(*m_host) : u"";
    if (!IsAddressText(m_address->c_str())) m_address->clear();
    return *m_address;
}

void DeviceContact::Renew() {
    const std::optional<std::u16string> formerHost = std::exchange(m_host, std::nullopt);
    const std::optional<bool> formerEcho = std::exchange(m_bEchoes, std::nullopt);
    m_bChosen = true;
    FindHost();
    if (m_host != formerHost) m_address.reset();
    const bool bStillSilent = m_host == formerHost && m_bAnswers == false && IsEchoing() == formerEcho;
    if (!bStillSilent) m_bAnswers.reset();
}

void DeviceContact::FindHost() {
    if (m_host) return;
    m_host = FindDeviceHost(m_printer, FindDevicePort(m_printer));
    m_former = ReadDeviceNote(m_printer, *m_host).value_or(DEVICE_NOTE{});
    if (m_former.ullMuteUntil > GetSystemTicks()) m_former.ullMuteSince = m_former.ullMuteUntil = 0;   // by a clock that was wrong
}

bool DeviceContact::IsEchoing() {
    if (!m_bEchoes) m_bEchoes = PingDevice(GetAddress(), SHORT_ECHO);
    return *m_bEchoes;
}

// Only once: a lost answer does less harm than another wait for each device that is off.
bool DeviceContact::Ask() {
    if (GetAddress().empty()) return false;
    const ULONGLONG ullNow = GetSystemTicks(), ullSince = m_former.ullMuteUntil ? ULONGLONG{m_former.ullMuteSince} : ullNow;
    // It is asked again when it may have been mute for twice as long.
    if (WasMute() && ullNow - ullSince < 2 * (m_former.ullMuteUntil - ullSince)) return false;
    const bool bAnswers = !DeviceQueries(m_printer).Ask(*m_address, ASK_STATUS).value_or("").empty();
    const bool bMute = !bAnswers && IsEchoing();
    if (bMute || (bAnswers && m_former.ullMuteUntil))
        ChangeDeviceNote(m_printer, *m_host, [=](DEVICE_NOTE& note) {
            note.ullMuteSince = bMute ? ullSince : 0;
            note.ullMuteUntil = bMute ? GetSystemTicks() : 0;
        });
    return bAnswers;
}
