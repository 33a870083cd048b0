// The picture of a printer as it is equipped, with the source of the job's paper marked.
#pragma once
#include <vector>
#include "prompts/PictureComponent.h"

// The bitmap file as the component draws it; empty when this computer or this printer has no pictures.
std::vector<BYTE> DrawPrinter(const PictureComponent& component, CPrinterData& printer, HWND hwndDialog, DWORD cx, DWORD cy);
