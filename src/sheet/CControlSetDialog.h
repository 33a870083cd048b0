// The modal dialog in which a module shows further control sets, on top of the sheet.
#pragma once
#include <functional>
#include <span>
#include <vector>
#include "api/CApiControlSet.h"
#include "platform/windows.h"

class CControlSetDialog {
public:
    using Opened = std::function<void(HWND hwndDialog)>;
    CControlSetDialog(HINSTANCE hInstance, std::span<CApiControlSet* const> controlSets, Opened opened)
        : m_hInstance(hInstance), m_controlSets(controlSets), m_opened(std::move(opened)) {}

    bool Run(HWND hwndOwner);   // false when it can't be shown

private:
    std::vector<BYTE> MakeTemplate(SIZE needed) const;   // the driver's own one, enlarged; empty when that isn't usable
    SIZE PlaceControlSets() const;                       // the room that they need, in dialog units
    static INT_PTR DialogProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam);

    const HINSTANCE m_hInstance;
    const std::span<CApiControlSet* const> m_controlSets;
    const Opened m_opened;
    BYTE m_bOK = FALSE;
};

// Moves the items of a dialog template by as much as it grows. False for a template that isn't as it must be.
bool EnlargeDialogTemplate(std::span<BYTE> dialog, SIZE needed);
