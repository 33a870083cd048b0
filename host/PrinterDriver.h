// A printer's driver, asked as applications ask it: through the functions that its module exports.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>
#include "common/Handles.h"
#include "host/LoadedModule.h"
#include "platform/driver.h"
#include "printerdata/CPrinterData.h"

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

    DeviceMode GetUserSettings();
    DeviceMode Correct(DeviceMode wanted);   // what the driver makes of these settings
    void StoreUserSettings(DeviceMode settings);

    // Programs of one user that change different settings side by side keep them all: each reads, changes and stores them while the
    // others wait. Nobody waits while a person is asked, of whose answer only the changes are stored.
    void ChangeUserSettings(const std::function<DeviceMode()>& change);            // throws when others don't let go of them
    using Question = std::function<bool(DeviceMode& before, DeviceMode& after)>;   // false: nothing is to be stored
    void AskForUserSettings(const Question& ask);

    std::vector<NamedValue> GetPapers();
    std::vector<NamedValue> GetSources();
    std::vector<NamedValue> GetMediaTypes();
    std::vector<NamedValue> GetResolutions();
    LONG GetMostCopies();
    SIZE GetPaperExtent(WORD wCapability);   // DC_MINEXTENT, DC_MAXEXTENT: of free sizes, in tenths of a millimetre

    DeviceMode Convert(DeviceMode given);   // into one of this driver and version; throws when it can't

    // What the spooler does when something happens to the printer; false when the driver can't follow.
    bool Tell(int nEvent);   // a PRINTER_EVENT_ number
    bool Upgrade();

    // One of the DC_ questions, and one that is answered by a list.
    DWORD Ask(WORD wCapability, void* pOutput = nullptr);
    template<class Entry>
    std::vector<Entry> AskList(WORD wCapability) {
        std::vector<Entry> list(Ask(wCapability));
        if (!list.empty()) Ask(wCapability, list.data());
        return list;
    }

    std::unique_ptr<CPrinterData> OpenSettings();   // past the exports: what is stored with the printer; throws when it can't be read

    const std::u16string& GetName() const { return m_printer; }
    HANDLE GetHandle() const { return m_hPrinter.get(); }
    const LoadedModule& GetModule() const { return *m_module; }

private:
    DeviceMode CallDocumentProperties(DEVMODEW* pGiven);
    std::vector<BYTE> GetStoredUserSettings() const;   // empty: the printer's count
    template<class Value>
    std::vector<NamedValue> GetNamedValues(WORD wValues, WORD wNames, std::size_t nameLength);

    std::u16string m_printer;
    PrinterHandle m_hPrinter;
    std::unique_ptr<LoadedModule> m_module;
    PFN_DRVDOCUMENTPROPERTYSHEETS m_pfnDocumentProperties;
    PFN_DRVDEVICECAPABILITIES m_pfnCapabilities;
    PFN_DRVCONVERTDEVMODE m_pfnConvert;
    PFN_DRVPRINTEREVENT m_pfnPrinterEvent;
    PFN_DRVUPGRADEPRINTER m_pfnUpgrade;
};
