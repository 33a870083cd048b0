// Before a universal printer's property sheet opens: is it bound to a device that answers? Otherwise the user chooses one.
#pragma once
#include "universal/setup/DeviceContact.h"

enum class SheetKind : DWORD { Device = 1, Document = 2 };

class CUPD {
public:
    // The module has the dialogs and pictures.
    CUPD(CPrinterData& printer, HMODULE hResource) : m_printer(printer), m_hResource(hResource), m_contact(printer) {}

    // False: the user cancelled, and no sheet is to be shown.
    bool CheckPrinterAssignment(SheetKind kind);

private:
    void ConfigureFixedModel();
    bool IsChoiceDue(SheetKind kind);       // the user is asked for the device, whether or not that answers
    bool IsDeviceSettled(SheetKind kind);   // so that nobody needs to be asked for it
    bool ChooseDevice(SheetKind kind);      // false: the user cancelled
    bool HasDeviceTold();                   // the options that it has, at an earlier opening
    bool FinishSwitchingOff();              // false: the driver isn't being switched off
    void RunSilentAutoConfig();

    CPrinterData& m_printer;
    const HMODULE m_hResource;
    DeviceContact m_contact;
};
