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

template<class Record, class Value>
DWORD List(BoundPrinter& printer, WORD wKind, Value* pValues, WCHAR* szNames, DWORD cchName) {
    const DWORD dwCount = printer->GetModelRecordCount(wKind);
    for (DWORD i = 0; i < dwCount; ++i) {
        const auto* pRecord = reinterpret_cast<Record*>(printer->GetModelRecord(wKind, static_cast<WORD>(i)));
        if (pRecord && pValues) pValues[i] = pRecord->ValueID;
        if (pRecord && szNames) {
            WCHAR szText[400] = {};
            printer->GetString(pRecord->StringID, szText, 400, nullptr, FALSE, FALSE);
            StringCchCopyW(szNames + i * cchName, cchName, szText);
        }
    }
    return dwCount;
}

DWORD ListResolutions(BoundPrinter& printer, LONG* pnResolutions) {
    const DWORD dwCount = printer->GetModelRecordCount(MD_KIND_RESOLUTION);
    for (DWORD i = 0; i < dwCount && pnResolutions; ++i) {
        const auto* pRecord = reinterpret_cast<MD_RESOLUTION*>(printer->GetModelRecord(MD_KIND_RESOLUTION, static_cast<WORD>(i)));
        pnResolutions[2 * i] = pRecord->ResolutionX;
        pnResolutions[2 * i + 1] = pRecord->ResolutionY;
    }
    return dwCount;
}

}   // namespace

DWORD CapabilitiesWithoutExport(HANDLE hPrinter, WCHAR* szDeviceName, WORD wCapability, void* pOutput, DEVMODEW*) {
    BoundPrinter printer(hPrinter, szDeviceName, FALSE);
    auto* const szNames = static_cast<WCHAR*>(pOutput);
    auto* const pwValues = static_cast<WORD*>(pOutput);
    switch (wCapability) {
        case DC_PAPERS:
            return List<MD_PAPERSIZE>(printer, MD_KIND_PAPERSIZE, pwValues, nullptr, 0);
        case DC_PAPERNAMES:
            return List<MD_PAPERSIZE, WORD>(printer, MD_KIND_PAPERSIZE, nullptr, szNames, 64);
        case DC_BINS:
            return List<MD_PAPERSOURCE>(printer, MD_KIND_PAPERSOURCE, pwValues, nullptr, 0);
        case DC_BINNAMES:
            return List<MD_PAPERSOURCE, WORD>(printer, MD_KIND_PAPERSOURCE, nullptr, szNames, 24);
        case DC_MEDIATYPES:
            return List<MD_MEDIATYPE>(printer, MD_KIND_MEDIATYPE, static_cast<DWORD*>(pOutput), nullptr, 0);
        case DC_MEDIATYPENAMES:
            return List<MD_MEDIATYPE, DWORD>(printer, MD_KIND_MEDIATYPE, nullptr, szNames, 64);
        case DC_ENUMRESOLUTIONS:
            return ListResolutions(printer, static_cast<LONG*>(pOutput));
        case DC_COPIES:
            return printer->GetModelHeader() ? printer->GetModelHeader()->Max_Copy : 0xFFFFFFFF;
    }
    return 0xFFFFFFFF;
}

BOOL PrinterEventWithoutExport(WCHAR* szPrinterName, INT nEvent, DWORD, LPARAM) {
    BoundPrinter printer(nullptr, szPrinterName, TRUE);
    if (!printer) return FALSE;
    if (nEvent == PRINTER_EVENT_INITIALIZE && !printer->VerifyDriverInstalled()) printer->InstallDriver();
    return TRUE;
}
