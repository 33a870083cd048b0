#include "printerdata/PrintJob.h"
#include <map>
#include <mutex>
#include <utility>
#include "printerdata/RecordChanges.h"
#include "settings/Finishing.h"

namespace {

std::mutex g_csJobs;   // never held while a job is made or goes: both take their time
std::map<HANDLE, PrintJobPtr> g_Jobs;

}   // namespace

bool PrintJob::LoadSettings() {
    if (!bBound) return false;
    printer.GetDevModeW();
    return !printer.HasUnreadSettings() && printer.GetMainPrivateData();
}

void PrintJob::RememberSettings(DEVMODEW* pDevMode) {
    const PD_MAIN* const pMain = printer.GetMainPrivateData() ? printer.GetMainPrivateDataFromDevMode(pDevMode) : nullptr;
    if (!pMain) return;
    settings = {.bManualDuplex = pMain->DuplexFlags.bManualDuplex != 0,
                .bBooklet = IsBookletMade(*pMain),
                .bPreview = pMain->bPrintPreview != 0,
                .bStored = pMain->JobStorage.bJobRetention != 0,
                .nColorMode = pMain->Color.nColorMode};
    if (const PRINTER_SETUP* const pSetup = printer.ViewPrinterSetup()) setup = *pSetup;
}

void PrintJob::ForgetDocument() {
    bAdmitted = false;
    SecretData before = std::exchange(chosen, {}), after = std::exchange(forced, {});
    DEVMODEW* const pDevMode = printer.GetDevModeW();
    if (pDevMode && before != after && before.size() == after.size() && before.size() == GetDevModeSize(pDevMode)) {
        auto& former = *reinterpret_cast<DEVMODEW*>(before.data());
        CarryChanges(printer, *reinterpret_cast<DEVMODEW*>(after.data()), former, *pDevMode);
        const auto* const pFormerMain = FindBlock<PD_MAIN>(&former);
        PD_MAIN* const pMain = printer.GetMainPrivateData();
        if (pFormerMain && pMain) pMain->Qvpm = pFormerMain->Qvpm;   // with what the next one's user is told of changes
    }
    if (setup) printer.LayOverPrinterSetup([this](PRINTER_SETUP& inUse) { inUse = *setup; });   // with what belongs to the user
}

PrintJobPtr BeginJob(HANDLE hPrinter) {
    const auto pJob = std::make_shared<PrintJob>();
    pJob->bBound = pJob->printer.Setup(hPrinter, GetPrinterName(hPrinter).c_str(), DRIVER_PLATFORM, TRUE, FALSE, nullptr);
    PrintJobPtr pFormer = pJob;
    const std::lock_guard lock(g_csJobs);
    std::swap(g_Jobs[hPrinter], pFormer);
    return pJob;
}

PrintJobPtr FindJob(HANDLE hPrinter) {
    const std::lock_guard lock(g_csJobs);
    const auto job = g_Jobs.find(hPrinter);
    return job != g_Jobs.end() ? job->second : nullptr;
}

void EndJob(HANDLE hPrinter) {
    PrintJobPtr pJob;
    const std::lock_guard lock(g_csJobs);
    if (const auto job = g_Jobs.find(hPrinter); job != g_Jobs.end()) {
        pJob = std::move(job->second);
        g_Jobs.erase(job);
    }
}

void EndAllJobs() {
    std::map<HANDLE, PrintJobPtr> jobs;
    const std::unique_lock lock(g_csJobs, std::try_to_lock);   // nobody gives it back when the process has ended around its owner
    if (lock) jobs.swap(g_Jobs);
}
