#include "sheet/UniversalCheck.h"
#include <atomic>
#include "common/HostInfo.h"
#include "common/ModuleState.h"
#include "modeldata/ModelTests.h"

namespace {

constexpr DWORD REMAKE_ALL = 2;   // stored settings, which may be another model's

// One check at a time asks the user of this program.
class Turn {
public:
    Turn() : m_bOwn(!s_bTaken.exchange(true)) {}
    ~Turn() {
        if (m_bOwn) s_bTaken = false;
    }
    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;

    explicit operator bool() const { return m_bOwn; }

private:
    static inline std::atomic<bool> s_bTaken = false;
    const bool m_bOwn;
};

// The computer that has the queue looks after it; all nodes of a cluster do.
bool IsForThisComputer(CPrinterData& printer, SheetKind kind) {
    const bool bClusterNode = kind == SheetKind::Device && printer.IsClusterPrinter() && !printer.IsThisClient();
    return bClusterNode || !printer.IsPrinterConnection();
}

bool Check(CPrinterData& printer, SheetKind kind) {
    if (printer.GetUniversalDriverOFF()) return CUPD(printer, g_hModule).CheckPrinterAssignment(kind);   // asks nobody
    const Turn turn;
    return turn && CUPD(printer, g_hModule).CheckPrinterAssignment(kind);
}

}   // namespace

bool CheckUniversalPrinter(CPrinterData& printer, SheetKind kind) {
    printer.SetUniversalDriver(IsUniversalDriverName(printer.GetDriverName()));
    printer.SetDocumentPropertiesMode(kind == SheetKind::Document);
    if (!printer.IsUniversalDriver() || !IsForThisComputer(printer, kind)) return true;
    if (!Check(printer, kind)) return false;
    if (kind == SheetKind::Document && !IsHostMailProgram()) printer.ProfileSaveDefaultDevMode(REMAKE_ALL);
    return true;
}
