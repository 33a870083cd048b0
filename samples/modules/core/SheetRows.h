// What stands on the pages of the property sheets: one row a control.
#pragma once
#include <span>
#include <string>
#include <vector>
#include "settings/SettingPapers.h"

struct Choice {
    LONG lValue;
    std::u16string text;
};

struct NumberRange {
    WORD wLeast, wMost;
};

struct SettingRow {
    WORD wLabel;   // number of its text
    SettingField field;
    std::vector<Choice> (*getChoices)(const Settings& settings) = nullptr;   // null: a check box, or a number
    NumberRange (*getRange)(const Settings& settings) = nullptr;             // null: no number
    SettingCondition isOffered = nullptr;                                    // null: on every printer
};

enum SheetKind : DWORD { DEVICE_SHEET = 1, DOCUMENT_SHEET = 2 };

struct SheetPage {
    DWORD dwSheetKinds;
    DWORD dwPageID;   // also the number of its title, and of its tab's pictures
    std::vector<SettingRow> (*getRows)(const Settings& settings);
    bool bPreview = false;
};
std::span<const SheetPage> GetSheetPages();

std::u16string GetText(CApiPrinterData& printer, WORD wText);        // with its access key
std::u16string GetPlainText(CApiPrinterData& printer, WORD wText);   // without
std::u16string GetPaperName(CApiPrinterData& printer, const SettingPaper& paper);
