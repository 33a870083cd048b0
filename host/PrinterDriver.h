// A printer's driver, asked as applications ask it: through the functions that its module exports.
#pragma once
#include <memory>
#include <string>
#include <vector>
#include "host/LoadedModule.h"
#include "platform/driver.h"
#include "platform/spooler.h"

// A device mode with the driver's own part behind it.
class DeviceMode {
public:
    explicit DeviceMode(std::size_t size) : m_bytes(size) {}
    DEVMODEW& operator*() { return *Get(); }
    DEVMODEW* operator->() { return Get(); }
    DEVMODEW* Get() { return reinterpret_cast<DEVMODEW*>(m_bytes.data()); }
    DWORD Size() const { return static_cast<DWORD>(m_bytes.size()); }

private:
    std::vector<BYTE> m_bytes;
};

struct NamedValue {
    std::string name;
    LONG value;
};

class PrinterDriver {
public:
    explicit PrinterDriver(const std::string& printer);   // throws when there is no such printer, or its driver can't be loaded
    ~PrinterDriver() { ClosePrinter(m_hPrinter); }
    PrinterDriver(const PrinterDriver&) = delete;
    PrinterDriver& operator=(const PrinterDriver&) = delete;

    DeviceMode GetUserSettings();
    DeviceMode Correct(DeviceMode wanted);   // what the driver makes of these settings
    void StoreUserSettings(DeviceMode settings);

    std::vector<NamedValue> GetPapers();
    std::vector<NamedValue> GetSources();
    std::vector<NamedValue> GetMediaTypes();
    std::vector<NamedValue> GetResolutions();
    LONG GetMostCopies();

private:
    DeviceMode CallDocumentProperties(DEVMODEW* pGiven);
    DWORD AskCapability(WORD wCapability, void* pOutput = nullptr);
    template<class Value>
    std::vector<NamedValue> GetList(WORD wValues, WORD wNames, std::size_t nameLength);

    std::u16string m_printer;
    HANDLE m_hPrinter = nullptr;
    std::unique_ptr<LoadedModule> m_module;
    PFN_DRVDOCUMENTPROPERTYSHEETS m_pfnDocumentProperties;
    PFN_DRVDEVICECAPABILITIES m_pfnCapabilities;
};
