#include "universal/setup/CVSACT.h"
#include <algorithm>
#include <cstring>
#include "common/DebugLog.h"
#include "common/TextConvert.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/ModelTests.h"
#include "universal/setup/DetectOptions.h"
#include "universal/setup/InstalledOptions.h"
#include "universal/setup/ToolResults.h"

namespace {

bool Fail(int nStep, const std::string& printer, const std::string& what) {
    DebugLogPrint("CVSACT::SilentAutoConfig() - FAILED%d - %s- %s\n", nStep, printer.c_str(), what.c_str());
    return false;
}

// Of two sizes as near, the larger one.
DWORD FindMemorySize(CPrinterData& printer, DWORD dwReported) {
    const std::span<const MD_WORD> sizes = GetSizes(AsRecord<MD_MEMORY>(printer.GetMemoryRecord()));
    if (sizes.empty()) return dwReported;
    DWORD dwNearest = sizes.front().Value;
    for (const MD_WORD& size : sizes)
        if (dwReported >= size.Value || size.Value - dwReported <= dwReported - std::min(dwReported, dwNearest)) dwNearest = size.Value;
    return dwNearest;
}

// Kinds of punch units that the setup can't tell apart leave it as it is.
void SetPunchUnit(PRINTER_SETUP& setup, const TOOL_RETURN_VAL& device) {
    constexpr DWORD ANY = 0xFFFFFFFF;
    static constexpr struct {
        DWORD dwLeastKinds, dwMostKinds, dwFirst, dwSecond;   // holes
        WORD wPunchUnit;
        BYTE bFourOnly;
    } UNITS[] = {
        {1, ANY, 2, 0, 1, 0}, {2, ANY, 0, 2, 1, 0}, {2, ANY, 1, 1, 1, 0}, {2, ANY, 2, 3, 2, 0}, {2, ANY, 3, 2, 2, 0},
        {2, ANY, 2, 4, 3, 0}, {2, ANY, 4, 2, 3, 0}, {2, ANY, 4, 0, 3, 1}, {0, 0, 0, 0, 0, 0},
    };
    const DWORD dwKinds = device.dwPunchKinds, dwFirst = device.dwPunchKind1;
    const DWORD dwSecond = dwKinds == 1 ? 0 : device.dwPunchKind2;
    for (const auto& unit : UNITS) {
        if (dwKinds < unit.dwLeastKinds || dwKinds > unit.dwMostKinds || dwFirst != unit.dwFirst || dwSecond != unit.dwSecond) continue;
        setup.wPunchUnit = unit.wPunchUnit;
        setup.bPunchFourOnly = unit.bFourOnly;
        return;
    }
}

}   // namespace

BOOL CVSACT::Init() {
    const MD_BASE* const pModel = m_printer.GetModelHeader();
    m_bToolUsable = false;
    if (!pModel || !m_printer.GetPrinterSetup() || !m_printer.GetMainPrivateData()) return FALSE;
    const bool bSupported = pModel->Flags3.SupportVACT || (pModel->Flags6.SupportVACT2 && m_printer.IsUniversalDriver());
    m_bToolUsable = bSupported && IsToolPresent(*pModel) && IsNetworkPort();
    if (!m_bToolUsable) DebugLogPrint("CVSACT::Init() - FAILED - %s\n", m_printer.GetFriendlyPrinterName());
    return m_bToolUsable;
}

BOOL CVSACT::SilentAutoConfig(BOOL bForce, BOOL bLocalSystem) {
    DebugLogPrint("CControlSetDevice::SilentAutoConfig\n");
    if (m_printer.IsUniversalDriver() && !PrepareUniversalPrinter()) return FALSE;
    const PRINTER_SETUP* const pSetup = m_printer.GetPrinterSetup();
    const MD_BASE* const pModel = m_printer.GetModelHeader();
    const std::vector<std::u16string> keys = m_printer.GetUserKeyNames();
    if (!pSetup || !pModel || keys.empty()) return FALSE;
    if (!bForce && (!pSetup->DeviceFlags.bSilentAutoConfig || m_printer.IsPrinterConnection())) return FALSE;

    ToolResults results(pModel->Flags6.SupportVACT2 ? u"BIDI Support\\" + keys.front() : u"BIDI Support", bLocalSystem);
    const std::string printer = NarrowName(m_printer.GetFriendlyPrinterName());
    if (!RunVACT(*pModel, keys.front(), results)) {
        DebugLogPrint("CVSACT::SilentAutoConfig() - RunVACT() - FAILED - %s\n", printer.c_str());
        return FALSE;
    }
    std::optional<std::string> modelName = results.ReadModelName();
    if (!modelName) return Fail(1, printer, "ModelName");
    if (m_printer.IsUniversalDriver() && !modelName->empty() && !TakeReportedModel(*modelName)) return FALSE;
    if (modelName->empty()) {
        if (m_printer.IsUniversalDriver()) TakeModelOfName();
        return Fail(2, printer, "ModelName");
    }
    return IsModelOfPrinter(*modelName) && (!m_printer.IsUniversalDriver() || TakeDevice(results, *modelName)) && ApplyResults(results);
}

