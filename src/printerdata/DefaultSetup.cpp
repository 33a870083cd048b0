/*
 * Builds a setup in layers: MakeDefaultSetup copies a fixed table and hands the copy to helpers
 * that overwrite members from the model's record and from the stored printer data. The order of
 * the calls matters. The installed options are chosen first, the disk flags are then derived from
 * them, and the storage options from the disk flags. A failed read of the printer languages or of
 * the quick print values doesn't stop the work; it only makes bWhole false in the result.
 */
#include "printerdata/DefaultSetup.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/ModelTests.h"
#include "modeldata/PunchUnits.h"
#include "printerdata/PrinterLanguages.h"
#include "settings/DeviceOptions.h"

namespace {

// Whatever the model. Members that aren't named are 0: here that is no oversight.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wmissing-field-initializers"
constexpr PRINTER_SETUP FIXED_DEFAULTS = {
    .dwSize = sizeof(PRINTER_SETUP),
    .dwVersion = PRINTER_SETUP_VERSION,
    .DeviceFlags = {.bReserved4 = 1, .bDisableFaceDownReverse = 1},
    .wPunchUnit = 1,
    .JobFlags = {.bColorPageCount = 1, .bColorPageCountOn = 1, .nQuickPrintTab = 1, .bAssociateProfile = 1, .bSendAppName = 1},
    .bFixedAccountCode = 1,
    .PdlFlags = {.bSet = 1},
    .bRenderEntry = 1,
    .dwPdlOptionMask = 0x240007FF,
    .PclxlOptions = {.bSet = 1},
    .wPdlGroup2Options = 4,
    .wPdlGroup3Options = 4,
    .VpdlOptions = {.bVpdlOptionA = 1},
    .wUnits = 2,
    .wReserved236 = 3,
    .wReserved240 = 1,
    .bReserved242 = 100,
    .dwLanguageID = 9,
    .PdfFlags = {.bPdfFlagA = 1, .bPdfFlagB = 1},
    .wPdfFlagBValue = 1,
    .wPdfMode = 1,
    .bPdfAppendDateTime = 1,
    .StateFlags = {.bDefaultSetup = 1},
    .szPolicyManagerPort = u"9094",
    .bPolicyNotify = 1,
    .bEmailFixedAddress = 1,
    .ProfileFlags = {.bSet = 1},
    .bSaveAppendDateTime = 1,
};
#pragma GCC diagnostic pop

// Bits 0, 1, 9 and 26 together are 0x04000203. FIXED_DEFAULTS has all four set, so its 0x240007FF
// becomes 0x200005FC once SetPdl has cleared them.
constexpr DWORD NO_RASTER_OPTIONS = 1 << 0 | 1 << 1 | 1 << 9 | 1 << 26;   // of dwPdlOptionMask

enum StorageKind : WORD { STORAGE_RAM_DISK = 1, STORAGE_HARD_DISK = 2 };   // of MD_BASE
constexpr WORD USUAL_RAM_DISK_SIZE = 12;
constexpr DWORD CUSTOMER_WITH_JOB_ACCOUNTING = 17;
constexpr DWORD RASTER_BY_GDI = 2;   // EnableGDIPCL5e
constexpr LANGID US_ENGLISH = 0x0409;

// Set B is a complete answer of its own: its three flags are set without a look at the model's
// duplex or storage fields. Set A only loses the punch unit and goes on like the other models.
void SetDevices(PRINTER_SETUP& setup, const MD_BASE& base) {
    if (base.Flags4.ModelSetADefaults || base.Flags4.ModelSetBDefaults) setup.wPunchUnit = 0;
    if (base.Flags4.ModelSetBDefaults) {
        setup.DeviceFlags.bModelSetB = setup.DeviceFlags.bDuplexUnit = setup.DeviceFlags.bHardDisk = 1;
        return;
    }
    setup.DeviceFlags.bDuplexUnit = base.Flags1.DuplexStandard;
    setup.DeviceFlags.bRamDisk = base.StorageKind == STORAGE_RAM_DISK;
    setup.DeviceFlags.bHardDisk = base.StorageKind == STORAGE_HARD_DISK;
    // The size is filled in while bRamDisk is still 0, because here the RAM disk is no standard
    // part. SetOptionalDevices may set the flag later, when the option turns out to be installed.
    // A model that gives no default size gets 12.
    if (!setup.DeviceFlags.bRamDisk && !setup.DeviceFlags.bHardDisk && base.Flags1.RAM_Disk)
        setup.dwRamDiskSize = base.RAM_Default_Size ? base.RAM_Default_Size : USUAL_RAM_DISK_SIZE;
}

// The result is a bit mask in which bit n stands for the model's device option n, as
// SetOptionalDevices reads it. The first case that fits wins, so the model sets go before the kind
// of storage. A hard disk with a feeder value of 1 gives 65, which is options 0 and 6.
DWORD GetUsualOptions(const MD_BASE& base) {
    // 512 + 256 + 64 + 32 + 8 + 2: options 1, 3, 5, 6, 8 and 9.
    constexpr DWORD MODEL_SET_A_OPTIONS = 874;
    const DWORD dwFeeder = base.Flags2.StandardFeederCassette;
    if (base.Flags4.ModelSetBDefaults) return dwFeeder + 1;
    if (base.Flags4.ModelSetADefaults) return dwFeeder + MODEL_SET_A_OPTIONS;
    if (base.StorageKind == STORAGE_RAM_DISK) return dwFeeder + 32;
    if (base.StorageKind == STORAGE_HARD_DISK) return dwFeeder + 64;
    return dwFeeder;
}

// A Custom_Dev_Option of 0 means that the model has no mask of its own, and the usual options
// stay. Otherwise its mask replaces them as a whole instead of being added to them.
void SetInstalledOptions(PRINTER_SETUP& setup, const MD_BASE& base, LANGID wUILanguage) {
    setup.dwInstalledOptions = GetUsualOptions(base);
    if (!base.Custom_Dev_Option) return;
    if (IsOptionsByLanguageModel(&base)) {
        constexpr BYTE SIMPLIFIED_CHINESE = 192;   // the driver's own code
        // Only the low byte of the language is compared. With this one language the usual options
        // stay; in both cases the duplex flag remains as SetDevices left it.
        if (static_cast<BYTE>(wUILanguage) != SIMPLIFIED_CHINESE) setup.dwInstalledOptions = base.Custom_Dev_Option;
        return;
    }
    setup.dwInstalledOptions = base.Custom_Dev_Option;
    // Overwrites the duplex flag that SetDevices took from another field of the model, so this has
    // to run after it.
    setup.DeviceFlags.bDuplexUnit = base.Flags4.DuplexStandard2;
}

// A duplex unit may also be built in, without being an option that is installed.
void MarkDevices(PRINTER_SETUP& setup, CPrinterData& printerData) {
    // Remembered before MarkInstalledOptions gets the setup, so that a built-in unit outlasts
    // whatever the call makes of the flag.
    const bool bBuiltIn = setup.DeviceFlags.bDuplexUnit;
    MarkInstalledOptions(ReadDeviceOptions(printerData), setup);
    if (bBuiltIn) setup.DeviceFlags.bDuplexUnit = 1;
}

// Storage that the model lists as an option is there when the option is; so are the holes of a punch unit.
void SetOptionalDevices(PRINTER_SETUP& setup, const MD_BASE& base, CPrinterData& printerData) {
    // One turn for each bit of dwInstalledOptions; the model's list ends at the first number
    // without a record. With a mask of 64 only record 6 counts as installed.
    for (WORD n = 0; n < 32; ++n) {
        const auto* pOption = GetRecord<MD_DEVICEOPTION>(printerData, n);
        if (!pOption) return;
        const DWORD bInstalled = setup.dwInstalledOptions >> n & 1;
        if (bInstalled) NotePunchUnit(setup, pOption->StringID);
        // The flags are assigned, not just set: a disk that the model lists as an option loses the
        // flag from SetDevices when the option isn't installed. Devices that aren't listed keep
        // theirs.
        switch (pOption->StringID) {
            case OPTNAME_RAM_DISK:
                setup.DeviceFlags.bRamDisk = bInstalled;
                break;
            case OPTNAME_HARD_DISK_6813:
                // On these models the installed option is an SSD, so the hard disk flag has to go.
                // When the option isn't installed, control falls through and clears bHardDisk but
                // leaves bSSD alone.
                if (bInstalled && base.Flags7.SSD8GB) {
                    setup.DeviceFlags.bHardDisk = 0;
                    setup.DeviceFlags.bSSD = 1;
                    break;
                }
                [[fallthrough]];
            case OPTNAME_HARD_DISK:
            case OPTNAME_HARD_DISK_7021:
                setup.DeviceFlags.bHardDisk = bInstalled;
                break;
            case OPTNAME_SSD:
                setup.DeviceFlags.bSSD = bInstalled;
                break;
        }
    }
}

// These answer false when a stored value can't be read.
bool SetPdl(PRINTER_SETUP& setup, const MD_BASE& base, CPrinterData& printerData) {
    const auto languages = PrinterLanguages::Read(printerData.GetModuleMgr());
    // Stands when the languages can't be read, so that the setup names a language in any case.
    setup.bPdlID = PDL_XPS;
    if (languages) languages->UseDefault(setup, &base);
    // Has to follow UseDefault, as two of the four conditions look at the language that is now in
    // the setup.
    setup.RasterFlags.bRasterMode = base.Flags3.RasterModeDefault || base.Flags3.EnableGDIPCL5e == RASTER_BY_GDI ||
                                    setup.bPdlID == PDL_RASTER8 || setup.bPdlID == PDL_RASTER9;
    if (setup.RasterFlags.bRasterMode) setup.dwPdlOptionMask &= ~NO_RASTER_OPTIONS;
    setup.PclxlOptions.nHigh = base.Flags3.RasterModeDefault;
    return languages.has_value();
}

bool SetQuickPrint(PRINTER_SETUP& setup, CPrinterData& printerData) {
    // Both values are read before either is stored: when one fails, both members stay as they
    // were.
    const std::optional<DWORD> tab = printerData.ReadPrinterValue("QzTabOptions").Get<DWORD>(setup.JobFlags.nQuickPrintTab);
    const std::optional<DWORD> byDefault = printerData.ReadPrinterValue("QzQPDefault").Get<DWORD>(setup.JobFlags.bQuickPrintDefault);
    if (!tab || !byDefault) return false;
    // Only the low two bits count, so a stored 5 gives tab 1.
    setup.JobFlags.nQuickPrintTab = *tab & 3;
    setup.JobFlags.bQuickPrintDefault = *byDefault & 1;
    return true;
}

}   // namespace

