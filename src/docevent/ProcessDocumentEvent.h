// What the driver does while a program prints: the events of a real device context, from its making to its end.
#pragma once
#include "platform/driver.h"

// DOCUMENTEVENT_SUCCESS, DOCUMENTEVENT_FAILURE, or DOCUMENTEVENT_UNSUPPORTED where the driver has nothing to do.
INT ProcessDocumentEvent(HANDLE hPrinter, HDC hdc, INT nEscape, ULONG cbIn, void* pIn, ULONG cbOut, void* pOut);
