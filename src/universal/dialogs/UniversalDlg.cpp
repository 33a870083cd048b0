#include "universal/dialogs/UniversalDlg.h"
#include "common/HostInfo.h"
#include "common/Languages.h"
#include "common/TextConvert.h"
#include "dialogs/DialogFont.h"
#include "dialogs/PngResource.h"
#include "printerdata/PrinterTexts.h"
#include "universal/dialogs/CUPDDlgLayout.h"

namespace {

constexpr int REGULAR = 400;   // a font's weight
constexpr COLORREF PICTURE_GROUND = RGB(0, 128, 128);
constexpr char HELP_PROGRAM[] = "C:\\WINDOWS\\hh.exe ";

struct FaceRow {
    BYTE nLanguage;
    const WCHAR* szFace;   // null: that of the system's version
    WORD wPoints;
    BYTE nCharSet;
};
constexpr FaceRow FACES[] = {
    {LANG_ARABIC, nullptr, 9, 178},
    {LANG_BULGARIAN, nullptr, 8, 204},
    {LANG_GREEK, nullptr, 9, 161},
    {LANG_HEBREW, nullptr, 9, 177},
    {LANG_JAPANESE, u"Ms UI Gothic", 9, 128},
    {LANG_KOREAN, u"Gulim", 9, 129},
    {LANG_RUSSIAN, nullptr, 8, 204},
    {LANG_THAI, nullptr, 9, 222},
    {LANG_FARSI, nullptr, 9, 178},
    {LANG_CHINESE_SIMPLIFIED, u"Simsun", 9, 134},
    {LANG_CHINESE_TRADITIONAL, u"PMingliu", 9, 136},
};

enum class Face { Text, Control };

DialogFont ChooseFont(LANGID wLanguage, Face face) {
    const bool bSegoe = IsWindowsVistaOrLater() && IsSegoeUILanguage(wLanguage);
    DialogFont font{bSegoe ? u"Segoe UI" : face == Face::Text ? u"Microsoft Sans Serif" : u"Sans Serif", 8, DEFAULT_CHARSET};
    for (const FaceRow& row : FACES)
        if (row.nLanguage == GetLanguage(wLanguage)) font = {row.szFace ? row.szFace : font.szFace, row.wPoints, row.nCharSet};
    return font;
}

COLORREF GetBottomLeftColour(HBITMAP hBitmap, LONG nHeight) {
    const MemoryDC hdc(CreateCompatibleDC(nullptr));
    const SelectedObject selected(hdc.get(), hBitmap);
    return GetPixel(hdc.get(), 0, nHeight - 1);
}

}   // namespace

WORD UniversalDlg::ChooseByVersion(const UniversalTemplates& templates) const {
    if (IsRightToLeft()) return templates.wRightToLeft;
    return IsWindowsVistaOrLater() ? templates.wSegoe : templates.wOlder;
}

// ---- texts -------------------------------------------------------------------------------------------------------------------------

HFONT UniversalDlg::GetTextFont() {
    if (!m_hTextFont) m_hTextFont = ChooseFont(GetLanguage(), Face::Text).Create(0, REGULAR, GetScreenDpi());
    return m_hTextFont.get();
}
HFONT UniversalDlg::GetControlFont() {
    if (!m_hControlFont) m_hControlFont = ChooseFont(GetLanguage(), Face::Control).Create(0, REGULAR, GetScreenDpi());
    return m_hControlFont.get();
}
Font UniversalDlg::MakeFont(int nPoints) const {
    const DialogFont font = ChooseFont(GetLanguage(), Face::Control);
    return font.Create(nPoints - font.wPoints, REGULAR, GetScreenDpi());
}

void UniversalDlg::SetDialogTexts(std::initializer_list<ControlText> texts) {
    BaseDlg::SetDialogTexts(texts);
    if (IsRightToLeft()) return;   // the template's font has those letters
    for (const ControlText& text : texts) SetFont(text.nControl, GetTextFont());
}

void UniversalDlg::SetFont(int nControl, HFONT hFont) {
    SendMessageW(GetControl(nControl), WM_SETFONT, reinterpret_cast<WPARAM>(hFont), TRUE);
}

void UniversalDlg::Tell(WORD wText, WORD wCaption, UINT uFlags) const { Tell(GetPlainString(wText), GetPlainString(wCaption), uFlags); }
void UniversalDlg::Tell(const std::u16string& text, const std::u16string& caption, UINT uFlags) const {
    MessageBoxW(GetWindow(), text.c_str(), caption.c_str(), uFlags | GetMessageReading(GetLanguage()));
}

