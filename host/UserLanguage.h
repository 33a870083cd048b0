// The language of the person at this machine, as the environment tells it: LC_ALL, LC_MESSAGES or LANG. Windows, pictures and prompts
// speak it; commands, and the words that they take and print, are English.
#pragma once
#include <map>
#include <string>
#include "printerdata/CPrinterData.h"

class UserLanguage {   // the platform's, as long as this object lives
public:
    UserLanguage();
    ~UserLanguage();
    UserLanguage(const UserLanguage&) = delete;
    UserLanguage& operator=(const UserLanguage&) = delete;

private:
    const LANGID m_former;
};

// What the texts of a printer's driver mean in English.
class EnglishTexts {
public:
    EnglishTexts() = default;                       // they are English
    explicit EnglishTexts(CPrinterData& printer);   // opened in the user's language

    std::string Translate(const std::string& shown) const;   // without the marks of access keys; what the driver doesn't say stays as it is

private:
    std::map<std::string, std::string> m_english;
};
