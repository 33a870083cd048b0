/*
 * Fills a DRIVER_SYSTEM_INFO with what can be told about the computer, the driver and the current
 * settings, mostly as texts ready to be shown. FillSystemInfo runs the Report functions one after
 * the other on the same record: first those that need no settings, then, if the setup, the DEVMODE
 * and its main private block are all there, those that read them. Texts go through Put, which
 * knows the size of a field. Where a source is missing, many fields are simply not written, so
 * they keep what the caller put there.
 */
#include "printerdata/SystemInfo.h"
#include <algorithm>
#include <cstring>
#include <string>
#include "api/ModelIds.h"
#include "api/PrinterSetup.h"
#include "api/PrivateBlocks.h"
#include "common/HostInfo.h"
#include "modeldata/ModelLookup.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/SpoolerInfo.h"

namespace {

using Field = WCHAR[260];

constexpr WORD STRING_RESOURCE_VERSION = 2001;

// Looked up by the whole language id, region included: 0x0409 is found as English, but 0x0809 has
// no row and gives an empty name.
constexpr struct {
    LANGID language;
    const WCHAR* szName;
} LANGUAGES[] = {
    {0x0409, u"English"},
    {0x040C, u"French"},
    {0x0C0A, u"Spanish"},
    {0x0410, u"Italian"},
    {0x041D, u"Swedish"},
    {0x0413, u"Dutch"},
    {0x0416, u"Brazilian"},
    {0x040B, u"Finnish"},
    {0x0414, u"Norwegian"},
    {0x0406, u"Danish"},
    {0x040E, u"Hungarian"},
    {0x0415, u"Polish"},
    {0x0419, u"Russion"},
    {0x0405, u"Czech"},
    {0x0408, u"Greek"},
    {0x0816, u"Portuguese"},
    {0x041F, u"Turkish"},
    {0x0411, u"Japanese"},
    {0x0412, u"Korean"},
    {0x0407, u"German"},
    {0x0804, u"Chinese (Simplified)"},
    {0x0404, u"Chinese (Traditional)"},
    {0x0401, u"Arabicn"},
    {0x040D, u"Hebrew"},
};

template<class... Args>
void Put(Field& field, const WCHAR* szFormat, const Args&... args) {
    // The field comes as a reference to an array of 260, so its size goes along; a bare pointer
    // wouldn't compile. The arguments must fit the format.
    FormatW(field, std::size(field), szFormat, args...);
}

std::u16string ReadMachineText(const WCHAR* szKey, const WCHAR* szValueName) {
    WCHAR szText[261] = {};
    // 261 characters are 522 bytes, of which 520 are offered: the last character stays zero
    // whatever is read. A value that can't be read gives an empty text.
    DWORD cbText = sizeof szText - sizeof(WCHAR);   // the stored text may lack its end
    return CPrinterData::QueryRegValue(HKEY_LOCAL_MACHINE, szKey, szValueName, szText, &cbText) ? szText : u"";
}

// ---- the computer -------------------------------------------------------------------------------------------------------------

const WCHAR* GetUserLanguageName() {
    char szCode[8] = "";
    // Gives the id as hexadecimal digits, such as "0409", hence the base 16 below. If it fails,
    // the code stays empty, turns into 0 and matches no row.
    GetLocaleInfoA(LOCALE_USER_DEFAULT, LOCALE_IDEFAULTLANGUAGE, szCode, sizeof szCode);
    const auto language = static_cast<LANGID>(_strtoul(szCode, nullptr, 16));
    const auto pLanguage = std::ranges::find(LANGUAGES, language, [](const auto& row) { return row.language; });
    return pLanguage == std::end(LANGUAGES) ? u"" : pLanguage->szName;
}

void ReportComputer(DRIVER_SYSTEM_INFO& info) {
    const OSVERSIONINFOEXW version = GetOSVersionInfoEx();
    Put(info.szOSVersion, u"version %d.%d \n", version.dwMajorVersion, version.dwMinorVersion);
    Put(info.szServicePack, u"%s\n", version.szCSDVersion);
    Put(info.szUserLanguage, u"%s", GetUserLanguageName());

    const std::u16string product = ReadMachineText(u"SYSTEM\\CurrentControlSet\\Control\\ProductOptions", u"ProductType");
    // Both spellings count. Any other product type, or none, leaves both flags FALSE, so a caller
    // can't take one for the opposite of the other.
    info.bServer = product == u"SERVERNT" || product == u"ServerNT";
    info.bWorkstation = product == u"WINNT" || product == u"WinNT";
    const std::u16string browser = ReadMachineText(u"SOFTWARE\\Microsoft\\Internet Explorer", u"Version");
    if (!browser.empty()) Put(info.szBrowserVersion, u"%s\n", browser.c_str());

    MEMORYSTATUS memory{};
    memory.dwLength = sizeof memory;
    GlobalMemoryStatus(&memory);
    // Bytes are shown in units of 1024: 1073741824 bytes read "1048576 K".
    Put(info.szTotalMemory, u"%I64d K", memory.dwTotalPhys / 1024);
    Put(info.szFreeMemory, u"%I64d K", memory.dwAvailPhys / 1024);
}

// ---- the printer --------------------------------------------------------------------------------------------------------------

void ReportDriver(CPrinterData& printerData, DRIVER_SYSTEM_INFO& info) {
    const auto* pDriver = GetSpoolerInfo<DRIVER_INFO_3W>(printerData);
    // A driver that the spooler doesn't tell of counts as not version 3, so exactly one of the two
    // flags is set in any case.
    info.bVersion3Driver = pDriver && pDriver->cVersion == 3;
    info.bNotVersion3Driver = !info.bVersion3Driver;
    const auto* pPrinter = GetSpoolerInfo<PRINTER_INFO_2W>(printerData);
    if (pPrinter && pPrinter->pPortName) Put(info.szPort, u"%s", pPrinter->pPortName);
}

// Names that tell options apart are looked up in English, whatever language the user reads.
bool IsOptionInstalled(CPrinterData& printerData, const PRINTER_SETUP& setup, const WCHAR* szEnglishName) {
    // dwInstalledOptions has one bit for each option record, 32 in all; shifting it by 32 or more
    // would be undefined.
    const DWORD cOptions = std::min<DWORD>(printerData.GetModelRecordCount(MD_KIND_DEVICEOPTION), 32);
    for (DWORD i = 0; i < cOptions; ++i) {
        const auto* pOption = GetRecord<MD_DEVICEOPTION>(printerData, i);
        // Bit i belongs to record i: with dwInstalledOptions 5, records 0 and 2 are installed and
        // the others are passed over.
        if (!pOption || !(setup.dwInstalledOptions >> i & 1)) continue;
        // Emptied for each option, so that a name that isn't found can't match by what the former
        // one left.
        WCHAR szName[400] = {};
        printerData.GetString(pOption->StringID, szName, std::size(szName), nullptr, TRUE, 0);
        if (wcscmp(szName, szEnglishName) == 0) return true;
    }
    return false;
}

const WCHAR* GetAccountingMode(const PRINTER_SETUP& setup) {
    // The order decides where several flags are set: accounting that is off hides all the rest,
    // and a fixed code goes before a list. bAskAccountCode counts only with a list,
    // bCodeByUserName only without one.
    if (!setup.JobFlags.bJobAccounting) return u" ";
    if (setup.bFixedAccountCode) return u"Use Specific Code";
    if (setup.bAccountList) return setup.JobFlags.bAskAccountCode ? u"Prompt for Code and Validate" : u"Display Code List";
    return setup.JobFlags.bCodeByUserName ? u"Validate user name (computer) or prompt for account ID" : u"Prompt for Code";
}

void ReportSetup(CPrinterData& printerData, const PRINTER_SETUP& setup, DRIVER_SYSTEM_INFO& info) {
    const auto pPDL = std::ranges::find(PDL_NAME_TABLE, setup.bPdlID, &PDL_NAMES::nPDL);
    // An unknown language id, or a row without a text for this purpose, leaves the field as it
    // was.
    if (pPDL != std::end(PDL_NAME_TABLE) && pPDL->szSystemInfo) Put(info.szPDL, u"%s", pPDL->szSystemInfo);
    info.bRasterMode = setup.RasterFlags.bRasterMode;
    // The comparison is exact, so these texts must stay letter for letter what the model's English
    // strings say.
    info.bSideFeeder = IsOptionInstalled(printerData, setup, u"Side Feeder");
    info.bMultiFinisher = IsOptionInstalled(printerData, setup, u"Multi Finisher");
    info.bHardDisk = setup.DeviceFlags.bHardDisk;
    info.bRamDisk = setup.DeviceFlags.bRamDisk;
    info.bSSD = setup.DeviceFlags.bSSD;
    info.bJobAccounting = setup.JobFlags.bJobAccounting;
    Put(info.szAccountingMode, u"%s", GetAccountingMode(setup));
}

// ---- the current settings ---------------------------------------------------------------------------------------------------------

template<class Record>
void PutRecordName(CPrinterData& printerData, WORD wIndex, Field& field, const WCHAR* szFormat = u"%s") {
    // The index counts within the records of the given type, so the type has to fit the member
    // that the index comes from. Without such a record the field isn't touched.
    const Record* pRecord = GetRecord<Record>(printerData, wIndex);
    if (!pRecord) return;
    WCHAR szName[400] = {};
    printerData.GetString(pRecord->StringID, szName, std::size(szName), nullptr, FALSE, 0);
    Put(field, szFormat, szName);
}

void ReportPublicMode(const DEVMODEW& mode, DRIVER_SYSTEM_INFO& info) {
    // Any other orientation leaves the text as it was.
    if (mode.dmOrientation == DMORIENT_PORTRAIT) Put(info.szOrientation, u"Portrait");
    if (mode.dmOrientation == DMORIENT_LANDSCAPE) Put(info.szOrientation, u"Landscape");
    info.nYResolution = mode.dmYResolution;
    info.bTrueTypeDownload = (mode.dmTTOption & 6) != 0;
    info.bTrueTypeBitmap = (mode.dmTTOption & 1) != 0;
    info.bTrueTypeNative = (mode.dmTTOption & 0x101) != 0;
}

void ReportPrivateMode(CPrinterData& printerData, const PD_MAIN& main, DRIVER_SYSTEM_INFO& info) {
    // Both paper names come from the same kind of record: the first is the size of the original,
    // the second the one printed on. Only these two get a line end.
    PutRecordName<MD_PAPERSIZE>(printerData, main.wPaperSizeIndex, info.szSourcePaper, u"%s\n");
    PutRecordName<MD_PAPERSIZE>(printerData, main.wPrintSizeIndex, info.szDestPaper, u"%s\n");
    PutRecordName<MD_PAPERSOURCE>(printerData, main.wPaperSourceIndex, info.szPaperSource);
    PutRecordName<MD_MEDIATYPE>(printerData, main.wMediaTypeIndex, info.szMediaType);
    info.bRotate180 = main.PrintFlags.bRotate180;
    info.wPagesPerSheet = main.wPagesPerSheet;
    info.wPrintSizeScale = main.wPrintSizeScale;
    info.bDuplex = main.DuplexFlags.bDuplex;
    info.bBooklet = main.Booklet.bBooklet;
    info.fGutter = static_cast<float>(main.dGutter);
    info.fGutterY = static_cast<float>(main.dGutterY);
    // Stored the other way round: while bNoScaleToFit is clear, scaling is reported as on.
    info.bScaleToFit = !main.PrintFlags.bNoScaleToFit;
    info.bNoDeviceFonts = main.PrintFlags.bNoDeviceFonts;
    info.bBlackText = main.Image.bBlackText;
    info.bNegative = main.Image.bNegative;
    info.bMirror = main.Image.bMirror;
    info.wCopies = main.wCopies;
    info.bCollate = main.PrintFlags.bCollate;
    info.bReversePageOrder = main.PrintFlags.bReversePageOrder;
}

}   // namespace

