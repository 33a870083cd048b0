#include "reports/Analytics.h"
#include <zlib.h>
#include <algorithm>
#include <cstring>
#include "common/DebugLog.h"
#include "common/DriverKey.h"
#include "common/TextConvert.h"
#include "platform/kernel.h"
#include "platform/shell.h"
#include "reports/AnalyticsRequest.h"
#include "reports/ReportLabels.h"

namespace {

constexpr SIZE_T LONGEST_TEXT = 259, LONGEST_BODY = 2047;   // what the server takes

std::string ReadPropertyId(BOOL bPartner, DWORD dwPartnerCode) {
    constexpr DWORD PARTNER_WITH_OWN_REPORTS = 2;
    if (ReadDriverNumber("QZTELEMETRYTEST") == 1u) return ReadDriverText("UsageReportTestProperty");
    if (bPartner && dwPartnerCode == PARTNER_WITH_OWN_REPORTS) return ReadDriverText("UsageReportPartnerProperty");
    return ReadDriverText("UsageReportProperty");
}

// Always the same for the same user at the same computer, and of no use for finding out who and where that is.
std::string MakeClientId() {
    constexpr DWORD LONGEST_USER_NAME = 257;
    GUID uuid{};
    UuidCreateSequential(&uuid);
    BYTE abComputer[6];
    std::memcpy(abComputer, &uuid.Data4[2], sizeof abComputer);
    char szUser[LONGEST_USER_NAME] = {};
    DWORD cchUser = LONGEST_USER_NAME;
    if (!GetUserNameA(szUser, &cchUser)) szUser[0] = 0;
    char szIdentity[2 * sizeof abComputer + LONGEST_USER_NAME];
    const int cchIdentity = FormatA(szIdentity, sizeof szIdentity, "%02x%02x%02x%02x%02x%02x%s", abComputer[0], abComputer[1],
                                    abComputer[2], abComputer[3], abComputer[4], abComputer[5], szUser);
    const uLong uChecksum = crc32(0, reinterpret_cast<const Bytef*>(szIdentity), static_cast<uInt>(cchIdentity));
    return std::to_string(static_cast<LONG>(uChecksum));
}

// Null counts as empty.
std::string UrlEscape(const char* szText) {
    const std::string text = std::string(szText ? szText : "").substr(0, LONGEST_TEXT);
    std::string escaped(3 * text.size() + 1, '\0');
    auto cchEscaped = static_cast<DWORD>(escaped.size());
    if (::UrlEscapeA(text.c_str(), escaped.data(), &cchEscaped, URL_ESCAPE_SPACES_ONLY | URL_DONT_ESCAPE_EXTRA_INFO) != S_OK) return {};
    return escaped.c_str();
}

std::string MakeParameter(const char* szName, const std::string& text) {
    return text.empty() ? "" : "&" + std::string(szName) + "=" + UrlEscape(text.c_str());
}

// Office programs put their name before the document's. Nothing else of a title is reported: it may tell what the document is about.
std::string GetFileFormat(const std::string& title) {
    const SIZE_T nDot = title.rfind('.');
    const auto isLetterOrDigit = [](char ch) { return (ch >= '0' && ch <= '9') || (ch >= 'A' && ch <= 'Z') || (ch >= 'a' && ch <= 'z'); };
    if (nDot != title.npos && std::all_of(title.begin() + static_cast<std::ptrdiff_t>(nDot) + 1, title.end(), isLetterOrDigit))
        return title.substr(nDot);
    if (title.find(" - ") != title.npos && title.find("Microsoft ") != title.npos) return title.substr(0, title.find('-'));
    return "Others";
}

}   // namespace

DWORD Analytics::Setup(BOOL bPartner, DWORD dwPartnerCode) {
    m_hConnection.reset();
    m_hSession.reset();
    m_propertyId = ReadPropertyId(bPartner, dwPartnerCode);
    m_clientId = MakeClientId();
    const std::u16string host = WidenByValue(ReadDriverText("UsageReportHost"));
    SetLastError(ERROR_SUCCESS);
    if (host.empty() || m_propertyId.empty()) return ERROR_SUCCESS;
    m_hSession.reset(WinHttpOpen(u"QZ Telemetry/7.0", WINHTTP_ACCESS_TYPE_DEFAULT_PROXY, nullptr, nullptr, WINHTTP_FLAG_ASYNC));
    if (m_hSession) m_hConnection.reset(WinHttpConnect(m_hSession.get(), host.c_str(), INTERNET_DEFAULT_HTTPS_PORT, 0));
    return GetLastError();
}

