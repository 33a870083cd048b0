#include "host/WithoutExports.h"
#include "plugin/CDllLoadMgr.h"
#include "printerdata/CPrinterData.h"

namespace {

// Ready like an object of the driver's own, and gone with all modules that it loaded.
class BoundPrinter {
public:
    BoundPrinter(HANDLE hPrinter, const WCHAR* szPrinterName, BYTE bAllowSave) {
        DLM_Init();
        m_pPrinterData = std::make_unique<CPrinterData>();
        m_bBound = m_pPrinterData->Setup(hPrinter, szPrinterName, 2, TRUE, bAllowSave, nullptr);
    }
    ~BoundPrinter() {
        m_pPrinterData.reset();
        DLM_Dispose();
    }
    explicit operator bool() const { return m_bBound; }
    CPrinterData* operator->() const { return m_pPrinterData.get(); }

private:
    std::unique_ptr<CPrinterData> m_pPrinterData;
    BYTE m_bBound;
};

}   // namespace

BOOL PrinterEventWithoutExport(WCHAR* szPrinterName, INT nEvent, DWORD, LPARAM) {
    BoundPrinter printer(nullptr, szPrinterName, TRUE);
    if (!printer) return FALSE;
    if (nEvent == PRINTER_EVENT_INITIALIZE && !printer->VerifyDriverInstalled()) printer->InstallDriver();
    return TRUE;
}
