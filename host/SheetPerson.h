// What a person does with an open property sheet, by the names that stand on it.
#pragma once
#include <string>
#include <vector>
#include "platform/host.h"

// Throws when there is no such page, control or choice, or when it can't be chosen; the text tells what there is.
class SheetPerson {
public:
    explicit SheetPerson(HWND hwndSheet);

    std::vector<std::string> GetPageNames() const;
    void OpenPage(const std::string& name);
    void Set(const std::string& control, const std::string& value);   // wherever it stands, the open page first
    std::string Read(const std::string& control);                     // what it shows; "yes" or "no" for a box

private:
    struct Field {
        std::string name;   // its label
        host::Child control;
    };
    std::vector<Field> GetFields() const;   // those of the open page
    void OpenPage(int page);
    Field Find(const std::string& control);   // opens its page

    HWND m_hwndSheet, m_hwndTabs;
};
