#include "universal/dialogs/CUPD.h"
#include <mutex>
#include <optional>
#include "common/HostInfo.h"
#include "common/PrinterLock.h"
#include "common/SpoolerPorts.h"
#include "common/TextConvert.h"
#include "printerdata/ServerPort.h"
#include "universal/dialogs/CUPDSelectDlg.h"
#include "universal/dialogs/CUPDStatusDlg.h"
#include "universal/setup/CVSACT.h"
#include "universal/setup/DeviceAssignment.h"
#include "universal/setup/DevicePlace.h"

namespace {

constexpr char SWITCHED_OFF[] = "UniversalDriverOFF";

// While the printer is checked, it prints to its device itself.
class BypassedServer {
public:
    BypassedServer(CPrinterData& printer, const std::u16string& serverPort, const std::u16string& devicePort)
        : m_printer(printer), m_serverPort(serverPort) {
        printer.SetTPHPortName(NarrowText(serverPort, CP_UTF8).c_str());
        MoveToDevice(printer, devicePort);
    }
    ~BypassedServer() {
        const PrinterLock lock(m_printer.GetLockName());
        const bool bBack = MoveBack(m_printer);   // one call may have failed, or the way back be gone
        if (!bBack || !IsAtOtherPort(m_printer, ReadLastKnownPort(m_printer))) MoveToPort(m_printer, m_serverPort);
    }
    BypassedServer(const BypassedServer&) = delete;
    BypassedServer& operator=(const BypassedServer&) = delete;

private:
    CPrinterData& m_printer;
    const std::u16string m_serverPort;
};

bool TellOthersOfChange(CPrinterData& printer) { return MoveToPort(printer, GetPortName(printer.GetPrinterHandle())); }

}   // namespace

bool CUPD::CheckPrinterAssignment(SheetKind kind) {
    const PRINTER_SETUP* const pSetup = m_printer.ViewPrinterSetup();
    if (!pSetup || !m_printer.GetModuleMgr()) return true;
    m_printer.LayOverPrinterSetup([](PRINTER_SETUP& setup) { setup.DeviceFlags.bSilentAutoConfig = TRUE; });   // for this sheet
    if (m_printer.IsThisClient()) return true;   // who may neither choose another device nor store what it tells
    const bool bMayChoose = pSetup->StateFlags.bDefaultSetup && !m_printer.GetUniversalDriverOFF();
    const bool bChoiceDue = bMayChoose && (IsChoiceDue(kind) || !IsDeviceChosen(m_printer));
    std::optional<BypassedServer> bypassed;
    for (bool bMoved = true; bMoved;) {
        const std::u16string port = FindPortToReturnTo(m_printer);
        const bool bServer = LeadsToServer(m_printer, port, bChoiceDue);   // a silent port takes its time: jobs don't wait for that
        const PrinterLock lock(m_printer.GetLockName());                   // another program may be opening or closing its dialog
        m_printer.SetDeviceVerified(bServer);
        bMoved = FindPortToReturnTo(m_printer) != port;
        if (bMoved) continue;
        MoveBack(m_printer);
        if (bServer && !m_printer.GetUniversalDriverOFF()) bypassed.emplace(m_printer, port, ReadLastKnownPort(m_printer));
    }
    if (m_printer.GetUniversalDriverOFF()) {
        ConfigureFixedModel();
        return true;
    }
    if (!FinishSwitchingOff() && pSetup->StateFlags.bDefaultSetup) return ChooseDevice(kind);
    RunSilentAutoConfig();
    return true;
}

// ---- the device ------------------------------------------------------------------------------------------------------------------------

void CUPD::ConfigureFixedModel() {
    if (m_printer.GetUniversalDeviceConfigOnce() || !m_contact.IsThere()) return;
    RunSilentAutoConfig();
    FinishSwitchingOff();
}

bool CUPD::IsChoiceDue(SheetKind kind) { return kind == SheetKind::Device || m_printer.IsUpdOptionsPromptEnabled(); }

bool CUPD::IsDeviceSettled(SheetKind kind) {
    constexpr DWORD ASK_WHEN_MISSING = 1;
    if (IsChoiceDue(kind)) return false;
    const bool bChosen = IsDeviceChosen(m_printer);
    if (bChosen && !m_contact.HasDevice()) return true;   // the printer may well be where it belongs
    if (m_printer.ReadPrinterValue("QzUpdOptionsPrompt").Get<DWORD>() != ASK_WHEN_MISSING)
        return m_printer.GetUniversalDeviceConfigOnce() || m_contact.WasMute();
    return bChosen && m_contact.IsThere();
}

bool CUPD::ChooseDevice(SheetKind kind) {
    const bool bSettled = IsDeviceSettled(kind);
    if (!bSettled && IsAddPrinterPossible(m_printer)) {
        if (!CUPDSelectDlg(m_printer, m_hResource, m_contact).Choose()) return false;
        m_contact.Renew();
    }
    if (!bSettled || !HasDeviceTold() || IsHostExplorer()) RunSilentAutoConfig();
    if (IsHostExplorer()) TellOthersOfChange(m_printer);
    return true;
}

bool CUPD::HasDeviceTold() { return m_printer.GetUniversalDeviceConfigOnce() && ReadLastKnownPort(m_printer) == FindDevicePort(m_printer); }

bool CUPD::FinishSwitchingOff() {
    constexpr DWORD ASKED_FOR = 1, DONE = 2;
    const DWORD dwState = m_printer.ReadPrinterValue(SWITCHED_OFF).Get<DWORD>().value_or(0);   // the next check finds out
    if (dwState == ASKED_FOR && TellOthersOfChange(m_printer)) m_printer.WritePrinterNumber(SWITCHED_OFF, DONE);
    return dwState != 0;
}

// ---- its options ------------------------------------------------------------------------------------------------------------------------

void CUPD::RunSilentAutoConfig() {
    // Jobs go by what is stored, and so does the sheet of somebody who may not store what the device answers.
    if (!m_printer.IsSaveAllowed() || !m_contact.HasDevice()) return;
    if (m_contact.WasMute() && !m_contact.IsAnswering()) return;   // nor does it tell more now
    static std::mutex oneAtATime;
    const bool bConfigured = m_printer.GetUniversalDeviceConfigOnce();
    CUPDStatusDlg status(m_printer, m_hResource);
    CVSACT device(m_printer, &m_contact);
    std::unique_lock lock(oneAtATime);
    status.Open();
    const bool bFound = (m_contact.IsAnswering() || m_contact.IsThere()) && device.SilentAutoConfig(TRUE, FALSE);
    lock.unlock();
    const bool bStored = bFound && device.SaveData(TRUE);
    if (bFound && !m_printer.IsDeviceVerified()) NoteDevicePort(m_printer, true);   // it may be silent later, as servers are
    status.Close();
    const bool bModelOnly = device.GetOutcome() == CVSACT::Outcome::ModelOnly;
    if (!bFound && !(bModelOnly && bConfigured)) status.TellFailure(device.GetOutcome());         // the same isn't told at each opening
    const bool bServerOnly = m_printer.IsDeviceVerified() && m_printer.GetUniversalDriverOFF();   // it isn't left for the device then
    if (bStored || bModelOnly || bServerOnly) m_printer.SetUniversalDeviceConfigOnce(TRUE);       // asking again would find out no more
}
