// The printers that the spooler knows.
#pragma once
#include <string>
#include <vector>

std::vector<std::string> ListPrinters(int* pUnreadable = nullptr);   // and how many are left out, whose name can't be read
