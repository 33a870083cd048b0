// The printers that the spooler knows.
#pragma once
#include <string>
#include <vector>

std::vector<std::string> ListPrinters();
