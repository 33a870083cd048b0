// The papers that settings name behind the gate: the document's own, and the one that it is printed on.
#pragma once
#include "settings/Settings.h"

struct SettingPaper {
    const MD_PAPERSIZE* pOfModel;   // null: a free size or a stored paper
    std::u16string name;            // of a stored paper; others have none of their own
    SIZE size;                      // 0.1 mm, upright
};
SettingPaper GetDocumentPaper(const Settings& settings);
SettingPaper GetPrintedPaper(const Settings& settings);
