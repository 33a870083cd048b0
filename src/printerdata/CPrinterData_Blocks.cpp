#include <algorithm>
#include <cstring>
#include "common/DebugLog.h"
#include "printerdata/CPrinterData.h"

namespace {
struct DefaultSize {
    WORD wMainID;
    DWORD cbBlock;
};
constexpr DefaultSize DEFAULT_SIZES[] = {
    {PD_ID_MAIN, sizeof(PD_MAIN)},
    {PD_ID_PDLSETTING, sizeof(PD_PDLSETTING)},
    {PD_ID_PROEPI, sizeof(PD_PROEPI)},
    {PD_ID_WATERMARK, sizeof(PD_WATERMARK)},
    {PD_ID_PRINTFORMAT, sizeof(PD_PRINTFORMAT)},
    {PD_ID_SECUREWATERMARK, sizeof(PD_SECUREWATERMARK)},
    {PD_ID_SECURITYPACKAGE, sizeof(PD_SECURITYPACKAGE)},
};

std::vector<BYTE> MakeBlock(WORD wMainID, DWORD cbBlock) {
    std::vector<BYTE> block(cbBlock);
    const PD_HEADER header = {PD_SIGNATURE, wMainID, 0, PD_VERSION, 0, cbBlock};
    std::memcpy(block.data(), &header, sizeof header);
    return block;
}

PD_HEADER* HeaderOf(std::vector<BYTE>& block) { return reinterpret_cast<PD_HEADER*>(block.data()); }

bool IsBlock(const PD_HEADER* pBlock) { return pBlock && pBlock->dwSignature == PD_SIGNATURE && pBlock->dwSize >= sizeof(PD_HEADER); }

// cbFreed: size of the block that makes room first.
bool HasRoom(const PrivateBlockChain& chain, const PD_HEADER* pBlock, DWORD cbFreed = 0) {
    const DWORD cbArea = std::min<DWORD>(chain.GetAreaSize(), PD_AREA_SIZE), cbUsed = chain.GetUsedSize() - cbFreed;
    return cbUsed < cbArea && pBlock->dwSize < cbArea - cbUsed;
}

void AddBlock(const PrivateBlockChain& chain, const PD_HEADER* pBlock) {
    std::memcpy(chain.GetArea() + chain.GetUsedSize(), pBlock, pBlock->dwSize);
}

void RemoveBlock(const PrivateBlockChain& chain, PD_HEADER* pBlock) {
    BYTE* pStart = reinterpret_cast<BYTE*>(pBlock);
    BYTE* pAreaEnd = chain.GetArea() + chain.GetAreaSize();
    std::fill(std::copy(pStart + pBlock->dwSize, pAreaEnd, pStart), pAreaEnd, BYTE{0});
}

// The last block stays within reach of every search: none finds a block that ends with the area.
template<class DevMode>
PD_HEADER* FindAndCutDamage(DevMode* pDevMode, WORD wMainID, WORD wSubID) {
    const PrivateBlockChain chain(pDevMode);
    if (PD_HEADER* pBlock = chain.Find(wMainID, wSubID)) return pBlock;
    if (!chain.IsDamaged()) return nullptr;
    const DWORD cbUsed = chain.GetUsedSize();
    pDevMode->dmDriverExtra = static_cast<WORD>(cbUsed ? cbUsed + 1 : 0);
    return nullptr;
}
}

// ---- finding ----------------------------------------------------------------------------------------------------------
PD_HEADER* CPrinterData::GetPrivateBlockFromDevMode(DEVMODEW* pDevMode, WORD wMainID, WORD wSubID) {
    return PrivateBlockChain(pDevMode).Find(wMainID, wSubID);
}

PD_HEADER* CPrinterData::GetPrivateBlock(WORD wMainID, WORD wSubID) { return GetPrivateBlockFromDevMode(GetDevModeW(), wMainID, wSubID); }

PD_HEADER* CPrinterData::FindPrivateSubBlock(DEVMODEW* pDevMode, WORD wMainID, WORD wSubID) {
    return GetPrivateBlockFromDevMode(pDevMode, wMainID, wSubID);
}