BOOL FillSystemInfo(CPrinterData& printerData, DRIVER_SYSTEM_INFO* pInfo) {
    // These parts need no settings, so they are filled even when the function returns FALSE
    // further down.
    ReportComputer(*pInfo);
    ReportDriver(printerData, *pInfo);
    WCHAR szText[400] = {};
    printerData.GetString(STRING_RESOURCE_VERSION, szText, std::size(szText), nullptr, FALSE, 0);
    Put(pInfo->szResourceText, u"%s\n", szText);

    const PRINTER_SETUP* pSetup = printerData.ViewPrinterSetup();
    DEVMODEW* pDevMode = printerData.GetDevModeW();
    const PD_MAIN* pMain = printerData.GetMainPrivateData();
    // The Report functions below take references and test nothing, so all three must be there
    // before the first of them is called.
    if (!pDevMode || !pSetup || !pMain) return FALSE;
    // A device name may fill its whole array without an end. The copy has one character more,
    // which stays zero and ends it.
    WCHAR szDeviceName[sizeof pDevMode->dmDeviceName / sizeof(WCHAR) + 1] = {};
    std::memcpy(szDeviceName, pDevMode->dmDeviceName, sizeof pDevMode->dmDeviceName);
    Put(pInfo->szDeviceName, u"%s\n", szDeviceName);

    ReportSetup(printerData, *pSetup, *pInfo);
    ReportPublicMode(*pDevMode, *pInfo);
    ReportPrivateMode(printerData, *pMain, *pInfo);
    const auto* pWatermark = FindBlock<PD_WATERMARK>(pDevMode);
    const auto* pProEpi = FindBlock<PD_PROEPI>(pDevMode);
    // These blocks may be missing without harm: then the flag is FALSE. The && also turns any
    // dwEnable but 0 into 1.
    pInfo->bWatermark = pWatermark && pWatermark->bWatermarkOn;
    pInfo->bPrologueEpilogue = pProEpi && pProEpi->dwEnable;
    return TRUE;
}
