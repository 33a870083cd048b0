#include "entry/AskedPrinter.h"
#include <algorithm>
#include <array>
#include <chrono>
#include <mutex>
#include "common/HostInfo.h"
#include "common/SettingsWatch.h"
#include "printerdata/HostChecks.h"

namespace {

using Clock = std::chrono::steady_clock;

constexpr SIZE_T MOST_KEPT = 12;
constexpr std::chrono::seconds KEPT_FOR{1};   // some things change without a trace in the registry: files, for example

std::u16string GetUser() {
    WCHAR szUser[257];
    DWORD cchUser = std::size(szUser);
    return GetUserNameW(szUser, &cchUser) ? szUser : u"";
}

bool IsAskingForOthers() {
    WCHAR szPath[MAX_PATH];
    GetHostProgramPath(szPath, MAX_PATH);
    return IsSpoolerProgram(szPath);
}

std::mutex g_csKept;

}   // namespace

// Questions of the same purpose may use the same object.
struct AskedPrinter::Purpose {
    std::u16string printerName, user;
    std::vector<BYTE> devMode;
    bool operator==(const Purpose&) const = default;
};

struct AskedPrinter::Binding {
    explicit Binding(const Purpose& asked) : purpose(asked) {}   // as an aggregate, all of it would be cleared first

    Purpose purpose;
    SettingsWatch watch;
    Clock::time_point made = Clock::now();
    bool bBound = false;
    const bool bForOthers = IsAskingForOthers();
    CPrinterData printerData;

    // The program that it was read for may have a profile of its own.
    bool Serves(const Purpose& asked) {
        if (purpose != asked) return false;
        if (!bForOthers) return true;
        WCHAR szProgram[MAX_PATH];
        GetPrintingProgramPath(szProgram, MAX_PATH);
        return !wcscmp(szProgram, printerData.GetAppPath());
    }
    // What can't be read now may be there for the next question.
    bool IsWorthKeeping() const {
        return bBound && !purpose.printerName.empty() && !purpose.user.empty() && printerData.IsReadWhole() && watch.IsWatching();
    }
    bool IsCurrent() const { return Clock::now() - made < KEPT_FOR && watch.IsUnchanged(); }

    // The latest at the end. Giving one back takes no memory: that happens in a destructor.
    static std::array<std::unique_ptr<Binding>, MOST_KEPT> kept;
};
std::array<std::unique_ptr<AskedPrinter::Binding>, MOST_KEPT> AskedPrinter::Binding::kept;

AskedPrinter::AskedPrinter(HANDLE hPrinter, const WCHAR* szPrinterName, const DEVMODEW* pDevMode) {
    const Purpose purpose = {szPrinterName ? szPrinterName : u"", GetUser(), CopyDevMode(pDevMode)};
    m_pBinding = TakeKept(purpose);
    if (m_pBinding)
        m_pBinding->printerData.SetPrinterHandle(hPrinter);
    else
        m_pBinding = Bind(hPrinter, purpose);
}

AskedPrinter::~AskedPrinter() {
    if (!m_pBinding || !m_pBinding->IsWorthKeeping()) return;
    m_pBinding->printerData.ReleaseHandles();   // the caller closes its own, and nobody waits for ours
    const std::lock_guard lock(g_csKept);
    auto& kept = Binding::kept;
    const auto free = std::find(kept.rbegin(), kept.rend(), nullptr);
    const auto place = free == kept.rend() ? kept.begin() : std::next(free).base();
    place->swap(m_pBinding);   // the one that gives way goes after the lock: its modules may ask for something
    std::rotate(place, std::next(place), kept.end());
}

CPrinterData* AskedPrinter::Get() const { return m_pBinding ? &m_pBinding->printerData : nullptr; }

std::unique_ptr<AskedPrinter::Binding> AskedPrinter::TakeKept(const Purpose& purpose) {
    std::unique_ptr<Binding> pFound;   // one that isn't current goes after the lock, too
    const std::lock_guard lock(g_csKept);
    auto& kept = Binding::kept;
    const auto found = std::find_if(kept.rbegin(), kept.rend(), [&](const auto& p) { return p && p->Serves(purpose); });
    if (found != kept.rend()) pFound = std::move(*found);
    return pFound && pFound->IsCurrent() ? std::move(pFound) : nullptr;
}

std::unique_ptr<AskedPrinter::Binding> AskedPrinter::Bind(HANDLE hPrinter, const Purpose& purpose) {
    auto pBinding = std::make_unique<Binding>(purpose);
    CPrinterData& printerData = pBinding->printerData;
    const WCHAR* szPrinterName = purpose.printerName.empty() ? nullptr : purpose.printerName.c_str();
    pBinding->bBound = printerData.Setup(hPrinter, szPrinterName, DRIVER_PLATFORM, TRUE, FALSE, nullptr);
    if (!printerData.ViewPrinterSetup()) return nullptr;
    std::vector<BYTE> devMode = purpose.devMode;   // merging may correct it
    if (!devMode.empty()) printerData.ProcessDevMode(reinterpret_cast<DEVMODEW*>(devMode.data()), nullptr, 0, DM_IN_BUFFER, FALSE);
    return pBinding;
}

void AskedPrinter::ForgetAll() {
    const std::unique_lock lock(g_csKept, std::try_to_lock);   // nobody gives it back when the process has ended around its owner
    if (lock) Binding::kept = {};
}
