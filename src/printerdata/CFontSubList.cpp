#include "printerdata/CFontSubList.h"
#include "api/CApiPrinterData.h"
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "modeldata/CDeviceFonts.h"
#include "modeldata/ModelLookup.h"
#include "platform/registry.h"

namespace {
constexpr char VALUE_NAME[] = "ZqFontSubW";

bool UsesBitFontFile(CApiPrinterData* pPrinterData) {
    const auto* pFonts = GetRecord<MD_DRIVERFONT>(*pPrinterData, 0);
    const std::u16string file = ChooseFontFile(pPrinterData->GetModelHeader(), pFonts, {.Language = pPrinterData->GetUILanguage()});
    return file == u"QvBitPCL.fdf" || file == u"QvBitPS.fdf";
}
}

DWORD CFontSubList::CreateDefaultFontSubData(BYTE bForce) try {
    if (!m_pPrinterData) return 1;
    DWORD cbStored = 0;
    if (!bForce && (GetRegData(nullptr, &cbStored) || cbStored > 0)) return 0;
    return MakeDefaultTable() && WriteTable(m_table) ? 0 : E_FAIL;
} catch (const std::bad_alloc&) { return E_OUTOFMEMORY; }

const FONT_SUB_ENTRY* CFontSubList::GetFontSubData(DWORD* pcEntries, BYTE bRefresh) try {
    if (pcEntries) *pcEntries = 0;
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
    CApiDeviceFonts* pFonts = m_residentFonts ? nullptr : m_pPrinterData->GetDeviceFonts();
    if (pFonts) m_residentFonts.emplace(*pFonts, UsesBitFontFile(m_pPrinterData));
    return m_residentFonts ? &*m_residentFonts : nullptr;
}

BOOL CFontSubList::MakeDefaultTable() {
    const std::set<std::u16string> systemFonts = ListSystemFonts();
    const ResidentFonts* pResidentFonts = GetResidentFonts();
    if (systemFonts.empty() || !pResidentFonts) return FALSE;
    const PRINTER_SETUP* pSetup = m_pPrinterData->GetPrinterSetup();
    m_table = MakeDefaultFontSubTable(systemFonts, *pResidentFonts, pSetup && pSetup->bPdlID == PDL_VPDL);
    return TRUE;
}

BOOL CFontSubList::ReadTable() {
    DWORD cbStored = 0;
    GetRegData(nullptr, &cbStored);
    if (cbStored == 0) return TRUE;
    std::vector<BYTE> stored(cbStored);
    const ResidentFonts* pResidentFonts = GetResidentFonts();
    if (!pResidentFonts || !GetRegData(stored.data(), &cbStored) || cbStored > stored.size()) return FALSE;
    return ReadFontSubTable({stored.data(), cbStored}, *pResidentFonts, &m_table);
}

BOOL CFontSubList::WriteTable(std::span<const FONT_SUB_ENTRY> table) {
    const ResidentFonts* pResidentFonts = GetResidentFonts();
    return pResidentFonts && SetRegData(StoreFontSubTable(table, *pResidentFonts));
}

BOOL CFontSubList::GetRegData(void* pData, DWORD* pcbData) const {
    const DWORD cbBuffer = *pcbData;
    if (m_pPrinterData->GetPrinterRegData(VALUE_NAME, pData, pcbData)) return TRUE;
    if (*pcbData != 0) return FALSE;   // it is there, and larger than the buffer
    *pcbData = cbBuffer;
    if (m_pPrinterData->GetUserReg(VALUE_NAME, pData, pcbData)) return TRUE;
    if (*pcbData == 0) DebugLogPrint("CFontSubList::GetRegData(): Warning - Registry key not found!\n");
    return FALSE;
}

BOOL CFontSubList::SetRegData(const std::vector<BYTE>& data) const {
    const DWORD cbData = static_cast<DWORD>(data.size());
    if (m_pPrinterData->SetPrinterRegData(VALUE_NAME, REG_BINARY, data.data(), cbData)) return TRUE;
    if (m_pPrinterData->SetUserReg(VALUE_NAME, data.data(), REG_BINARY, cbData)) return TRUE;
    DebugLogPrint("CFontSubList::SetRegData(): Error - Failed to write to registry!\n");
    return FALSE;
}
