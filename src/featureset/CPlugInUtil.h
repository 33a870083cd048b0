// What a plug-in learns about the printer and the job, and how it changes the job's settings.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include "api/CApiPlugInUtil.h"
#include "api/CApiPrinterData.h"
#include "options/CDriverControl.h"

class CPlugInUtil final : public CApiPlugInUtil_123 {
public:
    explicit CPlugInUtil(CApiPrinterData& printer) : m_printer(printer) {}   // which outlives it
    CPlugInUtil(const CPlugInUtil&) = delete;

    // Names are read once and stay valid while this object lives.
    const char* GetPrinterNameA() override;
    const char* GetDriverNameA() override;
    const WCHAR* GetPrinterNameW() override;
    const WCHAR* GetDriverNameW() override;

    DEVMODEW* GetDevMode() override;
    void DevModeChanged() override;
    HDC CreatePrinterDC() override;
    HDC ResetPrinterDC(HDC hdc) override;
    BYTE IsServerSideRendering() override;

    // In a record that the next call fills again; all 0 for a paper that isn't known.
    const PlugInPaperInfo* GetSourcePaperInfo() override;
    const PlugInPaperInfo* GetDestPaperInfo() override;

    DWORD GetPlugInData(WORD wSubID, void** ppData, WORD* pcbData) override;
    DWORD SetPlugInData(WORD wSubID, const void* pData, WORD cbData) override;

    DWORD GetOption(DWORD dwOptionID, void* pValue) override;
    DWORD SetOption(DWORD dwOptionID, void* pValue) override;
    DWORD GetOptionLastError() override;

private:
    struct Name {
        std::u16string wide;
        std::string narrow;
    };
    const Name& GetPrinterName();
    CDriverControl* GetDriverControl();   // null while there is nothing to work on
    const Name* GetDriverName();          // null while the spooler doesn't tell

    CApiPrinterData& m_printer;
    std::optional<Name> m_printerName, m_driverName;
    std::unique_ptr<CDriverControl> m_pDriverControl;
    PlugInPaperInfo m_sourcePaper = {}, m_destPaper = {};
};
