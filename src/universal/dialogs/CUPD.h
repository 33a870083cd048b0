// Before a universal printer's property sheet opens: is it bound to a device that answers? Otherwise the user chooses one.
#pragma once
#include "printerdata/CPrinterData.h"

enum class SheetKind : DWORD { Device = 1, Document = 2 };

class CUPD {
public:
    explicit CUPD(CPrinterData& printer) : m_printer(printer) {}

    // False: the user cancelled, and no sheet is to be shown.
    bool CheckPrinterAssignment(SheetKind kind, bool bHostIsExplorer);

private:
    CPrinterData& m_printer;
};
