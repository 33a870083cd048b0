#include "printerdata/PrinterLanguages.h"
#include <algorithm>
#include "api/ModelIds.h"
#include "modeldata/ModelBlock.h"
#include "plugin/CModuleMgr.h"

namespace {

bool IsEnabled(const MODULE_REG_ENTRY& entry) { return entry.dwFlags & MODULE_FLAG_ENABLED; }
WORD GetPDL(const MODULE_REG_ENTRY& entry) { return entry.dwFlags & MODULE_FLAGS_PDL; }

}   // namespace

std::optional<PrinterLanguages> PrinterLanguages::Read(CModuleMgr* pModuleMgr) {
    if (!pModuleMgr) return PrinterLanguages({});
    auto entries = pModuleMgr->ReadWholeModuleList(PDL_LIST);
    return entries ? std::optional(PrinterLanguages(*std::move(entries))) : std::nullopt;
}

BYTE PrinterLanguages::Find(WORD wPDL) const {
    const auto found = std::ranges::find_if(m_entries, [&](const auto& entry) { return IsEnabled(entry) && GetPDL(entry) == wPDL; });
    return found == m_entries.end() ? 0 : static_cast<BYTE>(found - m_entries.begin() + 1);
}

PrinterLanguages::Choice PrinterLanguages::GetDefault(const MD_BASE* pModel) const {
    const auto pdls = GetPDLList(pModel);
    if (pdls.empty() || std::ranges::none_of(m_entries, IsEnabled)) return {PDL_XPS, 0};
    for (const MD_WORD& pdl : pdls) {
        const WORD wPDL = pModel->Flags5.Default_PDL ? pModel->DefaultPDLID : pdl.Value;
        if (const BYTE bEntry = Find(wPDL)) return {wPDL, bEntry};
    }
    return {GetPDL(m_entries.front()), 0};
}

void PrinterLanguages::UseDefault(PRINTER_SETUP& setup, const MD_BASE* pModel) const {
    const auto [wPDL, bEntry] = GetDefault(pModel);
    setup.bPdlID = static_cast<BYTE>(wPDL);
    setup.bPdlEntry = bEntry;
}
