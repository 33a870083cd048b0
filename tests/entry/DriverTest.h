// The driver's module in the hands of a program: asked through the functions that it exports, as the spooler does.
#pragma once
#include "common/ModuleHandle.h"
#include "platform/driver.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

class DriverTest : public PrinterTest {
protected:
    virtual HMODULE GetDriver() const { return m_hDriver; }
    template<class Function>
    Function Export(const char* szName) const {
        auto* const pfnExport = FindExport<Function>(GetDriver(), szName);
        if (!pfnExport) throw std::runtime_error(std::string(szName) + " isn't exported");
        return pfnExport;
    }

    // ---- settings ----
    LONG CallDocumentProperties(DOCUMENTPROPERTYHEADER* pHeader) const {
        return Export<PFN_DRVDOCUMENTPROPERTYSHEETS>("DrvDocumentPropertySheets")(nullptr, reinterpret_cast<LPARAM>(pHeader));
    }
    // Merges into a buffer of the given size; the answer is empty when the driver refuses.
    Bytes Merge(Bytes devMode, SIZE_T cbOut = DEVMODEW_FULL_SIZE, const WCHAR* szPrinterName = COLOUR) const {
        Bytes merged(cbOut, 0xEE);
        DOCUMENTPROPERTYHEADER header = MakeHeader(szPrinterName);
        header.pdmIn = devMode.empty() ? nullptr : DevModeOf(devMode);
        header.pdmOut = DevModeOf(merged);
        header.cbOut = static_cast<DWORD>(cbOut);
        header.fMode = DM_OUT_BUFFER | (devMode.empty() ? 0 : DM_IN_BUFFER);
        const LONG lResult = CallDocumentProperties(&header);
        if (lResult != IDOK) merged.clear();
        return merged;
    }
    static DOCUMENTPROPERTYHEADER MakeHeader(const WCHAR* szPrinterName) {
        DOCUMENTPROPERTYHEADER header{};
        header.cbSize = sizeof header;
        header.pszPrinterName = const_cast<WCHAR*>(szPrinterName);
        return header;
    }
    static DEVMODEW* DevModeOf(Bytes& bytes) { return reinterpret_cast<DEVMODEW*>(bytes.data()); }

    static constexpr LONG IDOK = 1;
};
