#include "universal/setup/CVSACT.h"
#include <algorithm>
#include <cstring>
#include "common/DebugLog.h"
#include "common/SecretCopy.h"
#include "common/TextConvert.h"
#include "common/TypedText.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/ModelTests.h"
#include "universal/search/NetworkDevice.h"
#include "universal/setup/DetectOptions.h"
#include "universal/setup/InstalledOptions.h"
#include "universal/setup/UniversalModel.h"

namespace {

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
        setup.bPunchUnitTold = 1;
        return;
    }
}

}   // namespace

BOOL CVSACT::Init() {
    const MD_BASE* const pModel = m_printer.GetModelHeader();
    m_bToolUsable = false;
    if (!pModel || !m_printer.ViewPrinterSetup() || !m_printer.GetMainPrivateData()) return FALSE;
    const bool bSupported = pModel->Flags3.SupportVACT || (pModel->Flags6.SupportVACT2 && m_printer.IsUniversalDriver());
    m_bToolUsable = bSupported && IsToolPresent(*pModel) && IsNetworkPort();
    if (!m_bToolUsable) DebugLogPrint("CVSACT::Init() - FAILED - %s\n", m_printer.GetFriendlyPrinterName());
    return m_bToolUsable;
}

BOOL CVSACT::SilentAutoConfig(BOOL bForce, BOOL bLocalSystem) {
    DebugLogPrint("CVSACT::SilentAutoConfig\n");
    m_outcome = Outcome::Silent;
    const PRINTER_SETUP* const pSetup = m_printer.ViewPrinterSetup();
    const bool bWanted = pSetup && (bForce || (pSetup->DeviceFlags.bSilentAutoConfig && !m_printer.IsPrinterConnection()));
    if (!bWanted) return FALSE;
    const bool bDone = m_printer.IsUniversalDriver() ? ConfigureUniversalPrinter(bLocalSystem) : ConfigurePrinter(bLocalSystem);
    if (bDone) m_outcome = Outcome::Complete;
    return bDone;
}

bool CVSACT::Fail(Outcome outcome, int nStep, const std::string& printer, const std::string& what) {
    DebugLogPrint("CVSACT::SilentAutoConfig() - FAILED%d - %s- %s\n", nStep, printer.c_str(), what.c_str());
    m_outcome = outcome;
    return false;
}

std::optional<CVSACT::ToolAnswer> CVSACT::AskTool(bool bLocalSystem) {
    constexpr DWORD PAPER_SIZE_BRAND = 3;   // its devices put their largest paper before the name
    const std::string printer = NarrowName(m_printer.GetFriendlyPrinterName());
    const MD_BASE* const pModel = m_printer.GetModelHeader();
    const std::vector<std::u16string> keys = m_printer.GetUserKeyNames();
    if (!pModel || keys.empty()) return {};
    ToolAnswer answer{{pModel->Flags6.SupportVACT2 ? u"BIDI Support\\" + keys.front() : u"BIDI Support", bLocalSystem}, {}};
    if (!RunVACT(*pModel, keys.front(), answer.results)) {
        DebugLogPrint("CVSACT::SilentAutoConfig() - RunVACT() - FAILED - %s\n", printer.c_str());
        return {};
    }
    std::optional<std::string> model = answer.results.ReadModelName();
    if (!model) {
        Fail(Outcome::Silent, 1, printer, "ModelName");
        return {};
    }
    if (GetPartnerBrand(pModel) == PAPER_SIZE_BRAND && (model->starts_with("A3-") || model->starts_with("A4-"))) model->erase(0, 3);
    answer.model = ToAnsi(TrimSpaces(WidenDeviceText(*model), Spaces::Plain));
    if (answer.model.empty()) Fail(Outcome::Silent, 2, printer, "ModelName");
    return answer;
}

// The driver is named after its model.
bool CVSACT::ConfigurePrinter(bool bLocalSystem) {
    const std::optional<ToolAnswer> answer = AskTool(bLocalSystem);
    if (!answer || answer->model.empty()) return false;
    const std::string driver = NarrowName(m_printer.GetDriverName());
    if (driver.find(answer->model) == driver.npos) return Fail(Outcome::OtherModel, 3, driver, answer->model);
    const std::optional<DeviceReport> report = ReadReport(answer->results);
    return report && ApplyReport(*report);
}

