// The device modes that nobody has chosen yet: the driver's own default, and the printer's as the spooler keeps it.
#include <algorithm>
#include <cstring>
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/ModelTests.h"
#include "printerdata/CStoredSetupUse.h"
#include "printerdata/PublicFields.h"
#include "printerdata/SpoolerInfo.h"
#include "printerdata/UnlockedSetup.h"
#include "settings/DriverNotes.h"

namespace {
constexpr char DUPLEX_DEFAULT[] = "QzDuplexDefault";
constexpr WORD DRIVER_VERSION = 0x103;
constexpr WORD ENERGY_STAR_TWO_SIDED = 2;
constexpr DWORD BRAND_WITH_PAPER_LENGTH = 3;

SHORT GetTrueTypeOption(CPrinterData& printerData, const MD_BASE& base, const PRINTER_SETUP* pSetup) {
    if (IsBitmapTrueTypeModel(&base)) return DMTT_BITMAP;
    if (IsColorTrueTypeModel(&base) && IsVectorVpdl(pSetup)) return DMTT_SUBDEV;
    return IsBitmapFontLanguage(printerData.GetUILanguage()) ? DMTT_BITMAP : DMTT_DOWNLOAD;
}

SHORT GetDuplex(CPrinterData& printerData, const MD_BASE& base) {
    DWORD dwTwoSided = 0;
    if (printerData.IsUniversalDriver() && printerData.GetUniversalDriverInstalled()) {
        dwTwoSided = printerData.IsPrinterFlagSet(DUPLEX_DEFAULT);
    } else if (base.EnergyStarV3 == ENERGY_STAR_TWO_SIDED && !printerData.HasServerName()) {
        dwTwoSided = 1;
        printerData.SetPrinterRegData(DUPLEX_DEFAULT, REG_DWORD, &dwTwoSided, sizeof dwTwoSided);
    }
    return dwTwoSided ? DMDUP_VERTICAL : DMDUP_SIMPLEX;
}

DWORD GetMediaType(CPrinterData& printerData, const MD_BASE& base, const PRINTER_SETUP* pSetup) {
    const auto* pMediaType = base.Flags4.Custom_UI ? GetRecord<MD_MEDIATYPE>(printerData, base.DefMediaType) : nullptr;
    return pMediaType ? pMediaType->ValueID : GetFallbackMediaType(&base, pSetup);
}

void SetDeviceName(DEVMODEW& devMode, const WCHAR* szName) {
    constexpr SIZE_T MAX_LENGTH = std::size(DEVMODEW().dmDeviceName) - 1;
    std::memcpy(&devMode.dmDeviceName, szName, std::min(wcslen(szName), MAX_LENGTH) * sizeof(WCHAR));
}

DEVMODEW MakeDefaultPublicPart(CPrinterData& printerData, const MD_BASE& base, const MD_RESOLUTION& resolution) {
    const PRINTER_SETUP* pSetup = printerData.ViewPrinterSetup();
    DebugLogPrint("Application - %s\n", printerData.GetAppPath());

    DEVMODEW devMode = {};
    devMode.dmSpecVersion = DM_SPECVERSION;
    devMode.dmDriverVersion = DRIVER_VERSION;
    devMode.dmSize = sizeof(DEVMODEW);
    devMode.dmDriverExtra = PD_AREA_SIZE;
    devMode.dmFields = printerData.GetDevModeFields();
    devMode.dmOrientation = DMORIENT_PORTRAIT;
    devMode.dmPaperSize = IsLetterLanguage(GetSystemDefaultLangID()) ? DMPAPER_LETTER : DMPAPER_A4;
    if (base.Flags1.OEM_ID && base.Flags2.OEM_Res_ID == BRAND_WITH_PAPER_LENGTH) {
        const bool bLetter = IsLetterLanguage(printerData.GetUILanguage());
        devMode.dmPaperLength = bLetter ? 2794 : 2970;
        devMode.dmPaperWidth = bLetter ? 2159 : 2100;
    }
    devMode.dmScale = 100;
    devMode.dmCopies = 1;
    devMode.dmDefaultSource = DMBIN_AUTO;
    devMode.dmPrintQuality = base.Flags3.SysJapanese ? DMRES_HIGH : resolution.ResolutionX;
    devMode.dmColor = DMCOLOR_COLOR;
    devMode.dmDuplex = GetDuplex(printerData, base);
    devMode.dmYResolution = base.Flags3.SysJapanese ? 0 : resolution.ResolutionY;
    devMode.dmTTOption = GetTrueTypeOption(printerData, base, pSetup);
    devMode.dmCollate = DMCOLLATE_TRUE;
    devMode.dmBitsPerPel = resolution.ColorFormat == FORMAT_COLOR ? 4 : 1;
    devMode.dmICMMethod = DMICMMETHOD_NONE;
    devMode.dmICMIntent = DMICM_COLORIMETRIC;
    devMode.dmMediaType = GetMediaType(printerData, base, pSetup);
    return devMode;
}

bool IsOfOlderDriver(DEVMODEW* pDevMode) {
    if (IsOfNewerDriver(*pDevMode)) return false;
    if (GetDevModeSize(pDevMode) != DEVMODEW_FULL_SIZE) return true;
    const PD_HEADER* pMain = PrivateBlockChain(pDevMode).Find(PD_ID_MAIN, 0);
    return pMain && IsReadableVersion(*pMain) && pMain->wVersion < PD_VERSION;
}

bool HasCurrentLayout(DEVMODEW* pDevMode) {
    const PD_HEADER* pMain = PrivateBlockChain(pDevMode).Find(PD_ID_MAIN, 0);
    return HasCurrentSizes(pDevMode) && pMain && pMain->wVersion == PD_VERSION;
}

// ---- the printer's default, corrected for the model -----------------------------------------------------------------------
void CorrectColor(PD_MAIN& main, const MD_BASE& base, const PRINTER_SETUP* pSetup) {
    if (base.Flags1.ColorDevice && !(pSetup && pSetup->JobFlags.bColorRestricted)) return;
    main.Color.nColorMode = COLORMODE_MONOCHROME;
    main.PrintFlags.bGraysWithBlackToner = 0;
}

void CorrectDuplex(const DEVMODEW& devMode, PD_MAIN& main, const MD_BASE& base, const PRINTER_SETUP* pSetup) {
    if (devMode.dmDuplex != DMDUP_VERTICAL && devMode.dmDuplex != DMDUP_HORIZONTAL) return;
    if (pSetup && pSetup->JobFlags.bLockDuplex && !main.DuplexFlags.bDuplex) return;
    const bool bUnit = HasDuplexUnit(&base, pSetup);
    main.DuplexFlags.bDuplex = main.DuplexFlags.bDuplexAllowed = bUnit;
    if (bUnit) main.Duplex.wDuplex = devMode.dmDuplex;
}
}

