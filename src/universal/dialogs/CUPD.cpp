#include "universal/dialogs/CUPD.h"
#include <mutex>
#include <optional>
#include "common/HostInfo.h"
#include "common/PrinterLock.h"
#include "common/Reachability.h"
#include "common/SpoolerPorts.h"
#include "common/TextConvert.h"
#include "printerdata/PortAddress.h"
#include "printerdata/ServerPort.h"
#include "universal/dialogs/CUPDSelectDlg.h"
#include "universal/dialogs/CUPDStatusDlg.h"
#include "universal/search/AskedDevice.h"
#include "universal/setup/CVSACT.h"
#include "universal/setup/DeviceAssignment.h"
#include "universal/setup/DevicePlace.h"

namespace {

constexpr char SWITCHED_OFF[] = "UniversalDriverOFF", MUTE_DEVICE[] = "UniversalMuteDevice",
               DEAF_PORT[] = "UniversalDeafPort";   // its device tells its options, but answers no echo requests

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

// Another device has another port or address.
std::u16string DescribeDevicePlace(CPrinterData& printer) {
    const std::u16string port = FindDevicePort(printer);
    return port + u' ' + FindHostAddress(FindDeviceHost(printer, port));
}

bool IsEchoing(CPrinterData& printer, const std::u16string& devicePort) {
    constexpr DWORD TIMEOUT = 2000;   // milliseconds
    return PingDevice(FindDeviceHost(printer, devicePort), TIMEOUT);
}

bool TellOthersOfChange(CPrinterData& printer) { return MoveToPort(printer, GetPortName(printer.GetPrinterHandle())); }

}   // namespace

