/*
 * Loads the description of the printer's model and answers questions about its records. Record
 * queries go through GetModelRecordsFrom, which loads the model on first use, and each load puts
 * its result in place through SetModel. Records are found by kind and index; for paper sizes the
 * index is first translated, because a group of regional variants is hidden or reduced to one by
 * the language of the user interface. Pointers to records lead into the loaded data, so they must
 * not be kept across a reload.
 */
#include <algorithm>
#include "api/PrivateBlocks.h"
#include "common/DebugLog.h"
#include "common/TextConvert.h"
#include "modeldata/CDeviceFonts.h"
#include "modeldata/CModelData.h"
#include "modeldata/CPrinterCommonData.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/ModelCache.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/ModelTests.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/SpoolerInfo.h"
#include "settings/ListPositions.h"

namespace {

// One paper goes by several names in Latin America. These languages see their own name for it, all others none.
WORD GetPaperVariant(LANGID language) {
    static constexpr struct {
        LANGID Language;
        WORD wPaperID;
    } VARIANTS[] = {
        {0x080A, PAPER_OFICIO_1B},   // Spanish: Mexico
        {0x300A, PAPER_OFICIO_1A},   // Ecuador
        {0x200A, PAPER_OFICIO_1A},   // Venezuela
        {0x2C0A, PAPER_OFICIO_1C},   // Argentina
        {0x100A, PAPER_OFICIO_1C},   // Guatemala
        {0x0416, PAPER_OFICIO_1C},   // Portuguese: Brazil
    };
    // The whole language ID must match, so 0x0C0A, Spanish in Spain, gives 0. Callers take 0 as
    // "no variant is shown".
    const auto pVariant = std::ranges::find(VARIANTS, language, [](const auto& variant) { return variant.Language; });
    return pVariant == std::end(VARIANTS) ? 0 : pVariant->wPaperID;
}

// Setting bit 0x20 makes an ASCII capital small: "S" is 0x53 and becomes 0x73, "s". The empty test
// must come first, as back() needs a character.
bool EndsIn(std::u16string_view path, WCHAR chLower) { return !path.empty() && (path.back() | 0x20) == chLower; }

// Brings the compiled file of a sectioned text up to date; answers its name.
std::u16string CompileSectionedText(const std::u16string& driverFile, std::u16string path) {
    // The text's name has to be taken before the next line turns the path into that of the
    // compiled file. The path must not be empty.
    const std::string textFile = NarrowName(path.c_str());
    path.back() = u'x';
    CModelData().UpdateCacheFile(NarrowName(driverFile.c_str()).c_str(), textFile.c_str(), NarrowName(path.c_str()).c_str());
    return path;
}

// A compiled model ending in "x" may stand under the same name ending in "f".
SharedModel ReadModel(std::u16string path) {
    SharedModel pModel = LoadModel("CPrinterData", path.c_str());
    if (pModel || !EndsIn(path, u'x')) return pModel;
    path.back() = u'f';
    return LoadModel("CPrinterData", path.c_str());
}

}   // namespace

// ---- loading --------------------------------------------------------------------------------------------------------------

BOOL CPrinterData::LoadModelData() {
    const CTraceScope trace("CPrinterData::LoadModelData()");
    const std::optional<std::u16string> chosen = ReadChosenModelFile();
    // The spooler is asked for the driver only when no model file was chosen.
    const auto* const pDriver = chosen ? nullptr : GetSpoolerInfo<DRIVER_INFO_3W>(*this);
    // The universal driver with no model chosen stands for no particular printer, so its own data
    // file must not be loaded.
    if (pDriver && IsUniversalDriverName(pDriver->pName)) return ForgetModel();
    if (chosen && GetUniversalDriverInstalled())
        for (const bool bMakeAnew : {false, true}) {   // anything may happen to a file among the user's temporary ones
            // The first pass takes the file that is there and accepts it only if it is whole; the
            // second has it made anew. If that one can't be used either, the driver's own data
            // file is tried.
            const std::optional<std::u16string> path = FindUniversalModelDataFile(*chosen, bMakeAnew);
            if (!path) return ForgetModel();
            // The load must be tested before GetModelHeader, which would otherwise find no model
            // and start LoadModelData again from inside itself.
            if (LoadModelFile(*path) && GetModelHeader() && (bMakeAnew || m_pModel->IsWhole())) return TRUE;
        }
    return LoadModelFile(GetDriverDataFile());
}

// While it can't be told which one a printer is, it has none: with another's, its settings would be converted and stored.
BOOL CPrinterData::ForgetModel() {
    DebugLogPrint("CPrinterData::LoadModelData(): Error - the printer's model can't be read\n");
    SetModel(nullptr);
    return FALSE;
}

