#include "universal/setup/InstalledOptions.h"
#include "api/ModelIds.h"
#include "common/Handles.h"
#include "common/PrinterKeys.h"
#include "modeldata/ModelLookup.h"

// A module for glyph codes in the place of the disk.
static void NameStorageForGlyphcode(CPrinterData& printer, WORD wOptions) {
    for (WORD n = 0; n < wOptions; ++n) {
        auto* const pOption = AsRecord<MD_DEVICEOPTION>(printer.GetModelRecord(MD_KIND_DEVICEOPTION, n));
        if (pOption->Description == OPT_HARD_DISK || pOption->Description == OPT_STORAGE) pOption->StringID = OPTNAME_STORAGE_GLYPHCODE;
    }
}

std::optional<DeviceOptions> GetDeviceOptions(CPrinterData& printer) {
    const MD_BASE* const pModel = printer.GetModelHeader();
    PRINTER_SETUP* const pSetup = printer.GetSetupToChange();
    if (!pModel || !pSetup) return {};
    std::vector<DEVICE_OPTION_INFO> options = ReadDeviceOptions(printer);
    if (options.empty()) return {};
    if (pSetup->bPdlID == PDL_GLYPHCODE) {
        NameStorageForGlyphcode(printer, static_cast<WORD>(options.size()));
        options = ReadDeviceOptions(printer);
    }
    if (printer.IsUniversalDriver() && !pModel->Flags1.DuplexStandard) pSetup->DeviceFlags.bDuplexUnit = 0;   // until it is found
    return DeviceOptions(std::move(options), *pModel, *pSetup, DeviceOptionRules::AutoConfiguration);
}

bool IsDeviceKnown(CPrinterData& printer) {
    return !printer.IsUniversalDriver() ||
           (printer.GetUniversalVelmoraDevice() && (!printer.IsUniversalMDXFile() || printer.GetUniversalDriverOFF()));
}

DWORD GetInstalledOptions(CPrinterData& printer, const DeviceOptions& options) {
    return IsDeviceKnown(printer) ? options.GetInstalledMask() : FIRST_OPTION_ONLY;
}

void StoreDuplexSupport(CPrinterData& printer, bool bDuplex) {
    std::u16string path = GetPrinterKeyPath(GetPrinterKeyName(printer.GetFullPrinterName()));
    if (!OpenRegKey(HKEY_LOCAL_MACHINE, path.c_str(), KEY_READ))
        path = GetPrinterKeyPath(GetPrinterKeyName(printer.GetFriendlyPrinterName()));
    const RegKey hKey = CreateRegKey(HKEY_LOCAL_MACHINE, (path + u"\\DsDriver").c_str());
    const BYTE bValue = bDuplex;
    if (hKey) RegSetValueExA(hKey.get(), "printDuplexSupported", 0, REG_BINARY, &bValue, sizeof bValue);
}
