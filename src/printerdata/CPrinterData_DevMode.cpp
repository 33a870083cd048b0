#include <algorithm>
#include <cstring>
#include <limits>
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "common/TextConvert.h"
#include "printerdata/CControlSetUse.h"
#include "printerdata/PublicFields.h"
#include "settings/DriverNotes.h"

namespace {
DEVMODEW* DevModeOf(std::vector<BYTE>& bytes) { return bytes.empty() ? nullptr : reinterpret_cast<DEVMODEW*>(bytes.data()); }
DEVMODEA* DevModeAOf(std::vector<BYTE>& bytes) { return bytes.empty() ? nullptr : reinterpret_cast<DEVMODEA*>(bytes.data()); }

bool IsSizeAcceptable(const DEVMODEW* pDevMode) {
    const DWORD cbDevMode = GetDevModeSize(pDevMode);
    if (cbDevMode == 0) DebugLogPrint(" *** LOG Invalid Default Devmode!!! \n");
    if (cbDevMode > DEVMODEW_FULL_SIZE) DebugLogPrint(" *** LOG DevMode too BIG!!! \n");
    return cbDevMode != 0 && cbDevMode <= DEVMODEW_FULL_SIZE;
}

// ---- between the two text widths ------------------------------------------------------------------------------------------
template<class Target, class Source>
void ConvertName(void* pTarget, const void* pSource, UINT uCodePage) {
    constexpr SIZE_T LENGTH = 32;       // of dmDeviceName and dmFormName
    Source szSource[LENGTH + 1] = {};   // a full one has no terminator
    Target szTarget[LENGTH] = {};
    std::memcpy(szSource, pSource, LENGTH * sizeof(Source));
    ConvertText(szTarget, LENGTH, szSource, uCodePage);
    std::memcpy(pTarget, szTarget, sizeof szTarget);
}

// The target has room for the source's private area.
template<class Target, class Source, class TargetCharacter, class SourceCharacter>
void ConvertDevMode(Target* pTarget, Source* pSource, UINT uCodePage) {
    BYTE* pTo = reinterpret_cast<BYTE*>(pTarget);
    const BYTE* pFrom = reinterpret_cast<const BYTE*>(pSource);
    constexpr SIZE_T cbFirst = offsetof(Target, dmFormName) - offsetof(Target, dmDriverVersion);
    std::memcpy(pTo + offsetof(Target, dmDriverVersion), pFrom + offsetof(Source, dmDriverVersion), cbFirst);
    std::memcpy(pTo + offsetof(Target, dmLogPixels), pFrom + offsetof(Source, dmLogPixels), sizeof(Target) - offsetof(Target, dmLogPixels));
    ConvertName<TargetCharacter, SourceCharacter>(&pTarget->dmDeviceName, &pSource->dmDeviceName, uCodePage);
    ConvertName<TargetCharacter, SourceCharacter>(&pTarget->dmFormName, &pSource->dmFormName, uCodePage);
    pTarget->dmSpecVersion = DM_SPECVERSION;
    pTarget->dmSize = sizeof(Target);
    std::memcpy(pTarget + 1, pFrom + pSource->dmSize, pSource->dmDriverExtra);
}
}

// ---- buffers ------------------------------------------------------------------------------------------------------------
DEVMODEW* CPrinterData::AllocateDevModeW(DWORD cbDevMode) {
    FreeDevModeW();
    // Never shorter than the public part, whatever sizes a caller's device mode has: its fields are read everywhere.
    m_hDevMode.reset(GlobalAlloc(GMEM_MOVEABLE | GMEM_ZEROINIT, std::max<SIZE_T>(cbDevMode, sizeof(DEVMODEW))));
    if (m_hDevMode) m_pDevmode = static_cast<DEVMODEW*>(GlobalLock(m_hDevMode.get()));
    return m_pDevmode;
}

DEVMODEA* CPrinterData::AllocateDevModeA(DWORD cbDevMode) try {
    FreeDevModeA();
    m_abDevModeA.resize(std::max<SIZE_T>(cbDevMode, sizeof(DEVMODEA)));
    return DevModeAOf(m_abDevModeA);
} catch (...) {
    DebugLogPrint(" *** AllocateDevModeA() Caught any exception! \n");
    return nullptr;
}

void CPrinterData::FreeDevModeW() {
    if (m_pDevmode) GlobalUnlock(m_hDevMode.get());
    m_pDevmode = nullptr;
    m_hDevMode.reset();
}

void CPrinterData::FreeDevModeA() { Bytes().swap(m_abDevModeA); }

