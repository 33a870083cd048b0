#include <cstring>
#include "common/DebugLog.h"
#include "printerdata/CControlSetUse.h"
#include "settings/DriverNotes.h"

DWORD CPrinterData::ZqCDMConvertDevMode(DEVMODEW* pDevIn, DEVMODEW* pDevOut, DWORD* pcbNeeded) try {
    if (!pDevIn || !pcbNeeded) return ERROR_INVALID_PARAMETER;
    if (!pDevOut || *pcbNeeded < DEVMODEW_FULL_SIZE) {
        *pcbNeeded = DEVMODEW_FULL_SIZE;
        return ERROR_INSUFFICIENT_BUFFER;
    }
    const DEVMODEW* pDefault = CreateDefaultDevMode();
    if (!pDefault) return ERROR_NOT_ENOUGH_MEMORY;
    if (pDevOut->dmDriverVersion != pDefault->dmDriverVersion || pDevOut->dmDriverExtra != pDefault->dmDriverExtra)
        return ERROR_INVALID_PARAMETER;
    if (*pcbNeeded != GetDevModeSize(pDefault)) {
        DebugLogPrint("ZqCDMConvertDevMode(): buffer is not enough!!! pcbNeeded: %d, m_pDevmode: %d\n", *pcbNeeded,
                      GetDevModeSize(pDefault));
        *pcbNeeded = GetDevModeSize(pDefault);
        return ERROR_INSUFFICIENT_BUFFER;
    }
    UseDefaultSettingOnce(pDevIn);
    ForgetDriverNotes(*this, pDevIn);

    if (HasConvertibleBlocks(pDevIn)) {
        if (!ProcessDevMode(pDevIn, pDevOut, *pcbNeeded, DM_IN_BUFFER | DM_OUT_BUFFER, TRUE)) return ERROR_INVALID_DATA;
        ConvertPrivateData(pDevIn, pDevOut);
        SetPolicies(pDevOut);
    }
    return ERROR_SUCCESS;
} catch (...) {
    DebugLogPrint(" *** ZqCDMConvertDevMode() Caught any exception! \n");
    return ERROR_NOT_ENOUGH_MEMORY;
}

// Another program may leave a device mode for the next conversion. One that can't be marked as used would overrule every
// conversion from then on: it has to wait for somebody who may write.
void CPrinterData::UseDefaultSettingOnce(DEVMODEW* pDevIn) {
    constexpr char VALUE_NAME[] = "DefaultSetting";
    Bytes value = ReadPrinterValue(VALUE_NAME).Take().value_or(Bytes());
    auto* pSetting = reinterpret_cast<DEVMODEW*>(value.data());
    if (value.size() < sizeof(DEVMODEW) || value.size() < GetDevModeSize(pSetting) || !pSetting->dmDeviceName[0]) return;
    const WCHAR chFirst = pSetting->dmDeviceName[0];
    pSetting->dmDeviceName[0] = 0;
    if (!SetPrinterRegData(VALUE_NAME, REG_BINARY, pSetting, GetDevModeSize(pSetting))) return;
    if (GetDevModeSize(pSetting) != GetDevModeSize(pDevIn)) return;
    pSetting->dmDeviceName[0] = chFirst;
    std::memcpy(pDevIn, pSetting, GetDevModeSize(pSetting));
}

BOOL CPrinterData::ConvertPrivateData(DEVMODEW* pSource, DEVMODEW* pTarget) try {
    if (!pSource || !pTarget) return FALSE;
    bool bDone = false;
    {
        CControlSetUse controlSets(*this);
        if (!controlSets.IsLoaded()) return FALSE;
        bDone = controlSets.Call<&CApiCtrlSetCollection::CopyPrivateData>(pSource, pTarget);
        if (controlSets.IsEmpty() || !FindPrivateBlock(pTarget, PD_ID_MAIN)) KeepPrivateBlocks(pSource, pTarget);
    }
    CopyPrivateBlockData(pSource, pTarget, PD_ID_PDLSETTING);
    CopyPrivateBlock(pSource, pTarget, PD_ID_TABINSERT);
    CopyPrivateBlockData(pSource, pTarget, PD_ID_SECURITYPACKAGE);
    return bDone;
} catch (...) {
    DebugLogPrint(" *** CPrinterData::ConvertPrivateData() Caught any exception! \n");
    return FALSE;
}

// Without the modules nobody can convert their blocks: they are kept as they are, for the day when the modules are back.
void CPrinterData::KeepPrivateBlocks(DEVMODEW* pSource, DEVMODEW* pTarget) {
    const PrivateBlockChain blocks(pSource);
    const PD_HEADER* pMain = blocks.Find(PD_ID_MAIN);
    if (!pMain || !IsReadableVersion(*pMain)) return;
    const bool bTargetHasMain = FindPrivateBlock(pTarget, PD_ID_MAIN);
    for (const PD_HEADER* pBlock : blocks)
        if (!IsOldMain(*pBlock) || !bTargetHasMain) PutPrivateBlock(pBlock, pTarget);
}