// An empty string means that the spooler named no data file.
std::u16string CPrinterData::GetDriverDataFile() {
    const auto* pDriver = GetSpoolerInfo<DRIVER_INFO_3W>(*this);
    if (pDriver && pDriver->pDataFile) return pDriver->pDataFile;
    DebugLogPrint("CPrinterData::LoadModelData(): Error - GetDriverInfo() failed, error# %d\n", GetLastError());
    return {};
}

BOOL CPrinterData::LoadModelFile(std::u16string path) {
    // The old model goes first, so a failed load leaves none rather than the former printer's.
    SetModel(nullptr);
    if (EndsIn(path, u's')) {
        const auto* pDriver = GetSpoolerInfo<DRIVER_INFO_3W>(*this);
        // Without the driver's path nothing is compiled, and the text's own name is tried as it
        // is.
        if (pDriver && pDriver->pDriverPath) path = CompileSectionedText(pDriver->pDriverPath, path);
    }
    SetModel(ReadModel(path));
    return m_pModel != nullptr;
}

// Nothing that points into the old data may outlive them.
void CPrinterData::SetModel(const SharedModel& pModel) {
    // The common data keep the old model's header, so they must go before the model does.
    m_pCommonData.reset();
    // Set before ResolveSetup is given this object: a record query made from there finds the new
    // model instead of starting another load.
    m_pModel = pModel ? std::make_unique<const LoadedModel>(*pModel) : nullptr;
    if (!m_pModel) return;
    // Both, since changes are told by comparing them.
    for (PRINTER_SETUP* const pSetup : {m_pPrinterSetup.get(), m_pSavedPrinterSetup.get()})
        if (pSetup) ResolveSetup(*this, *pSetup);
}

// A failed load isn't remembered, so the next query tries again.
BOOL CPrinterData::EnsureModelData() { return m_pModel || LoadModelData(); }

// Stricter than LoadModelData: a model without a header record counts as a failure.
BOOL CPrinterData::ReloadModelData() { return LoadModelData() && GetModelHeader(); }

// The driver's model list is named after the model.
BOOL CPrinterData::WriteModelData() {
    const std::u16string description = GetDriverDataFile();
    if (description.empty()) return FALSE;
    // The comparison is exact, so an ending in small letters counts as having no cache.
    if (!description.ends_with(u".XML")) return TRUE;   // nothing else has a cache
    CApiModuleMgr* pModules = GetModuleMgr();
    const std::optional<MODEL_ID> model = pModules ? GetModelIdFromFileName(pModules->GetDatFileNameW()) : std::nullopt;
    const MD_BASE* pBase = GetModelHeader();
    // If the list's name gives no model, or the one already loaded, the cache is right and stays.
    // With a known name but no header, it is made anew.
    if (!model || (pBase && *model == MODEL_ID{pBase->Flags2.ThreeDDataType, GetModelCode(pBase)})) return TRUE;
    // When there was nothing to delete or the deletion failed, the answer is TRUE and the loaded
    // model stays.
    return !DeleteModelCache(description.c_str()) || ReloadModelData();
}

// ---- records by kind and index ----------------------------------------------------------------------------------------------

std::span<MD_RECORD* const> CPrinterData::GetModelRecordsFrom(WORD wKind) {
    if (!EnsureModelData()) return {};
    // The span may run on into other kinds, which is why FindModelRecord tests Kind on each record
    // and GetModelRecordCount stops at the first other one.
    return m_pModel->GetRecordsFrom(wKind);
}

MD_RECORD* CPrinterData::GetFirstModelRecord(WORD wKind) {
    const auto records = GetModelRecordsFrom(wKind);
    return records.empty() ? nullptr : records.front();
}

MD_RECORD* CPrinterData::FindModelRecord(WORD wKind, DWORD dwIndex) {
    const auto isSought = [=](const MD_RECORD* pRecord) { return pRecord->Kind == wKind && pRecord->Index == dwIndex; };
    const auto records = GetModelRecordsFrom(wKind);
    // The position is just a first guess; the record's own Index decides, and a record out of
    // order is found by the search below.
    if (dwIndex < records.size() && isSought(records[dwIndex])) return records[dwIndex];   // mostly they stand in order
    const auto found = std::ranges::find_if(records, isSought);
    return found == records.end() ? nullptr : *found;
}

MD_RECORD* CPrinterData::GetModelRecord(WORD wKind, WORD wIndex) {
    return wKind == MD_KIND_PAPERSIZE ? FindPaperSizeRecord(wIndex) : FindModelRecord(wKind, wIndex);
}

