/*
 * Gathers what questions to devices need from the printer data once, in the constructor, so that
 * the const methods can serve several threads later without touching that data. Questions and
 * discovery use the stored credentials, and the text methods turn numbers and flags into the
 * printer's own wording. Once given up, it asks no device any more.
 */
#include "universal/search/DeviceQueries.h"
#include "common/TextConvert.h"
#include "printerdata/PrinterTexts.h"
#include "universal/UniversalTexts.h"

DeviceQueries::DeviceQueries(CPrinterData& printer) : DeviceQueries(printer, GetTextCodePage()) {}

DeviceQueries::DeviceQueries(CPrinterData& printer, UINT uDetailsCodePage)
    : m_discovery(printer.GetDriverDirectory()), m_credentials(SnmpCredentials::Read(printer)), m_uDetailsCodePage(uDetailsCodePage) {
    // The getters below look texts up with at(), which throws for one that isn't loaded here: a
    // text they newly need has to join this list.
    for (const WORD wText : {TEXT_TYPE_COLOUR, TEXT_STATUS_UNKNOWN, TEXT_STATUS_READY, TEXT_STATUS_PRINTING, TEXT_STATUS_WARMING_UP,
                             TEXT_TYPE_SINGLE_SIDED, TEXT_TYPE_DOUBLE_SIDED, TEXT_TYPE_BLACK_AND_WHITE})
        m_texts[wText] = GetPrinterText(printer, wText);
}

std::optional<std::string> DeviceQueries::Ask(const std::u16string& address, const DeviceQuestion& question) const {
    // Checked before each question, so a thread with several left runs through them quickly,
    // without the network.
    return m_bGivenUp ? std::nullopt : m_credentials.Ask(m_discovery, address, question.szOID, {question.nMode, 5, 1});
}

void DeviceQueries::Discover(HWND hwnd, UINT uMessage, bool bIPv6) const {
    // Version 3 identifies itself by a user, in place of the two communities.
    if (m_credentials.bVersion3) return m_discovery.DiscoverAsUser(hwnd, uMessage, bIPv6, m_credentials.GetUser());
    m_discovery.Discover(hwnd, uMessage, bIPv6, WidenText(m_credentials.readCommunity, GetTextCodePage()).c_str(),
                         WidenText(m_credentials.writeCommunity, GetTextCodePage()).c_str());
}

// The colour has to stay the last part: IsColourType() reads what follows the last separator.
std::u16string DeviceQueries::GetTypeText(bool bDuplex, bool bColour) const {
    return m_texts.at(bDuplex ? TEXT_TYPE_DOUBLE_SIDED : TEXT_TYPE_SINGLE_SIDED) + TYPE_SEPARATOR +
           m_texts.at(bColour ? TEXT_TYPE_COLOUR : TEXT_TYPE_BLACK_AND_WHITE);
}

// 1 and 2 are valid for DeviceInquiry, too, but have no text of their own and come out as unknown.
std::u16string DeviceQueries::GetStatusText(int nStatus) const {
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
