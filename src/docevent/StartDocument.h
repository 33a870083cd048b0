// The start of a document: the person is asked what the printer wants to know, and the renderer learns the answers.
#pragma once
#include "platform/driver.h"
#include "printerdata/ThreadCache.h"

// DOCUMENTEVENT_FAILURE with ERROR_PRINT_CANCELLED when the job may not or shall not be printed.
INT StartDocument(CPrinterData& printer, HDC hdc, DOCINFOW& document);
