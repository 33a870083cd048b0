// What belongs to one property sheet from its first call to its last; the sheet hands it to every page and callback.
#pragma once
#include <string>
#include <vector>
#include "platform/driver.h"
#include "sheet/CUIManager.h"

struct SheetContext {
    explicit SheetContext(HINSTANCE hInstance) : manager(hInstance, printerData) {}

    CPrinterData printerData;
    CUIManager manager;
    bool bApplicationCall = false;   // opened by a program for one document, not by the user for all to come

    // Read by the common user interface as long as the sheet is open.
    COMPROPSHEETUI sheet{};
    std::vector<DLGPAGE> pages;
    std::vector<OPTITEM> items;
};
