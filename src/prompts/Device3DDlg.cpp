/*
 * Shows how to prepare the printer, with a picture of it where one can be drawn. Opening the
 * dialog sets the texts, then the layout, and last draws the picture to the size of its control.
 * Painting uses that stored bitmap, or two lines of text if it is empty. A separate function asks
 * the same in a plain message box.
 */
#include "prompts/Device3DDlg.h"
#include <algorithm>
#include "common/GdiHandles.h"
#include "dialogs/CommonTexts.h"
#include "modeldata/ModelTests.h"
#include "printerdata/PrinterTexts.h"
#include "prompts/PrinterPicture.h"

namespace {

enum Control { PICTURE = 1026, MESSAGE = 1027, HEADING = 1028 };
enum Text : WORD {
    TEXT_NO_PICTURE = 25,
    TEXT_OF_THIS_PRINTER = 26,   // the second line
    TEXT_PREPARE = 8910,
    TEXT_LOAD = 8911,
    TEXT_CAPTION = 8912,
    TEXT_SET_LEVER = 8916,
    TEXT_OPEN_COVER = 8917
};

WORD ChooseMessage(const MD_BASE* pModel) {
    constexpr struct {
        DWORD dwFirstCode, dwSecondCode, dwFamily;   // no family: any
        WORD wMessage;
    } MESSAGES[] = {{37, 38, 0, TEXT_SET_LEVER}, {41, 49, 2, TEXT_SET_LEVER}, {44, 44, 1, TEXT_OPEN_COVER}, {62, 63, 2, TEXT_OPEN_COVER}};
    const DWORD dwCode = GetModelCode(pModel), dwFamily = GetModelId(pModel).dwFamily;
    // The two codes are alternatives and no range: 41 and 49 match the second row, 45 doesn't. The
    // family must fit as well, so code 41 in family 1 falls through to TEXT_LOAD.
    for (const auto& message : MESSAGES)
        if ((message.dwFirstCode == dwCode || message.dwSecondCode == dwCode) && (!message.dwFamily || message.dwFamily == dwFamily))
            return message.wMessage;
    return TEXT_LOAD;
}

}   // namespace

WORD Device3DDlg::GetTemplateID() const {
    static constexpr Templates TEMPLATES{164, 162, 161, 161, 161, 163, 161};
    return ChooseByLanguage(TEMPLATES);
}

void Device3DDlg::OnInitDialog() {
    SetDialogTexts({{HEADING, TEXT_PREPARE}, {MESSAGE, ChooseMessage(m_pModel)}, {IDOK, TEXT_OK}, {IDCANCEL, TEXT_CANCEL}});
    SetCaption(TEXT_CAPTION);
    ShowDialog(IDOK);
    AdjustLayoutForLanguage();
    // Measured after the layout is final, since the picture is drawn for exactly this width and
    // height.
    const RECT frame = GetPlace(PICTURE);
    CPrinterData& printer = *ToPrinterData(&m_printerData);
    m_component.emplace(printer);
    m_picture = BitmapFile(DrawPrinter(*m_component, printer, GetWindow(), frame.right - frame.left, frame.bottom - frame.top));
}

// Languages that need more lines for the message.
void Device3DDlg::AdjustLayoutForLanguage() {
    const int nTaller = IsLanguageAmong({LANG_SPANISH, LANG_FRENCH}) ? 30 : IsLanguageAmong({LANG_GREEK, LANG_RUSSIAN}) ? 40 : 0;
    if (!nTaller) return;
    // Window, buttons and message change by the same amount, so the added height goes to the
    // message and the buttons stay below it.
    ResizeWindow(0, nTaller);
    Move({IDOK, IDCANCEL}, 0, nTaller);
    ResizeControl(MESSAGE, 0, nTaller);
}

void Device3DDlg::OnCommand(int nControl, UINT) {
    if (nControl == IDOK || nControl == IDCANCEL) End(nControl);
}

bool Device3DDlg::OnPaint() {
    PAINTSTRUCT paint;
    const HDC hdc = BeginPaint(GetWindow(), &paint);
    const RECT frame = GetPlace(PICTURE);
    // BLACKNESS needs no source, hence the null context. It also covers what was painted before.
    BitBlt(hdc, frame.left, frame.top, frame.right - frame.left, frame.bottom - frame.top, nullptr, 0, 0, BLACKNESS);
    m_picture.IsEmpty() ? PaintFallback(hdc, frame) : m_picture.Draw(hdc, frame);
    EndPaint(GetWindow(), &paint);
    return true;
}

void Device3DDlg::PaintFallback(HDC hdc, const RECT& frame) const {
    constexpr int LINE = 20, USUAL_DPI = 96, SEMIBOLD = 600;
    constexpr COLORREF GREY = RGB(100, 100, 100);
    // Keeps the line's size on paper and screen alike: 20 at 96 dpi becomes 25 at 120 dpi.
    const int nLine = MulDiv(LINE, GetDeviceCaps(hdc, LOGPIXELSY), USUAL_DPI);
    LOGFONTW logFont{};
    logFont.lfHeight = nLine;
    logFont.lfWeight = SEMIBOLD;
    logFont.lfCharSet = DEFAULT_CHARSET;
    // Five letters and the terminator.
    std::copy_n(u"Arial", 6, logFont.lfFaceName);
    const Font font(CreateFontIndirectW(&logFont));
    // Declared after the font and so destroyed before it, which ends the selection while the font
    // still exists.
    const SelectedObject selected(hdc, font.get());
    SetTextColor(hdc, GREY);
    SetBkMode(hdc, TRANSPARENT);
    SetTextAlign(hdc, TA_CENTER);
    // Centres the two lines as a block: in a frame from 0 to 200 with lines of 20 they start at 80
    // and 100.
    int y = (frame.top + frame.bottom) / 2 - nLine;
    for (const WORD wString : {TEXT_NO_PICTURE, TEXT_OF_THIS_PRINTER}) {
        const std::u16string text = GetString(wString);
        TextOutW(hdc, (frame.left + frame.right) / 2, y, text.c_str(), static_cast<int>(text.size()));
        y += nLine;
    }
}

// The button's value can serve as the prompt's answer, because IDCANCEL is 2 like CANCEL_JOB.
DWORD AskWithoutPicture(CApiPrinterData& printerData) {
    const DWORD dwCode = GetModelCode(printerData.GetModelHeader());
    const std::u16string text = GetPrinterText(printerData, dwCode == 37 || dwCode == 38 ? TEXT_OPEN_COVER : TEXT_LOAD);
    return static_cast<DWORD>(
        MessageBoxW(GetDesktopWindow(), text.c_str(), GetPrinterText(printerData, TEXT_CAPTION).c_str(), MB_OKCANCEL | MB_ICONEXCLAMATION));
}
