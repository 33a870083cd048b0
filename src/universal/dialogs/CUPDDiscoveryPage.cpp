#include "universal/dialogs/CUPDDiscoveryPage.h"
#include "common/Languages.h"
#include "common/Reachability.h"
#include "common/TextConvert.h"
#include "common/TypedText.h"
#include "universal/UniversalTexts.h"
#include "universal/search/AskedDevice.h"
#include "universal/search/DeviceList.h"
#include "universal/search/ModelNames.h"
#include "universal/setup/TcpIpPort.h"

namespace {

constexpr int KEEP = 0xFFFF;   // asked for by other programs
constexpr char HOST_NAMES_VALUE[] = "QzUpdSearchUseHostName";
constexpr UINT WM_DEVICE_ANSWERED = WM_APP;

}   // namespace

CUPDDiscoveryPage::CUPDDiscoveryPage(CPrinterData& printer, HMODULE hResource, CUPDFavoritesPage& favourites)
    : UniversalPage(printer, hResource, UniversalHelp::Search),
      m_favourites(favourites),
      m_search([this](const FoundDevice& found) { OnDiscoveryResult(found); }, [this] { ShowProgress(false); }) {}

void CUPDDiscoveryPage::OnInitDialog() {
    SetDialogTexts({{IDC_BY_SEARCH, TEXT_BY_SEARCH},
                    {IDC_BY_ADDRESS, TEXT_BY_ADDRESS},
                    {IDC_SEARCH_REFRESH, TEXT_REFRESH},
                    {IDC_SEARCH_SAVE, TEXT_SAVE},
                    {IDC_SEARCH_ADD, TEXT_ADD},
                    {IDC_CHECK_ADDRESS, TEXT_CHECK_ADDRESS},
                    {IDC_HOST_NAMES, TEXT_USE_HOST_NAMES},
                    {IDC_DETAILS, TEXT_DETAILS}});
    SetCaption(TEXT_SELECT_PRINTER);
    CreateToolTips({{IDC_SEARCH_REFRESH, TEXT_REFRESH_TIP},
                    {IDC_SEARCH_SAVE, TEXT_SAVE_TIP},
                    {IDC_SEARCH_ADD, TEXT_ADD_TIP},
                    {IDC_CHECK_ADDRESS, TEXT_CHECK_ADDRESS_TIP}});
    for (const int nButton : {IDC_SEARCH_REFRESH, IDC_SEARCH_SAVE, IDC_SEARCH_ADD, IDC_CHECK_ADDRESS}) OnEnter(nButton);
    AdjustLayout(IDD_SEARCH);

    m_prompt.Show(GetControl(IDC_ADDRESS), GetPlainString(TEXT_ADDRESS_PROMPT));
    LimitText(IDC_ADDRESS, MOST_DEVICE_CHARACTERS);
    if (!IsRightToLeft())
        for (const int nControl : {IDC_ADDRESS, IDC_DEVICES}) SetFont(nControl, GetControlFont());
    m_table.Fill(GetControl(IDC_DEVICES), m_hResource,
                 {GetPlainString(TEXT_MODEL_HEADING), GetPlainString(TEXT_ADDRESS_HEADING), GetPlainString(TEXT_COLOUR_HEADING)});

    m_bHostNames = m_printer.ReadPrinterValue(HOST_NAMES_VALUE).Get<DWORD>() == TRUE;
    CheckDlgButton(GetWindow(), IDC_HOST_NAMES, m_bHostNames);
    m_bMayAddPrinters = IsAddPrinterPossible(m_printer);
    for (const int nControl : {IDC_SEARCH_REFRESH, IDC_SEARCH_SAVE, IDC_SEARCH_ADD, IDC_CHECK_ADDRESS, IDC_HOST_NAMES, IDC_ADDRESS})
        EnableControl(nControl, false);
}

void CUPDDiscoveryPage::OnShow() {
    if (m_way != Way::Search) return;
    if (!m_table.FindSelected()) SetFocus(GetControl(IDC_BY_SEARCH));
    CheckDlgButton(GetWindow(), IDC_BY_SEARCH, BST_CHECKED);
    if (!m_bSearched) Refresh();
}

void CUPDDiscoveryPage::OnCommand(int nControl, UINT uNotification) {
    switch (nControl) {
        case IDC_BY_SEARCH:
            return Take(Way::Search);
        case IDC_BY_ADDRESS:
            return Take(Way::Address);
        case IDC_ADDRESS:
            if (uNotification == EN_CHANGE) OnAddressTyped();
            return;
        case IDC_SEARCH_REFRESH:
            return Refresh();
        case IDC_HOST_NAMES:
            return ToggleUseHostName();
        case IDC_SEARCH_SAVE:
            return SaveDevice();
        case IDC_SEARCH_ADD:
            return AddToFavorites();
        case IDC_CHECK_ADDRESS:
            return CheckConnection();
        case KEEP:
            return KeepDevice();
    }
}

// ---- the two ways to a printer -----------------------------------------------------------------------------------------------------

