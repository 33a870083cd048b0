// Lets the user choose the device that a universal printer prints to. The rows at the side lead to the pages.
#pragma once
#include <array>
#include "dialogs/CMaskedBitmap.h"
#include "universal/dialogs/CUPDDiscoveryPage.h"
#include "universal/dialogs/CUPDOptionsPage.h"
#include "universal/dialogs/CUPDRecentPage.h"

class CUPDSelectDlg : public UniversalDlg {
public:
    CUPDSelectDlg(CPrinterData& printer, HMODULE hResource, DeviceContact& contact);   // with the device that the printer has so far

    // The printer is set to the chosen device before it returns. False: the user cancelled, and nothing was changed.
    // A dialog that can't be shown counts as a choice.
    bool Choose();

private:
    WORD GetTemplateID() const override { return ChooseByVersion({IDD_SELECTION_RIGHT_TO_LEFT, IDD_SELECTION, IDD_SELECTION_OLDER}); }
    const char* GetHelpTopic(int nControl) const override;
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    void OnNotify(NMHDR& notification) override;
    bool OnPaint() override { return PaintLogo(); }
    void OnDestroy() override;
    INT_PTR OnOther(UINT uMessage, WPARAM wParam, LPARAM lParam) override;

    // ---- the rows ----
    static constexpr int ROWS = 4;
    void FillNavigation();
    void SelectRow(int nRow);
    int GetRowUnderPointer() const;   // -1: none
    void DrawRow(const DRAWITEMSTRUCT& request) const;

    void ShowPage(int nRow);
    void Close(int nButton);

    CUPDFavoritesPage m_favourites;
    CUPDDiscoveryPage m_search;
    CUPDRecentPage m_recent;
    CUPDOptionsPage m_options;
    const std::array<UniversalPage*, ROWS> m_pages{&m_recent, &m_search, &m_favourites, &m_options};
    std::array<CMaskedBitmap, ROWS> m_pictures;
    int m_nRow = -1;            // whose page is shown
    bool m_bChosen = false;     // OK was pressed
    std::u16string m_rowName;   // as the tooltip shows it
};
