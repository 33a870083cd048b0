#include "common/StringTable.h"
#include <algorithm>
#include <cstring>
#include <limits>

namespace {
constexpr WCHAR BYTE_ORDER_MARK = 0xFEFF;

bool IsLineEnd(WCHAR ch) { return ch == '\r' || ch == '\n'; }
bool IsBlank(WCHAR ch) { return ch == ' ' || ch == '\t'; }
bool IsDigit(WCHAR ch) { return ch >= '0' && ch <= '9'; }
}

StringTable::StringTable(const void* pText, DWORD cbText, bool bWide)
    : m_pText(pText),
      m_nLength(static_cast<LONG>(std::min<DWORD>(bWide ? cbText / sizeof(WCHAR) : cbText, std::numeric_limits<LONG>::max()))),
      m_bWide(bWide) {}

WCHAR StringTable::operator[](LONG nIndex) const {
    return m_bWide ? static_cast<const WCHAR*>(m_pText)[nIndex] : static_cast<const BYTE*>(m_pText)[nIndex];
}

bool StringTable::IsLineStart(LONG nIndex) const {
    return nIndex == 0 || IsLineEnd((*this)[nIndex - 1]) || (nIndex == 1 && (*this)[0] == BYTE_ORDER_MARK);
}

bool StringTable::IsAt(LONG nIndex, const char* szText) const {
    for (; *szText; ++szText, ++nIndex)
        if (nIndex >= m_nLength || (*this)[nIndex] != static_cast<BYTE>(*szText)) return false;
    return true;
}

LONG StringTable::FindSection(LANGID wLanguage) const {
    const auto known = std::ranges::find(m_foundSections, wLanguage, &std::pair<LANGID, LONG>::first);
    if (known != m_foundSections.end()) return known->second;
    const LONG nSection = SeekSection(wLanguage);
    m_foundSections.emplace_back(wLanguage, nSection);
    return nSection;
}

LONG StringTable::SeekSection(LANGID wLanguage) const {
    char szHeader[7];
    const LONG cchHeader = FormatA(szHeader, sizeof szHeader, "[%04x]", wLanguage);
    for (LONG i = 0; i <= m_nLength - cchHeader; ++i)
        if ((*this)[i] == '[' && IsLineStart(i) && IsAt(i, szHeader)) return i + cchHeader;
    return NO_SECTION;
}

// Each number stands at the start of a line, behind any zeros and blanks.
auto StringTable::ReadSection(LONG nStart) const -> std::shared_ptr<const Section> {
    auto pSection = std::make_shared<Section>(Section{nStart, {}});
    bool bQuoted = false;
    for (LONG i = nStart; i < m_nLength && !((*this)[i] == '[' && IsLineStart(i)); ++i) {
        if (!bQuoted && IsLineStart(i)) {
            LONG nDigit = i;
            while (nDigit < m_nLength - 1 && (IsBlank((*this)[nDigit]) || ((*this)[nDigit] == '0' && IsDigit((*this)[nDigit + 1]))))
                ++nDigit;
            LONGLONG llStringID = 0;
            LONG nEnd = nDigit;
            for (; nEnd < m_nLength && IsDigit((*this)[nEnd]); ++nEnd)
                llStringID = std::min<LONGLONG>(llStringID * 10 + ((*this)[nEnd] - '0'), std::numeric_limits<LONG>::max());
            if (nEnd > nDigit) pSection->keys.push_back({static_cast<LONG>(llStringID), nDigit});
        }
        if ((*this)[i] == '"') bQuoted = !bQuoted;
    }
    std::ranges::stable_sort(pSection->keys, {}, &Key::nStringID);
    return pSection;
}

LONG StringTable::FindKey(LONG nSection, LONG nStringID) const {
    if (!m_pSection || m_pSection->nStart != nSection) m_pSection = ReadSection(nSection);
    const auto found = std::ranges::lower_bound(m_pSection->keys, nStringID, {}, &Key::nStringID);
    return found != m_pSection->keys.end() && found->nStringID == nStringID ? found->nIndex : -1;
}

// Texts may go on in a further pair of quotes, on the next line too. The quote that opens it, or -1.
LONG StringTable::FindNextPart(LONG nQuote) const {
    LONG i = nQuote + 1;
    while (i < m_nLength && (IsBlank((*this)[i]) || IsLineEnd((*this)[i]))) ++i;
    return i < m_nLength && (*this)[i] == '"' ? i : -1;
}

LONG StringTable::GetString(LONG nSection, LONG nStringID, WCHAR* szText, LONG cchText) const {
    if (!szText || cchText < 1) return -1;
    szText[0] = 0;
    if (nSection < 0) return -1;
    LONG i = FindKey(nSection, nStringID);
    if (i < 0) return -1;
    while (i < m_nLength - 2 && (*this)[i] != '"') ++i;
    if (i >= m_nLength - 2) return -1;

    LONG cch = 0;
    for (++i; i < m_nLength - 1 && cch < cchText - 1; ++i) {
        if ((*this)[i] != '"')
            szText[cch++] = (*this)[i];
        else if ((i = FindNextPart(i)) < 0)
            break;
    }
    szText[cch] = 0;
    return cch;
}
