// How the maker's configuration tool is called. There is an older one and a newer one; the model tells which.
#pragma once
#include <string>
#include "api/ModelRecords.h"
#include "printerdata/PortAddress.h"

struct ToolCommand {
    std::u16string program, parameters;
};

// The folder with its backslash; the printer by the name of its registry key.
ToolCommand MakeToolCommand(const MD_BASE& model, const std::u16string& folder, const PortAddress& address,
                            const std::u16string& printerKey);