// Callers count the paper sizes without the group of variants, or with one of them at the group's place.
MD_RECORD* CPrinterData::FindPaperSizeRecord(DWORD dwIndex) {
    // Say the group stands at 10 to 12. Without a variant the whole group is skipped, and index 10
    // gives record 13. With one, index 10 gives the member with that ID, and index 11 gives 11 + 3
    // - 1 = 13. FindModelRecord is used throughout, since GetModelRecord would lead back here.
    if (!EnsureModelData()) return nullptr;
    const LoadedModel::PaperGroup group = m_pModel->GetPaperGroup();
    if (!group.dwSize || dwIndex < group.wStart) return FindModelRecord(MD_KIND_PAPERSIZE, dwIndex);
    const WORD wVariant = GetPaperVariant(GetUILanguage());
    if (!wVariant) return FindModelRecord(MD_KIND_PAPERSIZE, dwIndex + group.dwSize);
    if (dwIndex > group.wStart) return FindModelRecord(MD_KIND_PAPERSIZE, dwIndex + group.dwSize - 1);
    for (DWORD n = 0; n < group.dwSize; ++n) {
        MD_RECORD* pRecord = FindModelRecord(MD_KIND_PAPERSIZE, group.wStart + n);
        if (pRecord && AsRecord<MD_PAPERSIZE>(pRecord)->ValueID == wVariant) return pRecord;
    }
    return nullptr;
}

DWORD CPrinterData::GetModelRecordCount(WORD wKind) {
    const auto records = GetModelRecordsFrom(wKind);
    const auto isOther = [=](const MD_RECORD* pRecord) { return pRecord->Kind != wKind; };
    const DWORD dwCount = static_cast<DWORD>(std::ranges::find_if(records, isOther) - records.begin());
    // The model is tested again because the load behind the records may have failed.
    if (wKind != MD_KIND_PAPERSIZE || !m_pModel || !m_pModel->GetPaperGroup().dwSize) return dwCount;
    // Must hide exactly as many as FindPaperSizeRecord skips: 40 stored papers with a group of 3
    // count as 37, or 38 when one variant is shown.
    const DWORD dwHidden = m_pModel->GetPaperGroup().dwSize - (GetPaperVariant(GetUILanguage()) ? 1 : 0);
    return dwCount - std::min(dwCount, dwHidden);
}

MD_BASE* CPrinterData::GetModelHeader() { return AsRecord<MD_BASE>(GetFirstModelRecord(MD_KIND_BASE)); }
MD_RECORD* CPrinterData::GetMemoryRecord() { return GetFirstModelRecord(MD_KIND_MEMORY); }
MD_RECORD* CPrinterData::GetRAMDiskRecord() { return GetFirstModelRecord(MD_KIND_RAMDISK); }
MD_RECORD* CPrinterData::GetCommandOrderRecord() { return GetFirstModelRecord(MD_KIND_COMMANDORDER); }

// ---- records that the settings select -----------------------------------------------------------------------------------------

MD_RECORD* CPrinterData::GetCurrentMediaTypeRecord() {
    // The main block holds positions, not IDs. One that fits no record of this model gives null,
    // as does a missing block.
    const PD_MAIN* pMain = GetMainPrivateData();
    return pMain ? GetModelRecord(MD_KIND_MEDIATYPE, pMain->wMediaTypeIndex) : nullptr;
}

MD_RECORD* CPrinterData::GetCurrentPaperSourceRecord() {
    const PD_MAIN* pMain = GetMainPrivateData();
    return pMain ? GetModelRecord(MD_KIND_PAPERSOURCE, pMain->wPaperSourceIndex) : nullptr;
}

MD_RECORD* CPrinterData::GetCurrentOutputBinRecord() {
    const PD_MAIN* pMain = GetMainPrivateData();
    return pMain ? GetModelRecord(MD_KIND_OUTPUTBIN, pMain->wOutputBinIndex) : nullptr;
}

MD_RECORD* CPrinterData::GetCurrentResolutionRecord() {
    const PD_MAIN* pMain = GetMainPrivateData();
    return pMain ? GetModelRecord(MD_KIND_RESOLUTION, pMain->wResolutionIndex) : nullptr;
}

