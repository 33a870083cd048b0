// The settings object of a printer that a program asks about: read-only, with the program's device mode merged in.
// Programs ask dozens of questions in a row, so the object is kept for the next one as long as nothing changes meanwhile.
#pragma once
#include <memory>
#include "printerdata/CPrinterData.h"

class AskedPrinter {
public:
    AskedPrinter(HANDLE hPrinter, const WCHAR* szPrinterName, const DEVMODEW* pDevMode);
    ~AskedPrinter();
    AskedPrinter(const AskedPrinter&) = delete;
    AskedPrinter& operator=(const AskedPrinter&) = delete;

    CPrinterData* Get() const;   // null without a printer setup

    static void ForgetAll();   // before the modules go

private:
    struct Binding;
    struct Purpose;

    static std::unique_ptr<Binding> TakeKept(const Purpose& purpose);
    static std::unique_ptr<Binding> Bind(HANDLE hPrinter, const Purpose& purpose);

    std::unique_ptr<Binding> m_pBinding;
};
