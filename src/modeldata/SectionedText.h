// A UTF-16 text of sections "[NAME]" with lines "key = value". Names of sections and keys are blind to letter case.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include "platform/base.h"

class SectionedText {
public:
    bool ReadTextFile(const WCHAR* szPath);   // false when it can't be read or lacks its byte-order mark

    bool FindSection(std::u16string_view name);   // makes it the current one
    // The value of a key in the current section. Quoted texts may be continued with another one on the next line, and lists
    // go on behind a comma at the end of a line. Absent values are empty.
    std::u16string GetKeyString(std::u16string_view key) const;
    // The number in one of the fields between commas; the default where the field holds none. Nothing when key or field are absent.
    std::optional<LONGLONG> GetKeyNumber(std::u16string_view key, int nField, LONGLONG llDefault) const;

private:
    struct Section {
        SIZE_T nEnd;                             // it ends at the next opening bracket, wherever that stands
        std::map<std::u16string, SIZE_T> keys;   // in capitals, with the position behind the equals sign
    };
    void CollectSections();
    void CollectKeys(SIZE_T nStart, Section* pSection) const;
    std::u16string_view FindKey(std::u16string_view key) const;   // from its value to the end of the section

    std::u16string m_text;
    std::map<std::u16string, Section> m_sections;   // by name in capitals
    const Section* m_pSection = nullptr;
};
