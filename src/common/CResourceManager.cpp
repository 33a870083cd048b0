#include "common/CResourceManager.h"
#include <algorithm>
#include <cstring>
#include "common/Languages.h"

namespace {
constexpr WCHAR BYTE_ORDER_MARK = 0xFEFF, SWAPPED_BYTE_ORDER_MARK = 0xFFFE;
constexpr LONG LONGEST_STRING = 400;
constexpr WORD PORTUGUESE_PORTUGAL_TABLE_ID = 194;

constexpr struct {
    Language language;
    WORD wTableID;
} LANGUAGE_TABLES[] = {{LANG_ARABIC, 152},
                       {LANG_CATALAN, 197},
                       {LANG_CZECH, 183},
                       {LANG_DANISH, 180},
                       {LANG_GERMAN, 172},
                       {LANG_GREEK, 190},
                       {LANG_SPANISH, 173},
                       {LANG_FINNISH, 181},
                       {LANG_FRENCH, 171},
                       {LANG_HEBREW, 179},
                       {LANG_HUNGARIAN, 153},
                       {LANG_ITALIAN, 175},
                       {LANG_JAPANESE, 184},
                       {LANG_KOREAN, 185},
                       {LANG_DUTCH, 176},
                       {LANG_NORWEGIAN, 182},
                       {LANG_POLISH, 156},
                       {LANG_PORTUGUESE, 174},
                       {LANG_ROMANIAN, 195},
                       {LANG_RUSSIAN, 151},
                       {LANG_SWEDISH, 154},
                       {LANG_THAI, 189},
                       {LANG_TURKISH, 188},
                       {LANG_VIETNAMESE, 198},
                       {LANG_CHINESE_SIMPLIFIED, 186},
                       {LANG_CHINESE_TRADITIONAL, 187}};

struct ResourceData {
    const void* pData = nullptr;
    DWORD cbData = 0;
};
ResourceData LockData(HMODULE hModule, HRSRC hResource) {
    HGLOBAL hData = hResource ? LoadResource(hModule, hResource) : nullptr;
    const void* pData = hData ? LockResource(hData) : nullptr;
    return {pData, pData ? SizeofResource(hModule, hResource) : 0};
}

// An empty table for a resource that is missing or of the other byte order.
StringTable LoadTable(HMODULE hModule, WORD wResourceID, const char* szType) {
    const auto [pData, cbData] = LockData(hModule, FindResourceA(hModule, MakeIntResourceA(wResourceID), szType));
    if (!pData) return {};
    WCHAR chFirst = 0;
    std::memcpy(&chFirst, pData, std::min<SIZE_T>(cbData, sizeof chFirst));
    if (chFirst == SWAPPED_BYTE_ORDER_MARK) return {};
    return {pData, cbData, chFirst == BYTE_ORDER_MARK};
}

LONG ReadString(const StringTable& table, LONG nSection, LONG nStringID, WCHAR* szText, LONG cchText, BYTE* pbWide) {
    const LONG cch = table.GetString(nSection, nStringID, szText, cchText);
    if (cch >= 0 && pbWide) *pbWide = table.IsWide();
    return cch;
}
}

CResourceManager::CResourceManager() : m_wLanguage(FindUILanguage()), m_wUILanguage(m_wLanguage) {}

WORD CResourceManager::GetLanguageTableID(LANGID wLanguage) {
    if (wLanguage == PORTUGUESE_PORTUGAL) return PORTUGUESE_PORTUGAL_TABLE_ID;
    for (const auto& table : LANGUAGE_TABLES)
        if (table.language == ::GetLanguage(wLanguage)) return table.wTableID;
    return DEFAULT_TABLE_ID;
}

BOOL CResourceManager::LoadStringTable(HMODULE hModule, WORD wResourceID, const char* szType) {
    const StringTable table = LoadTable(hModule, wResourceID, szType);
    if (!table.IsLoaded()) return FALSE;
    m_main.Load(table);
    (table.IsWide() ? m_loadedWide : m_loadedBytes) = table;
    return TRUE;
}

