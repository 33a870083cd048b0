#include "universal/dialogs/UniversalPage.h"
#include "universal/search/DeviceList.h"
#include "universal/setup/DeviceAssignment.h"

namespace {

constexpr int PORT_OR_ADDRESS = 1020, HOST_NAME = 1022, MODEL = 1024, CONTACT = 1026, LOCATION = 1027, SERIAL = 1028, TYPE = 1029,
              STATUS = 1030;
constexpr WORD PORT_LABEL = 8414, ADDRESS_LABEL = 8420;
constexpr WORD PORT_CHANGES = 8419, PORT_REFUSED = 8488;

}   // namespace

bool UniversalPage::CreateOver(HWND hwndDialog) {
    m_hwndDialog = hwndDialog;
    if (!Create(hwndDialog, m_hResource)) return false;
    const HWND hwndFrame = GetDlgItem(hwndDialog, DIALOG_FRAME);
    RECT frame{};
    GetWindowRect(hwndFrame, &frame);
    POINT corner{frame.left, frame.top};
    ScreenToClient(hwndDialog, &corner);
    // Behind the frame, so that the Tab key comes to the page before the dialog's buttons.
    return SetWindowPos(GetWindow(), hwndFrame, corner.x, corner.y, frame.right - frame.left, frame.bottom - frame.top, 0);
}

void UniversalPage::Show() {
    ShowWindow(GetWindow(), SW_SHOWNORMAL);
    UpdateOK();
    OnShow();
}

void UniversalPage::UpdateOK() { EnableWindow(GetDlgItem(m_hwndDialog, IDOK), IsPrinterChosen()); }

// ---- details -----------------------------------------------------------------------------------------------------------------------

void UniversalPage::ShowDetails(const NetworkDevice& device, const std::u16string& status, FirstLine firstLine) {
    const auto show = [&](int nControl, WORD wLabel, const std::u16string& value) {
        std::u16string label = GetPlainString(wLabel);
        if (label.ends_with(u':')) label.pop_back();
        SetText(nControl, IsRightToLeft() ? value + u" :" + label : label + u": " + value);
        SendMessageW(GetControl(nControl), WM_SETFONT, reinterpret_cast<WPARAM>(GetControlFont()), TRUE);
    };
    if (firstLine == FirstLine::Address)
        show(PORT_OR_ADDRESS, ADDRESS_LABEL, device.address);
    else
        show(PORT_OR_ADDRESS, PORT_LABEL, IsRightToLeft() ? device.address : device.port);
    show(HOST_NAME, 8415, device.hostName);
    show(MODEL, 8421, device.model);
    show(CONTACT, 8422, device.contact);
    show(LOCATION, 8423, device.location);
    show(SERIAL, 8424, device.serial);
    show(TYPE, 8443, device.type);
    if (!status.empty()) show(STATUS, 8432, status);
}

void UniversalPage::ClearDetails() {
    for (const int nControl : {PORT_OR_ADDRESS, HOST_NAME, MODEL, CONTACT, LOCATION, SERIAL, TYPE, STATUS}) SetText(nControl, u"");
}

// ---- the printer's device ----------------------------------------------------------------------------------------------------------

void UniversalPage::UseDevice(const NetworkDevice& device, bool bRemember) {
    NetworkDevice used = device;
    used.port = GetPortNameForDevice(used.port.empty() ? used.address : used.port);
    if (IsAtOtherPort(m_printer, used.port)) {
        if (!m_printer.IsDeviceVerified()) Tell(PORT_CHANGES, DIALOG_CAPTION);
        const bool bByName = !used.hostName.empty() && used.port == used.hostName;   // it stays right when the device moves
        if (!AssignPort(m_printer, used.port, bByName ? used.hostName : used.address)) return Tell(PORT_REFUSED, DIALOG_CAPTION);
    }
    if (!bRemember) return;
    DeviceList recent = DeviceList::Load(m_printer, RECENT_DEVICES);
    recent.Add(used);
    recent.Save(m_printer);
}
