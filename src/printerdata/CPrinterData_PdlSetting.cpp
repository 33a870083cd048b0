#include <zlib.h>
#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "common/PrinterLock.h"
#include "common/SecretCopy.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/PdlSetting.h"
#include "printerdata/PrinterLanguages.h"
#include "printerdata/SaveStamp.h"

namespace {

// Where the block has what the setup has, but for the device flags and the save stamp.
constexpr struct {
    DWORD dwInSetup, dwInBlock, cbPart;
} BLOCK_PARTS[] = {
    {offsetof(PRINTER_SETUP, dwRasterFlags), offsetof(PD_PDLSETTING, abSetup48), sizeof PD_PDLSETTING::abSetup48},
    {offsetof(PRINTER_SETUP, dwPdlFlags), offsetof(PD_PDLSETTING, dwPdlFlags), sizeof PD_PDLSETTING::dwPdlFlags},
    {offsetof(PRINTER_SETUP, bPdlEntry), offsetof(PD_PDLSETTING, bPdlEntry), 2 + sizeof PD_PDLSETTING::abSetup194},
    {offsetof(PRINTER_SETUP, wPclxlOptions), offsetof(PD_PDLSETTING, abSetup208), sizeof PD_PDLSETTING::abSetup208},
    {offsetof(PRINTER_SETUP, wVpdlOptions), offsetof(PD_PDLSETTING, wVpdlOptions), sizeof PD_PDLSETTING::wVpdlOptions},
    {offsetof(PRINTER_SETUP, wPdfFlags), offsetof(PD_PDLSETTING, abSetup412), sizeof PD_PDLSETTING::abSetup412},
    {offsetof(PRINTER_SETUP, bPdfSaveMode), offsetof(PD_PDLSETTING, abSetup492), sizeof PD_PDLSETTING::abSetup492},
    {offsetof(PRINTER_SETUP, wSaveFlags), offsetof(PD_PDLSETTING, abSetup4456), sizeof PD_PDLSETTING::abSetup4456},
};

void CopyToBlock(const PRINTER_SETUP& setup, PD_PDLSETTING& block) {
    for (const auto& part : BLOCK_PARTS)
        std::memcpy(reinterpret_cast<BYTE*>(&block) + part.dwInBlock, reinterpret_cast<const BYTE*>(&setup) + part.dwInSetup, part.cbPart);
    block.dwDeviceFlags = setup.dwDeviceFlags;
    block.wReplacedSum = setup.wReplacedSum;
    std::memcpy(block.abSetup12, reinterpret_cast<const BYTE*>(&setup) + offsetof(PRINTER_SETUP, wPunchUnit), sizeof block.abSetup12);
}

// What is installed in the printer isn't for users to set: of the device flags only the options of the languages count.
void CopyFromBlock(const PD_PDLSETTING& block, PRINTER_SETUP& setup) {
    for (const auto& part : BLOCK_PARTS)
        std::memcpy(reinterpret_cast<BYTE*>(&setup) + part.dwInSetup, reinterpret_cast<const BYTE*>(&block) + part.dwInBlock, part.cbPart);
    const auto flags = std::bit_cast<PRINTER_SETUP_DeviceFlags>(DWORD{block.dwDeviceFlags});
    setup.DeviceFlags.bPclxlOptionA = flags.bPclxlOptionA;
    setup.DeviceFlags.bPclxlOptionC = flags.bPclxlOptionC;
    setup.DeviceFlags.bVpdlOptionB = flags.bVpdlOptionB;
    setup.DeviceFlags.bVpdlOptionC = flags.bVpdlOptionC;
    setup.DeviceFlags.bBlankPagePclxl = flags.bBlankPagePclxl;
    setup.DeviceFlags.bBlankPageVpdl = flags.bBlankPageVpdl;
    setup.DeviceFlags.nSkipBlankPageMode = flags.nSkipBlankPageMode;
    SetSaveStamp(setup, GetSaveStamp(block));
}

PD_PDLSETTING MakeBlock(const PRINTER_SETUP& setup) {
    PD_PDLSETTING block = {};
    block.Header = {PD_SIGNATURE, PD_ID_PDLSETTING, 0, PD_VERSION, 0, sizeof block};
    CopyToBlock(setup, block);
    SetSaveStamp(block, GetSaveStamp(setup));
    return block;
}

WORD GetSum(const PRINTER_SETUP& language) {   // tells them apart
    return static_cast<WORD>(crc32(0, reinterpret_cast<const BYTE*>(&language), sizeof language) % 0xFFFF + 1);
}
PRINTER_SETUP WithoutNumber(PRINTER_SETUP language) {   // which changes with the model's list of languages
    language.bPdlEntry = 0;
    return language;
}
void SetVpdlFlags(PRINTER_SETUP& setup, bool bAll) {   // as a save does, by what else is chosen
    constexpr DWORD ALL_OPTIONS = 0x1F;
    setup.PdlFlags.bSet = 1;
    setup.PdlFlags.nVpdlOptionA = bAll ? ALL_OPTIONS : 0;
}
bool IsSumOf(WORD wSum, PRINTER_SETUP language) {
    if (wSum == GetSum(language)) return true;   // older drivers counted the number in
    language = WithoutNumber(language);
    return wSum == GetSum(language) || std::ranges::any_of(std::array{false, true}, [&](bool bAll) {
               SetVpdlFlags(language, bAll);
               return wSum == GetSum(language);
           });
}

// A user's choice stays while everybody's is the one that it replaced, whatever else has been saved since. Of his own the newest counts,
// also when he has gone back to what everybody has.
bool IsInPlaceOf(const PD_PDLSETTING& block, const PD_PDLSETTING& other) {
    return GetSaveStamp(block) > GetSaveStamp(other) ||
           (block.wReplacedSum && !other.wReplacedSum && IsSumOf(block.wReplacedSum, GetPdlPart(other)));
}

bool IsSameChoice(const PD_PDLSETTING* pBlock, const PD_PDLSETTING& other) {
    return pBlock && GetSaveStamp(*pBlock) == GetSaveStamp(other) && GetSum(GetPdlPart(*pBlock)) == GetSum(GetPdlPart(other));
}

bool IsPdlOfUsers(BYTE bPdlID) {
    return IsInPdlSet(PdlSet(PDL_PCLXL, PDL_PCL5C, PDL_PCL5E, PDL_VPDL, PDL_PDF, PDL_XPS, PDL_MERROW), bPdlID);
}

bool IsPdlSetting(const PD_PDLSETTING* pBlock) {
    return pBlock && pBlock->Header.dwSignature == PD_SIGNATURE && pBlock->Header.wMainID == PD_ID_PDLSETTING &&
           pBlock->Header.dwSize >= sizeof *pBlock && pBlock->bPdlEntry && IsPdlOfUsers(pBlock->bPdlID);
}

}   // namespace

