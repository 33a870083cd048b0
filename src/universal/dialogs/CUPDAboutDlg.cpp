#include "universal/dialogs/CUPDAboutDlg.h"
#include "common/SharedSettings.h"
#include "common/TextConvert.h"
#include "dialogs/CommonTexts.h"
#include "dialogs/DialogFont.h"
#include "printerdata/SpoolerInfo.h"
#include "universal/UniversalTexts.h"

namespace {

constexpr int REGULAR = 400, SEMIBOLD = 600;
constexpr COLORREF DARK = RGB(40, 40, 40), RED = RGB(255, 0, 0);
constexpr DialogFont VERSION_FONT{u"Ms Sans Serif", 8, DEFAULT_CHARSET}, NOTICE_FONT{u"Tahoma", 8, DEFAULT_CHARSET};

constexpr char VERSION_SECTION[] = "Version Number";

// Of the picture's width and height, and pixels at 96 dpi beside them.
struct TextPlace {
    double x, y;
    int dx = 0, dy = 0;

    POINT GetIn(SIZE size) const {
        const int nDpi = GetScreenDpi();
        return {static_cast<LONG>(x * size.cx) + MulDiv(dx, nDpi, 96), static_cast<LONG>(y * size.cy) + MulDiv(dy, nDpi, 96)};
    }
};
constexpr TextPlace VERSION{0.035, 0.68}, CUSTOMER{0.035, 0.73};
constexpr struct {
    WORD wStringID;
    TextPlace place;
} NOTICES[] = {
    {TEXT_NOTICE_DRIVER, {0.035, 0.58, 0, 71}}, {TEXT_NOTICE_MODELS, {0.035, 0.58, 0, 90}}, {TEXT_NOTICE_LIBRARIES, {0.035, 0.58, 0, 102}}};

// Where the partner brands' pictures have room for the edition, by the brand's number; then all others.
constexpr TextPlace EDITIONS[] = {{0.43, 0.445, -117}, {0.43, 0.445, 7, 15}, {0.43, 0.445, -117}, {0.43, 0.445, 7, 15},
                                  {0.46, 0.445, 4},    {0.43, 0.445, -65},   {0.43, 0.445, -30},  {0.43, 0.445, 7, 15}};
constexpr TextPlace OTHER_BRANDS_EDITION{0.43, 0.445, -117};
constexpr TextPlace OWN_SPECIAL_EDITION{0.25, 0.58}, OWN_PRE_RELEASE{0.43, 0.445, 2};

void Draw(HDC hdc, POINT place, const std::u16string& text) {
    TextOutW(hdc, place.x, place.y, text.c_str(), static_cast<int>(text.size()));
}

}   // namespace

void CUPDAboutDlg::ShowOver(HWND hwndOwner) {
    m_hwndOwner = hwndOwner;
    Run(hwndOwner, m_hResource);
}

void CUPDAboutDlg::OnInitDialog() {
    SetDialogTexts({{IDOK, TEXT_OK}});
    SetCaption(TEXT_ABOUT_CAPTION);
    m_hPicture = LoadPngBitmap(ChoosePicture());
    CentreOver(m_hwndOwner);
    SetFocus(GetControl(IDOK));
}

void CUPDAboutDlg::OnCommand(int nControl, UINT) {
    if (nControl == IDOK || nControl == IDCANCEL) End(IDOK);
}

WORD CUPDAboutDlg::ChoosePicture() const {
    constexpr WORD OWN = 2587, OTHER_BRANDS = 149, BRANDS[] = {OTHER_BRANDS, 148, 152, 144};
    if (!IsPartnerBrand()) return OWN;
    const DWORD dwBrand = m_pModel->Flags2.OEM_Res_ID;
    return dwBrand < std::size(BRANDS) ? BRANDS[dwBrand] : OTHER_BRANDS;
}

// ---- painting ----------------------------------------------------------------------------------------------------------------------

// The picture and its texts come to the screen together.
bool CUPDAboutDlg::OnPaint() {
    PAINTSTRUCT paint{};
    const HDC hdc = BeginPaint(GetWindow(), &paint);
    BITMAP picture{};
    if (m_hPicture && GetObjectW(m_hPicture.get(), sizeof picture, &picture)) {
        const RECT place = GetPlace(IDC_ABOUT_PICTURE);
        const SIZE size{place.right - place.left, place.bottom - place.top};
        const Bitmap hCanvas(CreateCompatibleBitmap(hdc, size.cx, size.cy));
        const MemoryDC hdcPicture(CreateCompatibleDC(hdc)), hdcCanvas(CreateCompatibleDC(hdc));
        const SelectedObject selectedPicture(hdcPicture.get(), m_hPicture.get()), selectedCanvas(hdcCanvas.get(), hCanvas.get());
        StretchBlt(hdcCanvas.get(), 0, 0, size.cx, size.cy, hdcPicture.get(), 0, 0, picture.bmWidth, picture.bmHeight, SRCCOPY);
        DrawTexts(hdcCanvas.get(), size);
        BitBlt(hdc, place.left, place.top, size.cx, size.cy, hdcCanvas.get(), 0, 0, SRCCOPY);
    }
    EndPaint(GetWindow(), &paint);
    return true;
}