// The driver is named after its model. The universal one takes the device as it is, unless it was told to keep to its model.
bool CVSACT::IsModelOfPrinter(std::string& name) {
    constexpr DWORD PAPER_SIZE_BRAND = 3;   // its devices put their largest paper before the name
    if (GetPartnerBrand(m_printer.GetModelHeader()) == PAPER_SIZE_BRAND && (name.starts_with("A3-") || name.starts_with("A4-")))
        name.erase(0, 3);
    const bool bUniversal = m_printer.IsUniversalDriver();
    const std::string driver = NarrowName(m_printer.GetDriverName());
    char szModel[MAX_PATH] = {};
    const std::string known = bUniversal && m_printer.GetUniversalDriverOFF() ? m_printer.GetUniversalModelName(szModel) : driver;
    if (known.find(name) != known.npos) return true;
    if (!bUniversal) return Fail(3, driver, name);
    DebugLogPrint("CVSACT::SilentAutoConfig() - DIFFERENT MODEL DETECTED!!!- %s- %s\n", driver.c_str(), name.c_str());
    return !IsModelFixed();
}

// All is read before anything is changed.
bool CVSACT::ApplyResults(const ToolResults& results) {
    const std::string driver = NarrowName(m_printer.GetDriverName());
    const auto device = results.ReadDevice();
    if (!device) return Fail(4, driver, "ReturnVal");
    const auto inputTrays = results.ReadInputTrays(*device);
    if (!inputTrays) return Fail(5, driver, "IntrayVal");
    const auto outputTrays = results.ReadOutputTrays(*device);
    if (!outputTrays) return Fail(6, driver, "OuttrayVal");

    PRINTER_SETUP* const pSetup = m_printer.GetPrinterSetup();
    const MD_BASE* const pModel = m_printer.GetModelHeader();
    if (!pSetup || !pModel) return false;
    const PRINTER_SETUP before = *pSetup;
    pSetup->dwMemorySize = FindMemorySize(m_printer, device->dwMemorySize);
    if (device->bRamDiskState == RAMDISK_ON) pSetup->dwRamDiskSize = device->wRamDiskSize;
    SetPunchUnit(*pSetup, *device);
    DetectInstalledOptions({*device, {*inputTrays, *outputTrays}});
    if (pModel->Flags1.DuplexStandard) pSetup->DeviceFlags.bDuplexUnit = TRUE;
    m_bChanged = std::memcmp(&before, pSetup, sizeof before) != 0;
    return true;
}

void CVSACT::DetectInstalledOptions(const DeviceReport& report) {
    std::optional<DeviceOptions> options = GetDeviceOptions(m_printer);
    if (!options) return;
    DetectOptions(report, OptionDeviceNames::Load(m_printer.GetDriverDirectory()), *m_printer.GetModelHeader(), *options);
    m_printer.GetPrinterSetup()->dwInstalledOptions = GetInstalledOptions(m_printer, *options);
    for (DWORD n = 0; n < options->GetCount(); ++n)
        if (options->GetOption(n).dwDescription == OPT_DUPLEX_UNIT) StoreDuplexSupport(m_printer, options->IsInstalled(n));
}

BOOL CVSACT::SaveData(BOOL bEvenUnchanged) {
    if (!m_printer.IsUniversalDriver() || m_bToolUsable) return !(m_bChanged || bEvenUnchanged) || m_printer.SavePrinterSetup();
    DebugLogPrint(" *** LOG SaveData model does not support VACT/VACT2\n");
    return TRUE;
}
