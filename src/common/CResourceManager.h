// The localised texts of one object: up to three "Strings" resources of the maker's resource modules, and the language
// in which they are read. Whoever loads a table keeps its module loaded as long as texts are looked up.
#pragma once
#include "common/StringTable.h"
#include "platform/kernel.h"

class CResourceManager {
public:
    CResourceManager();   // in the user's language, with no table

    LANGID GetLanguage() const { return m_wLanguage; }   // of the section selected in the main table
    LANGID GetUILanguage() const { return m_wUILanguage; }
    bool HasStringTable() const { return m_main.bytes.IsLoaded() || m_main.wide.IsLoaded(); }

    // ---- loading. An 8-bit and a UTF-16 text can be loaded side by side; a new one replaces that of its own form.
    // FALSE leaves everything as it was. Select a language afterwards.
    static WORD GetLanguageTableID(LANGID wLanguage);   // the resource that holds a language's texts
    static constexpr WORD DEFAULT_TABLE_ID = 170;
    static constexpr WORD SUB_TABLE_ID = 273;
    BOOL LoadStringTable(HMODULE hModule, WORD wResourceID, const char* szType);
    BOOL LoadSubStringTable(HMODULE hModule, WORD wResourceID, const char* szType);
    BOOL LoadExtStringTable(HMODULE hModule, WORD wResourceID, const char* szType);
    BOOL LoadExtStringTableW(HMODULE hModule, const WCHAR* szResource, const WCHAR* szType);   // UTF-16 whatever it looks like

    // ---- the language. One without a section of its own is looked for by its primary language.
    BOOL SelectLanguage(LANGID wLanguage);
    BOOL SelectExtLanguage(LANGID wLanguage);

    // ---- texts: the number of characters, or -1 with an empty text. *pbWide tells the form of the table read.
    LONG GetString(LONG nStringID, WCHAR* szText, LONG cchText, BYTE* pbWide = nullptr) const;   // at most 400 characters
    LONG GetExtString(LONG nStringID, WCHAR* szText, LONG cchText, BYTE* pbWide = nullptr) const;
    LONG GetSubText(LONG nStringID, WCHAR* szText, LONG cchText) const;   // the whole sub table, whatever the id

    // ---- looking a text up in the default table while another is loaded: save after loading the default table,
    // restore, select a language, look up, reset, and select the former language again.
    void SaveSection() { m_savedBytes = m_main.bytes; }
    void RestoreSection() {
        m_savedBytes.FindSection(m_wLanguage);   // what it learns of its text stays for the next time
        m_main.bytes = m_savedBytes;
    }
    void ResetSection();

    static LANGID GetSystemDefaultLanguage();

private:
    // At most one of the two forms has a selected section.
    struct Table {
        StringTable bytes, wide;
        LONG nByteSection = StringTable::NO_SECTION, nWideSection = StringTable::NO_SECTION;

        void Load(const StringTable& text) { (text.IsWide() ? wide : bytes) = text; }
        LANGID SelectLanguage(LANGID wLanguage);   // the one found, or 0
    };

    static LANGID FindUILanguage();
    static LANGID MapChineseLanguage(LANGID wLanguage);
    static LANGID ApplyCatalanLanguage(LANGID wLanguage);
    static LANGID CheckUILanguageFont(LANGID wLanguage);

    LANGID m_wLanguage, m_wUILanguage;
    bool m_bWide = false;   // the form of the section last selected in the main table
    Table m_main, m_ext;
    StringTable m_loadedBytes, m_loadedWide, m_savedBytes;   // main tables put aside
    StringTable m_subBytes;
};
