/*
 * Runs a search with one thread that discovers and eight that ask, all sharing one Run. Discovered
 * devices reach a hidden window as sent messages and go into the Run's queue, from which the
 * asking threads take them. Their answers gather in the Run, and a posted message makes the
 * window's thread pass them to the callback. A search ends when the last asking thread is through,
 * or after 45 seconds without news. StopDiscovery() ends it as well, but without calling m_onEnd.
 */
#include "universal/search/DeviceSearch.h"
#include <condition_variable>
#include <cstring>
#include <deque>
#include <mutex>
#include <optional>
#include <set>
#include "common/HostInfo.h"
#include "common/Reachability.h"
#include "common/TextConvert.h"
#include "universal/search/AskedDevice.h"

namespace {

constexpr UINT WM_UPD_DISCOVERY_RESULT = WM_USER + 101;   // there are devices to report
constexpr UINT WM_UPD_DISCOVERY_IDLE = WM_USER + 102;     // all have been asked
constexpr UINT WM_UPD_DEVICE_FOUND = WM_USER + 104;       // sent by the discovery module: address and description

constexpr int ASKED_AT_ONCE = 8;
constexpr UINT_PTR SILENCE_TIMER = 1;
constexpr UINT LONGEST_SILENCE = 45'000;   // milliseconds without anything new, until a search is given up

// Reads no further than the limit, even if the text has no closing zero before it.
std::string CopyText(const char* szText) { return {szText, strnlen(szText, MOST_DEVICE_CHARACTERS)}; }

}   // namespace

// One search, with all that its threads need. A thread that doesn't end keeps it for itself.
class DeviceSearch::Run {
public:
    Run(CPrinterData& printer, HWND hwnd, HostNames hostNames, std::string onlyHost)
        : m_queries(printer), m_hwnd(hwnd), m_hostNames(hostNames), m_onlyHost(std::move(onlyHost)) {}

    // ---- on the threads ----
    void RunDiscovery();
    void AskDevices();
    void EndDiscovery();   // these two also for a thread that can't be started
    void EndAsking();

    // ---- on the window's thread ----
    void QueueDeviceFound(std::string address, std::string model);
    std::vector<FoundDevice> TakeAnswers();
    bool IsOver() const;
    void Abandon();   // it reports nothing any more
    const DeviceQueries& GetQueries() const { return m_queries; }

private:
    struct Found {
        std::string address, model;
    };
    bool IsAbandoned() const;
    std::optional<Found> AwaitDevice();
    std::optional<FoundDevice> Ask(const Found& device);
    void Tell(UINT uMessage) const { PostMessageW(m_hwnd, uMessage, 0, 0); }

    const DeviceQueries m_queries;
    const HWND m_hwnd;
    const HostNames m_hostNames;
    const std::string m_onlyHost;

    // Not held while a device is asked, or the other threads and the window would wait for the
    // network.
    mutable std::mutex m_cs;   // for all below
    std::condition_variable m_changed;
    std::deque<Found> m_found;   // not asked yet
    std::set<std::string> m_listedNames;
    std::vector<FoundDevice> m_answers;   // not reported yet
    // Starts at the full number, before any thread runs: counted up one by one, it could fall back
    // to 0 while others are still being started.
    int m_nAsking = ASKED_AT_ONCE;        // threads that may still have answers
    bool m_bDiscovering = true, m_bAbandoned = false;
};

// ---- the threads -------------------------------------------------------------------------------------------------------------------

void DeviceSearch::Run::RunDiscovery() {
    // A single host bypasses the window, so neither NoteAnswer() nor the filter for places sees
    // it.
    if (!m_onlyHost.empty()) {
        const auto ask = [this] { return AskedDevice(m_queries, WidenDeviceText(m_onlyHost)).AskDescription(); };
        std::string model = ask();
        // This makes a new AskedDevice, because one that has counted as silent isn't asked again.
        if (model.empty() && !IsAbandoned()) model = ask();   // one lost answer would be the end of the search
        if (!model.empty()) QueueDeviceFound(m_onlyHost, model);
    } else {
        if (IsWindowsVistaOrLater() && m_queries.CanDiscoverIPv6()) m_queries.Discover(m_hwnd, WM_UPD_DEVICE_FOUND, true);
        if (!IsAbandoned()) m_queries.Discover(m_hwnd, WM_UPD_DEVICE_FOUND, false);
    }
    // Comes after the host was queued: an asking thread that saw an empty queue and no discovery
    // would end at once.
    EndDiscovery();
}

