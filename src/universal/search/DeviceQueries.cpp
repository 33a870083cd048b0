#include "universal/search/DeviceQueries.h"
#include <algorithm>
#include <cstdlib>
#include <future>
#include "common/TextConvert.h"
#include "plugin/DeviceObjects.h"
#include "printerdata/PrinterTexts.h"
#include "universal/UniversalTexts.h"

namespace {

// Without their first dot, as discovery modules have always been asked for these.
constexpr const char *MEDIA_PATH2 = OID_MEDIA_PATH2 + 1, *MEDIA_PATH3 = OID_MEDIA_PATH3 + 1;

constexpr DeviceQueries::Question HOST_NAMES[] = {   // the first answer counts
    {OID_MAKER_HOST_NAME, DeviceQueries::MODE_2},
    {OID_SECOND_HOST_NAME, DeviceQueries::MODE_4},
    {OID_SYSTEM_NAME, DeviceQueries::MODE_4}};

std::string FindFirst(std::span<const std::string> answers) {
    const auto first = std::ranges::find_if(answers, [](const std::string& answer) { return !answer.empty(); });
    return first == answers.end() ? "" : *first;
}

}   // namespace

DeviceQueries::DeviceQueries(CPrinterData& printer) : DeviceQueries(printer, GetTextCodePage()) {}

DeviceQueries::DeviceQueries(CPrinterData& printer, UINT uDetailsCodePage)
    : m_discovery(printer.GetDriverDirectory()), m_credentials(SnmpCredentials::Read(printer)), m_uDetailsCodePage(uDetailsCodePage) {
    for (const WORD wText : {TEXT_TYPE_COLOUR, TEXT_STATUS_UNKNOWN, TEXT_STATUS_READY, TEXT_STATUS_PRINTING, TEXT_STATUS_WARMING_UP,
                             TEXT_TYPE_SINGLE_SIDED, TEXT_TYPE_DOUBLE_SIDED, TEXT_TYPE_BLACK_AND_WHITE})
        m_texts[wText] = GetPrinterText(printer, wText);
}

std::string DeviceQueries::SnmpGet(const std::u16string& address, const char* szOID, Mode mode) const {
    return m_bGivenUp ? "" : m_credentials.Ask(m_discovery, address, szOID, {mode, 5, 1});
}

void DeviceQueries::Discover(HWND hwnd, UINT uMessage, bool bIPv6) const {
    if (m_credentials.bVersion3) return m_discovery.DiscoverAsUser(hwnd, uMessage, bIPv6, m_credentials.GetUser());
    m_discovery.Discover(hwnd, uMessage, bIPv6, WidenText(m_credentials.readCommunity, GetTextCodePage()).c_str(),
                         WidenText(m_credentials.writeCommunity, GetTextCodePage()).c_str());
}

bool DeviceQueries::IsAnswering(const std::u16string& address) const { return !SnmpGet(address, OID_STATUS, MODE_2).empty(); }

std::vector<std::string> DeviceQueries::AskTogether(const std::u16string& address, std::span<const Question> questions) const {
    std::vector<std::future<std::string>> replies;
    for (const auto& [szOID, mode] : questions) replies.push_back(std::async(&DeviceQueries::SnmpGet, this, address, szOID, mode));
    std::vector<std::string> answers;
    for (std::future<std::string>& reply : replies) answers.push_back(reply.get());
    return answers;
}

std::string DeviceQueries::QueryDeviceHostName(const std::u16string& address) const { return FindFirst(AskTogether(address, HOST_NAMES)); }

std::string DeviceQueries::AskModelName(const std::u16string& address) const { return SnmpGet(address, OID_MAKER_MODEL, MODE_4); }
std::string DeviceQueries::AskDeviceDescription(const std::u16string& address) const { return SnmpGet(address, OID_DESCRIPTION, MODE_4); }

std::optional<bool> DeviceQueries::AskColour(const std::u16string& address) const {
    const std::string answer = SnmpGet(address, OID_SUPPLY3, MODE_2);
    return answer.empty() ? std::nullopt : std::optional(IsColourSupply(std::atoi(answer.c_str())));
}

void DeviceQueries::QueryDeviceDetails(NetworkDevice& device) const {
    std::vector<Question> questions = {{OID_CONTACT, MODE_4}, {OID_LOCATION, MODE_4}, {OID_SERIAL, MODE_4}, {OID_MAKER_SERIAL, MODE_4},
                                       {MEDIA_PATH2, MODE_2}, {MEDIA_PATH3, MODE_2},  {OID_SUPPLY3, MODE_2}};
    enum { CONTACT, LOCATION, SERIAL, MAKER_SERIAL, PATH2, PATH3, SUPPLY3, FIRST_HOST_NAME };
    questions.insert(questions.end(), std::begin(HOST_NAMES), std::end(HOST_NAMES));
    const std::vector<std::string> answers = AskTogether(device.address, questions);
    if (const std::string name = FindFirst(std::span(answers).subspan(FIRST_HOST_NAME)); !name.empty()) device.hostName = Widen(name);
    device.contact = Widen(answers[CONTACT]);
    device.location = Widen(answers[LOCATION]);
    device.serial = Widen(answers[answers[SERIAL].empty() ? MAKER_SERIAL : SERIAL]);
    device.duplex = !answers[PATH2].empty() || !answers[PATH3].empty();
    if (!device.colour) device.colour = IsColourSupply(std::atoi(answers[SUPPLY3].c_str()));
    device.type = m_texts.at(*device.duplex ? TEXT_TYPE_DOUBLE_SIDED : TEXT_TYPE_SINGLE_SIDED) + TYPE_SEPARATOR +
                  m_texts.at(*device.colour ? TEXT_TYPE_COLOUR : TEXT_TYPE_BLACK_AND_WHITE);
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
