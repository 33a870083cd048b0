// What the universal driver's dialogs have in common: their templates and fonts, the pictures that the driver brings, tips and help.
#pragma once
#include <initializer_list>
#include <memory>
#include <optional>
#include "common/GdiHandles.h"
#include "dialogs/BaseDlg.h"
#include "dialogs/KeyAction.h"
#include "platform/image.h"
#include "printerdata/CPrinterData.h"
#include "universal/dialogs/CUPDHelp.h"
#include "universal/dialogs/DialogNumbers.rh"
#include "universal/search/ModelNames.h"

struct ImageListDeleter {
    void operator()(HIMAGELIST hImages) const { ImageList_Destroy(hImages); }
};
using ImageList = std::unique_ptr<std::remove_pointer_t<HIMAGELIST>, ImageListDeleter>;

inline constexpr WORD LOGO_PICTURE = 150;

class UniversalDlg : public BaseDlg {
protected:
    // The module has the dialogs and pictures.
    UniversalDlg(CPrinterData& printer, HMODULE hResource, UniversalHelp help)
        : BaseDlg(printer), m_printer(printer), m_hResource(hResource), m_help(help), m_bPartnerBrand(::IsPartnerBrand(printer)) {}

    struct UniversalTemplates {
        WORD wRightToLeft, wSegoe, wOlder;   // the second one since Windows Vista, whatever the language
    };
    WORD ChooseByVersion(const UniversalTemplates& templates) const;

    bool IsRightToLeft() const { return IsLanguageAmong(ARABIC_HEBREW); }
    bool IsPartnerBrand() const { return m_bPartnerBrand; }   // without the maker's logo and icon

    // ---- texts ----
    void SetDialogTexts(std::initializer_list<ControlText> texts);   // and the font of the user's language
    HFONT GetTextFont();
    HFONT GetControlFont();   // of what the code itself writes into the dialog
    Font MakeFont(int nPoints) const;
    void SetFont(int nControl, HFONT hFont);
    void Tell(WORD wText, WORD wCaption, UINT uFlags = MB_ICONEXCLAMATION) const;   // owned by the dialog while it is open
    void Tell(const std::u16string& text, const std::u16string& caption, UINT uFlags) const;
    void AdjustLayout(WORD wDialog);   // to the language; a dialog is named by its template since Windows Vista

    // ---- pictures, of type "PNGS" ----
    Bitmap LoadPngBitmap(WORD wPicture) const;                                 // null when it's missing
    void DrawPngAtControl(HDC hdc, WORD wPicture, int nControl) const;         // at the control's corner, in its own size
    ImageList MakeImageList(SIZE size, std::initializer_list<WORD> pictures,   // null when the first one is missing
                            std::optional<COLORREF> transparent = {}) const;   // otherwise the colour of each one's bottom left pixel
    bool PaintLogo();                                                          // all that such a dialog paints itself

    static constexpr WORD ASKED_TEXT = 0;   // the dialog is asked by TTN_GETDISPINFOW

    void CreateToolTips(std::initializer_list<ControlText> texts);
    void OnEnter(int nButton);    // the key presses the button that has the focus
    void CentreOver(HWND hwnd);   // a little lower than its middle

    // ---- help ----
    UniversalHelp GetHelp() const { return m_help; }
    const char* GetHelpTopic(int nControl) const override { return FindHelpTopic(m_help, nControl); }
    bool OpenHelpTopic(const char* szTopic) override;

    CPrinterData& m_printer;
    const HMODULE m_hResource;

private:
    const UniversalHelp m_help;
    const bool m_bPartnerBrand;   // the model itself may change while the dialog is open
    Font m_hTextFont, m_hControlFont;
    std::vector<std::unique_ptr<KeyAction>> m_keys;
};

// Shows that something takes long, until the end of the scope.
class WaitCursor {
public:
    WaitCursor() : m_hPrevious(SetCursor(LoadCursorW(nullptr, MakeIntResourceW(IDC_WAIT)))) {}
    ~WaitCursor() { SetCursor(m_hPrevious); }
    WaitCursor(const WaitCursor&) = delete;
    WaitCursor& operator=(const WaitCursor&) = delete;

private:
    const HCURSOR m_hPrevious;
};
