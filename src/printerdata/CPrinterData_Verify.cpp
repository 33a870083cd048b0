#include <algorithm>
#include <cstring>
#include <utility>
#include "common/DebugLog.h"
#include "printerdata/CControlSetUse.h"

// Nothing in it can be foreign.
static bool HasBlankPrivateArea(DEVMODEW* pDevMode) {
    const PrivateBlockChain blocks(pDevMode);
    const BYTE* pArea = blocks.GetArea();
    return blocks.GetAreaSize() == PD_AREA_SIZE && !*pArea && !std::memcmp(pArea, pArea + 1, PD_AREA_SIZE - 1);
}

// ---- the private blocks and the modules that own them ----------------------------------------------------------------------

BOOL CPrinterData::VerifyPrivateDevModeData() try {
    const CBlockReplacement replacement(*this);
    if (!HasBlankPrivateArea(m_pDevmode)) VerifyInstalledModuleData();
    CControlSetUse controlSets(*this);
    if (!controlSets.IsLoaded()) return FALSE;
    bool bDone = controlSets.Call<&CApiCtrlSetCollection::VerifyPrivateData>();
    if (m_dwFlags & FLAG_DEVMODE_CHANGED) bDone &= controlSets.Call<&CApiCtrlSetCollection::DevModeChanged>();
    return bDone;
} catch (...) {
    DebugLogPrint(" *** CPrinterData::VerifyPrivateDevModeData() Caught any exception! \n");
    return FALSE;
}

BOOL CPrinterData::VerifyInstalledModuleData() try {
    const std::vector<DWORD> moduleIDs = GetModuleIDs();
    if (moduleIDs.empty() || !GetDevModeW()) return FALSE;
    if (!HasCurrentSizes(m_pDevmode) && !FixPrivateDevModeW()) return FALSE;
    RemoveForeignBlocks(moduleIDs);
    return TRUE;
} catch (...) {
    DebugLogPrint(" *** VerifyInstalledModuleData() Caught any exception! \n");
    return FALSE;
}

std::vector<DWORD> CPrinterData::GetModuleIDs() {
    CModuleMgr* pModuleMgr = GetModuleMgr();
    if (!pModuleMgr) return {};
    if (m_hPrinter) pModuleMgr->SetPrinterHandle(m_hPrinter);
    std::vector<DWORD> ids;
    for (const char* szList : MODULE_LISTS) {
        const auto entries = pModuleMgr->ReadWholeModuleList(szList);
        if (!entries) return {};
        for (const MODULE_REG_ENTRY& entry : *entries) ids.push_back(MAKELONG(entry.wSubID, entry.wMainID));
    }
    return ids;
}

void CPrinterData::RemoveForeignBlocks(const std::vector<DWORD>& moduleIDs) {
    const auto isKept = [&](const PD_HEADER& block) {
        return block.wMainID == PD_ID_PDLSETTING || block.wMainID == PD_ID_TABINSERT ||
               std::ranges::find(moduleIDs, DWORD{block.wMainID} << 16 | block.wSubID) != moduleIDs.end();
    };
    const PrivateBlockChain blocks(m_pDevmode);
    DWORD dwOffset = 0;
    for (;;) {
        const PrivateBlockChain rest(blocks.GetArea() + dwOffset, blocks.GetAreaSize() - dwOffset);
        if (rest.begin() == rest.end()) break;
        const PD_HEADER block = **rest.begin();
        if (isKept(block))
            dwOffset += block.dwSize;
        else if (!RemovePrivateBlock(block.wMainID, block.wSubID))
            break;
    }
    std::memset(blocks.GetArea() + dwOffset, 0, blocks.GetAreaSize() - dwOffset);   // nobody finds what lies behind a broken header
}

BOOL CPrinterData::FixPrivateDevModeW() try {
    if (!m_pDevmode) return FALSE;
    const auto* pBytes = reinterpret_cast<const BYTE*>(m_pDevmode);
    const Bytes publicPart(pBytes, pBytes + std::min<SIZE_T>(m_pDevmode->dmSize, sizeof(DEVMODEW)));
    const BYTE* pArea = pBytes + m_pDevmode->dmSize;
    const Bytes area(pArea, pArea + std::min(m_pDevmode->dmDriverExtra, PD_AREA_SIZE));

    DEVMODEW* pDevMode = AllocateDevModeW(DEVMODEW_FULL_SIZE);
    if (!pDevMode) return FALSE;
    std::ranges::copy(publicPart, reinterpret_cast<BYTE*>(pDevMode));
    std::ranges::copy(area, reinterpret_cast<BYTE*>(pDevMode) + sizeof(DEVMODEW));
    pDevMode->dmSize = sizeof(DEVMODEW);
    pDevMode->dmDriverExtra = PD_AREA_SIZE;
    return TRUE;
} catch (...) {
    DebugLogPrint(" *** FixPrivateDevModeW() Caught any exception! \n");
    return FALSE;
}

// ---- word to the modules ------------------------------------------------------------------------------------------------------

void CPrinterData::DevModeChanged() {
    const MD_BASE* pBase = GetModelHeader();
    if (!pBase || !pBase->Flags3.SysJapanese) ValidateResolution();
    TellDevModeChanged();
    GetSourceMediaSize();   // notes the measures of the paper that the rules have left
}

void CPrinterData::MarkDevModeChanged() {
    m_dwFlags |= FLAG_DEVMODE_CHANGED;
    TellDevModeChanged();
}

void CPrinterData::TellDevModeChanged() try {
    CControlSetUse controlSets(*this);
    if (controlSets.IsLoaded()) controlSets.Call<&CApiCtrlSetCollection::DevModeChanged>();
} catch (...) { DebugLogPrint(" *** CPrinterData::TellDevModeChanged() Caught any exception! \n"); }

BOOL CPrinterData::VerifyPrinterSetup() try {
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    if (!pSetup) return FALSE;
    if (pSetup->dwSize != sizeof(PRINTER_SETUP) || pSetup->dwVersion != PRINTER_SETUP_VERSION) ZqUpgradePrinterSetup();
    CControlSetUse controlSets(*this);
    return controlSets.IsLoaded() && controlSets.Call<&CApiCtrlSetCollection::VerifyPrinterSetup>();
} catch (...) {
    DebugLogPrint(" *** CPrinterData::VerifyPrinterSetup() Caught any exception! \n");
    return FALSE;
}
