#include "printerdata/PrintJob.h"
#include <map>
#include <mutex>
#include <utility>
#include "printerdata/PublicFields.h"
#include "printerdata/RecordChanges.h"
#include "settings/Finishing.h"

namespace {

std::mutex g_csJobs;   // never held while a job is made or goes: both take their time
std::map<HANDLE, PrintJobPtr> g_Jobs;

// Programs also turn a single page, and hand over nothing but its orientation.
bool AreWhole(DEVMODEW* pDevMode) {
    return PrivateBlockChain(pDevMode).Find(PD_ID_MAIN) && (pDevMode->dmFields & DEFAULT_FIELDS) == DEFAULT_FIELDS;
}

}   // namespace

bool PrintJob::LoadSettings() {
    if (!bBound) return false;
    printer.GetDevModeW();
    if (printer.HasUnreadSettings() || !printer.GetMainPrivateData()) return false;
    if (!loaded) loaded.emplace(printer);
    return true;
}

void PrintJob::RememberSettings(DEVMODEW* pDevMode) {
    const PD_MAIN* const pMain = printer.GetMainPrivateData() ? printer.GetMainPrivateDataFromDevMode(pDevMode) : nullptr;
    if (!pMain) return;
    settings = {.bManualDuplex = pMain->DuplexFlags.bManualDuplex != 0,
                .bBooklet = IsBookletMade(*pMain),
                .bPreview = pMain->bPrintPreview != 0,
                .bStored = pMain->JobStorage.bJobRetention != 0,
                .nColorMode = pMain->Color.nColorMode};
    const PRINTER_SETUP* const pSetup = printer.ViewPrinterSetup();
    if (pSetup && !bAdmitted) setup = *pSetup;   // else it names whom the document is charged to
}

// Whole settings take nothing from a former document. Where one is saved, and whom it is charged to, stays as long as it is being printed.
void PrintJob::PrepareReset(DEVMODEW* pDevMode) {
    const bool bPrinting = bAdmitted, bWhole = loaded && AreWhole(pDevMode);
    PD_PDLSETTING place = {};   // chooses nothing
    place.Header = {PD_SIGNATURE, PD_ID_PDLSETTING, 0, PD_VERSION, 0, sizeof place};
    if (const auto* const pChosen = FindBlock<PD_PDLSETTING>(printer.GetDevModeW())) place = *pChosen;
    bPrinting ? ForgetPolicies() : ForgetDocument();
    if (bWhole) loaded->devMode.Restore(printer);
    if (bWhole && !bPrinting) loaded->setup.Restore(printer);
    if (!bPrinting) return;
    printer.PutPrivateBlock(&place.Header, printer.GetDevModeW());
    if (FindBlock<PD_PDLSETTING>(pDevMode)) printer.PutPrivateBlock(&place.Header, pDevMode);
}

void PrintJob::ForgetDocument() {
    bAdmitted = false;
    ForgetPolicies();
    if (setup) printer.LayOverPrinterSetup([this](PRINTER_SETUP& inUse) { inUse = *setup; });   // with what belongs to the user
}

void PrintJob::ForgetPolicies() {
    SecretData before = std::exchange(chosen, {}), after = std::exchange(forced, {});
    DEVMODEW* const pDevMode = printer.GetDevModeW();
    if (pDevMode && before != after && before.size() == after.size() && before.size() == GetDevModeSize(pDevMode)) {
        auto& former = *reinterpret_cast<DEVMODEW*>(before.data());
        CarryChanges(printer, *reinterpret_cast<DEVMODEW*>(after.data()), former, *pDevMode);
        const auto* const pFormerMain = FindBlock<PD_MAIN>(&former);
        PD_MAIN* const pMain = printer.GetMainPrivateData();
        if (pFormerMain && pMain) pMain->Qvpm = pFormerMain->Qvpm;   // with what the next one's user is told of changes
    }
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
    if (lock) jobs = std::exchange(g_Jobs, {});
}
