// What a person does with an open property sheet, by the names that stand on it or their English ones. It answers in English.
#pragma once
#include <string>
#include <vector>
#include "host/UserLanguage.h"
#include "platform/host.h"

// Throws when there is no such page, control or choice, or when it can't be chosen; the text tells what there is.
class SheetPerson {
public:
    explicit SheetPerson(HWND hwndSheet, EnglishTexts texts = {});

    std::vector<std::string> GetPageNames() const;
    void OpenPage(const std::string& name);
    void Set(const std::string& control, const std::string& value);   // wherever it stands, the open page first
    std::string Read(const std::string& control);                     // what it shows; "yes" or "no" for a box
    [[noreturn]] static void TellWhyItStays();                        // after the sheet has kept its page: throws what it said

private:
    struct Name {
        std::string shown, english;
        bool Is(const std::string& wanted) const;
    };
    struct Field {
        Name name;   // its label
        host::Child control;
    };
    Name Translate(const std::string& shown) const { return {shown, m_texts.Translate(shown)}; }
    std::vector<Name> GetPages() const;
    std::vector<Field> GetFields() const;   // those of the open page
    void OpenPage(int page);
    Field Find(const std::string& control);   // opens its page
    void Choose(HWND list, const std::string& control, const std::string& value) const;

    HWND m_hwndSheet, m_hwndTabs;
    EnglishTexts m_texts;
};