void CUPDAboutDlg::DrawTexts(HDC hdc, SIZE size) const {
    SetBkMode(hdc, TRANSPARENT);
    DrawVersion(hdc, size);
    DrawEdition(hdc, size);
    DrawNotices(hdc, size);
}

void CUPDAboutDlg::DrawVersion(HDC hdc, SIZE size) const {
    const Font hFont = VERSION_FONT.Create(0, REGULAR, GetScreenDpi());
    const SelectedObject selected(hdc, hFont.get());
    SetTextColor(hdc, DARK);
    const std::string customer = IsPreRelease() ? GetVersionSetting("DLLcustname") : "";
    const bool bPlainPreRelease = IsPreRelease() && customer.empty() && GetVersionSetting("DLLside").empty();
    Draw(hdc, VERSION.GetIn(size), GetPlainString(bPlainPreRelease ? TEXT_VERSION_PRE_RELEASE : TEXT_VERSION_RELEASE));
    if (!customer.empty() && IsSettingOfThisModule()) Draw(hdc, CUSTOMER.GetIn(size), FromAnsi(customer));
}

void CUPDAboutDlg::DrawEdition(HDC hdc, SIZE size) const {
    constexpr int LARGER = 4;   // points
    const bool bSpecial = m_pModel && m_pModel->Flags5.Interstage;
    if (!bSpecial && !IsPreRelease()) return;
    TextPlace place = bSpecial ? OWN_SPECIAL_EDITION : OWN_PRE_RELEASE;
    if (IsPartnerBrand()) {
        const DWORD dwBrand = m_pModel->Flags2.OEM_Res_ID;
        place = dwBrand < std::size(EDITIONS) ? EDITIONS[dwBrand] : OTHER_BRANDS_EDITION;
    }
    const Font hFont = VERSION_FONT.Create(LARGER, SEMIBOLD, GetScreenDpi());
    const SelectedObject selected(hdc, hFont.get());
    SetTextColor(hdc, RED);
    Draw(hdc, place.GetIn(size), GetPlainString(bSpecial ? TEXT_EDITION_SPECIAL : TEXT_EDITION_PRE_RELEASE));
}

void CUPDAboutDlg::DrawNotices(HDC hdc, SIZE size) const {
    const Font hFont = NOTICE_FONT.Create(0, REGULAR, GetScreenDpi());
    const SelectedObject selected(hdc, hFont.get());
    SetTextColor(hdc, DARK);
    for (const auto& [wStringID, place] : NOTICES) Draw(hdc, place.GetIn(size), GetPlainString(wStringID));
}

// ---- versions that aren't released yet ---------------------------------------------------------------------------------------------

static std::string GetSettingsFile(CPrinterData& printer) { return ToAnsi(printer.GetDriverDirectory()) + "ZqPW3D.ini"; }

bool CUPDAboutDlg::IsPreRelease() const {
    return ReadSharedSetting(u"IsPreRelease") == 1 ||
           GetPrivateProfileIntA(VERSION_SECTION, "IsPreRelease", 0, GetSettingsFile(m_printer).c_str()) == 1;
}

std::string CUPDAboutDlg::GetVersionSetting(const char* szName) const {
    constexpr DWORD LONGEST = 31;   // with its terminator
    char szValue[LONGEST] = {};
    GetPrivateProfileStringA(VERSION_SECTION, szName, "", szValue, LONGEST, GetSettingsFile(m_printer).c_str());
    return szValue;
}

// The file may come from another edition of the driver. Modules are told apart by the first letters of their names.
bool CUPDAboutDlg::IsSettingOfThisModule() const {
    constexpr SIZE_T MARK = 4;
    const auto* const pInfo = GetSpoolerInfo<DRIVER_INFO_3W>(m_printer);
    if (!pInfo || !pInfo->pConfigFile) return false;
    const std::u16string path = pInfo->pConfigFile;
    return GetVersionSetting("DLLname").substr(0, MARK) == ToAnsi(path.substr(path.find_last_of(u'\\') + 1).substr(0, MARK));
}