BOOL CPrinterData::ReplaceDevMode(const Bytes& devMode) {
    if (!AllocateDevModeW(static_cast<DWORD>(devMode.size()))) return FALSE;
    std::memcpy(m_pDevmode, devMode.data(), devMode.size());
    if (m_pDevmode->dmSize >= sizeof(DEVMODEW)) CorrectPublicFields(*m_pDevmode);
    return TRUE;
}

BOOL CPrinterData::TakeDevMode(const Bytes& given) {
    if (given.empty()) return FALSE;
    Bytes devMode = given;
    ForgetDriverNotes(*this, DevModeOf(devMode));
    const PD_MAIN* const pFormer = FindBlock<PD_MAIN>(m_pDevmode);
    if (PD_MAIN* const pMain = FindBlock<PD_MAIN>(DevModeOf(devMode)); pMain && pFormer) {   // what is forced outlasts a change of settings
        pMain->Qvpm = pFormer->Qvpm;
        pMain->Policy = pFormer->Policy;
    }
    if (m_pDevmode && GetDevModeSize(m_pDevmode) == devMode.size())
        std::ranges::copy(devMode, reinterpret_cast<BYTE*>(m_pDevmode));   // pointers to it stay good
    else if (!ReplaceDevMode(devMode))
        return FALSE;
    if (m_tellOfProfile) m_tellOfProfile();
    if (!m_abDevModeA.empty()) ConvertDevModeWToA();
    MarkDevModeChanged();
    return TRUE;
}

DWORD CPrinterData::BackupDevMode() try {
    if (m_abBackupDevMode.empty()) m_abBackupDevMode = CopyDevMode(m_pDevmode);
    return ERROR_SUCCESS;
} catch (const std::bad_alloc&) { return ERROR_NOT_ENOUGH_MEMORY; }

DEVMODEW* CPrinterData::GetBackupDevMode() { return DevModeOf(m_abBackupDevMode); }

// ---- the current device mode ----------------------------------------------------------------------------------------------
DEVMODEW* CPrinterData::GetDevModeW() {
    if (m_pDevmode) return m_pDevmode;
    ++m_nDevModeLoads;
    if (!m_abDevModeA.empty()) return ConvertDevModeAToW();
    return LoadSettings();
}

DEVMODEA* CPrinterData::GetDevModeA() {
    if (!m_abDevModeA.empty()) return DevModeAOf(m_abDevModeA);
    return GetDevModeW() || CreateDefaultDevMode() ? ConvertDevModeWToA() : nullptr;
}

DWORD CPrinterData::GetDevModeSizeW() { return GetDevModeSize(GetDevModeW()); }
DWORD CPrinterData::GetDevModeSizeA() { return GetDevModeSize(GetDevModeA()); }

DEVMODEW* CPrinterData::ConvertDevModeAToW() {
    DEVMODEA* pSource = DevModeAOf(m_abDevModeA);
    if (!pSource || !AllocateDevModeW(sizeof(DEVMODEW) + pSource->dmDriverExtra)) return nullptr;
    ConvertDevMode<DEVMODEW, DEVMODEA, WCHAR, char>(m_pDevmode, pSource, m_dwCodePage);
    AdjustTrueTypeOption(m_pDevmode);
    return m_pDevmode;
}

DEVMODEA* CPrinterData::ConvertDevModeWToA() {
    DEVMODEA* pTarget = m_pDevmode ? AllocateDevModeA(sizeof(DEVMODEA) + m_pDevmode->dmDriverExtra) : nullptr;
    if (!pTarget) return nullptr;
    ConvertDevMode<DEVMODEA, DEVMODEW, char, WCHAR>(pTarget, m_pDevmode, m_dwCodePage);
    AdjustTrueTypeOption(pTarget);
    return pTarget;
}

void CPrinterData::SetCurrentDevMode(DEVMODEW* pDevMode) {
    const Bytes devMode = CopyDevMode(pDevMode);   // it may be the one that goes
    FreeDevModeW();
    FreeDevModeA();
    if (devMode.empty() || !ReplaceDevMode(devMode)) return;
    ForgetDriverNotes(*this, m_pDevmode);
    AdjustTrueTypeOption(m_pDevmode);
    ValidateResolution();
}