MD_RECORD* CPrinterData::FindMediaTypeRecord(WORD wMediaTypeID) {
    DWORD dwCount = GetModelRecordCount(MD_KIND_MEDIATYPE);
    // Hides the custom types by shortening the count, so they must be the last of their kind. The
    // minimum keeps a short list from wrapping below zero.
    if (m_pPrinterSetup && m_pPrinterSetup->JobFlags.bHideCustomMedia) dwCount -= std::min(dwCount, CUSTOM_MEDIA_TYPES);
    for (DWORD n = 0; n < dwCount; ++n) {
        MD_RECORD* pRecord = GetModelRecord(MD_KIND_MEDIATYPE, static_cast<WORD>(n));
        if (!pRecord) return nullptr;
        if (AsRecord<MD_MEDIATYPE>(pRecord)->ValueID == wMediaTypeID) return pRecord;
    }
    return nullptr;
}

// Entry n of the reassigned sources belongs to the model's paper source n. If entry 2 holds the
// bin sought, the answer is the ValueID of source record 2. With no entries it is NO_REASSIGNMENT,
// and with no match the bin itself.
DWORD CPrinterData::GetReassignedBin(WORD wBinID) {
    constexpr DWORD BRAND_WITH_CASSETTE1 = 3;
    const std::vector<BIN_REASSIGN_ENTRY> sources = ReadReassignedSources(*this);
    if (sources.empty()) return NO_REASSIGNMENT;
    // This brand's entries are searched for cassette 1 in place of the plain cassette.
    const bool bCassette1 = wBinID == SOURCE_CASSETTE && GetPartnerBrand(GetModelHeader()) == BRAND_WITH_CASSETTE1;
    const WORD wSought = bCassette1 ? WORD{SOURCE_CASSETTE1} : wBinID;
    for (SIZE_T n = 0; n < sources.size(); ++n) {
        if (sources[n].wBinID != wSought) continue;
        const MD_RECORD* pSource = GetModelRecord(MD_KIND_PAPERSOURCE, static_cast<WORD>(n));
        if (pSource) return AsRecord<MD_PAPERSOURCE>(pSource)->ValueID;
    }
    return wBinID;
}

// Answers 0 for not found, 1 for a number and 2 for a text. Either output may be null, and the
// answer still tells which kind the command is.
DWORD CPrinterData::GetPDLCommand(WORD wPDLID, WORD wTypeID, LONG lCommandID, DWORD* pdwNumber, char* szText) {
    enum Answer : DWORD { NOT_FOUND, NUMBER, TEXT };
    const MD_PDLCOMMAND* pTable = nullptr;
    // The null test comes first, as no table has been read on the first pass. The loop ends at the
    // table for both IDs, or returns when the records run out.
    for (WORD n = 0; !pTable || pTable->PdlID != wPDLID || pTable->TypeID != wTypeID; ++n) {
        pTable = GetRecord<MD_PDLCOMMAND>(*this, n);
        if (!pTable) return NOT_FOUND;
    }
    const auto commands = GetCommands(pTable);
    const auto pCommand = std::ranges::find_if(commands, [=](const auto& command) { return command.CommandID == lCommandID; });
    if (pCommand == commands.end()) return NOT_FOUND;
    if (!(pCommand->Value & MD_COMMAND_IS_TEXT)) {
        if (pdwNumber) *pdwNumber = pCommand->Value;
        return NUMBER;
    }
    if (szText) {
        // With the flag bit removed, the value tells where the text stands in the record.
        const std::string_view text = GetRecordTextA(&pTable->Header, pCommand->Value & ~MD_COMMAND_IS_TEXT);
        szText[text.copy(szText, text.size())] = 0;   // the caller has room for every text of the model
    }
    return TEXT;
}

// ---- what stands on the records --------------------------------------------------------------------------------------------------

CApiDeviceFonts* CPrinterData::GetDeviceFonts() try {
    // Made on the first call and then kept. If the constructor throws, the pointer stays empty,
    // the caller gets null and the next call tries again.
    if (!m_pDeviceFonts) m_pDeviceFonts.reset(new CDeviceFonts(this));
    return m_pDeviceFonts.get();
} catch (...) {
    DebugLogPrint(" *** GetDeviceFonts() Caught any exception! \n");
    return nullptr;
}

// It keeps the model's header, so there is none without a model.
CPrinterCommonData* CPrinterData::GetPrinterCommonData() {
    // SetModel discards this object, so the pointer returned is good only until the next load.
    if (!m_pCommonData && GetModelHeader()) m_pCommonData.reset(new CPrinterCommonData(this));
    return m_pCommonData.get();
}

// Deleting needs the complete type, which the header included above provides.
void CPrinterData::CommonDataDeleter::operator()(CPrinterCommonData* pCommonData) const { delete pCommonData; }

BOOL CPrinterData::IsJobRetentionSupported() {
    const MD_BASE* pBase = GetModelHeader();
    // Without a model the feature counts as not supported.
    return pBase && pBase->Flags1.JobRetention;
}
