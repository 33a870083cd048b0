// The printer's plug-ins may change the settings of each document that starts, where this computer allows it.
#pragma once
#include <string>
#include <vector>
#include "api/ModuleExports.h"
#include "common/ModuleHandle.h"
#include "printerdata/CPrinterData.h"

class StartDocPlugIns {
public:
    // All of them before the first one has its turn: some stamp or charge each document, so none may start without them. False: one
    // that is registered can't be had.
    bool Load(CPrinterData& printer);
    bool Run(CPrinterData& printer, HDC hdc) const;   // whether there was one

private:
    bool TryToLoad(CPrinterData& printer);
    bool Add(const std::u16string& path);   // true, too, for one that isn't there any more or doesn't want to work in this program

    struct PlugIn {
        ModuleHandle module;
        PFN_PLUGINSTARTDOCPRE pfnStartDoc;
    };
    std::vector<PlugIn> m_plugIns;
    bool m_bSwitchedOn = false;
};