BYTE CPrinterData::SetPrivateData(const void* pArea, DWORD cbArea) try {
    const CTraceScope trace("CPrinterData::SetPrivateData()");
    DEVMODEW* pDevMode = GetDevModeW();
    if (!pDevMode || !pArea || cbArea > std::numeric_limits<WORD>::max()) return FALSE;
    if (cbArea > pDevMode->dmDriverExtra) {
        Bytes devMode(pDevMode->dmSize + cbArea);
        std::memcpy(devMode.data(), pDevMode, pDevMode->dmSize);
        std::memcpy(devMode.data() + pDevMode->dmSize, pArea, cbArea);
        DevModeOf(devMode)->dmDriverExtra = static_cast<WORD>(cbArea);
        SetCurrentDevMode(DevModeOf(devMode));
    } else {
        std::memmove(PrivateBlockChain(pDevMode).GetArea(), pArea, cbArea);
        pDevMode->dmDriverExtra = static_cast<WORD>(cbArea);
        FreeDevModeA();   // made anew from the changed one
    }
    VerifyPrivateDevModeData();

    if (const PD_MAIN* pMain = GetMainPrivateData())
        DebugLogPrint("CPrinterData::SetPrivateData(): N-Up pages = %d\n", WORD{pMain->wPagesPerSheet});
    else
        DebugLogPrint("CPrinterData::SetPrivateData(): Error - No Main Private Data!\n");
    return TRUE;
} catch (...) {
    DebugLogPrint(" *** SetPrivateData() Caught any exception! \n");
    return FALSE;
}

// ---- repair ---------------------------------------------------------------------------------------------------------------
BOOL CPrinterData::IsPrivateDataUsable() {
    if (!HasCurrentSizes(m_pDevmode)) return FALSE;
    const PrivateBlockChain chain(m_pDevmode);
    if (chain.begin() == chain.end()) {   // unused, as long as no module was registered
        if (chain.IsDamaged()) return FALSE;
        VerifyPrivateDevModeData();
        return TRUE;
    }
    const PD_HEADER* const pMain = chain.Find(PD_ID_MAIN);   // stands behind others when it was kept while its module was missing
    const WORD wVersion = (pMain ? pMain : *chain.begin())->wVersion;
    if (wVersion == PD_VERSION) {
        const CControlSetUse controlSets(*this);
        if (!controlSets.IsLoaded()) return FALSE;
        VerifyPrivateDevModeData();   // a module that fails leaves the blocks as they are
        return TRUE;
    }
    if (wVersion > PD_VERSION || !GetMainPrivateDataFromDevMode(m_pDevmode)) return FALSE;   // older ones may be too short to be read
    VerifyPrivateDevModeData();
    return TRUE;
}

BOOL CPrinterData::FixDevmode() try {
    if (!m_pDevmode || !IsSizeAcceptable(m_pDevmode)) return FALSE;
    Bytes former = CopyDevMode(m_pDevmode);
    FreeDevModeW();
    return ConvertIntoDefaultDevMode(former);
} catch (...) {
    DebugLogPrint(" *** FixDevMode() 3 Caught any exception! \n");
    return FALSE;
}

BOOL CPrinterData::ConvertIntoDefaultDevMode(Bytes& devMode) {
    if (!CreateDefaultDevMode() || !IsSizeAcceptable(m_pDevmode)) return FALSE;
    Bytes converted = CopyDevMode(m_pDevmode);
    DWORD cbConverted = static_cast<DWORD>(converted.size());
    if (ZqCDMConvertDevMode(DevModeOf(devMode), DevModeOf(converted), &cbConverted) != ERROR_SUCCESS) return FALSE;
    // Without private data that could be converted the public part counts all the same.
    if (!HasConvertibleBlocks(DevModeOf(devMode)))
        ProcessDevMode(DevModeOf(devMode), DevModeOf(converted), cbConverted, DM_IN_BUFFER | DM_OUT_BUFFER, FALSE);
    if (GetDevModeSize(DevModeOf(converted)) != GetDevModeSize(m_pDevmode)) return FALSE;
    std::ranges::copy(converted, reinterpret_cast<BYTE*>(m_pDevmode));
    return TRUE;
}

BOOL CPrinterData::FixDevmode(DEVMODEW* pDevIn) try {
    if (!m_pDevmode || !pDevIn || !IsSizeAcceptable(m_pDevmode)) return FALSE;
    Bytes merged = CopyDevMode(m_pDevmode);
    ConvertPrivateData(pDevIn, DevModeOf(merged));
    if (GetDevModeSize(DevModeOf(merged)) != GetDevModeSize(m_pDevmode)) return FALSE;
    std::ranges::copy(merged, reinterpret_cast<BYTE*>(m_pDevmode));
    GetSourceMediaSize();   // puts the paper's measures into the new main block
    return TRUE;
} catch (...) {
    DebugLogPrint(" *** FixDevMode() 1 Caught any exception! \n");
    return FALSE;
}
