#include "universal/dialogs/CUPDRecentPage.h"
#include <algorithm>
#include <chrono>
#include <future>
#include "common/Reachability.h"
#include "common/TextConvert.h"
#include "printerdata/JointValues.h"
#include "printerdata/PortAddress.h"
#include "universal/UniversalTexts.h"
#include "universal/search/AskedDevice.h"
#include "universal/search/ModelNames.h"

namespace {

bool IsCalledAfterPort(const NetworkDevice& device) { return device.model == device.port; }   // nobody knows its model

enum Picture { OTHER_SILENT, KNOWN, OTHER, KNOWN_SILENT };   // in the list's order

struct Answer {
    bool bSilent;
    std::u16string status;
    NetworkDevice device;
};

// Details that are known aren't asked for again, and a slow device isn't asked for any: they take a dozen questions.
Answer AskDevice(const DeviceQueries& queries, NetworkDevice device, const std::vector<std::u16string>& hosts) {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds LONGEST_WAIT{1000};
    FollowHosts(device, hosts);
    if (!PingDevice(device.address, LONGEST_WAIT.count())) return {true, {}, device};
    const Clock::time_point start = Clock::now();
    AskedDevice asked(queries, device.address);
    const int nStatus = asked.AskStatus();
    if (!nStatus) return {false, {}, device};
    const bool bQuick = Clock::now() - start < LONGEST_WAIT;
    NetworkDevice detailed = device;
    if (bQuick && device.hostName.empty() && device.serial.empty()) asked.AskDetails(detailed);
    if (const std::string model = IsCalledAfterPort(device) ? asked.AskDescription() : ""; !model.empty())
        detailed.model = queries.WidenDetail(model);
    return {false, queries.GetStatusText(nStatus), asked.IsSilent() ? device : detailed};
}

}   // namespace

CUPDRecentPage::CUPDRecentPage(CPrinterData& printer, HMODULE hResource, CUPDFavoritesPage& favourites, DeviceContact& contact)
    : UniversalPage(printer, hResource, UniversalHelp::RecentPrinters),
      m_favourites(favourites),
      m_contact(contact),
      m_recent(DeviceList::Load(printer, RECENT_DEVICES)) {}

void CUPDRecentPage::OnInitDialog() {
    SetDialogTexts({{IDC_RECENT_HEADING, TEXT_RECENT_HEADING},
                    {IDC_RECENT_SAVE, TEXT_SAVE},
                    {IDC_RECENT_ADD, TEXT_ADD},
                    {IDC_RECENT_CLEAR, TEXT_CLEAR},
                    {IDC_RECENT_UPDATE, TEXT_REFRESH},
                    {IDC_DETAILS, TEXT_DETAILS}});
    SetCaption(TEXT_SELECT_PRINTER);
    CreateToolTips({{IDC_RECENT_SAVE, TEXT_SAVE_TIP},
                    {IDC_RECENT_ADD, TEXT_ADD_TIP},
                    {IDC_RECENT_CLEAR, TEXT_CLEAR_TIP},
                    {IDC_RECENT_UPDATE, TEXT_UPDATE_TIP}});
    for (const int nButton : {IDC_RECENT_SAVE, IDC_RECENT_ADD, IDC_RECENT_CLEAR, IDC_RECENT_UPDATE}) OnEnter(nButton);
    AdjustLayout(IDD_RECENT);

    constexpr SIZE PICTURE_SIZE{24, 24};
    m_hPictures = MakeImageList(PICTURE_SIZE, {165, 166, 167, 168});
    SendMessageW(GetControl(IDC_RECENT_PRINTERS), CBEM_SETIMAGELIST, 0, reinterpret_cast<LPARAM>(m_hPictures.get()));
    SetFont(IDC_RECENT_PRINTERS, GetTextFont());
    BeginWithOwnDevice();
    m_states.resize(m_recent.Get().size());
    RefreshDevices();
}

void CUPDRecentPage::OnCommand(int nControl, UINT uNotification) {
    switch (nControl) {
        case IDC_RECENT_SAVE:
            return OnSave();
        case IDC_RECENT_ADD:
            return OnAddFavorite();
        case IDC_RECENT_CLEAR:
            return OnClearAll();
        case IDC_RECENT_UPDATE:
            return OnUpdate();
        case IDC_RECENT_PRINTERS:
            if (uNotification == CBN_SELCHANGE) OnSelChange();
    }
}

// ---- the list ----------------------------------------------------------------------------------------------------------------------

void CUPDRecentPage::BeginWithOwnDevice() {
    const std::u16string port = FindDevicePort(m_printer);
    // Until somebody has chosen a device, the search offers all that answer it.
    const auto isOnlyHere = [&] { return m_contact.HasDevice() && !m_contact.IsAnswering(); };
    if (port.empty() || (!IsDeviceChosen(m_printer) && !isOnlyHere())) return;
    NetworkDevice own{.address = FindDeviceHost(m_printer, port), .model = port, .port = port};
    const std::vector<NetworkDevice>& recent = m_recent.Get();
    const auto pRemembered = std::ranges::find_if(recent, [&](const NetworkDevice& device) { return IsSameDevice(own, device); });
    if (pRemembered != recent.end()) own = *pRemembered;
    if (IsCalledAfterPort(own)) own.model = FindLastKnownName(port);
    own.port = port;
    m_recent.Add(own);
}

// Without a model the port's name has to do.
std::u16string CUPDRecentPage::FindLastKnownName(const std::u16string& port) const {
    if (ReadLastKnownPort(m_printer) != port) return port;   // it is another device's
    const std::u16string name = m_printer.ReadPrinterValue("UniversalLastKnownPrinterName").GetText().value_or(u"");
    const bool bModel = !name.empty() && name.find(m_printer.GetDriverName()) == name.npos;
    return bModel ? name : port;
}