// Takes the current device mode out of the settings object for as long as that works on another one: who asks for a default
// must not change the user's settings. Pointers into the current one stay good.
class CPrinterData::CDevModeKeeper {
public:
    explicit CDevModeKeeper(CPrinterData& printerData) : m_printerData(printerData) {
        printerData.ViewPrinterSetup();   // loads the current one, too, if that hasn't happened yet
        m_dwFlags = printerData.m_dwFlags;
        Swap();
    }
    ~CDevModeKeeper() {
        m_printerData.FreeDevModeW();
        Swap();
        m_printerData.m_dwFlags = (m_printerData.m_dwFlags & ~FLAG_DEVMODE_CHANGED) | (m_dwFlags & FLAG_DEVMODE_CHANGED);
    }
    CDevModeKeeper(const CDevModeKeeper&) = delete;
    CDevModeKeeper& operator=(const CDevModeKeeper&) = delete;

private:
    void Swap() {
        std::swap(m_hDevMode, m_printerData.m_hDevMode);
        std::swap(m_pDevMode, m_printerData.m_pDevmode);
        std::swap(m_nDevModeLoads, m_printerData.m_nDevModeLoads);
        std::swap(m_abDevModeA, m_printerData.m_abDevModeA);
    }

    CPrinterData& m_printerData;
    DWORD m_dwFlags = 0;
    decltype(CPrinterData::m_hDevMode) m_hDevMode;
    DEVMODEW* m_pDevMode = nullptr;
    DWORD m_nDevModeLoads = 0;
    Bytes m_abDevModeA;
};

DWORD CPrinterData::GetDevModeFields() {
    const MD_BASE* pBase = GetModelHeader();
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    DWORD dwFields = DEFAULT_FIELDS;
    if (pBase && !pBase->Flags3.SysJapanese) dwFields |= DM_YRESOLUTION;
    if (pBase && pBase->Flags1.MediaTypesPresent) dwFields |= DM_MEDIATYPE;
    if (pSetup && pSetup->bPdlID == PDL_XPS) dwFields |= DM_PAPERLENGTH | DM_PAPERWIDTH;
    if (pSetup && pSetup->bPdlID == PDL_VPDL && m_bExcel) dwFields |= DM_SCALE;
    return dwFields;
}

