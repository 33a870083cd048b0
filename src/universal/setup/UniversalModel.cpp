/*
 * Settles a universal printer's model, loads its data for the length of a run and stores it when
 * asked to. The constructor takes the device's answer and lets Decide choose between the stored,
 * the told and the printer's own name; Hear may bring the tool's answer later and have Decide
 * choose again. A model that is news is loaded at once, but its name and file are written in
 * Store, which also cancels the destructor's way back. Store has to read the former file and name
 * before it writes, since its later steps compare with them.
 */
#include "universal/setup/UniversalModel.h"
#include <algorithm>
#include "common/Paths.h"
#include "common/SpoolerPorts.h"
#include "common/TextConvert.h"
#include "modeldata/ModelTests.h"
#include "printerdata/DefaultSetup.h"
#include "universal/search/ModelNames.h"
#include "universal/setup/InstalledOptions.h"
#include "universal/setup/ToolResults.h"

namespace {

// Looks at the last part of the path, so it serves a bare name from the model data and a full path
// alike.
bool IsFileForMany(std::u16string_view path) { return GetFileName(path).starts_with(u"QVUPD"); }

bool IsListed(CPrinterData& printer, const std::string& model) {
    return !model.empty() && GetModelColorKind(printer, model) != ListedColour::NotListed;
}

DWORD GetInstalledOptions(CPrinterData& printer) {
    const PRINTER_SETUP* const pSetup = printer.ViewPrinterSetup();
    return pSetup ? DWORD{pSetup->dwInstalledOptions} : 0;
}

std::optional<std::u16string> ReadStoredName(CPrinterData& printer) { return printer.ReadPrinterValue("UniversalModelName").GetText(); }

// The folder is cut off, so C:\a\M1.mdx and D:\b\M1.mdx count as one file, and a moved driver
// isn't taken for another model.
std::optional<std::u16string> ReadStoredFile(CPrinterData& printer) {
    const std::optional<std::u16string> path = printer.ReadPrinterValue("UniversalMDXFile").GetText();
    return path ? std::optional<std::u16string>(GetFileName(*path)) : std::nullopt;
}

}   // namespace

std::u16string FindModelFile(CPrinterData& universal, const std::string& model, bool bColour) {
    std::u16string file = WidenName(universal.GetMDXNameFromData(model.c_str()).c_str());
    // A file for many isn't taken as the lookup gives it: the colour and the brand of the model
    // loaded at the time of the call choose one.
    if (IsFileForMany(file)) file = WidenName(GetUniversalModelFileName(GetPartnerBrand(universal.GetModelHeader()), bColour));
    return (file.find(u'\\') == file.npos ? universal.GetDriverDirectory() : u"") + file;
}

// The options are read before the device is asked and before Decide may load another model. Read
// later, they could be that model's, and the destructor would put back the wrong ones.
UniversalModel::UniversalModel(CPrinterData& printer, DeviceContact* pContact)
    : m_printer(printer), m_dwFormerOptions(GetInstalledOptions(printer)), m_told(AskDeviceModel(printer, pContact)) {
    Decide();
}

UniversalModel::~UniversalModel() {
    if (!m_bLoaded) return;
    m_printer.ReloadModelData();
    // The other model's lists may have had no place for them.
    m_printer.LayOverPrinterSetup([this](PRINTER_SETUP& setup) { setup.dwInstalledOptions = m_dwFormerOptions; });
}

void UniversalModel::Decide() {
    // Nothing and an empty text differ here. With a silent device, an empty name makes the
    // printer's own name news, but a name that couldn't be read doesn't, so a failed read replaces
    // no model.
    const std::optional<std::u16string> name = ReadStoredName(m_printer);
    const std::string stored = NarrowName(name.value_or(u"").c_str());
    m_bKept = m_printer.GetUniversalDriverOFF() && (m_printer.GetUniversalDeviceConfigOnce() || !name || IsListed(m_printer, stored));
    m_bNews = !m_bKept && (m_told || name == u"");
    m_name = stored;
    if (m_bNews) m_name = m_told ? m_told->name : m_printer.GetModelNameWithoutMaker(NarrowName(m_printer.GetFullPrinterName()).c_str());
    m_bForMany = m_printer.IsUniversalMDXFile();
    if (m_bNews) Load();
}

void UniversalModel::Load() {
    const std::u16string path = FindModelFile(m_printer, m_name, m_told && m_told->bColour);
    m_bForMany = IsFileForMany(path);
    m_printer.LoadModelFile(path);
    m_bLoaded = true;
}

// Once the device has told its model, the tool's name is just noted for IsOther and Store.
// Otherwise a listed name takes the place of the device's answer and Decide runs again, which may
// load a second model; m_dwFormerOptions still holds the options from before the first.
bool UniversalModel::Hear(const ToolResults& results, const std::string& reported) {
    constexpr DWORD MONOCHROME = 1;
    m_reported = reported;
    if (m_told || reported.empty()) return true;
    if (!IsListed(m_printer, reported)) return false;   // another maker's, or a longer name for one of ours
    const auto device = results.ReadDevice();
    // Without a device record the model counts as monochrome.
    m_told = {reported, device && device->dwMonochrome != MONOCHROME};
    Decide();
    return true;
}