// ---- settings -------------------------------------------------------------------------------------------------------------------------
void Analytics::SetSettings(const PD_MAIN* pMain, const DEVMODEW& devMode) {
    if (!pMain) return;
    m_settings = {.wColorMode = pMain->Color.nColorMode,
                  .wDuplex = pMain->Duplex.wDuplex,
                  .bTonerSaving = pMain->PrintFlags.bTonerSaving != 0,
                  .wPagesPerSheet = pMain->wPagesPerSheet,
                  .wPDL = pMain->wPDL,
                  .wCopies = pMain->wCopies,
                  .bCollate = pMain->PrintFlags.bCollate != 0,
                  .nPaperSize = devMode.dmPaperSize};
}

void Analytics::SendSettingsReport(const char* szCategory, const char* szAction) {
    SendEvents(szCategory, szAction,
               {{GetColorModeLabel(m_settings.wColorMode), "1"},
                {GetDuplexLabel(m_settings.wDuplex), "1"},
                {m_settings.bTonerSaving ? "Tonerlite: On" : "Tonerlite: Off", "1"},
                {"N-Up: " + std::to_string(m_settings.wPagesPerSheet), ""},
                {GetPDLLabel(m_settings.wPDL), "1"},
                {m_settings.bCollate ? "Collate: On" : "Collate: Off", "1"},
                {"Copies: " + std::to_string(m_settings.wCopies), ""},
                {GetPaperSizeLabel(m_settings.nPaperSize), ""}});
}

// ---- jobs -----------------------------------------------------------------------------------------------------------------------------
void Analytics::SetJobInfo(const char* szApplication, const char* szDocument, DWORD dwTotalPages, DWORD dwPrintedPages) {
    m_job = {szApplication, GetFileFormat(szDocument), dwTotalPages, dwPrintedPages};
}

void Analytics::SendJobReport(const char* szCategory, const char* szAction) {
    SendEvents(szCategory, szAction,
               {{"Total Pages: " + std::to_string(m_job.dwTotalPages), ""},
                {"Total Pages Printed: " + std::to_string(m_job.dwPrintedPages), ""},
                {m_job.application, ""},
                {"File Format: " + m_job.fileFormat, ""}});
}

// ---- what the server gets -------------------------------------------------------------------------------------------------------------
void Analytics::SendEvents(const char* szCategory, const char* szAction,
                           std::initializer_list<std::pair<std::string, const char*>> events) {
    for (const auto& [label, szValue] : events)
        if (!SendEvent({szCategory, szAction, label, szValue})) return;
}

BOOL Analytics::SendEvent(const ANALYTICS_EVENT& event) {
    return SendData("t=event&ec=" + UrlEscape(event.category.c_str()) + "&ea=" + UrlEscape(event.action.c_str()) +
                    MakeParameter("el", event.label) + MakeParameter("ev", event.value));
}

DWORD Analytics::SendPageView(const char* szPage) {
    SendData("t=pageview&dp=" + UrlEscape(szPage));
    return GetLastError();
}

DWORD Analytics::SendException(const char* szDescription, const char* szFatal) {
    SendData("t=exception&exd=" + UrlEscape(szDescription) + "&exf=" + UrlEscape(szFatal));
    return GetLastError();
}

BOOL Analytics::SendData(const std::string& hit) {
    DebugLogPrint("Analytics::SendData -Start- \n ");
    if (!m_hConnection) return TRUE;
    const std::string body = "v=1&tid=" + m_propertyId + "&cid=" + m_clientId + "&aip=1&" + hit;
    return AnalyticsRequest(m_hConnection.get()).Send(body.substr(0, LONGEST_BODY));
}