void DeviceSearch::Run::EndDiscovery() {
    const std::lock_guard guard(m_cs);
    m_bDiscovering = false;
    m_changed.notify_all();
}

void DeviceSearch::Run::AskDevices() {
    while (const std::optional<Found> device = AwaitDevice()) {
        std::optional<FoundDevice> answer = Ask(*device);
        const std::lock_guard guard(m_cs);
        // The answer is stored before the message goes out, so whoever handles the message finds
        // it.
        if (answer) m_answers.push_back(std::move(*answer));
        // Posted under the lock that Abandon() takes, so no thread posts a message once Abandon()
        // has returned.
        if (!m_bAbandoned) Tell(WM_UPD_DISCOVERY_RESULT);   // none is news, too
    }
    EndAsking();
}

void DeviceSearch::Run::EndAsking() {
    const std::lock_guard guard(m_cs);
    // Only the last thread gets to 0, so the idle message goes out once at most.
    if (--m_nAsking == 0 && !m_bAbandoned) Tell(WM_UPD_DISCOVERY_IDLE);
}

std::optional<DeviceSearch::Run::Found> DeviceSearch::Run::AwaitDevice() {
    std::unique_lock lock(m_cs);
    m_changed.wait(lock, [this] { return !m_found.empty() || !m_bDiscovering || m_bAbandoned; });
    // The end of discovery alone doesn't stop the work: what is still queued is handed out first.
    // Abandoning drops it.
    if (m_found.empty() || m_bAbandoned) return {};
    Found device = std::move(m_found.front());
    m_found.pop_front();
    return device;
}

std::optional<FoundDevice> DeviceSearch::Run::Ask(const Found& device) {
    const std::u16string address = WidenDeviceText(device.address);
    const std::string hostName = m_hostNames == HostNames::NotAsked ? "" : AskedDevice(m_queries, address).AskHostName();
    const bool bNeeded = m_hostNames == HostNames::Needed;
    // The name has to resolve to the very address that answered, or printing by name could reach
    // another device.
    if (bNeeded && (hostName.empty() || FindHostAddress(hostName) != device.address)) return {};
    {
        const std::lock_guard guard(m_cs);
        // Where names are needed, a device found at two addresses under one name is listed once;
        // otherwise each address counts by itself. Testing and inserting under one lock lets just
        // one of two threads through.
        const std::string& name = bNeeded ? hostName : device.address;
        if (name.empty() || !m_listedNames.insert(name).second) return {};   // some answer more than once
    }
    // Asked anew: who keeps silent about the name may tell the colour.
    return FoundDevice{device.model, device.address, hostName, AskedDevice(m_queries, address).AskColour().value_or(false)};
}

// ---- what the window's thread asks and tells them ----------------------------------------------------------------------------------

void DeviceSearch::Run::QueueDeviceFound(std::string address, std::string model) {
    const std::lock_guard guard(m_cs);
    m_found.push_back({std::move(address), std::move(model)});
    // One device is work for one thread; the ends of discovery and of the search concern all, and
    // wake all.
    m_changed.notify_one();
}

std::vector<FoundDevice> DeviceSearch::Run::TakeAnswers() {
    const std::lock_guard guard(m_cs);
    return std::exchange(m_answers, {});
}

bool DeviceSearch::Run::IsOver() const {
    const std::lock_guard guard(m_cs);
    return m_nAsking == 0;
}
bool DeviceSearch::Run::IsAbandoned() const {
    const std::lock_guard guard(m_cs);
    return m_bAbandoned;
}

void DeviceSearch::Run::Abandon() {
    const std::lock_guard guard(m_cs);
    m_bAbandoned = true;
    m_changed.notify_all();
}

// ---- the search --------------------------------------------------------------------------------------------------------------------

