#include <algorithm>
#include <cstring>
#include <string>
#include "common/Files.h"
#include "common/InternetHandle.h"
#include "common/TextConvert.h"
#include "modeldata/ModelLookup.h"
#include "platform/shell.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/WebHelp.h"

namespace {
constexpr WORD ENGLISH_LOCALE = 1033, JAPANESE_LOCALE = 1041;
constexpr struct {
    BYTE bLanguage;
    WORD wLocale;
} HELP_LOCALES[] = {{7, 1031},  {9, ENGLISH_LOCALE}, {10, 3082}, {12, 1036}, {16, 1040},  {17, JAPANESE_LOCALE},
                    {18, 1042}, {19, 1043},          {22, 2070}, {25, 1049}, {192, 2052}, {193, 1028}};

constexpr struct {
    BYTE bLanguage;
    char szCode[3];
} LOGIN_HELP_CODES[] = {{1, "AR"},  {5, "CZ"},  {6, "DA"},  {7, "DE"},  {8, "GR"},  {10, "ES"},  {11, "FI"}, {12, "FR"},
                        {13, "HE"}, {14, "HU"}, {16, "IT"}, {17, "JP"}, {18, "KO"}, {19, "NL"},  {20, "NO"}, {21, "PO"},
                        {22, "PT"}, {24, "RO"}, {25, "RU"}, {29, "SW"}, {31, "TU"}, {192, "CS"}, {193, "CT"}};

// The row of a table for a language, or null.
const auto* FindLanguage(const auto& rows, LANGID wLanguage) {
    const auto pRow = std::ranges::find(rows, static_cast<BYTE>(wLanguage), [](const auto& row) { return row.bLanguage; });
    return pRow == std::end(rows) ? nullptr : pRow;
}

std::u16string GetFileName(const MD_HELPFILE& entry) {
    std::u16string name(std::size(entry.FileName), u'\0');
    std::memcpy(name.data(), &entry.FileName, sizeof entry.FileName);
    name.resize(std::min(name.find(u'\0'), name.size()));
    return name;
}

// The compiled files of this system end in "86.CHM", whatever the model's table says. Empty for another kind of file.
std::u16string GetCompiledHelpName(const MD_HELPFILE& entry) {
    std::u16string name = GetFileName(entry);
    SIZE_T nEnding = name.find(u".chm");
    if (nEnding == name.npos) nEnding = name.find(u".CHM");
    if (nEnding == name.npos || nEnding < 2) return {};
    name.replace(nEnding - 2, name.npos, u"86.CHM");
    name.resize(std::min(name.size(), std::size(entry.FileName)));
    return name;
}
}

// ---- the help of the property sheets --------------------------------------------------------------------------------------------

const WCHAR* CPrinterData::GetHelpFile() {
    BuildHelpFilePath(GetDialogLanguage());
    return m_szHelpFile;
}

void CPrinterData::SetHelpFile(const WCHAR* szFileName) {
    CopyStringWW(m_szHelpFile, std::size(m_szHelpFile), szFileName);
    CopyStringAW(m_szHelpFileA, std::size(m_szHelpFileA), szFileName, FALSE);
}

const MD_HELPFILE* CPrinterData::FindHelpFile(WORD wLocale) {
    const std::optional<WORD> index = FindRecord<MD_HELPFILE>(*this, [=](const auto& entry) { return entry.LocaleID == wLocale; });
    return index ? GetRecord<MD_HELPFILE>(*this, *index) : nullptr;
}

