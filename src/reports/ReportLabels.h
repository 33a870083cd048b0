// What settings are called in usage reports.
#pragma once
#include "platform/types.h"

// Empty for a value that has no name there.
const char* GetColorModeLabel(WORD wColorMode);
const char* GetDuplexLabel(WORD wDuplex);
const char* GetPDLLabel(WORD wPDL);
const char* GetPaperSizeLabel(SHORT nPaperSize);