bool CUPD::CheckPrinterAssignment(SheetKind kind) {
    const PRINTER_SETUP* const pSetup = m_printer.ViewPrinterSetup();
    if (!pSetup || !m_printer.GetModuleMgr()) return true;
    m_printer.LayOverPrinterSetup([](PRINTER_SETUP& setup) { setup.DeviceFlags.bSilentAutoConfig = TRUE; });   // for this sheet
    if (IsChoiceDue(kind)) DoubtServerPort(m_printer);
    std::optional<BypassedServer> bypassed;
    for (bool bMoved = true; bMoved;) {
        const std::u16string port = FindPortToReturnTo(m_printer);
        m_printer.SetDeviceVerified(LeadsToServer(m_printer, port));   // a silent port takes its time: jobs don't wait for that
        const PrinterLock lock(m_printer.GetLockName());               // another program may be opening or closing its dialog
        bMoved = FindPortToReturnTo(m_printer) != port;
        if (bMoved) continue;
        MoveBack(m_printer);
        m_lastPort = ReadLastKnownPort(m_printer);
        if (m_printer.IsDeviceVerified() && !m_printer.GetUniversalDriverOFF()) bypassed.emplace(m_printer, port, m_lastPort);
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
    if (m_printer.GetUniversalDeviceConfigOnce() || !IsDeviceAnswering()) return;
    RunSilentAutoConfig();
    FinishSwitchingOff();
}

bool CUPD::IsChoiceDue(SheetKind kind) {
    const bool bMayChoose = m_printer.ViewPrinterSetup()->StateFlags.bDefaultSetup && !m_printer.IsThisClient();
    if (!bMayChoose || m_printer.GetUniversalDriverOFF()) return false;
    return kind == SheetKind::Device || m_printer.IsUpdOptionsPromptEnabled();
}

bool CUPD::IsDeviceSettled(SheetKind kind) {
    constexpr DWORD ASK_WHEN_MISSING = 1;
    if (kind == SheetKind::Device || m_printer.IsUpdOptionsPromptEnabled()) return false;
    if (IsDeviceChosen(m_printer) && !CanDeviceBeAsked()) return true;   // the printer may well be where it belongs
    if (m_printer.ReadPrinterValue("QzUpdOptionsPrompt").Get<DWORD>() != ASK_WHEN_MISSING) return m_printer.GetUniversalDeviceConfigOnce();
    return IsDeviceAnswering();
}

bool CUPD::ChooseDevice(SheetKind kind) {
    const bool bSettled = IsDeviceSettled(kind);
    const bool bMayChoose = !m_printer.IsThisClient() && IsAddPrinterPossible(m_printer);
    if (!bSettled && bMayChoose && !CUPDSelectDlg(m_printer, m_hResource).Choose()) return false;
    if (CanDeviceBeAsked() && (!bSettled || IsWorthAsking())) RunSilentAutoConfig();
    if (IsHostExplorer()) TellOthersOfChange(m_printer);
    return true;
}

bool CUPD::CanDeviceBeAsked() { return HasDeviceAddress(m_printer, FindDevicePort(m_printer)); }

bool CUPD::IsDeviceAnswering() {
    const std::u16string port = FindDevicePort(m_printer);
    if (port.empty() || !IsDeviceChosen(m_printer)) return false;
    if (m_printer.ReadPrinterValue(DEAF_PORT).GetText() != port) return IsEchoing(m_printer, port);
    return AskedDevice(DeviceQueries(m_printer), FindDeviceHost(m_printer, port)).IsAnswering();
}

bool CUPD::HasDeviceTold() {
    return m_printer.GetUniversalDeviceConfigOnce() && m_printer.ReadPrinterValue(MUTE_DEVICE).GetText() == u"" &&
           m_lastPort == FindDevicePort(m_printer);
}

bool CUPD::IsWorthAsking() {
    if (HasDeviceTold()) return IsHostExplorer();
    return !m_printer.GetUniversalDeviceConfigOnce() || m_printer.ReadPrinterValue(MUTE_DEVICE).GetText() != DescribeDevicePlace(m_printer);
}

bool CUPD::FinishSwitchingOff() {
    constexpr DWORD ASKED_FOR = 1, DONE = 2;
    const DWORD dwState = m_printer.ReadPrinterValue(SWITCHED_OFF).Get<DWORD>().value_or(0);   // the next check finds out
    if (dwState == ASKED_FOR && TellOthersOfChange(m_printer)) m_printer.WritePrinterNumber(SWITCHED_OFF, DONE);
    return dwState != 0;
}

// ---- its options ------------------------------------------------------------------------------------------------------------------------

void CUPD::RunSilentAutoConfig() {
    // Jobs go by what is stored, and so does the sheet of somebody who may not store what the device answers.
    if (!m_printer.IsSaveAllowed() || m_printer.IsThisClient()) return;
    static std::mutex oneAtATime;
    const bool bConfigured = m_printer.GetUniversalDeviceConfigOnce(), bHasTold = HasDeviceTold();
    CUPDStatusDlg status(m_printer, m_hResource);
    CVSACT device(m_printer);
    device.Init();
    std::unique_lock lock(oneAtATime);
    status.Open();
    const bool bFound = device.SilentAutoConfig(TRUE, FALSE);
    lock.unlock();
    const bool bStored = bFound && device.SaveData(TRUE);
    if (bFound && !m_printer.IsDeviceVerified()) NoteDevicePort(m_printer, true);   // it may be silent later, as servers are
    // One without SNMP never tells more. A printer that is made for one device waits until that has started.
    const bool bMayBeMute = !bFound && !bHasTold && !m_printer.GetUniversalDriverOFF();
    const bool bMute = bMayBeMute && device.IsDeviceMute() && IsDeviceAnswering();
    const bool bModelOnly = device.GetOutcome() == CVSACT::Outcome::ModelOnly;
    const std::u16string port = FindDevicePort(m_printer);
    const bool bDeaf = (bFound || bModelOnly) && !IsEchoing(m_printer, port);
    status.Close();
    if (!bFound && !(bModelOnly && bConfigured)) status.TellFailure(device.GetOutcome());         // the same isn't told at each opening
    const bool bServerOnly = m_printer.IsDeviceVerified() && m_printer.GetUniversalDriverOFF();   // it isn't left for the device then
    m_printer.WritePrinterText(DEAF_PORT, bDeaf ? port : u"");
    m_printer.WritePrinterText(MUTE_DEVICE, bMute ? DescribeDevicePlace(m_printer) : u"");
    if (bStored || bModelOnly || bServerOnly || bMute)
        m_printer.SetUniversalDeviceConfigOnce(TRUE);   // asking again would find out no more
}