BOOL CResourceManager::LoadSubStringTable(HMODULE hModule, WORD wResourceID, const char* szType) {
    const StringTable table = LoadTable(hModule, wResourceID, szType);
    if (table.IsLoaded() && !table.IsWide()) m_subBytes = table;   // the other form is never read
    return table.IsLoaded();
}

BOOL CResourceManager::LoadExtStringTable(HMODULE hModule, WORD wResourceID, const char* szType) {
    const StringTable table = LoadTable(hModule, wResourceID, szType);
    if (table.IsLoaded()) m_ext.Load(table);
    return table.IsLoaded();
}

BOOL CResourceManager::LoadExtStringTableW(HMODULE hModule, const WCHAR* szResource, const WCHAR* szType) {
    const auto [pData, cbData] = LockData(hModule, FindResourceW(hModule, szResource, szType));
    if (pData) m_ext.Load({pData, cbData, true});
    return pData != nullptr;
}

LANGID CResourceManager::Table::SelectLanguage(LANGID wLanguage) {
    LONG nFound = bytes.FindSection(wLanguage);
    if (nFound != StringTable::NO_SECTION) {
        nByteSection = nFound;
        nWideSection = StringTable::NO_SECTION;
        return wLanguage;
    }
    nFound = wide.FindSection(wLanguage);
    if (nFound != StringTable::NO_SECTION) {
        nByteSection = StringTable::NO_SECTION;
        nWideSection = nFound;
        return wLanguage;
    }
    return wLanguage > 0xFF ? SelectLanguage(wLanguage & 0xFF) : 0;
}

BOOL CResourceManager::SelectLanguage(LANGID wLanguage) {
    const LANGID wFound = m_main.SelectLanguage(wLanguage);
    if (!wFound) return FALSE;
    m_wLanguage = wFound;
    m_bWide = m_main.nWideSection != StringTable::NO_SECTION;
    return TRUE;
}

BOOL CResourceManager::SelectExtLanguage(LANGID wLanguage) { return m_ext.SelectLanguage(wLanguage) != 0; }

LONG CResourceManager::GetString(LONG nStringID, WCHAR* szText, LONG cchText, BYTE* pbWide) const {
    cchText = std::min(cchText, LONGEST_STRING + 1);
    return m_bWide ? ReadString(m_main.wide, m_main.nWideSection, nStringID, szText, cchText, pbWide)
                   : ReadString(m_main.bytes, m_main.nByteSection, nStringID, szText, cchText, pbWide);
}

// A UTF-16 table is only read beside a main table of that form.
LONG CResourceManager::GetExtString(LONG nStringID, WCHAR* szText, LONG cchText, BYTE* pbWide) const {
    return m_bWide && m_ext.nWideSection != StringTable::NO_SECTION
               ? ReadString(m_ext.wide, m_ext.nWideSection, nStringID, szText, cchText, pbWide)
               : ReadString(m_ext.bytes, m_ext.nByteSection, nStringID, szText, cchText, pbWide);
}

// The table's last byte is its terminator, and the last character copied gives way to the text's own.
LONG CResourceManager::GetSubText(LONG, WCHAR* szText, LONG cchText) const {
    if (!szText || cchText < 1) return -1;
    szText[0] = 0;
    if (!m_subBytes.IsLoaded()) return -1;
    const LONG cch = std::min(cchText, std::max(m_subBytes.GetLength() - 1, 0));
    for (LONG i = 0; i < cch; ++i) szText[i] = m_subBytes[i];
    szText[std::max(cch - 1, 0)] = 0;
    return cch;
}

void CResourceManager::ResetSection() {
    if (m_bWide)
        m_main.wide = m_loadedWide;
    else
        m_main.bytes = m_loadedBytes;
}
