// A printer that is used and changed in every way: as by spoolhost, in sheets, by the spooler's events and by printing.
#pragma once
#include <functional>
#include "common/PrinterKeys.h"
#include "host/DesktopFonts.h"
#include "host/PlatformText.h"
#include "host/PrinterOptions.h"
#include "host/SheetPerson.h"
#include "platform/controls.h"
#include "tests/StoredValues.h"
#include "tests/docevent/JobTest.h"

// Most changes pass through UsePrinter, which makes a new PrinterDriver for each and swallows a
// std::runtime_error. A refused change therefore shows only in the settings afterwards, and a test
// has to look there.
class ChangedPrinter : public JobTest {
protected:
    bool PrintsPostersAndWatermarks() const override { return true; }
    void SetUp() override {
        JobTest::SetUp();
        AddDesktopFonts();
        host::Settings().clock = 0x01DB000000000000;   // stamps tell the time
    }

    // Each use is a process of its own, and gives up where the driver refuses.
    template<class Use>
    void UsePrinter(Use use) const try {
        PrinterDriver driver(ToUtf8(m_printer));
        use(driver);
    } catch (const std::runtime_error&) {}
    // The result of Setup isn't looked at: the caller gets an object even if the printer couldn't
    // be opened.
    PrinterData OpenIfPossible() const {
        auto pPrinter = std::make_unique<CPrinterData>();
        pPrinter->Setup(nullptr, m_printer.c_str(), 2, TRUE, TRUE, nullptr);
        return pPrinter;
    }

    struct Option {
        std::string number, value;   // as they are typed for spoolhost
    };
    // Each option is a use of its own, so a refused one doesn't keep the later ones from being
    // set.
    void SetOptions(const std::vector<Option>& options) const {
        for (const auto& [number, value] : options)
            UsePrinter([&](PrinterDriver& driver) {
                // "3117:30" is option 3117 with item "30", as std::stoul stops at the colon.
                // Without a colon the item is empty.
                const SIZE_T nColon = number.find(':');
                PrinterOptions(driver, ToUtf8(m_printer))
                    .Change(*FindOption(std::stoul(number)), nColon == number.npos ? "" : number.substr(nColon + 1), value);
            });
    }
    template<class Change>
    void ChangeOwnSettings(Change change) const {
        UsePrinter([&](PrinterDriver& driver) {
            DeviceMode settings = driver.GetUserSettings();
            change(*settings);
            // What the change made of the settings passes through the driver's correction before
            // it is stored.
            driver.StoreUserSettings(driver.Correct(settings));
        });
    }
    void Tell(int nEvent) const {
        UsePrinter([=](PrinterDriver& driver) { driver.Tell(nEvent); });
    }

    enum class Sheet { Preferences, Properties };
    struct SheetChoice {
        const char *szControl, *szValue;
    };
    // One after the other while the sheet is open, and then OK.
    void ChangeInSheet(Sheet sheet, const std::vector<SheetChoice>& choices, const std::function<void()>& meanwhile = nullptr) const {
        // Arranged before the sheet is opened, because opening returns only once the sheet is
        // closed. meanwhile runs first, so it can change the printer behind a sheet that already
        // shows its settings.
        host::OnSheet([=](HWND hwndSheet) {
            if (meanwhile) meanwhile();
            for (const auto& [szControl, szValue] : choices) {
                try {
                    SheetPerson(hwndSheet).Set(szControl, szValue);
                } catch (const std::runtime_error&) {}   // it can't be chosen just now
            }
            // OK is pressed even if some of the choices failed, so those that worked are kept.
            host::Click(hwndSheet, IDOK);
        });
        UsePrinter([=, this](PrinterDriver& driver) {
            const HMODULE hModule = driver.GetModule().GetHandle();
            if (sheet == Sheet::Properties) return void(host::OpenDeviceSheet(hModule, driver.GetHandle(), m_printer));
            constexpr DWORD PREFERENCES = DM_IN_BUFFER | DM_OUT_BUFFER | DM_PROMPT | DM_USER_DEFAULT;
            driver.AskForUserSettings([&](DeviceMode& before, DeviceMode& after) {
                return host::OpenSheet(hModule, nullptr, m_printer, before.Get(), after.Get(), PREFERENCES) == CPSUI_OK;
            });
        });
    }
    void ChangeInSheet(Sheet sheet, const char* szControl = nullptr, const char* szValue = nullptr,
                       const std::function<void()>& meanwhile = nullptr) const {
        ChangeInSheet(sheet, szControl ? std::vector{SheetChoice{szControl, szValue}} : std::vector<SheetChoice>(), meanwhile);
    }
    // As an older driver left it.
    void MakeSetupOld() const {
        const std::string key = ToUtf8(GetPrinterKeyName(m_printer.c_str()));
        host::Bytes setup = ReadValue("Setup", key);
        // Both marks change: the version inside the stored setup, and the QzUpToDate value beside
        // it, which is emptied. The rest of the setup stays as it was.
        reinterpret_cast<PRINTER_SETUP*>(setup.data())->dwVersion = 270;
        WriteValue("Setup", setup, REG_BINARY, key);
        WriteValue("QzUpToDate", {}, REG_BINARY, key);
    }

    // Read anew at each use, so a test can name another printer before it begins.
    std::u16string m_printer = COLOUR;
};
