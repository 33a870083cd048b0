// What the spooler tells of a printer's driver: its name and its files.
#pragma once
#include <memory>
#include "platform/spooler.h"

using SharedDriverInfo = std::shared_ptr<const DRIVER_INFO_3W>;   // with the texts that it points to

SharedDriverInfo ReadDriverInfo(HANDLE hPrinter);   // null when the spooler doesn't tell
