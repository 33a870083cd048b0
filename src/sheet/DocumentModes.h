// What a program wants of a document's settings, as the log tells it.
#pragma once
#include "platform/driver.h"

void LogDocumentModes(const char* szCaller, DWORD fMode);
