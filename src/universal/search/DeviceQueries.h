// What network printers tell about themselves when they are asked. Every call waits for the device; threads may ask at the same time.
#pragma once
#include <atomic>
#include <map>
#include <optional>
#include <span>
#include <vector>
#include "plugin/DiscoveryDll.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/SnmpCredentials.h"
#include "universal/search/NetworkDevice.h"

class DeviceQueries {
public:
    explicit DeviceQueries(CPrinterData& printer);                 // asks with the credentials stored with this printer
    DeviceQueries(CPrinterData& printer, UINT uDetailsCodePage);   // for those who read details in a language of their own

    enum Mode { MODE_2 = 2, MODE_4 = 4 };   // which the discovery module wants to know for each question
    std::string SnmpGet(const std::u16string& address, const char* szOID, Mode mode) const;

    bool IsAnswering(const std::u16string& address) const;

    struct Question {
        const char* szOID;
        Mode mode;
    };
    // Side by side: a slow device takes its time only once.
    std::vector<std::string> AskTogether(const std::u16string& address, std::span<const Question> questions) const;

    // All are empty when the device doesn't answer.
    std::string QueryDeviceHostName(const std::u16string& address) const;
    std::string AskModelName(const std::u16string& address) const;           // of the maker's own devices
    std::string AskDeviceDescription(const std::u16string& address) const;   // of any

    std::optional<bool> AskColour(const std::u16string& address) const;   // many black-and-white devices don't tell, either
    bool QueryColorCapability(const std::u16string& address) const { return AskColour(address).value_or(false); }
    // Host name, contact, location, serial number and type. A colour that is known stays.
    void QueryDeviceDetails(NetworkDevice& device) const;

    int AskStatus(const std::u16string& address) const;   // 1 to 5; anything else isn't a printer's
    std::u16string GetDeviceStatusText(int nStatus) const;
    std::u16string GetDeviceStatusText(const std::u16string& address) const { return GetDeviceStatusText(AskStatus(address)); }

    // Tells the window of each device that answers: see DiscoveryDll.
    void Discover(HWND hwnd, UINT uMessage, bool bIPv6) const;
    bool CanDiscoverIPv6() const { return m_discovery.CanDiscoverIPv6(); }

    void GiveUp() const { m_bGivenUp = true; }   // devices seem silent from now on, and aren't asked
    void Stop() const {                          // and what is being asked on any thread comes to its end
        GiveUp();
        m_discovery.Stop();
    }

private:
    std::u16string Widen(const std::string& text) const { return WidenDeviceText(text, m_uDetailsCodePage); }

    const DiscoveryDll m_discovery;
    const SnmpCredentials m_credentials;
    const UINT m_uDetailsCodePage;
    mutable std::atomic<bool> m_bGivenUp = false;
    std::map<WORD, std::u16string> m_texts;   // that answers are told in: the printer data isn't for several threads
};