BOOL CPrinterData::BuildHelpFilePath(WORD wLanguageID) {
    const MD_BASE* pModel = GetModelHeader();
    if (pModel && pModel->Flags3.HelpSupport) {
        const auto* pLocale = FindLanguage(HELP_LOCALES, wLanguageID);
        const WORD wLocale = pLocale ? pLocale->wLocale : ENGLISH_LOCALE;
        if (const MD_HELPFILE* pEntry = FindHelpFile(wLocale)) {
            const std::u16string name = wLocale == JAPANESE_LOCALE ? GetCompiledHelpName(*pEntry) : GetFileName(*pEntry);
            if (wLocale == JAPANESE_LOCALE && name.empty()) return FALSE;
            SetHelpFile(name.c_str());
            if (OpenForReading((m_szDriverDirectory + name).c_str())) return TRUE;
        }
        if (const MD_HELPFILE* pEntry = FindHelpFile(ENGLISH_LOCALE)) {
            const std::u16string name = GetCompiledHelpName(*pEntry);
            if (name.empty()) return FALSE;
            SetHelpFile(name.c_str());
            return TRUE;
        }
    }
    SetHelpFile(!pModel || pModel->Flags2.ThreeDDataType == 1 ? u"QVZQGEN.HLP" : u"QVGEN.HLP");
    return FALSE;
}

// ---- the help of the print-management login ----------------------------------------------------------------------------------------

void CPrinterData::GetLoginHelpFilePath(char* szPath) {
    const MD_BASE* pModel = GetModelHeader();
    const auto* pCode = FindLanguage(LOGIN_HELP_CODES, GetDialogLanguage());
    const auto writePath = [&](const char* szCode) {
        WCHAR szWidePath[MAX_PATH];
        FormatW(szWidePath, MAX_PATH, u"%sQVG%s%S86.CHM", m_szDriverDirectory, pModel && pModel->Flags1.OEM_ID ? u"O" : u"K", szCode);
        CopyStringAW(szPath, MAX_PATH, szWidePath, FALSE);
        return static_cast<bool>(OpenForReading(szWidePath));
    };
    if (!pCode || !writePath(pCode->szCode)) writePath("EN");
}

// ---- help on the maker's site -----------------------------------------------------------------------------------------------------------

BOOL CPrinterData::ShowWebHelp(DWORD dwLanguageID, const char* szTopic, const char*) {
    constexpr DWORD PATIENCE = 2500;                // milliseconds
    constexpr std::intptr_t LARGEST_FAILURE = 32;   // what ShellExecute answers above it is a success
    const std::u16string host = GetWebHelpHost();
    if (host.empty() || !IsHostReachable(host.c_str(), 443, u"/", PATIENCE, nullptr)) return FALSE;
    const std::u16string address = GetWebHelpAddress(GetModelHeader(), dwLanguageID, szTopic);
    return !address.empty() &&
           reinterpret_cast<std::intptr_t>(ShellExecuteW(nullptr, nullptr, address.c_str(), nullptr, nullptr, SW_SHOW)) > LARGEST_FAILURE;
}

// Whatever the server answers.
BOOL CPrinterData::IsHostReachable(const WCHAR* szHost, WORD wPort, const WCHAR* szPath, DWORD dwTimeout, DWORD* pdwStatus) {
    const InternetHandle hSession(WinHttpOpen(u"ConnectivityProbe/1.0", WINHTTP_ACCESS_TYPE_AUTOMATIC_PROXY, nullptr, nullptr, 0));
    const int nTimeout = static_cast<int>(dwTimeout);
    if (!hSession || !WinHttpSetTimeouts(hSession.get(), nTimeout, nTimeout, nTimeout, nTimeout)) return FALSE;
    const InternetHandle hConnection(WinHttpConnect(hSession.get(), szHost, wPort, 0));
    if (!hConnection) return FALSE;
    const DWORD dwFlags = wPort == INTERNET_DEFAULT_HTTPS_PORT ? WINHTTP_FLAG_SECURE : 0;
    const InternetHandle hRequest(WinHttpOpenRequest(hConnection.get(), u"HEAD", szPath, nullptr, nullptr, nullptr, dwFlags));
    if (!hRequest || !WinHttpSendRequest(hRequest.get(), nullptr, 0, nullptr, 0, 0, 0)) return FALSE;
    if (!WinHttpReceiveResponse(hRequest.get(), nullptr)) return FALSE;
    DWORD cbStatus = sizeof *pdwStatus;
    if (pdwStatus)
        WinHttpQueryHeaders(hRequest.get(), WINHTTP_QUERY_STATUS_CODE | WINHTTP_QUERY_FLAG_NUMBER, nullptr, pdwStatus, &cbStatus, nullptr);
    return TRUE;
}