void CUPDDiscoveryPage::Take(Way way) {
    if (way == m_way) return;
    m_way = way;
    const bool bSearch = way == Way::Search;
    m_table.Deselect();
    ForgetDevice();
    EnableButtons(false);
    for (const int nControl : {IDC_SEARCH_REFRESH, IDC_HOST_NAMES}) EnableControl(nControl, bSearch && !m_search.IsRunning());
    EnableControl(IDC_DEVICES, bSearch);
    EnableControl(IDC_ADDRESS, !bSearch);
    if (!bSearch) return OnAddressTyped(), SelectField(IDC_ADDRESS);
    EnableControl(IDC_CHECK_ADDRESS, false);
    SetChosen(false);
}

void CUPDDiscoveryPage::OnAddressTyped() {
    const bool bTyped = !GetTypedAddress().empty();
    ForgetDevice();
    EnableButtons(false);
    EnableControl(IDC_CHECK_ADDRESS, bTyped);
    SetChosen(bTyped);
}

void CUPDDiscoveryPage::SetChosen(bool bChosen) {
    m_bChosen = bChosen;
    UpdateOK();
}

void CUPDDiscoveryPage::EnableButtons(bool bEnable) {
    EnableControl(IDC_SEARCH_SAVE, bEnable && m_bMayAddPrinters);
    EnableControl(IDC_SEARCH_ADD, bEnable);
}

// ---- the search --------------------------------------------------------------------------------------------------------------------

void CUPDDiscoveryPage::Refresh() {
    m_bSearched = true;
    SetFocus(GetControl(IDC_BY_SEARCH));
    ForgetDevice();
    EnableButtons(false);
    SetChosen(false);
    m_table.Clear();
    ShowProgress(true);
    m_search.StartDiscovery(m_printer, m_bHostNames ? DeviceSearch::HostNames::Needed : DeviceSearch::HostNames::NotAsked);
}

void CUPDDiscoveryPage::Stop() {
    m_search.StopDiscovery();
    m_inquiry.Stop();
    ShowProgress(false);
}

void CUPDDiscoveryPage::ToggleUseHostName() {
    m_bHostNames = IsDlgButtonChecked(GetWindow(), IDC_HOST_NAMES);
    m_printer.WritePrinterNumber(HOST_NAMES_VALUE, m_bHostNames);
    Refresh();
}

void CUPDDiscoveryPage::ShowProgress(bool bRunning) {
    constexpr LPARAM STEP = 50;   // milliseconds
    const HWND hwndProgress = GetControl(IDC_PROGRESS);
    const LONG_PTR nStyle = GetWindowLongPtrW(hwndProgress, GWL_STYLE);
    SetWindowLongPtrW(hwndProgress, GWL_STYLE, bRunning ? nStyle | PBS_MARQUEE : nStyle & ~LONG_PTR{PBS_MARQUEE});
    SendMessageW(hwndProgress, PBM_SETMARQUEE, bRunning, STEP);
    for (const int nControl : {IDC_SEARCH_REFRESH, IDC_HOST_NAMES}) EnableControl(nControl, !bRunning && m_way == Way::Search);
}

void CUPDDiscoveryPage::OnDiscoveryResult(const FoundDevice& found) {
    const ListedColour listed = GetModelColorKind(m_printer, found.model);
    if (listed == ListedColour::NotListed && !m_bAllModels) return;
    const bool bKnown = listed == ListedColour::Colour || listed == ListedColour::BlackAndWhite;
    const bool bColour = bKnown ? listed == ListedColour::Colour : found.bColour;
    m_table.Add({.texts = {Widen(found.model), Widen(m_bHostNames ? found.hostName : found.address),
                           GetPlainString(bColour ? TEXT_COLOUR : TEXT_BLACK_AND_WHITE)},
                 .address = Widen(found.address),
                 .bColour = bColour});
}

void CUPDDiscoveryPage::OnNotify(NMHDR& notification) {
    if (m_table.OnNotify(notification)) OnSelected();
}

void CUPDDiscoveryPage::OnSelected() {
    ForgetDevice();
    const DeviceRow* const pRow = m_table.FindSelected();
    if (pRow) {
        const auto& [model, name, colour] = pRow->texts;
        ShowDeviceDetails(
            {.address = pRow->address, .hostName = m_bHostNames ? name : u"", .model = model, .port = name, .colour = pRow->bColour});
    }
    EnableButtons(pRow);
    SetChosen(pRow);
}

// ---- an address --------------------------------------------------------------------------------------------------------------------

std::u16string CUPDDiscoveryPage::GetTypedAddress() const {
    return m_prompt.IsShown() ? u"" : TrimSpaces(GetText(IDC_ADDRESS, MOST_DEVICE_CHARACTERS), Spaces::Plain);
}

