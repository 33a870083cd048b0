#include "sheet/CControlSetDialog.h"
#include <algorithm>
#include <cstring>
#include "sheet/PageLayout.h"

namespace {

constexpr WORD FRAME_TEMPLATE = 113;
constexpr WORD DIALOG_RESOURCE = 5;
constexpr int BUTTONS = 2;
constexpr LONG ROOM_FOR_BUTTONS = 50, GAP = 3;

// Walks a template of the older form, whose texts have no fixed places.
class TemplateReader {
public:
    explicit TemplateReader(std::span<BYTE> data) : m_data(data) {}

    template<class Record>
    Record* Take() {
        if (m_data.size() - m_nOffset < sizeof(Record)) return nullptr;
        BYTE* const pRecord = &m_data[m_nOffset];
        m_nOffset += sizeof(Record);
        return reinterpret_cast<Record*>(pRecord);
    }
    bool SkipName() {   // nothing, a number behind a mark, or a text
        constexpr WORD NUMBER_FOLLOWS = 0xFFFF;
        const WORD* pFirst = Take<WORD>();
        if (!pFirst) return false;
        if (*pFirst == NUMBER_FOLLOWS) return Take<WORD>();
        for (const WORD* pChar = pFirst; *pChar;)
            if (!(pChar = Take<WORD>())) return false;
        return true;
    }
    bool SkipBytes(WORD cb) {
        if (m_data.size() - m_nOffset < cb) return false;
        m_nOffset += cb;
        return true;
    }
    bool Align() {
        m_nOffset = (m_nOffset + 3) & ~SIZE_T{3};
        return m_nOffset < m_data.size();
    }

private:
    const std::span<BYTE> m_data;
    SIZE_T m_nOffset = 0;
};

SHORT GetGrowth(SHORT nSize, LONG nNeeded) { return static_cast<SHORT>(std::clamp<LONG>(nNeeded, nSize, 0x7FFF) - nSize); }

}   // namespace

bool EnlargeDialogTemplate(std::span<BYTE> dialog, SIZE needed) {
    TemplateReader reader(dialog);
    auto* const pDialog = reader.Take<DLGTEMPLATE>();
    if (!pDialog || pDialog->cdit != BUTTONS || !reader.SkipName() || !reader.SkipName() || !reader.SkipName()) return false;
    if (pDialog->style & DS_SETFONT && (!reader.Take<WORD>() || !reader.SkipName())) return false;
    const SHORT nRight = GetGrowth(pDialog->cx, needed.cx), nDown = GetGrowth(pDialog->cy, needed.cy);
    pDialog->cx = static_cast<SHORT>(pDialog->cx + nRight);
    pDialog->cy = static_cast<SHORT>(pDialog->cy + nDown);
    for (int i = 0; i < BUTTONS; ++i) {
        auto* const pItem = reader.Align() ? reader.Take<DLGITEMTEMPLATE>() : nullptr;
        if (!pItem || !reader.SkipName() || !reader.SkipName()) return false;
        pItem->x = static_cast<SHORT>(pItem->x + nRight);
        pItem->y = static_cast<SHORT>(pItem->y + nDown);
        const WORD* pcbExtra = reader.Take<WORD>();
        if (!pcbExtra || !reader.SkipBytes(*pcbExtra)) return false;
    }
    return true;
}

SIZE CControlSetDialog::PlaceControlSets() const {
    SIZE needed{};
    LONG y = 0;
    for (CApiControlSet* pControlSet : m_controlSets) {
        SIZE layout{}, dialog{};
        pControlSet->SetPosition(0, y);
        pControlSet->GetLayoutSize(&layout);
        pControlSet->GetDialogSize(&dialog);
        needed.cx = std::max(needed.cx, dialog.cx);
        needed.cy += dialog.cy + (needed.cy ? GAP : 0);
        y += layout.cy + GetRowGap();
    }
    needed.cy += ROOM_FOR_BUTTONS;
    return needed;
}

std::vector<BYTE> CControlSetDialog::MakeTemplate(SIZE needed) const {
    const HRSRC hResource = FindResourceW(m_hInstance, MakeIntResourceW(FRAME_TEMPLATE), MakeIntResourceW(DIALOG_RESOURCE));
    const auto* pData = hResource ? static_cast<const BYTE*>(LockResource(LoadResource(m_hInstance, hResource))) : nullptr;
    if (!pData) return {};
    std::vector<BYTE> dialog(pData, pData + SizeofResource(m_hInstance, hResource));
    if (!EnlargeDialogTemplate(dialog, needed)) dialog.clear();
    return dialog;
}

bool CControlSetDialog::Run(HWND hwndOwner) {
    if (m_controlSets.empty()) return false;
    const std::vector<BYTE> dialog = MakeTemplate(PlaceControlSets());
    if (dialog.empty()) return false;
    constexpr INT_PTR NOT_SHOWN = -1;
    return DialogBoxIndirectParamW(m_hInstance, reinterpret_cast<const DLGTEMPLATE*>(dialog.data()), hwndOwner, DialogProc,
                                   reinterpret_cast<LPARAM>(this)) != NOT_SHOWN;
}

INT_PTR CControlSetDialog::DialogProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    if (uMessage == WM_INITDIALOG) SetWindowLongPtrW(hwnd, DWLP_USER, lParam);
    auto* const pDialog = reinterpret_cast<CControlSetDialog*>(GetWindowLongPtrW(hwnd, DWLP_USER));
    if (!pDialog) return FALSE;
    switch (uMessage) {
        case WM_INITDIALOG:
            for (CApiControlSet* pControlSet : pDialog->m_controlSets) pControlSet->Show(hwnd);
            pDialog->m_opened(hwnd);
            break;
        case WM_COMMAND:
            if (const WORD wId = wParam & 0xFFFF; wId == IDOK || wId == IDCANCEL) {
                pDialog->m_bOK = wId == IDOK;
                EndDialog(hwnd, pDialog->m_bOK);
            }
            break;
        case WM_DESTROY:
            for (CApiControlSet* pControlSet : pDialog->m_controlSets) pControlSet->EndDialog(pDialog->m_bOK);
            break;
    }
    return FALSE;
}