// The device and the tool may call one model by a longer or a shorter name.
bool UniversalModel::IsOther() const {
    const std::string names[] = {m_told ? m_told->name : "", m_reported};
    const auto isTold = [](const std::string& name) { return !name.empty(); };
    // One match is enough: with m_name "AB 12 PS", a device that says "AB 12" and a tool that says
    // "X 9" make no other model. Empty names are left out, since find would see them in any name.
    const auto isKept = [&](const std::string& name) { return isTold(name) && m_name.find(name) != m_name.npos; };
    return m_bKept && std::ranges::any_of(names, isTold) && std::ranges::none_of(names, isKept);
}

// ---- storing -----------------------------------------------------------------------------------------------------------------------

bool UniversalModel::StoreWithoutOptions() { return !m_bNews || Store(); }

bool UniversalModel::Store() {
    const std::optional<std::u16string> formerFile = ReadStoredFile(m_printer), formerName = ReadStoredName(m_printer);
    if (!formerFile) return false;   // it couldn't be told whether the devices are another model's
    if (m_told) m_printer.SetUniversalDriverColorMode(m_told->bColour);
    m_printer.UpdateUniversalModelDataFile(m_name.c_str());
    // From here on the destructor must not lay the former options over the stored model.
    m_bLoaded = false;
    if (m_bNews && !m_name.empty()) m_printer.WritePrinterText("UniversalModelName", WidenName(m_name.c_str()));   // else another maker's
    m_printer.SetUniversalOEMID(GetPartnerBrand(m_printer.GetModelHeader()));
    const bool bListed = m_printer.IsModelInModelList(WidenName(m_name.c_str()).c_str());
    m_printer.SetUniversalVelmoraDevice(bListed || (m_told && !m_told->name.empty()));

    char szKnown[MAX_PATH] = {};
    std::string known = m_reported.empty() ? m_name : m_reported;
    if (known.empty()) known = NarrowName(m_printer.GetFullPrinterName());
    // Has to come before the new name is stored, or the two would be equal and the cache would
    // stay.
    if (known != m_printer.GetUniversalLastKnownPrinterName(szKnown)) m_printer.DeletePhotoPrintingWizardCache();
    m_printer.SetUniversalLastKnownPrinterName(known.c_str());
    const std::u16string port = GetPortName(m_printer.GetPrinterHandle());
    // Behind a print-management server it is stored already, and another program may just have sent the printer back there.
    if (!port.empty() && !m_printer.IsDeviceVerified()) m_printer.WritePrinterText("UniversalLastKnownPrinterPort", port);
    // A file that can't be read now counts as unchanged, so a failed read doesn't reset the
    // devices.
    const bool bOtherFile = ReadStoredFile(m_printer).value_or(*formerFile) != *formerFile;
    if (bOtherFile) TakeUsualDevices();
    // Two models can share a file for many. The name then differs and the file doesn't: the
    // printer counts as replaced but keeps its devices.
    m_bReplaced = bOtherFile || ReadStoredName(m_printer) != formerName;
    return true;
}

// Devices are known by their place in the model: what another model had says nothing about this one.
void UniversalModel::TakeUsualDevices() {
    constexpr DWORD LEAST_MEMORY = 4;
    PRINTER_SETUP* const pSetup = m_printer.GetSetupToChange();
    const MD_BASE* const pModel = m_printer.GetModelHeader();
    if (!pSetup || !pModel) return;
    const PRINTER_SETUP usual = MakeDefaultSetup(m_printer, *pModel).setup;
    // An unknown device is given the least, the first option alone and a memory size of 4. Fields
    // that aren't set here keep their former values.
    pSetup->dwInstalledOptions = IsDeviceKnown(m_printer) ? usual.dwInstalledOptions : FIRST_OPTION_ONLY;
    pSetup->dwMemorySize = IsDeviceKnown(m_printer) ? usual.dwMemorySize : LEAST_MEMORY;
    pSetup->wPunchUnit = usual.wPunchUnit;
    pSetup->bPunchFourOnly = usual.bPunchFourOnly;
    pSetup->bPunchUnitTold = usual.bPunchUnitTold;
    pSetup->DeviceFlags.bDuplexUnit = usual.DeviceFlags.bDuplexUnit;
    pSetup->DeviceFlags.bHardDisk = usual.DeviceFlags.bHardDisk;
    pSetup->DeviceFlags.bRamDisk = usual.DeviceFlags.bRamDisk;
    pSetup->DeviceFlags.bSSD = usual.DeviceFlags.bSSD;
    pSetup->DeviceFlags.bTandemUnit = usual.DeviceFlags.bTandemUnit;
    m_printer.SavePrinterSetup();
}
