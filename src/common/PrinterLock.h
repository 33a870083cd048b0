// Who changes what is stored for a printer holds its lock: reads afresh, lays the own changes over it and writes.
#pragma once
#include "common/Handles.h"

// Shared by all processes. Whoever holds it may take it again; one that died no longer holds it. Never held while a person is
// asked, and taken after the mutex for merging device modes, never before it.
class PrinterLock {
public:
    explicit PrinterLock(const WCHAR* szPrinterName);
    ~PrinterLock();
    PrinterLock(const PrinterLock&) = delete;
    PrinterLock& operator=(const PrinterLock&) = delete;

    explicit operator bool() const { return m_bHeld; }   // without it nothing may be stored

private:
    SystemHandle m_hMutex;
    bool m_bHeld = false;
};