PRINTER_SETUP GetPdlPart(const PD_PDLSETTING& block) {
    PRINTER_SETUP language = {};
    CopyFromBlock(block, language);
    SetSaveStamp(language, 0);
    return language;
}

SavingChoice GetSavingChoice(const PRINTER_SETUP& setup) {
    SavingChoice choice;
    std::memcpy(choice.data(), reinterpret_cast<const BYTE*>(&setup) + offsetof(PRINTER_SETUP, wSaveFlags), choice.size());
    return choice;
}
void SetSavingChoice(PRINTER_SETUP& setup, const SavingChoice& choice) {
    std::memcpy(reinterpret_cast<BYTE*>(&setup) + offsetof(PRINTER_SETUP, wSaveFlags), choice.data(), choice.size());
}

bool HaveSameLanguage(const PRINTER_SETUP& one, const PRINTER_SETUP& other) {
    const auto getChosen = [](const PRINTER_SETUP& setup) {
        PRINTER_SETUP language = WithoutNumber(GetPdlPart(MakeBlock(setup)));
        SetVpdlFlags(language, false);   // they follow from the rest
        return language;
    };
    const PRINTER_SETUP language = getChosen(one), otherLanguage = getChosen(other);
    return std::memcmp(&language, &otherLanguage, sizeof language) == 0;
}