// Exactly one of bStorage and bNoStorage ends up set. Whoever changes one of the three device
// flags has to call this again, since nothing else here keeps the two sides in step.
void SetStorageOptions(PRINTER_SETUP& setup) {
    const PRINTER_SETUP_DeviceFlags& devices = setup.DeviceFlags;
    const bool bStorage = devices.bHardDisk || devices.bRamDisk || devices.bSSD;
    setup.wStorageOptions = 0;
    setup.StorageOptions.bStorage = bStorage;
    setup.StorageOptions.bNoStorage = !bStorage;
    setup.StorageOptions.bSet = 1;
}

MadeSetup MakeDefaultSetup(CPrinterData& printerData, const MD_BASE& base) {
    PRINTER_SETUP setup = FIXED_DEFAULTS;
    setup.wUILanguage = printerData.GetUILanguage();
    // Only this one language gets 0. British English, 0x0809, keeps the 2 of the table.
    if (setup.wUILanguage == US_ENGLISH) setup.wUnits = 0;
    SetDevices(setup, base);
    SetInstalledOptions(setup, base, setup.wUILanguage);
    MarkDevices(setup, printerData);
    SetOptionalDevices(setup, base, printerData);
    SetStorageOptions(setup);
    setup.dwMemorySize = printerData.GetFirstMemorySize();
    setup.DeviceFlags.bJobRetention = base.Flags1.JobRetention;
    setup.DeviceFlags.bIgnoreAppCollate = !base.Flags5.UncheckAppIgnore;
    setup.DeviceFlags.bSilentAutoConfig = printerData.IsWindowsVistaOrLater() && base.Flags6.SupportVACT2;
    setup.DeviceFlags.bPclxlOptionA = base.Flags6.SkipBlankPage;
    setup.JobFlags.bJobAccounting = base.Flags4.Custom_UI == CUSTOMER_WITH_JOB_ACCOUNTING;
    // Two separate calls ahead of the &&: joined directly, a failed quick print read would skip
    // SetPdl and leave the setup without its language.
    const bool bQuickPrint = SetQuickPrint(setup, printerData), bPdl = SetPdl(setup, base, printerData);
    return {setup, bQuickPrint && bPdl};
}
