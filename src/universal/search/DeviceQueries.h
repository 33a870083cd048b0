// What network printers tell about themselves when they are asked. Every call waits for the device; threads may ask at the same time.
#pragma once
#include <map>
#include "plugin/DiscoveryDll.h"
#include "printerdata/CPrinterData.h"
#include "universal/search/NetworkDevice.h"
#include "universal/search/SnmpCredentials.h"

class DeviceQueries {
public:
    explicit DeviceQueries(CPrinterData& printer);   // asks with the credentials stored with this printer

    bool IsAnswering(const std::u16string& address) const;

    // All are empty when the device doesn't answer.
    std::string AskHostName(const std::u16string& address) const;
    std::string AskModelName(const std::u16string& address) const;           // of the maker's own devices
    std::string AskDeviceDescription(const std::u16string& address) const;   // of any

    bool IsColourDevice(const std::u16string& address) const;
    void FillInDetails(NetworkDevice& device) const;   // host name, contact, location, serial number and type
    std::u16string GetStatusText(const std::u16string& address) const;

private:
    enum Mode { MODE_2 = 2, MODE_4 = 4 };   // which the discovery module wants to know for each question
    std::string Ask(const std::u16string& address, const char* szOID, Mode mode) const;
    std::u16string GetTypeText(const std::u16string& address) const;

    const DiscoveryDll m_discovery;
    const SnmpCredentials m_credentials;
    std::map<WORD, std::u16string> m_texts;   // that answers are told in: the printer data isn't for several threads
};
