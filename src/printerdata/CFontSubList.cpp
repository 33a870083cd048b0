/*
 * Keeps a printer's font substitution table in the registry value ZqFontSubW and converts between
 * its stored bytes and the entries that callers see. Reading a non-empty table, writing one and
 * building a default all depend on the resident fonts, which are listed once and then reused.
 * GetFontSubData and CreateDefaultFontSubData fill the same m_table, so either can replace the
 * entries behind a pointer handed out earlier.
 */
#include "printerdata/CFontSubList.h"
#include "api/CApiPrinterData.h"
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "modeldata/CDeviceFonts.h"
#include "modeldata/ModelLookup.h"
#include "platform/registry.h"
#include "printerdata/CPrinterData.h"

namespace {
constexpr char VALUE_NAME[] = "ZqFontSubW";

// The names are compared exactly, so one that differs only in letter case counts as another file.
bool UsesBitFontFile(CApiPrinterData* pPrinterData) {
    const auto* pFonts = GetRecord<MD_DRIVERFONT>(*pPrinterData, 0);
    const std::u16string file = ChooseFontFile(pPrinterData->GetModelHeader(), pFonts, {.Language = pPrinterData->GetUILanguage()});
    return file == u"QvBitPCL.fdf" || file == u"QvBitPS.fdf";
}
}

DWORD CFontSubList::CreateDefaultFontSubData(BYTE bForce) try {
    if (!m_pPrinterData) return 1;
    // Without bForce only an absent value is filled in; any other outcome of Read() counts as done
    // and nothing is written.
    if (!bForce && !Read().IsAbsent()) return 0;
    return MakeDefaultTable() && WriteTable(m_table) ? 0 : E_FAIL;
} catch (const std::bad_alloc&) { return E_OUTOFMEMORY; }

const FONT_SUB_ENTRY* CFontSubList::GetFontSubData(DWORD* pcEntries, BYTE bRefresh) try {
    if (pcEntries) *pcEntries = 0;
    // Emptied first, so that a load that stops early gives null and a count of 0 instead of the
    // last call's entries.
    m_table.clear();
    if (!m_pPrinterData) return nullptr;
    if (bRefresh && !MakeDefaultTable())
        DebugLogPrint("CFontSubList::GetFontSubData(): Error - Failed to Initialize Font List!\n");
    else if (!bRefresh && !ReadTable())
        DebugLogPrint("CFontSubList::GetFontSubData(): Error - Invalid Font Substitution Table!\n");
    if (pcEntries) *pcEntries = static_cast<DWORD>(m_table.size());
    return m_table.empty() ? nullptr : m_table.data();
} catch (const std::bad_alloc&) { return nullptr; }

DWORD CFontSubList::SetFontSubData(const FONT_SUB_ENTRY* pEntries, DWORD cEntries) try {
    return m_pPrinterData && pEntries && cEntries > 0 && WriteTable({pEntries, cEntries}) ? 0 : 1;
} catch (const std::bad_alloc&) { return 1; }

const ResidentFonts* CFontSubList::GetResidentFonts() {
    // A failed attempt isn't remembered, so the next call asks the printer again. Callers must
    // have checked m_pPrinterData.
    CApiDeviceFonts* pFonts = m_residentFonts ? nullptr : m_pPrinterData->GetDeviceFonts();
    if (pFonts) m_residentFonts.emplace(*pFonts, UsesBitFontFile(m_pPrinterData));
    return m_residentFonts ? &*m_residentFonts : nullptr;
}

BOOL CFontSubList::MakeDefaultTable() {
    const std::set<std::u16string> systemFonts = ListSystemFonts();
    const ResidentFonts* pResidentFonts = GetResidentFonts();
    if (systemFonts.empty() || !pResidentFonts) return FALSE;
    const PRINTER_SETUP* pSetup = m_pPrinterData->ViewPrinterSetup();
    m_table = MakeDefaultFontSubTable(systemFonts, *pResidentFonts, pSetup && pSetup->bPdlID == PDL_VPDL);
    return TRUE;
}

BOOL CFontSubList::ReadTable() {
    const std::optional<std::vector<BYTE>> stored = Read().Take();
    // No result is a failure, but an empty one succeeds and leaves m_table as it is, which
    // GetFontSubData has cleared before.
    if (!stored || stored->empty()) return stored.has_value();
    const ResidentFonts* pResidentFonts = GetResidentFonts();
    return pResidentFonts && ReadFontSubTable(*stored, *pResidentFonts, &m_table);
}

BOOL CFontSubList::WriteTable(std::span<const FONT_SUB_ENTRY> table) {
    const ResidentFonts* pResidentFonts = GetResidentFonts();
    return pResidentFonts && SetRegData(StoreFontSubTable(table, *pResidentFonts));
}

// Who may not write the printer's has one of his own.
StoredValue CFontSubList::Read() const {
    CPrinterData& printerData = *ToPrinterData(m_pPrinterData);
    StoredValue ofPrinter = printerData.ReadPrinterValue(VALUE_NAME);
    return ofPrinter.IsAbsent() ? printerData.ReadUserValue(VALUE_NAME) : ofPrinter;
}

BOOL CFontSubList::SetRegData(const std::vector<BYTE>& data) const {
    const DWORD cbData = static_cast<DWORD>(data.size());
    // The user's value is written only when the printer's can't be; the two calls take type and
    // data in opposite order.
    if (m_pPrinterData->SetPrinterRegData(VALUE_NAME, REG_BINARY, data.data(), cbData)) return TRUE;
    if (m_pPrinterData->SetUserReg(VALUE_NAME, data.data(), REG_BINARY, cbData)) return TRUE;
    DebugLogPrint("CFontSubList::SetRegData(): Error - Failed to write to registry!\n");
    return FALSE;
}