bool ChangePdlSetting(CPrinterData& printerData, DEVMODEW& devMode, const std::function<void(PRINTER_SETUP&)>& change) {
    const PRINTER_SETUP* const pSetup = printerData.ViewPrinterSetup();
    if (!pSetup) return false;
    SecretCopy<PRINTER_SETUP> setup = *pSetup;
    PD_PDLSETTING block = {};
    if (const auto* pOwn = FindBlock<PD_PDLSETTING>(&devMode); pOwn && pOwn->bPdlEntry) {
        block = *pOwn;
        if (IsInPlaceOf(block, MakeBlock(setup))) CopyFromBlock(block, setup);   // else the printer's own counts
    }
    change(setup);
    CopyToBlock(setup, block);
    if (const auto ofAll = printerData.ReadStoredPdlSetting()) block.wReplacedSum = GetSum(WithoutNumber(GetPdlPart(*ofAll)));
    block.Header = {PD_SIGNATURE, PD_ID_PDLSETTING, 0, PD_VERSION, 0, sizeof block};
    StampAfter(block, *pSetup);
    return printerData.PutPrivateBlock(&block.Header, &devMode);
}

bool KeepPdlSetting(CPrinterData& printerData, const PRINTER_SETUP& former) {
    const PRINTER_SETUP* const pSetup = printerData.ViewPrinterSetup();
    DEVMODEW* const pDevMode = printerData.GetDevModeW();
    if (!pSetup || !pDevMode || HaveSameLanguage(former, *pSetup)) return true;
    return ChangePdlSetting(printerData, *pDevMode, [=](PRINTER_SETUP& setup) { setup = *pSetup; });
}

void RenewPdlSetting(CPrinterData& printerData, DEVMODEW& devMode) {
    const auto* const pSetting = FindBlock<PD_PDLSETTING>(&devMode);
    const PRINTER_SETUP* const pSetup = printerData.ViewPrinterSetup();
    if (!pSetting || !pSetting->bPdlEntry || !pSetup) return;
    const std::optional<PD_PDLSETTING> ofAll = printerData.ReadStoredPdlSetting();   // over the setup in use lies the choice itself
    if (!ofAll) return;
    const bool bCounts = GetSaveStamp(*pSetting) == GetSaveStamp(*ofAll) || IsInPlaceOf(*pSetting, *ofAll);
    const PD_PDLSETTING current = bCounts ? *pSetting : *ofAll;
    PD_PDLSETTING inUse = MakeBlock(*pSetup);
    inUse.wReplacedSum = GetSum(WithoutNumber(GetPdlPart(*ofAll)));
    const bool bChosenSince = GetSaveStamp(inUse) > GetSaveStamp(current) && GetSum(GetPdlPart(inUse)) != GetSum(GetPdlPart(current));
    if (bChosenSince)
        printerData.PutPrivateBlock(&inUse.Header, &devMode);
    else if (!bCounts)
        printerData.PutPrivateBlock(&ofAll->Header, &devMode);
}

// ---- between the setup and the block that every device mode carries -------------------------------------------------------------

void CPrinterData::SavePrinterSetupPDLToPrivateData() {
    const CTraceScope trace("CPrinterData::SavePrinterSetupPDLToPrivateData()");
    PD_HEADER* pOld = GetPrivateBlock(PD_ID_PDLSETTING, 0);
    // One that no module has filled yet stays blank, which is how it is recognised; the main block comes first.
    if (!pOld && !(IsPrintServer() && GetPrivateBlock(PD_ID_MAIN, 0))) return;
    PD_PDLSETTING block = {};
    if (const auto* pWhole = AsWholeBlock<PD_PDLSETTING>(pOld)) block = *pWhole;
    block.Header = {PD_SIGNATURE, PD_ID_PDLSETTING, 0, PD_VERSION, 0, sizeof block};
    if (m_pPrinterSetup) {
        CopyToBlock(*m_pPrinterSetup, block);
        SetSaveStamp(block, GetSaveStamp(*m_pPrinterSetup));
    } else {
        StampNow(block);
    }

    // Never a larger device mode in place of the current one: whoever saves the setup may hold a pointer to it.
    PutPrivateBlock(&block.Header, GetDevModeW());
}