void DeviceSearch::StartDiscovery(CPrinterData& printer, HostNames hostNames, SearchedPlaces places) {
    // The former search has to be gone before its filter, window and Run are replaced.
    StopDiscovery();
    m_isIn = std::move(places.isIn);
    m_window.Attach(CreateWindowExW(0, u"STATIC", nullptr, WS_POPUP, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr), WindowProc, this);
    // Set before the threads start, since OnDeviceFound() drops whatever arrives while it is
    // false.
    m_bRunning = true;
    const auto pRun = m_pRun = std::make_shared<Run>(printer, m_window.GetWindow(), hostNames, places.onlyHost);
    // A thread that can't start is reported as ended, or the asking threads would wait for devices
    // in vain and the count would stay above 0.
    if (!m_threads.Start([=] { pRun->RunDiscovery(); })) pRun->EndDiscovery();
    for (int n = 0; n < ASKED_AT_ONCE; ++n)
        if (!m_threads.Start([=] { pRun->AskDevices(); })) pRun->EndAsking();
    AwaitNews();
}

void DeviceSearch::StopDiscovery() {
    if (!m_pRun) return;
    // End() below lets sent messages in, so devices may still be reported during the wait;
    // OnDeviceFound() ignores them from here on.
    m_bRunning = false;
    m_pRun->Abandon();
    m_threads.End(m_pRun->GetQueries());
    // A thread that outlasted the wait has its own pointer, so the Run lives on until that thread
    // ends.
    m_pRun.reset();
    DestroyWindow(m_window.GetWindow());
}

LRESULT DeviceSearch::WindowProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    return WindowSubclass::GetOwner<DeviceSearch>(hwnd).OnMessage(uMessage, wParam, lParam);
}

LRESULT DeviceSearch::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    switch (uMessage) {
        case WM_UPD_DEVICE_FOUND:
            return OnDeviceFound(reinterpret_cast<const char*>(wParam), reinterpret_cast<const char*>(lParam)), 0;
        case WM_UPD_DISCOVERY_RESULT:
        case WM_UPD_DISCOVERY_IDLE:
            return Report(), 0;
        case WM_TIMER:
            return OnSilence(), 0;
    }
    return m_window.CallPrevious(uMessage, wParam, lParam);
}

void DeviceSearch::OnDeviceFound(const char* szAddress, const char* szModel) {
    if (!m_bRunning || !szAddress || !szModel) return;
    const std::string address = CopyText(szAddress);
    // Noted even if the filter leaves the device out, and the timer starts anew for it as well:
    // the network is still answering.
    NoteAnswer(address);
    if (!m_isIn || m_isIn(address)) m_pRun->QueueDeviceFound(address, CopyText(szModel));
    AwaitNews();
}

void DeviceSearch::Report() {
    // This copy keeps the Run alive if the callback stops the search in the middle of the loop.
    const std::shared_ptr<Run> pRun = m_pRun;
    if (!pRun) return;
    AwaitNews();
    // Asked before the answers are taken, because a thread stores its answers before it counts
    // itself out. The other way round, an answer stored in between would be missed although the
    // search seemed over.
    const bool bOver = pRun->IsOver();   // then these are the last ones
    for (const FoundDevice& device : pRun->TakeAnswers())
        if (pRun == m_pRun) m_onDevice(device);   // which may start or stop a search
    if (bOver && pRun == m_pRun) End();
}

// Setting a timer with the same number again restarts it, so the 45 seconds count from the latest
// news.
void DeviceSearch::AwaitNews() { SetTimer(m_window.GetWindow(), SILENCE_TIMER, LONGEST_SILENCE, nullptr); }

void DeviceSearch::OnSilence() {
    // Abandoned first, so that threads set free by Stop() post nothing more. They aren't waited
    // for here; StopDiscovery() does that later.
    m_pRun->Abandon();
    m_pRun->GetQueries().Stop();
    End();   // the module may not listen
}

void DeviceSearch::End() {
    KillTimer(m_window.GetWindow(), SILENCE_TIMER);
    // The flag falls before the call, so m_onEnd runs once at most for a search and may start the
    // next one itself.
    if (std::exchange(m_bRunning, false)) m_onEnd();
}
