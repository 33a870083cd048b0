// What belongs to one property sheet from its first call to its last; the sheet hands it to every page and callback.
#pragma once
#include <cstring>
#include <string>
#include <vector>
#include "common/Secrets.h"
#include "platform/driver.h"
#include "policies/SheetPolicies.h"
#include "sheet/CUIManager.h"

struct SheetContext {
    explicit SheetContext(HINSTANCE hInstance) : manager(hInstance, printerData) {}
    ~SheetContext() { WipeMemory(&shownSetup, sizeof shownSetup); }
    void NoteShownSetup() {
        if (const PRINTER_SETUP* const pSetup = printerData.ViewPrinterSetup()) shownSetup = *pSetup;
    }
    bool IsSetupChanged() {   // by the user
        const PRINTER_SETUP* const pSetup = printerData.ViewPrinterSetup();
        return pSetup && std::memcmp(pSetup, &shownSetup, sizeof shownSetup) != 0;
    }

    CPrinterData printerData;
    CUIManager manager;
    policies::SheetPolicies policies;
    bool bApplicationCall = false;   // opened by a program for one document, not by the user for all to come
    PRINTER_SETUP shownSetup{};

    // Read by the common user interface as long as the sheet is open.
    COMPROPSHEETUI sheet{};
    std::vector<DLGPAGE> pages;
    std::vector<OPTITEM> items;
};
