// The font substitution table of one printer, as it is stored with the printer or, for users who may not write there,
// with the user.
#pragma once
#include <optional>
#include "common/StoredValue.h"
#include "printerdata/FontSubstitution.h"

class CFontSubList {
public:
    explicit CFontSubList(CApiPrinterData* pPrinterData) : m_pPrinterData(pPrinterData) {}

    // Stores the default table when there is none yet, with bForce always. 0, 1 without a printer, or an error code.
    DWORD CreateDefaultFontSubData(BYTE bForce);

    // The stored table, with bRefresh a fresh default one. It belongs to the object and is good until the next call.
    // Null for an empty or unreadable table.
    const FONT_SUB_ENTRY* GetFontSubData(DWORD* pcEntries, BYTE bRefresh);
    DWORD SetFontSubData(const FONT_SUB_ENTRY* pEntries, DWORD cEntries);   // 0, or 1 when nothing was stored

private:
    const ResidentFonts* GetResidentFonts();   // null when the printer doesn't tell them
    BOOL MakeDefaultTable();
    BOOL ReadTable();
    BOOL WriteTable(std::span<const FONT_SUB_ENTRY> table);
    StoredValue Read() const;
    BOOL SetRegData(const std::vector<BYTE>& data) const;

    CApiPrinterData* m_pPrinterData;
    std::optional<ResidentFonts> m_residentFonts;   // listed when first needed
    FontSubTable m_table;
};