BOOL CPrinterData::OverwritePrinterSetupPDL(const PD_PDLSETTING* pBlock) {
    if (!pBlock) pBlock = AsWholeBlock<PD_PDLSETTING>(GetPrivateBlock(PD_ID_PDLSETTING, 0));
    if (IsPrinterWideSettings() || !IsPdlSetting(pBlock)) return FALSE;
    PD_PDLSETTING block = *pBlock;
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    if (!pSetup || !IsInPlaceOf(block, MakeBlock(*pSetup))) return FALSE;
    if (const auto languages = PrinterLanguages::Read(GetModuleMgr()))
        block.bPdlEntry = languages->Find(block.bPdlID);   // it may have been saved on another printer
    if (!block.bPdlEntry) return FALSE;
    if (!IsHostSettingsProgram() && pSetup->bPdlID != PDL_VPDL && pSetup->VpdlOptions.bVpdlOptionA && block.bPdlID == PDL_VPDL) {
        auto options = std::bit_cast<PRINTER_SETUP_VpdlOptions>(WORD{block.wVpdlOptions});
        options.bVpdlOptionA = 0;
        block.wVpdlOptions = std::bit_cast<WORD>(options);
    }
    LayOverPrinterSetup([&](PRINTER_SETUP& setup) {
        CopyFromBlock(block, setup);
        setup.wReplacedSum = block.wReplacedSum;
    });
    return TRUE;
}

std::optional<PD_PDLSETTING> CPrinterData::ReadStoredPdlSetting() {
    std::optional<PRINTER_SETUP> stored = ReadSetupNow();
    if (!stored) return {};
    const PD_PDLSETTING block = MakeBlock(*stored);
    WipeMemory(&*stored, sizeof *stored);
    return block;
}

BOOL CPrinterData::PutStoredPdlSetting(DEVMODEW* pDevMode) {
    const std::optional<PD_PDLSETTING> stored = ReadStoredPdlSetting();
    return stored && PutPrivateBlock(&stored->Header, pDevMode);
}

// ---- saving from a device mode ----------------------------------------------------------------------------------------------------

BOOL CPrinterData::SavePdlSetting(BYTE) {
    auto* pSetting = AsWholeBlock<PD_PDLSETTING>(GetPrivateBlock(PD_ID_PDLSETTING, 0));
    if (!pSetting || !IsHostSettingsProgram()) return TRUE;
    // Without another language a user's OK isn't newer than what he has chosen for single documents.
    Bytes ofUser = IsThisClient() ? ReadDefaultDevMode(USER_DEFAULT_LEVEL).value_or(Bytes()) : Bytes();
    if (!ofUser.empty() && IsSameChoice(FindBlock<PD_PDLSETTING>(reinterpret_cast<DEVMODEW*>(ofUser.data())), *pSetting)) return TRUE;
    if (const PRINTER_SETUP* const pSetup = ViewPrinterSetup())
        StampAfter(*pSetting, *pSetup);
    else
        StampNow(*pSetting);
    if (IsThisClient()) return TRUE;
    const std::optional<PD_PDLSETTING> ofAll = ReadStoredPdlSetting();
    if (ofAll && GetSaveStamp(*pSetting) <= GetSaveStamp(*ofAll)) SetSaveStamp(*pSetting, GetSaveStamp(*ofAll) + 1);
    pSetting->wReplacedSum = 0;   // it becomes everybody's
    SetUserReg("PdlSetting", pSetting, REG_BINARY, sizeof *pSetting);
    if (OverwritePrinterSetupPDL(pSetting)) SavePdlPartOfSetup();
    return TRUE;
}

// For everybody, but nothing beside the language itself.
void CPrinterData::SavePdlPartOfSetup() {
    const PrinterLock lock(GetLockName());
    std::optional<PRINTER_SETUP> stored = lock ? ReadSetupNow() : std::nullopt;
    if (!stored || !m_pPrinterSetup) return;
    const SecretCopy<PRINTER_SETUP> former = *stored;
    CopyFromBlock(MakeBlock(*m_pPrinterSetup), *stored);
    if (HaveSameLanguage(former, *stored))
        SetSaveStamp(*stored, GetSaveStamp(former));   // nothing that others would have to follow
    else
        RenewForAll(*stored, former);
    if (stored->bPdlID == PDL_VPDL) SetVpdlFlags(*stored, stored->VpdlOptions.bVpdlOptionA);
    StoreSetup(*stored);
    WipeMemory(&*stored, sizeof *stored);
}
