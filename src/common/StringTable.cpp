#include "common/StringTable.h"
#include <algorithm>
#include <limits>
#include <mutex>
#include <string_view>

namespace {
constexpr WCHAR BYTE_ORDER_MARK = 0xFEFF;
constexpr LONG HEADER_LENGTH = 6;   // of "[0409]"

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

std::optional<LANGID> StringTable::ReadLanguage(LONG nBracket) const {
    static constexpr std::string_view DIGITS = "0123456789abcdef";
    if (m_nLength - nBracket < HEADER_LENGTH || (*this)[nBracket + HEADER_LENGTH - 1] != ']') return {};
    SIZE_T nLanguage = 0;
    for (LONG i = nBracket + 1; i < nBracket + HEADER_LENGTH - 1; ++i) {
        const WCHAR ch = (*this)[i];
        const SIZE_T nDigit = ch < 0x80 ? DIGITS.find(static_cast<char>(ch)) : DIGITS.npos;
        if (nDigit == DIGITS.npos) return {};
        nLanguage = nLanguage << 4 | nDigit;
    }
    return static_cast<LANGID>(nLanguage);
}

// Each number stands at the start of a line, behind any zeros and blanks.
template<class Character>
auto StringTable::ReadSection(const Character* pText, LANGID wLanguage, LONG nStart, LONG* pnEnd) const -> Section {
    Section section{wLanguage, nStart, {}};
    const auto addKey = [&](LONG nDigit) {
        while (nDigit < m_nLength - 1 && (IsBlank(pText[nDigit]) || (pText[nDigit] == '0' && IsDigit(pText[nDigit + 1])))) ++nDigit;
        LONGLONG llStringID = 0;
        LONG nEnd = nDigit;
        for (; nEnd < m_nLength && IsDigit(pText[nEnd]); ++nEnd)
            llStringID = std::min<LONGLONG>(llStringID * 10 + (pText[nEnd] - '0'), std::numeric_limits<LONG>::max());
        if (nEnd > nDigit) section.keys.push_back({static_cast<LONG>(llStringID), nDigit});
    };
    bool bQuoted = false, bLineStart = IsLineStart(nStart);
    LONG i = nStart;
    for (; i < m_nLength; ++i) {
        const WCHAR ch = pText[i];
        if (bLineStart && ch == '[') break;
        if (bLineStart && !bQuoted) addKey(i);
        bQuoted ^= ch == '"';
        bLineStart = IsLineEnd(ch);
    }
    std::ranges::stable_sort(section.keys, {}, &Key::nStringID);
    *pnEnd = i;
    return section;
}

// Where everything stands in a text. Tables of the same resource share it, as long as one of them is there.
struct StringTable::Index {
    const void* pText;
    LONG nLength;
    bool bWide;
    std::vector<Section> sections;
};

auto StringTable::GetIndex() const -> const Index& {
    if (m_pIndex) return *m_pIndex;
    static std::mutex csIndexes;
    static std::vector<std::weak_ptr<const Index>> indexes;
    const std::lock_guard lock(csIndexes);
    std::erase_if(indexes, [](const auto& pIndex) { return pIndex.expired(); });
    for (const auto& pKnown : indexes) {
        auto pIndex = pKnown.lock();
        if (!pIndex || pIndex->pText != m_pText || pIndex->nLength != m_nLength || pIndex->bWide != m_bWide) continue;
        m_pIndex = std::move(pIndex);
        return *m_pIndex;
    }
    auto pIndex = std::make_shared<Index>(Index{m_pText, m_nLength, m_bWide, {}});
    const auto readSection = [this](LANGID wLanguage, LONG* pnPlace) {
        const LONG nStart = *pnPlace + HEADER_LENGTH;
        return m_bWide ? ReadSection(static_cast<const WCHAR*>(m_pText), wLanguage, nStart, pnPlace)
                       : ReadSection(static_cast<const BYTE*>(m_pText), wLanguage, nStart, pnPlace);
    };
    for (LONG i = 0; i < m_nLength;) {
        const std::optional<LANGID> language = (*this)[i] == '[' && IsLineStart(i) ? ReadLanguage(i) : std::nullopt;
        if (language)
            pIndex->sections.push_back(readSection(*language, &i));
        else
            ++i;
    }
    indexes.push_back(pIndex);
    m_pIndex = std::move(pIndex);
    return *m_pIndex;
}

LONG StringTable::FindSection(LANGID wLanguage) const {
    if (!IsLoaded()) return NO_SECTION;
    const auto& sections = GetIndex().sections;
    const auto found = std::ranges::find(sections, wLanguage, &Section::wLanguage);
    return found == sections.end() ? NO_SECTION : found->nStart;
}

LONG StringTable::FindKey(LONG nSection, LONG nStringID) const {
    const auto& sections = GetIndex().sections;
    const auto section = std::ranges::find(sections, nSection, &Section::nStart);
    if (section == sections.end()) return -1;
    const auto found = std::ranges::lower_bound(section->keys, nStringID, {}, &Key::nStringID);
    return found != section->keys.end() && found->nStringID == nStringID ? found->nIndex : -1;
}

// Texts may go on in a further pair of quotes, on the next line too. The quote that opens it, or -1.
template<class Character>
LONG StringTable::FindNextPart(const Character* pText, LONG nQuote) const {
    LONG i = nQuote + 1;
    while (i < m_nLength && (IsBlank(pText[i]) || IsLineEnd(pText[i]))) ++i;
    return i < m_nLength && pText[i] == '"' ? i : -1;
}

template<class Character>
LONG StringTable::CopyText(const Character* pText, LONG nKey, WCHAR* szText, LONG cchText) const {
    LONG i = nKey;
    while (i < m_nLength - 2 && pText[i] != '"') ++i;
    if (i >= m_nLength - 2) return -1;

    LONG cch = 0;
    for (++i; i < m_nLength - 1 && cch < cchText - 1; ++i) {
        if (pText[i] != '"')
            szText[cch++] = pText[i];
        else if ((i = FindNextPart(pText, i)) < 0)
            break;
    }
    szText[cch] = 0;
    return cch;
}

LONG StringTable::GetString(LONG nSection, LONG nStringID, WCHAR* szText, LONG cchText) const {
    if (!szText || cchText < 1) return -1;
    szText[0] = 0;
    const LONG nKey = nSection < 0 ? -1 : FindKey(nSection, nStringID);
    if (nKey < 0) return -1;
    return m_bWide ? CopyText(static_cast<const WCHAR*>(m_pText), nKey, szText, cchText)
                   : CopyText(static_cast<const BYTE*>(m_pText), nKey, szText, cchText);
}
