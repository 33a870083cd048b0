/*
 * Answers separate questions about the computer: which program prints, whether a status monitor
 * fits the port and is installed, which driver files exist and how large the screen is. The
 * functions keep no state between calls. Those that take a printer answer FALSE for a null one,
 * apart from the font substitution, which returns a code.
 */
#include "printerdata/HostChecks.h"
#include <algorithm>
#include <iterator>
#include <span>
#include "common/DebugLog.h"
#include "common/FileVersion.h"
#include "common/Files.h"
#include "common/HostInfo.h"
#include "common/SpoolerPorts.h"
#include "common/TextConvert.h"
#include "platform/windows.h"
#include "printerdata/CFontSubList.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/SpoolerInfo.h"

namespace {

// Descriptions of the ports over which a status monitor reaches its printer, by the monitor's kind.
constexpr std::u16string_view ANY_PORT[] = {u"TCP/IP", u"USB", u"WSD", u"VPrint", u"Internet Port"};
constexpr std::u16string_view NETWORK_PORTS[] = {u"TCP/IP", u"WSD", u"VPrint", u"Internet Port"};
constexpr std::u16string_view V5_PORTS[] = {u"TCP/IP", u"USB", u"WSD", u"Internet Port"};
constexpr std::u16string_view HOST_BASED_PORTS[] = {u"USB", u"QVprint"};
// The index is the model's StatusMonitorType, from 0 to 4; kind 0 has no ports. A further kind
// needs a row here, since GetMonitoredPorts gives nothing for numbers beyond the table.
constexpr std::span<const std::u16string_view> PORTS_BY_KIND[] = {{}, ANY_PORT, ANY_PORT, NETWORK_PORTS, V5_PORTS};

std::span<const std::u16string_view> GetMonitoredPorts(const MD_BASE* pModel) {
    if (!pModel || pModel->StatusMonitorType >= std::size(PORTS_BY_KIND)) return {};
    // Host-based models of kind 1 have a list of their own, so this has to come before the table.
    if (pModel->StatusMonitorType == 1 && pModel->Flags5.HBPSModel) return HOST_BASED_PORTS;
    return PORTS_BY_KIND[pModel->StatusMonitorType];
}

// The desktop window starts at 0, 0, so right and bottom serve as width and height. If the call
// fails, both are 0.
RECT GetDesktopRect() {
    RECT rect{};
    GetWindowRect(GetDesktopWindow(), &rect);
    return rect;
}

}   // namespace

void GetPrintingProgramPath(WCHAR* szPath, DWORD cchPath) {
    GetHostProgramPath(szPath, cchPath);
    DebugLogPrint("XXXXXXXXXXX 1 - %s", szPath);
    // The foreground program replaces only a path that belongs to the spooler; a program that
    // prints by itself keeps its own.
    if (IsSpoolerProgram(szPath) && CPrinterData::GetActiveWindowProcessPath(szPath, cchPath)) _wcslwr(szPath);
    DebugLogPrint("XXXXXXXXXXX 2 - %s", szPath);
}

BOOL IsSupportedPort(CApiPrinterData* pPrinterData) {
    const auto* pPrinter = pPrinterData ? GetSpoolerInfo<PRINTER_INFO_5W>(*pPrinterData) : nullptr;
    if (!pPrinter || !pPrinter->pPortName) return FALSE;
    bool bListed = false;
    const std::optional<SpoolerPort> port = FindPort(pPrinter->pPortName, &bListed);
    // Without a description there is nothing to compare, and what FindPort noted in bListed
    // decides.
    if (!port || !port->bDescribed) return bListed;
    // Part of the description is enough: "Standard TCP/IP Port" fits "TCP/IP". Upper and lower
    // case must match.
    return std::ranges::any_of(GetMonitoredPorts(pPrinterData->GetModelHeader()),
                               [&](std::u16string_view text) { return port->description.find(text) != std::u16string::npos; });
}

BOOL IsStatusMonitorInstalled(CApiPrinterData* pPrinterData) {
    const MD_BASE* pModel = pPrinterData ? pPrinterData->GetModelHeader() : nullptr;
    // Without a model the older program is looked for.
    const bool bV5 = pModel && pModel->StatusMonitorType >= STATUS_MONITOR_V5;
    return IsDriverFilePresent(bV5 ? "WBRSTM.EXE" : "ROVORAZ.EXE", pPrinterData);
}

// Present means that it can be opened for reading.
BOOL IsDriverFilePresent(const char* szFileName, CApiPrinterData* pPrinterData) {
    return pPrinterData && OpenForReading((pPrinterData->GetDriverDirectory() + WidenName(szFileName)).c_str());
}

// The major number is the top 16 of the 64 bits: 0x0006000100000000 gives 6.
DWORD GetFileMajorVersion(const WCHAR* szPath) { return static_cast<DWORD>(GetFileVersion64(szPath) >> 48); }

DWORD CreateDefaultFontSubstitution(CApiPrinterData* pPrinterData) { return CFontSubList(pPrinterData).CreateDefaultFontSubData(FALSE); }

LONG GetDesktopWidth() { return GetDesktopRect().right; }
LONG GetDesktopHeight() { return GetDesktopRect().bottom; }

BOOL ReplaceCharInString(WCHAR* szText, SIZE_T cchText, const WCHAR* szSearch, const WCHAR* szReplacement) {
    // Built apart from szText, so that a result that is too long leaves the text untouched.
    // Replacing "," by "--" in "a,b" gives four characters and needs a cchText of at least 5 for
    // the terminator. An empty szSearch matches nothing.
    std::u16string result;
    for (const WCHAR* pChar = szText; *pChar; ++pChar) {
        if (*pChar == *szSearch)
            result += szReplacement;
        else
            result += *pChar;
    }
    if (result.size() >= cchText) return FALSE;
    std::copy_n(result.c_str(), result.size() + 1, szText);
    return TRUE;
}
