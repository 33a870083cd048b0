// How the devices of the network are found and asked: by the discovery module, with what is stored with a printer, and with texts for what
// they tell. Threads may use it at the same time. Who asks a device does so through AskedDevice.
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

struct DeviceQuestion {
    const char* szOID;
    int nMode;
};

class DeviceQueries {
public:
    explicit DeviceQueries(CPrinterData& printer);                 // asks with the credentials stored with this printer
    DeviceQueries(CPrinterData& printer, UINT uDetailsCodePage);   // for those who read details in a language of their own

    std::optional<std::string> Ask(const std::u16string& address, const DeviceQuestion& question) const;   // as DiscoveryDll does

    std::u16string WidenDetail(const std::string& text) const { return WidenDeviceText(text, m_uDetailsCodePage); }
    std::u16string GetTypeText(bool bDuplex, bool bColour) const;
    std::u16string GetStatusText(int nStatus) const;

    // Tells the window of each device that answers: see DiscoveryDll.
    void Discover(HWND hwnd, UINT uMessage, bool bIPv6) const;
    bool CanDiscoverIPv6() const { return m_discovery.CanDiscoverIPv6(); }

    void GiveUp() const { m_bGivenUp = true; }   // devices seem silent from now on, and aren't asked
    void Stop() const {                          // and what is being asked on any thread comes to its end
        GiveUp();
        m_discovery.Stop();
    }

private:
    const DiscoveryDll m_discovery;
    const SnmpCredentials m_credentials;
    const UINT m_uDetailsCodePage;
    mutable std::atomic<bool> m_bGivenUp = false;
    std::map<WORD, std::u16string> m_texts;   // that answers are told in: the printer data isn't for several threads
};
