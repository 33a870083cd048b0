// The settings object of one call: made with the holder, gone with it. Empty when there was no memory for it.
#pragma once
#include <memory>
#include <new>
#include "printerdata/CPrinterData.h"

class PrinterDataHolder {
public:
    PrinterDataHolder() : m_pPrinterData(new (std::nothrow) CPrinterData) {}

    explicit operator bool() const { return m_pPrinterData != nullptr; }
    CPrinterData* operator->() const { return m_pPrinterData.get(); }
    CPrinterData* Get() const { return m_pPrinterData.get(); }

private:
    const std::unique_ptr<CPrinterData> m_pPrinterData;
};