void CUPDDiscoveryPage::CheckConnection() {
    const WaitCursor wait;
    const std::u16string host = ReadTypedHost(GetTypedAddress());
    ForgetDevice();
    EnableButtons(false);
    if (host.empty()) return Reject(TEXT_INVALID_ADDRESS);
    NetworkDevice device{.address = FindHostAddress(host)};
    const std::optional<std::u16string> description = AskDescription(device.address);
    if (!description) return Reject(TEXT_NOT_REACHED);
    device.model = *description;
    const bool bNamed = m_bHostNames && !device.model.empty();
    const std::u16string name = bNamed ? Widen(AskedDevice(DeviceQueries(m_printer), device.address).AskHostName()) : u"";
    device.port = !name.empty() && FindHostAddress(name) == device.address ? name : device.address;
    ShowDeviceDetails(device);
    EnableButtons(!device.model.empty());
}

std::optional<std::u16string> CUPDDiscoveryPage::AskDescription(const std::u16string& address) const {
    if (!IsAddressText(address.c_str())) return {};
    const std::u16string description = Widen(AskedDevice(DeviceQueries(m_printer), address).AskDescription());
    const bool bThere = !description.empty() || !CanPing() || PingDevice(address, SHORT_ECHO);
    return bThere ? std::optional(description) : std::nullopt;
}

void CUPDDiscoveryPage::Reject(WORD wText) {
    Tell(wText, TEXT_SELECT_PRINTER);
    SelectField(IDC_ADDRESS);
}

bool CUPDDiscoveryPage::Check() {
    const WaitCursor wait;
    if (m_way == Way::Address && !TakeTypedAddress()) return false;
    AwaitDetails();
    return true;
}

bool CUPDDiscoveryPage::TakeTypedAddress() {
    const std::u16string host = ReadTypedHost(GetTypedAddress()), address = host.empty() ? host : FindHostAddress(host);
    const std::optional<std::u16string> description = AskDescription(address);
    if (!description) {
        Tell(host.empty() ? TEXT_INVALID_ADDRESS : TEXT_NOT_REACHED, TEXT_SELECT_PRINTER);
        SetText(IDC_ADDRESS, u"");
        SetFocus(GetControl(IDC_ADDRESS));
        return false;
    }
    ShowDeviceDetails({.address = address, .hostName = host == address ? u"" : host, .model = *description, .port = host});
    return true;
}

// A typed one that doesn't say what it is can be printed to, but isn't remembered.
void CUPDDiscoveryPage::Apply() { UseDevice(m_device, DeviceAddress::Fresh, !m_device.model.empty()); }

// ---- the device that is shown ------------------------------------------------------------------------------------------------------

void CUPDDiscoveryPage::ShowDeviceDetails(const NetworkDevice& device) {
    m_device = device;
    ShowDetails(m_device, u"", FirstLine::Address);
    m_inquiry.Start(std::make_shared<DeviceQueries>(m_printer, GetDeviceCodePage()), device, GetWindow(), WM_DEVICE_ANSWERED);
}

INT_PTR CUPDDiscoveryPage::OnOther(UINT uMessage, WPARAM, LPARAM) {
    if (uMessage == WM_DEVICE_ANSWERED) TakeDetails(std::chrono::milliseconds(0));
    return FALSE;
}

void CUPDDiscoveryPage::TakeDetails(std::chrono::milliseconds longestWait) {
    const std::optional<DeviceAnswer> answer = m_inquiry.Take(longestWait);
    if (!answer) return;
    m_device = answer->device;
    ShowDetails(m_device, answer->status.empty() ? GetPlainString(TEXT_STATUS_SILENT) : answer->status, FirstLine::Address);
}

// Before they are used. A slow device goes without them.
void CUPDDiscoveryPage::AwaitDetails() {
    constexpr std::chrono::seconds LONGEST_WAIT(2);
    const WaitCursor wait;
    TakeDetails(LONGEST_WAIT);
}

void CUPDDiscoveryPage::ForgetDevice() {
    m_inquiry.Forget();
    ClearDetails();
}

void CUPDDiscoveryPage::SaveDevice() {
    AwaitDetails();
    AddPrinterFor(m_device, DeviceAddress::Fresh);
}

void CUPDDiscoveryPage::AddToFavorites() {
    const WaitCursor wait;
    AwaitDetails();
    const std::u16string model = Widen(AskedDevice(DeviceQueries(m_printer), m_device.address).AskModel());
    m_favourites.AddFavoritePrinter({model.empty() ? m_device.model : GetPrinterNameForModel(m_printer, model), m_device});
}

void CUPDDiscoveryPage::KeepDevice() {
    DeviceList::Change(m_printer, KEPT_DEVICES, [&](DeviceList& kept) { kept.Add(m_device); });
}

// Devices answer in the code page of the language that the page speaks, where it has one that isn't the usual one.
UINT CUPDDiscoveryPage::GetDeviceCodePage() const {
    return IsLanguageAmong({LANG_ARABIC, LANG_BULGARIAN, LANG_GREEK, LANG_HEBREW, LANG_JAPANESE, LANG_KOREAN, LANG_RUSSIAN, LANG_THAI,
                            LANG_FARSI, LANG_CHINESE_SIMPLIFIED, LANG_CHINESE_TRADITIONAL})
               ? GetCodePage()
               : GetTextCodePage();
}
