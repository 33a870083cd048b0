// The start of a document: the person is asked what the printer wants to know, and the renderer learns the answers.
#pragma once
#include "platform/driver.h"
#include "printerdata/PrintJob.h"

// DOCUMENTEVENT_FAILURE with ERROR_PRINT_CANCELLED when the job may not or shall not be printed.
INT StartDocument(PrintJob& record, HDC hdc, DOCINFOW& document);
