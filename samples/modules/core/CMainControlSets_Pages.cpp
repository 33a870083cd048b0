/*
 * Builds the parts that the driver places on its property sheet, and passes a person's choices on
 * to the settings. The driver asks for a count and then for each part by index; both calls go
 * through MakeParts, so either may come first. Choices come back from the parts through Choose and
 * CanChoose, which share m_choice.
 */
#include "CMainControlSets.h"
#include "CPreviewPart.h"
#include "CSettingsPart.h"
#include "SettingChoice.h"
#include "api/CApiUIManager.h"

void CMainControlSets::MakeParts(DWORD dwSheetKind) {
    // The same kind again keeps the parts and their windows. Another kind destroys them, so
    // pointers that GetControlSet gave out before are dead from then on.
    if (m_dwSheetKind == dwSheetKind) return;
    m_dwSheetKind = dwSheetKind;
    m_parts.clear();
    CApiPrinterData* const pPrinterData = GetPrinterData();
    DEVMODEW* const pDevMode = pPrinterData && dwSheetKind == DOCUMENT_SHEET ? pPrinterData->GetDevModeW() : nullptr;
    if (pDevMode && GetUIManager()) Correct(*pPrinterData, *pDevMode);   // a device may be gone that the stored settings use
    for (const SheetPage& page : GetSheetPages()) {
        if (!(page.dwSheetKinds & dwSheetKind)) continue;
        m_parts.push_back(std::make_unique<CSettingsPart>(*this, page, 1));
        if (page.bPreview) m_parts.push_back(std::make_unique<CPreviewPart>(*this, page, 2));
    }
}

DWORD CMainControlSets::GetControlSetCount(DWORD dwSheetKind) {
    MakeParts(dwSheetKind);
    return static_cast<DWORD>(m_parts.size());
}

CApiControlSet* CMainControlSets::GetControlSet(DWORD dwIndex, DWORD dwSheetKind) {
    MakeParts(dwSheetKind);
    return dwIndex < m_parts.size() ? m_parts[dwIndex].get() : nullptr;
}

void CMainControlSets::EndUpdate() {
    for (const auto& pPart : m_parts) pPart->Refresh();
}

void CMainControlSets::Choose(HWND hwndControl, const SettingField& field, std::optional<LONG> value) {
    CApiUIManager& manager = *GetUIManager();
    // Set returns false when the settings already hold the value or there is none to apply; the
    // parts then only show the settings again.
    if (m_choice.Set(*GetPrinterData(), hwndControl, field, value)) {
        manager.UpdateCollections();
        m_choice.NoteFollowers(*GetPrinterData());
    } else {
        EndUpdate();   // the control may show another value
    }
    manager.SetPageChanged();
}

bool CMainControlSets::CanChoose(HWND hwndControl, const SettingField& field, LONG lValue) {
    return m_choice.IsPossible(*GetPrinterData(), hwndControl, field, lValue);
}