DEVMODEW* CPrinterData::CreateDefaultDevMode() try {
    if (HasCurrentSizes(m_pDevmode)) return m_pDevmode;
    const MD_BASE* pBase = GetModelHeader();
    const MD_RECORD* pResolution = pBase ? GetModelRecord(MD_KIND_RESOLUTION, pBase->ResIndexDefault) : nullptr;
    if (!pResolution) {
        if (pBase) DebugLogPrint("CPrinterData::CreateDefaultDevMode(): Error - Invalid current resolution!\n");
        FreeDevModeW();
        return nullptr;
    }
    // Made before there is a buffer for it: the setup is loaded together with the user's device mode.
    DEVMODEW devMode = MakeDefaultPublicPart(*this, *pBase, *AsRecord<MD_RESOLUTION>(pResolution));
    const auto* pPrinter = m_abPrinterInfo[2].empty() ? nullptr : reinterpret_cast<const PRINTER_INFO_2W*>(m_abPrinterInfo[2].data());
    SetDeviceName(devMode, pPrinter && pPrinter->pPrinterName ? pPrinter->pPrinterName : m_szFullPrinterName);
    if (!AllocateDevModeW(DEVMODEW_FULL_SIZE)) return nullptr;
    *m_pDevmode = devMode;
    VerifyPrivateDevModeData();
    return m_pDevmode;
} catch (...) {
    DebugLogPrint(" *** CreateDefaultDevMode() Caught any exception! \n");
    FreeDevModeW();
    return nullptr;
}

DWORD CPrinterData::GetDefaultDevModeSize() {
    const CTraceScope trace("CPrinterData::GetDefaultDevModeSize()");
    return GetDevModeSize(CreateDefaultDevMode());
}

std::optional<CPrinterData::Bytes> CPrinterData::ReadDefaultDevMode(DWORD dwLevel) {
    static_assert(sizeof(PRINTER_INFO_8W) == sizeof(PRINTER_INFO_9W));
    const auto* pInfo = static_cast<const PRINTER_INFO_8W*>(GetPrinterInfoW(dwLevel));
    if (!pInfo) return {};
    return CopyDevMode(pInfo->pDevMode);
}

CPrinterData::Bytes CPrinterData::ReadPrinterDefaultDevMode() {
    const Bytes info = ReadSpoolerInfo<PRINTER_INFO_2W>(*this);
    if (info.empty()) NoteFailedRead();
    return info.empty() ? Bytes() : CopyDevMode(reinterpret_cast<const PRINTER_INFO_2W*>(info.data())->pDevMode);
}

DEVMODEW* CPrinterData::GetPrinterDevMode() {
    if (m_abPrinterDevMode.empty() && m_hPrinter) m_abPrinterDevMode = ReadPrinterDefaultDevMode();
    return reinterpret_cast<DEVMODEW*>(m_abPrinterDevMode.data());
}

void CPrinterData::KeepAsPrinterDefault(const DEVMODEW* pDevMode) { m_abPrinterDevMode = CopyDevMode(pDevMode); }

DEVMODEW* CPrinterData::GetDefaultSettingFromRegW() {
    const CTraceScope trace("CPrinterData::GetDefaultSettingFromRegW()");
    const auto Get = [this] { return reinterpret_cast<DEVMODEW*>(m_abDefaultDevMode.data()); };
    if (!m_abDefaultDevMode.empty() || !m_hPrinter) return Get();
    Bytes stored = ReadPrinterDefaultDevMode();
    if (stored.empty()) return nullptr;
    m_abDefaultDevMode.resize(std::max<SIZE_T>(stored.size(), DEVMODEW_FULL_SIZE));

    DEVMODEW* pStored = reinterpret_cast<DEVMODEW*>(stored.data());
    const PrivateBlockChain chain(pStored);
    if (chain.begin() == chain.end()) {   // another driver's
        m_abDefaultDevMode = CopyDevMode(m_pDevmode);
        m_abDefaultDevMode.resize(std::max<SIZE_T>(m_abDefaultDevMode.size(), DEVMODEW_FULL_SIZE));
    } else if (HasCurrentSizes(pStored) && GetMainPrivateDataFromDevMode(pStored)) {
        std::ranges::copy(stored, m_abDefaultDevMode.begin());
    } else {
        DebugLogPrint("CPrinterData::GetDefaultSettingFromRegW() - need to process DEVMODE!\n");
        const Bytes current = CopyDevMode(GetDevModeW());
        const CDevModeKeeper keeper(*this);
        if (!current.empty()) ReplaceDevMode(current);
        ProcessDevMode(pStored, Get(), static_cast<DWORD>(m_abDefaultDevMode.size()), DM_IN_BUFFER | DM_OUT_BUFFER, FALSE);
    }
    ForgetDriverNotes(*this, Get());
    CorrectForModel(Get());
    return Get();
}

