#include "modeldata/SectionedText.h"
#include <algorithm>
#include "common/Files.h"
#include "modeldata/ModelText.h"

static constexpr std::u16string_view BLANKS = u" \t", LINE_ENDS = u"\r\n";

static std::u16string InCapitals(std::u16string_view text) {
    std::u16string capitals(text);
    for (WCHAR& ch : capitals) ch = towupper(ch);
    return capitals;
}

static SIZE_T FindLineEnd(std::u16string_view text, SIZE_T nStart) { return std::min(text.find_first_of(LINE_ENDS, nStart), text.size()); }

// ---- reading ------------------------------------------------------------------------------------------------------------
bool SectionedText::ReadTextFile(const WCHAR* szPath) {
    constexpr WCHAR BYTE_ORDER_MARK = 0xFEFF;
    std::vector<BYTE> bytes;
    if (!ReadFileBytes(szPath, &bytes)) return false;
    std::u16string text(bytes.size() / sizeof(WCHAR), u'\0');
    std::copy_n(bytes.data(), text.size() * sizeof(WCHAR), reinterpret_cast<BYTE*>(text.data()));
    if (!text.starts_with(BYTE_ORDER_MARK)) return false;
    m_text = text.substr(1);
    CollectSections();
    return true;
}

void SectionedText::CollectSections() {
    m_sections.clear();
    m_pSection = nullptr;
    SIZE_T nEnd;
    for (SIZE_T nOpen = m_text.find(u'['); nOpen < m_text.size(); nOpen = nEnd) {
        nEnd = std::min(m_text.find(u'[', nOpen + 1), m_text.size());
        const bool bLineStart = nOpen == 0 || LINE_ENDS.find(m_text[nOpen - 1]) != LINE_ENDS.npos;
        const SIZE_T nClose = m_text.find_first_of(u"]\r\n", nOpen);
        if (!bLineStart || nClose >= nEnd || m_text[nClose] != u']') continue;
        const auto [entry, bNew] = m_sections.try_emplace(InCapitals({&m_text[nOpen + 1], nClose - nOpen - 1}), Section{nEnd, {}});
        if (bNew) CollectKeys(nClose + 1, &entry->second);
    }
}

// A key stands at the very start of a line, with nothing but blanks between it and its equals sign.
void SectionedText::CollectKeys(SIZE_T nStart, Section* pSection) const {
    const auto body = std::u16string_view(m_text).substr(0, pSection->nEnd);
    for (SIZE_T nLineEnd = FindLineEnd(body, nStart); nLineEnd < body.size();) {
        const SIZE_T nLine = nLineEnd + 1;
        nLineEnd = FindLineEnd(body, nLine);
        std::u16string_view line = body.substr(nLine, nLineEnd - nLine);
        line = line.substr(0, line.find(u"//"));
        const SIZE_T nEquals = line.find(u'=');
        if (nEquals == line.npos) continue;
        const std::u16string_view key = line.substr(0, nEquals);
        pSection->keys.try_emplace(InCapitals(key.substr(0, key.find_last_not_of(BLANKS) + 1)), nLine + nEquals + 1);
    }
}

// ---- asking ---------------------------------------------------------------------------------------------------------------
bool SectionedText::FindSection(std::u16string_view name) {
    const auto found = m_sections.find(InCapitals(name));
    m_pSection = found == m_sections.end() ? nullptr : &found->second;
    return m_pSection;
}

std::u16string_view SectionedText::FindKey(std::u16string_view key) const {
    if (!m_pSection) return {};
    const auto found = m_pSection->keys.find(InCapitals(key));
    if (found == m_pSection->keys.end()) return {};
    return std::u16string_view(m_text).substr(found->second, m_pSection->nEnd - found->second);
}

std::u16string SectionedText::GetKeyString(std::u16string_view key) const {
    std::u16string value;
    bool bQuoted = false;
    for (std::u16string_view rest = FindKey(key); !rest.empty();) {
        const SIZE_T nLineEnd = FindLineEnd(rest, 0);
        const std::u16string_view line = rest.substr(0, nLineEnd);
        value += line;
        bQuoted ^= std::count(line.begin(), line.end(), u'"') & 1;
        rest.remove_prefix(std::min(nLineEnd + (rest.substr(nLineEnd).starts_with(u"\r\n") ? 2 : 1), rest.size()));

        const SIZE_T nLast = line.find_last_not_of(BLANKS);
        const WCHAR chLast = nLast == line.npos ? u'\0' : line[nLast];
        if (chLast == u'"') {
            const SIZE_T nNext = rest.find_first_not_of(BLANKS);
            if (nNext == rest.npos || rest[nNext] != u'"') break;
            value.resize(value.size() - line.size() + nLast);   // both quotes between the two pieces go
            rest.remove_prefix(nNext + 1);
            bQuoted = true;
        } else if (!bQuoted && chLast != u',') {
            break;
        }
    }
    return std::u16string(TrimBlanks(value));
}

std::optional<LONGLONG> SectionedText::GetKeyNumber(std::u16string_view key, int nField, LONGLONG llDefault) const {
    std::u16string_view text = FindKey(key);
    if (!text.data()) return {};
    for (; nField > 0; --nField) {
        const SIZE_T nNext = text.find_first_of(u",=");
        if (nNext == text.npos || text[nNext] == u'=') return {};
        text.remove_prefix(nNext + 1);
    }
    LONGLONG llNumber = llDefault;
    ToNumber(TrimBlanks(text.substr(0, FindLineEnd(text, 0))), &llNumber);
    return llNumber;
}
