// What is known of a job: who prints, and how. It is made with the job's device context and lives as long as that, whichever thread
// works on it and whatever happens to other printers, jobs and property sheets meanwhile.
#pragma once
#include <memory>
#include <optional>
#include "common/SecretCopy.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/LentDevMode.h"
#include "printerdata/SavedSetup.h"
#include "settings/JobAnswers.h"

struct PrintJob {
    struct Settings {
        bool bManualDuplex = false, bBooklet = false, bPreview = false, bStored = false;
        WORD nColorMode = 0;
    };
    struct Loaded {
        explicit Loaded(CPrinterData& printer) : devMode(printer), setup(printer) {}
        SavedDevMode devMode;
        SavedSetup setup;
    };

    bool LoadSettings();                         // false: some couldn't be read or made, and defaults stand in for them
    void RememberSettings(DEVMODEW* pDevMode);   // as the device context has them from now on
    void PrepareReset(DEVMODEW* pDevMode);       // of the device context, to these settings
    void ForgetDocument();                       // the last one's logins, and what was forced on it

    CPrinterData printer;
    bool bBound = false;            // to the printer: else its settings can't be read
    std::optional<Loaded> loaded;   // before any program's settings were merged into it
    std::optional<Settings> settings;
    std::optional<SecretCopy<PRINTER_SETUP>> setup;
    SecretData chosen, forced;                  // the settings before and after policies changed them for a document
    JobAnswers answers;                         // of the document that was started last
    bool bAdmitted = false;                     // it is being printed: the setup holds whom it is charged to
    std::optional<SHORT> nApplicationQuality;   // of a program that loses it when it resets the device context

private:
    void ForgetPolicies();
};

// All events of a job come with the same handle of its printer, and so do questions for the job's tickets. Whoever works on a job
// owns a share of it.
using PrintJobPtr = std::shared_ptr<PrintJob>;
PrintJobPtr BeginJob(HANDLE hPrinter);   // in place of one that was left under this handle
PrintJobPtr FindJob(HANDLE hPrinter);    // null when there is none
void EndJob(HANDLE hPrinter);
void EndAllJobs();   // when the module goes