bool CVSACT::ConfigureUniversalPrinter(bool bLocalSystem) {
    UniversalModel model(m_printer, m_pContact);
    if (model.IsOther()) return TellOtherModel();
    if (!Init()) {
        DebugLogPrint(" *** LOG SilentAutoConfig model does not support VACT/VACT2\n");
        StoreWithoutOptions(model, true);
        return false;
    }
    const std::optional<ToolAnswer> answer = AskTool(bLocalSystem);
    if (!answer && !m_bToolBegan) StoreWithoutOptions(model, false);   // the next time it may begin
    if (!answer) return false;
    if (!model.Hear(answer->results, answer->model)) return false;
    if (model.IsOther()) return TellOtherModel();
    if (answer->model.empty() || model.IsForMany()) {
        StoreWithoutOptions(model, model.IsForMany());
        return false;
    }
    const std::optional<DeviceReport> report = ReadReport(answer->results);
    if (!report || !Init()) return false;
    return model.Store() && ApplyReport(*report);
}

void CVSACT::StoreWithoutOptions(UniversalModel& model, bool bNobodyKnowsThem) {
    if (!model.StoreWithoutOptions() || !model.IsCertain()) return;
    if (bNobodyKnowsThem) {
        m_outcome = Outcome::ModelOnly;
        return;
    }
    if (!model.IsReplaced()) return;
    m_outcome = Outcome::NewModel;
    if (m_printer.GetUniversalDeviceConfigOnce()) m_printer.SetUniversalDeviceConfigOnce(FALSE);   // the former model's were
}

bool CVSACT::TellOtherModel() {
    DebugLogPrint("CVSACT::SilentAutoConfig() - DIFFERENT MODEL DETECTED!!!- %s\n", m_printer.GetFriendlyPrinterName());
    m_outcome = Outcome::OtherModel;
    return false;
}

std::optional<DeviceReport> CVSACT::ReadReport(const ToolResults& results) {
    const std::string driver = NarrowName(m_printer.GetDriverName());
    const auto failAt = [&](int nStep, const char* szValue) {
        Fail(Outcome::Silent, nStep, driver, szValue);
        return std::nullopt;
    };
    const auto device = results.ReadDevice();
    if (!device) return failAt(4, "ReturnVal");
    const auto inputTrays = results.ReadInputTrays(*device);
    if (!inputTrays) return failAt(5, "IntrayVal");
    const auto outputTrays = results.ReadOutputTrays(*device);
    if (!outputTrays) return failAt(6, "OuttrayVal");
    return DeviceReport{*device, {*inputTrays, *outputTrays}};
}

bool CVSACT::ApplyReport(const DeviceReport& report) {
    PRINTER_SETUP* const pSetup = m_printer.GetSetupToChange();
    const MD_BASE* const pModel = m_printer.GetModelHeader();
    if (!pSetup || !pModel) return false;
    const SecretCopy<PRINTER_SETUP> before = *pSetup;
    pSetup->dwMemorySize = FindMemorySize(m_printer, report.values.dwMemorySize);
    if (report.values.bRamDiskState == RAMDISK_ON) pSetup->dwRamDiskSize = report.values.wRamDiskSize;
    SetPunchUnit(*pSetup, report.values);
    DetectInstalledOptions(report);
    if (pModel->Flags1.DuplexStandard) pSetup->DeviceFlags.bDuplexUnit = TRUE;
    m_bChanged = std::memcmp(&before, pSetup, sizeof before) != 0;
    return true;
}

void CVSACT::DetectInstalledOptions(const DeviceReport& report) {
    std::optional<DeviceOptions> options = GetDeviceOptions(m_printer);
    if (!options) return;
    DetectOptions(report, OptionDeviceNames::Load(m_printer.GetDriverDirectory()), *m_printer.GetModelHeader(), *options);
    m_printer.GetSetupToChange()->dwInstalledOptions = GetInstalledOptions(m_printer, *options);
    for (DWORD n = 0; n < options->GetCount(); ++n)
        if (options->GetOption(n).dwDescription == OPT_DUPLEX_UNIT) StoreDuplexSupport(m_printer, options->IsInstalled(n));
}

BOOL CVSACT::SaveData(BOOL bEvenUnchanged) {
    if (!m_printer.IsUniversalDriver() || m_bToolUsable) return !(m_bChanged || bEvenUnchanged) || m_printer.SavePrinterSetup();
    DebugLogPrint(" *** LOG SaveData model does not support VACT/VACT2\n");
    return TRUE;
}