void CUPDRecentPage::RefreshDevices() {
    SendMessageW(GetControl(IDC_RECENT_PRINTERS), CB_RESETCONTENT, 0, 0);
    for (SIZE_T n = 0; n < m_states.size(); ++n) {
        const std::u16string& model = m_recent.Get()[n].model;
        const bool bKnown = *m_printer.GetModelMakerPrefix(NarrowName(model.c_str()).c_str()), bSilent = m_states[n].bSilent;
        std::u16string name = GetModelDisplayName(m_printer, model);
        COMBOBOXEXITEMW item{};
        item.mask = CBEIF_TEXT | CBEIF_IMAGE | CBEIF_SELECTEDIMAGE | CBEIF_INDENT;
        item.iItem = static_cast<INT_PTR>(n);
        item.pszText = name.data();
        item.iImage = item.iSelectedImage = bKnown ? (bSilent ? KNOWN_SILENT : KNOWN) : (bSilent ? OTHER_SILENT : OTHER);
        SendMessageW(GetControl(IDC_RECENT_PRINTERS), CBEM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&item));
    }
    SendMessageW(GetControl(IDC_RECENT_PRINTERS), CB_SETCURSEL, 0, 0);
    for (const int nControl : {IDC_RECENT_PRINTERS, IDC_RECENT_SAVE, IDC_RECENT_ADD, IDC_RECENT_CLEAR, IDC_RECENT_UPDATE})
        EnableControl(nControl, HasRecentPrinters());
    UpdateOK();
    OnSelChange();
}

const NetworkDevice* CUPDRecentPage::FindSelected() const {
    const auto nSelected = static_cast<SIZE_T>(SendMessageW(GetControl(IDC_RECENT_PRINTERS), CB_GETCURSEL, 0, 0));   // -1: none
    return nSelected < m_recent.Get().size() ? &m_recent.Get()[nSelected] : nullptr;
}

void CUPDRecentPage::OnSelChange() {
    const NetworkDevice* const pDevice = FindSelected();
    if (!pDevice) return ClearDetails();
    const std::u16string& status = m_states[pDevice - m_recent.Get().data()].status;
    ShowDetails(*pDevice, status.empty() ? GetPlainString(TEXT_STATUS_UNKNOWN) : status, FirstLine::Port);
}

// ---- buttons -----------------------------------------------------------------------------------------------------------------------

const NetworkDevice* CUPDRecentPage::FindSelectedWithModel() {
    const NetworkDevice* const pDevice = FindSelected();
    if (pDevice && IsCalledAfterPort(*pDevice)) OnUpdate();
    return FindSelected();
}

void CUPDRecentPage::OnSave() {
    if (const NetworkDevice* const pDevice = FindSelectedWithModel()) AddPrinterFor(*pDevice, DeviceAddress::Noted);
}

void CUPDRecentPage::OnAddFavorite() {
    const WaitCursor wait;
    const NetworkDevice* const pDevice = FindSelectedWithModel();
    if (!pDevice) return;
    m_favourites.AddFavoritePrinter({GetPrinterNameForModel(m_printer, pDevice->model), *pDevice});
}

void CUPDRecentPage::OnClearAll() {
    const std::string names[] = {RECENT_DEVICES.szCountValue, RECENT_DEVICES.szDevicesValue, "UniversalLastKnownPrinterPort",
                                 "UniversalLastKnownPrinterName"};
    ReplaceJointValues(ValueStore(m_printer, false), names, {});
    m_recent = DeviceList::Load(m_printer, RECENT_DEVICES);   // all of them when the user may not delete
    if (IsDeviceChosen(m_printer)) BeginWithOwnDevice();
    m_states.assign(m_recent.Get().size(), {});
    SendMessageW(GetDialog(), WM_NEXTDLGCTL, reinterpret_cast<WPARAM>(GetDlgItem(GetDialog(), IDCANCEL)), TRUE);
    RefreshDevices();
}

// All are asked at the same time, so that silent ones keep the user waiting only once.
void CUPDRecentPage::OnUpdate() {
    const WaitCursor wait;
    const LRESULT nSelected = SendMessageW(GetControl(IDC_RECENT_PRINTERS), CB_GETCURSEL, 0, 0);
    const DeviceQueries queries(m_printer);
    std::vector<std::future<Answer>> answers;
    for (const NetworkDevice& device : m_recent.Get())
        answers.push_back(std::async(std::launch::async, AskDevice, std::cref(queries), device, FindKeptHosts(m_printer, device)));

    std::vector<std::pair<NetworkDevice, NetworkDevice>> changes;   // from, to
    for (SIZE_T n = 0; n < answers.size(); ++n) {
        const Answer answer = answers[n].get();
        m_states[n] = {answer.bSilent, answer.bSilent ? GetPlainString(TEXT_STATUS_SILENT) : answer.status};
        const NetworkDevice former = m_recent.Get()[n];
        if (answer.device == former) continue;
        m_recent.Replace(former, answer.device);
        changes.emplace_back(former, answer.device);
    }
    if (!changes.empty())
        DeviceList::Change(m_printer, RECENT_DEVICES, [&](DeviceList& stored) {
            for (const auto& [former, device] : changes) stored.Replace(former, device);
        });
    RefreshDevices();
    SendMessageW(GetControl(IDC_RECENT_PRINTERS), CB_SETCURSEL, nSelected, 0);
    OnSelChange();
}

void CUPDRecentPage::Apply() {
    if (const NetworkDevice* const pDevice = FindSelected()) UseDevice(*pDevice, DeviceAddress::Noted);
}
