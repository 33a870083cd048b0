#include "universal/dialogs/UniversalPage.h"
#include "printerdata/ServerPort.h"
#include "universal/UniversalTexts.h"
#include "universal/dialogs/CUPDSetupDlg.h"
#include "universal/search/DeviceColour.h"
#include "universal/search/DeviceList.h"
#include "universal/setup/DeviceAssignment.h"

bool UniversalPage::CreateOver(HWND hwndDialog) {
    m_hwndDialog = hwndDialog;
    if (!Create(hwndDialog, m_hResource)) return false;
    const HWND hwndFrame = GetDlgItem(hwndDialog, IDC_PAGE_FRAME);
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
        SetFont(nControl, GetControlFont());
    };
    if (firstLine == FirstLine::Address)
        show(IDC_PORT_OR_ADDRESS, TEXT_ADDRESS, device.address);
    else
        show(IDC_PORT_OR_ADDRESS, TEXT_PORT, IsRightToLeft() ? device.address : device.port);
    show(IDC_HOST_NAME, TEXT_HOST_NAME, device.hostName);
    show(IDC_MODEL, TEXT_MODEL, device.model == device.port ? u"" : device.model);   // one without a model is called after its port
    show(IDC_CONTACT, TEXT_CONTACT, device.contact);
    show(IDC_LOCATION, TEXT_LOCATION, device.location);
    show(IDC_SERIAL, TEXT_SERIAL, device.serial);
    show(IDC_TYPE, TEXT_TYPE, device.type);
    if (!status.empty()) show(IDC_STATUS, TEXT_STATUS, status);
}

void UniversalPage::ClearDetails() {
    for (const int nControl : {IDC_PORT_OR_ADDRESS, IDC_HOST_NAME, IDC_MODEL, IDC_CONTACT, IDC_LOCATION, IDC_SERIAL, IDC_TYPE, IDC_STATUS})
        SetText(nControl, u"");
}

// ---- a new printer, or another device for this one ----------------------------------------------------------------------------------

void UniversalPage::AddPrinterFor(const NetworkDevice& device, DeviceAddress address) {
    NewPrinter printer{.name = {}, .address = {}, .model = device.model};
    {
        const WaitCursor wait;
        const DevicePlace place = FindPlace(m_printer, device, address);
        printer.address = place.host;
        printer.port = place.device.port;
        printer.bColour = IsColourDevice(m_printer, place.device);
    }
    CUPDSetupDlg(m_printer, m_hResource, GetHelp(), printer).AddPrinter(GetWindow());
}

void UniversalPage::UseDevice(const NetworkDevice& device, DeviceAddress address, bool bRemember) {
    const auto [used, host] = FindPlace(m_printer, device, address);
    if (IsAtOtherPort(m_printer, used.port)) {
        if (!m_printer.IsDeviceVerified()) Tell(TEXT_PORT_CHANGES, TEXT_SELECT_PRINTER);
        if (!AssignPort(m_printer, used.port, host)) return Tell(TEXT_PORT_REFUSED, TEXT_SELECT_PRINTER);
    }
    NoteDevicePort(m_printer);
    // Another device may be at the same port: until it has told its options, the printer has the former one's.
    m_printer.SetUniversalDeviceConfigOnce(FALSE);
    m_printer.WritePrinterText("UniversalLastKnownPrinterName", u"");
    m_printer.WritePrinterText("UniversalLastKnownPrinterPort", used.port);
    if (!bRemember) return;
    DeviceList::Change(m_printer, RECENT_DEVICES, [&](DeviceList& recent) { recent.Add(used); });
}
