// The options as programs find them in the module by name.
#include <exception>
#include "api/Exports.h"
#include "options/CDriverControl.h"

namespace {

constexpr DWORD NEWEST_CLIENT = 124;

template<class Operation>
DWORD RunOn(CDriverControl* pControl, Operation operation) try {
    return pControl ? (pControl->*operation)() : DWORD{OPTERR_NO_OBJECT};
} catch (const std::exception&) { return FALSE; }

}   // namespace

CDriverControl* OpenDriverControl(const WCHAR* szPrinterName, DWORD dwClientVersion) {
    return dwClientVersion <= NEWEST_CLIENT ? CDriverControl::Open(szPrinterName).release() : nullptr;
}
CDriverControl* OpenDriverControlByHandle(HANDLE hPrinter, DWORD dwClientVersion) {
    return dwClientVersion <= NEWEST_CLIENT ? CDriverControl::CreateDriverControl(hPrinter).release() : nullptr;
}
DWORD DestroyDriverControl(CDriverControl* pControl) {
    delete pControl;
    return pControl != nullptr;
}

DWORD SetOption(CDriverControl* pControl, DWORD dwOptionID, void* pValue) { return pControl ? pControl->SetOption(dwOptionID, pValue) : 0; }
DWORD GetOption(CDriverControl* pControl, DWORD dwOptionID, void* pValue) { return pControl ? pControl->GetOption(dwOptionID, pValue) : 0; }
DWORD GetDriverLastError(CDriverControl* pControl) { return pControl ? pControl->GetLastError() : DWORD{OPTERR_NO_OBJECT}; }

DWORD SaveSettingsAsDefault(CDriverControl* pControl) { return RunOn(pControl, &CDriverControl::SaveSettingsAsDefault); }
DWORD LoadPrinterDefaultsDevmode(CDriverControl* pControl) { return RunOn(pControl, &CDriverControl::LoadPrinterDefaultsDevmode); }
DWORD LoadFactoryDefaultDevmode(CDriverControl* pControl) { return RunOn(pControl, &CDriverControl::LoadFactoryDefaultDevmode); }
DWORD SaveToPrinterDefaultsDevmode(CDriverControl* pControl) { return RunOn(pControl, &CDriverControl::SaveToPrinterDefaultsDevmode); }
DWORD SaveToFactoryDefaultDevmode(CDriverControl* pControl) { return RunOn(pControl, &CDriverControl::SaveToFactoryDefaultDevmode); }
