// The printer languages whose modules are registered with a printer, by their numbers there.
#pragma once
#include <optional>
#include <utility>
#include <vector>
#include "api/ModelRecords.h"
#include "api/ModuleRecords.h"
#include "api/PrinterSetup.h"

class CModuleMgr;

class PrinterLanguages {
public:
    static std::optional<PrinterLanguages> Read(CModuleMgr* pModuleMgr);   // nothing: they can't be read just now

    bool IsEmpty() const { return m_entries.empty(); }
    BYTE Find(WORD wPDL) const;   // 0: none that is switched on
    struct Choice {
        WORD wPDL;
        BYTE bEntry;   // 0: nothing is registered for it
    };
    Choice GetDefault(const MD_BASE* pModel) const;
    void UseDefault(PRINTER_SETUP& setup, const MD_BASE* pModel) const;

private:
    explicit PrinterLanguages(std::vector<MODULE_REG_ENTRY> entries) : m_entries(std::move(entries)) {}

    std::vector<MODULE_REG_ENTRY> m_entries;
};