void CPrinterData::CorrectForModel(DEVMODEW* pDevMode) {
    const MD_BASE* pBase = GetModelHeader();
    PD_MAIN* pMain = GetMainPrivateDataFromDevMode(pDevMode);
    if (!pBase || !pMain) return;
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    CorrectColor(*pMain, *pBase, pSetup);
    AdjustTrueTypeOption(pDevMode);
    CorrectDuplex(*pDevMode, *pMain, *pBase, pSetup);
}

// ---- what an older driver left with the spooler ------------------------------------------------------------------------------

BOOL CPrinterData::UpgradeDefaultDevMode() try {
    if (IsThisClient()) return TRUE;
    if (m_bLoadingControlSets) return FALSE;   // they convert the settings
    const CDevModeKeeper keeper(*this);
    const auto upgradePrinterDefault = [this] {
        const CStoredSetupUse storedSetup(*this);
        return !storedSetup.IsUnread() && UpgradeDefaultDevMode(PRINTER_DEFAULT_LEVEL);
    };
    return upgradePrinterDefault() && UpgradeDefaultDevMode(USER_DEFAULT_LEVEL);
} catch (...) {
    DebugLogPrint(" *** CPrinterData::UpgradeDefaultDevMode() - Caught an exception! \n");
    return FALSE;
}

CPrinterData::Bytes CPrinterData::MakeDefaultDevMode() {
    const CDevModeKeeper keeper(*this);
    return CopyDevMode(CreateDefaultDevMode());
}

// The sizes inside are the store's: they count only within the value.
CPrinterData::Bytes CPrinterData::ConvertStoredDevMode(Bytes stored, bool bEvenCurrent) {
    constexpr SIZE_T OLD_PUBLIC_SIZE = offsetof(DEVMODEW, dmPanningWidth);
    auto* pStored = reinterpret_cast<DEVMODEW*>(stored.data());
    if (stored.size() < OLD_PUBLIC_SIZE || GetDevModeSize(pStored) > stored.size()) return {};
    stored.resize(GetDevModeSize(pStored));
    ForgetDriverNotes(*this, pStored);
    if (!bEvenCurrent && HasCurrentLayout(pStored)) return stored;

    const CDevModeKeeper keeper(*this);
    const UnlockedSetup unlocked(*this);
    Bytes converted = CopyDevMode(CreateDefaultDevMode());
    const BOOL bConverted = !converted.empty() && ProcessDevMode(pStored, reinterpret_cast<DEVMODEW*>(converted.data()),
                                                                 static_cast<DWORD>(converted.size()), DM_IN_BUFFER | DM_OUT_BUFFER, TRUE);
    return bConverted ? converted : Bytes();
}

BOOL CPrinterData::UpgradeDefaultDevMode(DWORD dwLevel) {
    Bytes stored = ReadDefaultDevMode(dwLevel).value_or(Bytes());
    if (stored.empty() || !IsOfOlderDriver(reinterpret_cast<DEVMODEW*>(stored.data()))) return TRUE;
    FreeDevModeW();
    const UnlockedSetup unlocked(*this);
    if (!ConvertIntoDefaultDevMode(stored)) {
        DebugLogPrint(" *** UpgradeDefaultDevMode() - ZqCDMConvertDevMode failed!\n");
        return FALSE;
    }
    PRINTER_INFO_8W info = {m_pDevmode};
    const BOOL bStored = SetPrinterW(GetOwnHandle(), dwLevel, reinterpret_cast<BYTE*>(&info), 0);
    if (bStored)
        DebugLogPrint("CPrinterData::UpgradeDefaultDevMode() - level %d success\n", dwLevel);
    else   // until then it is converted whenever it is loaded
        DebugLogPrint(" *** CPrinterData::UpgradeDefaultDevMode() - level %d error %d\n", dwLevel, GetLastError());
    m_abPrinterInfo[dwLevel].clear();
    return bStored;
}
