/*
 * Keeps a user plug-in's private block in the printer settings at the size that the plug-in asks
 * for, and copies its contents between device modes. Both tasks ask the plug-in for its sub ID and
 * size anew and do nothing if it reports none. The block is found by PD_ID_PLUGIN with that sub
 * ID.
 */
#include "plugin/CPlugInWrapCS.h"
#include <algorithm>
#include <cstring>
#include <vector>
#include "api/ApiObject.h"
#include "api/CApiPrinterData.h"
#include "api/PrivateBlocks.h"

namespace {
using Block = std::vector<BYTE>;

PD_HEADER* GetHeader(Block& block) { return reinterpret_cast<PD_HEADER*>(block.data()); }

void CopyBody(const PD_HEADER* pSource, PD_HEADER* pTarget) {
    // Both sizes include the header, and the target keeps its own. The smaller one limits the
    // copy: 32 bytes of data into room for 20 pass on the first 20.
    std::memcpy(pTarget + 1, pSource + 1, std::min(pSource->dwSize, pTarget->dwSize) - sizeof(PD_HEADER));
}

Block MakeBlock(const PlugInDataInfo& info) {
    // The vector starts out zeroed, so data that a larger block gains reads as 0.
    Block block(sizeof(PD_HEADER) + info.wSize);
    *GetHeader(block) = {.dwSignature = PD_SIGNATURE,
                         .wMainID = PD_ID_PLUGIN,
                         .wSubID = info.wSubID,
                         .wVersion = PD_VERSION,
                         .wReserved = 0,
                         .dwSize = static_cast<DWORD>(block.size())};
    return block;
}
}

void* CPlugInWrapCS::ScalarDeletingDestructor(unsigned nFlags) { return DestroyApiObject(this, nFlags); }

std::optional<PlugInDataInfo> CPlugInWrapCS::GetDataInfo() const {
    const PlugInCall call;
    PlugInDataInfo info = {};
    return m_pPlugIn->GetPlugInDataInfo(&info) ? std::optional(info) : std::nullopt;
}

void CPlugInWrapCS::VerifyPrivateData(CApiPrinterData* pPrinterData) {
    const std::optional<PlugInDataInfo> info = GetDataInfo();
    if (!info) return;
    const PD_HEADER* pStored = pPrinterData->GetPrivateBlock(PD_ID_PLUGIN, info->wSubID);
    // A plug-in that no longer wants data loses the block it had.
    if (!info->wSize) {
        if (pStored) pPrinterData->RemovePrivateBlock(PD_ID_PLUGIN, info->wSubID);
        return;
    }
    Block block = MakeBlock(*info);
    if (!pStored) {
        pPrinterData->AppendPrivateBlock(GetHeader(block));
        return;
    }
    if (pStored->dwSize == block.size()) return;

    // pStored points to the block about to be removed, so its contents are saved first: once in
    // the new size and once unchanged, to be put back if the new block isn't accepted.
    CopyBody(pStored, GetHeader(block));
    const BYTE* const pBytes = reinterpret_cast<const BYTE*>(pStored);
    Block old(pBytes, pBytes + pStored->dwSize);
    if (!pPrinterData->RemovePrivateBlock(PD_ID_PLUGIN, info->wSubID)) return;
    if (!pPrinterData->AppendPrivateBlock(GetHeader(block))) pPrinterData->AppendPrivateBlock(GetHeader(old));   // no room for more
}

void CPlugInWrapCS::CopyPrivateData(CApiPrinterData* pPrinterData, DEVMODEW* pSource, DEVMODEW* pTarget) {
    const std::optional<PlugInDataInfo> info = GetDataInfo();
    if (!info || !info->wSize) return;
    const PD_HEADER* pFrom = pPrinterData->FindPrivateSubBlock(pSource, PD_ID_PLUGIN, info->wSubID);
    PD_HEADER* pTo = pPrinterData->FindPrivateSubBlock(pTarget, PD_ID_PLUGIN, info->wSubID);
    if (pFrom && pTo) CopyBody(pFrom, pTo);
}
