#include "universal/search/DeviceQueries.h"
#include <cstdlib>
#include "common/TextConvert.h"
#include "plugin/DeviceObjects.h"
#include "printerdata/PrinterTexts.h"
#include "universal/UniversalTexts.h"

namespace {

// Without their first dot, as discovery modules have always been asked for these.
constexpr const char *MEDIA_PATH2 = OID_MEDIA_PATH2 + 1, *MEDIA_PATH3 = OID_MEDIA_PATH3 + 1;

}   // namespace

DeviceQueries::DeviceQueries(CPrinterData& printer) : DeviceQueries(printer, GetTextCodePage()) {}

DeviceQueries::DeviceQueries(CPrinterData& printer, UINT uDetailsCodePage)
    : m_discovery(printer.GetDriverDirectory()), m_credentials(SnmpCredentials::Read(printer)), m_uDetailsCodePage(uDetailsCodePage) {
    for (const WORD wText : {TEXT_TYPE_COLOUR, TEXT_STATUS_UNKNOWN, TEXT_STATUS_READY, TEXT_STATUS_PRINTING, TEXT_STATUS_WARMING_UP,
                             TEXT_TYPE_SINGLE_SIDED, TEXT_TYPE_DOUBLE_SIDED, TEXT_TYPE_BLACK_AND_WHITE})
        m_texts[wText] = GetPrinterText(printer, wText);
}

std::string DeviceQueries::SnmpGet(const std::u16string& address, const char* szOID, Mode mode) const {
    if (m_bGivenUp) return {};
    const std::string host = NarrowText(address, GetTextCodePage());
    const SnmpCredentials& own = m_credentials;
    if (!own.bVersion3) return m_discovery.Ask(host.c_str(), szOID, {mode, 5, 1}, own.readCommunity.c_str(), own.writeCommunity.c_str());
    return m_discovery.AskAsUser(host.c_str(), szOID, GetUser());
}

SNMP_USER DeviceQueries::GetUser() const {
    const SnmpCredentials& own = m_credentials;
    return {own.userName.c_str(),
            own.bAuthentication,
            own.bPrivacy,
            own.authenticationPassword.Get().c_str(),
            own.privacyPassword.Get().c_str(),
            own.authenticationProtocol.c_str(),
            own.privacyProtocol.c_str()};
}

void DeviceQueries::Discover(HWND hwnd, UINT uMessage, bool bIPv6) const {
    if (m_credentials.bVersion3) return m_discovery.DiscoverAsUser(hwnd, uMessage, bIPv6, GetUser());
    m_discovery.Discover(hwnd, uMessage, bIPv6, WidenDeviceText(m_credentials.readCommunity).c_str(),
                         WidenDeviceText(m_credentials.writeCommunity).c_str());
}

bool DeviceQueries::IsAnswering(const std::u16string& address) const { return !SnmpGet(address, OID_STATUS, MODE_2).empty(); }

std::string DeviceQueries::QueryDeviceHostName(const std::u16string& address) const {
    std::string name = SnmpGet(address, OID_MAKER_HOST_NAME, MODE_2);
    if (name.empty()) name = SnmpGet(address, OID_SECOND_HOST_NAME, MODE_4);
    return name.empty() ? SnmpGet(address, OID_SYSTEM_NAME, MODE_4) : name;
}

std::string DeviceQueries::AskModelName(const std::u16string& address) const { return SnmpGet(address, OID_MAKER_MODEL, MODE_4); }
std::string DeviceQueries::AskDeviceDescription(const std::u16string& address) const { return SnmpGet(address, OID_DESCRIPTION, MODE_4); }

bool DeviceQueries::QueryColorCapability(const std::u16string& address) const {
    return IsColourSupply(std::atoi(SnmpGet(address, OID_SUPPLY3, MODE_2).c_str()));
}

void DeviceQueries::QueryDeviceDetails(NetworkDevice& device, std::optional<bool> colour) const {
    const std::u16string& address = device.address;
    device.hostName = Widen(QueryDeviceHostName(address));
    device.contact = Widen(SnmpGet(address, OID_CONTACT, MODE_4));
    device.location = Widen(SnmpGet(address, OID_LOCATION, MODE_4));
    const std::string serial = SnmpGet(address, OID_SERIAL, MODE_4);
    device.serial = Widen(serial.empty() ? SnmpGet(address, OID_MAKER_SERIAL, MODE_4) : serial);
    const bool bDuplex = !SnmpGet(address, MEDIA_PATH2, MODE_2).empty() || !SnmpGet(address, MEDIA_PATH3, MODE_2).empty();
    if (!colour) colour = QueryColorCapability(address);
    device.type = m_texts.at(bDuplex ? TEXT_TYPE_DOUBLE_SIDED : TEXT_TYPE_SINGLE_SIDED) + u" / " +
                  m_texts.at(*colour ? TEXT_TYPE_COLOUR : TEXT_TYPE_BLACK_AND_WHITE);
}

int DeviceQueries::AskStatus(const std::u16string& address) const {
    const std::string answer = SnmpGet(address, OID_STATUS, MODE_2);
    const int nStatus = std::atoi(answer.c_str());
    return nStatus || answer.empty() ? nStatus : answer[0];   // some answer with one raw byte
}

std::u16string DeviceQueries::GetDeviceStatusText(int nStatus) const {
    switch (nStatus) {
        case 3:
            return m_texts.at(TEXT_STATUS_READY);
        case 4:
            return m_texts.at(TEXT_STATUS_PRINTING);
        case 5:
            return m_texts.at(TEXT_STATUS_WARMING_UP);
    }
    return m_texts.at(TEXT_STATUS_UNKNOWN);
}