PD_HEADER* CPrinterData::FindPrivateBlock(DEVMODEW* pDevMode, WORD wMainID) {
    if (pDevMode && pDevMode->dmDriverExtra != PD_AREA_SIZE)
        DebugLogPrint(" *** Possible ERROR:  dmDriverExtra = %d is not the same as max =%d\n", WORD{pDevMode->dmDriverExtra}, PD_AREA_SIZE);
    return PrivateBlockChain(pDevMode).Find(wMainID);
}

PD_HEADER* CPrinterData::FindPrivateBlockW(DEVMODEW* pDevMode, WORD wMainID, WORD wSubID) {
    return pDevMode && GetDevModeW() ? FindAndCutDamage(pDevMode, wMainID, wSubID) : nullptr;
}

PD_HEADER* CPrinterData::FindPrivateBlockA(DEVMODEA* pDevMode, WORD wMainID, WORD wSubID) {
    return pDevMode && GetDevModeW() ? FindAndCutDamage(pDevMode, wMainID, wSubID) : nullptr;
}

PD_MAIN* CPrinterData::GetMainPrivateDataFromDevMode(DEVMODEW* pDevMode) {
    if (!pDevMode || pDevMode->dmSize != sizeof(DEVMODEW)) return nullptr;
    return AsWholeBlock<PD_MAIN>(GetPrivateBlockFromDevMode(pDevMode, PD_ID_MAIN, 0));
}

PD_MAIN* CPrinterData::GetMainPrivateDataFromDevModeA(DEVMODEA* pDevMode) {
    if (!pDevMode || pDevMode->dmSize != sizeof(DEVMODEA)) return nullptr;
    return AsWholeBlock<PD_MAIN>(PrivateBlockChain(pDevMode).Find(PD_ID_MAIN, 0));
}

PD_MAIN* CPrinterData::GetMainPrivateData() {
    const CTraceScope trace("CPrinterData::GetMainPrivateData()");
    return AsWholeBlock<PD_MAIN>(GetPrivateBlock(PD_ID_MAIN, 0));
}

// ---- sizes ------------------------------------------------------------------------------------------------------------
DWORD CPrinterData::GetPrivateBlocksSize(DEVMODEW* pDevMode) { return PrivateBlockChain(pDevMode).GetUsedSize(); }

DWORD CPrinterData::GetPrivateBlockDefaultSize(WORD wMainID) {
    for (const DefaultSize& entry : DEFAULT_SIZES)
        if (entry.wMainID == wMainID) return entry.cbBlock;
    return 0;
}

// ---- putting, adding, removing ------------------------------------------------------------------------------------------
BOOL CPrinterData::PutPrivateBlock(const PD_HEADER* pBlock, DEVMODEW* pDevMode) {
    if (!IsBlock(pBlock) || !pDevMode) return FALSE;
    const PrivateBlockChain chain(pDevMode);
    PD_HEADER* pOld = chain.Find(pBlock->wMainID, pBlock->wSubID);
    if (pOld && pOld->dwSize == pBlock->dwSize) {
        std::memmove(pOld, pBlock, pBlock->dwSize);
        return TRUE;
    }
    if (!HasRoom(chain, pBlock, pOld ? DWORD{pOld->dwSize} : 0)) return FALSE;
    if (pOld) RemoveBlock(chain, pOld);
    AddBlock(chain, pBlock);
    return TRUE;
}

BOOL CPrinterData::AppendPrivateBlock(const PD_HEADER* pBlock) {
    if (!(m_dwFlags & FLAG_BLOCK_REPLACEMENT) || !IsBlock(pBlock)) return FALSE;
    DEVMODEW* pDevMode = GetDevModeWithWholeArea();
    if (!pDevMode) return FALSE;
    const PrivateBlockChain chain(pDevMode);
    if (!HasRoom(chain, pBlock)) return FALSE;
    AddBlock(chain, pBlock);
    PrivateBlockAdded();
    return TRUE;
}

