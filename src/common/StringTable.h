// One "Strings" resource: sections headed by a language in brackets, and in them lines of a number and a quoted text.
// It is a view of the resource's data, which somebody else keeps alive.
#pragma once
#include <memory>
#include <optional>
#include <vector>
#include "platform/base.h"

class StringTable {
public:
    static constexpr LONG NO_SECTION = -1;

    StringTable() = default;
    StringTable(const void* pText, DWORD cbText, bool bWide);

    bool IsLoaded() const { return m_pText != nullptr; }
    bool IsWide() const { return m_bWide; }
    LONG GetLength() const { return m_nLength; }   // in characters
    WCHAR operator[](LONG nIndex) const;           // 8-bit characters keep their value

    LONG FindSection(LANGID wLanguage) const;   // where the section's text starts, or NO_SECTION
    // Copies at most cchText - 1 characters. Answers their number, or -1 with an empty text.
    LONG GetString(LONG nSection, LONG nStringID, WCHAR* szText, LONG cchText) const;

private:
    struct Key {
        LONG nStringID, nIndex;
    };
    struct Section {
        LANGID wLanguage;
        LONG nStart;
        std::vector<Key> keys;   // by id, the first of two alike in front
    };
    struct Index;

    bool IsLineStart(LONG nIndex) const;
    std::optional<LANGID> ReadLanguage(LONG nBracket) const;
    template<class Character>
    Section ReadSection(const Character* pText, LANGID wLanguage, LONG nStart, LONG* pnEnd) const;
    const Index& GetIndex() const;
    LONG FindKey(LONG nSection, LONG nStringID) const;
    template<class Character>
    LONG FindNextPart(const Character* pText, LONG nQuote) const;
    template<class Character>
    LONG CopyText(const Character* pText, LONG nKey, WCHAR* szText, LONG cchText) const;   // what stands behind the key, in quotes

    const void* m_pText = nullptr;
    LONG m_nLength = 0;
    bool m_bWide = false;
    mutable std::shared_ptr<const Index> m_pIndex;
};
