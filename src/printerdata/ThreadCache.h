// Each thread's settings objects of the printers that it used last. The events of one print job share one object.
#pragma once
#include "common/COwnedPtrArray.h"
#include "printerdata/CPrinterData.h"

// Made on first use; null when there can't be one. The latest printer comes first.
COwnedPtrArray<CPrinterData>* RetrievePrinterDataArray();

// The thread's object for a printer, ready for use. Without a name the spooler is asked for it. It belongs to the cache.
// Null when there is no memory for one.
CPrinterData* GetPrinterClass(HANDLE hPrinter, const WCHAR* szPrinterName, BOOL bAllAccess, BOOL bAllowSave);

void ForgetPrinter(HANDLE hPrinter);   // the calling thread's objects for it
void FreeThreadCache();                // of the calling thread
void FreeAllThreadCaches();            // when the module goes while threads that used it live on