void UniversalDlg::AdjustLayout(WORD wDialog) {
    const auto scale = [nDpi = GetScreenDpi()](int nPixels) { return MulDiv(nPixels, nDpi, 96); };
    for (const LayoutStep& step : GetLayoutSteps(wDialog, GetLanguage())) {
        ResizeControl(step.nControl, scale(step.dxWider), scale(step.dyHigher));
        Move({step.nControl}, scale(step.dx), scale(step.dy));
    }
}

// ---- pictures ----------------------------------------------------------------------------------------------------------------------

Bitmap UniversalDlg::LoadPngBitmap(WORD wPicture) const {
    const CxImage image = LoadPngResource(m_hResource, wPicture);
    return Bitmap(image.IsValid() ? image.MakeBitmap(WindowDC(nullptr)) : nullptr);
}

void UniversalDlg::DrawPngAtControl(HDC hdc, WORD wPicture, int nControl) const {
    CxImage image = LoadPngResource(m_hResource, wPicture);
    if (!image.IsValid()) return;
    image.SetTransColor(PICTURE_GROUND);
    image.SetTransIndex(0);
    const RECT place = GetPlace(nControl);
    image.Draw(hdc, place.left, place.top);
}

ImageList UniversalDlg::MakeImageList(SIZE size, std::initializer_list<WORD> pictures, std::optional<COLORREF> transparent) const {
    constexpr int GROWTH = 4;
    ImageList hImages(ImageList_Create(size.cx, size.cy, ILC_COLOR24 | ILC_MASK, 1, GROWTH));
    for (const WORD wPicture : pictures) {
        const Bitmap hPicture = LoadPngBitmap(wPicture);
        if (!hPicture && wPicture == *pictures.begin()) return nullptr;
        if (hPicture)
            ImageList_AddMasked(hImages.get(), hPicture.get(), transparent ? *transparent : GetBottomLeftColour(hPicture.get(), size.cy));
    }
    return hImages;
}

bool UniversalDlg::PaintLogo() {
    PAINTSTRUCT paint{};
    const HDC hdc = BeginPaint(GetWindow(), &paint);
    if (!IsPartnerBrand()) DrawPngAtControl(hdc, LOGO_PICTURE, IDC_LOGO);
    EndPaint(GetWindow(), &paint);
    return true;
}

// ---- controls ----------------------------------------------------------------------------------------------------------------------

void UniversalDlg::CreateToolTips(std::initializer_list<ControlText> texts) {
    constexpr UINT DELAY = 1000;   // milliseconds
    const HWND hwndTips = CreateWindowExW(0, TOOLTIPS_CLASS, nullptr, WS_POPUP | TTS_ALWAYSTIP, CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT,
                                          CW_USEDEFAULT, GetWindow(), nullptr, m_hResource, nullptr);
    for (const auto& [nControl, wStringID] : texts) {
        std::u16string text = GetPlainString(wStringID);
        TTTOOLINFOW tool{};
        tool.cbSize = sizeof tool;
        tool.uFlags = TTF_IDISHWND | TTF_SUBCLASS;
        tool.hwnd = GetWindow();
        tool.uId = reinterpret_cast<UINT_PTR>(GetControl(nControl));
        tool.lpszText = wStringID == ASKED_TEXT ? LPSTR_TEXTCALLBACKW : text.data();
        GetClientRect(GetControl(nControl), &tool.rect);
        SendMessageW(hwndTips, TTM_ADDTOOLW, 0, reinterpret_cast<LPARAM>(&tool));
    }
    SendMessageW(hwndTips, TTM_SETDELAYTIME, TTDT_INITIAL, DELAY);
}

void UniversalDlg::OnEnter(int nButton) {
    const HWND hwndButton = GetControl(nButton);
    m_keys.push_back(std::make_unique<KeyAction>(hwndButton, VK_RETURN, [=] { SendMessageW(hwndButton, BM_CLICK, 0, 0); }));
}

void UniversalDlg::CentreOver(HWND hwnd) {
    constexpr LONG LOWER = 10;
    RECT outer{}, own{};
    GetWindowRect(hwnd, &outer);
    GetWindowRect(GetWindow(), &own);
    SetWindowPos(GetWindow(), nullptr, outer.left + (outer.right - outer.left) / 2 - (own.right - own.left) / 2,
                 outer.top + (outer.bottom - outer.top) / 2 - (own.bottom - own.top) / 2 + LOWER, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
}

// ---- help --------------------------------------------------------------------------------------------------------------------------

bool UniversalDlg::OpenHelpTopic(const char* szTopic) {
    constexpr UINT LARGEST_FAILURE = 31;
    if (!szTopic || BaseDlg::OpenHelpTopic(szTopic)) return szTopic != nullptr;
    char szFile[MAX_PATH] = {};
    m_printer.GetLoginHelpFilePath(szFile);
    return WinExec((HELP_PROGRAM + std::string(szFile) + "::" + szTopic).c_str(), SW_SHOWNORMAL) > LARGEST_FAILURE;
}
