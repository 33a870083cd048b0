// A page of the printer selection dialog. It lies over the dialog's frame and is shown while its row is selected.
#pragma once
#include "universal/dialogs/UniversalDlg.h"
#include "universal/setup/DevicePlace.h"

class UniversalPage : public UniversalDlg {
public:
    bool CreateOver(HWND hwndDialog);
    void Show();   // and decides whether the dialog's OK can be pressed
    void Hide() { ShowWindow(GetWindow(), SW_HIDE); }

    // ---- the dialog's end ----
    virtual bool Check() { return true; }   // at OK; false keeps the dialog open, and the page has said why
    virtual void Stop() {}                  // then, and at Cancel: what runs beside the dialog comes to its end
    virtual void Apply() {}                 // after OK: carries out the choice. All controls still answer

protected:
    using UniversalDlg::UniversalDlg;

    virtual void OnShow() {}
    virtual bool IsPrinterChosen() const = 0;   // one that OK can take
    void UpdateOK();                            // whenever that has changed

    // ---- what is known of a device, a line each ----
    enum class FirstLine { Port, Address };
    void ShowDetails(const NetworkDevice& device, const std::u16string& status, FirstLine firstLine);
    void ClearDetails();

    void AddPrinterFor(const NetworkDevice& device, DeviceAddress address);   // a new one, under a name that the user may change

    // Points the printer to the device, whose port is made when it's missing, and remembers the device as the latest one. Its options are
    // still to be asked for.
    // Tells the user before the port changes, and when it can't.
    void UseDevice(const NetworkDevice& device, DeviceAddress address, bool bRemember = true);

    HWND GetDialog() const { return m_hwndDialog; }

private:
    HWND m_hwndDialog = nullptr;
};
