#include "common/DebugLog.h"
#include "common/Paths.h"
#include "common/TextConvert.h"
#include "modeldata/ModelTests.h"
#include "printerdata/DefaultSetup.h"
#include "universal/setup/CVSACT.h"
#include "universal/setup/InstalledOptions.h"
#include "universal/setup/ToolResults.h"

// Somebody chose the model and had its device configured.
bool CVSACT::IsModelFixed() { return m_printer.GetUniversalDriverOFF() && m_printer.GetUniversalDeviceConfigOnce(); }

void CVSACT::UseModel(const std::string& name) {
    const auto getModelFile = [&] {
        return std::u16string(GetFileName(m_printer.ReadPrinterValue("UniversalMDXFile").GetText().value_or(u"")));
    };
    const std::u16string former = getModelFile();
    m_printer.UpdateUniversalModelDataFile(name.c_str());
    m_printer.SetUniversalOEMID(GetPartnerBrand(m_printer.GetModelHeader()));
    if (getModelFile() != former) TakeUsualDevices();
}

// Devices are known by their place in the model: what another model had says nothing about this one.
void CVSACT::TakeUsualDevices() {
    PRINTER_SETUP* const pSetup = m_printer.GetPrinterSetup();
    const MD_BASE* const pModel = m_printer.GetModelHeader();
    if (!pSetup || !pModel) return;
    const PRINTER_SETUP usual = MakeDefaultSetup(m_printer, *pModel);
    pSetup->dwInstalledOptions = usual.dwInstalledOptions;
    pSetup->wPunchUnit = usual.wPunchUnit;
    pSetup->bPunchFourOnly = usual.bPunchFourOnly;
    pSetup->DeviceFlags.bDuplexUnit = usual.DeviceFlags.bDuplexUnit;
    pSetup->DeviceFlags.bHardDisk = usual.DeviceFlags.bHardDisk;
    pSetup->DeviceFlags.bRamDisk = usual.DeviceFlags.bRamDisk;
    pSetup->DeviceFlags.bSSD = usual.DeviceFlags.bSSD;
    pSetup->DeviceFlags.bTandemUnit = usual.DeviceFlags.bTandemUnit;
    m_printer.SavePrinterSetup();
}

void CVSACT::InstallFirstOptionOnly() {
    if (PRINTER_SETUP* const pSetup = m_printer.GetPrinterSetup()) pSetup->dwInstalledOptions = FIRST_OPTION_ONLY;
}

// A printer for one device may be called anything.
std::string CVSACT::FindModelOfName() {
    char szChosen[MAX_PATH] = {};
    const std::string model = m_printer.GetUniversalDriverOFF() ? m_printer.GetUniversalModelName(szChosen) : "";
    return model.empty() ? m_printer.GetModelNameWithoutMaker(NarrowName(m_printer.GetFullPrinterName()).c_str()) : model;
}

bool CVSACT::PrepareUniversalPrinter() {
    // A device that is switched off keeps its model. Another maker's tells none, and gets a file for all models.
    if (const std::string& model = m_device.GetName(); m_device.HasAnswered() && !IsModelFixed()) {
        if (!m_printer.IsModelInModelList(WidenName(model.c_str()).c_str()))
            m_printer.SetUniversalDriverColorMode(m_device.QueryColourDevice());
        UseModel(model);
    }
    const MD_BASE* const pModel = m_printer.GetModelHeader();
    const bool bSupported = pModel && (pModel->Flags3.SupportVACT || pModel->Flags6.SupportVACT2);
    m_bToolUsable = bSupported && IsToolPresent(*pModel) && IsNetworkPort();
    if (m_bToolUsable) return true;

    DebugLogPrint(" *** LOG SilentAutoConfig model does not support VACT/VACT2\n");
    m_printer.SetUniversalDriverColorMode(m_device.QueryColourDevice());
    m_printer.SetUniversalVelmoraDevice(m_device.QueryDeviceModel());
    UseModel(FindModelOfName());
    if (!IsDeviceKnown(m_printer)) InstallFirstOptionOnly();
    return false;
}

// Leaves the name empty when the driver has no description of the model.
bool CVSACT::TakeReportedModel(std::string& name) {
    char szKnown[MAX_PATH] = {};
    if (IsModelFixed() && std::string_view(m_printer.GetUniversalModelName(szKnown)).find(name) == std::string_view::npos) return false;
    if (m_printer.GetUniversalDriverOFF() && !m_printer.GetUniversalDeviceConfigOnce()) UseModel(name);
    if (m_printer.IsUniversalMDXFile()) name.clear();
    return true;
}

// The tool couldn't tell the model: the printer's name may.
void CVSACT::TakeModelOfName() {
    constexpr DWORD LEAST_MEMORY = 4;
    m_printer.SetUniversalDriverColorMode(m_device.QueryColourDevice());
    m_printer.SetUniversalVelmoraDevice(m_device.QueryDeviceModel());
    const std::string fullName = NarrowName(m_printer.GetFullPrinterName());
    UseModel(FindModelOfName());

    PRINTER_SETUP* const pSetup = m_printer.GetPrinterSetup();
    char szKnown[MAX_PATH] = {};
    if (!m_printer.GetUniversalDriverOFF() && pSetup && fullName != m_printer.GetUniversalLastKnownPrinterName(szKnown)) {
        InstallFirstOptionOnly();
        pSetup->dwMemorySize = LEAST_MEMORY;
        m_printer.SavePrinterSetup();
    }
    m_printer.SetUniversalLastKnownPrinterName(fullName.c_str());
    if (!m_printer.IsUniversalDriver()) return;
    if (!m_printer.GetUniversalDeviceConfigOnce() && !IsDeviceKnown(m_printer)) {
        InstallFirstOptionOnly();
        m_printer.SetUniversalDeviceConfigOnce(TRUE);
    }
    if (!m_device.HasAnswered()) InstallFirstOptionOnly();
}

bool CVSACT::TakeDevice(const ToolResults& results, const std::string& name) {
    const auto device = results.ReadDevice();
    m_printer.SetUniversalDriverColorMode(device && device->dwMonochrome != 1);
    if (!device) return false;
    char szKnown[MAX_PATH] = {};
    if (name != m_printer.GetUniversalLastKnownPrinterName(szKnown)) m_printer.DeletePhotoPrintingWizardCache();
    if (m_printer.GetUniversalDriverOFF() && !m_printer.GetUniversalDeviceConfigOnce()) UseModel(name);
    m_printer.SetUniversalLastKnownPrinterName(name.c_str());
    m_printer.SetUniversalVelmoraDevice(m_device.QueryDeviceModel());
    if (!Init()) return false;
    if (!IsDeviceKnown(m_printer)) InstallFirstOptionOnly();
    return true;
}
