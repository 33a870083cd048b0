// The maker's programs that run beside a printing application. None of them is waited for, and no job fails for want of one.
#pragma once
#include "printerdata/PrintJob.h"

void StartStatusMonitor(CPrinterData& printer);   // when the job wants it to follow it
void StartPopUpManager(PrintJob& job);            // it tells people what to do with the sheets, where something is to be done
DWORD LaunchPrintPreview();                       // 0, also when previews are switched off; else why it can't be started