BOOL CPrinterData::RemovePrivateBlock(WORD wMainID, WORD wSubID) {
    if (!RemovePrivateBlockFromDevMode(GetDevModeW(), wMainID, wSubID)) return FALSE;
    m_dwFlags |= FLAG_DEVMODE_CHANGED;
    return TRUE;
}

BOOL CPrinterData::RemovePrivateBlockFromDevMode(DEVMODEW* pDevMode, WORD wMainID, WORD wSubID) {
    if (!(m_dwFlags & FLAG_BLOCK_REPLACEMENT)) return FALSE;
    const PrivateBlockChain chain(pDevMode);
    PD_HEADER* pBlock = chain.Find(wMainID, wSubID);
    if (!pBlock) return FALSE;
    RemoveBlock(chain, pBlock);
    return TRUE;
}

void CPrinterData::SetTabInsertBlock(const void* pData, DWORD cbData) {
    if (cbData >= PD_AREA_SIZE || (!pData && cbData)) return;
    std::vector<BYTE> block = MakeBlock(PD_ID_TABINSERT, sizeof(PD_HEADER) + cbData);
    std::copy_n(static_cast<const BYTE*>(pData), cbData, block.begin() + sizeof(PD_HEADER));
    if (PutPrivateBlock(HeaderOf(block), GetDevModeWithWholeArea())) PrivateBlockAdded();
}

DEVMODEW* CPrinterData::GetDevModeWithWholeArea() {
    DEVMODEW* pDevMode = GetDevModeW();
    if (!pDevMode || HasCurrentSizes(pDevMode)) return pDevMode;
    FixPrivateDevModeW();
    return GetDevModeW();
}

void CPrinterData::PrivateBlockAdded() {
    m_dwFlags |= FLAG_DEVMODE_CHANGED;
    if (!m_abDevModeA.empty()) ConvertDevModeWToA();
}

// ---- from one device mode to another --------------------------------------------------------------------------------------
void CPrinterData::CopyPrivateBlock(DEVMODEW* pSource, DEVMODEW* pTarget, WORD wMainID) {
    PutPrivateBlock(FindPrivateBlock(pSource, wMainID), pTarget);
}

void CPrinterData::CopyPrivateBlockData(DEVMODEW* pSource, DEVMODEW* pTarget, WORD wMainID) {
    const PD_HEADER* pFrom = FindPrivateBlock(pSource, wMainID);
    PD_HEADER* pTo = FindPrivateBlock(pTarget, wMainID);
    std::vector<BYTE> newBlock;
    if (!pTo) {
        const DWORD cbBlock = pFrom ? DWORD{pFrom->dwSize} : GetPrivateBlockDefaultSize(wMainID);
        if (!cbBlock) return;
        newBlock = MakeBlock(wMainID, cbBlock);
        pTo = HeaderOf(newBlock);
    }
    if (pFrom && pFrom->wVersion >= PD_FIRST_READABLE_VERSION)
        std::memmove(pTo + 1, pFrom + 1, std::min<DWORD>(pFrom->dwSize, pTo->dwSize) - sizeof(PD_HEADER));
    if (!newBlock.empty()) PutPrivateBlock(pTo, pTarget);
}

BOOL CPrinterData::MoveMainPrivateBlockFirst(DEVMODEW* pDevMode) {
    const PrivateBlockChain chain(pDevMode);
    const PD_HEADER* pMain = chain.Find(PD_ID_MAIN, 0);
    if (!pMain || (*chain.begin())->wMainID == PD_ID_MAIN) return TRUE;
    std::vector<BYTE> area(chain.GetAreaSize());
    const PrivateBlockChain ordered(area.data(), chain.GetAreaSize());
    AddBlock(ordered, pMain);
    for (const PD_HEADER* pBlock : chain)
        if (pBlock->wMainID != PD_ID_MAIN) AddBlock(ordered, pBlock);
    std::ranges::copy(area, chain.GetArea());
    return TRUE;
}
